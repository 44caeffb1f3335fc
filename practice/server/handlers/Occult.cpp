// The occult sciences: learnt by using their books, raised for potential. The levels of the science in slot n are the
// rows of "teamskill.cfg" from (n + 1) * 1000 + 1 on.
#include <array>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Tables.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

enum Refusal { kNotLearnt = 0x30001, kHighestLevel = 0x30002 };
constexpr uint32_t kBookType = 10;

struct Sciences {
  std::array<uint32_t, 6> ids{};  // 0: not learnt
};

const TableRow& levelOf(uint32_t id) { return table("teamskill.cfg")[id]; }

// They help the whole team.
void addValues(World& world, uint64_t /*unitId*/, Values& values) {
  for (const uint32_t id : world.ofRole<Sciences>().ids) {
    values[levelOf(id).number("attribute_type")] += levelOf(id).number("attribute_quantity");
  }
}

void describe(World& world, uint32_t slot, TeamMysteryInfo& info) {
  info.set_index(slot);
  info.set_mysteryid(world.ofRole<Sciences>().ids[slot]);
}

void describeAll(World& world, SvrMsgBody& body) {
  for (uint32_t slot = 0; slot < world.ofRole<Sciences>().ids.size(); ++slot) {
    describe(world, slot, *body.mutable_allteammysteryrsp()->add_mysteryinfo());
  }
}

void setLevel(World& world, Reply& reply, uint32_t slot, uint32_t id) {
  world.ofRole<Sciences>().ids[slot] = id;
  updateValues(world, reply);
}

void list(const CltMsg&, World& world, Reply& reply) { describeAll(world, reply.add()); }

void raise(const CltMsg& request, World& world, Reply& reply) {
  const uint32_t slot = request.msgbody().upteammysteryqry().index();
  const auto& ids = world.ofRole<Sciences>().ids;
  if (slot >= ids.size() || ids[slot] == 0) return reply.refuse(kNotLearnt);
  if (!levelOf(ids[slot] + 1)) return reply.refuse(kHighestLevel);
  if (!pay(world, reply, ROLE_ATTR_POTENTIAL, levelOf(ids[slot]).number("cost_quantity"))) return;
  setLevel(world, reply, slot, ids[slot] + 1);
  describe(world, slot, *reply.add().mutable_upteammysteryrsp()->mutable_mysteryinfo());
}

// A book's id tells its slot.
void noticeBook(World& world, Reply& reply, const Deed& deed) {
  if (deed.kind != Deed::kUsedItem || rowOf(ITEM_TYPE_PROPS, deed.id).number("type") != kBookType) return;
  const uint32_t group = deed.id / 100000;
  const uint32_t slot = group >= 11 ? group - 7 : group;
  const auto& ids = world.ofRole<Sciences>().ids;
  if (slot >= ids.size() || ids[slot] != 0) return;
  setLevel(world, reply, slot, (slot + 1) * 1000 + 1);
  describeAll(world, reply.add(CS_MSG_5003));
}

// Two are known, and the book of a third is in the bag.
void advance(World& world) {
  world.ofRole<Sciences>().ids = {1004, 2002};
  stock(world, ITEM_TYPE_PROPS, 222001, 1);
}

}  // namespace

extern const Feature occult = {
    .answers =
        {
            {CS_MSG_ALL_TEAM_MYSTERY, list},
            {CS_MSG_UP_TEAM_MYSTERY, raise},
        },
    .noticed = noticeBook,
    .adds = addValues,
    .advanced = advance,
};

}  // namespace practice::handlers
