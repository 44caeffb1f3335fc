#pragma once

#include "module/Items/grid/QNGridItemsController.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "support/game/Trading.h"

// Opens a panel that no button of the game opens, on the left; a grid of the bag stands on the right.
template <class Base = PlayTest>
class BesideTheBag : public WithPurse<Base> {
 protected:
  template <class Panel>
  Panel* openBesideBag(Panel* opened, int tag) {
    engine::Node* bag = engine::Node::create();
    bag->setContentSize({600, 700});
    QNParts::stretched(bag, "panelkit/public/dadi.png", bag->getContentSize(), {});
    bagGrid = QNGridItemsController::create();
    bagGrid->initData({15, 635}, 5, 5, 110, 110, 0, PACKAGE_BAG);
    bag->addChild(bagGrid);
    const engine::Vec2 corner = QNLayout::getNewScenePosition();
    QNParts::put(this->town(), opened, {.at = corner + engine::Vec2{20, 10}, .z = 10003, .tag = tag});
    QNParts::put(this->town(), bag, {.at = corner + engine::Vec2{660, 10}, .z = 10003, .tag = panelTags::kBag});
    this->run(0.1);
    return opened;
  }

  engine::Node* bagCellOf(uint32_t cfgId) const { return bagGrid->getChildByTag(this->cellOf(cfgId)); }

  QNGridItemsController* bagGrid = nullptr;
};
