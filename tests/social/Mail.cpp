/*
 * Takes mail from its arrival to the removal of its attachments, partly with the practice server's
 * two letters and partly with lists made up here. Heads come first, either as a full list or as a
 * change to it; the text follows when a letter is opened. The tests compare the model's order with
 * the rows and the unread count on the icon. They also cover a full bag, a list that changes while
 * somebody scrolls, and the hours at which mail is asked for again.
 */
#include "practice/server/handlers/Mail.h"

#include "QNMessageBox.h"
#include "engine/base/Notifications.h"
#include "module/chat/mail/QNMailContent.h"
#include "module/chat/mail/QNMailIcon.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/lists/QNSlidingLayer.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/Items.h"
#include "social/Social.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class Mails : public Social<> {
 protected:
  using Heads = std::vector<std::pair<uint64_t, uint32_t>>;  // id and time
  using Ids = std::vector<uint64_t>;

  static QNMailSystem* list() { return panel<QNMailSystem>(); }
  static QNMailContent* view() { return panel<QNMailContent>(); }
  // The texts on the icon. There are none when nothing is unread, so tests compare with an empty
  // list and not with "0".
  static Texts count() { return textsOf(panel<QNMailIcon>()); }
  // The button is tapped only if the list is closed, so letters can be opened one after the other.
  void open(const std::string& title) {
    if (!list()) tapHud(buttonTags::kMail);
    tapRow(list(), title);
  }

  // Makes unread heads whose title holds the id, by which the tests find their rows again.
  static void fill(const Heads& heads, google::protobuf::RepeatedPtrField<MailHead>& all) {
    for (const auto& [id, time] : heads) {
      MailHead& head = *all.Add();
      head.set_id(id);
      head.set_time(time);
      head.set_title("mail " + std::to_string(id));
      head.set_sender("");
      head.set_mstate(MAIL_STATE_UNREAD);
    }
  }
  // The answer to a query for the list: what it doesn't name is gone.
  void replace(const Heads& heads) {
    receive(CS_MSG_MAIL_LIST_QRY,
            [&](SvrMsgBody& body) { fill(heads, *body.mutable_maillistqry()->mutable_mailheadlist()); });
  }
  // A change to the list that is there: the heads are added and the ids in gone removed.
  void push(const Heads& heads, const Ids& gone = {}) {
    receive(CS_MSG_MAIL_LIST_NOTIFY, [&](SvrMsgBody& body) {
      fill(heads, *body.mutable_maillist()->mutable_mailheadlist());
      for (const uint64_t id : gone) body.mutable_maillist()->add_id(id);
    });
  }
  // Index by index until the model gives 0, its sign for no mail. An id of 0 would end the walk
  // early, so the model must not take one in.
  Ids ids() const {
    Ids all;
    while (const uint64_t id = model->getMailMgr()->getMailIDByIndex(static_cast<int>(all.size()))) all.push_back(id);
    return all;
  }
};

TEST_F(Mails, AreReadAndTaken) {
  enterAdvanced();
  EXPECT_EQ(count(), Texts{"2"});
  open("欢迎");
  EXPECT_EQ(count(), Texts{"1"});
  EXPECT_TRUE(shows(view(), "顾清影道友"));
  EXPECT_FALSE(shows(view(), "附件"));
  tapCaption(text("closeText"));
  EXPECT_FALSE(view());
  open("欢迎");  // its body is known
  EXPECT_TRUE(shows(view(), "仙路漫漫"));
  // Opened twice and asked for once, since the text stays with the model.
  EXPECT_EQ(sent(CS_MSG_OPEN_MAIL).size(), 1u);

  open("见面礼");
  EXPECT_TRUE(count().empty());
  for (const int tag : {QNMailIcon::kGlowTag, QNMailIcon::kDiscTag}) {
    EXPECT_FALSE(panel<QNMailIcon>()->getChildByTag(tag)->isVisible());
  }
  EXPECT_EQ(column(view(), QNMailContent::kName), (Texts{"铜钱", "元宝", "潜能", "聚灵丹", "精铁", "赤焰石·一"}));
  EXPECT_EQ(column(view(), QNMailContent::kCount), (Texts{"×5000", "×20", "×100", "×2", "×10", "×1"}));
  const uint32_t gold = ownRole::number(ROLE_GOLD);
  tapButton(view(), QNMailContent::kTake);
  const std::vector<CltMsgBody> taken = sent(CS_MSG_TAKE_MAIL_ITEMS);
  // One message both takes the attachments and deletes the letter, so the two ids must agree.
  ASSERT_EQ(taken.size(), 1u);
  EXPECT_EQ(taken[0].takemailitems().id(), 2u);
  EXPECT_EQ(taken[0].deletemail().id(), 2u);
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold + 20);
  EXPECT_EQ(column(list(), QNMailSystem::kTitle), Texts{"欢迎来到桃花坞"});
  // The text of a letter must not get into the log.
  EXPECT_EQ(log.count("仙路漫漫"), 0u);

  skip(90);
  EXPECT_EQ(count(), Texts{"1"});
  EXPECT_TRUE(shows(list(), "包裹"));
}

TEST_F(Mails, ScrollALongTextAboveTheirAttachments) {
  enterAdvanced();
  open("见面礼");
  EXPECT_FALSE(panel<QNSlidingLayer>());
  receive(CS_MSG_OPEN_MAIL, [&](SvrMsgBody& body) {
    MailBody& mail = *body.mutable_openmail()->mutable_mail();
    // Starts from the body already known, so that the id and the attachments stay, and replaces
    // just the text with nine lines.
    mail = model->getMailMgr()->getMailDataByIndex(1)->body->message();
    mail.set_body("一\n二\n三\n四\n五\n六\n七\n八\n九");
  });
  const auto* area = panel<QNSlidingLayer>();
  ASSERT_TRUE(area);
  // The sliding part has to end above the attachments, or a drag there would move the wrong one.
  EXPECT_GT(area->getPosition().y, listOf(view())->getBoundingBox().maxY());
  drag(area->toWindow({100, 10}), area->toWindow({100, 70}));
  EXPECT_GT(area->getSlidePosition(), 40);
}

TEST_F(Mails, StayWhileTheBagIsFull) {
  enterAdvanced([](practice::World& world) {
    // Counts the empty cells and fills them one by one until five are left.
    const auto free = std::ranges::count(world.things().bag, 0u, &PackageCell::itemnum);
    for (long left = free; left > 5; --left) practice::stock(world, ITEM_TYPE_EQUIP, 10111, 1);
  });
  open("见面礼");
  tapButton(view(), QNMailContent::kTake);
  EXPECT_EQ(notice(), text("bag full"));
  EXPECT_FALSE(view());
  // The client stops before asking the server, and the letter keeps its attachments.
  EXPECT_TRUE(sent(CS_MSG_TAKE_MAIL_ITEMS).empty());

  answer(QNMessageBox::kOk);
  server.act([](practice::World& world, practice::Reply& reply) {
    using practice::Award;
    // Stamina and insight take no cell, yet they are refused as well: the number of free cells
    // decides, not what is attached.
    sendMail(world, reply, "开饭了", "", {{Award::kStamina, 0, 50}, {Award::kYueli, 0, 8}});
  });
  step();
  open("开饭了");
  EXPECT_EQ(column(view(), QNMailContent::kName), (Texts{"体力", ""})) << "insight has no name here";
  tapButton(view(), QNMailContent::kTake);
  EXPECT_EQ(notice(), text("bag full")) << "whatever is attached";
  EXPECT_TRUE(sent(CS_MSG_TAKE_MAIL_ITEMS).empty());
}

TEST_F(Mails, StandOnceEachInTheOrderOfTheirTimes) {
  enterAdvanced();
  // Sorted by time, with equal times in the order of arrival and the repeated 2 once.
  // 4'000'000'000 exceeds a signed 32-bit number; read as one it would be negative and 5 would
  // come first.
  replace({{1, 30}, {2, 10}, {3, 20}, {4, 20}, {2, 10}, {5, 4'000'000'000}});
  EXPECT_EQ(ids(), (Ids{2, 3, 4, 1, 5}));
  EXPECT_EQ(log.count("mail is here"), 1u);
  // 6 goes between 10 and 20 by its time, the head with id 0 is ignored, 3 goes, and 99, which
  // nobody has, changes nothing.
  push({{6, 15}, {0, 1}}, {3, 99});
  EXPECT_EQ(ids(), (Ids{2, 6, 4, 1, 5}));

  const Heads ofOneTime = {{1, 7}, {2, 7}, {3, 7}, {4, 7}, {5, 7}};
  replace(ofOneTime);
  // The same heads again neither double nor reorder the list.
  push(ofOneTime);
  EXPECT_EQ(ids(), (Ids{1, 2, 3, 4, 5}));
}

TEST_F(Mails, FillScrolledRowsAndLeaveNoneWhenTheBoxIsEmpty) {
  enterAdvanced();
  tapHud(buttonTags::kMail);
  Heads heads;
  Texts titles;
  for (uint32_t id = 1; id <= 12; ++id) {
    // Seconds after midnight UTC on 5 March 2015; the date in the row has no leading zeros.
    heads.push_back({id, 1'425'513'600 + id});
    titles.push_back("mail " + std::to_string(id));
  }
  replace(heads);
  EXPECT_EQ(column(list(), QNMailSystem::kTitle), titles);
  EXPECT_EQ(column(list(), QNMailSystem::kDate).at(0), "2015-3-5");

  int told = 0;
  // An empty list must clear the rows although kChanged is not sent for it.
  notifications::observe(QNMailMgr::kChanged, {list(), [&told](Ref*) { ++told; }});
  replace({});
  EXPECT_TRUE(listOf(list())->getCells().empty());
  EXPECT_EQ(told, 0);
  // The observer refers to the local counter, so it has to go before the test returns.
  notifications::ignoreAll(list());
}

TEST_F(Mails, MoveOnlyForWhoStandsAtTheTopWhenANewOneComes) {
  enterAdvanced();
  tapHud(buttonTags::kMail);
  Heads heads;
  for (uint32_t id = 1; id <= 20; ++id) heads.push_back({id, id});
  replace(heads);
  TableView& rows = *listOf(list());
  // At the top the list follows: the newest letter is shown, as index 20 because the oldest has
  // index 0.
  push({{21, 21}});
  EXPECT_TRUE(shows(rows.getCell(20), "mail 21"));

  const auto placeOf = [&rows](const std::string& title) {
    for (const TableCell* row : rows.getCells()) {
      if (shows(row, title)) return row->toWindow({}).y;
    }
    return 0.0f;
  };
  // The least offset is the top, so this reads 500 units further down.
  rows.setOffset(rows.getMinOffset() + Vec2{0, 500});
  const float place = placeOf("mail 15");
  ASSERT_GT(place, 0);
  // A new letter, a new one while the oldest goes, the newest gone, and one below the reader gone.
  // Each changes the height on another side, and the row being read must stay.
  const struct {
    Heads come;
    Ids gone;
  } cases[] = {{{{22, 22}}, {}}, {{{23, 23}}, {1}}, {{}, {22}}, {{}, {13}}};
  for (const auto& each : cases) {
    push(each.come, each.gone);
    EXPECT_FLOAT_EQ(placeOf("mail 15"), place) << ids().size();
  }
  rows.setOffset(rows.getMaxOffset());
  // Leaves 19, 20, 21 and 23, fewer than fill the list, so the offset must return from the bottom
  // to the top.
  push({}, {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 15, 16, 17, 18});
  EXPECT_EQ(rows.getOffset(), rows.getMinOffset()) << "what fits hangs from the top";
}

TEST_F(Mails, CountAsReadWhenTheirTextComesAfterThePanelHasClosed) {
  enterAdvanced();
  // Asks without any panel, as if it had closed before the answer. The letter counts as read when
  // its text comes, with its attachments still to be taken.
  model->getMailMgr()->reqOpenMail(2);
  step();
  EXPECT_EQ(model->getMailMgr()->getMailDataByIndex(1)->message().mstate(), MAIL_STATE_READ_WITH_ITEMS);
  EXPECT_EQ(count(), Texts{"1"});
}

TEST_F(Mails, AreAskedForAgainAtNoonAndInTheEvening) {
  enterAdvanced();
  for (const int hours : {1, 6}) {
    forgetSent();
    // The shifts add up, one hour and then seven, and each passes one of the two moments, so each
    // pass expects a single query.
    model->serverTimeDiff += hours * 3600;
    skip(30);  // the daily calls come round one by one
    EXPECT_EQ(sent(CS_MSG_MAIL_LIST_QRY).size(), 1u);
  }
}

}  // namespace
