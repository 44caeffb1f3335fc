/*
 * Builds one block of length-prefixed messages and times two ways of taking it in: parsing it
 * straight from memory, and pushing it through a local connection until the socket controller has
 * handed out as many messages. Both report messages per second from the same count, so their
 * difference is the price of the connection and the waiting. The second writes its server list to
 * a temporary folder before it connects, and clears the search paths again at the end.
 */
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

#include "QNModel.h"
#include "engine/services/Files.h"
#include "module/model/QNSocketController.h"
#include "practice/server/Script.h"

// What the road from the server to the game costs beyond parsing: the same bytes, once from memory and once over a
// connection.

namespace {

using namespace Quen::Msg;

// What a town sends while players walk about: their moves, some changed attributes, the time now and then.
std::string makeTraffic(size_t& count) {
  std::string bytes;
  // The size is tested before each message, so the block ends with the message that brings it to
  // 4,000,000 bytes, and count is then the number of whole messages. Of ten in a row one tells the
  // time, one changes attributes and eight move ten players each.
  for (count = 0; bytes.size() < 4'000'000; ++count) {
    SvrMsg message;
    message.mutable_msghead()->set_msgact(0);
    if (count % 10 == 0) {
      message.mutable_msghead()->set_msgid(CS_MSG_SERVER_TIME);
      message.mutable_msgbody()->set_servertime(1'700'000'000);
    } else if (count % 10 == 1) {
      message.mutable_msghead()->set_msgid(CS_MSG_UNIT_ATTR_UPDATE);
      UnitAttrUpdateNotify& change = *message.mutable_msgbody()->mutable_unitattrupdate();
      change.set_unitid(900001);
      for (const ERoleAttrType type : {ROLE_ATTR_GOLD, ROLE_ATTR_COPPER, ROLE_ATTR_EXP}) {
        change.add_newattr()->set_type(type);
        change.mutable_newattr()->rbegin()->set_value(12345);
      }
    } else {
      message.mutable_msghead()->set_msgid(CS_MSG_SYNC_SCENE_UPDATE);
      for (int player = 0; player < 10; ++player) {
        OnePlayerUpdate& update = *message.mutable_msgbody()->mutable_sceneupdate()->add_updates();
        update.set_playerid(10000 + player);
        for (Position* point : {update.mutable_move()->mutable_startpos(), update.mutable_move()->mutable_tarpos()}) {
          point->set_x(640);
          point->set_y(360);
        }
        update.mutable_move()->set_movetype(EMoveType_MIN);
      }
    }
    bytes += practice::frame(message.SerializeAsString());
  }
  return bytes;
}

void ParseInMemory(benchmark::State& state) {
  size_t count = 0;
  const std::string traffic = makeTraffic(count);
  for (auto _ : state) {
    for (size_t at = 0; at < traffic.size();) {
      // The length takes two bytes, the low one first: 0x2C 0x01 gives 44 + 256 = 300, and the
      // next message starts 302 bytes on. Without the casts a byte from 0x80 up could widen to a
      // negative number.
      const size_t length = static_cast<unsigned char>(traffic[at]) | static_cast<unsigned char>(traffic[at + 1]) << 8;
      SvrMsg message;
      if (!message.ParseFromArray(traffic.data() + at + 2, static_cast<int>(length))) std::abort();
      at += 2 + length;
    }
  }
  state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(count));
}
BENCHMARK(ParseInMemory)->UseRealTime()->Unit(benchmark::kMillisecond);

void ReceiveOverLoopback(benchmark::State& state) {
  size_t count = 0;
  const std::string traffic = makeTraffic(count);
  practice::Script server;
  const std::string folder = std::filesystem::temp_directory_path() / ("quen-bench-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder + "/xml/staticXml");
  // The stream is a temporary, so the file is flushed and closed at the end of the statement,
  // before anything reads it.
  std::ofstream(folder + "/xml/staticXml/serverList.xml")
      << "<plist><dict><key>10100</key><dict><key>ip</key><string>127.0.0.1</string><key>gamePort</key><string>"
      << server.getCenterPort() << "</string></dict></dict></plist>";
  std::ofstream(folder + "/xml/staticXml/logConfig.xml")  // a log of every message would measure the terminal
      << "<plist><dict><key>filterOn</key><string>1</string></dict></plist>";
  engine::files::setSearchPaths({folder});
  QNModel::forgetLogFilter();

  const auto socket = engine::Ptr<QNSocketController>::adopt(new QNSocketController);
  // After an error the timed loop runs no round, and the cleanup below still happens.
  if (!socket->connect(true)) state.SkipWithError("no connection");
  for (auto _ : state) {
    server.pushBytes(traffic);
    for (size_t received = 0; received < count;) {
      received += socket->takeReceived().size();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
  state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(count));

  socket->disconnect();
  std::filesystem::remove_all(folder);
  engine::files::setSearchPaths({});
  QNModel::forgetLogFilter();
}
// Wall time, because the loop sleeps between its looks and processor time would leave that out.
BENCHMARK(ReceiveOverLoopback)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
