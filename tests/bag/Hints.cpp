// What the player is told of new items.
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/battle/copies/QNCopyInfo.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/pets/QNXianyuanlu.h"
#include "practice/server/Feature.h"
#include "support/game/Bag.h"

using namespace Quen::Msg;

namespace {

constexpr uint32_t kPlainRing = 10121, kGoodRing = 20122, kBestRing = 30123, kOthersRing = 10221;
constexpr uint32_t kNecklace = 30113, kCoat = 10141;

class Hints : public WithItems<PlayTest> {
 protected:
  // Young enough to be reminded of equipment, and without a ring.
  void enter(const Preparation& prepare = {}) {
    // The caller's preparation runs last and can override the level, the stock and the empty ring
    // slot. With no ring on, even the plain one is worth an offer.
    enterAdvanced([&](practice::World& world) {
      fillBag(world, {{2001, 3}, {2101, 5}});
      world.role().set_level(25);
      world.things().worn[kRole].erase(EQUIP_RING);
      if (prepare) prepare(world);
    });
  }
  static QNKeepGuideLayer* reminder() { return panel<QNKeepGuideLayer>(); }
  // 0 stands for no reminder at all, which the checks below rely on.
  static uint32_t reminderId() { return reminder() ? reminder()->getKeepId() : 0; }
  // Follows the pointer unchecked, so the role must be wearing a ring.
  uint32_t wornRing() const { return items().getItemByMasterIDAndEquipType(kRole, EQUIP_RING)->cfgId; }
  int32_t number(int index) const { return model->newGuideModel->getPublicIntParam(index); }
  static void wearJadeRing(practice::World& world) {  // to be upgraded with iron and two pieces of jade
    EquipDetail& ring = world.things().worn[kRole][EQUIP_RING] = world.things().worn[kRole][1];
    ring.set_confid(617002);
    ring.set_instid(77);
    ring.set_improvelevel(10);
  }
  // Needs a standing reminder. The first wait lets it settle before the tap, the second lets the
  // server answer.
  void accept() {
    run(0.4);
    tapButton(reminder(), QNKeepGuideLayer::kGo);
    run(0.5);
  }
};

}  // namespace

TEST_F(Hints, OfferTheBetterOfTwoRings) {
  // Without pets there is nobody but the role to offer the rings to, so nothing may follow once
  // the good one is on.
  enter([](practice::World& world) { world.things().pets.clear(); });
  bring({{kOthersRing, 1}, {kPlainRing, 1}, {kGoodRing, 1}});
  EXPECT_TRUE(shows(reminder(), items().getEquipNameById(kGoodRing)));
  accept();
  EXPECT_EQ(wornRing(), kGoodRing);
  EXPECT_FALSE(reminder());  // the other one is worse than that

  // Also when something was lost in the same message; a rare piece is to be strengthened at once.
  server.act([](practice::World& world, practice::Reply& reply) {
    practice::Packages packages(world, reply);
    packages.take(2001, 1);
    packages.add(ITEM_TYPE_EQUIP, kBestRing, 1);
    packages.tell();
  });
  accept();
  EXPECT_EQ(wornRing(), kBestRing);
  EXPECT_EQ(notice(), text("QiangHuatips"));
  answer(QNMessageBox::kYes);
  run(0.8);
  EXPECT_EQ(textOf(panel<QNNewEquipUp>(), QNNewEquipUp::kName), items().getEquipNameById(kBestRing));
}

TEST_F(Hints, TakeNothingOffThatIsBetterByNow) {
  enter();
  // The offer for the plain ring stands while a better one is put on by hand. Accepting the
  // outdated offer must not exchange it for the worse.
  bring({{kPlainRing, 1}});
  ASSERT_EQ(reminderId(), 100u);
  bring({{kGoodRing, 1}});
  items().useProps(static_cast<uint32_t>(cellOf(kGoodRing)), kRole);  // by hand
  run(0.1);
  accept();
  EXPECT_EQ(wornRing(), kGoodRing);
}

TEST_F(Hints, OfferAPieceAgainThatTheServerRefusedToPutOn) {
  enter();
  for (const uint32_t ring : {kPlainRing, kBestRing}) {
    // First refused, then answered by the practice server's own handler. The reminder has to come
    // back after the refusal, and for the best ring the question about strengthening must not come
    // along with it.
    server.answer(CS_MSG_USE_ITEM,
                  [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x9001); });
    bring({{ring, 1}});
    accept();
    answer(QNMessageBox::kOk);
    EXPECT_FALSE(box()) << notice();  // it isn't on, so there is nothing to strengthen
    server.answer(CS_MSG_USE_ITEM, practice::gameServer().at(CS_MSG_USE_ITEM));
    ASSERT_EQ(reminderId(), 100u);
    accept();
    EXPECT_EQ(wornRing(), ring);
    EXPECT_FALSE(reminder());
  }
}

TEST_F(Hints, OfferAPieceThatCameBeforeTheServerToldTheLevel) {
  // Without this message the level stays 0 and the ring isn't offered. Once the level is known,
  // the arrival of a mere pill is enough to have the ring offered that came earlier.
  server.ignore(CS_MSG_ROLE_ALL_INFO);
  enter();
  bring({{kPlainRing, 1}});
  EXPECT_FALSE(reminder());
  server.answer(CS_MSG_ROLE_ALL_INFO, practice::gameServer().at(CS_MSG_ROLE_ALL_INFO));
  ASSERT_TRUE(await([] { return ownRole::number(ROLE_LEVEL) != 0; }));
  bring({{2001, 1}});
  EXPECT_EQ(reminderId(), 100u);
}

TEST_F(Hints, AskBeforeGemsAreLost) {
  enter([](practice::World& world) {
    EquipDetail& ring = world.things().worn[kRole][EQUIP_RING] = world.things().worn[kRole][1];
    ring.set_confid(kPlainRing);
    // With a gem in the worn ring, accepting leads to a question first; the plain ring stays on
    // until it is answered with yes.
    GemDesc& gem = *ring.add_gem();
    gem.set_confid(3011);
    gem.set_propid(3111);
    gem.set_exp(0);
    gem.set_instid(0);
  });
  bring({{kGoodRing, 1}});
  accept();
  EXPECT_EQ(notice(), text("equips_hava_gem"));
  EXPECT_EQ(wornRing(), kPlainRing);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(wornRing(), kGoodRing);
}

TEST_F(Hints, GoOnHoweverTheOfferToStrengthenEnds) {
  enter([](practice::World& world) { world.things().worn[kRole].clear(); });
  // Refusing and closing the question both have to free the way for the next offer; the coat
  // proves it.
  for (const auto& [piece, button] : {std::pair{kBestRing, QNMessageBox::kNo}, {kNecklace, QNMessageBox::kClose}}) {
    bring({{piece, 1}});
    accept();
    ASSERT_EQ(notice(), text("QiangHuatips"));
    answer(button);
  }
  bring({{kCoat, 1}});
  EXPECT_TRUE(shows(reminder(), items().getEquipNameById(kCoat)));
}

TEST_F(Hints, OfferNoEquipmentBesideTheOpenBagAndNothingThatHasGone) {
  enter();
  town()->enterBag();
  bring({{kGoodRing, 1}});
  EXPECT_FALSE(reminder());
  bring({{3111, 2}});
  EXPECT_EQ(reminderId(), 103u);
  town()->removeChildByTag(panelTags::kReminder);
  town()->enterBag();

  bring({{kPlainRing, 1}});
  ASSERT_EQ(reminderId(), 100u);
  const auto cell = static_cast<uint32_t>(cellOf(kPlainRing));
  // One message empties the ring's cell and brings something new, which may come to lie in it. The
  // reminder must notice that its ring has gone and not use whatever the cell holds now.
  server.act([cell](practice::World& world, practice::Reply& reply) {
    practice::Packages packages(world, reply);
    packages.take(world.things().bag, cell, 1);
    packages.add(ITEM_TYPE_PROPS, 2002, 1);
    packages.tell();
  });
  accept();
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());
}

TEST_F(Hints, LeadToWhatPropsAreGoodFor) {
  enter(wearJadeRing);
  const struct {
    // The order counts, since the items pile up from row to row: the second 3111 leads to 103
    // instead of 104, and 199 of 110000 lead nowhere until one more makes 200. A reminder of 0
    // means none.
    uint32_t item, count, reminder;
  } cases[] = {{2102, 1, 0},    {3111, 1, 104},    {3111, 1, 103},   {110000, 199, 0}, {300105, 1, 112},
               {5121, 20, 113}, {1000011, 1, 106}, {110000, 1, 120}, {300105, 1, 109}};
  for (const auto& one : cases) {
    bring({{one.item, one.count}});
    EXPECT_EQ(reminderId(), one.reminder) << one.item;
    if (one.reminder == 104) {
      EXPECT_EQ((std::vector{number(0), number(1), number(2), number(3)}), (std::vector{0, 1, 0, cellOf(3111)}));
    }
    // Taken away after each row, because a standing reminder isn't replaced by the next.
    town()->removeChildByTag(panelTags::kReminder);
  }
}

TEST_F(Hints, LeaveTheNumbersOfTheReminderThatStands) {
  enter(wearJadeRing);
  bring({{5121, 20}});
  ASSERT_EQ(reminderId(), 113u);
  // With no reminder in the way this item leads to one of its own; here it must change neither the
  // standing one nor its numbers.
  bring({{300105, 2}});
  EXPECT_EQ(reminderId(), 113u);
  EXPECT_EQ(number(0), 0) << "the first pet";
  EXPECT_EQ(number(1), -1);
}

TEST_F(Hints, LeadToThePetThatTheEggsAreForAndNowhereElse) {
  enter();
  const uint32_t egg = PetsMgr::getEegCfgId(model->getPetsMgr()->getAllPetConfig().back().cfgId);
  bring({{egg, 20}});
  ASSERT_EQ(reminderId(), 113u);
  run(0.4);
  tapButton(reminder(), QNKeepGuideLayer::kClose);
  // The copy list must not take the numbers left by the closed reminder for a place to go to.
  town()->enterCopyList(11);
  run(0.5);
  EXPECT_TRUE(panel<QNCopyListScene>());
  EXPECT_FALSE(panel<QNCopyInfo>()) << "that was for another reminder";
  engine::Director::get().popScene();
  run(0.2);

  bring({{egg, 1}});
  accept();
  EXPECT_TRUE(shows(panel<QNXianyuanlu>(), items().getItemNameById(ITEM_TYPE_PROPS, egg) + " 21"));
}

TEST_F(Hints, OfferARarePetToWhoHasFew) {
  constexpr uint32_t kEgg = 270222;
  enter();  // with three pets
  bring({{kEgg, 1}});
  ASSERT_EQ(reminderId(), 108u);
  accept();
  EXPECT_TRUE(model->getPetsMgr()->hasRecruit(222));
  bring({{kEgg, 1}});
  EXPECT_NE(reminderId(), 108u);
}

TEST_F(Hints, LeadACrowdedBagToTheFurnace) {
  enter([](practice::World& world) {
    practice::openCells(world.things().bag, 70);
    // 57 rings and the two stacks from enter fill 59 cells. The next item makes 60, which is still
    // quiet, and the one after it 61.
    practice::stock(world, ITEM_TYPE_EQUIP, kPlainRing, 57);
  });
  bring({{2102, 1}});  // the last of sixty is still no crowd
  EXPECT_EQ(reminderId(), 0u);
  bring({{2103, 1}});
  ASSERT_EQ(reminderId(), 102u);
  accept();
  EXPECT_TRUE(QNBagSmelt::get());
}

TEST_F(Hints, ShowWhatIsInANewPackage) {
  enter();
  bring({{2201, 1}});  // for beginners
  EXPECT_FALSE(panel<QNCommonAward>());
  // The second time the package comes while the panel of the first is still closing, and it must
  // be shown all the same.
  for (int time = 0; time < 2; ++time) {
    bring({{2202, 2}});
    ASSERT_TRUE(shows(panel<QNCommonAward>(), "10级礼包") && shows(panel<QNCommonAward>(), text("waitAward")));
    skip(0.35);
    tapButton(panel<QNCommonAward>(), QNCommonAward::kCloseButton);  // is still closing when the next come
  }
}
