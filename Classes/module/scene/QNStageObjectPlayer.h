#pragma once

#include <cstdint>
#include <vector>

#include "module/scene/QNStageObject.h"

// A player on the map: the own one, with whom the map moves so that it stays in view, or another. It walks along the
// points of its path, at the same pace for all.
class QNStageObjectPlayer : public QNStageObject {
 public:
  static constexpr float kSpeed = 240;  // map points a second
  static constexpr int kWalkAction = 100;
  static constexpr int kLeaveAction = 101;
  static constexpr int kEnterAction = 102;
  static constexpr int kCameraAction = 103;  // of the map layer

  // A sheet of the folder "role"; null, with a log line, when it is missing.
  static QNStageObjectPlayer* create(const std::string& picture, engine::Node* mapLayer);

  uint32_t playerId = 0;  // 0: the own one
  bool leaveAfterArrival = false;
  std::vector<engine::Vec2> path;  // still to be walked

  void moveByArrPathPoint();  // walks the path; an empty one ends the walk that goes on
  bool isWalking() const { return getActionByTag(kWalkAction) != nullptr; }
  void stopWalking();  // where it is, without arriving

  // Called once when it comes to the end of its path.
  void setClickCallback(engine::Callback<> onArrival) { onArrival_ = std::move(onArrival); }

  void setBglayerPosition(engine::Vec2 point);  // shows this point of the map
  void setZOrderInScene();
  void setPlayerConvered(bool covered);  // behind a roof: half see-through
  void enterScene();
  void leaveScene();
  void addTitleByIdArray(const std::vector<uint32_t>& ids, bool otherPlayer);
  void setAnchorPointByOffset(float x, float y) override;  // only y counts: its feet are in the middle

 private:
  void moveTo(engine::Vec2 target);
  void checkPathList();
  void arrive();
  engine::Vec2 getBglayerMoveToPos(engine::Vec2 point) const;
  bool isOwn() const { return type == STAGE_PLAYER; }

  engine::Node* mapLayer_ = nullptr;  // its parent
  engine::Callback<> onArrival_;
};
