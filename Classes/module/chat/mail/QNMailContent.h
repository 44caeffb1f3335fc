#pragma once

#include <string>

#include "module/chat/mail/QNMailMgr.h"
#include "module/common/lists/QNTableView.h"
#include "module/common/panel/QNPanel.h"

// One opened mail: its text and its attachments, which its one button takes.
class QNMailContent : public QNPanel, public engine::TableSource, public QNTableViewDelegate {
 public:
  enum Tags { kList = 1001, kFrame = 1003, kName = 1004, kCount = 1005, kIcon = 1006, kTake = 12001, kPlate = 12004 };

  static QNMailContent* create(NewMailBody* body, const std::string& title) {
    return engine::makeInit<QNMailContent>(body, title);
  }
  bool init(NewMailBody* body, const std::string& title);

  bool onTouchBegan(const engine::Touch& touch) override { return isTouched(touch); }

 private:
  void addText();
  void take();

  int countCells(engine::TableView*) override { return body_->message().item_size(); }
  engine::Size getCellSize(engine::TableView*, int) override { return {376, 101}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

  engine::Ptr<NewMailBody> body_;  // kept here too: the mail may be deleted while it is shown
};
