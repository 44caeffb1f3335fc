/*
 * A card with a fighter's name and a coloured word for the state. init() makes both labels first
 * and then sets the state through updateMemberState(), which later news uses too, so the label
 * must exist before that call.
 */
#include "module/team/guildBattle/QNGuildPKMember.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr Size kSize{250, 68};

struct Look {
  const char* text;
  Color3 color;
};
constexpr Look kStates[] = {  // by state, from 1 on
    {"pkReady", colors::kGreen},
    {"pkFighting", colors::kRed},
    {"PVP_MSG_WIN", colors::kYellow},
    {"PVP_MSG_LOSE", {166, 166, 166}}};

}  // namespace

bool QNGuildPKMember::init(size_t fighter) {
  const QNGuildPKMgr::Fighter& member = guildBattle().getFighter(fighter);
  if (member.strmembname().empty()) return false;
  setContentSize(kSize);
  label(this, QNShortText::name(member.strmembname()), {.size = 30, .color = colors::kGold, .room = kSize.width - 16},
        {{kSize.width / 2, 25}, kFoot, 2, kName});
  label(this, "", {.size = 20}, {{150, 5}, kCorner, 3, kState});
  updateMemberState(member.membstate());
  return true;
}

void QNGuildPKMember::updateMemberState(uint32_t state) {
  // States count from 1, so state 1 reads row 0 and state 4 the last row. With 0 or 5 the card
  // keeps the word and colour it has.
  if (state < 1 || state > std::size(kStates)) return;
  auto* words = getChild<Label>(kState);
  words->setText(say(kStates[state - 1].text));
  words->setColor(kStates[state - 1].color);
}
