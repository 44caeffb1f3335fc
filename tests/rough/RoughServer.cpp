// Every errand against a server that refuses, keeps silent, forgets the body or takes its time, also with a player who
// can't wait.

#include <algorithm>
#include <map>

#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/battle/copies/QNCopyMop.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/panel/Patience.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"
#include "module/viewer/QNPayMessage.h"
#include "practice/server/Feature.h"
#include "rough/Errands.h"
#include "support/game/Books.h"

using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

// Runs each errand of `Errands::all()` against a handler swapped in for that errand's own request.
// A try keeps to one order: usual answers while `errand.open` is followed, then the rough handler,
// then `ask()`, so that only the answer under test is spoiled. Outcomes are judged by comparing
// snapshots: belongings and panel texts from before and after, the records of two whole runs, or
// the server's books after its answers. The errand's traits decide which checks hold for it and
// which tests are skipped.
constexpr int kRefusal = 0x9001;
constexpr int kLateSeconds = 12;
constexpr int kLongestWalk = 20;  // seconds, for what is asked on arriving somewhere
constexpr double kPatience = 5;   // of a player, before the next tap
constexpr int kSlowMilliseconds = 1500;
// Has to be longer than `kPatience`: the second tap, 5 seconds after the first, must fall while
// the answer, due after 10, is still out.
constexpr int kVerySlowMilliseconds = 10'000;

class RoughServer : public Errands, public testing::WithParamInterface<Errands::Errand> {
 protected:
  const Errand& errand = GetParam();
  bool asksToPay = false;  // `goSlowly` has met the question that offers never to ask again

  void answerWith(practice::Handler handler) { server.answer(errand.request, std::move(handler)); }
  void answerAsUsual() { answerWith(practice::gameServer().at(errand.request)); }
  void answerLate(int milliseconds) {
    // The usual handler runs only when the delay is over, on the world as it is by then, so
    // nothing is booked before. The inner lambda holds its own copy of the request.
    answerWith([=, usual = practice::gameServer().at(errand.request)](const CltMsg& request, World&, Reply& reply) {
      reply.after(milliseconds, [=](World& world, Reply& late) { usual(request, world, late); });
    });
  }

  // Reads the game's own data and not the server's world, so a wrong booking in the game shows
  // even if the server made none. Items are keyed by their id: two stacks of one item make one
  // entry with their common number.
  std::map<std::string, uint64_t> belongings() const {
    std::map<std::string, uint64_t> all = {{"gold", ownRole::number(ROLE_GOLD)},
                                           {"copper", ownRole::number(ROLE_COPPER)},
                                           {"pets", model->getPetsMgr()->getAllPetConfig().size()}};
    for (uint32_t n = 0; const GridItemData* one = items().getItemDataByIndexAndType(n, PACKAGE_BAG_ITEMS, 0); ++n) {
      all[std::to_string(one->cfgId)] = items().getItemNums(one->cfgId);
    }
    return all;
  }

  // Follows the asking steps until the request is out. Its ASSERT leaves only this method, so
  // callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
  void ask() {
    forgetSent();
    for (const Step& one : errand.ask) {
      // Taken anew before each step until the request has gone, so what remains is the state just
      // before the step that sent it.
      if (sent(errand.request).empty()) seenBeforeAsking_ = readPanels();
      follow({one});
    }
    const auto hasAsked = [this] { return !sent(errand.request).empty(); };
    ASSERT_TRUE(pass(hasAsked, kLongestWalk)) << "nothing was asked for: " << testing::PrintToString(textsOf(stage()));
  }

  void leave() { ASSERT_TRUE(findBackToTown()) << "no way out of " << testing::PrintToString(textsOf(stage())); }

  void expectNothingWon() {
    EXPECT_FALSE(panel<QNAwardList>() || panel<QNCopyMop>() || panel<QNBattleResult>());
    // Such errands show boxes of their own, so neither the boxes nor the panel texts are compared
    // for them.
    if (errand.traits & kWithBoxes) return;
    for (const QNMessageBox* shown : findAll<QNMessageBox>(stage())) {
      EXPECT_TRUE(shows(shown, model->getTextByErrorCode(kRefusal))) << testing::PrintToString(textsOf(shown));
    }
    if (errand.traits & (kOnce | kAsksAnew | kRestless)) return;
    Texts news = readPanels();
    // Only texts that are new count: with A and B before and A and C after, C is left over and
    // fails the test. A text that has vanished is no failure.
    for (const std::string& old : seenBeforeAsking_) std::erase(news, old);
    EXPECT_EQ(news, Texts());
  }

  // Without a handler the server keeps silent.
  void tryInVain(const char* how, practice::Handler handler = {}) {
    // The tries are called one after another without a check between them, so a fatal failure in
    // one has to stop the next here.
    if (HasFatalFailure()) return;
    SCOPED_TRACE(how);
    answerAsUsual();
    follow(errand.open);
    // Both flags must be worked out before the handler is moved away below.
    const bool rests = !handler && errand.traits & kPaidOnce;
    const bool triesAtOnce = handler && !(errand.traits & kRests);
    handler ? answerWith(std::move(handler)) : server.ignore(errand.request);
    const auto before = belongings();
    ASSERT_NO_FATAL_FAILURE(ask());
    wait(1);
    expectNothingWon();
    if (!(errand.traits & (kOnce | kAsksAnew))) {
      SCOPED_TRACE("once more");
      if (rests) {
        // `follow` and not `ask()`, which would forget the first request: the count must stay at 1
        // because a purchase without an answer may not be sent again yet.
        follow(errand.ask);
        EXPECT_EQ(sent(errand.request).size(), 1u);
      }
      for (QNMessageBox* shown : findAll<QNMessageBox>(stage())) shown->dismiss();
      // After a refusal or an empty answer the next tap has to work at once, unless the errand
      // rests. After silence the player first waits.
      if (!triesAtOnce) wait(kPatience);
      if (!rests) ASSERT_NO_FATAL_FAILURE(ask());
    }
    wait(patience::kSeconds);  // or the next try would find this one still pending
    if (Quen::isPending(errand.request)) wait(patience::kLongSeconds);
    EXPECT_EQ(belongings(), before);
    leave();
    if (errand.traits & kAsksAnew) enterAnew();  // for the server the role is still in there
  }

  // A running total over the whole log, so `goSlowly` takes the difference of two readings.
  unsigned countRefusals() const { return log.count("CS_MSG_COMM_SVR_MSG"); }

  void enterAnew() {
    enterAdvanced(errand.prepare);
    leave();  // what opens by itself
  }

  void consentToAllPayments() {
    // Relies on the payment types from the first to the last being consecutive numbers. `check`
    // has to raise each question first, since the two calls after it name no type.
    for (int type = PAY_SKY_BATTLE; type <= PAY_SKY_BATTLE_2; ++type) {
      model->payMessage->check(type, 1, town(), {}, "");
      model->payMessage->runWithNoTips();
      box()->dismiss();
    }
  }

  // What the player sees and has after the errand on a slow line.
  Record goSlowly(bool tapsAgain, bool consents = false) {
    // Both runs that are compared must start from the same world, so everything is reset and the
    // role enters afresh.
    answerAsUsual();
    forgetTheWorld();
    enterAnew();
    if (consents) consentToAllPayments();
    follow(errand.open);
    answerLate(kSlowMilliseconds);
    const unsigned refusedBefore = countRefusals();
    forgetSent();
    for (const Step& one : errand.ask) {
      one(*this);
      // Stops at the step that sent the request, so the payment question is looked for only after
      // steps that did not send it.
      if (!sent(errand.request).empty()) break;
      wait(0.5);
      asksToPay |= shows(box(), text("pay_notips"));
    }
    skip(0.15);
    tapsAgain ? tapAgain() : run(2 * kFrame);
    wait(kSlowMilliseconds / 1000. + 1);

    // A second request that the server turned down shows here, as 1 in one record against 0 in the
    // other.
    Record seen = {"refusals: " + std::to_string(countRefusals() - refusedBefore)};
    for (const auto& [what, count] : belongings()) seen.insert(what + ": " + std::to_string(count));
    for (const QNMessageBox* shown : findAll<QNMessageBox>(stage())) {
      for (const std::string& text : textsOf(shown)) seen.insert("box: " + text);
    }
    if (errand.traits & (kRestless | kUncovers)) return seen;
    for (const std::string& text : readPanels()) seen.insert(text);
    return seen;
  }

  std::vector<Books> booksAfterAnswers;  // of `SellsOnceThoughTheLineSticks`

 private:
  Texts seenBeforeAsking_;
};

TEST_P(RoughServer, LetsThePlayerOutWithNothingWonOrPaid) {
  enterAnew();
  tryInVain("refused", [](const CltMsg&, World&, Reply& reply) { reply.refuse(kRefusal); });
  tryInVain("never answered");
  // Where a bare answer already means yes, it would rightly give the player something.
  if (!(errand.traits & kBareIsYes)) tryInVain("no body", [](const CltMsg&, World&, Reply& reply) { reply.add(); });
  if (HasFatalFailure() || errand.traits & kEndsSession) return;

  SCOPED_TRACE("answered when the player has left");
  answerAsUsual();
  follow(errand.open);
  answerLate(kLateSeconds * 1000);
  ASSERT_NO_FATAL_FAILURE(ask());
  // Only requests from now on are answered at once; the one already asked keeps its 12 seconds and
  // arrives when the player is back in town.
  answerAsUsual();
  ASSERT_NO_FATAL_FAILURE(leave());
  wait(kLateSeconds);
  // The late answer may have opened something, and there must be a way out of that too.
  ASSERT_NO_FATAL_FAILURE(leave());
  RoleQryRsp role;
  server.change([&](World& world) { role = world.role(); });
  // The server may well have booked the errand by now. What is asked for is that game and server
  // agree on the money.
  EXPECT_EQ(ownRole::number(ROLE_GOLD), role.gold());
  EXPECT_EQ(ownRole::number(ROLE_COPPER), role.copper());
}

TEST_P(RoughServer, TakesTwoTapsForOne) {
  if (errand.traits & (kWithBoxes | kSaysWait | kEndsSession)) GTEST_SKIP() << "two taps show more than one";
  const Record once = goSlowly(false);
  expectTheSame(once, goSlowly(true));
  // With the questions switched off no box stands between the tap and the request, so two taps
  // have to be tried again that way.
  if (!asksToPay) return;
  SCOPED_TRACE("without a question");
  const Record unasked = goSlowly(false, true);
  expectTheSame(unasked, goSlowly(true, true));
}

// After some seconds without a sign the player taps again.
TEST_P(RoughServer, SellsOnceWhatItTakesLongToAnswer) {
  if (!(errand.traits & kPaidOnce)) GTEST_SKIP() << "it costs nothing, or the first tap leads elsewhere";
  enterAnew();
  follow(errand.open);
  // Slows every answer, not just that of the errand, so that the request below can teach the game
  // the pace of the line.
  server.delay(kVerySlowMilliseconds);
  Quen::JustSendTheMsg(CS_MSG_LEVEL_GIFT_QRY);
  wait(kVerySlowMilliseconds / 1000. + 0.5);  // by its answer the game knows how slow it is
  ASSERT_NO_FATAL_FAILURE(ask());
  wait(kPatience);
  follow(errand.ask);
  EXPECT_EQ(sent(errand.request).size(), 1u);
}

// The line was quick so far, and only this answer takes long.
TEST_P(RoughServer, SellsOnceThoughTheLineSticks) {
  if (errand.traits & (kOnce | kAsksAnew | kEndsSession)) GTEST_SKIP() << "the first tap leads elsewhere";
  if (errand.traits & kChosenAnew) GTEST_SKIP() << "the player wants it twice";
  // Skips errands that are restless but not paid once; those with both traits stay in.
  if ((errand.traits & (kRestless | kPaidOnce)) == kRestless) GTEST_SKIP() << "the books change by themselves";
  enterAnew();
  server.ignore(CS_MSG_SYNC_TILI);  // stamina would grow meanwhile
  follow(errand.open);
  answerWith([this, usual = practice::gameServer().at(errand.request)](const CltMsg& request, World&, Reply& reply) {
    reply.after(kVerySlowMilliseconds, [=, this](World& world, Reply& late) {
      usual(request, world, late);
      booksAfterAnswers.push_back(keepBooks(world));
      // The day's use counts join the books as a key, so a purchase that only raised a counter
      // makes the books differ too.
      booksAfterAnswers.back()["today: " + world.today().used.SerializeAsString()] = 1;
    });
  });
  ASSERT_NO_FATAL_FAILURE(ask());
  wait(kPatience);
  follow(errand.ask);
  if ((errand.traits & (kPaidOnce | kFree)) == kPaidOnce) EXPECT_EQ(sent(errand.request).size(), 1u);
  // The second tap comes at 5 seconds and its answer at 15; waiting 11 more reaches 16.
  wait(kVerySlowMilliseconds / 1000. + 1);
  ASSERT_FALSE(booksAfterAnswers.empty());
  // If a second request did go out, its answer must have left the books as the first one did.
  EXPECT_EQ(booksAfterAnswers.front(), booksAfterAnswers.back());
}

INSTANTIATE_TEST_SUITE_P(At, RoughServer, testing::ValuesIn(Errands::all()), testing::PrintToStringParamName());

}  // namespace
