#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"

// Where a boss is fought by many. Its card and the ranking of the damage look different in each.
enum QN_BOSS_KIND : uint32_t { BOSS_OF_WORLD = 0, BOSS_OF_TEAM_COPY = 1 };

// A boss's card: head, name, level and life. The world boss's is as large as the screen and has its things at the top;
// one of a team's copy is small.
class QNBossInfo : public QNPanel {
 public:
  static constexpr int kHeadTag = 101;

  static QNBossInfo* create(uint32_t maxHp, uint32_t hp, QN_BOSS_KIND kind) {
    return engine::makeInit<QNBossInfo>(maxHp, hp, kind);
  }
  bool init(uint32_t maxHp, uint32_t hp, QN_BOSS_KIND kind);

  void setBossIndex(int index, const std::string& name);  // a row of its kind's table of bosses
  void changeBossLifeBar(uint32_t hp, uint32_t maxHp);
  bool checkIfBossDead() const { return dead_; }

  engine::Callback<> onHeadTapped;  // of the world boss

 private:
  void showLife(uint32_t hp, uint32_t maxHp);
  void showWorldHead(engine::Sprite* head);
  void showTeamHead(engine::Sprite* head);

  QN_BOSS_KIND kind_ = BOSS_OF_WORLD;
  int index_ = -1;
  bool dead_ = false;
};
