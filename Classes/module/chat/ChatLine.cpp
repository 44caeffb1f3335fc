#include "module/chat/ChatLine.h"

#include "Hub.h"

namespace {

// The name ends at the last "says", because it may contain that word itself.
std::string nameIn(const std::string& prefix) {
  const std::string& lead = say("talkwith");
  const std::string& says = say("saySymobol");
  const size_t end = prefix.rfind(says);
  if (says.empty() || !prefix.starts_with(lead) || end == std::string::npos || end <= lead.size()) return "";
  return prefix.substr(lead.size(), end - lead.size());
}

// Up to and with the colon; "" when the line isn't private. A name may hold colons itself, and what was begun as
// private must not end up in a channel.
std::string prefixOf(const std::string& typed) {
  for (size_t colon = typed.find(':'); colon != std::string::npos; colon = typed.find(':', colon + 1)) {
    std::string prefix = typed.substr(0, colon + 1);
    if (!nameIn(prefix).empty()) return prefix;
  }
  return "";
}

}  // namespace

ChatLine ChatLine::read(const std::string& typed, const std::string& whisperedTo) {
  const bool isToThem = !whisperedTo.empty() && typed.starts_with(prefixFor(whisperedTo));
  ChatLine line;
  line.prefix = isToThem ? prefixFor(whisperedTo) : prefixOf(typed);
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
