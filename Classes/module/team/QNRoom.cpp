/*
 * Draws the room from the record that rooms() holds, and turns taps into requests to it. The
 * window keeps no list of members: an answer changes the record first, then updateRoomMemberInfo
 * rebuilds cards and buttons, or updateReadyState touches the one slot that changed. Both also
 * start or stop the countdown, whose end can lead to a request to leave. A slot is a place in the
 * record and gives a card its tag; a seat is a place on the screen, worked out anew by showCards.
 */
#include "module/team/QNRoom.h"

#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/battle/worldBoss/QNTimerController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/time/QNTime.h"
#include "module/friend/QNFriendModel.h"
#include "module/team/QNRoomMember.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/TeamCopies.h"

using namespace engine;

namespace {

constexpr int kTitle = 11001;
constexpr int kCountDownWords = 20007;
constexpr int kSeatCovers[] = {21348, 21350, 21352};  // the locks on the fifth, sixth and seventh seat
constexpr size_t kOpenSeats = 4;
constexpr int kCardZ = 2;
constexpr int kSecondsToStart = 30;
constexpr int kTimerLag = 2;  // the timer ends this many seconds before the moment that it is given

constexpr Vec2 kOwnSeat{103, 278};
constexpr Vec2 kSeats[] = {{400, 445}, {800, 445}, {400, 265}, {800, 265}, {400, 85}, {800, 85}};  // the captain first

}  // namespace

bool QNRoom::init(uint32_t roomType, uint32_t copyId) {
  if (!load("panelkit/room.json", Fit::Window, kLayoutTag, 1)) return false;
  setButtons({{kLeave, kReady, &QNRoom::menuCallBack}}, 20);
  destroyCountDown();
  return showRoom(roomType, copyId) && setModal(25, kLeave);
}

// --- showing

bool QNRoom::showRoom(uint32_t roomType, uint32_t copyId) {
  std::string title = say(roomType == Quen::Msg::ROOM_TYPE_GUILD_PK ? "guildPK" : "yuanBaoMiJin");
  if (roomType == Quen::Msg::ROOM_TYPE_MULTI_COPY) {
    const std::optional<TeamCopy> copy = TeamCopy::find(copyId);
    if (QNModel::breakIf(!copy)) return false;
    title = copy->name + " " + copy->describeLevels();
  }
  setText(kTitle, title);
  for (size_t i = 0; i < std::size(kSeatCovers); ++i) {
    // The covers stand for seats 4, 5 and 6, counted from 0. A room of 5 seats shows the last two
    // covers, one of 6 just the last.
    setShown(kSeatCovers[i], kOpenSeats + i >= rooms().getRoomSizeByRoomType());
  }
  updateRoomMemberInfo(!rooms().checkIfNeedCoundDown());
  return true;
}

void QNRoom::updateRoomMemberInfo(bool stopCountDown) {
  stopCountDown ? destroyCountDown() : createCountDown();
  showCards();
  showButtons();
}

void QNRoom::showCards() {
  const bool amCaptain = rooms().checkIfMyselfIsCaptain();
  // Seat 0 is kept for the captain unless he is the player, whose card goes to kOwnSeat. With
  // captain A, the player B and C in slots 0 to 2, A gets seat 0 and C seat 1; when the player is
  // A, B gets seat 0 and C seat 1.
  size_t next = amCaptain ? 0 : 1;
  for (size_t slot = 0; slot < QNRoomMgr::kSlots; ++slot) {
    const int tag = kFirstCard + static_cast<int>(slot);
    const RoomMemberInfo& member = rooms().getRoomMemberInfo(slot);
    // This comes before the test for an empty slot, so that a member who has left takes his card
    // along.
    removeChildByTag(tag);
    if (member.roleid() == 0) continue;
    const bool isOwn = slot == rooms().getOwnSlot();
    const size_t seat = isOwn || QNRoomMgr::isCaptain(member) ? 0 : next++;
    // Without a captain among seven members, the six others would be numbered 1 to 6, and 6 is
    // past the end of kSeats.
    if (seat >= std::size(kSeats)) continue;
    Node* card = amCaptain ? QNRoomMember::createMyselfIsCaptain(slot) : QNRoomMember::createMyselfIsNotCaptain(slot);
    QNParts::put(this, card, {isOwn ? kOwnSeat : kSeats[seat], QNParts::kCorner, kCardZ, tag});
  }
}

void QNRoom::showButtons() {
  const bool amCaptain = rooms().checkIfMyselfIsCaptain();
  const bool amReady = QNRoomMgr::isReady(rooms().getRoomMemberInfo(rooms().getOwnSlot()));
  setShown(kStart, amCaptain);
  setShown(kReady, !amCaptain);
  setButtonEnabled(kReady, true);
  setText(kReady, say(amReady ? "unReady" : "ready"));
}

void QNRoom::updateReadyState(size_t slot) {
  const RoomMemberInfo& member = rooms().getRoomMemberInfo(slot);
  if (slot == rooms().getOwnSlot()) {
    // The player's own card has no mark for being ready; the words on his button tell it.
    showButtons();
  } else if (auto* card = getChild<QNRoomMember>(kFirstCard + static_cast<int>(slot))) {
    card->updateMemberState(member);
  }
  // One member who isn't ready is enough to stop the countdown, while a ready one starts it only
  // if the others are ready too.
  if (!QNRoomMgr::isReady(member)) return destroyCountDown();
  if (rooms().checkIfNeedCoundDown()) createCountDown();
}

// --- the countdown

void QNRoom::createCountDown() {
  const uint64_t captain = rooms().getCaptainId();
  // A timer begun under another captain is dropped. One of the same captain runs on, as the check
  // below returns before a second is made.
  if (std::exchange(countsFor_, captain) != captain) removeChildByTag(kCountDown);
  setShown(kCountDownWords, true);
  if (getChildByTag(kCountDown)) return;
  // The timer gets the moment 32 seconds from now and ends 2 seconds before it, which leaves the
  // captain 30.
  auto* timer =
      QNTimerController::create(QNTimerController::kPlain, QNTime::getServerTime() + kSecondsToStart + kTimerLag);
  if (QNParts::put(this, timer, {{230, 76}, QNParts::kCorner, kCardZ, kCountDown})) {
    timer->timeEndCallback({this, &QNRoom::timeIsUp});
  }
}

void QNRoom::destroyCountDown() {
  setShown(kCountDownWords, false);
  removeChildByTag(kCountDown);
}

void QNRoom::timeIsUp() {
  destroyCountDown();
  // While a request to start is unanswered the captain stays, as he did act in time.
  if (rooms().hasCaptainFlag() && !Quen::isPending(Quen::Msg::CS_MSG_BEGIN_ROOM_ACTION)) rooms().reqLeaveRoom();
}

// --- buttons

void QNRoom::menuCallBack(int tag) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  switch (tag) {
    case kLeave:
      return scene->openInviteFriendMessageBox(rooms().getRoomType(), rooms().getCopyId(), "", QNRoomMgr::kLeave);
    case kInvite:
      return invite();
    case kStart:
      return rooms().reqStartGame();
    case kReady:
      return toggleReady();
  }
}

void QNRoom::toggleReady() {
  rooms().reqReadyState();
  setButtonEnabled(kReady, false);
  // The answer brings showButtons through updateReadyState. If none comes, this call frees the
  // button, still with the words for the old state.
  scheduleOnce(&QNRoom::showButtons, patience::kSeconds);
}

void QNRoom::invite() {
  if (rooms().countMembers() >= rooms().getRoomSizeByRoomType()) {
    return notice::show("roomNumEnough", getParent());
  }
  const bool ofGuild = rooms().getRoomType() == Quen::Msg::ROOM_TYPE_GUILD_PK;
  friends().open(ofGuild ? QNFriendModel::kInviteGuild : QNFriendModel::kInviteFriends);
}
