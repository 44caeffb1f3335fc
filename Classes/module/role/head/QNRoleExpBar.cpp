/*
 * Shows experience as a share of what the next level needs, on a bar that moves there by
 * animation. News of experience or level goes through `updateSoon`, which may wait a little, to
 * `updateExpCallBack`, which compares the values with `need_` and `exp_`, stores them and starts
 * the animation. While `filling_` is set new values are passed over, and the end of the animation
 * calls `updateSoon` to catch up with them.
 */
#include "module/role/head/QNRoleExpBar.h"

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Actions.h"
#include "module/common/panel/QNParts.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr int kFillAction = 501;
constexpr float kFillTime = 0.2f;
constexpr float kUntilExp = 1;

uint32_t getNeed() { return roles().getExpToUpgrade(hub().getRoleId(), 0); }

}  // namespace

bool QNRoleExpBar::init() {
  const Sprite* track = QNParts::picture(this, "ExpBarBottom.png", {.at = {0, 1}});
  const Sprite* cover = QNParts::picture(this, "ExpBarCover.png", {.at = {0, 1}, .z = 3});
  Sprite* fill = Sprite::createWithFrame("ExpBar.png");
  if (QNModel::breakIf(!track || !fill || !cover)) return false;
  setContentSize(track->getContentSize());
  bar_ = QNParts::add(this, ProgressBar::create(fill), {.at = {44, 4}, .z = 2, .tag = kBarTag});
  bar_->setMiddle({0, 0});
  bar_->setChangeRate({1, 0});
  return true;
}

void QNRoleExpBar::onEnter() {
  Node::onEnter();
  for (const char* name : {news::kExp, news::kLevel}) notifications::observe(name, {this, &QNRoleExpBar::updateSoon});
  updateExpCallBack();
}

void QNRoleExpBar::onExit() {
  notifications::ignoreAll(this);
  Node::onExit();
}

// Level and experience are told one after the other, in either order: only both together mean something. With a new
// level and the old experience, the new one may still be on its way.
void QNRoleExpBar::updateSoon() {
  // If the need goes from 100 to 200 while the experience still reads 90, showing 45 percent at
  // once could be wrong, so the bar waits a second for the other half of the news.
  const bool mayFollow = getNeed() > need_ && ownRole::number(ROLE_EXP) == exp_;
  scheduleOnce(&QNRoleExpBar::updateExpCallBack, mayFollow ? kUntilExp : 0);
}

void QNRoleExpBar::updateExpCallBack() {
  if (filling_ || ownRole::number(ROLE_LEVEL) == 0) return;
  const uint32_t exp = ownRole::number(ROLE_EXP);
  const uint32_t need = getNeed();
  // What is already shown, or lies behind it, starts no animation; within a level the bar moves
  // only forwards.
  if (need < need_ || (need == need_ && exp <= exp_)) return;
  // At first `need_` is 0, and the first filling must not look like a gained level.
  const bool newLevel = need_ != 0 && need > need_;
  need_ = need;
  exp_ = exp;
  // There is nothing to divide by.
  if (need == 0) return;

  const float percent = static_cast<float>(exp) / static_cast<float>(need) * 100;
  // For a new level the bar first runs to its end and then starts again from 0.
  Action* fill =
      newLevel
          ? actions::sequence({actions::progressTo(kFillTime, 100), actions::progressFromTo(kFillTime, 0, percent)})
          : actions::progressTo(kFillTime, percent);
  const Callback<> filled(this, [this] {
    filling_ = false;
    updateSoon();  // more may have come meanwhile
  });
  filling_ = true;
  bar_->runAction(actions::sequence({fill, actions::call(filled)}), kFillAction);
}
