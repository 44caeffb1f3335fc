/*
 * Opens, writes and ends the connection on the main thread, while a receive thread reads, cuts
 * frames and queues messages. `connectTo` first clears away the former connection, then opens the
 * socket, sets the flags and starts the thread. The queue, its byte count and `receiving_` are
 * shared under `receivedMutex_`; `connected_` is atomic because both threads clear it. Ending
 * follows a fixed order: shut down, join, and only then close.
 */
#include "module/model/QNSocketController.h"

#include <poll.h>
#include <sys/socket.h>

#include <array>
#include <cstdlib>

#include "QNGlobal.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "module/login/QNCenterSvrData.h"
#include "module/login/QNServerInfo.h"
#include "module/model/QNDictionary.h"

namespace {

constexpr uint32_t kCenterServerRow = 10100;

bool findCenterServer(std::string& ip, std::string& port) {
  const engine::Ptr<QNDictionary> list = QNDictionary::createWithContentsOfFile("xml/staticXml/serverList.xml");
  const QNDictionary* server = list ? list->getDict(kCenterServerRow) : nullptr;
  if (QNModel::breakIf(!server)) return false;
  const std::string* address = server->findText("ip");
  if (QNModel::breakIf(!address)) return false;
  ip = *address;
  // The "ip" entry has to exist but may be empty; then the address is resolved from "url".
  if (ip.empty() && QNModel::breakIf(!ODSocket::DnsParse(server->getString("url"), ip))) return false;
  port = server->getString("gamePort");
  return !QNModel::breakIf(port.empty());
}

}  // namespace

QNSocketController::~QNSocketController() { disconnect(); }

bool QNSocketController::connect(bool toCenter) {
  QNModel::writeToLogFile("QNSocketController  connect called");
  // An open connection stays even if it leads to the other server, so a change of server needs
  // `disconnect` first.
  if (connected_) return true;
  std::string ip;
  std::string port;
  if (!toCenter) {
    // Without a game server both texts stay empty, and `connectTo` returns false.
    setIpAndPortFrormCenterServer(ip, port);
  } else if (!findCenterServer(ip, port)) {
    return false;
  }
  return connectTo(ip, port);
}

bool QNSocketController::connectToConfigured() {
  if (connected_) return true;
  std::string ip;
  std::string port;
  setIpAndPortFormDataConfig(ip, port);
  return connectTo(ip, port);
}

bool QNSocketController::connectTo(const std::string& ip, const std::string& port) {
  // This also joins a thread that ended by itself: assigning to a `std::thread` that is still
  // joinable would terminate the program.
  disconnect();  // what is left of a connection that the other side ended
  if (const QNModel* model = QNGlobal::model(); model && model->pbController) {
    model->pbController->clearGlobalRecvList();
  }
  if (ip.empty() || port.empty()) return false;

  QNModel::writeToLogFile("ip = %s,port = %s", ip.c_str(), port.c_str());
  if (!open(ip, port)) {
    socket_.Close();
    return false;
  }
  // Both flags are set before the thread starts, because it clears them when it ends; set later,
  // they could hide an early end. No lock is needed while no thread runs.
  connected_ = true;
  receiving_ = true;
  bytesRead_ = 0;
  receiver_ = std::thread(&QNSocketController::threadProcessFunction, this);
  return true;
}

bool QNSocketController::open(const std::string& ip, const std::string& port) {
  if (!socket_.Create(AF_INET, SOCK_STREAM)) return false;
  socket_.SetNonBlocking();
  if (socket_.Connect(ip, static_cast<uint16_t>(std::strtoul(port.c_str(), nullptr, 10))) == 0) return true;
  if (ODSocket::hasError()) return false;

  // A refused connection can be written to as well: only the pending error tells.
  if (!(socket_.Wait(POLLOUT, kConnectPatience) & POLLOUT)) return false;
  int error = 0;
  socklen_t size = sizeof error;
  return getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

void QNSocketController::disconnect() {
  if (connected_.exchange(false)) QNModel::writeToLogFile("QNSocketController ::disconnect");
  if (receiver_.joinable()) {
    {
      // Under the lock the change can't fall between the thread's check in `handOver` and its
      // going to sleep, where the notice would be missed.
      const std::lock_guard lock(receivedMutex_);
      receiving_ = false;
    }
    roomMade_.notify_one();  // one of these two wakes the thread
    socket_.Shutdown();
    receiver_.join();
  }
  socket_.Close();
  // After the join nothing can be added any more, so this drops the rest and resets the byte
  // count.
  takeReceived();
}

bool QNSocketController::send(const Quen::Msg::CltMsg& message) {
  const size_t length = message.ByteSizeLong();
  // A message that is too long is refused without ending the connection.
  if (!connected_ || length > kLongestRequest) return false;

  std::array<char, 2 + kLongestRequest> frame;
  // The length goes low byte first and doesn't count these two bytes: 300 is sent as 44, 1. The
  // longest request, 10240, fits easily.
  frame[0] = static_cast<char>(length & 0xff);
  frame[1] = static_cast<char>(length >> 8);
  // This relies on the sizes that `ByteSizeLong` has just cached, so the message must not change
  // in between.
  message.SerializeWithCachedSizesToArray(reinterpret_cast<uint8_t*>(frame.data() + 2));
  if (socket_.Send(frame.data(), length + 2) != -1) return true;

  QNModel::writeToLogFile("socket erron = %d", ODSocket::GetError());
  connected_ = false;
  socket_.Shutdown();  // the thread still reads what has arrived
  return false;
}

std::vector<engine::Ptr<CCSvrMsg>> QNSocketController::takeReceived() {
  const std::lock_guard lock(receivedMutex_);
  // Asked before the queue is emptied, as afterwards there is always room. The woken thread needs
  // the mutex and so sees the emptied queue.
  if (lacksRoom()) roomMade_.notify_one();
  receivedBytes_ = 0;
  return std::exchange(received_, {});
}

bool QNSocketController::isFull() const {
  const std::lock_guard lock(receivedMutex_);
  return lacksRoom();
}

bool QNSocketController::hasMoreToGive() const {
  const std::lock_guard lock(receivedMutex_);
  return receiving_ || !received_.empty();
}

// A thread that has finished stays joinable until `disconnect` joins it, which tells a lost
// connection from one that was ended on purpose.
bool QNSocketController::isLost() const { return receiver_.joinable() && !hasMoreToGive(); }

// --- the receive thread

void QNSocketController::threadProcessFunction() {
  // Half a frame may be left from the connection before.
  buffer_.clear();
  while (true) {
    socket_.Wait(POLLIN, -1);
    const int count = socket_.Recv(buffer_.space(), buffer_.getSpaceSize());
    if (count > 0) {
      buffer_.add(count);
      if (!cutFrames(count)) break;
      buffer_.ForWard();
      // Counted only after `cutFrames`, so that the number doesn't run ahead of the messages that
      // can be taken.
      bytesRead_ += count;
    } else if (count == 0 || ODSocket::hasError()) {
      if (connected_) QNModel::writeToLogFile("socket erron = %d", count == 0 ? 0 : ODSocket::GetError());
      socket_.Shutdown();
      break;
    }
  }
  {
    // Comes after the last `handOver`, so `isLost` can't turn true while a message is still on its
    // way into the queue.
    const std::lock_guard lock(receivedMutex_);
    receiving_ = false;
    connected_ = false;
  }
  QNModel::writeToLogFile("QNGbConnedted is false");
  QNModel::writeToLogFile("Exit threadProcessFunction!!!!");
}

// False when no more is wanted.
bool QNSocketController::cutFrames(size_t received) {
  while (const std::optional<std::string_view> frame = buffer_.takeFrame()) {
    auto message = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
    if (!message->message().ParseFromArray(frame->data(), static_cast<int>(frame->size()))) {
      QNModel::writeToLogFile("ParseFromArray failed Please update pb file, msgLen = %zu received = %zu", frame->size(),
                              received);
      // Only this frame is lost; the next one is still found.
      continue;
    }
    QNModel::writeToLogFile("Socket recv pb id = %d,msgSize = %zu", message->getMsgId(), frame->size());
    if (message->getMsgId() == Quen::Msg::CS_MSG_BATTLE_ROUND && message->getBody().has_battleround()) {
      const auto& round = message->getBody().battleround();
      QNModel::writeToLogFile("Socket PushBattleRound.bout = %d,is end = %u", round.bout(), round.sceneend());
    }
    if (!handOver(std::move(message), frame->size())) return false;
  }
  return true;
}

// While it waits for room the system holds back the server, so that nothing is lost.
bool QNSocketController::handOver(engine::Ptr<CCSvrMsg> message, size_t bytes) {
  std::unique_lock lock(receivedMutex_);
  // The limits are checked before the message is added, so one may go past them: with 999,999
  // bytes waiting, another 5,000 are accepted. Once `receiving_` is false the wait ends even
  // without room.
  roomMade_.wait(lock, [this] { return !receiving_ || !lacksRoom(); });
  received_.push_back(std::move(message));
  receivedBytes_ += bytes;
  return receiving_;
}

// --- addresses

std::string QNSocketController::getVersion() {
  const engine::Ptr<QNDictionary> config = QNDictionary::createWithContentsOfFile("xml/staticXml/dataConfig.xml");
  return config ? config->getString("version") : "";
}

void QNSocketController::setIpAndPortFrormCenterServer(std::string& ip, std::string& port) {
  const QNModel* model = QNGlobal::model();
  const QNCenterSvrData* center = model ? model->getCenterSvrData() : nullptr;
  if (!center || center->getGameIp().empty()) return;
  ip = center->getGameIp();
  port = std::to_string(center->getGamePort());
}

void QNSocketController::setIpAndPortFormDataConfig(std::string& ip, std::string& port) {
  const QNServerInfo& chosen = *QNServerInfo::ShareServerInfo();
  ip = chosen.getServerIP();
  port = std::to_string(chosen.getServerGamePort());
  QNModel::writeToLogFile("ip = %s, port = %s", ip.c_str(), port.c_str());
}

std::string QNSocketController::getIpAndPortString() {
  std::string ip;
  std::string port;
  setIpAndPortFrormCenterServer(ip, port);
  return ip.empty() ? "" : ip + ":" + port;
}

std::string QNSocketController::getLast3IpAndPortString() {
  std::string ip;
  std::string port;
  setIpAndPortFrormCenterServer(ip, port);
  if (ip.empty()) return "";
  // An address that ends in "115" with port 8001 gives "115:1". `port` can't be empty here, as it
  // is set together with `ip`.
  return ip.substr(ip.size() - std::min<size_t>(3, ip.size())) + ":" + port.back();
}
