/*
 * Opens the panels for gifts, awards and pastimes, or sends the request that leads to them. The
 * login award can also put itself off: while the role's level is too low, enterLoginAward
 * schedules enterLoginAwardWhenIdle, which looks again every second and goes back to
 * enterLoginAward once the player is idle.
 */
#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "hud/Displays.h"
#include "hud/Panels.h"
#include "module/Farm/QNTree.h"
#include "module/Gallery/QNGallery.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/jishen/QNJiShen.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/openServerSale/QNActivation.h"
#include "module/openServerSale/QNLevelGift.h"
#include "module/qishengtan/QNqishengtan.h"
#include "module/role/data/OwnRole.h"
#include "module/scene/QNStageObjectPlayer.h"

namespace {

// Whether the player is in a town and about nothing: no window, box, story or guide, and no way to somebody, who would
// not be met behind a window.
bool isIdle(const QNMenuController& hud) {
  const QNMainScene* scene = QNMainScene::get();
  // Without a scene there is no player to be walking, and the other conditions decide.
  const QNStageObjectPlayer* player = scene ? scene->getPlayer() : nullptr;
  return hud::isInTown() && !hud.guideRunning && !hud.guideLight && !(player && player->isWalking()) &&
         std::ranges::none_of(hud.getChildren(), [](const engine::Ptr<engine::Node>& child) {
           // A story and a guide's girl or arrow are asked for by tag in addition to the windows.
           // Message boxes come under various tags, such as those of the sweep notice and the room
           // box, so they are told by their type.
           const int tag = child->getTag();
           return hud::isWindow(*child) || tag == panelTags::kStory || tag == panelTags::kGuideGirl ||
                  tag == panelTags::kGuideArrow || dynamic_cast<const QNMessageBox*>(child.get());
         });
}

}  // namespace

void QNMenuController::enterGameHelper() { hud::open<QNGameHelper>(*this, panelTags::kGameHelper); }

void QNMenuController::enterLoginAward() {
  constexpr uint32_t kFirstLevel = 3;
  // A call from elsewhere may come while a look is still scheduled. Dropping that one keeps a
  // single look pending.
  unschedule(&QNMenuController::enterLoginAwardWhenIdle);
  // The role's record may still be on its way, and a role may rise by several levels at once.
  if (ownRole::number(ROLE_LEVEL) < kFirstLevel) return scheduleOnce(&QNMenuController::enterLoginAwardWhenIdle, 1);
  // From the first level on, having no days to receive ends the matter: no further look is
  // scheduled.
  if (!hub().newGuideModel || guides().getNoReceiveAwardDays() == 0) return;
  hud::open<QNLoginAward>(*this, panelTags::kLoginAward);
}

void QNMenuController::enterLoginAwardWhenIdle() {
  if (isIdle(*this)) return enterLoginAward();
  // Each look is a single shot, so the repetition ends by itself as soon as enterLoginAward has no
  // reason to wait.
  scheduleOnce(&QNMenuController::enterLoginAwardWhenIdle, 1);
}

void QNMenuController::enterLevelGift() { hud::open<QNLevelGift>(*this, panelTags::kLevelGift); }

void QNMenuController::enterRandomAward() { hud::open<QNqishengtan>(*this, panelTags::kAltar); }

void QNMenuController::enterZhaoCaiFu() { hud::open<QNJiShen>(*this, panelTags::kWorship); }

void QNMenuController::openActivationNum() { hud::open<QNActivation>(*this, panelTags::kGiftCode); }

void QNMenuController::openOnlinePackage() { hub().getPlayerAndOnlineMgr()->showOnlineAward(AWARD_NOT_YET); }

void QNMenuController::openPlayerPackage() {
  constexpr int kPackages = 6;  // a type of props
  const uint32_t itemId = items().getPlayerAndOnlinePkg(kPackages);
  // An id of 0 means that there is no such package. Then, as with an item that isn't in the bag,
  // nothing opens.
  const GridItemData* cell = itemId ? items().getItemDataByIdAndType(itemId, PACKAGE_BAG) : nullptr;
  if (cell) itemUse::openGift(*cell);
}

void QNMenuController::openFarm() { hud::open<QNTree>(*this, panelTags::kFarm); }

void QNMenuController::openGallery(int module) {
  // The module is set on the finished panel, since its creation is handed none.
  if (auto* gallery = hud::open<QNGallery>(*this, panelTags::kGallery)) gallery->setModuleType(module);
}

void QNMenuController::sendAchieveRsq() { Quen::JustSendTheMsg(Quen::Msg::CS_MSG_ACHIEVE_ROLE_TASK_INFO); }
