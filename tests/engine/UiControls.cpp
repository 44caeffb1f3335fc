/*
 * Drives menu items, buttons, sliders and edit boxes with simulated touches and keys, and checks
 * their state, callbacks and visible pictures. ControlsTest makes plain pictures of a given size.
 * EditTest puts one box into a listener layer that writes each event into a string, so both the
 * events and their order can be compared at once. At most one box is open at a time, so several
 * tests add a second box to see how a tap moves from one to the other. What a box shows may differ
 * from what getText returns while it is open.
 */
#include <limits>
#include <memory>

#include "UiFixture.h"
#include "engine/ui/Controls.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/MenuItem.h"
#include "support/Phone.h"

using namespace engine;

namespace {

class ControlsTest : public UiTest {
 protected:
  static Sprite* picture(int width, int height) {
    // The name holds the size, so pictures of equal size share one name and the latest frame is
    // the one registered under it.
    return Sprite::createWithFrame(addFrame("p" + std::to_string(width) + "x" + std::to_string(height), width, height));
  }
};

class EditTest : public UiTest {
 protected:
  // Being a Layer lets it stand in the scene and hold the box, so taking it away also takes the
  // box off stage.
  struct Listener : Layer, EditEvents {
    void onEditBegan(EditBox*) override { events += "began "; }
    void onEditChanged(EditBox*, const std::string& text) override { events += "[" + text + "] "; }
    void onEditEnded(EditBox*) override { events += "ended "; }
    void onEditReturn(EditBox*) override { events += "return "; }
    std::string events;
  };

  EditTest() {
    listener = make<Listener>();
    scene->addChild(listener);
    box = EditBox::create({200, 40});
    // With a size of 200 × 40 the box reaches from 200 to 400 across and from 280 to 320 upwards.
    // Taps and expected places below rest on this.
    box->setPosition(300, 300);  // its middle
    box->setEvents(listener);
    listener->addChild(box);
  }
  // The text that shows, and where it starts and ends in the window.
  const Label* label() const {
    // Looks two levels down, at the children of the box's views. Empty or hidden labels don't
    // count, and the result is null when no text shows.
    const Label* found = nullptr;
    for (const Ptr<Node>& view : box->getChildren()) {
      for (const Ptr<Node>& child : view->getChildren()) {
        const auto* each = dynamic_cast<const Label*>(child.get());
        if (each && !each->getText().empty() && each->isVisible()) found = each;
      }
    }
    return found;
  }

  Listener* listener = nullptr;
  EditBox* box = nullptr;
};

}  // namespace

TEST_F(ControlsTest, AMenuItemShowsThePictureOfItsState) {
  Sprite* normal = picture(80, 30);
  Sprite* pressed = picture(90, 40);
  int calls = 0;
  MenuItemSprite* item = MenuItemSprite::create(normal, pressed, nullptr, [&](Node*) { ++calls; });
  EXPECT_EQ(item->getContentSize(), (Size{80, 30}));
  item->selected();
  EXPECT_TRUE(pressed->isVisible() && !normal->isVisible());
  // The item is still selected here, but being disabled comes first, and the normal picture stands
  // in for the missing one.
  item->setEnabled(false);  // has no picture of its own
  EXPECT_TRUE(normal->isVisible() && !pressed->isVisible());
  item->activate();
  EXPECT_EQ(calls, 0);
  item->setEnabled(true);
  item->unselected();
  item->setSelectedImage(normal);  // one picture for two states
  EXPECT_EQ(pressed->getParent(), nullptr);
  item->selected();
  // Hiding the normal picture and showing the selected one must not end with the shared picture
  // hidden.
  EXPECT_TRUE(normal->isVisible());
  item->setColor({9, 9, 9});
  EXPECT_EQ(normal->getColor(), (Color3{9, 9, 9}));
  item->activate();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(MenuItemSprite::create(nullptr), nullptr);
}

TEST_F(ControlsTest, AToggleGoesRound) {
  std::vector<int> seen;
  MenuItem* on = MenuItemSprite::create(picture(40, 20));
  MenuItem* off = MenuItemSprite::create(picture(60, 20));
  MenuToggle* toggle = MenuToggle::create(
      {on, off}, [&](Node* node) { seen.push_back(dynamic_cast<MenuToggle*>(node)->getSelectedIndex()); });
  toggle->setPosition(100, 50);
  scene->addChild(toggle);
  // The item's lower left corner sits at the toggle's position. It must stay there when an item of
  // another width takes over.
  EXPECT_EQ(on->getWindowTransform().apply(on->getContentBox()), Rect(100, 50, 40, 20));
  toggle->activate();
  EXPECT_EQ(off->getWindowTransform().apply(off->getContentBox()), Rect(100, 50, 60, 20));
  EXPECT_FALSE(on->isOnStage());
  toggle->activate();
  // The callback sees the new index, and after the last item the first one follows.
  EXPECT_EQ(seen, (std::vector<int>{1, 0}));
  EXPECT_EQ(MenuToggle::create({}), nullptr);
}

TEST_F(ControlsTest, APushButtonCallsOnReleaseInside) {
  int calls = 0;
  NineSlice* background = NineSlice::createWithFrame(addFrame("button", 30, 30));
  PushButton* button = PushButton::create(Label::create("一个很长的标题", "Arial", 20), background);
  button->setCallback([&](Node* node) {
    ++calls;
    // The button is removed in the middle of handling its own release, and that must not break the
    // rest of the handling.
    node->removeFromParent();
  });
  button->setPosition(400, 300);
  scene->addChild(button);
  // Seven characters of size 20 are about 140 wide. The button must be wider than its title, and
  // the 30 × 30 background has to grow with it.
  EXPECT_GT(button->getContentSize().width, 140);
  EXPECT_EQ(button->getContentSize(), background->getContentSize());
  press({400, 300});
  EXPECT_LT(background->getColor().r, 255);
  // Sliding off the button takes the pressed look away, and a release out there doesn't call. The
  // count of 0 below covers this and the disabled tap.
  moveTo({700, 300});
  EXPECT_EQ(background->getColor().r, 255);
  release();
  button->setEnabled(false);
  tap({400, 300});
  EXPECT_EQ(calls, 0);
  button->setEnabled(true);
  tap({400, 300});
  EXPECT_EQ(calls, 1);
}

TEST_F(ControlsTest, ASliderFollowsTheFinger) {
  std::vector<float> values;
  Slider* slider = Slider::create(picture(200, 10), picture(198, 10), picture(30, 30));
  slider->setCallback([&](Node*) { values.push_back(slider->getValue()); });
  slider->setRange(10, 20);
  slider->setPosition(300, 300);
  scene->addChild(slider);
  // Drops whatever setRange reported, so that only the finger's values are compared.
  values.clear();
  press({300, 310});  // on the thumb's height, off the track
  moveTo({350, 500});
  moveTo({900, 500});
  release();
  // The track runs from 200 to 400. A finger at 350 is 150 / 200 of the way, which in the range 10
  // to 20 gives 17.5, and one at 900 is held at the end. Height doesn't matter once the slider is
  // grasped, and the release reports nothing more.
  EXPECT_EQ(values, (std::vector<float>{15, 17.5f, 20}));
  slider->setValue(std::numeric_limits<float>::quiet_NaN());
  // A value that is no number must not get into the slider, which goes to the start of its range.
  EXPECT_EQ(slider->getValue(), 10);
}

TEST_F(EditTest, TellsWhatHappens) {
  tap({300, 300});
  EXPECT_EQ(EditBox::getOpened(), box);
  type("你好");
  type("!");
  box->eraseBack();
  box->eraseBack();
  box->pressReturn();
  // Each erase takes a whole character, although these have three bytes. Return closes the box
  // first and is reported after the end.
  EXPECT_EQ(listener->events, "began [你好] [你好!] [你好] [你] ended return ");
  EXPECT_EQ(EditBox::getOpened(), nullptr);
  // A closed box takes no text.
  box->type("x");
  EXPECT_EQ(box->getText(), "你");
}

TEST_F(EditTest, ClosesOnTheBackKeyATapElsewhereOrWithItsPanel) {
  EditBox* other = EditBox::create({200, 40});
  other->setPosition(300, 400);
  listener->addChild(other);
  tap({300, 300});
  tap({300, 400});  // ends the one and opens the other
  EXPECT_FALSE(box->isOpen());
  EXPECT_EQ(EditBox::getOpened(), other);
  tap({300, 400});
  EXPECT_TRUE(other->isOpen());
  back();
  EXPECT_FALSE(other->isOpen());
  box->open();
  tap({900, 600});
  EXPECT_FALSE(box->isOpen());
  box->open();
  listener->removeFromParent();
  EXPECT_EQ(EditBox::getOpened(), nullptr);
  // A box that isn't on stage can't be opened, so no closed panel holds the keyboard.
  box->open();  // off stage
  EXPECT_EQ(EditBox::getOpened(), nullptr);
}

TEST_F(EditTest, TakesWholeCharactersThatAreAllowed) {
  // The limit counts characters and not bytes.
  box->setMaxLength(4);
  box->open();
  box->type("一\n二\xE4\xB8三四五");  // a line break and half a character
  // The line break and the half character are dropped before counting. That leaves five
  // characters, and the limit cuts the last.
  EXPECT_EQ(box->getText(), "一二三四");
  // One erase more than there are characters, so the last one meets an empty text.
  for (int i = 0; i < 5; ++i) box->eraseBack();
  EXPECT_EQ(box->getText(), "");
  box->setDigitsOnly(true);
  // The last digit is a full-width one, which is not accepted as a digit.
  box->type("a1b2３");
  EXPECT_EQ(box->getText(), "12");
}

// Some keyboards type the sounds of a word first, then erase them and type the word. The box
// therefore shows all that was typed while it is open, even beyond its limit or with letters among
// digits. getText already gives the text that counts.
TEST_F(EditTest, CountsAWordOnceItsSoundsAreTakenBack) {
  const struct {
    bool digits;
    const char *before, *sounds, *word, *text;
  } cases[] = {
      {false, "慕容", "xuanyuan", "轩辕", "慕容轩辕"},
      {false, "慕容", "xuanyuanshangren", "轩辕上人某某", "慕容轩辕上人某"},
      {true, "12", "sanshi", "30a4", "12304"},
  };
  box->setMaxLength(7);
  EditBox* other = EditBox::create({200, 40});
  other->setPosition(300, 400);
  listener->addChild(other);
  for (const auto& [digits, before, sounds, word, text] : cases) {
    SCOPED_TRACE(text);
    box->setDigitsOnly(digits);
    box->open();
    box->setText(before);
    for (const char* sound = sounds; *sound; ++sound) box->type({*sound});
    // In the first case 2 characters and 8 sounds make 10, more than the limit of 7, and all must
    // show. Cutting early would make the erases below eat into the text before.
    EXPECT_EQ(label()->getText(), std::string(before) + sounds);
    for (const char* sound = sounds; *sound; ++sound) box->eraseBack();
    box->type(word);
    EXPECT_EQ(box->getText(), text);
    EXPECT_EQ(label()->getText(), std::string(before) + word);
    tap({300, 400});
    EXPECT_FALSE(box->isOpen());
    // The second case types 8 characters and keeps 7, so the tap only closes the box and the other
    // stays shut. In the first case nothing is cut, and the same tap opens the other.
    EXPECT_EQ(other->isOpen(), std::string(before) + word == text) << "a text that was cut is seen before it counts";
    EXPECT_EQ(label()->getText(), text);
    EXPECT_EQ(box->getText(), text);
  }
}

TEST_F(EditTest, ShowsTheEndWhileEditedAndDotsForAPassword) {
  box->open();
  for (int i = 0; i < 500; ++i) box->type("汉字");
  ASSERT_TRUE(label());
  // 1000 characters of three bytes were typed, but the label gets only the part near the end that
  // can show.
  EXPECT_LT(label()->getText().size(), 1000u);
  const auto right = [&] { return label()->toWindow({label()->getContentSize().width, 0}).x; };
  // The box ends at 400, so the end of the text stays about 10 inside it while editing. Once
  // closed, the text starts 6 inside the left edge instead.
  EXPECT_NEAR(right(), 390, 8);
  box->close();
  EXPECT_NEAR(label()->toWindow({}).x, 206, 1);
  box->setPassword(true);
  box->setText("秘密a");
  // One dot for each character, not for each of the seven bytes.
  EXPECT_EQ(label()->getText(), "•••");
  box->setPlaceholder("name");
  box->setText("");
  // A placeholder is shown as it is, even in a password box.
  EXPECT_EQ(label()->getText(), "name");
}

TEST_F(EditTest, AStripShowsTheTextAboveAPhonesKeyboard) {
  struct Taps : Layer {
    void onTouchEnded(const Touch&) override { ++count; }
    int count = 0;
  };
  Taps* panel = make<Taps>();
  panel->setTouchEnabled(true);
  // With its high order the panel is the scene's last child, unless a strip lies in front of it.
  // textOfStrip relies on that.
  scene->addChild(panel, 1000);
  const auto textOfStrip = [&]() -> std::string {
    const Node* front = scene->getChildren().back().get();
    if (front == panel) return "none";
    // Follows the strip's inner build: its first child, that one's first child, and in there the
    // second child is the label. A change in that build needs a change here.
    const Node* view = front->getChildren()[0]->getChildren()[0].get();
    return static_cast<const Label*>(view->getChildren()[1].get())->getText();
  };
  const struct {
    float y;  // of the box
    bool isPhone, isPassword;
    const char* shown;
  } cases[] = {
      {300, false, false, "none"}, {300, true, false, "名字ab"}, {300, true, true, "••••"}, {690, true, false, "none"}};
  for (const auto& [y, isPhone, isPassword, shown] : cases) {
    SCOPED_TRACE(shown);
    // Lives until the end of the round, so each case decides anew whether there is a phone.
    const auto phone = isPhone ? std::make_unique<Phone>() : nullptr;
    box->setPosition(300, y);
    box->setText("名字");
    box->setPassword(isPassword);
    box->open();
    box->type("ab");
    EXPECT_EQ(textOfStrip(), shown);
    // A tap that closes the box does nothing beneath the strip. The next one does.
    panel->count = 0;
    tap({1250, 700});
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(textOfStrip(), "none");
    // With a strip the closing tap is swallowed, so the counts are 0 and then 1. Without one it
    // reaches the panel, and they are 1 and then 2.
    EXPECT_EQ(panel->count, shown == std::string("none") ? 1 : 0);
    tapAgain();
    EXPECT_EQ(panel->count, shown == std::string("none") ? 2 : 1);
  }
  const Phone phone;
  box->setPosition(300, 300);
  box->open();
  // The strip hangs in the scene and not in the panel, so it has to be taken away when the box
  // leaves the stage.
  listener->removeFromParent();
  EXPECT_EQ(textOfStrip(), "none");
}
