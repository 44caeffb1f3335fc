/*
 * Stands between two scenes while a job runs in the thread pool, then opens the scene that kind_
 * calls for. onEnter starts a short timer, onEnterTimer does the main thread's share and queues
 * the job, and update looks at its state until it is Done. The bar counts steps_ up to total_,
 * driven by a timer after autoRunProcess or by the number of loaded tables in followTables. When
 * job and bar are both through, finished_ is set and processFinish hands over to the next scene.
 */
#include "module/common/dialogs/QNLoading.h"

#include "Hub.h"
#include "News.h"
#include "QNSceneController.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/login/QNLoginController.h"
#include "module/model/QNPbDictListController.h"

using namespace engine;

namespace {

constexpr float kPatience = 30;  // for the line-up of a battle
constexpr int kAutoSteps = 10;

}  // namespace

// The kind is stored only after init has run, so nothing in init may depend on it.
QNLoading* QNLoading::create(int kind) {
  QNLoading* loading = makeInit<QNLoading>();
  if (loading) loading->kind_ = kind;
  return loading;
}

bool QNLoading::init() {
  QNModel::writeToLogFile("bool QNLoading::init()");
  if (!Layer::init()) return false;
  QNLayout::newSceneAutoScale(this);
  hub().getAudioMgr()->stopMusic(true);
  // Must come before setBg and getLoadingTip, which both draw from it. Without a seed the
  // generator would give the same sequence at each start.
  chance_.seed(static_cast<unsigned>(clock::seconds()));
  setBg("gameUI/loading/loadingBg.jpg", "gameUI/loading/loadingBg2.jpg", "gameUI/loading/loadingBg3.jpg",
        "gameUI/loading/loadingBg4.jpg");

  if (Label* tip = QNParts::label(this, getLoadingTip(), {.room = 1128}, {{140, 125}})) QNLabelTTF::addShadow(tip);
  QNProgressBar* bar = QNProgressBar::create();
  if (bar->initLayer("gameUI/loading/loadFinish.png", "gameUI/loading/loadStart.png")) {
    addChild(bar, 0, kBarTag);
    QNLayout::setMidByAnchorPoint(bar, {0.37f, 0.15f});
  }
  scheduleUpdate();
  return true;
}

void QNLoading::setBg(const std::string& a, const std::string& b, const std::string& c, const std::string& d) {
  const std::string* const pictures[] = {&a, &b, &c, &d};
  // The remainder is 0 to 3, one index for each picture. If the chosen picture can't be made, the
  // screen goes on without a background.
  const unsigned index = chance_() % std::size(pictures);
  QNModel::writeToLogFile("randomindex = %u --------------------------", index);
  Sprite* background = Sprite::create(*pictures[index]);
  if (QNModel::breakIf(!background)) return;
  addChild(background, -1);
  QNLayout::setMidByAnchorPoint(background);
  QNLayout::autoScaleWindowsAsMaxScale(background, this, false);
}

std::string QNLoading::getLoadingTip() {
  const Ptr<QNPbDictListController> tips = QNPbDictListController::createWithPdbAndHash("xml/loadingtips.pbd");
  if (QNModel::breakIf(!tips) || tips->count() < 2) return "";  // the first element is the table's version
  // With 5 elements the remainder is 0 to 3 and the index 1 to 4, so element 0 is never picked.
  // The check for fewer than 2 also keeps the divisor from being 0.
  const QNPbdRow* tip = tips->getDict(chance_() % (tips->count() - 1) + 1);
  return tip ? tip->getString("tips") : "";
}

void QNLoading::switchSceneWithLoading() {
  Scene* scene = Scene::create();
  scene->addChild(this);
  const Node* town = hub().getMainScene();
  // Only a battle begun while the town is on stage is pushed. In the other cases the running scene
  // is replaced.
  if (kind_ == kToBattle && town && town->isOnStage()) return Director::get().pushScene(scene);  // it waits below
  Director::get().replaceScene(scene);
}

// --- the job

void QNLoading::onEnter() {
  Layer::onEnter();
  frames::removeUnused();
  textures::removeUnused();
  // A scene can be entered again, for example when one pushed over it is popped. The job must be
  // queued only once, whereas the unused pictures may be dropped each time.
  if (entered_) return;
  entered_ = true;
  scheduleOnce(&QNLoading::onEnterTimer, kBeforeJob);
}

// The managers belong to the main thread, so they are freed here; the worker only reads tables.
void QNLoading::onEnterTimer() {
  // Stays empty for all kinds but kIntoGame. The job is queued all the same, because update does
  // nothing as long as job_ is null.
  Callback<> work;
  switch (kind_) {
    case kIntoGame:
      hub().setMainScene(nullptr);
      work = {&hub(), &QNModel::initResThreadLoading};
      break;
    case kToLogin:
    case kToRoleSelect:
      hub().setMainScene(nullptr);
      hub().deInitSelectedRole();
      break;
    case kToMap:
      hub().setMainScene(nullptr);
      break;
    case kToBattle:
      // The clock starts before the request goes out, and manageSwitchBattleSceneResource stops it
      // when an answer has come.
      scheduleOnce(&QNLoading::onTimer, kPatience);
      instances().reqStartBattle();
      break;
    default:
      QNModel::writeToLogFile("no this scene...");
  }
  job_ = std::make_shared<QNThreadRunning>(std::move(work));
  g_threadPool.MyAddJob(job_);
}

void QNLoading::update(float /*seconds*/) {
  if (!job_) return;
  const EJobState state = job_->State();  // asked first: at Done, all its steps are there to be shown
  if (kind_ == kIntoGame && state != EJobState::Queued) followTables();
  // Until the line-up is there, a battle goes no further, even with the job done and the bar full.
  if (kind_ == kToBattle && manageSwitchBattleSceneResource()) return;
  // progressDone_ starts as true and only autoRunProcess clears it, so for a bar that follows the
  // tables the job alone decides. Setting finished_ before the hand-over keeps a later update from
  // opening the scene twice.
  if (state != EJobState::Done || finished_ || !progressDone_) return;
  finished_ = true;
  processFinish();
}

// A refusal is an answer too: when the player has read it, the town is back.
bool QNLoading::manageSwitchBattleSceneResource() {
  if (instances().isWaitingForSync()) instances().receiveLineUp();
  // A repeated request gets its own full wait.
  if (instances().willAskAgain()) scheduleOnce(&QNLoading::onTimer, kPatience);
  const bool isRefused = instances().isRefused();
  if (isRefused || !instances().isWaitingForSync()) unschedule(&QNLoading::onTimer);
  // exchange sets finished_ and gives back its old value, so backToTown is called once, and not
  // before the tip box is gone. A refusal keeps the result true, which stops update from ever
  // reaching the battle scene.
  if (isRefused && !getChildByTag(QNModel::kTipBoxTag) && !std::exchange(finished_, true)) instances().backToTown();
  return isRefused || instances().isWaitingForSync();
}

void QNLoading::onTimer() { notifications::post(news::kConnectionLost); }

// --- the bar

void QNLoading::autoRunProcess(float seconds) {
  // For 1 second the step is 0.1, and the tenth call of processNext completes the bar.
  const float step = seconds / kAutoSteps;
  QNModel::writeToLogFile("autoRunProcess time = %f", step);
  progressDone_ = false;
  setCount(kAutoSteps);
  schedule(&QNLoading::processNext, step);
}

// Catches up within one frame: with steps_ at 3 and 7 tables done, processNext runs four times.
// The total is set first because processNext measures against it.
void QNLoading::followTables() {
  setCount(hub().getLoadingCount());
  for (const int done = hub().getLoadingDone(); steps_ < done;) processNext();
}

void QNLoading::processNext() {
  ++steps_;
  if (steps_ < total_) {
    // Whole numbers, rounded down: step 2 of 7 gives 200 / 7 = 28. The last step doesn't move the
    // bar; processFinish sets it to 100.
    if (auto* bar = getChild<QNProgressBar>(kBarTag)) bar->setCurrentProgress(steps_ * 100 / total_);
  } else if (!progressDone_) {
    progressDone_ = true;
    QNModel::writeToLogFile("processNext 100%%");
    unschedule(&QNLoading::processNext);
  }
}

// --- the next scene

void QNLoading::processFinish() {
  if (auto* bar = getChild<QNProgressBar>(kBarTag)) {
    bar->setCurrentProgress(100);
    bar->settle();  // this screen stands still while it fades
  }
  runToScenesBySceneType();
}

void QNLoading::runToScenesBySceneType() {
  switch (kind_) {
    case kIntoGame:
      QNModel::writeToLogFile("run to mainScene");
      // The job has finished by now, and the role is set up before its first scene is made.
      hub().initSelectedRole();
      QNSceneController::CreateSceneById(hub().getNextSceneId());
      break;
    case kToLogin:
      QNModel::writeToLogFile("run to login");
      Director::get().replaceScene(QNLoginController::scene());
      break;
    case kToRoleSelect:
      QNModel::writeToLogFile("run to roleSelect");
      break;
    case kToMap:
      QNModel::writeToLogFile("run to mainScene");
      QNSceneController::replaceNextScene();
      break;
    case kToBattle:
      QNModel::writeToLogFile("run to battle scene");
      QNInstanceMgr::createBattleScene();
      break;
    default:
      QNModel::writeToLogFile("no this scene...");
  }
}
