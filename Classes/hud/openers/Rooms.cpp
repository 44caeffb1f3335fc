/*
 * Handles the rooms in which players gather for team copies, the ingot realm and guild battles,
 * from the list of copies to the way into the scene. openInviteFriendMessageBox checks whether a
 * question may be asked, shows it and records it in rooms(); the box's callbacks get no arguments
 * and read from that record what was asked. What would lead into a team copy passes through
 * whenNotSweeping, which first has a running sweep settled.
 */
#include <optional>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNSceneController.h"
#include "hud/Panels.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/friend/QNNewFriend.h"
#include "module/role/data/OwnRole.h"
#include "module/role/vip/QNVipData.h"
#include "module/team/QNRoom.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/QNMutipeopleCopy.h"
#include "module/team/copy/TeamCopies.h"
#include "module/team/guildBattle/QNGuildPK.h"
#include "module/team/guildBattle/QNGuildPKList.h"

using namespace Quen::Msg;

namespace {

using Hud = QNMenuController;

// The HUD button whose state tells whether this kind of room is open to the player, and the key of
// the kind's name for say().
struct RoomKind {
  uint32_t button;
  const char* name;
};
// Type 1 stands at index 0, so users subtract 1. The type must have been checked before, as
// openInviteFriendMessageBox does with eRoomType_IsValid.
constexpr RoomKind kKinds[] = {  // by room type, from 1 on
    {buttonTags::kTeamCopy, "xunXianShiLian"},
    {buttonTags::kIngotRealm, "yuanBaoMiJin"},
    {buttonTags::kGuildBattle, "guildPK"}};

// The question whether to leave is a room's only way out, and always opens. A guild's chiefs begin its battle, but may
// invite anybody in it. Tells the player when it is the rank that lacks.
bool mayAsk(Hud& hud, uint32_t roomType, QNRoomMgr::BoxType box) {
  const bool isGuildBattle = roomType == ROOM_TYPE_GUILD_PK;
  if (box == QNRoomMgr::kLeave || (isGuildBattle && box == QNRoomMgr::kAccept)) return true;
  const uint32_t rank = ownRole::number(ROLE_GUILD_POSITION);
  // An ordinary member who wants to create a battle is stopped here with a notice; the same member
  // answering an invitation has already passed above.
  if (isGuildBattle && rank != GUILD_POSITION_CHIEF && rank != GUILD_POSITION_VICE_CHIEF) {
    notice::show("guildPKLimit", &hud);
    return false;
  }
  // A button that isn't open refuses silently, unlike a rank that is too low.
  return hudButtons().getButtonStatus(kKinds[roomType - 1].button) == BUTTON_OPEN;
}

// The text is ready to show, while yes and no are keys that still have to go through say().
struct Question {
  std::string text;
  const char* yes;
  const char* no;
};

Question askAbout(uint32_t roomType, QNRoomMgr::BoxType box, const std::string& inviter) {
  const std::string& kind = say(kKinds[roomType - 1].name);
  if (box == QNRoomMgr::kLeave) return {QNFormat::text(say("leaveRoomTips"), kind), "confirm", "cancel"};
  if (box == QNRoomMgr::kAccept) {
    return {QNFormat::text(say("acceptTips"), QNShortText::name(inviter), kind), "accept", "disAccept"};
  }
  if (roomType == ROOM_TYPE_GUILD_PK) return {say("guildPKCreateTips"), "guildPKCreate", "cancel"};
  // Only kCreate is left here. Its second button is no refusal: it leads invitationNoCallBack to
  // join a room.
  return {QNFormat::text(say("createRoomTips"), "\r"), "createRoom", "fastJoin"};
}

void addLevels(QNMessageBox* box, const TeamCopy& copy) {
  const engine::Size size = box->getContentSize();
  QNParts::label(box, "(" + copy.describeLevels() + ")", {.size = 18, .color = colors::kBrightGreen},
                 {{size.width / 2 + 100, size.height - 20}, QNParts::kTopLeft, 100});
}

// A team's copy starts when its captain says so, and whose sweep runs then is left behind. Who agrees to end it needn't
// ask again for what he wanted.
void whenNotSweeping(Hud& hud, engine::Callback<> act) {
  // The order of the two tests matters: for other kinds of room refuseDuringSweep isn't even
  // called, so its notice doesn't come up and act runs at once.
  if (rooms().getRoomType() != ROOM_TYPE_MULTI_COPY || !hud.refuseDuringSweep()) return act();
  auto* notice = hud.getChild<QNMessageBox>(panelTags::kSweepNotice);
  if (!notice) return;
  // The player answers after this function has returned, so act is moved into the callback. The
  // sweep is ended before act runs, since act may lead straight into the copy.
  const auto endSweepAndAct = [&hud, act = std::move(act)] {
    hud.offlineYesCallBack();
    act();
  };
  notice->setYesNoCallback({&hud, endSweepAndAct}, {&hud, &Hud::offlineNoCallBack});
}

}  // namespace

// --- team copies

void QNMenuController::reqMutiCopyInfo() {
  // A second call closes the list again. Otherwise the panel is noted as awaited, and
  // enterMutiCopy takes that note when the numbers arrive; numbers that nobody awaits open
  // nothing.
  if (getChildByTag(panelTags::kTeamCopyList)) return closeViewerByTag(panelTags::kTeamCopyList);
  hud::awaitPanel(CS_MSG_GET_ALL_ROOM_NUM);
  rooms().reqRoomNumOfCopy();
}

void QNMenuController::enterMutiCopy(const GetAllRoomNumRsp& counts) {
  if (!hud::takeAwaited(CS_MSG_GET_ALL_ROOM_NUM)) return;
  hud::open<QNMutipeopleCopy>(*this, panelTags::kTeamCopyList, counts);
}

void QNMenuController::openRoom(uint32_t roomType, uint32_t copyId) {
  closeViewerByTag(panelTags::kTeamCopyList);
  // A room already open is only given its new contents, and apart from the list of copies no other
  // panel is closed for it.
  if (auto* room = getChild<QNRoom>(panelTags::kRoom)) {
    room->showRoom(roomType, copyId);
    return;
  }
  closeAllLayerOnMainScene();  // it may come while the player is busy elsewhere
  closeViewerByTag(panelTags::kRecharge);
  closeViewerByTag(QNSceneController::kMapTag);
  hud::open<QNRoom>(*this, panelTags::kRoom, roomType, copyId);
}

void QNMenuController::closeRoom() {
  closeViewerByTag(panelTags::kRoom);
  // Only a friend list opened for inviting goes with the room. One that the player opened for
  // himself stays.
  const auto* list = getChild<QNNewFriend>(panelTags::kFriends);
  if (list && list->isInviting()) closeViewerByTag(panelTags::kFriends);
  if (friends().openMode > QNFriendModel::kLists) friends().openMode = QNFriendModel::kNothing;  // it may be on its way
}

void QNMenuController::enterMutiCopyScene() {
  whenNotSweeping(*this, [] {
    // Scene and copy are read when this runs, not when it is handed over: with a sweep to settle,
    // the player may answer much later.
    if (QNMainScene::isTeamCopy(hub().getNextSceneId())) return;
    // An unknown copy stops here, before the VIP data is updated and a scene number is made of its
    // id.
    if (QNModel::breakIf(!TeamCopy::find(rooms().getCopyId()))) return;
    vip().updateEnterMutiCopy();
    // The scenes of the copies are numbered in a row, so copy 2 is at kFirstScene + 2.
    hud::visitScene(TeamCopy::kFirstScene + static_cast<int>(rooms().getCopyId()));
  });
}

// --- guild battles

void QNMenuController::enterGuildPKCallBack() {
  openInviteFriendMessageBox(ROOM_TYPE_GUILD_PK, 0, "", QNRoomMgr::kCreate);
}

void QNMenuController::enterGuildPK(uint32_t state, uint32_t seconds) {
  hud::open<QNGuildPK>(*this, panelTags::kGuildBattle, state, seconds);
  closeRoom();
}

void QNMenuController::enterGuildPKList() { hud::open<QNGuildPKList>(*this, panelTags::kGuildBattleList); }

// --- the room box

void QNMenuController::openInviteFriendMessageBox(uint32_t roomType, uint32_t copyId, const std::string& inviter,
                                                  uint32_t boxType) {
  // One box at a time: rooms() records a single question, and a second box would change what the
  // buttons of the first one do.
  if (getChildByTag(panelTags::kRoomBox)) return;
  // Both come in as plain numbers. They are checked before the type serves as an index into kKinds
  // and boxType is cast; kAccept is the highest box type.
  if (!eRoomType_IsValid(static_cast<int>(roomType)) || boxType > QNRoomMgr::kAccept) return;
  const auto type = static_cast<QNRoomMgr::BoxType>(boxType);
  if (!mayAsk(*this, roomType, type)) return;
  // An invitation can be answered only while the room it belongs to is known; an id of 0 means
  // there is none.
  if (type == QNRoomMgr::kAccept && rooms().getRoomId() == 0) return;

  // A team copy that is found gives the box its own name as title and a line with its levels. For
  // any other room, or an unknown copy, the name of the kind is used.
  const std::optional<TeamCopy> copy = roomType == ROOM_TYPE_MULTI_COPY ? TeamCopy::find(copyId) : std::nullopt;
  const Question question = askAbout(roomType, type, inviter);
  QNMessageBox* box = QNMessageBox::create(copy ? copy->name : say(kKinds[roomType - 1].name), question.text);
  if (QNModel::breakIf(!box)) return;
  // A guild battle's box has a single button; to decline is to close it, which ends in
  // invitationCloseCallBack.
  if (roomType == ROOM_TYPE_GUILD_PK) {
    box->setOkCallback({this, &Hud::invitationYesCallBack});
    box->setOkButtonText(say(question.yes));
  } else {
    box->setYesNoCallback({this, &Hud::invitationYesCallBack}, {this, &Hud::invitationNoCallBack});
    box->setYesNoButtonText(say(question.yes), say(question.no));
  }
  box->setCloseCallBack({this, &Hud::invitationCloseCallBack});
  if (copy) addLevels(box, *copy);
  box->showOn(this, panelTags::kRoomBox);
  // Recorded only once the box is up, so a question turned down above leaves the earlier record as
  // it was.
  rooms().recordBox(roomType, copyId, type);
}

void QNMenuController::invitationYesCallBack() {
  switch (rooms().getBoxType()) {
    case QNRoomMgr::kCreate:
      return whenNotSweeping(*this, [] { rooms().reqCreateRoom(); });
    case QNRoomMgr::kLeave:
      // Leaving leads into no copy, so a running sweep needn't be settled first.
      return rooms().reqLeaveRoom();
    case QNRoomMgr::kAccept:
      return whenNotSweeping(*this, [] { rooms().reqAnswerInvitation(); });
  }
}

void QNMenuController::invitationNoCallBack() {
  if (rooms().getBoxType() == QNRoomMgr::kCreate) return whenNotSweeping(*this, [] { rooms().reqJoinRoom(); });
  invitationCloseCallBack();
}

void QNMenuController::invitationCloseCallBack() {
  // Whoever decides not to leave is still in the room, and its data must stay. A creation or
  // invitation that is dropped leaves nothing to keep.
  if (rooms().getBoxType() != QNRoomMgr::kLeave) rooms().clearRoomInfo();
}
