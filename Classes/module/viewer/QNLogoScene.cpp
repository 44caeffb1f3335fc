/*
 * Shows the logo and times the way out in two steps: a scheduled call starts the fade after
 * `kStay`, and a sequence on the layer changes the scene after `kFade`, 2 + 0.5 = 2.5 seconds in
 * all.
 */
#include "module/viewer/QNLogoScene.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/common/panel/QNLayout.h"
#include "module/viewer/QNDownload.h"

using namespace engine;

namespace {

constexpr float kStay = 2;
constexpr float kFade = 0.5f;

}  // namespace

Scene* QNLogoScene::scene() {
  Scene* scene = Scene::create();
  if (QNLogoScene* layer = makeInit<QNLogoScene>()) scene->addChild(layer);
  return scene;
}

bool QNLogoScene::init() {
  if (!Layer::init()) return false;
  addChild(ColorLayer::create({255, 255, 255, 255}), 1);
  if (Sprite* logo = Sprite::create("gameUI/login/enterLogo.png")) {
    const Size window = Director::get().getWindowSize();
    logo->setPosition(window.width / 2, window.height / 2);
    logo->setScale(QNLayout::getRate());
    addChild(logo, 2, kLogoTag);
  }
  scheduleOnce(&QNLogoScene::startHideScene, kStay);
  return true;
}

// The layer keeps the time, so that the game goes on without a logo too.
void QNLogoScene::startHideScene() {
  if (Node* logo = getChildByTag(kLogoTag)) logo->runAction(actions::fadeOut(kFade));
  // The delay uses the same constant as the fade, so the scene changes just when the logo is gone.
  // A shorter delay would cut the fade off.
  runAction(actions::sequence({actions::delay(kFade), actions::call(this, &QNLogoScene::changeNextScene)}));
}

// The next scene is built only here, so none of its work starts while the logo is showing.
void QNLogoScene::changeNextScene() { Director::get().replaceScene(QNDownload::scene()); }
