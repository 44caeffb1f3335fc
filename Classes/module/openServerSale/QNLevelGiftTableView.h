#pragma once

#include <cstdint>

#include "engine/ui/TableView.h"
#include "module/openServerSale/LevelGiftTableCell.h"

struct CltBattleResult;

// A row of the level gifts' window: the level that a gift asks for, what is in it, how many are left, and the button
// that takes it.
class QNLevelGiftTableView : public engine::TableCell {
 public:
  static constexpr engine::Size kSize{794, 208};
  enum Tags { kFirstFrame = 121, kFirstPlate = 133, kFirstLevelWord = 144, kCopies = 147, kTakenMark, kClaim };

  static QNLevelGiftTableView* create() { return engine::make<QNLevelGiftTableView>(); }
  void updateView(const LevelGiftTableCell& gift);  // in place of what it showed

 private:
  void addSlot(int slot, const CltBattleResult& award);
  void addLevel(uint32_t minLevel);
  void addCopies(const LevelGiftTableCell& gift);
  void addClaim(uint32_t giftId);
};
