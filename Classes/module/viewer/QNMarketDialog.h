#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Ref.h"

namespace engine {
class Node;
}

// Leads the player to the mall when something is short: it asks whether to go and buy, and the mall opens with the
// wanted item marked and in view.
//   if (copper < price) return hub().marketDialog->offerCopper(this, true, false);
class QNMarketDialog : public engine::Ref {
 public:
  static constexpr int kPetStore = 1;
  static constexpr int kSuppliesStore = 3;
  static constexpr uint32_t kCopperItem = 300117;  // gives copper when it is used

  ~QNMarketDialog() override;

  // The question stands on `parent`. `closeAll`: the open panels give way to the mall. `direct`: no question.
  void showDialog(const std::string& text, int storeType, uint32_t itemId, engine::Node* parent, bool closeAll,
                  bool direct);
  // The two usual shortages, "lessCoin" and "lessItem", both in the store of supplies.
  void offerCopper(engine::Node* parent, bool closeAll, bool direct);
  void offerItem(uint32_t itemId, engine::Node* parent, bool closeAll, bool direct);

  void dialogYesCallback();
  void dialogNoCallback();

 private:
  // Kept here until the player says yes: a question that is closed unanswered leaves nothing behind.
  int store_ = 0;
  uint32_t itemId_ = 0;
  bool closeAll_ = false;
};
