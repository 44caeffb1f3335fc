// A role that enters after another one finds nothing of it.

#include <fstream>
#include <set>
#include <span>

#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/battle/copies/QNCopyInfo.h"
#include "module/common/panel/Patience.h"
#include "module/openServerSale/QNActivation.h"
#include "module/role/ranks/RankModel.h"
#include "module/scene/QNSceneModel.h"
#include "module/viewer/QNMarketDialog.h"
#include "practice/server/Feature.h"
#include "rough/Errands.h"

using namespace Quen::Msg;

namespace {

class SecondRole : public Errands {};

// The first role logs out in the middle of an errand. Then the server forgets everything and the clock is put back,
// and so all that the next role sees or asks for differently has stayed in the game.
class Twin : public Errands, public testing::WithParamInterface<Errands::Errand> {
 protected:
  Record visit(const Errand& errand) {
    forgetTheWorld();
    const size_t earlier = server.getRequests().size();
    Record record;
    const auto note = [&record](const std::string& when) {
      for (const std::string& text : textsOf(stage())) record.insert(when + ": " + text);
    };

    enterAdvanced(errand.prepare);
    note("entered");
    EXPECT_TRUE(findBackToTown());
    follow(errand.open);
    note("opened");
    follow(errand.ask);
    note("asked");
    server.pass(0);  // so that it has heard what the last frame sent
    const std::vector<CltMsg> requests = server.getRequests();
    for (const CltMsg& request : std::span(requests).subspan(earlier)) {
      record.insert(MSG_ID_Name(request.msghead().msgid()) + " " + request.msgbody().SerializeAsString());
    }
    return record;
  }

  // But for those that are meant to outlast a role: the reminders that were switched off, and the day of the tower.
  static Texts readSettings() {
    engine::settings::flush();
    std::ifstream file(engine::files::getWritablePath() + "settings.txt");
    Texts lines;
    for (std::string line; std::getline(file, line);) {
      if (!line.starts_with("KeepGuide_NotAgain_") && !line.starts_with("offlineguide")) lines.push_back(line);
    }
    return lines;
  }
};

TEST_P(Twin, SeesAndAsksWhatTheFirstRoleDid) {
  const Record first = visit(GetParam());
  EXPECT_EQ(readSettings(), Texts());
  const Record second = visit(GetParam());
  expectTheSame(first, second);
}

// Each is a login twice over, so one errand stands for all of its feature.
Errands::Table oneOfEachFeature() {
  const std::set<std::string> names = {
      "Sell",      "Smelt",     "Train",        "SetGem",    "HandIn",    "MallGoods", "Bid",        "MysteryGoods",
      "Depot",     "Order",     "FirstPayGift", "Feed",      "Refine",    "Science",   "VipDaily",   "RankWorship",
      "PlacePet",  "Sweep",     "OfflineSweep", "Challenge", "BossBonus", "Escort",    "Whisper",    "BattleRound",
      "TakeMail",  "LookUp",    "Water",        "Caress",    "TeamBonus", "Invite",    "GuildFight", "LoginAward",
      "HelperBox", "LevelGift", "GiftCode",     "PickCard",  "Worship",   "Treat"};
  Errands::Table errands = Errands::all();
  std::erase_if(errands, [&](const Errands::Errand& errand) { return !names.contains(errand.name); });
  return errands;
}

INSTANTIATE_TEST_SUITE_P(After, Twin, testing::ValuesIn(oneOfEachFeature()), testing::PrintToStringParamName());

// What these cost depends on how often they were made today.
TEST_F(SecondRole, BuysNothingBeforeItsOwnDaysCountsAreKnown) {
  const Table all = Errands::all();
  const auto named = [&all](const char* name) { return *std::ranges::find(all, name, &Errand::name); };
  Table purchases = {named("BuyStamina"), named("TowerAward"), named("MysteryList"), named("CopyFight")};
  purchases.back().request = CS_MSG_BUY_TILI;
  purchases.back().ask = {[this](Errands&) { tapButton(panel<QNCopyInfo>(), QNCopyInfo::kBuyStamina); }};
  enterAdvanced();
  for (const Errand& purchase : purchases) {
    SCOPED_TRACE(purchase.name);
    server.ignore(CS_MSG_ROLE_USE_COUNT_INFO);
    enterAdvanced([](practice::World& world) {
      world.role().set_tili(20);
      world.today().used.set_tilicount(3);
      world.today().used.set_curtowerawardcount(2);
      world.today().used.set_mysteryfreshencount(8);
    });
    follow(purchase.open);
    wait(patience::kSeconds);
    forgetSent();
    for (int tap = 0; tap < 2; ++tap) follow({purchase.ask.front()});
    EXPECT_FALSE(box()) << notice();
    EXPECT_EQ(sentIds(), std::vector<int>{CS_MSG_ROLE_USE_COUNT_INFO});

    server.answer(CS_MSG_ROLE_USE_COUNT_INFO, practice::gameServer().at(CS_MSG_ROLE_USE_COUNT_INFO));
    wait(patience::kSeconds);
    for (int tap = 0; tap < 2 && !box(); ++tap) follow({purchase.ask.front()});
    EXPECT_TRUE(shows(box(), text("pay_notips")));
    EXPECT_TRUE(sent(purchase.request).empty());
  }
}

TEST_F(SecondRole, FindsNothingInWhatOutlivesARole) {
  enterAdvanced();
  ASSERT_TRUE(await([this] { return !model->sceneModel->getOtherPlayerName().empty(); }));
  receive(CS_MSG_ACTIVE_CARD);  // it waits for its panel
  model->marketDialog->offerCopper(town(), true, false);
  MarketModel::getInstance()->choose(3, ITEM_TYPE_PROPS, 2001, 10);
  box()->dismiss();
  town()->enterRankList();
  wait(0.5);
  tapCaption(text("rankPower"));
  ASSERT_EQ(RankModel::getInstance()->getRankType(), RANK_TYPE_POWER);
  model->runToStageObj(1000005);

  enterAdvanced([](practice::World& world) { world.town.others.clear(); });
  EXPECT_EQ(model->sceneModel->getOtherPlayerName(), "");
  EXPECT_EQ(model->getTargetStageObj(), 0u);
  EXPECT_FALSE(MarketModel::getInstance()->getbOpen());
  EXPECT_EQ(MarketModel::getInstance()->getClickCfgID(), 0u);
  EXPECT_EQ(RankModel::getInstance()->getRankType(), RANK_TYPE_LEVEL);
  tapHud(buttonTags::kGiftCode);
  ASSERT_TRUE(panel<QNActivation>());
  EXPECT_FALSE(box()) << notice();
}

}  // namespace
