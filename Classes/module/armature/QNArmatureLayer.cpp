/*
 * Shows one skeletal animation in the centre of its parent's area and takes itself away when that
 * is over. create loads the animation's files and keeps its name; playAni makes the skeleton from
 * that name, so it needs create before it. The skeleton's events then lead to the caller's
 * callback and to the removal of the layer, while stopAni removes it without calling back.
 */
#include "module/armature/QNArmatureLayer.h"

#include "QNModel.h"
#include "engine/scene/Director.h"

using namespace engine;

QNArmatrureLayer* QNArmatrureLayer::create(const std::string& picture, const std::string& sheet,
                                           const std::string& description, const std::string& name, int tag,
                                           Node* parent) {
  if (QNModel::breakIf(!parent)) return nullptr;
  auto* layer = make<QNArmatrureLayer>();
  const Size size = parent->getContentSize();
  layer->name_ = name;
  layer->setContentSize(size);
  QNModel::writeToLogFile("armature width = %f,height = %f", static_cast<double>(size.width),
                          static_cast<double>(size.height));
  Skeleton::load(picture, sheet, description);
  layer->setPlacedByAnchor(true);
  layer->setAnchor({0.5f, 0.5f});
  layer->setPosition(size.width * 0.5f, size.height * 0.5f);
  layer->setTouchEnabled(true);
  parent->addChild(layer, 0, tag);
  return layer;
}

void QNArmatrureLayer::registerWithTouchDispatcher() {
  Director::get().getTouchDispatcher().add(this, kPriority, true);
}

void QNArmatrureLayer::playAni(int loop, Callback<> onEnd) {
  onEnd_ = std::move(onEnd);
  Skeleton* animation = Skeleton::create(name_);
  // Without a skeleton nothing is started and the layer stays with its parent.
  if (QNModel::breakIf(!animation)) return;
  QNModel::writeToLogFile("armature scale = %f", static_cast<double>(animation->getScale()));
  const Size size = getContentSize();
  animation->setPosition(size.width * 0.5f, size.height * 0.5f);
  animation->setAnchor({0.5f, 0.5f});
  animation->setListener({this, &QNArmatrureLayer::armatueAniCallBack});
  // One child at most may carry this tag, since the event handler and stopAni find the animation
  // by it.
  removeChildByTag(kAnimationTag);
  addChild(animation, 100, kAnimationTag);
  using Loop = Skeleton::Loop;
  animation->play(0, loop < 0 ? Loop::AsDescribed : loop == 0 ? Loop::Once : Loop::Forever);
}

void QNArmatrureLayer::armatueAniCallBack(Skeleton::Event event, const std::string& movement) {
  const auto* animation = getChild<Skeleton>(kAnimationTag);
  // A looping movement completes loops too, but those must not end the layer.
  if (event != Skeleton::Event::LoopComplete || !animation || animation->isMovementLooping(movement)) return;
  // The callback may remove this layer, and removeFromParent gives up the parent's hold on it.
  // Without a reference of its own the object could be destroyed while this method still runs.
  const Ptr<QNArmatrureLayer> self(this);
  onEnd_();
  removeFromParent();
}

void QNArmatrureLayer::stopAni() {
  if (auto* animation = getChild<Skeleton>(kAnimationTag)) animation->stop();
  removeFromParent();
}
