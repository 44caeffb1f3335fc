#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Callback.h"

namespace engine {
class Node;
}

// What is asked for, in the features that take money or items. Each can be told apart by the player's "don't ask
// again".
enum QN_GOLDPAY_TYPE {
  PAY_SKY_BATTLE = 1,
  PAY_BAG_CELLS = 4,
  PAY_MYSTERY_SHOP = 7,
  PAY_COPY_AND_TILI = 8,
  PAY_HORN = 9,
  PAY_GIRL = 10,
  PAY_ESCORT = 11,
  PAY_ROB = 12,
  PAY_TREE = 13,
  PAY_GEMS = 14,
  PAY_ARENA = 17,
  PAY_CULTIVATION = 18,
  PAY_SKY_BATTLE_2 = 19,
};

// What one pays with.
enum EResultItemType { COST_NOTHING = 0, COST_ITEM = 2, COST_COPPER = 4, COST_GOLD = 5 };

// An item that is used up, or bought with gold where it is missing.
struct PayGoldCost {
  uint32_t itemId = 0;
  uint32_t count = 0;
};

// Stands between a button that costs something and what it does. Whoever can't pay is led to the recharge panel; who
// can is asked, unless the player has said for this kind of purchase, since the role logged in, not to be asked again.
//   hub().payMessage->check(PAY_TREE, 50, this, {this, &QNTree::upgrade}, say("tree_upgrade"));
class QNPayMessage : public engine::Ref {
 public:
  // Gold: `cost`, or when that is 0 the price of the items. The boxes open on the node; a guide points at
  // their "yes".
  void check(int type, uint64_t cost, engine::Node* node, engine::Callback<> action, const std::string& what,
             const std::vector<PayGoldCost>& needed = {}, uint32_t guideStep = 0);
  // One kind of cost; the item's id only counts for COST_ITEM.
  void checkWithType(int type, const std::string& what, int costType, uint32_t itemId, uint64_t cost,
                     engine::Node* node, engine::Callback<> action);

  // Yes to the last question; with the second, also not to be asked again.
  void run();
  void runWithNoTips();

 private:
  void ask(int type, const std::string& price, const std::string& what, engine::Node* node, engine::Callback<> action,
           uint32_t guideStep = 0);
  static void showShortage(const std::string& text, engine::Node* node, uint32_t guideStep = 0);

  struct Question {
    int type = 0;
    engine::Callback<> action;
  };
  Question last_;
  std::set<int> dontAsk_;  // of QN_GOLDPAY_TYPE
};
