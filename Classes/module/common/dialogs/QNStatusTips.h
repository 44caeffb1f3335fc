#pragma once

#include <string>

#include "module/common/widgets/QNCommonObject.h"

// A small animation in the middle of the screen, over the main scene: "finding the way".
class QNStatusTips : public engine::Node {
 public:
  // An animation of "gameUI/common". With auto close it goes after one pass. Already on the main scene, if there is
  // one.
  static QNStatusTips* create(const std::string& picId, engine::Vec2 anchor, bool autoClose);
  // The same as it is, for the caller to add and place.
  static QNStatusTips* createWithoutScale(const std::string& picId, engine::Vec2 anchor, bool autoClose);
  void close() { removeFromParent(); }
  void setCloseTime(float seconds) { scheduleOnce(&QNStatusTips::close, seconds); }

 private:
  bool initData(const std::string& picId, engine::Vec2 anchor, bool autoClose);
};
