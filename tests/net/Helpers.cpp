/*
 * Checks small helpers: the server's time and its text forms, callbacks due once a day, rounding
 * and calendar functions, MD5 digests and the store of kept answers. The tests of server time set
 * the engine's clock to fixed moments, so their results don't depend on when they run. Those
 * moments are built as local time, like the texts they are compared with.
 */
#include <fstream>

#include "NetTest.h"
#include "engine/base/Clock.h"
#include "module/common/time/QNLoopCallFunction.h"
#include "module/common/time/QNTime.h"
#include "module/common/time/TimeUtils.h"
#include "module/common/update/MD5Checksum.h"
#include "module/model/SvrMsgModel.h"

namespace {

// Takes the full year and the month from 1, while std::tm counts them from 1900 and from 0.
int64_t moment(int year, int month, int day, int hour, int minute, int second) {
  std::tm time{};
  time.tm_year = year - 1900;
  time.tm_mon = month - 1;
  time.tm_mday = day;
  time.tm_hour = hour;
  time.tm_min = minute;
  time.tm_sec = second;
  return engine::clock::fromLocalTime(time);
}

class ServerTime : public NetTest {
 protected:
  // Puts the server's clock to a moment; it is an hour ahead of the phone's.
  void setServerTime(int64_t seconds) const {
    // The server's time comes out five seconds less than this difference says, so 3605 makes up
    // for the 3600 taken off below. In the same way 100 gives 95 in the first test. The clock is
    // set in milliseconds.
    model->serverTimeDiff = 3605;
    engine::clock::set((seconds - 3600) * 1000);
  }
};

TEST_F(ServerTime, IsThePhonesClockMovedByWhatTheLoginSaid) {
  setServerTime(moment(2014, 3, 5, 7, 8, 9));
  EXPECT_EQ(QNTime::getServerTimgString(), "2014/03/05 07:08:09");
  EXPECT_EQ(QNTime::getDateString(), "2014/03/05");
  model->serverTimeDiff = 100;
  EXPECT_EQ(QNTime::getServerTime(), QNTime::getLocalTime() + 95);
  QNGlobal::deleteModel();
  EXPECT_EQ(QNTime::getServerTime(), 0);
}

struct Daily : engine::Ref {
  void call() { ++calls; }
  int calls = 0;
};

void runARound() {
  for (int i = 0; i < 101; ++i) QNLoopCallFunction::RunLoop();
}

TEST_F(ServerTime, CallsOnceADayAfterTheHour) {
  auto daily = engine::Ptr<Daily>::adopt(new Daily);
  // The hour 20.5 is 20:30. At 20:30:00 sharp nothing happens yet, at 20:31 the call comes, and
  // 23:00 brings no second one. New Year's Day counts as a new day, but again only after the hour.
  QNLoopCallFunction::AddFunctionToLoop(daily.get(), 20.5f, &Daily::call);
  struct {
    int64_t now;
    int calls;
  } const cases[] = {
      {moment(2014, 12, 31, 20, 30, 0), 0}, {moment(2014, 12, 31, 20, 31, 0), 1}, {moment(2014, 12, 31, 23, 0, 0), 1},
      {moment(2015, 1, 1, 20, 0, 0), 1},    {moment(2015, 1, 1, 21, 0, 0), 2},
  };
  for (const auto& [now, calls] : cases) {
    setServerTime(now);
    runARound();
    EXPECT_EQ(daily->calls, calls) << QNTime::getServerTimgString();
  }

  setServerTime(moment(2015, 1, 2, 21, 0, 0));
  QNLoopCallFunction::RemoveFunctionFromLoop(daily.get(), 20.5f, &Daily::call);
  runARound();
  EXPECT_EQ(daily->calls, 2);
  // Registered once more, so that the loop runs after the test has given up its reference to the
  // object.
  QNLoopCallFunction::AddFunctionToLoop(daily.get(), 20.5f, &Daily::call);
  daily.reset();
  runARound();  // the address sanitizer watches
}

TEST(TimeUtilsTest, RoundsSplitsAndPads) {
  // Rounds to the nearest multiple: 125 is 5 above 120, and 171 is 9 below 180.
  EXPECT_EQ(TimeUtils::adjustTime(125, 60), 120);
  EXPECT_EQ(TimeUtils::adjustTime(171, 60), 180);
  EXPECT_EQ(TimeUtils::convertTimeToStr(5) + TimeUtils::convertTimeToStr(12), "0512");
  TimeUtils time;
  time.getTimeSplitByDiffSec(2 * 3600 + 3 * 60 + 4);
  EXPECT_EQ(time.hours * 10000 + time.minutes * 100 + time.seconds, 20304);
}

TEST_F(ServerTime, IsNotWhatThePhonesCalendarTells) {
  setServerTime(moment(2014, 3, 5, 7, 8, 9));  // a Wednesday
  // The phone stands at 06:08:09. Hour, minute, second and weekday are expected one above what
  // std::tm holds: 9 seconds give 10, and Wednesday, which is 3 there, gives 4. The day of the
  // month stays 5.
  const struct {
    ETIMELOCAL unit;
    int now;
    unsigned interval;  // from 1000 to 3500
  } cases[] = {{TIME_DAY, 5, 374'400'000},
               {TIME_HOUR, 7, 2'460'000},
               {TIME_MINUTE, 9, 41'000},
               {TIME_SECOND, 10, 2},
               {TIME_WEEKDAY, 4, 0}};
  for (const auto& [unit, now, interval] : cases) {
    EXPECT_EQ(TimeUtils::getCurTime(unit), now) << unit;
    EXPECT_EQ(TimeUtils::getIntervalTime(1000, 3500, unit), interval) << unit;
  }
}

TEST(MD5, GivesTheKnownDigests) {
  const std::pair<std::string, std::string> cases[] = {
      {"", "D41D8CD98F00B204E9800998ECF8427E"},
      {"abc", "900150983CD24FB0D6963F7D28E17F72"},
      {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
       "57EDF4A22BE3C955AC49DA2E2107B67A"},
  };
  const std::string path = testing::TempDir() + "md5-" + std::to_string(getpid());
  CMD5Checksum inParts;
  for (const auto& [text, digest] : cases) {
    EXPECT_EQ(CMD5Checksum::GetMD5OfString(text), digest);
    inParts.ClearData();
    // Pieces of 7 bytes don't fit evenly into MD5's 64-byte blocks, so the text of 80 characters
    // has a piece that straddles two of them. For the empty text the loop adds nothing at all.
    for (size_t i = 0; i < text.size(); i += 7) inParts.Update(text.data() + i, std::min<size_t>(7, text.size() - i));
    EXPECT_EQ(inParts.Final(), digest);
    // The unnamed stream closes at the end of the statement, so the file is complete before it is
    // read.
    std::ofstream(path) << text;
    EXPECT_EQ(CMD5Checksum::GetMD5(path), digest);
  }
  std::filesystem::remove(path);
  // A missing file gives an empty text, unlike an empty file, which has a digest.
  EXPECT_EQ(CMD5Checksum::GetMD5(path), "");
}

TEST(SvrMsgModelTest, KeepsTheFirstAnswerUntilItIsRemoved) {
  const auto first = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
  const auto second = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
  SvrMsgModel& answers = *engine::make<SvrMsgModel>();
  EXPECT_EQ(answers.objectForKey(7), nullptr);
  answers.addObject(first.get(), 200);
  answers.addObject(second.get(), 200);
  // A number and its decimal text name the same key, and the second answer has not replaced the
  // first.
  EXPECT_EQ(answers.objectForKey("200"), first.get());
  answers.removeObjectForKey(200);
  answers.addObject(second.get(), 200);
  answers.addObject(first.get(), "abc");
  answers.addObject(nullptr, "null");
  // This clears the answer under 200, while the one whose key is no number stays.
  answers.removeAllObjects();
  EXPECT_FALSE(answers.keyIsExist(200) || answers.keyIsExist("null"));
  EXPECT_TRUE(answers.keyIsExist("abc"));
}

}  // namespace

TEST(TimesOfDay, AreCompared) {
  // The result is 1 when the first time is the later one and 0 when it is equal or earlier. For
  // 10:30 against 9:59 the hour has to decide, although 30 minutes are fewer than 59.
  const int cases[][5] = {{10, 30, 10, 29, 1}, {10, 30, 10, 30, 0}, {10, 30, 9, 59, 1}, {10, 30, 11, 0, 0}};
  for (const auto& each : cases) EXPECT_EQ(timeComper(each[0], each[1], each[2], each[3]), each[4]) << each[2];
}
