/*
 * Builds a small popup for one named player and carries out the button that is tapped. `init`
 * makes the buttons of all kinds from one table and shows those that the kind allows; `setName`
 * then hides or moves the ones that don't fit the relation, so it comes after `init`, and
 * `showName` after `setName`. The guild's buttons act on `member_`, the others on `name_`, so a
 * popup over the member list needs both set.
 */
#include "module/friend/QNFriendTips.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "hud/Panels.h"
#include "module/BangPai/GuildRequests.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNShortText.h"
#include "module/friend/QNFriendModel.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr int kPriority = -127;
constexpr Vec2 kMargin{5, 15};

struct Choice {
  int tag;
  int row;  // from the bottom
  const char* caption;
};
// Deleting and adding share row 2, because a friend can only be deleted and a stranger only added;
// `setName` hides one of them. Rows 4 to 7 are the guild's.
constexpr Choice kChoices[] = {
    {QNFriendTips::kWhisper, 0, "whisper"},
    {QNFriendTips::kBlackList, 1, "blackList"},
    {QNFriendTips::kDelete, 2, "deleteFriend"},
    {QNFriendTips::kAdd, 2, "addFriend"},
    {QNFriendTips::kLookUp, 3, "lookupFriend"},
    {QNFriendTips::kKick, 4, "tichubangpai"},
    {QNFriendTips::kPromote, 5, "shengzhiweifubangzhu"},
    {QNFriendTips::kDemote, 6, "jiangzhiweibangzhong"},
    {QNFriendTips::kHandOver, 7, "zhuanjiaobangzhu"},
};

bool isChiefs(QNFriendTips::Kind kind) {
  return kind == QNFriendTips::kChiefOnMember || kind == QNFriendTips::kChiefOnVice;
}

// `plain` is the height of the unstretched plate, which holds four buttons.
float heightFor(QNFriendTips::Kind kind, float plain) {
  // The factors follow the rows in use: a chief has eight, a vice chief five, a black list entry
  // two. With a plain height of 300 they give 570, 360 and 165.
  if (isChiefs(kind)) return plain * 2 - 30;
  if (kind == QNFriendTips::kViceOnMember) return plain * 5 / 4 - 15;
  return kind == QNFriendTips::kBlackListEntry ? plain / 2 + 15 : plain;
}

}  // namespace

bool QNFriendTips::init(Kind kind) {
  NineSlice* plate = stretched(this, "gameUI/Friend/ditu.png", {}, {.tag = kPlate});
  if (!plate) return false;
  // The unstretched size has to be read here, since `heightFor` reckons from it and the next line
  // stretches the plate.
  const Size plain = plate->getOriginalSize();
  plate->setPreferredSize({plain.width, heightFor(kind, plain.height)});
  setContentSize(plate->getContentSize());
  addButtons(kind);
  buttons_.changed();  // they open under the finger
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

void QNFriendTips::addButtons(Kind kind) {
  constexpr const char* kPicture = "gameUI/Friend/xuankd.png";
  for (const Choice& choice : kChoices) {
    // This relies on the order of the tags: the guild's stand from `kKick` on, so a new button for
    // everybody needs a tag before it.
    const bool ofGuild = choice.tag >= kKick;
    QNMenu* menu = button(this, {kPicture, kPicture, say(choice.caption), ofGuild ? 26.0f : 24.0f},
                          {this, &QNFriendTips::act}, {.z = 1, .tag = choice.tag});
    if (!menu) return;
    moveToRow(choice.tag, choice.row);
    if (choice.tag == kDemote || choice.tag == kHandOver) menu->getQNMenuItem()->setTextColor({144, 182, 205});
    // A chief sees all the guild's buttons, a vice chief only the one for kicking. The others
    // start visible, and `setName` takes away what doesn't fit.
    menu->setVisible(!ofGuild || isChiefs(kind) || (kind == kViceOnMember && choice.tag == kKick));
  }
}

void QNFriendTips::moveToRow(int tag, int row) {
  Node* menu = getChildByTag(tag);
  // With buttons 60 high, row 2 lies at 15 + 2 * 60 = 135.
  if (menu) menu->setPosition(kMargin.x, kMargin.y + static_cast<float>(row) * menu->getContentSize().height);
}

void QNFriendTips::hide(int tag) {
  if (Node* menu = getChildByTag(tag)) menu->setVisible(false);
}

// This never answers `kBlackListed`; whoever opens the popup from the black list has to say so
// itself.
QNFriendTips::Relation QNFriendTips::relationTo(const std::string& name) {
  return friends().isInFriendList(name) ? kFriend : kStranger;
}

// Buttons are only hidden here, never shown again, so one popup serves one relation. For a black
// list entry just adding and looking up remain, and they move down into the two rows that the
// halved plate has.
void QNFriendTips::setName(const std::string& name, Relation relation) {
  name_ = name;
  if (relation == kFriend) hide(kAdd);
  if (relation == kStranger) hide(kDelete);
  if (relation != kBlackListed) return;
  for (const int tag : {kBlackList, kDelete, kWhisper}) hide(tag);
  moveToRow(kLookUp, 1);
  moveToRow(kAdd, 0);
}

void QNFriendTips::showName() {
  constexpr float kHeight = 36;
  constexpr float kGap = 8;  // so that it doesn't touch the highest button
  auto* plate = getChild<NineSlice>(kPlate);
  // The size is kept from before the plate grows: a plate 300 high becomes 336, and the name goes
  // to 308. A second call would add another 36.
  const Size size = plate->getContentSize();
  plate->setPreferredSize({size.width, size.height + kHeight});
  setContentSize(plate->getContentSize());
  label(this, QNShortText::name(name_), {.color = colors::kCream, .room = size.width - 2 * kMargin.y},
        {{size.width / 2, size.height + kGap}, kMiddle, 1, kName});
}

// A touch beside the popup closes it, and still reaches what lies there.
bool QNFriendTips::onTouchBegan(const Touch& touch) {
  if (!isTouched(touch)) {
    removeFromParent();
    return false;
  }
  QNModel::writeToLogFile("QNFriendTips true");
  return true;
}

// --- the buttons

void QNFriendTips::act(Node* item) {
  if (!buttons_.isMeant()) return;
  switch (item->getTag()) {
    // Looking up removes the popup itself, and handing over keeps it until the question is
    // answered, so both skip the removal at the end.
    case kLookUp:
      return lookUp();
    case kHandOver:
      return askToHandOver();
    case kWhisper:
      whisper();
      break;
    case kBlackList:
      // Players can't put themselves on their own black list; the popup closes all the same.
      if (name_ != ownRole::name()) friends().addBlack(name_);
      break;
    case kDelete:
      friends().deleteFriend(name_);
      break;
    case kAdd:
      friends().addFriend(name_);
      break;
    case kKick:
      guildRequests::kick(getMemName());
      break;
    case kPromote:
      guildRequests::promote(getMemName());
      break;
    case kDemote:
      guildRequests::demote(getMemName());
      break;
  }
  removeFromParent();
}

void QNFriendTips::whisper() {
  QNMainScene* scene = QNMainScene::get();
  if (QNModel::breakIf(!scene)) return;
  QNNewGuideLayer::markDoneOn(getParent());
  scene->closeViewerByTag(panelTags::kFriends);
  // With one's own name the friend panel closes, but no chat opens.
  if (name_ == ownRole::name()) return;
  scene->closeViewerByTag(panelTags::kGuildMembers);
  scene->enterChatLayer();
  hud::bringToFront(panelTags::kChat);
  if (auto* chat = scene->getChild<QNNewChatLayer>(panelTags::kChat)) chat->whisperTo(name_);
}

// The other player's board takes the place of the panel under the popup.
void QNFriendTips::lookUp() {
  const QNMainScene* scene = QNMainScene::get();
  if (!scene || scene->getChildByTag(panelTags::kOtherPlayer)) return;
  roles().reqOtherPlayerInfo(name_);
  // The parent is fetched and held before the popup leaves it, as it couldn't be asked for
  // afterwards. If the popup hangs on the scene itself, the scene has to stay.
  const Ptr<Node> panel(getParent());
  removeFromParent();
  if (panel && panel.get() != scene) panel->removeFromParent();
}

void QNFriendTips::askToHandOver() {
  QNMessageBox* box = tipsBox(this, say("zhuanjiaoTips"));
  if (!box) return;
  const auto handOver = [this] {
    guildRequests::handOver(getMemName());
    removeFromParent();
  };
  // Only yes has a callback, so after a no the popup is still there for another choice.
  box->setYesNoCallback({this, handOver}, {});
}
