/*
 * Takes a typed gift code, tests it and sends it to the server. The end of an edit puts the text
 * into capitals; redeem reads the box again, refuses a bad code with a tip and sends a good one.
 * The answer doesn't come back to redeem: update looks for it in each frame and hands it to
 * receiveFromSvr.
 */
#include "module/openServerSale/QNActivation.h"

#include <algorithm>

#include "Hub.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/panel/QNParts.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kLayout = 100001;
constexpr int kCodeHolder = 22210;
constexpr int kCodeLength = 16;
constexpr int kCellsForGift = 5;

bool belongsInCode(char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); }

}  // namespace

bool QNActivation::init() {
  if (!load("panelkit/jihuoma.json", Fit::Window, kLayout)) return false;
  code_ = QNParts::editBox(getWidget(kCodeHolder), "gameUI/login/nicename_box.png", {300, 40}, kCodeLength,
                           {.at = {50, 10}, .tag = kEditBox});
  if (!code_) return false;
  code_->setEvents(this);
  code_->setFontSize(24);
  setButtons({{kClose, &QNActivation::close}, {kRedeem, &QNActivation::redeem}});
  scheduleUpdate();
  return setModal(80, kClose);
}

void QNActivation::onEditEnded(EditBox* box) {
  std::string code = box->getText();
  for (char& c : code) {
    // Moves a small letter by its distance from 'a': 'c' is 2 further, so it becomes 'A' + 2 =
    // 'C'. Other characters stay, for redeem to judge.
    if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
  }
  box->setText(code);
}

void QNActivation::redeem() {
  // A second press while the first request is pending would send the code twice.
  if (Quen::isPending(CS_MSG_ACTIVE_CARD)) return;
  if (items().bagIsFull(kCellsForGift)) return tell("bag full");
  const std::string& code = code_->getText();
  if (code.empty()) return;
  if (code.size() != kCodeLength) return tell("activaTionNumLengthTips");
  if (!std::ranges::all_of(code, belongsInCode)) return tell("activationTips");
  CltMsg request;
  request.mutable_msgbody()->mutable_activecard()->set_cardnum(code);
  Quen::sendMsg(request, CS_MSG_ACTIVE_CARD);
}

void QNActivation::update(float /*seconds*/) {
  for (const auto& message : hub().pbController->globalRecevieList({CS_MSG_ACTIVE_CARD})) receiveFromSvr(*message);
}

void QNActivation::receiveFromSvr(const CCSvrMsg& message) {
  if (message.getMsgId() == CS_MSG_ACTIVE_CARD) tell("activeNumSuccess");
}

void QNActivation::tell(const char* textKey) { QNParts::tipsBox(this, say(textKey)); }
