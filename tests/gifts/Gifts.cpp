// The login award, level gifts, gift codes, packages and the online gift.

#include "practice/server/handlers/Gifts.h"
#include "GiftsTest.h"
#include "QNSceneController.h"
#include "engine/base/Clock.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EditBox.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/gameHelper/loginAward/AwardSprite.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/openServerSale/QNActivation.h"
#include "module/openServerSale/QNLevelGift.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "practice/server/Awards.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"

using namespace engine;
using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

class Gifts : public GiftsTest {};

// --- login award

TEST_F(Gifts, TheLoginAwardOpensOnceFromLevel3AndGivesEachDayOnce) {
  // Three days have come and two awards are taken, so the third is due, but at level 2 it must not
  // show yet.
  enterNew([](World& world) {
    world.ofRole<practice::TaskBook>().storyDone = 30;
    world.role().set_level(2);
    world.ofRole<practice::GiftBook>().loginDays = 3;
    world.ofRole<practice::GiftBook>().loginAwardsTaken = 2;
  });
  EXPECT_FALSE(panel<QNLoginAward>());
  // Exactly the experience that level 2 asks for, which lifts the role to level 3.
  server.act([](World& world, Reply& reply) { gain(world, reply, ROLE_ATTR_EXP, practice::experienceFor(2)); });
  guides().sendInitMsg();
  skip(0.4);
  // Asks for the award once more after the guide has already brought it up. There must still be
  // one panel and not two.
  town()->enterLoginAward();
  ASSERT_EQ(findAll<QNLoginAward>(stage()).size(), 1u);

  // Days count from 1 and the sprites from 0, so day 3 is sprite 2.
  const auto isTaken = [](size_t day) {
    return findAll<AwardSprite>(stage()).at(day - 1)->getChildByTag(AwardSprite::kTakenMark)->isVisible();
  };
  EXPECT_TRUE(isTaken(2) && !isTaken(3));
  // Both taps reach the server, as the two requests show. Only day 3 may be given, since day 4 has
  // not come yet.
  for (int i = 0; i < 2; ++i) tapButton(panel<QNLoginAward>(), QNLoginAward::kTake);
  EXPECT_EQ(sent(CS_MSG_LOGIN_AWARD_GET).size(), 2u);
  EXPECT_TRUE(isTaken(3) && !isTaken(4));
  EXPECT_EQ(copper(), 11500u);
  EXPECT_EQ(owned(2102), 3u);
  enterAgain();
  EXPECT_FALSE(panel<QNLoginAward>());
}

TEST_F(Gifts, ADueLoginAwardWaitsForTheLevel) {
  // Enters anew with an award due and expects none at first, whatever the level. Each caller then
  // supplies what is still lacking.
  const auto comeAt = [this](uint32_t level) {
    enterNew([level](World& world) {
      world.ofRole<practice::TaskBook>().storyDone = 30;
      world.role().set_level(level);
      world.ofRole<practice::GiftBook>().loginAwardsTaken = 0;
    });
    EXPECT_FALSE(panel<QNLoginAward>());
  };
  const auto opens = [] { return panel<QNLoginAward>() != nullptr; };
  comeAt(2);
  // The level goes from 2 to 4 without stopping at 3, so the check has to be for at least 3 and
  // not for reaching exactly that.
  receive(CS_MSG_UNIT_ATTR_UPDATE, [this](SvrMsgBody& body) {
    body.mutable_unitattrupdate()->set_unitid(model->getRoleId());
    AttrInfo& level = *body.mutable_unitattrupdate()->add_newattr();
    level.set_type(ROLE_ATTR_LEVEL);
    level.set_value(4);
  });
  EXPECT_TRUE(await(opens, 3)) << "two levels at once";

  // The role's record is held back, so the client knows nothing of the level 9 when the login days
  // arrive.
  server.ignore(CS_MSG_ROLE_ALL_INFO);
  comeAt(9);
  RoleQryRsp role;
  // The record is copied from the server's world and delivered by hand, as the answer that was
  // ignored would have carried it.
  server.change([&](World& world) { role = world.role(); });
  receive(CS_MSG_ROLE_ALL_INFO,
          [&](SvrMsgBody& body) { *body.mutable_roleallinforsp()->add_roleallinfolist() = role; });
  EXPECT_TRUE(await(opens, 3)) << "the record comes after the days";
}

TEST_F(Gifts, TheLoginAwardIsTakenAlsoWhenThePlayerHasGoneOn) {
  enterAdvanced([](World& world) { world.ofRole<practice::GiftBook>().loginAwardsTaken = 2; });
  server.delay(1000);
  tapButton(panel<QNLoginAward>(), QNLoginAward::kTake);
  tapButton(panel<QNLoginAward>(), QNLoginAward::kClose);
  skip(0.3);
  // The answer to the take comes while another scene is on top and the panel is already closed. It
  // must still be noted, or the award would be offered again on return.
  Director::get().pushScene(Scene::create());
  skip(2);
  Director::get().popScene();
  skip(0.5);
  EXPECT_FALSE(panel<QNLoginAward>());
}

TEST_F(Gifts, ALoginAwardThatAPanelKeptAwayComesOnceTheTownIsFree) {
  enterAdvanced([](World& world) { world.ofRole<practice::GiftBook>().loginAwardsTaken = 2; });
  EXPECT_TRUE(panel<QNLoginAward>());
  // The first round ends with another scene as the next one, and the award must stay away. The
  // second ends with the town's own id and lets it open, which the tap after the loop relies on.
  for (const int place : {QNMainScene::kWorldBossScene, town()->getSceneId()}) {
    town()->closeAllLayerOnMainScene();
    town()->enterMarket(0);
    // Makes the award due while the market covers the town, so it has to wait.
    guides().sendInitMsg();
    skip(2);
    EXPECT_FALSE(panel<QNLoginAward>());
    model->messageBox("...", town());
    town()->closeAllLayerOnMainScene();
    skip(2);
    EXPECT_FALSE(panel<QNLoginAward>()) << "over a box";
    model->setNextSceneId(place);
    skip(4);
    EXPECT_EQ(panel<QNLoginAward>() != nullptr, place == town()->getSceneId());
  }
  // Once the player has closed the panel, it must not come back by itself, though the award is
  // still not taken.
  tapButton(panel<QNLoginAward>(), QNLoginAward::kClose);
  skip(5);
  EXPECT_FALSE(panel<QNLoginAward>());

  // Builds a condition for await that holds as soon as a child with this tag stands on the town.
  const auto opens = [](int tag) { return [tag] { return town()->getChildByTag(tag) != nullptr; }; };
  town()->guideStep = 331;  // smelting is new, and its button shines
  town()->moveEndCallBack();
  guides().sendInitMsg();
  EXPECT_TRUE(await(opens(panelTags::kBag), 3)) << "the award would end the introduction";
  town()->closeAllLayerOnMainScene();
  EXPECT_TRUE(await(opens(panelTags::kLoginAward), 3));

  town()->closeAllLayerOnMainScene();
  tapHud(buttonTags::kMarkets);
  town()->guideStep = 980;  // the mystery shop, which shines in this group
  town()->moveEndCallBack();
  town()->enterLoginAwardWhenIdle();
  tapButton(Vec2{500, 230});  // closes the group
  EXPECT_TRUE(await(opens(panelTags::kLoginAward), 10));

  town()->closeAllLayerOnMainScene();
  town()->enterMarket(0);
  guides().sendInitMsg();
  skip(1);
  town()->closeAllLayerOnMainScene();
  // The walk begins when the town has just become free and the award is waiting. The dialog at the
  // end of the walk has to come first.
  model->runToStageObj(1000004);  // two seconds away
  EXPECT_TRUE(await(opens(panelTags::kNpcDialog), 10)) << "behind the award nobody is met";

  skip(0.4);
  town()->closeAllLayerOnMainScene();
  // The last walk ended at this person, so the player is put elsewhere to have a way to go again.
  // This time the award falls due during the walk.
  town()->getPlayer()->setPosition(550, 290);
  model->runToStageObj(1000004);
  guides().sendInitMsg();  // again: the server was busy when the role came
  EXPECT_TRUE(await(opens(panelTags::kNpcDialog), 10));
}

TEST_F(Gifts, LargeAmountsAreWrittenInTenThousands) {
  // Below 10000 the number stays as it is. From there on it is divided by 10000, 25000 giving 2.5,
  // and a whole result has no decimal: 30000 gives 3.
  EXPECT_EQ(AwardSprite::formatAmount(9999), "9999");
  EXPECT_EQ(AwardSprite::formatAmount(25000), "2.5万");
  EXPECT_EQ(AwardSprite::formatAmount(30000), "3万");
}

// --- level gifts

TEST_F(Gifts, EachRowTakesItsOwnLevelGift) {
  enterAdvanced([](World& world) { world.role().set_job(2); });
  EXPECT_EQ(badge(buttonTags::kLevelGift), 4);
  tapHud(buttonTags::kLevelGift);
  const uint32_t before = gold();
  // The order of the rows is not that of the ids: row 5 holds gift 6 and row 0 holds gift 5. A
  // button that took its id from the row would ask for the wrong gift.
  list()->scrollToIndex(5);  // what takes longest stands last
  tapButton(buttonSaying(list()->getCell(5), "领取"));
  EXPECT_EQ(sent(CS_MSG_LEVEL_GIFT_GET).at(0).levelgiftinfo().itemconfid(), 6u);
  EXPECT_EQ(takeNotice(), "等级不够。");

  list()->scrollToIndex(0);
  EXPECT_TRUE(shows(list()->getCell(0), "潜能")) << "only for this job";
  // Clears the refused request, so that the list of ids below shows just this take and the query
  // that follows it.
  forgetSent();
  tapButton(buttonSaying(list()->getCell(0), "领取"));
  EXPECT_EQ(sentIds(), (std::vector<int>{CS_MSG_LEVEL_GIFT_GET, CS_MSG_LEVEL_GIFT_QRY}));
  EXPECT_EQ(sent(CS_MSG_LEVEL_GIFT_GET).at(0).levelgiftinfo().itemconfid(), 5u);
  EXPECT_EQ(model->getLevelGiftData()->getGiftLeftNum(5), 9u);
  EXPECT_EQ(badge(buttonTags::kLevelGift), 3);
  EXPECT_TRUE(shows(list()->getCell(0), "30")) << "the next level's takes its place";
  // Asks for the same gift again, past the panel that no longer offers it. The gold must have
  // grown by 100 once and not twice.
  model->getLevelGiftData()->reqGetLevelGift(5);
  step();
  EXPECT_EQ(gold(), before + 100);
}

TEST_F(Gifts, ALevelGiftThatWasTakenIsNotOfferedByAnOlderAnswer) {
  enterAdvanced();
  // Gift 4 gets the answer to the take first and then the query's, gift 5 the other way round. The
  // query's answer names nothing as taken, and in neither order may it undo the take.
  for (const auto& [gift, answers] : {std::pair{4u, std::pair{CS_MSG_LEVEL_GIFT_GET, CS_MSG_LEVEL_GIFT_QRY}},
                                      std::pair{5u, std::pair{CS_MSG_LEVEL_GIFT_QRY, CS_MSG_LEVEL_GIFT_GET}}}) {
    for (const int answer : {answers.first, answers.second}) {
      receive(answer, [&](SvrMsgBody& body) {
        if (answer == CS_MSG_LEVEL_GIFT_GET) body.mutable_levelgiftinfo()->set_itemconfid(gift);
        if (answer == CS_MSG_LEVEL_GIFT_QRY) body.mutable_levelgiftrsp()->set_opensvrtime(1);
      });
    }
    EXPECT_TRUE(model->getLevelGiftData()->isAwardByBaseId(gift)) << gift;
  }
  EXPECT_EQ(badge(buttonTags::kLevelGift), 1);
}

TEST_F(Gifts, LimitedGiftsRunOutAndVanishWithTheirTime) {
  // Twelve hours less 20 seconds are 43180 seconds, which puts the clock 20 seconds before
  // midnight.
  constexpr int64_t kToTheEnd = 12 * 3600 - 20;  // from noon
  enterAdvanced([](World& world) { world.of<practice::LevelGiftStock>().since = world.now() - 2 * 86400; });
  // The answer leaves out how many are left, which reads as 0, so the gift has run out.
  receive(CS_MSG_LEVEL_GIFT_GET, [](SvrMsgBody& body) { body.mutable_levelgiftinfo()->set_itemconfid(5); });
  EXPECT_EQ(model->getLevelGiftData()->getGiftLeftNum(5), 0u);

  // Moves the client's idea of the server time forward, without playing through the hours between.
  model->serverTimeDiff += kToTheEnd;
  town()->enterLevelGift();
  skip(1.5);
  EXPECT_EQ(list()->getScrollSize().height, 6 * 208);
  // Goes past midnight, where the limited gifts end. Two of the six rows drop out, the height
  // falls from 1248 to 832, and the countdown goes with them.
  skip(30);
  EXPECT_EQ(list()->getScrollSize().height, 4 * 208);
  EXPECT_FALSE(panel<QNLevelGift>()->getChildByTag(QNLevelGift::kCountDown));
}

// --- gift codes

class Codes : public Gifts {
 protected:
  // Clears the field, types as a player would, and gives back the notice that comes up. The text
  // is empty when nothing is said, as for an empty code.
  std::string redeem(const std::string& code, bool withReturn = false) {
    auto* field = findFirst<EditBox>(panel<QNActivation>());
    field->setText("");
    tapButton(field);
    type(code);
    if (withReturn) field->pressReturn();
    tapButton(panel<QNActivation>(), QNActivation::kRedeem);
    step();
    return takeNotice();
  }
};

TEST_F(Codes, AreCheckedBeforeTheyAreSentAndCountOnce) {
  enterAdvanced();
  tapHud(buttonTags::kGiftCode);
  // The second code has 15 characters and is too short. The third has the right 16, but one is a
  // dash. Both are refused by the client, so nothing is sent.
  const std::pair<const char*, std::string> refused[] = {
      {"", ""},
      {"TAOHUAWU8888888", text("activaTionNumLengthTips")},
      {"TAOHUAWU-8888888", text("activationTips")},
  };
  for (const auto& [code, why] : refused) EXPECT_EQ(redeem(code), why) << code;
  EXPECT_TRUE(sent(CS_MSG_ACTIVE_CARD).empty());

  const uint32_t before = gold();
  EXPECT_EQ(redeem("taohuawu00000000"), "激活码不正确。");
  // This is typed in small letters and with 17 characters. It still counts as the 16 of the code
  // in capitals, which is why the next try finds the gift already taken.
  EXPECT_EQ(redeem("taohuawu888888889", true), text("activeNumSuccess"));
  EXPECT_EQ(redeem("TAOHUAWU88888888"), "这份礼物已经领过了。");
  EXPECT_EQ(gold(), before + 100);
  EXPECT_EQ(log.count("TAOHUAWU"), 0u);
}

TEST_F(Codes, WaitForRoomInTheBag) {
  enterNew([](World& world) {
    world.ofRole<practice::TaskBook>().storyDone = 30;
    // The 40 pieces of equipment take up the bag, so there is no room for what the code would
    // bring.
    practice::stock(world, ITEM_TYPE_EQUIP, 10231, 40);
  });
  tapHud(buttonTags::kGiftCode);
  EXPECT_EQ(redeem("TAOHUAWU88888888"), text("bag full"));
}

// --- packages and the online gift

TEST_F(Gifts, APackageIsOpenedFromItsLevelOn) {
  enterStory(30);
  // Shows the package for level 10 to a role that has not got that far. It can be looked at, but
  // confirming must not use it.
  QNPlayerAndOnlinePackage::showPlayerAward(2202, AWARD_LEVEL_PACKAGE);
  EXPECT_TRUE(shows(panel<QNCommonAward>(), "10级礼包"));
  confirmAwards();
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());

  tapHud(buttonTags::kBag);
  // The double tap leaves the bag for the award dialog, and only confirming there uses up the
  // package.
  doubleTap(inBag(2201));
  EXPECT_FALSE(onTown(panelTags::kBag));
  confirmAwards();
  EXPECT_EQ(owned(2201), 0u);
  EXPECT_EQ(owned(2001), 6u);
}

TEST_F(Gifts, AnOpenPackageIsUsedWhereItLiesNowAndNothingInItsPlace) {
  static constexpr uint32_t kPackage = 2201, kPill = 2001, kFree = 20;
  using practice::Packages;
  const struct {
    const char* name;
    // Changes the bag on the server while the dialog is open. The cell in used is where the
    // request must then point, and none means that nothing may be sent.
    void (*change)(Packages& packages, practice::Package& bag, uint32_t cell);
    std::optional<uint32_t> used;  // a cell
  } cases[] = {
      {"fewer", [](Packages& packages, practice::Package& bag, uint32_t cell) { packages.take(bag, cell, 1); }, 1},
      {"moved", [](Packages& packages, practice::Package& bag, uint32_t cell) { packages.swap(bag, cell, bag, kFree); },
       kFree},
      {"gone",
       [](Packages& packages, practice::Package& bag, uint32_t cell) {
         packages.take(bag, cell, 2);
         // Puts the pills from cell 0 where the package lay, so a request for the old cell would
         // use up the wrong thing.
         packages.swap(bag, cell, bag, 0);
       },
       {}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    enterAdvanced([](World& world) {
      fillBag(world, {{kPill, 7}, {kPackage, 1}});
      // Two packages lie in the cell, so that taking one away still leaves one to be used.
      world.things().bag[1].set_itemnum(2);
    });
    // The changes are made to cell 1 by number, so the test makes no sense if the package lies
    // anywhere else.
    ASSERT_EQ(cellOf(kPackage), 1);
    town()->openPlayerPackage();
    server.act([&each](World& world, Reply& reply) {
      Packages packages(world, reply);
      each.change(packages, world.things().bag, 1);
      // Tells the client of the change, which has to happen before the dialog is confirmed.
      packages.tell(Packages::kNothingNew);
    });
    forgetSent();
    confirmAwards();
    EXPECT_FALSE(panel<QNCommonAward>());
    // Stays empty if no request went out, so one comparison covers both the right cell and no use
    // at all.
    std::optional<uint32_t> used;
    for (const CltMsgBody& request : sent(CS_MSG_USE_ITEM)) used = request.useitem().cellindex();
    EXPECT_EQ(used, each.used);
  }

  enterAdvanced([](World& world) { fillBag(world, {{kPackage, 1}}); });
  // The answer takes two seconds, so the second dialog is confirmed while the client's bag still
  // holds the used package.
  server.delay(2000);
  for (int time = 0; time < 2; ++time) {
    town()->openPlayerPackage();
    confirmAwards();
  }
  EXPECT_EQ(sent(CS_MSG_USE_ITEM).size(), 1u) << "the bag doesn't show yet that it is used";
}

// Their dialogs show the first award of each bundle.
TEST(Packages, GiveNoMoreThanTheyShow) {
  // Goes through the bundles of one award list, numbered from 1 to Num. Each must hold exactly one
  // award, because a second one would be given without being shown.
  const auto expectAllShown = [](uint32_t listId) {
    const practice::TableRow& list = practice::table("AwardList.cfg")[listId];
    EXPECT_GT(list.number("Num"), 0u) << listId;
    for (size_t n = 1; n <= list.number("Num"); ++n) {
      EXPECT_EQ(practice::awardsOfBundle(list.number("ID", n)).size(), 1u) << listId << ", bundle " << n;
    }
  };
  // Gift items name their list in use_award, the two gift tables below in awardID.
  for (const practice::TableRow& item : practice::table("props_attr_config.cfg")) {
    if (item.number("type") == PROPS_GIFT) expectAllShown(item.number("use_award"));
  }
  for (const char* gifts : {"online_award.pbd", "recharge_package.pbd"}) {
    for (const practice::TableRow& gift : practice::table(gifts)) expectAllShown(gift.number("awardID"));
  }
}

TEST_F(Gifts, APackageIsOfferedWhenTheTownIsEnteredAtItsLevel) {
  // Level 10 must come last: its package is the one confirmed after the loop.
  for (const uint32_t level : {9U, 10U}) {
    enterNew([level](World& world) {
      world.role().set_level(level);
      world.ofRole<practice::TaskBook>().storyDone = 1;  // without the welcome
      practice::stock(world, ITEM_TYPE_PROPS, 2202, 1);
    });
    // Covering the town with an empty scene and going back makes it be entered again, which is
    // when the package is offered.
    Director::get().pushScene(Scene::create());
    step();
    Director::get().popScene();
    step();
    EXPECT_EQ(panel<QNCommonAward>() != nullptr, level == 10) << level;
  }
  confirmAwards();
  EXPECT_EQ(owned(2202), 0u);
}

TEST_F(Gifts, TheOnlineGiftCountsDownAndGoesAfterTheLast) {
  enterAdvanced([](World& world) { world.ofRole<practice::GiftBook>().onlineGift = 2; });
  ASSERT_TRUE(hudButton(buttonTags::kOnlinePackage));
  skip(1.2);
  EXPECT_TRUE(shows(hudButton(buttonTags::kOnlinePackage), "00:04:5"));
  tapHud(buttonTags::kOnlinePackage);
  confirmAwards();
  // The dialog can be opened before the time is up, but confirming it then must ask for nothing.
  EXPECT_TRUE(sent(CS_MSG_ONLINE_GIFT_AWARD).empty());

  const uint32_t before = gold();
  // The first wait ends the five minutes of gift 2, the second the time of gift 3. No gift follows
  // that one, so the button goes.
  for (const double seconds : {300, 901}) {
    skip(seconds);
    EXPECT_TRUE(shows(hudButton(buttonTags::kOnlinePackage), "可领取"));
    tapHud(buttonTags::kOnlinePackage);
    confirmAwards();
  }
  EXPECT_EQ(sent(CS_MSG_ONLINE_GIFT_AWARD).size(), 2u);
  EXPECT_EQ(gold(), before + 50);
  EXPECT_FALSE(hudButton(buttonTags::kOnlinePackage));
  QNSceneController::switchSceneById(12);
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && town()->getSceneId() == 12; }));
  EXPECT_FALSE(hudButton(buttonTags::kOnlinePackage)) << "it came back with another town";
}

TEST_F(Gifts, ANewDayBringsTheOnlineGiftBack) {
  // Moves noon to 23:59:50 by the zone alone: 43200 - 10 = 43190 seconds. Client and server both
  // get this zone, so their days change at the same moment.
  constexpr int kZone = practice::kDay / 2 - 10;  // so many seconds before midnight
  engine::clock::setTimeZone(kZone);
  enterAdvanced([](World& world) {
    world.timeZone = kZone;
    world.town.others.clear();
    world.ofRole<practice::GiftBook>().onlineGift = 4;  // after the last
  });
  EXPECT_FALSE(hudButton(buttonTags::kOnlinePackage));
  forgetSent();
  // Midnight comes 10 seconds into this wait, and the button must be back with the countdown of
  // the day's first gift.
  skip(40);
  ASSERT_TRUE(hudButton(buttonTags::kOnlinePackage));
  EXPECT_TRUE(shows(hudButton(buttonTags::kOnlinePackage), "00:00:"));
  // The count is taken after the new day has been noticed. Ten more seconds must not add a
  // request, so the client asks once and not at every tick.
  const size_t asked = sent(CS_MSG_ONLINE_GIFT_INFO).size();
  skip(10);
  EXPECT_EQ(sent(CS_MSG_ONLINE_GIFT_INFO).size(), asked) << "again and again";
}

TEST_F(Gifts, AnOnlineGiftIsTakenOnceOnASlowLine) {
  enterAdvanced([](World& world) { world.ofRole<practice::GiftBook>().onlineGift = 1; });
  ASSERT_TRUE(await([this] { return shows(hudButton(buttonTags::kOnlinePackage), "可领取"); }, 90));
  // The line is slowed only when the gift is ready, so the three rounds of taps fall before the
  // answers to the first.
  server.delay(1000);
  for (int time = 0; time < 3; ++time) {  // before it is given, and before the next one is told
    tapHud(buttonTags::kOnlinePackage);
    confirmAwards();
  }
  EXPECT_EQ(sent(CS_MSG_ONLINE_GIFT_AWARD).size(), 1u);
}

}  // namespace
