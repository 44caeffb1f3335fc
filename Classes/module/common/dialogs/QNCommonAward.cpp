/*
 * Shows a set of awards over one confirm button, whose caption and effect both depend on the type
 * given to init. confirm first checks what may hold it back, then sends the request that belongs
 * to the type or calls onTake, and closes the panel.
 */
#include "module/common/dialogs/QNCommonAward.h"

#include "Hub.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAward.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"

QNCommonAward* QNCommonAward::create(int type, const std::string& title, const std::vector<CltBattleResult>& awards) {
  return engine::makeInit<QNCommonAward>(type, title, awards);
}

bool QNCommonAward::init(int type, const std::string& title, const std::vector<CltBattleResult>& awards) {
  type_ = type;
  if (!load("panelkit/jiangli.json", Fit::Parent, kLayoutTag, 1)) return false;
  setButtons({{kConfirmButton, &QNCommonAward::confirm}, {kCloseButton, &QNCommonAward::close}});
  if (!setModal(kPriority, kCloseButton)) return false;
  setText(kTitle, title);
  // Two types have a caption of their own; any other number, in the enum or not, gets "confirm".
  const char* caption = type == AWARD_BOX_LOCKED ? "activeAwardNone" : type == AWARD_NOT_YET ? "waitAward" : "confirm";
  setText(kConfirmButton, say(caption));
  addChild(QNAward::create(awards), 3, kAwardsTag);
  return true;
}

// The two early returns leave the panel open, so the player can try again. A type without a
// branch, such as AWARD_WORLD_BOSS, just closes it.
void QNCommonAward::confirm() {
  constexpr uint32_t kCellsNeeded = 5;
  if (type_ == AWARD_LEVEL_PACKAGE && items().bagIsFull(kCellsNeeded)) return notice::show("message tips", this);
  // What was used last may be this package, and something else lies in its cell by now.
  if (type_ == AWARD_LEVEL_PACKAGE && Quen::isPending(Quen::Msg::CS_MSG_USE_ITEM)) return;
  QNPlayerAndOnlinePackage& packages = *hub().getPlayerAndOnlineMgr();
  if (type_ == AWARD_LEVEL_PACKAGE) packages.usePackage();
  if (type_ == AWARD_ONLINE) packages.reqOnlinePkgAward();
  if (type_ == AWARD_BOX) onTake();
  close();
}
