/*
 * Plays the story's tasks against a practice server, from the first tap of a new role to the task
 * panel. enterStory sets how many story tasks are done, which tasks are taken, and the role's
 * level and job. From there a tap on the board walks to an NPC, the window's action sends a
 * request, and the server's answer and task lists change the board, the dialogues and the guides.
 * Deeds announced to the server move the goals, while receive hands the client a message directly,
 * which lets a test choose the order of arrival.
 */
#include "support/game/Story.h"

#include <algorithm>
#include <array>
#include <functional>

#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/common/text/QNRichText.h"
#include "module/mission/panel/QNMissionDetailView.h"
#include "module/mission/panel/QNMissionListView.h"
#include "module/mission/panel/QNMissionTypeContainer.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/handlers/Gifts.h"
#include "support/game/Fighting.h"
#include "support/game/Teacher.h"

using namespace engine;
using namespace Quen::Msg;
using Window = QNNPCMissionController;

namespace {

constexpr uint32_t kSecond = 101100101, kBoars = 101100201, kSword = 101100301, kWolves = 101100401;
constexpr uint32_t kMessage = 102100301;    // a branch, from the shopkeeper to the healer
constexpr uint32_t kDuel = 102102601;       // a branch, with the hunter
constexpr uint32_t kCompanion = 101101901;  // to be handed in to the healer
constexpr uint32_t kPatrol = 103100101;     // a daily task
constexpr ETaskStatus kRunning = TASK_STATUS_ACCEPTED, kDone = TASK_STATUS_DONE;

class Story : public Fighting<WithStory<>> {
 protected:
  // The deed goes through the server's own books, so goals are counted there and reach the client
  // as a reply. The step lets the client take that reply in before the caller checks anything.
  void announce(practice::Deed deed) {
    server.act([&](practice::World& world, practice::Reply& reply) { practice::announce(world, reply, deed); });
    step();
  }
  std::vector<uint32_t> shownItems() const {
    std::vector<uint32_t> ids;
    // Icons that aren't shown are left out. The order is that of the search, and the tests compare
    // it as well.
    for (const QNQualityLayer* icon : findAll<QNQualityLayer>(npcWindow())) {
      if (icon->isShown()) ids.push_back(icon->getItem().id);
    }
    return ids;
  }
};

TEST_F(Story, BeginsByTapsAlone) {
  enterNew();
  tapButton(findFirst<QNMenuItem>(onTown(panelTags::kWelcome)));
  awaitNpcWindow();
  EXPECT_TRUE(shows(npcWindow(), "年轻人，你终于醒了"));
  tapButton(npcWindow()->toWindow({490, 30}));
  ASSERT_FALSE(npcWindow()->isClosing()) << "beside its button";
  tapAction();
  EXPECT_EQ(sent(CS_MSG_TASK_ACCEPT).size(), 1u);
  EXPECT_TRUE(shows(talk(), "这里是……哪里？"));
  skip(1);
  EXPECT_FALSE(isWalking()) << "not while they talk";
  readTalk();

  awaitNpcWindow();  // the board has walked on
  EXPECT_EQ(textOf(npcWindow(), Window::kName), "青禾");
  tapAction();
  EXPECT_EQ(sent(CS_MSG_TASK_COMMIT).size(), 1u);
  EXPECT_TRUE(model->packageModel->getItemDataByIdAndType(10131, PACKAGE_BAG));
  EXPECT_FALSE(model->packageModel->getItemDataByIdAndType(10231, PACKAGE_BAG)) << "for another job";
  skip(0.35);
  tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kGo);  // the reminder to wear it

  // The board may already be walking to the next NPC by itself, so it is tapped only when nothing
  // is under way.
  for (int visit = 0; visit < 2; ++visit) {
    skip(0.3);
    if (!npcWindow() && !isWalking()) tapBoard();
    awaitNpcWindow();
    tapAction();
  }
  EXPECT_TRUE(shows(onTown(panelTags::kGuideGirl), "强化装备"));
  EXPECT_EQ(model->packageModel->getItemNumById(2001), 7u);
  // The button is missing until the arrow has landed; the end of this test checks that it is there
  // then.
  EXPECT_FALSE(hudButton(buttonTags::kStrengthen));
  skip(1);
  EXPECT_FALSE(isWalking()) << "not while she speaks";

  tapCaption("知道了");
  ASSERT_TRUE(await([] { return onTown(panelTags::kGuideArrow) != nullptr; }, 1));
  tapButton(hudButton(buttonTags::kCornerSetup));
  EXPECT_FALSE(onTown(panelTags::kSetup)) << "nothing gets through while the arrow flies";
  EXPECT_TRUE(await([] { return !onTown(panelTags::kGuideArrow); }, 2));
  EXPECT_TRUE(hudButton(buttonTags::kStrengthen));
}

TEST_F(Story, ABoxOverTheDialogueIsAnsweredFirst) {
  enterStory(3, {{kSword, kDone}});
  visit(kSmith);
  tapAction();
  ASSERT_TRUE(talk());
  // Reads the line afresh at each call and gives an empty text once the dialogue has gone.
  const auto line = [] { return talk() ? talk()->getChild<Label>(QNTaskTalk::kText)->getText() : ""; };
  const std::string first = line();
  // Found before the box opens and held by a Ptr, so that the same button can be tapped while the
  // box lies over it.
  const engine::Ptr<const Node> skipButton = findFirst<QNMenuItem>(talk());
  back();
  tapButton(skipButton.get());
  answer(QNMessageBox::kNo);
  // The tap on skip went to the box and did not reach the dialogue, which still stands at its
  // first line.
  EXPECT_EQ(line(), first);
  tapButton(Vec2{640, 400});
  EXPECT_NE(line(), first);
}

TEST_F(Story, TheGuideWaitsForTheDialogueAfterATask) {
  enterStory(3, {{kSword, kDone}});
  visit(kSmith);
  tapAction();
  ASSERT_TRUE(talk());
  EXPECT_FALSE(onTown(panelTags::kGuideGirl));
  tapButton(findFirst<QNMenuItem>(talk()));  // skip
  EXPECT_FALSE(talk());
  EXPECT_TRUE(shows(onTown(panelTags::kGuideGirl), "招募仙友"));
}

TEST_F(Story, ALoginAwardThatComesDueWithATaskWaitsForItsLesson) {
  enterNew([](practice::World& world) {
    world.town.others.clear();
    world.role().set_level(2);
    // One point short of the next level, so the reward of the task handed in below lifts the role
    // to level 3.
    world.role().set_exp(practice::experienceFor(2) - 1);
    // With none taken yet, a login award is due as soon as the role may have it.
    world.ofRole<practice::GiftBook>().loginAwardsTaken = 0;
    practice::TaskBook& book = world.ofRole<practice::TaskBook>();
    book.storyDone = 1;
    book.taken.assign(1, {});
    book.taken[0].set_taskid(kSecond);
    book.taken[0].set_status(kDone);
  });
  visit(kShopkeeper);
  tapAction();
  EXPECT_EQ(ownRole::number(ROLE_LEVEL), 3u);
  skip(1);
  tapCaption("知道了");
  ASSERT_TRUE(await([] { return hand() != nullptr; }, 5)) << "the lesson didn't come";
  EXPECT_FALSE(onTown(panelTags::kLoginAward));
  tap(placeOfHand());
  ASSERT_TRUE(await([] { return onTown(panelTags::kRoleBoard) != nullptr; }, 2));
  // The award also waits while the board that the lesson opened is up, so it is closed first.
  town()->closeAllLayerOnMainScene();
  EXPECT_TRUE(await([] { return onTown(panelTags::kLoginAward) != nullptr; }, 5));
}

TEST_F(Story, AFullBagKeepsTheTaskAndNobodyFallsSilent) {
  enterStory(1, {{kSecond, kDone}});
  server.change([](practice::World& world) {
    // All cells are emptied and then as many pieces of equipment put in as there are cells, which
    // leaves no room for the reward.
    for (PackageCell& cell : world.things().bag) cell.set_itemnum(0);
    practice::stock(world, ITEM_TYPE_EQUIP, 10131, static_cast<uint32_t>(world.things().bag.size()));
  });
  visit(kShopkeeper);
  tapAction();
  EXPECT_EQ(notice(), "背包已满。");
  // The refused task stays done, so it can be handed in again once there is room.
  EXPECT_EQ(tasks().getMissionStatusById(kSecond), MISSION_DONE);
  EXPECT_FALSE(town()->guideRunning);
}

TEST_F(Story, TheSecondTapForATaskWaitsForTheAnswer) {
  enterStory(4, {{kMessage, kDone}});
  // Both taps fall within this delay, so the second one comes while the first request is still
  // unanswered.
  server.delay(1000);
  for (const auto& [npc, request] : {std::pair{kHealer, CS_MSG_TASK_COMMIT}, {kSmith, CS_MSG_TASK_ACCEPT}}) {
    SCOPED_TRACE(request);
    for (int tap = 0; tap < 2; ++tap) {
      visit(npc);
      tapAction();
    }
    // Longer than the delay: the answer has come before the requests are counted, and a second one
    // would show by now.
    skip(2);
    EXPECT_EQ(sent(request).size(), 1u);
    EXPECT_FALSE(box());
  }
}

TEST_F(Story, GoalsMoveByDeeds) {
  enterStory(4, {{kWolves, kRunning}});
  // Neither another kind of monster nor a passed copy counts towards the wolves. Only the two of
  // the third deed do, hence 2/5.
  announce({practice::Deed::kBeatMonster, 10001, 5});
  announce({practice::Deed::kPassedCopy, 10002});
  announce({practice::Deed::kBeatMonster, 10002, 2});
  EXPECT_TRUE(shows(onTown(panelTags::kMissionBoard), "击败灰狼 2/5"));
  // 2 and 9 would make 11, but the count stops at the 5 that are asked for, and the task is done.
  announce({practice::Deed::kBeatMonster, 10002, 9});
  EXPECT_TRUE(shows(onTown(panelTags::kMissionBoard), "击败灰狼 5/5"));
  EXPECT_EQ(tasks().getMissionStatusById(kWolves), MISSION_DONE);
}

TEST_F(Story, ATaskWaitsForItsLevel) {
  enterStory(16, {}, 14);
  EXPECT_FALSE(onTown(panelTags::kMissionBoard)->isVisible());
  server.act([](practice::World& world, practice::Reply& reply) {
    // The experience that level 14 needs lifts the role to the next level, and with it the task
    // appears.
    gain(world, reply, ROLE_ATTR_EXP, practice::experienceFor(14));
  });
  step();
  EXPECT_TRUE(shows(onTown(panelTags::kMissionBoard), "[主]蛟珠"));
}

TEST_F(Story, ADailyTaskIsDoneFromItsBoard) {
  enterStory(30);
  const auto openBoard = [&] {
    tapBoard(panelTags::kDailyBoard);
    awaitNpcWindow();
  };
  openBoard();
  EXPECT_EQ(textOf(npcWindow(), Window::kName), "每日(0/10)");
  tapAction();
  // The first action accepted the task. The board now leads to the same window again, and its
  // action sets out for the copy.
  openBoard();
  tapAction();
  EXPECT_TRUE(isWalking());
  EXPECT_EQ(tasks().dailyInstanceId, 1006001u);
  // The copy is reported as passed by a deed below, so the role need not arrive there.
  town()->StopPlayerMove();

  announce({practice::Deed::kPassedCopy, 1006001});
  EXPECT_TRUE(shows(onTown(panelTags::kDailyBoard), "找柳村长谈谈"));
  openBoard();
  tapAction();
  EXPECT_EQ(ownRole::number(ROLE_COPPER), 10300u);
  skip(0.1);  // the game asks what comes next
  EXPECT_TRUE(shows(onTown(panelTags::kDailyBoard), "每日送炭(1/10)"));
}

TEST_F(Story, TheWayOfADailyTaskIsNotLeftForTheMainTask) {
  enterStory(1, {{103100101, kRunning}});
  tapBoard();  // from now on it walks by itself
  town()->StopPlayerMove();
  tapBoard(panelTags::kDailyBoard);
  awaitNpcWindow();
  tapAction();
  // The list offers a main task while the role is on its way. The board walks by itself by now, so
  // this could turn the role towards the NPC.
  receive(CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE, [](SvrMsgBody& body) {
    body.mutable_acceptabletasklistupdate()->set_roleid(kRole);
    body.mutable_acceptabletasklistupdate()->add_taskid(kSecond);
  });
  // Whichever comes first ends the wait: the list of copies is the daily task's goal, the NPC's
  // window would be the main task's.
  ASSERT_TRUE(await([] { return panel<QNCopyListScene>() || npcWindow(); }, 30));
  EXPECT_FALSE(npcWindow());
}

TEST_F(Story, AfterADailyTaskTheBoardWalksOnByItself) {
  enterStory(1, {{kPatrol, kRunning}});
  const auto actOnDaily = [&] {
    tapBoard(panelTags::kDailyBoard);
    awaitNpcWindow();
    tapAction();
  };
  actOnDaily();
  tapBoard();  // from now on it walks by itself
  town()->StopPlayerMove();
  announce({practice::Deed::kPassedCopy, 1006001});
  // Stands in for the server's usual answer. The client gets the commit alone, so it has to walk
  // on without any list to prompt it.
  server.answer(CS_MSG_TASK_COMMIT, [](const CltMsg&, practice::World& world, practice::Reply& reply) {
    practice::TaskBook& book = world.ofRole<practice::TaskBook>();
    book.taken.clear();
    ++book.dailyDone;
    TaskCommitRsp& answer = *reply.add().mutable_taskcommit();  // and no lists: the main tasks are the same
    answer.set_taskid(kPatrol);
    answer.set_resultcode(0);
  });
  actOnDaily();
  awaitNpcWindow();
  EXPECT_EQ(textOf(npcWindow(), Window::kName), "青禾") << "the main task's";
}

TEST_F(Story, ADailyTaskThatWasHandedInIsNotOfferedAgain) {
  enterStory(30, {{kPatrol, kDone}});
  tapBoard(panelTags::kDailyBoard);
  awaitNpcWindow();
  server.delay(900);  // the answer, and then the next task
  tapAction();
  // The taps cover about 1.5 seconds. The answer takes 0.9 and the next task as long again, about
  // 1.8 in all, so no task may be offered yet. The half second after the loop goes past that.
  for (int tap = 0; tap < 3; ++tap) {
    tapBoard(panelTags::kDailyBoard);
    skip(0.5);
    EXPECT_FALSE(npcWindow()) << tap;
  }
  skip(0.5);
  tapBoard(panelTags::kDailyBoard);
  EXPECT_TRUE(shows(npcWindow(), "接受任务"));
}

TEST_F(Story, AnNpcIsFoughtForATask) {
  enterStory(29, {{kDuel, kRunning}}, 40);
  visit(1300001);
  tapAction();
  // The fight is asked for by the window's action itself; at(0) fails the test if no request was
  // sent.
  EXPECT_EQ(sent(CS_MSG_BATTLE_START).at(0).battleid().battleid(), 99010020);
  ASSERT_TRUE(fightAndLeave());
  EXPECT_EQ(tasks().getMissionStatusById(kDuel), MISSION_DONE);
}

// --- the NPC's window

TEST_F(Story, AnNpcShowsWhatIsToBeDoneThere) {
  struct Case {
    const char* name;
    size_t storyDone;
    std::vector<Taken> taken;
    uint32_t npc;
    std::string words;
    std::string action;
    std::vector<uint32_t> items;
  };
  // A finished task goes before an offered one, and an offered one before one that is running.
  // When two are finished, the one later in the list is shown. An NPC with nothing to do has small
  // talk, no action and no items.
  const Case cases[] = {
      {"offered", 1, {}, kHealer, "要上路", "接受任务", {2001, 2101}},
      {"running", 3, {{kSword, kRunning}}, kSmith, "把兵器强化到四级", "继续任务", {2101, 4221}},
      {"done at another NPC", 1, {{kSecond, kDone}}, kHealer, "哪里不舒服", "", {}},
      {"two tasks: the one that is done", 5, {{kMessage, kDone}}, kHealer, "新茶？", "完成任务", {}},
      {"or else the one offered", 5, {{kMessage, kRunning}}, kHealer, "竹海里的露水", "接受任务", {2102}},
      {"done, and a branch under way",
       21,
       {{kCompanion, kDone}, {kMessage, kRunning}},
       kHealer,
       "仙友也要修炼",
       "完成任务",
       {5111, 5221, 2101}},
      {"of equals the later", 21, {{kCompanion, kDone}, {kMessage, kDone}}, kHealer, "新茶？", "完成任务", {}},
      {"equipment for all jobs", 2, {{kBoars, kDone}}, kChief, "干得好", "完成任务", {10141}},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    enterStory(one.storyDone, one.taken);
    visit(one.npc);
    EXPECT_TRUE(shows(npcWindow(), one.words));
    // All three captions are checked, so a wrong second button is noticed too. With an empty
    // action none of them may show.
    for (const char* action : {"接受任务", "继续任务", "完成任务"}) {
      EXPECT_EQ(shows(npcWindow(), action), action == one.action) << action;
    }
    EXPECT_EQ(shownItems(), one.items);
    // Closes the window from outside, so the next case starts without one.
    tapButton(Vec2{640, 600});
    EXPECT_TRUE(await([] { return !npcWindow(); }, 1)) << "a tap beside it";
  }
}

TEST_F(Story, AnNpcShowsEachJobItsOwnEquipment) {
  for (const int job : {1, 4}) {
    enterStory(2, {{kBoars, kDone}}, 2, job);
    visit(kChief);
    // The ids of the jobs lie 100 apart: job 1 gets 10141, job 4 gets 10441.
    EXPECT_EQ(shownItems(), std::vector<uint32_t>{10041 + 100 * static_cast<uint32_t>(job)});
  }
}

// Its window has room for three things.
TEST(Tasks, GiveNoJobMoreThanAnNpcShows) {
  for (const practice::TableRow& task : practice::table("task_attr_config.cfg")) {
    std::map<uint32_t, int> things;  // by job, 0 for all
    for (size_t n = 1; n <= 4; ++n) {
      const uint32_t id = task.number("id_award_item", n);
      const bool isEquip = task.number("type_award_item", n) == ITEM_TYPE_EQUIP;
      // Equipment counts for the job that can wear it, anything else for all jobs under 0. Empty
      // award slots have the id 0 and are skipped.
      if (id != 0) ++things[isEquip ? practice::rowOf(ITEM_TYPE_EQUIP, id).number("occupation") : 0];
    }
    // A job sees its own pieces and the shared things: one piece and two shared make 3, which just
    // fits. Entry 0 is checked by itself, without being added twice. Looking it up may insert it,
    // which a std::map allows during the loop.
    for (const auto& [job, count] : things) EXPECT_LE(count + (job ? things[0] : 0), 3) << task.text("task_name");
  }
}

TEST_F(Story, ATalkWithoutLinesLeavesByItself) {
  enterStory(1);
  QNTaskTalk::showInTown(999);
  EXPECT_FALSE(Window::open());
  int ends = 0;
  // The callback is set after the talk was shown, so even a talk without lines must not end before
  // this.
  talk()->setEndCallback([&] { ++ends; });
  skip(0.2);
  EXPECT_FALSE(talk());
  EXPECT_EQ(ends, 1);
  // The end of the talk lets the role walk on, as after one that was read.
  EXPECT_TRUE(isWalking());
}

TEST_F(Story, ARoleAboveTheTablesLevelsSpeaksWithItsPortrait) {
  enterStory(1, {}, 999);
  QNTaskTalk::showInTown(1);
  EXPECT_TRUE(talk()->getChildByTag(QNTaskTalk::kRolePortrait)->isVisible());
}

// --- the board

TEST_F(Story, TheBoardWalksByItselfOnlyForTheYoung) {
  // The two sides of the limit: at 19 the board walks on after the action, at 20 it waits for a
  // tap.
  for (const uint32_t level : {19U, 20U}) {
    SCOPED_TRACE(level);
    enterStory(1, {}, level);
    skip(3);
    EXPECT_FALSE(isWalking() || npcWindow()) << "not before the player has begun";
    tapBoard();
    awaitNpcWindow();
    tapAction();
    skip(0.3);
    EXPECT_EQ(isWalking(), level == 19);
  }
}

TEST_F(Story, AThumbThatRestsOnTheMapLeavesTheWayToTheBoard) {
  enterStory(1, {}, 20);
  const Vec2 thumb{500, 150};
  // The second finger stays down until the end, as a resting thumb would.
  press(thumb, 1);
  tapBoard();
  for (int i = 0; i < 80 && !npcWindow(); ++i) {
    skip(0.25);
    // The thumb trembles by one point, between x 500 and 501. So small a move must not take the
    // walk away from the board. The loop gives the role up to 20 seconds to arrive.
    moveTo(thumb + Vec2{static_cast<float>(i % 2), 0}, 1);
  }
  EXPECT_TRUE(npcWindow());
  release(1);
}

TEST_F(Story, TheWayToACopyIsWalkedOnceAfterAccepting) {
  enterStory(4);
  tapBoard();
  awaitNpcWindow();
  tapAction();
  EXPECT_TRUE(isWalking());
  // The walk is broken off on purpose. The progress reported next must not start it again.
  town()->StopPlayerMove();
  announce({practice::Deed::kBeatMonster, 10002});
  skip(0.3);
  EXPECT_EQ(town()->getPlayer()->countActions(), 0);
}

// Each of the answers and lists below may come first.
TEST_F(Story, TheBoardWalksOnWhenTheAnswerAndBothListsHaveCome) {
  constexpr uint32_t kFirst = 101600101;
  const std::function<void()> tellAnswer = [this] {
    receive(CS_MSG_TASK_COMMIT, [](SvrMsgBody& body) {
      body.mutable_taskcommit()->set_taskid(kFirst);
      body.mutable_taskcommit()->set_resultcode(0);
    });
  };
  const std::function<void()> tellTaken = [this] {
    // A list with only the role's id is an empty one: no task is taken any more.
    receive(CS_MSG_ACCEPTED_TASK_LIST_UPDATE,
            [](SvrMsgBody& body) { body.mutable_acceptedtasklistupdate()->set_roleid(kRole); });
  };
  const std::function<void()> tellOffered = [this] {
    receive(CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE, [](SvrMsgBody& body) {
      body.mutable_acceptabletasklistupdate()->set_roleid(kRole);
      body.mutable_acceptabletasklistupdate()->add_taskid(kSecond);
    });
  };
  // The server keeps quiet about the commit, so the answer comes only when tellAnswer gives it.
  server.ignore(CS_MSG_TASK_COMMIT);
  // Each of the three messages comes first at least once, and the answer also comes last after
  // either order of the lists.
  for (const auto& order : {std::array{tellTaken, tellOffered, tellAnswer},
                            {tellAnswer, tellTaken, tellOffered},
                            {tellOffered, tellTaken, tellAnswer},
                            {tellAnswer, tellOffered, tellTaken}}) {
    enterStory(0, {{kFirst, kDone}});
    tapBoard();
    awaitNpcWindow();
    tapAction();
    for (const auto& tell : order) {
      tell();
      skip(2);
      // Until all three have come, the client may know of the task from old lists. It must not
      // walk back and offer to hand it in again.
      EXPECT_FALSE(shows(npcWindow(), "完成任务")) << "it has been handed in";
    }
    awaitNpcWindow();
    EXPECT_TRUE(shows(npcWindow(), "接受任务"));
    EXPECT_TRUE(shows(onTown(panelTags::kMissionBoard), "初入仙途"));
  }
}

TEST_F(Story, AnAcceptedTaskStaysOnTheBoardWhicheverListComesFirst) {
  enterStory(1);
  // The offered list is now empty and the taken one has not come, so for a moment there is no task
  // to show.
  receive(CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE,
          [](SvrMsgBody& body) { body.mutable_acceptabletasklistupdate()->set_roleid(kRole); });
  EXPECT_FALSE(onTown(panelTags::kMissionBoard)->isVisible());
  receive(CS_MSG_ACCEPTED_TASK_LIST_UPDATE, [](SvrMsgBody& body) {
    body.mutable_acceptedtasklistupdate()->set_roleid(kRole);
    AcceptedTask& task = *body.mutable_acceptedtasklistupdate()->add_taskinfo();
    task.set_taskid(kSecond);
    task.set_status(kRunning);
  });
  EXPECT_TRUE(onTown(panelTags::kMissionBoard)->isVisible());
}

TEST_F(Story, TheWayToAnotherTownLeadsOverTheMap) {
  enterStory(6, {{101100502, kDone}});
  tapBoard();
  // There may be no town while the scenes change, so that is checked before its id is read.
  ASSERT_TRUE(await([] { return town() && town()->getSceneId() == 13; }));
  awaitNpcWindow();
  EXPECT_EQ(textOf(npcWindow(), Window::kName), "猎户阿山");
}

// --- the task panel

TEST_F(Story, ABranchIsGivenUpInThePanelAndTakenAgain) {
  enterStory(4, {{kWolves, kRunning}, {kMessage, kDone}});
  town()->enterMissionList();
  skip(0.35);
  const Node* details = panel<QNMissionDetailView>();
  EXPECT_TRUE(shows(details, "任务：玉娘的口信")) << "the last row";
  tapCaption("放弃");
  ASSERT_EQ(sent(CS_MSG_TASK_ABORT).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_TASK_ABORT)[0].taskabort().taskid(), kMessage);

  tapButton(panel<TableView>()->getCell(0));
  EXPECT_TRUE(shows(details, "任务：狼穴"));
  // A task of the main story can't be given up, so its details have no such button.
  EXPECT_FALSE(buttonSaying(details, "放弃"));
  tapCaption("活动");
  // Changing to a tab without tasks must also clear the details of the row chosen before.
  EXPECT_TRUE(textsOf(details).empty());

  const auto findWay = [this] {
    // Goes through the branches and the tasks on offer to the button that finds the way, and then
    // waits for the NPC's window.
    for (const char* caption : {"支线", "可接", "寻路"}) tapCaption(caption);
    awaitNpcWindow();
  };
  findWay();
  npcWindow()->remove();
  town()->enterMissionList();
  skip(0.35);
  findWay();  // the role stands there already
  tapAction();
  // This task is done as soon as it is accepted, since it only has to be carried to the other NPC.
  EXPECT_EQ(tasks().getMissionStatusById(kMessage), MISSION_DONE);
}

TEST_F(Story, ARowWhoseTaskHasGoneShowsNothing) {
  enterStory(4, {{kMessage, kDone}});
  town()->enterMissionList();
  skip(0.35);
  // An empty list takes the task away while its row is still in the panel. The tap below then
  // meets a row without a task.
  receive(CS_MSG_ACCEPTED_TASK_LIST_UPDATE);
  tapButton(panel<TableView>()->getCell(0));
  EXPECT_TRUE(textsOf(panel<QNMissionDetailView>()).empty());
}

}  // namespace
