#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"
#include "module/role/data/QNRoleConfig.h"

class QNNewRoleBoard;

// A page beside the role's board. It shows the unit that the board has made current, the role or a pet.
class QNBoardSide : public QNPanel {
 public:
  static constexpr int kClose = 12001;

  virtual void onUnitChanged() = 0;

 protected:
  bool loadPage(const std::string& layout);  // false without it, or without its close button
  virtual void leave();                      // what that button does
  static QNNewRoleBoard* getBoard();
  static uint64_t getUnitId();
  static uint32_t valueOf(EROLEATTRIBUTE attribute);
};
