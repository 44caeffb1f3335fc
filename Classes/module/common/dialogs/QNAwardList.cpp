#include "module/common/dialogs/QNAwardList.h"

#include "Hub.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace engine;

namespace {

constexpr int kGuide = 336;
constexpr int kGuideLayerTag = 12004;
constexpr int kGuideMarkerTag = 12005;

void addText(Node* background, const std::string& text, float x, Color3 color, int tag) {
  const float height = background->getContentSize().height;
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, 26, {155, height}, HAlign::Left, VAlign::Center);
  label->setColor(color);
  label->setAnchor({0, 0.5f});
  label->setPosition(x, height / 2);
  background->addChild(label, 10, tag);
}

}  // namespace

bool QNAwardList::init(const Awards& awards) {
  awards_ = awards;
  if (!load("panelkit/awardlist.json", Fit::Parent, kLayoutTag)) return false;
  QNAward::loadIcons();
  TableView* table = TableView::create(this, Size{427, 350});
  table->setAnchor({0, 0});
  table->setPosition(22, 100);
  getLayout()->addChild(table, 0, kTableTag);
  setButtons({{kCloseButton, &QNAwardList::done}});
  if (guides().getIsBegin(kGuide)) {
    showGuide(kGuide, kCloseButton, kGuideLayerTag, kGuideMarkerTag, false);
  }
  return hasWayOut(kCloseButton);
}

void QNAwardList::done() {
  hideGuide(kGuide, kGuideLayerTag);
  remove();
}

// A used row is made anew, so that nothing of another award is left in it.
TableCell* QNAwardList::makeCell(TableView* table, int index) {
  TableCell* cell = table->takeReusableCell();
  if (!cell) cell = TableCell::create();
  cell->removeAllChildren();
  Sprite* background = Sprite::create("gameUI/common/awardCell.png");
  if (QNModel::breakIf(!background)) return cell;
  background->setAnchor({0, 0});
  cell->addChild(background, 0, kBackgroundTag);
  fillRow(background, awards_[static_cast<size_t>(index)]);
  return cell;
}

void QNAwardList::fillRow(Node* background, const QNSinleAwardItemInfo& award) {
  Sprite* frame = Sprite::create("panelkit/public/tubiaokuang_xiao.png");
  if (QNModel::breakIf(!frame)) return;
  frame->setAnchor({0, 0.5f});
  frame->setPosition(5, background->getContentSize().height / 2 + 1);
  background->addChild(frame, 10, kFrameTag);

  // These two are never in such a list; the row of one stays empty.
  if (award.type() == Quen::Msg::ITEM_TYPE_GOLD || award.type() == Quen::Msg::ITEM_TYPE_YUELI) return;
  const QNAward::Look look = QNAward::getLook(award.type(), award.itemcfgid());
  Sprite* icon = look.icon.empty() ? nullptr : Sprite::createWithFrame(look.icon);
  if (!icon) return;
  const Size room = frame->getContentSize();
  icon->setScale(QNAward::kSmall);
  icon->setPosition(room.width / 2, room.height / 2);
  frame->addChild(icon, 0, kIconTag);
  QNQualityIcon::AddQualityIconByIdAndType(icon, award.itemcfgid(), award.type(), this);
  addText(background, look.name, 120, colors::kBrown, kNameTag);
  addText(background, std::to_string(award.count()), 253, colors::kBrightRed, kCountTag);
}
