/*
 * Leads from the list of servers to the pass for one of them. A new list picks the recommended
 * server and joins its queue; the pass that follows is matched to `chosenId_`, and that server's
 * address is copied from the list. `ready_` then holds until another queue is joined or the login
 * screen clears it.
 */
#include "module/login/QNCenterSvrData.h"

#include "News.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/services/Settings.h"
#include "module/model/CCSvrMsg.h"

using namespace Quen::Msg;

void QNCenterSvrData::reqSvrList() {
  CltMsg request;
  Quen::sendMsg(request, CS_MSG_SVR_LIST_RQST, Quen::kNobody);
}

void QNCenterSvrData::reqEnterQueue(uint32_t serverId) {
  // Both change before the request goes out: `takePass` looks the server up by this id, and an
  // earlier pass belongs to the server chosen before.
  chosenId_ = serverId;
  ready_ = false;
  CltMsg request;
  request.mutable_msgbody()->mutable_centerwaitrqst()->set_svrid(serverId);
  Quen::sendMsg(request, CS_MSG_CENTER_WAIT, Quen::kNobody);
  waiting_ = true;
}

void QNCenterSvrData::cancelQueueReq(uint32_t serverId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_centerstopwaitrqst()->set_svrid(serverId);
  Quen::sendMsg(request, CS_MSG_CENTER_STOP_WAIT, Quen::kNobody);
}

void QNCenterSvrData::processRsp(CCSvrMsg* message) {
  if (!message) return;
  const SvrMsgBody& body = message->getBody();
  switch (message->getMsgId()) {
    case CS_MSG_SVR_LIST_RQST:
      if (body.has_svrlistrsp()) takeServerList(body.svrlistrsp());
      break;
    case CS_MSG_WAIT_NO:
      QNModel::writeToLogFile("WaitNo = %u", body.waitnorsp().waitno());
      break;
    case CS_MSG_PASS_ID:
      if (body.has_pass()) takePass(body.pass().passid());
      break;
    default:
      break;
  }
}

void QNCenterSvrData::takeServerList(const SvrListRsp& list) {
  // The lookups return plain pointers that hold no reference, so none may be kept across a new
  // list.
  servers_.clear();
  for (const SvrDesc& server : list.svrs()) {
    QNModel::writeToLogFile("%s %u type = %d,ip = %s,port = %u", server.svrname().c_str(), server.svrid(),
                            server.svrtype(), server.svrip().c_str(), server.svrport());
    servers_.push_back(engine::Ptr<SvrInfo>::adopt(new SvrInfo(server)));
  }
  engine::notifications::post(news::kServerList);
  if (const SvrInfo* server = getRcommendSevInfo()) {
    reqEnterQueue(server->message().svrid());
  } else {
    QNModel::writeToLogFile("no rcommendserver !");
  }
}

void QNCenterSvrData::takePass(uint32_t passId) {
  const SvrInfo* server = getSevInfoById(chosenId_);
  if (!server) {  // a pass to nowhere: the list has changed since
    QNModel::writeToLogFile("pass for server %u, which is not in the list", chosenId_);
    reqSvrList();
    return;
  }
  passId_ = passId;
  gameIp_ = server->message().svrip();
  gamePort_ = server->message().svrport();
  ready_ = true;
  // Comes last, so that observers find the pass, the address and `ready_` in place.
  engine::notifications::post(news::kServerPass);
}

SvrInfo* QNCenterSvrData::getRcommendSevInfo() const {
  if (servers_.empty()) {
    QNModel::writeToLogFile("no sever list!!!");
    return nullptr;
  }
  // Example: with 7 saved and a list of 4 (type 1) and 9 (type 3), 7 is not found and 9 is taken;
  // without a type 3 it would be 4.
  if (SvrInfo* last = getSevInfoById(engine::settings::getInt("server_id"))) return last;
  for (const auto& server : servers_) {
    if (server->message().svrtype() == 3) return server.get();
  }
  return servers_.front().get();
}

SvrInfo* QNCenterSvrData::getSevInfoById(uint32_t id) const {
  for (const auto& server : servers_) {
    if (server->message().svrid() == id) return server.get();
  }
  return nullptr;
}
