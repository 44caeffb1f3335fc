/*
 * Lists the team copies from the tables side by side, one cell for each, and leads from a tap to a
 * room. init builds the list and scrolls it; the table then gets its cells through the overridden
 * methods. A cell's index is its one link to its copy, by way of copyIdAt. A tap checks the level
 * first, then the entries left, and ends in a notice, the dialog for a room or the box about the
 * limit.
 */
#include "module/team/copy/QNMutipeopleCopy.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "engine/base/Notifications.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/lists/EmptyCell.h"
#include "module/common/panel/QNParts.h"
#include "module/role/data/OwnRole.h"
#include "module/role/vip/QNVipData.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/TeamCopies.h"

using namespace engine;

namespace {

constexpr Size kCell{277, 432};
constexpr uint32_t kCellsInView = 4;
constexpr float kBorder = 14;

uint32_t copyIdAt(int index) { return static_cast<uint32_t>(index) + 1; }

}  // namespace

QNMutipeopleCopy* QNMutipeopleCopy::create(const Quen::Msg::GetAllRoomNumRsp& rooms) {
  return makeInit<QNMutipeopleCopy>(rooms);
}

bool QNMutipeopleCopy::init(const Quen::Msg::GetAllRoomNumRsp& rooms) {
  // The rooms are tested for being there and not used further; what the cells show comes from the
  // tables.
  if (rooms.roomnumarray().empty() || !load("panelkit/duorenfuben.json", Fit::Window, kLayout, 1)) return false;
  frames::load(TeamCopy::kSheet);
  setButtons({{kClose, &QNMutipeopleCopy::close}});
  QNParts::label(this, say("mutiCopyChanceTips"),
                 {.size = 20, .color = {59, 234, 255}, .box = {840, 90}, .align = HAlign::Left},
                 {.at = {128, 63}, .z = 2});

  TableView* list = TableView::create(this, {1104, kCell.height}, TableView::Direction::Horizontal);
  list->setEvents(this);
  list->setTouchPriority(40);
  QNParts::put(this, list, {{90, 184}, QNParts::kCorner, 2, kList});
  setTableInMax(list);

  showEntriesLeft();
  // The counts may come while the panel is open, so the text is written again then.
  notifications::observe(QNVipData::kCountsCame, {this, &QNMutipeopleCopy::showEntriesLeft});
  return setModal(75, kClose);
}

void QNMutipeopleCopy::showEntriesLeft() {
  const uint32_t limit = vip().getCDbuyCfg(VIP_ENTER_MULTI_COPY);
  setText(kEntriesLeft, QNFormat::text("%d/%d", vip().getMutiCopyEntriesLeft(), limit));
}

// Scrolls until the highest copy for the role's level stands at the right edge.
void QNMutipeopleCopy::setTableInMax(TableView* list) {
  // Stays 0 when no copy suits the level, and the list then stays at its start. If ranges overlap,
  // the highest id wins.
  uint32_t best = 0;
  for (uint32_t id = 1; id <= TeamCopy::count(); ++id) {
    const std::optional<TeamCopy> copy = TeamCopy::find(id);
    if (copy && copy->suits(ownRole::number(ROLE_LEVEL))) best = id;
  }
  QNModel::writeToLogFile("curCanMaxIndex = %d", static_cast<int>(best));
  // With best = 6 the offset is −277 × 2 = −554, so copies 3 to 6 are in view. For 4 or less
  // nothing needs to move.
  if (best > kCellsInView) list->setOffset({-kCell.width * static_cast<float>(best - kCellsInView), 0});
}

int QNMutipeopleCopy::countCells(TableView*) { return static_cast<int>(TeamCopy::count()); }

Size QNMutipeopleCopy::getCellSize(TableView*, int) { return kCell; }

TableCell* QNMutipeopleCopy::makeCell(TableView* table, int index) {
  using namespace QNParts;
  TableCell* cell = takeEmptyCell(table);
  const std::optional<TeamCopy> copy = TeamCopy::find(copyIdAt(index));
  Sprite* icon = copy ? picture(cell, copy->icon, {{kBorder, kBorder}, kCorner, 2, kIcon}) : nullptr;
  if (!icon) return cell;
  const Size size = icon->getContentSize();
  // An icon of 249 × 404 gives a frame of 277 × 432, just the cell.
  stretched(cell, "panelkit/public/juezhaodi.png", {size.width + 2 * kBorder, size.height + 2 * kBorder},
            {.z = 1, .tag = kFrame});
  const uint32_t level = ownRole::number(ROLE_LEVEL);
  if (copy->suits(level)) picture(icon, "gameUI/mutiCopy/mutiCopyLight.png", {middleOf(icon), kMiddle, 0, kLight});
  // For levels 20 to 34: at 18 the icon is shaded, at 25 lit, at 40 neither, and a tap is still
  // accepted then.
  if (level < copy->lowest) stretched(icon, "gameUI/common/grayShaded.png", size, {.tag = kShade});
  return cell;
}

void QNMutipeopleCopy::onCellTouched(TableView*, TableCell* cell) {
  const uint32_t id = copyIdAt(cell->getIndex());
  const std::optional<TeamCopy> copy = TeamCopy::find(id);
  if (!copy || isClosing()) return;
  if (ownRole::number(ROLE_LEVEL) < copy->lowest) return notice::show("roleLevelLimit", this);
  if (vip().getCanEnterMutiCopy()) {
    return QNMainScene::get()->openInviteFriendMessageBox(Quen::Msg::ROOM_TYPE_MULTI_COPY, id, "", QNRoomMgr::kCreate);
  }
  if (QNMessageBox* box = vip().createLimitBox(VIP_ENTER_MULTI_COPY)) box->showOn(this);
}
