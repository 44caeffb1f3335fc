/*
 * Shows the text of one mail above a table of its attachments and asks the mailbox to hand them
 * over. init stores the body before anything else, because the text, the table's callbacks and the
 * button all read from it. Whether the mail has items decides the room for the text, the caption
 * of the button and what take does. The panel changes no mail itself: it sends the request through
 * the mailbox and closes.
 */
#include "module/chat/mail/QNMailContent.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/chat/mail/MailRow.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/lists/QNSlidingLayer.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"
#include "module/model/ItemType.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace QNParts;
using namespace Quen::Msg;

namespace {

constexpr int kLayout = 1000;
constexpr int kTitle = 11001;
constexpr int kAttachmentsCaption = 20001;
constexpr int kSalutation = 20002;
constexpr int kAttachmentsField = 21517;
constexpr uint32_t kRoomInBag = 5;  // free cells that taking the attachments asks for
constexpr int kListPriority = 40;
const Rect kTextArea{33, 120, 356, 434};
constexpr float kRoomOverAttachments = 88;
constexpr float kThumbRoom = 18;  // for the scroll bar

QNAward::Look lookOf(const Item& item) {
  if (item.type() == ITEM_TYPE_YUELI) return {};  // insight stands there by its count alone
  QNAward::Look look = QNAward::getLook(item.type(), item.id());
  if (item.type() == ITEM_TYPE_GOLD) look.name = say("pay_gold");
  return look;
}

}  // namespace

bool QNMailContent::init(NewMailBody* body, const std::string& title) {
  // Set before the table is created, since countCells and makeCell read body_. A null body makes
  // init fail.
  body_ = body;
  if (!body || !load("panelkit/youjian_xiao.json", Fit::Parent, kLayout)) return false;
  QNAward::loadIcons();
  setButtons({{kTake, &QNMailContent::take}});
  setText(kTitle, QNShortText::line(title, 12));
  setText(kSalutation, QNFormat::text(say("mailtou"), ownRole::name()));
  addText();
  if (body->message().item().empty()) {
    // Without items the button keeps its handler and only its caption changes: take then does
    // nothing but close the panel.
    setShown(kAttachmentsCaption, false);
    setShown(kAttachmentsField, false);
    setText(kTake, say("closeText"));
  }
  TableView* list = add(this, TableView::create(this, Size{376, 319}), {{25, 110}, kCorner, 2, kList});
  list->setTouchPriority(kListPriority);
  list->setEvents(this);
  list->highlight(0);
  return setModal(50, kTake);
}

// A text that is too long for its room scrolls there; else the attachments would lie over it.
void QNMailContent::addText() {
  const MailBody& mail = body_->message();
  // The area runs from y = 120 to 554. Without items the text may use all 434; with items only the
  // top 88, from 466 up, which stays clear of the list that ends at 110 + 319 = 429.
  const float room = mail.item().empty() ? kTextArea.size.height : kRoomOverAttachments;
  // The width is fixed and the height left at 0, so the label's own height tells how much room the
  // wrapped text needs.
  Label* text = Label::create(mail.body(), QNLabelTTF::kPlainFont, 20, {kTextArea.size.width, 0}, HAlign::Left);
  if (text->getContentSize().height <= room) {
    add(this, text, {{kTextArea.minX(), kTextArea.maxY()}, kTopLeft, 1});
    return;
  }
  QNSlidingLayer* area = add(this, QNSlidingLayer::create(), {{kTextArea.minX(), kTextArea.maxY() - room}, kCorner, 1});
  area->setDisplayRec({0, 0, kTextArea.size.width + kThumbRoom, room});
  area->setOpensAtTop(true);
  area->setTouchPriority(kListPriority - 1);
  area->addChildToSlideLayer(text);
  area->updateAlgin();
}

void QNMailContent::take() {
  if (!body_->message().item().empty()) {
    // Without the free cells no request goes out and the mail stays in the mailbox, so it can be
    // opened again later.
    if (items().bagIsFull(kRoomInBag)) {
      // The box goes on the main scene because this panel is removed a moment later and would take
      // the box with it.
      tipsBox(hub().getMainScene(), say("bag full"));
    } else {
      mailbox().askTakeAwardFromMail(body_->message().id());
    }
  }
  remove();
}

TableCell* QNMailContent::makeCell(TableView* table, int index) {
  const Size size = getCellSize(table, index);
  MailRow* row = MailRow::takeFrom(table, size, kPlate);
  const Item& item = body_->message().item(index);
  const QNAward::Look look = lookOf(item);
  const float y = size.height / 2;
  const std::string count = say("Operator_Multiple") + std::to_string(item.count());
  label(row, look.name, {.size = 26, .color = colors::kBrown, .room = 128}, {{120, y}, kLeft, 10, kName});
  label(row, count, {.size = 26, .color = colors::kBrightRed, .room = 116}, {{253, y}, kLeft, 10, kCount});

  Sprite* frame = picture(row, "panelkit/public/tubiaokuang_xiao.png", {{5, y + 1}, kLeft, 10, kFrame});
  // An empty icon name, as lookOf returns for ITEM_TYPE_YUELI, leaves a row with name, count and
  // bare frame.
  Sprite* icon = look.icon.empty() ? nullptr : picture(frame, look.icon, {middleOf(frame), kMiddle, 0, kIcon});
  if (!icon) return row;
  icon->setScale(QNAward::kSmall);
  if (isItem(item.type())) {
    QNQualityIcon::AddQualityIconByIdAndType(icon, item.id(), item.type(), this);
  }
  return row;
}
