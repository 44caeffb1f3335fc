#pragma once

#include <cstdint>
#include <functional>

#include "module/Items/grid/QNItemTouchLayer.h"
#include "module/Items/inventory/PickedItem.h"
#include "module/Items/inventory/QNPackageModel.h"

class QNTurnPage;

// A page of the cells of one package: the depot, what somebody wears, a shop's goods. A tap describes an item, a double
// tap uses or moves it, a long press drags it. While it is on the main scene it redraws itself when items change.
//   QNGridItemsController* grid = QNGridItemsController::create();
//   grid->initData({15, 520}, 4, 5, 110, 110, 0, PACKAGE_DEPOT);
//   addChild(grid);
class QNGridItemsController : public QNItemTouchLayer {
 public:
  static constexpr int kPriority = -125;
  static constexpr int kTurnPageTag = 999;    // on the parent: a QNTurnPage there gets the swipes over bag and depot
  static constexpr int kDialogTag = 503;      // the quantity dialog; the cells' tags are their places on the page
  static constexpr int kSelectionTag = 1000;  // on a cell
  static constexpr int kGhostTag = 500;       // on the main scene: the item that is dragged
  // Posted when a double tap in the bag offers an item to the NPC shop.
  static constexpr const char* kChosenForSale = "QNMSG_FAST_SALE";

  static QNGridItemsController* create() { return engine::makeInit<QNGridItemsController>(); }
  bool init();
  // Builds the cells and places the grid: `origin` is its upper left corner on the parent.
  void initData(engine::Vec2 origin, int rows, int columns, float cellW, float cellH, float gapY, float gapX, int page,
                int packageType);
  void initData(engine::Vec2 origin, int rows, int columns, float cellW, float cellH, int page, int packageType);

  void updateItemIcon(int page, uint32_t mask);
  void redraw();  // the page that it shows
  void setPageNum(int page) { page_ = page; }
  void setCellSelect(int i);
  void updateOneItem(int i, bool bought);      // of a shop
  int inGrid(engine::Vec2 windowPoint) const;  // the place on the page; kNoCell beside the cells
  int getPackageType() const { return packageType_; }

  uint32_t shopId = 1;                    // of an NPC shop; set it before `initData`
  std::function<bool(int)> onSlotChosen;  // a worn piece was tapped; true: it is shown elsewhere and needs no tips

  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override;

  int getCellAt(engine::Vec2 windowPoint) const override;  // the index in the package

 private:
  bool isShop() const { return packageType_ == PACKAGE_NPC_SHOP || packageType_ == PACKAGE_MYSTERY_SHOP; }
  bool isStorage() const { return packageType_ == PACKAGE_BAG || packageType_ == PACKAGE_DEPOT; }
  int getPageOffset() const { return isShop() ? 0 : page_ * cells_; }
  PickedItem pick(int cell) const { return PickedItem::at(static_cast<uint32_t>(cell), packageType_, mask_, shopId); }
  engine::Node* makeCell(int place);
  void drawCell(int place);
  bool isLocked(int cell) const;  // not yet bought
  QNTurnPage* getTurnPage() const;

  // --- what the player does (QNGridItemsActions.cpp)
  void onTap(int cell, engine::Vec2 point) override;
  void chooseSlot(int cell, engine::Vec2 point);
  void offerCell(int cell);
  void buyGride();
  void askHowManyToBuy(int place);
  void DoubleClickItem(int cell) override;
  void actInBag(const PickedItem& item);
  void chooseForSale(const PickedItem& item);
  static void takeOff(const PickedItem& item);
  void onLongPress(int cell) override;
  void drop(engine::Vec2 point);
  void dropItem();
  void endDrag();

  int packageType_ = PACKAGE_BAG;
  uint32_t mask_ = 0;
  int cells_ = 0;  // on a page
  int page_ = 0;
  int selected_ = kNoCell;
  uint32_t cellToBuy_ = 0;
  engine::Vec2 fingerAt_;
  PickedItem dragged_;
  engine::Weak<engine::Node> ghost_;  // while dragging
};
