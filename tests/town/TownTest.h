#pragma once

#include <chrono>
#include <string>
#include <thread>

#include "QNMainScene.h"
#include "engine/scene/Director.h"
#include "module/model/QNRoleModel.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "support/ManagerTest.h"
#include "support/Pictures.h"

// Base of tests that walk through a town: a role is logged in, and the scene runs on a surface with the practice server
// behind it. The server keeps the other players at home; a test brings them itself.
class TownTest : public ManagerTest {
 protected:
  static constexpr int kVillage = 10;
  static constexpr int kLakeTown = 12;
  static constexpr int kField = 13;

  explicit TownTest(engine::Size window = {1280, 720}) : surface_(window) {
    setWindowSize(window);
    server.change([](practice::World& world) { world.town.others.clear(); });
    server.ignore(Quen::Msg::CS_MSG_PLAYERS_INFO_QRY);  // it would say that nobody is there
    Quen::Msg::RoleQryRsp role;
    role.set_rolename("阿明");
    role.set_job(1);
    role.set_sex(1);
    role.set_level(1);
    model->roleModel->setRoleData(role);
    settle();  // the story has begun, so that no welcome covers the map
  }

  // Without a position the role stands where one enters the scene.
  void enter(int sceneId, engine::Vec2 position = {}) {
    model->setNextSceneId(sceneId);
    model->setStartPosition(position);
    engine::Scene* layers = QNMainScene::scene();
    if (engine::Director::get().getRunningScene()) {
      engine::Director::get().replaceScene(layers);
    } else {
      engine::Director::get().runScene(layers);
    }
    step();
    scene = QNMainScene::get();
    ASSERT_TRUE(scene);
    player = scene->getPlayer();
    if (engine::Node* icons = scene->getChildByTag(panelTags::kTopMenu))
      icons->setVisible(false);  // taps are the map's
  }

  // Plays on until something is so; false when that takes too long.
  template <class Condition>
  bool await(Condition condition, int frames = 3000) {
    for (; frames > 0 && !condition(); --frames) {
      step(1.0 / 30);
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return frames > 0;
  }

  // Taps a point of the map.
  void tapGround(engine::Vec2 point) { tap(scene->getMainsceneLayer()->toWindow(point)); }

  QNMainScene* scene = nullptr;
  QNStageObjectPlayer* player = nullptr;

 private:
  Surface surface_;
};
