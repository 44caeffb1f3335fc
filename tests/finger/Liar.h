#pragma once

#include <google/protobuf/descriptor.h>
#include <google/protobuf/dynamic_message.h>

#include <random>

#include "pb/msg.pb.h"

// Makes messages of the server that are well-formed and nonsense all the same: zeros, huge numbers, unknown ids, nasty
// texts, missing parts, empty and long lists. It goes by the schemas, so it knows every message there is.
class Liar {
 public:
  explicit Liar(unsigned seed);

  void distort(Quen::Msg::SvrMsg& message);  // a few of its fields, or most of them
  Quen::Msg::SvrMsgBody invent();            // a body that holds every payload, and so suits every id

 private:
  using Message = google::protobuf::Message;
  using Field = google::protobuf::FieldDescriptor;

  std::unique_ptr<Message> makeBody();
  void distort(Message& message, size_t percent);
  void lengthen(Message& message, const Field* list);
  void fill(Message& message);
  void put(Message& message, const Field* field);  // a value of its own; to a list, one more
  uint64_t number();
  size_t roll(size_t sides) { return dice_() % sides; }

  google::protobuf::DescriptorPool schemas_;
  google::protobuf::DynamicMessageFactory factory_;
  std::minstd_rand dice_;
};
