// The daily helper and its carousel, the gallery of shortcuts, and achievements.

#include "GiftsTest.h"
#include "module/AchievementTitle/QNAchieveTitleData.h"
#include "module/Gallery/QNGallery.h"
#include "module/LunBo/QNLunBo.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/jishen/QNJiShen.h"
#include "practice/server/Refusals.h"

using namespace engine;
using namespace Quen::Msg;
using practice::World;

namespace {

class DailyHelper : public GiftsTest {};

// The two boxes that can be opened are counted by the HUD badge. A box that is already open must
// not give its award a second time.
TEST_F(DailyHelper, AHelperBoxOpensOnceItsPointsAreThere) {
  enterAdvanced([](World& world) {
    // Only these three counts are set, the others stay as enterAdvanced leaves them. Together they
    // reach the first two boxes but not the third, so the badge starts at 2.
    for (const uint32_t type : {15, 16, 17}) world.ofRole<practice::Activities>().counts[type] = 2;
  });
  EXPECT_EQ(badge(buttonTags::kGameHelper), 2);
  tapHud(buttonTags::kGameHelper);
  QNGameHelper* helper = panel<QNGameHelper>();
  // Five seconds are let go by so that the opening effect is seen to go on and not to play just
  // once.
  skip(5);
  const int second = QNGameHelper::kFirstBox + 1;
  EXPECT_TRUE(buttonOf(helper, second)->getChildByTag(QNGameHelper::kOpening)) << "again and again";
  // The stock is noted before any box is tapped, so the later comparison also catches an award
  // given twice: exactly 5 more are allowed.
  const uint64_t before = owned(2101);
  tapButton(helper, second + 1);
  confirmAwards();
  EXPECT_TRUE(sent(CS_MSG_ACTIVE_TREASURE_OPEN).empty()) << "100 points are wanted";

  tapButton(helper, second);
  confirmAwards();
  // The box was opened by the tap before, so this one must bring no award dialog.
  tapButton(helper, second);
  EXPECT_FALSE(panel<QNCommonAward>());
  EXPECT_EQ(owned(2101), before + 5);
  EXPECT_EQ(badge(buttonTags::kGameHelper), 1);

  // Box ids count from 1, and an id that is not set reads as 0 in a protobuf message. Such an
  // answer fits no button and must leave the panel working, which the close button then shows.
  receive(CS_MSG_ACTIVE_TREASURE_OPEN);  // for box 0
  tapButton(helper, QNGameHelper::kClose);
  EXPECT_TRUE(helper->isClosing());
}

TEST_F(DailyHelper, ARefusedBoxChangesNothingAndATakenOneOnlyThePanel) {
  enterAdvanced([](World& world) {
    for (const uint32_t type : {15, 16, 17}) world.ofRole<practice::Activities>().counts[type] = 2;
  });
  tapHud(buttonTags::kGameHelper);
  // The same pointer is read after both answers, which holds only as long as the panel changes its
  // buttons in place and doesn't build them anew.
  const QNMenuItem* first = buttonOf(panel<QNGameHelper>(), QNGameHelper::kFirstBox);
  receive(CS_MSG_ACTIVE_TREASURE_OPEN,
          [](SvrMsgBody& body) { body.mutable_commmsg()->set_result(practice::kBagIsFull); });
  EXPECT_FALSE(box());
  EXPECT_TRUE(first->isEnabled());

  // Id 1 belongs to the button at kFirstBox. The answer switches off that button alone, while the
  // badge goes by the list of activities and stays at 2.
  receive(CS_MSG_ACTIVE_TREASURE_OPEN,
          [](SvrMsgBody& body) { body.mutable_playroleactivetreasureopenrsp()->set_activetreasureid(1); });
  EXPECT_FALSE(first->isEnabled());
  EXPECT_EQ(badge(buttonTags::kGameHelper), 2) << "until the server's next list";
}

TEST_F(DailyHelper, OffersTeamCopiesAtAllHours) {
  enterAdvanced();
  // The HUD's button is locked before the panel is opened, and the list must still be 12 rows of
  // 95 high, 1140 in all.
  model->getMenuManager()->setButtonStatus(buttonTags::kTeamCopy, BUTTON_LOCKED);
  tapHud(buttonTags::kGameHelper);
  EXPECT_EQ(list()->getScrollSize().height, 95.0f * 12);
}

TEST_F(DailyHelper, ANewDayIsShownOnceItIsOpenedAgain) {
  constexpr int kTotal = 20005;
  enterAdvanced([](World& world) {
    // The whole map is replaced here, so these three kinds are all that is done and +30 is what
    // they are worth together.
    world.ofRole<practice::Activities>().counts = {{15, 2}, {16, 2}, {17, 2}};
    world.ofRole<practice::Activities>().openBoxes = {1};
  });
  tapHud(buttonTags::kGameHelper);
  // Activities that the message leaves out count as not done. The badge follows at once, while the
  // open panel keeps its +30 until it is opened again.
  receive(CS_MSG_PLAY_ROLE_ACTIVE_INFO, [](SvrMsgBody& body) {  // names only what was done
    body.mutable_playroleactiveinforsp()->mutable_playroleactiveinfo()->set_activetotal(0);
  });
  EXPECT_EQ(textOf(panel<QNGameHelper>(), kTotal), "+30");
  EXPECT_EQ(badge(buttonTags::kGameHelper), 0);

  tapButton(panel<QNGameHelper>(), QNGameHelper::kClose);
  // The old panel gets time to close, so that the next lookup finds the new one.
  skip(0.3);
  tapHud(buttonTags::kGameHelper);
  EXPECT_EQ(textOf(panel<QNGameHelper>(), kTotal), "+0");
  EXPECT_TRUE(buttonOf(panel<QNGameHelper>(), QNGameHelper::kFirstBox)->isEnabled());
  // Row 11 is the last of the 12 and has to be scrolled into view. With nothing finished on the
  // new day, even this row has its button.
  list()->setOffset(list()->getMaxOffset());
  EXPECT_TRUE(buttonSaying(list()->getCell(11), "前往"));
}

TEST_F(DailyHelper, FinishedActivitiesStandLastAndHaveNoButton) {
  enterAdvanced();
  tapHud(buttonTags::kGameHelper);
  EXPECT_TRUE(shows(list()->getCell(0), "1/2")) << "the elite copies";
  list()->setOffset(list()->getMaxOffset());
  // The texts are compared as a whole: a button would add its "前往" as a third one, so two texts
  // also prove that there is none.
  EXPECT_EQ(textsOf(list()->getCell(10)), (std::vector<std::string>{"+15", "2/2"}));
  EXPECT_EQ(textsOf(list()->getCell(11)), (std::vector<std::string>{"+15", "3/3"}));

  list()->setOffset(list()->getMinOffset());
  // The go button closes the helper as well as opening the feature, so both panels are checked.
  tapButton(buttonSaying(list()->getCell(2), "前往"));
  EXPECT_FALSE(panel<QNGameHelper>());
  EXPECT_TRUE(panel<QNJiShen>());
}

TEST_F(DailyHelper, ScrollingOpensNothing) {
  enterAdvanced();
  tapHud(buttonTags::kGameHelper);
  // The point is worked out before the drag, since the list moves under the finger. A touch that
  // goes down on a button and then travels 100 must count as scrolling and not as a tap.
  const Vec2 button = middleOf(buttonSaying(list()->getCell(2), "前往"));
  drag(button, button + Vec2{0, 100}, 0.5);
  EXPECT_TRUE(panel<QNGameHelper>());
}

TEST_F(DailyHelper, GoButtonsAndShortcutsOpenTheirFeatures) {
  using namespace panelTags;
  enterAdvanced();
  // Gives the tag of the viewer that was just opened, 0 if there is none. The tag must be read
  // before the layers are closed, and the closing leaves the town free for the next case.
  const auto takeOpened = [this] {
    skip(0.35);
    const int tag = town()->getOpenedViewerTag();
    town()->closeAllLayerOnMainScene();
    return tag;
  };
  const std::pair<uint32_t, int> activities[] = {
      {10, kTower}, {12, kArena}, {14, kWorship},   {15, kEscort}, {16, kFarm}, {17, kAltar},
      {18, kBag},   {19, kPets},  {20, kRoleBoard}, {21, 0},       {23, kBag},  {24, kRoleBoard},
  };
  for (const auto& [type, opened] : activities) {
    // The activities are opened by their type directly, without the helper's list, so the rows'
    // order and finished state play no part.
    QNHelperMgr::openActivity(type);
    EXPECT_EQ(takeOpened(), opened) << type;
  }
  const std::tuple<int, int, int> shortcuts[] = {
      {12001, 12014, kTower},       {12002, 12015, kRoleBoard}, {12002, 12016, kPets},  {12003, 12011, 0},
      {12003, 12012, kFarm},        {12003, 12013, kWorship},   {12003, 12014, kBag},   {12003, 12015, kAltar},
      {12003, 12016, kMysteryShop}, {12003, 12018, kAuction},   {12004, 12011, kArena}, {12004, 12013, kEscort},
  };
  for (const auto& [tab, shortcut, opened] : shortcuts) {
    // The gallery is opened for each case, because takeOpened closes everything. The same shortcut
    // can lead elsewhere in another tab: 12014 is the tower in 12001 and the bag in 12003.
    town()->openGallery(tab);
    skip(0.35);
    tapButton(panel<QNGallery>(), shortcut);
    EXPECT_EQ(takeOpened(), opened) << tab << " " << shortcut;
  }
  EXPECT_TRUE(model->getAchievementData()->getRoleTaskData()) << "asked for, though they have no panel";
}

TEST_F(DailyHelper, TheGalleryStaysForWhatIsNotOpen) {
  enterAdvanced();
  town()->openGallery(12004);
  skip(0.35);
  QNGallery* gallery = panel<QNGallery>();
  EXPECT_FALSE(buttonOf(gallery, 12015)->isShown());
  // Two closed features are tapped one after the other, so the gallery must still take touches
  // after the first.
  tapButton(gallery, 12012);  // from level 70
  tapButton(gallery, 12014);
  EXPECT_FALSE(gallery->isClosing());
  EXPECT_EQ(takeNotice(), text("moduleNotOpen"));
  EXPECT_TRUE(await([] { return !panel<QNGallery>(); }, 1));
}

TEST_F(DailyHelper, TheGalleryOpensAnEventOnlyWhileTheHudHasItsButton) {
  // Level 70 is what shortcut 12012 asks for, so that from here on only the HUD button decides.
  enterAdvanced([](World& world) { world.role().set_level(70); });
  const std::tuple<int, int, int, int> events[] = {{12001, 12011, buttonTags::kTeamCopy, panelTags::kTeamCopyList},
                                                   {12004, 12012, buttonTags::kIngotRealm, panelTags::kRoomBox}};
  for (const auto& [tab, shortcut, button, opened] : events) {
    // Locked comes first, so no viewer of the open round can be mistaken for one that the locked
    // round opened.
    for (const auto status : {BUTTON_LOCKED, BUTTON_OPEN}) {
      town()->openGallery(tab);
      skip(0.35);
      // The status is set when the gallery is already open. The tap must therefore look at the
      // button's state of that moment and not at the one from when the gallery was built.
      model->getMenuManager()->setButtonStatus(button, status);
      tapButton(panel<QNGallery>(), shortcut);
      skip(0.35);
      EXPECT_FALSE(panel<QNGallery>());
      EXPECT_EQ(town()->getChildByTag(opened) != nullptr, status == BUTTON_OPEN) << button;
    }
    // The open round leaves its viewer behind, and it has to go before the next event is tried.
    town()->closeViewerByTag(opened);
  }
}

TEST_F(DailyHelper, TheCarouselGoesRoundWhatIsStillToDo) {
  enterAdvanced([](World& world) {
    auto& counts = world.ofRole<practice::Activities>().counts;
    // Nine times is enough to finish an activity, so only 14 and 17 are left to do and just their
    // two hints may come up.
    for (uint32_t type = 10; type < 30; ++type) counts[type] = type == 14 || type == 17 ? 0 : 9;
  });
  QNLunBo* strip = QNLunBo::create();
  strip->setPosition(460, 400);
  town()->addChild(strip, QNMainScene::kHudZ);
  for (const char* hint : {"拜两次财神", "祈神两次"}) {
    EXPECT_TRUE(shows(strip, hint));
    // Long enough for one change of hint. After the second wait the strip is back at the first
    // hint, so the tap below opens what that one stands for.
    skip(30.2);
  }
  tapButton(strip);
  EXPECT_TRUE(panel<QNJiShen>());
}

// --- achievements

// This edition has no panel for them; this one notes what it is told.
struct AchievementPanel : Node, AchievementView {
  // Both callbacks write into one list, so the order between tasks and titles is checked along
  // with the values.
  void updateRoleTaskData(const QNAchieveRoleTaskData& tasks) override {
    told.push_back(tasks.uibranchtaskcompletecount());
  }
  void updateTitleData(const std::vector<QNTitleInfoData>& titles) override {
    for (const QNTitleInfoData& title : titles) told.push_back(title.uihonorid());
  }
  std::vector<uint32_t> told;
};

class Achievements : public GiftsTest {};

TEST_F(Achievements, AreKeptAndHandedToTheirPanel) {
  enterAdvanced();
  const QNAchieveTitleData& data = *model->getAchievementData();
  const auto receiveTasks = [this](int id, uint32_t branches) {
    receive(id,
            [=](SvrMsgBody& body) { body.mutable_achieveroletaskinforsp()->set_uibranchtaskcompletecount(branches); });
  };
  // No panel stands on the town yet, so this answer is only kept in the data. The 4 must not turn
  // up in what the panel is told.
  receiveTasks(CS_MSG_ACHIEVE_ROLE_TASK_INFO_RSP, 4);
  EXPECT_EQ(data.getRoleTaskData()->uibranchtaskcompletecount(), 4u);

  auto* view = make<AchievementPanel>();
  town()->addChild(view, 0, panelTags::kAchievements);
  receiveTasks(CS_MSG_3107, 5);
  receive(CS_MSG_ACHIEVE_HONOR_DRESS, [](SvrMsgBody& body) {
    // The larger id goes first, to show that titles are handed on in the order of the message and
    // not sorted.
    for (const uint32_t id : {72u, 71u}) {
      AchieveHonorInfo& title = *body.mutable_achievecompletehonorinforsp()->add_achievehonorinfolist();
      title.set_uimoudleid(1);
      title.set_uihonorid(id);
      title.set_uistate(1);
    }
  });
  // Runs through the ids from the first to the last, both included. Messages without a body must
  // neither fail nor tell the panel anything, so the list below stays at three entries.
  for (int id = CS_MSG_ACHIEVE_ROLE_TASK_INFO; id <= CS_MSG_3107; ++id) receive(id);  // without bodies
  EXPECT_EQ(view->told, (std::vector<uint32_t>{5, 72, 71}));

  // The notice of a newly completed title changes the kept id, which is read through the same
  // reference as before.
  receive(CS_MSG_ACHIEVE_HONOR_COMPLETE, [](SvrMsgBody& body) {
    body.mutable_achievehonorcompletenotify()->set_uimoudleid(1);
    body.mutable_achievehonorcompletenotify()->set_uihonorid(73);
  });
  EXPECT_EQ(data.getHonorId(), 73);
}

}  // namespace
