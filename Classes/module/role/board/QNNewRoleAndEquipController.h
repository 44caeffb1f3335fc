#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

class QNBoardSide;
class QNNewEquipUp;
class QNNewRoleBoard;

// The role's panel, as large as the screen: the board, and at most one page beside it. It slides the board aside for a
// page, and slides aside itself while a gem is chosen in the bag.
class QNNewRoleAndEquipController : public engine::Layer {
 public:
  static constexpr int kBoardTag = 300;
  enum Page { kNoPage = 0, kEquipment = 301, kAttributes = 302, kStrengthen = 303, kCultivation = 304 };

  // 0 is the own role; any other id is of the player at whom one is looking.
  static QNNewRoleAndEquipController* create(uint64_t roleId) {
    return engine::makeInit<QNNewRoleAndEquipController>(roleId);
  }
  static QNNewRoleAndEquipController* get();  // the one on the main scene; null when it is closed
  bool init(uint64_t roleId);
  void cleanup() override;
  void closeContrlloer() { removeFromParent(); }

  QNNewRoleBoard* getBoard() const { return board_; }
  QNBoardSide* getSide() const;  // null while no page is shown
  QNNewEquipUp* getStrengthenPage() const;
  void changeLayer(int page);  // any other number: none
  void reSetLayerTag();        // the page has closed itself

  void moveSelfAndBag(uint32_t gemColor);  // when the bag is there already, only the colour changes
  void reSetSelf(int32_t cell);            // the bag goes; -1: without a gem chosen
  uint32_t getWantedGemColor() const { return gemColor_; }

 private:
  void addPart(engine::Layer* part, float middleX, int tag);
  void aniCallBack();  // the board has made room
  QNBoardSide* createPage();
  QNBoardSide* createStrengthenPage();
  void openBag();

  QNNewRoleBoard* board_ = nullptr;  // a child
  int page_ = kNoPage;               // shown, or to be shown when the board has made room
  bool bagOpen_ = false;
  uint32_t gemColor_ = 0;
};
