/*
 * Follows the ways a role grows stronger: pets, the magic weapon, the occult sciences, VIP levels
 * and the rank lists. Each test arrives in the town with a world prepared for it, opens a panel
 * and taps through its pages, often finding a button by its caption in the game's own text table.
 * The guides are walked by setting the model's step and then opening the screen that the step
 * belongs to.
 */
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNParts.h"
#include "module/magicWeapon/QNMagicWeapon.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/occult/QNOccultSciences.h"
#include "module/occult/QNOccultSciencesTips.h"
#include "module/role/pets/QNXianyuanTableCell.h"
#include "module/role/pets/QNXianyuanlu.h"
#include "module/role/vip/QNViplistView.h"
#include "support/game/Trading.h"
#include "tour/Chapter.h"

class GrowthTour : public WithPurse<Chapter> {};

TEST_P(GrowthTour, ThePets) {
  arrive([](practice::World& world) {
    world.things().pets[0].info.set_mstartlevel(2);
    // Puts nine of this item in stock before the pets are visited.
    stock(world, Quen::Msg::ITEM_TYPE_PROPS, 5121, 9);
  });
  tapHud(buttonTags::kPets);
  picture("petsToRecruit");
  // Counts down so that the page of job 1 is the one left open for the taps below.
  for (const int job : {3, 2, 1}) tapButton(panel<QNXianyuanlu>(), QNXianyuanlu::kFirstJobPage + job);
  tapCaption(text("Pet_Bye"));
  skip(0.4);
  picture("petDismissal");
  // Declines, so the pet is kept and the own page still has something to show.
  answer(QNMessageBox::kNo);
  tapButton(panel<QNXianyuanlu>(), QNXianyuanlu::kOwnPage);
  tapCaption(text("Pet_optimize"));
  skip(1);
  picture("ownPets");
}

TEST_P(GrowthTour, TheMagicWeapon) {
  arrive();
  tapHud(buttonTags::kMagicWeapon);
  skip(1.5);
  picture("weapon");
  tapButton(panel<QNMagicWeapon>(), QNMagicWeapon::kGoldRefine);
  picture("goldRefining");
  // Cancelling takes the gold question away, so that the common refining can be tapped.
  tapCaption(text("cancel"));
  tapButton(panel<QNMagicWeapon>(), QNMagicWeapon::kCommonRefine);
  picture("refining");
  tapCaption(text("ok"));
  skip(2);
  tapButton(panel<QNMagicWeapon>(), QNMagicWeapon::kNext);
  skip(3);
  picture("nextStage");
}

TEST_P(GrowthTour, TheSciences) {
  arrive();
  tapHud(buttonTags::kOccult);
  tapButton(panel<QNOccultSciences>(), QNOccultSciences::kFirstUpgrade);
  skip(5);  // the banner of the risen power has gone
  picture("sciences");
  // The tips are built straight from the entry 1005 of the skill table and put on the panel by
  // hand.
  const auto table = QNPTController::create("xml/teamskill.cfg");
  QNParts::put(panel<QNOccultSciences>(), QNOccultSciencesTips::create(table->objectForKey(1005)), {{150, 300}});
  picture("scienceTips");
  // A touch elsewhere has to close the tips, which the next line checks.
  tapButton({640, 100});
  EXPECT_FALSE(panel<QNOccultSciencesTips>());
}

TEST_P(GrowthTour, TheGuides) {
  // The bag is filled beforehand, so that the guided recruiting and upgrades don't fail for lack
  // of items.
  arrive([](practice::World& world) { fillBag(world, {{4221, 1}, {5121, 1}, {622001, 8}}); });
  // Moves on to another guide. Open panels go first, and the step is set before the tap, so that
  // the screen finds it when it opens.
  const auto begin = [this](uint32_t step, int button) {
    town()->closeAllLayerOnMainScene();
    model->newGuideModel->setStepIsBegin(step);
    tapHud(button);
    run(0.9);
  };
  // Done without begin(), as this guide starts from the pet list itself and not from a HUD button.
  model->newGuideModel->setStepIsBegin(902);
  town()->enterPetList(1);  // where the news of pets leads
  run(0.9);
  picture("guideToPet");
  // Picks the card by the pet's name, wherever it lies in the list. Should no card show it,
  // nothing is tapped and the count of recruiting messages below fails.
  for (const QNXianyuanTableCell* card : findAll<QNXianyuanTableCell>(stage())) {
    if (shows(card, "剑侍红绫")) tapButton(card);
  }
  picture("guideToRecruit");
  tapCaption(text("Pet_All"));
  skip(0.5);
  // Exactly one message: the guided tap must neither be lost nor sent twice.
  EXPECT_EQ(sent(Quen::Msg::CS_MSG_CALL_PET).size(), 1u);
  picture("recruited");

  begin(312, buttonTags::kPets);
  picture("guideToOwnPets");
  tapButton(panel<QNXianyuanlu>(), QNXianyuanlu::kOwnPage);
  tapCaption(text("Pet_optimize"));
  picture("guideToClose");

  begin(2021, buttonTags::kMagicWeapon);
  picture("guideToWeapon");
  tapButton(panel<QNMagicWeapon>(), QNMagicWeapon::kCommonRefine);
  picture("guideToRefine");
  tapCaption(text("ok"));

  begin(2032, buttonTags::kOccult);
  // The guide of this panel is started by a direct call.
  panel<QNOccultSciences>()->begainGuide();
  run(0.9);
  picture("guideToScience");
  tapButton(panel<QNOccultSciences>(), QNOccultSciences::kFirstUpgrade);
  skip(3);
  // The guide's last words, telling the player to go back, have to be on the panel after the
  // upgrade.
  EXPECT_TRUE(shows(panel<QNOccultSciences>(), "回去吧"));
  picture("guideFromScience");
}

TEST_P(GrowthTour, TheVipLevels) {
  arrive([](practice::World& world) { world.role().set_recharge(40000); });
  town()->enterVip();
  skip(0.6);
  picture("vip");
  // Arrives a second time in the same test, now with neither VIP level nor recharge, to show the
  // same panel for a player who has paid nothing.
  arrive([](practice::World& world) {
    world.role().set_viplevel(0);
    world.role().set_recharge(0);
  });
  town()->enterVip();
  skip(0.6);
  picture("noVip");
  town()->closeAllLayerOnMainScene();
  // Put on the town by hand once the panels are closed, so that the product list is seen alone.
  QNParts::put(town(), QNViplistView::create(QNViplistView::kProducts, 6), {.at = {500, 130}, .z = QNPanel::kPanelZ});
  picture("products");
}

TEST_P(GrowthTour, TheRankLists) {
  arrive();
  town()->enterRankList();
  skip(0.4);
  picture("levelRanks");
  tapCaption(text("role single"));
  picture("jobRanks");
  tapCaption(text("rankPower"));
  picture("powerRanks");
  tapCaption(text("rankPVP"));
  // Worship is reached from the PVP ranks, so that tab has to be open first.
  tapCaption(text("worship"));
  skip(1.6);
  picture("worship");
}

CHAPTER(GrowthTour);
