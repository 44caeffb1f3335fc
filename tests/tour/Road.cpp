// The road from the logo to the town and through the world, with the Java side.

#include <cmath>

#include "corner/HudTest.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "practice/server/Feature.h"
#include "practice/server/handlers/Gifts.h"
#include "tour/Chapter.h"

using namespace engine;

namespace {

class RoadTour : public HudTest, public testing::WithParamInterface<Size> {
 protected:
  static constexpr uint32_t kOther = 20001;  // one of those who walk about

  RoadTour() : HudTest(GetParam(), true) {
    server.change([](practice::World& world) { world.town = practice::World().town; });
  }

  void TearDown() override {
    checkTroubles(log, server);
    HudTest::TearDown();
  }
  static void picture(const std::string& name) { tourPicture(name); }

  // In long steps: only the picture at the end counts.
  template <class Condition>
  bool pass(Condition condition, double seconds = 60) {
    for (double time = 0; time < seconds && !condition(); time += 0.05) step(0.05);
    return condition();
  }

  // A point of the running screen as it is drawn: 1280 x 720, from the lower left.
  void tapAt(float x, float y) { tapButton(screen<Node>()->toWindow({x, y})); }
  void tapFirstButton(const Node* node) {
    const QNMenu* menu = findMenu(node);
    ASSERT_TRUE(menu);
    tapButton(menu->getQNMenuItem());
    run(0.3);
  }
  // Past the HUD, under which the place may lie; and again when somebody stood in the way of the finger.
  void walkTo(Vec2 point) {
    const auto isThere = [point] { return (town()->getPlayer()->getPosition() - point).length() < 2; };
    EXPECT_TRUE(await([&] {
      town()->closeViewerByTag(panelTags::kPlayerInfo);
      town()->processTouchBegan(point);
      return arrive() && isThere();
    }));
  }
  bool arrive() {
    return pass([] { return !town()->getPlayer()->isWalking(); });
  }
  QNMessageBox* question() const { return town()->getChild<QNMessageBox>(QNSetup::kBoxTag); }

  LogBook log;

 private:
  static const QNMenu* findMenu(const Node* node) {
    if (const auto* menu = dynamic_cast<const QNMenu*>(node)) return menu;
    for (const Ptr<Node>& child : node->getChildren()) {
      if (const QNMenu* menu = findMenu(child.get())) return menu;
    }
    return nullptr;
  }
};

TEST_P(RoadTour, FromTheLogoThroughTheWorld) {
  start();
  run(0.5);
  picture("logo");
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  run(0.5);
  picture("login");
  back();
  run(0.4);
  picture("leaving the game");
  back();
  tapAt(640, 440);
  run(0.4);
  picture("servers");
  tapAt(662, 142);
  tapLogin();

  // A new role is welcomed and led to the elder.
  ASSERT_TRUE(await([] { return screen<QNRoleCreate>() != nullptr; }));
  const auto* name = screen<QNRoleCreate>()->getChild<EditBox>(QNRoleCreate::kNameBox);
  ASSERT_TRUE(await([&] { return !name->getText().empty(); }));
  picture("new role");
  tapAt(950, 400);
  run(0.5);
  picture("another job");
  tapAt(120, 400);
  run(0.5);
  tapAt(1100, 60);
  ASSERT_TRUE(await([] { return screen<QNLoading>() != nullptr; }));
  step(0.1);
  picture("loading");
  awaitTown();
  ASSERT_TRUE(await([] { return town()->getChildByTag(panelTags::kWelcome) != nullptr; }));
  picture("welcome");
  tapFirstButton(town()->getChildByTag(panelTags::kWelcome));
  EXPECT_TRUE(town()->getPlayer()->isWalking());
  picture("on the way to the elder");
  ASSERT_TRUE(arrive());
  run(0.4);
  picture("the elder");
  town()->closeAllLayerOnMainScene();
  run(0.1);

  // The settings, and out.
  openSetup();
  picture("settings");
  tapButton(buttonOf(setup(), QNSetup::kDeleteButton));
  run(0.4);
  picture("deleting the role");
  tapButton(question()->getChild<QNMenu>(QNMessageBox::kNo)->getQNMenuItem());
  run(0.4);
  server.change([](practice::World& world) {
    world.roles.nextId = 900777;
    const uint64_t other = practice::addRole(world, "陆惊鸿", 3, 1);
    world.roles.find(other)->set_level(31);
    std::ranges::reverse(world.roles.all);  // the login takes the first
    world.ofRole<practice::TaskBook>(other).storyDone = kWholeStory;
    world.ofRole<practice::GiftBook>(other).loginAwardsTaken = 1;
  });
  tapButton(buttonOf(setup(), QNSetup::kAccountButton));
  ASSERT_TRUE(await([] { return screen<QNLoading>() != nullptr; }));
  run(0.5);
  picture("back to the login");
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  tapLogin();
  awaitTown();
  EXPECT_EQ(QNGlobal::model()->getRoleId(), 900777u);

  // Round a house, behind its roof, and to somebody else.
  walkTo({560, 440});
  walkTo({500, 760});
  run(0.2);
  EXPECT_EQ(town()->getPlayer()->getOpacity(), 150);
  picture("behind a roof");
  walkTo({560, 440});
  walkTo({800, 500});
  const auto other = [] { return town()->getPlayerPlayerObjByid(kOther); };
  ASSERT_TRUE(await([&] { return other() && std::abs(other()->getPosition().x - 900) < 110; }, 60));
  picture("other players");
  ASSERT_TRUE(await([&] {  // an NPC may stand before him
    town()->closeAllLayerOnMainScene();
    if (other()) tap(other());
    return pass([] { return town()->getChildByTag(panelTags::kPlayerInfo) != nullptr; }, 3);
  }));
  picture("another player");

  // Through the world and back.
  tapButton(town()->getMainsceneLayer()->toWindow({900, 250}));
  EXPECT_FALSE(town()->getChildByTag(panelTags::kPlayerInfo)) << "a touch outside closes it";
  openMap();
  run(0.5);
  picture("world map");
  travel(12005);
  run(0.5);
  EXPECT_EQ(notice(), text("mapNotOpen"));
  picture("not open yet");
  ASSERT_TRUE(pass([] { return notice().empty(); }));
  travel(12002);
  ASSERT_TRUE(await([] { return screen<QNLoading>() != nullptr; }));
  run(1);
  picture("travelling");
  awaitTown();
  EXPECT_EQ(town()->getSceneId(), kLakeTown);
  picture("lake town");
  travel(12003);
  ASSERT_TRUE(await([] { return screen<QNLoading>() != nullptr; }));
  awaitTown();
  picture("field");
  travel(12001);
  ASSERT_TRUE(await([] { return screen<QNLoading>() != nullptr; }));
  awaitTown();
  EXPECT_EQ(town()->getSceneId(), kVillage);

  // A lost connection is told to whoever has asked for something.
  tapButton(town()->getMainsceneLayer()->toWindow({900, 250}));
  server.hangUp();
  ASSERT_TRUE(await([] { return town()->getChildByTag(QNModel::kOffLineBoxTag) != nullptr; }));
  run(0.5);
  picture("disconnected");
  tapButton(town()->getChild<QNMessageBox>(QNModel::kOffLineBoxTag)->getOkQNItem()->getQNMenuItem());
  EXPECT_TRUE(Director::get().hasEnded());
}

// As `./play --advanced` starts.
TEST_P(RoadTour, OfTheAdvancedRole) {
  server.change(practice::addAdvancedRole);
  startReady();
  tapLogin();
  awaitTown();
  ASSERT_TRUE(await([] { return town()->getChildByTag(panelTags::kLoginAward) != nullptr; }));
  town()->closeViewerByTag(panelTags::kLoginAward);
  run(2);
  EXPECT_FALSE(town()->getChildByTag(panelTags::kWelcome));
  picture("advanced role");
}

CHAPTER(RoadTour);

}  // namespace
