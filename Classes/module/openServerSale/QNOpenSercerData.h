#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "module/model/CCSvrMsg.h"

// The recharge activity of a new server's first days, as the server pushes it: awards for recharged sums, a ranking
// and a fund. It knows when the activity is over, and says so under its icon in the top menu.
class QNOpenServerData {
 public:
  static constexpr const char* kDataChanged = "QNMSG_OPENSERVER_DATA";
  static constexpr const char* kRankChanged = "QNMSG_CHAGRE_RANK";
  static constexpr int kCountdownTag = 555;  // on its icon, like the following
  static constexpr int kOverTag = 600;

  struct Ranked {
    uint64_t roleId = 0;
    std::string name;
    uint32_t rank = 0;
  };
  // A message with fewer entries leaves the later ones as they were.
  struct State {
    uint32_t serverStartTime = 0;
    bool over = false;  // when the data came
    uint32_t boughtFund = 0;
    bool fundNotAvailable = false;
    std::array<uint32_t, 20> accRecharge{};  // the sums whose awards are taken
    std::array<uint32_t, 3> rechargeRank{};  // the ranks whose awards are taken
    std::array<Ranked, 3> top;
  };
  const State& getState() const { return state_; }
  int getFailCount() const { return 3; }

  // --- requests
  void syncChargeData();
  void qryChargeRank();
  void reqChargeAward(uint32_t index);
  void reqChargeRankAward(uint32_t rank);
  void buyFund(uint32_t index);
  void getFund(uint32_t index);

  void process(const CCSvrMsg& message);
  void iconAddDecription() const;  // the time that is left, or that there is none

 private:
  void takeInfo(const Quen::Msg::RoleRechargeInfo& info);
  void takeRanks(const Quen::Msg::GetRechargeRankInfoRsp& ranks);
  bool isOver(int64_t duration) const;

  State state_;
};
