/*
 * Exercises the new-player guide: which step begins, what counts as done, when a reminder may come
 * again, and small values that screens pass to each other. A step is marked as begun through its
 * task, and asking with getIsBegin takes the mark away. Reminders depend on the story, the role's
 * level, a count per login and a stored setting. The reminder and award tests change the practice
 * server's world, have the model ask for it and settle before they check.
 */
#include "TasksTest.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "practice/server/handlers/Gifts.h"

using namespace Quen::Msg;

namespace {

class Guide : public TasksTest {};

TEST_F(Guide, BeginsIsShownAndGoesOn) {
  const QNNewGuideData* strengthen = guide().getStepData(302);
  ASSERT_NE(strengthen, nullptr);
  EXPECT_EQ(strengthen->taskId, kSecond);
  EXPECT_EQ(guide().getStepData(103)->posY, 30);
  ASSERT_EQ(strengthen->steps.size(), 2u);
  EXPECT_EQ(strengthen->steps[0].type, NEWGUIDE_EFFECT);
  EXPECT_EQ(strengthen->steps[1].type, NEWGUIDE_TIPS);

  guide().setStepBegin(kSecond);
  EXPECT_FALSE(guide().getIsBegin(302)) << "only the first guide of the task";
  EXPECT_TRUE(guide().getIsBegin(301));
  EXPECT_FALSE(guide().getIsBegin(301)) << "only the first who asks";
  guide().setOneStepNextBegin(301);
  guide().setIsEnd(302);
  EXPECT_FALSE(guide().getIsBegin(302));

  guide().setNewGuideDone(302, true);
  EXPECT_TRUE(guide().checkIfNewGuideTouched(302));
  // Unlike getIsBegin, asking does not use this answer up, so the second call has to agree with
  // the first.
  EXPECT_TRUE(guide().checkIfNewGuideTouched(302));

  guide().setStepBegin(kTravel);
  EXPECT_FALSE(guide().getIsBegin(931)) << "nobody is there to be invited";
  EXPECT_TRUE(guide().isOpenGuide(kTravel));
}

TEST_F(Guide, PassesOverWhatItDoesNotKnow) {
  for (const uint32_t id : {0U, 199U, 999U}) {
    guide().setStepIsBegin(id);
    guide().setOneStepNextBegin(id);
    guide().setNewGuideDone(id, true);
    EXPECT_FALSE(guide().getIsBegin(id));
    EXPECT_FALSE(guide().checkIfNewGuideTouched(id));
    EXPECT_FALSE(guide().isTaskOpen(id, kLast));
  }
  EXPECT_FALSE(guide().isOpenGuide(999));
}

TEST_F(Guide, KnowsWhatTheStoryHasOpened) {
  EXPECT_TRUE(guide().isTaskOpen(302, kPassCopy));
  EXPECT_FALSE(guide().isTaskOpen(302, kSecond)) << "not before its task is done";
  EXPECT_FALSE(guide().isTaskOpen(302, 0));
}

TEST_F(Guide, RemindsWithinLimits) {
  receiveAccepted({{kFirst}});
  EXPECT_FALSE(guide().checkKeepGuideIsNeedbegain(102)) << "the story isn't there yet";
  receiveAccepted({{kTravel}});
  EXPECT_TRUE(guide().checkKeepGuideIsNeedbegain(102));
  // Step 102 may be recorded once and still be wanted; the second record reaches its limit. Step
  // 100 has no such limit, as the twenty records below show.
  guide().insertKeepInfoToMap(102);
  EXPECT_TRUE(guide().checkKeepGuideIsNeedbegain(102));
  guide().insertKeepInfoToMap(102);
  EXPECT_FALSE(guide().checkKeepGuideIsNeedbegain(102)) << "twice a login";
  for (int i = 0; i < 20; ++i) guide().insertKeepInfoToMap(100);
  EXPECT_TRUE(guide().checkKeepGuideIsNeedbegain(100)) << "any number of times";

  server.change([](practice::World& world) { world.roles.find(kRole)->set_level(31); });
  model->getPropertyInstance()->ReqAllInfo();
  settle();
  EXPECT_FALSE(guide().checkKeepGuideIsNeedbegain(100)) << "for levels up to 30";
  server.change([](practice::World& world) { world.roles.find(kRole)->set_level(30); });
  model->getPropertyInstance()->ReqAllInfo();
  settle();
  EXPECT_TRUE(guide().checkKeepGuideIsNeedbegain(100));
  engine::settings::setBool(QNNewGuideModel::getNotAgainKey(100), true);
  EXPECT_FALSE(guide().checkKeepGuideIsNeedbegain(100));
  EXPECT_FALSE(guide().checkKeepGuideIsNeedbegain(999));

  // Logging in starts the count for 102 afresh, but the setting written for 100 outlives it.
  logIn(kRole);
  receiveAccepted({{kTravel}});
  EXPECT_TRUE(guide().checkKeepGuideIsNeedbegain(102)) << "counted anew";
  EXPECT_FALSE(guide().checkKeepGuideIsNeedbegain(100)) << "never again is kept";
}

TEST_F(Guide, CountsTheDaysOfTheLoginAward) {
  EXPECT_EQ(guide().getNoReceiveAwardDays(), 0u);
  receive(CS_MSG_LOGIN_AWARD_INFO);
  EXPECT_EQ(guide().getLoinDays(), -1);
  // Days count up to seven: 9 days with 6 taken leave 7 - 6 = 1, not 3. With 1 day and 4 taken the
  // result stays at 0, where a plain unsigned subtraction would wrap round.
  const struct {
    int32_t days, taken;
    uint32_t due;
  } cases[] = {{5, 2, 3}, {9, 6, 1}, {9, 7, 0}, {1, 4, 0}};  // the last after a day without a login
  for (const auto& one : cases) {
    server.change([&one](practice::World& world) {
      world.ofRole<practice::GiftBook>().loginDays = one.days;
      world.ofRole<practice::GiftBook>().loginAwardsTaken = one.taken;
    });
    guide().sendInitMsg();
    settle();
    EXPECT_EQ(guide().getLoinDays(), one.days);
    EXPECT_EQ(guide().getNoReceiveAwardDays(), one.due) << one.days;
  }
}

TEST_F(Guide, KeepsWhatScreensLeaveForEachOther) {
  // Indexes outside the integer slots are ignored on writing and read as -1, which is also what an
  // unwritten slot gives. Index 3 is still valid and 4 is not.
  for (const int32_t index : {-1, 4, 7}) {
    guide().setPublicIntParam(5, index);
    EXPECT_EQ(guide().getPublicIntParam(index), -1);
  }
  guide().setPublicIntParam(5, 3);
  EXPECT_EQ(guide().getPublicIntParam(3), 5);
  EXPECT_EQ(guide().getPublicIntParam(0), -1);
  for (const int32_t index : {-1, 1, 5}) guide().setPublicBoolParam(true, index);
  EXPECT_FALSE(guide().getPublicBoolParam(0));
  EXPECT_TRUE(guide().getPublicBoolParam(1));
  EXPECT_FALSE(guide().getPublicBoolParam(5));
  // Reading this flag clears it, so the second call answers false.
  guide().setGetpetLineUp(true);
  EXPECT_TRUE(guide().getGetPetLineUp());
  EXPECT_FALSE(guide().getGetPetLineUp());
}

}  // namespace
