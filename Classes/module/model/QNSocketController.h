#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/base/Ref.h"
#include "module/model/CBuf.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/ODSocket.h"

// The connection to the center server, later to the game server: one at a time. A receive thread cuts the stream
// into frames and collects the parsed messages until the main thread takes them; while too many wait, as when the game
// is in the background, it stops reading. A lost connection is not made anew by itself, but what it brought can still
// be taken.
//
// Only the main thread calls in here. The receive thread may end the connection but never closes the socket, so the
// main thread can't write to a descriptor that is somebody else's by then.
class QNSocketController : public engine::Ref {
 public:
  QNSocketController() = default;

  // Opens the connection: to the center server of "xml/staticXml/serverList.xml", or to the game server that the
  // center server's pass is for. True also when one is open already. May take `kConnectPatience`.
  bool connect(bool toCenter);
  bool connectToConfigured();  // the same, to the server that was chosen from the configured list (`QNServerInfo`)
  void disconnect();           // and forgets what has not been taken
  bool isConnected() const { return connected_; }

  // Writes one frame. When that fails, or the server takes nothing for seconds, the connection is lost.
  bool send(const Quen::Msg::CltMsg& message);
  // All messages that have come since the last call, in their order.
  std::vector<engine::Ptr<CCSvrMsg>> takeReceived();
  uint64_t getBytesRead() const { return bytesRead_; }  // of this connection; their messages can be taken
  bool isFull() const;                                  // nothing more is read until they are
  bool hasMoreToGive() const;                           // messages wait, or may still come
  bool isLost() const;  // it has ended without `disconnect`, and all that it brought has been taken

  std::string getVersion();  // of the client, as "xml/staticXml/dataConfig.xml" has it
  // The game server that the center server's pass is for; both stay untouched while there is none.
  static void setIpAndPortFrormCenterServer(std::string& ip, std::string& port);
  // The server that was chosen from the configured list (`QNServerInfo`).
  static void setIpAndPortFormDataConfig(std::string& ip, std::string& port);
  // The game server as "ip:port", and the ends of both to show; empty while there is none.
  static std::string getIpAndPortString();
  static std::string getLast3IpAndPortString();

  static constexpr int kConnectPatience = 3000;     // milliseconds
  static constexpr size_t kLongestRequest = 10240;  // bytes of a message
  static constexpr size_t kMostWaiting = 2048;      // messages; or fewer that came in
  static constexpr size_t kMostWaitingBytes = 1'000'000;

 protected:
  ~QNSocketController() override;

 private:
  bool connectTo(const std::string& ip, const std::string& port);
  bool open(const std::string& ip, const std::string& port);
  void threadProcessFunction();
  bool cutFrames(size_t received);
  bool handOver(engine::Ptr<CCSvrMsg> message, size_t bytes);
  bool lacksRoom() const { return received_.size() >= kMostWaiting || receivedBytes_ >= kMostWaitingBytes; }

  ODSocket socket_;
  std::atomic<bool> connected_ = false;
  std::atomic<uint64_t> bytesRead_ = 0;
  std::thread receiver_;
  CBuf buffer_;  // the receive thread's

  mutable std::mutex receivedMutex_;  // for all below
  std::condition_variable roomMade_;
  std::vector<engine::Ptr<CCSvrMsg>> received_;
  size_t receivedBytes_ = 0;
  bool receiving_ = false;  // until the stream has ended, or `disconnect` wants no more of it
};
