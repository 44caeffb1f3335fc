/*
 * Starts a role at a chosen point of the story and gives tests the means to walk to people, read
 * and tap. enterStory shapes the server's world before the login; visit then walks to a person and
 * waits for the window in which tapAction taps. Lookups such as talk and npcWindow search the
 * stage anew and give null while nothing is open.
 */
#pragma once

#include "QNMessageBox.h"
#include "module/mission/QNMissionBoard.h"
#include "module/mission/QNNPCMissionController.h"
#include "module/mission/QNTaskTalk.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "practice/server/Feature.h"
#include "practice/server/handlers/Tasks.h"
#include "support/game/Hud.h"

// Lets a test begin anywhere in the story and meet its people. Put it around the fixture's base, like `WithHud`.
template <class Base = PlayTest>
class WithStory : public WithHud<Base> {
 protected:
  using WithHud<Base>::WithHud;
  static constexpr uint32_t kChief = 1043000, kHealer = 1000002, kSmith = 1000003, kShopkeeper = 1000004;

  // A role with so many main tasks done, which has taken these tasks. Nobody else walks in the town.
  struct Taken {
    uint32_t id;
    Quen::Msg::ETaskStatus status;
  };
  void enterStory(size_t storyDone, const std::vector<Taken>& tasks = {}, uint32_t level = 2, int job = 1) {
    // Capturing by reference is enough, because the preparation runs before enterNew returns.
    this->enterNew([&](practice::World& world) {
      world.role().set_level(level);
      world.role().set_job(job);
      world.town.others.clear();
      practice::TaskBook& book = world.ofRole<practice::TaskBook>();
      book.storyDone = storyDone;
      for (const Taken& task : tasks) {
        // emplace_back adds an empty entry and gives it the id; back() is then that same entry,
        // for its status.
        book.taken.emplace_back().set_taskid(task.id);
        book.taken.back().set_status(task.status);
      }
    });
  }

  QNMissionModel& tasks() const { return *this->model->missionModel; }
  QNNewGuideModel& guides() const { return *this->model->newGuideModel; }
  static engine::Node* onTown(int tag) { return Base::town()->getChildByTag(tag); }
  static QNNPCMissionController* npcWindow() { return Base::template panel<QNNPCMissionController>(); }
  static QNTaskTalk* talk() { return Base::template panel<QNTaskTalk>(); }
  static bool isWalking() { return Base::town()->getPlayer()->isWalking(); }

  void awaitNpcWindow() {
    // Longer than the usual limit, since the role may first have to walk there.
    ASSERT_TRUE(this->await([] { return npcWindow() != nullptr; }, 30));
    this->skip(0.35);
  }
  void visit(uint32_t npcId) {
    this->model->runToStageObj(npcId);
    awaitNpcWindow();
  }
  void tapAction() { this->tapButton(npcWindow(), QNNPCMissionController::kAction); }
  void tapBoard(int tag = panelTags::kMissionBoard) { this->tapButton(onTown(tag)); }
  void readTalk() {
    // The talk is looked up before each tap, so the loop stops when it closes; after ten taps it
    // gives up without failing the test.
    for (int line = 0; talk() && line < 10; ++line) this->tapButton(engine::Vec2{640, 400});
  }
};
