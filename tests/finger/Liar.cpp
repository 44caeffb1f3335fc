/*
 * Spoils the body of a server message or makes one up, by reflection on a copy read through the
 * schemas, whose bytes then go back into the game's own class. Spoiling touches only fields that
 * are set, while inventing goes through the whole schema; both draw their values from the same
 * place. One sequence of dice serves both, so a seed repeats its nonsense only if the calls come
 * in the same order.
 */
#include "finger/Liar.h"

#include <gtest/gtest.h>

using namespace Quen::Msg;

namespace {

constexpr size_t kLargestBody = 60'000;  // a frame holds little more
constexpr int kLongList = 70;

}  // namespace

void Liar::distort(SvrMsg& message) {
  const std::unique_ptr<Message> body = schemas_.read(message.msgbody());
  // One message in two is spoilt lightly, at 10 percent of its fields, the other heavily, at 50.
  distort(*body, roll(2) ? 10 : 50);
  // A body that has grown too large is thrown away, and the message stays as it was.
  if (body->ByteSizeLong() <= kLargestBody) message.mutable_msgbody()->ParseFromString(body->SerializeAsString());
}

SvrMsgBody Liar::invent() {
  const std::unique_ptr<Message> made = schemas_.read({});
  // Each try rolls other list lengths and texts, so a body that is too large is followed by a
  // different one.
  do {
    made->Clear();
    fill(*made);
  } while (made->ByteSizeLong() > kLargestBody);
  SvrMsgBody body;
  EXPECT_TRUE(body.ParseFromString(made->SerializeAsString()));
  return body;
}

void Liar::distort(Message& message, size_t percent) {
  const auto& access = *message.GetReflection();
  std::vector<const Field*> fields;
  access.ListFields(message, &fields);
  for (const Field* field : fields) {
    const bool isHit = roll(100) < percent;
    // A quarter of the hits remove the field, with whatever is in it. Required fields are spared,
    // or the bytes would no longer parse.
    if (isHit && !field->is_required() && roll(4) == 0) {
      access.ClearField(&message, field);
    } else if (field->is_repeated()) {
      if (isHit) lengthen(message, field);
      // The size is asked anew each time, so entries just added are spoilt too, and a copy may
      // differ from its model.
      for (int i = 0; field->message_type() && i < access.FieldSize(message, field); ++i) {
        distort(*access.MutableRepeatedMessage(&message, field, i), percent);
      }
    } else if (field->message_type()) {
      distort(*access.MutableMessage(&message, field), percent);
    } else if (isHit) {
      put(message, field);
    }
  }
}

// Entries that are messages are repeated, so that their ids come twice.
void Liar::lengthen(Message& message, const Field* list) {
  const auto& access = *message.GetReflection();
  const int more = roll(3) ? 1 : kLongList;
  for (int i = 0; i < more; ++i) {
    if (list->message_type()) {
      // The list has at least one entry, as ListFields reports no empty ones, and it grows by one
      // before entry `i` is read. So a list of two can take 70 more: from the third on, copies are
      // copied.
      access.AddMessage(&message, list)->CopyFrom(access.GetRepeatedMessage(message, list, i));
    } else {
      put(message, list);
    }
  }
}

void Liar::fill(Message& message) {
  const auto& schema = *message.GetDescriptor();
  for (int i = 0; i < schema.field_count(); ++i) {
    const Field* field = schema.field(i);
    // A list gets none, one or two entries. A single field always gets its value, so no required
    // one is missing.
    for (size_t count = field->is_repeated() ? roll(3) : 1; count > 0; --count) put(message, field);
  }
}

void Liar::put(Message& message, const Field* field) {
  static const std::string texts[] = {"", "顾清影", "%s%n%d", "#c#g999#", "a\nb\n\n", "../../x", std::string(120, 'W')};
  using Access = google::protobuf::Reflection;
  const Access& access = *message.GetReflection();
  // The setter decides the type `T`, and the value is cast to it. Large numbers wrap: UINT64_MAX
  // becomes -1 in an int32, and 1u << 31 the lowest int32.
  const auto store = [&]<class T>(void (Access::*set)(Message*, const Field*, T) const, decltype(set) add, auto value) {
    (access.*(field->is_repeated() ? add : set))(&message, field, static_cast<T>(value));
  };
  switch (field->cpp_type()) {
    case Field::CPPTYPE_INT32:
      return store(&Access::SetInt32, &Access::AddInt32, number());
    case Field::CPPTYPE_UINT32:
      return store(&Access::SetUInt32, &Access::AddUInt32, number());
    case Field::CPPTYPE_INT64:
      return store(&Access::SetInt64, &Access::AddInt64, number());
    case Field::CPPTYPE_UINT64:
      return store(&Access::SetUInt64, &Access::AddUInt64, number());
    case Field::CPPTYPE_FLOAT:
      return store(&Access::SetFloat, &Access::AddFloat, number());
    case Field::CPPTYPE_DOUBLE:
      return store(&Access::SetDouble, &Access::AddDouble, number());
    case Field::CPPTYPE_BOOL:
      return store(&Access::SetBool, &Access::AddBool, roll(2));
    case Field::CPPTYPE_STRING:
      return store(&Access::SetString, &Access::AddString, texts[roll(std::size(texts))]);
    case Field::CPPTYPE_ENUM:
      return store(&Access::SetEnum, &Access::AddEnum,
                   field->enum_type()->value(static_cast<int>(roll(field->enum_type()->value_count()))));
    case Field::CPPTYPE_MESSAGE:
      return fill(field->is_repeated() ? *access.AddMessage(&message, field) : *access.MutableMessage(&message, field));
  }
}

// Small ones pass for indexes and states, and 900001 is the role that plays.
uint64_t Liar::number() {
  constexpr uint64_t kEdges[] = {0, 0, 1, 100, 7777, 900001, INT32_MAX, 1u << 31, INT64_MAX, 1ull << 63, UINT64_MAX};
  // Two numbers in three are edges, with 0 twice as likely as another edge; the rest lie between 0
  // and 12.
  return roll(3) ? kEdges[roll(std::size(kEdges))] : roll(13);
}
