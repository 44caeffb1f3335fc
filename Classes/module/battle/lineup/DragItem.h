#pragma once

#include <cstdint>

#include "engine/ui/MenuItem.h"
#include "module/battle/lineup/LineUpMgr.h"

// A pet's card on the bench: its head, with name and level under it. It is as large as the head.
class BenchSprite : public engine::Node {
 public:
  static BenchSprite* create(uint64_t petId) { return engine::makeInit<BenchSprite>(petId); }
  bool init(uint64_t petId);
  void setHighLightVisible(bool visible);  // of a card that has been given one
};

// The role or a pet in the formation's panel. A pet is a card while it rests on the bench, and its figure of the
// battles while it is held or stands in the formation. It knows nothing of touches: the panel moves it.
class DragItem : public engine::MenuItemSprite {
 public:
  // `canDrop`: it may be taken out of the formation.
  static DragItem* create(engine::Node* normal, engine::Node* selected, engine::Node* disabled, bool canDrop);
  static DragItem* createForPet(uint64_t petId);  // null when a picture is missing, like the next
  static DragItem* createForRole();
  void loadFigure();  // of these two; it reads a whole sheet

  uint64_t getuId() const { return unitId_; }
  void setuId(uint64_t id) { unitId_ = id; }
  int32_t getBattleIndex() const { return battleIndex_; }  // its position in the formation
  void setBattleIndex(int32_t position);
  int32_t getBenchIndex() const { return benchIndex_; }
  void setBenchIndex(int32_t index) { benchIndex_ = index; }
  bool isOnBattle() const { return battleIndex_ >= 0 && battleIndex_ < Quen::QNRoleFormation::kPositions; }
  bool canDrop() const { return canDrop_; }

  void selected() override;
  void unselected() override;

 private:
  void updateTextureVisiblity();

  uint64_t unitId_ = 0;
  int32_t battleIndex_ = Quen::QNRoleFormation::kBench;
  int32_t benchIndex_ = 0;
  bool canDrop_ = true;
};
