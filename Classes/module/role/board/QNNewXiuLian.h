#pragma once

#include <cstdint>
#include <optional>

#include "module/role/board/Cultivation.h"
#include "module/role/board/QNBoardSide.h"

class CCSvrMsg;

// The page of cultivation. Washing raises the aptitude of the unit on the board, by chance; from an aptitude of 200 on,
// training rolls more strength, stamina and spirit, which the player keeps or rolls again.
class QNNewXiuLian : public QNBoardSide {
 public:
  static constexpr int kFirstBar = 30000;  // on the layout: strength, stamina, spirit
  enum Tags {
    kWash = 12002,
    kTrain = 12003,
    kSave = 12004,
    kAptitude = 20100,
    kHighest = 20101,
    kChance = 20102,
    kWashValue = 20103,
    kWashItem = 20104,
  };

  static QNNewXiuLian* create() { return engine::makeInit<QNNewXiuLian>(); }
  bool init();
  void onUnitChanged() override { updateXisuiData(); }
  void update(float seconds) override;
  void onExit() override;

 private:
  void leave() override;
  static void upDateRoleBoard(const cultivation::Values& gains);

  // --- washing
  void reqServerWashValue();
  void reqServerWash();
  void wash();
  void processMsg(const CCSvrMsg& message);
  void updateXisuiData();
  void updateXisuiUI();

  // --- training
  bool mayTrain() const;
  void guideThroughTraining();
  void addBar(int n);
  void train();
  void sendTrainMessage();
  void save();
  void updateTrainData();
  void takeTrainData();
  void upDateTrainUI();
  void updateBarValue(int n);

  cultivation::Wash wash_;  // for the level of the unit that was shown first
  cultivation::Talent talent_;
  uint64_t previewUnit_ = 0;  // whose aptitude was asked for
  int64_t aptitude_ = 0;
  int64_t exactAptitude_ = 0;  // in ten-thousandths
  bool isAptitudeKnown_ = false;
  bool isKeptKnown_ = false;                         // what training has brought the unit so far
  std::optional<cultivation::Values> beforeSaving_;  // until the server has told what came of it
};
