/*
 * Answers the requests about a role's bag and depot: showing, sorting and enlarging them, moving,
 * dropping and using items, selling, smelting and merging gems. Handlers that take, add or move
 * single items work through a Packages, which tells the game of the changes with tell() once every
 * step has worked, or takes them back with undo() when a later step fails. Helpers that return
 * false have already put the refusal into the reply, so their callers just stop. fitOut and
 * advance stock the packages without any request.
 */
#include "practice/server/Items.h"

#include <algorithm>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/handlers/Equipment.h"
#include "practice/server/handlers/Pets.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

enum Refusal {
  kDepotFull = 0x6004,
  kHighestGem = 0xE002,
};

constexpr uint32_t kFirstCells = 48;
// A count, so the highest index a cell can have is 159.
constexpr uint32_t kMostCells = 160;
constexpr uint32_t kCellPrice = 2;  // in gold
constexpr uint32_t kSmeltAward = 320010;

// Every type but the depot means the bag.
Package& packageOf(World& world, EPackageType type) {
  return type == PACKAGE_TYPE_DEPOT ? world.things().depot : world.things().bag;
}

// --- the packages

void allCells(const CltMsg& request, World& world, Reply& reply) {
  // Empty cells are sent as well, unlike in arrange.
  const EPackageType type = request.msgbody().allcellsqry().packagetype();
  AllCellsQryRsp& answer = *reply.add().mutable_allcellsqry();
  answer.set_packagetype(type);
  for (const PackageCell& cell : packageOf(world, type)) *answer.add_cell() = cell;
}

// Equipment first, then props, each by what it is.
void arrange(const CltMsg& request, World& world, Reply& reply) {
  const EPackageType type = request.msgbody().arrangepackage().packagetype();
  Package& package = packageOf(world, type);
  // The parts are compared from left to right. False sorts before true, so the empty cells end up
  // last. An item has either an equipment id or a props id and the unset one reads as 0, so their
  // sum is the id that counts.
  const auto order = [](const PackageCell& cell) {
    const ItemOverview& item = cell.item();
    return std::tuple(cell.itemnum() == 0, item.itemtype(), item.equip().confid() + item.props().confid());
  };
  // Whole cells change places and carry their old index along, so the loop below has to number
  // them anew. Being stable, the sort leaves several stacks of one item in the order they had.
  std::ranges::stable_sort(package, {}, order);
  ArrangePackageRsp& answer = *reply.add().mutable_arrangepackage();
  answer.set_packagetype(type);
  answer.set_numallcells(static_cast<uint32_t>(package.size()));
  for (uint32_t i = 0; i < package.size(); ++i) {
    package[i].set_cellindex(i);
    if (package[i].itemnum() > 0) *answer.add_cell() = package[i];
  }
}

// The request names the last cell to be opened, not how many. With 48 cells open and a wish for
// index 59, that is 59 + 1 - 48 = 12 cells, or 24 gold.
void buyCells(const CltMsg& request, World& world, Reply& reply) {
  const ActivateCellsRqst& wish = request.msgbody().activatecells();
  Package& package = packageOf(world, wish.packagetype());
  const auto open = static_cast<uint32_t>(package.size());
  // This has to come before the price: an index below the open cells would make the unsigned
  // subtraction wrap round.
  if (wish.lastcellindex() >= kMostCells || wish.lastcellindex() < open) return reply.refuse(kNotUsable);
  if (!pay(world, reply, ROLE_ATTR_GOLD, (wish.lastcellindex() + 1 - open) * kCellPrice)) return;
  openCells(package, wish.lastcellindex() + 1);
  ActivateCellsRsp& answer = *reply.add().mutable_activatecells();
  answer.set_resultcode(0);
  answer.set_packagetype(wish.packagetype());
  answer.set_lastcellindex(wish.lastcellindex());
}

void drop(const CltMsg& request, World& world, Reply& reply) {
  const DropItemsRqst& wish = request.msgbody().dropitems();
  Packages packages(world, reply);
  if (!packages.take(packageOf(world, wish.packagetype()), wish.cellindex(), wish.itemnum())) {
    return reply.refuse(kTooFewItems);
  }
  packages.tell();
  reply.add().mutable_dropitems()->set_resultcode(0);
}

void drag(const CltMsg& request, World& world, Reply& reply) {
  const DragBetweenCellsRqst& wish = request.msgbody().dragbetweencells();
  Package& package = packageOf(world, wish.packagetype());
  Packages packages(world, reply);
  // The source has to hold something, but the target may be empty; the swap is then a plain move.
  if (!packages.find(package, wish.srccellindex()) || wish.dstcellindex() >= package.size()) {
    return reply.refuse(kNothingThere);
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
  if (!packages.find(from, wish.srccellindex())) return reply.refuse(kNothingThere);
  uint32_t target = wish.dstcellindex();
  // A target outside the other package asks for any free cell. findFree gives an index past the
  // end when there is none, which the second test catches. A target inside the package may be
  // occupied, and then the two cells trade places.
  if (target >= to.size()) target = packages.findFree(to);
  if (target >= to.size()) return reply.refuse(toDepot ? kDepotFull : kBagIsFull);
  packages.swap(from, wish.srccellindex(), to, target);
  packages.tell();
  reply.add().mutable_moveitemsbagdepot()->set_resultcode(0);
}

// --- using

bool useUp(World& world, Reply& reply, uint32_t cell) {
  constexpr uint32_t kPetEgg = 8;
  // The row is looked up while the item is still in its cell; its id is needed again below, when
  // the cell may be empty.
  const TableRow& row = rowOf(world.things().bag[cell]);
  if (row.number("can_use") == 0) return reply.deny(kNotUsable);
  if (world.role().level() < row.number("role_level_limit")) return reply.deny(kLevelTooLow);
  if (row.number("type") == kPetEgg && !hatch(world, reply, row.number("pet_use"))) return false;

  // The item is taken after its awards have been given, so a refusal, for want of room for
  // instance, doesn't use it up.
  if (!give(world, reply, awardsOfList(row.number("use_award")))) return false;
  Packages packages(world, reply);
  packages.take(world.things().bag, cell, 1);
  packages.tell();
  // Other features act on this: the occult sciences learn from a book when they hear that it has
  // been used.
  announce(world, reply, {Deed::kUsedItem, row.id});
  return true;
}

void use(const CltMsg& request, World& world, Reply& reply) {
  const UseItemRqst& wish = request.msgbody().useitem();
  const PackageCell* cell = Packages(world, reply).find(world.things().bag, wish.cellindex());
  if (!cell) return reply.refuse(kNothingThere);
  // Checked for both branches, although useUp has no need of the unit.
  if (!world.findOwnUnit(wish.masterid())) return reply.refuse(kNoSuchRole);
  const bool isEquip = cell->item().itemtype() == ITEM_TYPE_EQUIP;
  const bool done =
      isEquip ? wear(world, reply, wish.cellindex(), wish.masterid()) : useUp(world, reply, wish.cellindex());
  if (done) reply.add().mutable_useitem()->set_resultcode(0);
}

// --- selling and smelting

// Takes all or nothing, and gives for each piece what its row has in that column.
bool exchange(const CltMsg& request, World& world, Reply& reply, const char* column, ERoleAttrType currency) {
  // Selling and smelting both send their lots in this part of the request.
  const auto& lots = request.msgbody().sellpackageitems().info();
  Packages packages(world, reply);
  int64_t worth = 0;
  for (const auto& lot : lots) {
    // The worth is read before the take, which may empty the cell. When there is no such cell
    // nothing is added, and the take below fails. Three pieces at 20 each add 60.
    const PackageCell* cell = packages.find(world.things().bag, lot.cellindex());
    if (cell) worth += int64_t{rowOf(*cell).number(column)} * lot.itemnum();
    if (packages.take(world.things().bag, lot.cellindex(), lot.itemnum())) continue;
    // Lots taken before this one go back too, so if the second of three fails, the first is in the
    // bag again and nothing has been gained.
    packages.undo();
    return reply.deny(kTooFewItems);
  }
  if (lots.empty()) return reply.deny(kTooFewItems);
  packages.tell();
  gain(world, reply, currency, worth);
  return true;
}

void sell(const CltMsg& request, World& world, Reply& reply) {
  if (!exchange(request, world, reply, "sell_price", ROLE_ATTR_COPPER)) return;
  reply.add().mutable_buyitemsfromnpcshop()->set_resultcode(0);
}

void smelt(const CltMsg& request, World& world, Reply& reply) {
  if (!exchange(request, world, reply, "drop_point", ROLE_ATTR_MELT)) return;
  reply.add();
}

// One for each time that the points hold the threshold.
void meltAwards(const CltMsg&, World& world, Reply& reply) {
  const uint32_t price = globalParam("GemPoint");
  // Whole division: with a threshold of 100, 250 points give two awards, and 50 points stay for
  // the next time.
  const uint32_t count = world.role().melt() / price;
  if (count == 0) return reply.refuse(kNotUsable);
  const Award award{Award::kProps, kSmeltAward, count};
  // The points go after the award has been given, so a refusal costs none.
  if (!give(world, reply, {award})) return;
  // The price is made signed before the minus; negating it as an unsigned number would wrap round
  // to a huge gain.
  gain(world, reply, ROLE_ATTR_MELT, -int64_t{price} * count);
  *reply.add().mutable_meltawards()->add_items() = toMessage(award);
}

// --- gems

void mergeGems(const CltMsg& request, World& world, Reply& reply) {
  Packages packages(world, reply);
  // The cell just tells which kind of gem is meant. The gems themselves are taken by their id, not
  // from this cell by its index.
  const PackageCell* cell =
      packages.find(world.things().bag, request.msgbody().upgradegemlevelfrompackagerqst().cellindex());
  if (!cell) return reply.refuse(kNothingThere);
  const uint32_t source = cell->item().props().confid();
  const TableRow& gem = gemRowOf(source);
  const Table& props = table("props_attr_config.cfg");
  // The column holds a gemID, not the id of a props row, so the next gem has to be searched for;
  // what goes into the bag is the id of the row found.
  const auto result = std::ranges::find(props, gem.number("new_gem_after_polish"),
                                        [](const TableRow& row) { return row.number("gemID"); });
  // The test for 0 is needed besides the search, as 0 would match any row whose gemID is 0.
  if (gem.number("new_gem_after_polish") == 0 || result == props.end()) return reply.refuse(kHighestGem);
  if (!packages.take(source, gem.number("shengji_gem_num"))) return reply.refuse(kTooFewItems);
  // Added after the take, so that a cell the old gems have left can hold the new one.
  if (!packages.add(ITEM_TYPE_PROPS, result->id, 1)) {
    packages.undo();
    return reply.refuse(kBagIsFull);
  }
  // Payment comes last because the packages can be undone, while copper already paid would have to
  // be given back. pay puts its own refusal into the reply.
  if (!pay(world, reply, ROLE_ATTR_COPPER, gem.number("shengji_cost_num"))) return packages.undo();
  packages.tell();
  reply.add().mutable_upgradegemlevelfrompackagersp()->set_confid(result->id);
  announce(world, reply, {Deed::kMergedGems});
}

// A gift pack, pills, iron, and a first pet's token with what it eats.
void fitOut(World& world) {
  // The cells have to be open before anything is stocked in them.
  openCells(world.things().bag, kFirstCells);
  openCells(world.things().depot, kFirstCells);
  constexpr std::pair<uint32_t, uint32_t> props[] = {{2201, 1}, {2001, 5}, {2101, 20}, {4111, 1}, {5111, 10}};
  for (const auto& [id, count] : props) stock(world, ITEM_TYPE_PROPS, id, count);
}

// A larger bag; something better to put on and something for a pet; materials, gems, an egg and a book.
void advance(World& world) {
  // The total, not an addition: the bag grows from 48 cells to 120.
  openCells(world.things().bag, 120);
  for (const uint32_t piece : {30133, 10121, 10231, 20332}) stock(world, ITEM_TYPE_EQUIP, piece, 1);
  stock(world, ITEM_TYPE_PROPS, 2101, 400);
  for (const uint32_t material : {2102, 2103}) stock(world, ITEM_TYPE_PROPS, material, 79);
  for (const uint32_t gem : {3111, 3121, 3131, 3141}) stock(world, ITEM_TYPE_PROPS, gem, 9);
  for (const uint32_t one : {5132, 1100001}) stock(world, ITEM_TYPE_PROPS, one, 1);
}

}  // namespace

extern const Feature items = {
    .answers =
        {
            {CS_MSG_ALL_CELLS_QRY, allCells},
            {CS_MSG_ARRANGE_PACKAGE, arrange},
            {CS_MSG_ACTIVATE_CELLS, buyCells},
            {CS_MSG_DROP_ITEMS, drop},
            {CS_MSG_DRAG_BETWEEN_CELLS, drag},
            {CS_MSG_MOVE_ITEMS_BAG_DEPOT, moveToOther},
            {CS_MSG_USE_ITEM, use},
            {CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE, mergeGems},
            {CS_MSG_SELL_PACKAGE_ITEMS, sell},
            {CS_MSG_SMELT, smelt},
            {CS_MSG_MELT_AWARDS, meltAwards},
        },
    .created = fitOut,
    .advanced = advance,
};

}  // namespace practice::handlers
