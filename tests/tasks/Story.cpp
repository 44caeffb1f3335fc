/*
 * Plays whole stretches of the game against the practice server: the main story from the first
 * task to the thirtieth, the daily tasks, and the first moments of the main scene. The helpers
 * take a task, let the server reach its goal and hand it in, with settle between the steps so that
 * a request is answered before the next. The scene tests tell the tasks themselves instead and
 * watch what the scene shows and sends.
 */
#include "QNMainScene.h"
#include "TasksTest.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/model/QNRoleModel.h"
#include "practice/server/handlers/Tasks.h"
#include "support/Pictures.h"
#include "support/game/Looking.h"

using namespace Quen::Msg;

namespace {

// A role among the practice server's tasks.
class Story : public TasksTest {
 protected:
  void enterGame() {
    logIn(kRole);
    settle();
  }
  // Gives up after 60 seconds; the check after the loop then turns the timeout into a failure
  // instead of a hang.
  void awaitStatus(uint32_t taskId, QN_MIS_STATUS status) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (tasks().getMissionStatusById(taskId) != status && std::chrono::steady_clock::now() < end) settle();
    EXPECT_EQ(tasks().getMissionStatusById(taskId), status);
  }
  // Takes it, does it and hands it in; answers what the table promises for it in copper.
  uint32_t finish(uint32_t taskId) {
    SCOPED_TRACE(taskId);
    tasks().acceptMission(taskId);
    settle();
    // reachGoal acts in the server's world, and the client learns of it through the reply, hence
    // the wait for MISSION_DONE before handing in.
    server.act([taskId](practice::World& world, practice::Reply& reply) { practice::reachGoal(world, reply, taskId); });
    awaitStatus(taskId, MISSION_DONE);
    tasks().commitMission(taskId);
    settle();
    return tasks().getMissionDictById(taskId)->getUInt("award_copper_coin");
  }
  uint32_t getCopper() {
    uint32_t copper = 0;
    server.change([&](practice::World& world) { copper = world.roles.find(kRole)->copper(); });
    return copper;
  }
};

TEST_F(Story, LeadsFromTheFirstTaskToTheLast) {
  enterGame();
  EXPECT_EQ(tasks().getCurrentMainMissionID(), kFirst);
  EXPECT_TRUE(guide().getIsBegin(101));

  tasks().reqMissionList();
  settle();
  // Starts from the copper the role has and adds each award from the table, so the comparison at
  // the end fails if the server pays anything more or less.
  uint32_t promised = getCopper();
  for (uint32_t order = 1; order <= 30; ++order) {
    // Daily tasks fill the gap until the next main task comes. The limit of ten ends the loop if
    // none does, and the assertion below then stops the test.
    while (tasks().getCurrentMainMissionID() == 0 && tasks().dailyCount < 10) {  // it waits for a level
      promised += finish(tasks().getCurrentDailyMission());
    }
    const uint32_t task = tasks().getCurrentMainMissionID();
    ASSERT_NE(task, 0u);
    promised += finish(task);
    EXPECT_EQ(tasks().finishedMainOrder, order);
  }
  EXPECT_EQ(tasks().getCurrentMainMissionID(), 0u);
  EXPECT_GT(tasks().dailyCount, 0u);
  promised += finish(kBranch);
  EXPECT_EQ(tasks().getMissionStatusById(kBranch), MISSION_UNKNOWN);
  EXPECT_EQ(getCopper(), promised);

  // At the next login there is no main task to tell how far the role is. Its level allows them all.
  server.change([this](practice::World& world) { model->roleModel->setRoleData(world.role()); });  // as a login does
  enterGame();
  EXPECT_EQ(tasks().getCurrentMainMissionID(), 0u);
  EXPECT_FALSE(menus().getIsFirstLogin()) << "the main scene would wait for ever";
  EXPECT_EQ(tasks().finishedMainOrder, 30u);
  EXPECT_EQ(menus().getComposeMenu(147), (std::vector<uint32_t>{127, 126}));
  EXPECT_TRUE(guide().isTaskOpen(980, 0));
}

TEST_F(Story, HasATaskForEachPartOfTheDay) {
  enterGame();
  tasks().reqMissionList();
  settle();
  EXPECT_EQ(tasks().getCurrentDailyMission(), kDaily);
  EXPECT_EQ(tasks().getMissionStatusById(kDaily), MISSION_ACCEPTABLE);
  finish(kDaily);
  EXPECT_EQ(tasks().dailyCount, 1u);
  EXPECT_EQ(tasks().getCurrentDailyMission(), kOtherDaily);
}

// A server may leave out a list that is empty.
TEST_F(Story, WaitsThreeSecondsForItsTasks) {
  // The three cases are no list at all, accepted tasks without a main one, and acceptable tasks
  // without a main one. In none of them is the first main task known, so the scene has to go on by
  // time: nothing is asked at 2.8 seconds, and one query has gone out by 3.3.
  const std::function<void()> tellings[] = {
      [] {},
      [this] { receiveAccepted({{kBranch}}); },
      [this] { receiveAcceptable({kBranch}); },
  };
  for (const auto& tell : tellings) {
    logIn(kRole);
    model->pbController->clearGlobalRecvList();
    model->setNextSceneId(10);
    runEmptyScene()->addChild(QNMainScene::create());
    tell();
    run(2.8);
    EXPECT_EQ(std::ranges::count(getSent(), CS_MSG_DAILY_TASK_QRY), 0);
    run(0.5);
    EXPECT_EQ(std::ranges::count(getSent(), CS_MSG_DAILY_TASK_QRY), 1);

    receiveAcceptable({kPassCopy});
    EXPECT_EQ(tasks().finishedMainOrder, 2u) << "it was only late";
  }
}

TEST_F(Story, BeginsWithAWelcome) {
  const Surface surface;
  model->setNextSceneId(10);
  engine::Scene* stage = runEmptyScene();
  QNMainScene* scene = QNMainScene::create();
  stage->addChild(scene);
  step();
  receiveAcceptable({kFirst});
  receiveAcceptable({kFirst});
  for (int frame = 0; frame < 30; ++frame) {
    EXPECT_FALSE(scene->getChildByTag(QNLayout::kGreyLayerTag)) << "the town is dimmed once";
    step();
  }
  if (surface.isOpen()) savePicture("tasks-welcome");
  engine::Node* welcome = scene->getChildByTag(panelTags::kWelcome);
  ASSERT_NE(welcome, nullptr);
  // The result is dropped: what was sent before the tap is not to be counted below.
  getSent();

  const engine::Node* button = findFirst<QNMenuItem>(welcome);
  ASSERT_NE(button, nullptr);
  tap(button);
  run(1);
  const std::vector<int> sent = getSent();
  EXPECT_EQ(std::ranges::count(sent, CS_MSG_FIND_FIRST_NPC), 1);
  receiveAcceptable({kFirst});  // another task was taken
  EXPECT_EQ(scene->getChildByTag(panelTags::kWelcome), nullptr);
  EXPECT_EQ(scene->getChildByTag(panelTags::kBlackLayer), nullptr);
}

}  // namespace
