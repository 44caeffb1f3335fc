#include "hud/Panels.h"

#include <algorithm>
#include <array>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNSceneController.h"
#include "engine/scene/Director.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/board/QNNewRoleBoard.h"

using namespace engine;
using namespace panelTags;

namespace {

// What an opener does while its panel is open.
enum Rule {
  kToggle,   // closes it
  kOnce,     // nothing
  kAlways,   // adds another
  kReplace,  // closes it and adds another
};

enum Place {
  kPopped,     // centred, and pops in
  kCentred,    // centred at once
  kStretched,  // drawn for 1280 × 720 and pulled over the whole window
  kAtTheSide,
};

struct Opening {
  int tag;
  Rule rule;
  Place place = kPopped;
  int z = QNPanel::kPanelZ;
};

constexpr Opening openings[] = {
    {kPlayerInfo, kOnce, kAtTheSide, 1000},
    {kRecharge, kOnce, kCentred, 10104},
    {kSetup, kToggle},
    {kBag, kToggle},
    {kMissionList, kToggle},
    {kTower, kToggle},
    {kFriends, kOnce},
    {kAuction, kAlways},
    {kVip, kAlways},
    {kMysteryShop, kOnce},
    {kNpcDialog, kAlways},
    {kPets, kToggle},
    {kLineUp, kToggle},
    {kRoleBoard, kToggle},
    {kArena, kToggle},
    {kAltar, kOnce},
    {kGameHelper, kOnce, kPopped, 10001},
    {kLoginAward, kOnce, kPopped, 10002},
    {kEscort, kToggle, kCentred},
    {kFarm, kToggle, kPopped, 10103},
    {kGuildList, kOnce},
    {kGuildFounding, kToggle},
    {kGuild, kOnce},
    {kMarket, kOnce, kPopped, 10103},
    {kGuildMembers, kOnce, kPopped, 10004},
    {kGuildTree, kOnce},
    {kGirlPet, kToggle, kPopped, 10005},
    {kRoom, kOnce, kCentred},
    {kTeamCopyList, kOnce, kCentred},
    {kGuildBattle, kToggle, kStretched},
    {kGuildBattleList, kReplace, kStretched, 10013},
    {kRankList, kAlways},
    {kGallery, kOnce},
    {kGiftCode, kOnce},
    {kChat, kOnce, kCentred},
    {kWorship, kToggle},
    {kMail, kToggle},
    {kMagicWeapon, kToggle, kPopped, 10103},
    {kOccult, kToggle, kPopped, 10103},
    {kLevelGift, kToggle, kPopped, 10103},
    {kOfflineMop, kToggle},
    {kFirstPay, kToggle},
};

Opening findOpening(int tag) {
  const auto found = std::ranges::find(openings, tag, &Opening::tag);
  return found == std::end(openings) ? Opening{tag, kToggle} : *found;
}

void putInPlace(Node* panel, Place place) {
  const Size window = Director::get().getWindowSize();
  const Size design = QNLayout::getDefalutSize();
  const float rate = QNLayout::getRate();
  if (place == kStretched) {
    panel->setAnchor({0, 0});
    panel->setScale(window.width / design.width, window.height / design.height);
  }
  if (place == kAtTheSide) {
    panel->setAnchor({0, 0});
    panel->setScale(rate);
    panel->setPosition(900 * rate, 170 * rate);
  } else {
    QNLayout::setMidByAnchorPoint(panel);
  }
  if (place == kPopped) QNLayout::popUpWindow(panel);
}

}  // namespace

Node* hud::openPanel(QNMenuController& hud, int tag, const std::function<Node*()>& make) {
  const Opening opening = findOpening(tag);
  if (hud.getChildByTag(tag)) {
    if (opening.rule == kToggle || opening.rule == kReplace) hud.removeChildByTag(tag);
    if (opening.rule == kToggle || opening.rule == kOnce) return nullptr;
  }
  const Ptr<Node> panel(make());
  if (QNModel::breakIf(!panel)) return nullptr;
  hud.addChild(panel.get(), opening.z, tag);
  if (!panel->getParent()) return nullptr;  // it went as it came
  hud.removeDowntownLayer();
  putInPlace(panel.get(), opening.place);
  return panel.get();
}

// Not so boxes, tips and guides: they have priorities of their own, and a guide lets touches through to its button.
bool hud::isWindow(const Node& node) {
  return isPanel(node.getTag()) || node.getTag() == kRecharge || node.getZ() == QNSceneController::kMapZ;
}

bool hud::isAside(int tag) { return tag == kButtonGroup || tag == kRoomBox; }

Node* hud::findPanel(int tag) {
  const QNMainScene* scene = QNMainScene::get();
  return scene ? scene->getChildByTag(tag) : nullptr;
}

void hud::bringToFront(int tag) {
  Node* panel = findPanel(tag);
  if (!panel) return;
  int z = panel->getZ();
  for (const Ptr<Node>& child : panel->getParent()->getChildren()) {
    if (isWindow(*child) && !isAside(child->getTag())) z = std::max(z, child->getZ());
  }
  panel->setZ(z);
  panel->bringToFront();
}

void hud::visitScene(int sceneId) {
  const int from = hub().getNextSceneId();
  if (!QNSceneController::switchSceneById(sceneId)) return;
  if (from < QNMainScene::kWorldBossScene) hub().setReturnSceneId(from);
  if (QNMainScene* scene = QNMainScene::get()) scene->touchLocked = true;
}

// A window that the player opens keeps away the panel that was asked for before; one that opens by itself doesn't.
// Each takes the finger from the HUD's buttons behind it: a press counts only for what was there when it began.
void QNMenuController::addChild(Node* child, int z, int tag) {
  Layer::addChild(child, z, tag);
  if (!child || child->getParent() != this || !hud::isWindow(*child) || hud::isAside(tag)) return;
  if (QNMenu::isActing()) hud::forgetAwaited();
  Director::get().getTouchDispatcher().cancelFor([this](const Node& claimer) {
    const Node* part = &claimer;
    while (part && part->getParent() != this) part = part->getParent();
    return part && part->getZ() <= kHudZ + 1;
  });
}

void QNMenuController::ChildNodeLayerMgr(Node* panel, int tag) {
  const Ptr<Node> held(panel);  // dropped when it isn't needed
  if (getChildByTag(tag)) return removeChildByTag(tag);
  QNLayout::AddLayerSetMidAndPop(this, panel, tag, QNLayout::kMiddle, QNPanel::kPanelZ, QNPOP_WINDOW);
}

void QNMenuController::closeAllLayerOnMainScene() {
  while (const int tag = getOpenedViewerTag()) removeChildByTag(tag);
}

int QNMenuController::getOpenedViewerTag() const {
  int first = 0;
  for (const Ptr<Node>& child : getChildren()) {
    const int tag = child->getTag();
    if (isPanel(tag) && (!first || tag < first)) first = tag;
  }
  return first;
}

// The board belongs to the bag while it shows the own role. That of another player stands beside any panel.
void QNMenuController::closeBagWhenHaveOtherViewer() {
  static constexpr std::array bagGroup = {kBag, kDepot, kNpcShop, kGemUpgrade, kRoleBoard, kSmelt};
  const auto* board = getChild<QNNewRoleAndEquipController>(kRoleBoard);
  const int foreignBoard = board && board->getBoard()->showsOtherPlayer() ? kRoleBoard : 0;
  bool bagOpen = false;
  bool otherOpen = false;
  for (const Ptr<Node>& child : getChildren()) {
    const int tag = child->getTag();
    if (!isPanel(tag) || tag == foreignBoard || hud::isAside(tag)) continue;
    (std::ranges::count(bagGroup, tag) ? bagOpen : otherOpen) = true;
  }
  if (!bagOpen || !otherOpen) return;
  for (const int tag : bagGroup) {
    if (tag != foreignBoard) removeChildByTag(tag);
  }
}

bool QNMenuController::offersTouch(const Node& child, const Touch& touch) const {
  // A touch beside the plate of another player closes it.
  const bool isFree = child.getTag() == kPlayerInfo ? !child.isTouched(touch) : child.getZ() < kHudZ - 1;
  if (isFree || child.getTag() == QNLayout::kGreyLayerTag) return true;
  const std::vector<Ptr<Node>>& inOrder = getChildren();
  const auto own = std::ranges::find(inOrder, &child, &Ptr<Node>::get);
  return std::none_of(own, inOrder.end(), [&](const Ptr<Node>& other) {
    const bool covers = hud::isWindow(*other) || other->getTag() == kReminder;
    return other.get() != &child && covers && other->isTouched(touch);
  });
}
