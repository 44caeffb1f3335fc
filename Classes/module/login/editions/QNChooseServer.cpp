/*
 * Shows the configured servers two to a row, newest first, and turns a tap into a stored choice.
 * Entry 0 of the list is not a server, so valid indexes run from 1 to the last one. The
 * constructor already picks a server and fills the shared server record before the panel is built;
 * a later choice rewrites that record, saves the index and calls the start callback. Online counts
 * arrive over HTTP, change the statuses by index and redraw the rows.
 */
#include "module/login/editions/QNChooseServer.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <optional>
#include <utility>
#include <vector>

#include "Hub.h"
#include "engine/services/Settings.h"
#include "module/common/panel/QNParts.h"
#include "module/login/QNServerInfo.h"
#include "module/login/editions/QNEditionScreen.h"
#include "module/model/ODSocket.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNSocketController.h"
#include "module/viewer/QNDownload.h"

using namespace engine;

namespace {

constexpr const char* kStoredIndex = "last_server_index";
constexpr int kMostStatuses = 1000;
// Server ids are this number plus the list index, so id 10003 is entry 3.
constexpr int kIdOfIndex0 = 10000;
constexpr size_t kShortestAddress = 8;
constexpr int kTablePriority = -122;
constexpr int kRowPriority = -121;
constexpr int kPanelPriority = -120;
constexpr int kBoxZ = 65530;

struct OnlineCount {
  int id = 0;
  int players = 0;
};

// A whole number, also one in quotes.
std::optional<int> numberOf(const nlohmann::json& object, const char* key) {
  // On a value that is no object `find` returns the end, so a stray number in the list yields
  // nothing instead of an exception.
  const auto member = object.find(key);
  if (member == object.end() || !(member->is_number_integer() || member->is_string())) return std::nullopt;
  return QNTextReader::toInt(member->is_string() ? member->get<std::string>() : member->dump());
}

// Empty when anything is wrong with it. Other words may stand around the list.
std::vector<OnlineCount> readOnlineCounts(std::string_view body) {
  const size_t first = body.find('[');
  if (first == body.npos) return {};
  // Cuts the body from the first "[" to the last "]". The final `false` makes a parse error a
  // discarded value rather than an exception, and the array check rejects that.
  const auto list = nlohmann::json::parse(body.substr(first, body.rfind(']') - first + 1), nullptr, false);
  if (!list.is_array()) return {};
  std::vector<OnlineCount> counts;
  for (const nlohmann::json& server : list) {
    const std::optional<int> id = numberOf(server, "ServerID");
    const std::optional<int> players = numberOf(server, "OnlineNum");
    // One unreadable entry throws away the entire answer, so no status comes from a
    // half-understood list.
    if (!id || !players) return {};
    counts.push_back({*id, *players});
  }
  return counts;
}

}  // namespace

QNChooseServer::QNChooseServer() : servers_(QNDictionary::createWithContentsOfFile("xml/staticXml/serverList.xml")) {
  // With no list, or only its first entry, nothing is chosen and the shared record stays
  // untouched.
  if (getLastIndex() < 1) return;
  if (getLastIndex() < kMostStatuses) statuses_[getLastIndex()] = SERVER_RECOMMENDED;
  chosen_ = getStoredIndex();
  fillServerInfo();
}

QNChooseServer::~QNChooseServer() = default;

bool QNChooseServer::init() {
  if (!load("json/serverSel.json", Fit::Parent, kLayout, 1000)) return false;
  setButtons({{kClose, kStart, &QNChooseServer::menuCallBack}});
  TableView* table = TableView::create(this, Size{800, 264});
  table->setOrder(TableView::Order::TopDown);
  table->setTouchPriority(kTablePriority);
  table->setPosition(0, 111);
  addChild(table, 2000, kTable);
  refresh();
  return setModal(kPanelPriority, kClose);
}

void QNChooseServer::refresh() {
  getChild<TableView>(kTable)->reload();
  QNMenuItem* last = getButton(kLastServer);
  if (last && chosen_ > 0) QNServerItem::showOnButton(last, getServer(chosen_));
}

// --- the list

int QNChooseServer::getLastIndex() const { return servers_ ? static_cast<int>(servers_->count()) - 1 : -1; }

// The newest server for who has chosen none, or one that the list no longer has.
int QNChooseServer::getStoredIndex() const {
  const int stored = QNTextReader::toInt(settings::getText(kStoredIndex));
  return stored >= 1 && stored <= getLastIndex() ? stored : getLastIndex();
}

const QNDictionary* QNChooseServer::getEntry(int index) const {
  return servers_ ? servers_->objectAtIndex(static_cast<unsigned>(std::min(index, getLastIndex()))) : nullptr;
}

std::string QNChooseServer::getNameFromServerList(int index) const {
  const QNDictionary* entry = getEntry(index);
  return entry ? entry->getString("name") : "";
}

std::string QNChooseServer::getAddress(int index) const {
  const QNDictionary* entry = getEntry(index);
  if (!entry) return "";
  std::string address;
  // The address resolved from the url comes first; the entry's own ip steps in when that result is
  // shorter than 8 characters. If the ip is too short as well, the caller gets an empty string.
  ODSocket::DnsParse(entry->getString("url"), address);
  if (address.size() < kShortestAddress) address = entry->getString("ip");
  return address.size() < kShortestAddress ? "" : address;
}

std::string QNChooseServer::getIpAndGamePort(int index, int& port) const {
  const QNDictionary* entry = getEntry(index);
  port = entry ? entry->getInt("gamePort") : 0;
  return getAddress(index);
}

std::string QNChooseServer::getIpAndqryOnlinePort(int index, int& port, int& full) const {
  const QNDictionary* entry = getEntry(index);
  port = entry ? entry->getInt("qryOnlinePort") : 0;
  full = entry ? entry->getInt("fullNum") : 0;
  return getAddress(index);
}

int QNChooseServer::qryServerStatus(int index) const {
  const auto known = statuses_.find(index);
  return known == statuses_.end() ? int{SERVER_FREE} : known->second;
}

QNServerItem::Server QNChooseServer::getServer(int index) const {
  return {getNameFromServerList(index), index, qryServerStatus(index)};
}

// --- its rows

int QNChooseServer::countCells(TableView* /*table*/) { return (getLastIndex() + 1) / 2; }

Size QNChooseServer::getCellSize(TableView* /*table*/, int /*index*/) { return QNServerItem::kSize; }

TableCell* QNChooseServer::makeCell(TableView* table, int index) {
  // With 5 servers there are 3 rows: row 0 holds 5 and 4, row 1 holds 3 and 2, and row 2 holds 1
  // alone, because entry 0 must not appear.
  const int first = getLastIndex() - 2 * index;
  std::vector<QNServerItem::Server> servers = {getServer(first)};
  if (first > 1) servers.push_back(getServer(first - 1));

  // A recycled cell keeps its buttons and tap callback; only the names, statuses and tags change,
  // the tag being the index that a tap reports.
  TableCell* cell = table->takeReusableCell();
  if (cell) {
    cell->getChild<QNServerItem>(kRow)->updateIcon(servers);
    return cell;
  }
  cell = TableCell::create();
  cell->setContentSize(QNServerItem::kSize);
  cell->addChild(QNServerItem::create(servers, {this, &QNChooseServer::chooseServer}, kRowPriority), 0, kRow);
  return cell;
}

// --- the choice

void QNChooseServer::menuCallBack(int tag) {
  if (tag == kClose) return hideSelf();
  if (tag == kLastServer) return chooseServer(getStoredIndex());
  if (chosen_ > 0) return startGame();
  // Reached when start is pressed with no server chosen. A second press while the message is open
  // must not stack another one.
  if (getChildByTag(QNDownload::kMessageBox)) return;
  const Callback<Node*> dismiss(this, [this](Node*) { removeChildByTag(QNDownload::kMessageBox); });
  QNParts::put(this, QNDownload::getMessageBox("请选择服务器！！", 1, dismiss),
               {QNParts::middleOf(this), QNParts::kMiddle, kBoxZ, QNDownload::kMessageBox});
}

void QNChooseServer::chooseServer(int index) {
  // Also stops the 0 or -1 that the last-server button passes on when the list has no servers.
  if (index < 1 || index > getLastIndex()) return;
  chosen_ = index;
  startGame();
}

void QNChooseServer::fillServerInfo() const {
  QNServerInfo& info = *QNServerInfo::ShareServerInfo();
  int port = 0;
  info.setServerIP(getIpAndGamePort(chosen_, port));
  info.setServerGamePort(port);
  info.setServerName(getNameFromServerList(chosen_));
  info.setServerIndex(chosen_);
}

void QNChooseServer::startGame() {
  // Keeps the panel alive through the start callback, in case that releases it, because `hideSelf`
  // still runs on it afterwards.
  const Ptr<QNChooseServer> self(this);
  // The record is filled and the choice saved before the callback, so whatever it starts already
  // finds the new address.
  fillServerInfo();
  settings::setText(kStoredIndex, std::to_string(chosen_));
  settings::flush();
  refresh();
  onStart_();
  hideSelf();
}

// Who is logged in logs out, and the server's answer ends the connection.
void QNChooseServer::leaveServer() {
  if (hub().getPlayerId() == 0) return hub().socketController->disconnect();
  hub().reqPlayerLogout();
  hub().setPlayerId(0);
}

// --- how full they are

void QNChooseServer::httpToServer() {
  const std::string host = QNEditionScreen::getSetting("onlineCountHost");
  if (host.empty()) return QNModel::writeToLogFile("QNChooseServer: nobody to ask for online counts");
  http::Request request;
  request.url = host + "/game_info";
  request.post = true;
  request.body = "Operation=GetOnlineNum";
  http::send(std::move(request), {this, &QNChooseServer::httpToServerCompleted});
}

void QNChooseServer::httpToServerCompleted(const http::Response& response) {
  QNModel::writeToLogFile("response code: %d", response.status);
  if (!response.ok) return QNModel::writeToLogFile("response failed! error buffer: %s", response.error.c_str());
  for (const auto [id, players] : readOnlineCounts(response.body)) {
    // With 5 servers, ids 10001 to 10005 pass; the cap keeps statuses below index 1000. The test
    // also guards `servers_`: without a list the last index is -1, so no id is in range and the
    // pointer isn't used.
    const bool inRange = id > kIdOfIndex0 && id - kIdOfIndex0 <= std::min(getLastIndex(), kMostStatuses - 1);
    const QNDictionary* entry = inRange ? servers_->getDict(static_cast<uint32_t>(id)) : nullptr;
    if (entry) {
      // A reported server loses its recommended mark here. With a `fullNum` of 500, 499 players
      // count as free and 500 as full.
      statuses_[id - kIdOfIndex0] = players < entry->getInt("fullNum") ? SERVER_FREE : SERVER_FULL;
    } else {
      QNModel::writeToLogFile("serverIndex = %d Error!", id);
    }
  }
  refresh();
}
