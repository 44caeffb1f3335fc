/*
 * Keeps the state of the online gifts and opens the award dialogs for them and for packages from
 * the bag. The server's info answer sets the gift and the seconds online, from which updateIcon()
 * adds or drops the menu icon and puts a countdown or a "due" text on it; showOnlineAward() later
 * reads that text's visibility to choose the kind of dialog. For packages, showPlayerAward() shows
 * what an item holds, and usePackage() uses the one that packageCell names.
 */
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/QNAwardTable.h"
#include "module/model/TableRow.h"
#include "module/role/data/OwnRole.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kDialogZ = 10004;
constexpr Stroke kRim{{255, 240, 215}, 2};  // else the icon's red texts are lost over a roof

const QNTextReader* findGift(int32_t giftId) {
  // Zero means that no gift is left. The test also keeps a negative id from turning into a huge
  // unsigned key.
  return giftId > 0 ? tableRow("xml/online_award.pbd", static_cast<uint32_t>(giftId)) : nullptr;
}

// A dialog that is closing already makes way at once.
bool isOpen(QNMainScene& scene, int tag) {
  const auto* dialog = scene.getChild<QNCommonAward>(tag);
  if (dialog && !dialog->isClosing()) return true;
  scene.removeChildByTag(tag);
  return false;
}

void showDialog(QNMainScene& scene, int tag, int type, const std::string& title, uint32_t awardList) {
  QNCommonAward* dialog = QNCommonAward::create(type, title, QNAwardTable::firstsOfList(awardList));
  if (QNModel::breakIf(!dialog)) return;
  QNLayout::setScaleByRate(dialog);
  dialog->showOn(&scene, tag, kDialogZ);
}

}  // namespace

// --- being online

void QNPlayerAndOnlinePackage::reqOnlinePkgInfo() { Quen::JustSendTheMsg(CS_MSG_ONLINE_GIFT_INFO); }

void QNPlayerAndOnlinePackage::reqOnlinePkgAward() { Quen::JustSendTheMsg(CS_MSG_ONLINE_GIFT_AWARD); }

void QNPlayerAndOnlinePackage::proccessRsp(const CCSvrMsg& message) {
  // The answer to taking a gift isn't read for its content; it only leads to a new info request,
  // whose answer brings the next gift and redraws the icon.
  if (message.getMsgId() == CS_MSG_ONLINE_GIFT_AWARD) return reqOnlinePkgInfo();
  if (message.getMsgId() != CS_MSG_ONLINE_GIFT_INFO || !message.getBody().has_roleonlinegift()) return;
  giftId_ = message.getBody().roleonlinegift().giftid();
  onlineSeconds_ = message.getBody().roleonlinegift().onelinetime();
  updateIcon();
}

uint32_t QNPlayerAndOnlinePackage::getOnlinePkgRemindTime(uint32_t secondsOnline) const {
  const QNTextReader* gift = findGift(giftId_);
  const uint32_t due = gift ? gift->getUInt("online_time") : 0;
  // A gift due at 300 seconds has 60 left after 240. After 400 the result is 0, where a plain
  // unsigned subtraction would wrap around. Without a gift it is 0 as well.
  return due > secondsOnline ? due - secondsOnline : 0;
}

// A new day brings the icon back that went with the last gift.
void QNPlayerAndOnlinePackage::updateIcon() const {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  // The menu is rearranged only when the icon's presence disagrees with whether a gift is left.
  if (isOnlineGiftLeft() != (scene->getMenuButton(buttonTags::kOnlinePackage) != nullptr)) {
    hudButtons().setTopMenuArray(MENU_ONLINE_AWARD, isOnlineGiftLeft());
    scene->manageTopMenu();
  }
  // Looked up anew, since the menu may just have gained or lost it.
  Node* icon = scene->getMenuButton(buttonTags::kOnlinePackage);
  if (!icon) return;
  // Negative seconds count as 0 before they become unsigned.
  const uint32_t left = getOnlinePkgRemindTime(static_cast<uint32_t>(std::max(onlineSeconds_, 0)));
  // Each answer comes through here, so the old texts must go or they would pile up under the same
  // tags.
  icon->removeChildByTag(kDueLabel);
  icon->removeChildByTag(kCountDown);
  Label* due = QNParts::label(icon, say("canGetAward"), {.size = 20, .color = colors::kRed},
                              {{icon->getContentSize().width / 2, -20}, QNParts::kFoot, 1, kDueLabel});
  due->setStroke(kRim);
  // The label is made even when the gift isn't due, only hidden, because showOnlineAward() goes by
  // its visibility.
  due->setVisible(left == 0);
  if (left == 0) return;
  // The countdown takes hours: 5400 seconds become 1.5.
  QNCountDownLabel* countDown = QNCountDownLabel::create(left / 3600.0, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(icon, countDown, {{10, -20}, QNParts::kCorner, 1, kCountDown})) return;
  countDown->setColor(colors::kRed);
  countDown->getChild<Label>(QNCountDownLabel::kLabelTag)->setStroke(kRim);
  countDown->timeEndCallback({scene, &QNMenuController::onLinePkgGetCallBack});
}

void QNPlayerAndOnlinePackage::showOnlineAward(int type) const {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  if (isOpen(*scene, panelTags::kOnlinePackage)) return scene->removeChildByTag(panelTags::kOnlinePackage);
  const QNTextReader* gift = findGift(giftId_);
  if (!gift) return;
  // Reached only with a known gift, so a press that can show nothing leaves the other layers open.
  scene->closeAllLayerOnMainScene();
  const Node* icon = scene->getMenuButton(buttonTags::kOnlinePackage);
  const Node* due = icon ? icon->getChildByTag(kDueLabel) : nullptr;
  // While the server is asked, this gift may have been taken already.
  const bool isAsked = Quen::isPending(CS_MSG_ONLINE_GIFT_AWARD) || Quen::isPending(CS_MSG_ONLINE_GIFT_INFO);
  // AWARD_ONLINE needs a gift that is due and no request under way; otherwise the caller's type
  // stands.
  showDialog(*scene, panelTags::kOnlinePackage, due && due->isVisible() && !isAsked ? AWARD_ONLINE : type,
             say("newplayerPackage"), gift->getUInt("awardID"));
}

// --- packages

bool QNPlayerAndOnlinePackage::showPlayerAward(uint32_t itemId, int type) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene || isOpen(*scene, panelTags::kPlayerPackage)) return false;
  const QNPackageModel::Row item = items().getItemDictById(ITEM_TYPE_PROPS, itemId);
  if (!item) return false;
  const uint32_t level = item->getUInt("role_level_limit");
  // With a limit of 20, a role of level 15 gets AWARD_NOT_YET, and one of level 20 gets the
  // caller's type.
  showDialog(*scene, panelTags::kPlayerPackage, ownRole::number(ROLE_LEVEL) < level ? AWARD_NOT_YET : type,
             QNFormat::text("%d%s", level, say("newplayerLevel")), item->getUInt("use_award"));
  scene->removeChildByTag(panelTags::kBag);
  return true;
}

// It may have moved since. Any other of its kind holds the same.
void QNPlayerAndOnlinePackage::usePackage() const {
  const GridItemData* package = packageCell.find();
  // The remembered package is preferred. If it can't be found, the bag is searched by its id, and
  // a negative index means that there is none, so nothing is used.
  const int32_t cell = package ? package->cellIndex : items().getItemIndexById(packageCell.cfgId, PACKAGE_BAG);
  if (cell >= 0) items().useProps(static_cast<uint32_t>(cell), hub().getRoleId());
}
