/*
 * Shows the guild's tree with its growth, the pause between waterings and a button for watering or
 * for the reward. The first record comes through `initData` and each answer to a watering through
 * `updateUIWithData`; both hand their numbers to `show`, which decides on the button. `blocked_`
 * is set by a watering and cleared by the end of the countdown or, when no answer comes, by a
 * timer. `rewardTaken_` comes from the record and is set once the reward has arrived.
 */
#include "module/BangPai/tree/QNBangPaiTree.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/GuildTexts.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/model/GlobalParam.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;
using namespace QNParts;
using namespace Quen::Msg;

namespace {

constexpr Size kSideSize{220, 603};
constexpr uint32_t kFullAfterWatering = 100;  // the answer to a watering counts in percent, whatever the table says

void addExplanations(Node* side) {
  constexpr float kHeight = 131;
  const Font font{18, colors::kYellow, {kSideSize.width - 20, kHeight}, HAlign::Left, VAlign::Center};
  label(side, say("girlPetInstruction"), {24, colors::kGold}, {{10, kSideSize.height - 10}, kTopLeft});
  // The three texts hang from 553, 422 and 291, each 131 high, so the last ends at 160, above the
  // button that starts at 70.
  float y = kSideSize.height - 50;
  for (const char* key : {"shenshushuomingone", "shenshushuomingtwo", "shenshushuomingthree"}) {
    Label* text = label(side, "    " + say(key), font, {{10, y}, kTopLeft});
    if (Sprite* line = picture(text, "spreatorLine.png", {})) line->setColor({226, 192, 128});
    y -= kHeight;
  }
}

}  // namespace

bool QNBangPaiTree::init() {
  frames::load("UI/BangPai/Tree/waterAni.plist");
  background_ = addBackground("UI/BangPai/Tree/treeBg.jpg", kBackground);
  // The background and what `addSide` makes are used later without a check, so `init` fails
  // without them. The growth label may be missing, and `show` allows for that.
  if (!background_ || !addSide()) return false;
  Sprite* plate = picture(background_, "grow.png", {{27, 580}, kCorner, 0, kGrowthPlate});
  growth_ = label(plate, "", {24, colors::kGold, {177, 35}}, {{27, 5}, kCorner, 0, kGrowth});
  if (growth_) growth_->setFont(QNLabelTTF::kArtFont);

  QNFigureLayer* closeButton = add(background_, QNFigureLayer::create(), {.z = 1});
  closeButton->setCloseButton({this, &QNBangPaiTree::closeAndReturn}, QNMenu::kPriority);
  if (QNModel::breakIf(closeButton->getChildren().empty())) return false;  // there would be no way out
  QNLayout::childLayerAutoScale(this);
  // The others may have finished it meanwhile.
  notifications::observe(news::kRefused + std::to_string(CS_MSG_GUILD_TREE_WATER), {this, &QNBangPaiTree::lookAgain});
  setTouchPriority(79);
  setTouchEnabled(true);
  return true;
}

bool QNBangPaiTree::addSide() {
  NineSlice* side =
      stretched(background_, "grayBg.png", kSideSize, {{getContentSize().width - 31, 34}, {1, 0}, 0, kSide});
  if (!side) return false;
  // A border of 10 on each side keeps its shape while the middle is stretched: a picture of 50 by
  // 50 has a middle of 30 by 30.
  const Size original = side->getOriginalSize();
  side->setInsets({10, 10, original.width - 20, original.height - 20});
  addExplanations(side);

  const float middle = kSideSize.width / 2;
  label(side, say("lengqueshijian"), {18, colors::kRed}, {{0, 30}});
  countDown_ =
      add(side, QNCountDownLabel::create(0, QNCountDownLabel::COUNTDOWN_HOURS), {{middle, 30}, kFoot, 0, kCountDown});
  waterButton_ = button(side, {.picture = "UI/common/button3.png", .caption = say("jiaoshui")},
                        {this, &QNBangPaiTree::water}, {{middle, 70}, kFoot, 0, kWater});
  // Takes the same place as the watering button. It is hidden below until `show` makes one of the
  // two visible.
  rewardButton_ = button(side, {.picture = "UI/common/button3.png", .caption = say("lingqu")},
                         {this, &QNBangPaiTree::takeReward}, {{middle, 70}, kFoot, 0, kReward});
  if (!countDown_ || !waterButton_ || !rewardButton_) return false;
  countDown_->setColor(colors::kRed);
  countDown_->timeEndCallback({this, &QNBangPaiTree::timeEndCallBack});
  rewardButton_->setVisible(false);
  return true;
}

float QNBangPaiTree::getRemainTime(int64_t lastWatering) {
  if (guildTexts::daysSince(lastWatering) > 0) return 0;
  // With a pause of 7200 seconds, a watering 1800 seconds ago leaves 5400, which is 1.5 hours. The
  // clamp keeps the result between nothing and the full pause, even if the server's time is still
  // behind the watering's.
  const int64_t pause = globalParam::number("GuildWaterCdSeconds");
  const int64_t passed = std::clamp<int64_t>(QNTime::getServerTime() - lastWatering, 0, pause);
  return static_cast<float>(pause - passed) / 3600;
}

void QNBangPaiTree::show(uint32_t growth, uint32_t fullGrowth, int64_t lastWatering) {
  // The growth may pass the full value, so the comparison isn't for equality. A grown tree needs
  // no more water, and its countdown is set to 0.
  const bool grown = growth >= fullGrowth;
  if (growth_) growth_->setText(QNFormat::text("%s %d/%d", say("chengzhangdu"), growth, fullGrowth));
  countDown_->setTime(grown ? 0 : static_cast<double>(getRemainTime(lastWatering)));
  waterButton_->setVisible(!grown);
  rewardButton_->setVisible(grown);
}

void QNBangPaiTree::initData(const QNGuildTreeInfo* info) {
  if (QNModel::breakIf(!info)) return;
  rewardTaken_ = info->message().hasrewarded();
  show(info->message().growth(), globalParam::number("MaxGuildTreeGrowth"), info->message().lastwatertime());
}

// --- watering

void QNBangPaiTree::water() {
  // Reads the old value and blocks in one step: the first tap sends the request, and further taps
  // only bring the message until `timeEndCallBack` runs.
  if (std::exchange(blocked_, true)) {
    tell(say("jiaoshuitips"));
  } else {
    guildRequests::water();
    scheduleOnce(&QNBangPaiTree::timeEndCallBack, patience::kSeconds);  // in case the server refuses
  }
}

void QNBangPaiTree::lookAgain() {
  if (!isClosing()) guildRequests::tree();
}

void QNBangPaiTree::updateUIWithData(const GuildTreeWaterRsp& answer) {
  // The timer started in `water` would otherwise lift the block in the middle of the new pause.
  unschedule(&QNBangPaiTree::timeEndCallBack);
  blocked_ = true;  // the last countdown may have ended while the request was on its way
  show(answer.growth(), kFullAfterWatering, answer.lastwatertime());
  QNMessageBox* box = tell(QNFormat::text(say("clickWaterTips"), answer.growth(), answer.guildexpreward(),
                                          guildTexts::rewards(answer.itemreward())));
  // The rain waits until the player confirms the message.
  if (box) box->setOkCallback({this, &QNBangPaiTree::playAni});
}

void QNBangPaiTree::playAni() {
  QNCommonObject* rain = QNCommonObject::create("waterAni", "UI/BangPai/Tree");
  if (QNParts::put(background_, rain, {middleOf(background_), kMiddle})) rain->playDefaultAni(true);
}

// --- the reward

void QNBangPaiTree::takeReward() {
  // Two guards against asking twice: the flag once the reward has been taken, the pending request
  // while its answer is still on the way.
  if (rewardTaken_) {
    tell(say("getAwardTips"));
  } else if (!Quen::isPending(CS_MSG_GUILD_TREE_REWARD_GET)) {
    guildRequests::treeReward();
  }
}

void QNBangPaiTree::getAwardFinish(const GuildTreeRewardGetRsp& answer) {
  rewardTaken_ = true;
  tell(QNFormat::text(say("chenggonglinqu"), guildTexts::rewards(answer.itemreward())));
}
