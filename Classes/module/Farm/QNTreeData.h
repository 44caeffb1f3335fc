#pragma once

#include <cstdint>
#include <vector>

#include "pb/farm.pb.h"

class CCSvrMsg;

// A fruit on the tree.
struct QNFruitInfo {
  uint32_t type = 0;   // a row of "xml/farm_total.pbd"
  uint32_t state = 0;  // bits of `FruitStateType`
  int64_t ripeAt = 0;  // in the server's seconds
};

// The role's own fruit tree: its level, which is the number of its open slots, and the fruits in the order of the
// slots. The server decides everything.
class QNTreeData {
 public:
  void reqAllTreeInfo();
  void reqNewFruit(uint32_t fruitType);
  void reqOperateFruit(uint32_t fruitIndex, uint32_t state);
  void gainAllFruit();
  void upGradeTree();
  void processRsp(const CCSvrMsg& message);

  uint32_t getTreeLevel() const { return level_; }
  const std::vector<QNFruitInfo>& getAllFruitInfoArray() const { return fruits_; }

  // --- for the HUD's countdown
  bool hasFruit() const { return !fruits_.empty(); }
  int64_t getMinRipeTime() const;  // seconds until the first fruit is ripe; negative afterwards, 0 without one

 private:
  void showFreeSlots() const;  // on the HUD's icon
  void takeFruits(const google::protobuf::RepeatedPtrField<Quen::Msg::FruitInfo>& fruits);

  uint32_t level_ = 0;
  std::vector<QNFruitInfo> fruits_;
};
