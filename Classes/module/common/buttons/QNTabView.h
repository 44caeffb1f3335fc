#pragma once

#include <vector>

#include "module/common/buttons/QNRadioMenu.h"

namespace Quen {

// Tabs with a page for each, of which one is on stage: below a row of tabs, or to the right of a column. The tabs'
// callbacks call `showView`. It starts hidden. Nothing in this edition uses it.
class QNTabView : public engine::Node {
 public:
  static constexpr int kPagesTag = 0;

  static QNTabView* create(QNRadioMenu* tabs, const std::vector<engine::Node*>& pages);
  bool init(QNRadioMenu* tabs, const std::vector<engine::Node*>& pages);

  void showTabView() { setVisible(true); }
  void closeTabView() { setVisible(false); }
  void showView(size_t index);  // one that isn't there changes nothing

 private:
  std::vector<engine::Ptr<engine::Node>> pages_;
};

}  // namespace Quen
