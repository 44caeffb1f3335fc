/*
 * Shows today's activities and the award boxes, and leads on to either. `init` reads the points
 * and both lists once; only whether an activity is done or a box taken is asked again later.
 * Tapping a box opens a dialog whose button just sends a request, and the box changes when
 * `changeBoxStatus` is called with the answer. Boxes are counted from 0 in `boxes_` but from 1 in
 * ids, and the button of box 1 has the tag `kFirstBox`.
 */
#include "module/gameHelper/QNGameHelper.h"

#include <algorithm>

#include "Hub.h"
#include "PanelTags.h"
#include "module/armature/QNArmatureLayer.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/model/QNAwardTable.h"
#include "module/newGuide/GuidePointer.h"

using namespace engine;

namespace {

constexpr int kPriority = 84;
constexpr uint32_t kBoxes = 3;
constexpr int kTotalLabel = 20005;
constexpr int kFirstThresholdLabel = 20103;    // the other boxes' labels have the tags before it
constexpr uint64_t kPointsWithoutBoxes = 130;  // what fills the bar when the table has no boxes
enum InARow { kRow = 500, kIcon, kPoints, kProgress };
constexpr GuidePointer kGuide{961, 11111, false};

bool isLocked(uint32_t button) { return hudButtons().getButtonStatus(button) == BUTTON_LOCKED; }

// The world boss and worship are offered only while the HUD has their buttons.
bool isClosedNow(uint32_t type) {
  if (type == QNHelperMgr::kWorldBoss) return isLocked(buttonTags::kWorldBoss);
  return type == QNHelperMgr::kWorship && isLocked(buttonTags::kWorship);
}

}  // namespace

bool QNGameHelper::init() {
  // The rows and the bar take pictures by frame name, so the frames are loaded before either is
  // built.
  QNHelperMgr::loadIcons();
  if (!load("panelkit/meirihuodong.json", Fit::Window, kLayoutTag, 1)) return false;
  setButtons({{kClose, &QNGameHelper::close}, {kFirstBox, kFirstBox + kBoxes - 1, &QNGameHelper::tapBox}},
             kPriority - 1);
  // This has to come before `showBoxes`, as the boxes' states and the bar are both reckoned from
  // it.
  activeTotal_ = dailyHelper().getActiveTotal();
  setText(kTotalLabel, QNFormat::text("+%d", activeTotal_));
  listActivities();
  showBoxes();
  kGuide.showIfBegun(this, getButton(kFirstBox));
  return setModal(kPriority, kClose);
}

// --- activities

void QNGameHelper::listActivities() {
  activities_ = QNHelperMgr::getActivities();
  const auto isToDo = [](const QNHelperMgr::Activity& activity) { return !dailyHelper().isDone(activity); };
  // An activity whose HUD button is locked is dropped only while it is still to do; once done it
  // stays in the list.
  std::erase_if(activities_, [&](const auto& one) { return !one.isOpen || (isToDo(one) && isClosedNow(one.type)); });
  // The table's order is kept within both groups: with A and C done, A, B, C, D becomes B, D, A,
  // C.
  std::ranges::stable_partition(activities_, isToDo);

  TableView* table = TableView::create(this, Size{739, 510});
  table->setOrder(TableView::Order::TopDown);
  table->setEvents(this);
  table->setTouchPriority(kPriority - 2);
  QNParts::put(this, table, {{153, 66}, QNParts::kCorner, 2, kTable});
}

QNTableViewCell* QNGameHelper::createCell(TableView* table, int index) {
  return QNTableViewCell::create(getCellSize(table, index), Sprite::createWithFrame("table_nor.png"),
                                 Sprite::createWithFrame("table_sel.png"));
}

void QNGameHelper::fillCell(QNTableViewCell* cell, int index) {
  const QNHelperMgr::Activity& activity = activities_[static_cast<size_t>(index)];
  // Cells are used again for other rows, so the old content goes first.
  cell->removeChildByTag(kRow);
  Node* row = QNParts::add(cell, Node::create(), {.z = QNTableViewCell::kBackgroundZ + 1, .tag = kRow});
  if (Node* icon = QNParts::picture(row, activity.icon, {.z = 2, .tag = kIcon})) icon->setScale(205.0f / 255);
  QNParts::label(row, QNFormat::text("+%d", activity.points), {.size = 26, .color = {205, 70, 0}},
                 {{230, 31}, QNParts::kCorner, 2, kPoints});
  // The count can exceed the maximum, and for an unknown type it is `UINT32_MAX`; either way the
  // row shows no more than, say, 5 of 5.
  const uint32_t count = std::min(dailyHelper().getCompleteCountByType(activity.type), activity.maxCount);
  QNParts::label(row, QNFormat::text(say("Percentage"), count, activity.maxCount), {.size = 26, .color = {0, 88, 157}},
                 {{447, 31}, QNParts::kCorner, 2, kProgress});
  if (dailyHelper().isDone(activity)) return;
  const Size size = cell->getContentSize();
  QNParts::button(row, {"panelkit/public/luseanniu_da.png", "", say("goto"), 26, kPriority - 1},
                  {this, [this, type = activity.type](Node*) { go(type); }},
                  {{size.width - 10, size.height / 2}, QNParts::kRight, 5, kGo});
}

void QNGameHelper::go(uint32_t type) {
  remove();  // before the feature opens: the bag wouldn't open beside another panel
  // The panel may be gone by now. The call is static and `type` is a copy, so neither needs it.
  QNHelperMgr::openActivity(type);
}

// --- boxes

QNGameHelper::BoxState QNGameHelper::getBoxState(uint32_t index) const {
  // Reaching the threshold is enough: at 30 a box is locked with 29 points and ready with 30. The
  // index must be below the size of `boxes_`.
  if (activeTotal_ < boxes_[index].threshold) return kLocked;
  return dailyHelper().getBoxStatusByIndex(index) ? kTaken : kReady;
}

void QNGameHelper::showBoxes() {
  boxes_ = QNHelperMgr::getBoxes();
  // The layout has three box buttons, so further boxes of the table are left out. If there are
  // fewer, `tapBox` ignores the buttons left over.
  boxes_.resize(std::min<size_t>(boxes_.size(), kBoxes));
  for (uint32_t i = 0; i < boxes_.size(); ++i) {
    // The labels count downwards: boxes 0, 1 and 2 have the tags 20103, 20102 and 20101.
    setNumber(kFirstThresholdLabel - static_cast<int>(i), boxes_[i].threshold);
    changeBoxStatus(i + 1, getBoxState(i));
  }
  addBar();
}

void QNGameHelper::addBar() {
  QNProgressBar* bar = QNProgressBar::create();
  if (QNModel::breakIf(!bar->initLayer("gameUI/everyDay/progress.png", "gameUI/everyDay/progress_bottom.png"))) return;
  // The last box marks the full bar, so the table has to list the boxes by rising threshold.
  const uint64_t full = boxes_.empty() ? kPointsWithoutBoxes : boxes_.back().threshold;
  // 45 points of 120 give 37. The product is made in 64 bits so that it can't overflow, and a
  // threshold of 0 counts as reached, so nothing is divided by it.
  bar->setCurrentProgress(activeTotal_ >= full ? 100 : static_cast<int>(uint64_t{activeTotal_} * 100 / full));
  bar->settle();
  bar->setRotation(270);
  QNParts::put(this, bar, {{973, 94}, QNParts::kCorner, 2, kBar});
  QNParts::picture(bar, "progress_fenge.png", {.z = 102});
}

// Can be called repeatedly and with any id: an id outside 1 to 3 is ignored, and what an earlier
// state left on the button is removed first. A locked box gets nothing new.
void QNGameHelper::changeBoxStatus(uint32_t boxId, BoxState state) {
  QNMenuItem* box = boxId >= 1 && boxId <= kBoxes ? getButton(kClose + static_cast<int>(boxId)) : nullptr;
  if (!box) return;
  box->removeChildByTag(kOpening);
  box->removeChildByTag(kTakenMark);
  box->setEnabled(state != kTaken);
  if (state == kReady) playOpening(boxId);
  if (state != kTaken) return;
  QNParts::picture(box, "gameUI/loginAward/done.png", {QNParts::middleOf(box), QNParts::kMiddle, 1, kTakenMark});
}

// The animation removes itself after one run, so its end starts a new one.
void QNGameHelper::playOpening(uint32_t boxId) {
  Node* box = getButton(kClose + static_cast<int>(boxId));
  auto* opening = QNArmatrureLayer::create("PanelkitAni/OpenBox0.png", "PanelkitAni/OpenBox0.plist",
                                           "PanelkitAni/OpenBox.ExportJson", "OpenBox", kOpening, box);
  // The animation thus repeats until the box is marked as taken, which removes it.
  opening->playAni(1, {this, [this, boxId] { changeBoxStatus(boxId, kReady); }});
}

void QNGameHelper::tapBox(int tag) {
  const auto index = static_cast<uint32_t>(tag - kFirstBox);
  if (index >= boxes_.size()) return;
  const BoxState state = getBoxState(index);
  if (state == kTaken) {
    notice::show("activeAwardTips", this);
  } else {
    // A locked box shows its content too, with the dialog in another mode.
    showBoxAward(index + 1, state == kReady ? AWARD_BOX : AWARD_BOX_LOCKED);
  }
  kGuide.hide(this);
}

void QNGameHelper::showBoxAward(uint32_t boxId, int mode) {
  const uint32_t list = boxes_[boxId - 1].awardList;
  // A list number of 0 means that there is nothing to show.
  if (list == 0) return;
  removeChildByTag(kDialog);
  QNCommonAward* dialog = QNCommonAward::create(mode, say("activity1"), QNAwardTable::allOfList(list));
  if (QNModel::breakIf(!dialog)) return;
  // Only the id is captured, so the request doesn't depend on this panel.
  dialog->onTake = [boxId] { dailyHelper().reqHelperAwardBox(boxId); };
  dialog->showOn(this, kDialog, 7);
}
