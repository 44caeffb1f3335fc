/*
 * Moves the board and its page, and the bag in which a gem is chosen, each in a fixed order.
 * changeLayer removes the old page and slides the board; the new page is made when the slide ends,
 * so getSide() is null until then. moveSelfAndBag slides the whole panel and adds the bag at the
 * end, and reSetSelf undoes this and hands the chosen cell to the strengthening page. page_ and
 * bagOpen_ hold what is wanted, not what is already on the screen.
 */
#include "module/role/board/QNNewRoleAndEquipController.h"

#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagController.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/board/QNNewEquipLayer.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/board/QNNewRoleProperty.h"
#include "module/role/board/QNNewXiuLian.h"

using namespace engine;

namespace {

constexpr int kPriority = 80;
constexpr int kSlideAction = 1;
constexpr float kSlideSeconds = 0.3f;
constexpr uint32_t kUpgradeGuide = 501;

void slide(Node* node, float x, Callback<> onEnd) {
  // Stopping the earlier slide drops its onEnd too, so a slide that was overtaken opens nothing.
  node->stopActionByTag(kSlideAction);
  Action* move = actions::moveTo(kSlideSeconds, {x, node->getPosition().y});
  node->runAction(actions::sequence({move, actions::call(std::move(onEnd))}), kSlideAction);
}

}  // namespace

QNNewRoleAndEquipController* QNNewRoleAndEquipController::get() {
  return hud::find<QNNewRoleAndEquipController>(panelTags::kRoleBoard);
}

bool QNNewRoleAndEquipController::init(uint64_t roleId) {
  board_ = QNNewRoleBoard::create(roleId);
  if (QNModel::breakIf(!board_)) return false;
  QNLayout::childLayerAutoScale(this);
  const Size size = QNLayout::getDefalutSize();
  // The size has to be set before addPart, which takes the middle of the height from it.
  setContentSize(size);
  addPart(board_, size.width / 2, kBoardTag);
  for (const int tag : {panelTags::kBag, panelTags::kSmelt, panelTags::kGemUpgrade}) {
    if (Node* panel = hud::findPanel(tag)) panel->removeFromParent();
  }
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

void QNNewRoleAndEquipController::cleanup() {
  // The bag hangs on the panel's parent, so it would stay behind if it were not removed here.
  reSetSelf(-1);
  Layer::cleanup();
}

void QNNewRoleAndEquipController::addPart(Layer* part, float middleX, int tag) {
  part->setPlacedByAnchor(true);
  QNParts::put(this, part, {.at = {middleX, getContentSize().height / 2}, .anchor = QNParts::kMiddle, .tag = tag});
}

// --- pages

QNBoardSide* QNNewRoleAndEquipController::getSide() const { return getChild<QNBoardSide>(page_); }
QNNewEquipUp* QNNewRoleAndEquipController::getStrengthenPage() const { return getChild<QNNewEquipUp>(kStrengthen); }

void QNNewRoleAndEquipController::changeLayer(int page) {
  // Numbers outside 301 to 304 mean no page.
  if (page < kEquipment || page > kCultivation) page = kNoPage;
  // No slide starts here, so aniCallBack will not run; the tabs that the board switched off for
  // the change are switched on again directly.
  if (page == page_) return board_->setLayerBtnEnable(true);
  reSetSelf(-1);
  // page_ gets its new value while the old page is removed by the old tag.
  removeChildByTag(std::exchange(page_, page));
  board_->markTabOf(page);
  const float width = getContentSize().width;
  // The board goes to the middle or to the left half: in a width of 1000 to 500 or 260, while
  // aniCallBack puts the page at 740.
  slide(board_, page == kNoPage ? width / 2 : width / 4 + 10, {this, &QNNewRoleAndEquipController::aniCallBack});
}

void QNNewRoleAndEquipController::reSetLayerTag() { changeLayer(kNoPage); }

void QNNewRoleAndEquipController::aniCallBack() {
  board_->setLayerBtnEnable(true);
  if (page_ == kNoPage) return;
  QNBoardSide* side = createPage();
  // If the page cannot be made, the board slides back to the middle.
  if (QNModel::breakIf(!side)) return reSetLayerTag();
  side->setScale(0.3f);
  addPart(side, getContentSize().width * 0.75f - 10, page_);
  side->runAction(actions::scaleTo(kSlideSeconds, 1));
}

QNBoardSide* QNNewRoleAndEquipController::createPage() {
  if (page_ == kEquipment) return QNNewEquipLayer::create();
  if (page_ == kAttributes) return QNNewRoleProperty::create();
  if (page_ == kStrengthen) return createStrengthenPage();
  // page_ is one of the four pages here, so what is left is kCultivation.
  return QNNewXiuLian::create();
}

// A guide that has chosen a piece on the board goes on with it here.
QNBoardSide* QNNewRoleAndEquipController::createStrengthenPage() {
  if (board_->isGuidingUpgrade()) guides().setOneStepNextBegin(kUpgradeGuide);
  // Called in a statement of its own, as behind || it might be skipped.
  const bool isReminded = guides().takePublicFlag(QNNewGuideModel::kPieceToUpgrade);
  const bool isGuided = isReminded || board_->isGuidingUpgrade() || board_->isGuidingImprove();
  return QNNewEquipUp::create(isGuided ? board_->getSelectedSlot() : QNNewEquipUp::kFirstWorn);
}

// --- choosing a gem

void QNNewRoleAndEquipController::moveSelfAndBag(uint32_t gemColor) {
  // The colour is stored before the early return, so that a tap on another socket reaches a bag
  // that is already open.
  gemColor_ = gemColor;
  if (std::exchange(bagOpen_, true)) return;
  // Half the panel's scaled width to the left: for a middle of 500, a width of 1000 and a rate of
  // 0.8 this is 100.
  const float x = QNLayout::getNewScenePosition().x - getContentSize().width / 2 * QNLayout::getRate();
  slide(this, x, {this, &QNNewRoleAndEquipController::openBag});
}

void QNNewRoleAndEquipController::openBag() {
  QNBagController* bag = QNBagController::create();
  if (QNModel::breakIf(!bag)) return reSetSelf(-1);
  bag->setBagType(QNBagController::kGems);
  bag->setPosition(QNBagController::placeAt(bag, 0.75f));
  getParent()->addChild(bag, getZ() - 1, panelTags::kBag);
}

void QNNewRoleAndEquipController::reSetSelf(int32_t cell) {
  // A second call does nothing, so forgetSocket, changeLayer and cleanup may call this without
  // asking whether the bag is open.
  if (!std::exchange(bagOpen_, false)) return;
  getParent()->removeChildByTag(panelTags::kBag);
  // Also stops a slide that has not ended yet, and with it the call of openBag, so no bag appears
  // afterwards.
  slide(this, QNLayout::getNewScenePosition().x, {});
  QNNewEquipUp* page = getStrengthenPage();
  if (page && cell >= 0) page->reqInsertGem(static_cast<uint32_t>(cell));
}
