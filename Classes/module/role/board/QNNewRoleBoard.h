#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "module/common/panel/QNPanel.h"
#include "module/role/board/Cultivation.h"
#include "module/role/pets/QNPets.h"

class QNGridItemsController;
class QNNewRoleAndEquipController;
class QNProgressBar;
class QNXianyuanTableCell;

// Shows the role or one of its pets: picture, values and what it wears. Its buttons choose the unit, which becomes the
// current one for the managers, and open the pages beside it. Another player's role and pets are only to be looked at.
class QNNewRoleBoard : public QNPanel {
 public:
  static constexpr int kRoleButton = 12003;  // those of the pets follow
  static constexpr int kFirstPetName = 20104;
  static constexpr int kFirstValue = 20005;  // attack, the two defences, life
  static constexpr int kFirstGain = 20200;   // in the same order
  enum Tags {
    kClose = 12001,
    kAttributesTab = 12013,
    kEquipmentTab = 12014,
    kStrengthenTab = 12015,
    kCultivationTab = 12016,
    kChat = 12100,
    kAddFriend = 12101,
    kGrid = 30004,
  };

  static QNNewRoleBoard* create(uint64_t roleId) { return engine::makeInit<QNNewRoleBoard>(roleId); }
  bool init(uint64_t roleId);
  void cleanup() override;

  bool showsOtherPlayer() const { return otherRoleId_ != 0; }
  void updateLayerInfoByBtnTag(int tag);            // chooses that unit
  std::optional<Quen::QNPets> getShownPet() const;  // nothing for the role
  void setEquipSelect(int slot);
  int getSelectedSlot() const { return selectedSlot_; }
  void setLayerBtnEnable(bool on);
  void markTabOf(int page);  // of the role's panel; no tab for another number

  void updateImproveValue(const cultivation::Values& gains);
  void setUnvisibleImprove() { showGains(false); }

  bool isGuidingUpgrade() const { return guidesUpgrade_; }
  bool isGuidingImprove() const { return guidesImprove_; }

 private:
  struct Unit {
    uint64_t id = 0;
    uint32_t petCfgId = 0;  // 0: the role
    std::string name;
  };
  std::vector<Unit> getUnits() const;  // the role, then its pets
  size_t findShown(const std::vector<Unit>& units) const;
  QNNewRoleAndEquipController* getPanel() const;

  bool addParts();
  void setOtherRoleUI();
  void redraw();
  void initBtnItem(const std::vector<Unit>& units);
  void setMenuHighlight(int chosenTag);
  void setRoleInfo(const Unit& role);
  void updatePetInfo(const Unit& unit, const Quen::QNPets& pet);
  void setProperty();
  void showExperience();
  void showGains(bool shown);
  void updateOtherLayer();
  void upDateOtherPetInfo();

  void menuCallback();
  void changeLayerCallback(int tag);
  void otherMenuCallBack(engine::Node* item);

  // --- the guide (QNNewRoleBoardGuide.cpp)
  void setUpGradeNewGuide();
  void findPieceToUpgrade();
  void choosePiece(int32_t unit, int32_t slot);
  void pointAtTabs();
  void guideOnToPage(int tab);
  bool onSlotChosen(int slot);  // true: the strengthening page shows that piece

  uint64_t otherRoleId_ = 0;  // 0: the own role
  uint64_t unitId_ = 0;
  int selectedSlot_ = 0;
  bool guidesUpgrade_ = false;
  bool guidesImprove_ = false;
  QNXianyuanTableCell* cell_ = nullptr;  // these stand on the board
  QNGridItemsController* grid_ = nullptr;
  QNProgressBar* experience_ = nullptr;
  engine::Node* badge_ = nullptr;
};
