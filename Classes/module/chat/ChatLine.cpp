#include "module/chat/ChatLine.h"

#include <algorithm>
#include <string_view>

#include "Hub.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/chat/QNChatModel.h"
#include "module/friend/QNFriendModel.h"
#include "module/scene/QNSceneModel.h"

namespace {

bool isKnown(const std::string& name) {
  const auto isNamed = [&name](const auto& member) { return member->message().name() == name; };
  return friends().isInFriendList(name) || std::ranges::any_of(guilds().getGuildMemberInfoArray(), isNamed) ||
         chat().hasNamed(name) || hub().sceneModel->hasNamed(name);
}

// The name ends at the last "says", because it may contain that word itself.
std::string nameIn(const std::string& prefix) {
  const std::string& lead = say("talkwith");
  const std::string& says = say("saySymobol");
  const size_t end = prefix.rfind(says);
  if (says.empty() || !prefix.starts_with(lead) || end == std::string::npos || end <= lead.size()) return "";
  return prefix.substr(lead.size(), end - lead.size());
}

// Where the colon at that place ends; 0 when there is none. A Chinese keyboard gives a wide one: that is a common sign
// in sentences, so it counts only right behind "says".
size_t endOfColon(const std::string& typed, size_t at) {
  constexpr std::string_view kWide = "：";
  if (typed[at] == ':') return at + 1;
  const bool isWide = typed.compare(at, kWide.size(), kWide) == 0;
  return isWide && std::string_view(typed).substr(0, at).ends_with(say("saySymobol")) ? at + kWide.size() : 0;
}

// Up to and with the colon; "" when the line isn't private. A name may hold colons itself, and what was begun as
// private must not end up in a channel, so before an ordinary colon any name will do. But a wide one is how a sentence
// quotes somebody, as in "对面的人都说：别打了": that goes to the channel unless the name is known.
std::string prefixOf(const std::string& typed) {
  for (size_t at = 0; at < typed.size(); ++at) {
    std::string prefix = typed.substr(0, endOfColon(typed, at));
    const std::string name = nameIn(prefix);
    if (!name.empty()) return prefix.ends_with(':') || isKnown(name) ? prefix : "";
  }
  return "";
}

// The same when the name is known.
std::string prefixOf(const std::string& typed, const std::string& name) {
  std::string start = ChatLine::prefixFor(name);
  start.pop_back();  // the colon
  return typed.starts_with(start) ? typed.substr(0, endOfColon(typed, start.size())) : "";
}

}  // namespace

ChatLine ChatLine::read(const std::string& typed, const std::string& whisperedTo) {
  ChatLine line;
  if (!whisperedTo.empty()) line.prefix = prefixOf(typed, whisperedTo);
  const bool isToThem = !line.prefix.empty();
  if (!isToThem) line.prefix = prefixOf(typed);
  line.target = isToThem ? whisperedTo : nameIn(line.prefix);
  const size_t start = line.prefix.empty() ? typed.find(':') + 1 : line.prefix.size();  // 0 without a colon
  const std::string rest = typed.substr(start);
  if (!rest.empty() && rest != " ") line.content = typed.substr(line.prefix.size());
  return line;
}

std::string ChatLine::prefixFor(const std::string& name) {
  const std::string prefix = say("talkwith") + name + say("say");
  return prefix.ends_with(':') ? prefix : prefix + ":";
}
