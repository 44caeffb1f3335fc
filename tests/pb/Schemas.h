#pragma once

#include <google/protobuf/descriptor.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/message.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

// The protocol's schemas, read at run time. The game's message classes know nothing about their own fields; the
// messages made here do, so that a test can fill, spoil and compare any of them without naming each field.
class Schemas {
 public:
  using Message = google::protobuf::Message;

  Schemas();

  // An empty "CltMsg", "SvrMsg" or any other message of the protocol.
  std::unique_ptr<Message> make(const std::string& type);

  // An envelope ("CltMsg" or "SvrMsg") with a complete head and the given body fields, each filled.
  std::unique_ptr<Message> envelope(const std::string& type, int msgId, const std::vector<int>& bodyFields);

  // Sets every field at every depth to a value that isn't its default; lists get two elements.
  static void fill(Message& message);

  // Calls back with each required field at every depth of a filled message.
  static void forEachRequired(Message& message,
                              const std::function<void(Message&, const google::protobuf::FieldDescriptor*)>& visit);

 private:
  static void fillField(Message& message, const google::protobuf::FieldDescriptor* field);

  google::protobuf::DescriptorPool pool_;
  google::protobuf::DynamicMessageFactory factory_;
};
