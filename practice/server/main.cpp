// The center server and the game server of the practice side, for `play` and for anyone who wants to try the client.
//   server [--port N] [--game-port N]
// Port 0, the default, takes a free one. The first line printed tells both: "center 40001 game 40002".

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "practice/server/handlers/Handlers.h"

int main(int count, char** arguments) {
  uint16_t centerPort = 0;
  uint16_t gamePort = 0;
  for (int i = 1; i < count; ++i) {
    const bool hasValue = i + 1 < count;
    if (hasValue && !std::strcmp(arguments[i], "--port")) {
      centerPort = static_cast<uint16_t>(std::atoi(arguments[++i]));
    } else if (hasValue && !std::strcmp(arguments[i], "--game-port")) {
      gamePort = static_cast<uint16_t>(std::atoi(arguments[++i]));
    } else {
      std::fprintf(stderr, "usage: %s [--port N] [--game-port N]\n", arguments[0]);
      return 2;
    }
  }

  practice::World world;
  world.center.queueMilliseconds = 300;
  practice::Server server(world);
  centerPort = server.listen(practice::handlers::center, centerPort);
  gamePort = server.listen(practice::handlers::game(), gamePort);
  if (!centerPort || !gamePort) {
    std::fprintf(stderr, "server: the port is taken\n");
    return 1;
  }
  for (auto& entry : *world.center.servers.mutable_svrs()) entry.set_svrport(gamePort);
  std::printf("center %d game %d\n", centerPort, gamePort);
  std::fflush(stdout);
  server.run();
}
