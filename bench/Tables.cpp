/*
 * Builds a table of 50,000 rows in two forms, one with typed fields and one of nested keys and
 * texts. For each form it times protobuf's parse of the bytes, the game's load of equal bytes from
 * a temporary file, and finding rows by id in a loaded table. The parse is the measure for the
 * load. The ids run from 10,000 to 59,999 in both forms, and the lookups rely on that.
 */
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <fstream>
#include <string>

#include "Allocations.h"
#include "Pt/Monster.pb.h"
#include "Pt/QNPbDict.pb.h"
#include "engine/base/Log.h"
#include "engine/services/Files.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNPbDictListController.h"

// What loading a table costs beside protobuf's bare parse of the same bytes (it may cost half as much again), and
// looking up a row.

namespace {

constexpr uint32_t kRows = 50'000;

std::string typedTable() {
  MonsterDict table;
  for (uint32_t i = 0; i < kRows; ++i) {
    MonsterItem* row = table.add_elements();
    row->set_id(10'000 + i);
    row->set_level(i % 100);
    row->set_hp(i * 10);
    // Only 50 different names, each shared by 1,000 rows.
    row->set_monsterimag("picture" + std::to_string(i % 50));
    row->set_monstername("一只很厉害的妖怪");
  }
  return table.SerializeAsString();
}

std::string dictionaryTable() {
  QNPbDict table;
  for (uint32_t i = 0; i < kRows; ++i) {
    // A row is an element whose value is a dictionary itself, with four cells, so the table holds
    // 200,000 cells.
    QNPbElement* row = table.add_elements();
    row->set_key(std::to_string(10'000 + i));
    for (const char* column : {"Level", "HP", "picture", "name"}) {
      QNPbElement* cell = row->mutable_value()->add_elements();
      cell->set_key(column);
      cell->set_text("text " + std::to_string(i));
    }
  }
  return table.SerializeAsString();
}

// The table as a file, for as long as the object lives.
class File {
 public:
  // The process id in the path keeps two runs at the same time from overwriting each other's
  // table.
  File(const std::string& name, const std::string& bytes) : path_("/tmp/" + std::to_string(getpid()) + name) {
    std::ofstream(path_, std::ios::binary) << bytes;
    engine::files::setSearchPaths({"/tmp"});
  }
  ~File() { unlink(path_.c_str()); }
  const std::string& path() const { return path_; }

 private:
  std::string path_;
};

template <class Message>
void parse(benchmark::State& state, const std::string& bytes) {
  for (auto _ : state) {
    // A new message each round, so building and freeing all its rows is part of the time.
    Message table;
    benchmark::DoNotOptimize(table.ParseFromString(bytes));
  }
}

template <class Table>
void load(benchmark::State& state, const std::string& name, const std::string& bytes) {
  const File file(name, bytes);
  for (auto _ : state) {
    const auto table = engine::Ptr<Table>::adopt(new Table);
    if (!table->load(file.path())) state.SkipWithError("not loaded");
  }
}

void parseTyped(benchmark::State& state) { parse<MonsterDict>(state, typedTable()); }
void loadTyped(benchmark::State& state) { load<QNPTController>(state, "Monster.cfg", typedTable()); }
void parseDictionary(benchmark::State& state) { parse<QNPbDict>(state, dictionaryTable()); }
void loadDictionary(benchmark::State& state) { load<QNPbDictListController>(state, ".pbd", dictionaryTable()); }

template <class Find>
void lookUp(benchmark::State& state, Find find) {
  uint32_t id = 0;
  // Taken when the table is already loaded, so that loading doesn't count; allocations of other
  // threads during the loop do.
  const long before = countAllocations();
  for (auto _ : state) {
    // The remainder is taken before the sum: the ids go from 10,000 to 59,999 and start again, so
    // a row is there for each.
    if (!find(10'000 + id++ % kRows)) state.SkipWithError("no such row");
  }
  state.counters["allocations"] =
      benchmark::Counter(static_cast<double>(countAllocations() - before), benchmark::Counter::kAvgIterations);
}

void findTypedRow(benchmark::State& state) {
  const File file("Monster.cfg", typedTable());
  const auto table = QNPTController::create(file.path());
  lookUp(state, [&](uint32_t id) { return table->objectForKey(id); });
}

void findDictionaryRow(benchmark::State& state) {
  const File file(".pbd", dictionaryTable());
  const auto table = QNPbDictListController::createWithPdbAndHash(file.path());
  lookUp(state, [&](uint32_t id) { return table->getDict(id); });
}

}  // namespace

BENCHMARK(parseTyped)->Unit(benchmark::kMillisecond);
BENCHMARK(loadTyped)->Unit(benchmark::kMillisecond);
BENCHMARK(parseDictionary)->Unit(benchmark::kMillisecond);
BENCHMARK(loadDictionary)->Unit(benchmark::kMillisecond);
BENCHMARK(findTypedRow);
BENCHMARK(findDictionaryRow);
