#pragma once

#include <deque>
#include <map>

#include "finger/Schemas.h"

// A server that is as right as the practice one, but does otherwise what the protocol leaves open: it tells new values
// only when asked, refuses in the answer itself, leaves out what needn't be said, and tells one thing at a time.
class Habits {
 public:
  void retell(std::deque<Quen::Msg::SvrMsg>& messages);

 private:
  void keepItems(google::protobuf::RepeatedPtrField<Quen::Msg::PackageCell>& bag);

  Schemas schemas_;
  std::map<uint32_t, Quen::Msg::ItemOverview> lastItems_;  // by cell of the bag
};
