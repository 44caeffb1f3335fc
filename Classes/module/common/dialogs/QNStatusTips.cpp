/*
 * Wraps a repeating animation in a node of the same size. create takes the node from
 * createWithoutScale, centres it, adds it to the main scene if there is one, and scales it; both
 * return null when the animation can't be made.
 */
#include "module/common/dialogs/QNStatusTips.h"

#include "QNMainScene.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;

QNStatusTips* QNStatusTips::create(const std::string& picId, Vec2 anchor, bool autoClose) {
  QNStatusTips* tip = createWithoutScale(picId, anchor, autoClose);
  if (!tip) return nullptr;
  const Size window = Director::get().getWindowSize();
  // The content size is still unscaled here. At a rate of 2, an animation 100 wide counts as 200,
  // and in a window of 960 the tip goes to x = 380.
  const Size size = tip->getContentSize() * QNLayout::getRate();
  tip->setPosition((window.width - size.width) * 0.5f, (window.height - size.height) * 0.5f);
  if (QNMainScene* scene = QNMainScene::get()) scene->addChild(tip, 10001);
  // The animation is the one child that initData adds. It is scaled, not the tip around it.
  QNLayout::setScaleByRate(tip->getChildren().front().get());
  return tip;
}

QNStatusTips* QNStatusTips::createWithoutScale(const std::string& picId, Vec2 anchor, bool autoClose) {
  auto* tip = make<QNStatusTips>();
  return tip->initData(picId, anchor, autoClose) ? tip : nullptr;
}

bool QNStatusTips::initData(const std::string& picId, Vec2 anchor, bool autoClose) {
  QNCommonObject* animation = QNCommonObject::create(picId, "gameUI/common");
  if (!animation) return false;
  const Size size = animation->getContentSize();
  animation->setFps(8);
  animation->setAnchor(anchor);
  animation->setRepeat(true);
  setContentSize(size);
  addChild(animation, 12);
  const float onePass = animation->playDefaultAni(false);
  // Without auto close the animation repeats until somebody calls close.
  if (autoClose) setCloseTime(onePass);
  return true;
}
