#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"

namespace Quen::Msg {
class MultiCopyPayment;
}

// The settlement of a team's copy: which bosses fell, who did the most damage, and what everybody gets. Its button
// leaves the copy.
class QNMutiCopyAward : public QNPanel {
 public:
  static constexpr int kLeave = 12001;

  static QNMutiCopyAward* create(const Quen::Msg::MultiCopyPayment& payment);
  bool init(const Quen::Msg::MultiCopyPayment& payment);
  static std::string getAwardString(uint32_t n);  // 0: the award for the most damage; else that for n − 1 beaten bosses

 private:
  void showCopy(const Quen::Msg::MultiCopyPayment& payment);
  void showMembers(const Quen::Msg::MultiCopyPayment& payment);
  void leave();
};
