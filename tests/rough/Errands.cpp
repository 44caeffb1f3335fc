/*
 * Turns written steps into taps on the running game and brings the player back to the town from
 * the screen they end on. The factories return closures that look up their node only when follow
 * runs them, so a table can be built before its panels exist. follow takes the steps in order with
 * a wait after each, and wait moves the game on frame by frame. findBackToTown taps what
 * findWayOut offers until isInTown holds. forgetTheWorld resets server and clock, so that records
 * of two runs can be held against each other by expectTheSame.
 */
#include "rough/Errands.h"

#include <algorithm>
#include <iterator>

#include "QNMessageBox.h"
#include "engine/base/Clock.h"
#include "module/BangPai/QNBangPaiLayer.h"
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"
#include "module/BangPai/girlPet/QNGirlPetSelect.h"
#include "module/BangPai/joining/QNBangPaiChuangjian.h"
#include "module/BangPai/joining/QNBangPaiGuideLayer.h"
#include "module/BangPai/members/QNBangPaiEnlist.h"
#include "module/BangPai/members/QNBangPaiMemberLayer.h"
#include "module/BangPai/tree/QNBangPaiTree.h"
#include "module/Farm/QNTree.h"
#include "module/Farm/QNWater.h"
#include "module/FirstPay/QNNewFirstPay.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/shops/auction/QNAuctionLayer.h"
#include "module/Items/shops/auction/QNAuctionTips.h"
#include "module/Items/shops/depot/QNDepotController.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/Items/shops/mystery/QNMysticalStore.h"
#include "module/Items/shops/mystery/QNMysticalTips.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/OfflineMop/QNOfflineMopLayer.h"
#include "module/battle/arena/QNNewPvp.h"
#include "module/battle/copies/QNCopyInfo.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/copies/QNCopyMop.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/lineup/LineUpLayer.h"
#include "module/battle/tower/QNSkyBattleField.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/friend/QNNewFriend.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/jishen/QNJiShen.h"
#include "module/magicWeapon/QNMagicWeapon.h"
#include "module/mission/QNNPCMissionController.h"
#include "module/mission/panel/QNMissionTypeContainer.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/occult/QNOccultSciences.h"
#include "module/openServerSale/QNActivation.h"
#include "module/openServerSale/QNLevelGift.h"
#include "module/payCharge/QNNewPayLayer.h"
#include "module/qishengtan/QNqishengtan.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/pets/QNXianyuanlu.h"
#include "module/role/ranks/QNRankList.h"
#include "module/role/vip/QNVipViewLayer.h"
#include "module/team/QNRoom.h"
#include "module/team/copy/QNMutiCopy.h"
#include "module/team/copy/QNMutiCopyAward.h"
#include "module/team/copy/QNMutipeopleCopy.h"
#include "module/team/guildBattle/QNGuildPK.h"
#include "module/viewer/QNCountDownLabel.h"
#include "practice/server/handlers/Chat.h"

using namespace engine;

// --- steps

const Node* Errands::buttonIn(const Node* panel, int tag) {
  // buttonOf goes first. Once it has found something the loop gets a null panel instead of the
  // real one. Otherwise an item matches by its own tag or its parent's, so a tagged wrapper leads
  // to the item inside it, and the first shown match stays.
  const Node* found = buttonOf(panel, tag);
  for (const MenuItem* item : findAll<MenuItem>(found ? nullptr : panel)) {
    if (!found && item->isShown() && (item->getTag() == tag || item->getParent()->getTag() == tag)) found = item;
  }
  // What buttonOf found may be hidden. It then counts as absent, even if a shown item bears the
  // same tag.
  return found && found->isShown() ? found : nullptr;
}

// The finder runs with the step, not when the table is built, so it sees the screen that the
// earlier steps have left.
Errands::Step Errands::on(Finder find) {
  return [find = std::move(find)](Errands& player) { player.tapButton(find()); };
}

Errands::Step Errands::hud(int tag) {
  return [tag](Errands& player) { player.tapHud(tag); };
}

// The key becomes text only when the step runs, because text needs a player and this factory is
// static.
Errands::Step Errands::caption(const char* key) {
  return [key](Errands& player) { player.tapCaption(player.text(key)); };
}

// Only the pointer is kept, so the words must live as long as the step. String literals do.
Errands::Step Errands::saying(const char* words) {
  return [words](Errands& player) { player.tapCaption(words); };
}

Errands::Step Errands::onRow(int index) {
  return on([index] { return rowOfList(index); });
}

// With several buttons in a row, the one findFirst meets first is tapped.
Errands::Step Errands::inRow(int index) {
  return on([index] { return findFirst<MenuItem>(rowOfList(index)); });
}

const Node* Errands::rowOfList(int index) { return panel<TableView>() ? panel<TableView>()->getCell(index) : nullptr; }

// The bag is searched when the step runs, so what earlier steps brought in counts too.
Errands::Step Errands::item(uint32_t cfgId, uint32_t mask) {
  return [=](Errands& player) { player.tapItem(player.inBag(cfgId, mask)); };
}

Errands::Step Errands::pause(double seconds) {
  return [seconds](Errands& player) { player.wait(seconds); };
}

// Gives the condition up to 400 waits of one second. It is called again for the assertion, so it
// must be repeatable without side effects. A failure is fatal and keeps follow from starting the
// next step; after success one more second lets the screen settle.
Errands::Step Errands::until(std::function<bool()> condition) {
  return [condition = std::move(condition)](Errands& player) {
    for (int seconds = 0; seconds < 400 && !condition(); ++seconds) player.wait(1);
    ASSERT_TRUE(condition());
    player.wait(1);
  };
}

// Has the signature of a Step itself, so a table can name it without calling it. Without a shown
// yes button it does nothing and the step passes.
void Errands::yes(Errands& player) {
  if (buttonIn(box(), QNMessageBox::kYes)) player.tapButton(buttonIn(box(), QNMessageBox::kYes));
}

void Errands::forgetTheWorld() {
  if (!stage()) runEmptyScene();  // so that every login takes the same frames
  // The assignment has to come first: it would wipe the two settings made after it.
  server.change([](practice::World& world) {
    world = {};
    world.town.others.clear();
    world.of<practice::Chatter>().quiet = true;
  });
  server.forgetRequests();
  putClockBack();  // dice are thrown by it
  server.holdClock(kStart);
  model->lastMenuRelease = 0;  // by the clock it is still to come
}

// A fatal failure inside a step only leaves that step's closure, so it is checked before the next
// one. One from earlier in the test counts as well, and then no step runs. After the last step the
// caller has to check for itself.
void Errands::follow(const Steps& steps) {
  for (const Step& one : steps) {
    if (HasFatalFailure()) return;
    // The number comes from the element's address: the third step lies 2 behind data() and is
    // reported as step 3. This needs a reference into the vector, not a copy.
    SCOPED_TRACE("step " + std::to_string(&one - steps.data() + 1));
    one(*this);
    wait(0.5);
  }
}

void Errands::wait(double seconds) {
  // Whole frames only, rounded up: 0.5 makes two, 0.6 makes three. If the town is gone after a
  // frame, its return is awaited on top of the seconds asked for.
  for (; seconds > 0; seconds -= 0.25) {
    step(0.25);
    if (!town()) await([] { return town() != nullptr; }, 3);
  }
}

Errands::Texts Errands::readPanels() {
  Texts texts;
  for (const QNPanel* one : findAll<QNPanel>(stage())) std::ranges::copy(textsOf(one), std::back_inserter(texts));
  // Erasing goes by value and takes every equal text, so a panel's own line that reads like one in
  // a box or clock disappears too.
  for (const QNMessageBox* one : findAll<QNMessageBox>(stage())) {
    for (const std::string& said : textsOf(one)) std::erase(texts, said);
  }
  for (const QNCountDownLabel* clock : findAll<QNCountDownLabel>(stage())) {
    for (const std::string& time : textsOf(clock)) std::erase(texts, time);
  }
  return texts;
}

void Errands::expectTheSame(const Record& first, const Record& second) {
  // set_difference needs sorted input, which a multiset is, and it counts duplicates: a, a, b
  // against a, b leaves one a. Both directions are expected, not asserted, so a single run reports
  // both.
  const auto without = [](const Record& all, const Record& known) {
    Texts rest;
    std::ranges::set_difference(all, known, std::back_inserter(rest));
    return rest;
  };
  EXPECT_EQ(without(first, second), Texts()) << "only the first time";
  EXPECT_EQ(without(second, first), Texts()) << "only the second time";
}

// --- the way out

bool Errands::isInTown() {
  // The order matters: the null check guards the calls on town() behind it. A message box or one
  // open panel is enough to make this false.
  return town() && town()->isOnStage() && town()->checkIfNormalScene() && !box() &&
         std::ranges::none_of(town()->getChildren(), [](const Ptr<Node>& child) {
           return panelTags::isPanel(child->getTag()) || child->getTag() == panelTags::kRecharge ||
                  child->getTag() == panelTags::kReminder;
         });
}

// What may lie over another stands before it.
const Node* Errands::findWayOut() {
  const auto by = []<class Panel>(Panel* shown, int tag) { return buttonIn(shown, tag); };
  // Takes each panel's own kClose, in the order of the arguments. Once a button is found the later
  // panels are no longer searched.
  const auto closing = []<class... Panel>(Panel*... shown) {
    const Node* found = nullptr;
    ((found = found ? found : buttonIn(shown, Panel::kClose)), ...);
    return found;
  };
  // All entries are evaluated before one is chosen, so each must yield null when its panel is
  // absent. The order decides between open windows: OK goes before yes in a box, and small dialogs
  // before the large panels they cover. The entry with back() needs at least one QNFigureLayer
  // whenever one of its four panels is open, since back() of an empty container is undefined.
  const Node* const ways[] = {
      by(box(), QNMessageBox::kOk),
      by(box(), QNMessageBox::kYes),
      buttonSaying(town() ? town()->getChildByTag(panelTags::kGuideGirl) : nullptr, "知道了"),
      by(panel<QNAwardList>(), QNAwardList::kCloseButton),
      by(panel<QNCommonAward>(), QNCommonAward::kCloseButton),
      by(panel<QNItemInfo>(), QNItemInfo::kCloseButton),
      by(panel<QNSetup>(), QNSetup::kCloseButton),
      by(panel<QNChooseNum>(), QNChooseNum::kCancel),
      by(panel<QNAuctionTips>(), QNAuctionTips::kCancel),
      closing(panel<QNKeepGuideLayer>(), panel<QNCopyMop>(), panel<QNCopyInfo>(), panel<QNMysticalTips>(),
              panel<QNWater>(), panel<QNBagSmelt>(), panel<QNGemNewUpgrade>(), panel<QNBangPaiEnlistSet>(),
              panel<QNBangPaiEnlistSb>(), panel<QNGirlPetSelect>(), panel<QNBeautifulGirlPet>(),
              panel<QNBangPaiMemberLayer>(), panel<QNBangPaiChuangjian>(), panel<QNEscortAndRob>()),
      findFirst<MenuItem>(panel<QNBangPaiTree>() || panel<QNRankList>() || panel<QNMissionTypeContainer>() ||
                                  panel<QNBagNeighbour>()
                              ? findAll<QNFigureLayer>(stage()).back()
                              : nullptr),
      closing(panel<QNNewPayLayer>(), panel<QNMarketLayer>(), panel<QNBagController>(), panel<QNNewRoleBoard>(),
              panel<QNAuctionLayer>(), panel<QNMysticalStore>(), panel<QNXianyuanlu>(), panel<QNMagicWeapon>(),
              panel<QNOccultSciences>(), panel<QNVipViewLayer>(), panel<Quen::LineUpLayer>(),
              panel<QNOfflineMopLayer>(), panel<QNNewPvp>(), panel<QNSkyBattleField>(), panel<QNEscortGirl>(),
              panel<QNNewChatLayer>(), panel<QNMailSystem>(), panel<QNNewFriend>(), panel<QNBangPaiLayer>(),
              panel<QNBangPaiGuideLayer>(), panel<QNMutipeopleCopy>(), panel<QNNewFirstPay>(), panel<QNLoginAward>(),
              panel<QNGameHelper>(), panel<QNLevelGift>(), panel<QNActivation>(), panel<QNqishengtan>(),
              panel<QNJiShen>(), panel<QNTree>()),
      by(panel<QNCopyListScene>(), QNCopyListScene::kBack),
      by(panel<QNBattleResultWinOrFail>(), QNBattleResultWinOrFail::kWinButton),
      by(panel<QNBattleResultWinOrFail>(), QNBattleResultWinOrFail::kFailButton),
      by(battle(), Battle::kLeave),
      by(panel<QNWorldBoss>(), QNWorldBoss::kLeave),
      by(panel<QNMutiCopyAward>(), QNMutiCopyAward::kLeave),
      by(display(), QNMutiCopy::kLeave),
      by(board(), QNGuildPK::kLeave),
      by(room(), QNRoom::kLeave),
  };
  // Picks the first entry that isn't null. Null as the result means that nothing listed can be
  // tapped at this moment, not that the player is in town.
  const auto way = std::ranges::find_if(ways, [](const Node* button) { return button != nullptr; });
  return way == std::end(ways) ? nullptr : *way;
}

bool Errands::findBackToTown() {
  // At most 150 rounds of 0.75 seconds, so about 112 seconds of game time, and none after the
  // director has ended.
  for (int tries = 0; tries < 150 && !isInTown() && !Director::get().hasEnded(); ++tries) {
    if (const Node* way = findWayOut()) {
      // One tap a round, because closing a window changes what lies on top and the way must be
      // looked up afresh.
      tapButton(way);
    } else if (panel<QNNPCMissionController>()) {
      // This panel is left by a tap on a point instead of a button. When neither branch applies,
      // the round only waits, so that something still running can end.
      tapButton(Vec2{640, 700});
    }
    wait(0.75);
  }
  // The loop also ends when the tries run out or the director stops, so the state is asked once
  // more.
  return isInTown();
}
