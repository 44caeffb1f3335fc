/*
 * Fills the panel with the gains for the role's level, the two costs and the prayers left, sends
 * the prayer the player picks and shows how it ended. It opens with the count that `QNJiShenData`
 * holds; later counts come from there through `show` and `updateCount`. `left_` follows those
 * counts alone, so a prayer under way has not lowered it yet.
 */
#include "module/jishen/QNJiShen.h"

#include <utility>

#include "Hub.h"
#include "QNPbController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/jishen/QNJiShenData.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"

using namespace engine;

namespace {

constexpr int kLayout = 1000;
constexpr int kCopperGain = 20121;
constexpr int kExperienceGain = 20115;
constexpr int kVipLevel = 20137;
constexpr GuidePointer kPrayGuide{292, 20140, false};
constexpr GuidePointer kCloseGuide{293, 20142, false};

}  // namespace

bool QNJiShen::init() {
  if (!load("panelkit/jishen.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNJiShen::leave}, {kForCopper, kForExperience, &QNJiShen::pray}});
  // Must come before `show`, which writes both costs as 0 while the guide's prayer is still to be
  // made.
  isGuided_ = kPrayGuide.showIfBegun(this, getButton(kForCopper));
  return show(shrine().getWorshipCount()) && setModal(80, kClose);
}

bool QNJiShen::show(uint32_t left) {
  left_ = left;
  const auto gains = QNPbDictListController::createWithPdbAndHash("xml/WorshipAward.pbd");
  const auto costs = QNPbDictListController::createWithPdbAndHash("xml/Zhaocai.pbd");
  const QNPbdRow* gain = gains ? gains->getDict(ownRole::number(ROLE_LEVEL)) : nullptr;
  if (QNModel::breakIf(!gain || !costs)) return false;
  setText(kCopperGain, gain->getString("AwardValue1"));
  setText(kExperienceGain, gain->getString("AwardValue2"));
  const auto costOf = [&](QNJiShenData::Wish wish) {
    return isGuided_ ? 0 : costs->getChildUintValueForKey(wish, "Gold");
  };
  setNumber(kCopperCost, costOf(QNJiShenData::kForCopper));
  setNumber(kExperienceCost, costOf(QNJiShenData::kForExperience));
  setNumber(kVipLevel, ownRole::number(ROLE_VIP_LEVEL));
  setNumber(kLeft, left_);
  return true;
}

void QNJiShen::pray(int tag) {
  // One prayer at a time, so `gainText_` still belongs to the answer that comes next.
  if (Quen::isPending(Quen::Msg::CS_MSG_WORSHIP)) return;
  if (left_ == 0) return notice::show("maxJishenCount", this);
  const bool forCopper = tag == kForCopper;
  // The gain is noted before the answer comes: the experience may bring a new level, which shows other gains.
  const Label* gain = find<Label>(forCopper ? kCopperGain : kExperienceGain);
  gainText_ =
      QNFormat::text(say(forCopper ? "jishenchenggongtongbi" : "jishenchenggongexp"), gain ? gain->getText() : "");
  shrine().reqJishen(forCopper ? QNJiShenData::kForCopper : QNJiShenData::kForExperience);
  // The flag falls before `show` runs, so the table's costs replace the zeros. The count goes in
  // unchanged, since the answer has yet to come.
  if (std::exchange(isGuided_, false)) show(left_);  // the next one costs
  if (!forCopper) return;
  kPrayGuide.hide(this);
  kCloseGuide.showIfBegun(this, getButton(kClose));
}

void QNJiShen::updateCount(bool isGranted, uint32_t count) {
  if (!isGranted) return notice::show("jishenshibai", this);
  // The new count and gains are drawn first; the box then tells the gain noted when the prayer was
  // sent.
  show(count);
  if (!gainText_.empty()) QNParts::tipsBox(this, gainText_);
}

void QNJiShen::leave() {
  shrine().showWorshipCount();
  remove();
}

void QNJiShen::onExit() {
  QNPanel::onExit();
  const QNModel* model = QNGlobal::model();
  // The model may be gone when the panel leaves the scene, so it is checked before a new count is
  // asked for.
  if (model && model->getJiShenData()) shrine().reqJiShenCount();
}
