/*
 * Draws the board that RankModel has on show as a scrolling table whose rows are reused. ListBoard
 * answers the table's questions about count and cells, while ListItem builds its labels once and
 * refills them for each player it comes to stand for. Of the player's data only the id is kept as
 * a field, for the worship button to report, so a changed board shows after a reload.
 */
#include "module/role/ranks/ListBoard.h"

#include <algorithm>
#include <optional>

#include "Hub.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/ranks/RankModel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr Color3 kBlue{0, 0, 255};
// Indexed by rank - 1. Its length also decides who counts as best in ListItem::refresh, so a
// fourth colour would give rank 4 a worship button too.
constexpr Color3 kBestColors[] = {{255, 127, 0}, kBlue, colors::kBrightGreen};

// Pure blue can't be read on the dark list without a pale edge.
void paint(Label* label, Color3 color) {
  label->setColor(color);
  // Cleared for other colours, since a reused row may still carry the edge from rank 2.
  label->setStroke(color == kBlue ? std::optional(Stroke{{225, 235, 255}, 2}) : std::nullopt);
}

}  // namespace

// --- a row

bool ListItem::init(const Callback<uint64_t>& onWorship) {
  constexpr float middle = kSize.height / 2;
  setContentSize(kSize);
  QNParts::picture(this, "UI/rankList/spliteLine.png", {});
  const auto addColumn = [this](int tag, float x, float width) {
    QNParts::label(this, "", {.size = 22, .box = {width, 30}}, {{x, middle}, QNParts::kMiddle, 0, tag});
  };
  addColumn(kRank, 20, 88);
  addColumn(kName, 135, 176);
  addColumn(kJob, 260, 66);
  addColumn(kValue, 367, 132);
  QNParts::label(this, "", {.size = 18, .box = {180, 30}, .align = HAlign::Left},
                 {{540, middle - 10}, QNParts::kLeft, 0, kWorships});
  QNParts::label(this, "", {.size = 18, .color = colors::kYellow},
                 {{675, middle + 2}, QNParts::kCorner, 0, kFirstAward});
  QNParts::label(this, "", {.size = 18, .color = colors::kGold},
                 {{675, middle - 2}, QNParts::kTopLeft, 0, kSecondAward});

  // The id is read at the tap, not captured, because the row may hold another player by then.
  const QNMenu* worship = QNParts::button(
      this, {"UI/common/buttonBuy.png", "UI/common/buttonBuySelect3d.png", say("worship")},
      {this, [this, onWorship](Node*) { onWorship(uid_); }}, {{480, middle}, QNParts::kMiddle, 0, kWorshipMenu});
  if (worship) worship->getQNMenuItem()->setTag(kWorshipButton);
  return worship != nullptr;
}

void ListItem::refresh(const RankOneInfo& player) {
  const RankModel& ranks = *RankModel::getInstance();
  const bool isBest = player.rank() >= 1 && player.rank() <= static_cast<int>(std::size(kBestColors));
  const RankModel::AwardTexts awards = ranks.loadAwardConfig(static_cast<uint32_t>(player.rank()));
  const auto write = [this](int tag, const std::string& text) { getChild<Label>(tag)->setText(text); };
  uid_ = player.uid();
  write(kRank, std::to_string(player.rank()));
  write(kName, QNShortText::name(player.nick()));
  write(kJob, QNRolePropertyMgr::getNameByJob(static_cast<EROLEJOB>(player.job())));
  write(kValue, std::to_string(player.level()));
  write(kWorships, say("hasWorship") + std::to_string(player.beworship()) + say("PVP_CountRest"));
  write(kFirstAward, awards.first);
  write(kSecondAward, awards.second);
  for (const int tag : {kRank, kName}) paint(getChild<Label>(tag), isBest ? kBestColors[player.rank() - 1] : Color3{});
  getChildByTag(kWorshipMenu)->setVisible(isBest && ranks.getShowAward());
}

// --- the list

bool ListBoard::init(const Callback<uint64_t>& onWorship) {
  // Kept because rows are made later, as the table asks for them.
  onWorship_ = onWorship;
  setContentSize({ListItem::kSize.width, 314});
  table_ = QNParts::add(this, TableView::create(getContentSize()), {.tag = kTable});
  table_->setOrder(TableView::Order::TopDown);
  table_->setSource(this);
  return true;
}

void ListBoard::showCellOfIndex(uint32_t rank) {
  // Ranks count from 1. Rank 8 of 20 leaves 12 rows below it, an offset of -780. The casts come
  // before the subtraction so that a rank past the end gives a negative number, not a wrapped
  // unsigned one; the clamp then holds the offset within the table's range.
  const float rowsBelow = static_cast<float>(countCells(table_)) - static_cast<float>(rank);
  const float offset = -ListItem::kSize.height * rowsBelow;
  table_->setOffset({0, std::max(table_->getMinOffset().y, std::min(offset, table_->getMaxOffset().y))});
}

int ListBoard::countCells(TableView* /*table*/) {
  const RankInfoRsp* board = RankModel::getInstance()->getBoard();
  return board ? board->rankinfos_size() : 0;
}

TableCell* ListBoard::makeCell(TableView* table, int index) {
  // This also covers a board that hasn't come: the count is then 0, so the board is read below
  // only when there is one.
  if (index >= countCells(table)) return nullptr;
  TableCell* cell = table->takeReusableCell();
  if (!cell) {
    cell = TableCell::create();
    if (!QNParts::put(cell, ListItem::create(onWorship_), {.tag = kRow})) return nullptr;
  }
  cell->getChild<ListItem>(kRow)->refresh(RankModel::getInstance()->getBoard()->rankinfos(index));
  return cell;
}
