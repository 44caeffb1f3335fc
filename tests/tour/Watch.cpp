// The tour's own eyes: it must notice what is missing.

#include <gtest/gtest-spi.h>

#include "QNPbController.h"
#include "engine/draw/Sprite.h"
#include "tour/Chapter.h"

namespace {

using TourWatch = PlayTest;

TEST_F(TourWatch, NamesWhatIsMissing) {
  enterAdvanced();
  checkTroubles(log, server);
  // Passes only if the check reports exactly one failure with these words. The words are then
  // marked as expected, so that the next check does not stumble over them again.
  const auto fails = [&](const std::string& words) {
    EXPECT_NONFATAL_FAILURE(checkTroubles(log, server), words);
    log.expect(words);
  };
  engine::Sprite::createWithFrame("lost.png");
  fails("lost.png");
  text("lostKey");
  fails("lostKey");
  Quen::JustSendTheMsg(Quen::Msg::CS_MSG_BATTLE_ROUND);
  step();
  fails("nobody answers");

  // This layout has a size but no buttons, so opening the window must leave a complaint that names
  // 12001.
  write("panelkit/setup.json", R"({"size": [10, 10]})");
  town()->openSetup();
  EXPECT_NE(testing::PrintToString(log.getTroubles()).find("12001"), std::string::npos);
}

}  // namespace
