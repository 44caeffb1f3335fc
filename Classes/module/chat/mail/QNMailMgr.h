#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "module/model/MessageRecord.h"
#include "pb/mail.pb.h"

class CCSvrMsg;

using NewMailBody = MessageRecord<Quen::Msg::MailBody>;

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
  static constexpr const char* kChanged = "QNMSG_MAILSENDED";  // the number of unread mails may be another

  void reqMailInfo();
  void reqOpenMail(uint64_t id);
  void askTakeAwardFromMail(uint64_t id);
  void proccessRsp(const CCSvrMsg& message);

  int getMailCount() const { return static_cast<int>(mails_.size()); }
  unsigned getNoOpenMailNum() const;
  uint64_t getMailIDByIndex(int index) const;              // 0 when there is none
  const NewMailHead* getMailDataByIndex(int index) const;  // null when there is none
  int findIndexByMailID(uint64_t id) const;                // -1 when there is none
  // True with the place of the mail of that id and time; false with the place where it would go.
  bool findMailIndexByHeadData(const Quen::Msg::MailHead& head, int& index) const;

  // A file in "gameUI/mail/".
  static std::string getMailIconNameByMailStatus(int status, engine::Color3& titleColor, engine::Color3& dateColor);

 private:
  void replaceAll(const Quen::Msg::MailListQryRsp& list);
  void change(const Quen::Msg::MailListNotify& news);
  void open(const Quen::Msg::MailBody& body);
  void add(const Quen::Msg::MailHead& head);
  void remove(uint64_t id);

  std::vector<engine::Ptr<NewMailHead>> mails_;
};
