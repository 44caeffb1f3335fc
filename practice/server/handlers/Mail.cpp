/*
 * Keeps a mailbox for each role: writes mails into it, lists and opens them, and hands out what is
 * attached. Every mail goes through sendMail, whether it is a welcome, a later gift or a meal. The
 * first look into the box writes the welcome mails, and entering the game starts a timer for the
 * meals that sets itself again after each one.
 */
#include "practice/server/handlers/Mail.h"

#include <algorithm>

#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice {

// Ids come from the box's own counter and are not used again after a mail is gone. The game gets
// just the head; the text and the attachments follow when the mail is opened.
void sendMail(World& world, Reply& reply, const std::string& title, const std::string& text,
              const Awards& attachments) {
  Mailbox& box = world.ofRole<Mailbox>();
  MailHead head;
  head.set_id(box.nextId++);
  head.set_title(title);
  head.set_sender("系统");
  head.set_time(static_cast<uint32_t>(world.now()));
  head.set_mstate(attachments.empty() ? MAIL_STATE_UNREAD : MAIL_STATE_UNREAD_WITH_ITEMS);
  box.mails.push_back({head, text, attachments});
  *reply.add(CS_MSG_MAIL_LIST_NOTIFY).mutable_maillist()->add_mailheadlist() = head;
}

}  // namespace practice

namespace practice::handlers {

namespace {

constexpr int kNoSuchMail = 0x28001;
constexpr uint32_t kWelcomeGift = 624001;  // award lists
constexpr uint32_t kLaterGift = 624002;
constexpr int kUntilNextMail = 90'000;  // milliseconds

void welcome(World& world, Reply& reply) {
  // The notices are dropped, since the list that is about to be answered holds these mails
  // already.
  Reply unheard;
  sendMail(world, unheard, "欢迎来到桃花坞",
           "仙路漫漫，有缘同行。\n点左下角的按钮可以与各路道友交谈；点他们的名字，还能私聊或加为好友。");
  sendMail(world, unheard, "一份见面礼", "初来乍到，盘缠总是不嫌多的。这几样东西请收下。", awardsOfList(kWelcomeGift));
  // Runs after the request has been answered, so it uses the world and the reply it is handed, not
  // those of welcome.
  reply.after(kUntilNextMail, [](World& then, Reply& later) {
    sendMail(then, later, "村长捎来的包裹", "修行辛苦，记得歇一歇。", awardsOfList(kLaterGift));
  });
}

void list(const CltMsg&, World& world, Reply& reply) {
  // The exchange sets the flag and yields its old value, so the welcome is written once for each
  // box, and before the list is built.
  if (!std::exchange(world.ofRole<Mailbox>().welcomed, true)) welcome(world, reply);
  MailListQryRsp& answer = *reply.add().mutable_maillistqry();
  for (const Mail& mail : world.ofRole<Mailbox>().mails) *answer.add_mailheadlist() = mail.head;
}

// Null when the request has been refused.
Mail* find(World& world, Reply& reply, uint64_t id) {
  for (Mail& mail : world.ofRole<Mailbox>().mails) {
    if (mail.head.id() == id) return &mail;
  }
  reply.refuse(kNoSuchMail);
  return nullptr;
}

void open(const CltMsg& request, World& world, Reply& reply) {
  Mail* mail = find(world, reply, request.msgbody().openmail().id());
  if (!mail) return;
  mail->head.set_mstate(mail->attachments.empty() ? MAIL_STATE_READ : MAIL_STATE_READ_WITH_ITEMS);
  MailBody& body = *reply.add().mutable_openmail()->mutable_mail();
  body.set_id(mail->head.id());
  body.set_body(mail->text);
  describe(mail->attachments, *body.mutable_item());
}

void take(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().takemailitems().id();
  const Mail* mail = find(world, reply, id);
  // A refused gift leaves the mail in the box, to be tried again.
  if (!mail || !give(world, reply, Awards(mail->attachments))) return;
  std::erase_if(world.ofRole<Mailbox>().mails, [id](const Mail& each) { return each.head.id() == id; });
  reply.add().mutable_takemailitems()->set_id(id);
}

// Who is in the game at noon or at six gets stamina; the game looks into the box at those hours.
void awaitMeal(World& world, Reply& reply) {
  constexpr uint32_t kMealStamina = 50;
  const int64_t wait = std::min(world.millisecondsUntil(12), world.millisecondsUntil(18));
  // A day has 86,400,000 milliseconds, which fits an int.
  reply.after(static_cast<int>(wait), [](World& then, Reply& later) {
    // A role that enters twice before noon has two timers running. The first to fire stores the
    // hour and sends the meal; the second finds the same hour stored and ends without setting
    // itself again, so one timer remains.
    if (std::exchange(then.ofRole<Mailbox>().lastMeal, then.now() / kHour) == then.now() / kHour) return;
    sendMail(then, later, "开饭了", "吃饱了才有力气修行。", {{Award::kStamina, 0, kMealStamina}});
    awaitMeal(then, later);
  });
}

}  // namespace

extern const Feature mail = {
    .answers = {{CS_MSG_MAIL_LIST_QRY, list}, {CS_MSG_OPEN_MAIL, open}, {CS_MSG_TAKE_MAIL_ITEMS, take}},
    .entered = awaitMeal,
};

}  // namespace practice::handlers
