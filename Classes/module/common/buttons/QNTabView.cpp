/*
 * Shows one of several pages beside a radio menu. `init` takes hold of the pages, places a holder
 * node next to the tabs and puts the first page in; `showView` then swaps the holder's only child.
 */
#include "module/common/buttons/QNTabView.h"

#include <algorithm>

#include "QNModel.h"

using namespace engine;

namespace Quen {

QNTabView* QNTabView::create(QNRadioMenu* tabs, const std::vector<Node*>& pages) {
  return makeInit<QNTabView>(tabs, pages);
}

bool QNTabView::init(QNRadioMenu* tabs, const std::vector<Node*>& pages) {
  // The highlighted tab's position places the pages, so the tabs have to be arranged before this.
  const MenuItem* tab = tabs ? tabs->getHightLighted() : nullptr;
  if (QNModel::breakIf(!tab || pages.empty() || std::ranges::count(pages, nullptr) > 0)) return false;
  pages_.assign(pages.begin(), pages.end());
  Node* holder = Node::create();
  addChild(holder, 0, kPagesTag);
  tabs->setAnchor({0, 0});
  tabs->setPosition(0, 0);
  addChild(tabs);

  const bool isRow = tabs->getAlignDirection() == kAlignRow;
  holder->setContentSize(pages.front()->getContentSize());
  holder->setAnchor({0, isRow ? 1.0f : 0.0f});
  holder->setPosition(tab->getPosition() + Vec2{isRow ? 0 : tab->getContentSize().width, 0});
  showView(0);
  closeTabView();
  return true;
}

void QNTabView::showView(size_t index) {
  if (index >= pages_.size()) return;
  Node* holder = getChildByTag(kPagesTag);
  // `pages_` keeps the removed pages alive until they are shown again.
  holder->removeAllChildren(false);  // a page goes on where it was when it comes back
  holder->addChild(pages_[index].get());
}

}  // namespace Quen
