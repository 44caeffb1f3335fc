/*
 * Shows one goal of the guide beside the player's progress towards it, with a button to the
 * matching screen. A static table of kinds ties an activity type to its columns in the level
 * table, its texts, a function that measures progress and one that opens the screen. `init` looks
 * up the kind and the goal once; `refresh` then measures again and rewrites the label, so it can
 * be called whenever items or training change. The measuring functions read the shared item and
 * role models and keep nothing themselves.
 */
#include "module/role/stronger/SpriteItem.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNPanel.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

// Of each piece that the role wears.
std::vector<int64_t> measureWorn(int64_t (*measure)(const ItemInCell& piece)) {
  std::vector<int64_t> values;
  // Slots are numbered from 1 up to and including `kSlots`. Empty ones are left out rather than
  // counted as 0: a role with a single piece strengthened to 8 has a lowest value of 8.
  for (int slot = 1; slot <= static_cast<int>(QNPackageModel::kSlots); ++slot) {
    const GridItemData* piece = items().getItemByMasterIDAndEquipType(hub().getRoleId(), slot);
    if (piece && piece->holdsItem()) values.push_back(measure(*piece));
  }
  return values;
}

// The minimum of an empty range is undefined, so a role that wears nothing gets 0.
int64_t lowest(const std::vector<int64_t>& values) { return values.empty() ? 0 : std::ranges::min(values); }

int64_t lowestStrengthening() {
  return lowest(measureWorn([](const ItemInCell& piece) -> int64_t { return piece.improveLevel; }));
}

int64_t lowestLevel() {
  return lowest(measureWorn([](const ItemInCell& piece) -> int64_t {
    const QNPackageModel::Row row = items().getItemDictById(piece.kind, piece.cfgId);
    // A piece whose row isn't found counts as level 0 and so pulls the lowest value down to 0.
    return row ? row->getUInt("equip_level") : 0;
  }));
}

int64_t lowestQuality() {
  return lowest(
      measureWorn([](const ItemInCell& piece) -> int64_t { return items().getEquipQualityById(piece.cfgId); }));
}

int64_t gemsSet() {
  const auto gemsIn = [](const ItemInCell& piece) -> int64_t {
    // A zero id stands for a socket without a gem: the ids 501, 0, 502, 0 give 4 - 2 = 2.
    return std::ssize(piece.gemCfgIds) - std::ranges::count(piece.gemCfgIds, 0u);
  };
  const std::vector<int64_t> gems = measureWorn(gemsIn);
  // The start value's type decides the type of the sum, so a plain 0 would add up in int.
  return std::accumulate(gems.begin(), gems.end(), int64_t{0});
}

// The trained values belong to the current instance of `roles()`, not to a role named here.
// `QNWantStrong` selects the player's role before it asks for them and skips refreshing while
// another is current.
int64_t trainedSum() {
  int64_t sum = 0;
  for (const EROLEATTRIBUTE attribute : {ROLE_STR, ROLE_STA, ROLE_SPI}) {
    sum += QNTextReader::toInt(roles().getTarinCurVlaue(attribute));
  }
  return sum;
}

}  // namespace

// Ties a type to everything that differs between rows, so a new way of growing needs an entry in
// `findKind` and its two columns in the level table, with no change to `init` or `refresh`.
struct SpriteItem::Kind {
  TYPE_ACTIVITY type;
  const char* iconColumn;
  const char* goalColumn;
  const char* title;
  const char* unit;  // null: none
  int64_t (*progress)();
  void (*open)(QNMainScene& scene);
};

// The table is static because rows keep the returned pointer in `kind_` for as long as they live.
// A type without an entry gives null, which makes `init` fail.
const SpriteItem::Kind* SpriteItem::findKind(TYPE_ACTIVITY type) {
  static constexpr Kind kinds[] = {
      {ACTIVITY_IMPROVE, "improveIcon", "improveGoal", "StrongImprove", nullptr, lowestStrengthening,
       [](QNMainScene& scene) { scene.openEquipSystem(0); }},
      {ACTIVITY_UPGRADE, "upgradeIcon", "upgradeGoal", "StrongUpgrade", "Mop_level", lowestLevel,
       [](QNMainScene& scene) { scene.openEquipSystem(3); }},
      {ACTIVITY_GEM, "gemIcon", "gemNumGoal", "StrongGem", nullptr, gemsSet,
       [](QNMainScene& scene) { scene.openEquipSystem(2); }},
      {ACTIVITY_COMPOUND, "compoundIcon", "compoundGoal", "StrongCompound", nullptr, lowestQuality,
       [](QNMainScene& scene) { scene.openEquipSystem(1); }},
      {ACTIVITY_TRAIN, "TrainIcon", "TrainGoal", "StrongTrain", "HIMOP_APPOINT", trainedSum,
       [](QNMainScene& scene) { scene.openRoleBoard(); }},
  };
  const Kind* kind = std::ranges::find(kinds, type, &Kind::type);
  return kind == std::end(kinds) ? nullptr : kind;
}

// Gives null both when the table can't be had and when it has no row for the level, so callers
// need a single check.
const QNTextReader* SpriteItem::getDicByLevel(uint32_t level) {
  const QNPbDictListController* table = hub().pbdController->get("xml/Wanna_stronger.pbd");
  return table ? table->getDict(level) : nullptr;
}

SpriteItem* SpriteItem::create(TYPE_ACTIVITY type, uint32_t level, int priority) {
  return makeInit<SpriteItem>(type, level, priority);
}

bool SpriteItem::init(TYPE_ACTIVITY type, uint32_t level, int priority) {
  kind_ = findKind(type);
  const QNTextReader* row = getDicByLevel(level);
  if (QNModel::breakIf(!kind_ || !row)) return false;
  // Must be set before the `refresh` at the end of `init`, which compares with it.
  goal_ = row->getUInt(kind_->goalColumn);
  setContentSize(kSize);

  Sprite* plate = QNParts::picture(this, "UI/wantStrong/icon.png", {{0, kSize.height / 2}, QNParts::kLeft});
  if (Sprite* icon =
          QNParts::picture(plate, row->getString(kind_->iconColumn), {{50, kSize.height / 2}, QNParts::kMiddle})) {
    icon->setScale(0.8f);
  }
  QNParts::label(this, "", {.size = 20, .align = HAlign::Left}, {{100, 104}, QNParts::kLeft, 1, kTextTag});
  QNParts::button(this, {.picture = "panelkit/public/luseanniu.png", .caption = say("click"), .priority = priority},
                  {this, &SpriteItem::openScreen}, {{100, 16}, QNParts::kCorner, 1, kButtonTag});
  refresh();
  return true;
}

void SpriteItem::refresh() {
  const std::string unit = kind_->unit ? say(kind_->unit) : "";
  const int64_t progress = kind_->progress();
  auto* label = getChild<Label>(kTextTag);
  // The unit follows both numbers. With a goal of 30, progress of 12 and a unit "lv", the first
  // line is the title and "30lv", the second the text of "StrongNow" and "12lv". Without a unit
  // the numbers stand alone.
  label->setText(QNFormat::text("%s%d%s%d", say(kind_->title), goal_, unit + "\n" + say("StrongNow"), progress) + unit);
  // Reaching the goal exactly is enough for green. The unsigned goal widens to 64 bits here, so
  // the comparison is a signed one.
  label->setColor(progress >= goal_ ? Color3{120, 230, 120} : colors::kCream);
}

// The role's board doesn't stay open beside another panel, so the guide makes way.
void SpriteItem::openScreen() {
  if (auto* guide = dynamic_cast<QNPanel*>(getParent())) guide->remove();
  if (QNMainScene* scene = QNMainScene::get()) kind_->open(*scene);
}
