/*
 * Builds the bonus button from its layout and a row of the buff table, and the small plate that
 * explains it. The panel listens for touches beside its own button, and `button_` is asked whether
 * a touch is meant for it. Each frame `update` tells `button_` when something covers the panel.
 * The plate has no part in this.
 */
#include "module/battle/worldBoss/QNBufState.h"

#include "QNModel.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/TouchWalk.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/model/QNPbDictListController.h"

using namespace engine;

namespace {

constexpr int kCaption = 20225;
constexpr int kOfCopper[] = {20223, 20220};
constexpr int kOfGold[] = {20271, 20272};
constexpr int kButtonPriority = 50;

}  // namespace

QNBufState* QNBufState::create(uint32_t kind, Callback<Node*> onTap) {
  return makeInit<QNBufState>(kind, std::move(onTap));
}

bool QNBufState::init(uint32_t kind, Callback<Node*> onTap) {
  if (!load("panelkit/gongjibaba.json", Fit::Parent, kLayoutTag, 1)) return false;
  setContentSize({100, 130});
  getLayout()->initJsonMenuInfo(kButton, std::move(onTap), kButtonPriority);
  // One off the button's own, so the two never share a priority.
  setTouchPriority(kButtonPriority - 1);
  setTouchEnabled(true);
  scheduleUpdate();

  const auto table = QNPbDictListController::createWithPdbAndHash("xml/buff_External.pbd");
  const std::string caption = table ? table->getChildCCStringValueForKey(kind, "buttondescribe") : "";
  // Without its caption the button is not made at all, so `create` may fail and callers must
  // expect that.
  if (QNModel::breakIf(caption.empty() || !getWidget(kCaption))) return false;
  setText(kCaption, caption);
  // Any kind but `kForCopper` gets the widgets for gold.
  for (const int tag : kind == kForCopper ? kOfCopper : kOfGold) {
    if (QNModel::breakIf(!getWidget(tag))) return false;
    setShown(tag, true);
  }
  return true;
}

// A window's button may lie above this one, which asks nothing.
bool QNBufState::onTouchBegan(const Touch& touch) { return isTouched(touch) && !button_.isMeant(); }

// Windows stand in the middle of the screen: one that covers a part of the button also covers this corner.
void QNBufState::update(float /*seconds*/) {
  // Tried with a touch at the panel's own origin, turned into window coordinates.
  if (!TouchWalk::isOffered(*this, {.location = toWindow({})})) button_.changed();
}

bool QNBufTips::init(const std::string& text) {
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, 18);
  NineSlice* plate = NineSlice::create("panelkit/public/tipsdi.png");
  if (QNModel::breakIf(!label || !plate)) return false;
  label->setColor(colors::kYellow);
  label->setAnchor({0, 0});
  label->setPosition(5, 5);
  addChild(label, 2);
  // The label stands at 5, 5 by its corner, so 10 more each way leaves a margin of 5 all round: a
  // text of 120 by 20 gets a plate of 130 by 30.
  plate->setContentSize({label->getContentSize().width + 10, label->getContentSize().height + 10});
  addChild(plate, 1);
  setContentSize(plate->getContentSize());
  return true;
}
