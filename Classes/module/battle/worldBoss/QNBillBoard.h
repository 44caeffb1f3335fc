#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/scene/Layer.h"
#include "module/battle/worldBoss/QNBossInfo.h"

namespace Quen::Msg {
class BossHarmRankListRsp;
}

struct MutiBillBoardInfo {
  std::string name;
  uint32_t damage = 0;
};

// Who has hurt a boss most, and how much the player has, each also as a share of its full life: ten rows for the world
// boss, four in a team's copy. The table "QNWorldBoss" places them.
class QNBillBoard : public engine::Layer {
 public:
  enum Tags { kFirstRow = 200, kOwnDamage = 210 };
  enum RowTags { kName = 100, kWord, kDamage, kShare };

  static QNBillBoard* create(uint32_t fullLife, QN_BOSS_KIND kind) {
    return engine::makeInit<QNBillBoard>(fullLife, kind);
  }
  bool init(uint32_t fullLife, QN_BOSS_KIND kind);

  void updateBillBoard(const Quen::Msg::BossHarmRankListRsp& ranking);  // brings its own full life
  void updateMutiCopyBillBoard(std::span<const MutiBillBoardInfo> rows, uint32_t ownDamage);  // the best first
  void updateBossName(const std::string& name);

 private:
  int countRows() const { return kind_ == BOSS_OF_WORLD ? 10 : 4; }
  void addRow(int row);
  void updateNameAndHurt(int row, const MutiBillBoardInfo& entry);
  void showOwnDamage();
  std::string setRolePercentHurt(uint32_t damage) const;  // the player's own line
  std::string shareOf(uint32_t damage) const;

  QN_BOSS_KIND kind_ = BOSS_OF_WORLD;
  uint32_t fullLife_ = 1;
  uint32_t ownDamage_ = 0;
  std::string bossName_;
  float wordX_ = 0;  // in a row, where the damage leaves it room
};
