#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Callback.h"
#include "engine/scene/Node.h"

namespace engine {
class Label;
class Sprite;
}  // namespace engine

// What stands on the map. The numbers are those of the column "objType".
enum QN_STAGE_OBJECT {
  STAGE_PLAIN = 1,
  STAGE_COPY_ENTRANCE = 3,
  STAGE_NPC = 4,
  STAGE_BOSS = 5,
  STAGE_BOX = 6,
  STAGE_TEAM_MONSTER = 7,
  STAGE_DECORATION = 8,
  STAGE_PLAYER = 100,
  STAGE_OTHER_PLAYER = 101,
};

enum PLAYER_POSE {
  POSE_NONE = 0,
  POSE_RIGHT = 1,
  POSE_LEFT = 2,
  POSE_UP = 3,
  POSE_DOWN = 4,
  POSE_WALK_RIGHT = 5,
  POSE_WALK_LEFT = 6,
  POSE_WALK_UP = 7,
  POSE_WALK_DOWN = 8,
};

// A thing on the map of a town: a picture or a frame animation, with a name over it and, where it has feet, a shadow
// under them. NPCs and players derive from it.
class QNStageObject : public engine::Node {
 public:
  static constexpr int kBodyTag = 500;
  static constexpr int kShadowTag = 1000;
  static constexpr int kNameTag = 1002;
  static constexpr int kTitleTag = 7777;  // and the two after it
  static constexpr int kTitles = 3;

  // A picture of the folder "stageObject" when the name ends in ".png", else a sheet of frames there.
  // Null, with a log line, when it is missing.
  static QNStageObject* create(const std::string& name);

  void setId(const std::string& id) { id_ = id; }  // its kind: a row of "xml/stageObjectList.pbd"
  const std::string& getId() const { return id_; }
  int type = STAGE_PLAIN;
  std::string typeId;     // what the type needs: a copy, a box, …
  uint32_t uniqueId = 0;  // scene * 100000 + number

  void setNameOffY(float offset) { nameOffY_ = offset; }  // how far below its upper edge the name stands
  void setName(const std::string& name);
  std::string getName() const;

  void PlayAniByPose(PLAYER_POSE pose);  // goes on when it shows that pose already
  void PlayStandAni();                   // after walking: looks on in the same direction
  PLAYER_POSE getPose() const { return pose_; }
  void forgetPose() { pose_ = POSE_NONE; }

  // The point of it, in its own points, that stands at its position.
  virtual void setAnchorPointByOffset(float x, float y);
  engine::Vec2 getOffset() const;
  // Where it takes taps, on the map.
  engine::Rect GetTouchRect() const;

  void setOpacity(uint8_t opacity) override;  // of the body
  void playLevupAni() {}

 protected:
  bool initStill(const std::string& name);
  bool initFrames(const std::string& folder, const std::string& name);
  void addShadow();
  void setTitlePosition();
  engine::Sprite* getBody() const;
  float nameOffY_ = 0;
  int titleBaseY_ = 0;

 private:
  void setBody(engine::Sprite* body);
  void updateNamePosition();
  void updateChildPosWhenChangeAni();

  std::string id_;
  std::string picId_;
  PLAYER_POSE pose_ = POSE_NONE;
  bool still_ = false;
};
