// Pictures of the shared dialogs, to be looked at, in windows of two shapes.

#include "DialogsTest.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/dialogs/QNCommonCount.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/common/text/QNGradualFont.h"
#include "module/countdown/QNCountDownLayer.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNGoldAndCopperLayer.h"
#include "module/viewer/QNPayMessage.h"
#include "support/Ink.h"
#include "support/game/Looking.h"

using namespace engine;

namespace {

// Draws the shared dialogs over a town picture and keeps each result as an image for a person to
// look at. Every test runs once per window size in the list at the end, so layouts are seen in a
// wide and a narrower shape. Tests put the role and bag in the wanted state, open the dialog, let
// it come to rest and then call picture. Few checks are made by code: that dialogs open, and for
// awards that title and window are not blank.
class DialogPictures : public DialogsTest, public testing::WithParamInterface<Size> {
 protected:
  DialogPictures() : DialogsTest(GetParam()), surface_(GetParam()) {
    Sprite* town = Sprite::create("battleField/battle1000.jpg");
    const Size window = GetParam();
    town->setPosition(window.width / 2, window.height / 2);
    // Each axis has its own scale, so the picture fills the window without borders, at the price
    // of some distortion in one of the shapes.
    town->setScale(window.width / town->getContentSize().width, window.height / town->getContentSize().height);
    mainScene->addChild(town, -1);
  }
  static void picture(const std::string& name) { keepPicture("dialogs-" + name); }
  static void expectWindowWithTitle(Node* dialog) {
    const auto* title = findFirst<QNGradualFont>(dialog);
    ASSERT_TRUE(title);
    // Rough lower bounds: they notice a title or window that was not drawn, not one drawn wrongly.
    EXPECT_GT(inkOf(title->getSprite()), 1000);
    EXPECT_GT(inkOf(dialog), 100'000);
  }

 private:
  Surface surface_;
};

const std::vector<CltBattleResult> kAwards = {{3, 0, 12000}, {1, 10131, 1}, {2, 2201, 1},
                                              {4, 0, 50000}, {2, 4221, 1},  {11, 0, 20}};

}  // namespace

TEST_P(DialogPictures, Awards) {
  for (const size_t count : {1u, 2u, 3u, 6u}) {
    // Takes the first count awards, so no count may exceed the six in kAwards, or the end iterator
    // would lie outside it.
    const std::vector<CltBattleResult> awards(kAwards.begin(), kAwards.begin() + static_cast<ptrdiff_t>(count));
    QNCommonAward* dialog = show(
        QNCommonAward::create(count == 3 ? AWARD_BOX_LOCKED : AWARD_BOX, model->getString("worldBossAward"), awards));
    ASSERT_TRUE(dialog);
    picture("awards-" + std::to_string(count));
    expectWindowWithTitle(dialog);
    dialog->remove();
  }
}

TEST_P(DialogPictures, AwardList) {
  QNAwardList::Awards awards;
  for (const CltBattleResult& award : kAwards) {
    Quen::Msg::SingleAwardItem& item = awards.emplace_back();
    item.set_type(award.type);
    item.set_itemcfgid(award.id);
    item.set_count(award.count);
  }
  ASSERT_TRUE(show(QNAwardList::create(awards)));
  picture("award-list");
}

TEST_P(DialogPictures, ItemInfo) {
  for (const uint32_t pills : {0u, 12u}) {
    setBag(3, pills);
    QNItemInfo* info = show(QNItemInfo::create(kPill, {}));
    ASSERT_TRUE(info);
    info->setDescribe("服下可恢复二十点体力，打坐时服用，效果更好，每天最多可以服用五颗。", "浇灌后果实立刻成熟");
    step();
    picture(pills > 0 ? "item-use" : "item-buy");
    info->remove();
  }
}

TEST_P(DialogPictures, Paying) {
  model->payMessage->check(PAY_TREE, 50, board, {}, "升级神树");
  // check opens its box without going through show, so the wait for it to settle has to be made
  // here.
  run(0.5);
  picture("pay");
  boxOn(board)->removeFromParent();
  // 500 pills at 10 gold come to 5000, against the role's 100, so this is the box for too little
  // gold. The first box was taken away unanswered to keep it out of this picture.
  model->payMessage->check(PAY_TREE, 0, board, {}, "", {{kPill, 500}});
  run(0.5);
  picture("pay-short");
}

TEST_P(DialogPictures, CountsAndCountdowns) {
  Sprite* window = Sprite::create("panelkit/public/dadi.png");
  window->setPosition(900, 400);
  board->addChild(window);
  for (const int type : {1, 2}) {
    QNCommonCount* count = QNCommonCount::create(type);
    count->setMinValue(20);
    count->setPosition(type == 1 ? 720.0f : 1000.0f, 430);
    board->addChild(count);
  }
  float y = 360;
  for (const QN_PROPERTY_TYPE property : {PROPERTY_GOLD, PROPERTY_COPPER}) {
    QNGoldAndCopperLayer* money = QNGoldAndCopperLayer::create(property, true, COUNT_POINT, true);
    money->setShadow(true);
    money->setPosition(720, y);
    y -= 45;
    board->addChild(money);
  }
  QNCountDownLabel* label = QNCountDownLabel::create(20, QNCountDownLabel::COUNTDOWN_TIME_OF_DAY);
  label->setPosition(720, 270);
  board->addChild(label);

  for (size_t i = 1; i <= 3; ++i) {
    // 0.0001 hours is 0.36 seconds, so the timer 2001 is over when the picture is taken, and
    // finished and running timers are seen side by side.
    const std::vector<QNCountDownLayer::Timer> all = {
        {2000, "GirlBtn.png", 1}, {2001, "lixianguajiBtn.png", 0.0001}, {2002, "shenshuBtn.png", 12}};
    QNCountDownLayer* layer = QNCountDownLayer::create({all.begin(), all.begin() + static_cast<ptrdiff_t>(i)});
    // Unlike the board, mainScene is laid out in window points, so design distances must be
    // multiplied by the rate here.
    layer->setPosition(40 * QNLayout::getRate(), static_cast<float>(i) * 160 * QNLayout::getRate());
    mainScene->addChild(layer);
  }
  // More than a second, because a new countdown label has no text until the next second comes.
  run(2.5);
  picture("counts");
}

INSTANTIATE_TEST_SUITE_P(Windows, DialogPictures, testing::Values(Size{1280, 720}, Size{1280, 960}), nameOfWindow);
