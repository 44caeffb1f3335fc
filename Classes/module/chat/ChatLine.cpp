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

}  // namespace

ChatLine ChatLine::read(const std::string& typed) {
  const size_t colon = typed.find(':');
  const size_t start = colon == std::string::npos ? 0 : colon + 1;
  const std::string rest = typed.substr(start);
  ChatLine line;
  line.target = nameIn(typed.substr(0, start));
  if (!line.target.empty()) line.prefix = typed.substr(0, start);
  if (!rest.empty() && rest != " ") line.content = typed.substr(line.prefix.size());
  return line;
}

std::string ChatLine::prefixFor(const std::string& name) {
  const std::string prefix = say("talkwith") + name + say("say");
  return prefix.ends_with(':') ? prefix : prefix + ":";
}
