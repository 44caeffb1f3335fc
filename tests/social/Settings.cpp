// What the settings ask before the player leaves.

#include "QNMessageBox.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "support/game/Hud.h"

namespace {

class Leaving : public WithHud<PlayTest> {};

TEST_F(Leaving, OffersTheOfflineSweepBeforeAnotherAccount) {
  enterAdvanced();
  tapHud(buttonTags::kCornerSetup);
  tapButton(panel<QNSetup>(), QNSetup::kAccountButton);
  EXPECT_EQ(notice(), text("offlineguidetips"));
  // The box has just opened, so some time has to pass before it is tapped.
  skip(0.4);
  tapButton(box()->getChild<QNMenu>(QNMessageBox::kNo)->getQNMenuItem());
  EXPECT_TRUE(await([] { return !town()->isOnStage(); })) << "to the list of copies";
  // Leaving for the list of copies must not log the role out, so no such request may have been
  // sent.
  EXPECT_TRUE(sent(Quen::Msg::CS_MSG_ROLE_LOGOUT).empty());
}

TEST_F(Leaving, AsksBeforeTheGameEnds) {
  enterAdvanced();
  tapHud(buttonTags::kCornerSetup);
  tapButton(panel<QNSetup>(), QNSetup::kLeaveButton);
  // The panel has to be gone by the time the question is up.
  EXPECT_FALSE(panel<QNSetup>());
  EXPECT_EQ(notice(), text("isExitGame"));
}

}  // namespace
