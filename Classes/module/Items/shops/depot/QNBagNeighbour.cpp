/*
 * Frames a panel that shares the window with the bag and, on closing, slides the bag back to the
 * middle before the panel itself goes.
 */
#include "module/Items/shops/depot/QNBagNeighbour.h"

#include "PanelTags.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/common/widgets/QNFigureLayer.h"

using namespace engine;

void QNBagNeighbour::addFrame() {
  QNFigureLayer* frame = QNFigureLayer::create();
  addChild(frame, 1);
  frame->setItems(QNFIGURE_BIG);
  frame->setCloseButton({this, &QNBagNeighbour::close}, QNMenu::kPriority);
}

void QNBagNeighbour::close() {
  if (isClosing() || !getParent()) return;
  if (Node* bag = getParent()->getChildByTag(panelTags::kBag)) {
    // The bag is centred for a moment only to read where the middle lies, then put back so that it
    // glides there from its old place.
    const Vec2 aside = bag->getPosition();
    QNLayout::setMidByAnchorPoint(bag);
    const Vec2 middle = bag->getPosition();
    bag->setPosition(aside);
    bag->runAction(actions::moveTo(0.2f, middle));
  }
  QNDragBetweenGrideController::renewItemPanels();
  QNPanel::close();
}
