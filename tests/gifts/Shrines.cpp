// The prayer altar, and worship at the shrine of fortune.

#include "GiftsTest.h"
#include "module/jishen/QNJiShen.h"
#include "module/qishengtan/QNqishengtan.h"
#include "practice/server/Awards.h"
#include "practice/server/Player.h"

using namespace engine;
using namespace Quen::Msg;
using practice::World;

namespace {

class Shrines : public GiftsTest {};

TEST_F(Shrines, ADealWaitsUntilACardIsPicked) {
  // One free prayer is all this test has: the badge goes from 1 to 0 with it, and the prayer at
  // the end has to be paid for.
  enterAdvanced([](World& world) { world.ofRole<practice::Shrines>().freePrayers = 1; });
  EXPECT_EQ(badge(buttonTags::kAltar), 1);
  const auto tapAltar = [&](int tag) {
    tapButton(panel<QNqishengtan>(), tag);
    skip(0.8);
  };
  const auto showsInfo = [] {
    int shown = 0;
    // Takes the tags from kFirstName to kLastInfo as one unbroken run, so widgetOf must find a
    // widget for each. The sum is 0 before a deal and 6 once the cards lie there.
    for (int tag = QNqishengtan::kFirstName; tag <= QNqishengtan::kLastInfo; ++tag) {
      shown += widgetOf(panel<QNqishengtan>(), tag)->isVisible();
    }
    return shown;
  };
  tapHud(buttonTags::kAltar);
  EXPECT_EQ(showsInfo(), 0);
  tapAltar(QNqishengtan::kPray);
  EXPECT_EQ(showsInfo(), 6);
  // Read now, because the panel is closed and opened again before the card is picked, and the
  // notice must still give this name.
  const std::string third = textOf(panel<QNqishengtan>(), QNqishengtan::kFirstName + 2);
  tapAltar(QNqishengtan::kClose);
  EXPECT_EQ(badge(buttonTags::kAltar), 0);

  tapHud(buttonTags::kAltar);
  tapAltar(QNqishengtan::kPray);
  // The deal from before the closing is still open, so praying again brings a notice and the
  // number of requests stays at 1.
  EXPECT_EQ(takeNotice(), text("qishengtanTips"));
  EXPECT_EQ(sent(CS_MSG_CARD_ROLL_INFO).size(), 1u);
  SingleAwardItem card;
  // The card is looked up on the server before the pick. Index 2 there is the card under
  // kFirstCard + 2, so the name, the item and the count can be checked against each other.
  server.change([&](World& world) { card = world.ofRole<practice::Shrines>().cards.at(2); });
  const uint64_t had = owned(card.itemcfgid());
  tapAltar(QNqishengtan::kFirstCard + 2);
  EXPECT_EQ(takeNotice(), "恭喜你获得了" + third);
  EXPECT_EQ(owned(card.itemcfgid()), had + static_cast<uint64_t>(card.count()));

  const uint32_t before = gold();
  // The pick has ended the deal and the free prayer is used up, so the next one costs the 20 that
  // the panel shows.
  EXPECT_EQ(textOf(panel<QNqishengtan>(), 20003), "20");
  tapAltar(QNqishengtan::kPray);
  EXPECT_EQ(gold(), before - 20);
}

TEST_F(Shrines, TheIconsFollowAnAnswerThatComesAfterClosing) {
  enterAdvanced([](World& world) { world.ofRole<practice::Shrines>().freePrayers = 2; });
  const std::tuple<int, int, int> shrines[] = {{buttonTags::kAltar, QNqishengtan::kPray, QNqishengtan::kClose},
                                               {buttonTags::kWorship, QNJiShen::kForCopper, QNJiShen::kClose}};
  for (const auto& [button, pray, close] : shrines) {
    const int before = badge(button);
    tapHud(button);
    // Set after the panel has opened, so that the answer to the prayer is the one that comes late:
    // the panel is closed by then, and the badge has to drop without its help. Going back to 0
    // afterwards lets the second shrine open without delay.
    server.delay(1000);
    tapButton(panel<QNPanel>(), pray);
    tapButton(panel<QNPanel>(), close);
    skip(3);
    server.delay(0);
    EXPECT_EQ(badge(button), before - 1) << button;
  }
}

TEST_F(Shrines, NobodyPraysBeforeTheServerHasToldOfTheTable) {
  enterAdvanced();
  server.ignore(CS_MSG_CARD_ROLL_INFO);
  server.ignore(CS_MSG_CARD_ROLL_AWARD_INFO);
  tapHud(buttonTags::kAltar);
  // The numbers are totals. Two taps right after opening send nothing, as the table is still
  // awaited. After a further wait of 3 the panel no longer holds out for it: the next two taps
  // send one request, the second tap being held back while the first is unanswered.
  for (const size_t prayers : {0u, 1u}) {
    for (int tap = 0; tap < 2; ++tap) {
      tapButton(panel<QNqishengtan>(), QNqishengtan::kPray);
      skip(0.8);
    }
    EXPECT_EQ(sent(CS_MSG_CARD_ROLL_INFO).size(), prayers);
    skip(3);
  }
}

TEST_F(Shrines, ASlowAnswerNamesTheCardThatWasTappedFirst) {
  enterAdvanced();
  server.ignore(CS_MSG_CARD_ROLL_SELECT_AWARD);
  tapHud(buttonTags::kAltar);
  QNqishengtan* altar = panel<QNqishengtan>();
  tapButton(altar, QNqishengtan::kPray);
  skip(1);
  tapButton(altar, QNqishengtan::kFirstCard + 1);
  skip(3.5);  // never answered
  // The wait for card 1 is over by now, so card 0 goes out as the second request. Card 2 is tapped
  // while that one is open and is not sent, which leaves 2 in all.
  for (const int card : {0, 2}) tapButton(altar, QNqishengtan::kFirstCard + card);
  EXPECT_EQ(sent(CS_MSG_CARD_ROLL_SELECT_AWARD).size(), 2u);
  receive(CS_MSG_CARD_ROLL_SELECT_AWARD,
          [](SvrMsgBody& body) { body.mutable_cardrollselectawardrsp()->set_selectresult(0); });
  // The answer holds a result and no card, so the panel has to remember which card it asked for:
  // card 0, although card 2 was tapped last.
  EXPECT_EQ(notice(), "恭喜你获得了" + textOf(altar, QNqishengtan::kFirstName));
}

TEST_F(Shrines, AFourthCardIsNotDealt) {
  enterAdvanced();
  tapHud(buttonTags::kAltar);
  receive(CS_MSG_CARD_ROLL_INFO, [](SvrMsgBody& body) {
    for (int i = 0; i < 4; ++i) *body.mutable_cardinfo()->add_items() = practice::toMessage({2, 2001, 1});
  });
  skip(1);
  // The third card shows that the deal was laid out at all; the pray button must not have received
  // the icon of the fourth item.
  EXPECT_TRUE(buttonOf(panel<QNqishengtan>(), QNqishengtan::kFirstCard + 2)->getChildByTag(QNqishengtan::kIcon));
  EXPECT_FALSE(buttonOf(panel<QNqishengtan>(), QNqishengtan::kPray)->getChildByTag(QNqishengtan::kIcon));
}

TEST_F(Shrines, WorshipIsFreeUnderTheGuideThenCostsUntilNoneIsLeft) {
  enterStory(30, {}, 20);
  EXPECT_EQ(badge(buttonTags::kWorship), 3);
  // Begun before the panel opens, since the price of 0 is read as soon as it is there.
  guides().setStepIsBegin(292);
  tapHud(buttonTags::kWorship);
  QNJiShen* shrine = panel<QNJiShen>();
  EXPECT_EQ(textOf(shrine, QNJiShen::kCopperCost), "0");
  const std::pair<int, std::string> prayers[] = {{QNJiShen::kForExperience, "财神显灵，获得2500经验！"},
                                                 {QNJiShen::kForCopper, "财神显灵，获得8000铜钱！"},
                                                 {QNJiShen::kForExperience, "财神显灵，获得2500经验！"},
                                                 {QNJiShen::kForCopper, text("maxJishenCount")}};
  for (const auto& [button, said] : prayers) {
    tapButton(shrine, button);
    EXPECT_EQ(takeNotice(), said);
    // The first prayer is for experience, yet the price for copper rises from 0 to 10 as well: the
    // free prayer is one for the whole shrine, not one of each kind.
    EXPECT_EQ(textOf(shrine, QNJiShen::kCopperCost), "10");
  }
  // Three prayers were there and three were sent. The fourth tap is turned down by the client
  // itself with a notice.
  EXPECT_EQ(sent(CS_MSG_WORSHIP).size(), 3u);
  EXPECT_EQ(copper(), 18000u);
  EXPECT_EQ(gold(), 70u);
  tapButton(shrine, QNJiShen::kClose);
  EXPECT_FALSE(hudButton(buttonTags::kWorship));
}

TEST_F(Shrines, ARefusedPrayerLeavesTheCountOfTheShrine) {
  enterAdvanced();
  server.answer(CS_MSG_WORSHIP, [](auto&, auto&, practice::Reply& reply) {
    WorshipRsp& answer = *reply.add().mutable_worshiprsp();
    answer.set_stat(1);
    // A refusal carries a count too, here 0. It must not be taken over: the text of kLeft is
    // compared with the one from before.
    answer.set_count(0);
  });
  tapHud(buttonTags::kWorship);
  const std::string left = textOf(panel<QNJiShen>(), QNJiShen::kLeft);
  for (int time = 0; time < 2; ++time) {
    tapButton(panel<QNJiShen>(), QNJiShen::kForCopper);
    EXPECT_EQ(takeNotice(), text("jishenshibai"));
  }
  EXPECT_EQ(textOf(panel<QNJiShen>(), QNJiShen::kLeft), left);
  // Both taps went out, so a refusal ends the waiting and the next prayer may be tried at once.
  EXPECT_EQ(sent(CS_MSG_WORSHIP).size(), 2u);
}

TEST_F(Shrines, FortuneComesBackWithANewVipLevelAndANewDay) {
  // Uses up the whole allowance, which is 3 plus the VIP level. At level 2 that would be 5 of 5;
  // one level more makes it 6 and leaves the 1 expected below.
  enterAdvanced([](World& world) { world.ofRole<practice::Shrines>().worships = 3 + world.role().viplevel(); });
  EXPECT_FALSE(hudButton(buttonTags::kWorship));
  server.act([](World& world, practice::Reply& reply) { gain(world, reply, ROLE_ATTR_VIP_LEVEL, 1); });
  skip(0.2);
  tapHud(buttonTags::kWorship);
  EXPECT_EQ(textOf(panel<QNJiShen>(), QNJiShen::kLeft), "1");
  // Comes unasked while the panel is open, as on a new day. The count in this message is what is
  // left, not what has been used, and the panel shows it without being reopened.
  receive(CS_MSG_QRY_WORSHIP, [](SvrMsgBody& body) { body.mutable_worship()->set_count(8); });
  EXPECT_EQ(textOf(panel<QNJiShen>(), QNJiShen::kLeft), "8");
}

}  // namespace
