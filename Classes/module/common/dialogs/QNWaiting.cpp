/*
 * Draws a dark shade with a sign and a turning light, and fits them to the window anew each time
 * it is drawn. visit calls coverWindow before the drawing, so a change of place or scale shows at
 * once.
 */
#include "module/common/dialogs/QNWaiting.h"

#include "QNModel.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"

using namespace engine;

QNWaiting* QNWaiting::create() { return makeInit<QNWaiting>(); }

bool QNWaiting::init() {
  if (QNModel::breakIf(!Layer::init())) return false;
  shade_ = ColorLayer::create({0, 0, 0, 200});
  addChild(shade_.get());
  setZ(kZ);
  setTouchPriority(kPriority);
  setTouchEnabled(true);

  sign_ = Sprite::create("UI/common/waiting.png");
  light_ = Sprite::create("UI/common/waitingHighlight.png");
  if (QNModel::breakIf(!sign_ || !light_)) return false;
  shade_->addChild(sign_.get(), 0);
  shade_->addChild(light_.get(), 10);
  // Two turns of a second each make a full round, which ends where the next begins.
  light_->runAction(actions::repeatForever(actions::sequence({actions::rotateTo(1, 180), actions::rotateTo(1, 360)})));
  return true;
}

void QNWaiting::visit(Renderer& renderer) {
  coverWindow();
  Layer::visit(renderer);
}

// Wherever it was put, and however its parent is scaled.
void QNWaiting::coverWindow() {
  const Size window = Director::get().getWindowSize();
  // Brings the window into this layer's own coordinates: under a scale of 0.5, a window 960 wide
  // needs a shade of 1920.
  const Rect all = getWindowTransform().inverse().apply(Rect{{}, window});
  shade_->setPosition(all.origin);
  shade_->setContentSize(all.size);
  for (const Ptr<Node>& part : {sign_, light_}) part->setPosition(all.size.width / 2, all.size.height / 2);
}
