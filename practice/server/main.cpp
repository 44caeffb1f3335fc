// The center server and the game server of the practice side, for `play` and for anyone who wants to try the client.
//   server [--port N] [--game-port N] [--attached] [--advanced] [--delay MILLISECONDS]
// Port 0, the default, takes a free one. The first line printed tells both: "center 40001 game 40002".
// An attached one ends with the program that started it: when nobody holds the other end of its standard input.
// With --advanced the account has a role that is far on in the game; with --delay all arrives so much later.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <thread>

#include "practice/server/Feature.h"

namespace {

// The machine's, so that the server's midnight is that of the game beside it.
int64_t getTimeZone() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  return local.tm_gmtoff;
}

}  // namespace

int main(int count, char** arguments) {
  uint16_t centerPort = 0;
  uint16_t gamePort = 0;
  int delay = 0;
  bool attached = false;
  bool advanced = false;
  for (int i = 1; i < count; ++i) {
    const bool hasValue = i + 1 < count;
    if (hasValue && !std::strcmp(arguments[i], "--port")) {
      centerPort = static_cast<uint16_t>(std::atoi(arguments[++i]));
    } else if (hasValue && !std::strcmp(arguments[i], "--game-port")) {
      gamePort = static_cast<uint16_t>(std::atoi(arguments[++i]));
    } else if (hasValue && !std::strcmp(arguments[i], "--delay")) {
      delay = std::max(0, std::atoi(arguments[++i]));
    } else if (!std::strcmp(arguments[i], "--attached")) {
      attached = true;
    } else if (!std::strcmp(arguments[i], "--advanced")) {
      advanced = true;
    } else {
      std::fprintf(stderr, "usage: %s [--port N] [--game-port N] [--attached] [--advanced] [--delay MILLISECONDS]\n",
                   arguments[0]);
      return 2;
    }
  }

  practice::World world;
  world.center.queueMilliseconds = 300;
  world.timeZone = getTimeZone();
  practice::Server server(world);
  server.setDelay(delay);
  if (advanced) practice::addAdvancedRole(world);
  centerPort = server.listen(practice::centerServer, centerPort);
  gamePort = server.listen(practice::gameServer(), gamePort);
  if (!centerPort || !gamePort) {
    std::fprintf(stderr, "server: the port is taken\n");
    return 1;
  }
  for (auto& entry : *world.center.servers.mutable_svrs()) entry.set_svrport(gamePort);
  std::printf("center %d game %d\n", centerPort, gamePort);
  std::fflush(stdout);
  std::thread starter;
  if (attached) {
    starter = std::thread([&server] {
      while (std::getchar() != EOF) {
      }
      server.stop();
    });
  }
  server.run();
  if (starter.joinable()) starter.join();
}
