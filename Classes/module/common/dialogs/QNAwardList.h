#pragma once

#include <vector>

#include "engine/ui/TableView.h"
#include "module/Farm/QNSinleAwardItemInfo.h"
#include "module/common/panel/QNPanel.h"

// Lists what the player has just got, an award a row, however many there are.
class QNAwardList : public QNPanel, public engine::TableSource {
 public:
  static constexpr int kLayoutTag = 1000;
  static constexpr int kCloseButton = 12003;
  static constexpr int kTableTag = 1001;
  // In a row:
  static constexpr int kBackgroundTag = 1002;
  static constexpr int kFrameTag = 1003;  // on the background, like name and count
  static constexpr int kNameTag = 1004;
  static constexpr int kCountTag = 1005;
  static constexpr int kIconTag = 1006;  // in the frame

  using Awards = std::vector<QNSinleAwardItemInfo>;
  static QNAwardList* create(const Awards& awards) { return engine::makeInit<QNAwardList>(awards); }
  bool init(const Awards& awards);

  int countCells(engine::TableView*) override { return static_cast<int>(awards_.size()); }
  engine::Size getCellSize(engine::TableView*, int) override { return {397, 90}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 private:
  void done();
  void fillRow(engine::Node* background, const QNSinleAwardItemInfo& award);

  Awards awards_;
};
