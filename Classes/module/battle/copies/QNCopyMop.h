#pragma once

#include "module/common/panel/QNPanel.h"

class CCSvrMsg;

// What one or five sweeps have brought, all added up.
class QNCopyMop : public QNPanel {
 public:
  static constexpr int kClose = 12001;

  static QNCopyMop* create(const CCSvrMsg* records) { return engine::makeInit<QNCopyMop>(records); }
  bool init(const CCSvrMsg* records);
  void dismiss();  // closes, with the shade behind it
};
