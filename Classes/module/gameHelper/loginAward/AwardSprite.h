#pragma once

#include <cstdint>
#include <string>

#include "engine/draw/Sprite.h"

class QNTextReader;

// The card of one day of the login award: its name and its two awards, from "xml/dailyloading_config.pbd".
class AwardSprite : public engine::Sprite {
 public:
  enum Tags { kBackground = 100, kTitle, kFirstFrame, kFirstText, kSecondFrame, kSecondText, kTakenMark };

  // Null when the day or its first award isn't known.
  static AwardSprite* create(uint32_t dayKey) { return engine::makeInit<AwardSprite>(dayKey); }
  bool init(uint32_t dayKey);
  void setIsDone(bool isReached);
  void setIsAccept(bool isTaken);
  static std::string formatAmount(double amount);  // in ten thousands from 10000 on

 private:
  struct Slot;
  bool addAward(const QNTextReader& day, const Slot& slot);  // false for an unknown type of award
};
