#pragma once

#include "engine/ui/EditBox.h"
#include "module/common/panel/QNPanel.h"

class CCSvrMsg;

// Where a gift code is typed and redeemed. It checks the code's form and the room in the bag; the server does the rest.
// A code is worth its gift, so it is never logged.
class QNActivation : public QNPanel, public engine::EditEvents {
 public:
  enum Tags { kEditBox = 10000, kClose = 12001, kRedeem };

  static QNActivation* create() { return engine::makeInit<QNActivation>(); }
  bool init();
  void update(float seconds) override;

 private:
  void onEditEnded(engine::EditBox* box) override;
  void redeem();
  void receiveFromSvr(const CCSvrMsg& message);
  void tell(const char* textKey);

  engine::EditBox* code_ = nullptr;  // in the layout
};
