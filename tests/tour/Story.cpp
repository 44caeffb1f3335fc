/*
 * Pictures the story: the first talk of a new role, the task lists, the guides that point at
 * buttons, and the reminders. Instead of playing up to a point, the tests enter the story at a
 * given level with given task states, and some guides are created directly from code with fixed
 * ids. Each window is closed or removed before the next subject where it would stand in the way.
 */
#include "support/game/Story.h"

#include "Chapter.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/mission/panel/QNMissionTypeContainer.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideItem.h"
#include "module/newGuide/QNNewGuideLayer.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class StoryTour : public WithStory<Chapter> {};

TEST_P(StoryTour, TakesTheFirstSteps) {
  enterNew();
  tapButton(findFirst<QNMenuItem>(onTown(panelTags::kWelcome)));
  awaitNpcWindow();
  picture("npc");
  tapAction();
  picture("talk-role");
  tapButton(Vec2{640, 400});
  picture("talk-npc");
  readTalk();
  skip(0.5);
  picture("boards");

  // Enters the story anew with the first task already done, so that the visit to the shopkeeper
  // leads straight to handing it in.
  enterStory(1, {{101100101, TASK_STATUS_DONE}});
  visit(kShopkeeper);
  picture("hand-in");
  tapAction();
  skip(0.4);
  picture("girl");
  tapCaption("知道了");
  skip(1.3);
  picture("arrow");
  tapBoard(panelTags::kDailyBoard);
}

TEST_P(StoryTour, LooksAtTheTasks) {
  enterStory(3, {{101100301, TASK_STATUS_ACCEPTED}, {102100301, TASK_STATUS_DONE}});
  tapBoard(panelTags::kDailyBoard);
  awaitNpcWindow();
  picture("daily");
  npcWindow()->remove();
  town()->enterMissionList();
  skip(0.35);
  picture("panel-branch");
  tapCaption("主线");
  picture("panel-main");
}

TEST_P(StoryTour, IsGuided) {
  enterStory(30);
  tapHud(buttonTags::kCornerSetup);
  QNSetup* setup = panel<QNSetup>();
  QNLayout::createNewGuide(307, setup, buttonOf(setup, 12001), 500, 501, true);
  skip(0.8);
  picture("teacher-left");
  QNLayout::createNewGuide(262, setup, buttonOf(setup, 12002), 500, 501, true);
  skip(0.8);
  picture("teacher-right");
  // Both guides are made for buttons of this window, so it has to stay until their pictures are
  // taken.
  setup->remove();

  QNMessageBox* question = QNMessageBox::create(text("tips"), "要试一试吗？");
  // The callbacks are empty because the question is only shown here, never answered.
  question->setYesNoCallback({}, {});
  question->addGuideOnYes(934);
  question->showOn(town());
  QNNewGuideLayer* overlay = QNNewGuideLayer::create();
  overlay->runGuideData(123, {1000, 300, 150, 58}, false);
  GuideStep item;
  item.labelText = "点这里";
  // Only the first pair needs its type spelled out; the list takes its element type from it. One
  // step is reused for both, and just its type and picture change.
  for (const auto& [type, frame] : {std::pair{NEWGUIDE_TIPS, "tips1.png"}, {NEWGUIDE_BUTTON, "newGuidebutton.png"}}) {
    item.type = type;
    item.textureName = frame;
    overlay->addChild(QNNewGuideItem::create(item, {1000, 300, 150, 58}, false));
  }
  town()->addChild(overlay, QNLayout::kTopZ);
  skip(0.4);
  picture("overlay");
}

TEST_P(StoryTour, IsReminded) {
  enterStory(30, {}, 30);
  const std::tuple<const char*, uint32_t, uint32_t> kinds[] = {
      {"equipment", 100, 10131}, {"item", 103, 3111}, {"feature", 105, 0}, {"words", 114, 0}, {"pet", 119, 111}};
  for (const auto& [name, keepId, value] : kinds) {
    QNGuideLayer::createGuideByType(keepId, value, town(), {});
    skip(0.35);
    picture(std::string("reminder-") + name);
    // Stops the test if no reminder came up, since the next line taps its panel. Each one is
    // closed before the next is created.
    ASSERT_TRUE(panel<QNKeepGuideLayer>());
    tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kClose);
  }
}

CHAPTER(StoryTour);

}  // namespace
