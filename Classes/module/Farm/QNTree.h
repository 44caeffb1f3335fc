#pragma once

#include <cstdint>
#include <vector>

#include "module/Farm/QNSinleAwardItemInfo.h"
#include "module/common/panel/QNPanel.h"

class QNPbDictListController;
struct QNFruitInfo;

// The farm: a tree with six slots, one open for each of its levels. The player chooses a slot to plant a fruit from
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
  void guideAfterPopup();  // the guide's next step once a treatment's item is closed

 private:
  void addCrownLight();
  const engine::Node* findWindow() const;  // the seed list, an item or the harvest; null when none is open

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
  bool isCovered_ = false;  // by a window
  engine::Ptr<QNPbDictListController> fruitKinds_, treeLevels_, treatments_;
};
