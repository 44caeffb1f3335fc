/*
 * Checks how the mission model keeps the lists of tasks the server tells: their order, duplicates,
 * unknown ids, the texts and walking targets read from them, and the requests sent back. The
 * second half follows the main task into finishedMainOrder, which decides what the menus open.
 * That order is settled once a login, by the first main task in either list or, if both lists came
 * without one, by the role's level. Later it moves when a task is handed in or accepted, which can
 * also begin a guide. Id 999 is a task the model does not know.
 */
#include "PanelTags.h"
#include "QNSceneController.h"
#include "TasksTest.h"
#include "module/model/QNRoleModel.h"

using namespace Quen::Msg;

namespace {

class Missions : public TasksTest {
 protected:
  // Also asks for the index one past the end, which has to give null, so each use checks that the
  // count and the lookup agree.
  std::vector<uint32_t> idsOf(bool accepted, int type = MISSION_ANY) {
    std::vector<uint32_t> ids;
    for (uint32_t i = 0; i < tasks().getMissionListCount(accepted, type); ++i) {
      ids.push_back(tasks().getMissionDataByIndexAndType(i, accepted, type)->taskId);
    }
    EXPECT_EQ(tasks().getMissionDataByIndexAndType(static_cast<uint32_t>(ids.size()), accepted, type), nullptr);
    return ids;
  }
  using Ids = std::vector<uint32_t>;
};

TEST_F(Missions, AreSortedByKind) {
  receiveAccepted({{kBranch}, {kDaily}, {kPassCopy, 1, 0}, {999}});
  EXPECT_EQ(idsOf(true), (Ids{kPassCopy, kBranch})) << "the main task leads";
  EXPECT_EQ(idsOf(true, MISSION_BRANCH), Ids{kBranch});
  EXPECT_EQ(tasks().getCurrentMainMissionID(), kPassCopy);
  EXPECT_EQ(tasks().getCurrentDailyMission(), kDaily);

  receiveAcceptable({kBranch, 999, kStrengthen});
  EXPECT_EQ(idsOf(false), (Ids{kStrengthen, kBranch}));
  EXPECT_EQ(tasks().getMissionStatusById(kStrengthen), MISSION_ACCEPTABLE);
  EXPECT_EQ(tasks().getMissionStatusById(kBranch), MISSION_ACCEPTED) << "the first list that knows it";
  EXPECT_EQ(tasks().getMissionStatusById(kLast), MISSION_UNKNOWN);
}

TEST_F(Missions, ComeOnlyOnceHoweverOftenTheyAreTold) {
  receiveDaily(3, {{kDaily}, {kOtherDaily}});
  // The daily task is already known from its own list, so this entry updates its status and
  // progress instead of adding it to the accepted ones. The count of 3 is left alone.
  receiveAccepted({{kDaily, 2, 1}, {kPassCopy}, {kPassCopy, 2, 1}, {kBranch}, {kBranch}});
  EXPECT_EQ(idsOf(true), (Ids{kPassCopy, kBranch}));
  EXPECT_EQ(tasks().getCurrentDailyMission(), kDaily);
  EXPECT_EQ(tasks().getMissionDataByMissionId(kDaily)->progress, 1u);
  EXPECT_EQ(tasks().getMissionStatusById(kDaily), MISSION_DONE);
  EXPECT_EQ(tasks().dailyCount, 3u);
}

TEST_F(Missions, MoveBackWhenABranchIsDone) {
  constexpr uint32_t kMain = kBeatWolves;
  receiveAccepted({{kBranch, 2}, {kMain}});
  EXPECT_EQ(idsOf(true), Ids{kMain}) << "a new list leaves out branches that are done";

  constexpr uint32_t kOtherBranch = 102100701;
  receiveAccepted({{kMain}, {kBranch}, {kOtherBranch}});
  receiveDaily(0, {{kDaily}});
  // Of main, branch, other branch, the finished branch goes to the end and gives main, other
  // branch, branch. Tasks that are in no list, kLast and 999, are passed over rather than added.
  receiveChanged({{kBranch, 2, 1}, {kDaily, 1, 4}, {kMain, 2, 5}, {kLast, 2, 1}, {999, 2, 1}});
  EXPECT_EQ(idsOf(true), (Ids{kMain, kOtherBranch, kBranch})) << "the main task stays first, also when done";
  EXPECT_EQ(tasks().getMissionStatusById(kBranch), MISSION_DONE);
  EXPECT_EQ(tasks().getMissionDataByMissionId(kMain)->progress, 5u);
  EXPECT_EQ(tasks().getMissionDataByMissionId(kDaily)->progress, 4u);
}

TEST_F(Missions, AMessageWithoutItsBodyEmptiesItsList) {
  // Builds a message with a head alone and hands it to the model directly, so that the return
  // value can be checked.
  const auto process = [this](int msgId) {
    CCSvrMsg message;
    message.message().mutable_msghead()->set_msgid(msgId);
    return tasks().missionMsgProcess(message);
  };
  receiveAccepted({{kPassCopy}});
  receiveAcceptable({kBranch});
  receiveDaily(2, {{kDaily}});
  for (const int msgId : {301, 302, 303, 304, 306, 307}) EXPECT_FALSE(process(msgId)) << msgId;
  EXPECT_EQ(idsOf(true), Ids{kPassCopy});
  // These three carry whole lists, so a missing body empties them, while the daily count keeps its
  // 2.
  for (const int msgId : {308, 309, 310}) EXPECT_FALSE(process(msgId)) << msgId;
  EXPECT_TRUE(idsOf(true).empty());
  EXPECT_TRUE(idsOf(false).empty());
  EXPECT_EQ(tasks().getCurrentDailyMission(), 0u);
  EXPECT_EQ(tasks().dailyCount, 2u);
}

TEST_F(Missions, AskTheServer) {
  tasks().acceptMission(kFirst);
  tasks().commitMission(kFirst);
  tasks().abortMission(kBranch);
  tasks().reqMissionList();
  EXPECT_EQ(getSentBody(301), "ea120908a1f73610e596b930");
  EXPECT_EQ(getSentBody(302), "f2120908a1f73610e596b930");
  EXPECT_EQ(getSentBody(303), "fa120908a1f73610cddad730");
  EXPECT_EQ(getSentBody(310), "82130408a1f736");
}

TEST_F(Missions, SayWhatThereIsToDo) {
  struct Case {
    uint32_t id;
    int status;
    std::string text;
    uint32_t walkTo;
    std::string words;
  };
  // Progress is 2 in each case, which shows in the text for the wolves as 2/5. Status 2, done,
  // turns kPassCopy from its goal to the one who takes the task back, 1043000.
  const Case cases[] = {
      {kFirst, 1, "找青禾谈谈", 1000002, "青禾就在药圃旁边。"},
      {kFirst, 2, "找青禾谈谈", 1000002, "伤已经好了大半。你的灵根，倒是少见。"},
      {kPassCopy, 1, "通过山道", 1000005, "往村口的幽谷走，就能找到山道。"},
      {kPassCopy, 2, "找柳村长谈谈", 1043000, "干得好！村里的路又能走了。"},
      {kStrengthen, 1, "将装备强化到+4", 1000003, "把兵器强化到四级，再来找我。"},
      {kBeatWolves, 1, "击败灰狼 2/5", 1000005, "狼穴就在山道后面。"},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.text);
    receiveAccepted({{one.id, one.status, 2}});
    EXPECT_EQ(tasks().getMisContentByID(one.id), one.text);
    EXPECT_EQ(tasks().getTraceId(one.id), one.walkTo);
    EXPECT_EQ(tasks().getMissionWords(one.id), one.words);
  }
  receiveAccepted({});
  receiveAcceptable({kBeatWolves});
  EXPECT_EQ(tasks().getMisContentByID(kBeatWolves), "找铁匠大石谈谈");
  EXPECT_EQ(tasks().getTraceId(kBeatWolves), 1000003u);
  EXPECT_TRUE(tasks().isAcceptAtThis(1000003, kBeatWolves));
  EXPECT_FALSE(tasks().isCommitAtThis(1043000, kBeatWolves, MISSION_ACCEPTABLE));
  EXPECT_TRUE(tasks().isCommitAtThis(1043000, kBeatWolves, MISSION_DONE));

  EXPECT_EQ(tasks().getMisContentByID(kLast), "") << "in no list";
  EXPECT_EQ(tasks().getTraceId(999), 0u);
  EXPECT_EQ(tasks().getMissionWords(999), "");
  EXPECT_EQ(tasks().getNpcIcon(11), "gameUI/npcIcon/liucunzhang.png");
  EXPECT_EQ(tasks().getNpcIcon(999), "");
}

TEST_F(Missions, RememberTheCopyBehindTheWalk) {
  receiveAccepted({{kBeatWolves}, {kBranch}});
  receiveDaily(0, {{kDaily}});
  // Called for its side effect: getTraceId also stores the copy a task leads to. The branch leaves
  // it at 0, the wolves set 11006002, and the daily task writes to dailyInstanceId without
  // touching the other.
  tasks().getTraceId(kBranch);
  EXPECT_EQ(tasks().getCurrentInstanceId(), 0u);
  tasks().getTraceId(kBeatWolves);
  tasks().getTraceId(kDaily);
  EXPECT_EQ(tasks().getCurrentInstanceId(), 11006002u);
  EXPECT_EQ(tasks().dailyInstanceId, 1006001u);
}

TEST_F(Missions, TellTheirStoriesBeforeAndAfter) {
  receiveAcceptable({kFirst});
  EXPECT_EQ(tasks().getTalkID(kFirst), 1u);
  receiveAccepted({{kFirst}});
  EXPECT_EQ(tasks().getTalkID(kFirst), 0u);
  receiveAccepted({{101100601, 2}});
  EXPECT_EQ(tasks().getTalkID(101100601), 2u);
}

// --- how the story opens the game

TEST_F(Missions, TheFirstMainTaskOfALoginOpensTheMenus) {
  EXPECT_TRUE(menus().getIsFirstLogin());
  receiveAccepted({{kBranch}});
  EXPECT_TRUE(menus().getIsFirstLogin()) << "the main task may still come with the other list";
  receiveAccepted({{kPassCopy}});
  EXPECT_FALSE(menus().getIsFirstLogin());
  // kPassCopy is the third main task, so having it means that two are finished. In the same way
  // kLast gives 29 of 30 further down.
  EXPECT_EQ(tasks().finishedMainOrder, 2u);
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM)[3], MENU_STRENGTHEN);
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM)[1], MENU_EMPTY);
  receiveAccepted({{kLast}});
  EXPECT_EQ(tasks().finishedMainOrder, 2u);
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM)[1], MENU_EMPTY);

  logIn(kRole + 1);
  EXPECT_EQ(tasks().finishedMainOrder, 0u);
  receiveAcceptable({kLast});
  EXPECT_EQ(tasks().finishedMainOrder, 29u);
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM)[1], MENU_PETS);
}

TEST_F(Missions, WithoutAMainTaskTheLevelTellsHowFarTheStoryMayBe) {
  // The first pair is written with its type so that the others can be deduced from it. Level 20 is
  // enough for all 30 tasks, while 19 allows 22.
  for (const auto& [level, order] : {std::pair(60u, 30u), {20u, 30u}, {19u, 22u}, {14u, 16u}}) {
    logIn(kRole);
    model->pbController->clearGlobalRecvList();
    RoleQryRsp role;
    role.set_level(level);
    model->roleModel->setRoleData(role);
    receiveAccepted({{999}});
    EXPECT_FALSE(QNSceneController::switchSceneById(13)) << "nothing is known yet";
    receiveAcceptable({});
    EXPECT_FALSE(menus().getIsFirstLogin());
    EXPECT_EQ(tasks().finishedMainOrder, order) << level;
  }
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM)[1], MENU_PETS);

  menus().setButtonStatus(buttonTags::kFriends, BUTTON_OPEN);  // as the HUD does
  receiveAcceptable({kPassCopy});
  // The guess from level 14 was 16; the first main task puts it back to 2 and locks again what was
  // opened too early, but not the friends button, which was set from outside.
  EXPECT_EQ(tasks().finishedMainOrder, 2u);
  EXPECT_EQ(menus().getButtonStatus(buttonTags::kGuild), BUTTON_LOCKED);
  EXPECT_EQ(menus().getButtonStatus(buttonTags::kFriends), BUTTON_OPEN);
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM), (QNMenuManager::Slots{MENU_BAG, MENU_EMPTY, MENU_EMPTY, MENU_STRENGTHEN,
                                                                MENU_EMPTY, MENU_EMPTY, MENU_EMPTY, MENU_MALL}));
  receiveAcceptable({kLast});
  EXPECT_EQ(tasks().finishedMainOrder, 2u) << "only the first one corrects it";
}

TEST_F(Missions, HandingInBeginsTheGuide) {
  receiveHandedIn(kSecond);
  EXPECT_EQ(tasks().finishedMainOrder, 2u);
  EXPECT_TRUE(guide().getIsBegin(301));

  receiveHandedIn(kBranch);
  receiveHandedIn(999);
  EXPECT_EQ(tasks().finishedMainOrder, 2u);

  receiveAccepting(kStrengthen);
  EXPECT_FALSE(guide().getIsBegin(901));
  receiveHandedIn(kSweep);
  EXPECT_EQ(tasks().finishedMainOrder, 2u) << "its guide began when it was accepted";
  EXPECT_FALSE(guide().getIsBegin(321));
  receiveAccepting(kSweep);
  EXPECT_EQ(tasks().finishedMainOrder, 11u);
  EXPECT_TRUE(guide().getIsBegin(321));
  // A hand-in of order 2 after 11 has been reached must not take the order back.
  receiveHandedIn(kSecond);
  EXPECT_EQ(tasks().finishedMainOrder, 11u) << "told twice";
}

}  // namespace
