#pragma once

#include <utility>

#include "engine/base/Ref.h"

// A protocol message with the life of an engine object, for records that are kept, shared or handed from thread to
// thread. Generated messages are final, so a record holds its message: name a kind of record with `using`, or derive
// a class from it that adds what the record can do.
template <class Message>
class MessageRecord : public engine::Ref {
 public:
  MessageRecord() = default;
  explicit MessageRecord(Message message) : message_(std::move(message)) {}

  const Message& message() const { return message_; }
  Message& message() { return message_; }

 protected:
  ~MessageRecord() override = default;

 private:
  Message message_;
};
