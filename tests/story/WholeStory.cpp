// A new role plays the story from the welcome to its end, by taps alone and with what it earns on the way.
#include <algorithm>
#include <memory>
#include <optional>
#include <random>
#include <set>

#include "engine/ui/TableView.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/Feature.h"
#include "support/game/Board.h"
#include "support/game/Books.h"
#include "support/game/Copies.h"
#include "support/game/Seeds.h"
#include "support/game/Teacher.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr uint32_t kMainTasks = 30;
constexpr uint32_t kLastStep = 2033;  // of the guide
constexpr int kMostMovesForATask = 120;

// The player does what is in front, and taps the task board when there is nothing. The teacher is always obeyed, so the
// story sticks where she asks for something that can't be done yet; with dice, something else is often tapped before.
class WholeStory : public WithBoard<WithCopies<>> {
 protected:
  void play(uint32_t mainTasks) {
    for (uint32_t done = 0; done < mainTasks; ++done) {
      for (int moves = 0; tasks().finishedMainOrder <= done; ++moves) {
        ASSERT_LT(moves, (dice ? 3 : 1) * kMostMovesForATask)
            << "stuck after task " << done << " at level " << ownRole::number(ROLE_LEVEL) << " before "
            << testing::PrintToString(textsOf(stage()));
        ASSERT_NO_FATAL_FAILURE(makeAMove());
        skip(0.4);
      }
    }
  }

  void makeAMove() {
    for (const QNGuideLayer* teacher : findAll<QNGuideLayer>(stage())) taught.insert(teacher->getGuideId());
    if (box()) return agree();
    if (battle()) return fight();
    if (talk()) return tapButton(findFirst<QNMenuItem>(talk()));
    if (const auto* award = panel<QNCommonAward>()) return leave(award);
    if (hand()) return followTheHand();
    if (list()) return useTheCopies();
    if (lineUp() && shows(lineUp(), "把仙友拖到")) return placeThePet();
    if (!town() || !town()->isOnStage() || onTown(panelTags::kGuideArrow)) return skip(0.5);
    if (npcWindow()) return tapAction();
    if (const auto* reminder = findFirst<QNKeepGuideLayer>(onTown(panelTags::kPets))) return heed(reminder);
    if (const int open = town()->getOpenedViewerTag(); open && open != panelTags::kButtonGroup) {
      return usePanel(onTown(open));
    }
    if (auto* reminder = panel<QNKeepGuideLayer>()) return heed(reminder);
    if (isWalking()) return void(await([] { return !town() || !isWalking(); }, 30));
    if (pet(0) == 0 && hudButton(buttonTags::kPets) && (dice ? (*dice)() % 4 == 0 : isServerBusy)) {
      return tapHud(buttonTags::kPets);
    }
    skip(1.2);  // a new button shines
    if (town() && !hasSomethingOpen() && !isWalking()) tapBoard();
  }

  static bool hasSomethingOpen() { return list() || box() || talk() || town()->getOpenedViewerTag() != 0; }

  std::set<uint32_t> taught;  // the steps that the teacher has shown
  std::optional<std::minstd_rand> dice;
  bool isServerBusy = false;  // so that the teacher may not have led to the first pet

 private:
  const QNMissionData* runningTask() const {
    const QNMissionData* task = tasks().getMissionDataByMissionId(tasks().getCurrentMainMissionID());
    return task && task->status == MISSION_ACCEPTED ? task : nullptr;
  }

  // To its end, or until something is to be read there.
  void fight() {
    if (fightUntil([] { return box() || isBattleOver(); }) && !box() && battle()) leaveBattle();
  }

  // Another button, tab, card or item of the same window.
  void tapBeside() {
    const Node* window = hand();
    while (window->getParent() && window->getParent() != town()) window = window->getParent();
    std::vector<const Node*> others;
    for (const MenuItem* one : findAll<MenuItem>(window)) others.push_back(one);
    for (const TableCell* one : findAll<TableCell>(window)) others.push_back(one);
    for (const QNCellItem* one : findAll<QNCellItem>(window)) others.push_back(one);
    std::erase_if(others, [](const Node* one) { return !one->canBeSeenAt(middleOf(one)); });
    if (others.empty()) return;
    tapButton(others[(*dice)() % others.size()]);
    skip(0.8);
  }

  void followTheHand() {
    if (dice && (*dice)() % 2 == 0) return tapBeside();
    if (isAtEmptySlot()) return dress();
    const Vec2 point = placeOfHand();
    const bool twice = shows(hand()->getParent()->getParent(), "双击");
    skip(0.2);
    tap(point);
    if (twice) tap(point);
    skip(0.8);
  }

  // Of the worn equipment.
  bool isAtEmptySlot() const {
    const Node* slot = hand() ? hand()->getParent() : nullptr;
    if (!slot || !board() || slot->getParent() != board()->getChildByTag(Board::kGrid)) return false;
    const GridItemData* piece =
        items().getItemDataByIndexAndType(static_cast<uint32_t>(slot->getTag()), PACKAGE_WORN, 0);
    return !piece || !piece->holdsItem();
  }

  // As the teacher says: who hasn't put it on does that first.
  void dress() {
    openPage(Board::kEquipmentTab);
    for (int n = 0; n < 16 && isAtEmptySlot() && !box(); ++n) doubleTap(wearable(n));
    if (!box()) openPage(Board::kStrengthenTab);
  }

  void placeThePet() {
    dragUnit(pet(0), cell(1));
    skip(0.5);
  }

  void agree() {
    for (const int tag : {QNMessageBox::kYes, QNMessageBox::kOk}) {
      const auto* menu = box()->getChild<QNMenu>(tag);
      if (menu && menu->isVisible()) return tapButton(menu->getQNMenuItem());
    }
    const Node* only = findFirst<QNMenuItem>(box());
    only ? tapButton(only) : skip(1);
  }

  void heed(const QNKeepGuideLayer* reminder) {
    const bool makesStronger = shows(reminder, "更好的装备") || shows(reminder, "仙友");
    tapButton(reminder, makesStronger ? QNKeepGuideLayer::kGo : QNKeepGuideLayer::kClose);
  }

  void useTheCopies() {
    const QNMissionData* task = runningTask();
    const uint32_t wanted = task && task->leadsIntoCopy() ? static_cast<uint32_t>(task->targetParam1) : 0;
    if (!copy(wanted)) return leave(info() ? static_cast<Node*>(info()) : list());
    if (info()) return tapButton(info(), QNCopyInfo::kFight);
    const auto copies = findAll<QNCopyItem>(list());
    const auto marked = std::ranges::find_if(
        copies, [](const QNCopyItem* one) { return one->getChildByTag(QNCopyItem::kMarker) != nullptr; });
    tapCopy(marked == copies.end() ? wanted : (*marked)->getCopyId());  // one before the wanted, while that is closed
  }

  void usePanel(const Node* open) {
    const Ptr<const Node> held(open);
    if (await([] { return hand() || box(); }, 2)) return;  // the teacher slides in
    if (!open->isOnStage()) return;
    if (dice && (*dice)() % 4 == 0) return leave(open);  // and comes back for what the task asks
    const QNMissionData* task = runningTask();
    if (task && task->targetType == TARGET_STRENGTHEN && open->getTag() == panelTags::kRoleBoard) {
      if (const Node* side = open->getChildByTag(kStrengthenPage)) return tapButton(side, kStrengthen);
    }
    leave(open);
  }

  // By the button nearest to the upper right corner.
  void leave(const Node* open) {
    std::vector<MenuItem*> buttons = findAll<MenuItem>(open);
    std::erase_if(buttons, [](const MenuItem* button) { return !button->isShown(); });
    ASSERT_FALSE(buttons.empty()) << "no way out of " << open->getTag();
    tapButton(std::ranges::max(buttons, {}, [](const MenuItem* one) { return middleOf(one).x + middleOf(one).y; }));
  }

  static constexpr int kStrengthenPage = 303, kStrengthen = 12002;
};

TEST_F(WholeStory, IsPlayedByTapsAlone) {
  enterNew();
  ASSERT_NO_FATAL_FAILURE(play(kMainTasks));
  for (int moves = 0; !taught.contains(kLastStep) || hasSomethingOpen(); ++moves) {
    ASSERT_LT(moves, kMostMovesForATask) << "stuck in the last guide";
    makeAMove();
    skip(0.4);
  }

  const std::pair<uint32_t, uint32_t> lessons[] = {
      {302, 307}, {902, 905}, {261, 263}, {332, 337}, {241, 244},   {907, 908}, {961, 961},
      {322, 324}, {911, 912}, {221, 226}, {292, 293}, {2011, 2014}, {822, 829}, {282, 285},
      {231, 231}, {312, 314}, {502, 503}, {251, 251}, {2021, 2023}, {812, 813}, {2031, kLastStep},
  };
  for (const auto& [first, last] : lessons) {
    for (uint32_t step = first; step <= last; ++step) EXPECT_TRUE(taught.contains(step)) << "never shown: " << step;
  }
}

// A lesson may go unshown there.
TEST_F(WholeStory, IsPlayedOnASlowLineToo) {
  enterNew();
  server.delay(1500);
  play(kMainTasks);
}

TEST_F(WholeStory, IsPlayedAlsoWhereEachAnswerTakesTenSeconds) {
  enterNew();
  server.delay(10'000);
  play(kMainTasks);
}

TEST_F(WholeStory, IsPlayedAlsoWithTapsBesideTheHand) {
  for (const unsigned seed : {2, 3}) {
    SCOPED_TRACE(seed);
    dice.emplace(seed);
    server.delay(0);
    enterNew();
    server.delay(1500);
    ASSERT_NO_FATAL_FAILURE(play(kMainTasks));
    EXPECT_NE(pet(0), 0u) << "the first pet was missed";
  }
}

TEST_F(WholeStory, BeginsInWhateverOrderTheServerAnswers) {
  for (uint32_t seed = 1; seed <= 5; ++seed) {
    SCOPED_TRACE(seed);
    server.shuffle(seed);
    enterNew();
    ASSERT_NO_FATAL_FAILURE(play(5));
  }
}

// It refuses one request in ten, also at the entry and in fights. The player goes on as ever, and so tries again what
// was refused. For more games by hand see Seeds.h.
class BusyServer : public WholeStory, public testing::WithParamInterface<int> {
 protected:
  void refuseOneInTen() {
    isServerBusy = true;
    const auto luck = std::make_shared<std::minstd_rand>(GetParam());
    for (const auto& [id, handler] : practice::gameServer()) {
      if (id == CS_MSG_ROLE_LOGIN) continue;  // the login screen would ask again, and there is none here
      server.answer(id, [luck, usual = handler](const CltMsg& request, practice::World& world, practice::Reply& reply) {
        (*luck)() % 10 == 0 ? reply.refuse(0x9001) : usual(request, world, reply);
      });
    }
  }
};

TEST_P(BusyServer, IsInNobodysWay) {
  refuseOneInTen();
  enterNew();
  ASSERT_NO_FATAL_FAILURE(play(kMainTasks));
  EXPECT_NE(pet(0), 0u) << "the first pet was missed";
  skip(60);  // what was refused at last is asked again
  expectTheBooksToAgree(server);
}

INSTANTIATE_TEST_SUITE_P(Seeds, BusyServer, seeds(3), testing::PrintToStringParamName());

}  // namespace
