#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/Layer.h"

class QNCommonObject;
class QNMenuItem;
class QNProgressBar;
namespace engine {
class Sprite;
}
namespace Quen::Msg {
class BattleSynsInfo;
}

// The head of an own unit with its rage. A full rage lights it up; a tap then orders the unit's big skill, which is the
// only choice that the player has in a battle.
class QNBattleUnit : public engine::Layer {
 public:
  enum class State { Charging, Ready, Queued };
  enum Tags { kButton = 10, kRageBar = 11, kLightingUp = 12, kLit = 13, kLayout = 100 };  // the lights are on the item

  static QNBattleUnit* create(uint64_t unitId, uint32_t index, uint32_t rage);
  bool init(uint64_t unitId, uint32_t rage);
  static uint32_t getRageLimit();                    // 0 when the tables have none
  static engine::Sprite* makeHead(uint64_t unitId);  // of the role or a pet, cut round; null without its picture

  uint64_t getUnitId() const { return unitId_; }
  State getState() const { return state_; }
  void updateValue(uint32_t rage);
  void resetState() { state_ = State::Charging; }  // its order has gone to the server
  void putOut();                                   // it never lights up again

 private:
  void menuCallBack();
  void showRage(uint32_t rage);
  QNCommonObject* addLight(const char* animation, int tag);
  void playNextNuQiEffect();
  void removeLights();

  uint64_t unitId_ = 0;
  uint32_t rageLimit_ = 0;
  State state_ = State::Charging;
  bool firstShow_ = true;
  QNMenuItem* button_ = nullptr;  // in a child
  QNProgressBar* rageBar_ = nullptr;
};

// The row of the own units' heads at the foot of the battle field. A unit that it doesn't hold is passed over.
class QNBattleUnitInfo : public engine::Layer {
 public:
  static QNBattleUnitInfo* create(const Quen::Msg::BattleSynsInfo& lineUp);
  bool init(const Quen::Msg::BattleSynsInfo& lineUp);

  void updateUnitNuqi(uint64_t unitId, uint32_t rage);
  void resetUnitState(uint64_t unitId);
  void putOut(uint64_t unitId);   // the unit is dead
  void clearAllBattleUnitInfo();  // the battle is over
  bool isReady(uint64_t unitId) const;
  QNBattleUnit* getUnitNewGuideNode(uint64_t unitId) const;
  std::vector<QNBattleUnit*> getHeads() const;
};
