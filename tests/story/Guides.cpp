/*
 * Tests the help a new player gets in the town: overlays around a button, a teacher who slides in
 * beside her target, and reminders that can be followed or closed. The fixture enters the story
 * and has a helper to show an overlay or a reminder; taps, skipped time and messages then drive
 * it. The checks read what is left on the stage, which step guides() holds as begun, and the words
 * that a reminder's callbacks add to one string. Reminders also set the town's guideRunning flag,
 * which has to be cleared when they end.
 */
#include "engine/services/Settings.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideItem.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "support/game/Story.h"

using namespace engine;
using Reminder = QNKeepGuideLayer;

namespace {

class Guides : public WithStory<> {
 protected:
  // Thirty story tasks done, none taken, level 30. A test that needs another state calls
  // enterStory again.
  Guides() { enterStory(30, {}, 30); }

  // Around the button of the settings.
  void showOverlay(uint32_t guideId) {
    QNNewGuideLayer* overlay = QNNewGuideLayer::create();
    // A square of 60 around the button's middle: a middle at (100, 80) gives the corner (70, 50).
    overlay->runGuideData(guideId, {middleOf(hudButton(buttonTags::kCornerSetup)) - Vec2{30, 30}, {60, 60}}, false);
    town()->addChild(overlay, 20000, kOverlay);
  }
  QNSetup* openSetup() {
    tapHud(buttonTags::kCornerSetup);
    return panel<QNSetup>();
  }
  void remind(uint32_t keepId) {
    // Each callback appends its word, so the string shows the order of the calls and also a call
    // that came twice.
    QNGuideLayer::createGuideByType(
        keepId, 2001, town(), [this] { calls += "go "; }, [this] { calls += "close "; });
    skip(0.35);
  }
  static Reminder* reminder() { return panel<Reminder>(); }

  static constexpr int kOverlay = 777, kLayer = 500, kMarker = 501;
  std::string calls;
};

// --- the overlay

TEST_F(Guides, SomeOverlaysEndByATapThatAlsoPressesTheButton) {
  showOverlay(102);
  // This tap misses the button and changes nothing. The one in openSetup hits it, which ends the
  // overlay and still opens the panel.
  tapButton(Vec2{640, 250});
  EXPECT_TRUE(onTown(kOverlay));
  EXPECT_TRUE(openSetup());
  EXPECT_FALSE(onTown(kOverlay));
  EXPECT_TRUE(guides().getIsBegin(103));
}

TEST_F(Guides, OthersWaitUntilTheStepIsDone) {
  // The mark is set beforehand to show that the overlay takes it back when it appears.
  guides().setStepIsBegin(932);
  showOverlay(932);
  EXPECT_FALSE(guides().getIsBegin(932));
  EXPECT_TRUE(openSetup());
  EXPECT_TRUE(onTown(kOverlay));
  // Opening the panel was not enough. The overlay goes once the step is marked as done and the
  // game has run on for a step.
  guides().setNewGuideDone(932, true);
  step();
  EXPECT_FALSE(onTown(kOverlay));
  EXPECT_FALSE(guides().checkIfNewGuideTouched(932));
  EXPECT_TRUE(guides().getIsBegin(933));
}

TEST_F(Guides, TheBoardsOwnAdvancesUnseen) {
  enterStory(1);
  tapBoard();
  EXPECT_TRUE(guides().getIsBegin(102));
}

TEST_F(Guides, AnItemStandsBesideItsTargetByItsKind) {
  showOverlay(102);  // brings the frames
  struct Case {
    QN_NEWGUIDE_ITEM_TYPE type;
    const char* picture;
    uint32_t direction;
    Vec2 place;
  };
  // The target's corner is (400, 300). Arrows of direction 2 and 3 stand 28 to the left and 120
  // below or above, so y is 180 or 420. The effect gets the place of an arrow of direction 1
  // although its own is 0.
  const Case cases[] = {
      {NEWGUIDE_ARROW, "rightArrow.png", 0, {234, 300}}, {NEWGUIDE_ARROW, "arrow.png", 1, {480, 300}},
      {NEWGUIDE_ARROW, "downArrow.png", 2, {372, 180}},  {NEWGUIDE_ARROW, "downArrow.png", 3, {372, 420}},
      {NEWGUIDE_TIPS, "tips1.png", 0, {350, 230}},       {NEWGUIDE_BUTTON, "newGuidebutton.png", 3, {260, 300}},
      {NEWGUIDE_EFFECT, "arrow.png", 0, {480, 300}},     {NEWGUIDE_MESSAGE_BOX, "", 1, {400, 300}},
  };
  for (const Case& one : cases) {
    GuideStep item;
    item.type = one.type;
    item.textureName = one.picture;
    item.arrowDirect = one.direction;
    EXPECT_EQ(QNNewGuideItem::create(item, {400, 300, 100, 50}, false)->getPosition(), one.place) << one.picture;
  }
}

// --- the teacher

TEST_F(Guides, TheTeacherSlidesInAndTheNextStepBeginsWhenSheGoes) {
  QNSetup* setup = openSetup();
  Node* button = buttonOf(setup, 12001);
  QNLayout::createNewGuide(304, setup, button, kLayer, kMarker, true);
  tapButton(button);
  EXPECT_FALSE(setup->isClosing()) << "nothing gets through meanwhile";
  // The marker hangs on the button from the start but stays hidden until the teacher has arrived.
  EXPECT_FALSE(button->getChildByTag(kMarker)->isVisible());
  skip(0.8);
  EXPECT_TRUE(button->getChildByTag(kMarker)->isVisible());
  EXPECT_TRUE(shows(setup, "点“强化”"));

  QNLayout::destroyNewGuide(303, setup, kLayer);
  EXPECT_TRUE(setup->getChildByTag(kLayer)) << "another step's";
  QNLayout::destroyNewGuide(304, setup, kLayer);
  EXPECT_FALSE(setup->getChildByTag(kLayer) || setup->getChildByTag(kMarker) || button->getChildByTag(kMarker));
  EXPECT_TRUE(guides().getIsBegin(305));
}

TEST_F(Guides, ParentAndTargetMayGoUnderTheTeacher) {
  QNSetup* setup = openSetup();
  // The first guide has its target in the panel, the second has the panel as its parent. Removing
  // the panel therefore takes the target from one and the parent from the other.
  QNLayout::createNewGuide(304, town(), buttonOf(setup, 12001), kLayer, kMarker, true);
  QNLayout::createNewGuide(305, setup, hudButton(buttonTags::kCornerSetup), kLayer, kMarker, true);
  setup->remove();
  // Longer than the slide, so the moment when the marker would be shown comes after the panel has
  // gone.
  skip(1);
  QNLayout::destroyNewGuide(304, town(), kLayer);
  EXPECT_TRUE(openSetup());
}

// --- reminders

TEST_F(Guides, AReminderCallsOnceHoweverItEndsAndNpcsAnswerAgain) {
  // Buttons and the time limit each lead to one call; plain removal leads to none.
  const std::pair<std::function<void()>, std::string> ends[] = {
      {[&] { tapButton(reminder(), Reminder::kGo); }, "go "},
      {[&] { tapButton(reminder(), Reminder::kClose); }, "close "},
      {[&] { skip(15); }, "close "},
      {[&] { reminder()->removeFromParent(); }, ""},
  };
  for (const auto& [end, expected] : ends) {
    calls.clear();
    remind(108);
    EXPECT_TRUE(shows(reminder(), "聚灵丹"));
    EXPECT_TRUE(town()->guideRunning);
    end();
    skip(0.5);
    EXPECT_FALSE(reminder());
    EXPECT_EQ(calls, expected);
    // The chief's window has to open after every kind of end, or a reminder would leave the NPCs
    // silent.
    visit(kChief);
    npcWindow()->remove();
  }
}

TEST_F(Guides, ATapOnTheBoardEndsARemindersPauseForGood) {
  enterStory(29);
  remind(103);
  tapBoard();
  receive(Quen::Msg::CS_MSG_COMM_SVR_MSG);  // something else was refused
  EXPECT_TRUE(reminder());
  EXPECT_FALSE(town()->guideRunning);
  remind(108);
  EXPECT_TRUE(town()->guideRunning) << "the next one has its own";
}

TEST_F(Guides, GoingBeginsTheRemindersGuide) {
  remind(103);
  tapButton(reminder(), Reminder::kGo);
  EXPECT_TRUE(guides().getIsBegin(92011));
}

TEST_F(Guides, OnlyAHigherPriorityReplacesAReminder) {
  remind(103);
  remind(105);
  EXPECT_EQ(reminder()->getKeepId(), 103u);
  remind(108);
  EXPECT_EQ(findAll<Reminder>(stage()).size(), 1u);
  EXPECT_EQ(reminder()->getKeepId(), 108u);
  // The first reminder was closed once, when 108 replaced it. 105 was turned away without a call,
  // or there would be a second word.
  EXPECT_EQ(calls, "close ");
  // The end of the replaced reminder must not clear the flag that the new one needs.
  EXPECT_TRUE(town()->guideRunning);
}

TEST_F(Guides, NeverAgainOutlastsARestart) {
  // Two taps switch the choice on and off again, so the reminder still comes in the second round.
  // The single tap there is what has to last.
  for (const int taps : {2, 1}) {
    remind(103);
    ASSERT_TRUE(reminder());
    for (int i = 0; i < taps; ++i) tapButton(reminder(), Reminder::kNeverAgain);
    settings::reload();
    enterAgain();
  }
  remind(103);
  EXPECT_FALSE(reminder());
}

}  // namespace
