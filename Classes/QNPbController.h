#pragma once

#include <cstdint>
#include <deque>
#include <initializer_list>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Ref.h"
#include "module/common/panel/Patience.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/OwnRequests.h"

// Sends requests and hands out what the server sent. Nothing is pushed: once a frame the running screen and the open
// panels name the message ids they want and get those messages in the order they came. Each call takes everything
// that has come; what the caller didn't name is kept for those who wait for it (`receivedIds`), or dropped when
// nobody does.
class QNPbController : public engine::Ref {
 public:
  using Messages = std::vector<engine::Ptr<CCSvrMsg>>;

  QNPbController();

  // False when it could not be sent; news::kConnectionLost is posted then while there is a main scene, but not before
  // all that the server sent has been handed out: it may say why. The same when the answer can no longer come.
  bool send(Quen::Msg::CltMsg& message);
  bool isConnecting() const { return connectedAtSend_; }  // as the last `send` found it
  bool isPending(int msgId) const;                        // see `Quen::isPending`

  // The named messages that have come just now. The first caller also gets the common server message, whose error
  // is shown here.
  Messages recevieList(std::initializer_list<int> ids) { return recevieList(std::span(ids.begin(), ids.size())); }
  Messages recevieList(std::span<const int> ids);
  // The named messages that were kept.
  Messages globalRecevieList(std::initializer_list<int> ids) {
    return globalRecevieList(std::span(ids.begin(), ids.size()));
  }
  Messages globalRecevieList(std::span<const int> ids);
  // What the main scene handles itself: kept messages first, then what has come just now.
  Messages mainSceneRecevieList();

  void addGlobalRecvMsgFilter(int id);                         // messages of this id are kept from now on
  void addMsgToGlobalRecvList(engine::Ptr<CCSvrMsg> message);  // keeps it when somebody waits for it
  void clearGlobalRecvList();                                  // the role or the connection they were for is gone

  static constexpr size_t kKeptChatLines = 101;   // as many as the chat's history holds
  static constexpr size_t kKeptForAScreen = 200;  // of an id that no manager takes: the screen may never open

 private:
  // The kept messages of one id, oldest first, each with its place among all.
  using Queue = std::deque<std::pair<uint64_t, engine::Ptr<CCSvrMsg>>>;

  void notePace(const CCSvrMsg& answer);
  void endPending(const CCSvrMsg& answer);
  void noteDepartures(const CCSvrMsg& message);
  engine::Ptr<CCSvrMsg> takeDepartures();
  void dropOldestChatLine();
  void announce(const CCSvrMsg& message);
  bool isLossDue() const;
  void reportLostConnection();

  std::unordered_map<int, size_t> filter_;  // by id: how many are kept at most
  std::unordered_map<int, Queue> kept_;     // none of them is empty
  std::vector<uint32_t> departed_;          // players who have left the main scene while it was covered
  std::unordered_map<int, PendingRequest> pending_;
  bool isSlow_ = false;  // the last answer came late
  OwnRequests ownRequests_;
  uint64_t keptSoFar_ = 0;
  bool connectedAtSend_ = false;
  bool lossUntold_ = false;
};

// The ways to send a request. They fill the head; a request that lacks a required field is dropped without a word.
namespace Quen {

inline constexpr uint32_t kNobody = 0;  // the sender while the player is not known yet

void sendMsg(Msg::CltMsg& message, int msgId);                // from the player who is logged in
bool sendMsg(Msg::CltMsg& message, int msgId, uint32_t uin);  // from another; false when it could not be sent
void JustSendTheMsg(int msgId);                               // without a body

// The last request of that id still waits to be answered or refused. Nothing is bought meanwhile whose price or goods
// the answer changes: the player would pay for something else than is shown.
bool isPending(int msgId);

}  // namespace Quen
