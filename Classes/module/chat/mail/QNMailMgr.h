#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "module/model/MessageRecord.h"
#include "pb/mail.pb.h"

class CCSvrMsg;

using NewMailBody = MessageRecord<Quen::Msg::MailBody>;

// What the list shows of a mail.
class NewMailHead : public MessageRecord<Quen::Msg::MailHead> {
 public:
  using MessageRecord::MessageRecord;
  static NewMailHead* create(const Quen::Msg::MailHead& head = {}) { return engine::make<NewMailHead>(head); }

  engine::Ptr<NewMailBody> body;  // null until the mail has been opened
};

// The mailbox: the heads of all mails, oldest first, and the bodies of those that were opened. Mail is only read
// here; taking a mail's attachments also deletes it.
class QNMailMgr {
 public:
  static constexpr const char* kChanged =
      "QNMSG_MAILSENDED";  // posted when the number of unread mails may have changed

  void reqMailInfo();
  void reqOpenMail(uint64_t id);
  void askTakeAwardFromMail(uint64_t id);
  void proccessRsp(const CCSvrMsg& message);

  int getMailCount() const { return static_cast<int>(mails_.size()); }
  unsigned getNoOpenMailNum() const;
  uint64_t getMailIDByIndex(int index) const;              // 0 when there is none
  const NewMailHead* getMailDataByIndex(int index) const;  // null when there is none
  int findIndexByMailID(uint64_t id) const;                // -1 when there is none
  // Whether a mail of that id and time is there. `index` is its place, or the place where it belongs.
  bool findMailIndexByHeadData(const Quen::Msg::MailHead& head, int& index) const;

  // A file in "gameUI/mail/", and the colours that go with it.
  static std::string getMailIconNameByMailStatus(int status, engine::Color3& titleColor, engine::Color3& dateColor);

 private:
  void replaceAll(const Quen::Msg::MailListQryRsp& list);
  void change(const Quen::Msg::MailListNotify& news);
  void open(const Quen::Msg::MailBody& body);
  void add(const Quen::Msg::MailHead& head);
  void remove(uint64_t id);

  std::vector<engine::Ptr<NewMailHead>> mails_;
};
