#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

enum BATTLEPOWER_TYPE {
  BATTLEPOWER_OWN = 0,  // of the role or pet that is chosen on the role's board
  BATTLEPOWER_EQUIP = 1,
  BATTLEPOWER_VALUE = 2,  // this and the next: the number that is given
  BATTLEPOWER_SECOND_VALUE = 3,
  BATTLEPOWER_HUD = 4,        // of the formation; a rise is celebrated
  BATTLEPOWER_CHOSEN = 5,     // like the first, but never the logged-in role in place of the chosen one
  BATTLEPOWER_FORMATION = 6,  // in the art font
};

// A battle power as a number, centred on the layer's place. Those that the server tells follow every change.
class QNBattlePowerDisplay : public engine::Layer {
 public:
  static constexpr int kEffectTag = 7;

  static QNBattlePowerDisplay* create(uint64_t instId, uint32_t cfgId, BATTLEPOWER_TYPE type, int64_t value = 0);
  bool init(uint64_t instId, uint32_t cfgId, BATTLEPOWER_TYPE type, int64_t value);
  void onEnter() override;
  void onExit() override;

  void updateBattlePower(uint64_t instId, uint32_t cfgId, BATTLEPOWER_TYPE type, int64_t value = 0);
  void needUpdate();
  int64_t getPower() const { return power_; }

 private:
  bool followsServer() const;
  int64_t askServer();
  engine::Node* createNumber() const;
  void show(int64_t power);
  void celebrate(int64_t before);

  BATTLEPOWER_TYPE type_ = BATTLEPOWER_OWN;
  int64_t power_ = 0;
  bool hasFormation_ = false;       // when the server's number was last read
  engine::Node* number_ = nullptr;  // a child
};
