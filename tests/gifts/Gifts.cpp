#include "GiftsTest.h"
#include "engine/ui/EditBox.h"
#include "module/AchievementTitle/QNAchieveTitleData.h"
#include "module/Gallery/QNGallery.h"
#include "module/LunBo/QNLunBo.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/gameHelper/AwardSprite.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/gameHelper/QNLoginAward.h"
#include "module/gameHelper/QNPlayerAndOnlinePackage.h"
#include "module/jishen/QNJiShen.h"
#include "module/openServerSale/QNActivation.h"
#include "module/openServerSale/QNLevelGift.h"
#include "module/qishengtan/QNqishengtan.h"
#include "practice/server/Awards.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"

using namespace engine;
using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

class Gifts : public GiftsTest {
 protected:
  void confirmAwards() {
    skip(0.35);
    tapButton(panel<QNCommonAward>(), QNCommonAward::kConfirmButton);
    skip(0.3);
  }
  static TableView* list() { return panel<TableView>(); }
};

// --- login award

TEST_F(Gifts, TheLoginAwardOpensOnceFromLevel3AndGivesEachDayOnce) {
  enterNew([](World& world) {
    world.ofRole<practice::TaskBook>().storyDone = 30;
    world.role().set_level(2);
    world.today().loginDays = 3;
    world.today().loginAwardsTaken = 2;
  });
  EXPECT_FALSE(panel<QNLoginAward>());
  server.act([](World& world, Reply& reply) { gain(world, reply, ROLE_ATTR_EXP, practice::experienceFor(2)); });
  guides().sendInitMsg();
  skip(0.4);
  town()->enterLoginAward();
  ASSERT_EQ(findAll<QNLoginAward>(stage()).size(), 1u);

  const auto isTaken = [](size_t day) {
    return findAll<AwardSprite>(stage()).at(day - 1)->getChildByTag(AwardSprite::kTakenMark)->isVisible();
  };
  EXPECT_TRUE(isTaken(2) && !isTaken(3));
  for (int i = 0; i < 2; ++i) tapButton(panel<QNLoginAward>(), QNLoginAward::kTake);
  EXPECT_EQ(sent(CS_MSG_LOGIN_AWARD_GET).size(), 2u);
  EXPECT_TRUE(isTaken(3) && !isTaken(4));
  EXPECT_EQ(copper(), 11500u);
  EXPECT_EQ(owned(2102), 3u);
  enterAgain();
  EXPECT_FALSE(panel<QNLoginAward>());
}

TEST_F(Gifts, LargeAmountsAreWrittenInTenThousands) {
  EXPECT_EQ(AwardSprite::formatAmount(9999), "9999");
  EXPECT_EQ(AwardSprite::formatAmount(25000), "2.5万");
  EXPECT_EQ(AwardSprite::formatAmount(30000), "3万");
}

// --- daily helper

TEST_F(Gifts, AHelperBoxOpensOnceItsPointsAreThere) {
  enterAdvanced();
  EXPECT_EQ(badge(buttonTags::kGameHelper), 1);
  tapHud(buttonTags::kGameHelper);
  QNGameHelper* helper = panel<QNGameHelper>();
  const uint32_t before = gold();
  tapButton(helper, QNGameHelper::kFirstBox + 1);
  confirmAwards();
  EXPECT_TRUE(sent(CS_MSG_ACTIVE_TREASURE_OPEN).empty()) << "60 points are wanted";

  tapButton(helper, QNGameHelper::kFirstBox);
  confirmAwards();
  tapButton(helper, QNGameHelper::kFirstBox);
  EXPECT_FALSE(panel<QNCommonAward>());
  EXPECT_EQ(gold(), before + 50);
  EXPECT_EQ(badge(buttonTags::kGameHelper), 0);

  receive(CS_MSG_ACTIVE_TREASURE_OPEN);  // for box 0
  tapButton(helper, QNGameHelper::kClose);
  EXPECT_TRUE(helper->isClosing());
}

TEST_F(Gifts, FinishedActivitiesStandLastAndHaveNoButton) {
  enterAdvanced();
  tapHud(buttonTags::kGameHelper);
  EXPECT_TRUE(shows(list()->getCell(0), "1/2")) << "the elite copies";
  list()->setOffset(list()->getMaxOffset());
  EXPECT_EQ(textsOf(list()->getCell(10)), (std::vector<std::string>{"+15", "2/2"}));
  EXPECT_EQ(textsOf(list()->getCell(11)), (std::vector<std::string>{"+15", "3/3"}));

  list()->setOffset(list()->getMinOffset());
  tapButton(buttonSaying(list()->getCell(2), "前往"));
  EXPECT_FALSE(panel<QNGameHelper>());
  EXPECT_TRUE(panel<QNJiShen>());
}

TEST_F(Gifts, GoButtonsAndShortcutsOpenTheirFeatures) {
  using namespace panelTags;
  enterAdvanced();
  const auto takeOpened = [this] {
    skip(0.35);
    const int tag = town()->getOpenedViewerTag();
    town()->closeAllLayerOnMainScene();
    return tag;
  };
  const std::pair<uint32_t, int> activities[] = {
      {10, kTower}, {12, kArena}, {14, kWorship},   {15, kEscort}, {16, kFarm}, {17, kAltar},
      {18, kBag},   {19, kPets},  {20, kRoleBoard}, {21, 0},       {23, kBag},  {24, kRoleBoard},
  };
  for (const auto& [type, opened] : activities) {
    QNHelperMgr::openActivity(type);
    EXPECT_EQ(takeOpened(), opened) << type;
  }
  const std::tuple<int, int, int> shortcuts[] = {
      {12001, 12014, kTower},       {12002, 12015, kRoleBoard}, {12002, 12016, kPets},  {12003, 12011, 0},
      {12003, 12012, kFarm},        {12003, 12013, kWorship},   {12003, 12014, kBag},   {12003, 12015, kAltar},
      {12003, 12016, kMysteryShop}, {12003, 12018, kAuction},   {12004, 12011, kArena}, {12004, 12013, kEscort},
  };
  for (const auto& [tab, shortcut, opened] : shortcuts) {
    town()->openGallery(tab);
    skip(0.35);
    tapButton(panel<QNGallery>(), shortcut);
    EXPECT_EQ(takeOpened(), opened) << tab << " " << shortcut;
  }
  EXPECT_TRUE(model->getAchievementData()->getRoleTaskData()) << "asked for, though they have no panel";
}

TEST_F(Gifts, TheGalleryStaysForWhatIsNotOpen) {
  enterAdvanced();
  town()->openGallery(12004);
  skip(0.35);
  QNGallery* gallery = panel<QNGallery>();
  EXPECT_FALSE(buttonOf(gallery, 12015)->isShown());
  tapButton(gallery, 12012);  // from level 70
  tapButton(gallery, 12014);
  EXPECT_FALSE(gallery->isClosing());
  EXPECT_EQ(takeNotice(), text("moduleNotOpen"));
  EXPECT_TRUE(await([] { return !panel<QNGallery>(); }, 1));
}

TEST_F(Gifts, TheCarouselGoesRoundWhatIsStillToDo) {
  enterAdvanced([](World& world) {
    auto& counts = world.ofRole<practice::Activities>().counts;
    for (uint32_t type = 10; type < 30; ++type) counts[type] = type == 14 || type == 17 ? 0 : 9;
  });
  QNLunBo* strip = QNLunBo::create();
  strip->setPosition(460, 400);
  town()->addChild(strip, QNMainScene::kHudZ);
  for (const char* hint : {"拜两次财神", "祈神两次"}) {
    EXPECT_TRUE(shows(strip, hint));
    skip(30.2);
  }
  tapButton(strip);
  EXPECT_TRUE(panel<QNJiShen>());
}

// --- level gifts

TEST_F(Gifts, ALevelGiftIsTakenFromAScrolledRow) {
  enterAdvanced();
  EXPECT_EQ(badge(buttonTags::kLevelGift), 4);
  tapHud(buttonTags::kLevelGift);
  const uint32_t before = gold();
  list()->scrollToIndex(3);
  forgetSent();
  tapButton(buttonSaying(list()->getCell(3), "领取"));
  EXPECT_EQ(sentIds(), (std::vector<int>{CS_MSG_LEVEL_GIFT_GET, CS_MSG_LEVEL_GIFT_QRY}));
  EXPECT_EQ(sent(CS_MSG_LEVEL_GIFT_GET).at(0).levelgiftinfo().itemconfid(), 5u);
  EXPECT_EQ(model->getLevelGiftData()->getGiftLeftNum(5), 9u);
  EXPECT_EQ(badge(buttonTags::kLevelGift), 3);

  tapButton(buttonSaying(list()->getCell(3), "领取"));  // now the one for level 70
  EXPECT_EQ(takeNotice(), "等级不够。");
  model->getLevelGiftData()->reqGetLevelGift(5);
  step();
  EXPECT_EQ(gold(), before + 100);
}

TEST_F(Gifts, LimitedGiftsRunOutAndVanishWithTheirTime) {
  constexpr int64_t kToTheEnd = 12 * 3600 - 20;  // from noon
  enterAdvanced([](World& world) { world.of<practice::LevelGiftStock>().since = world.now() - 2 * 86400; });
  receive(CS_MSG_LEVEL_GIFT_GET, [](SvrMsgBody& body) { body.mutable_levelgiftinfo()->set_itemconfid(5); });
  EXPECT_EQ(model->getLevelGiftData()->getGiftLeftNum(5), 0u);

  model->serverTimeDiff += kToTheEnd;
  town()->enterLevelGift();
  skip(1.5);
  EXPECT_EQ(list()->getScrollSize().height, 6 * 208);
  skip(30);
  EXPECT_EQ(list()->getScrollSize().height, 4 * 208);
  EXPECT_FALSE(panel<QNLevelGift>()->getChildByTag(QNLevelGift::kCountDown));
}

// --- gift codes

class Codes : public Gifts {
 protected:
  std::string redeem(const std::string& code, bool withReturn = false) {
    auto* field = findFirst<EditBox>(panel<QNActivation>());
    field->setText("");
    tapButton(field);
    type(code);
    withReturn ? field->pressReturn() : field->close();
    tapButton(panel<QNActivation>(), QNActivation::kRedeem);
    step();
    return takeNotice();
  }
};

TEST_F(Codes, AreCheckedBeforeTheyAreSentAndCountOnce) {
  enterAdvanced();
  tapHud(buttonTags::kGiftCode);
  const std::pair<const char*, std::string> refused[] = {
      {"", ""},
      {"TAOHUAWU8888888", text("activaTionNumLengthTips")},
      {"taohuawu88888888", text("activationTips")},
      {"TAOHUAWU-8888888", text("activationTips")},
  };
  for (const auto& [code, why] : refused) EXPECT_EQ(redeem(code), why) << code;
  EXPECT_TRUE(sent(CS_MSG_ACTIVE_CARD).empty());

  const uint32_t before = gold();
  EXPECT_EQ(redeem("TAOHUAWU00000000"), "激活码不正确。");
  EXPECT_EQ(redeem("taohuawu888888889", true), text("activeNumSuccess"));
  EXPECT_EQ(redeem("TAOHUAWU88888888"), "这份礼物已经领过了。");
  EXPECT_EQ(gold(), before + 100);
  EXPECT_EQ(log.count("TAOHUAWU"), 0u);
}

TEST_F(Codes, WaitForRoomInTheBag) {
  enterNew([](World& world) {
    world.ofRole<practice::TaskBook>().storyDone = 30;
    practice::stock(world, ITEM_TYPE_EQUIP, 10231, 40);
  });
  tapHud(buttonTags::kGiftCode);
  EXPECT_EQ(redeem("TAOHUAWU88888888"), text("bag full"));
}

// --- packages and the online gift

TEST_F(Gifts, APackageIsOpenedFromItsLevelOn) {
  enterStory(30);
  QNPlayerAndOnlinePackage::showPlayerAward(2202, AWARD_LEVEL_PACKAGE);
  EXPECT_TRUE(shows(panel<QNCommonAward>(), "10级礼包"));
  confirmAwards();
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());

  tapHud(buttonTags::kBag);
  doubleTap(inBag(2201));
  EXPECT_FALSE(onTown(panelTags::kBag));
  confirmAwards();
  EXPECT_EQ(owned(2201), 0u);
  EXPECT_EQ(owned(2001), 6u);
}

TEST_F(Gifts, TheOnlineGiftCountsDownAndGoesAfterTheLast) {
  enterAdvanced([](World& world) { world.ofRole<practice::GiftBook>().onlineGift = 2; });
  model->getMenuManager()->setTopMenuArray(MENU_ROLE, false);  // whose slot it shares
  model->getMenuManager()->setTopMenuArray(MENU_ONLINE_AWARD, true);
  town()->manageTopMenu();
  skip(1.2);
  EXPECT_TRUE(shows(hudButton(buttonTags::kOnlinePackage), "00:04:5"));
  tapHud(buttonTags::kOnlinePackage);
  confirmAwards();
  EXPECT_TRUE(sent(CS_MSG_ONLINE_GIFT_AWARD).empty());

  const uint32_t before = gold();
  for (const double seconds : {300, 901}) {
    skip(seconds);
    EXPECT_TRUE(shows(hudButton(buttonTags::kOnlinePackage), "可领取"));
    tapHud(buttonTags::kOnlinePackage);
    confirmAwards();
  }
  EXPECT_EQ(sent(CS_MSG_ONLINE_GIFT_AWARD).size(), 2u);
  EXPECT_EQ(gold(), before + 50);
  EXPECT_FALSE(hudButton(buttonTags::kOnlinePackage));
}

// --- the altar and worship

TEST_F(Gifts, ADealWaitsUntilACardIsPicked) {
  enterAdvanced([](World& world) { world.ofRole<practice::Shrines>().freePrayers = 1; });
  EXPECT_EQ(badge(buttonTags::kAltar), 1);
  const auto tapAltar = [&](int tag) {
    tapButton(panel<QNqishengtan>(), tag);
    skip(0.8);
  };
  tapHud(buttonTags::kAltar);
  tapAltar(QNqishengtan::kPray);
  const std::string third = textOf(panel<QNqishengtan>(), QNqishengtan::kFirstName + 2);
  tapAltar(QNqishengtan::kClose);
  EXPECT_EQ(badge(buttonTags::kAltar), 0);

  tapHud(buttonTags::kAltar);
  tapAltar(QNqishengtan::kPray);
  EXPECT_EQ(takeNotice(), text("qishengtanTips"));
  EXPECT_EQ(sent(CS_MSG_CARD_ROLL_INFO).size(), 1u);
  SingleAwardItem card;
  server.change([&](World& world) { card = world.ofRole<practice::Shrines>().cards.at(2); });
  const uint64_t had = owned(card.itemcfgid());
  tapAltar(QNqishengtan::kFirstCard + 2);
  EXPECT_EQ(takeNotice(), "恭喜你获得了" + third);
  EXPECT_EQ(owned(card.itemcfgid()), had + static_cast<uint64_t>(card.count()));

  const uint32_t before = gold();
  tapAltar(QNqishengtan::kPray);
  EXPECT_EQ(gold(), before - 20);
}

TEST_F(Gifts, ASlowAnswerNamesTheCardThatWasTappedFirst) {
  enterAdvanced();
  server.ignore(CS_MSG_CARD_ROLL_SELECT_AWARD);
  tapHud(buttonTags::kAltar);
  QNqishengtan* altar = panel<QNqishengtan>();
  tapButton(altar, QNqishengtan::kPray);
  skip(1);
  tapButton(altar, QNqishengtan::kFirstCard + 1);
  skip(3.5);  // never answered
  for (const int card : {0, 2}) tapButton(altar, QNqishengtan::kFirstCard + card);
  EXPECT_EQ(sent(CS_MSG_CARD_ROLL_SELECT_AWARD).size(), 2u);
  receive(CS_MSG_CARD_ROLL_SELECT_AWARD,
          [](SvrMsgBody& body) { body.mutable_cardrollselectawardrsp()->set_selectresult(0); });
  EXPECT_EQ(notice(), "恭喜你获得了" + textOf(altar, QNqishengtan::kFirstName));
}

TEST_F(Gifts, AFourthCardIsNotDealt) {
  enterAdvanced();
  tapHud(buttonTags::kAltar);
  receive(CS_MSG_CARD_ROLL_INFO, [](SvrMsgBody& body) {
    for (int i = 0; i < 4; ++i) *body.mutable_cardinfo()->add_items() = practice::toMessage({2, 2001, 1});
  });
  skip(1);
  EXPECT_TRUE(buttonOf(panel<QNqishengtan>(), QNqishengtan::kFirstCard + 2)->getChildByTag(QNqishengtan::kIcon));
  EXPECT_FALSE(buttonOf(panel<QNqishengtan>(), QNqishengtan::kPray)->getChildByTag(QNqishengtan::kIcon));
}

TEST_F(Gifts, WorshipIsFreeUnderTheGuideThenCostsUntilNoneIsLeft) {
  enterStory(30, {}, 20);
  EXPECT_EQ(badge(buttonTags::kWorship), 3);
  guides().setStepIsBegin(292);
  tapHud(buttonTags::kWorship);
  QNJiShen* shrine = panel<QNJiShen>();
  EXPECT_EQ(textOf(shrine, QNJiShen::kCopperCost), "0");
  const std::pair<int, std::string> prayers[] = {{QNJiShen::kForCopper, "财神显灵，获得8000铜钱！"},
                                                 {QNJiShen::kForExperience, "财神显灵，获得2500经验！"},
                                                 {QNJiShen::kForCopper, "财神显灵，获得8000铜钱！"},
                                                 {QNJiShen::kForCopper, text("maxJishenCount")}};
  for (const auto& [button, said] : prayers) {
    tapButton(shrine, button);
    EXPECT_EQ(takeNotice(), said);
    EXPECT_EQ(textOf(shrine, QNJiShen::kCopperCost), "10");
  }
  EXPECT_EQ(sent(CS_MSG_WORSHIP).size(), 3u);
  EXPECT_EQ(copper(), 26000u);
  EXPECT_EQ(gold(), 70u);
  tapButton(shrine, QNJiShen::kClose);
  EXPECT_FALSE(hudButton(buttonTags::kWorship));
}

}  // namespace
