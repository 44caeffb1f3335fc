/*
 * The screen that brings the game up to date before the login. manager_ does the work and reports
 * through the on... methods, which set the status, the bar or a message box; several of them call
 * manager_.update() again to go on to the next step. The status line isn't written directly: the
 * callbacks set status_, and update() copies it to the label ten times a second. The way out is
 * changeScene() to the login, or exitGame() after errors that don't let the player go on.
 */
#include "module/viewer/QNDownload.h"

#include <cstdlib>

#include "QNModel.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/jni/QNJni.h"
#include "module/login/QNLoginController.h"

using namespace engine;

namespace {

constexpr int kZ = 107;
constexpr int kNoNetworkZ = 30010;
constexpr Size kBoxSize{544, 300};
const Rect kBoxInsets{{0, 0}, {363, 247}};

constexpr const char* kChecking = "正在进行资源检测....";
constexpr const char* kCopying = "资源初始化中，请您稍等片刻..";
constexpr const char* kClientComes = "客户端正在更新...";
constexpr const char* kResourcesCome = "资源包正在更新...";
constexpr const char* kComparing = "正在进行MD5码校验,请稍候....";
constexpr const char* kNetworkFails = "网络异常。请检查网络连接！";

QNMenu* addButton(Node* box, float x, const std::string& text, Callback<Node*> onTap) {
  constexpr const char* kPicture = "panelkit/public/gonggonganniu.png";
  QNMenu* button = QNMenu::createWithMenuItem(kPicture, kPicture, "", std::move(onTap));
  if (!button) return nullptr;
  button->setPosition(x, button->getContentSize().height / 2 + 10);
  if (!text.empty()) button->addChild(Label::create(text, QNLabelTTF::kPlainFont, 32), kZ);
  box->addChild(button);
  return button;
}

}  // namespace

Scene* QNDownload::scene() {
  Scene* scene = Scene::create();
  if (QNDownload* layer = create()) scene->addChild(layer);
  return scene;
}

bool QNDownload::init() {
  if (!Layer::init()) return false;
  manager_.setDelegate(this);
  QNJni::KeepScreenON();
  addPictures();
  // Without a network nothing is scheduled, so the manager is never started, and the box's only
  // button ends the game.
  if (QNJni::getNetType() == -1) {
    showBox(kNetworkFails, kNoNetworkZ, &QNDownload::exitGame);
    return true;
  }
  status_ = kChecking;
  // A version that doesn't begin with a number other than zero isn't shown: "1.2" gives 1 and
  // appears, "0.9" or an empty text gives 0.
  if (std::atoi(manager_.getClientVersion().c_str()) != 0) {
    const Vec2 corner = toNode({0, Director::get().getWindowSize().height}) - Vec2{0, 10};
    QNParts::label(this, manager_.getClientVersion(), {}, {corner, QNParts::kTopLeft, kZ, kVersion});
  }
  setTouchEnabled(true);
  // The version is requested first, and beginUpdate() then looks every half second whether it has
  // come.
  scheduleOnce(&QNDownload::prepareUpdate, 0.2f);
  schedule(&QNDownload::beginUpdate, 0.5f);
  schedule(&QNDownload::update, 0.1f);
  return true;
}

void QNDownload::addPictures() {
  QNLayout::newSceneAutoScale(this);
  if (Sprite* background = Sprite::create("gameUI/loading/loadingBg.jpg")) {
    addChild(background, kZ, kBackground);
    QNLayout::setMidByAnchorPoint(background);
    QNLayout::autoScaleWindowsAsMaxScale(background, this, false);
  }
  QNProgressBar* bar = QNProgressBar::create();
  // Without its pictures the bar isn't added, and its two labels are missing with it. The update
  // still runs, which is why later code checks for the bar each time.
  if (!bar->initLayer("gameUI/loading/loadFinish.png", "gameUI/loading/loadStart.png")) return;
  addChild(bar, kZ, kBar);
  QNLayout::setMidByAnchorPoint(bar, {0.68f, 0.17f});
  bar->setCurrentProgress(0);

  const Size size = bar->getContentSize();
  QNLabelTTF::addShadow(QNParts::label(bar, "", {}, {{size.width / 2, 0}, {0.5f, 1}, kZ, kPercent}));
  QNLabelTTF::addShadow(QNParts::label(bar, "", {}, {{size.width / 2, size.height}, QNParts::kFoot, kZ, kStatus}));
}

QNProgressBar* QNDownload::getBar() const { return getChild<QNProgressBar>(kBar); }

// --- the box

NineSlice* QNDownload::getMessageBox(const std::string& text, int kind, Callback<Node*> onButton,
                                     Callback<Node*> onSecondButton) {
  NineSlice* box = NineSlice::create("panelkit/public/zhongdi4.png", kBoxInsets);
  if (QNModel::breakIf(!box)) return nullptr;
  box->setPreferredSize(kBoxSize);
  box->setTag(kMessageBox);
  const float middle = kBoxSize.width / 2;
  QNMenu* button = addButton(box, middle, "确认", std::move(onButton));
  // Kind 2 has two buttons, 130 to each side of the middle at 272: the confirming one at 402, the
  // second at 142.
  if (kind == 2) {
    if (button) button->setPositionX(middle + 130);
    QNMenu* second = addButton(box, middle - 130, "", std::move(onSecondButton));
    QNLayout::setScaleByRate(button);
    QNLayout::setScaleByRate(second);
  }
  QNParts::label(box, text, {.color = colors::kCream, .box = {kBoxSize.width * 0.9f, kBoxSize.height}},
                 {{middle, kBoxSize.height / 2 + 40}, QNParts::kMiddle});
  return box;
}

void QNDownload::showBox(const std::string& text, int z, void (QNDownload::*onButton)()) {
  // Boxes share one tag, so the old one goes first; that way at most one is open, and
  // removedMessageBox() finds it.
  removedMessageBox();
  NineSlice* box = getMessageBox(text, 1, {this, onButton});
  if (!box) return (this->*onButton)();  // without its picture, as if the player had agreed
  addChild(box, z);
  QNLayout::setMidByAnchorPoint(box);
}

void QNDownload::removedMessageBox() { removeChildByTag(kMessageBox); }

// --- on the way

void QNDownload::prepareUpdate() { manager_.startDownVersion(); }

void QNDownload::beginUpdate() {
  if (!manager_.getVersionStatus()) return;
  // Polling stops before the update begins, or each further half second would start it again.
  unschedule(&QNDownload::beginUpdate);
  manager_.update();
}

void QNDownload::update(float /*seconds*/) {
  const QNProgressBar* bar = getBar();
  if (Label* label = bar ? bar->getChild<Label>(kStatus) : nullptr) label->setText(status_);
}

void QNDownload::changePercnet(const std::string& text) {
  const QNProgressBar* bar = getBar();
  if (Label* label = bar ? bar->getChild<Label>(kPercent) : nullptr) label->setText(text);
}

void QNDownload::onDowning(QNAssetsManager::DownType type) {
  status_ = type == QNAssetsManager::DownType::Client ? kClientComes : kResourcesCome;
}

void QNDownload::onProgress(double downloaded, double total) {
  // While the total is unknown or zero the bar stays at 0 instead of dividing by it. Fractions are
  // cut off: 3 of 8 gives 37.
  const int percent = total > 0 ? static_cast<int>(downloaded / total * 100) : 0;
  if (QNProgressBar* bar = getBar()) bar->setCurrentProgress(percent);
  changePercnet(std::to_string(percent) + "%");
}

void QNDownload::onUncompress() {
  changePercnet("");
  // The archive reports no progress here, so the percentage is cleared and just the status tells
  // what goes on.
  status_ = kComparing;
}

void QNDownload::onBackUP() {
  status_ = kCopying;
  schedule(&QNDownload::autoProgress, 0.9f);
}

// Nobody knows how far the copy is, so the bar just creeps on.
void QNDownload::autoProgress() {
  QNProgressBar* bar = getBar();
  // At 100 the bar has nowhere to go, so the timer ends itself; until then each call, every 0.9
  // seconds, adds one percent.
  if (!bar || bar->getCurrentProgress() > 99) return unschedule(&QNDownload::autoProgress);
  bar->setCurrentProgress(bar->getCurrentProgress() + 1);
  changePercnet(std::to_string(bar->getCurrentProgress()) + "%");
}

void QNDownload::onBackUPOver() {
  // The timer must stop before the bar is set to 0, or it would creep on through the download that
  // may follow.
  unschedule(&QNDownload::autoProgress);
  status_.clear();
  if (QNProgressBar* bar = getBar()) bar->setCurrentProgress(0);
  manager_.update();
  changePercnet("");
}

void QNDownload::onSuccess() {
  status_.clear();
  manager_.update();
  changePercnet("");
}

// --- the end

// The box waits behind the installer.
void QNDownload::onInstall() {
  status_.clear();
  showBox("新版本已下载完成，请点击确认进行安装。", QNLayout::kTopZ, &QNDownload::installAgain);
}

// The box stays open, so a player who has cancelled the installer can tap again.
void QNDownload::installAgain() { manager_.install(); }

void QNDownload::onError(QNAssetsManager::ErrorCode error) {
  switch (error) {
    case QNAssetsManager::kCreateFile:
      return showBox("创建文件失败。请稍后再次尝试。", QNLayout::kTopZ, &QNDownload::exitGame);
    case QNAssetsManager::kNetwork:
      return showBox(kNetworkFails, QNLayout::kTopZ, &QNDownload::exitGame);
    // Neither case keeps the player from the game, so the login opens without a message.
    case QNAssetsManager::kNoNewVersion:
    case QNAssetsManager::kDownFileError:
      return changeScene();
    case QNAssetsManager::kUncompress: {
      // One more try; the player can't do anything about an archive that is broken on the host.
      const bool again = brokenVersion_ == manager_.getNetVersion();
      // Stored only after the comparison, or the first failure would already count as the second.
      // If version 12 fails, the button tries again; if 12 fails once more, the button leads to
      // the login. A different version gets a try of its own.
      brokenVersion_ = manager_.getNetVersion();
      return showBox("解压出错，请确保网络通畅重新尝试下载。", QNLayout::kTopZ,
                     again ? &QNDownload::changeScene : &QNDownload::continueUpdate);
    }
    case QNAssetsManager::kNoEnoughStorage:
      return showBox("很抱歉，SD空间不足，请清理部分空间后再次尝试，渡石谣谢谢您的支持", QNLayout::kTopZ,
                     &QNDownload::exitGame);
    case QNAssetsManager::kServerMaintenance:
      return showBox("很抱歉，服务器正在维护，请稍后，渡石谣谢谢您的支持", QNLayout::kTopZ, &QNDownload::exitGame);
  }
}

void QNDownload::continueUpdate() {
  // The box would otherwise stay in front of the progress of the new attempt.
  removedMessageBox();
  manager_.update();
}

void QNDownload::changeScene() {
  // Takes back what init() switched on, since the screen needs to stay lit just for the download.
  QNJni::KeepScreenOFF();
  Director::get().replaceScene(QNLoginController::scene());
}

void QNDownload::exitGame() {
  removeAllChildren();
  Director::get().end();
}
