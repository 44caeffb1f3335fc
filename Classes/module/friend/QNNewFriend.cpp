/*
 * Shows the friend model's lists as table rows and turns taps into requests. `init` copies the
 * model's mode, which therefore has to be set before the panel is created; mode and `kind_`
 * together decide which list is read. The panel keeps no players of its own: `countCells` and
 * `getEntry` ask the model each time, so after a change of its lists the table must be reloaded. A
 * tap on a row opens the popup of actions, but when inviting only the row's button acts.
 */
#include "module/friend/QNNewFriend.h"

#include "Hub.h"
#include "hud/Panels.h"
#include "module/common/lists/EmptyCell.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/friend/QNFriendTips.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newrole/QNRoleCreate.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/team/QNRoomMgr.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr const char* kPlainRow = "gameUI/Friend/wxuanz.png";
constexpr const char* kChosenRow = "gameUI/Friend/xuanz.png";
constexpr int kTitle = 11001;
constexpr int kHint = 20001;
constexpr int kListPriority = 20;

// One player: icon, name, job and level.
class Row : public TableCell {
 public:
  void show(const FriendItemData& player, Size size) {
    const float y = size.height / 2;
    // The icon is chosen by job; the player's `sex` isn't read here.
    const char* icon = player.job == JOB_SINGLE || player.job == JOB_GROUP ? "nv.png" : "nan.png";
    const Sprite* sex = picture(this, std::string("gameUI/Friend/") + icon, {{25, y}, kMiddle, 2, QNNewFriend::kSex});
    // The name starts 20 after the icon and has to end at 184, just before the job at 190. If the
    // icon's right edge is at 40, the name starts at 60 and has room for 124.
    const float x = (sex ? sex->getBoundingBox().maxX() : 25) + 20;
    label(this, QNShortText::name(player.name), {.size = 26, .room = 184 - x}, {{x, y}, kLeft, 2, QNNewFriend::kName});
    const Label* job = label(this, QNRolePropertyMgr::getNameByJob(static_cast<EROLEJOB>(player.job)), {26},
                             {{190, y}, kLeft, 2, QNNewFriend::kJob});
    label(this, say("lv") + std::to_string(player.level), {26},
          {{job->getBoundingBox().maxX() + 50, y}, kMiddle, 2, QNNewFriend::kLevel});
    // Offline players are shown paler. The labels must have been made by now, as they are looked
    // up without a check.
    for (const int tag : kLabels) getChildByTag(tag)->setOpacity(player.online ? 255 : 100);
  }

  // `show` draws no plate, so the row's background comes from here, for both states. The old plate
  // goes first, or they would pile up. A row without a player has no labels, hence the check.
  void setHighlighted(bool on) override {
    TableCell::setHighlighted(on);
    removeChildByTag(QNNewFriend::kPlate);
    picture(this, on ? kChosenRow : kPlainRow, {.z = 1, .tag = QNNewFriend::kPlate});
    for (const int tag : kLabels) {
      if (Node* text = getChildByTag(tag)) text->setColor(on ? colors::kBrown : Color3{85, 62, 49});
    }
  }

 private:
  static constexpr int kLabels[] = {QNNewFriend::kJob, QNNewFriend::kName, QNNewFriend::kLevel};
};

}  // namespace

bool QNNewFriend::init() {
  // A later change of `openMode` doesn't reach a panel that is already open.
  mode_ = friends().openMode;
  if (mode_ == QNFriendModel::kInviteGuild) kind_ = QNFriendModel::kOther;
  const Sprite* plate = Sprite::create(kPlainRow);
  if (QNModel::breakIf(!plate) || !load("panelkit/haoyou.json", Fit::Window, kLayoutTag, 100)) return false;
  // The row is as high as its picture plus 2, which leaves a narrow gap to the next one.
  rowSize_ = {plate->getContentSize().width, plate->getContentSize().height + 2};
  setButtons({{kClose, &QNNewFriend::close},
              {kFriendsTab, kBlackTab, &QNNewFriend::chooseTab},
              {kAdd, &QNNewFriend::addByName}},
             -100);
  setTextColor(kFriendsTab, {245, 234, 196});
  if (isInviting()) {
    setShown(kBlackTab, false);
    setShown(kHint, false);
    setText(kTitle, say("inviteFriend"));
  }
  if (mode_ == QNFriendModel::kInviteGuild) setText(kFriendsTab, say("tradeUnion"));
  addNameBox();
  list_ = add(this, TableView::create(this, Size{474, 481}), {{118, 53}, kCorner, 200, kList});
  list_->setTouchPriority(kListPriority);
  list_->setEvents(this);
  // This reloads the table and so has to wait until `list_` exists.
  chooseTab(kFriendsTab);
  return setModal(isInviting() ? 24 : 80, kClose);  // when inviting it lies over the room, which has 25
}

void QNNewFriend::addNameBox() {
  constexpr Color3 kInk{144, 182, 205};
  nameBox_ = editBox(this, "gameUI/login/nicename_box.png", {329, 53}, QNRoleCreate::kLongestName,
                     {{125, 560}, kCorner, 200, kNameBox});
  nameBox_->setFontSize(26);
  nameBox_->setFontColor(kInk);
  nameBox_->setPlaceholder(say("friend_add_nickname"));
  nameBox_->setPlaceholderColor(kInk);
  nameBox_->setTouchPriority(kListPriority);
}

// Does nothing while the panel is closed, so it can be called whenever the lists change.
void QNNewFriend::reloadIfOpen() {
  if (auto* panel = hud::find<QNNewFriend>(panelTags::kFriends)) panel->reload();
}

// No row stays marked: another player may stand in it now.
void QNNewFriend::reload() {
  list_->highlight(-1);
  list_->reload(TableView::Kept::Top);
}

// --- buttons

void QNNewFriend::chooseTab(int tag) {
  for (const int tab : {kFriendsTab, kBlackTab}) setButtonChosen(tab, tab == tag);
  // When inviting there is just one list, and `kind_` stays as `init` has set it.
  if (!isInviting()) kind_ = tag == kFriendsTab ? QNFriendModel::kFriends : QNFriendModel::kOther;
  reload();
  // Another tab starts from the lowest offset, while a mere reload asks the table to keep its top.
  list_->setOffset(list_->getMinOffset());
}

void QNNewFriend::addByName() {
  const std::string name = nameBox_->getText();
  // An empty field changes nothing. A single space sends no request either, but it completes the
  // guide's step and is cleared.
  if (name.empty()) return;
  QNNewGuideLayer::markDoneOn(this);
  if (name != " ") friends().addFriend(name);
  nameBox_->setText("");
}

void QNNewFriend::invite(Node* item) {
  // The row is read back from the button's tag: 207 means row 3. The list may have become shorter
  // since the button was made, and then there is no player and no request.
  const FriendItemData* player = getEntry(item->getTag() - kFirstInvite);
  if (!player || player->name.empty()) return;
  rooms().reqInvitationOthers(player->name);
}

// --- the list

const FriendItemData* QNNewFriend::getEntry(int row) const {
  // A row of -1 becomes the largest unsigned number, which lies beyond the end of any list, so the
  // model answers null.
  const auto index = static_cast<unsigned>(row);
  return isInviting() ? friends().getInviteFriendDataByIndex(index, kind_)
                      : friends().getFriendDataByIndex(index, kind_);
}

int QNNewFriend::countCells(TableView*) {
  return static_cast<int>(isInviting() ? friends().getInviteFriendNum(kind_) : friends().getFriendNum(kind_));
}

TableCell* QNNewFriend::makeCell(TableView* table, int index) {
  auto* row = takeEmptyCell<Row>(table);
  if (const FriendItemData* player = getEntry(index)) row->show(*player, rowSize_);
  if (isInviting()) {
    // 204 is the highest of the row's tags, so adding the index can't meet the tag of a label, the
    // icon or the plate.
    button(row, {.picture = "panelkit/public/luseanniu.png", .caption = say("invite")}, {this, &QNNewFriend::invite},
           {{rowSize_.width - 15, rowSize_.height / 2}, kRight, 2, kFirstInvite + index});
  }
  return row;
}

void QNNewFriend::onCellTouched(TableView*, TableCell* cell) {
  const FriendItemData* player = getEntry(cell->getIndex());
  if (isInviting() || !player) return;
  QNNewGuideLayer::markDoneOn(this);
  // One popup at a time: the previous one goes before the new one takes its tag.
  removeChildByTag(kPopup);
  const bool isFriend = kind_ == QNFriendModel::kFriends;
  QNFriendTips* popup = QNFriendTips::create(isFriend ? QNFriendTips::kPlain : QNFriendTips::kBlackListEntry);
  if (!QNParts::put(this, popup, {.z = 1000, .tag = kPopup})) return;
  popup->setName(player->name, isFriend ? QNFriendTips::kFriend : QNFriendTips::kBlackListed);
  // The name makes the popup higher, so it is added before the popup is centred.
  popup->showName();
  QNLayout::setMidByAnchorPoint(popup);
  setCellHighlightByIndex(cell->getIndex());
}
