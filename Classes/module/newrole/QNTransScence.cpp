/*
 * Shows the opening pictures one after another, each laid over those before it, and then replaces
 * the scene with the role creation. showNext() is the whole sequence: the end of each fade calls
 * it again, and shown_ remembers how far it is.
 */
#include "module/newrole/QNTransScence.h"

#include "QNModel.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNLayout.h"
#include "module/newrole/QNRoleCreate.h"

using namespace engine;

namespace {

constexpr int kPictures = 4;
constexpr float kFade = 4;

}  // namespace

bool QNTransScence::init() {
  setTouchPriority(80);
  setTouchEnabled(true);
  showNext();
  return true;
}

void QNTransScence::showNext() {
  if (shown_ == kPictures) return Director::get().replaceScene(QNRoleCreate::scene());
  ++shown_;
  Sprite* picture = Sprite::create("gameUI/login/guochang" + QNModel::convertToString(shown_, 2) + ".jpg");
  // The number has already gone up, so a missing picture is skipped and the recursion still ends.
  if (QNModel::breakIf(!picture)) return showNext();
  const Size window = getContentSize();
  const Size design = QNLayout::getDefalutSize();
  picture->setScale(window.width / design.width, window.height / design.height);
  picture->setPosition(window.width / 2, window.height / 2);
  addChild(picture, 100, kPictureTag + shown_);
  // The first picture has nothing to fade from and stands at once, while the second begins to fade
  // in over it.
  if (shown_ == 1) return showNext();
  picture->setOpacity(0);
  picture->runAction(actions::sequence({actions::fadeIn(kFade), actions::call(this, &QNTransScence::showNext)}));
}
