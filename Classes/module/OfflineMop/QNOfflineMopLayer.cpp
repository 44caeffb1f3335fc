/*
 * Draws the run that sweeps() holds and keeps no copy of its own: show() reads progress, time and
 * rows anew whenever an answer arrives. The buttons send requests or close the window, and their
 * results come back through updateMopLayer() and showStopped(). Before a run is repeated or ended,
 * records that are still missing are fetched. The table makes cells and fills them by index from
 * the same records.
 */
#include "module/OfflineMop/QNOfflineMopLayer.h"

#include "Hub.h"
#include "QNPbController.h"
#include "module/battle/result/AwardSlot.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

constexpr int kLayout = 1000;
constexpr int kTableTag = 50000;
constexpr int kCountDownTag = 50001;
constexpr Size kRow{666, 162};
constexpr int kMostDrops = 5;
// In a row.
constexpr int kExp = 20100;
constexpr int kCopper = 20101;
constexpr int kNumber = 20102;
constexpr int kFirstDrop = 3000;
constexpr int kFirstNamePlate = 4000;
constexpr int kFirstName = 20200;
constexpr int kIconTag = 40000;

// The countdown is set in hours: 5,400 seconds give 1.5. It is 0 when no run is under way.
double hoursLeft() { return sweeps().isSweeping() ? static_cast<double>(sweeps().getLeftTime()) / 3600 : 0; }

}  // namespace

bool QNOfflineMopLayer::init() {
  // Without a number of sweeps the progress would have no total, and every run would count as
  // complete.
  if (QNModel::breakIf(QNOfflineMopData::getSweepsOfRun() <= 0)) return false;
  if (!load("panelkit/offlinemop.json", Fit::Window, kLayout)) return false;
  table_ = TableView::create(Size{kRow.width, 420});
  table_->setOrder(TableView::Order::TopDown);
  table_->setSource(this);
  QNParts::put(getLayout(), table_, {{307, 148}, QNParts::kCorner, 1, kTableTag});
  countDown_ = QNParts::add(getLayout(), QNCountDownLabel::create(0, QNCountDownLabel::COUNTDOWN_HOURS),
                            {{558, 575}, QNParts::kCorner, 1, kCountDownTag});
  if (QNModel::breakIf(!countDown_)) return false;
  countDown_->setColor(colors::kYellow);
  countDown_->timeEndCallback({this, &QNOfflineMopLayer::timeIsOver});
  setButtons(
      {{kClose, &QNOfflineMopLayer::leave}, {kAgain, &QNOfflineMopLayer::again}, {kEnd, &QNOfflineMopLayer::end}});
  // Comes after the table and the countdown have been made, as show() uses both unchecked.
  show();
  return setModal(80, kClose);
}

void QNOfflineMopLayer::show() {
  const auto& records = sweeps().getRecords();
  setText(kProgress, QNFormat::text("%d/%d", records.empty() ? 0 : records.back().count(), sweeps().getSweepsOfRun()));
  countDown_->setTime(hoursLeft());
  // Cleared only while time is left; otherwise a text set by timeIsOver() stays.
  if (hoursLeft() > 0) setText(kFinished, "");
  // Who stands at the end sees what has come.
  const bool isAtEnd = !table_->getCells().empty() && table_->getOffset().y >= table_->getMaxOffset().y;
  table_->reload(TableView::Kept::Top);
  if (isAtEnd) table_->setOffset(table_->getMaxOffset());
}

void QNOfflineMopLayer::timeIsOver() {
  setText(kFinished, say("mopFinish"));
  // If this sends a request, the answer returns through updateMopLayer() and fills in the last
  // rows.
  sweeps().awaitLastRecords();
}

void QNOfflineMopLayer::updateMopLayer(bool isBagFull) {
  // Undoes showStopped(): after "again" in the open window, the answer with the new run's records
  // passes here.
  setButtonEnabled(kEnd, true);
  show();
  if (isBagFull) notice::show("offlineMop_bagfull", this);
}

void QNOfflineMopLayer::showStopped() {
  setButtonEnabled(kEnd, false);
  show();
}

// --- buttons

// The player has seen the whole run: it is over.
void QNOfflineMopLayer::leave() {
  // An unfinished run keeps its flags when the window closes, so it still counts as something to
  // show.
  if (sweeps().isComplete()) sweeps().setHasMopResult(false);
  close();
}

// The player sees first what a run has brought: a new one begins without records.
void QNOfflineMopLayer::again() {
  // True while the missing records are on their way. That tap does nothing more, and the player
  // taps again once they are shown.
  if (sweeps().awaitLastRecords()) return;
  if (Quen::isPending(Quen::Msg::CS_MSG_START_OFFLINE_MOP)) return;  // the second would be refused
  sweeps().reqStartOfflineMop(QNOfflineMopData::kLastCopy);
}

// So too here. The server may have ended the run early.
void QNOfflineMopLayer::end() {
  if (sweeps().awaitLastRecords()) return;
  // Either ground is enough: sweeps are missing, as with 7 of 10, or the clock still runs. A
  // complete run whose time is up needs no request, only leave().
  const bool isUnfinished = sweeps().getHasMopResult() && !sweeps().isComplete();
  if (isUnfinished || sweeps().getLeftTime() > 0) sweeps().reqEndOfflineMop();
  leave();
}

// --- the rows

int QNOfflineMopLayer::countCells(TableView* /*table*/) { return static_cast<int>(sweeps().getRecords().size()); }
Size QNOfflineMopLayer::getCellSize(TableView* /*table*/, int /*index*/) { return kRow; }
QNTableViewCell* QNOfflineMopLayer::createCell(TableView* /*table*/, int /*index*/) {
  return QNOfflineMopCell::create();
}

void QNOfflineMopLayer::fillCell(QNTableViewCell* cell, int index) {
  // The records can be cleared before the table is reloaded, so an index from the old rows may lie
  // past the end.
  if (index >= countCells(table_)) return;
  static_cast<QNOfflineMopCell*>(cell)->updateOfflineMopCell(sweeps().getRecords()[static_cast<size_t>(index)]);
}

bool QNOfflineMopCell::init() {
  layout_ = QNUIEdit::create("panelkit/offlinemopcell.json");
  if (QNModel::breakIf(!layout_) || !QNTableViewCell::init(kRow, Node::create(), Node::create())) return false;
  addChild(layout_, kBackgroundZ + 1, kLayout);
  return true;
}

void QNOfflineMopCell::updateOfflineMopCell(const QNMopOneRecord& record) {
  const auto write = [this](int tag, const std::string& text) {
    if (Label* label = layout_->find<Label>(tag)) label->setText(text);
  };
  write(kExp, std::to_string(record.exp()));
  write(kCopper, std::to_string(record.gold()));
  write(kNumber, std::to_string(record.count()));

  // All five places are gone through for each record, so that a cell filled anew shows nothing of
  // its former row: with three drops, the frames and plates of the last two are hidden.
  for (int i = 0; i < kMostDrops; ++i) {
    const bool has = i < record.awarditems_size();
    const CltBattleResult drop = has ? CltBattleResult::create(record.awarditems(i)) : CltBattleResult{};
    Widget* frame = layout_->findUIWidgetBytag(kFirstDrop + i);
    Widget* plate = layout_->findUIWidgetBytag(kFirstNamePlate + i);
    if (QNModel::breakIf(!frame || !plate)) return;
    frame->setVisible(has);
    plate->setVisible(has);
    write(kFirstName + i, QNAward::getLook(drop.type, drop.id).name);
    if (Label* name = layout_->find<Label>(kFirstName + i)) {
      // Comes after the name is written, as it is the new text that must fit. A plate 120 wide
      // leaves it 116.
      QNParts::fitInto(name, plate->getBoundingBox().size.width - 4);
    }
    Node* icon = AwardSlot::makeIcon(drop);
    if (icon) icon->setScale(QNAward::kSmall);
    QNParts::centre(frame, icon, kIconTag, QNUIEdit::kAddedZ);
  }
}
