// Putting on, strengthening, upgrading and gems, by taps on the role's board.
#include "QNMessageBox.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/Items/tips/QNEquipsTips.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"
#include "support/game/Board.h"

using namespace Quen::Msg;
using practice::World;

namespace {

constexpr uint32_t kIron = 2101, kRuby = 3111, kTopaz = 3121;

// The fixture for worn pieces. wornIn() changes the practice world before the game is entered,
// while worn() reads what the client holds afterwards, so a check through worn() proves that an
// answer was taken in as well as sent.
class Equipment : public WithBoard<PlayTest> {
 protected:
  // Slots count from 0 but the worn pieces are keyed from 1, hence the + 1 here and in worn(). The
  // index operator adds an empty piece if the slot had none.
  static EquipDetail& wornIn(World& world, int slot) { return world.things().worn[kRole][slot + 1]; }
  // The item is dereferenced unchecked, so the slot has to be one for which the client returns an
  // item.
  const GridItemData& worn(int slot, uint64_t master = kRole) const {
    return *items().getItemByMasterIDAndEquipType(master, slot + 1);
  }
  // Ends with the chosen slot on the strengthening page and with no requests on record, so
  // countRequests() starts from zero.
  void openStrengthening(int index, const Preparation& prepare = {}) {
    enterAdvanced(prepare);
    openBoard(Board::kStrengthenTab);
    tapItem(slot(index));
    forgetSent();
  }
  size_t countRequests() {
    return sent(CS_MSG_IMPROVE_EQUIP).size() + sent(CS_MSG_UPGRADE_EQUIP).size() + sent(CS_MSG_LOAD_GEM).size() +
           sent(CS_MSG_UNLOAD_GEM).size();
  }
};

}  // namespace

TEST_F(Equipment, APetIsDressedStrengthenedAndUpgraded) {
  // Strengthening from level n takes n + 1 iron, so ten levels take 1 + 2 + … + 10 = 55. Of the 61
  // pieces 6 are left, which the page shows as "6/5" against the 5 that the upgrade needs.
  enterAdvanced([](World& world) { fillBag(world, {{10131, 1}, {10331, 1}, {kIron, 61}}); });
  const uint64_t pet = model->getPetsMgr()->getPetId(0);  // of job 3
  openBoard(Board::kStrengthenTab);
  chooseUnit(1);
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kName), "");  // it wears nothing
  EXPECT_FALSE(buttonSaying(page(), "强化"));
  const int attack = std::stoi(textOf(board(), Board::kFirstValue));

  chooseUnit(0);
  openPage(Board::kEquipmentTab);
  chooseUnit(1);  // the page follows
  // The bag also holds 10131, but the first piece offered to this pet is 10331, so the list must
  // be that of the unit on show and not the role's.
  doubleTap(wearable(0));
  ASSERT_EQ(worn(kWeapon, pet).cfgId, 10331u);
  EXPECT_EQ(textOf(board(), Board::kFirstValue), std::to_string(attack + 34));

  openPage(Board::kStrengthenTab);
  for (int level = 0; level < 10; ++level) tapOnPage(QNNewEquipUp::kStrengthen);
  EXPECT_EQ(worn(kWeapon, pet).improveLevel, 10u);
  // Of these 102 points 34 come from the piece itself, as seen above, and 68 from its ten levels.
  EXPECT_EQ(textOf(board(), Board::kFirstValue), std::to_string(attack + 102));
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kMaterialCount), "6/5");

  const int32_t ironCell = cellOf(kIron);
  tapOnPage(QNNewEquipUp::kUpgrade);
  EXPECT_EQ(worn(kWeapon, pet).cfgId, 20332u);
  ASSERT_EQ(sent(CS_MSG_UPGRADE_EQUIP).size(), 1u);
  const UpgradeEquipRqst request = sent(CS_MSG_UPGRADE_EQUIP)[0].upgradeequip();
  // The request has a fixed number of four entries. Iron is the one material here, so the first
  // entry names its cell and the second is sent without one.
  ASSERT_EQ(request.cellindexinfo_size(), 4);
  EXPECT_EQ(request.cellindexinfo(0).bagcellindex(), static_cast<uint32_t>(ironCell));
  EXPECT_FALSE(request.cellindexinfo(1).has_bagcellindex());

  doubleTap(slot(kWeapon));  // takes it off
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kName), "");
  EXPECT_EQ(textOf(board(), Board::kFirstValue), std::to_string(attack));
}

TEST_F(Equipment, AnUpgradeAlsoTakesWhatLiesInTheDepot) {
  openStrengthening(kWeapon, [](World& world) {
    fillBag(world, {{kIron, 6}});
    // fillBag() fills the bag, so the iron for the depot is put there first and then swapped over.
    // The 6 in the depot and the 4 in the bag make up the 10 that this upgrade takes; 9 are too
    // few, as a case further down shows.
    std::swap(world.things().bag, world.things().depot);
    fillBag(world, {{kIron, 4}});
    wornIn(world, kWeapon).set_confid(20132);
    wornIn(world, kWeapon).set_improvelevel(10);
  });
  // The client has to know the depot's contents before the tap, or it would count just the 4
  // pieces in the bag.
  items().allCellsQry(PACKAGE_DEPOT);
  run(0.1);
  tapOnPage(QNNewEquipUp::kUpgrade);
  EXPECT_EQ(worn(kWeapon).cfgId, 30133u);
  EXPECT_EQ(items().getItemNumById(kIron), 0u);
}

TEST_F(Equipment, AnUpgradeStopsAtTheFirstMaterialThatIsShort) {
  openStrengthening(kRing, [](World& world) {
    // Iron is short by one while the other material is there. The tap must open the market at iron
    // and send no upgrade.
    fillBag(world, {{kIron, 4}, {300105, 2}});
    wornIn(world, kRing).set_confid(617002);
    wornIn(world, kRing).set_improvelevel(10);
  });
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kMaterialCount), "4/5");
  tapOnPage(QNNewEquipUp::kUpgrade);
  EXPECT_EQ(countRequests(), 0u);
  ASSERT_TRUE(town()->getChildByTag(panelTags::kMarket));
  EXPECT_EQ(MarketModel::getInstance()->getItemId(), kIron);
}

TEST_F(Equipment, ThePagesIconDescribesTheWornPiece) {
  openStrengthening(kWeapon);
  tap(findFirst<QNQualityLayer>(page()));
  EXPECT_TRUE(shows(QNEquipsTips::getTipsOnMainScene(), "+3"));
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene()->getButton(QNEquipsTips::kSell));
}

TEST_F(Equipment, AGemIsSetAndTakenOutAgain) {
  openStrengthening(kTrousers, [](World& world) { fillBag(world, {{kRuby, 2}, {kTopaz, 1}}); });
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene());
  const uint32_t power = ownRole::number(ROLE_POWER), gold = ownRole::number(ROLE_GOLD);
  // Reads the last text of the battle power panel. std::stoi throws if that text is not a number,
  // so the panel has to be in view.
  const auto teamPower = [] { return std::stoi(textsOf(town()->getChildByTag(panelTags::kBattlePower)).back()); };
  const int shown = teamPower();
  tapSocket(2);  // locked
  EXPECT_FALSE(QNBagController::get());
  tapSocket(1);
  // The second socket does not take this gem. The refusal leaves the bag open, so the fitting one
  // can be tapped right after the notice is dismissed.
  doubleTap(inBag(kRuby, ITEM_MASK_GEM));
  EXPECT_EQ(notice(), text("colorNotTrue"));
  box()->dismiss();
  doubleTap(inBag(kTopaz, ITEM_MASK_GEM));
  EXPECT_FALSE(QNBagController::get());
  EXPECT_EQ(rolePanel()->getPosition().x, 0);
  EXPECT_EQ(worn(kTrousers).gemPropsIds, (std::array<uint32_t, 3>{0, kTopaz, 0}));
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kFirstGemText), "可镶嵌赤色宝石");
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kFirstGemText + 5), "+6");
  // The figure on the screen may lag behind the data, so this waits up to five seconds instead of
  // comparing at once.
  EXPECT_TRUE(await([&] { return teamPower() == shown + 6; }, 5));  // 6 of defence × 0.91

  tapSocket(1);
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(worn(kTrousers).hasGem());
  EXPECT_EQ(items().getItemNums(kTopaz), 1u);
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold - 5);
  EXPECT_EQ(ownRole::number(ROLE_POWER), power);
  // One request set the gem and one took it out. The locked socket and the gem of the wrong colour
  // must not have added any.
  EXPECT_EQ(countRequests(), 2u);
}

TEST_F(Equipment, AnUpgradedPieceKeepsItsGemsUntilItIsStrengthened) {
  openStrengthening(kTrousers, [](World& world) {
    fillBag(world, {{kTopaz, 1}, {kIron, 10}});
    wornIn(world, kTrousers).set_improvelevel(10);
  });
  // The gem is set by a direct call, since the way through the bag is tested elsewhere. It has to
  // be in place before the upgrade puts the level back to 0.
  items().loadGem(kRole, kTrousers, 1, static_cast<uint32_t>(cellOf(kTopaz)));
  tapOnPage(QNNewEquipUp::kUpgrade);
  ASSERT_EQ(worn(kTrousers).improveLevel, 0u);
  // Socket 0 is empty and socket 1 holds the gem. Both must refuse at level 0, so the gem can
  // neither be joined by another nor be taken out.
  for (const int socket : {0, 1}) {
    tapSocket(socket);
    EXPECT_EQ(notice(), text("canotInsertGem"));
    box()->dismiss();
  }
  EXPECT_TRUE(worn(kTrousers).hasGem());
}

TEST_F(Equipment, OnlyTheSocketThatIsBeingEmptiedRests) {
  openStrengthening(kTrousers, [](World& world) { fillBag(world, {{kRuby, 1}, {kTopaz, 1}}); });
  items().loadGem(kRole, kTrousers, 0, static_cast<uint32_t>(cellOf(kRuby)));
  items().loadGem(kRole, kTrousers, 1, static_cast<uint32_t>(cellOf(kTopaz)));
  run(0.1);
  const auto takenOut = [this] { return sent(CS_MSG_UNLOAD_GEM).size(); };
  // With answers 1.5 seconds away, both removals are open at the same time. The first must not
  // block the second socket, but a repeated tap on the first must not send its removal twice.
  server.delay(1500);
  tapSocket(0);
  answer(QNMessageBox::kNo);  // pays, and is not asked again
  EXPECT_EQ(takenOut(), 1u);
  tapSocket(1);
  EXPECT_EQ(takenOut(), 2u);
  tap(widgetOf(page(), QNNewEquipUp::kFirstSocket));
  EXPECT_EQ(takenOut(), 2u) << "it still looks filled";
  EXPECT_TRUE(await([this] { return !worn(kTrousers).hasGem(); }));
}

TEST_F(Equipment, APieceThatIsBeingReplacedIsShownAndNothingIsDoneToIt) {
  openStrengthening(kTrousers, [](World& world) {
    fillBag(world, {{10151, 1}, {kTopaz, 1}, {kIron, 20}});
    wornIn(world, kTrousers).set_improvelevel(6);
  });
  items().loadGem(kRole, kTrousers, 1, static_cast<uint32_t>(cellOf(kTopaz)));
  run(0.1);
  const std::string name = textOf(page(), QNNewEquipUp::kName);
  forgetSent();
  // The new trousers are on their way for three seconds. In that time strengthening, the socket
  // and taking off must all send nothing, or the request would reach a piece other than the one on
  // show.
  server.delay(3000);
  items().useProps(static_cast<uint32_t>(cellOf(10151)), kRole);
  tapOnPage(QNNewEquipUp::kStrengthen);
  tapSocket(1);
  EXPECT_FALSE(box()) << "the gem of the other piece would have another price";
  doubleTap(slot(kTrousers));
  EXPECT_EQ(sentIds(), std::vector<int>{CS_MSG_USE_ITEM});
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kName), name);
  // Waits longer than the three seconds of delay. After that the page must work again, now for the
  // new piece.
  ASSERT_TRUE(await([this] { return worn(kTrousers).cfgId == 10151; }, 4));
  tapOnPage(QNNewEquipUp::kStrengthen);
  EXPECT_EQ(countRequests(), 1u);
}

TEST_F(Equipment, NoGemGoesIntoAPieceThatHasBeenTakenOff) {
  openStrengthening(kTrousers);
  tapSocket(0);
  // The bag was opened for socket 0 of these trousers. Taking them off has to close it, because a
  // gem chosen now would have no piece to go to.
  items().takeOffEquip(kTrousers + 1, kRole);
  run(0.1);
  EXPECT_FALSE(QNBagController::get());
  EXPECT_EQ(countRequests(), 0u);
}

// On a window of 20:9 part of the board stays in view beside the bag.
TEST_F(Equipment, TheBagGoesWithThePieceThatTheGemIsFor) {
  setWindowSize({1600, 720});
  enterAdvanced([](World& world) { fillBag(world, {{kTopaz, 1}}); });
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"another piece", [this] { tapItem(slot(kShoes)); }},
      {"another page", [this] { openPage(Board::kAttributesTab); }},
      {"the board", [this] { tapButton(board(), Board::kClose); }},
      {"the board, by the HUD", [] { town()->roleBoard(); }},
  };
  for (const auto& [what, go] : ways) {
    SCOPED_TRACE(what);
    // Some of the ways close the board or change its page, so each round first restores what it
    // needs before it opens the bag again.
    if (!board()) openBoard();
    if (!rolePanel()->getStrengthenPage()) openPage(Board::kStrengthenTab);
    tapItem(slot(kTrousers));
    tapSocket(1);
    ASSERT_TRUE(QNBagController::get());
    go();
    EXPECT_FALSE(QNBagController::get());
    run(0.4);
    // Half of 1600: with the bag gone, the panel must have slid back to the middle.
    if (board()) EXPECT_EQ(middleOf(rolePanel()).x, 800);
  }
}

TEST_F(Equipment, AsksBeforeAPieceWithGemsIsReplaced) {
  enterAdvanced([](World& world) { fillBag(world, {{10151, 1}, {kTopaz, 1}}); });
  items().loadGem(kRole, kTrousers, 1, static_cast<uint32_t>(cellOf(kTopaz)));
  openBoard(Board::kEquipmentTab);
  doubleTap(wearable(0));
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());
  answer(QNMessageBox::kYes);
  EXPECT_EQ(worn(kTrousers).cfgId, 10151u);
}

TEST_F(Equipment, SomeTapsSendNothing) {
  // Marks the case that taps a socket instead of a button. It relies on 0 not being the tag of a
  // button used in the table.
  constexpr int kSocket = 0;
  // A null `says` expects no notice, and an `offered` of 0 expects the market to stay closed. The
  // amounts lie just under the need where it matters: level 3 takes 4 iron and 4000 copper, so 3
  // and 3999 fail.
  const struct {
    const char* what;
    uint32_t piece, level, iron, copper;
    int button;
    const char* says;
    uint32_t offered = 0;  // by the mall, which opens then
  } cases[] = {
      {"at its limit", 617001, 3, 99, 9999, QNNewEquipUp::kStrengthen, "cant imoprove"},
      {"too little iron", 20132, 3, 3, 9999, QNNewEquipUp::kStrengthen, nullptr, kIron},
      {"too little copper", 20132, 3, 4, 3999, QNNewEquipUp::kStrengthen, nullptr, 300117},
      {"the last piece", 30133, 10, 99, 9999, QNNewEquipUp::kUpgrade, "cant update"},
      {"too little iron to upgrade", 20132, 10, 9, 9999, QNNewEquipUp::kUpgrade, nullptr, kIron},
      {"the second material is missing", 617002, 10, 99, 9999, QNNewEquipUp::kUpgrade, "noItem", 300105},
      {"a socket at level 4", 20132, 4, 1, 9999, kSocket, "canotInsertGem"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    const int type = static_cast<int>(practice::rowOf(ITEM_TYPE_EQUIP, one.piece).number("type"));
    // The table gives the piece's type, which counts from 1. The slot to tap is therefore type −
    // 1, while the worn pieces are keyed by the type itself.
    openStrengthening(type - 1, [&one, type](World& world) {
      fillBag(world, {{kIron, one.iron}});
      world.role().set_copper(one.copper);
      world.things().worn[world.roles.playing][type].set_confid(one.piece);
      world.things().worn[world.roles.playing][type].set_improvelevel(one.level);
    });
    one.button == kSocket ? tapSocket(0) : tapOnPage(one.button);
    EXPECT_EQ(countRequests(), 0u);
    EXPECT_EQ(notice(), one.says ? text(one.says) : "");
    EXPECT_EQ(town()->getChildByTag(panelTags::kMarket) ? MarketModel::getInstance()->getItemId() : 0, one.offered);
  }
}

TEST_F(Equipment, ExactlyEnoughIsEnough) {
  openStrengthening(kWeapon, [](World& world) {
    // The same 4 iron and 4000 copper that fall one short in the table above. Both must be used
    // up, and the page then asks 5 iron for the next level.
    fillBag(world, {{kIron, 4}});
    world.role().set_copper(4000);
  });
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kCopperPrice), "铜钱 -4000");
  tapOnPage(QNNewEquipUp::kStrengthen);
  EXPECT_EQ(worn(kWeapon).improveLevel, 4u);
  EXPECT_EQ(ownRole::number(ROLE_COPPER), 0u);
  EXPECT_EQ(textOf(page(), QNNewEquipUp::kMaterialCount), "0/5");
}

TEST_F(Equipment, WhoCouldUpgradeIsAskedBeforeLeaving) {
  openStrengthening(kRing, [](World& world) {
    fillBag(world, {{kIron, 5}, {300105, 2}});
    wornIn(world, kRing).set_confid(617002);
    wornIn(world, kRing).set_improvelevel(10);
  });
  // The order matters: "no" keeps the page open for the second round, and "yes" closes it.
  for (const int button : {QNMessageBox::kNo, QNMessageBox::kYes}) {
    tapOnPage(QNBoardSide::kClose);
    answer(button);
    EXPECT_EQ(page() != nullptr, button == QNMessageBox::kNo);
  }
}

TEST_F(Equipment, TheReminderOfAGemLeadsToItsSocketUnlessItIsSetByThen) {
  for (const bool isSetByHand : {false, true}) {
    enterAdvanced([](World& world) { fillBag(world, {}); });
    const uint64_t role = model->getRoleId();
    bring({{kTopaz, 1}});
    // Sets the gem after the reminder's cause has arrived but before anything runs, so the
    // reminder is already out of date when its button is tapped.
    if (isSetByHand) items().loadGem(role, kTrousers, 1, static_cast<uint32_t>(cellOf(kTopaz)));
    run(0.4);
    tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kGo);
    run(2);
    EXPECT_EQ(rolePanel() == nullptr, isSetByHand);
    EXPECT_FALSE(box()) << "it would be taken out";
    EXPECT_FALSE(model->newGuideModel->getIsBegin(90221)) << "the hand would wait for the bag";
    if (!isSetByHand) doubleTap(inBag(kTopaz, ITEM_MASK_GEM));
    EXPECT_EQ(worn(kTrousers, role).gemPropsIds[1], kTopaz);
  }
}
