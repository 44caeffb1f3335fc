/*
 * Checks which buttons the three menu bars show as the story goes on, how guide steps and icon
 * names map to buttons, and which numbers a group shows. The story is given either directly, as a
 * number to setOpenMenuArray, or through a received task list that leads the menus to open. Bars
 * have fixed slots: a closed feature leaves MENU_EMPTY in its place, so the others keep their
 * position.
 */
#include "TasksTest.h"

namespace {

class Menus : public TasksTest {
 protected:
  using Slots = QNMenuManager::Slots;
  static constexpr uint32_t kNone = MENU_EMPTY;
};

TEST_F(Menus, BeginAlmostEmpty) {
  EXPECT_EQ(menus().getMenu(MENU_TOP), Slots(12, kNone));
  // Eight slots with two buttons: getMenuCount counts what is filled, not the length of the bar.
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM), (Slots{1, kNone, kNone, kNone, kNone, kNone, kNone, 11}));
  EXPECT_EQ(menus().getMenu(MENU_RIGHT), (Slots{kNone, kNone, 30, kNone, kNone}));
  EXPECT_EQ(menus().getMenuCount(MENU_BOTTOM), 2u);
  EXPECT_EQ(menus().getMenuCount(MENU_RIGHT), 1u);
  EXPECT_EQ(menus().getButtonStatus(112), BUTTON_LOCKED);
  EXPECT_EQ(menus().getButtonStatus(104), BUTTON_WITHOUT_STATUS);
  menus().setOpenMenuArray(0);
  EXPECT_EQ(menus().getMenuCount(MENU_BOTTOM), 2u);
}

TEST_F(Menus, OpenWithTheStory) {
  menus().setOpenMenuArray(4);
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM), (Slots{1, 2, 3, 4, kNone, kNone, kNone, 11}));
  EXPECT_EQ(menus().getMenuCount(MENU_BOTTOM), 5u);
  menus().setOpenMenuArray(8);
  EXPECT_EQ(menus().getMenuCount(MENU_TOP), 1u) << "the role's; features without a button take no slot";
  EXPECT_TRUE(menus().getComposeMenu(148).empty());

  menus().setOpenMenuArray(24);
  EXPECT_EQ(menus().getMenu(MENU_RIGHT), (Slots{28, 29, 30, kNone, kNone}));
  EXPECT_EQ(menus().getComposeMenu(148), (std::vector<uint32_t>{108, 109}));
  EXPECT_EQ(menus().getComposeMenu(147), std::vector<uint32_t>{127});
  EXPECT_EQ(menus().getComposeMenu(149), std::vector<uint32_t>{105});

  menus().setOpenMenuArray(30);
  EXPECT_EQ(menus().getMenu(MENU_TOP), (Slots{0, kNone, 8, kNone, 19, kNone, kNone, 24, kNone, kNone, kNone, kNone}));
  EXPECT_EQ(menus().getMenu(MENU_BOTTOM), (Slots{1, 2, 3, 4, 9, 32, 33, 11}));
  EXPECT_EQ(menus().getComposeMenu(147), (std::vector<uint32_t>{127, 126}));
}

TEST_F(Menus, KnowWhereAFeatureHasItsButton) {
  struct Case {
    uint32_t step;
    uint32_t type, slot;
    QN_MENU_POS position;
    uint32_t composeTag;
  };
  // Put into type before each call, as a value no known step here gives. Steps 321 and 7 leave it
  // at 12, which shows that the reference is not written for them; step 220 does write 0, although
  // it has no place in a bar.
  constexpr uint32_t kAsBefore = 12;
  const Case cases[] = {{230, 29, 1, MENU_RIGHT, 109},    {291, 24, 7, MENU_TOP, 0},     {906, 3, 2, MENU_BOTTOM, 0},
                        {921, 1, 0, MENU_BOTTOM, 0},      {187, 35, 6, MENU_TOP, 0},     {220, 0, 0, MENU_NOWHERE, 0},
                        {321, kAsBefore, 0, MENU_TOP, 0}, {7, kAsBefore, 0, MENU_TOP, 0}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.step);
    uint32_t type = kAsBefore;
    EXPECT_EQ(QNMenuManager::getMenuIndexByGuidesStep(one.step, type), one.slot);
    EXPECT_EQ(type, one.type);
    EXPECT_EQ(QNMenuManager::getMenuPosType(one.step), one.position);
    EXPECT_EQ(QNMenuManager::getMenuTagByStep(one.step), one.composeTag);
  }
  uint32_t tag = 5;
  for (const uint32_t type : {13U, 36U, 99U}) EXPECT_EQ(QNMenuManager::getMenuIconName(type, tag), "");
  EXPECT_EQ(tag, 5u);
  EXPECT_EQ(QNMenuManager::getMenuIconName(MENU_STRENGTHEN, tag), "qianghuaBtn.png");
  EXPECT_EQ(tag, 20019u);
}

TEST_F(Menus, LetIconsComeAndGo) {
  menus().setTopMenuArray(MENU_FORTUNE, true);
  menus().setTopMenuArray(MENU_FORTUNE, true);
  EXPECT_EQ(menus().getMenuCount(MENU_TOP), 1u);
  EXPECT_EQ(menus().getMenu(MENU_TOP)[7], MENU_FORTUNE);
  // Mall and fortune share slot 7 of the top bar. The first to come keeps it, and taking away the
  // mall must not clear the fortune button.
  menus().setTopMenuArray(MENU_MALL, true);
  menus().setTopMenuArray(MENU_MALL, false);
  EXPECT_EQ(menus().getMenu(MENU_TOP)[7], MENU_FORTUNE) << "the slot was taken";
  menus().setTopMenuArray(MENU_FORTUNE, false);
  menus().setTopMenuArray(MENU_EMPTY, false);
  EXPECT_EQ(menus().getMenuCount(MENU_TOP), 0u);
}

TEST_F(Menus, AGroupCountsWhatIsOpenInIt) {
  // Numbers are 10 plus the last digit of the tag, so 127 gets 17 and 126 gets 16. Group 147 then
  // shows 17, not 33, because 126 is not open yet; group 150 gains the 13 of 123 when the last
  // task comes.
  for (const uint32_t tag : {105, 109, 110, 123, 126, 127, 106}) menus().setOnMenuIconNum(tag, 10 + tag % 10);
  EXPECT_EQ(menus().getOnMenuIconNum(127), 17);
  EXPECT_EQ(menus().getOnMenuIconNum(106), 0) << "never has a number";

  receiveAcceptable({101102201});
  EXPECT_EQ(menus().getOnMenuIconNum(147), 17);
  EXPECT_EQ(menus().getOnMenuIconNum(148), 19);
  EXPECT_EQ(menus().getOnMenuIconNum(149), 0);
  EXPECT_EQ(menus().getOnMenuIconNum(150), 0);
  receiveAcceptable({kLast});
  EXPECT_EQ(menus().getOnMenuIconNum(150), 13);
}

}  // namespace
