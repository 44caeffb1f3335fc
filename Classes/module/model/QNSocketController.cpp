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
  if (ip.empty() && QNModel::breakIf(!ODSocket::DnsParse(server->getString("url"), ip))) return false;
  port = server->getString("gamePort");
  return !QNModel::breakIf(port.empty());
}

}  // namespace

QNSocketController::~QNSocketController() { disconnect(); }

bool QNSocketController::connect(bool toCenter) {
  QNModel::writeToLogFile("QNSocketController  connect called");
  if (connected_) return true;

  disconnect();  // what is left of a connection that the other side ended
  takeReceived();
  if (const QNModel* model = QNGlobal::model(); model && model->pbController) {
    model->pbController->clearGlobalRecvList();
  }

  std::string ip;
  std::string port;
  if (toCenter) {
    if (!findCenterServer(ip, port)) return false;
  } else {
    setIpAndPortFrormCenterServer(ip, port);
  }
  if (ip.empty() || port.empty()) return false;

  QNModel::writeToLogFile("ip = %s,port = %s", ip.c_str(), port.c_str());
  if (!open(ip, port)) {
    socket_.Close();
    return false;
  }
  connected_ = true;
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
    socket_.Shutdown();  // wakes the thread
    receiver_.join();
  }
  socket_.Close();
}

bool QNSocketController::send(const Quen::Msg::CltMsg& message) {
  const size_t length = message.ByteSizeLong();
  if (!connected_ || length > kLongestRequest) return false;

  std::array<char, 2 + kLongestRequest> frame;
  frame[0] = static_cast<char>(length & 0xff);
  frame[1] = static_cast<char>(length >> 8);
  message.SerializeWithCachedSizesToArray(reinterpret_cast<uint8_t*>(frame.data() + 2));
  if (socket_.Send(frame.data(), length + 2) != -1) return true;

  const bool lost = ODSocket::hasError();
  QNModel::writeToLogFile("socket erron = %d", ODSocket::GetError());
  if (lost) disconnect();
  return false;
}

std::vector<engine::Ptr<CCSvrMsg>> QNSocketController::takeReceived() {
  const std::lock_guard lock(receivedMutex_);
  return std::exchange(received_, {});
}

void QNSocketController::threadProcessFunction() {
  buffer_.clear();
  while (connected_) {
    socket_.Wait(POLLIN, -1);
    const int count = socket_.Recv(buffer_.space(), buffer_.getSpaceSize());
    if (count > 0) {
      buffer_.add(count);
      cutFrames(count);
      buffer_.ForWard();
      bytesRead_ += count;
    } else if (count == 0 || ODSocket::hasError()) {
      if (!connected_.exchange(false)) break;  // ended from this side
      QNModel::writeToLogFile("socket erron = %d", count == 0 ? 0 : ODSocket::GetError());
      socket_.Shutdown();
    }
  }
  QNModel::writeToLogFile("QNGbConnedted is false");
  QNModel::writeToLogFile("Exit threadProcessFunction!!!!");
}

void QNSocketController::cutFrames(size_t received) {
  std::vector<engine::Ptr<CCSvrMsg>> messages;
  while (const std::optional<std::string_view> frame = buffer_.takeFrame()) {
    auto message = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
    if (!message->message().ParseFromArray(frame->data(), static_cast<int>(frame->size()))) {
      QNModel::writeToLogFile("ParseFromArray failed Please update pb file, msgLen = %zu received = %zu", frame->size(),
                              received);
      continue;
    }
    QNModel::writeToLogFile("Socket recv pb id = %d,msgSize = %zu", message->getMsgId(), frame->size());
    if (message->getMsgId() == Quen::Msg::CS_MSG_BATTLE_ROUND && message->getBody().has_battleround()) {
      const auto& round = message->getBody().battleround();
      QNModel::writeToLogFile("Socket PushBattleRound.bout = %d,is end = %u", round.bout(), round.sceneend());
    }
    messages.push_back(std::move(message));
  }
  if (messages.empty()) return;
  const std::lock_guard lock(receivedMutex_);
  received_.insert(received_.end(), std::make_move_iterator(messages.begin()), std::make_move_iterator(messages.end()));
}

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
  return ip.substr(ip.size() - std::min<size_t>(3, ip.size())) + ":" + port.back();
}
