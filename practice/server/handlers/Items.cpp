#include "practice/server/Items.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Player.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

enum Refusal {
  levelTooLow = 0x1008,
  noSuchEquip = 0x4001,
  wrongJob = 0x4002,
  fullyImproved = 0x4003,
  bagFull = kBagIsFull,
  nothingThere = 0x6002,
  depotFull = 0x6004,
  tooFew = 0x7001,
  notUsable = 0x7002,
};

constexpr uint32_t mostCells = 96;
constexpr uint32_t cellPrice = 2;  // in gold
constexpr uint32_t iron = 2101;

Package& packageOf(World& world, EPackageType type) {
  return type == PACKAGE_TYPE_DEPOT ? world.things().depot : world.things().bag;
}

EquipDetail* findWorn(World& world, uint64_t master, int slot) {
  auto& worn = world.things().worn[master];
  const auto equip = worn.find(slot);
  return equip == worn.end() ? nullptr : &equip->second;
}

void tellSlot(World& world, Reply& reply, uint64_t master, int slot) {
  EquipUpdateNotify& news = *reply.add(CS_MSG_EQUIP_UPDATE).mutable_equipupdate();
  news.set_masterid(master);
  news.set_equiptype(static_cast<EEquipType>(slot));
  const EquipDetail* equip = findWorn(world, master, slot);
  news.set_itemnum(equip ? 1 : 0);
  if (equip) *news.mutable_item() = *equip;
}

// --- the packages

void allCells(const CltMsg& request, World& world, Reply& reply) {
  const EPackageType type = request.msgbody().allcellsqry().packagetype();
  AllCellsQryRsp& answer = *reply.add().mutable_allcellsqry();
  answer.set_packagetype(type);
  for (const PackageCell& cell : packageOf(world, type)) *answer.add_cell() = cell;
}

// Equipment first, then props, each by what it is.
void arrange(const CltMsg& request, World& world, Reply& reply) {
  const EPackageType type = request.msgbody().arrangepackage().packagetype();
  Package& package = packageOf(world, type);
  const auto order = [](const PackageCell& cell) {
    const ItemOverview& item = cell.item();
    return std::tuple(cell.itemnum() == 0, item.itemtype(), item.equip().confid() + item.props().confid());
  };
  std::ranges::stable_sort(package, {}, order);
  ArrangePackageRsp& answer = *reply.add().mutable_arrangepackage();
  answer.set_packagetype(type);
  answer.set_numallcells(static_cast<uint32_t>(package.size()));
  for (uint32_t i = 0; i < package.size(); ++i) {
    package[i].set_cellindex(i);
    if (package[i].itemnum() > 0) *answer.add_cell() = package[i];
  }
}

void openCells(const CltMsg& request, World& world, Reply& reply) {
  const ActivateCellsRqst& wish = request.msgbody().activatecells();
  Package& package = packageOf(world, wish.packagetype());
  const auto open = static_cast<uint32_t>(package.size());
  if (wish.lastcellindex() >= mostCells || wish.lastcellindex() < open) return reply.refuse(notUsable);
  if (!pay(world, reply, ROLE_ATTR_GOLD, (wish.lastcellindex() + 1 - open) * cellPrice)) return;
  for (uint32_t i = open; i <= wish.lastcellindex(); ++i) {
    package.emplace_back().set_cellindex(i);
    package.back().set_itemnum(0);
  }
  ActivateCellsRsp& answer = *reply.add().mutable_activatecells();
  answer.set_resultcode(0);
  answer.set_packagetype(wish.packagetype());
  answer.set_lastcellindex(wish.lastcellindex());
}

void drop(const CltMsg& request, World& world, Reply& reply) {
  const DropItemsRqst& wish = request.msgbody().dropitems();
  Packages packages(world, reply);
  if (!packages.take(packageOf(world, wish.packagetype()), wish.cellindex(), wish.itemnum())) {
    return reply.refuse(tooFew);
  }
  packages.tell();
  reply.add().mutable_dropitems()->set_resultcode(0);
}

void drag(const CltMsg& request, World& world, Reply& reply) {
  const DragBetweenCellsRqst& wish = request.msgbody().dragbetweencells();
  Package& package = packageOf(world, wish.packagetype());
  Packages packages(world, reply);
  if (!packages.find(package, wish.srccellindex()) || wish.dstcellindex() >= package.size()) {
    return reply.refuse(nothingThere);
  }
  packages.swap(package, wish.srccellindex(), package, wish.dstcellindex());
  packages.tell();
  reply.add().mutable_dragbetweencells()->set_resultcode(0);
}

// Always the whole cell.
void moveToOther(const CltMsg& request, World& world, Reply& reply) {
  const MoveItemsBagDepotRqst& wish = request.msgbody().moveitemsbagdepot();
  const bool toDepot = wish.srcpackagetype() == PACKAGE_TYPE_BAG;
  Package& from = packageOf(world, wish.srcpackagetype());
  Package& to = packageOf(world, toDepot ? PACKAGE_TYPE_DEPOT : PACKAGE_TYPE_BAG);
  Packages packages(world, reply);
  if (!packages.find(from, wish.srccellindex())) return reply.refuse(nothingThere);
  uint32_t target = wish.dstcellindex();
  if (target >= to.size()) target = packages.findFree(to);
  if (target >= to.size()) return reply.refuse(toDepot ? depotFull : bagFull);
  packages.swap(from, wish.srccellindex(), to, target);
  packages.tell();
  reply.add().mutable_moveitemsbagdepot()->set_resultcode(0);
}

// --- using and wearing

bool wear(World& world, Reply& reply, Packages& packages, uint32_t cell, uint64_t masterId) {
  const EquipDetail equip = world.things().bag[cell].item().equip();
  const RoleQryRsp* master = world.findUnit(masterId);
  if (!master || jobOf(equip.confid()) != static_cast<uint32_t>(master->job())) return reply.refuse(wrongJob), false;
  if (master->level() < levelOf(equip.confid())) return reply.refuse(levelTooLow), false;
  const int slot = slotOf(equip.confid());
  auto& worn = world.things().worn[masterId];
  packages.take(world.things().bag, cell, 1);
  if (const auto old = worn.extract(slot)) packages.add(old.mapped(), cell);
  worn[slot] = equip;
  packages.tell();
  tellSlot(world, reply, masterId, slot);
  return true;
}

// The first outfit for the job of the role. False when there is no room for all of it.
bool openGift(World& world, Packages& packages) {
  const RoleQryRsp* role = world.roles.find(world.roles.playing);
  const uint32_t job = role ? static_cast<uint32_t>(role->job()) : 1;
  for (const uint32_t slot : {3u, 4u, 6u}) {
    if (!packages.add(ITEM_TYPE_EQUIP, 10001 + job * 100 + slot * 10, 1)) return false;
  }
  return true;
}

void use(const CltMsg& request, World& world, Reply& reply) {
  constexpr uint32_t staminaPill = 2001, wisdomPill = 2002, firstGift = 2201;
  const UseItemRqst& wish = request.msgbody().useitem();
  Things& things = world.things();
  Packages packages(world, reply);
  const PackageCell* cell = packages.find(things.bag, wish.cellindex());
  if (!cell) return reply.refuse(nothingThere);
  if (cell->item().itemtype() == ITEM_TYPE_EQUIP) {
    if (!wear(world, reply, packages, wish.cellindex(), wish.masterid())) return;
  } else {
    const uint32_t props = cell->item().props().confid();
    if (props != staminaPill && props != wisdomPill && props != firstGift) return reply.refuse(notUsable);
    const Things before = things;
    packages.take(things.bag, wish.cellindex(), 1);
    if (props == firstGift && !openGift(world, packages)) {
      things = before;
      return reply.refuse(bagFull);
    }
    if (props == staminaPill) gain(world, reply, ROLE_ATTR_TILI, 20);
    if (props == wisdomPill) gain(world, reply, ROLE_ATTR_EXP, 1000);
    packages.tell();
  }
  reply.add().mutable_useitem()->set_resultcode(0);
}

void takeOff(const CltMsg& request, World& world, Reply& reply) {
  const TakeOffEquipRqst& wish = request.msgbody().takeoffequip();
  const EquipDetail* equip = findWorn(world, wish.masterid(), wish.equiptype());
  if (!equip) return reply.refuse(noSuchEquip);
  Packages packages(world, reply);
  if (!packages.add(*equip, wish.dstcellindex())) return reply.refuse(bagFull);
  world.things().worn[wish.masterid()].erase(wish.equiptype());
  packages.tell();
  tellSlot(world, reply, wish.masterid(), wish.equiptype());
  reply.add().mutable_takeoffequip()->set_resultcode(0);
}

void allWorn(const CltMsg&, World& world, Reply& reply) {
  auto& list = *reply.add().mutable_roleandpetallequipinfo();
  for (const auto& [master, worn] : world.things().worn) {
    AllBodyEquipsQryRsp& one = *list.add_roleandpetallequipinfo();
    one.set_masterid(master);
    for (const auto& [slot, equip] : worn) *one.add_item() = equip;
  }
}

// --- making equipment better

void improve(const CltMsg& request, World& world, Reply& reply) {
  constexpr uint32_t highest = 5;
  const ImproveEquipRqst& wish = request.msgbody().improveequip();
  EquipDetail* equip = findWorn(world, wish.masterid(), wish.equiptype());
  if (!equip) return reply.refuse(noSuchEquip);
  if (equip->improvelevel() >= highest) return reply.refuse(fullyImproved);
  const uint32_t level = equip->improvelevel() + 1;
  if (!pay(world, reply, ROLE_ATTR_COPPER, 100 * level * levelOf(equip->confid()))) return;
  equip->set_improvelevel(level);
  tellSlot(world, reply, wish.masterid(), wish.equiptype());
  reply.add().mutable_improveequip()->set_resultcode(0);
  announce(world, reply, {Deed::kStrengthened});
}

void upgrade(const CltMsg& request, World& world, Reply& reply) {
  constexpr uint32_t nextTier = 10001, highestTier = 3;
  const UpgradeEquipRqst& wish = request.msgbody().upgradeequip();
  EquipDetail* equip = findWorn(world, wish.masterid(), wish.equiptype());
  if (!equip) return reply.refuse(noSuchEquip);
  const uint32_t tier = equip->confid() / 10000;
  if (tier >= highestTier) return reply.refuse(fullyImproved);
  Packages packages(world, reply);
  if (!packages.take(iron, tier * 5)) return reply.refuse(tooFew);
  equip->set_confid(equip->confid() + nextTier);
  packages.tell();
  tellSlot(world, reply, wish.masterid(), wish.equiptype());
  reply.add().mutable_upgradeequip()->set_resultcode(0);
}

// --- selling and smelting

// Takes all or nothing; answers what the things are worth in a shop, -1 when something isn't there.
int64_t takeAll(World& world, Packages& packages, const SellPackageItemsRqst& wish) {
  const Things before = world.things();
  int64_t worth = 0;
  for (const auto& info : wish.info()) {
    const PackageCell* cell = packages.find(world.things().bag, info.cellindex());
    const ItemOverview item = cell ? cell->item() : ItemOverview();
    if (!packages.take(world.things().bag, info.cellindex(), info.itemnum())) {
      world.things() = before;
      return -1;
    }
    const uint32_t cfgId = item.itemtype() == ITEM_TYPE_EQUIP ? item.equip().confid() : item.props().confid();
    worth += int64_t{priceOf(item.itemtype(), cfgId)} / 4 * info.itemnum();
  }
  return worth;
}

void sell(const CltMsg& request, World& world, Reply& reply) {
  Packages packages(world, reply);
  const int64_t worth = takeAll(world, packages, request.msgbody().sellpackageitems());
  if (worth < 0) return reply.refuse(tooFew);
  packages.tell();
  gain(world, reply, ROLE_ATTR_COPPER, worth);
  reply.add().mutable_buyitemsfromnpcshop()->set_resultcode(0);
}

void smelt(const CltMsg& request, World& world, Reply& reply) {
  Packages packages(world, reply);
  const int64_t worth = takeAll(world, packages, request.msgbody().sellpackageitems());
  if (worth < 0 || request.msgbody().sellpackageitems().info().empty()) return reply.refuse(tooFew);
  packages.tell();
  gain(world, reply, ROLE_ATTR_MELT, worth / 25 + 1);
  reply.add();
}

void meltAwards(const CltMsg&, World& world, Reply& reply) {
  constexpr uint32_t price = 10, gem = 3111;
  const RoleQryRsp* role = world.roles.find(world.roles.playing);
  Packages packages(world, reply);
  if (!role || role->melt() < price) return reply.refuse(notUsable);
  if (!packages.add(ITEM_TYPE_PROPS, gem, 1)) return reply.refuse(bagFull);
  gain(world, reply, ROLE_ATTR_MELT, -int64_t{price});
  packages.tell();
  SingleAwardItem& award = *reply.add().mutable_meltawards()->add_items();
  award.set_itemcfgid(gem);
  award.set_count(1);
  award.set_type(ITEM_TYPE_PROPS);
}

// Dressed, with something better to put on, and materials.
void advance(World& world) {
  Things& things = world.things();
  for (uint32_t slot = 1; slot <= 6; ++slot) {
    EquipDetail& piece = things.worn[world.roles.playing][static_cast<int>(slot)];
    piece.set_confid(20102 + slot * 10);
    piece.set_instid(things.nextId++);
    piece.set_improvelevel(slot);
    piece.set_compoundpoint(0);
  }
  for (const uint32_t piece : {30133, 10121, 10231}) stock(world, ITEM_TYPE_EQUIP, piece, 1);
  for (const uint32_t material : {2101, 2102, 2103}) stock(world, ITEM_TYPE_PROPS, material, 79);
  for (const uint32_t gem : {3111, 3121, 3131}) stock(world, ITEM_TYPE_PROPS, gem, 9);
}

}  // namespace

extern const Feature items = {
    .answers =
        {
            {CS_MSG_ALL_CELLS_QRY, allCells},
            {CS_MSG_ARRANGE_PACKAGE, arrange},
            {CS_MSG_ACTIVATE_CELLS, openCells},
            {CS_MSG_DROP_ITEMS, drop},
            {CS_MSG_DRAG_BETWEEN_CELLS, drag},
            {CS_MSG_MOVE_ITEMS_BAG_DEPOT, moveToOther},
            {CS_MSG_USE_ITEM, use},
            {CS_MSG_TAKE_OFF_EQUIP, takeOff},
            {CS_MSG_ROLE_AND_PET_ALL_EQUIP, allWorn},
            {CS_MSG_IMPROVE_EQUIP, improve},
            {CS_MSG_UPGRADE_EQUIP, upgrade},
            {CS_MSG_SELL_PACKAGE_ITEMS, sell},
            {CS_MSG_SMELT, smelt},
            {CS_MSG_MELT_AWARDS, meltAwards},
        },
    .advanced = advance,
};

}  // namespace practice::handlers
