#pragma once

#include <cstdint>

#include "module/Items/inventory/PickedItem.h"

class CCSvrMsg;

// Two kinds of gifts that the award dialog shows: those for being online, one after the other, whose icon in the top
// menu counts down to the next; and the packages in the bag, some of which wait for a level.
class QNPlayerAndOnlinePackage {
 public:
  enum IconTags { kCountDown = 1000, kDueLabel };

  // --- being online
  void reqOnlinePkgInfo();
  void reqOnlinePkgAward();
  void proccessRsp(const CCSvrMsg& message);
  uint32_t getOnlinePkgRemindTime(uint32_t secondsOnline) const;  // until the next gift is due
  bool isOnlineGiftLeft() const { return giftId_ != 0; }          // true until the server says otherwise
  void showOnlineAward(int type) const;                           // an `AWARD_TYPE`; closes the dialog if it is open

  // --- packages
  static bool showPlayerAward(uint32_t itemId, int type);  // of several that come at once only the first: then false
  void usePackage() const;                                 // the one whose awards are shown
  PickedItem packageCell;                                  // what it is, and where it lay in the bag

 private:
  void updateIcon() const;

  int32_t giftId_ = 1;  // the next one; 0: none is left
  int32_t onlineSeconds_ = 60;
};
