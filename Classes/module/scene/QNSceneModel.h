#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"

// Another player in the scene, as the server last told.
struct QNOnePlayerInfo {
  uint32_t playerId = 0;
  Quen::Msg::OneInfo info;
};

// The other players in the scene of the own one. It turns the server's news about them into figures that come, walk
// and leave on the main scene. It lives as long as the program; each new scene begins with nobody.
class QNSceneModel : public engine::Ref {
 public:
  void reqPlayersInfo();
  void processMsg(const CCSvrMsg& message);

  const QNOnePlayerInfo* getOnePlayerInfoByPlayerId(uint32_t playerId) const;  // null: not here, or oneself
  uint32_t getPlayIDFromPlayArry(size_t index) const;                          // by rising id; 0 beyond the end
  size_t count() const { return players_.size(); }
  bool hasNamed(const std::string& name) const;
  const std::string& getOtherPlayerName() const;  // of the first one met; "" while there was none
  void clear();  // for a new scene: the figures stay, and news counts again once it has asked for its players
  void forgetRole();

 private:
  void takeUpdates(const Quen::Msg::SvrMsgBody& body);  // who has come, moved or left
  void takeStatus(const Quen::Msg::SvrMsgBody& body);   // all who are there
  void addPlayerInfo(uint32_t playerId, const Quen::Msg::OneInfo& info);
  void processOnePlayerUpdate(const Quen::Msg::OnePlayerUpdate& update);
  void removeAll();

  std::map<uint32_t, QNOnePlayerInfo> players_;
  std::string otherPlayerName_;
  bool asked_ = false;
};
