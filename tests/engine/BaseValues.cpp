/*
 * Tests property lists, the log, the clock and transforms. While a test runs, a listener gathers
 * log lines in logged, so a test can also expect silence. The program's own clock_gettime adds
 * wallClockAhead to the wall clock and leaves the other clocks as they are; that is how a test can
 * seem to set the machine's time under the engine's clock.
 */
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cmath>
#include <ctime>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Geometry.h"
#include "engine/base/Log.h"
#include "engine/base/PropertyList.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

std::vector<std::string> logged;
std::atomic<int> wallClockAhead = 0;  // seconds

class BaseValues : public EngineTest {
 protected:
  void SetUp() override {
    logged.clear();
    setLogListener([](std::string_view line) { logged.emplace_back(line); });
  }
  void TearDown() override {
    setLogListener(nullptr);
    EngineTest::TearDown();
  }
};

}  // namespace

// By the machine's headers. A phone's don't say so.
constexpr bool kNeverThrows = noexcept(clock_gettime(CLOCK_REALTIME, std::declval<timespec*>()));

// In place of the system's, for all of this program: a test can't set the machine's clock.
extern "C" [[gnu::visibility("default")]] int clock_gettime(clockid_t clock, timespec* now) noexcept(kNeverThrows) {
  // Asks the kernel directly, since a call by name would end up in this very function again.
  const long result = syscall(SYS_clock_gettime, clock, now);
  if (clock == CLOCK_REALTIME) now->tv_sec += wallClockAhead;
  return static_cast<int>(result);
}

TEST_F(BaseValues, PropertyListsKeepOrderAndNesting) {
  const Value list = parsePropertyList(R"(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Computer//DTD PLIST 1.0//EN" "http://localhost/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
  <key>zebra</key><integer>12</integer>
  <key>apple</key><dict><key>on</key><true/><key>off</key><false/></dict>
  <key>mid &amp; dle</key><array><string>一 &lt;2&gt;</string><real>-2.5</real></array>
  <key>empty</key><string/>
</dict></plist>)");
  std::vector<std::string> keys;
  for (const auto& [key, value] : list.dictionary()) keys.push_back(key);
  EXPECT_EQ(keys, (std::vector<std::string>{"zebra", "apple", "mid & dle", "empty"}));
  EXPECT_EQ(list["zebra"].toInt(), 12);
  EXPECT_TRUE(list["apple"]["on"].toBool());
  // The fallback is true, so false can only come from the list itself.
  EXPECT_FALSE(list["apple"]["off"].toBool(true));
  EXPECT_EQ(list["mid & dle"][0].text(), "一 <2>");
  EXPECT_FLOAT_EQ(list["mid & dle"][1].toFloat(), -2.5f);
  EXPECT_TRUE(list["empty"].isText());
  // Missing keys and places yield empty values that can be asked further, so a chain needs no
  // checks between.
  EXPECT_FALSE(list["no"]["such"][5]);
  EXPECT_EQ(list["apple"].toInt(3), 3);
  EXPECT_TRUE(logged.empty());
}

TEST_F(BaseValues, DamagedPropertyListsAreEmptyAndLoggedOnce) {
  // The last of these is well-formed but holds no value, which counts as damage too.
  for (const std::string text : {"", "no list", "<plist>", "<plist><dict><key>a</key>", "<plist></plist>"}) {
    logged.clear();
    EXPECT_FALSE(parsePropertyList(text, "broken.plist")) << text;
    ASSERT_EQ(logged.size(), 1u) << text;
    EXPECT_NE(logged[0].find("broken.plist"), std::string::npos);
  }
  // A key that lost its value doesn't take the others along.
  const Value half = parsePropertyList("<dict><key>a</key><string>1</string><key>b</key></dict>");
  EXPECT_EQ(half["a"].toInt(), 1);
  EXPECT_FALSE(half["b"]);
}

TEST_F(BaseValues, TheLogWritesOneLineOfAnything) {
  logf("%s: %d", "name\nforged line", 3);
  ASSERT_EQ(logged.size(), 1u);
  EXPECT_EQ(logged[0], "name forged line: 3");
}

TEST_F(BaseValues, TheClockStandsMovesAndKnowsItsZone) {
  EXPECT_EQ(clock::seconds(), kStart / 1000);
  run(1.5);
  EXPECT_EQ(clock::milliseconds(), kStart + 1500);
  clock::setTimeZone(8 * 3600);
  const std::tm local = clock::localTime(clock::seconds());
  // kStart lies in the hour of noon in UTC, and 8 hours east of it make 20. Day 5 is Friday,
  // counted from Sunday as 0.
  EXPECT_EQ(local.tm_hour, 20);
  EXPECT_EQ(local.tm_wday, 5);
  EXPECT_EQ(clock::fromLocalTime(local), clock::seconds());
  clock::reset();
  EXPECT_GT(clock::milliseconds(), kStart);
}

TEST_F(BaseValues, TheClockRunsOnWhenTheMachinesIsSet) {
  clock::reset();
  const int64_t start = clock::milliseconds();
  // An hour ahead, two hours back, then as it was. Half an hour is the limit, so a jump that got
  // through would show either way. Ending on 0 also leaves the wall clock right for later tests.
  for (const int seconds : {3600, -3600, 0}) {
    wallClockAhead = seconds;
    EXPECT_GE(clock::milliseconds(), start) << seconds;
    EXPECT_LT(clock::milliseconds(), start + 1'800'000) << seconds;
  }
}

TEST_F(BaseValues, TransformsCanBeUndone) {
  const Transform turned{0, 2, -3, 0, 10, 20};
  const Vec2 there = (turned.inverse() * turned).apply({4, 5});
  EXPECT_NEAR(there.x, 4, 1e-4);
  EXPECT_NEAR(there.y, 5, 1e-4);
  // The point (x, y) goes to (10 - 3y, 20 + 2x). The unit square thus covers x from 7 to 10 and y
  // from 20 to 22.
  EXPECT_EQ(turned.apply(Rect(0, 0, 1, 1)), Rect(7, 20, 3, 2));
  // All zeros can't be undone; the inverse then leaves points where they are, without the shift by
  // 5 either.
  EXPECT_EQ((Transform{0, 0, 0, 0, 5, 5}.inverse().apply(Vec2{1, 2})), (Vec2{1, 2}));
}
