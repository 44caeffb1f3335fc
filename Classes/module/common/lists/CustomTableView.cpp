#include "module/common/lists/CustomTableView.h"

using namespace engine;

// A used row gives up its node, so that it never shows that of another index.
TableCell* TVDataSource::makeCell(TableView* table, int index) {
  if (nodes_.empty()) return nullptr;
  TableCell* cell = table->takeReusableCell();
  if (!cell) cell = make<CustomTableViewCell>();
  cell->removeAllChildren(false);
  Node* node = static_cast<size_t>(index) < nodes_.size() ? nodes_[static_cast<size_t>(index)].get() : nullptr;
  if (!node) return cell;
  node->removeFromParent(false);
  node->setAnchor({0, 0});
  node->setPosition(0, 0);
  cell->addChild(node);
  return cell;
}

Scene* CustonTableViewDelegate::scene() {
  Scene* scene = Scene::create();
  scene->addChild(create());
  return scene;
}
