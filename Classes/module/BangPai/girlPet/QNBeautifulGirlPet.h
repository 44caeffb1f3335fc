#pragma once

#include <cstdint>
#include <string>

#include "module/BangPai/GuildPanel.h"

// The guild's girl pet: her level, what it gives the members, and three ways to keep her company, which earn copper
// and raise her. The table "layout/QNGirlPet" places its children by these tags.
class QNBeautifulGirlPet : public GuildPanel {
 public:
  enum Tags {
    kBackground = 10,
    kNamePlate = 11,
    kPicture = 12,
    kFirstBonus = 13,  // of four
    kInstruction = 17,
    kLevel = 18,
    kExp = 19,
    kFirstInteraction = 20,  // of three
    kClose = 23,
    kLevelCaption = 24,
    kExpCaption = 25,
    kFirstCost = 26,  // of three
    kChange = 29,
    kBoard = 30,
  };
  static constexpr int kNameTag = 10;  // on its plate

  static QNBeautifulGirlPet* create() { return engine::makeInit<QNBeautifulGirlPet>(); }
  bool init();

  // Called when `QNBangPaiData` has stored an answer: she has been exchanged, or has had company.
  void updateGirlPetInfo(uint32_t id, bool bought);
  void updateBeautyInfo();

 private:
  void addTexts();
  bool addButtons();
  void refresh();
  void showInteraction(uint32_t type);
  void updateAttribute(uint32_t level);
  void setLabel(int tag, const std::string& text) { getChild<engine::Label>(tag)->setText(text); }

  void interact(engine::Node* item);
  void reqGirlPetInteract(uint32_t type);
  void openBoard();
  void leave();

  uint32_t shownId_ = 0;
};
