// What the bag asks of the server, and how it takes in the answers. The server decides everything: a request changes
// nothing here. Refusals reach the player through the common server message.
#include <algorithm>
#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/model/ItemType.h"

using namespace Quen::Msg;
using engine::notifications::post;

namespace {

constexpr uint32_t kAnyCell = UINT32_MAX;
constexpr const char* kEquipSound = "soundAndriod/music/qnChangeEquip.mp3";
constexpr const char* kBuySound = "soundAndriod/music/qnBuy.mp3";

uint64_t roleId() { return hub().getRoleId(); }
ItemInCell emptyCell(size_t index) { return {.kind = ITEM_TYPE_PROPS, .cellIndex = static_cast<int32_t>(index)}; }

bool isForBag(int msgId) {
  return msgId == CS_MSG_ROLE_AND_PET_ALL_EQUIP || msgId == CS_MSG_MYSTERY_RANK_LIST || msgId == CS_MSG_SMELT ||
         msgId == CS_MSG_MELT_AWARDS || (msgId >= CS_MSG_ALL_CELLS_QRY && msgId <= CS_MSG_BUY_MYSTERY_ITEMS);
}

// A number that the enum doesn't know leaves its field empty, and so the request incomplete.
void setPackage(auto& request, int type) {
  if (EPackageType_IsValid(type)) request.set_packagetype(static_cast<EPackageType>(type));
}
void setSlot(auto& request, int type) {
  if (EEquipType_IsValid(type)) request.set_equiptype(static_cast<EEquipType>(type));
}
void setKind(auto& request, int kind) {
  if (EItemType_IsValid(kind)) request.set_itemtype(static_cast<EItemType>(kind));
}

void addLot(SellPackageItemsRqst& request, const ItemInCell& item, uint32_t count) {
  auto& lot = *request.add_info();
  lot.set_cellindex(static_cast<uint32_t>(item.cellIndex));
  lot.set_itemnum(count);
}

// The server can't read an incomplete request, so it stays here.
void ask(CltMsg& request, int msgId) {
  if (!request.msgbody().IsInitialized()) {
    QNModel::writeToLogFile("some required fields not yet set, msg %d", msgId);
    return;
  }
  Quen::sendMsg(request, msgId);
}

}  // namespace

// --- requests

void QNPackageModel::allCellsQry(int packageType) {
  CltMsg request;
  AllCellsQryRqst& body = *request.mutable_msgbody()->mutable_allcellsqry();
  body.set_roleid(roleId());
  setPackage(body, packageType);
  ask(request, CS_MSG_ALL_CELLS_QRY);
}

void QNPackageModel::useProps(uint32_t cellIndex, uint64_t masterId) {
  const GridItemData* item = getItemDataByIndexAndType(cellIndex, PACKAGE_BAG, 0);
  if (masterId != roleId() || (item && item->holdsItem() && item->kind == ITEM_TYPE_EQUIP)) equipChangePending_ = true;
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
  for (const Cell& cell : fastSale_) addLot(body, *cell, cell->count);
  ask(request, CS_MSG_SELL_PACKAGE_ITEMS);
}

void QNPackageModel::saleItemsOnTips(uint32_t n, int packageType, uint32_t mask, uint32_t count) {
  const GridItemData* cell = getItemDataByIndexAndType(n, packageType, mask);
  if (!cell) return;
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
  QNAudioManager::play(kEquipSound);
}

void QNPackageModel::upgradeEquip(uint64_t masterId, int equipType, const std::array<int32_t, 4>& bagCells,
                                  const std::array<int32_t, 4>& depotCells) {
  CltMsg request;
  UpgradeEquipRqst& body = *request.mutable_msgbody()->mutable_upgradeequip();
  body.set_masterid(masterId);
  setSlot(body, equipType);
  for (size_t i = 0; i < bagCells.size(); ++i) {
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
  for (size_t i = 0; i < kPlaces; ++i) {
    ItemCellIndexInfo& material = *body.add_cellindexinfo();
    if (i < compound_.size()) material.set_bagcellindex(static_cast<uint32_t>(compound_[i]->cellIndex));
  }
  ask(request, CS_MSG_COMPOUND_EQUIP);
  compound_.clear();
}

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
  mysteryOrders_.insert(mysteryOrders_.begin(), position);
  QNAudioManager::play(kBuySound);
}

void QNPackageModel::levelMysteryRqst() { Quen::JustSendTheMsg(CS_MSG_EXIT_MYSTERY_SHOP); }
void QNPackageModel::reqAllEquipInfo() { Quen::JustSendTheMsg(CS_MSG_ROLE_AND_PET_ALL_EQUIP); }

void QNPackageModel::reqSmelt() {
  CltMsg request;
  SellPackageItemsRqst& body = *request.mutable_msgbody()->mutable_sellpackageitems();
  for (const Cell& cell : smelt_) addLot(body, *cell, cell->count);
  ask(request, CS_MSG_SMELT);
  smelt_.clear();
}

// --- answers and pushes

bool QNPackageModel::packageMsgProcess(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  if (!isForBag(id)) return false;
  QNModel::writeToLogFile("QNPackageModel::packageMsgProcess  thisMsgId = %d", id);
  const SvrMsgBody& body = message.getBody();
  switch (id) {
    case CS_MSG_ROLE_AND_PET_ALL_EQUIP:
      for (const AllBodyEquipsQryRsp& master : body.roleandpetallequipinfo().roleandpetallequipinfo()) {
        takeAllEquips(master);
      }
      return body.has_roleandpetallequipinfo();
    case CS_MSG_ALL_CELLS_QRY:
      if (body.has_allcellsqry()) takeAllCells(body.allcellsqry());
      return body.has_allcellsqry();
    case CS_MSG_USE_ITEM: {
      const bool equipChanged = std::exchange(equipChangePending_, false);
      if (body.has_useitem() && equipChanged) post(news::kEquipment);
      return body.has_useitem();
    }
    case CS_MSG_DROP_ITEMS:
      return body.has_dropitems();
    case CS_MSG_ACTIVATE_CELLS:
      if (body.has_activatecells()) takeNewCells(body.activatecells());
      return body.has_activatecells();
    case CS_MSG_ARRANGE_PACKAGE:
      if (body.has_arrangepackage()) takeOrder(body.arrangepackage());
      return body.has_arrangepackage();
    case CS_MSG_MOVE_ITEMS_BAG_DEPOT:
      return body.has_moveitemsbagdepot();
    case CS_MSG_DRAG_BETWEEN_CELLS:
      return body.has_dragbetweencells();
    case CS_MSG_CELLS_UPDATE:
      if (!body.has_cellsupdate()) return false;
      processAllUpdateCells(body.cellsupdate());
      post(news::kBag);
      return true;
    case CS_MSG_SELL_PACKAGE_ITEMS:
    case CS_MSG_BUY_ITEMS_FROM_NPC_SHOP:
      return body.has_buyitemsfromnpcshop();
    case CS_MSG_TAKE_OFF_EQUIP:
      return body.has_takeoffequip();
    case CS_MSG_EQUIP_UPDATE:
      if (body.has_equipupdate()) takeEquip(body.equipupdate());
      return body.has_equipupdate();
    case CS_MSG_ALL_BODY_EQUIPS_QRY:
      if (body.has_allbodyequipsqry()) takeAllEquips(body.allbodyequipsqry());
      return body.has_allbodyequipsqry();
    case CS_MSG_UPGRADE_EQUIP:
      post(news::kEquipment);
      return body.has_upgradeequip();
    case CS_MSG_IMPROVE_EQUIP:
      return body.has_improveequip();
    case CS_MSG_COMPOUND_EQUIP:
      post(news::kEquipment);
      return false;
    case CS_MSG_MYSTERY_ITEM_LIST_QRY:
      if (body.has_mysteryitemlistqry()) takeMysteryGoods(body.mysteryitemlistqry());
      return body.has_mysteryitemlistqry();
    case CS_MSG_BUY_MYSTERY_ITEMS:
      if (body.has_buymysteryitems()) takeMysteryPurchase(body.buymysteryitems().itemconfid());
      return body.has_buymysteryitems();
    case CS_MSG_MYSTERY_RANK_LIST:
      return body.has_mysteryranklist() && !mystery_.empty();  // only while the shop is open
    case CS_MSG_SMELT:
      if (QNBagSmelt* furnace = QNBagSmelt::get()) furnace->checkDropValue();
      return false;
    case CS_MSG_MELT_AWARDS: {
      const auto& awards = body.meltawards().items();
      QNBagSmelt* furnace = awards.empty() ? nullptr : QNBagSmelt::get();
      if (furnace) furnace->showAward({awards.begin(), awards.end()});
      return false;
    }
    default:
      return false;
  }
}

void QNPackageModel::takeAllCells(const AllCellsQryRsp& answer) {
  const bool isBag = answer.packagetype() == PACKAGE_TYPE_BAG;
  Cells& cells = isBag ? bag_ : depot_;
  const size_t count = std::min(static_cast<size_t>(answer.cell_size()), kMostCells);
  cells.clear();
  for (size_t i = 0; i < count; ++i) {
    cells.push_back(Cell::adopt(new GridItemData(emptyCell(i))));
  }
  for (const PackageCell& cell : answer.cell()) takeCell(cells, cell);
  if (!isBag) return;

  forgetBagLists();
  gainedItems.clear();
  for (const Cell& cell : bag_) {
    if (cell->holdsItem()) occupied_.push_back(cell->cellIndex);
  }
}

// They name cells in which something else may lie now.
void QNPackageModel::forgetBagLists() {
  fastSale_.clear();
  smelt_.clear();
  newEquips_.clear();
  occupied_.clear();
}

// False when there is no such cell.
bool QNPackageModel::takeCell(Cells& cells, const PackageCell& news) {
  if (news.cellindex() >= cells.size()) {
    QNModel::writeToLogFile("no cell %u in a package of %zu", news.cellindex(), cells.size());
    return false;
  }
  GridItemData& cell = *cells[news.cellindex()];
  const ItemOverview& item = news.item();
  const int32_t index = static_cast<int32_t>(news.cellindex());
  if (item.itemtype() == ITEM_TYPE_EQUIP) {
    cell.upadateById(news.itemnum(), index, item.itemtype(), item.equip());
  } else {
    cell.upadateById(news.itemnum(), index, item.itemtype(), item.props());
  }
  return true;
}

void QNPackageModel::takeNewCells(const ActivateCellsRsp& answer) {
  Cells& cells = answer.packagetype() == PACKAGE_TYPE_BAG ? bag_ : depot_;
  if (answer.lastcellindex() >= kMostCells) {
    QNModel::writeToLogFile("a package can't have a cell %u", answer.lastcellindex());
    return;
  }
  for (size_t i = cells.size(); i <= answer.lastcellindex(); ++i) {
    cells.push_back(Cell::adopt(new GridItemData(emptyCell(i))));
  }
}

void QNPackageModel::takeOrder(const ArrangePackageRsp& answer) {
  const bool isBag = answer.packagetype() == PACKAGE_TYPE_BAG;
  Cells& cells = isBag ? bag_ : depot_;
  const size_t count = std::min<size_t>(answer.numallcells(), cells.size());
  for (size_t i = 0; i < count; ++i) static_cast<ItemInCell&>(*cells[i]) = emptyCell(i);
  if (isBag) forgetBagLists();
  for (const PackageCell& cell : answer.cell()) {
    const bool isTaken = takeCell(cells, cell);
    if (isBag && isTaken && cells[cell.cellindex()]->holdsItem() && getIndexByBagDataIndex(cell.cellindex()) < 0) {
      occupied_.push_back(static_cast<int32_t>(cell.cellindex()));
    }
  }
}

void QNPackageModel::processAllUpdateCells(const CellsUpdateNotify& news) {
  if (bag_.empty()) {
    QNModel::writeToLogFile("ERROR:bag not inited!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!");
    return;
  }
  bool hasLost = false;
  const auto take = [&](Cells& cells, const PackageCell& cell) {
    const int kind = cell.item().itemtype();
    if (!isItem(kind)) return false;
    const uint32_t before = cell.cellindex() < cells.size() ? cells[cell.cellindex()]->count : 0;
    if (!takeCell(cells, cell)) return false;
    hasLost |= cell.itemnum() <= before;
    return true;
  };

  for (const PackageCell& cell : news.updateddepotcell()) take(depot_, cell);
  Cells changed;
  for (const PackageCell& cell : news.updatedbagcell()) {
    if (!take(bag_, cell)) continue;
    changed.push_back(bag_[cell.cellindex()]);
    updateShowBagData(changed.back(), news.putitemtopackagetype() == PUT_TO_PACKAGE_TYPE_2);
  }
  GuideEquipCanPut();
  if (hasLost) changed.clear();
  for (const Cell& cell : changed) {
    // Once is enough for a cell that is still waiting to be shown.
    if (std::ranges::find(gainedItems, cell) == gainedItems.end()) gainedItems.push_back(cell);
  }
  hintAtGains(changed);
  if (!hasLost) post(news::kItemsGained);
}

// Brings the lists that name a cell of the bag up to date with it.
void QNPackageModel::updateShowBagData(const Cell& changed, bool isGain) {
  const int32_t index = changed->cellIndex;
  std::erase(fastSale_, changed);  // it is sold, or no longer what was chosen
  std::erase_if(smelt_, [index](const Cell& copy) { return copy->cellIndex == index; });
  std::erase(newEquips_, changed);
  if (!changed->holdsItem()) {
    std::erase(occupied_, index);
  } else if (getIndexByBagDataIndex(index) < 0) {
    occupied_.insert(occupied_.begin(), index);
    if (isGain && changed->kind == ITEM_TYPE_EQUIP) newEquips_.push_back(changed);
  }
}

// --- equipment

// The slots of a master, also of one that the pet manager doesn't know yet.
QNPackageModel::Slots* QNPackageModel::findWorn(uint64_t masterId) {
  constexpr size_t kMostKept = 4 * kMasters;
  const auto known = wornBy_.find(masterId);
  if (known != wornBy_.end()) return &known->second;
  if (wornBy_.size() < kMostKept) return &wornBy_.emplace(masterId, emptySlots()).first->second;
  QNModel::writeToLogFile("too many who wear equipment");
  return nullptr;
}

void QNPackageModel::takeEquip(const EquipUpdateNotify& news) {
  const int slot = news.equiptype() - 1;
  if (const Slots* worn = findWorn(news.masterid())) {
    (*worn)[static_cast<size_t>(slot)]->upadateById(news.itemnum(), slot, ITEM_TYPE_EQUIP, news.item());
  }
}

void QNPackageModel::takeAllEquips(const AllBodyEquipsQryRsp& answer) {
  Slots* worn = findWorn(answer.masterid());
  if (!worn) return;
  for (const EquipDetail& equip : answer.item()) wear(*worn, equip);
}

// --- the mystery shop

void QNPackageModel::takeMysteryGoods(const MysteryItemListQryRsp& answer) {
  mystery_.clear();
  for (const MysteryItemInfo& goods : answer.item()) {
    const auto place = static_cast<int32_t>(mystery_.size());
    mystery_.push_back(Cell::adopt(new GridItemData));
    mystery_.back()->upadateById(goods.itemconfid(), goods.itemnum(), place, goods.itemtype(), goods.buystate());
  }
  mysteryOrders_.clear();
  mysteryRefreshHour_ = answer.nextrefreshtime();
  mysteryRefreshCost_ = answer.refreshgoldcost();
  post(kMysteryGoodsCame);
}

// The answer names the item, not its place; and an order that was refused is never answered.
void QNPackageModel::takeMysteryPurchase(uint32_t cfgId) {
  if (mysteryOrders_.empty()) return;
  auto order = std::ranges::find(mysteryOrders_, cfgId, [this](uint32_t place) { return getMysteryItemId(place); });
  if (order == mysteryOrders_.end()) order = mysteryOrders_.begin();
  if (GridItemData* goods = getMysteryItemData(*order)) goods->extra = ItemInCell::kBought;
  mysteryOrders_.erase(order);
  post(kMysteryGoodsBought);
}
