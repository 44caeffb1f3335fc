#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

// The guide to becoming stronger: the battle power that fits the role's level, how far each way of growing is from its
// goal, and the ways to where materials are won. Nothing in this edition opens it.
class QNWantStrong : public QNPanel {
 public:
  enum Tags { kFirstRow = 1, kHelper = 1200, kTower = 2001, kEliteCopies = 2002, kStoryCopies = 2003, kArena = 2004 };

  static QNWantStrong* create() { return engine::makeInit<QNWantStrong>(); }
  bool init();
  void onEnter() override;
  void onExit() override;

 private:
  void addRows(uint32_t level);
  void addPowers(uint32_t level);
  void addWays();
  void refresh();
  void menuCallback(engine::Node* item);
  void enterStoryCopies();
};
