#pragma once

#include <cstdint>

#include "module/BangPai/GuildPanel.h"

class QNTurnPage;

// The board of all girl pets, three on a page, over the girl pet's panel. The guild changes to one that it owns, or
// buys another.
class QNGirlPetSelect : public GuildPanel {
 public:
  enum Tags { kBackground = 10, kFirstCard = 11, kConfirm = 14, kClose = 15, kSwipe = 20, kFirstPoint = 200 };
  enum CardTags { kName = 100, kOwnedMark, kPicture, kPrice, kCheckMark };

  static QNGirlPetSelect* create(uint32_t currentId) { return engine::makeInit<QNGirlPetSelect>(currentId); }
  bool init(uint32_t currentId);

  void tellOfChange(uint32_t id, bool bought);  // that one is the guild's girl pet now

  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;

 private:
  void addCards();
  void addPoints();
  uint32_t idOn(int card) const;
  void refresh();
  void fillCard(engine::Node* card, uint32_t id) const;

  void turnPageCallBack();
  void pointTapped(engine::Node* item);
  void chooseAt(engine::Vec2 point);
  void confirm();
  void reqChangeGirlPet(uint32_t id);  // buys her, unless the guild owns her
  void closeChangeGirlPetBoard() { close(); }

  uint32_t current_ = 0;
  uint32_t chosen_ = 0;  // 0: none
  int page_ = 0;
  QNTurnPage* swipe_ = nullptr;  // a child
  bool swiping_ = false;         // the touch began inside the area of `swipe_`
};
