/*
 * Plays the guild battle through its windows: from the guild's room to the board with the guilds'
 * flags, on to the line-ups of a fight, and out again. The room, the battle's phase and the open
 * windows are kept apart and change with different messages, so the tests check them together and
 * also send those messages in unusual order. Some tests let the practice server run the battle;
 * others call openBoard(), which silences it, and then feed in single messages. The own guild
 * stands in slot 0 under the id of the current room, so a room must be entered first.
 */
#include "QNPbController.h"
#include "QNSceneController.h"
#include "hud/Panels.h"
#include "module/friend/QNNewFriend.h"
#include "module/role/data/OwnRole.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"
#include "support/game/Rooms.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class GuildBattle : public WithRooms<> {
 protected:
  const QNGuildPKMgr& manager() const { return *model->getGuildPKMgr(); }
  // Gives false if the phase hasn't come within the given seconds.
  bool awaitPhase(eGuildActionState phase, int seconds) {
    return pass([=, this] { return manager().getActivityState() == phase; }, seconds);
  }

  // The own guild's room, and guilds of the rooms 1, 2 and so on, on a server that does nothing more.
  void openBoard(uint64_t others) {
    server.ignore(CS_MSG_QRY_ALL_GUILD_MEMB);
    server.ignore(CS_MSG_QRY_ALL_GUILD_STATE);
    server.ignore(CS_MSG_START_GUILD_BATTLE);
    // A board left from an earlier call is closed first, so that the list has to open a new one.
    town()->closeViewerByTag(panelTags::kGuildBattle);
    receive(CS_MSG_RET_ALL_GUILD_INFO, [&](SvrMsgBody& body) {
      RetAllGuildInfo& all = *body.mutable_retallguildinfo();
      all.set_actionstate(GUILD_ACTION_STATE_SIGN_UP);
      all.set_countdown(60);
      // Slot 0 is the own guild; the others use their index as room id. openBoard(2) gives three
      // guilds, with names ending in 0, 1 and 2.
      for (uint64_t i = 0; i <= others; ++i) {
        describe(*all.add_guildarray(), i ? i : rooms().getRoomId(), kLongName + std::to_string(i));
      }
    });
  }
  static void describe(GuildInfo& guild, uint64_t roomId, const std::string& name) {
    guild.set_roomid(roomId);
    guild.set_guildstate(GUILD_GROUP_STATE_READY);
    guild.set_guildname(name);
    guild.set_sex(1);
    guild.set_job(1);
    guild.set_level(20);
  }
  // The message names only a room. Whether that is the own guild or another one is for the
  // receiver to find out.
  void receiveLeaving(uint64_t roomId) {
    receive(CS_MSG_NOTICE_LEAVE_GUILD_BATTLE,
            [=](SvrMsgBody& body) { body.mutable_noticeleaveguildbattle()->set_roomid(roomId); });
  }
  void receivePhase(eGuildActionState phase) {
    receive(CS_MSG_UPDATE_GUILD_ACTION_STATE, [=](SvrMsgBody& body) {
      body.mutable_updateguildactionstate()->set_astate(phase);
      body.mutable_updateguildactionstate()->set_countdown(60);
    });
  }
  void receiveState(uint64_t roomId, eGuildGroupState state) {
    receive(CS_MSG_UPDATE_GUILD_GROUP_STATE, [=](SvrMsgBody& body) {
      GuildStateAry& one = *body.mutable_updateguildgroupstate()->add_guildstate();
      one.set_roomid(roomId);
      one.set_astate(state);
    });
  }
  // Seven of our fighters, of whom five have room; the fifth is `fifth`.
  void receiveLineUps(bool oursFirst, uint32_t enemies, const std::string& fifth = "友5") {
    receive(CS_MSG_START_GUILD_BATTLE, [&](SvrMsgBody& body) {
      StartGuildBattleRsp& sides = *body.mutable_startguildbattlersp();
      for (const bool ours : {true, false}) {
        // With oursFirst false, our side goes into the second info and the enemy's into the first.
        GuildDetailInfo& side = *(ours == oursFirst ? sides.mutable_firstinfo() : sides.mutable_secondinfo());
        side.set_strguildname(kLongName + (ours ? "0" : "1"));
        for (uint32_t i = 1; i <= (ours ? 7 : enemies); ++i) {
          GuildMembInfo& fighter = *side.add_membarray();
          // Only the made-up names get a number. `fifth` is used as it is, so that a test can put
          // the player's own name there.
          fighter.set_strmembname(ours && i == 5 ? fifth : (ours ? "友" : "敌") + std::to_string(i));
          fighter.set_membstate(GUILD_MEMB_STATE_READY);
          fighter.set_nbattleid(i);
        }
      }
    });
  }
  void receiveWinner(const std::string& guild) {
    receive(CS_MSG_NOTICE_GUILD_WIN, [&](SvrMsgBody& body) { body.mutable_noticeguildwin()->set_strguildname(guild); });
  }

  // Fifteen characters of three bytes each in UTF-8. If names were cut to that length, all these
  // guilds would look the same.
  const std::string kLongName = "一个名字很长很长很长很长的仙盟";  // they differ only after 45 bytes
};

TEST_F(GuildBattle, IsPlayedFromTheRoomToItsEnd) {
  enterGuildRoom();
  tapButton(room(), QNRoom::kInvite);
  skip(0.4);
  tapCaption(text("invite"));
  EXPECT_EQ(sent(CS_MSG_INVITE_ROOM_FRID).at(0).inviteroomfridrqst().roomtype(), 3u);
  tapButton(panel<QNNewFriend>(), QNNewFriend::kClose);
  skip(5);
  // Kept for the check at the end, when the room is left and its id is 0.
  const uint64_t own = rooms().getRoomId();
  startWhenReady();
  ASSERT_TRUE(board());
  EXPECT_FALSE(room());
  EXPECT_FALSE(Quen::isPending(CS_MSG_BEGIN_ROOM_ACTION)) << "the next room's buttons would rest";
  ASSERT_TRUE(awaitPhase(GUILD_ACTION_STATE_ROUND1, 12));
  EXPECT_EQ(findAll<QNGuildItem>(board()).size(), 8u);
  EXPECT_TRUE(shows(board(), text("guildPKRound1")));

  // The slot of the flag is also the index in the manager's list, which the check of the enemy's
  // room relies on.
  tapFlag(2);
  const StartGuildBattleRqst challenge = sent(CS_MSG_START_GUILD_BATTLE).at(0).startguildbattlerqst();
  EXPECT_EQ(challenge.selfroomid(), own);
  EXPECT_EQ(challenge.enemyroomid(), manager().getGuildPKInfoByIndex(2).roomid());
  skip(0.7);
  EXPECT_EQ(sent(CS_MSG_QRY_ALL_GUILD_MEMB).at(0).qryallguildmembrqst().enemyroomid(), challenge.enemyroomid());
  EXPECT_EQ(notice(), text("selectTips"));
  answer(QNMessageBox::kOk);
  skip(1);
  EXPECT_EQ(notice(), "你抽到了1号签。");
  // The waits follow the battle's own timing, so a changed duration in the game moves these checks
  // as well.
  skip(13);
  // Our fighters have the places 0 to 4 and the enemy's start at 5, so number 1 meets place 5.
  EXPECT_EQ(notice(), "你是1号，对手是" + manager().getFighter(5).strmembname() + "。");
  skip(4);
  EXPECT_FALSE(box());
  EXPECT_TRUE(shows(lineUps(), text("pkFighting")));
  skip(4);
  EXPECT_EQ(notice(), "听雨楼赢得了这一战！");
  answer(QNMessageBox::kOk);
  skip(0.3);
  EXPECT_FALSE(lineUps());
  // The beaten guild keeps its flag, but there is no button left to challenge it with.
  EXPECT_FALSE(board()->getChildByTag(QNGuildPK::kFirstGuild + 2)->getChildByTag(QNGuildItem::kButton));

  // A captain who chooses nobody gets opponents by lot; at the very end the game leaves by itself.
  const uint32_t gold = ownRole::number(ROLE_GOLD);
  ASSERT_TRUE(awaitPhase(GUILD_ACTION_STATE_END, 180));
  takeNewestMail();  // the prize
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold + 100);
  // Nothing is tapped here: the board has to close by itself within 35 seconds, and still send the
  // request to leave.
  ASSERT_TRUE(pass([] { return !board(); }, 35));
  EXPECT_EQ(sent(CS_MSG_LEAVE_GUILD_BATTLE).at(0).leaveguildbattlerqst().roomid(), own);
  EXPECT_FALSE(lineUps());
  EXPECT_EQ(rooms().getRoomId(), 0u);
}

TEST_F(GuildBattle, IsBegunByTheChiefsAndJoinedByWhomTheyInvite) {
  // The chief and the vice chief begin the battle themselves. A plain member is refused and gets
  // in by an invitation. All three ways must end at the board with the room's window closed.
  for (const EGuildPosition rank : {GUILD_POSITION_CHIEF, GUILD_POSITION_VICE_CHIEF, GUILD_POSITION_MEMBER}) {
    SCOPED_TRACE(rank);
    enterGuild(rank);
    if (rank == GUILD_POSITION_MEMBER) {
      tapHud(buttonTags::kGuildBattle);
      EXPECT_EQ(notice(), text("guildPKLimit"));
      // Lets the tip disappear before the test goes on.
      skip(3.5);
      // Takes the button away, which shows that the invitation works without it.
      receivePhase(GUILD_ACTION_STATE_ROUND1);
      EXPECT_FALSE(hudButton(buttonTags::kGuildBattle));
      askForGuildInvitation();
      answer(QNMessageBox::kOk);
      EXPECT_EQ(sent(CS_MSG_ANSWER_ROOM_FRID_INVITE).at(0).answerroomfridinvite().roomtype(), 3u);
      tapButton(room(), QNRoom::kReady);
    } else {
      beginGuildBattle();
      startWhenReady();
    }
    ASSERT_TRUE(pass([] { return board() != nullptr; }, 5));
    EXPECT_FALSE(room());
  }
}

TEST_F(GuildBattle, ItsButtonIsThereWhileGuildsCanSignUp) {
  enterAdvanced();
  // Goes through the phases from the last to the first, and the button may be there in one of them
  // only.
  for (int phase = GUILD_ACTION_STATE_END; phase >= GUILD_ACTION_STATE_CLOSED; --phase) {
    receivePhase(static_cast<eGuildActionState>(phase));
    EXPECT_EQ(hudButton(buttonTags::kGuildBattle) != nullptr, phase == GUILD_ACTION_STATE_SIGN_UP) << phase;
  }

  receivePhase(GUILD_ACTION_STATE_SIGN_UP);
  hud::visitScene(QNMainScene::kWorldBossScene);
  // Changing the scene takes time. The new scene must exist, be on stage and be of the other kind
  // before the next message comes.
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && !town()->checkIfNormalScene(); }));
  // The phase changes while the town isn't shown. On the way back the buttons must follow the
  // present phase, not the one at departure.
  receivePhase(GUILD_ACTION_STATE_ROUND1);
  QNSceneController::returnToTown();
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && town()->checkIfNormalScene(); }));
  EXPECT_FALSE(hudButton(buttonTags::kGuildBattle)) << "it has ended meanwhile";
}

TEST_F(GuildBattle, EndsForAllWhenTheCaptainTakesTheGuildOut) {
  enterGuildRoom();
  openBoard(2);
  // Another guild's leaving only takes its flag away: of three flags two remain.
  receiveLeaving(1);
  EXPECT_EQ(findAll<QNGuildItem>(board()).size(), 2u);
  // The same message with the own room's id ends the battle for the player: the board closes, the
  // room is gone and a notice tells why.
  receiveLeaving(rooms().getRoomId());
  EXPECT_FALSE(board());
  EXPECT_EQ(rooms().getRoomId(), 0u);
  EXPECT_EQ(notice(), text("yourGuildNotReady"));
  skip(3.5);

  // One can sign up again. The captain knows, even if that news comes before the answer.
  beginGuildBattle();
  openBoard(2);
  // Sends the news to all before the answer to the captain. The board must close without the
  // notice that other members get. The room id is read when the request arrives, not when this is
  // set up.
  server.answer(CS_MSG_LEAVE_GUILD_BATTLE, [this](auto&, auto&, practice::Reply& reply) {
    reply.add(CS_MSG_NOTICE_LEAVE_GUILD_BATTLE).mutable_noticeleaveguildbattle()->set_roomid(rooms().getRoomId());
    reply.add().mutable_leaveguildbattlersp()->set_roleid(kRole);
  });
  tapButton(board(), QNGuildPK::kLeave);
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(board());
  EXPECT_EQ(notice(), "");

  // Who isn't in the battle may hear of other guilds.
  receivePhase(GUILD_ACTION_STATE_SIGN_UP);
  receive(CS_MSG_NOTICE_ADD_GUILD,
          [](SvrMsgBody& body) { describe(*body.mutable_noticeaddguild()->mutable_guildinfo(), 9, "another"); });
  // An index below kGuilds means that the guild is in the list.
  EXPECT_LT(manager().getGuildIndexByRoomId(9), QNGuildPKMgr::kGuilds);
  receiveLeaving(9);
  EXPECT_EQ(notice(), "");

  // The room may close first, as when the captain's line is lost.
  beginGuildBattle();
  openBoard(2);
  // Has to be read before the room closes, because the message about leaving still names it
  // afterwards.
  const uint64_t roomId = rooms().getRoomId();
  receive(CS_MSG_LEAVE_ROOM, [](SvrMsgBody& body) { body.mutable_memblveroomrsp()->set_roleid(kRole); });
  receiveLeaving(roomId);
  EXPECT_FALSE(board());
  EXPECT_EQ(notice(), text("yourGuildNotReady"));
}

TEST_F(GuildBattle, ABusyServerIsAskedOnceMoreAndItsLateAnswerLeavesTheNextRoomOpen) {
  enterGuildRoom();
  openBoard(2);
  const uint64_t roomId = rooms().getRoomId();
  // Without an answer the request is sent a second time, while the player is already out of the
  // board.
  server.ignore(CS_MSG_LEAVE_GUILD_BATTLE);
  tapButton(board(), QNGuildPK::kLeave);
  answer(QNMessageBox::kYes);
  skip(3);
  EXPECT_FALSE(board());
  ASSERT_EQ(sent(CS_MSG_LEAVE_GUILD_BATTLE).size(), 2u);
  // The repeated request must name the same room as the first.
  EXPECT_EQ(sent(CS_MSG_LEAVE_GUILD_BATTLE)[1].leaveguildbattlerqst().roomid(), roomId);

  beginGuildBattle();
  // The late answer names the role but no room. Nothing in it says that the old room is meant, so
  // it must not close the new one.
  receive(CS_MSG_LEAVE_GUILD_BATTLE, [](SvrMsgBody& body) { body.mutable_leaveguildbattlersp()->set_roleid(kRole); });
  EXPECT_NE(rooms().getRoomId(), 0u);
}

TEST_F(GuildBattle, ItsBoardIsLeftAtOnceWhenTheRoomHasEnded) {
  enterGuildRoom();
  openBoard(2);
  // Closes the room while the board is still open. Leaving then has no room id to send, and the
  // board must not wait for an answer.
  receive(CS_MSG_LEAVE_ROOM, [](SvrMsgBody& body) { body.mutable_memblveroomrsp()->set_roleid(kRole); });
  tapButton(board(), QNGuildPK::kLeave);
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(board());
  EXPECT_TRUE(sent(CS_MSG_LEAVE_GUILD_BATTLE).empty()) << "there is no room to name";
}

TEST_F(GuildBattle, ARoomWithoutABoardHasAWindowWhateverItsNumber) {
  enterGuildRoom();
  // Copied before the room is left, since the messages below need a member to list.
  const MembInfo self = rooms().getRoomMemberInfo(0);
  // The room always has the number 9, the same as the guild from addGuild(), so that only its type
  // tells the cases apart.
  const auto receiveRoom = [&](eRoomType type) {
    receive(CS_MSG_ROOM_MEMB_INFO, [&](SvrMsgBody& body) {
      RetRoomInfo& info = *body.mutable_retroominfo();
      info.set_roomtype(type);
      info.set_roomid(9);
      info.set_roomstate(ROOM_STATE_OPEN);
      info.set_copyid(1);
      *info.add_membarray() = self;
    });
  };
  const auto addGuild = [this] {
    receivePhase(GUILD_ACTION_STATE_SIGN_UP);
    receive(CS_MSG_NOTICE_ADD_GUILD,
            [](SvrMsgBody& body) { describe(*body.mutable_noticeaddguild()->mutable_guildinfo(), 9, "another"); });
  };
  receive(CS_MSG_LEAVE_ROOM, [](SvrMsgBody& body) { body.mutable_memblveroomrsp()->set_roleid(kRole); });
  addGuild();
  // No board is open yet, so the guild's room shows its window although guild 9 is already known.
  receiveRoom(ROOM_TYPE_GUILD_PK);  // the captain has just begun
  EXPECT_TRUE(room());
  receiveLeaving(9);
  EXPECT_FALSE(room()) << "and gives up again";

  addGuild();
  // Same number, other kind of room: news about guild 9 leaving the battle must not close it.
  receiveRoom(ROOM_TYPE_MULTI_COPY);
  EXPECT_TRUE(room());
  receiveLeaving(9);
  EXPECT_EQ(rooms().getRoomId(), 9u) << "it was another one's";
  receive(CS_MSG_LEAVE_GUILD_BATTLE, [](SvrMsgBody& body) { body.mutable_leaveguildbattlersp()->set_roleid(kRole); });
  EXPECT_EQ(rooms().getRoomId(), 9u) << "a battle that was left long ago";
}

TEST_F(GuildBattle, RefusesTapsOnFlags) {
  enterGuildRoom();
  openBoard(2);
  // The own guild's state is checked as well as the other's. A null tip means that the tap is
  // refused without a word.
  const struct {
    eGuildActionState phase;
    eGuildGroupState ours, theirs;
    int slot;
    const char* tip;
  } cases[] = {
      {GUILD_ACTION_STATE_BREAK1, GUILD_GROUP_STATE_READY, GUILD_GROUP_STATE_READY, 1, nullptr},
      {GUILD_ACTION_STATE_ROUND2, GUILD_GROUP_STATE_READY, GUILD_GROUP_STATE_READY, 0, "cannotClickYouself"},
      {GUILD_ACTION_STATE_ROUND2, GUILD_GROUP_STATE_WON, GUILD_GROUP_STATE_READY, 1, "yourGuildNotReady"},
      {GUILD_ACTION_STATE_ROUND3, GUILD_GROUP_STATE_READY, GUILD_GROUP_STATE_FIGHTING, 1, "notInPKState"},
      {GUILD_ACTION_STATE_ROUND3, GUILD_GROUP_STATE_READY, GUILD_GROUP_STATE_OUT, 1, nullptr},
  };
  for (const auto& one : cases) {
    receivePhase(one.phase);
    EXPECT_FALSE(board()->getChildByTag(QNGuildPK::kCountDown));
    // Both states are set anew for each case, because those of the case before would still hold.
    receiveState(rooms().getRoomId(), one.ours);
    receiveState(1, one.theirs);
    tapFlag(one.slot);
    EXPECT_EQ(notice(), one.tip ? text(one.tip) : "");
    // The tip has to be gone before the next case. The last one expects none and would otherwise
    // still find the tip of the fourth.
    skip(3.5);
  }
  EXPECT_TRUE(sent(CS_MSG_START_GUILD_BATTLE).empty());
  // The counter-check: in round 3 with both guilds ready, the same kind of tap sends a request, so
  // the refusals above came from the states.
  tapFlag(2);
  EXPECT_EQ(sent(CS_MSG_START_GUILD_BATTLE).size(), 1u);

  tapButton(board(), QNGuildPK::kLeave);
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(board());
}

TEST_F(GuildBattle, AChangeOfSceneKeepsTheBoard) {
  enterGuildRoom();
  openBoard(2);
  receivePhase(GUILD_ACTION_STATE_ROUND1);
  QNSceneController::switchSceneById(12);
  // Waits for the id as well, as the old scene may still be on stage just after the call.
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && town()->getSceneId() == 12; }));
  ASSERT_TRUE(board());
  EXPECT_FALSE(room());
  // The flags and the round's text must appear in the new scene without another message from the
  // server.
  EXPECT_EQ(findAll<QNGuildItem>(board()).size(), 3u);
  EXPECT_TRUE(shows(board(), text("guildPKRound1")));
}

TEST_F(GuildBattle, ARoomThatIsToldAnewLeavesTheBoardOpen) {
  enterGuildRoom();
  openBoard(2);
  // Without a board such a message opens the room's window. Here the board is open and must stay,
  // with no window beside it.
  receive(CS_MSG_ROOM_MEMB_INFO, [this](SvrMsgBody& body) {  // somebody is back
    RetRoomInfo& info = *body.mutable_retroominfo();
    info.set_roomtype(ROOM_TYPE_GUILD_PK);
    info.set_roomid(rooms().getRoomId());
    info.set_roomstate(ROOM_STATE_OPEN);
    *info.add_membarray() = rooms().getRoomMemberInfo(0);
  });
  EXPECT_TRUE(board());
  EXPECT_FALSE(room());
}

TEST_F(GuildBattle, OnlyTheCaptainChallenges) {
  enterGuildRoom();
  // No member is listed, unlike in the test before, so nothing makes the player the captain.
  receive(CS_MSG_ROOM_MEMB_INFO, [this](SvrMsgBody& body) {  // as who has joined
    RetRoomInfo& info = *body.mutable_retroominfo();
    info.set_roomtype(ROOM_TYPE_GUILD_PK);
    info.set_roomid(rooms().getRoomId());
    info.set_roomstate(ROOM_STATE_OPEN);
  });
  openBoard(2);
  receivePhase(GUILD_ACTION_STATE_ROUND1);
  // Flag 0 is the own one. A captain gets a tip for tapping it, but here even that stays silent.
  for (const int flag : {0, 1}) {
    tapFlag(flag);
    EXPECT_EQ(notice(), "");
  }
  EXPECT_TRUE(sent(CS_MSG_START_GUILD_BATTLE).empty());
}

TEST_F(GuildBattle, TheOwnGuildIsOnTheLeftWhicheverComesFirst) {
  enterGuildRoom();
  // Twelve guilds are announced, but the board has room for eight.
  openBoard(11);
  EXPECT_EQ(findAll<QNGuildItem>(board()).size(), 8u);
  openBoard(1);
  EXPECT_EQ(findAll<QNGuildItem>(board()).size(), 2u) << "none stays from the longer list";

  for (const bool oursFirst : {true, false}) {
    // The places must be the same for both orders: ours up to 友5 at 4, then the enemy's from 敌1 at
    // 5. Of the seven enemies the sixth is no longer shown.
    receiveLineUps(oursFirst, 7);
    EXPECT_TRUE(shows(lineUps()->getChildByTag(QNGuildPKList::kFirstFighter + 4), "友5"));
    EXPECT_TRUE(shows(lineUps()->getChildByTag(QNGuildPKList::kFirstFighter + 5), "敌1"));
    EXPECT_FALSE(shows(lineUps(), "敌6"));
  }
  receive(CS_MSG_UPDATE_GUILD_MEMB_STATE, [](SvrMsgBody& body) {
    // The battle id is 0 for all three, so a fighter has to be found by name. A stranger and an
    // empty name must do no harm, while 敌2 stands at place 6 and is marked as beaten.
    for (const char* name : {"路人", "", "敌2"}) {
      GuildMembInfo& fighter = *body.mutable_updateguildmembstate()->add_membinfo();
      fighter.set_strmembname(name);
      fighter.set_membstate(GUILD_MEMB_STATE_LOST);
      fighter.set_nbattleid(0);
    }
  });
  EXPECT_TRUE(shows(lineUps()->getChildByTag(QNGuildPKList::kFirstFighter + 6), text("PVP_MSG_LOSE")));
  skip(1);
  receiveWinner("听雨楼");
  EXPECT_FALSE(box()) << "the player is not in the line-up";

  // Now the player is our fifth fighter, but four enemies fill only the places 5 to 8. Place 9,
  // the opponent's, is empty, so no lot is drawn; the winner is still announced.
  receiveLineUps(true, 4, ownRole::name());
  skip(1);
  EXPECT_FALSE(box()) << "there is no opponent to draw";
  receiveWinner("听雨楼");
  EXPECT_EQ(notice(), "听雨楼赢得了这一战！");
  answer(QNMessageBox::kOk);
  // Sends each id of this range with an empty body. Missing fields must neither break anything nor
  // close the board.
  for (int id = CS_MSG_RET_ALL_GUILD_INFO; id <= CS_MSG_NOTICE_GUILD_WIN; ++id) receive(id);
  EXPECT_TRUE(board());
}

}  // namespace
