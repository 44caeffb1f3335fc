#pragma once

#include <string>

// The server that was chosen from the configured list or on the Taiwan edition's screen. The game connection of
// this edition takes its address from `QNCenterSvrData`.
class QNServerInfo {
 public:
  static QNServerInfo* ShareServerInfo();  // made on first use
  static void purge();

  const std::string& getServerIP() const { return ip_; }
  void setServerIP(std::string ip) { ip_ = std::move(ip); }
  int getServerGamePort() const { return gamePort_; }
  void setServerGamePort(int port) { gamePort_ = port; }
  int getServerIndex() const { return index_; }
  void setServerIndex(int index) { index_ = index; }
  const std::string& getServerName() const { return name_; }
  void setServerName(std::string name) { name_ = std::move(name); }

 private:
  std::string ip_;
  std::string name_;
  int gamePort_ = 0;
  int index_ = 0;
};
