// What the game asks by itself when the role enters, and no tap would ask again.

#include <cmath>

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/occult/QNOccultSciencesData.h"
#include "module/payCharge/QNPayDataManage.h"
#include "practice/server/Feature.h"
#include "support/game/PlayTest.h"

using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

// The result code of the refusals in these tests, whether refuse() gives it as the answer to a
// request or a test pushes it by hand later.
constexpr int kBusy = 0x9001;

// A test decides how the practice server treats a message (silence, a refusal or its usual
// answer), has the client send it and lets game time run. listen() then notes when the client
// sends it again by itself, and isPending() tells whether it still waits for an answer.
class BusyServer : public PlayTest {
 protected:
  using Moments = std::vector<int>;

  void SetUp() override { enterAdvanced(); }

  void refuse(int msgId) {
    server.answer(msgId, [](const CltMsg&, World&, Reply& reply) { reply.refuse(kBusy); });
  }

  // After how many seconds it is asked for.
  Moments listen(int msgId, double seconds) {
    Moments moments;
    // Earlier requests are dropped, so that sent() and the moments both count from nothing and the
    // first request isn't taken for a repeat.
    forgetSent();
    for (double time = 0.1; time < seconds; time += 0.1) {
      step(0.1);
      // Rounding hides the coarseness of the steps: a repeat seen at 5.1 is noted as 5. One moment
      // is noted per step, so a second request in the same step would be noted in the next.
      if (sent(msgId).size() > moments.size()) moments.push_back(static_cast<int>(std::lround(time)));
    }
    return moments;
  }
};

// After a refusal the gaps double: 5, 10, 20, 40, 80 seconds. A sixth repeat would come at 155 +
// 160 = 315, well within the 400, so its absence shows that the client gives up.
TEST_F(BusyServer, IsAskedAgainAndAgainButNotForEver) {
  refuse(CS_MSG_ALL_TEAM_MYSTERY);
  model->getOccultSciencesData()->reqOccultSciencesData();
  step();
  ASSERT_TRUE(box());
  EXPECT_FALSE(Quen::isPending(CS_MSG_ALL_TEAM_MYSTERY));
  box()->dismiss();
  EXPECT_EQ(listen(CS_MSG_ALL_TEAM_MYSTERY, 400), (Moments{5, 15, 35, 75, 155}));
  EXPECT_EQ(log.count("actid = 5001"), 6u);
  EXPECT_FALSE(box()) << "it has been told once";

  // Silence is repeated too, with twice the first gap: 10, 20, 40, 80 and 160 seconds.
  server.ignore(CS_MSG_ALL_TEAM_MYSTERY);
  model->getOccultSciencesData()->reqOccultSciencesData();
  EXPECT_EQ(listen(CS_MSG_ALL_TEAM_MYSTERY, 600), (Moments{10, 30, 70, 150, 310}));

  server.answer(CS_MSG_ALL_TEAM_MYSTERY, practice::gameServer().at(CS_MSG_ALL_TEAM_MYSTERY));
  model->getOccultSciencesData()->reqOccultSciencesData();
  EXPECT_EQ(listen(CS_MSG_ALL_TEAM_MYSTERY, 100), Moments());
}

TEST_F(BusyServer, MayRefuseWhatItHasAnsweredMeanwhile) {
  server.ignore(CS_MSG_ALL_TEAM_MYSTERY);
  model->getOccultSciencesData()->reqOccultSciencesData();
  EXPECT_EQ(listen(CS_MSG_ALL_TEAM_MYSTERY, 31), (Moments{10, 30}));
  receive(CS_MSG_ALL_TEAM_MYSTERY);
  // Three requests went out, at 0, 10 and 30 seconds, and one has been answered. These two
  // refusals stand for the others; they may neither open a box nor start new repeats.
  for (int repeats = 0; repeats < 2; ++repeats) {
    SvrMsg refusal;
    refusal.mutable_msghead()->set_msgid(CS_MSG_COMM_SVR_MSG);
    refusal.mutable_msghead()->set_msgact(CS_MSG_ALL_TEAM_MYSTERY);
    refusal.mutable_msgbody()->mutable_commmsg()->set_result(kBusy);
    server.push(refusal);
    step();
    EXPECT_FALSE(box()) << "nobody has tapped";
  }
  EXPECT_EQ(listen(CS_MSG_ALL_TEAM_MYSTERY, 100), Moments());
}

TEST_F(BusyServer, IsAskedForThePartThatItHasRefused) {
  const auto askForBoth = [] {
    for (const EPackageType part : {PACKAGE_TYPE_BAG, PACKAGE_TYPE_DEPOT}) items().allCellsQry(part);
  };
  server.answer(CS_MSG_ALL_CELLS_QRY, [](const CltMsg& request, World& world, Reply& reply) {
    if (request.msgbody().allcellsqry().packagetype() == PACKAGE_TYPE_BAG) return reply.refuse(kBusy);
    practice::gameServer().at(CS_MSG_ALL_CELLS_QRY)(request, world, reply);
  });
  askForBoth();
  // Repeats are due 5 and 15 seconds after the refusal, the next at 35. Both must be for the bag,
  // though the depot was asked for with the same message.
  EXPECT_EQ(listen(CS_MSG_ALL_CELLS_QRY, 30).size(), 2u);
  for (const CltMsgBody& body : sent(CS_MSG_ALL_CELLS_QRY)) {
    EXPECT_EQ(body.allcellsqry().packagetype(), PACKAGE_TYPE_BAG);
  }
}

TEST_F(BusyServer, HearsOfAPaidOrderAgainOnlyWhenItHasRefused) {
  server.ignore(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS);
  model->getPayDataMgr()->paySuccessInfoToServer();
  EXPECT_EQ(listen(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS, 100), Moments());
  refuse(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS);
  model->getPayDataMgr()->paySuccessInfoToServer();
  step();
  // The repeat at 5 seconds now meets silence instead of a refusal, so no other follows it.
  server.ignore(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS);
  EXPECT_EQ(listen(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS, 100), Moments{5});
}

TEST_F(BusyServer, SellsNothingPreciousTwice) {
  for (const int purchase :
       {CS_MSG_BUY_TILI, CS_MSG_TOWER_AWARD, CS_MSG_TOWER_RESET, CS_MSG_PVP_COUNT, CS_MSG_PVP_START,
        CS_MSG_MYSTERY_ITEM_LIST_QRY, CS_MSG_UPGRADE_TREE, CS_MSG_TRAIN, CS_MSG_WASH, CS_MSG_BEAUTY_SEND_ROB,
        CS_MSG_BEAUTY_SEND_GOLD_ROB, CS_MSG_BEGIN_ROOM_ACTION, CS_MSG_BUY_MULTI_BUFF}) {
    SCOPED_TRACE(purchase);
    server.ignore(purchase);
    Quen::JustSendTheMsg(purchase);
    // The two skips bracket the wait: still pending after 14 seconds, given up after 16. A refusal
    // ends it within a step.
    skip(14);
    EXPECT_TRUE(Quen::isPending(purchase));
    skip(2);
    EXPECT_FALSE(Quen::isPending(purchase));
    refuse(purchase);
    Quen::JustSendTheMsg(purchase);
    step();
    EXPECT_FALSE(Quen::isPending(purchase));
  }
}

TEST_F(BusyServer, IsGivenMoreTimeWhileItIsSlow) {
  // Brackets the wait by half a second on either side: for 3 it must be pending at 2.5 and over at
  // 3.5.
  const auto restsFor = [this](double seconds) {
    server.ignore(CS_MSG_TASK_ABORT);
    Quen::JustSendTheMsg(CS_MSG_TASK_ABORT);
    skip(seconds - 0.5);
    const bool isPending = Quen::isPending(CS_MSG_TASK_ABORT);
    skip(1);
    return isPending && !Quen::isPending(CS_MSG_TASK_ABORT);
  };
  const auto answerAfter = [this](double seconds, int request) {
    server.ignore(request);
    Quen::JustSendTheMsg(request);
    skip(seconds);
    Quen::JustSendTheMsg(request);  // somebody couldn't wait
    skip(1);
    receive(request);
  };
  EXPECT_TRUE(restsFor(3));
  // The answer comes nine seconds after the first request but one after the second. It counts as
  // slow, so the wait for another message grows from 3 seconds to 15.
  answerAfter(8, CS_MSG_LEVEL_GIFT_QRY);
  answerAfter(0, CS_MSG_QURY_MULTI_INFO);  // of what is asked every second one can't tell which is answered
  EXPECT_TRUE(restsFor(15));
  answerAfter(0, CS_MSG_LEVEL_GIFT_QRY);
  EXPECT_TRUE(restsFor(3));
}

TEST_F(BusyServer, IsAskedNothingMoreForARoleThatHasLeft) {
  refuse(CS_MSG_ALL_TEAM_MYSTERY);
  model->getOccultSciencesData()->reqOccultSciencesData();
  step();
  // The usual answer is back before the role enters anew, so nothing asked on entering can be
  // refused and start repeats of its own.
  server.answer(CS_MSG_ALL_TEAM_MYSTERY, practice::gameServer().at(CS_MSG_ALL_TEAM_MYSTERY));
  enterAgain();
  EXPECT_EQ(listen(CS_MSG_ALL_TEAM_MYSTERY, 20), Moments());
}

}  // namespace
