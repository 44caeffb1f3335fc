/*
 * Plays the group parts of the game as a player would and takes a picture at each stage: a team
 * copy from the choice of the copy to its settlement, an invitation accepted as a guest, and a
 * guild battle from the question to the prize mail. Each test drives the interface by taps and
 * answers, and skips time between a tap and its picture. Steps build on the screen left by the
 * step before, so their order matters.
 */
#include "support/game/Rooms.h"

#include "module/battle/worldBoss/QNBufState.h"
#include "module/chat/QNBannerChat.h"
#include "module/friend/QNNewFriend.h"
#include "module/team/copy/QNMutiCopyAward.h"
#include "practice/server/handlers/Rooms.h"
#include "tour/Chapter.h"

using namespace Quen::Msg;

class RoomsTour : public WithRooms<Chapter> {};

TEST_P(RoomsTour, ATeamsCopy) {
  enterAdvanced();
  tapHud(buttonTags::kTeamCopy);
  picture("copies");
  tapCopy(kCopy);
  skip(0.4);
  picture("question");
  answer(QNMessageBox::kYes);
  skip(7);
  picture("room");
  tapButton(room(), QNRoom::kInvite);
  skip(0.4);
  picture("inviting");
  tapButton(panel<QNNewFriend>(), QNNewFriend::kClose);
  skip(2);
  picture("all ready");
  startWhenReady();
  awaitCopy();
  tapButton(display()->getChildByTag(QNMutiCopy::kGoldBuff), QNBufState::kButton);
  tapButton(display()->getChildByTag(QNMutiCopy::kBonus)->getChildByTag(QNMutiCopy::kBonus));
  skip(20);
  picture("copy");
  attackBoss(1);
  picture("boss");
  fightAndLeave();
  ASSERT_TRUE(pass([] { return panel<QNMutiCopyAward>() != nullptr; }, 400));
  picture("settlement");
}

TEST_P(RoomsTour, AnInvitationAndTheIngotRealmsRoom) {
  enterAdvanced();
  server.act(practice::inviteThePlayer);
  skip(0.5);
  picture("invitation");
  answer(QNMessageBox::kYes);
  picture("guest");
  RetRoomInfo realm;
  realm.set_roomtype(ROOM_TYPE_YUANBAO_MIJIN);
  realm.set_roomid(9);
  realm.set_roomstate(ROOM_STATE_OPEN);
  // The three members are taken from the room just joined as a guest, so the message made by hand
  // describes people that rooms() already holds.
  for (size_t slot = 0; slot < 3; ++slot) *realm.add_membarray() = rooms().getRoomMemberInfo(slot);
  receive(CS_MSG_ROOM_MEMB_INFO, [&](SvrMsgBody& body) { *body.mutable_retroominfo() = realm; });
  picture("ingot realm");
}

TEST_P(RoomsTour, AGuildBattle) {
  enterGuild(GUILD_POSITION_VICE_CHIEF);
  askForGuildInvitation();
  skip(0.4);
  picture("guild invitation");
  answer(QNMessageBox::kClose);
  tapHud(buttonTags::kGuildBattle);
  picture("guild question");
  answer(QNMessageBox::kOk);
  skip(7);
  picture("guild room");
  startWhenReady();
  skip(5);
  picture("guilds");
  tapButton(board(), QNGuildPK::kLeave);
  skip(0.4);
  picture("leaving");
  // The answer has to be no: the flag tapped below belongs to a battle that is still going on.
  answer(QNMessageBox::kNo);
  skip(6);
  tapFlag(5);
  skip(1.2);
  picture("drawing");
  answer(QNMessageBox::kOk);
  skip(18);
  picture("line-ups");
  skip(4);
  picture("winner");
  answer(QNMessageBox::kOk);
  skip(1);
  picture("after the round");
  ASSERT_TRUE(pass([] { return shows(panel<QNBannerChat>(), "夺魁"); }, 180));
  skip(6);
  picture("champions");
  // The prize mail is opened only after the battle board has gone from the screen.
  ASSERT_TRUE(pass([] { return !board(); }, 35));
  openNewestMail();
  picture("prize");
}

CHAPTER(RoomsTour);
