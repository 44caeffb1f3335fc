#pragma once

#include <cstdint>

// A level gift as it stands for the role: its row of "xml/level_gift.pbd", and what the server has told of it.
struct LevelGiftTableCell {
  uint32_t id = 0;
  uint32_t minLevel = 0;
  uint32_t awardList = 0;  // of the role's job
  int32_t initCount = -1;  // on the whole server; -1: for everybody, at any time
  uint32_t left = 0;       // of those
  bool taken = false;

  bool isLimited() const { return initCount != -1; }
};
