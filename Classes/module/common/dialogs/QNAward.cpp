/*
 * Turns a list of awards into icons with name and count, laid out by how many there are. `getLook`
 * finds name and frame, from the item tables for items and from a fixed list for currencies.
 * `init` loads the frames, then looks up, builds and places each award; `createIcon` makes a
 * single icon from the same look.
 */
#include "module/common/dialogs/QNAward.h"

#include <algorithm>

#include "Hub.h"
#include "engine/draw/Sprite.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/battle/result/AwardItem.h"
#include "module/model/ItemType.h"

using namespace engine;

namespace {

// Of the lower left corner, for so many awards.
Vec2 placeOf(size_t i, size_t count) {
  if (count == 1) return {174, 205};
  if (count == 2) return {i == 0 ? 64.0f : 265.0f, 205};
  // Three columns, 140 apart. Of five awards the last has i = 4, so it stands in column 1 of the
  // lower row, at (195, 152).
  const float x = 55 + 140 * static_cast<float>(i % 3);
  if (count == 3) return {x, 205};
  return {x, i < 3 ? 271.0f : 152.0f};
}

}  // namespace

QNAward::Look QNAward::getLook(int type, uint32_t id) {
  if (isItem(type)) return {items().getItemNameById(type, id), items().getItemIconIdDictById(type, id)};
  struct Currency {
    int type;
    const char* name;
    const char* icon;
  };
  static constexpr Currency currencies[] = {
      {Quen::Msg::ITEM_TYPE_EXP, "WardExp", "expIcon.png"},
      {Quen::Msg::ITEM_TYPE_COPPER, "WardCoin", "xianling.png"},
      {Quen::Msg::ITEM_TYPE_GOLD, "PVP_Award_GOLD", "goldIcon.png"},
      {Quen::Msg::ITEM_TYPE_YUELI, "WardYueLi", "yueliIcon.png"},
      {Quen::Msg::ITEM_TYPE_8, "WardExp", "expIcon.png"},  // experience too
      {Quen::Msg::ITEM_TYPE_POTENTIAL, "wordpotential", "potentialIcon.png"},
      {Quen::Msg::ITEM_TYPE_TILI, "apValue", "tiliIcon.png"},
  };
  for (const Currency& currency : currencies) {
    if (currency.type == type) return {say(currency.name), currency.icon};
  }
  return {};
}

// `init` calls this itself, but `createIcon` doesn't: whoever uses that alone takes care of the
// loading.
void QNAward::loadIcons() {
  frames::load("Equip.plist");
  frames::load("items.plist");
}

Node* QNAward::createIcon(int type, uint32_t id, const Look& look) {
  // An empty or unknown frame name falls back to the empty picture, where `init` leaves such an
  // award out.
  Sprite* icon = Sprite::createWithFrame(frames::find(look.icon) ? look.icon : "backGround.png");
  if (isItem(type)) QNQualityIcon::AddQualityIconByIdAndType(icon, id, type);
  return icon;
}

QNAward* QNAward::create(const std::vector<CltBattleResult>& awards) { return makeInit<QNAward>(awards); }

// An award that can't be shown leaves its place empty.
bool QNAward::init(const std::vector<CltBattleResult>& awards) {
  loadIcons();
  // Awards after the sixth are dropped. The layout follows this count, including awards that are
  // skipped below.
  const size_t count = std::min(awards.size(), kMost);
  for (size_t i = 0; i < count; ++i) {
    const CltBattleResult& award = awards[i];
    const Look look = getLook(award.type, award.id);
    if (look.icon.empty() || look.name.empty()) continue;
    Sprite* icon = Sprite::createWithFrame(look.icon);
    if (isItem(award.type)) QNQualityIcon::AddQualityIconByIdAndType(icon, award.id, award.type);
    AwardItem* item = icon ? AwardItem::create(icon, look.name, std::to_string(award.count), false) : nullptr;
    if (QNModel::breakIf(!item)) continue;
    // From three awards on the places are 140 apart instead of 201, so the items shrink to about
    // 0.72.
    item->setScale(count > 2 ? kSmall : 1);
    item->setAnchor({0, 0});
    item->setPosition(placeOf(i, count));
    addChild(item);
  }
  return true;
}
