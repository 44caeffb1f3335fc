// Pictures of the message box in all its forms and of the widgets, to be looked at, in windows of two shapes.

#include "QNMessageBox.h"
#include "SamplePanel.h"
#include "engine/draw/Sprite.h"
#include "module/common/buttons/QNRadioMenu.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "support/Ink.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

class KitPictures : public PanelWindowTest {
 protected:
  // The town is just a backdrop, so without its picture the boxes are shown on the bare scene.
  KitPictures() {
    Sprite* town = Sprite::create("battleField/battle1000.jpg");
    if (!town) return;
    mainScene->addChild(town, -1);
    const Size window = GetParam();
    town->setPosition(window.width / 2, window.height / 2);
    // Width and height are scaled apart, so the picture fills both window shapes exactly, though
    // its proportions change.
    town->setScale(window.width / town->getContentSize().width, window.height / town->getContentSize().height);
  }

  // Each box as a player first sees it, once it has popped in.
  void show(const std::string& name, QNMessageBox* box) {
    // A failed ASSERT leaves only show, so the test goes on with the next box.
    ASSERT_TRUE(box) << name;
    box->showOn(mainScene, 20013);
    run(0.5);
    picture("box-" + name);
    // A form without a plate is pictured but not measured.
    if (Node* plate = box->getChildByTag(QNMessageBox::kPlate)) {
      EXPECT_GT(inkOf(plate), 20'000) << name;
    }
    box->removeFromParent();
    // The grey layer is a child of the main scene and not of the box. Left there, it would darken
    // the next picture.
    mainScene->removeChildByTag(QNLayout::kGreyLayerTag);
  }

  // Base classes are built before members, so KitTest has already made the model when this reads
  // from it.
  const std::string tips = model->getString("tips");
};

TEST_P(KitPictures, EveryMessageBox) {
  show("ok", QNMessageBox::create(tips, model->getString("disconnected")));

  QNMessageBox* question = QNMessageBox::create(tips, model->getString("isExitGame"));
  // The empty callbacks are enough here, as the buttons are looked at and not tapped.
  question->setYesNoCallback({}, {});
  show("yes-no", question);

  std::string longText = "仓库里还有三十二件装备、十七颗宝石和一百零五瓶丹药没有整理。";
  show("long", QNMessageBox::create(tips, longText + longText + longText + "现在整理吗？"));
  show("title", QNMessageBox::create("恭喜升级"));

  // The flag is used twice: false gives a close button and no dimming, true gives dimming and no
  // close button.
  const auto guideStep = [&](bool dimmed) {
    return QNMessageBox::create(Sprite::create("gameUI/newGuide/stepBox.png"),
                                Sprite::create("gameUI/newGuide/newGuidebutton.png"), "新功能",
                                "点击下面的按钮，打开背包。", !dimmed, dimmed, QNBOX_MODAL);
  };
  show("guide-step", guideStep(false));
  show("guide-step-dimmed", guideStep(true));
  show("guide-item", QNMessageBox::create(Sprite::create("gameUI/newGuide/stepBox.png"),
                                          Sprite::create("gameUI/newGuide/newGuidebutton.png"), "",
                                          "装上#FFC040青锋剑#FFFFFF，战斗力更高！", true, false, QNBOX_CLOSE_OUTSIDE));
  show("girl",
       QNMessageBox::createGirlGuide("背包", "新得到的装备都在#FFC040背包#FFFFFF里。打开看看，把更好的穿上吧！", {}));
  // The type is spelled out because it is what picks this form of create.
  show("welcome", QNMessageBox::create(Callback<>()));

  QNMessageBox* icon = QNMessageBox::create(tips, "获得新的物品！");
  icon->setIconAndDescribe(Sprite::create("panelkit/public/tubiaokuang_xiao.png"), "青锋剑", {120, 220, 120});
  show("icon", icon);
  QNMessageBox* trade = QNMessageBox::create(tips, "用铜钱换元宝吗？");
  trade->createItmeIcon(Sprite::create("UI/common/coin.png"), Sprite::create("UI/common/gold.png"));
  show("items", trade);
}

TEST_P(KitPictures, Widgets) {
  Sprite* window = Sprite::create("panelkit/public/dadi.png");
  window->setPosition(320, 440);
  board->addChild(window);
  QNFigureLayer* frame = QNFigureLayer::create();
  window->addChild(frame);
  frame->setItems(QNFIGURE_BIG);
  // Measured before the close button joins the frame, so that the corners alone have to reach the
  // number.
  EXPECT_GT(inkOf(frame), 600) << "four thin corners";
  frame->setCloseButton({}, -128);

  QNGradualFont* title = QNGradualFont::createTitle("仙侠奇缘 2048");
  title->setPosition(320, 565);
  board->addChild(title);
  EXPECT_GT(inkOf(title->getSprite()), 3000) << "its letters, without their shadow";
  const char* const fills[] = {"fonts/battlePowerFontBG.png", "fonts/skillNameFontBg.png"};
  // The two rows lie 55 apart, at heights 500 and 445.
  for (int i = 0; i < 2; ++i) {
    QNGradualFont* text = QNGradualFont::create(fills[i], "战斗力 +1234", QNLabelTTF::kArtFont, 36, 1);
    text->setPosition(320, 500.0f - 55.0f * static_cast<float>(i));
    board->addChild(text);
  }
  Label* shadowed = Label::create("阴影文字 Shadow", QNLabelTTF::kPlainFont, 26);
  shadowed->setPosition(320, 385);
  board->addChild(shadowed);
  QNLabelTTF::addShadow(shadowed);
  Label* black = Label::create("黑影文字 Shadow", QNLabelTTF::kArtFont, 32);
  black->setPosition(320, 335);
  board->addChild(black);
  QNLabelTTF::addBlackShadow(black);

  // Buttons at rest, pressed and disabled.
  for (int i = 0; i < 3; ++i) {
    // The three menus stand at x 780, 970 and 1160.
    QNMenu* menu = QNMenu::createWithMenuItem("panelkit/public/gonggonganniu.png", "", "确定", {});
    menu->setPosition(780.0f + 190.0f * static_cast<float>(i), 620);
    board->addChild(menu);
    // This sets the pressed look directly, without a finger, so all three states fit in one
    // picture.
    if (i == 1) menu->getQNMenuItem()->selected();
    if (i == 2) menu->getQNMenuItem()->setEnabled(false);
  }
  // The items are kept in this list because the badge, the effect and the press below need them
  // after the menu is built.
  std::vector<MenuItem*> tabs;
  for (const char* text : {"装备", "宝石", "材料"}) {
    tabs.push_back(QNMenuItem::create("panelkit/public/tab.png", "panelkit/public/tab_xuan.png", text, {}));
  }
  Quen::QNRadioMenu* tabMenu = Quen::QNRadioMenu::createWithArray(tabs);
  // The gap has to be known before orderMenuItemByDefault places the tabs.
  tabMenu->setInterval(6);
  tabMenu->setPosition(0, 0);
  tabMenu->orderMenuItemByDefault({780, 520});
  board->addChild(tabMenu);

  QNLayout::playNotifyTips("获得铜钱 500", mainScene, 20100, {34, 205, 0});
  model->initSelectedRole();
  // The count 12 is stored under the icon number 105 first, since AddNumForMenuIcon is given that
  // number and not the count.
  model->getMenuManager()->setOnMenuIconNum(105, 12);
  QNLayout::AddNumForMenuIcon(tabs[2], 105, {150, 60}, false);
  QNLayout::AddMenuEffectForMenuIcon(tabs[0], 1);
  run(0.6);
  // The finger isn't lifted before the picture is taken, so the middle tab is seen as a press
  // leaves it.
  press(middleOf(tabs[1]));
  run(0.1);
  picture("buttons-and-titles");
}

TEST_P(KitPictures, Panel) {
  // SamplePanel reads this file in its init, so it must be written before create.
  write("panelkit/sample.json", kSampleLayout);
  SamplePanel* panel = SamplePanel::create(3);
  ASSERT_TRUE(panel);
  panel->put(18, Sprite::create("UI/common/gold.png"), 3);
  // The layout starts the bar at 40, so a picture with 70 shows that the call reached it.
  panel->setPercent(19, 70);
  panel->showOn(mainScene, 20040);
  run(0.4);
  picture("panel");
  // A sample of the tags from the layout: one picture, three labels and three buttons.
  for (const int tag : {10001, 11001, 20001, 21001, 12001, 13001, 14001}) EXPECT_TRUE(panel->getWidget(tag)) << tag;
}

// Index 0 is named Wide and the rest Square. Test names must be unique, so a third size would need
// a name of its own here.
INSTANTIATE_TEST_SUITE_P(Windows, KitPictures, ::testing::Values(Size{1280, 720}, Size{1280, 960}),
                         [](const auto& shape) { return shape.index == 0 ? "Wide" : "Square"; });

}  // namespace
