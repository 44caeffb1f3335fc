// The three sockets of the piece that is being made better.
#include <cstdlib>

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/viewer/QNPayMessage.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using namespace itemUse;
using namespace Quen::Msg;

namespace {

constexpr int kSockets = 3;
constexpr int kTextsOfSocket = 3;
// One tag for each socket: 196 to 198 for a filled one, 199 to 201 for an open one that is empty.
constexpr int kFirstFilledMark = 196, kFirstEmptyMark = 199;
constexpr int kGem = 100, kLock = 155, kSelection = 500;  // in a socket
constexpr int64_t kRest = 1000;                           // milliseconds between two taps on one socket
constexpr uint32_t kGemGuide = 221;
constexpr GuidePointer kStrengthenFirst{223, 50020}, kAtSocket{224, 50022}, kGemIsSet{226, 50026};

// Sockets open from the first one up: with a gem number of 2, sockets 0 and 1 are open. A negative
// socket turns into a huge number and counts as closed.
bool isSocketOpen(uint32_t cfgId, int socket) { return static_cast<uint32_t>(socket) < items().getEquipGemNum(cfgId); }

// The gem's row of the gem table; null for an empty socket.
const QNTextReader* gemIn(const ItemInCell& piece, int socket) {
  const auto n = static_cast<size_t>(socket);
  // gemCfgIds tells whether the socket is filled, gemPropsIds which item is in it. That item's row
  // then leads to the gem's row through gemID.
  const QNTextReader* item =
      piece.gemCfgIds[n] != 0 ? items().getItemDictById(ITEM_TYPE_PROPS, piece.gemPropsIds[n]) : nullptr;
  return item ? items().getGemDictByCfgID(item->getUInt("gemID")) : nullptr;
}

}  // namespace

// --- drawing

void QNNewEquipUp::updateGemInfo(const ItemInCell& piece) {
  for (int socket = 0; socket < kSockets; ++socket) showSocket(piece, socket);
  // A redraw for the same piece keeps the chosen socket and the open bag; a change to another
  // piece drops both.
  if (socketOf_.uniqueId != piece.uniqueId) forgetSocket();
  if (piece.cfgId != 0) guideToGems(piece.improveLevel);
}

void QNNewEquipUp::showSocket(const ItemInCell& piece, int socket) {
  const auto n = static_cast<size_t>(socket);
  const bool isOpen = isSocketOpen(piece.cfgId, socket);
  // A socket is closed with a lock, open and empty with an invitation in its colour, or filled
  // with a gem. A closed one counts as having no gem, whatever the item says.
  const QNTextReader* gem = isOpen ? gemIn(piece, socket) : nullptr;
  const uint32_t gemItem = piece.gemPropsIds[n];
  put(kFirstSocket + socket, gem ? QNQualityIcon::CreateIconWithQualityByID(gemItem, ITEM_TYPE_PROPS) : nullptr, kGem);
  put(kFirstSocket + socket, isOpen ? nullptr : Sprite::createWithFrame("lock.png"), kLock);
  setShown(kFirstFilledMark + socket, gem != nullptr);
  setShown(kFirstEmptyMark + socket, isOpen && !gem);

  const std::string color =
      QNPackageModel::getColorStrByColorId(static_cast<int>(items().getSocketColors(piece.cfgId)[n]));
  const std::string invitation = isOpen ? QNFormat::text(say("geminster"), color) : "";
  const uint32_t value = gem ? gem->getUInt("value_buff_attr1") : 0;
  // Socket 2 has its name at 20011 + 3 * 2 = 20017, its attribute at 20018 and its value at 20019.
  const int tag = kFirstGemText + kTextsOfSocket * socket;
  setText(tag, gem ? items().getItemNameById(ITEM_TYPE_PROPS, gemItem) : invitation);
  setText(tag + 1, gem ? QNPackageModel::getGemAttrStringByType(gem->getInt("type_buff_attr1")) : "");
  setText(tag + 2, value != 0 ? "+" + std::to_string(value) : "");
}

void QNNewEquipUp::guideToGems(uint32_t level) {
  const bool isTooWeak = level < QNPackageModel::kLevelForGems;
  if (kStrengthenFirst.hasBegun()) {
    if (isTooWeak) return kStrengthenFirst.show(this, getButton(kStrengthen));
    // The step is ended here as soon as the level suffices. The pointer to the socket is therefore
    // asked about last, in the same call.
    guides().setOneStepNextBegin(kStrengthenFirst.step);
  }
  if (!isTooWeak) kStrengthenFirst.hide(this);
  kAtSocket.showIfBegun(this, getWidget(kFirstEmptyMark));
}

// Puts the frame on one socket and takes it from the others; -1 matches none and clears all three.
void QNNewEquipUp::markSocket(int socket) {
  for (int n = 0; n < kSockets; ++n) {
    put(kFirstSocket + n, n == socket ? Sprite::create("gameUI/newrole/euipFrame.png") : nullptr, kSelection);
  }
}

void QNNewEquipUp::forgetSocket() {
  markSocket(-1);
  if (auto* panel = QNNewRoleAndEquipController::get()) panel->reSetSelf(-1);
}

// --- taps

bool QNNewEquipUp::onTouchBegan(const Touch& touch) {
  for (int socket = 0; socket < kSockets; ++socket) {
    const Widget* widget = getWidget(kFirstSocket + socket);
    if (!widget || !widget->isTouched(touch) || !isSocketOpen(piece_.cfgId, socket)) continue;
    const int64_t now = clock::milliseconds();
    // A second tap on the same socket within a second is dropped: after one at 5000, one at 5400
    // is ignored and one at 6000 counts. An ignored tap does not renew the time, and another
    // socket is not held back. The absolute value keeps a clock that was set far back from
    // blocking the socket until it catches up.
    if (lastTap_ && lastTap_->socket == socket && std::abs(now - lastTap_->time) < kRest) break;
    lastTap_ = {socket, now};
    gemItemCallback(kFirstSocket + socket);
  }
  return true;
}

void QNNewEquipUp::gemItemCallback(int tag) {
  QNModel::writeToLogFile("gemItemCallback tag = %d 1111111", tag);
  const GridItemData* piece = piece_.find();
  const int socket = tag - kFirstSocket;
  if (!piece || !isFeatureOpen(kGemGuide)) return;
  if (isChanging(socket)) return;
  QNModel::writeToLogFile("gemItemCallback tag = %d  2222222", tag);
  if (piece->improveLevel < QNPackageModel::kLevelForGems) return notice::show("canotInsertGem");
  if (socket >= kSockets || !isSocketOpen(piece->cfgId, socket)) return;

  // The piece is copied because the gem or the consent comes later, when piece_ may already be
  // another one. reqInsertGem and chaixieGemCallBack work on this copy.
  socketOf_ = piece_;
  socket_ = socket;
  markSocket(socket);
  auto* panel = QNNewRoleAndEquipController::get();
  // A tap on a filled socket is for taking the gem out, and asks about the cost first. On an empty
  // one it opens the bag for gems of the socket's colour, or changes the colour if the bag is
  // there.
  if (const QNTextReader* gem = gemIn(*piece, socket)) {
    panel->reSetSelf(-1);  // a gem from the bag has no place to go now
    return hub().payMessage->check(PAY_GEMS, gem->getUInt("chaixie_cost"), hub().getMainScene(),
                                   {this, &QNNewEquipUp::chaixieGemCallBack}, say("pay_chaixiebaoshi"));
  }
  kAtSocket.hide(this);
  panel->moveSelfAndBag(items().getSocketColors(piece->cfgId)[static_cast<size_t>(socket)]);
}

// The other sockets may be tapped meanwhile.
bool QNNewEquipUp::isChanging(int socket) {
  // Once neither request is pending, all marks are out of date and go together. This is done at
  // the next tap, so no handler for the answers is needed.
  if (!Quen::isPending(CS_MSG_LOAD_GEM) && !Quen::isPending(CS_MSG_UNLOAD_GEM)) changing_.clear();
  return changing_.contains({piece_.uniqueId, socket});
}

// Reached from the panel's reSetSelf when a gem was chosen. If the piece is no longer found,
// nothing is sent.
void QNNewEquipUp::reqInsertGem(uint32_t cell) {
  kGemIsSet.showIfBegun(this, getButton(kClose));
  const GridItemData* piece = socketOf_.find();
  if (!piece) return;
  // Blocks this socket of this piece; its other sockets, and the same socket of another piece,
  // stay free.
  changing_.insert({socketOf_.uniqueId, socket_});
  items().loadGem(items().getCurrentMasterId(), piece->cellIndex, static_cast<uint32_t>(socket_), cell);
}

void QNNewEquipUp::chaixieGemCallBack() {
  const GridItemData* piece = socketOf_.find();
  if (!piece) return;
  changing_.insert({socketOf_.uniqueId, socket_});
  items().unloadGem(items().getCurrentMasterId(), piece->cellIndex, static_cast<uint32_t>(socket_));
}
