// A role that enters after another one finds nothing of it.

#include <algorithm>
#include <map>
#include <set>

#include "module/Items/shops/mall/MarketModel.h"
#include "module/openServerSale/QNActivation.h"
#include "module/role/ranks/RankModel.h"
#include "module/scene/QNSceneModel.h"
#include "module/viewer/QNMarketDialog.h"
#include "rough/Errands.h"

using namespace Quen::Msg;

namespace {

class SecondRole : public Errands {
 protected:
  // Those that change nothing which the server shares among its roles.
  static std::vector<Errand> ownErrands() {
    static const std::set<std::string> names = {
        "Use",      "MergeGems", "Strengthen", "MallGoods",  "Feed",      "Refine", "Science", "VipDaily", "Sweep",
        "TakeMail", "AddFriend", "TowerAward", "LoginAward", "HelperBox", "Pray",   "Worship", "Harvest"};
    std::vector<Errand> errands = all();
    std::erase_if(errands, [](const Errand& errand) { return !names.contains(errand.name); });
    EXPECT_EQ(errands.size(), names.size());
    return errands;
  }

  void enterTwin() {
    enterAdvanced([](practice::World& world) {
      for (const Errand& errand : ownErrands()) {
        if (errand.prepare) errand.prepare(world);
      }
    });
    ASSERT_TRUE(findBackToTown());
  }

  std::map<std::string, Texts> lookAround() {
    std::map<std::string, Texts> seen;
    for (const Errand& errand : ownErrands()) {
      SCOPED_TRACE(errand.name);
      follow(errand.open);
      seen[errand.name] = readPanels();
      EXPECT_TRUE(findBackToTown());
    }
    return seen;
  }
};

TEST_F(SecondRole, SeesEveryPanelAsItsTwinDidAtFirst) {
  enterTwin();
  const auto atFirst = lookAround();
  for (const Errand& errand : ownErrands()) {
    SCOPED_TRACE(errand.name);
    follow(errand.open);
    follow(errand.ask);
    wait(8);  // for what it brings about
    ASSERT_FALSE(sent(errand.request).empty()) << testing::PrintToString(textsOf(stage()));
    ASSERT_TRUE(findBackToTown());
  }

  enterTwin();
  for (const auto& [name, texts] : lookAround()) EXPECT_EQ(texts, atFirst.at(name)) << name;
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
