#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Ref.h"
#include "module/model/MessageRecord.h"
#include "pb/conn_center.pb.h"

class CCSvrMsg;

using SvrInfo = MessageRecord<Quen::Msg::SvrDesc>;

// What the center server tells before the game begins: the list of game servers, and the pass for the one whose
// queue the player has joined. The login screen hands it every message.
class QNCenterSvrData : public engine::Ref {
 public:
  // --- requests
  void reqSvrList();
  void reqEnterQueue(uint32_t serverId);
  void cancelQueueReq(uint32_t serverId);
  void cancelQueue() { cancelQueueReq(chosenId_); }

  // A new list posts news::kServerList and joins the recommended server's queue; a pass posts news::kServerPass.
  void processRsp(CCSvrMsg* message);

  const std::vector<engine::Ptr<SvrInfo>>& getServers() const { return servers_; }
  // The server entered last, else the first that the list marks as preferred, else its first; null for an empty list.
  SvrInfo* getRcommendSevInfo() const;
  SvrInfo* getSevInfoById(uint32_t id) const;

  uint32_t getChosenId() const { return chosenId_; }  // whose queue was joined last
  uint32_t getPassId() const { return passId_; }
  bool isReady() const { return ready_; }      // the pass for the chosen server is here
  void clearReady() { ready_ = false; }        // it leads nowhere any more
  bool isWaiting() const { return waiting_; }  // a queue was joined, ever
  // The game server that the pass is for.
  const std::string& getGameIp() const { return gameIp_; }
  uint32_t getGamePort() const { return gamePort_; }

 private:
  void takeServerList(const Quen::Msg::SvrListRsp& list);
  void takePass(uint32_t passId);

  std::vector<engine::Ptr<SvrInfo>> servers_;
  uint32_t chosenId_ = 0;
  uint32_t passId_ = 0;
  bool ready_ = false;
  bool waiting_ = false;
  std::string gameIp_;
  uint32_t gamePort_ = 0;
};
