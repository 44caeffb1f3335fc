#include <benchmark/benchmark.h>
#include <malloc.h>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/services/Files.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "practice/server/Field.h"

// What a battle costs: a frame of a full field whose units all use big skills, and the memory after many battles.

namespace {

using namespace Quen::Msg;

// The hub on the practice pack. Nothing is drawn; the rounds come from the practice server's rules, without a server.
class InBattle {
 public:
  InBattle() {
    engine::files::setSearchPaths({QUEN_PACK});
    engine::Director::get().setWindowSize({1280, 720});
    QNGlobal::createModel()->initResThreadLoading();
    QNGlobal::model()->initSelectedRole();
    engine::Director::get().runScene(engine::Scene::create());
    step();
  }
  ~InBattle() {
    engine::Director::get().shutdown();
    QNGlobal::deleteModel();
  }

  // Nine pets against nine monsters that all set their foes on fire, with so many rounds to play.
  void begin(int rounds) {
    practice::Party sides[2];
    for (int i = 0; i < 18; ++i) {
      practice::Fighter& one = sides[i / 9].emplace_back(practice::monsterAt(10005, i % 9));
      one.unit.set_uid(static_cast<uint64_t>(1 + i));
      one.unit.set_hp(1'000'000);
      one.unit.set_hpmax(1'000'000);
      one.skill = 23001;
      if (i >= 9) continue;
      one.unit.set_type(UNIT_TYPE_PET_4);
      one.unit.set_cfgid(131);
    }
    practice::Field field(sides[0], sides[1]);
    instances().EnterCopyScene(11006002);
    engine::Director::get().pushScene(QNBattleSceneController::scene());
    step();
    tell(CS_MSG_BATTLE_SYNS, [&](SvrMsgBody& body) { *body.mutable_battlesyns() = field.getLineUp(); });
    for (int i = 0; i < rounds; ++i) {
      tell(CS_MSG_BATTLE_ROUND, [&](SvrMsgBody& body) { *body.mutable_battleround() = field.playRound(world_); });
    }
  }
  static void leave() {
    instances().resetInstance();
    engine::Director::get().popToRootScene();
    step();
  }
  static void step(double seconds = 1.0 / 60) { engine::Director::get().step(seconds); }

 private:
  static QNInstanceMgr& instances() { return *QNGlobal::model()->getQNInstanceMgr(); }
  template <class Fill>
  static void tell(int msgId, Fill fill) {
    CCSvrMsg* message = engine::make<CCSvrMsg>();
    message->message().mutable_msghead()->set_msgid(msgId);
    fill(*message->message().mutable_msgbody());
    instances().processRsp(*message);
  }

  practice::World world_;
};

void FrameOfFullField(benchmark::State& state) {
  InBattle game;
  game.begin(100);  // each takes more than two seconds
  for (int frame = 0; frame < 300; ++frame) game.step();
  for (auto _ : state) game.step();
}
BENCHMARK(FrameOfFullField)->Iterations(6000)->Unit(benchmark::kMicrosecond);

// "kept" is what the last 45 of 50 battles have left behind, in bytes.
void FiftyBattles(benchmark::State& state) {
  InBattle game;
  size_t warm = 0;
  int fought = 0;
  for (auto _ : state) {
    game.begin(4);
    for (int frame = 0; frame < 120; ++frame) game.step(0.1);
    game.leave();
    if (++fought == 5) warm = mallinfo2().uordblks;
  }
  state.counters["kept"] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(warm);
}
BENCHMARK(FiftyBattles)->Iterations(50)->Unit(benchmark::kMillisecond);

}  // namespace
