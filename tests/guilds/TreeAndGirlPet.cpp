/*
 * Tests the two things a guild cares for together, the tree and the girl pet, by tapping their
 * panels against the practice server. A visit starts at the guild's panel, whose button asks the
 * server; the answer then opens the tree or the girl. Most tests check the requests as well as the
 * texts, because many refusals are decided by the client and must send nothing. Others change the
 * world behind the client's back, or make answers late, missing or empty, to see that no panel
 * opens, stays or blocks at the wrong time.
 */
#include "guilds/GuildPlay.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"
#include "module/BangPai/girlPet/QNGirlPetSelect.h"
#include "module/BangPai/tree/QNBangPaiTree.h"
#include "module/common/time/QNTime.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

using Tree = QNBangPaiTree;
using Girl = QNBeautifulGirlPet;
using Board = QNGirlPetSelect;

class GuildTree : public GuildPlay<> {
 protected:
  static Tree* tree() { return panel<Tree>(); }
  // The buttons for water and reward lie two levels below the panel, so a search among its direct
  // children wouldn't find them.
  static Node* side() { return tree()->getChildByTag(Tree::kBackground)->getChildByTag(Tree::kSide); }
};

TEST_F(GuildTree, IsWateredUntilItGivesItsRewardOnce) {
  enterAs(GUILD_POSITION_MEMBER);
  go(guild(), QNBangPaiLayer::kTree);
  EXPECT_FALSE(guild());
  EXPECT_TRUE(shows(tree(), "成长 30/100"));
  const uint32_t copper = ownRole::number(ROLE_COPPER);
  tapMenu(side(), Tree::kWater);
  EXPECT_EQ(readBox(), "神树的成长达到40，仙盟经验+20。\n你得到了：+500铜钱");
  EXPECT_EQ(ownRole::number(ROLE_COPPER), copper + 500);
  // Well within the 30 seconds of rest. The refusal comes from the client, so the list below holds
  // one query and one watering.
  skip(2);
  tapMenu(side(), Tree::kWater);
  EXPECT_EQ(readBox(), text("jiaoshuitips"));
  EXPECT_EQ(requests(), (Ids{1615, 1616}));
  // The rest is over now. The tree stood at 40, and the player's watering adds 10; the other 10 up
  // to 60 came from the members meanwhile.
  skip(30);
  tapMenu(side(), Tree::kWater);
  EXPECT_TRUE(readBox().starts_with("神树的成长达到60"));
  closeTree();
  EXPECT_FALSE(tree());
  EXPECT_TRUE(shows(guild(), "顾清影给神树浇水"));

  skip(120);  // the others do the rest
  go(guild(), QNBangPaiLayer::kTree);
  EXPECT_FALSE(side()->getChildByTag(Tree::kWater)->isVisible());
  tapMenu(side(), Tree::kReward);
  EXPECT_EQ(readBox(), "领取成功：+8000铜钱,+3洗髓露,+1聚灵丹");
  // The first round asks again in the same panel, the second in one opened anew. So the reward
  // must be remembered both at once and from the server's answer, and neither tap may send a
  // request.
  for (int visit = 0; visit < 2; ++visit) {
    tapMenu(side(), Tree::kReward);
    EXPECT_EQ(readBox(), text("getAwardTips"));
    closeTree();
    go(guild(), QNBangPaiLayer::kTree);
  }
  EXPECT_EQ(sent(CS_MSG_GUILD_TREE_REWARD_GET).size(), 1u);
}

TEST_F(GuildTree, CanBeWateredAgainAfterARefusal) {
  enterAs(GUILD_POSITION_MEMBER);
  server.answer(CS_MSG_GUILD_TREE_WATER,
                [](auto&, practice::World&, practice::Reply& reply) { reply.refuse(0x12010); });
  go(guild(), QNBangPaiLayer::kTree);
  // A refused watering must not start the rest: the second try comes after 3 seconds, far less
  // than 30, and still has to reach the server.
  for (int attempt = 0; attempt < 2; ++attempt) {
    tapMenu(side(), Tree::kWater);
    readBox();
    skip(3);
  }
  EXPECT_EQ(sent(CS_MSG_GUILD_TREE_WATER).size(), 2u);
}

TEST_F(GuildTree, GivesItsRewardAlsoWhenOthersHaveFinishedIt) {
  enterAs(GUILD_POSITION_MEMBER);
  go(guild(), QNBangPaiLayer::kTree);
  // The client isn't told, and its panel still shows the old growth. The watering, which comes too
  // late, has to bring the true state so that the reward can be taken.
  server.change([](practice::World& world) { practice::guildOf(world, world.roles.playing)->tree.growth = 100; });
  tapMenu(side(), Tree::kWater);
  readBox();
  EXPECT_TRUE(shows(tree(), "成长 100/100"));
  tapMenu(side(), Tree::kReward);
  EXPECT_TRUE(readBox().starts_with("领取成功"));
}

TEST_F(GuildTree, StaysClosedWhenItsNewsComeLate) {
  enterAs(GUILD_POSITION_MEMBER);
  go(guild(), QNBangPaiLayer::kTree);
  server.change([](practice::World& world) { practice::guildOf(world, world.roles.playing)->tree.growth = 100; });
  server.delay(2000);
  tapMenu(side(), Tree::kWater);
  // Waits for the late answer to the watering. The news of the full tree is then still on its way
  // and arrives after the panel has been closed, where it must not open it again.
  ASSERT_TRUE(await([] { return box() != nullptr; }));
  readBox();
  closeTree();
  skip(3);
  EXPECT_TRUE(guild());
  EXPECT_FALSE(tree());
}

TEST_F(GuildTree, IsAskedForOnceWhileTheAnswerIsLate) {
  enterAs(GUILD_POSITION_MEMBER);
  server.ignore(CS_MSG_GUILD_TREE_QRY);
  // The unanswered query holds back the other button too, so three taps make one request. After
  // the wait below the buttons work again, although no answer ever came.
  for (const int button : {QNBangPaiLayer::kTree, QNBangPaiLayer::kTree, QNBangPaiLayer::kGirlPet}) go(guild(), button);
  EXPECT_EQ(requests(), Ids{1615});
  skip(3);
  go(guild(), QNBangPaiLayer::kGirlPet);
  EXPECT_TRUE(panel<Girl>()) << "no button stays dead";
}

TEST_F(GuildTree, IsRenewedByFurtherNewsAndCoversNothing) {
  enterAs(GUILD_POSITION_MEMBER);
  go(guild(), QNBangPaiLayer::kTree);
  const auto grow = [this](uint32_t growth) {
    receive(CS_MSG_GUILD_TREE_QRY, [=](SvrMsgBody& body) {
      body.mutable_guildtreeqry()->set_growth(growth);
      body.mutable_guildtreeqry()->set_hasrewarded(false);
      body.mutable_guildtreeqry()->set_lastwatertime(0);
    });
  };
  grow(77);
  // News for an open panel must leave one panel with the new growth, not a second one on top.
  EXPECT_EQ(findAll<Tree>(stage()).size(), 1u);
  EXPECT_TRUE(shows(panel<Tree>(), text("chengzhangdu") + " 77/100"));

  // Nobody is looking at the tree now, so the same news must not lay its panel over the market.
  town()->closeAllLayerOnMainScene();
  town()->enterMarket(0);
  grow(78);
  EXPECT_FALSE(panel<Tree>());
}

TEST_F(GuildTree, RestsUntilMidnightAtTheLatest) {
  enterAdvanced();
  constexpr int64_t kNewYear = 1'704'067'200;
  struct Case {
    int64_t now, watered;  // from then
    int left;
  };
  // A rest lasts 30 seconds: watered at 90, there are 20 left at 100. Midnight ends it early, so
  // from -5 to 5 nothing is left. A watering that seems to lie in the future counts as just done
  // and gives 30, never more. The last case is a time of 0, a tree not watered yet.
  for (const Case& each :
       {Case{100, 90, 20}, {100, 70, 0}, {100, 103, 30}, {5, -5, 0}, {-5, 5, 30}, {100, -kNewYear, 0}}) {
    // The result is in hours, hence the 3600 to compare it in seconds.
    model->serverTimeDiff += kNewYear + each.now - QNTime::getServerTime();
    EXPECT_NEAR(Tree::getRemainTime(kNewYear + each.watered) * 3600, each.left, 0.01) << each.watered;
  }
}

class GirlPet : public GuildPlay<> {
 protected:
  static Girl* girl() { return panel<Girl>(); }
  static Board* board() { return panel<Board>(); }
  static std::string label(int tag) { return textsOf(girl()->getChildByTag(tag)).at(0); }
  static Node* card(int index) { return board()->getChildByTag(Board::kFirstCard + index); }
  // Forgets the requests that opened the panel, so a test counts only what it does itself.
  void visit(const Change& change = {}) {
    enterAs(GUILD_POSITION_MEMBER, change);
    go(guild(), QNBangPaiLayer::kGirlPet);
    forgetSent();
  }
  // A negative way drags to the left and so to the next page.
  void swipe(float way) { drag(board()->toWindow({520, 350}), board()->toWindow({520 + way, 350}), 0.15); }
};

TEST_F(GirlPet, EarnsAndGrowsByCompany) {
  visit();
  const uint32_t gold = ownRole::number(ROLE_GOLD);
  const uint32_t copper = ownRole::number(ROLE_COPPER);
  for (int i = 0; i < 5; ++i) tapMenu(girl(), Girl::kFirstInteraction);
  EXPECT_EQ(label(Girl::kExp), "50/100");
  EXPECT_EQ(label(Girl::kFirstCost), "0次");
  // The five free visits are used up. This sixth is refused by the client, which is why the paid
  // one below is the sixth request, at(5).
  tapMenu(girl(), Girl::kFirstInteraction);
  EXPECT_EQ(readBox(), text("gielPetCountLimit"));

  EXPECT_EQ(label(Girl::kFirstCost + 2), "需要30元宝");
  tapMenu(girl(), Girl::kFirstInteraction + 2);
  // The types in the request count from 1, while the buttons count from 0.
  EXPECT_EQ(sent(CS_MSG_GUILD_BEAUTY_INTERACT).at(5).guildbeautyinteract().type(), 3u);
  EXPECT_EQ(label(Girl::kLevel), "2级");
  // The paid visit brings 100: 50 + 100 makes 150, the level takes 100 of it, and 50 remains
  // towards 200.
  EXPECT_EQ(label(Girl::kExp), "50/200");
  EXPECT_EQ(textsOf(girl()->getChildByTag(Girl::kFirstBonus + 3)), (Texts{"长生 2级", "生命 +120"}));
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold - 30);
  EXPECT_EQ(ownRole::number(ROLE_COPPER), copper + 2500);

  tapMenu(girl(), Girl::kClose);
  EXPECT_FALSE(girl());
  EXPECT_TRUE(shows(guild(), "顾清影与仙侍同游"));
}

TEST_F(GirlPet, AsksForNothingAtTheHighestLevel) {
  visit([](practice::Guild& own) { own.girlPet.level = 10; });
  for (int i = 0; i < 3; ++i) {
    tapMenu(girl(), Girl::kFirstInteraction + i);
    EXPECT_EQ(readBox(), text("feelingIsBest"));
  }
  EXPECT_TRUE(requests().empty());
}

TEST_F(GirlPet, IsBoughtAndChangedOnTheBoard) {
  visit();
  const uint32_t gold = ownRole::number(ROLE_GOLD);
  tapMenu(girl(), Girl::kChange);
  EXPECT_TRUE(shows(card(1), "需要20000铜钱"));
  swipe(200);  // there is no page before the first
  // Nothing is chosen yet. The client tells this apart from choosing the girl who is already
  // there, and neither sends a request.
  tapMenu(board(), Board::kConfirm);
  EXPECT_EQ(readBox(), text("selectGirlPet"));
  tapButton(card(0));
  tapMenu(board(), Board::kConfirm);
  EXPECT_EQ(readBox(), text("hasBeenCurGirlPet"));

  tapMenu(board(), Board::kFirstPoint + 1);
  EXPECT_TRUE(shows(card(0), "紫烟"));
  // The first swipe reaches the third page and the second has nowhere to go. With three cards to a
  // page, the seventh girl stands there alone, so card(1) is hidden.
  for (int i = 0; i < 2; ++i) swipe(-40);  // and none after the third
  EXPECT_EQ(textsOf(card(0)), (Texts{"月华", "需要1200元宝"}));
  EXPECT_FALSE(card(1)->isVisible());
  tapButton(card(0));
  tapCaption(text("shop buy"));
  EXPECT_EQ(readBox(), text("buySucceed"));
  skip(0.3);
  EXPECT_FALSE(board());
  // Buying also puts the new girl in place, without a request of its own. The one request for a
  // change belongs to the return to the first girl below, who is already owned.
  EXPECT_EQ(label(Girl::kNamePlate), "月华");
  EXPECT_TRUE(shows(girl()->getChildByTag(Girl::kFirstInteraction), "铜钱+220"));
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold - 1200);

  tapMenu(girl(), Girl::kChange);
  tapButton(card(0));
  tapMenu(board(), Board::kConfirm);
  EXPECT_EQ(readBox(), text("changeGirlPetSucceed"));
  EXPECT_EQ(label(Girl::kNamePlate), "采薇");
  EXPECT_EQ(requests(), (Ids{1619, 1620}));
  EXPECT_EQ(sent(CS_MSG_GUILD_BEAUTY_BUY).at(0).guildbeautybuy().beautyid(), 7u);
}

TEST_F(GirlPet, SurvivesLateAndOddAnswers) {
  enterAs(GUILD_POSITION_MEMBER);
  const QNBangPaiData& data = *model->getBangpaiMgr();
  // The answers must still change the data, but with no panel open they must not bring up a box.
  guildRequests::water();  // neither panel is open
  guildRequests::interact(2);
  guildRequests::buyGirlPet(3);
  step();
  EXPECT_EQ(data.getGirlPet().exp, 30u);
  EXPECT_TRUE(data.ownsGirlPet(3));
  EXPECT_FALSE(box());

  // The first empty answer opens the panel and the second leaves none. The full one that follows
  // brings it back for the checks below.
  for (const bool opens : {true, false}) {
    receive(CS_MSG_GUILD_BEAUTY_QRY);  // without a body
    EXPECT_EQ(girl() != nullptr, opens);
  }
  receive(CS_MSG_GUILD_BEAUTY_QRY, [](SvrMsgBody& body) {
    GuildBeautyQryRsp& answer = *body.mutable_guildbeautyqry();
    answer.set_level(99);
    answer.set_exp(0);
    answer.set_avatarid(42);
    answer.set_usableqinjintimes(0);
    // Ids outside the table, 0 and 11, are dropped. The first girl counts as owned although the
    // answer doesn't list her.
    for (const uint32_t id : {0u, 7u, 11u}) answer.add_ownedavatarid(id);
  });
  for (uint32_t id = 0; id <= 11; ++id) EXPECT_EQ(data.ownsGirlPet(id), id == 1 || id == 7) << id;
  for (const int id : {1619, 1620, 1621}) receive(id);  // without bodies
  // Level 99 has no row, so the experience needed shows as 0. The empty answers before must not
  // have changed this or broken the panel, which can still be closed.
  EXPECT_EQ(label(Girl::kExp), "0/0");
  skip(0.4);
  tapMenu(girl(), Girl::kClose);
  EXPECT_TRUE(guild());
}

}  // namespace
