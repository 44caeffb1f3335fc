// What the buttons of the shared dialogs do.

#include "DialogsTest.h"
#include "module/Items/tips/QNPropsTips.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/dialogs/QNCommonCount.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;

namespace {

// Opens award, item, count and payment dialogs, taps their buttons, and checks what stays open and
// how often a callback ran. Most tests first set the role's gold or bag through the base class,
// since these decide which buttons, texts and boxes appear. action adds one to counter, so the
// count shows whether a button acted. A Weak pointer turns false once its dialog is gone, which is
// how closing is checked. The fixture is new for each test, so counts start at zero there; loops
// inside a test must reset them or reckon with the sum.
class Dialogs : public DialogsTest {
 protected:
  const Ptr<Counter> counter = make<Counter>();
  // Must stay below counter: members are built in order of declaration, and this initializer reads
  // counter.get().
  const Callback<> action{counter.get(), &Counter::call};
};

}  // namespace

TEST_F(Dialogs, DoNotOpenWithoutAWayOut) {
  setBag(20, 1);
  // Stands for a picture that cannot be read. Both create calls must then return null instead of a
  // dialog without its button.
  write("panelkit/public/guanbi.png", "no picture");
  EXPECT_FALSE(QNCommonAward::create(AWARD_BOX, "奖励", {{3, 0, 100}}));
  EXPECT_FALSE(QNItemInfo::create(2001, action));
}

TEST_F(Dialogs, AwardsAreTakenWhenThatIsPossible) {
  // setBag(n, 1) makes n + 1 cells and fills the first, so emptyCells is what is really free. The
  // level package rows mark the border: with 5 free cells the dialog stays and explains itself in
  // a box, with 6 it closes. Of these types only AWARD_BOX runs onTake.
  const struct {
    int type;
    const char* caption;
    uint32_t emptyCells;
    bool staysOpen;
    int calls;
  } cases[] = {
      {AWARD_WORLD_BOSS, "confirm", 20, false, 0},         {AWARD_BOX, "confirm", 20, false, 1},
      {AWARD_BOX_LOCKED, "activeAwardNone", 20, false, 0}, {AWARD_NOT_YET, "waitAward", 20, false, 0},
      {AWARD_LEVEL_PACKAGE, "confirm", 5, true, 0},        {AWARD_LEVEL_PACKAGE, "confirm", 6, false, 0},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    setBag(each.emptyCells, 1);
    counter->calls = 0;
    // Held weakly because the tap may destroy the dialog; the pointer is then false instead of
    // dangling.
    Weak<QNCommonAward> dialog = show(QNCommonAward::create(each.type, "奖励", {{3, 0, 100}}));
    ASSERT_TRUE(dialog);
    dialog.get()->onTake = action;
    const auto* layout = findFirst<QNUIEdit>(dialog.get());
    EXPECT_EQ(layout->find<QNMenu>(QNCommonAward::kConfirmButton)->getQNMenuItem()->getTextLabel()->getText(),
              model->getString(each.caption));
    tapButton(dialog.get(), QNCommonAward::kConfirmButton);
    EXPECT_EQ(bool(dialog), each.staysOpen);
    EXPECT_EQ(counter->calls, each.calls);
    // The rest is for a dialog that stayed open. Its box hangs on the dialog, not on the board,
    // and the dialog is removed by hand so that it does not lie under the next case.
    if (!dialog) continue;
    EXPECT_EQ(textOf(boxOn(dialog.get())), model->getString("message tips"));
    dialog.get()->remove();
  }
}

TEST_F(Dialogs, SixAwardsAtMostAndNoPlaceForWhatHasNoPicture) {
  const auto placesFor = [](std::vector<CltBattleResult> awards) {
    std::vector<Vec2> places;
    for (const Ptr<Node>& item : QNAward::create(awards)->getChildren()) {
      places.push_back(item->getPosition());
      // The scale goes by the number of awards given, not shown: of the four in the second list
      // below only two get an item, yet both are drawn at 44/61.
      EXPECT_FLOAT_EQ(item->getScale(), awards.size() > 2 ? 44.0f / 61 : 1);
    }
    return places;
  };
  EXPECT_EQ(placesFor({{5, 0, 1}, {2, kPill, 2}}), (std::vector<Vec2>{{64, 205}, {265, 205}}));
  EXPECT_EQ(placesFor({{5, 0, 1}, {99, 0, 2}, {2, 999999, 1}, {4, 0, 1}}), (std::vector<Vec2>{{55, 271}, {55, 152}}));
  EXPECT_EQ(placesFor(std::vector<CltBattleResult>(8, {3, 0, 5})).size(), 6u);
}

TEST_F(Dialogs, UsedRowsShowNothingOfAnotherAward) {
  QNAwardList::Awards awards;
  for (int i = 0; i < 30; ++i) {
    // Seven types in turn over 30 awards: a row reused for an index that is not a multiple of
    // seven away gets another type, so anything left from its last use is noticed. Types 5, 6 and
    // 99 must leave a row blank.
    static constexpr int types[] = {2, 4, 5, 1, 6, 3, 99};
    Quen::Msg::SingleAwardItem& award = awards.emplace_back();
    award.set_type(types[i % 7]);
    // At i = 1 this gives a copper award of 0, which must be written out as "0", not left empty.
    award.set_count(i - 1);
    award.set_itemcfgid(types[i % 7] == 1 ? 10131 : types[i % 7] == 2 ? kPill : 0);
  }
  QNAwardList* list = show(QNAwardList::create(awards));
  ASSERT_TRUE(list);
  const auto* table = findFirst<QNUIEdit>(list)->getChild<TableView>(QNAwardList::kTableTag);
  const auto check = [&] {
    for (const TableCell* cell : table->getCells()) {
      const auto& award = awards[static_cast<size_t>(cell->getIndex())];
      SCOPED_TRACE(cell->getIndex());
      const Node* row = cell->getChildByTag(QNAwardList::kBackgroundTag);
      const auto* count = row->getChild<Label>(QNAwardList::kCountTag);
      const Node* icon = row->getChildByTag(QNAwardList::kFrameTag)->getChildByTag(QNAwardList::kIconTag);
      const bool isShown = award.type() < 5;
      EXPECT_EQ(count ? count->getText() : "", isShown ? std::to_string(award.count()) : "");
      // A failed ASSERT leaves only this lambda, but that is enough to keep the lines below from
      // reading a null icon.
      ASSERT_EQ(icon != nullptr, isShown);
      if (!isShown) continue;
      static constexpr const char* names[] = {"", "粗铁影剑", "聚灵丹", "经验", "铜钱"};
      EXPECT_EQ(row->getChild<Label>(QNAwardList::kNameTag)->getText(), names[award.type()]);
      // Types 1 and 2 carry an item id and have a frame; 3 and 4 have none, yet keep the layer for
      // taps, with id 0.
      EXPECT_EQ(icon->getChildByTag(QNQualityIcon::kFrameTag) != nullptr, award.type() < 3);
      EXPECT_EQ(icon->getChild<QNQualityLayer>(QNQualityIcon::kTapTag)->getItem().id, award.itemcfgid());
    }
  };
  check();
  const int first = table->getCells().front()->getIndex();
  for (int i = 0; i < 12; ++i) {
    drag(table->toWindow({300, 60}), table->toWindow({300, 320}), 0.1);
    run(0.3);
    check();
  }
  // Without this the test would also pass on a table that never moved, checking the same rows
  // thirteen times.
  EXPECT_NE(table->getCells().front()->getIndex(), first);

  const Weak<QNAwardList> gone = list;
  tapButton(list, QNAwardList::kCloseButton);
  EXPECT_FALSE(gone);
}

TEST_F(Dialogs, IconsTakeTapsWhileTheirScreenIsVisible) {
  struct Below : Layer {
    // The raised count is above zero, so this claims every touch that reaches it; touches tells
    // how many nothing above had taken.
    bool onTouchBegan(const Touch&) override { return ++touches > 0; }
    int touches = 0;
  };
  Below* below = make<Below>();
  below->setTouchEnabled(true);
  board->addChild(below);
  const Ptr<Node> screen = Node::create();
  Sprite* icon = QNQualityIcon::CreateIconWithQualityByID(kPill, 2);
  ASSERT_TRUE(icon);
  // Repeated calls must replace the frame and the tap layer, not pile up more of them.
  for (int i = 0; i < 2; ++i) QNQualityIcon::AddQualityIconByIdAndType(icon, kPill, 2, screen.get());
  EXPECT_EQ(icon->getChildren().size(), 2u);  // one frame, one layer for taps
  icon->setPosition(600, 300);
  board->addChild(icon);
  tap(icon);
  EXPECT_EQ(below->touches, 0);
  EXPECT_TRUE(QNPropsTips::getTipsOnMainScene());
  tap(Vec2{300, 500});
  EXPECT_FALSE(QNPropsTips::getTipsOnMainScene());
  EXPECT_EQ(below->touches, 1);
  // The icon is no child of screen and stays visible itself; it only heeds whether screen is
  // visible. Its tap now falls through, and touches goes from 1 to 2.
  screen->setVisible(false);
  tap(icon);
  EXPECT_EQ(below->touches, 2);

  QNQualityIcon::AddQualityIconByIdAndType(icon, 0, 2);
  EXPECT_FALSE(icon->getChildByTag(QNQualityIcon::kFrameTag));
}

TEST_F(Dialogs, AnItemIsUsedOrBought) {
  // Zero must come first: the counter is not reset, so buying leaves it at 0 and using then makes
  // it 1. In the other order the check after buying would find 1.
  for (const uint32_t pills : {0u, 7u}) {
    setBag(3, pills);
    const Weak<QNItemInfo> info = show(QNItemInfo::create(kPill, action));
    ASSERT_TRUE(info);
    const auto* layout = findFirst<QNUIEdit>(info.get());
    EXPECT_EQ(layout->findUIWidgetBytag(QNItemInfo::kUseButton)->isVisible(), pills > 0);
    EXPECT_EQ(layout->findUIWidgetBytag(QNItemInfo::kBuyButton)->isVisible(), pills == 0);
    EXPECT_EQ(layout->find<Label>(QNItemInfo::kCount)->getText(), std::to_string(pills));
    tapButton(info.get(), pills > 0 ? QNItemInfo::kUseButton : QNItemInfo::kBuyButton);
    EXPECT_FALSE(info);
    EXPECT_EQ(counter->calls, pills > 0 ? 1 : 0);
  }
}

TEST_F(Dialogs, CountsWithinItsLimits) {
  for (const int type : {QNCommonCount::COUNT_ROW, QNCommonCount::COUNT_COLUMN}) {
    QNCommonCount* count = QNCommonCount::create(type);
    ASSERT_TRUE(count);
    count->setMinValue(2);
    count->setMaxLevel(4);
    count->setPosition(300, 300);
    board->addChild(count);
    step();
    const Node* frame = count->getChildByTag(QNCommonCount::kFrame);
    const auto press = [&](int tag) { tapButton(frame->getChild<QNMenu>(tag)->getQNMenuItem()); };
    press(QNCommonCount::kMinus);
    EXPECT_EQ(count->getNumValue(), 2u);
    // From 2 the four presses give 3, 4, 4, 4. Going past the limit stays silent until
    // setMessageContent has given it words.
    for (int i = 0; i < 4; ++i) press(QNCommonCount::kPlus);
    EXPECT_EQ(count->getNumValue(), 4u);
    EXPECT_FALSE(boxOn(count));
    press(QNCommonCount::kMinus);
    EXPECT_EQ(frame->getChild<EditBox>(QNCommonCount::kBox)->getText(), "3");
    tap(frame->getChildByTag(QNCommonCount::kBox));
    EXPECT_FALSE(EditBox::getOpened());

    count->setMessageContent("最多四级。");
    press(QNCommonCount::kPlus);
    // The press before went from 3 to 4; this one goes past the limit, so it opens the box and
    // leaves the value at 4.
    press(QNCommonCount::kPlus);
    ASSERT_TRUE(boxOn(count));
    EXPECT_EQ(textOf(boxOn(count)), "最多四级。");
    answer(boxOn(count), QNMessageBox::kOk);
    EXPECT_FALSE(boxOn(count));
    EXPECT_EQ(count->getNumValue(), 4u);
    // Both kinds are put at the same point, so the first has to go before the second is tapped.
    count->removeFromParent();
  }
}

TEST_F(Dialogs, AsksBeforeThePlayerPays) {
  QNPayMessage& pay = *model->payMessage;
  // Gives the text of the open box, or an empty string if none opened. Answer each box before the
  // next check: boxOn returns the first one it finds, which would be the old one.
  const auto check = [&](int type, uint64_t cost, const std::vector<PayGoldCost>& items = {}) {
    pay.check(type, cost, board, action, "一次祈福", items);
    return textOf(boxOn(board));
  };

  EXPECT_EQ(check(PAY_TREE, 0), "");  // nothing to pay
  EXPECT_EQ(counter->calls, 1);
  EXPECT_TRUE(check(PAY_TREE, 50).starts_with("确定花费50元宝一次祈福吗？"));
  answer(boxOn(board), QNMessageBox::kClose);
  EXPECT_EQ(counter->calls, 1);
  check(PAY_TREE, 50);
  answer(boxOn(board), QNMessageBox::kYes);
  EXPECT_EQ(counter->calls, 2);
  check(PAY_TREE, 50);
  answer(boxOn(board), QNMessageBox::kNo);  // don't ask again
  EXPECT_EQ(counter->calls, 3);
  EXPECT_EQ(check(PAY_TREE, 50), "");
  EXPECT_EQ(counter->calls, 4);
  EXPECT_NE(check(PAY_ARENA, 50), "");  // another kind is still asked about
  answer(boxOn(board), QNMessageBox::kClose);

  // More than 32 bits hold: 4 would be left of the price.
  EXPECT_EQ(check(PAY_GEMS, 0, {{kPill, 429'496'730}}), "元宝不足，需要4294967300元宝");
  // In a box about too little gold, kNo pays nothing, unlike in the question above: the count is
  // still 4 at the end.
  answer(boxOn(board), QNMessageBox::kNo);
  setBag(1, 3);
  // Three pills at 10 gold make 30, although the bag already holds three: what the player owns
  // does not lower the price.
  EXPECT_TRUE(check(PAY_GEMS, 0, {{kPill, 3}}).starts_with("确定花费30元宝"));
  answer(boxOn(board), QNMessageBox::kClose);
  EXPECT_EQ(counter->calls, 4);

  // A new role is asked again.
  model->deInitSelectedRole();
  model->initSelectedRole();
  setRole(100, 0);
  // Goes through the model again, since pay was bound before the old role was put away.
  model->payMessage->check(PAY_TREE, 50, board, action, "");
  EXPECT_TRUE(boxOn(board));
}

TEST_F(Dialogs, OfTwoQuestionsEachPaysForItsOwn) {
  // Each box has to keep its own action. With one shared place the second check would overwrite
  // the first, and kYes on the older box would raise refused instead of counter.
  const Ptr<Counter> refused = make<Counter>();
  model->payMessage->check(PAY_TREE, 50, board, action, "");
  model->payMessage->check(PAY_ARENA, 50, board, {refused.get(), &Counter::call}, "");
  answer(boxOn(board), QNMessageBox::kClose);  // both stand in the middle: the tap is on the later one
  answer(boxOn(board), QNMessageBox::kYes);
  EXPECT_EQ(counter->calls, 1);
  EXPECT_EQ(refused->calls, 0);
}

TEST_F(Dialogs, TheLastQuestionCanBeAnsweredWithoutItsBox) {
  const auto check = [&] { model->payMessage->check(PAY_TREE, 50, board, action, ""); };
  check();
  model->payMessage->run();
  EXPECT_EQ(counter->calls, 1);
  check();
  // Also pays for the open question, but ends the asking for this kind: the next check calls
  // action at once, which makes 3.
  model->payMessage->runWithNoTips();
  EXPECT_EQ(counter->calls, 2);
  check();
  EXPECT_EQ(counter->calls, 3) << "no more questions";
}

TEST_F(Dialogs, AsksByKindOfCost) {
  setBag(1, 3);
  // Having exactly the price is enough: 3 pills of 3, 5000 copper of 5000. The gold row needs 64
  // bits, as 2^32 cut to 32 bits would be 0 and look affordable. An item cost without an item and
  // the unknown kind 7 neither ask nor call.
  const struct {
    int type;
    uint32_t item;
    uint64_t cost;
    const char* text;
    int calls;
  } cases[] = {
      {COST_NOTHING, 0, 9, "", 1},
      {COST_ITEM, kPill, 3, "确定花费3聚灵丹", 0},
      {COST_ITEM, kPill, 4, "条件不足，需要4聚灵丹", 0},
      {COST_ITEM, 0, 1, "", 0},
      {COST_COPPER, 0, 5000, "确定花费5000铜钱", 0},
      {COST_GOLD, 0, 1ull << 32, "条件不足，需要4294967296元宝", 0},
      {7, 0, 0, "", 0},
  };
  for (const auto& each : cases) {
    counter->calls = 0;
    model->payMessage->checkWithType(PAY_GIRL, "", each.type, each.item, each.cost, board, action);
    EXPECT_TRUE(textOf(boxOn(board)).starts_with(each.text)) << textOf(boxOn(board));
    // Needed beside the text check, because every string starts with an empty one: only this line
    // shows that no box opened.
    EXPECT_EQ(boxOn(board) != nullptr, *each.text != 0);
    EXPECT_EQ(counter->calls, each.calls);
    if (boxOn(board)) answer(boxOn(board), QNMessageBox::kClose);
  }
}
