/*
 * Drives the board of the guilds' battle. changeState turns the phase into a clock for the waiting
 * times or a caption for a round, and round_ keeps the round, without which challenge does
 * nothing. The guilds' data come from guildBattle(): updateGuildInfo adds and removes cards to
 * match its slots, updateGuildState changes a single card, and a tap goes from the card through
 * challenge to the request for a fight.
 */
#include "module/team/guildBattle/QNGuildPK.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/guildBattle/BattleClock.h"
#include "module/team/guildBattle/QNGuildItem.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"
#include "module/team/guildBattle/StretchedBox.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// The middle of each flag's foot.
constexpr Vec2 kPlaces[] = {{249, 280}, {567, 280}, {885, 280}, {1203, 280},
                            {86, 148},  {398, 148}, {719, 148}, {1028, 148}};

// 1 to 3; 0 for a phase that is no round.
uint32_t roundOf(uint32_t phase) {
  if (phase == GUILD_ACTION_STATE_ROUND1) return 1;
  if (phase == GUILD_ACTION_STATE_ROUND2) return 2;
  return phase == GUILD_ACTION_STATE_ROUND3 ? 3 : 0;
}

}  // namespace

bool QNGuildPK::init(uint32_t phase, uint32_t seconds) {
  if (!load("json/GVG.json", Fit::Parent, kLayout, 1)) return false;
  setButtons({{kLeave, &QNGuildPK::askToLeave}}, 30);
  // Made empty and before changeState, since showRound writes to it without testing that it is
  // there.
  QNParts::label(this, "", {.size = 20, .color = colors::kGreen}, {{640, 580}, QNParts::kFoot, 2, kRound});
  updateGuildInfo();
  changeState(phase, seconds);
  return setModal(40, kLeave);
}

// --- the phases

void QNGuildPK::changeState(uint32_t phase, uint32_t seconds) {
  switch (phase) {
    case GUILD_ACTION_STATE_CLOSED:
      round_ = 0;
      // This just sends the request; the board isn't removed here.
      return guildBattle().reqLeaveGuildPK();
    case GUILD_ACTION_STATE_SIGN_UP:
    case GUILD_ACTION_STATE_BREAK1:
    case GUILD_ACTION_STATE_BREAK2:
      showRound(0);
      return manageTimer(seconds);
    // The three rounds come here, and so does a phase not listed, which roundOf turns into 0: no
    // caption, no challenges.
    default:
      removeChildByTag(kCountDown);
      return showRound(roundOf(phase));
  }
}

// A countdown that still runs is ended, and none takes its place.
void QNGuildPK::manageTimer(uint32_t seconds) {
  if (getChildByTag(kCountDown)) return removeChildByTag(kCountDown);
  addBattleClock(this, seconds, {{600, 580}, QNParts::kCorner, 2, kCountDown});
}

void QNGuildPK::showRound(uint32_t round) {
  round_ = round;
  auto* words = getChild<Label>(kRound);
  words->setVisible(round != 0);
  if (round != 0) words->setText(say("guildPKRound" + std::to_string(round)));
}

// --- the guilds

void QNGuildPK::updateGuildInfo() {
  for (size_t slot = 0; slot < QNGuildPKMgr::kGuilds; ++slot) {
    const int tag = kFirstGuild + static_cast<int>(slot);
    const GuildInfo& guild = guildBattle().getGuildPKInfoByIndex(slot);
    if (guild.roomid() == 0) removeChildByTag(tag);
    // A slot that has its card is passed over, so a repeated call doesn't put a second one there.
    if (guild.roomid() == 0 || getChildByTag(tag)) continue;
    // The card remembers the slot, not the guild, so a tap looks up the state of that moment.
    QNGuildItem* card = QNGuildItem::create(guild, {this, [this, slot](Node*) { challenge(slot); }});
    QNParts::put(this, card, {kPlaces[slot], QNParts::kFoot, slot < 4 ? 5 : 6, tag});  // the second row is in front
  }
}

void QNGuildPK::updateGuildState(size_t slot, uint32_t state) {
  if (slot >= QNGuildPKMgr::kGuilds) return;
  if (auto* card = getChild<QNGuildItem>(kFirstGuild + static_cast<int>(slot))) card->updateGuildState(state);
}

void QNGuildPK::challenge(size_t slot) {
  if (round_ == 0 || !rooms().hasCaptainFlag()) return;
  // While a request is under way a second tap is dropped silently; the refusals below tell the
  // player why.
  if (Quen::isPending(Quen::Msg::CS_MSG_START_GUILD_BATTLE)) return;
  const auto refuse = [&](const char* why) { notice::show(why, getParent()); };
  if (guildBattle().checkIfClickedMyself(slot)) return refuse("cannotClickYouself");
  if (!guildBattle().checkIfMyGuildIsReadyStatus()) return refuse("yourGuildNotReady");
  if (guildBattle().getGuildPKInfoByIndex(slot).guildstate() != GUILD_GROUP_STATE_READY) return refuse("notInPKState");
  guildBattle().reqFighting(slot);
}

// The board goes when the server has answered.
void QNGuildPK::askToLeave() {
  if (getChildByTag(kLeaveBox)) return;
  QNMessageBox* box = showBoxOnStretched(this, kLeaveBox, say("tips"), say("exitGuildPK"));
  // Without a box to ask in, leaving goes ahead unasked, so the player isn't held here.
  if (!box) return guildBattle().reqLeaveGuildPK();
  box->setYesNoCallback({this, [] { guildBattle().reqLeaveGuildPK(); }}, {});
  box->setYesNoButtonText(say("confirm"), say("cancel"));
}
