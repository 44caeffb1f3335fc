#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Layer.h"

// The small plate that opens at a tap on another player: head, name, level, and what one can do. A touch outside
// closes it and goes on to whatever lies there.
class QNStagePlayerInfo : public engine::Layer {
 public:
  static constexpr int kHeadTag = 11;
  static constexpr int kNameTag = 12;
  static constexpr int kLevelTag = 13;
  static constexpr int kLookTag = 14;
  static constexpr int kFriendTag = 15;

  // Null for an empty name or without its pictures.
  static QNStagePlayerInfo* create(const std::string& name, uint32_t sex, uint32_t job, uint32_t level) {
    return engine::makeInit<QNStagePlayerInfo>(name, sex, job, level);
  }
  bool init(const std::string& name, uint32_t sex, uint32_t job, uint32_t level);
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  void addLink(int tag, const std::string& text, engine::Vec2 position, void (QNStagePlayerInfo::*onTap)());
  void lookUp();
  void addFriend();

  std::string name_;
};
