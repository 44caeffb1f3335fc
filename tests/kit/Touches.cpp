// What fingers do to menus, panels and boxes, in windows of two shapes.

#include "QNMessageBox.h"
#include "SamplePanel.h"
#include "engine/base/Notifications.h"
#include "module/common/buttons/QNRadioMenu.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

// Receives the callbacks of buttons and boxes. It is a Ref so that a callback can be bound to it
// as an object and a method, and so that a test can let it go while a box is still open.
struct Counter : Ref {
  void tap() { ++taps; }
  void tapped(Node* item) {
    ++taps;
    // The tag tells which item fired, where taps alone would only tell how often.
    last = item->getTag();
  }
  int taps = 0;
  int last = 0;
};

class Touches : public PanelTest, public ::testing::WithParamInterface<Size> {
 protected:
  Touches() : PanelTest(GetParam()) {}

  QNMenuItem* makeItem(int tag, Vec2 position) {
    QNMenuItem* item = QNMenuItem::create("panelkit/public/luseanniu.png", "", "", {counter.get(), &Counter::tapped});
    item->setTag(tag);
    item->setPosition(position);
    return item;
  }
  // A menu on the board, in design points.
  QNMenu* addMenu(const std::vector<MenuItem*>& items, bool activateOnRelease = true) {
    QNMenu* menu = QNMenu::createWithArray(items, activateOnRelease);
    // With the menu at the origin, the items' positions are also positions on the board.
    menu->setPosition(0, 0);
    board->addChild(menu);
    return menu;
  }

  // adopt takes over the reference that comes with new.
  Ptr<Counter> counter = Ptr<Counter>::adopt(new Counter);
};

TEST_P(Touches, PressSlideAndReleaseOutside) {
  QNMenuItem* first = makeItem(1, {200, 300});
  QNMenuItem* second = makeItem(2, {400, 300});
  addMenu({first, second});

  press(middleOf(first));
  EXPECT_TRUE(first->isSelected());
  // The sound belongs to the press and the callback to the release, so there is one sound and no
  // tap yet.
  EXPECT_EQ(heard("qnTap"), 1u);
  EXPECT_EQ(counter->taps, 0);
  moveTo(middleOf(second));
  EXPECT_FALSE(first->isSelected());
  EXPECT_TRUE(second->isSelected());
  release();
  // The item under the finger at the end fires, not the one where the press began.
  EXPECT_EQ(counter->last, 2);
  EXPECT_FALSE(second->isSelected());

  // Menus rest briefly after a tap. Without this wait the next press could be ignored, and the
  // count would stay at 1 for the wrong reason.
  run(0.2);
  press(middleOf(first));
  // 200 above its middle the finger is off the item, so the release fires nothing.
  moveTo(middleOf(first) + Vec2{0, 200});
  release();
  EXPECT_EQ(counter->taps, 1);
}

TEST_P(Touches, TwoCloseReleasesCountOnce) {
  QNMenuItem* first = makeItem(1, {200, 300});
  QNMenuItem* second = makeItem(2, {400, 300});
  addMenu({first});
  addMenu({second});

  press(middleOf(first), 0);
  press(middleOf(second), 1);
  press(middleOf(second), 2);  // a busy menu takes no other finger
  release(0);
  // The second finger is lifted so soon after the first that its tap is dropped, although it is in
  // another menu: the rest after a tap is shared between menus.
  step(0.08 - kFrame);
  release(1);
  EXPECT_EQ(counter->taps, 1);
  // By now the rest is over, so the tap on the second item counts and makes two.
  step(0.12);
  tap(second);
  EXPECT_EQ(counter->taps, 2);
  EXPECT_EQ(counter->last, 2);
}

TEST_P(Touches, PoppingItemsActivateAMomentLater) {
  QNSpecialMenuItem* item =
      QNSpecialMenuItem::create(Sprite::create("panelkit/public/juezhaodi.png"), {counter.get(), &Counter::tapped});
  item->setTag(7);
  item->setPosition(300, 300);
  // With false the menu doesn't activate on release; the item fires by itself a moment after the
  // finger is lifted.
  addMenu({item}, false);

  const Vec2 place = middleOf(item);
  press(place);
  EXPECT_FLOAT_EQ(item->getScale(), 1.2f);
  // The item grows around its middle, so it stays under the finger.
  EXPECT_NEAR((middleOf(item) - place).length(), 0, 0.01);
  run(0.2);
  // Goes straight to the Director, so that the short step after it can look at the item before it
  // fires.
  Director::get().touchUp(0, place);
  step(0.01);
  EXPECT_EQ(counter->taps, 0);
  press(place, 1);  // nothing is taken until it has fired
  EXPECT_FLOAT_EQ(item->getScale(), 1);
  release(1);
  run(0.1);
  EXPECT_EQ(counter->taps, 1);
  // Growing and shrinking must not leave the item shifted.
  EXPECT_EQ(item->getPosition(), (Vec2{300, 300}));

  // Disabled under the finger it shrinks back too, and the menu is free again.
  run(0.2);
  press(place);
  item->setEnabled(false);
  release();
  run(0.1);
  EXPECT_FLOAT_EQ(item->getScale(), 1);
  EXPECT_EQ(counter->taps, 1);
  item->setEnabled(true);

  // Sliding off shrinks it back and fires nothing.
  run(0.2);
  press(place);
  moveTo({5, 5});
  release();
  run(0.2);
  EXPECT_EQ(counter->taps, 1);
  EXPECT_FLOAT_EQ(item->getScale(), 1);
  // One more tap shows that the press that slid off left the menu usable.
  tap(item);
  run(0.1);
  EXPECT_EQ(counter->taps, 2);
}

TEST_P(Touches, AnItemRestsUntilItsAnswerComes) {
  QNMenuItem* item = makeItem(1, {200, 300});
  // After a tap the item stays disabled until a notification arrives whose name ends in this
  // number.
  item->setNotifuction(1205);
  addMenu({item});

  tap(item);
  EXPECT_FALSE(item->isEnabled());
  notifications::post("QNMSG_MENUNOTIFY1205");
  EXPECT_TRUE(item->isEnabled());
  run(0.15);
  tap(item);
  EXPECT_FALSE(item->isEnabled());
  // This time no answer is posted. The item is still disabled after 0.2 seconds but comes back by
  // itself within 0.4, so a lost answer can't block it for good.
  run(0.2);
  EXPECT_FALSE(item->isEnabled());
  run(0.2);
  EXPECT_TRUE(item->isEnabled());
  EXPECT_EQ(counter->taps, 2);
}

TEST_P(Touches, HiddenAndDisabledMenusTakeNothing) {
  QNMenuItem* item = makeItem(1, {200, 300});
  QNMenu* menu = addMenu({item});
  menu->setEnabled(false);
  tap(item);
  menu->setVisible(false);
  // Showing a menu again also enables it, which undoes the setEnabled(false) above. Code that
  // hides a disabled menu has to disable it anew.
  menu->setVisible(true);
  EXPECT_TRUE(menu->isEnabled());
  board->setVisible(false);
  tap(item);
  board->setVisible(true);
  // The clip ends at height 290 and the item sits at 300, so the tap falls on a part that isn't
  // shown.
  board->setClip(Rect{0, 0, 200, 290});
  tap(item);
  EXPECT_EQ(counter->taps, 0);
  board->setClip({});
  menu->setTouchPriority(-200);  // from its next entry
  EXPECT_EQ(Director::get().getTouchDispatcher().getPriority(menu), QNMenu::kPriority);
  // The menu has to leave the board and come back, because the dispatcher still holds the priority
  // from its first entry.
  menu->removeFromParent(false);
  board->addChild(menu);
  EXPECT_EQ(Director::get().getTouchDispatcher().getPriority(menu), -200);
  tap(item);
  EXPECT_EQ(counter->taps, 1);
}

TEST_P(Touches, AButtonMayRemoveEverythingAroundIt) {
  QNMenuItem* item = makeItem(1, {200, 300});
  item->setNotifuction(3);
  // The callback removes the board, the menu and the item while the item is still handling its
  // tap. With a notification number set, the item also has its own resting to deal with around
  // that call.
  item->setCallback([this](Node*) { mainScene->removeAllChildren(); });
  addMenu({item});
  QNSpecialMenuItem* special = QNSpecialMenuItem::create(Sprite::create("panelkit/public/juezhaodi.png"),
                                                         [this](Node*) { mainScene->removeAllChildren(); });
  special->setPosition(600, 300);
  addMenu({special}, false);
  tap(special);
  // The special item fires after the release, so the scene is emptied during this run and not in
  // tap.
  run(0.1);
  EXPECT_TRUE(mainScene->getChildren().empty());

  // The old board went with the other children, so addMenu needs a new one.
  mainScene->addChild(board = Layer::create());
  item = makeItem(1, {200, 300});
  item->setNotifuction(3);
  item->setCallback([this](Node*) { mainScene->removeAllChildren(); });
  addMenu({item});
  run(0.2);
  tap(item);
  EXPECT_TRUE(mainScene->getChildren().empty());
}

TEST_P(Touches, TabsHighlightOneAndRunItOnce) {
  // The positions are left empty because orderMenuItemByDefault sets them.
  std::vector<MenuItem*> items = {makeItem(1, {}), makeItem(2, {}), makeItem(3, {})};
  Quen::QNRadioMenu* tabs = Quen::QNRadioMenu::createWithArray(items);
  // Building the tabs already highlights the first and runs its callback, which is tap number one.
  EXPECT_EQ(counter->last, 1);
  tabs->setPosition(0, 0);
  tabs->setInterval(10);
  tabs->setAlignDirection(Quen::kAlignColumn);
  tabs->orderMenuItemByDefault({200, 400});
  // The third tab lies two steps below the first, each the height plus the gap: 400 - 2 * (50 +
  // 10) = 280.
  EXPECT_EQ(items[2]->getPosition(), (Vec2{200, 280}));  // 50 high
  board->addChild(tabs);

  // Tabs switch on the press, so sliding away before the release doesn't take the choice back.
  press(middleOf(items[1]));
  moveTo({1, 1});
  release();
  EXPECT_EQ(counter->last, 2);
  EXPECT_FALSE(items[0]->isSelected());
  EXPECT_TRUE(items[1]->isSelected());
  tap(items[1]);
  // The tabs have the indexes 0 to 2. Both calls are out of range and change nothing, as does the
  // tap on the tab that is already highlighted.
  tabs->setHilightedIndex(3);
  tabs->setHilightedIndex(-1);
  EXPECT_EQ(counter->taps, 2);
  EXPECT_EQ(tabs->getHilightedIndex(), 1);

  press(middleOf(items[1]));
  // A cancelled press on the highlighted tab must not leave it looking unselected.
  Director::get().touchCancel(0);
  step();
  EXPECT_TRUE(items[1]->isSelected());
  tabs->setHightLighted(items[0]);
  EXPECT_EQ(tabs->getHilightedIndex(), 0);
  tap(items[1]);
  // Two more since the last count: setHightLighted ran the first tab's callback, and the tap ran
  // the second's.
  EXPECT_EQ(counter->taps, 4);
  EXPECT_TRUE(items[1]->isSelected());
}

// --- boxes

TEST_P(Touches, ABoxTakesEveryTouchAndAnswersOnce) {
  QNMenuItem* behind = makeItem(1, {80, 80});
  addMenu({behind});
  QNMessageBox* box = QNMessageBox::create("title", "text");
  box->setOkCallback({counter.get(), &Counter::tap});
  box->showOn(mainScene, 5);
  run(0.4);
  // The item isn't covered by the box's own buttons, so it is the box that keeps this touch from
  // it.
  tap(behind);
  EXPECT_EQ(counter->taps, 0);
  Node* close = box->getChild<QNMenu>(QNMessageBox::kClose)->getQNMenuItem();
  tap(box->getOkQNItem()->getQNMenuItem());
  EXPECT_EQ(counter->taps, 1);
  // Long enough for the menus' rest to be over, but the box is still closing. The two taps below
  // are therefore refused because the box has already answered.
  run(0.11);
  tap(box->getOkQNItem()->getQNMenuItem());
  tap(close);
  EXPECT_EQ(counter->taps, 1);
  run(0.2);
  EXPECT_FALSE(mainScene->getChildByTag(5));
  tap(behind);
  EXPECT_EQ(counter->taps, 2);
}

TEST_P(Touches, ABoxCancelsThePressesOnTheButtonsBehindIt) {
  QNMenuItem* behind = makeItem(1, {80, 80});
  addMenu({behind});
  QNMenuItem* inFront = makeItem(2, {400, 80});
  addMenu({inFront});
  Layer* window = Layer::create();  // over the board on which the box opens
  mainScene->addChild(window);
  // Holds the menu while it has no parent; without it, leaving the board could free it.
  const Ptr<Node> menu(inFront->getParent());
  menu->removeFromParent(false);
  window->addChild(menu.get());

  // Presses both buttons, opens a box and notes which are still pressed. The fingers are cancelled
  // afterwards so that the next call starts with none down.
  const auto pressed = [&](const std::function<void()>& open) {
    press(middleOf(behind), 0);
    press(middleOf(inFront), 1);
    open();
    std::vector<bool> stillPressed = {behind->isSelected(), inFront->isSelected()};
    for (const int finger : {0, 1}) Director::get().touchCancel(finger);
    step();
    return stillPressed;
  };
  const auto openGirl = [&] { board->addChild(QNMessageBox::createGirlGuide("title", "text", {}), 1, 5); };
  const auto openBox = [&] { QNMessageBox::create("title", "text")->showOn(board); };
  EXPECT_EQ(pressed(openGirl), (std::vector{true, true})) << "she leaves the buttons free";
  board->removeChildByTag(5);
  // The box opens on the board, so the button there loses its press, while the one in the window
  // above keeps it.
  EXPECT_EQ(pressed(openBox), (std::vector{false, true}));
}

TEST_P(Touches, YesAndNo) {
  QNMessageBox* box = QNMessageBox::create("title", "text");
  box->setYesNoCallback({counter.get(), &Counter::tap}, {});
  // The board is still being scaled or moved when the box opens, yet the box must end in the
  // middle of the window.
  QNLayout::popUpWindow(board);  // still on its way when the box comes
  box->showOn(board, 5);
  run(0.4);
  EXPECT_FALSE(box->getOkQNItem());
  const Vec2 middle = middleOf(box);
  const Size window = GetParam();
  EXPECT_NEAR(middle.x, window.width / 2, 0.01);
  EXPECT_NEAR(middle.y, window.height / 2, 0.01);
  const float rate = QNLayout::getRate();
  // The yes button stands 130 design points left of the middle, turned into window points by the
  // rate.
  EXPECT_NEAR(middleOf(box->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem()).x, middle.x - 130 * rate, 0.01);

  // The Counter moves to gone, so counter is null for the rest of this test and makeItem can't be
  // used in it.
  const Ptr<Counter> gone = std::exchange(counter, nullptr);
  const Node* yes = box->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem();
  tap(yes);
  EXPECT_EQ(gone->taps, 1);
  run(0.3);
  EXPECT_FALSE(board->getChildByTag(5));

  // Who asked is gone: the button only closes.
  auto asker = Ptr<Counter>::adopt(new Counter);
  box = QNMessageBox::create("title", "text");
  box->setYesNoCallback({asker.get(), &Counter::tap}, {});
  box->showOn(board, 5);
  // Drops the reference while the box is open. The callback must notice that its object has gone,
  // and the box must close all the same.
  asker.reset();
  run(0.4);
  EXPECT_NEAR(middleOf(box).x, middle.x, 0.01);
  EXPECT_NEAR(middleOf(box).y, middle.y, 0.01);
  tap(box->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem());
  run(0.3);
  EXPECT_FALSE(board->getChildByTag(5));
}

TEST_P(Touches, BoxesThatGoByThemselvesOrByTheirCallback) {
  model->messageBox("text", mainScene);
  Node* box = mainScene->getChildByTag(QNModel::kTipBoxTag);
  ASSERT_TRUE(box);
  // While one tip is up a second is dropped: the same box is found below, and its time isn't
  // started again.
  model->messageBox("again", mainScene);
  // The tip is still there after 3.1 seconds and gone after 3.3.
  run(3.1);
  EXPECT_EQ(mainScene->getChildByTag(QNModel::kTipBoxTag), box);
  run(0.2);
  EXPECT_FALSE(mainScene->getChildByTag(QNModel::kTipBoxTag));

  QNMessageBox* removed = QNMessageBox::create("title", "text");
  // The callback removes the box itself. The box must then not go on to close a second time, which
  // would be heard as another closing sound.
  removed->setOkCallback({mainScene, [this] { mainScene->removeChildByTag(5); }});
  removed->showOn(mainScene, 5);
  run(0.4);
  const unsigned sounds = heard("qnCloseWindow");
  tap(removed->getOkQNItem()->getQNMenuItem());
  EXPECT_FALSE(mainScene->getChildByTag(5));
  EXPECT_EQ(heard("qnCloseWindow"), sounds);
}

TEST_P(Touches, GuideBoxesAnswerToTouchesBesideThem) {
  const auto showGirl = [this] {
    QNMessageBox* box = QNMessageBox::createGirlGuide("title", "text", {counter.get(), &Counter::tap});
    mainScene->addChild(box, 1, 5);
    run(0.2);
    // The girl's button isn't a direct child of the box but lies in its layout, under the tag
    // 12001.
    return box->getChild<QNUIEdit>(QNMessageBox::kLayout)->find<QNMenu>(12001)->getQNMenuItem();
  };
  tap(showGirl());
  run(0.3);
  EXPECT_EQ(counter->taps, 1);
  // A tap on her button runs the callback and leaves the box open; the touch beside it further
  // down is what closes it.
  EXPECT_TRUE(mainScene->getChildByTag(5));
  const auto* layout = mainScene->getChildByTag(5)->getChild<QNUIEdit>(QNMessageBox::kLayout);
  const Node* button = layout->find<QNMenu>(12001)->getQNMenuItem();
  tap(Vec2{640, 700});
  run(0.08);  // longer than menus rest after a tap, and the box still shrinks
  ASSERT_TRUE(mainScene->getChildByTag(5));
  tap(middleOf(button));
  run(0.3);
  // The touch beside the box counted as the second answer, so the tap on the button of the
  // shrinking box adds nothing.
  EXPECT_EQ(counter->taps, 2);
  EXPECT_FALSE(mainScene->getChildByTag(5));

  // Set by hand to see that closing a guide box clears it.
  mainScene->guideRunning = true;
  QNMessageBox* box = QNMessageBox::create(Sprite::create("gameUI/newGuide/stepBox.png"),
                                           Sprite::create("gameUI/newGuide/newGuidebutton.png"), "title", "text", true,
                                           false, QNBOX_CLOSE_OUTSIDE);
  box->setCloseCallBack({counter.get(), &Counter::tap});
  box->showOn(mainScene, 5);
  run(0.4);
  // A touch on the box itself neither closes it nor runs the close callback.
  tap(middleOf(box));
  EXPECT_EQ(counter->taps, 2);
  tap(Vec2{20, 20});
  run(0.3);
  EXPECT_EQ(counter->taps, 3);
  EXPECT_FALSE(mainScene->guideRunning);
  EXPECT_FALSE(mainScene->getChildByTag(5));
}

TEST_P(Touches, NoBoxLocksThePlayerIn) {
  // This file is found before the pack's, so the button picture can't be read and boxes that need
  // it get no button.
  write("panelkit/public/gonggonganniu.png", "damaged");
  // With a title alone there is no other way to close the box, so create gives null rather than a
  // box that would hold the player.
  EXPECT_FALSE(QNMessageBox::create("title"));
  EXPECT_TRUE(QNMessageBox::create("title", "text"));  // it has a close button
  const auto guideStep = [](bool closeButton) {
    return QNMessageBox::create(Sprite::create("gameUI/newGuide/stepBox.png"), nullptr, "title", "text", closeButton,
                                true, QNBOX_MODAL);
  };
  // There is no button picture and no close button, so this one is refused too.
  EXPECT_FALSE(guideStep(false));
  EXPECT_TRUE(guideStep(true));
}

// --- panels

TEST_P(Touches, APanelOpensWorksAndCloses) {
  write("panelkit/sample.json", kSampleLayout);
  QNMenuItem* behind = makeItem(1, {40, 40});
  QNMenu* low = addMenu({behind});
  low->setTouchPriority(99);  // as the main scene's own menus
  // The new priority counts from the next entry, hence the way out and back in.
  low->removeFromParent(false);
  board->addChild(low);

  SamplePanel* panel = SamplePanel::create(3);
  ASSERT_TRUE(panel);
  panel->showOn(mainScene, 20040);
  EXPECT_EQ(heard("qnOpenWindow"), 1u);
  run(0.4);
  const Size window = GetParam();
  EXPECT_NEAR(middleOf(panel).x, window.width / 2, 0.01);
  EXPECT_NEAR(middleOf(panel).y, window.height / 2, 0.01);
  EXPECT_TRUE(mainScene->getChildByTag(QNLayout::kGreyLayerTag));
  tap(behind);
  EXPECT_EQ(counter->taps, 0);

  run(0.2);
  tap(panel->getMenu(12002)->getQNMenuItem());
  // Waits out the menus' rest, so that the second tap is refused by the disabled button and not
  // for coming too soon.
  run(0.2);
  tap(panel->getMenu(12002)->getQNMenuItem());
  EXPECT_EQ(panel->taken, 1);
  tap(panel->getMenu(12013)->getQNMenuItem());
  EXPECT_EQ(panel->chosen, 12013);
  run(0.2);
  tap(panel->getMenu(14001)->getQNMenuItem());
  run(0.2);
  // The handler is given the menu item, not the QNMenu around it.
  EXPECT_EQ(panel->tapped, panel->getMenu(14001)->getQNMenuItem());

  tap(panel->getMenu(12001)->getQNMenuItem());
  run(0.12);
  // The button is enabled again so that the closing panel is the one thing left to stop the tap.
  panel->setButtonEnabled(12002, true);
  tap(panel->getMenu(12002)->getQNMenuItem());  // on its way out
  EXPECT_EQ(panel->taken, 1);
  run(0.2);
  EXPECT_FALSE(mainScene->getChildByTag(20040));
  // The grey layer goes a step later than the panel, so it is looked for after one more.
  step();
  EXPECT_FALSE(mainScene->getChildByTag(QNLayout::kGreyLayerTag));
  run(0.2);
  tap(behind);
  EXPECT_EQ(counter->taps, 1);
}

// The shape ends up in the test's name, as in Windows/Touches.YesAndNo/Square.
INSTANTIATE_TEST_SUITE_P(Windows, Touches, ::testing::Values(Size{1280, 720}, Size{1280, 960}),
                         [](const auto& shape) { return shape.index == 0 ? "Wide" : "Square"; });

}  // namespace
