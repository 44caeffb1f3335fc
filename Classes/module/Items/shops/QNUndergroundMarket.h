#pragma once

#include "module/common/panel/QNPanel.h"

class QNMenuController;
namespace engine {
class Scene;
}

// A small hub with two doors: to the mystery shop and to the auction. Nothing in this edition opens it.
class QNUndergroundMarket : public QNPanel {
 public:
  enum Tags { kGuide = 1000, kMysteryShop = 1001, kAuction = 1002, kClose = 12035 };

  static QNUndergroundMarket* create() { return engine::makeInit<QNUndergroundMarket>(); }
  static engine::Scene* scene();
  bool init();

  void setGuide(int door);  // the guide's pointer on the first (1) or the second (2)

 private:
  engine::Node* addDoor(int tag, engine::Vec2 position, void (QNMenuController::*open)());
};
