// From a pet's card in the bag to the place where the new pet is shown.
#include "Hub.h"
#include "MenusTest.h"
#include "QNMessageBox.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"
#include "practice/server/Items.h"
#include "practice/server/handlers/Pets.h"

using namespace Quen::Msg;

namespace {

class Recruiting : public MenusTest {
 protected:
  void hatch(uint32_t petId) {
    // The pet is hatched in the practice world first and the client's list synced after it, so
    // that the next card is judged with the new pet counted.
    server.act(
        [petId](practice::World& world, practice::Reply& reply) { practice::handlers::hatch(world, reply, petId); });
    model->getPetsMgr()->syncPetList();
    skip(0.2);
  }
  // As the reminder of a card does on "go". By now something else lies in the cell where the card was.
  void callPetBy(int32_t cardId) {
    model->newGuideModel->setPublicIntParam(cardId, 0);
    model->newGuideModel->setPublicIntParam(0, 1);
    // Drops what was sent earlier, so that sent() afterwards holds only what this call caused.
    forgetSent();
    town()->reqCallPet();
  }
  void lookAt(uint32_t petId) {
    // The callback to the town goes with the box, so it takes the answer below to lead anywhere.
    town()->openSeePetMessageBox(petId, "", {town(), &QNMenuController::seePetCallBack});
    answer(QNMessageBox::kOk);
  }
};

TEST_F(Recruiting, ACardIsUsedOnlyForANewPetWhileThereIsRoom) {
  // Card 4121 is refused as already recruited and 4111 is used. Pet 111 then makes four, and 4221,
  // though new, gets the notice about the number.
  enter([](practice::World& world) {  // with three pets
    for (const uint32_t card : {4121, 4111, 4221}) practice::stock(world, ITEM_TYPE_PROPS, card, 1);
  });
  // With the use left unanswered the card stays in the bag, so its cell can still be read for the
  // comparison. The pet comes later, through hatch().
  server.ignore(CS_MSG_USE_ITEM);
  callPetBy(4222);  // it has been used up
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());

  callPetBy(4121);
  EXPECT_EQ(notice(), text("haveRecruited"));
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());

  callPetBy(4111);
  ASSERT_EQ(sent(CS_MSG_USE_ITEM).size(), 1u);
  EXPECT_EQ(static_cast<int32_t>(sent(CS_MSG_USE_ITEM).front().useitem().cellindex()),
            items().getItemDataByIdAndType(4111, PACKAGE_BAG)->cellIndex);

  // The box has to be gone first, or notice() could still read the earlier text.
  ASSERT_TRUE(await([] { return !box(); }));
  hatch(111);
  callPetBy(4221);
  EXPECT_EQ(notice(), text("recruitNum"));
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());
}

TEST_F(Recruiting, TheGuidesCardIsUsedAtOnceWhenItIsInTheBag) {
  constexpr uint32_t kCard = 4111;
  enter([](practice::World& world) { practice::stock(world, ITEM_TYPE_PROPS, kCard, 1); });
  server.ignore(CS_MSG_USE_ITEM);
  // No card with this id was stocked, so the guide's call must pass without a box.
  guides().petGuide.itemId = 1;
  town()->getPetAndLineUp();
  EXPECT_FALSE(box());

  guides().petGuide.itemId = kCard;
  town()->getPetAndLineUp();
  EXPECT_FALSE(box());
  step();
  ASSERT_EQ(sent(CS_MSG_USE_ITEM).size(), 1u);
  EXPECT_EQ(static_cast<int32_t>(sent(CS_MSG_USE_ITEM).front().useitem().cellindex()),
            items().getItemDataByIdAndType(kCard, PACKAGE_BAG)->cellIndex);
  hatch(111);
  // Only the start is compared, so the notice may go on with more text.
  EXPECT_TRUE(notice().starts_with(text("recruitSucced"))) << notice();
  EXPECT_TRUE(guides().getGetPetLineUp());
}

TEST_F(Recruiting, TheGuideGoesOnToTheFormationForAllButTheFirstPet) {
  enter();
  // Pet 111 counts as the first one and leaves the flag down; 221 raises it.
  guides().petGuide.petId = 111;
  town()->gotoCallPet();
  EXPECT_FALSE(guides().petGuide.leadsToLineUp);
  guides().petGuide.petId = 221;
  town()->gotoCallPet();
  EXPECT_TRUE(guides().petGuide.leadsToLineUp);
}

TEST_F(Recruiting, LeadsToTheFormationWhileThatHasRoom) {
  enter();
  // With the bag open beforehand, the opened viewer has to change from it to the formation.
  town()->enterBag();
  lookAt(121);
  EXPECT_EQ(town()->getOpenedViewerTag(), panelTags::kLineUp);
}

TEST_F(Recruiting, LeadsToThePetsOwnPageWhenTheFormationIsFull) {
  enterNew();  // it stands alone
  town()->removeChildByTag(panelTags::kWelcome);
  // Two pets show that the page turns to the one asked for and not to a fixed one.
  for (const auto& [petId, name] : {std::pair{111u, "小竹灵"}, std::pair{121u, "山猫阿虎"}}) {
    lookAt(petId);
    EXPECT_TRUE(shows(child(panelTags::kPets), name)) << name;
  }
  // The flag outweighs the full formation: pet 111 led to its own page a moment ago and now leads
  // to the line-up.
  model->newGuideModel->setGetpetLineUp(true);
  lookAt(111);
  EXPECT_EQ(town()->getOpenedViewerTag(), panelTags::kLineUp) << "a guide wants it there";
}

}  // namespace
