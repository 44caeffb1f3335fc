/*
 * Gives the login screens their shared parts: setup, background, close button, notices and a
 * timeout on server replies. A screen runs `initScreen` first, starts the timeout when it begins
 * to wait and cancels it when a reply arrives; otherwise a notice appears.
 */
#include "module/login/editions/QNEditionScreen.h"

#include "Hub.h"
#include "engine/base/PropertyList.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

std::string QNEditionScreen::getSetting(const std::string& name) {
  return readPropertyList("xml/staticXml/dataConfig.xml")[name].text();
}

bool QNEditionScreen::initScreen() {
  if (!Layer::init()) return false;
  // These screens come before the hub, so the model is made here, ahead of the notices and the
  // back key that call on it.
  QNGlobal::createModel();
  QNLayout::newSceneAutoScale(this);
  return true;
}

void QNEditionScreen::addBackground() {
  Sprite* picture = QNParts::picture(this, "gameUI/login/loginBg.jpg", {QNParts::middleOf(this), QNParts::kMiddle, -1});
  QNLayout::autoScaleWindowsAsMaxScale(picture, this, false);
}

void QNEditionScreen::addCloseButton(const std::string& folder) {
  constexpr float kMargin = 20;
  constexpr int kZ = 9999;
  const Size size = getContentSize();
  // The anchor {1, 1} is the button's top right corner, so it sits 20 units inside that corner of
  // the screen whatever the picture's size.
  QNParts::button(
      this, {.picture = folder + "buttonLeave1.png", .pressed = folder + "buttonLeave2.png", .priority = kPriority},
      {this, &QNEditionScreen::menuCloseCallback}, {{size.width - kMargin, size.height - kMargin}, {1, 1}, kZ});
}

void QNEditionScreen::menuCloseCallback() { Director::get().end(); }

void QNEditionScreen::onBackKey() { hub().exitGameMenu(); }

void QNEditionScreen::showText(const std::string& text) {
  removeChildByTag(QNModel::kTipBoxTag);
  hub().messageBox(text, this);
}

void QNEditionScreen::tip(const char* key) { showText(say(key)); }

void QNEditionScreen::serverNoRsp(float seconds) { scheduleOnce(&QNEditionScreen::serverNoRspTimer, seconds); }

void QNEditionScreen::serverAnswered() { unschedule(&QNEditionScreen::serverNoRspTimer); }

void QNEditionScreen::serverNoRspTimer() { tip("noRsp"); }
