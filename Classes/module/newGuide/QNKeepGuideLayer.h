#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

struct KeepGuideStep;

// A reminder: a small popup that tells of something useful which the player leaves lying, with a button that leads
// there. It closes by itself after a while. `QNGuideLayer::createGuideByType` opens it when it is due.
class QNKeepGuideLayer : public QNPanel {
 public:
  enum Tags { kIcon = 7, kGo = 12001, kNeverAgain = 12003, kClose = 14001 };

  // `value` is the item or the pet that it shows.
  static QNKeepGuideLayer* create(uint32_t keepId, uint32_t value);
  bool init(uint32_t keepId, uint32_t value);
  void setYesCallBack(engine::Callback<> onYes) { onYes_ = std::move(onYes); }
  void setCloseCallBack(engine::Callback<> onClose) { onClose_ = std::move(onClose); }  // when it ends without "go"
  static int getYesBtnTag(uint32_t keepId);                                             // the caption of "go"; 0: none

  uint32_t getKeepId() const { return keepId_; }
  bool keepsTownWaiting() const { return !ended_ && !passedOver_; }
  void passOver() { passedOver_ = true; }  // the player goes on with the story while it is shown
  void popUp();                            // at its place on the parent
  void close() override;
  void cleanup() override;

 private:
  void showSubject(const KeepGuideStep& step, uint32_t value);
  void showItem(int kind, uint32_t cfgId);
  void showPet(uint32_t cfgId);
  void menuYesCallBack();
  void menuNotAgainCallBack();
  void end(engine::Callback<> then);

  uint32_t keepId_ = 0;
  uint32_t guideToBegin_ = 0;
  bool ended_ = false;
  bool passedOver_ = false;
  engine::Callback<> onYes_, onClose_;
};
