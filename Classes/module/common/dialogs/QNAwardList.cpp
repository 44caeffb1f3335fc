/*
 * Shows awards as rows of a table, each built when the table asks for it. init copies the awards
 * into awards_ first, because the table gets both the number of rows and their contents from
 * there. makeCell provides an emptied cell with a background, and fillRow puts the framed icon,
 * the name and the count on it. The close button leads to done, which hides the guide pointer and
 * removes the panel.
 */
#include "module/common/dialogs/QNAwardList.h"

#include "Hub.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/newGuide/GuidePointer.h"

using namespace engine;

namespace {

constexpr GuidePointer kClosePointer{336, 12004, false};

void addText(Node* background, const std::string& text, float x, Color3 color, int tag) {
  const float height = background->getContentSize().height;
  QNParts::label(background, text, {26, color, {155, height}, HAlign::Left},
                 {{x, height / 2}, QNParts::kLeft, 10, tag});
}

}  // namespace

bool QNAwardList::init(const Awards& awards) {
  awards_ = awards;
  if (!load("panelkit/awardlist.json", Fit::Parent, kLayoutTag)) return false;
  QNAward::loadIcons();
  // Rows are 90 high, so 350 shows three whole ones and 80 of a fourth; the others are reached by
  // scrolling.
  TableView* table = TableView::create(this, Size{427, 350});
  table->setAnchor({0, 0});
  table->setPosition(22, 100);
  getLayout()->addChild(table, 0, kTableTag);
  setButtons({{kCloseButton, &QNAwardList::done}});
  kClosePointer.showIfBegun(this, getButton(kCloseButton));
  return hasWayOut(kCloseButton);
}

void QNAwardList::done() {
  kClosePointer.hide(this);
  remove();
}

// A used row is made anew, so that nothing of another award is left in it.
TableCell* QNAwardList::makeCell(TableView* table, int index) {
  TableCell* cell = table->takeReusableCell();
  if (!cell) cell = TableCell::create();
  cell->removeAllChildren();
  Sprite* background = QNParts::picture(cell, "gameUI/common/awardCell.png", {.tag = kBackgroundTag});
  if (background) fillRow(background, awards_[static_cast<size_t>(index)]);
  return cell;
}

// Works from the outside in and stops at the first thing that is missing, keeping what is already
// there. Without an icon the row shows just its frame, and neither name nor count is written.
void QNAwardList::fillRow(Node* background, const QNSinleAwardItemInfo& award) {
  Sprite* frame = QNParts::picture(background, "panelkit/public/tubiaokuang_xiao.png",
                                   {{5, QNParts::middleOf(background).y + 1}, QNParts::kLeft, 10, kFrameTag});
  if (!frame) return;

  // These two are never in such a list; the row of one stays empty.
  if (award.type() == Quen::Msg::ITEM_TYPE_GOLD || award.type() == Quen::Msg::ITEM_TYPE_YUELI) return;
  const QNAward::Look look = QNAward::getLook(award.type(), award.itemcfgid());
  // An empty icon name isn't looked up at all and ends the row just as a missing picture does.
  Sprite* icon = look.icon.empty() ? nullptr : Sprite::createWithFrame(look.icon);
  if (!icon) return;
  icon->setScale(QNAward::kSmall);
  QNParts::centre(frame, icon, kIconTag);
  QNQualityIcon::AddQualityIconByIdAndType(icon, award.itemcfgid(), award.type(), this);
  addText(background, look.name, 120, colors::kBrown, kNameTag);
  addText(background, std::to_string(award.count()), 253, colors::kBrightRed, kCountTag);
}
