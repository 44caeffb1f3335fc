#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "module/battle/lineup/LineUpMgr.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNPanel.h"

class DragItem;

namespace Quen {

// The formation's panel: pets are dragged, or tapped, from the bench onto nine places, moved between them and taken
// back; and the formation is upgraded. Each gesture only asks the server: the figures stand where the manager says, or
// where the player has put them while the answer is due.
class LineUpLayer : public QNPanel {
 public:
  static constexpr int kUpgrade = 12001;
  static constexpr int kClose = 12002;

  static LineUpLayer* create() { return engine::makeInit<LineUpLayer>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

  DragItem* getItem(uint64_t unitId) const;  // null for a pet that came after it opened
  engine::Node* getCell(int32_t position) const { return cells_.at(static_cast<size_t>(position)); }
  engine::Vec2 getBeginPos() const { return beginPos_; }  // where the item stood that is held
  void setBeginPos(engine::Vec2 position) { beginPos_ = position; }

  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override;

  // Whether item and copper for the next level are there; if not, the way to the mall is offered on the node.
  static bool checkUpgradePrice(engine::Node* parent);

 private:
  bool addCells();
  bool addItems();
  void show();
  void updateItemPosition(DragItem* item, int32_t position);
  void updateBenchPosition();
  void updateReadme();
  void showPrice(bool hasNextLevel);

  uint64_t getUnitAt(int32_t position) const;  // who is seen there; 0: nobody
  DragItem* findItemAt(const engine::Touch& touch) const;
  int32_t findCellAt(const engine::Touch& touch) const;  // an open one; the bench for none
  void selectBenchPet(DragItem* item);
  void place(DragItem* pet, int32_t target);
  void move(const DragItem* item, int32_t target);
  bool isAnswerDue() const;
  void takeMovesBack();
  void letGo();
  void refuse(const std::string& text);
  void upgrade();

  void showGuides();
  void moveFinger(bool on);

  std::vector<DragItem*> items_;  // children, like the cells: the pets, then the role
  std::array<engine::Sprite*, QNRoleFormation::kPositions> cells_{};
  size_t figuresLoaded_ = 0;
  DragItem* held_ = nullptr;
  DragItem* tapped_ = nullptr;         // the pet of the bench that a tap on a free place puts there
  std::map<uint64_t, int32_t> moves_;  // places by unit, until the server has told of them
  PendingRequest nextAnswer_;          // after one to an earlier move
  int finger_ = 0;                     // the one that came down last; while it holds a figure no other is taken
  bool moved_ = false;
  engine::Vec2 beginPos_;
  engine::Vec2 fingerStart_, fingerTarget_;  // of the guide
};

}  // namespace Quen
