/*
 * Lays out a row of the seed list once and refills it for whichever kind it has to show. init
 * creates the frame and the labels, and updateCell finds them by tag, so it depends on init having
 * succeeded. The button is made separately by setButton, because its tag and callback change with
 * the kind.
 */
#include "module/Farm/QNWaterTableCell.h"

#include <utility>

#include "Hub.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr Size kPlate{905, 117};
constexpr int kContentZ = QNTableViewCell::kBackgroundZ + 1;

}  // namespace

bool QNWaterTableCell::init() {
  QNAward::loadIcons();
  if (!QNTableViewCell::init(kSize, createPlate("gameUI/common/table_nor.png", kPlate),
                             createPlate("gameUI/common/table_sel.png", kPlate))) {
    return false;
  }
  // The plate is 117 high in a row of 121, which leaves a gap of 4 below it.
  setBgAnchorPointAndPostion(kCorner, {0, kSize.height - kPlate.height});
  picture(this, "gameUI/common/itemFrame.png", {{5, 10}, kCorner, kContentZ, kFrame});
  const auto column = [this](int tag, const std::string& text, float x, const Font& font) {
    label(this, text, font, {{x, kPlate.height / 2}, kLeft, kContentZ, tag});
  };
  column(kKind, "", 135, {26, colors::kBrown});
  column(kGainCaption, say("Farmshouhuohou"), 300, {20, colors::kBrown});
  column(kGain, "", 370, {20, {190, 40, 0}});
  column(kTimeCaption, say("Farmchengshushijian"), 500, {20, colors::kBrown});
  column(kTime, "", 570, {20, {0, 110, 175}});
  return true;
}

void QNWaterTableCell::updateCell(const std::string& icon, const std::string& kind, const std::string& gain,
                                  const std::string& time) {
  centre(getChildByTag(kFrame), icon.empty() ? nullptr : Sprite::createWithFrame(icon), kIcon);
  const auto write = [this](int tag, const std::string& text, int next) {
    auto* column = getChild<Label>(tag);
    column->setText(text);
    // A text may reach to 8 before the next column: the kind has 300 - 135 - 8 = 157 and the gain
    // 500 - 370 - 8 = 122. The time has no column after it and isn't fitted.
    fitInto(column, getChildByTag(next)->getPosition().x - column->getPosition().x - 8);
  };
  write(kKind, kind, kGainCaption);
  write(kGain, gain, kTimeCaption);
  getChild<Label>(kTime)->setText(time);
}

void QNWaterTableCell::setButton(int tag, Callback<Node*> onTap) {
  // The button of the row's earlier kind has to go first, or it would stay in the same place with
  // a callback that plants the wrong fruit.
  if (button_) button_->removeFromParent();
  button_ = button(this, {.picture = "gameUI/common/button1.png", .caption = say("Farmshiyong"), .priority = -100},
                   std::move(onTap), {.at = {770, 30}, .z = 1000, .tag = tag});
}
