// The board itself, its pages, the other player's view, and cultivation.
#include "support/game/Board.h"

#include "QNMessageBox.h"
#include "engine/draw/Label.h"
#include "module/common/buttons/QNMenuItem.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "practice/server/Feature.h"

using namespace Quen::Msg;
using practice::World;
using Panel = QNNewRoleAndEquipController;

namespace {

// The fixture of the board's tests: a test enters a prepared world, taps, and compares the labels
// on the screen, the client's data and the requests sent. Units are chosen by number: 0 is the
// role, and unit n is the pet with index n − 1.
class RoleBoard : public WithBoard<PlayTest> {
 protected:
  QNRolePropertyMgr& roles() const { return *model->getPropertyInstance(); }
  void lookAt(const std::string& name) {
    roles().reqOtherPlayerInfo(name);
    run(0.8);
  }
  // Finds a line of the sheet by adding its number to the tag of the first value. Neither the edit
  // field nor the label is checked for null, so the attributes page must be open.
  static std::string sheetValue(int line) {
    return findFirst<QNUIEdit>(page())->getChild<engine::Label>(QNNewRoleProperty::kFirstValue + line)->getText();
  }
  // The order is that of the board's labels: attack, the two defences, health. cultivation::Values
  // puts health first, so the same gains read {368, 55, 22, 18} there.
  static std::vector<std::string> gains() {
    std::vector<std::string> all;
    for (int n = 0; n < 4; ++n) all.push_back(textOf(board(), Board::kFirstGain + n));
    return all;
  }
  // `prepare` runs after the aptitude is set and may therefore replace it. Aptitudes are held in
  // hundredths, so 40000 is shown as 400. What entering and opening have sent is forgotten at the
  // end, so that a test counts the requests of its own taps.
  void openCultivation(uint32_t wash, const Preparation& prepare = {}) {
    enterAdvanced([&](World& world) {
      world.role().set_wash(wash);
      if (prepare) prepare(world);
    });
    openBoard(Board::kCultivationTab);
    forgetSent();
  }
};

}  // namespace

TEST_F(RoleBoard, ShowsTheChosenUnitAndItsSheet) {
  enterAdvanced([](World& world) {
    world.role().set_pnt(25);
    world.role().set_blk(26);
  });
  town()->enterBag();
  town()->roleBoard();
  run(0.4);
  EXPECT_FALSE(QNBagController::get());
  EXPECT_EQ(textOf(board(), Board::kFirstValue), "1704");
  EXPECT_TRUE(shows(board(), "90000/218400"));
  EXPECT_EQ(textOf(board(), Board::kFirstPetName), "山猫");
  EXPECT_FALSE(widgetOf(board(), Board::kRoleButton + 4)->isVisible());

  openPage(Board::kAttributesTab);
  EXPECT_EQ(sheetValue(5), "26");
  EXPECT_EQ(sheetValue(14), "25");
  EXPECT_EQ(textOf(page(), QNNewRoleProperty::kSkillName), "影刺");
  chooseUnit(2);  // fights with magic
  EXPECT_EQ(textOf(board(), Board::kFirstValue), "907");
  EXPECT_EQ(sheetValue(2), "907");

  // Index 1 is unit 2, the one on show. Once it is gone, the board and the open page must both
  // fall back to the role; a stale 907 would be noticed on either.
  model->getPetsMgr()->byePets(model->getPetsMgr()->getPetId(1));
  run(0.2);
  EXPECT_EQ(textOf(board(), Board::kFirstValue), "1704");
  EXPECT_EQ(sheetValue(2), "395");
}

TEST_F(RoleBoard, AsksForAPetOfWhomNothingIsKnown) {
  enterAdvanced();
  openBoard(Board::kAttributesTab);
  const uint64_t pet = model->getPetsMgr()->getPetId(0);
  roles().removeRoleById(pet);  // as if the server had refused it
  forgetSent();
  chooseUnit(1);
  ASSERT_EQ(sent(CS_MSG_QRY_ROLE).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_QRY_ROLE)[0].roleqry().roleid(), pet);
  EXPECT_EQ(textOf(board(), Board::kFirstValue), "768");
  chooseUnit(2);
  EXPECT_EQ(sent(CS_MSG_QRY_ROLE).size(), 1u);
}

TEST_F(RoleBoard, TheLastOfQuickPageChangesWins) {
  enterAdvanced([](World& world) { world.role().set_level(80); });
  town()->enterEquipsCompose();
  run(0.7);
  EXPECT_FALSE(page());
  EXPECT_NEAR(middleOf(board()).x, 640, 1);

  openPage(Board::kAttributesTab);
  // The next change follows 0.1 seconds later, while this one is still under way. A single page
  // may be left at the end, and it must be the one asked for last.
  rolePanel()->changeLayer(Panel::kCultivation);
  run(0.1);
  rolePanel()->changeLayer(Panel::kAttributes);
  run(0.7);
  EXPECT_TRUE(dynamic_cast<QNNewRoleProperty*>(page()));
  EXPECT_EQ(findAll<QNBoardSide>(stage()).size(), 1u);
  tapOnPage(QNBoardSide::kClose);
  EXPECT_NEAR(middleOf(board()).x, 640, 1);

  // Closed in mid-slide, and while an answer is on its way.
  for (const double seconds : {0.1, 0.32}) {
    // roleBoard() works as a switch: the first call closes the board although a page is still
    // coming, and the second opens it again for the next round. Nothing that arrives after the
    // closing may bring the panel back.
    rolePanel()->changeLayer(Panel::kCultivation);
    run(seconds);
    town()->roleBoard();
    run(0.5);
    EXPECT_FALSE(rolePanel());
    town()->roleBoard();
  }
}

TEST_F(RoleBoard, LookingAtOthersChangesNothingOfOnesOwn) {
  enterAdvanced();
  for (const std::string name : {"云中鹤", "顾清影"}) {
    SCOPED_TRACE(name);
    lookAt(name);
    ASSERT_TRUE(shows(board(), name));
    EXPECT_NE(items().getIdByIndex(kShoes, PACKAGE_OTHER_PLAYER), 0u);
    EXPECT_FALSE(buttonOf(board(), Board::kStrengthenTab)->isShown());
    EXPECT_TRUE(dynamic_cast<QNNewRoleProperty*>(page()));
    chooseUnit(1);
    // The package for other players follows the unit on show, so the owner's shoes must be gone
    // from it now.
    EXPECT_EQ(items().getIdByIndex(kShoes, PACKAGE_OTHER_PLAYER), 0u);
    const uint32_t kind = name == "云中鹤" ? 131 : 121;
    EXPECT_EQ(textOf(page(), QNNewRoleProperty::kUltimateName), PetsMgr::getPetDataByCfgId(kind)->getJuezhaoName());
    tapButton(board(), Board::kClose);

    // Closing must drop what was fetched about the other player. One's own board is then opened to
    // see that attack, weapon and pet have not been mixed up with theirs.
    EXPECT_TRUE(roles().m_pOtherPlayers.empty());
    openBoard();
    EXPECT_EQ(textOf(board(), Board::kFirstValue), "1704");
    EXPECT_EQ(items().getCurrentEquip()[kWeapon]->cfgId, 20132u);
    chooseUnit(1);
    EXPECT_EQ(textOf(board(), Board::kFirstValue), "768");
    tapButton(board(), Board::kClose);
  }
}

TEST_F(RoleBoard, ALateAnswerAboutAPetIsNotShown) {
  enterAdvanced();
  lookAt("云中鹤");
  const uint64_t sword = items().getIdByIndex(kWeapon, PACKAGE_OTHER_PLAYER);
  // Nothing runs between these two calls, so the board is back at the role before the answer about
  // the pet can arrive. That answer must not put the pet's things in the place of the sword.
  board()->updateLayerInfoByBtnTag(Board::kRoleButton + 1);
  board()->updateLayerInfoByBtnTag(Board::kRoleButton);
  run(0.2);
  EXPECT_EQ(items().getIdByIndex(kWeapon, PACKAGE_OTHER_PLAYER), sword);
  tapCaption(text("addFriend"));
  EXPECT_FALSE(rolePanel());
  EXPECT_EQ(sent(CS_MSG_FRIEND_ADD).size(), 1u);
}

// --- cultivation

TEST(Cultivation, PreviewAndChance) {
  using namespace cultivation;
  // Health comes to 260 + 12 × 101 × 4 − 12 × 100 × 4 = 308. Products are cut to whole numbers
  // before they are subtracted: 2777.5 counts as 2777, and 757.5 as 757.
  Talent talent{.hp = {260, 12, 4}, .attack = {30, 22, 1.25f}, .pdef = {16, 15, 0.5f}, .mdef = {12, 15, 0.5f}};
  // Attack: 30 + (2222 × 1.25 = 2777) − (2200 × 1.25 = 2750). Defence: 16 + 757 − 750.
  EXPECT_EQ(previewWash(talent, 100, 1), (Values{308, 57, 23, 19}));
  // Attack: 4545 − 4500 + (3333 × 1.25 = 4166) − 4125. Defence: 2424 − 2400 + (2272 / 2) − (2250 / 2).
  talent.stars = 1.5f;
  // Health with 1.5 stars: 260 × 1.5 = 390 and 12 × 1.5 × 4 = 72, together 462.
  EXPECT_EQ(previewWash(talent, 100, 1), (Values{462, 86, 35, 29}));
  talent.hp.own = 4'000'000'000;
  // Two steps at once: 4,000,000,000 × 1.5 × 2, plus 2 × 72. The sum does not fit into 32 bits, so
  // this also guards the width of the calculation.
  EXPECT_EQ(previewWash(talent, 100, 2).hp, 12'000'000'144);

  const Wash wash{.firstChance = 0.9, .chanceFactor = 1};
  talent.lowest = 1;
  talent.highest = 6;
  // The result fits 0.9 − (2 − 1) / (6 − 1) = 70%. At 600 the same sum would be −10%, and the
  // chance stops at 0.
  EXPECT_EQ(getChancePercent(talent, wash, 200), 70);
  EXPECT_EQ(getChancePercent(talent, wash, 600), 0);
  // With the highest equal to the lowest there is no range to divide by, and the first chance
  // stays as it is.
  talent.highest = 1;
  EXPECT_EQ(getChancePercent(talent, wash, 300), 90);
}

TEST_F(RoleBoard, WashesTrainsAndSaves) {
  openCultivation(19000);
  // A tenth of level 60: 348 + 176 × 1.25; 167 and 125 + 129 / 2; 3328 + 96 × 4.
  EXPECT_EQ(gains(), (std::vector<std::string>{"+55", "+22", "+18", "+368"}));
  const cultivation::Values before = cultivation::valuesOf(kRole);
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kChance), "100%");
  tapOnPage(QNNewXiuLian::kWash);
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kAptitude), "200");
  EXPECT_EQ(cultivation::valuesOf(kRole) - before, (cultivation::Values{368, 55, 22, 18}));
  EXPECT_EQ(textOf(board(), Board::kFirstValue), "1593");
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kChance), "95%");

  const uint32_t gold = ownRole::number(ROLE_GOLD), strength = ownRole::number(ROLE_STR);
  tapOnPage(QNNewXiuLian::kTrain);
  answer(QNMessageBox::kYes);
  const std::string rolled = roles().getTrainWillValue(ROLE_STR);
  EXPECT_TRUE(shows(page(), "(+" + rolled + ")"));
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold - 20);
  tapOnPage(QNNewXiuLian::kSave);
  EXPECT_EQ(std::to_string(ownRole::number(ROLE_STR) - strength), rolled);
  // 1593 was the attack right after the wash, so the first gain now has to tell what the saved
  // roll adds to it.
  EXPECT_EQ(gains()[0], "+" + std::to_string(ownRole::number(ROLE_PATK) - 1593));

  tapOnPage(QNNewXiuLian::kSave);
  EXPECT_EQ(notice(), text("tipsPleaseTrainFirst"));
  EXPECT_EQ(sent(CS_MSG_SAVE_TRAIN).size(), 1u);
  box()->dismiss();
  tapOnPage(QNBoardSide::kClose);
  EXPECT_FALSE(widgetOf(board(), Board::kFirstGain)->isVisible());
}

TEST_F(RoleBoard, KeepsOnlyARollThatWasSeenAndRollsOnlyFromWhatIsKept) {
  openCultivation(20000);
  tapOnPage(QNNewXiuLian::kTrain);
  answer(QNMessageBox::kNo);  // yes, and not to be asked again
  // The first roll was answered without this delay. From here on answers take a second, which
  // keeps the second roll on its way during the next taps.
  server.delay(1000);
  const auto trained = [this] { return sent(CS_MSG_TRAIN).size(); };
  const auto saved = [this] { return sent(CS_MSG_SAVE_TRAIN).size(); };
  tapOnPage(QNNewXiuLian::kTrain);
  // The second roll is still unanswered, so this tap must not buy a third. The save after it is
  // held back too, because the player has not seen the new roll yet.
  tapButton(page(), QNNewXiuLian::kTrain);
  tapOnPage(QNNewXiuLian::kSave);
  EXPECT_EQ(trained(), 2u);
  EXPECT_EQ(saved(), 0u);
  run(1);
  tapOnPage(QNNewXiuLian::kSave);
  EXPECT_EQ(saved(), 1u);
  for (int tap = 0; tap < 3; ++tap) {  // before the save is answered, and before the new values are told
    tapOnPage(QNNewXiuLian::kTrain);
    EXPECT_EQ(trained(), 2u);
    run(0.2);
  }
  run(1);
  tapOnPage(QNNewXiuLian::kTrain);
  EXPECT_EQ(trained(), 3u);
}

TEST_F(RoleBoard, ARollCanBeSavedUntilTheServerHasKeptIt) {
  openCultivation(20000);
  tapOnPage(QNNewXiuLian::kTrain);
  answer(QNMessageBox::kYes);
  const std::string rolled = roles().getTrainWillValue(ROLE_STR);
  const uint32_t strength = ownRole::number(ROLE_STR);
  server.answer(CS_MSG_SAVE_TRAIN, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  tapOnPage(QNNewXiuLian::kSave);
  box()->dismiss();
  EXPECT_TRUE(shows(page(), "(+" + rolled + ")"));

  // The answer comes when the page shows a pet.
  server.answer(CS_MSG_SAVE_TRAIN, practice::gameServer().at(CS_MSG_SAVE_TRAIN));
  server.delay(1000);
  tapOnPage(QNNewXiuLian::kSave);
  EXPECT_EQ(sent(CS_MSG_SAVE_TRAIN).size(), 2u);
  tapOnPage(QNBoardSide::kClose);
  chooseUnit(1);
  openPage(Board::kCultivationTab);
  // Later requests are answered at once, while the delayed save still arrives within the next two
  // seconds. Its gain belongs to the role, although a pet is on show by then.
  server.delay(0);
  run(2);
  EXPECT_EQ(std::to_string(ownRole::number(ROLE_STR) - strength), rolled);
  chooseUnit(0);
  EXPECT_FALSE(shows(page(), "(+" + rolled + ")"));
  tapOnPage(QNNewXiuLian::kSave);
  EXPECT_EQ(notice(), text("tipsPleaseTrainFirst"));
}

TEST_F(RoleBoard, SellsNoRollBeforeItKnowsWhatIsKept) {
  server.answer(CS_MSG_QRY_TRAIN, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  openCultivation(20000);
  box()->dismiss();
  server.answer(CS_MSG_QRY_TRAIN, [](auto&, auto&, practice::Reply& reply) { reply.add().mutable_train(); });
  // The first tap spends nothing: it repeats the refused query and offers no price. With an empty
  // roll as the answer, the second tap leads to the question and the purchase.
  tapOnPage(QNNewXiuLian::kTrain);
  EXPECT_FALSE(box());
  EXPECT_EQ(sentIds(), std::vector<int>{CS_MSG_QRY_TRAIN});
  tapOnPage(QNNewXiuLian::kTrain);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_TRAIN).size(), 1u);
}

TEST_F(RoleBoard, AsksForARefusedAptitudeInsteadOfCallingItTooLowOrWashing) {
  for (const int button : {QNNewXiuLian::kTrain, QNNewXiuLian::kWash}) {
    server.answer(CS_MSG_QRY_WASH, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
    openCultivation(20000);
    box()->dismiss();
    server.answer(CS_MSG_QRY_WASH, practice::gameServer().at(CS_MSG_QRY_WASH));
    // A tap on either button has to become a new query. If the unknown aptitude were taken for
    // zero, training would complain that it is too low, and washing would spend material.
    tapOnPage(button);
    EXPECT_FALSE(box()) << notice();
    EXPECT_TRUE(sent(CS_MSG_WASH).empty());
    EXPECT_EQ(textOf(page(), QNNewXiuLian::kAptitude), "200");
  }
}

TEST_F(RoleBoard, APetHasAnAptitudeOfItsOwn) {
  openCultivation(30000, [](World& world) { world.things().pets[0].info.set_mstartlevel(1); });
  chooseUnit(1);
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kAptitude), "159");
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kHighest), "/463.6");
  EXPECT_FLOAT_EQ(cultivation::talentOf(model->getPetsMgr()->getPetId(0)).stars, 1.09f);

  // mutable_wash() marks the field as present but sets no value in it, and the aptitude must then
  // stay at 159.
  server.answer(CS_MSG_WASH, [](auto&, auto&, practice::Reply& reply) { reply.add().mutable_wash(); });  // it fails
  tapOnPage(QNNewXiuLian::kWash);
  ASSERT_EQ(sent(CS_MSG_WASH).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_WASH)[0].wash().roleid(), model->getPetsMgr()->getPetId(0));
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kAptitude), "159");
}

TEST_F(RoleBoard, WashesNobodyAtTheHighestAptitude) {
  openCultivation(39999);
  EXPECT_TRUE(widgetOf(board(), Board::kFirstGain)->isVisible());
  // This message comes unasked and takes the role from 39999 to the top. The open page must follow
  // by itself: the gains vanish, the wash value becomes 0 and the button sends nothing.
  receive(CS_MSG_WASH, [](SvrMsgBody& body) { body.mutable_wash()->set_wash(40000); });
  step();
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kAptitude) + textOf(page(), QNNewXiuLian::kHighest), "400/400");
  EXPECT_FALSE(widgetOf(board(), Board::kFirstGain)->isVisible());
  EXPECT_EQ(textOf(page(), QNNewXiuLian::kWashValue), "0");
  tapOnPage(QNNewXiuLian::kWash);
  EXPECT_TRUE(sent(CS_MSG_WASH).empty());
  chooseUnit(1);
  EXPECT_TRUE(widgetOf(board(), Board::kFirstGain)->isVisible());
  tapOnPage(QNNewXiuLian::kWash);
  EXPECT_EQ(sent(CS_MSG_WASH).size(), 1u);
  openCultivation(40000);
  chooseUnit(1);
  // The delay starts before the role is chosen again, so the tap on the wash button falls before
  // the answer about its aptitude.
  server.delay(1000);
  chooseUnit(0);
  tapOnPage(QNNewXiuLian::kWash);
  EXPECT_TRUE(sent(CS_MSG_WASH).empty()) << "before the server has told the aptitude";
}

TEST_F(RoleBoard, ShowsNoGainsAndOffersNoTrainingBeforeThePetsAptitudeIsKnown) {
  openCultivation(30000);
  server.ignore(CS_MSG_QRY_WASH);
  chooseUnit(1);
  EXPECT_FALSE(widgetOf(board(), Board::kFirstGain)->isVisible()) << "they were the role's";
  tapOnPage(QNNewXiuLian::kTrain);
  EXPECT_FALSE(box()) << notice();
}

TEST_F(RoleBoard, RefusesTrainingTooEarlyAndAtTheCaps) {
  // 19999 is one short of the 20000 that training needs. The bag is empty as well, so washing
  // opens the market instead of sending a request.
  openCultivation(19999, [](World& world) { fillBag(world, {}); });
  tapOnPage(QNNewXiuLian::kTrain);
  EXPECT_EQ(notice(), text("zizhiLimit"));
  box()->dismiss();
  tapOnPage(QNNewXiuLian::kWash);
  EXPECT_TRUE(town()->getChildByTag(panelTags::kMarket));
  EXPECT_TRUE(sent(CS_MSG_WASH).empty());

  openCultivation(20000, [](World& world) { world.role().set_level(1); });
  tapOnPage(QNNewXiuLian::kTrain);
  answer(QNMessageBox::kNo);  // yes, and not to be asked again
  // A round saves the last roll and buys the next, until the notice about the cap opens a box. The
  // bound of six ends the loop if that notice does not come, and the check below then fails.
  for (int time = 0; time < 6 && !box(); ++time) {
    tapOnPage(QNNewXiuLian::kSave);
    tapOnPage(QNNewXiuLian::kTrain);
  }
  EXPECT_EQ(notice(), text("trainLimit"));
  EXPECT_EQ(roles().getTarinCurVlaue(ROLE_STR), "4");
  EXPECT_EQ(findFirst<QNProgressBar>(page())->getCurrentProgress(), 100);
}
