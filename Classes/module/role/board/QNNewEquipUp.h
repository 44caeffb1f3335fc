#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <utility>

#include "module/Items/inventory/PickedItem.h"
#include "module/role/board/QNBoardSide.h"

struct ItemCost;
struct ItemInCell;

// The page on which one worn piece is made better: strengthened level by level, upgraded into the next piece from
// level 10 on, and set with gems.
class QNNewEquipUp : public QNBoardSide {
 public:
  static constexpr int kFirstWorn = -1;        // in place of a slot
  static constexpr int kFirstSocket = 142;     // three of each
  static constexpr int kFirstGemText = 20011;  // three for each socket: name, attribute, value
  enum Tags {
    kStrengthen = 12002,
    kUpgrade = 12003,
    kName = 20001,
    kMaterialName = 20009,
    kMaterialCount = 20010,
    kCopperPrice = 20030
  };

  static QNNewEquipUp* create(int slot) { return engine::makeInit<QNNewEquipUp>(slot); }
  bool init(int slot);
  void onUnitChanged() override { updateData(true); }

  void updateData(bool first);  // the first piece that is worn, or the same slot again
  void updateDataByIndex(int slot);
  static bool isExitByIndex(int slot);  // something is worn there

  bool onTouchBegan(const engine::Touch& touch) override;
  void gemItemCallback(int tag);     // of a socket
  void reqInsertGem(uint32_t cell);  // of the bag, into the socket that was tapped

 private:
  void redraw();
  void updateEquipInfo(const ItemInCell& piece);
  void updateEquipLevel(const ItemInCell& piece);
  void showMaterial(const ItemCost& material);
  void showCopperPrice(const ItemInCell& piece);
  const QNTextReader* getNextStep() const;  // of the strengthening table; null at its end
  ItemCost getMaterial() const;             // for what the button does

  void strengthen();
  void guideToNextStroke();
  void equipUpAni(uint32_t level);
  void equipUpGrade();
  void leave() override;
  void keepGuide();
  void yesCallBack();

  // --- the sockets (QNNewEquipUpGems.cpp)
  void updateGemInfo(const ItemInCell& piece);
  void showSocket(const ItemInCell& piece, int socket);
  void guideToGems(uint32_t level);
  void markSocket(int socket);
  void forgetSocket();  // and the bag in which its gem was to be chosen
  void chaixieGemCallBack();
  bool isChanging(int socket);

  PickedItem piece_;     // of the current master; empty when that wears nothing
  PickedItem socketOf_;  // the piece when a socket was tapped
  int socket_ = -1;
  std::set<std::pair<uint64_t, int>> changing_;  // sockets that look as before until the answer, by their pieces
  struct Tap {
    int socket;
    int64_t time;  // in milliseconds
  };
  std::optional<Tap> lastTap_;
};
