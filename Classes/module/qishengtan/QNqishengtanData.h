#pragma once

#include <cstdint>
#include <vector>

#include "pb/battle.pb.h"

class CCSvrMsg;

using MyAwardItem = Quen::Msg::SingleAwardItem;  // a card

// The prayer altar: the cards that were dealt last, and how many prayers are free today.
class QNqishengtanData {
 public:
  using Cards = std::vector<MyAwardItem>;
  static constexpr size_t kCards = 3;

  void reqchaxun();  // asks for the free prayers, and for cards that still wait to be picked
  void reqPray();
  void reqPick(uint32_t index);
  void processRsp(const CCSvrMsg& message);

  const Cards& getCards() const { return cards_; }
  uint32_t getFreePrayers() const { return freePrayers_; }

 private:
  void showFreePrayers() const;  // on the HUD's icon
  void storeCards(const google::protobuf::RepeatedPtrField<MyAwardItem>& cards);

  Cards cards_;
  uint32_t freePrayers_ = 0;
};
