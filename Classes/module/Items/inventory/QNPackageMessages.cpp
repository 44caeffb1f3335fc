// How the bag takes in the server's answers and pushes.
#include <algorithm>
#include <utility>
#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/model/ItemType.h"

using namespace Quen::Msg;
using engine::notifications::post;

namespace {

// Names only kind and place; the other fields take their defaults, which makes the cell empty.
ItemInCell emptyCell(size_t index) { return {.kind = ITEM_TYPE_PROPS, .cellIndex = static_cast<int32_t>(index)}; }

// The last test is a numeric range, so it depends on the order of the message ids; an id inside it
// without a case in packageMsgProcess ends in default and gives false.
bool isForBag(int msgId) {
  return msgId == CS_MSG_ROLE_AND_PET_ALL_EQUIP || msgId == CS_MSG_MYSTERY_RANK_LIST || msgId == CS_MSG_SMELT ||
         msgId == CS_MSG_MELT_AWARDS || (msgId >= CS_MSG_ALL_CELLS_QRY && msgId <= CS_MSG_BUY_MYSTERY_ITEMS);
}

}  // namespace

// Data goes into the lists before news about it is posted, so observers read the new state. The
// result tells whether the body had the part that goes with the id, except that the compound and
// smelting messages give false even when acted on.
bool QNPackageModel::packageMsgProcess(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  // Comes before the filter, because a refused use arrives as a general server message, which
  // isForBag doesn't name.
  if (id == CS_MSG_COMM_SVR_MSG && message.message().msghead().msgact() == CS_MSG_USE_ITEM) offerRefusedEquip();
  if (!isForBag(id)) return false;
  QNModel::writeToLogFile("QNPackageModel::packageMsgProcess  thisMsgId = %d", id);
  // A piece that has left may come back with this message.
  std::erase_if(departures_, [](const Departure& one) { return one.uniqueId != one.cell->uniqueId; });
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
      puttingOn_ = 0;
      // Cleared even if the answer has no body, so that an old change isn't reported with a later
      // use.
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
      // There may be no smelting screen; the value is checked only while one exists.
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

// Replaces the whole package, whose size is the number of cells in the answer, at most kMostCells.
// For the bag, the lists built on it are rebuilt or emptied too.
void QNPackageModel::takeAllCells(const AllCellsQryRsp& answer) {
  const bool isBag = answer.packagetype() == PACKAGE_TYPE_BAG;
  Cells& cells = isBag ? bag_ : depot_;
  const size_t count = std::min(static_cast<size_t>(answer.cell_size()), kMostCells);
  cells.clear();
  // All cells are made first, so that each entry below can go to the index it names, whatever the
  // order they come in.
  for (size_t i = 0; i < count; ++i) {
    cells.push_back(Cell::adopt(new GridItemData(emptyCell(i))));
  }
  for (const PackageCell& cell : answer.cell()) takeCell(cells, cell);
  if (!isBag) return;

  forgetBagLists();
  // These refer to the cell objects just dropped.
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
bool QNPackageModel::takeCell(Cells& cells, const PackageCell& update) {
  if (update.cellindex() >= cells.size()) {
    QNModel::writeToLogFile("no cell %u in a package of %zu", update.cellindex(), cells.size());
    return false;
  }
  // The object stays and only its content changes, because fastSale_, newEquips_ and gainedItems
  // refer to it.
  GridItemData& cell = *cells[update.cellindex()];
  const ItemOverview& item = update.item();
  const int32_t index = static_cast<int32_t>(update.cellindex());
  if (update.itemnum() == 0) {  // the message may still name what lay there
    static_cast<ItemInCell&>(cell) = emptyCell(update.cellindex());
  } else if (item.itemtype() == ITEM_TYPE_EQUIP) {
    cell.upadateById(update.itemnum(), index, item.itemtype(), item.equip());
  } else {
    cell.upadateById(update.itemnum(), index, item.itemtype(), item.props());
  }
  return true;
}

// The answer names the last index, not a number: with 20 cells and a last index of 24, cells 20 to
// 24 are added. An index already present adds nothing.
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
  // Emptied before filling, because the answer need not name a cell that has become empty.
  for (size_t i = 0; i < count; ++i) static_cast<ItemInCell&>(*cells[i]) = emptyCell(i);
  if (isBag) forgetBagLists();
  for (const PackageCell& cell : answer.cell()) {
    const bool isTaken = takeCell(cells, cell);
    // isTaken guards the index. The search keeps a cell named twice from being listed twice.
    if (isBag && isTaken && cells[cell.cellindex()]->holdsItem() && getIndexByBagDataIndex(cell.cellindex()) < 0) {
      occupied_.push_back(static_cast<int32_t>(cell.cellindex()));
    }
  }
}

// Tells gains from moves and losses by comparing counts before and after. One cell whose count
// doesn't rise makes the whole message count as no gain: when 5 pieces go from depot to bag, the
// depot's cell falls, so the bag's new pieces aren't announced.
void QNPackageModel::processAllUpdateCells(const CellsUpdateNotify& update) {
  // An empty bag means the full list of cells hasn't been taken in yet.
  if (bag_.empty()) {
    QNModel::writeToLogFile("ERROR:bag not inited!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!");
    return;
  }
  bool hasLost = false;
  const auto take = [&](Cells& cells, const PackageCell& cell) {
    if (!isItem(cell.item().itemtype())) return false;
    // Read before takeCell overwrites it. From 5 to 8 is a gain; from 5 to 5 already counts as a
    // loss.
    const uint32_t before = cell.cellindex() < cells.size() ? cells[cell.cellindex()]->count : 0;
    if (!takeCell(cells, cell)) return false;
    hasLost |= cell.itemnum() <= before;
    return true;
  };

  for (const PackageCell& cell : update.updateddepotcell()) take(depot_, cell);
  Cells changed;
  for (const PackageCell& cell : update.updatedbagcell()) {
    if (!take(bag_, cell)) continue;
    changed.push_back(bag_[cell.cellindex()]);
    updateShowBagData(changed.back(), update.putitemtopackagetype() == PUT_TO_PACKAGE_TYPE_2);
  }
  GuideEquipCanPut();
  // Emptied rather than returned early, so hintAtGains still runs, with an empty list.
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
  // smelt_ holds copies, which can't be found by identity, so the index decides.
  std::erase_if(smelt_, [index](const Cell& copy) { return copy->cellIndex == index; });
  std::erase(newEquips_, changed);
  if (!changed->holdsItem()) {
    std::erase(occupied_, index);
  } else if (getIndexByBagDataIndex(index) < 0) {
    // New arrivals go to the front: 4, 7 becomes 2, 4, 7 when cell 2 is filled. A cell that was
    // occupied before keeps its place.
    occupied_.insert(occupied_.begin(), index);
    if (isGain && changed->kind == ITEM_TYPE_EQUIP) newEquips_.push_back(changed);
  }
}

// --- equipment

// The slots of a master, also of one that the pet manager doesn't know yet.
QNPackageModel::Slots* QNPackageModel::findWorn(uint64_t masterId) {
  // The ids come from messages, so the map needs a limit; setPetIdList removes only those that
  // have been masters.
  constexpr size_t kMostKept = 4 * kMasters;
  const auto known = wornBy_.find(masterId);
  if (known != wornBy_.end()) return &known->second;
  if (wornBy_.size() < kMostKept) return &wornBy_.emplace(masterId, emptySlots()).first->second;
  QNModel::writeToLogFile("too many who wear equipment");
  return nullptr;
}

void QNPackageModel::takeEquip(const EquipUpdateNotify& update) {
  const int slot = update.equiptype() - 1;
  // As in the bag, the message may still name what has gone.
  const EquipDetail& piece = update.itemnum() == 0 ? EquipDetail::default_instance() : update.item();
  // Changes the slot's own object, so worn_ shows it at once if this master is the one shown.
  if (const Slots* worn = findWorn(update.masterid())) {
    (*worn)[static_cast<size_t>(slot)]->upadateById(update.itemnum(), slot, ITEM_TYPE_EQUIP, piece);
  }
}

// Slots that the answer doesn't name keep what they hold, and a piece of no known slot type is
// passed over without ending the loop.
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
  // Orders are places in the list, so they mean nothing once the goods have changed.
  mysteryOrders_.clear();
  mysteryRefreshHour_ = answer.nextrefreshtime();
  mysteryRefreshCost_ = answer.refreshgoldcost();
  post(kMysteryGoodsCame);
}

// The answer names the item, not its place; and an order that was refused is never answered.
void QNPackageModel::takeMysteryPurchase(uint32_t cfgId) {
  if (mysteryOrders_.empty()) return;
  // Each order is a place, compared through the id of the goods there. With orders for places 3
  // and 1 holding items 70 and 80, an answer for 80 marks place 1; one for 90 matches neither and
  // falls back to the first, place 3.
  auto order = std::ranges::find(mysteryOrders_, cfgId, [this](uint32_t place) { return getMysteryItemId(place); });
  if (order == mysteryOrders_.end()) order = mysteryOrders_.begin();
  if (GridItemData* goods = getMysteryItemData(*order)) goods->extra = ItemInCell::kBought;
  mysteryOrders_.erase(order);
  post(kMysteryGoodsBought);
}
