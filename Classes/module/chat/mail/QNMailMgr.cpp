/*
 * Holds the list of mail heads, sends the requests about them and applies the server's answers.
 * proccessRsp hands each answer to a method that changes mails_ first and only then tells the open
 * panel, or observers through kChanged, since both read the mailbox again when told. mails_ stays
 * sorted by time because add is the one way in, and the binary search in findMailIndexByHeadData
 * relies on that order.
 */
#include "module/chat/mail/QNMailMgr.h"

#include <algorithm>

#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/text/Colors.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

QNMailSystem* openPanel() { return hud::find<QNMailSystem>(panelTags::kMail); }

void renewPanel() {
  // With the panel closed there is nothing to renew; it reads the mailbox when it is opened.
  if (QNMailSystem* panel = openPanel()) panel->updateMail();
}

}  // namespace

// --- requests

void QNMailMgr::reqMailInfo() { Quen::JustSendTheMsg(CS_MSG_MAIL_LIST_QRY); }

void QNMailMgr::reqOpenMail(uint64_t id) {
  CltMsg request;
  request.mutable_msgbody()->mutable_openmail()->set_id(id);
  Quen::sendMsg(request, CS_MSG_OPEN_MAIL);
}

void QNMailMgr::askTakeAwardFromMail(uint64_t id) {
  CltMsg request;
  request.mutable_msgbody()->mutable_takemailitems()->set_id(id);
  request.mutable_msgbody()->mutable_deletemail()->set_id(id);
  Quen::sendMsg(request, CS_MSG_TAKE_MAIL_ITEMS);
}

// --- answers

void QNMailMgr::proccessRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  if (id == CS_MSG_MAIL_LIST_QRY && body.has_maillistqry()) replaceAll(body.maillistqry());
  if (id == CS_MSG_MAIL_LIST_NOTIFY) change(body.maillist());
  if (id == CS_MSG_OPEN_MAIL && body.has_openmail()) open(body.openmail().mail());
  if (id == CS_MSG_TAKE_MAIL_ITEMS) {
    remove(body.takemailitems().id());
    renewPanel();
  }
}

void QNMailMgr::replaceAll(const MailListQryRsp& list) {
  // Without this, add would refuse each head that is already known. Bodies go with their heads, so
  // an opened mail has to be asked for again.
  mails_.clear();
  for (const MailHead& head : list.mailheadlist()) add(head);
  if (!mails_.empty()) notifications::post(kChanged);
  renewPanel();
}

void QNMailMgr::change(const MailListNotify& news) {
  // An unset protobuf field reads as an empty message, so a notice without content ends here.
  if (news.id().empty() && news.mailheadlist().empty()) return;
  // Removal comes before adding, so an id in both lists is replaced: mail 7 goes and comes back
  // with its new state, but without its body.
  for (const uint64_t id : news.id()) remove(id);
  for (const MailHead& head : news.mailheadlist()) {
    // 0 is what getMailIDByIndex returns for no mail, so it cannot serve as an id.
    if (head.id() != 0) add(head);
  }
  notifications::post(kChanged);
  renewPanel();
}

// The mail counts as read even if the panel has closed meanwhile: its body is kept and never asked for again.
void QNMailMgr::open(const MailBody& body) {
  const int index = findIndexByMailID(body.id());
  if (index < 0) return;
  NewMailHead& mail = *mails_[static_cast<size_t>(index)];
  // The body must be in place before openMailContent below, which refuses a mail without one.
  mail.body = make<NewMailBody>(body);
  MailHead& head = mail.message();
  if (head.mstate() == MAIL_STATE_UNREAD_WITH_ITEMS) head.set_mstate(MAIL_STATE_READ_WITH_ITEMS);
  if (head.mstate() == MAIL_STATE_UNREAD) head.set_mstate(MAIL_STATE_READ);
  if (QNMailSystem* panel = openPanel()) {
    panel->setMailOpenByMailIndex(index);
    panel->openMailContent(body.id());
  }
  notifications::post(kChanged);
}

void QNMailMgr::add(const MailHead& head) {
  int index = 0;
  // When the mail is not there yet, the search has set index to the place where it belongs.
  if (findMailIndexByHeadData(head, index)) return QNModel::writeToLogFile("error!!! mail is here!!");
  mails_.emplace(mails_.begin() + index, NewMailHead::create(head));
}

void QNMailMgr::remove(uint64_t id) {
  const int index = findIndexByMailID(id);
  if (index < 0) return QNModel::writeToLogFile("error!!! mail is not find!!");
  mails_.erase(mails_.begin() + index);
}

// --- looking

unsigned QNMailMgr::getNoOpenMailNum() const {
  return static_cast<unsigned>(std::ranges::count_if(mails_, [](const Ptr<NewMailHead>& mail) {
    const MailState state = mail->message().mstate();
    return state == MAIL_STATE_UNREAD || state == MAIL_STATE_UNREAD_WITH_ITEMS;
  }));
}

uint64_t QNMailMgr::getMailIDByIndex(int index) const {
  const NewMailHead* mail = getMailDataByIndex(index);
  return mail ? mail->message().id() : 0;
}

const NewMailHead* QNMailMgr::getMailDataByIndex(int index) const {
  // -1 gives null, so the result of findIndexByMailID can be passed on unchecked.
  return index >= 0 && index < getMailCount() ? mails_[static_cast<size_t>(index)].get() : nullptr;
}

int QNMailMgr::findIndexByMailID(uint64_t id) const {
  // The order is by time, not by id, so this has to look through the whole list.
  const auto found = std::ranges::find(mails_, id, [](const auto& mail) { return mail->message().id(); });
  return found == mails_.end() ? -1 : static_cast<int>(found - mails_.begin());
}

bool QNMailMgr::findMailIndexByHeadData(const MailHead& head, int& index) const {
  // With times 10, 20, 20, 30, a new mail of time 20 searches places 1 and 2, finds no such id and
  // gets index 3, after its equals. For time 25 the range is empty and also lies at 3.
  const auto ofThatTime =
      std::ranges::equal_range(mails_, head.time(), {}, [](const auto& mail) { return mail->message().time(); });
  const auto found = std::ranges::find(ofThatTime, head.id(), [](const auto& mail) { return mail->message().id(); });
  index = static_cast<int>(found - mails_.begin());
  return found != ofThatTime.end();
}

std::string QNMailMgr::getMailIconNameByMailStatus(int status, Color3& titleColor, Color3& dateColor) {
  // Relies on the read states lying side by side in the enum. A state outside that range gets the
  // look of an unread mail.
  if (status >= MAIL_STATE_READ && status <= MAIL_STATE_READ_3) {
    titleColor = dateColor = {26, 133, 67};
    return status == MAIL_STATE_READ_WITH_ITEMS ? "openHaveMail.png" : "openMail.png";
  }
  titleColor = {198, 13, 10};
  dateColor = colors::kWhite;
  return status == MAIL_STATE_UNREAD_WITH_ITEMS ? "closeHaveMail.png" : "closeMail.png";
}
