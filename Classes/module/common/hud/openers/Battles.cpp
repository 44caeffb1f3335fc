#include "module/common/hud/Panels.h"

void QNMenuController::openLineup() {
  // Later: hud::open<Quen::LineUpLayer>(*this, panelTags::kLineUp);
}

void QNMenuController::enterCopyList([[maybe_unused]] uint32_t list) {
  // Later: QNInstanceMgr's EnterCopyList(list), then QNCopyListScene is pushed.
}

void QNMenuController::enterHighInstance() {
  constexpr uint32_t kEliteList = 101;
  enterCopyList(kEliteList);
  // Later: QNInstanceMgr's syncHInstance(kEliteList).
}

void QNMenuController::showOfflineMopLayer() {
  // Later: hud::open<QNOfflineMopLayer>(*this, panelTags::kOfflineMop);
}

void QNMenuController::enterOfflineMopLayer() {
  showOfflineMopLayer();
  // Later: QNOfflineMopData's reqLoginOfflineMopResult.
}
