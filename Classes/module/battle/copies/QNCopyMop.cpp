/*
 * Adds up the records of a sweep's answer and shows the sums of experience and copper with the
 * merged drops in a modal window. The records are read in init and not kept.
 */
#include "module/battle/copies/QNCopyMop.h"

#include <algorithm>

#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/mop/QNOneRecord.h"
#include "module/battle/result/AwardSlot.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/QNAwardTable.h"
#include "module/newGuide/GuidePointer.h"

namespace {

constexpr int kTimes = 20002;
constexpr int kExp = 20005;
constexpr int kCopper = 20007;
constexpr int kFirstDrop = 4;
constexpr size_t kMostDrops = 5;
constexpr AwardSlot kDrop{10, 20010, 20011};
constexpr GuidePointer kAtClose{324, 50000};

}  // namespace

bool QNCopyMop::init(const CCSvrMsg* records) {
  if (QNModel::breakIf(!records) || !load("panelkit/mopResult.json", Fit::Parent, kLayoutTag, 2)) return false;
  const auto& sweeps = records->getBody().moprecordinfo().mopuprecord();
  int64_t exp = 0;
  int64_t copper = 0;
  QNAwardTable::Awards drops;
  for (const Quen::Msg::MopOneRecord& sweep : sweeps) {
    exp += sweep.exp();
    // The message's gold field is what the copper label shows.
    copper += sweep.gold();
    QNAwardTable::merge(drops, QNOneRecord::createWithData(&sweep)->awards);
  }
  // One record or none reads as 1, two or more as 5.
  setNumber(kTimes, sweeps.size() < 2 ? 1 : 5);
  setNumber(kExp, exp);
  setNumber(kCopper, copper);
  const float room = getRoomBetween(kFirstDrop, kFirstDrop + 1);
  // Only the first five merged drops have slots: of seven, the first five fill the widgets 4 to 8.
  for (size_t i = 0; i < std::min(drops.size(), kMostDrops); ++i) {
    kDrop.fill(getWidget(kFirstDrop + static_cast<int>(i)), drops[i], room);
  }
  setButtons({{kClose, &QNCopyMop::dismiss}});
  kAtClose.showIfBegun(this, getButton(kClose));
  return setModal(-10, kClose);
}

void QNCopyMop::dismiss() {
  // The pointer and the shade hang on different nodes, this panel and its parent, so each is
  // removed separately before closing.
  kAtClose.hide(this);
  QNLayout::destroyBackGround(getParent(), QNCopyListScene::kBehindSweepResult);
  close();
}
