/*
 * Builds the popup for one of two ways to refine, paid with items or with gold. init() picks
 * showItems() or showGold(); each displays cost and gain and leaves in allowed_ whether the role
 * can pay. menuCallBack() relies on that flag when OK is tapped, and then closes the popup.
 */
#include "module/magicWeapon/QNWeaponRefine.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/model/GlobalParam.h"
#include "module/model/QNTextReader.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"

using namespace engine;

namespace {

// One less than the priority of the weapon panel's buttons, which come after the popup.
constexpr int kPriority = 50;
constexpr int kTitle = 11001;
constexpr GuidePointer kToOk{2022, 4, false};
constexpr uint32_t kGoldRefinesOfStar = 6;  // one brings a sixth of a star's experience, and a stone's on top

}  // namespace

bool QNWeaponRefine::init(RefineType type) {
  type_ = type;
  if (!load("panelkit/xianbaojilian.json", Fit::Parent)) return false;
  setText(kTitle, say(type == REFINE_GOLD ? "goldRefine" : "commonRefine"));
  type == REFINE_GOLD ? showGold() : showItems();
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

void QNWeaponRefine::showItems() {
  constexpr float kFoot = 146;
  const uint32_t item = globalParam::number("ItemidForFairy");
  const uint64_t owned = items().getItemNumById(item);
  const std::string& colon = say("Operator_Colon");
  showCost(QNQualityIcon::CreateIconWithQualityByID(item, Quen::Msg::ITEM_TYPE_PROPS), kFoot, 24,
           say("skyLadderName") + colon + items().getItemNameById(Quen::Msg::ITEM_TYPE_PROPS, item),
           say("number") + colon + std::to_string(owned));
  // The gain is that of the whole stock: if one item were worth 20, then 7 owned would show 140.
  QNParts::label(this, QNFormat::text(say("canGetExpNum"), globalParam::number("ItemExpForFairy") * owned, owned),
                 {.size = 26, .room = getContentSize().width - 40},
                 {{getContentSize().width / 2, kFoot - 20}, {0.5f, 1}});
  addButton(kOk, 0.5f);
  // OK is there even with nothing to spend; it then closes the popup without a request.
  allowed_ = owned > 0;
}

void QNWeaponRefine::showGold() {
  const QNMagicWeaponData& weapon = magicWeapon();
  const QNTextReader* row = weapon.findRow(weapon.getWeaponId());
  // The division drops the remainder. If the row asks for 1000 and an item is worth 20, the popup
  // shows 1000 / 6 = 166, plus 20, so 186. Without a row only the item's part remains.
  const uint64_t exp =
      (row ? row->getUInt("item_exp") : 0) / kGoldRefinesOfStar + uint64_t{globalParam::number("ItemExpForFairy")};
  const uint64_t price = globalParam::number("GoldCountForFairy");
  // The sheet is loaded before a sprite is made from one of its frames.
  frames::load("items.plist");
  showCost(Sprite::createWithFrame("goldIcon.png"), 150, 26,
           say("PVP_Award_GOLD") + say("Operator_Colon") + std::to_string(price), say("exp") + std::to_string(exp));
  addButton(kOk, 0.25f);
  addButton(kCancel, 0.75f);
  // Compared once, when the popup is built. Gold gained or spent while it is open doesn't change
  // allowed_.
  allowed_ = ownRole::number(ROLE_GOLD) >= price;
}

// The icon in its frame, and two lines beside it.
void QNWeaponRefine::showCost(Node* icon, float y, float fontSize, const std::string& first,
                              const std::string& second) {
  Sprite* frame = QNParts::picture(this, "gameUI/common/itemFrame.png", {.at = {70, y}});
  // The two lines are placed by the frame's box, so without the frame they are left out as well.
  if (!frame) return;
  QNParts::centre(frame, icon, kNoTag);
  Vec2 corner{frame->getBoundingBox().maxX() + 40, frame->getBoundingBox().maxY()};
  const Label* line = QNParts::label(this, first, {.size = fontSize, .room = getContentSize().width - corner.x - 20},
                                     {corner, QNParts::kTopLeft});
  // Measured from the real height of the first line, so a taller one pushes the second down
  // instead of running into it.
  corner.y -= line->getContentSize().height + 16;
  QNParts::label(this, second, {fontSize}, {corner, QNParts::kTopLeft});
}

// `share`: of the popup's width, for its middle.
void QNWeaponRefine::addButton(int tag, float share) {
  QNParts::button(
      this, {.picture = "panelkit/public/gonggonganniu_xiao.png", .caption = say(tag == kOk ? "ok" : "cancel")},
      {this, &QNWeaponRefine::menuCallBack}, {{getContentSize().width * share, 30}, QNParts::kFoot, 0, tag});
}

void QNWeaponRefine::beginGuide() {
  // The pointer aims at the OK button, so this does nothing if that button wasn't made.
  if (const auto* ok = getChild<QNMenu>(kOk)) kToOk.showIfBegun(this, ok->getQNMenuItem());
}

void QNWeaponRefine::menuCallBack(Node* button) {
  // Cancel skips all of this and only closes. OK sends the request if the role can pay; if not,
  // gold gets a notice, while the item popup just closes.
  if (button->getTag() == kOk) {
    if (type_ == REFINE_COMMON) kToOk.hide(this);
    if (allowed_) {
      magicWeapon().reqRefineWeapon(type_);
    } else if (type_ == REFINE_GOLD) {
      // Shown on the parent, because this popup is removed right after.
      notice::show("gold_notenough", getParent());
    }
  }
  remove();
}

// A touch inside is claimed. One outside closes the popup and is not claimed.
bool QNWeaponRefine::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  remove();
  return false;
}
