#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

namespace engine {
class Scene;
}

// The map of one chapter with its copies, or of the elite copies: a scene of its own over the town. The instance
// manager says which (`EnterCopyList`). A tap on an open copy shows what waits there, and from there it is fought or
// swept.
class QNCopyListScene : public QNPanel {
 public:
  enum Tags {
    kFirstCopy = 10,
    kBackground = 100,
    kBar = 101,
    kInfo = 103,
    kSweepResult = 104,
    kBehindInfo = 105,
    kBehindSweepResult = 106,
    kTaskBoard = 107,
    kDailyBoard = 108,
    kSweepNotice = 60000,
  };
  static constexpr int kBack = 12001;
  static constexpr int kReset = 12002;

  static engine::Scene* scene();  // null when the chapter can't be shown
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;
  void onBackKey() override;

  void copyTapped(uint32_t copyId, bool sweep);
  void openCopyInfo(uint32_t copyId, bool sweep);
  void popListScene();

  // The board of the task that the player follows, on a screen of the copies; it only shows.
  static engine::Node* addBoard(engine::Node* parent, int z, int taskTag, int dailyTag);
  static void updateBoards(const engine::Node* parent);

 private:
  engine::Vec2 placeInWindow(QNRelativeType horizontal, QNRelativeType vertical, engine::Size distance);
  bool addBackground();
  void followTask();
  void createCopyItems();
  void pointAtCopies();
  void showEliteCopies();
  void eliteCopiesTold();
  void resetEliteCopies();
  void receiveAnswers();
  void receiveNews();
  void updateMissionStatus();
  void showMopResult(engine::Ref* message);
  void stopOfflineMop();

  bool leaving_ = false;
};
