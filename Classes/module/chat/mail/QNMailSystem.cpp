/*
 * Lists the mailbox in a table and shows the chosen mail beside it. The table holds no mail data
 * but the id in each row; everything else is read from the mailbox by index, so the mailbox must
 * be changed before updateMail runs. A chosen mail whose body is known opens at once. Otherwise
 * the body is requested, and the answer comes back through QNMailMgr::open, which calls
 * openMailContent.
 */
#include "module/chat/mail/QNMailSystem.h"

#include <algorithm>

#include "Hub.h"
#include "engine/base/Clock.h"
#include "module/chat/mail/MailRow.h"
#include "module/chat/mail/QNMailContent.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNShortText.h"

using namespace engine;
using namespace QNParts;

namespace {

std::string dateOf(uint32_t moment) {
  const std::tm day = clock::localTime(moment);
  // std::tm counts years from 1900 and months from 0: 100, 0 and 5 give 2000-1-5, without leading
  // zeros.
  return QNFormat::text("%d-%d-%d", day.tm_year + 1900, day.tm_mon + 1, day.tm_mday);
}

}  // namespace

bool QNMailSystem::init() {
  if (!load("panelkit/youjian.json", Fit::Window, kLayoutTag, 1)) return false;
  setButtons({{kClose, &QNMailSystem::close}});
  list_ = add(this, TableView::create(this, Size{555, 561}), {{375, 55}, kCorner, 2, kList});
  list_->setTouchPriority(70);
  list_->setEvents(this);
  list_->highlight(0);
  return setModal(80, kClose);
}

// Who stands at the top sees a new mail come in. For anyone else the topmost mail in view that is still there stays in
// its place.
void QNMailSystem::updateMail() {
  std::vector<TableCell*> rows = list_->getCells();
  // Looks at the last row at the time of each call, so the loop below drops rows from the top
  // until one still has its mail.
  const auto indexNow = [&rows] { return mailbox().findIndexByMailID(static_cast<MailRow*>(rows.back())->mailId); };
  while (!rows.empty() && indexNow() < 0) rows.pop_back();
  const float offset = list_->getOffset().y;
  if (rows.empty() || offset <= list_->getMinOffset().y) return list_->reload(TableView::Kept::Top);

  // The row still has its index from the last load, the mailbox the current one. If two older
  // mails are gone, index 10 becomes 8, risen is -2, and with rows 104 high the offset grows by
  // 208. A newer mail changes nothing here, as it comes after.
  const auto risen = static_cast<float>(indexNow() - rows.back()->getIndex());
  const float wanted = offset - risen * rows.back()->getContentSize().height;
  // Everything taken from the old rows is computed before this, as a reload may give them to other
  // mails.
  list_->reload();
  // A shorter list may no longer reach the wanted offset.
  list_->setOffset({0, std::clamp(wanted, list_->getMinOffset().y, list_->getMaxOffset().y)});
}

int QNMailSystem::countCells(TableView*) { return mailbox().getMailCount(); }

TableCell* QNMailSystem::makeCell(TableView* table, int index) {
  MailRow* row = MailRow::takeFrom(table, getCellSize(table, index), kPlate);
  // updateMail finds the mail again by this id after indexes have shifted.
  row->mailId = mailbox().getMailIDByIndex(index);
  const NewMailHead* mail = mailbox().getMailDataByIndex(index);
  if (!mail) return row;
  const Quen::Msg::MailHead& head = mail->message();
  Color3 titleColor, dateColor;
  const std::string icon = QNMailMgr::getMailIconNameByMailStatus(head.mstate(), titleColor, dateColor);
  picture(row, "gameUI/mail/" + icon, {{50, middleOf(row).y}, kMiddle, 2, kIcon});
  label(row, QNShortText::line(head.title(), 24), {.size = 26, .color = titleColor, .room = 420},
        {{100, 48}, kCorner, 2, kTitle});
  label(row, dateOf(head.time()), {22, dateColor}, {{100, 19}, kCorner, 2, kDate});
  return row;
}

void QNMailSystem::onCellChosen(TableView*, int index) {
  const NewMailHead* mail = mailbox().getMailDataByIndex(index);
  if (!mail) return;
  const uint64_t id = mailbox().getMailIDByIndex(index);
  // A body that is already there saves the request.
  if (mail->body) return openMailContent(id);
  mailbox().reqOpenMail(id);
}

void QNMailSystem::openMailContent(uint64_t id) {
  // Done before the check, so the previous mail closes even when the new one cannot be shown.
  removeChildByTag(kView);
  const NewMailHead* mail = mailbox().getMailDataByIndex(mailbox().findIndexByMailID(id));
  if (QNModel::breakIf(!mail || !mail->body)) return;
  add(this, QNMailContent::create(mail->body.get(), mail->message().title()),
      {{800, middleOf(this).y}, kLeft, 5, kView});
}
