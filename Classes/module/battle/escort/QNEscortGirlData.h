#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/QNPbDictListController.h"

// The columns of "xml/girlsend_config.pbd".
enum QN_GIRL_DIC_ROWID {
  GIRL_NAME,
  GIRL_LEVEL,    // that the role must have
  GIRL_MINUTES,  // of her way
  GIRL_HEAD,
  GIRL_PICTURE,
  GIRL_FIGURE,
  GIRL_PRICE_TYPE,
  GIRL_PRICE_ITEM,
  GIRL_PRICE,
  GIRL_LOSS_SCALE,  // when she is robbed
  GIRL_LOOT_SCALE,
  GIRL_AWARD_TYPE,  // this and the next two three times over
  GIRL_AWARD_ID,
  GIRL_AWARD_COUNT,
  GIRL_ROB_PRICE = 20,  // in gold, like the following
  GIRL_SPEED_UP_PRICE,
};

// Escorting: a role sees one of the girls along her way, which takes some minutes; others may rob her meanwhile. This
// holds the girls' table, the role's own escort and what it has done today. Girls are named by their index, from 1.
class QNEscortGirlData : public engine::Ref {
 public:
  QNEscortGirlData();

  // --- the table; "" and 0 for a girl who isn't in it
  int getDicCount() const;
  std::string getStringByIDAndType(int girl, QN_GIRL_DIC_ROWID column) const;
  uint32_t getNumber(int girl, QN_GIRL_DIC_ROWID column) const;
  static uint32_t getGirlIDByTableIndex(int girl) { return kFirstId + static_cast<uint32_t>(girl); }
  int getIndexOf(uint32_t girlId) const;  // 0 for none

  // --- time
  static int64_t getNoDelayTime();  // the server's own, without the seconds that `QNTime` stays behind
  int64_t getSecondsLeft(int girl, int64_t startTime) const;  // negative when she has arrived

  // --- the role's own
  bool isEscorting() const { return escorting_; }
  int getOwnGirl() const { return getIndexOf(girlId_); }
  int64_t getOwnSecondsLeft() const { return getSecondsLeft(getOwnGirl(), startTime_); }
  int64_t getEscortsLeft() const;
  int64_t getRobberiesLeft() const;
  uint32_t getRobberiesDone() const { return robberiesDone_; }
  // Who has robbed her, and the loss, a line each; "" when nobody has, or it has been told: take it only when it can be
  // shown. The choice of the next girl shows it too: on the road it would seem to be about that one.
  std::string takeNewsOfRobber() const;
  void countRobbery() { ++robberiesDone_; }

  // --- requests
  void syncMyGirl();
  void syncGirl();  // all who are under way
  void escortGirlReq(uint32_t girlId);
  void enterGirlView();  // the server tells of changes until the next
  void exitGirlView();
  void robGirlReq(uint64_t ownerId);
  void goldRobReq(uint64_t ownerId);
  void goldEscortReq();
  void escortOverReq();  // goes out by itself when her time is up, and again until the server agrees

  void processRsp(const CCSvrMsg& message);
  // Whether the end is refused because of the clocks, or as she was home before: nothing that a player need know.
  static bool isStillUnderWay(int result);

 private:
  static constexpr uint32_t kFirstId = 1000;

  void takeOwnState(const Quen::Msg::RoleInfoInBeautySendRsp& state);
  void setEscortTime(uint32_t done);  // today's escorts; the HUD's button shows how many are left
  void begin();
  void endAtOnce();
  void endWhenDue();
  void askForEnd();

  engine::Ptr<QNPbDictListController> girls_;
  uint32_t escortsDone_ = 0;
  uint32_t robberiesDone_ = 0;
  uint32_t girlId_ = 0;
  uint32_t askedGirlId_ = 0;
  int64_t startTime_ = 0;
  bool escorting_ = false;
  bool isOver_ = false;  // by the game's clock
  float pause_ = 0;      // seconds until the server is asked for the end again
};
