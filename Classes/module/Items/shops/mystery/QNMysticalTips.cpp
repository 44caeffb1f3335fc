/*
 * Builds the tips for one slot of the mystery shop from the model's goods and their table row, and
 * sends the purchase. `init` draws everything and fails for an empty slot, so the shop gets no
 * tips for it. Equipment is written line by line through `EquipLines`, other goods as one
 * description. Shop and index are kept but not the goods, which `buy` looks up again.
 */
#include "module/Items/shops/mystery/QNMysticalTips.h"

#include <algorithm>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNEquipsTips.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"

using namespace engine;

namespace {

enum Widgets { kIconHolder = 202, kDetails = 207, kTimes = 20002, kCount = 20004, kCountToBuy = 20006 };
constexpr int kLayout = 10;
constexpr int kDescription = 50;
constexpr int kIcon = 1;  // on its holder

constexpr Color3 kNameColor = colors::kDarkRed;

// Writes what a piece of equipment asks and gives, a line under the other.
class EquipLines {
 public:
  explicit EquipLines(Node* parent) : parent_(parent) {}

  // Name and value share a foot, and the name's height decides how far the next line moves down:
  // 24 high, the first stands at 226 and the second at 202.
  void add(const std::string& name, const std::string& value, Color3 color) {
    const Label* label = QNParts::label(parent_, name, {.size = 20, .color = kNameColor}, {.at = {20, y_}});
    QNParts::label(parent_, value, {.size = 20, .color = color}, {.at = {180, y_}});
    lineHeight_ = label->getContentSize().height;
    y_ -= lineHeight_;
  }

  void addAttributes(const std::vector<EquipValue>& values, Color3 color) {
    // `y_` is already one line further down, so adding the height gives the foot of the last line,
    // and the picture starts 6 below it. After two lines of 24, 178 + 24 - 6 is 196. At least one
    // `add` has to come before, or the height is still 0.
    const Vec2 top{10, y_ + lineHeight_ - 6};
    Sprite* line =
        QNParts::picture(parent_, "panelkit/public/fengexian_hong.png", {.at = top, .anchor = QNParts::kTopLeft});
    // Only ever shrinks: in a parent 270 wide a picture of 500 gets the scale 0.5, and one of 200
    // keeps its size.
    if (line) line->setScaleX(std::min(1.0f, (parent_->getContentSize().width - 20) / line->getContentSize().width));
    // With a picture 4 high the foot goes from 178 to 168. A line of 24 then reaches up to 192,
    // just where the picture ends.
    y_ -= 6 + (line ? line->getContentSize().height : 0);
    for (const EquipValue& one : values)
      add(QNPackageModel::getEquipValue(one.attribute), std::to_string(one.value), color);
  }

 private:
  Node* parent_;
  float y_ = 226;  // of the next line's foot
  float lineHeight_ = 0;
};

}  // namespace

bool QNMysticalTips::init(int index, uint32_t shopId, bool bought) {
  shopId_ = shopId;
  index_ = static_cast<uint32_t>(index);
  const GridItemData* goods = items().getMysteryItemData(index_);
  const QNPackageModel::Row row = goods ? items().getItemDictById(goods->kind, goods->cfgId) : nullptr;
  // The row is checked before anything is loaded, since all that follows reads from it.
  if (!row || !load("panelkit/tishikuang.json", Fit::Parent, kLayout, 1)) return false;
  setButtons({{kClose, &QNMysticalTips::close}, {kBuy, &QNMysticalTips::buy}});
  if (bought) setText(kBuy, say("bought"));
  setButtonEnabled(kBuy, !bought);

  if (Sprite* icon = QNQualityIcon::CreateIconWithQualityByID(goods->cfgId, goods->kind)) {
    icon->setScale(QNAward::kSmall);
    put(kIconHolder, icon, kIcon);
  }
  setText(kName, row->getString("name"), getRoomBetween(kName, kClose));
  setShown(kTimes, false);
  setNumber(kCount, goods->count);
  setNumber(kCountToBuy, goods->count);
  // The row has the price of one piece, but the goods go as a whole: 5 pieces at 300 show 1500.
  // The product is made in 64 bits, so a large one doesn't wrap.
  setText(kPrice, std::to_string(uint64_t{row->getUInt("buy_price")} * goods->count));
  initEquipAndPropsData(*row, *goods);
  return setModal(QNMenu::kPriority, kClose);  // before the shop's buttons that it covers
}

void QNMysticalTips::initEquipAndPropsData(const QNTextReader& row, const ItemInCell& goods) {
  Widget* details = getWidget(kDetails);
  if (!details) return;
  if (goods.kind != Quen::Msg::ITEM_TYPE_EQUIP) {
    QNParts::label(
        details, row.getString("description"),
        {.size = 18, .color = kNameColor, .box = {270, 226}, .align = HAlign::Left, .alignVertical = VAlign::Top},
        {.at = {20, 20}, .z = 1, .tag = kDescription});
    return;
  }
  EquipLines lines(details);
  lines.add(say("need level"), row.getString("equip_level"), colors::kRed);
  lines.add(say("need profession"), QNEquipsTips::strOccupationByType(row.getInt("occupation")), colors::kRed);
  lines.addAttributes(items().getFixedValues(goods.cfgId), kNameColor);
  lines.addAttributes(items().getImprovableValues(goods.cfgId, 0), colors::kRed);
}

// A touch outside goes on to the shop, where it may open the next goods.
bool QNMysticalTips::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  close();
  return false;
}

void QNMysticalTips::buy() {
  // The index still means the goods that are shown, because `takeNewGoods` removes the tips when
  // others come. If the model has none any more, nothing is sent and the tips stay.
  const GridItemData* goods = items().getMysteryItemData(index_);
  if (QNModel::breakIf(!goods)) return;
  items().buyItemsFromMysteryShop(shopId_, goods->kind, goods->cfgId, index_);
  close();
}
