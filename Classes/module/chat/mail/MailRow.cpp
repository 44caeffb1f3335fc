/*
 * Builds a table row with two plates under neighbouring tags and shows one or the other as the
 * highlight changes.
 */
#include "module/chat/mail/MailRow.h"

#include "module/common/lists/EmptyCell.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

MailRow* MailRow::takeFrom(TableView* table, Size size, int plateTag) {
  auto* row = takeEmptyCell<MailRow>(table);
  row->setContentSize(size);
  // Stored before the loop, which counts the parameter up: 301 gives the plain plate 301 and the
  // chosen one 302, and setHighlighted finds them by plateTag_ and plateTag_ + 1.
  row->plateTag_ = plateTag;
  for (const char* file : {"gameUI/mail/mailTableNor.png", "gameUI/mail/mailTableSel.png"}) {
    NineSlice* plate = QNParts::stretched(row, file, size, {.z = 1, .tag = plateTag++});
    if (plate) plate->setPreferredSize({size.width, plate->getOriginalSize().height});
  }
  return row;
}

void MailRow::setHighlighted(bool on) {
  TableCell::setHighlighted(on);
  if (Node* plain = getChildByTag(plateTag_)) plain->setVisible(!on);
  if (Node* chosen = getChildByTag(plateTag_ + 1)) chosen->setVisible(on);
}
