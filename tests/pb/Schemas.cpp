/*
 * Makes protocol messages from descriptors loaded at run time and fills them through reflection.
 * The constructor loads the schemas into the pool, `make` has the factory build an empty message
 * from them, and `envelope` adds a head and the wanted payloads. `fill` and `fillField` call each
 * other to reach nested messages. Pool and factory belong to the object, so messages made by it
 * must be gone before it is.
 */
#include "pb/Schemas.h"

#include <google/protobuf/descriptor.pb.h>
#include <gtest/gtest.h>

#include <fstream>

using google::protobuf::FieldDescriptor;
using google::protobuf::Reflection;

Schemas::Schemas() {
  std::ifstream file(QUEN_PB_DESCRIPTORS, std::ios::binary);
  google::protobuf::FileDescriptorSet schemas;
  EXPECT_TRUE(schemas.ParseFromIstream(&file));
  // BuildFile needs a file's imports in the pool already, so the set must list them before the
  // files that use them.
  for (const auto& schema : schemas.file()) EXPECT_TRUE(pool_.BuildFile(schema)) << schema.name();
}

// `type` goes without the package and must exist in it: "SvrMsg" is looked up as
// "Quen.Msg.SvrMsg".
std::unique_ptr<Schemas::Message> Schemas::make(const std::string& type) {
  const auto* descriptor = pool_.FindMessageTypeByName("Quen.Msg." + type);
  return std::unique_ptr<Message>(factory_.GetPrototype(descriptor)->New());
}

std::unique_ptr<Schemas::Message> Schemas::envelope(const std::string& type, int msgId,
                                                    const std::vector<int>& bodyFields) {
  auto message = make(type);
  const auto* descriptor = message->GetDescriptor();
  auto* head = message->GetReflection()->MutableMessage(message.get(), descriptor->FindFieldByName("MsgHead"));
  fill(*head);
  // Comes after `fill`, which would overwrite the id with a made-up number.
  head->GetReflection()->SetInt32(head, head->GetDescriptor()->FindFieldByName("MsgId"), msgId);
  // Without body fields MsgBody stays absent, which differs from an empty one on the wire.
  if (bodyFields.empty()) return message;

  auto* body = message->GetReflection()->MutableMessage(message.get(), descriptor->FindFieldByName("MsgBody"));
  for (const int number : bodyFields) {
    const auto* field = body->GetDescriptor()->FindFieldByNumber(number);
    if (field) {
      fillField(*body, field);
    } else {
      ADD_FAILURE() << type << " has no body field " << number;
    }
  }
  return message;
}

// The recursion ends because nested messages run out; a message that contained itself would never
// be finished.
void Schemas::fill(Message& message) {
  for (int i = 0; i < message.GetDescriptor()->field_count(); ++i)
    fillField(message, message.GetDescriptor()->field(i));
}

void Schemas::fillField(Message& message, const FieldDescriptor* field) {
  const Reflection* reflection = message.GetReflection();
  const bool add = field->is_repeated();
  for (int n = add ? 2 : 1; n > 0; --n) {
    // Field 7 gets 107; in a list of numbers the elements are made from 207 and then 107. Values
    // thus tell neighbouring fields and elements apart, and negated or taken from the maximum they
    // need long varints.
    const int value = 100 * n + field->number();
    switch (field->cpp_type()) {
      case FieldDescriptor::CPPTYPE_INT32:
        add ? reflection->AddInt32(&message, field, -value) : reflection->SetInt32(&message, field, -value);
        break;
      case FieldDescriptor::CPPTYPE_INT64:
        reflection->SetInt64(&message, field, -value);
        break;
      case FieldDescriptor::CPPTYPE_UINT32: {
        const uint32_t large = UINT32_MAX - value;
        add ? reflection->AddUInt32(&message, field, large) : reflection->SetUInt32(&message, field, large);
        break;
      }
      case FieldDescriptor::CPPTYPE_UINT64: {
        const uint64_t large = UINT64_MAX - value;
        add ? reflection->AddUInt64(&message, field, large) : reflection->SetUInt64(&message, field, large);
        break;
      }
      case FieldDescriptor::CPPTYPE_BOOL:
        add ? reflection->AddBool(&message, field, true) : reflection->SetBool(&message, field, true);
        break;
      case FieldDescriptor::CPPTYPE_STRING:
        reflection->SetString(&message, field, "蟠桃" + field->name());
        break;
      case FieldDescriptor::CPPTYPE_ENUM: {
        const auto* values = field->enum_type();
        // The last value, because the first one is the usual default.
        reflection->SetEnum(&message, field, values->value(values->value_count() - 1));
        break;
      }
      case FieldDescriptor::CPPTYPE_MESSAGE:
        fill(add ? *reflection->AddMessage(&message, field) : *reflection->MutableMessage(&message, field));
        break;
      default:
        ADD_FAILURE() << field->full_name() << " has a type that the protocol doesn't use";
    }
  }
}

// ListFields names just the fields that are set, so an unfilled message would be passed over
// silently. `visit` may change the message but must restore it before it returns, since the walk
// then goes down into the same field.
void Schemas::forEachRequired(Message& message, const std::function<void(Message&, const FieldDescriptor*)>& visit) {
  const Reflection* reflection = message.GetReflection();
  std::vector<const FieldDescriptor*> fields;
  reflection->ListFields(message, &fields);
  for (const FieldDescriptor* field : fields) {
    if (field->is_required()) visit(message, field);
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) continue;
    // Of a list the second element is visited, so the list must have two; the first stays whole in
    // front of it.
    forEachRequired(field->is_repeated() ? *reflection->MutableRepeatedMessage(&message, field, 1)
                                         : *reflection->MutableMessage(&message, field),
                    visit);
  }
}
