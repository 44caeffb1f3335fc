#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "pb/active.pb.h"

class CCSvrMsg;

// What the role has done today, the points that it has earned with that, and which of the day's boxes are open. The
// server counts; the activities and boxes themselves are rows of "xml/active_config.pbd" and "xml/active_award.pbd".
class QNHelperMgr {
 public:
  // The types of activity that lead to a feature.
  enum Type : uint32_t {
    kTower = 10,
    kEliteCopy,
    kArena,
    kWorldBoss,
    kWorship,
    kEscort,
    kFarm,
    kAltar,
    kIdentifyGem,
    kImprovePet,
    kEquipment,
    kInsertGem = 22,
    kMergeGems,
    kTrainRole,
    kTrainPet,
    kTeamCopy,
  };
  struct Activity {
    uint32_t row = 0;
    uint32_t type = 0;
    uint32_t maxCount = 0;
    uint32_t points = 0;
    std::string icon;     // a frame
    std::string hint;     // what to do, for the carousel
    bool isOpen = false;  // to this role
  };
  struct Box {
    uint32_t threshold = 0;  // of points
    uint32_t awardList = 0;
  };

  QNHelperMgr();
  // Each is true once after a midnight, the second one when also a server that is some minutes late has begun its day.
  bool isNextDay();
  bool isNextDayEverywhere();
  static constexpr int kMinutesLate = 6;

  void expectFirstReport() { firstReportPending_ = true; }
  void reqHelperInfo();
  void reqHelperAwardBox(uint32_t boxId);  // from 1
  void proccesMsg(const CCSvrMsg& message);

  static std::vector<Activity> getActivities();  // in the table's order
  static std::vector<Box> getBoxes();
  static void loadIcons();                  // of the activities
  static void openActivity(uint32_t type);  // opens the feature where it is done

  uint32_t getActiveTotal() const { return activeTotal_; }
  uint32_t getCompleteCountByType(uint32_t type) const;  // an unknown type has the greatest count, so it is done
  void setCompleteCount(uint32_t type, uint32_t count);
  bool isDone(const Activity& activity) const { return getCompleteCountByType(activity.type) >= activity.maxCount; }
  uint32_t getCompleteNum() const;
  static uint32_t getEnableCompleteNum();
  bool getBoxStatusByIndex(uint32_t index) const;  // true for an opened box, and for one that doesn't exist
  void setBoxStatus(uint32_t index, bool opened);
  // The first activity after that row that is still to do; after the last row it begins again with the first.
  std::optional<Activity> getGameHelperInfo(uint32_t lastRow) const;

 private:
  static constexpr uint32_t kFirstType = kTower;
  void replace(const Quen::Msg::PlayRoleActiveInfo& info);  // the whole day
  void store(const Quen::Msg::PlayRoleActiveInfo& info);    // what has changed
  void showWaitingBoxes() const;                            // on the HUD's icon

  std::string day_;
  std::string dayOfLateServers_;
  bool firstReportPending_ = false;
  uint32_t activeTotal_ = 0;
  std::array<uint32_t, 20> completeCounts_{};
  std::array<bool, 5> boxOpened_{};
};
