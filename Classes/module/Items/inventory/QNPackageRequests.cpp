// What the bag asks of the server. The server decides everything: a request changes no cell here. Refusals reach the
// player through the common server message.
#include <algorithm>

#include "Hub.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/sound/QNAudioManager.h"

using namespace Quen::Msg;

namespace {

constexpr const char* kEquipSound = "soundAndriod/music/qnChangeEquip.mp3";
constexpr const char* kBuySound = "soundAndriod/music/qnBuy.mp3";

uint64_t roleId() { return hub().getRoleId(); }

// A number that the enum doesn't know leaves its field empty, and so the request incomplete.
void setPackage(auto& request, int type) {
  if (EPackageType_IsValid(type)) request.set_packagetype(static_cast<EPackageType>(type));
}
// Takes a QNEQUIPType number, which starts at 1. Callers that hold a slot index counting from 0
// must add 1 first, so index 0 becomes 1, EQUIP_NECKLACE.
void setSlot(auto& request, int type) {
  if (EEquipType_IsValid(type)) request.set_equiptype(static_cast<EEquipType>(type));
}
void setKind(auto& request, int kind) {
  if (EItemType_IsValid(kind)) request.set_itemtype(static_cast<EItemType>(kind));
}

// The lot names its place by the item's own cellIndex, so the item must lie in a real cell: a
// negative index would turn into a huge unsigned number. The count is separate because a caller
// may sell only part of a stack.
void addLot(SellPackageItemsRqst& request, const ItemInCell& item, uint32_t count) {
  auto& lot = *request.add_info();
  lot.set_cellindex(static_cast<uint32_t>(item.cellIndex));
  lot.set_itemnum(count);
}

// The server can't read an incomplete request, so it stays here.
void ask(CltMsg& request, int msgId) {
  // IsInitialized also looks into the nested request, so a field left out by setPackage, setSlot
  // or setKind is noticed here. The caller gets no result: whatever it changed beforehand, such as
  // departures_, stays changed.
  if (!request.msgbody().IsInitialized()) {
    QNModel::writeToLogFile("some required fields not yet set, msg %d", msgId);
    return;
  }
  Quen::sendMsg(request, msgId);
}

}  // namespace

void QNPackageModel::allCellsQry(int packageType) {
  CltMsg request;
  // The body is a reference into the request, as in the methods below. Filling it fills the
  // message that ask sends, and it must not outlive that message.
  AllCellsQryRqst& body = *request.mutable_msgbody()->mutable_allcellsqry();
  body.set_roleid(roleId());
  setPackage(body, packageType);
  ask(request, CS_MSG_ALL_CELLS_QRY);
}

void QNPackageModel::useProps(uint32_t cellIndex, uint64_t masterId) {
  // With mask 0 the place is looked up without a filter. The result may be null, and the request
  // is sent even then; only the bookkeeping for equipment is skipped.
  GridItemData* item = getItemDataByIndexAndType(cellIndex, PACKAGE_BAG, 0);
  const bool isPiece = item && item->holdsItem() && item->kind == ITEM_TYPE_EQUIP;
  // This test must come before sendAway below, which would otherwise make the piece count as on
  // its way and stop its own request.
  if (isPiece && isOnItsWay(*item)) return;
  // Anything used on a pet sets the flag, as does a piece of equipment for any master. A plain
  // prop used on the role leaves it as it was.
  if (masterId != roleId() || isPiece) equipChangePending_ = true;
  if (isPiece) {
    sendAway(item, CS_MSG_USE_ITEM);
    // The piece now worn in that slot will be replaced, so it is marked too. An empty slot does no
    // harm, because sendAway ignores null and empty cells.
    sendAway(getItemByMasterIDAndEquipType(masterId, slotTypeOf(item->cfgId)), CS_MSG_USE_ITEM);
  }
  CltMsg request;
  UseItemRqst& body = *request.mutable_msgbody()->mutable_useitem();
  body.set_masterid(masterId);
  body.set_cellindex(cellIndex);
  ask(request, CS_MSG_USE_ITEM);
}

void QNPackageModel::dropItems(int packageType, uint32_t cellIndex, uint32_t count) {
  CltMsg request;
  DropItemsRqst& body = *request.mutable_msgbody()->mutable_dropitems();
  body.set_roleid(roleId());
  setPackage(body, packageType);
  body.set_cellindex(cellIndex);
  body.set_itemnum(count);
  ask(request, CS_MSG_DROP_ITEMS);
}

void QNPackageModel::activeCells(uint32_t lastCellIndex, int packageType) {
  CltMsg request;
  ActivateCellsRqst& body = *request.mutable_msgbody()->mutable_activatecells();
  body.set_roleid(roleId());
  body.set_activatetype(CELL_ACTIVATE_TYPE_1);
  setPackage(body, packageType);
  body.set_lastcellindex(lastCellIndex);
  ask(request, CS_MSG_ACTIVATE_CELLS);
}

void QNPackageModel::arrangePackage(int packageType) {
  CltMsg request;
  ArrangePackageRqst& body = *request.mutable_msgbody()->mutable_arrangepackage();
  body.set_roleid(roleId());
  setPackage(body, packageType);
  ask(request, CS_MSG_ARRANGE_PACKAGE);
}

void QNPackageModel::moveItemsBagDepot(int srcPackageType, uint32_t srcCell, uint32_t dstCell, uint32_t count) {
  CltMsg request;
  MoveItemsBagDepotRqst& body = *request.mutable_msgbody()->mutable_moveitemsbagdepot();
  body.set_roleid(roleId());
  // The field has its own name here, so setPackage can't fill it, but the check is the same. Only
  // the source package is named in the request, not the destination.
  if (EPackageType_IsValid(srcPackageType)) body.set_srcpackagetype(static_cast<EPackageType>(srcPackageType));
  body.set_srccellindex(srcCell);
  body.set_dstcellindex(dstCell);
  body.set_itemnum(count);
  ask(request, CS_MSG_MOVE_ITEMS_BAG_DEPOT);
}

void QNPackageModel::dragBetweenCells(int packageType, uint32_t srcCell, uint32_t dstCell) {
  CltMsg request;
  DragBetweenCellsRqst& body = *request.mutable_msgbody()->mutable_dragbetweencells();
  body.set_roleid(roleId());
  setPackage(body, packageType);
  body.set_srccellindex(srcCell);
  body.set_dstcellindex(dstCell);
  ask(request, CS_MSG_DRAG_BETWEEN_CELLS);
}

void QNPackageModel::saleItems(uint32_t shopId) {
  CltMsg request;
  SellPackageItemsRqst& body = *request.mutable_msgbody()->mutable_sellpackageitems();
  body.set_shopid(shopId);
  for (const Cell& cell : fastSale_) {
    // Sells the whole stack of each chosen cell. The list stays filled after the request;
    // clearFastSaleData empties it.
    addLot(body, *cell, cell->count);
    sendAway(cell.get(), CS_MSG_SELL_PACKAGE_ITEMS);
  }
  ask(request, CS_MSG_SELL_PACKAGE_ITEMS);
}

void QNPackageModel::saleItemsOnTips(uint32_t n, int packageType, uint32_t mask, uint32_t count) {
  // Here n is a place among the cells that fit the mask, not a cell index. If n is 2 and finds the
  // cell with cellIndex 7, the lot carries 7.
  GridItemData* cell = getItemDataByIndexAndType(n, packageType, mask);
  if (!cell) return;
  sendAway(cell, CS_MSG_SELL_PACKAGE_ITEMS);
  CltMsg request;
  SellPackageItemsRqst& body = *request.mutable_msgbody()->mutable_sellpackageitems();
  body.set_shopid(0);
  addLot(body, *cell, count);
  ask(request, CS_MSG_SELL_PACKAGE_ITEMS);
}

void QNPackageModel::takeOffEquip(int equipType, uint64_t masterId) {
  CltMsg request;
  TakeOffEquipRqst& body = *request.mutable_msgbody()->mutable_takeoffequip();
  body.set_masterid(masterId);
  setSlot(body, equipType);
  body.set_dstcellindex(kAnyCell);
  ask(request, CS_MSG_TAKE_OFF_EQUIP);
  // Plays at once, without waiting for the server's answer.
  QNAudioManager::play(kEquipSound);
}

void QNPackageModel::upgradeEquip(uint64_t masterId, int equipType, const std::array<int32_t, 4>& bagCells,
                                  const std::array<int32_t, 4>& depotCells) {
  CltMsg request;
  UpgradeEquipRqst& body = *request.mutable_msgbody()->mutable_upgradeequip();
  body.set_masterid(masterId);
  setSlot(body, equipType);
  for (size_t i = 0; i < bagCells.size(); ++i) {
    // An entry is added for each material even when it lies nowhere, so that entry i stays
    // material i. With bagCells 3, -1 and depotCells -1, 5 at the start, entry 0 names bag cell 3
    // and entry 1 depot cell 5.
    ItemCellIndexInfo& material = *body.add_cellindexinfo();
    if (bagCells[i] >= 0) material.set_bagcellindex(static_cast<uint32_t>(bagCells[i]));
    if (depotCells[i] >= 0) material.set_depotcellindex(static_cast<uint32_t>(depotCells[i]));
  }
  ask(request, CS_MSG_UPGRADE_EQUIP);
}

void QNPackageModel::improveEquip(uint64_t masterId, int slotIndex) {
  CltMsg request;
  ImproveEquipRqst& body = *request.mutable_msgbody()->mutable_improveequip();
  body.set_masterid(masterId);
  // Slot indexes count from 0 and the server's types from 1: index 2 becomes 3, EQUIP_WEAPON.
  setSlot(body, slotIndex + 1);
  ask(request, CS_MSG_IMPROVE_EQUIP);
}

void QNPackageModel::loadGem(uint64_t masterId, int slotIndex, uint32_t socket, uint32_t cellIndex) {
  CltMsg request;
  LoadGemRqst& body = *request.mutable_msgbody()->mutable_loadgem();
  body.set_masterid(masterId);
  setSlot(body, slotIndex + 1);
  body.set_holeindex(socket);
  body.set_cellindex(cellIndex);
  ask(request, CS_MSG_LOAD_GEM);
}

void QNPackageModel::unloadGem(uint64_t masterId, int slotIndex, uint32_t socket) {
  CltMsg request;
  UnloadGemRqst& body = *request.mutable_msgbody()->mutable_unloadgem();
  body.set_masterid(masterId);
  setSlot(body, slotIndex + 1);
  body.set_holeindex(socket);
  ask(request, CS_MSG_UNLOAD_GEM);
}

void QNPackageModel::compoundEquip(uint64_t masterId, int slotIndex) {
  constexpr size_t kFewestMaterials = 3;
  constexpr size_t kPlaces = 4;
  if (compound_.size() < kFewestMaterials) return;
  CltMsg request;
  CompoundEquipRqst& body = *request.mutable_msgbody()->mutable_compoundequip();
  body.set_masterid(masterId);
  setSlot(body, slotIndex + 1);
  // Always sends four entries. With three materials the last one stays empty; materials beyond the
  // fourth are not sent.
  for (size_t i = 0; i < kPlaces; ++i) {
    ItemCellIndexInfo& material = *body.add_cellindexinfo();
    if (i < compound_.size()) material.set_bagcellindex(static_cast<uint32_t>(compound_[i]->cellIndex));
  }
  ask(request, CS_MSG_COMPOUND_EQUIP);
  // With the list empty, a second call stops at the size check until materials are chosen again.
  compound_.clear();
}

// Uses the same message as compoundEquip but adds no material entries, and it neither reads nor
// clears compound_.
void QNPackageModel::compoundEquipByGold(uint64_t masterId, int slotIndex) {
  CltMsg request;
  CompoundEquipRqst& body = *request.mutable_msgbody()->mutable_compoundequip();
  body.set_masterid(masterId);
  setSlot(body, slotIndex + 1);
  ask(request, CS_MSG_COMPOUND_EQUIP);
}

void QNPackageModel::buyItemsFromNPCShop(uint32_t shopId, int kind, uint32_t cfgId, uint32_t count) {
  CltMsg request;
  BuyItemsFromNpcShopRqst& body = *request.mutable_msgbody()->mutable_buyitemsfromnpcshop();
  body.set_shopid(shopId);
  setKind(body, kind);
  body.set_itemconfid(cfgId);
  body.set_itemnum(count);
  ask(request, CS_MSG_BUY_ITEMS_FROM_NPC_SHOP);
}

void QNPackageModel::mysteryItemListQryRqst(uint32_t shopId, uint32_t isForce) {
  CltMsg request;
  MysteryItemListQryRqst& body = *request.mutable_msgbody()->mutable_mysteryitemlistqry();
  body.set_shopid(shopId);
  body.set_isforce(isForce);
  ask(request, CS_MSG_MYSTERY_ITEM_LIST_QRY);
}

void QNPackageModel::buyItemsFromMysteryShop(uint32_t shopId, int kind, uint32_t cfgId, uint32_t position) {
  CltMsg request;
  BuyMysteryItemsRqst& body = *request.mutable_msgbody()->mutable_buymysteryitems();
  body.set_shopid(shopId);
  setKind(body, kind);
  body.set_itemconfid(cfgId);
  body.set_itempos(position);
  ask(request, CS_MSG_BUY_MYSTERY_ITEMS);
  // Inserting at the front keeps the newest first: buying place 4 and then place 1 gives 1, 4. The
  // handler takeMysteryPurchase receives only a cfgId, so the places have to be remembered here.
  mysteryOrders_.insert(mysteryOrders_.begin(), position);
  QNAudioManager::play(kBuySound);
}

// This message is sent by its number alone, so there is no body for ask to check.
void QNPackageModel::levelMysteryRqst() { Quen::JustSendTheMsg(CS_MSG_EXIT_MYSTERY_SHOP); }
void QNPackageModel::reqAllEquipInfo() { Quen::JustSendTheMsg(CS_MSG_ROLE_AND_PET_ALL_EQUIP); }

void QNPackageModel::reqSmelt() {
  CltMsg request;
  SellPackageItemsRqst& body = *request.mutable_msgbody()->mutable_sellpackageitems();
  for (const Cell& cell : smelt_) {
    addLot(body, *cell, cell->count);
    // Marks the bag's own cell rather than the entry in smelt_, because isOnItsWay compares
    // addresses. A negative cellIndex becomes a huge size_t, for which at gives null.
    sendAway(at(bag_, static_cast<size_t>(cell->cellIndex)), CS_MSG_SMELT);
  }
  ask(request, CS_MSG_SMELT);
  smelt_.clear();
}

// --- what is on its way

void QNPackageModel::sendAway(GridItemData* piece, int msgId) {
  // Only equipment is tracked; props and empty cells pass without a record, so callers needn't
  // check first.
  if (!piece || !piece->holdsItem() || piece->kind != ITEM_TYPE_EQUIP) return;
  // The Cell holds a reference, so the object lives as long as the record and its address can't
  // pass to a new cell. The uniqueId is copied now because the cell's content may change before
  // the answer.
  departures_.push_back({Cell(piece), piece->uniqueId, msgId, {}});
  departures_.back().answer.sent(patience::kLongSeconds);
}

bool QNPackageModel::isOnItsWay(const GridItemData& piece) const {
  // All three conditions are needed. If piece 71 was sent away and the same cell now holds piece
  // 80, the ids differ and 80 is free to use. Once the request is no longer pending, the record
  // stops counting even if it is still in the list.
  return std::ranges::any_of(departures_, [&piece](const Departure& one) {
    return one.cell.get() == &piece && one.uniqueId == piece.uniqueId && one.answer.isPending();
  });
}
