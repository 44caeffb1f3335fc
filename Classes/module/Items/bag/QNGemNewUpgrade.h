#pragma once

#include <cstdint>
#include <string>

#include "module/Items/inventory/PickedItem.h"
#include "module/common/panel/QNPanel.h"

class CCSvrMsg;
class QNPTController;

// Merges gems of one kind from the bag into one of the next level; it stands beside the bag, from which the player
// puts a stack in; of several stacks only the first counts. It also tells what the gem table says of a gem.
class QNGemNewUpgrade : public QNPanel {
 public:
  enum Tags {
    kSourceSlot = 17,
    kResultSlot = 18,
    kIcon = 50,  // in a slot
    kClose = 12001,
    kUpgrade = 12002,
    kOwned = 20001,
    kNeeded = 20002,
    kCost = 20500,
  };

  static QNGemNewUpgrade* create() { return engine::makeInit<QNGemNewUpgrade>(); }
  static QNGemNewUpgrade* get();  // the one on the main scene; null when it is closed
  bool init();

  void setItemIndex(int32_t cell);  // of the bag; what is no gem is passed over
  void close() override;
  void update(float seconds) override;

  // --- by the id of the gem table
  static const QNPTController* getGemDict();
  static std::string getGemNameLabelString(uint32_t id);
  static uint32_t getGemColorById(uint32_t id);  // always 1 to 4
  static engine::Color3 getcc3ColorByGemId(uint32_t id);
  static void getGemAttr(uint32_t id, int& type, uint32_t& value);  // both stay for an unknown gem
  static std::string getGemAttrLabelString(uint32_t id);
  static std::string getAttrStringByType(int type);

 private:
  const QNTextReader* getSourceGemRow() const;
  void RefeashGemInfo();
  engine::Node* showGem(int slot, uint32_t cfgId);
  void cleanDesGemInfo() { put(kResultSlot, nullptr, kIcon); }

  void upgrade();
  void reqUpgradeGem();
  void circleYuan();
  void processRsp(const CCSvrMsg& message);
  void showDesGemInfo();

  PickedItem source_;
  uint32_t resultGemId_ = 0;  // as the server answered; shown when the wheel has stopped
};
