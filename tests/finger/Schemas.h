#pragma once

#include <google/protobuf/descriptor.h>
#include <google/protobuf/dynamic_message.h>

#include <memory>

#include "pb/msg.pb.h"

// All that the server can say, with every field. The game's own classes can't tell theirs; these can, and have the same
// bytes.
class Schemas {
 public:
  Schemas();
  std::unique_ptr<google::protobuf::Message> read(const Quen::Msg::SvrMsgBody& body);

 private:
  google::protobuf::DescriptorPool all_;
  google::protobuf::DynamicMessageFactory factory_;
};
