#pragma once

#include <google/protobuf/arena.h>

#include "engine/base/Ref.h"
#include "pb/msg.pb.h"

// One message from the server. The receive thread makes it; from then on only the main thread reads it.
class CCSvrMsg : public engine::Ref {
 public:
  CCSvrMsg();
  explicit CCSvrMsg(const Quen::Msg::SvrMsg& message) : CCSvrMsg() { *message_ = message; }

  const Quen::Msg::SvrMsg& message() const { return *message_; }
  Quen::Msg::SvrMsg& message() { return *message_; }
  int getMsgId() const { return message_->msghead().msgid(); }
  const Quen::Msg::SvrMsgBody& getBody() const { return message_->msgbody(); }  // empty when there is none

 private:
  google::protobuf::Arena arena_;  // all parts of the message
  Quen::Msg::SvrMsg* message_;
};
