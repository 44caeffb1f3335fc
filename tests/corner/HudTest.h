#pragma once

#include <string>

#include "QNMainScene.h"
#include "QNSceneController.h"
#include "engine/ui/EditBox.h"
#include "login/LoginTest.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/newrole/QNRoleCreate.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/handlers/Tasks.h"
#include "support/game/Looking.h"

// Enters the town by taps, as a new player does, and goes on from there.
class HudTest : public LoginTest {
 protected:
  static constexpr uint64_t kRole = 900001;  // the first one
  static constexpr int kVillage = 10;
  static constexpr int kLakeTown = 12;
  static constexpr size_t kWholeStory = 30;  // main tasks

  explicit HudTest(engine::Size window = {1280, 720}, bool drawn = false) : LoginTest(window, drawn) {
    server.change([](practice::World& world) { world.town.others.clear(); });
  }

  static QNMainScene* town() { return screen<QNMainScene>(); }
  QNSceneController* map() const {
    for (const engine::Ptr<engine::Node>& child : town()->getChildren()) {
      if (auto* found = dynamic_cast<QNSceneController*>(child.get())) return found;
    }
    return nullptr;
  }
  QNSetup* setup() const { return town()->getChild<QNSetup>(panelTags::kSetup); }

  // The story is where the test wants it before the role is there.
  void enterTown(size_t storyDone = kWholeStory) {
    server.change(
        [storyDone](practice::World& world) { world.ofRole<practice::TaskBook>(kRole).storyDone = storyDone; });
    startReady();
    tapLogin();
    ASSERT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
    createRole();
  }
  void createRole() {
    const auto* name = screen<QNRoleCreate>()->getChild<engine::EditBox>(QNRoleCreate::kNameBox);
    ASSERT_TRUE(await([&] { return !name->getText().empty(); }));
    tapButton(screen<engine::Node>()->toWindow({1100, 60}));
    awaitTown();
  }
  void awaitTown() {
    // The role's data come a moment after the town.
    ASSERT_TRUE(await([&] { return town() != nullptr && ownRole::number(ROLE_LEVEL) > 0; }, 60));
    run(1.2);  // out of the black
  }

  // Design points from the window's upper right corner.
  void tapCorner(float left, float down) {
    const engine::Size window = engine::Director::get().getWindowSize();
    const float rate = QNLayout::getRate();
    tapButton(engine::Vec2{window.width - left * rate, window.height - down * rate});
  }
  void openMap() {
    tapCorner(130, 40);
    ASSERT_TRUE(map());
  }
  void openSetup() {
    tapCorner(60, 140);
    ASSERT_TRUE(setup());
    run(0.4);
  }
  void travel(int cityTag) {
    if (!map()) openMap();
    tapButton(buttonOf(map(), cityTag));
  }
};
