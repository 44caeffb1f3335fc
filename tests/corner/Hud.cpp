/*
 * Drives the world map and the settings panel by taps and drags, then checks the screen, the model
 * and the requests that reach the practice server. Changing scene, account or role replaces the
 * screen, so those tests wait for the old one to go before they look at the new one. Notices and
 * boxes need time as well: a test lets one vanish before it expects the next. The last test takes
 * pictures of the panels in two window sizes and compares them with nothing.
 */
#include "HudTest.h"
#include "engine/services/Audio.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "practice/server/Feature.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class WorldMap : public HudTest {
 protected:
  void expectToArriveAt(int sceneId) {
    // The old town has to be gone first; otherwise awaitTown() could be content with the town that
    // is being left.
    ASSERT_TRUE(await([&] { return !town(); })) << "the loading screen comes between";
    run(2.2);
    awaitTown();
    EXPECT_EQ(town()->getSceneId(), sceneId);
    EXPECT_EQ(lastSceneTold(), static_cast<uint32_t>(sceneId));
  }
  uint32_t lastSceneTold() {
    const auto request = server.waitFor(CS_MSG_SWITCH_SCENE);
    // If no request comes, 0 is returned, so the comparison in the test fails instead of reading
    // an empty result.
    return request ? request->msgbody().switchscene().sceneid() : 0;
  }
};

TEST_F(WorldMap, LeadsToAnotherTownAndBack) {
  enterTown();
  EXPECT_EQ(lastSceneTold(), 10u);
  openMap();
  const Node* here = buttonOf(map(), 12001);
  EXPECT_TRUE(dynamic_cast<const MenuItem*>(here)->isSelected());
  EXPECT_TRUE(here->getChildByTag(QNSceneController::kHeadTag));

  // The map's buttons have tags of their own, apart from the scene ids: 12002 leads to kLakeTown
  // and 12001 to kVillage.
  travel(12002);
  expectToArriveAt(kLakeTown);
  EXPECT_EQ(town()->sceneName, "碧水镇");
  travel(12001);
  expectToArriveAt(kVillage);

  // The town where one is, or the button at its side, only close it.
  openMap();
  travel(12001);
  EXPECT_FALSE(map());
  openMap();
  travel(QNSceneController::kCloseButton);
  EXPECT_FALSE(map());
  EXPECT_TRUE(town());
}

TEST_F(WorldMap, OpensTownsAsTheStoryGoesOn) {
  // The way into the lake town belongs to the eighth main task, the field's to the fifth.
  enterTown(4);
  EXPECT_EQ(lastSceneTold(), 10u);
  const auto expectClosed = [&](int cityTag) {
    travel(cityTag);
    EXPECT_EQ(notice(), text("mapNotOpen")) << cityTag;
    EXPECT_TRUE(map());
    // Both closed towns give the same words. Without this wait the second call could pass on the
    // notice left by the first.
    ASSERT_TRUE(await([&] { return notice().empty(); }));
  };
  expectClosed(12002);
  expectClosed(12004);
  // A refused switch must also leave the next scene as it was, or a later change could lead to a
  // scene that does not exist.
  EXPECT_FALSE(QNSceneController::switchSceneById(99)) << "no such scene";
  EXPECT_EQ(QNGlobal::model()->getNextSceneId(), kVillage);
  travel(12003);
  expectToArriveAt(13);
}

TEST_F(WorldMap, CarriesAWalkIntoAnotherScene) {
  enterTown();
  EXPECT_EQ(lastSceneTold(), 10u);
  constexpr uint32_t boatman = 1200001;
  // The boatman stands in the lake town, so the target has to outlive the change of scene and the
  // walk must go on there by itself.
  QNGlobal::model()->runToStageObj(boatman);
  expectToArriveAt(kLakeTown);
  // The start of the walk is awaited first, because a player who has not set off yet would already
  // count as having stopped.
  EXPECT_TRUE(await([&] { return town()->getPlayer()->isWalking(); }));
  ASSERT_TRUE(await([&] { return !town()->getPlayer()->isWalking(); }, 40));
  const Vec2 place = town()->getObjectByID(boatman)->getPosition();
  // The player stops near the figure, not on it, hence a distance below 120 instead of equal
  // positions.
  EXPECT_LT((town()->getPlayer()->getPosition() - place).length(), 120);
}

TEST_F(WorldMap, ForgetsAWalkToAClosedScene) {
  enterTown(4);
  QNGlobal::model()->runToStageObj(1200001);
  EXPECT_EQ(notice(), text("mapNotOpen"));
  // The target must be cleared along with the refusal, or the walk could resume after some later
  // change of scene.
  EXPECT_EQ(QNGlobal::model()->getTargetStageObj(), 0u);
}

// --- settings

class Settings : public HudTest {
 protected:
  // From one end of a slider to the other: 0 … 1.
  void slide(int tag, float from, float to) {
    const auto* slider = findFirst<QNUIEdit>(setup())->findUIWidgetBytag(tag);
    const Rect box = slider->getContentBox();
    // Turns a share of the slider's width into a window point at half its height. In a box from 0
    // to 200, 0.4 gives x = 80 and -0.5 gives -100, which is left of the slider.
    const auto at = [&](float part) { return slider->toWindow({box.minX() + box.size.width * part, box.midY()}); };
    drag(at(from), at(to));
  }
};

TEST_F(Settings, VolumesAreHeardAndSurviveARestart) {
  enterTown();
  openSetup();
  run(0.5);
  EXPECT_TRUE(town()->getChildByTag(QNLayout::kGreyLayerTag));
  slide(QNSetup::kMusicSlider, 1, 0.4f);
  // The finger ends beyond the left edge, and the volume must stop at 0 instead of going negative.
  slide(QNSetup::kSfxSlider, 1, -0.5f);
  EXPECT_FLOAT_EQ(audio::getMusicVolume(), 0.4f);
  EXPECT_FLOAT_EQ(audio::getEffectsVolume(), 0);
  tapButton(buttonOf(setup(), QNSetup::kCloseButton));
  run(0.4);
  EXPECT_FALSE(setup());
  EXPECT_FALSE(town()->getChildByTag(QNLayout::kGreyLayerTag));

  quit();
  settings::reload();
  // Both volumes are set to full after the reload, so 0.4 and 0 can only come back from the stored
  // settings at the start. The model keeps the same value in percent: 0.4 is 40.
  audio::setMusicVolume(1);
  audio::setEffectsVolume(1);
  startAtLogin();
  EXPECT_FLOAT_EQ(audio::getMusicVolume(), 0.4f);
  EXPECT_FLOAT_EQ(audio::getEffectsVolume(), 0);
  EXPECT_EQ(QNGlobal::model()->getMusicVolume(), 40u);
}

TEST_F(Settings, AnotherAccountEntersWithItsOwnRole) {
  enterTown(0);
  ASSERT_TRUE(await([] { return town()->getChildByTag(panelTags::kWelcome) != nullptr; }));
  town()->findFirstNpc();
  town()->removeChildByTag(panelTags::kWelcome);
  const uint32_t firstLevel = QNGlobal::model()->getPropertyInstance()->getU32RoleAtributeById(kRole, ROLE_LEVEL);
  EXPECT_EQ(firstLevel, 1u);

  server.change([](practice::World& world) {
    // The next id is set before the role is added, so that the checks below can name 900777.
    world.roles.nextId = 900777;
    const uint64_t other = practice::addRole(world, "云游客", 1, 1);
    world.roles.find(other)->set_level(31);
    std::ranges::reverse(world.roles.all);  // the login takes the first
    // With the whole story done, this role gets no welcome, unlike the first one, which is how the
    // last check tells them apart.
    world.ofRole<practice::TaskBook>(other).storyDone = kWholeStory;
  });
  openSetup();
  tapButton(buttonOf(setup(), QNSetup::kAccountButton));
  ASSERT_TRUE(server.waitFor(CS_MSG_ROLE_LOGOUT));
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  // The properties must be gone before the next login, so that level 31 cannot be mixed with
  // values of the first role.
  EXPECT_FALSE(QNGlobal::model()->getPropertyInstance()) << "nothing of the first role is left";
  tapLogin();
  awaitTown();
  EXPECT_EQ(QNGlobal::model()->getRoleId(), 900777u);
  EXPECT_EQ(QNGlobal::model()->getPropertyInstance()->getU32RoleAtributeById(900777, ROLE_LEVEL), 31u);
  EXPECT_FALSE(town()->getChildByTag(panelTags::kWelcome));
}

TEST_F(Settings, DeletingTheRoleAsksFirst) {
  enterTown();
  openSetup();
  // The box is looked up anew at each use, since the first one is gone after "no" and the second
  // request opens another.
  const auto question = [&] { return town()->getChild<QNMessageBox>(QNSetup::kBoxTag); };
  const auto answer = [&](int button) { tapButton(question()->getChild<QNMenu>(button)->getQNMenuItem()); };
  tapButton(buttonOf(setup(), QNSetup::kDeleteButton));
  run(0.4);
  answer(QNMessageBox::kNo);
  run(0.4);
  EXPECT_FALSE(question());
  tapButton(buttonOf(setup(), QNSetup::kDeleteButton));
  run(0.4);
  answer(QNMessageBox::kYes);
  const auto request = server.waitFor(CS_MSG_ROLE_REMOVE);
  ASSERT_TRUE(request);
  EXPECT_EQ(request->msgbody().roleremove().roleid(), kRole);
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  tapLogin();
  // A login with no role left leads to role creation instead of a town, which shows that the
  // server really removed it.
  EXPECT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; })) << "there is no role any more";
}

// --- for people to look at, on a phone and on a tablet

class HudPictures : public HudTest, public testing::WithParamInterface<Size> {
 protected:
  // The window size is the test's parameter. GetParam() can be used this early because the
  // parameter is set before the fixture is built.
  HudPictures() : HudTest(GetParam(), true) {}
  // This hides the function of the same name in the base, so the call needs HudTest:: in front or
  // it would call itself without end.
  static void picture(const std::string& name) { HudTest::picture("hud-" + name); }
};

TEST_P(HudPictures, OfEachPanel) {
  enterTown(11);
  picture("1-town");
  openMap();
  run(0.5);
  picture("2-map");
  travel(12002);
  run(0.5);
  picture("3-closed");
  // The notice belongs in the picture just taken, but it has to be gone before the settings are
  // photographed.
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  tapButton(buttonOf(map(), QNSceneController::kCloseButton));
  openSetup();
  picture("4-settings");
  tapButton(buttonOf(setup(), QNSetup::kDeleteButton));
  run(0.4);
  picture("5-delete");
  tapButton(town()->getChild<QNMessageBox>(QNSetup::kBoxTag)->getChild<QNMenu>(QNMessageBox::kNo)->getQNMenuItem());
  run(0.4);
  tapButton(buttonOf(setup(), QNSetup::kAccountButton));
  run(0.4);
  picture("6-account");
  tapButton(town()->getChild<QNMessageBox>(QNSetup::kBoxTag)->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem());
  ASSERT_TRUE(await([&] { return login() != nullptr; }));
}

// The one test runs once for each size, 16:9 and 4:3.
INSTANTIATE_TEST_SUITE_P(Windows, HudPictures, testing::Values(Size{1280, 720}, Size{1280, 960}));

}  // namespace
