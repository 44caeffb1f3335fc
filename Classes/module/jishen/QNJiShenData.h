#pragma once

#include <cstdint>

class CCSvrMsg;

// How often the role may still worship today.
class QNJiShenData {
 public:
  enum Wish { kForCopper = 1, kForExperience };

  void reqJiShenCount();
  void reqJishen(Wish wish);
  void processRsp(const CCSvrMsg& message);

  uint32_t getWorshipCount() const { return worshipCount_; }
  void showWorshipCount() const;  // on the HUD's icon

 private:
  uint32_t worshipCount_ = 0;
};
