/*
 * Sends the player's chat lines, keeps a limited history of the lines that arrive and puts each on
 * the screen. `chatMsgProcess` picks the channel and text out of a message, `processChatMsg` adds
 * them to the history, and `show` passes the new record to the main scene if there is one. Sending
 * doesn't touch the history.
 */
#include "module/chat/QNChatModel.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/chat/QNBannerChat.h"
#include "module/chat/QNMiniChatLayer.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/common/text/QNFormat.h"

using namespace Quen::Msg;

namespace {

void show(QNMainScene& scene, const QNChatRecord& line) {
  auto* panel = scene.getChild<QNNewChatLayer>(panelTags::kChat);
  if (auto* strip = panel ? nullptr : scene.getChild<QNMiniChatLayer>(panelTags::kChatStrip)) {
    strip->showText(line.channel, line.text);
    strip->setVisible(true);
    scene.miniChatShownTime = 0;
  }
  // A banner line goes to the marquee whether the panel is open or not. An open panel isn't
  // refreshed for banner and room lines, while the strip above takes lines of every channel.
  if (line.channel == CHAT_CHANNEL_BANNER) {
    if (auto* banner = scene.getChild<QNBannerChat>(panelTags::kBanner)) banner->addBannerChat(line.text);
  } else if (line.channel != CHAT_CHANNEL_ROOM && panel) {
    panel->updateUI();
  }
}

}  // namespace

std::string QNChatRecord::getMarkedText() const {
  const auto marked = [this](const char* color, const char* name) {
    // The channel's colour covers only the name in brackets; the second mark sets the colour of
    // the text behind it.
    return QNFormat::text("%s[%s]#A6DFFF%s", color, say(name), text);
  };
  switch (channel) {
    case CHAT_CHANNEL_WORLD:
      return marked("#0CFF00", "worldType");
    case CHAT_CHANNEL_GUILD:
      return marked("#00C6FF", "tradeUnion");
    case CHAT_CHANNEL_PRIVATE:
      return marked("#924FFF", "privateType");
    // Every channel without a case of its own, such as the banner, is labelled as a system line,
    // in the same colour as a private one.
    default:
      return marked("#924FFF", "systemType");
  }
}

void QNChatModel::channelChatSend(QN_ChatChannel channel, const std::string& text) {
  CltMsg request;
  ChannelChatRqst& line = *request.mutable_msgbody()->mutable_channelchat();
  line.set_channel(channel);
  line.set_content(text);
  Quen::sendMsg(request, CS_MSG_CHANNEL_CHAT);
}

void QNChatModel::privateChatSend(const std::string& target, const std::string& text) {
  CltMsg request;
  PrivateChatRqst& line = *request.mutable_msgbody()->mutable_privatechat();
  line.set_dstrolename(target);
  line.set_content(text);
  Quen::sendMsg(request, CS_MSG_PRIVATE_CHAT);
}

// False means that the message is no chat line or lacks the body that belongs to its id; nothing
// has been stored then.
bool QNChatModel::chatMsgProcess(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  if (id == CS_MSG_CHANNEL_CHAT_MSG && body.has_channelchatmsg()) {
    processChatMsg(body.channelchatmsg().channel(), body.channelchatmsg().content());
  } else if (id == CS_MSG_PRIVATE_CHAT && body.has_privatechat()) {
    // This is the id that `privateChatSend` sends under; the one below is a message of its own.
    // Both end up in the private channel.
    processChatMsg(CHAT_CHANNEL_PRIVATE, body.privatechat().content());
  } else if (id == CS_MSG_PRIVATE_CHAT_MSG && body.has_privatechatmsg()) {
    processChatMsg(CHAT_CHANNEL_PRIVATE, body.privatechatmsg().content());
  } else {
    return false;
  }
  return true;
}

void QNChatModel::processChatMsg(QN_ChatChannel channel, const std::string& text) {
  // Room is made before the new record is added, so the history stays within its limit: at 101 the
  // oldest goes, and the new one is the 101st again.
  if (records_.size() >= kMostRecords) removRecord();
  records_.emplace_back(engine::make<QNChatRecord>(channel, text));
  if (QNMainScene* scene = QNMainScene::get()) show(*scene, *records_.back());
}

bool QNChatModel::hasNamed(const std::string& name) const {
  // The closing brace is part of the search, so that "Li" doesn't match the mark of "Lin".
  const std::string mark = "#{1:" + name + "}";
  const auto holdsIt = [&mark](const auto& line) { return line->text.find(mark) != std::string::npos; };
  return std::ranges::any_of(records_, holdsIt);
}

void QNChatModel::removRecord() {
  // The check also covers an empty history, on which `pop_front` would be undefined.
  if (records_.size() > 1) records_.pop_front();
}
