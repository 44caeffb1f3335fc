/*
 * Times three things: changing into the main scene with its first step, a step after a flood of
 * one kind of message, and a path search on a ground file made here. The first two share an object
 * that sets up the global model with a role and takes it down again. The second also needs the
 * practice server, and connects before it enters the town. The third does without model and scene;
 * it only needs a search path to the folder it writes.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/services/Files.h"
#include "module/login/QNServerInfo.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNSocketController.h"
#include "module/model/QNVmb.h"
#include "practice/server/Script.h"

// What a town costs: entering it, a frame with many messages that nobody takes, and the longest way on the largest map.

namespace {

using engine::Vec2;

// The hub on the practice pack, with a role. Nothing is drawn and no server is there.
class InTown {
 public:
  InTown() {
    engine::files::setSearchPaths({QUEN_PACK});
    engine::Director::get().setWindowSize({1280, 720});
    model = QNGlobal::createModel();
    model->initResThreadLoading();
    model->initSelectedRole();
    Quen::Msg::RoleQryRsp role;
    role.set_rolename("阿明");
    role.set_job(1);
    role.set_sex(1);
    role.set_level(1);
    model->roleModel->setRoleData(role);
    model->setNextSceneId(10);
  }
  ~InTown() {
    // The director goes first, so that what it tears down can still reach the model.
    engine::Director::get().shutdown();
    QNGlobal::deleteModel();
  }

  QNMainScene* enter() const {
    engine::Director::get().runScene(QNMainScene::scene());
    engine::Director::get().step(1.0 / 60);
    return QNMainScene::get();
  }

  QNModel* model;
};

void EnterTown(benchmark::State& state) {
  for (auto _ : state) {
    // The clock stands still while the hub is built, and again from before the closing brace,
    // where the destructor of town runs. Only enter() is measured.
    state.PauseTiming();
    {
      const InTown town;
      state.ResumeTiming();
      benchmark::DoNotOptimize(town.enter());
      state.PauseTiming();
    }
    state.ResumeTiming();
  }
}
BENCHMARK(EnterTown)->Unit(benchmark::kMillisecond);

// The escort's screen is closed, and the server goes on telling of it.
void FrameAfterUnclaimedPushes(benchmark::State& state) {
  // Declared before the town and so destroyed after it: the server outlasts the game's side of the
  // connection.
  practice::Script server;
  const InTown town;
  QNServerInfo::ShareServerInfo()->setServerIP("127.0.0.1");
  QNServerInfo::ShareServerInfo()->setServerGamePort(server.getGamePort());
  QNSocketController& socket = *town.model->socketController;
  if (!socket.connectToConfigured()) return state.SkipWithError("no connection");
  town.enter();

  Quen::Msg::SvrMsg push;
  push.mutable_msghead()->set_msgid(Quen::Msg::CS_MSG_BEAUTY_INFO_CHANGE);
  push.mutable_msghead()->set_msgact(0);
  std::string bytes;
  for (int i = 0; i < state.range(0); ++i) bytes += practice::frame(push.SerializeAsString());
  const auto inUse = [] { return static_cast<double>(mallinfo2().uordblks) / 1e6; };
  const double before = inUse();
  double most = before;
  server.pushBytes(bytes);
  // With the argument 0 nothing is pushed, the loop has no round and grownMB is 0, which leaves
  // the plain frame to compare with. Otherwise it steps until all bytes are read or the connection
  // is lost, and notes the highest memory use on the way.
  while (socket.isConnected() && socket.getBytesRead() < bytes.size()) {
    most = std::max(most, inUse());
    engine::Director::get().step(0);
  }
  for (auto _ : state) engine::Director::get().step(0);
  state.counters["grownMB"] = most - before;
}
BENCHMARK(FrameAfterUnclaimedPushes)->Arg(0)->Arg(150'000)->Unit(benchmark::kMicrosecond);

// 399 × 200 cells. Open: the end is walled in, so that every cell is looked at. Winding: one corridor through all.
void LongestWay(benchmark::State& state) {
  constexpr int columns = 399;
  constexpr int rows = 200;
  const bool winding = state.range(0) != 0;
  std::string bytes = "VMB?";
  // Four numbers of two bytes, the low one first: 399 * 10 = 3990 is written as 0x96 0x0F.
  for (const int number : {columns * 10, rows * 10, 10, 10}) {
    bytes += static_cast<char>(number & 255);
    bytes += static_cast<char>(number >> 8);
  }
  // One bit for each cell: 79,800 bits fill 9,975 bytes, and the extra byte would take a remainder
  // if the cells didn't divide by eight.
  std::string bits(columns * rows / 8 + 1, '\0');
  const auto block = [&bits](int column, int row) {
    // Row after row, the lowest bit first: column 0 of row 1 is cell 399, which is bit 7 of byte
    // 49.
    const int i = column + row * columns;
    bits[static_cast<size_t>(i / 8)] = static_cast<char>(bits[static_cast<size_t>(i / 8)] | 1 << i % 8);
  };
  // Each odd row is a wall with one gap, at the right end in rows 1, 5, 9 and at the left end in
  // rows 3, 7, 11. The free rows between them thus become one corridor that runs to and fro.
  for (int row = 1; winding && row < rows; row += 2) {
    for (int column = 0; column < columns; ++column) {
      if (column != (row % 4 == 1 ? columns - 1 : 0)) block(column, row);
    }
  }
  if (!winding) {
    // These are the three neighbours of the corner cell (0, 0), the diagonal one included, so no
    // way leads out of it.
    for (const auto& [column, row] : {std::pair{1, 0}, {0, 1}, {1, 1}}) block(column, row);
  }
  const std::string folder = "/tmp/quen-town-" + std::to_string(getpid()) + "/";
  std::filesystem::create_directories(folder);
  std::ofstream(folder + "ground.vmb", std::ios::binary) << bytes + bits;
  engine::files::setSearchPaths({folder});
  const auto ground = QNVmb::create("ground.vmb");
  std::filesystem::remove_all(folder);

  const Vec2 first = ground->getPosByCoulonRow(0, 0);
  // Row 199 is a wall, so the corridor's last row is 198. It is entered through the gap of row 197
  // at column 398, which makes column 0 its far end.
  const Vec2 last = ground->getPosByCoulonRow(winding ? 0 : columns - 1, winding ? rows - 2 : rows - 1);
  size_t turns = 0;
  for (auto _ : state) turns = ground->getPathPoints(first, last).size();
  state.counters["turns"] = static_cast<double>(turns);
}
BENCHMARK(LongestWay)->ArgName("winding")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
