/*
 * Stands between a price and an action. Depending on cost and stock, `check` and `checkWithType`
 * run the action at once, offer the recharge panel, or pass on to `ask`. `ask` skips its box for a
 * kind in `dontAsk_`; otherwise the box's answers put their own question back into `last_`, from
 * where `run` takes the action.
 */
#include "module/viewer/QNPayMessage.h"

#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/panel/QNParts.h"
#include "module/role/data/OwnRole.h"
#include "pb/enum.xml.pb.h"

using namespace engine;

void QNPayMessage::check(int type, uint64_t cost, Node* node, Callback<> action, const std::string& what,
                         const std::vector<PayGoldCost>& needed, uint32_t guideStep) {
  uint64_t total = 0;
  bool isShort = false;
  for (const PayGoldCost& item : needed) {
    // The count is widened before multiplying: 100000 pieces at 50000 gold make 5000000000, which
    // would not fit into 32 bits.
    total += uint64_t{item.count} * items().getPropGoldByID(item.itemId);
    isShort = items().getItemNums(item.itemId) < item.count;
    if (isShort) break;
  }
  if (cost != 0) total = cost;
  const std::string price = std::to_string(total) + say("pay_gold");
  if (isShort && ownRole::number(ROLE_GOLD) < total)
    return showShortage(say("pay_gold_notenough") + price, node, guideStep);
  // What costs nothing needs no question.
  if (total == 0) return action();
  ask(type, price, what, node, std::move(action), guideStep);
}

void QNPayMessage::checkWithType(int type, const std::string& what, int costType, uint32_t itemId, uint64_t cost,
                                 Node* node, Callback<> action) {
  uint64_t have = 0;
  std::string price = std::to_string(cost);
  switch (costType) {
    case COST_NOTHING:
      return action();
    case COST_COPPER:
      have = ownRole::number(ROLE_COPPER);
      price += say("copper");
      break;
    case COST_GOLD:
      have = ownRole::number(ROLE_GOLD);
      price += say("pay_gold");
      break;
    case COST_ITEM:
      // An item cost without an item can't be checked, so it is logged and the action does not
      // run.
      if (itemId == 0) return QNModel::writeToLogFile("checkWithType  costID NULL");
      have = items().getItemNums(itemId);
      price += items().getItemNameById(Quen::Msg::ITEM_TYPE_PROPS, itemId);
      break;
    default:
      // For an unknown kind of cost nothing happens: no box and no action.
      return;
  }
  // Having exactly the cost is enough: with a cost of 50, 50 leads to the question and 49 to the
  // shortage box.
  if (have < cost) return showShortage(say("no_enough_condition") + price, node);
  ask(type, price, what, node, std::move(action));
}

void QNPayMessage::ask(int type, const std::string& price, const std::string& what, Node* node, Callback<> action,
                       uint32_t guideStep) {
  if (dontAsk_.contains(type)) return action();
  QNMessageBox* box =
      QNParts::tipsBox(node, say("pay_isuse") + price + what + say("pay_isuse3") + "\r\r" + say("pay_notips_tips"));
  // Without a box the action does not run, and the previous question stays in `last_`.
  if (!box) return;
  last_ = {type, std::move(action)};
  // Of two boxes each pays for its own, whichever came last.
  const auto answer = [this, question = last_](void (QNPayMessage::*pay)()) {
    return [=, this] {
      last_ = question;
      (this->*pay)();
    };
  };
  // The second button is no refusal here: it pays too, and mutes this kind of question besides.
  box->setYesNoCallback({this, answer(&QNPayMessage::run)}, {this, answer(&QNPayMessage::runWithNoTips)});
  box->setYesNoButtonText(say("ok"), say("pay_notips"));
  if (guideStep != 0) box->addGuideOnYes(guideStep);
}

void QNPayMessage::showShortage(const std::string& text, Node* node, uint32_t guideStep) {
  QNMessageBox* box = QNParts::questionBox(node, text, {QNMainScene::get(), &QNMainScene::openPayCharge});
  if (!box) return;
  box->setYesNoButtonText(say("pay"), say("cancel"));
  if (guideStep != 0) box->addGuideOnYes(guideStep);
}

// The action is taken out before it is called. It may open a question of its own, and clearing
// `last_` afterwards would wipe that one.
void QNPayMessage::run() { std::exchange(last_.action, {})(); }

void QNPayMessage::runWithNoTips() {
  // The kind is noted before the action runs, because the action may ask something else and so
  // change `last_`.
  dontAsk_.insert(last_.type);
  run();
}
