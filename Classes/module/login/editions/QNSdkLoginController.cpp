/*
 * Builds a login screen over an endlessly drifting background and connects to the game server when
 * the player logs in. The login button starts hidden. The tap invitation is a separate step, and
 * its label doubles as the switch that makes a tap anywhere count. Button and tap end in the same
 * connect call, which shows a notice on failure.
 */
#include "module/login/editions/QNSdkLoginController.h"

#include "Hub.h"
#include "engine/scene/Actions.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/model/QNSocketController.h"

using namespace engine;

namespace {

constexpr int kTouchPriority = 1;
constexpr float kBackgroundWidth = 1278;
constexpr float kDriftTime = 20;

}  // namespace

bool QNSdkLoginController::init() {
  if (!initScreen() || !initItems()) return false;
  QNAudioManager& audio = *hub().getAudioMgr();
  audio.playMusic("soundAndriod/music/qnMusic.mp3", true);
  audio.setMusicVolume(0.3f);
  audio.setSfxVolume(1);
  setKeysEnabled(true);
  return setModal(kTouchPriority, kCloseButton);
}

bool QNSdkLoginController::initItems() {
  if (!load("json/sdkLogin.json", Fit::Scene, kLayoutTag, QNLayout::kTopZ)) return false;
  setButtons({{kCloseButton, &QNSdkLoginController::menuCloseCallback}}, kPriority);
  const Size size = getContentSize();
  QNMenu* login =
      QNParts::button(this, {.picture = "UI/common/button5.png", .caption = say("login_login"), .priority = kPriority},
                      {this, &QNSdkLoginController::menuLoginCallback},
                      {{size.width / 2, size.height * 0.12f}, QNParts::kMiddle, 9999, kLoginButton});
  if (login) login->setVisible(false);
  addDriftingBackground();
  QNParts::picture(this, "gameUI/loading/logo.png", {{size.width / 2, size.height * 0.8f}, QNParts::kMiddle});
  addFooter();
  return true;
}

// The picture and its mirror image, so that no seam shows. The one that has left the window goes behind the other.
void QNSdkLoginController::addDriftingBackground() {
  // One parent for both pictures lets them be scaled together, while their moves stay in unscaled
  // picture units.
  Node* both = Node::create();
  both->setContentSize(getContentSize());
  QNParts::put(this, both, {QNParts::middleOf(this), QNParts::kMiddle, -1});
  QNLayout::autoScaleWindowsAsMaxScale(both, this, false);
  constexpr const char* kPicture = "gameUI/login/loginBg.jpg";
  Sprite* first = QNParts::picture(both, kPicture, {.tag = kFirstBackground});
  Sprite* second = QNParts::picture(both, kPicture, {.at = {kBackgroundWidth, 0}, .tag = kSecondBackground});
  if (!first || !second) return;
  second->setFlipX(true);
  // Each call makes a fresh action, so the two sprites share none.
  const auto leave = [] { return actions::moveTo(kDriftTime, {-kBackgroundWidth, 0}); };
  const auto goBehind = [] { return actions::moveTo(0, {kBackgroundWidth, 0}); };
  const auto come = [] { return actions::moveTo(kDriftTime, {0, 0}); };
  // In the first 20 seconds this picture moves from 0 to -1278 while the second comes from 1278 to
  // 0. It then jumps to 1278 and follows in as the second leaves. After 40 seconds both are back
  // where they began, so the repeat shows no jump.
  first->runAction(actions::repeatForever(actions::sequence({leave(), goBehind(), come()})));
  second->runAction(actions::repeatForever(actions::sequence({come(), leave(), goBehind()})));
}

// Along the window's lower edge, whatever its shape.
void QNSdkLoginController::addFooter() {
  // Turns the window's corner into this layer's own units. A layer placed at x 100 with scale 2
  // has the window's left edge at -50, and a content width of 960 then gives a footer 960 + 2 * 50
  // = 1060 wide.
  const Vec2 corner = QNLayout::getNewScenePosition() * (-1 / getScale());
  const float width = getContentSize().width - 2 * corner.x;
  if (Sprite* lace = QNParts::picture(this, "UI/login/bottomLace.png", {corner})) {
    lace->setScaleX(width / lace->getContentSize().width);
  }
  const std::string version = hub().socketController->getVersion();
  if (version.empty()) return;
  QNLabelTTF::addShadow(QNParts::label(this, version, {.size = 20}, {corner + Vec2{width - 10, 8}, {1, 0}, 10000}));
}

void QNSdkLoginController::initEnterGameLabel() {
  // Calling this again changes nothing while the label is there.
  if (getChildByTag(kEnterLabel)) return;
  const Size size = getContentSize();
  Label* label = QNParts::add(this, Label::create("点击屏幕登录游戏...", QNLabelTTF::kArtFont, 42),
                              {{size.width / 2, size.height * 0.3f}, QNParts::kMiddle, 5000, kEnterLabel});
  QNLabelTTF::addShadow(label);
  label->runAction(actions::repeatForever(actions::sequence({actions::fadeIn(1), actions::fadeOut(1)})));
}

void QNSdkLoginController::onTouchEnded(const Touch& /*touch*/) {
  if (getChildByTag(kEnterLabel)) menuLoginCallback();
}

void QNSdkLoginController::menuLoginCallback() {
  if (!hub().socketController->connect(false)) tip("connectFailed");
}
