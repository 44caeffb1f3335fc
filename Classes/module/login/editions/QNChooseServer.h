#pragma once

#include <map>
#include <string>

#include "engine/services/Http.h"
#include "engine/ui/TableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/login/editions/QNServerItem.h"

class QNDictionary;

// Chooses the game server in editions without a center server: from "xml/staticXml/serverList.xml", whose first entry
// is its version. The newest server stands first. The choice goes into `QNServerInfo` and is kept over runs.
class QNChooseServer : public QNPanel, public engine::TableSource {
 public:
  enum Tags { kLayout = 10, kTable = 11, kRow = 123, kClose = 12001, kLastServer = 12002, kStart = 12003 };

  static QNChooseServer* create() { return engine::makeInit<QNChooseServer>(); }
  QNChooseServer();
  ~QNChooseServer() override;
  bool init();

  void setStartCallback(engine::Callback<> onStart) { onStart_ = std::move(onStart); }
  void chooseServer(int index);  // and starts; not for an index that names no server
  void hideSelf() { setVisible(false); }
  static void leaveServer();  // the one chosen before

  // --- the list, by the index of an entry. An address is "" when the entry has none.
  std::string getNameFromServerList(int index) const;
  std::string getIpAndGamePort(int index, int& port) const;
  std::string getIpAndqryOnlinePort(int index, int& port, int& full) const;
  int qryServerStatus(int index) const;

  // Asks the setting "onlineCountHost" how full the servers are.
  void httpToServer();

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 private:
  int getLastIndex() const;
  int getStoredIndex() const;
  const QNDictionary* getEntry(int index) const;
  std::string getAddress(int index) const;
  QNServerItem::Server getServer(int index) const;

  void refresh();
  void menuCallBack(int tag);
  void fillServerInfo() const;
  void startGame();
  void httpToServerCompleted(const engine::http::Response& response);

  engine::Ptr<QNDictionary> servers_;  // null without the file
  std::map<int, int> statuses_;        // by index; free unless told
  int chosen_ = -1;
  engine::Callback<> onStart_;
};
