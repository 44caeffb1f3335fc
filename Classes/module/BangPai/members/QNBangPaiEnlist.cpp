/*
 * Two modal dialogs that gather input and pass it to `guildRequests`: one takes the conditions for
 * joining, the other a player's name. Each `init` creates the input widgets that the button's
 * handler reads later. Input that fails the check brings a message and leaves the dialog open;
 * otherwise the request goes out and the dialog removes itself without waiting for the answer.
 */
#include "module/BangPai/members/QNBangPaiEnlist.h"

#include "Hub.h"
#include "module/BangPai/GuildRequests.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNCommonCount.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/newrole/QNRoleCreate.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr int kPriority = 49;
// Lower than the 10 that the chooser allows: `save` sends 6, but at 7 it shows a notice and sends
// nothing.
constexpr uint32_t kHighestVipCondition = 6;

}  // namespace

// --- the conditions

bool QNBangPaiEnlistSet::init() {
  if (!load("panelkit/rumengtiaojian.json", Fit::Parent)) return false;
  setButtons({{kClose, &QNBangPaiEnlistSet::remove}, {kSave, &QNBangPaiEnlistSet::save}});
  level_ = addChooser(kLevel, 120, 1, 100, "biggerlevelTips");
  vip_ = addChooser(kVip, 190, 0, 10, "VipTips");
  // `save` uses both choosers without a check, so the dialog must not open when one is missing.
  return level_ && vip_ && setModal(kPriority, kClose);
}

QNCommonCount* QNBangPaiEnlistSet::addChooser(int tag, float y, int least, uint32_t most, const char* tooMuch) {
  QNCommonCount* chooser =
      add(getLayout(), QNCommonCount::create(QNCommonCount::COUNT_ROW), {{135, y}, kCorner, 11, tag});
  if (!chooser) return nullptr;
  chooser->setMinValue(least);
  chooser->setMaxLevel(most);
  chooser->setMessageContent(say(tooMuch));
  return chooser;
}

void QNBangPaiEnlistSet::save() {
  if (vip_->getNumValue() > kHighestVipCondition) return notice::show("viptoohigh");
  guildRequests::setConditions(level_->getNumValue(), vip_->getNumValue());
  QNModel::writeToLogFile("setvip viplevel = %u,roleLevel = %u", vip_->getNumValue(), level_->getNumValue());
  remove();
}

// --- the invitation

bool QNBangPaiEnlistSb::init() {
  if (!load("panelkit/yaoqingxianyou.json", Fit::Parent)) return false;
  setButtons({{kClose, &QNBangPaiEnlistSb::remove}, {kInvite, &QNBangPaiEnlistSb::invite}});
  nameBox_ = editBox(this, "gameUI/login/nicename_box.png", {170, 40}, QNRoleCreate::kLongestName,
                     {{125, 130}, kCorner, 1, kNameBox});
  nameBox_->setFontColor(colors::kCream);
  nameBox_->setPlaceholder(say("enlsitEditTips"));
  return setModal(kPriority, kClose);
}

void QNBangPaiEnlistSb::invite() {
  // Only an empty name is stopped here; whether such a player exists is not checked before
  // sending.
  if (nameBox_->getText().empty()) {
    tell(say("qingshurumingzi"));
    return;
  }
  guildRequests::invite(nameBox_->getText());
  remove();
}
