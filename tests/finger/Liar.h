#pragma once

#include <random>

#include "finger/Schemas.h"

// Makes messages of the server that are well-formed and nonsense all the same: zeros, huge numbers, unknown ids, nasty
// texts, missing parts, empty and long lists. It goes by the schemas, so it knows every message there is.
class Liar {
 public:
  explicit Liar(unsigned seed) : dice_(seed) {}

  void distort(Quen::Msg::SvrMsg& message);  // a few of its fields, or most of them
  Quen::Msg::SvrMsgBody invent();            // a body that holds every payload, and so suits every id

 private:
  using Message = google::protobuf::Message;
  using Field = google::protobuf::FieldDescriptor;

  void distort(Message& message, size_t percent);
  void lengthen(Message& message, const Field* list);
  void fill(Message& message);
  void put(Message& message, const Field* field);  // a value of its own; to a list, one more
  uint64_t number();
  size_t roll(size_t sides) { return dice_() % sides; }

  Schemas schemas_;
  std::minstd_rand dice_;
};
