/*
 * Shows a store's goods in a scrolling table that reuses its cells: `makeCell` builds a row when
 * no old cell is free, and `refresh` fills it for the goods at its index. The board keeps its own
 * copy of the store's answer, from which it counts, searches, fills rows and buys. The table's
 * mark reaches a row through its cell. A tap on a buy button puts the goods into `MarketModel`,
 * and then the parent mall asks for the quantity.
 */
#include "module/Items/shops/mall/MarketListBoard.h"

#include <algorithm>

#include "Hub.h"
#include "engine/draw/NineSlice.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr Size kView{540, 557};
constexpr Size kRow{540, 120};
constexpr float kBackgroundWidth = 537;
constexpr float kRoomForButton = 108;  // up to the margin of its row
constexpr int kRowsInView = 4;         // whole ones
constexpr int kTablePriority = -127;
constexpr int kBuyPriority = -50;
constexpr uint32_t kNewGoods = 2;  // of ItemIsNew; other values but 0 are "hot"

enum RowTags {
  kNormal = 1000,
  kChosen = 1001,
  kFrame = 1019,
  kIcon = 1111,
  kName = 1113,
  kBadge = 1115,
  kPrice = 1116,
  kBuyMenu = 1121,
};

// Hands the table's mark on to its row.
class MarketCell : public TableCell {
 public:
  MarketListItem* getRow() const { return getChild<MarketListItem>(MarketListBoard::kRowTag); }
  // The row isn't tested for null, since `makeCell` hands out no cell without one.
  void setHighlighted(bool on) override {
    TableCell::setHighlighted(on);
    getRow()->setChosen(on);
  }
};

}  // namespace

// --- a row

bool MarketListItem::init(const Callback<>& onBuy) {
  // Both backgrounds are laid on top of each other and `setChosen` shows one of them, so the row
  // can't do without either. The first also gives the row its size.
  const NineSlice* background = addBackground("gameUI/common/table_nor.png", kNormal);
  if (QNModel::breakIf(!background || !addBackground("gameUI/common/table_sel.png", kChosen))) return false;
  setContentSize(background->getContentSize());
  const float height = getContentSize().height;

  // Lies above the rest of the row; `refresh` decides for each goods whether it is seen.
  QNParts::stretched(this, "gameUI/newGuide/highLightFrame.png", {kRow.width, height + 2},
                     {.at = {-2, 0}, .z = 500, .tag = kPointer});
  frame_ = QNParts::picture(this, "UI/common/itemFrame.png",
                            {.at = {30, height / 2}, .anchor = QNParts::kLeft, .tag = kFrame});
  name_ =
      QNParts::label(this, "", {.size = 22, .color = colors::kDarkRed, .box = {176, 30}, .alignVertical = VAlign::Top},
                     {.at = {233, 82}, .anchor = QNParts::kMiddle, .tag = kName});
  addPrice();
  // Both backgrounds have been added by now, so one has to be hidden from the start.
  setChosen(false);
  return addBuyButton(onBuy);
}

NineSlice* MarketListItem::addBackground(const char* picture, int tag) {
  NineSlice* background = QNParts::add(this, NineSlice::create(picture), {.tag = tag});
  // Only the width is set. The height remains that of the picture and becomes the height of the
  // row.
  if (background) background->setPreferredSize({kBackgroundWidth, background->getOriginalSize().height});
  return background;
}

void MarketListItem::addPrice() {
  // The coin sits on the plate and is left out with it if the plate's picture is missing. The
  // price is a child of the row and appears in either case.
  if (Sprite* plate =
          QNParts::picture(this, "gameUI/market/yuanbaodi.png", {.at = {240, 40}, .anchor = QNParts::kMiddle})) {
    QNParts::picture(plate, "panelkit/public/yuanbao.png",
                     {.at = {9, plate->getContentSize().height / 2}, .anchor = QNParts::kLeft});
  }
  price_ = QNParts::label(this, "", {.size = 20, .color = colors::kYellow, .box = {160, 30}},
                          {.at = {257, 41}, .anchor = QNParts::kMiddle, .tag = kPrice});
}

bool MarketListItem::addBuyButton(const Callback<>& onBuy) {
  const std::string& caption = say("Farmgoumai");
  // The lambda keeps its own copy of `onBuy`, which is only a reference here, and drops the tapped
  // node.
  QNMenuItem* button = QNMenuItem::create("panelkit/public/luseanniu.png", "", caption, [onBuy](Node*) { onBuy(); });
  if (QNModel::breakIf(!button)) return false;
  button->setFontName(QNLabelTTF::kPlainFont);
  button->setFontSize(24);
  button->setTextColor(colors::kCream);
  button->setPosition(415, getContentSize().height / 2);
  // A wide caption makes the button shrink, but it never grows: 135 wide gives a scale of 0.8 and
  // so 108, while 90 wide stays at 1.
  button->setScale(std::min(1.0f, kRoomForButton / button->getContentSize().width));
  button->setTag(kBuyButton);
  QNMenu* menu = QNMenu::createWithItem(button);
  menu->setTouchEffectEnable(false);
  menu->setTouchPriority(kBuyPriority);
  QNParts::add(this, menu, {.anchor = QNParts::kLeft, .tag = kBuyMenu});
  return true;
}

// The row may have shown other goods before, so whatever depends on the goods must be set here,
// not in `init`.
void MarketListItem::refresh(const MallItemInfo& goods, bool pointedAt) {
  const auto kind = static_cast<int>(goods.itemtype());
  Sprite* icon = QNQualityIcon::CreateIconWithQualityByID(goods.itemconfid(), kind);
  QNQualityIcon::AddQualityIconByIdAndType(icon, goods.itemconfid(), kind, this);
  QNParts::centre(frame_, icon, kIcon);
  name_->setText(items().getItemNameById(kind, goods.itemconfid()));
  price_->setText(std::to_string(goods.itembaseprice()));
  if (Node* pointer = getChildByTag(kPointer)) pointer->setVisible(pointedAt);

  // Removed before the early return, or a reused row would keep the badge of its former goods when
  // the new ones have none.
  removeChildByTag(kBadge);
  if (goods.itemisnew() == 0) return;
  const char* badge = goods.itemisnew() == kNewGoods ? "gameUI/market/newSell.png" : "gameUI/market/hostSell.png";
  QNParts::picture(this, badge, {.at = {-4, getContentSize().height}, .anchor = QNParts::kTopLeft, .tag = kBadge});
}

// Neither background is tested for null: `init` fails when one is missing, and calls this only
// after adding both.
void MarketListItem::setChosen(bool chosen) {
  getChildByTag(kNormal)->setVisible(!chosen);
  getChildByTag(kChosen)->setVisible(chosen);
}

// --- the list

bool MarketListBoard::init(const MallStoreItemRsp& store, uint32_t pointedAt) {
  // Stored before the table gets its source, because the table's questions about count and cells
  // are answered from these two.
  store_ = store;
  pointedAt_ = pointedAt;
  setContentSize(kView);
  table_ = QNParts::add(this, TableView::create(kView), {.tag = kTableTag});
  table_->setOrder(TableView::Order::TopDown);
  table_->setTouchPriority(kTablePriority);
  table_->setSource(this);
  table_->setEvents(this);
  table_->highlight(0);
  return true;
}

bool MarketListBoard::offers(const MallStoreItemRsp& store) const {
  // Comparing the whole messages as bytes takes in each field that is set, and the order too: the
  // same goods in another order don't match.
  return store.SerializeAsString() == store_.SerializeAsString();
}

int MarketListBoard::getItemIndex(uint32_t cfgId) const {
  // If the same id is listed twice, the first row is the one found.
  for (int i = 0; i < store_.malliteminfo_size(); ++i) {
    if (store_.malliteminfo(i).itemconfid() == cfgId) return i;
  }
  return -1;
}

void MarketListBoard::showCellOfIndex(int index) {
  const int count = store_.malliteminfo_size();
  // Takes the -1 of `getItemIndex` as well, so a caller may pass its result on untested.
  if (index < 0 || index >= count) return;
  // The first four rows, 480 of the view's 557, are visible when the list stands at its top, so
  // they need no scrolling. For others the offset counts the rows below: with 10 goods, index 6
  // has 3 below it and gives -360, which puts that row at the bottom edge. The last row gives 0.
  if (index >= kRowsInView) table_->setOffset({0, -kRow.height * static_cast<float>(count - index - 1)});
  table_->highlight(index);
}

int MarketListBoard::countCells(TableView* /*table*/) { return store_.malliteminfo_size(); }
Size MarketListBoard::getCellSize(TableView* /*table*/, int /*index*/) { return kRow; }

TableCell* MarketListBoard::makeCell(TableView* table, int index) {
  // The cast holds because this board makes no other kind of cell.
  auto* cell = static_cast<MarketCell*>(table->takeReusableCell());
  if (!cell) {
    cell = make<MarketCell>();
    // The button asks its cell for the index at the moment of the tap. Capturing `index` instead
    // would buy the wrong goods once the cell is reused for another row.
    MarketListItem* row = MarketListItem::create({this, [this, cell] { buyCallback(cell->getIndex()); }});
    if (!QNParts::add(cell, row, {.tag = kRowTag})) return nullptr;
  }
  const MallItemInfo& goods = store_.malliteminfo(index);
  cell->getRow()->refresh(goods, goods.itemconfid() == pointedAt_);
  return cell;
}

void MarketListBoard::buyCallback(int index) {
  // The quantity dialog belongs to the mall, so the button does nothing when the board hangs on
  // another parent. The index is checked against the store before it is used.
  auto* mall = dynamic_cast<QNMarketLayer*>(getParent());
  if (!mall || index < 0 || index >= store_.malliteminfo_size()) return;
  const MallItemInfo& goods = store_.malliteminfo(index);
  // The choice has to be in the model before the question is put, since the purchase requests take
  // the goods from there.
  MarketModel::getInstance()->choose(static_cast<uint32_t>(store_.storetype()), goods.itemtype(), goods.itemconfid(),
                                     goods.itembaseprice());
  mall->askHowMany(false);
}
