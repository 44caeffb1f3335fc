#pragma once

#include <cstdint>
#include <vector>

#include "module/Farm/QNSinleAwardItemInfo.h"
#include "module/common/panel/QNPanel.h"

class QNPbDictListController;
struct QNFruitInfo;

// The farm: a tree with six slots, of which its level opens so many. The player chooses a slot to plant a fruit from
// the seed list or to treat the one that grows there, and picks all ripe ones at once.
class QNTree : public QNPanel {
 public:
  static constexpr int kSlots = 6;
  enum Buttons { kClose = 12001, kWater, kDew, kFlameAsh, kDust, kUpgrade, kFirstSlot = 12100, kPickAll = 12200 };
  enum OnASlot { kLock = 15001, kName, kRipeText, kCountDown, kWaterIcon, kTreatmentIcon };
  enum Windows { kSeedList = 15000, kLeaveBox = 15008, kAwards, kItemPopup = 15012 };

  QNTree();
  ~QNTree() override;
  static QNTree* create() { return engine::makeInit<QNTree>(); }
  bool init();
  void update(float seconds) override;

  void updateUI();
  void resetLayer() { selectedSlot_ = -1; }
  void showPickAward(const std::vector<QNSinleAwardItemInfo>& awards);
  void guideToFruit();     // after the seed list
  void guideAfterPopup();  // after a treatment's item

 private:
  void showSlot(int slot);
  void showFruit(engine::Node* item, const QNFruitInfo& fruit, bool isSelected);
  void showTime(engine::Node* item, const QNFruitInfo& fruit, bool isSelected);
  void showGrowth(int slot, bool hasFruit);
  uint32_t getSelectedState() const;  // 0 without a fruit

  void tapSlot(int tag);
  void water();
  void toggleSeedList();
  void treat(int tag);
  void upgrade();
  void pickAll();
  void leave();

  int selectedSlot_ = -1;
  bool wasCovered_ = false;  // by a window, in the last frame
  engine::Ptr<QNPbDictListController> fruitKinds_, treeLevels_, treatments_;
};
