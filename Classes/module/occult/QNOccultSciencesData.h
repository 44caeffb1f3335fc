#pragma once

#include <array>
#include <cstdint>

#include "engine/base/Ref.h"

class CCSvrMsg;
namespace Quen::Msg {
class TeamMysteryInfo;
}

// The six occult sciences: skills of the whole team, learnt from books and then raised. Each slot holds the id of its
// science's present level, a row of "xml/teamskill.cfg".
class QNOccultSciencesData : public engine::Ref {
 public:
  static constexpr const char* kChanged = "QNMSG_OCCULT";
  static constexpr uint32_t kSlots = 6;
  static constexpr int32_t kNotLearnt = -1;

  QNOccultSciencesData() { slots_.fill(kNotLearnt); }

  void reqOccultSciencesData();
  void reqUpgradeOccult(uint32_t slot);
  void processRsp(const CCSvrMsg& message);

  int32_t getOccultLevByIndex(uint32_t slot) const { return slot < kSlots ? slots_[slot] : kNotLearnt; }
  static uint32_t getSlotOfBook(uint32_t cfgId);

 private:
  bool take(const Quen::Msg::TeamMysteryInfo& science);

  std::array<int32_t, kSlots> slots_{};
};
