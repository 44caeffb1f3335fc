#include "module/common/dialogs/QNCommonList.h"

#include <algorithm>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/UIAssist.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNFigureLayer.h"

using namespace engine;
using Quen::Msg::ITEM_TYPE_PROPS;

constexpr float kNameRoom = 156;

QNCommonList* QNCommonList::create(const std::vector<uint32_t>& items, int cellCount, Callback<int> onChosen) {
  return makeInit<QNCommonList>(items, cellCount, std::move(onChosen));
}

bool QNCommonList::init(const std::vector<uint32_t>& items, int cellCount, Callback<int> onChosen) {
  if (QNModel::breakIf(items.empty() || !onChosen)) return false;
  Sprite* background = Sprite::create("UI/gem/gemListBg.jpg");
  if (QNModel::breakIf(!background)) return false;
  items_ = items;
  cellCount_ = cellCount;
  onChosen_ = std::move(onChosen);
  const Size size = background->getContentSize();
  setContentSize(size);
  background->setAnchor({0, 0});
  addChild(background, 1, kBackgroundTag);

  TableView* table = TableView::create(this, Size{size.width - 16, size.height - 102});
  table->setOrder(TableView::Order::TopDown);
  table->setEvents(this);
  table->setTouchPriority(kPriority);
  table->setPosition(8, 50);
  addChild(table, 2);

  QNFigureLayer* frame = QNFigureLayer::create();
  addChild(frame, 3);
  frame->setItems(QNFIGURE_MESSAGE_BOX);
  frame->setCloseButton({this, &QNCommonList::close}, QNMenu::kPriority);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

bool QNCommonList::onTouchBegan(const Touch& touch) {
  if (!isTouched(touch)) close();
  return true;
}

TableCell* QNCommonList::makeCell(TableView* table, int index) {
  TableCell* cell = table->takeReusableCell();
  if (!cell) cell = TableCell::create();
  cell->removeAllChildren();
  if (Sprite* background = Sprite::create("UI/gem/gemListCellBg.png")) {
    background->setAnchor({0, 0});
    cell->addChild(background);
  }
  if (static_cast<size_t>(index) < items_.size()) fillRow(cell, items_[static_cast<size_t>(index)]);
  return cell;
}

void QNCommonList::fillRow(Node* row, uint32_t item) {
  const auto* props = items().getItemDictById(ITEM_TYPE_PROPS, item);
  Sprite* frame = Sprite::create("UI/common/itemFrame.png");
  if (QNModel::breakIf(!props || !frame)) return;
  frame->setScale(0.9f);
  frame->setAnchor({0, 0});
  frame->setPosition(0, 2);
  row->addChild(frame);
  if (Sprite* icon = QNQualityIcon::CreateIconWithQualityByID(item, ITEM_TYPE_PROPS)) {
    icon->setPosition(frame->getContentSize().width / 2, frame->getContentSize().height / 2);
    frame->addChild(icon);
  }
  const UIAssist* assist = UIAssist::create();
  Label* name = assist->addCCLableTTF(props->getString("name"), 24, QNLabelTTF::kPlainFont, row, {120, 58},
                                      QNPackageModel::getColorByQuality(props->getInt("quality")));
  name->setScale(std::min(1.0f, kNameRoom / std::max(name->getContentSize().width, 1.0f)));
  assist->addCCLableTTF(say("composeName") + "  +" + std::to_string(props->getUInt("pet_point")), 24,
                        QNLabelTTF::kPlainFont, row, {120, 10}, colors::kGreen);
}

void QNCommonList::onCellTouched(TableView* /*table*/, TableCell* cell) {
  if (static_cast<size_t>(cell->getIndex()) >= items_.size()) return;
  const Ptr<QNCommonList> held(this);
  onChosen_(cell->getIndex());
  close();
}
