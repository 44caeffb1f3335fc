#pragma once

#include <cstdint>
#include <vector>

#include "pb/mop.pb.h"

class CCSvrMsg;

using QNMopOneRecord = Quen::Msg::MopOneRecord;  // what one sweep has brought

// A run of sweeps that the server does by the clock, also while the player is away: whether one is under way, when it
// ends and what it has brought so far. Meanwhile copies, arena and tower rest. The HUD polls for new records.
class QNOfflineMopData {
 public:
  static constexpr int32_t kLastCopy = -1;
  static int32_t getSecondsOfSweep();  // 0 when the tables don't say, like the next
  static int32_t getSweepsOfRun();

  // --- requests
  void reqStartOfflineMop(int32_t copyId);
  void reqEndOfflineMop();
  void reqLoginOfflineMopResult();  // asks for all records
  void reqOnlineMopResult();        // a poll

  void processRsp(const CCSvrMsg& message);

  bool isSweeping() const { return sweeping_ && getLeftTime() > 0; }
  bool getHasMopResult() const { return sweeping_ || hasResult_; }  // there is something for the window to show
  void setHasMopResult(bool has) { sweeping_ = hasResult_ = has; }
  bool isComplete() const { return count_ >= getSweepsOfRun(); }
  // After a run's time: asks once for the records that are missing. True while an answer is on its way.
  bool awaitLastRecords();
  int64_t getLeftTime() const;  // in seconds
  const std::vector<QNMopOneRecord>& getRecords() const { return records_; }

 private:
  static void ask(bool forAll);
  void start(int32_t copyId);
  void takeRecords(const Quen::Msg::OfflineMopInfoRsp& info);
  void stop();

  bool sweeping_ = false;  // or the end hasn't been seen
  bool hasResult_ = false;
  bool endKnown_ = false;  // the server has told of the end, or has been asked
  int64_t count_ = 0;      // the number of the last record; a poll counts one ahead
  int32_t copyId_ = kLastCopy;
  int64_t endTime_ = 0;  // by the phone's clock
  std::vector<QNMopOneRecord> records_;
};
