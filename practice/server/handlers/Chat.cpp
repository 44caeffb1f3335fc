#include "practice/server/handlers/Chat.h"

#include <array>

#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Refusals.h"
#include "practice/server/handlers/Friends.h"

using namespace Quen::Msg;

namespace practice {

void say(Reply& reply, EChatChannel channel, const std::string& line) {
  ChannelChatMsgNotify& news = *reply.add(CS_MSG_CHANNEL_CHAT_MSG).mutable_channelchatmsg();
  news.set_channel(channel);
  news.set_content(line);
}

std::string tappable(const std::string& name) { return "#FFD86B#{1:" + name + "}" + name + "#{}#A6DFFF"; }

}  // namespace practice

namespace practice::handlers {

namespace {

constexpr int kNobodyNamed = 0x10003;
constexpr int kThinking = 1500;  // milliseconds before an answer

constexpr std::array smallTalk = {
    "有人一起去寻仙试炼吗？#g1", "今天的体力又用完了……",   "仙盟招人，天天浇树的来！", "刚洗出一条暴击，开心#g2",
    "世界魔王快来了，别迟到。",  "千层塔第十层怎么过呀？", "神秘商店今天有好东西。",
};
constexpr std::array answers = {"好呀，回头一起下副本。", "我正在挂机，稍后找你。", "哈哈，说得是#g1"};

void chatOn(World& world, Reply& reply) {
  reply.after(world.of<Chatter>().pauseMilliseconds, [](World& then, Reply& later) {
    const Players online = onlineOthers(then);
    if (online.empty()) return;
    const size_t turn = then.of<Chatter>().said++;
    const std::string& name = online[(2 + 5 * turn) % online.size()]->rolename();
    if (!then.ofRole<Friends>().blackListed.contains(name)) {
      say(later, CHAT_CHANNEL_WORLD, tappable(name) + "：" + smallTalk[turn % smallTalk.size()]);
    }
    chatOn(then, later);
  });
}

void greet(World& world, Reply& reply) {
  if (world.of<Chatter>().quiet) return;
  reply.after(world.of<Chatter>().greetingMilliseconds, [](World& then, Reply& later) {
    say(later, CHAT_CHANNEL_BANNER, "欢迎#FFD86B" + then.role().rolename() + "#A6DFFF踏上仙途！");
  });
  chatOn(world, reply);
}

void speak(const CltMsg& request, World& world, Reply& reply) {
  const ChannelChatRqst& line = request.msgbody().channelchat();
  if (line.channel() == CHAT_CHANNEL_PRIVATE) return reply.refuse(kNobodyNamed);
  say(reply, line.channel(), tappable(world.role().rolename()) + "：" + line.content());
  announce(world, reply, {Deed::kChatted, static_cast<uint32_t>(line.channel()), 1, line.content()});
}

void whisper(const CltMsg& request, World& world, Reply& reply) {
  const PrivateChatRqst& line = request.msgbody().privatechat();
  const RoleQryRsp* other = findOther(world, line.dstrolename());
  if (!other) return reply.refuse(kNoSuchRole);
  if (!isOnline(world, *other)) return reply.refuse(kOffline);
  const std::string name = tappable(other->rolename());
  reply.add().mutable_privatechat()->set_content("你对" + name + "说：" + line.content());
  reply.after(kThinking, [name](World& then, Reply& later) {
    const char* answer = answers[then.of<Chatter>().said++ % answers.size()];
    later.add(CS_MSG_PRIVATE_CHAT_MSG).mutable_privatechatmsg()->set_content(name + "对你说：" + answer);
  });
}

}  // namespace

extern const Feature chat = {
    .answers = {{CS_MSG_CHANNEL_CHAT, speak}, {CS_MSG_PRIVATE_CHAT, whisper}},
    .entered = greet,
};

}  // namespace practice::handlers
