/*
 * Plays the client's team rooms and team copies against a practice server, from the list of copies
 * through the room and the fight to the award and the way back. A test gets into a room either by
 * tapping through the panels, so that the practice server runs the room itself, or by feeding the
 * client a member list, which puts the player into room 55 without a request. It then moves the
 * time on and compares three things: the requests sent, what the room manager holds and what is on
 * the screen. Replies are replaced or suppressed before the step that would trigger them, because
 * the client asks again by itself after a few seconds. The last test needs none of this and checks
 * the order of the damage table alone.
 */
#include "support/game/Rooms.h"

#include "Hub.h"
#include "QNSceneController.h"
#include "engine/base/Clock.h"
#include "hud/Panels.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/friend/QNNewFriend.h"
#include "module/role/data/OwnRole.h"
#include "module/role/power/QNBattlePower.h"
#include "module/role/vip/QNVipData.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "module/team/QNRoomMember.h"
#include "module/team/copy/Damage.h"
#include "module/team/copy/QNMutiCopyAward.h"
#include "module/viewer/QNCountDownLabel.h"
#include "practice/server/handlers/Chat.h"
#include "practice/server/handlers/Rooms.h"
#include "support/game/Openers.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// The receive helpers play the server's part towards the client, so a test can send news that the
// practice server would not send at that moment, such as late, doubled or contradictory messages.
class Rooms : public WithRooms<> {
 protected:
  // Looks inside the open room panel, so a room has to be on the screen when this is called.
  static bool countsDown() { return room()->getChildByTag(QNRoom::kCountDown) != nullptr; }
  // The slot is part of the tag, not a place on the screen. When card 1 is removed, card 2 keeps
  // its tag and only its position changes, and the next guest gets the free tag 1.
  static Node* card(int slot) { return room()->getChildByTag(QNRoom::kFirstCard + slot); }

  // Members are ready unless a test says otherwise. A countdown can therefore start from a
  // received list without further messages, and a test that wants to hold it back has to send
  // MEMB_STATE_NOT_READY.
  static MembInfo member(uint64_t id, eMembRank rank = MEMB_RANK_MEMBER) {
    MembInfo one;
    one.set_roleid(id);
    one.set_rolename("人" + std::to_string(id));
    // The list of member pointers works because these five setters have the same signature. One
    // with another parameter type would have to be called separately.
    for (auto set : {&MembInfo::set_sex, &MembInfo::set_job, &MembInfo::set_level, &MembInfo::set_viplevel,
                     &MembInfo::set_power}) {
      (one.*set)(1);
    }
    one.set_membrank(rank);
    one.set_membstate(MEMB_STATE_READY);
    return one;
  }
  // A failed assertion in here ends only this helper, and the test goes on. The layers are closed
  // at the end so that the next tap reaches the town.
  void sweep() {
    sweeps().reqStartOfflineMop(11006002);
    ASSERT_TRUE(await([] { return sweeps().isSweeping(); }));
    town()->closeAllLayerOnMainScene();
  }
  // The id is captured by value, so the body can still be filled after this helper has returned.
  void pushStart(uint32_t copyId) {
    server.push(CS_MSG_NOTICE_CHANGE_SCENE, [copyId](SvrMsgBody& body) {
      body.mutable_noticechangescene()->set_roomtype(ROOM_TYPE_MULTI_COPY);
      body.mutable_noticechangescene()->set_copyid(copyId);
    });
  }
  // The first is the captain.
  void receiveRoom(eRoomType type, const std::vector<uint64_t>& ids, uint32_t copyId = 1) {
    // The practice world is told first, so that it knows the same room when the client answers the
    // list. The assignment replaces the whole Room, and fields not named here fall back to their
    // defaults.
    server.change([type](practice::World& world) { world.ofRole<practice::Room>() = {.id = 55, .type = type}; });
    receive(CS_MSG_ROOM_MEMB_INFO, [&](SvrMsgBody& body) {
      RetRoomInfo& info = *body.mutable_retroominfo();
      info.set_roomtype(type);
      info.set_roomid(55);
      info.set_roomstate(ROOM_STATE_OPEN);
      info.set_copyid(copyId);
      // With {1, kRole} member 1 is the captain and the player a plain member; with {kRole, 2} it
      // is the other way round. An empty list is possible, as ids[0] is read only inside the loop.
      for (const uint64_t id : ids)
        *info.add_membarray() = member(id, id == ids[0] ? MEMB_RANK_CAPTAIN : MEMB_RANK_MEMBER);
    });
  }
  // The second id is the captain after the leaving, not before it. Tests pass 0 when the player
  // himself is out.
  void receiveLeaving(uint64_t id, uint64_t captain) {
    receive(CS_MSG_LEAVE_ROOM, [=](SvrMsgBody& body) {
      body.mutable_memblveroomrsp()->set_roleid(id);
      body.mutable_memblveroomrsp()->set_captainid(captain);
    });
  }
  // Leaving a copy has its own message without a captain, unlike leaving a room.
  void receiveLeavingCopy(uint64_t id) {
    receive(CS_MSG_LEAVE_MULTI_COPY, [=](SvrMsgBody& body) { body.mutable_leavemulticopyrsp()->set_roleid(id); });
  }
  // Sends the award without a request for it, which lets a test choose the moment, even after the
  // panel has been closed.
  void receiveAward() {
    receive(CS_MSG_MULTI_PAYMENT, [](SvrMsgBody& body) {
      MultiCopyPayment& payment = *body.mutable_multicopypayment();
      payment.set_roomid(1);
      payment.set_bosskillnum(4);
      // The entry has to be added before the next line can reach it at index 0.
      payment.add_rolearray()->set_rolename("小莲");
      payment.mutable_rolearray(0)->set_roleharm(1);
    });
  }
  void receiveInvitation(uint64_t roomId, uint32_t copyId) {
    receive(CS_MSG_SEND_ROOM_FRID_INVITE, [=](SvrMsgBody& body) {
      SendRoomFridInvite& invitation = *body.mutable_sendroomfridinvite();
      invitation.set_roomtype(ROOM_TYPE_MULTI_COPY);
      invitation.set_roomid(roomId);
      // The name carries a format mark on purpose: a text that used the name as a format would
      // lose or garble it, and a test looks for it unchanged.
      invitation.set_rolename("小莲%s");
      invitation.set_copyid(copyId);
    });
  }
};

// One long run in which each part builds on the state left by the one before. The steps can't be
// reordered: the room id, the guest's name, the gold and the copper are noted just before the step
// that changes them.
TEST_F(Rooms, FromTheListThroughTheCopyBackToTheTown) {
  enterAdvanced();
  const int home = town()->getSceneId();
  // Yes in this box creates a room and No joins one, as the requests expected here and in the
  // sweep test show.
  enterRoom(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_CREATE_ROOM).at(0).createroomrqst().copyid(), kCopy);
  EXPECT_FALSE(panel<QNMutipeopleCopy>());
  ASSERT_TRUE(pass([this] { return rooms().countMembers() == 3; }, 6));
  const auto ownPower = std::to_string(QNBattlePower::getTotalBPowerByServer(false).total);
  EXPECT_TRUE(shows(card(0), text("battlePowerText") + ownPower)) << "as on the HUD, with the pets";

  // The id is read before the removal, since index 1 may stand for another member afterwards.
  const uint64_t unwanted = rooms().getRoomMemberInfo(1).roleid();
  tapButton(card(1), QNRoomMember::kRemove);
  EXPECT_EQ(sent(CS_MSG_REMOVE_MEMB).at(0).removemembrqst().roleid(), unwanted);
  EXPECT_FALSE(card(1));
  EXPECT_EQ(card(2)->getPosition(), Vec2(400, 445)) << "it moves up";

  tapButton(room(), QNRoom::kInvite);
  skip(0.4);
  tapCaption(text("invite"));
  // The name is taken from the request, so the test doesn't depend on who comes first in the list
  // of friends.
  const std::string guest = sent(CS_MSG_INVITE_ROOM_FRID).at(0).inviteroomfridrqst().rolename();
  tapButton(panel<QNNewFriend>(), QNNewFriend::kClose);
  skip(1.5);
  EXPECT_TRUE(shows(card(1), guest));
  const uint64_t roomId = rooms().getRoomId();
  startWhenReady();
  awaitCopy();
  EXPECT_FALSE(Quen::isPending(CS_MSG_BEGIN_ROOM_ACTION)) << "the next room's button would rest";
  EXPECT_EQ(town()->getSceneId(), 205);

  // The same member list that opens a room panel in the town arrives here inside the copy. It is
  // built from the manager's own members, so nothing but the place differs.
  receive(CS_MSG_ROOM_MEMB_INFO, [&](SvrMsgBody& body) {
    RetRoomInfo& info = *body.mutable_retroominfo();
    info.set_roomtype(ROOM_TYPE_MULTI_COPY);
    info.set_roomid(roomId);
    info.set_roomstate(ROOM_STATE_OPEN);
    for (size_t i = 0; i < rooms().countMembers(); ++i) *info.add_membarray() = rooms().getRoomMemberInfo(i);
  });
  EXPECT_FALSE(room()) << "somebody is back, and the copy goes on";

  const uint32_t gold = ownRole::number(ROLE_GOLD);
  const auto setCopper = [this](uint32_t copper) {
    server.change([copper](practice::World& world) { world.role().set_copper(copper); });
  };
  // Only the server's copper is set to 0. The client still believes it can pay, so the request
  // goes out and the server refuses it. Afterwards the server gets back the amount the client
  // shows, which keeps both in step for the award.
  setCopper(0);
  tapButton(display()->getChildByTag(QNMutiCopy::kCopperBuff), QNBufState::kButton);
  setCopper(ownRole::number(ROLE_COPPER));
  ASSERT_TRUE(box()) << "it is refused";
  box()->dismiss();
  tapButton(display()->getChildByTag(QNMutiCopy::kGoldBuff), QNBufState::kButton);
  // The refused copper request is entry 0 and the gold one entry 1. A client still waiting after
  // the refusal would have sent only the first.
  ASSERT_EQ(sent(CS_MSG_BUY_MULTI_BUFF).size(), 2u) << "the other one can be bought at once";
  EXPECT_EQ(sent(CS_MSG_BUY_MULTI_BUFF)[1].multibuffrqst().buffid(), 4u);
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold - 10);
  // The button inside the bonus node has the same tag as the node itself, hence the two look-ups.
  tapButton(display()->getChildByTag(QNMutiCopy::kBonus)->getChildByTag(QNMutiCopy::kBonus));
  EXPECT_TRUE(shows(display(), "攻击提升10%"));

  // Gives the texts of one boss counted from 0, so lifeOf(1) is the second. A change of the texts
  // is enough for the checks, which need no exact life.
  const auto lifeOf = [](int boss) { return textsOf(display()->getChildByTag(QNMutiCopy::kFirstBoss + boss)); };
  const auto second = lifeOf(1);
  attackBoss(2);
  EXPECT_EQ(sent(CS_MSG_START_MULTI_BATTLE).at(0).startmultibattlerqst().roomid(), roomId);
  fightAndLeave();
  skip(0.5);
  EXPECT_NE(lifeOf(1), second) << "the player's blows count";
  const auto all = textsOf(display()->getChildByTag(QNMutiCopy::kDamageBoard));
  skip(6);
  EXPECT_NE(textsOf(display()->getChildByTag(QNMutiCopy::kDamageBoard)), all) << "and the others' go on";
  EXPECT_EQ(findAll<QNStageObjectPlayer>(town()).size(), 3u) << "they walk on the map";

  const uint32_t copper = ownRole::number(ROLE_COPPER);
  ASSERT_TRUE(pass([] { return panel<QNMutiCopyAward>() != nullptr; }, 400));
  EXPECT_FALSE(town()->getObjectByID(20500004));
  // The client asks for the state of the copy again and again while it runs. Once the award is
  // there the number of requests must stand still, here for 5 seconds.
  const size_t polls = sent(CS_MSG_QURY_MULTI_INFO).size();
  skip(5);
  EXPECT_EQ(sent(CS_MSG_QURY_MULTI_INFO).size(), polls);
  EXPECT_EQ(sent(CS_MSG_MULTI_PAYMENT).size(), 1u);
  EXPECT_EQ(ownRole::number(ROLE_COPPER), copper + 10000);
  EXPECT_EQ(textOf(panel<QNMutiCopyAward>(), 20538), text("mutiCopyAward5"));
  EXPECT_FALSE(widgetOf(panel<QNMutiCopyAward>(), 20532)->isVisible()) << "there were three";

  tapButton(panel<QNMutiCopyAward>(), QNMutiCopyAward::kLeave);
  ASSERT_TRUE(await([&] { return town() && town()->isOnStage() && town()->getSceneId() == home; }));
  EXPECT_EQ(rooms().getRoomId(), 0u);
  skip(2);
  EXPECT_FALSE(shows(town(), guest)) << "the team stays behind";
  tapHud(buttonTags::kTeamCopy);
  // One of the day's four entries has been used by this run, which leaves 4 - 1 = 3.
  EXPECT_EQ(textOf(panel<QNMutipeopleCopy>(), QNMutipeopleCopy::kEntriesLeft), "3/4");
}

TEST_F(Rooms, TheListRefusesTooLowALevelAndAnEntryTooMany) {
  enterAdvanced([](practice::World& world) {
    world.role().set_level(30);
    // More entries are used than the four there are, so a plain difference would be 4 - 6 = -2.
    // The panel must show 0.
    world.today().used.set_curmulticount(6);
  });
  tapHud(buttonTags::kTeamCopy);
  // It comes while the panel is already open, and the panel has to survive it.
  receive(CS_MSG_GET_ALL_ROOM_NUM, [](SvrMsgBody& body) {  // the answer to a second tap
    GetAllRoomNumRsp& counts = *body.mutable_getallroomnumrsp();
    counts.set_roomtype(ROOM_TYPE_MULTI_COPY);
    counts.add_roomnumarray()->set_copyid(1);
    counts.mutable_roomnumarray(0)->set_roomnum(1);
  });
  ASSERT_TRUE(panel<QNMutipeopleCopy>());
  EXPECT_EQ(textOf(panel<QNMutipeopleCopy>(), QNMutipeopleCopy::kEntriesLeft), "0/4");
  // The marks hang on the icon inside the cell, not on the cell. The cells are counted from 0.
  const auto has = [](int index, int mark) {
    return panel<TableView>()->getCell(index)->getChildByTag(QNMutipeopleCopy::kIcon)->getChildByTag(mark) != nullptr;
  };
  // The marks agree with the taps below: at level 30 copy 3 is refused for its level, while copy 2
  // passes that check and is stopped by the used entries.
  EXPECT_TRUE(!has(0, QNMutipeopleCopy::kLight) && has(1, QNMutipeopleCopy::kLight));
  EXPECT_TRUE(!has(1, QNMutipeopleCopy::kShade) && has(2, QNMutipeopleCopy::kShade));
  tapCopy(3);
  EXPECT_EQ(notice(), text("roleLevelLimit"));
  skip(3.5);
  tapCopy(2);
  EXPECT_TRUE(box());
  // The question that is open must not be one about a room, as no room can be had without an
  // entry.
  EXPECT_FALSE(town()->getChildByTag(panelTags::kRoomBox));
}

TEST_F(Rooms, TheListShowsTheEntriesOfANewDay) {
  enterAdvanced([](practice::World& world) { world.today().used.set_curmulticount(4); });
  tapHud(buttonTags::kTeamCopy);
  // Only the server changes its count. The open panel learns of it through the VIP data requested
  // next and has to refresh its label without being opened again.
  server.change([](practice::World& world) { world.today().used.set_curmulticount(0); });
  model->vipData->reqVipData();
  skip(0.1);
  EXPECT_EQ(textOf(panel<QNMutipeopleCopy>(), QNMutipeopleCopy::kEntriesLeft), "4/4");
}

TEST_F(Rooms, ASweepIsEndedBeforeThePlayerMakesJoinsOrAcceptsARoom) {
  enterAdvanced();
  // The last row stands for the accepted invitation, which needs no tap in the list. The request
  // number only chooses the way and labels a failure.
  const struct {
    int boxButton, request;
  } cases[] = {{QNMessageBox::kYes, CS_MSG_CREATE_ROOM}, {QNMessageBox::kNo, CS_MSG_JOIN_ROOM}, {0, 0}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.request);
    sweep();
    // No comes first because it leaves the sweep running, so the second pass meets the same
    // question again. After Yes there is no sweep left to ask about.
    for (const int decision : {QNMessageBox::kNo, QNMessageBox::kYes}) {
      if (one.request) {
        tapHud(buttonTags::kTeamCopy);
        tapCopy(kCopy);
        answer(one.boxButton);
      } else {
        server.act(practice::inviteThePlayer);
        step();
        answer(QNMessageBox::kYes);
      }
      ASSERT_EQ(notice(), text("mopTips"));
      receiveInvitation(13, 2);
      EXPECT_EQ(notice(), text("mopTips")) << "one question at a time";
      EXPECT_FALSE(room());
      answer(decision);
      EXPECT_EQ(room() != nullptr, decision == QNMessageBox::kYes);
      // The list may still be open after No and is closed so that the next pass starts from the
      // bare town.
      town()->closeViewerByTag(panelTags::kTeamCopyList);
    }
    EXPECT_FALSE(sweeps().isSweeping());
    // Each way has to begin outside a room, with the sweep as the only obstacle.
    rooms().reqLeaveRoom();
    ASSERT_TRUE(await([] { return !room(); }));
  }
}

TEST_F(Rooms, WhoEndsHisSweepWhenTheCopyStartsGoesInAfterTheOthers) {
  enterAdvanced();
  sweep();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {kRole, 2});  // as after a new login
  receive(CS_MSG_UPDATE_MEMB_STATE, [](SvrMsgBody& body) {
    body.mutable_updatemembstatersp()->set_roleid(2);
    body.mutable_updatemembstatersp()->set_membstate(MEMB_STATE_READY);
  });
  pushStart(1);
  // This is longer than the countdown of about 30 seconds, at whose end a captain leaves his room.
  // The start of the copy must have ended it, although the player is still held up by the question
  // about his sweep.
  skip(40);
  EXPECT_TRUE(sent(CS_MSG_LEAVE_ROOM).empty()) << "he has started in time";
  ASSERT_EQ(notice(), text("mopTips"));
  answer(QNMessageBox::kYes);
  awaitCopy();
  EXPECT_EQ(rooms().getRoomId(), 55u);
  EXPECT_FALSE(sweeps().isSweeping());
}

TEST_F(Rooms, TheCaptainRemovesAMemberBesideTheInvitationList) {
  enterAdvanced();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {kRole, 2, 3});
  // The list of friends stays open beside the room, and the buttons on the cards have to take taps
  // all the same.
  tapButton(room(), QNRoom::kInvite);
  skip(0.4);
  ASSERT_TRUE(panel<QNNewFriend>());
  tapButton(card(2), QNRoomMember::kRemove);
  ASSERT_EQ(sent(CS_MSG_REMOVE_MEMB).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_REMOVE_MEMB)[0].removemembrqst().roleid(), 3u);
}

TEST_F(Rooms, AHurriedSecondTapThrowsNobodyElseOut) {
  enterAdvanced();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {kRole, 2, 3, 4});
  // The point on the screen is kept, not the button. Later taps hit whichever card stands there by
  // then, just as a finger would.
  const Vec2 seat = middleOf(buttonOf(card(1), QNRoomMember::kRemove));
  receiveLeaving(2, kRole);  // just before the tap
  // Member 3 has just moved to this place. Taps at once and after 0.2 seconds are ignored, and the
  // one after 0.4 seconds counts and names member 3.
  tapButton(seat);
  skip(0.2);
  tapButton(seat);
  EXPECT_TRUE(sent(CS_MSG_REMOVE_MEMB).empty());
  skip(0.2);
  tapButton(seat);
  ASSERT_EQ(sent(CS_MSG_REMOVE_MEMB).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_REMOVE_MEMB)[0].removemembrqst().roleid(), 3u);

  box()->dismiss();  // the practice server knows nobody here

  // Somebody takes the free place, and the others move on.
  receive(CS_MSG_ADD_NEW_ROOM_MEMB,
          [](SvrMsgBody& body) { *body.mutable_addnewroommemb()->mutable_membinfo() = member(5); });
  // Member 5 takes the seat and 3 moves on, so the cards rest again. After half a second the same
  // point removes 5, not 3.
  tapButton(seat);
  EXPECT_EQ(sent(CS_MSG_REMOVE_MEMB).size(), 1u);
  skip(0.5);
  tapButton(seat);
  ASSERT_EQ(sent(CS_MSG_REMOVE_MEMB).size(), 2u);
  EXPECT_EQ(sent(CS_MSG_REMOVE_MEMB)[1].removemembrqst().roleid(), 5u);
}

TEST_F(Rooms, AGuestGetsReadyAndInheritsTheRoom) {
  enterAdvanced();
  // Joins a room that has a captain already, so the player sees the button for being ready and not
  // the one for starting.
  enterRoom(QNMessageBox::kNo);
  EXPECT_FALSE(buttonSaying(room(), "开始"));
  tapCaption(text("ready"));
  // The countdown runs only while nobody is waited for, so the player's own state switches it on
  // and off.
  EXPECT_TRUE(countsDown());
  tapCaption(text("unReady"));
  EXPECT_FALSE(countsDown());

  // The practice captain goes after a while and the player takes his place. The manager's two ways
  // of telling a captain have to agree, and the buttons have to change with them.
  ASSERT_TRUE(pass([this] { return rooms().checkIfMyselfIsCaptain(); }, 45));
  EXPECT_TRUE(rooms().hasCaptainFlag());
  EXPECT_TRUE(buttonSaying(room(), "开始"));
  EXPECT_FALSE(buttonSaying(room(), text("ready")));
}

TEST_F(Rooms, TheOtherCaptainStartsOnceThePlayerIsReady) {
  enterAdvanced();
  server.act(practice::inviteThePlayer);
  step();
  answer(QNMessageBox::kYes);
  tapCaption(text("ready"));
  awaitCopy();
  // Leaves from the running copy, with no award to close first.
  tapButton(display(), QNMutiCopy::kLeave);
  EXPECT_TRUE(await([] { return town() && town()->checkIfNormalScene() && town()->isOnStage(); }));
}

TEST_F(Rooms, ThePracticeWorldInvitesThePlayerAfterAWhile) {
  // With quiet cleared the practice world speaks up by itself, so the room box has to open without
  // the test calling for an invitation.
  enterAdvanced([](practice::World& world) { world.of<practice::Chatter>().quiet = false; });
  EXPECT_TRUE(pass([] { return town()->getChildByTag(panelTags::kRoomBox) != nullptr; }, 95));
}

TEST_F(Rooms, ACaptainWhoLetsTheCountdownRunOutLeaves) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  EXPECT_FALSE(rooms().checkIfNeedCoundDown()) << "alone";
  ASSERT_TRUE(pass(countsDown, 12));
  // The countdown lasts about 30 seconds: after 28 the room is still there, after 31.5 the client
  // has asked once to leave and closed it.
  skip(28);
  EXPECT_TRUE(room());
  skip(3.5);
  EXPECT_EQ(sent(CS_MSG_LEAVE_ROOM).size(), 1u);
  EXPECT_FALSE(room());
}

TEST_F(Rooms, ACaptainWhoStartsInTheLastSecondsGoes) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  ASSERT_TRUE(pass(countsDown, 12));
  skip(25);
  // About 5 of the 30 seconds are left when the player taps, and the answer takes longer than
  // that. The tap itself has to stop the countdown, or its end would take him out of a room that
  // is about to start.
  server.delay(10'000);
  tapButton(room(), QNRoom::kStart);
  ASSERT_TRUE(pass([] { return !countsDown(); }, 6));
  EXPECT_TRUE(sent(CS_MSG_LEAVE_ROOM).empty());
  awaitCopy();
}

TEST_F(Rooms, ANewCaptainHasTheWholeTimeToStart) {
  enterAdvanced();
  // A new captain is announced in two ways, by the message that the old one has left or by a
  // complete new list. Both have to give him a fresh countdown.
  for (const bool isToldAnew : {false, true}) {
    SCOPED_TRACE(isToldAnew);
    receiveRoom(ROOM_TYPE_MULTI_COPY, {1, 2, 3, 4, kRole});
    // One member who isn't ready holds the countdown back. When he leaves, those who remain are
    // ready and it starts at once.
    receive(CS_MSG_UPDATE_MEMB_STATE, [](SvrMsgBody& body) {
      body.mutable_updatemembstatersp()->set_roleid(3);
      body.mutable_updatemembstatersp()->set_membstate(MEMB_STATE_NOT_READY);
    });
    EXPECT_FALSE(countsDown());
    receiveLeaving(3, 1);
    EXPECT_TRUE(countsDown()) << "nobody is waited for any more";
    skip(20);
    receiveLeaving(4, 1);  // the captain stays the same
    skip(8);
    // By now 20 + 8 = 28 seconds have run under the old captain. Without a fresh start the player
    // would be out about 2 seconds later; instead he is still there after another 28 and gone
    // after 32.
    isToldAnew ? receiveRoom(ROOM_TYPE_MULTI_COPY, {kRole, 1, 2}) : receiveLeaving(1, kRole);
    EXPECT_TRUE(rooms().hasCaptainFlag());
    skip(28);
    EXPECT_TRUE(room());
    skip(4);
    EXPECT_FALSE(room());
  }
}

TEST_F(Rooms, AMemberStaysWhenTheCountdownHasRunOut) {
  enterAdvanced();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, 2, kRole});
  receive(CS_MSG_UPDATE_MEMB_STATE, [](SvrMsgBody& body) {
    body.mutable_updatemembstatersp()->set_roleid(2);
    body.mutable_updatemembstatersp()->set_membstate(MEMB_STATE_READY);
  });
  EXPECT_TRUE(countsDown());
  // Only a captain is taken out at the end of the countdown. A member sends nothing, keeps his
  // room and merely sees the number go.
  skip(33);
  EXPECT_TRUE(sent(CS_MSG_LEAVE_ROOM).empty());
  ASSERT_TRUE(room());
  EXPECT_FALSE(countsDown());
}

TEST_F(Rooms, AnInvitationCountsOnlyWhenItsBoxOpens) {
  enterAdvanced();
  // Without an answer the player stays outside a room, so several invitations can be tried one
  // after another.
  server.ignore(CS_MSG_ANSWER_ROOM_FRID_INVITE);
  receiveInvitation(11, 77);  // of a copy that the table doesn't know
  receiveInvitation(12, 2);
  EXPECT_NE(notice().find("小莲%s"), std::string::npos);
  answer(QNMessageBox::kYes);
  // The box was opened by room 11, and the later invitation to room 12 must not slip its number
  // under the answer.
  EXPECT_EQ(sent(CS_MSG_ANSWER_ROOM_FRID_INVITE).at(0).answerroomfridinvite().roomid(), 11u);
  receiveInvitation(13, 2);
  answer(QNMessageBox::kNo);
  // Neither accepting nor refusing puts the player into a room by itself; only the server's member
  // list does.
  EXPECT_EQ(rooms().getRoomId(), 0u);

  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
  // Inside a room an invitation is dropped: it opens no box and leaves the room and copy numbers
  // as they were.
  receiveInvitation(14, 2);
  EXPECT_FALSE(box());
  EXPECT_EQ(rooms().getRoomId(), 55u);
  EXPECT_EQ(rooms().getCopyId(), 1u);
}

// The server may know more copies than the table.
TEST_F(Rooms, ARoomThatNoPanelShowsIsLeftAndNoAnswerTakesTheNextOneAway) {
  enterAdvanced();
  server.answer(CS_MSG_LEAVE_ROOM, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  // Copy 77 isn't in the client's table, so there is no panel from which the player could leave.
  // The client has to ask by itself to be let out.
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole}, 77);
  receive(CS_MSG_ADD_NEW_ROOM_MEMB,  // he may be told of himself, too
          [](SvrMsgBody& body) { *body.mutable_addnewroommemb()->mutable_membinfo() = member(kRole); });
  // Long enough for the second request, which follows some 3 seconds after the first.
  skip(3.5);
  ASSERT_EQ(sent(CS_MSG_LEAVE_ROOM).size(), 2u) << "a busy server is asked once more";
  EXPECT_EQ(sent(CS_MSG_LEAVE_ROOM)[1].leaveroomrqst().roomid(), 55u);
  EXPECT_FALSE(box()) << "he hasn't asked for it";

  receiveInvitation(12, 2);
  // The late news that he is out of room 55 arrives while the box for room 12 is open. It must
  // neither close the box nor change the room that is answered.
  receiveLeaving(kRole, 0);
  server.ignore(CS_MSG_ANSWER_ROOM_FRID_INVITE);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_ANSWER_ROOM_FRID_INVITE).at(0).answerroomfridinvite().roomid(), 12u);

  forgetSent();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole}, 77);
  // The second room arrives before the repeated request is due. Repeating it now would concern a
  // room he has left behind, so it has to be dropped.
  receiveRoom(ROOM_TYPE_MULTI_COPY, {2, kRole});
  skip(3.5);
  EXPECT_EQ(sent(CS_MSG_LEAVE_ROOM).size(), 1u) << "he is in another by now";
}

TEST_F(Rooms, AnInvitationShowsBesideTheNewsOfAFullBagAndInTheEventsFirstMinute) {
  enterAdvanced();
  // The same news twice must not stack two boxes.
  for (int i = 0; i < 2; ++i) {
    receive(CS_MSG_OFFLINE_MOP_INFO, [](SvrMsgBody& body) { body.mutable_offlinemopinforsp()->set_isbagfull(1); });
  }
  EXPECT_EQ(findAll<QNMessageBox>(town()).size(), 1u);
  receiveInvitation(11, 2);
  ASSERT_TRUE(town()->getChildByTag(panelTags::kRoomBox));
  answer(QNMessageBox::kNo);

  // A locked menu button closes the way through the list, but an invitation doesn't depend on it.
  model->getMenuManager()->setButtonStatus(buttonTags::kTeamCopy, BUTTON_LOCKED);  // its turn comes within 20 s
  receiveInvitation(12, 2);
  EXPECT_TRUE(town()->getChildByTag(panelTags::kRoomBox));
}

TEST_F(Rooms, WhoAcceptsOnHisWayToTheCopiesStops) {
  enterAdvanced();
  server.ignore(CS_MSG_ANSWER_ROOM_FRID_INVITE);
  town()->runToStageObj(1000005);
  ASSERT_TRUE(town()->getPlayer()->isWalking());
  receiveInvitation(11, 2);
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(town()->getPlayer()->isWalking());
  // The pose is checked as well as the walking, since the figure could stand still while its
  // walking animation goes on.
  EXPECT_LT(town()->getPlayer()->getPose(), POSE_WALK_RIGHT) << "nor does he run on the spot";
}

TEST_F(Rooms, AfterAFightTheNewestInvitationShows) {
  enterAdvanced();
  server.ignore(CS_MSG_ANSWER_ROOM_FRID_INVITE);
  startBattle(1006001);
  ASSERT_TRUE(awaitField());
  // No box can open during the fight, so here the later invitation replaces the earlier one. In
  // the town the first keeps its box.
  for (const uint64_t roomId : {11, 12}) receiveInvitation(roomId, 2);
  fightAndLeave();
  answer(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_ANSWER_ROOM_FRID_INVITE).at(0).answerroomfridinvite().roomid(), 12u);
}

TEST_F(Rooms, WhateverIsOpenAnAcceptedInvitationLeadsToAWorkingRoom) {
  enterAdvanced();
  server.ignore(CS_MSG_UPDATE_MEMB_STATE);  // it knows nothing of this room
  // Each opener puts something else on the screen before the room arrives, and the room's buttons
  // have to be within reach on top of it.
  for (const Opener& opener : openers) {
    SCOPED_TRACE(opener.name);
    opener.open(*town());
    skip(0.45);
    town()->enterMap();
    receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
    // The requests of earlier passes are cleared, so that exactly one tap on the ready button is
    // counted in each pass.
    forgetSent();
    tapButton(room(), QNRoom::kReady);
    EXPECT_EQ(sent(CS_MSG_UPDATE_MEMB_STATE).size(), 1u);
    tapButton(room(), QNRoom::kLeave);
    ASSERT_TRUE(town()->getChildByTag(panelTags::kRoomBox));
    answer(QNMessageBox::kNo);
    tapButton(room(), QNRoom::kInvite);
    skip(0.4);
    EXPECT_TRUE(buttonSaying(panel<QNNewFriend>(), text("invite")));

    receiveLeaving(kRole, 0);
    EXPECT_EQ(town()->getOpenedViewerTag(), 0) << "the list of whom to invite goes with the room";
  }
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
  // The request for the friends stays open, so the room can end between the tap and the list. An
  // answer that then arrives must not open a panel for a room that is gone.
  server.ignore(CS_MSG_FRIEND_LIST);
  tapButton(room(), QNRoom::kInvite);
  receiveLeaving(kRole, 0);
  receive(CS_MSG_FRIEND_LIST, [](SvrMsgBody& body) { body.mutable_frienditem(); });
  EXPECT_FALSE(panel<QNNewFriend>()) << "the list comes too late";
}

TEST_F(Rooms, AnInvitationThatCameBeforeTheOwnRoomGoes) {
  enterAdvanced();
  receiveInvitation(11, 2);
  ASSERT_TRUE(box());
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
  // Gives the box time to close. Answering it now would concern another room than the one he is
  // in.
  skip(0.4);
  EXPECT_FALSE(box());
  EXPECT_TRUE(room());
  EXPECT_EQ(rooms().getRoomId(), 55u);
}

TEST_F(Rooms, BuffsEndAtTheirMaximumAndTheCopyWithItsTime) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  startWhenReady();
  awaitCopy();
  for (const int tag : {QNMutiCopy::kCopperBuff, QNMutiCopy::kGoldBuff}) {
    Node* buff = display()->getChildByTag(tag);
    EXPECT_TRUE(buff->isVisible());
    // Five taps are enough to reach the maximum, at which the buff takes itself off the screen.
    for (int i = 0; i < 5; ++i) tapButton(buff, QNBufState::kButton);
  }
  EXPECT_FALSE(display()->getChildByTag(QNMutiCopy::kCopperBuff)->isVisible());

  // Moves the server's time on by the whole length of the copy, so that it is over at once and
  // nobody has to sit through it.
  model->serverTimeDiff += TeamCopy::find(kCopy)->seconds;
  skip(3);
  EXPECT_EQ(sent(CS_MSG_MULTI_PAYMENT).size(), 1u);
  ASSERT_TRUE(panel<QNMutiCopyAward>());
  // With no boss down the first text is chosen, while the full run from the list back to the town
  // ends with mutiCopyAward5.
  EXPECT_EQ(textOf(panel<QNMutiCopyAward>(), 20538), text("mutiCopyAward1")) << "no boss fell";
}

TEST_F(Rooms, ACopyIsSettledWhenAllThatTheServerListsHaveFallen) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  startWhenReady();
  awaitCopy();
  // The client's own polls are refused, so that only the states sent below can settle the copy.
  server.answer(CS_MSG_QURY_MULTI_INFO, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  tapButton(town()->getObjectByID(20500001));  // he falls before the player is there
  // The first state leaves one boss with 5 life, so no award is asked for. The second settles the
  // copy and sends one request, and the third repeats it and must not send another.
  for (const uint32_t lastLife : {5u, 0u, 0u}) {
    receive(CS_MSG_QURY_MULTI_INFO, [&](SvrMsgBody& body) {
      QuryMultiInfoRsp& info = *body.mutable_qurymultiinforsp();
      info.set_roomid(rooms().getRoomId());
      info.set_selfharm(0);
      for (const uint32_t life : {0u, 0u, lastLife}) {  // a fourth isn't told of
        // The entry is added before the size is read, as the language orders it since C++17, so
        // the ids run 1, 2, 3.
        info.add_bossarray()->set_bossid(static_cast<uint32_t>(info.bossarray_size()));
        info.mutable_bossarray()->rbegin()->set_curhp(life);
      }
    });
    EXPECT_EQ(sent(CS_MSG_MULTI_PAYMENT).size(), lastLife == 0 ? 1u : 0u);
    if (lastLife > 0) skip(3);
    EXPECT_FALSE(box()) << "nobody has tapped for the state";
    EXPECT_TRUE(sent(CS_MSG_START_MULTI_BATTLE).empty());
  }
}

TEST_F(Rooms, ACopyWithoutBossesIsSettledAndTheAwardAskedForUntilItComes) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  startWhenReady();
  awaitCopy();
  server.answer(CS_MSG_MULTI_PAYMENT, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  // The state has no boss entry at all. An empty list counts as settled, or the player would wait
  // for a fall that can't come.
  receive(CS_MSG_QURY_MULTI_INFO, [](SvrMsgBody& body) {
    body.mutable_qurymultiinforsp()->set_roomid(1);
    body.mutable_qurymultiinforsp()->set_selfharm(0);
  });
  EXPECT_EQ(sent(CS_MSG_MULTI_PAYMENT).size(), 1u);
  skip(7);
  // The refused request is repeated about every 3 seconds: one at once and two more within 7
  // seconds.
  EXPECT_EQ(sent(CS_MSG_MULTI_PAYMENT).size(), 3u);
  EXPECT_FALSE(box()) << "nobody has tapped for it";

  receiveAward();
  ASSERT_TRUE(panel<QNMutiCopyAward>());
  // As long again as before, now with the award there: the count has to stay at 3.
  skip(7);
  EXPECT_EQ(sent(CS_MSG_MULTI_PAYMENT).size(), 3u);
  // The answer to the leaving is held back, so the player is still in the copy when the second
  // award arrives. The panel he has just closed must not open again.
  server.ignore(CS_MSG_LEAVE_MULTI_COPY);
  tapButton(panel<QNMutiCopyAward>(), QNMutiCopyAward::kLeave);
  receiveAward();  // the late answer to an earlier request
  EXPECT_FALSE(panel<QNMutiCopyAward>());
}

TEST_F(Rooms, TheAwardLeadsOutAtOnceWhenTheRoomHasEnded) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  startWhenReady();
  awaitCopy();
  receiveAward();
  // The room ends while the award is open, and the panel has to stay so that it can still be read.
  receiveLeaving(kRole, 0);
  ASSERT_TRUE(panel<QNMutiCopyAward>());
  receiveInvitation(12, 2);
  EXPECT_FALSE(box()) << "its room would be lost on the way out";
  tapButton(panel<QNMutiCopyAward>(), QNMutiCopyAward::kLeave);
  // With no room left the way out doesn't wait for the server; the next scene is set by the tap
  // itself.
  EXPECT_EQ(model->getNextSceneId(), 10);
  EXPECT_TRUE(sent(CS_MSG_LEAVE_MULTI_COPY).empty()) << "there is no room to name";
}

TEST_F(Rooms, ACopyThatBeganDuringAFightShowsTheTimeThatIsLeft) {
  enterAdvanced();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
  startBattle(1006001);
  ASSERT_TRUE(awaitField());
  pushStart(1);
  step();
  // Taken right after the start has arrived, since the copy's time runs from here although the
  // player is still fighting.
  const int64_t start = engine::clock::seconds();
  ASSERT_TRUE(fightToEnd());
  tapButton(panel<QNBattleResult>(), QNBattleResult::kClose);
  awaitCopy();
  const auto* clock = findFirst<QNCountDownLabel>(display());
  const int64_t passed = engine::clock::seconds() - start;
  // Makes the next check worth something: with more than 10 seconds gone, a label that began with
  // the full time would miss the tolerance of 1 by far.
  EXPECT_GT(passed, 10);
  // The label counts up to its end, so the value is negative while time is left and is turned
  // round here. If 15 seconds have passed, it has to show the copy's length less 15.
  EXPECT_NEAR(static_cast<double>(-clock->getOverTime()), static_cast<double>(TeamCopy::find(1)->seconds - passed), 1);
}

TEST_F(Rooms, OneCanAlwaysLeave) {
  enterAdvanced();
  model->getMenuManager()->setButtonStatus(buttonTags::kTeamCopy, BUTTON_LOCKED);
  for (const eRoomType type : {ROOM_TYPE_MULTI_COPY, ROOM_TYPE_GUILD_PK}) {
    receiveRoom(type, {1, kRole});
    tapButton(room(), QNRoom::kLeave);
    // Closing the question is no consent, so the player stays in the room.
    answer(QNMessageBox::kClose);
    EXPECT_EQ(rooms().getRoomId(), 55u);
    tapButton(room(), QNRoom::kLeave);
    receiveRoom(type, {1, kRole});  // told anew, it takes no question away
    // The question for a guild's room is confirmed with Ok, the one for a copy's room with Yes.
    answer(type == ROOM_TYPE_GUILD_PK ? QNMessageBox::kOk : QNMessageBox::kYes);
    // The requests of both passes are in the list, so the last one is looked at.
    EXPECT_EQ(sent(CS_MSG_LEAVE_ROOM).back().leaveroomrqst().roomtype(), type);
    EXPECT_FALSE(room());
  }
}

TEST_F(Rooms, ABusyServerIsAskedOnceMoreAndItsLateAnswerLeavesTheNextRoomOpen) {
  enterAdvanced();
  server.ignore(CS_MSG_LEAVE_ROOM);
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
  tapButton(room(), QNRoom::kLeave);
  answer(QNMessageBox::kYes);
  // The first request stays unanswered and the second is refused. The client has to let the player
  // out nevertheless, without troubling him with an error.
  server.answer(CS_MSG_LEAVE_ROOM, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  skip(3);
  EXPECT_FALSE(room());
  EXPECT_FALSE(box()) << "he is out";
  ASSERT_EQ(sent(CS_MSG_LEAVE_ROOM).size(), 2u);
  EXPECT_EQ(sent(CS_MSG_LEAVE_ROOM)[1].leaveroomrqst().roomid(), 55u);

  receiveRoom(ROOM_TYPE_MULTI_COPY, {2, kRole});
  // One request to leave is still without its answer, so the first such message is taken for that
  // and spares the new room. The second has no request to belong to and is taken at its word.
  receiveLeaving(kRole, 0);
  EXPECT_TRUE(room()) << "that was the answer to the first request";
  receiveLeaving(kRole, 0);
  EXPECT_FALSE(room()) << "nobody has asked for that";
}

TEST_F(Rooms, ACopyIsLeftInTheSameWayAndNotWhenAnotherLeavesIt) {
  enterAdvanced();
  server.ignore(CS_MSG_LEAVE_MULTI_COPY);
  enterRoom(QNMessageBox::kYes);
  startWhenReady();
  awaitCopy();
  const uint64_t other = rooms().getRoomMemberInfo(1).roleid();
  const size_t members = rooms().countMembers();
  // Another member's leaving shortens the list by one and must not send the player out of the
  // copy.
  receiveLeavingCopy(other);
  EXPECT_EQ(rooms().countMembers(), members - 1);
  EXPECT_TRUE(QNMainScene::isTeamCopy(model->getNextSceneId()));

  // Noted before the leaving, to check that the repeated request still names the room.
  const uint64_t roomId = rooms().getRoomId();
  tapButton(display(), QNMutiCopy::kLeave);
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && town()->checkIfNormalScene(); }));
  ASSERT_EQ(sent(CS_MSG_LEAVE_MULTI_COPY).size(), 2u);
  EXPECT_EQ(sent(CS_MSG_LEAVE_MULTI_COPY)[1].leavemulticopyrqst().roomid(), roomId);
  hud::visitScene(QNMainScene::kWorldBossScene);
  // The answer arrives when the player is already on his way elsewhere. It must not turn him back
  // to the town.
  receiveLeavingCopy(kRole);
  EXPECT_EQ(model->getNextSceneId(), QNMainScene::kWorldBossScene);
}

TEST_F(Rooms, WithoutATownOfBeforeTheCopyLeadsToTheFirst) {
  enterAdvanced();
  enterRoom(QNMessageBox::kYes);
  startWhenReady();
  awaitCopy();
  // With 0 there is no scene to return to, and scene 10 has to serve instead.
  model->setReturnSceneId(0);
  rooms().reqLeaveMutiCopy();
  EXPECT_TRUE(await([] { return town() && town()->isOnStage() && town()->getSceneId() == 10; }));
}

TEST_F(Rooms, AChangeOfSceneKeepsTheRoom) {
  enterAdvanced();
  hud::visitScene(QNMainScene::kWorldBossScene);
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && !town()->checkIfNormalScene(); }));
  // The room arrives in the event's scene, and its panel has to be built again in the next one
  // from what the manager has kept.
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
  QNSceneController::returnToTown();  // as at the event's end
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && town()->checkIfNormalScene(); }));
  skip(1.2);  // out of the black
  ASSERT_TRUE(room());
  tapButton(room(), QNRoom::kLeave);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_LEAVE_ROOM).at(0).leaveroomrqst().roomid(), 55u);
}

TEST_F(Rooms, WhoLosesTheRoomOnTheWayToItsCopyIsBackInTheTown) {
  enterAdvanced();
  const auto home = static_cast<uint32_t>(town()->getSceneId());
  server.ignore(CS_MSG_LEAVE_ROOM);
  // The news may come with the start or during the loading screen, also when he has left before, unanswered.
  for (const auto& [loading, hasLeft] : {std::pair{0.0, false}, {1.0, false}, {0.0, true}}) {
    SCOPED_TRACE(hasLeft);
    receiveRoom(ROOM_TYPE_MULTI_COPY, {1, kRole});
    if (hasLeft) rooms().reqLeaveRoom();
    // Lets the repeated request pass as well, so that the start meets a player who already counts
    // himself out.
    if (hasLeft) skip(3.5);
    // Without this the wait below would end at once in the later passes, on the scene request of
    // the pass before.
    forgetSent();
    pushStart(1);
    // With 0 the bad news follows the start directly, with 1 it falls into the loading.
    skip(loading);
    receiveLeaving(kRole, 0);
    ASSERT_TRUE(await([this] { return !sent(CS_MSG_SWITCH_SCENE).empty(); }));
    EXPECT_EQ(sent(CS_MSG_SWITCH_SCENE)[0].switchscene().sceneid(), home);
    EXPECT_FALSE(room());
  }
}

TEST_F(Rooms, TheLockTurnsButAGuildsRoomHasNone) {
  enterAdvanced();
  rooms().reqRoomState();  // in no room
  // Of the four calls only the last two may send something: outside a room there is nothing to
  // lock, and a guild's room has no lock.
  receiveRoom(ROOM_TYPE_GUILD_PK, {kRole});
  rooms().reqRoomState();
  receiveRoom(ROOM_TYPE_MULTI_COPY, {kRole});
  rooms().reqRoomState();
  receive(CS_MSG_UPDATE_ROOM_STATE,
          [](SvrMsgBody& body) { body.mutable_updateroomstatersp()->set_roomstate(ROOM_STATE_LOCKED); });
  // The wish is the opposite of the state last told by the server: first locked from open, now
  // open from locked.
  rooms().reqRoomState();
  run(0.1);
  const auto wishes = sent(CS_MSG_UPDATE_ROOM_STATE);
  ASSERT_EQ(wishes.size(), 2u);
  EXPECT_EQ(wishes[0].updateroomstaterqst().roomid(), 55u);
  EXPECT_EQ(wishes[0].updateroomstaterqst().roomstate(), ROOM_STATE_LOCKED);
  EXPECT_EQ(wishes[1].updateroomstaterqst().roomstate(), ROOM_STATE_OPEN);
}

TEST_F(Rooms, OddListsDoNoHarm) {
  enterAdvanced();
  // Nine members are listed, a tenth joins and a stranger with id 99 leaves. Seven are kept, and
  // the room counts as full for the invite button.
  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, 2, kRole, 4, 5, 6, 7, 8, 9});
  receive(CS_MSG_ADD_NEW_ROOM_MEMB,
          [](SvrMsgBody& body) { *body.mutable_addnewroommemb()->mutable_membinfo() = member(10); });
  receiveLeaving(99, 2);
  EXPECT_EQ(rooms().countMembers(), 7u);
  forgetSent();
  tapButton(room(), QNRoom::kInvite);
  EXPECT_EQ(notice(), text("roomNumEnough"));
  EXPECT_TRUE(sent(CS_MSG_FRIEND_LIST).empty());

  receiveRoom(ROOM_TYPE_MULTI_COPY, {1, 2, kRole});
  // A new list replaces the old one instead of being added to it.
  EXPECT_EQ(rooms().countMembers(), 3u) << "nobody stays from the longer list";
  receiveLeaving(1, 2);
  EXPECT_EQ(card(1)->getPosition(), Vec2(400, 445));
  // The mark moves with the captain's id in the leaving message, here to member 2 on card 1.
  EXPECT_TRUE(widgetOf(card(1), QNRoomMember::kCaptainMark)->isVisible());

  receiveRoom(ROOM_TYPE_GUILD_PK, {1, 2, kRole});
  receiveLeaving(1, 2);
  EXPECT_FALSE(room()) << "a guild's room ends with its captain";
  // Goes through both ranges of message numbers with bodies that aren't filled in. The client has
  // to take them without opening anything.
  for (int id = CS_MSG_CREATE_ROOM; id <= CS_MSG_BEGIN_ROOM_ACTION; ++id) receive(id);
  for (int id = CS_MSG_NOTICE_CHANGE_SCENE; id <= CS_MSG_MULTI_COPY_BUFF_INFO; ++id) receive(id);
  EXPECT_EQ(town()->getOpenedViewerTag(), 0);
}

// The largest damage comes last in the input on purpose. Cutting to four rows first would keep a,
// b, c and d and lose e with its 900. Sorting first gives e, b, c, a and drops d with 1. The two
// rows with 800 keep the order in which they came.
TEST(Damage, IsSortedFirstAndThenCut) {
  QuryMultiInfoRsp info;
  for (const auto& [name, harm] : {std::pair{"a", 500u}, {"b", 800u}, {"c", 800u}, {"d", 1u}, {"e", 900u}}) {
    auto& role = *info.add_rolearray();
    role.set_rolename(name);
    role.set_roleharm(harm);
  }
  std::string order;
  for (const MutiBillBoardInfo& row : rankByDamage(info.rolearray())) order += row.name;
  EXPECT_EQ(order, "ebca");
}

}  // namespace
