/*
 * Puts a role into the town against a practice server and plays on frame by frame. The constructor
 * prepares a folder, the search paths, the server's clock and the model; enter then logs out
 * whatever was there, arranges the server's world, logs in and starts the town scene. In
 * beforeFrame the server, the socket and the worker catch up with the test, and taps, waits and
 * received messages rely on that. Requests are read from the server's full list, from the mark
 * forgotten_ on.
 */
#include "support/game/PlayTest.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNSocketController.h"
#include "module/model/QNThreadPool.h"
#include "practice/server/Feature.h"
#include "practice/server/handlers/Gifts.h"
#include "support/ServerList.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr double kLongFrame = 0.05;
constexpr double kBetweenTaps = 0.12;
constexpr double kSettlingIn = 2;  // the town's timers after entering have run

template <class Condition>
void awaitThread(Condition isDone, const char* otherwise) {
  // Real time, since the threads waited for do not follow the game's clock. A failed ASSERT leaves
  // only this function, so the caller goes on, with the test marked as failed.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  while (!isDone()) {
    ASSERT_LT(std::chrono::steady_clock::now(), end) << otherwise;
    std::this_thread::sleep_for(std::chrono::microseconds(50));
  }
}

}  // namespace

PlayTest::PlayTest(Size window) : EngineTest(window) {
  Director::get().setFramesDrawn(false);
  // mkdtemp replaces the six X in place and creates the folder, so tests running side by side do
  // not share files.
  std::string name = testing::TempDir() + "quen-play-XXXXXX";
  folder_ = std::string(mkdtemp(name.data())) + "/";
  files::setWritablePath(folder_);
  settings::reload();
  write("xml/staticXml/serverList.xml", serverList(server.getGamePort()));
  // The folder comes before the pack, so that a file from write hides the one of the same name.
  files::setSearchPaths({folder_, QUEN_PACK});
  server.holdClock(clock::milliseconds());
  model = QNGlobal::createModel();
}

PlayTest::~PlayTest() {
  // The model goes first, while the paths and files it was created with are still there.
  QNGlobal::deleteModel();
  audio::shutdown();
  files::setSearchPaths({});
  std::filesystem::remove_all(folder_);
}

void PlayTest::write(const std::string& name, const std::string& content) const {
  const std::filesystem::path path = folder_ + name;
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path, std::ios::binary) << content;
}

// --- coming

void PlayTest::enterAdvanced(const Preparation& prepare) { enter(practice::addAdvancedRole, prepare); }

void PlayTest::enterNew(const Preparation& prepare) {
  enter([](practice::World& world) { return practice::addRole(world, "阿明", 1, 1); }, prepare);
}

void PlayTest::enterAgain() {
  enter([](practice::World& world) { return world.roles.playing; }, {});
}

// What the login screen and the loading screen do.
void PlayTest::enter(const std::function<uint64_t(practice::World&)>& choose, const Preparation& prepare) {
  model->socketController->disconnect();
  model->setMainScene(nullptr);
  const Ptr<Scene> empty(Scene::create());
  while (Director::get().getRunningScene() != empty.get()) {  // what has come before may lead into a battle meanwhile
    if (Director::get().getRunningScene()) {
      Director::get().popToRootScene();
      step();
    }
    Director::get().replaceScene(empty.get());
    step();
  }
  model->deInitSelectedRole();

  RoleQryRsp role;
  InitPosition start;
  server.change([&](practice::World& world) {
    world.roles.playing = choose(world);
    practice::GiftBook& gifts = world.ofRole<practice::GiftBook>();
    gifts.loginAwardsTaken = gifts.loginDays;  // or its window would open over everything
    // Runs after the role is chosen, so that world.role() is the right one, and before role and
    // start are copied, so that its changes reach the game as well.
    if (prepare) prepare(world);
    role = world.role();
    start = world.start();
    model->setPlayerId(world.account.playerId);
  });
  // The mark is set before connecting, so the login and what the town asks for on entering still
  // count as sent.
  forgetSent();
  ASSERT_TRUE(model->socketController->connect(true));
  model->setRoleId(role.roleid());
  model->roleModel->setRoleData(role);
  CltMsg request;
  request.mutable_msgbody()->mutable_rolelogin()->set_roleid(role.roleid());
  Quen::sendMsg(request, CS_MSG_ROLE_LOGIN);
  // No frame has run since the request, so this lets the server answer and the game read it before
  // the reply is handled.
  beforeFrame(0);
  model->pbController->recevieList({CS_MSG_ROLE_LOGIN});

  model->initResThreadLoading();
  model->initSelectedRole();
  model->setNextSceneId(static_cast<int>(start.sceneid()));
  model->setStartPosition({static_cast<float>(start.posx()), static_cast<float>(start.posy())});
  Director::get().replaceScene(QNMainScene::scene());
  skip(kSettlingIn);
}

// --- time

// The game's threads know nothing of the test's clock, so it waits for them.
void PlayTest::beforeFrame(int64_t milliseconds) {
  // A total to compare with what the socket has read. A lost connection or a full socket ends the
  // wait too, as the total might then never be reached.
  const uint64_t bytes = server.pass(milliseconds);
  const QNSocketController& socket = *model->socketController;
  awaitThread([&] { return !socket.isConnected() || socket.getBytesRead() >= bytes || socket.isFull(); },
              "the game doesn't read what the server sent");
  if (town() && town()->isOnStage()) return;  // only a loading screen has work for the other one
  // An empty job serves as a marker behind those already queued: when it is done, they are taken
  // to be done too.
  const auto last = std::make_shared<QNThreadRunning>(Callback<>([] {}));
  g_threadPool.MyAddJob(last);
  awaitThread([&] { return last->State() == EJobState::Done; }, "the worker doesn't get done");
}

bool PlayTest::await(const std::function<bool()>& condition, double seconds) {
  // The condition is tested before each step and once more at the end, so one that holds already
  // costs no time and one met by the last step still counts. It must bear being called repeatedly.
  for (double time = 0; time < seconds && !condition(); time += 2 * kFrame) step(2 * kFrame);
  return condition();
}

void PlayTest::skip(double seconds) {
  // Long waits get longer frames, to need only about 200: skip(2) takes 40 of 0.05 s, skip(60)
  // takes 200 of 0.3 s. The last frame is cut to fit, so skip(0.12) runs 0.05, 0.05 and 0.02. The
  // bound 1e-6 drops what rounding leaves over.
  const double frame = std::max(kLongFrame, seconds / 200);
  for (; seconds > 1e-6; seconds -= frame) step(std::min(frame, seconds));
}

// --- looking

Node* PlayTest::stage() { return Director::get().getRunningScene(); }

QNMessageBox* PlayTest::box() {
  const std::vector<QNMessageBox*> all = findAll<QNMessageBox>(stage());
  return all.empty() ? nullptr : all.back();
}

std::string PlayTest::notice() {
  const std::vector<std::string> texts = textsOf(box() ? box()->getChildByTag(QNMessageBox::kText) : nullptr);
  return texts.empty() ? "" : texts.front();
}

// --- tapping

void PlayTest::tapButton(const Node* node) {
  ASSERT_TRUE(node) << "nothing to tap";
  // Keeps the node alive through the frames of the pause, in which the game may drop it.
  const Ptr<const Node> held(node);
  skip(kBetweenTaps);
  tap(node);
  step();  // the server's answer
}

void PlayTest::tapButton(Vec2 point) {
  skip(kBetweenTaps);
  tap(point);
  step();
}

void PlayTest::tapButton(const Node* panel, int tag) {
  const Node* button = buttonOf(panel, tag);
  ASSERT_TRUE(button) << "no button " << tag;
  tapButton(button);
}

void PlayTest::tapCaption(const std::string& caption) {
  const Node* button = buttonSaying(stage(), caption);
  ASSERT_TRUE(button) << "no button says " << caption;
  tapButton(button);
}

void PlayTest::answer(int boxButton) {
  // Held, so that its parent can still be asked for after the game has removed the box.
  const Ptr<QNMessageBox> asking = box();
  ASSERT_TRUE(asking) << "there is no box";
  skip(0.35);  // it pops in
  const auto* menu = asking->getChild<QNMenu>(boxButton);
  ASSERT_TRUE(menu) << "the box has no button " << boxButton;
  tapButton(menu->getQNMenuItem());
  EXPECT_TRUE(await([&] { return !asking->getParent(); }, 2)) << "the box stays";
}

// --- the server

std::vector<CltMsgBody> PlayTest::sent(int msgId) {
  // Passes no time, but lets the server take in what the game has sent so far.
  server.pass(0);
  const std::vector<CltMsg> all = server.getRequests();
  std::vector<CltMsgBody> bodies;
  for (size_t i = forgotten_; i < all.size(); ++i) {
    if (all[i].msghead().msgid() == msgId) bodies.push_back(all[i].msgbody());
  }
  return bodies;
}

std::vector<int> PlayTest::sentIds() {
  server.pass(0);
  const std::vector<CltMsg> all = server.getRequests();
  std::vector<int> ids;
  for (size_t i = forgotten_; i < all.size(); ++i) ids.push_back(all[i].msghead().msgid());
  return ids;
}

void PlayTest::forgetSent() {
  server.pass(0);
  // Only moves the mark; the server's own list stays whole.
  forgotten_ = server.getRequests().size();
}

void PlayTest::receive(int msgId, const std::function<void(SvrMsgBody&)>& fill) {
  server.push(msgId, fill);
  step();
}
