/*
 * Lets a role plant, treat and pick fruits and raise the tree that bears them. The table at the
 * end leads each request to its handler, and the handlers share the role's Farm record. A fruit
 * stores the moment it ripens, so nothing has to count down: plant sets that moment, treat moves
 * it earlier, and pick compares it with the world's clock. Goods are taken or given before the
 * farm itself changes, so a refusal leaves the tree as it was.
 */
#include <algorithm>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Gifts.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kNoRoom = ERROR_FARM_INFO_1A001;
constexpr int kNoSuchFruit = ERROR_FARM_INFO_1A002;
constexpr int kTreatedBefore = ERROR_FARM_INFO_1A003;
constexpr int kNothingRipe = ERROR_FARM_INFO_1A004;
constexpr int kFullyGrown = ERROR_FARM_INFO_1A005;
constexpr uint32_t kLevelRows = 1010;  // plus the level

FruitInfo describe(const World& world, const Farm::Fruit& fruit) {
  FruitInfo info;
  info.set_fruittype(fruit.type);
  info.set_fruitstate(fruit.state);
  // The client gets the time left, not the moment. With ripeAt 100 and the clock at 130 the
  // difference is -30, which would turn into a huge unsigned number, so it is held at 0.
  info.set_ripeleavetime(static_cast<uint32_t>(std::max<int64_t>(fruit.ripeAt - world.now(), 0)));
  return info;
}

void tellFruit(World& world, Reply& reply, size_t index) {
  FruitOperateRsp& answer = *reply.add().mutable_fruitoperatersp();
  answer.set_fruitidx(static_cast<uint32_t>(index));
  *answer.mutable_info() = describe(world, world.ofRole<Farm>().fruits[index]);
}

void query(const CltMsg&, World& world, Reply& reply) {
  const Farm& tree = world.ofRole<Farm>();
  RetFarmInfoRsp& answer = *reply.add().mutable_plyfarminforsp();
  answer.set_treelevel(tree.level);
  for (const Farm::Fruit& fruit : tree.fruits) *answer.add_info() = describe(world, fruit);
}

void plant(const CltMsg& request, World& world, Reply& reply) {
  Farm& tree = world.ofRole<Farm>();
  const TableRow& kind = table("farm_total.pbd")[request.msgbody().createnewfruit().fruittype()];
  if (!kind) return reply.refuse(kNoSuchFruit);
  // The level is also the number of places: a tree of level 3 takes a third fruit and refuses a
  // fourth.
  if (tree.fruits.size() >= tree.level) return reply.refuse(kNoRoom);
  tree.fruits.push_back({kind.id, FRUIT_STATE_WATERED, world.now() + kind.number("seconds")});
  tellFruit(world, reply, tree.fruits.size() - 1);
}

void treat(const CltMsg& request, World& world, Reply& reply) {
  const BeginWaterFertRqst& wish = request.msgbody().beginwaterfertrqst();
  Farm& tree = world.ofRole<Farm>();
  const Table& treatments = table("farm_consumption.pbd");
  // The wished state has to equal the state of one row, so a mixture of bits that no row has finds
  // nothing.
  const auto treatment =
      std::ranges::find(treatments, wish.fruitstate(), [](const TableRow& row) { return row.number("state"); });
  // Both tests must come before the fruit and the row are used, since the index is the client's
  // and the search may have reached the end.
  if (wish.fruitidx() >= tree.fruits.size() || treatment == treatments.end()) return reply.refuse(kNoSuchFruit);
  Farm::Fruit& fruit = tree.fruits[wish.fruitidx()];
  // A mask of the states that rule this treatment out: with state 5 and a mask of 4, 5 & 4 is 4,
  // and the request is refused before an item is spent.
  if (fruit.state & treatment->number("not_after")) return reply.refuse(kTreatedBefore);
  Packages packages(world, reply);
  if (!packages.take(treatment->number("item_id"), 1)) return reply.refuse(kTooFewItems);
  packages.tell();
  fruit.state |= wish.fruitstate();
  // This may put the moment into the past; the fruit is then ripe at once and describe reports 0.
  fruit.ripeAt -= treatment->number("seconds");
  tellFruit(world, reply, wish.fruitidx());
}

void pick(const CltMsg&, World& world, Reply& reply) {
  Farm& tree = world.ofRole<Farm>();
  const auto isRipe = [&](const Farm::Fruit& fruit) { return fruit.ripeAt <= world.now(); };
  Awards harvest;
  for (const Farm::Fruit& fruit : tree.fruits) {
    if (!isRipe(fruit)) continue;
    for (const Award& award : awardsOfBundle(table("farm_total.pbd")[fruit.type].number("award")))
      harvest.push_back(award);
  }
  if (harvest.empty()) return reply.refuse(kNothingRipe);
  // The ripe fruits are still on the tree here. If the awards can't be given, they stay and can be
  // picked later.
  if (!give(world, reply, harvest)) return;
  // The same test that chose the awards now removes the fruits, and the number removed goes into
  // the announcement.
  const auto picked = static_cast<uint32_t>(std::erase_if(tree.fruits, isRipe));
  PickFruitRsp& answer = *reply.add().mutable_pickfruitrsp();
  for (const Farm::Fruit& fruit : tree.fruits) *answer.add_info() = describe(world, fruit);
  for (const Award& award : harvest) *answer.add_items() = toMessage(award);
  announce(world, reply, {Deed::kPickedFruit, 0, picked});
}

void upgrade(const CltMsg&, World& world, Reply& reply) {
  Farm& tree = world.ofRole<Farm>();
  // The row of the present level holds the price of the next step, so level 3 reads row 1013. A
  // missing row means that the tree can't grow further.
  const TableRow& step = table("farm_tree.pbd")[kLevelRows + tree.level];
  if (!step) return reply.refuse(kFullyGrown);
  if (!pay(world, reply, ROLE_ATTR_GOLD, step.number("consYBNum"))) return;
  reply.add().mutable_upgradetreersp()->set_treelevel(++tree.level);
}

void advance(World& world) {
  world.ofRole<Farm>().level = 3;
  for (const TableRow& row : table("farm_consumption.pbd")) stock(world, ITEM_TYPE_PROPS, row.number("item_id"), 5);
}

}  // namespace

extern const Feature farm = {
    .answers =
        {
            {CS_MSG_FARM_INFO_QRY, query},
            {CS_MSG_CREATE_NEW_FRUIT, plant},
            {CS_MSG_WATER_FERT, treat},
            {CS_MSG_PICK_FRUIT, pick},
            {CS_MSG_UPGRADE_TREE, upgrade},
        },
    .advanced = advance,
};

}  // namespace practice::handlers
