/*
 * Sends the requests about friends and guild members, keeps the lists that come back, and asks the
 * player about those who have added them. Adding, deleting or black-listing doesn't touch the
 * lists here: the answer makes the model fetch them anew, and replaceLists rebuilds them all. A
 * panel that was asked for opens only when its list has arrived. Names from notices wait in a
 * queue, which askToAddBack works through one box at a time once the lists are known.
 */
#include "module/friend/QNFriendModel.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/friend/QNNewFriend.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"

using namespace Quen::Msg;

namespace {

constexpr int kHasAdded = 1;  // in a notice: that player has added this one
constexpr int kAddBackZ = 65531;
constexpr size_t kMostPending = 5;

void sendAbout(const std::string& name, int msgId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_frienditem()->set_friendname(name);
  Quen::sendMsg(request, msgId);
}

FriendItemData dataOf(const OneFriendItem& item) {
  return {item.bonline() != 0, item.sex(), item.level(), item.job(), item.friendname()};
}

// Lowest level first; entries of the same level keep the order in which they came.
void sortByLevel(std::vector<FriendItemData>& list) { std::ranges::stable_sort(list, {}, &FriendItemData::level); }

bool holds(const std::vector<FriendItemData>& list, const std::string& name) {
  return std::ranges::find(list, name, &FriendItemData::name) != list.end();
}

// The pointer leads into the list itself, so it must not be kept beyond the next answer that
// rebuilds the list. An index past the end gives null.
const FriendItemData* entryOf(const std::vector<FriendItemData>& list, unsigned index) {
  return index < list.size() ? &list[index] : nullptr;
}

// The model is looked up when the button is tapped: after a logout the box may still be there, and the model gone.
engine::Callback<> answerWith(void (QNFriendModel::*answer)(const std::string&), const std::string& name) {
  return [answer, name] {
    if (QNFriendModel* friends = hub().friendModel.get()) (friends->*answer)(name);
  };
}

}  // namespace

// --- requests

void QNFriendModel::addFriend(const std::string& name) { sendAbout(name, CS_MSG_FRIEND_ADD); }
void QNFriendModel::deleteFriend(const std::string& name) { sendAbout(name, CS_MSG_FRIEND_DELETE); }
void QNFriendModel::addBlack(const std::string& name) { sendAbout(name, CS_MSG_FRIEND_BLACK); }
void QNFriendModel::getFriendList() { Quen::JustSendTheMsg(CS_MSG_FRIEND_LIST); }

void QNFriendModel::getFriendListOnce() {
  // The flag is set by the answer, not by the request, so calls made before the first answer each
  // send again.
  if (!knowsLists_) getFriendList();
}

void QNFriendModel::open(Mode mode) {
  openMode = mode;
  // A mark left from adding someone back would otherwise bring this panel to the front as well.
  isAddingBack_ = false;
  if (mode == kInviteGuild) {
    hud::awaitPanel(CS_MSG_GUILD_MEM_LIST_QRY);
    reqBangPaiMember();
  } else {
    hud::awaitPanel(CS_MSG_FRIEND_LIST);
    getFriendList();
  }
}

void QNFriendModel::reqBangPaiMember() {
  // A player without a guild position has no members to ask for, so nothing is sent.
  if (ownRole::number(ROLE_GUILD_POSITION) == GUILD_POSITION_NONE) return;
  guilds().showMemberList = false;
  Quen::JustSendTheMsg(CS_MSG_GUILD_MEM_LIST_QRY);
}

// --- answers

bool QNFriendModel::friendMsgProcess(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  if (id >= CS_MSG_FRIEND_ADD && id <= CS_MSG_FRIEND_BLACK && body.has_singlefriend()) {
    // After addFriendFast the panel waits for the answer to the add request. The wait is handed on
    // to the list requested below, so that the panel opens with fresh data.
    if (hud::passAwaited(id, CS_MSG_FRIEND_LIST)) {
      openMode = kLists;
      isAddingBack_ = true;
    }
    getFriendList();
  } else if (id == CS_MSG_FRIEND_LIST && body.has_frienditem()) {
    replaceLists(body.frienditem());
  } else if (id == CS_MSG_FRIEND_NOTIFY && body.has_friendnotify()) {
    // Notices with another value are ignored but still count as handled.
    if (body.friendnotify().rinfo() == kHasAdded) noteBeingAdded(body.friendnotify().friendname());
  } else {
    return false;
  }
  return true;
}

void QNFriendModel::replaceLists(const FriendItemRsp& lists) {
  // Set before the panel opens, and from now on getFriendListOnce sends nothing.
  knowsLists_ = true;
  friends_.clear();
  blackList_.clear();
  onlineFriends_.clear();
  for (const OneFriendItem& item : lists.friends()) {
    (item.bonline() ? onlineFriends_ : friends_).push_back(dataOf(item));
  }
  for (const OneFriendItem& item : lists.blackfriends()) blackList_.push_back(dataOf(item));
  for (List* list : {&friends_, &blackList_, &onlineFriends_}) sortByLevel(*list);
  // Appended after sorting, so those online follow all the others whatever their level: levels 3
  // and 9 offline and 5 online give 3, 9, 5. They also stay in their own list, which serves the
  // invitations.
  friends_.insert(friends_.end(), onlineFriends_.begin(), onlineFriends_.end());
  if (hud::takeAwaited(CS_MSG_FRIEND_LIST)) openPanel();
  QNNewFriend::reloadIfOpen();
}

void QNFriendModel::manageBangPaiMember(const QNMembers& members) {
  onlineMembers_.clear();
  const std::string self = ownRole::name();
  for (const engine::Ptr<QNMemberInfo>& record : members) {
    const GuildMemEntry& member = record->message();
    // Only others who are online can be invited, so the player's own entry is left out.
    if (!member.isonline() || member.name() == self) continue;
    onlineMembers_.push_back({true, member.sex(), static_cast<int>(member.level()), member.occ(), member.name()});
  }
  sortByLevel(onlineMembers_);
  // The wait is queried before the list is checked for members, so an empty answer deals with it
  // too, without opening the panel.
  if (hud::takeAwaited(CS_MSG_GUILD_MEM_LIST_QRY) && !members.empty()) openPanel();
  QNNewFriend::reloadIfOpen();
}

void QNFriendModel::openPanel() {
  if (QNMainScene* scene = QNMainScene::get()) scene->openFriend(openMode);
  // The mark holds for one opening. The panel has to be open before it can be brought to the
  // front.
  if (std::exchange(isAddingBack_, false)) hud::bringToFront(panelTags::kFriends);
  openMode = kNothing;
}

// --- the lists

unsigned QNFriendModel::getFriendNum(Kind kind) const {
  // Any kind other than kFriends means the black list here, and in getInviteFriendNum the guild
  // members who are online. The getters by index choose the same way, so a count fits its entries.
  return static_cast<unsigned>((kind == kFriends ? friends_ : blackList_).size());
}

unsigned QNFriendModel::getInviteFriendNum(Kind kind) const {
  return static_cast<unsigned>((kind == kFriends ? onlineFriends_ : onlineMembers_).size());
}

const FriendItemData* QNFriendModel::getFriendDataByIndex(unsigned index, Kind kind) const {
  return entryOf(kind == kFriends ? friends_ : blackList_, index);
}

const FriendItemData* QNFriendModel::getInviteFriendDataByIndex(unsigned index, Kind kind) const {
  return entryOf(kind == kFriends ? onlineFriends_ : onlineMembers_, index);
}

bool QNFriendModel::isInFriendList(const std::string& name) const { return holds(friends_, name); }

// --- those who have added the player

// Whether they are friends already, or black-listed, is known once the lists have come.
void QNFriendModel::noteBeingAdded(const std::string& name) {
  // A name waits once at most, and while five are waiting a further one is dropped.
  if (pending_.size() >= kMostPending || std::ranges::find(pending_, name) != pending_.end()) return;
  pending_.push_back(name);
  getFriendListOnce();
}

void QNFriendModel::askToAddBack() {
  QNMainScene* scene = QNMainScene::get();
  // The box's tag on the scene keeps a second box from opening. The name stays in the queue
  // meanwhile, so a repeated notice about the same player is refused.
  if (pending_.empty() || !knowsLists_ || !scene || scene->getChildByTag(panelTags::kAddBackBox)) return;
  // A copy, as the entry in the queue may be erased while the name is still in use.
  const std::string name = pending_.front();
  const bool isFriend = isInFriendList(name);
  if (isFriend) hub().messageBox(name + say("addFriends"), scene);
  // Names that need no question leave the queue at once; at its front they would hold up those
  // behind them. The same goes for a box that can't be created.
  if (isFriend || holds(blackList_, name)) return removeFriendRecord(name);
  QNMessageBox* box = QNMessageBox::create("", name + say("addedFriends"));
  if (QNModel::breakIf(!box)) return removeFriendRecord(name);
  box->setOkButtonText(say("addFriend"));
  // Both answers take the name out of the queue, which lets the next call get to the following
  // one.
  box->setOkCallback(answerWith(&QNFriendModel::addFriendFast, name));
  box->setCloseCallBack(answerWith(&QNFriendModel::removeFriendRecord, name));
  box->showOn(scene, panelTags::kAddBackBox);
  box->setZ(kAddBackZ);
  box->restUnderOthers();
}

void QNFriendModel::addFriendFast(const std::string& name) {
  const engine::Node* box = hud::findPanel(panelTags::kAddBackBox);
  if (QNModel::breakIf(!box)) return;
  constexpr uint32_t kAfterAddingBack = 932;
  if (QNNewGuideLayer::markDoneOn(box)) guides().setStepIsBegin(kAfterAddingBack);
  // Waiting for the add request rather than for the list is what lets friendMsgProcess recognise
  // its answer as adding back. It is noted before the request goes out.
  hud::awaitPanel(CS_MSG_FRIEND_ADD);
  addFriend(name);
  removeFriendRecord(name);
}

void QNFriendModel::removeFriendRecord(const std::string& name) {
  const auto found = std::ranges::find(pending_, name);
  // The name may have left the queue already; then nothing happens.
  if (found != pending_.end()) pending_.erase(found);
}
