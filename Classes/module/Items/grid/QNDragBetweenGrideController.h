#pragma once

#include <array>

#include "engine/scene/Node.h"
#include "module/Items/inventory/PickedItem.h"

class QNGridItemsController;

// Knows the item grids on the main scene, one of each package: it redraws them when items change, and moves what is
// dragged from one onto another.
class QNDragBetweenGrideController : public engine::Node {
 public:
  // Posted after the grids were redrawn: every other panel that shows items draws itself anew on it.
  static constexpr const char* kItemsChanged = "QNMSG_ITEMS_CHANGED";

  static QNDragBetweenGrideController* create() { return engine::make<QNDragBetweenGrideController>(); }
  static QNDragBetweenGrideController* get();  // that of the main scene; null while there is none
  static void renewItemPanels();

  void addPackage(QNGridItemsController* grid);
  void deletePackage(const QNGridItemsController* grid);
  void updateItems();  // all but the one from which something is being dragged

  void setBegin(const PickedItem& item, QNGridItemsController* grid);  // null: the drag has ended
  bool IsEnd(engine::Vec2 windowPoint);                                // true: the item is not to be thrown away

 private:
  void processDrag(int targetType, int targetCell);

  static constexpr size_t kPackageTypes = 10;  // those that a grid can show

  std::array<engine::Weak<QNGridItemsController>, kPackageTypes> grids_;  // by package type
  engine::Weak<QNGridItemsController> source_;
  PickedItem dragged_;
};
