#include "QNMainScene.h"

#include "QNGlobal.h"
#include "QNModel.h"
#include "module/common/QNLayout.h"

QNMainScene* QNMainScene::create() { return engine::makeInit<QNMainScene>(); }

QNMainScene* QNMainScene::get() {
  const QNModel* model = QNGlobal::model();
  return model ? dynamic_cast<QNMainScene*>(model->getMainScene()) : nullptr;
}

bool QNMainScene::init() {
  if (QNModel* model = QNGlobal::model()) model->setMainScene(this);
  if (!QNMenuController::init()) return false;
  scheduleUpdate();
  return true;
}

void QNMainScene::update(float seconds) {
  QNMenuController::update(seconds);
  removeUnusedGreyLayer();
}

bool QNMainScene::checkIfNormalScene() const {
  const QNModel* model = QNGlobal::model();
  return model && model->getNextSceneId() < 100;
}

void QNMainScene::removeUnusedGreyLayer() {
  if (!greyLayerShown || !getChildByTag(QNLayout::kGreyLayerTag)) return;
  for (const engine::Ptr<Node>& child : getChildren()) {
    if (child->getTag() >= kFirstGreyPanelTag && child->getTag() <= kLastPanelTag) return;
  }
  removeChildByTag(QNLayout::kGreyLayerTag);
  greyLayerShown = false;
}
