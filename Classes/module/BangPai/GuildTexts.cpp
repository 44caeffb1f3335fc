/*
 * Turns guild data into text for the panels. eventLines walks through the events and picks a
 * lineOf for each part that is present; these go through line, which looks up the format and puts
 * age, position and name first. Colors stand in the text as marks such as #FF9900 for the rich
 * text, while rewards leaves them out.
 */
#include "module/BangPai/GuildTexts.h"

#include <algorithm>
#include <chrono>

#include "Hub.h"
#include "engine/base/Clock.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNRichText.h"
#include "module/common/time/QNTime.h"
#include "module/model/ItemType.h"

using namespace Quen::Msg;
using QNFormat::text;

namespace guildTexts {

namespace {

std::chrono::sys_days dateOf(int64_t moment) {
  // A tm counts years from 1900 and months from 0, so 124 and 0 mean January 2024. As sys_days,
  // two dates can be subtracted in whole days, across the ends of months and years too.
  const std::tm time = engine::clock::localTime(moment);
  return std::chrono::year{time.tm_year + 1900} / (time.tm_mon + 1) / time.tm_mday;
}

// Null for the kinds of reward that a guild doesn't give.
const char* colorOf(EItemType type) {
  switch (type) {
    case ITEM_TYPE_EQUIP:
    case ITEM_TYPE_PROPS:
      return "#8D49FF";
    case ITEM_TYPE_EXP:
      return "#4AFF00";
    case ITEM_TYPE_COPPER:
      return "#FF9900";
    case ITEM_TYPE_YUELI:
      return "#3399CC";
    default:
      return nullptr;
  }
}

std::string nameOf(const Item& item) { return QNAward::getLook(item.type(), item.id()).name; }

std::string markedRewards(const Items& items) {
  std::string all;
  for (const Item& item : items) {
    const char* color = colorOf(item.type());
    // A reward of another kind, or one without a name, is left out instead of showing a bare
    // number.
    if (color && !nameOf(item).empty()) all += text("%s+%d%s", color, item.count(), nameOf(item));
  }
  return all;
}

std::string markedPosition(EGuildPosition position) {
  switch (position) {
    case GUILD_POSITION_CHIEF:
      return "#FFE200" + say("bangzhu");
    case GUILD_POSITION_VICE_CHIEF:
      return "#0099cc" + say("fubangzhu");
    case GUILD_POSITION_MEMBER:
      return "#009966" + say("bangpaichengyuanbtn");
    default:
      return "";
  }
}

// Every line begins with when it was, and who.
template <class Event, class... Rest>
std::string line(const char* format, const Event& event, const Rest&... rest) {
  // The name is free text of a player, so its marks are taken out; otherwise it could change the
  // look of the rest of the line.
  const std::string name = QNRichText::withoutMarks(event.rolename());
  return text(say(format), age(event.time()), markedPosition(event.position()), name, rest...);
}

std::string lineOf(const GuildDigEvent& event) {
  return line("kaikenshijian", event, event.ishire() ? "#99CC00" + say("gugongkaiken") : say("kaiken"),
              markedRewards(event.itemreward()), text("#4AFF00+%d", event.guildexpgain()));
}

std::string lineOf(const GuildWaterEvent& event) {
  return line("jiaoshuishijan", event, markedRewards(event.itemreward()), text("#FF9900+%d", event.growthgain()),
              text("#4AFF00+%d", event.guildexpgain()));
}

std::string lineOf(const GuildBeautyEvent& event) {
  static constexpr const char* interactions[] = {"qinjin", "aifu", "chanmian"};
  // Types count from 1, the array from 0: type 3 gives index 2. Type 0 wraps round to the largest
  // uint32_t and fails the range check just as type 4 does, and both give an empty text.
  const uint32_t index = event.type() - 1;
  return line("yangnvchongshijian", event, index < std::size(interactions) ? say(interactions[index]) : "",
              text("#3399cc+%d", event.coppergain()), text("#FF6666+%d", event.beautyexpgain()));
}

}  // namespace

// Negative when the moment lies on a later date than now; age returns before it could meet that
// case.
int64_t daysSince(int64_t moment) { return (dateOf(QNTime::getServerTime()) - dateOf(moment)).count(); }

// The game's idea of the server's time lags a little, so a fresh event may lie ahead.
std::string age(int64_t moment) {
  const int64_t now = QNTime::getServerTime();
  if (moment >= now) return say("PVP_MSG_JustNow");
  const std::tm then = engine::clock::localTime(moment);
  const std::tm today = engine::clock::localTime(now);
  if (const int64_t days = daysSince(moment); days > 0) return text("%d%s", days, say("bangpaitianqian"));
  // Both moments are on the same date here, and only the hour on the clock counts: at 11:00, 10:59
  // was one hour ago. Minutes are compared only within the same hour.
  if (then.tm_hour < today.tm_hour) return text("%d%s", today.tm_hour - then.tm_hour, say("bangpaixiaoshiqian"));
  if (then.tm_min < today.tm_min) return text("%d%s", today.tm_min - then.tm_min, say("bangpaifenzhongqian"));
  return say("PVP_MSG_JustNow");
}

std::string rewards(const Items& items) {
  std::string all;
  for (const Item& item : items) {
    // Kinds that isItem accepts get a comma in front, the others follow without one: 100 of X and
    // then 2 of an item Y give "+100X,+2Y".
    if (colorOf(item.type())) all += text(isItem(item.type()) ? ",+%d%s" : "+%d%s", item.count(), nameOf(item));
  }
  return all;
}

std::vector<std::string> eventLines(const SelfGuildInfo& guild, size_t most) {
  std::vector<std::string> lines;
  for (const GuildEvent& event : guild.event()) {
    if (event.has_digevent()) lines.push_back(lineOf(event.digevent()));
    if (event.has_waterevent()) lines.push_back(lineOf(event.waterevent()));
    if (event.has_beautyevent()) lines.push_back(lineOf(event.beautyevent()));
    if (lines.size() >= most) break;
  }
  // An event can add up to three lines, so the list may pass the limit before the loop ends: with
  // most at 5 and 4 lines so far, one event can make it 7, and two are cut off. The min keeps a
  // shorter list from being filled up with empty lines.
  lines.resize(std::min(lines.size(), most));
  return lines;
}

}  // namespace guildTexts
