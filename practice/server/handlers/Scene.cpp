#include <array>

#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

// A login leads to the last town, never onto the map of an event.
constexpr uint32_t kFirstEventMap = 100;
struct Whereabouts {
  bool atEvent = false;
};

struct Point {
  uint32_t x, y;
};
// What the others do in every scene: come at the first point, walk to the next ones, and leave at the last.
using Ways = std::array<std::array<Point, 6>, 2>;
constexpr Ways kWaysInTown = {{
    {{{1180, 380}, {760, 360}, {420, 330}, {550, 290}, {1100, 330}, {1320, 380}}},
    {{{550, 290}, {900, 340}, {1240, 380}, {1130, 410}, {800, 330}, {300, 330}}},
}};
// On the map of an event they stay before its first wall.
constexpr Ways kWaysAtEvent = {{
    {{{120, 250}, {420, 300}, {680, 320}, {470, 150}, {760, 130}, {140, 160}}},
    {{{100, 120}, {380, 100}, {880, 110}, {300, 230}, {540, 330}, {110, 300}}},
}};

void setPoint(Position& position, Point point) {
  position.set_x(point.x);
  position.set_y(point.y);
}

void takeStep(World& world, Reply& reply, size_t index) {
  Town::Other& other = world.town.others[index];
  const Ways& ways = world.of<Whereabouts>().atEvent ? kWaysAtEvent : kWaysInTown;
  const auto& way = ways[index % ways.size()];
  OnePlayerUpdate& update = *reply.add(CS_MSG_SYNC_SCENE_UPDATE).mutable_sceneupdate()->add_updates();
  update.set_playerid(other.playerId);
  if (other.step == 0) {
    setPoint(*other.info.mutable_position(), way[0]);
    *update.mutable_info() = other.info;
  } else {
    OneMove& move = *update.mutable_move();
    *move.mutable_startpos() = other.info.position();
    setPoint(*other.info.mutable_position(), way[other.step]);
    *move.mutable_tarpos() = other.info.position();
    move.set_movetype(MOVE_TYPE_WALK);
    if (other.step + 1 == way.size()) update.set_leave(1);
  }
  other.step = (other.step + 1) % way.size();
}

// Each has its own time, so that they don't move in step. They go on until the player goes elsewhere.
void walkOn(World& world, Reply& reply, size_t index, int milliseconds) {
  reply.after(milliseconds, [index, visit = world.town.visit](World& then, Reply& later) {
    if (then.town.visit != visit) return;
    takeStep(then, later, index);
    walkOn(then, later, index, then.town.stepMilliseconds + static_cast<int>(index) * 700);
  });
}

void enter(const CltMsg& request, World& world, Reply& reply) {
  ++world.town.visit;
  for (size_t i = 0; i < world.town.others.size(); ++i) {
    world.town.others[i].step = 0;
    walkOn(world, reply, i, world.town.stepMilliseconds / 5 * static_cast<int>(1 + 2 * i));
  }
  InitPosition& start = world.start();
  const uint32_t scene = request.msgbody().switchscene().sceneid();
  world.of<Whereabouts>().atEvent = scene >= kFirstEventMap;
  if (start.sceneid() != scene && scene < kFirstEventMap) {
    start.set_sceneid(scene);
    start.set_posx(0);  // where one enters it
    start.set_posy(0);
  }
  reply.add().mutable_switchscene()->set_result(0);
}

// Where the role will be at its next login.
void walk(const CltMsg& request, World& world, Reply& reply) {
  const Position& target = request.msgbody().moveto().tarpos();
  if (!world.of<Whereabouts>().atEvent) {
    world.start().set_posx(target.x());
    world.start().set_posy(target.y());
  }
  reply.add().mutable_moveto()->set_result(0);
}

void whoIsThere(const CltMsg&, World& world, Reply& reply) {
  SyncSceneStatus& status = *reply.add(CS_MSG_SYNC_SCENE_STATUS).mutable_scenestatus();
  for (const Town::Other& other : world.town.others) {
    if (other.step == 0) continue;
    OnePlayerInfo& info = *status.add_infos();
    info.set_playerid(other.playerId);
    *info.mutable_info() = other.info;
  }
}

void placeInFirstTown(World& world) {
  constexpr uint32_t kFirstTown = 10;
  world.start().set_sceneid(kFirstTown);
  world.start().set_posx(900);
  world.start().set_posy(420);
}

}  // namespace

extern const Feature scene = {
    .answers =
        {
            {CS_MSG_SWITCH_SCENE, enter},
            {CS_MSG_MOVE_TO, walk},
            {CS_MSG_INSTANCE_MOVE_TO, walk},
            {CS_MSG_PLAYERS_INFO_QRY, whoIsThere},
            {CS_MSG_INSTANCE_PLAYERS_INFO_QRY, whoIsThere},
        },
    .created = placeInFirstTown,
};

}  // namespace practice::handlers
