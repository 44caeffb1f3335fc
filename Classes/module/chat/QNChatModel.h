#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "engine/base/Ref.h"
#include "pb/enum.xml.pb.h"

class CCSvrMsg;

using QN_ChatChannel = Quen::Msg::EChatChannel;

// One line as the server sent it; it may hold the marks of rich text.
class QNChatRecord : public engine::Ref {
 public:
  QNChatRecord(QN_ChatChannel from, std::string content) : channel(from), text(std::move(content)) {}
  std::string getMarkedText() const;  // "[channel]text", with the marks for their colours

  const QN_ChatChannel channel;
  const std::string text;
};

// The history of all chat channels since the login. A line that the player says comes into it only when the server
// delivers it; every new line goes on to the chat panel or, while that is closed, to the HUD's strip.
class QNChatModel {
 public:
  using Records = std::deque<engine::Ptr<QNChatRecord>>;
  static constexpr size_t kMostRecords = 101;

  void channelChatSend(QN_ChatChannel channel, const std::string& text);
  void privateChatSend(const std::string& target, const std::string& text);

  bool chatMsgProcess(const CCSvrMsg& message);
  void processChatMsg(QN_ChatChannel channel, const std::string& text);

  const Records& getTextRecord() const { return records_; }  // oldest first
  bool hasNamed(const std::string& name) const;              // with a name to tap
  void removRecord();                                        // the oldest, but never the last one

 private:
  Records records_;
};
