#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"

// The shrine of fortune: a few times a day the player gives ingots and gets copper or experience for them.
class QNJiShen : public QNPanel {
 public:
  enum Tags { kClose = 12001, kForCopper, kForExperience, kCopperCost = 20125, kExperienceCost = 20133, kLeft = 20139 };

  static QNJiShen* create() { return engine::makeInit<QNJiShen>(); }
  bool init();
  bool show(uint32_t left);                          // false when the tables lack what it shows
  void updateCount(bool isGranted, uint32_t count);  // the server has answered a prayer
  void onExit() override;

 private:
  void pray(int tag);
  void leave();

  uint32_t left_ = 0;      // prayers; a refused one changes nothing here
  bool isGuided_ = false;  // the guide's prayer costs nothing
  std::string gainText_;   // of the last prayer
};
