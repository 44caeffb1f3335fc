/*
 * Exercises the socket over real loopback connections to a practice server: connecting, cutting
 * the byte stream into messages, full buffers on either side, and the ways a line ends. Replies
 * pass from a reading thread into a bounded queue, which takeReceived() empties directly and which
 * the controller's receive calls empty and sort. Many tests number their messages in the head, so
 * loss, repetition and wrong order show in the numbers that come out.
 */
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <algorithm>
#include <ctime>

#include "NetTest.h"

using namespace Quen::Msg;
using practice::frame;

namespace {

class Connection : public NetTest {
 protected:
  QNSocketController& socket = *model->socketController;
};

// The number travels in the msgact field, where numbersOf() finds it again, so the body can stay
// empty.
SvrMsg numbered(int msgId, int64_t number) {
  SvrMsg message;
  message.mutable_msghead()->set_msgid(msgId);
  message.mutable_msghead()->set_msgact(number);
  return message;
}

std::vector<int64_t> numbersOf(const QNPbController::Messages& messages) {
  std::vector<int64_t> numbers;
  for (const auto& message : messages) numbers.push_back(message->message().msghead().msgact());
  return numbers;
}

// Walks through the login in order, since each step needs what an earlier one brought: the center
// server gives the pass and the game address, the login gives the player id, and creating a role
// gives the role id to enter with.
TEST_F(Connection, LeadsFromTheCenterServerIntoTheGame) {
  QNCenterSvrData& center = *model->getCenterSvrData();
  ASSERT_TRUE(socket.connect(true));
  EXPECT_TRUE(socket.connect(true)) << "an open connection stays";
  center.reqSvrList();
  // Processing the list joins the recommended server's queue by itself, so the loop sends nothing
  // more before the pass arrives. That is why two requests are counted below.
  ASSERT_TRUE(waitUntil([&] {
    for (const auto& message : model->pbController->recevieList({CS_MSG_SVR_LIST_RQST, CS_MSG_WAIT_NO, CS_MSG_PASS_ID}))
      center.processRsp(message.get());
    return center.isReady();
  }));
  EXPECT_EQ(server.getRequests().size(), 2u) << "the list and one queue";
  EXPECT_EQ(server.waitFor(CS_MSG_CENTER_WAIT)->msgbody().centerwaitrqst().svrid(), 2u) << "the recommended server";
  EXPECT_EQ(center.getGamePort(), server.getGamePort());
  const std::string port = std::to_string(server.getGamePort());
  EXPECT_EQ(socket.getIpAndPortString(), "127.0.0.1:" + port);
  // With port 40123 the short form is 0.1:3, the tail of the address and the last digit of the
  // port.
  EXPECT_EQ(socket.getLast3IpAndPortString(), std::string("0.1:") + port.back());
  center.cancelQueue();
  EXPECT_EQ(server.waitFor(CS_MSG_CENTER_STOP_WAIT)->msgbody().centerstopwaitrqst().svrid(), 2u);

  // The center line has to be closed first, because connect() keeps a line that is open. With
  // false it then goes to the game server that the pass belongs to.
  socket.disconnect();
  ASSERT_TRUE(socket.connect(false));
  CltMsg check;
  MRWLoginRqst& who = *check.mutable_msgbody()->mutable_mrwloginrqst();
  who.set_mid(7);
  who.set_token("token");
  who.set_machineid("phone");
  who.set_centerkey(center.getPassId());
  Quen::sendMsg(check, CS_MSG_MRW_LOGIN_VERIFY, 0);
  const auto accepted = receive({CS_MSG_MRW_LOGIN_VERIFY});
  ASSERT_EQ(accepted.size(), 1u);
  EXPECT_EQ(accepted[0]->getBody().mrwloginrsp().result(), 0u);
  EXPECT_FALSE(accepted[0]->getBody().mrwloginrsp().has_roleid()) << "nobody plays here yet";
  model->setPlayerId(accepted[0]->getBody().mrwloginrsp().playerid());

  CltMsg create;
  create.mutable_msgbody()->mutable_rolecreate()->set_rolename("云中客");
  create.mutable_msgbody()->mutable_rolecreate()->set_sex(1);
  create.mutable_msgbody()->mutable_rolecreate()->set_job(3);
  Quen::sendMsg(create, CS_MSG_ROLE_CREATE);
  const uint64_t role = receive({CS_MSG_ROLE_CREATE}).at(0)->getBody().rolecreate().roleid();

  CltMsg query;
  query.mutable_msgbody()->mutable_roleqry()->set_roleid(role);
  Quen::sendMsg(query, CS_MSG_QRY_ROLE);
  EXPECT_EQ(receive({CS_MSG_QRY_ROLE}).at(0)->getBody().roleqry().rolename(), "云中客");

  CltMsg enter;
  enter.mutable_msgbody()->mutable_rolelogin()->set_roleid(role);
  Quen::sendMsg(enter, CS_MSG_ROLE_LOGIN);
  EXPECT_NE(receive({CS_MSG_ROLE_LOGIN}).at(0)->getBody().rolelogin().position().sceneid(), 0u);
  // Looks at the head as the server got it: uin carries the player id set above, though this call
  // never named it, and msgact repeats the message id.
  const CltMsgHead head = server.waitFor(CS_MSG_ROLE_LOGIN)->msghead();
  EXPECT_EQ(head.uin(), model->getPlayerId());
  EXPECT_EQ(head.msgact(), CS_MSG_ROLE_LOGIN);
}

TEST_F(Connection, CutsTheStreamIntoMessagesHoweverItArrives) {
  ASSERT_TRUE(socket.connect(true));
  constexpr int id = CS_MSG_SERVER_TIME;
  const auto send = [&](int64_t number) { return frame(numbered(id, number).SerializeAsString()); };

  // Fills a message to exactly 65535 bytes, the most that a two-byte length can state. The padding
  // can be computed in one go because a text of 65000 bytes and one a little longer both take a
  // three-byte length field, so nothing else grows.
  SvrMsg longest = numbered(id, 6);
  longest.mutable_msgbody()->mutable_commmsg()->set_result(0);
  longest.mutable_msgbody()->mutable_commmsg()->set_reason(std::string(65000, 'x'));
  longest.mutable_msgbody()->mutable_commmsg()->mutable_reason()->append(0xffff - longest.ByteSizeLong(), 'x');
  ASSERT_EQ(longest.ByteSizeLong(), 0xffffu);

  // The first cut falls inside the two-byte length and the second inside the message. The pauses
  // make it likely that the parts are read separately.
  const std::string split = send(1);
  for (const std::string& part : {split.substr(0, 1), split.substr(1, 4), split.substr(5)}) {
    server.pushBytes(part);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  // Now the opposite: several frames in one piece, among them an empty one and one whose content
  // is no message. Neither may cost the frames behind it.
  server.pushBytes(send(2) + send(3));
  server.pushBytes(frame("") + send(4));
  server.pushBytes(frame("no message") + send(5) + frame(longest.SerializeAsString()) + send(7));

  const auto messages = receive({id}, 7);
  EXPECT_EQ(numbersOf(messages), (std::vector<int64_t>{1, 2, 3, 4, 5, 6, 7}));
  EXPECT_EQ(messages.at(5)->message().SerializeAsString(), longest.SerializeAsString());
}

TEST_F(Connection, StartsAnewAfterTheServerHungUpInTheMiddleOfAFrame) {
  ASSERT_TRUE(socket.connect(true));
  server.push(numbered(CS_MSG_FRIEND_LIST, 1));
  server.push(CS_MSG_SERVER_TIME);
  receive({CS_MSG_SERVER_TIME});  // the friend list waits now
  // When the line drops, the friend list is already sorted into the controller's store, the logout
  // has not been asked for, and the time message is cut off after five bytes.
  server.push(numbered(CS_MSG_PLAYER_LOGOUT, 2));
  server.pushBytes(frame(numbered(CS_MSG_SERVER_TIME, 3).SerializeAsString()).substr(0, 5));
  server.hangUp();
  ASSERT_TRUE(waitUntil([&] { return !socket.isConnected(); }));
  CltMsg request;
  EXPECT_FALSE(model->pbController->send(request));
  EXPECT_FALSE(model->pbController->isConnecting());

  ASSERT_TRUE(socket.connect(true));
  server.push(numbered(CS_MSG_SERVER_TIME, 4));
  // Only number 4 may appear. Bytes left over from the cut frame would be glued to the new stream
  // and spoil its first length, and the older messages belong to the connection that is gone.
  EXPECT_EQ(numbersOf(receive({CS_MSG_SERVER_TIME, CS_MSG_PLAYER_LOGOUT})), std::vector<int64_t>{4});
  EXPECT_TRUE(model->pbController->globalRecevieList({CS_MSG_FRIEND_LIST, CS_MSG_PLAYER_LOGOUT}).empty());
}

TEST_F(Connection, FailsWithoutAServer) {
  EXPECT_FALSE(socket.connect(false)) << "no pass, no address";
  EXPECT_EQ(socket.getIpAndPortString() + socket.getLast3IpAndPortString(), "");
  // With an empty address the host name counts, and this one can't be resolved.
  setCenterServer("", 1, "no such host.invalid");
  EXPECT_FALSE(socket.connect(true));
  setCenterServer("not an address", 1);
  EXPECT_FALSE(socket.connect(true));

  // A port that somebody has, but where nobody listens, refuses at once.
  ODSocket port;
  ASSERT_TRUE(port.Create(AF_INET, SOCK_STREAM) && port.Bind(0));
  sockaddr_in address{};
  socklen_t size = sizeof address;
  // Port 0 lets the system choose, so the number has to be asked for. It comes in network byte
  // order.
  getsockname(port, reinterpret_cast<sockaddr*>(&address), &size);
  setCenterServer("127.0.0.1", ntohs(address.sin_port));
  EXPECT_FALSE(socket.connect(true));
  EXPECT_FALSE(socket.isConnected());

  // One whose queue is full says nothing.
  ASSERT_TRUE(port.Listen(0));
  // On Linux a backlog of 0 still admits one waiting connection. The first socket takes that place
  // and the second is left knocking, so the next attempt meets neither acceptance nor refusal.
  ODSocket first;
  ODSocket second;
  for (ODSocket* other : {&first, &second}) {
    other->Create(AF_INET, SOCK_STREAM);
    // Otherwise the second Connect() would hold up the test itself.
    other->SetNonBlocking();
    other->Connect("127.0.0.1", ntohs(address.sin_port));
  }
  const auto start = std::chrono::steady_clock::now();
  EXPECT_FALSE(socket.connect(true));
  const std::chrono::duration<double> waited = std::chrono::steady_clock::now() - start;
  // The lower bound shows that the attempt waited out its limit instead of being refused; the
  // upper one leaves room for a slow machine.
  EXPECT_GT(waited.count(), 2.9);
  EXPECT_LT(waited.count(), 10);
  ODSocket accepted;
  std::string peer;
  EXPECT_TRUE(port.Accept(accepted, &peer)) << "the first is still in the queue";
  EXPECT_EQ(peer, "127.0.0.1");

  setCenterServer("", server.getCenterPort(), "localhost");
  EXPECT_TRUE(socket.connect(true)) << "and a server that is there is found by its name";
}

TEST_F(Connection, GivesUpALineThatHasBeenSilentForHalfAMinute) {
  ODSocket line;
  ASSERT_TRUE(line.Create(AF_INET, SOCK_STREAM));
  ASSERT_EQ(line.Connect("127.0.0.1", server.getCenterPort()), 0);
  const auto read = [&line](int level, int option) {
    int value = 0;
    socklen_t size = sizeof value;
    EXPECT_EQ(getsockopt(line, level, option, &value, &size), 0);
    return value;
  };
  // This value is in milliseconds, the two keep-alive times below are in seconds. Their sum is
  // when the second probe is due on an idle line, and that has to fall within the same 30 seconds.
  EXPECT_EQ(read(IPPROTO_TCP, TCP_USER_TIMEOUT), 30'000);
  EXPECT_EQ(read(SOL_SOCKET, SO_KEEPALIVE), 1) << "also when nothing is sent";
  EXPECT_LE(read(IPPROTO_TCP, TCP_KEEPIDLE) + read(IPPROTO_TCP, TCP_KEEPINTVL), 30);
}

TEST_F(Connection, WaitsForRoomRatherThanSendingHalfARequest) {
  ASSERT_TRUE(socket.connect(true));
  server.ignore(CS_MSG_CHANNEL_CHAT);
  server.stall();
  // The requests come to some 20 MB, so sending has to block until this thread lets the server
  // read again.
  std::thread later([this] {
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    server.resume();
  });
  constexpr int count = 2000;  // far more than the system's buffers hold
  CltMsg line;
  line.mutable_msgbody()->mutable_channelchat()->set_channel(EChatChannel_MIN);
  line.mutable_msgbody()->mutable_channelchat()->set_content(std::string(10000, 'x'));
  for (uint32_t i = 0; i < count; ++i) Quen::sendMsg(line, CS_MSG_CHANNEL_CHAT, i);
  later.join();
  // The uin field carries the loop count, so a request that is lost or out of order fails at its
  // place.
  for (uint32_t i = 0; i < count; ++i) ASSERT_EQ(server.waitFor(CS_MSG_CHANNEL_CHAT)->msghead().uin(), i);

  // The text alone now has 10240 characters. The refusal concerns this request only and must leave
  // the line open.
  line.mutable_msgbody()->mutable_channelchat()->mutable_content()->append(240, 'x');
  EXPECT_FALSE(model->pbController->send(line)) << "longer than any request may be";
  EXPECT_TRUE(socket.isConnected());
}

TEST_F(Connection, IsLostWhenTheServerStopsReading) {
  ASSERT_TRUE(socket.connect(true));
  server.stall();
  CltMsg line;
  // The head is filled in by hand because socket.send() is called directly, without
  // Quen::sendMsg().
  line.mutable_msghead()->set_msgid(CS_MSG_CHANNEL_CHAT);
  line.mutable_msghead()->set_uin(1);
  line.mutable_msghead()->set_msgact(0);
  line.mutable_msgbody()->mutable_channelchat()->set_channel(EChatChannel_MIN);
  line.mutable_msgbody()->mutable_channelchat()->set_content(std::string(10000, 'x'));
  // Ends when the buffers are full and a send gives up waiting. That failed send has to close the
  // line itself.
  while (socket.send(line)) {
  }
  EXPECT_FALSE(socket.isConnected()) << "or every request would wait again";
}

TEST_F(Connection, StopsReadingWhileNobodyTakesAndLosesNothing) {
  ASSERT_TRUE(socket.connect(true));
  constexpr int count = 5000;
  std::string bytes;
  for (int i = 0; i < count; ++i) bytes += frame(numbered(CS_MSG_SERVER_TIME, i).SerializeAsString());
  server.pushBytes(bytes);
  // The queue counts as full at 2048 messages. The pause gives the thread time to overrun that
  // limit if it didn't stop there.
  ASSERT_TRUE(waitUntil([&] { return socket.isFull(); }));
  std::this_thread::sleep_for(std::chrono::milliseconds(100));  // more would come meanwhile
  EXPECT_EQ(socket.takeReceived().size(), 2048u);
  // Taking makes room, so the remaining 2952 follow, beginning with number 2048.
  const std::vector<int64_t> rest = numbersOf(receive({CS_MSG_SERVER_TIME}, count - 2048));
  EXPECT_TRUE(std::ranges::is_sorted(rest));
  EXPECT_EQ(rest.at(0), 2048);

  // This time the line is closed while the thread is held up by a full queue, and what was queued
  // must be gone afterwards.
  server.pushBytes(bytes);
  ASSERT_TRUE(waitUntil([&] { return socket.isFull(); }));
  socket.disconnect();  // must wake the thread
  EXPECT_TRUE(socket.takeReceived().empty());
}

TEST_F(Connection, LosesNothingWhileManyMessagesComeAndAreTaken) {
  ASSERT_TRUE(socket.connect(true));
  constexpr int count = 10000;
  // A third is for whoever asks, a third waits for the friend list, a third for the main scene.
  constexpr int ids[] = {CS_MSG_SERVER_TIME, CS_MSG_FRIEND_LIST, CS_MSG_MAIL_LIST_QRY};
  // Sends pieces of a little over 1000 bytes, each ending with a whole frame, and starts an empty
  // buffer after each. The last round sends what is left.
  std::thread sender([&] {
    std::string bytes;
    for (int i = 0; i < count; ++i) {
      bytes += frame(numbered(ids[i % 3], i).SerializeAsString());
      if (bytes.size() > 1000 || i == count - 1) server.pushBytes(std::exchange(bytes, {}));
    }
  });
  std::vector<std::vector<int64_t>> taken(3);
  const auto take = [&](const QNPbController::Messages& messages) {
    for (const auto& message : messages) {
      // The position of the message id in ids picks the list.
      taken[std::ranges::find(ids, message->getMsgId()) - ids].push_back(message->message().msghead().msgact());
    }
  };
  EXPECT_TRUE(waitUntil([&] {
    take(model->pbController->recevieList({ids[0]}));
    take(model->pbController->globalRecevieList({ids[1]}));
    take(model->pbController->mainSceneRecevieList());
    return taken[0].size() + taken[1].size() + taken[2].size() >= count;
  }));
  sender.join();
  for (int kind = 0; kind < 3; ++kind) {
    std::vector<int64_t> expected;
    // Kind 1 expects 1, 4, 7 and so on, so loss and disorder within a kind are caught. The order
    // between kinds isn't compared.
    for (int i = kind; i < count; i += 3) expected.push_back(i);
    EXPECT_EQ(taken[kind], expected) << "kind " << kind;
  }
}

TEST_F(Connection, CostsNothingWhileNothingComes) {
  ASSERT_TRUE(socket.connect(true));
  // clock() counts the processor time of the whole process, threads included. Less than 20 ms in
  // half a second leaves no room for a thread that spins while it waits.
  const clock_t before = clock();
  std::this_thread::sleep_for(std::chrono::milliseconds(500));
  EXPECT_LT(clock() - before, CLOCKS_PER_SEC / 50);
}

}  // namespace
