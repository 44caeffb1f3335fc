#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Ref.h"

class CCSvrMsg;

// The game server's clock, which decides daily events, countdowns and the dates shown: the phone's own clock moved
// by the difference that the login brought (`QNModel::serverTimeDiff`).
class QNTime : public engine::Ref {
 public:
  void reqServerTime();
  bool processMsg(const CCSvrMsg& message);      // true when it was the server's time
  int64_t getOffset() const { return offset_; }  // server minus phone as the last answer had it, in seconds

  static int64_t getLocalTime();  // seconds since 1970
  static int64_t getDiffTime();
  static int64_t getServerTime();  // 0 while there is no hub
  static void getServerTime(int& hour, int& minute, int& second);
  static std::string getServerTimgString();                  // 2014/03/05 07:08:09
  static std::string getDateString(int64_t secondsAgo = 0);  // 2014/03/05

 private:
  int64_t offset_ = 0;
  int64_t askedAt_ = 0;  // milliseconds; 0 when nothing was asked
};
