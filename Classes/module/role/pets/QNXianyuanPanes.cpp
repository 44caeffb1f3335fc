/*
 * Shows the details of one pet in two panes, one for an own pet and one for a pet to recruit. In
 * both, `init` makes the fixed parts with empty texts and gives them tags, and `updateInfo` fills
 * them for the pet now chosen, so `init` must have succeeded first. Eggs, stars and items are
 * removed and made anew each time, while bars and most labels are kept and only change their
 * values. The own pet's numbers come together in `getGrowth`, from the role properties and the
 * tables; a pet that isn't there empties the texts.
 */
#include "module/role/pets/QNXianyuanPanes.h"

#include <algorithm>
#include <array>
#include <optional>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/board/Cultivation.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace engine;
using Quen::QNPets;
using Quen::QNPetsConfig;
using Quen::Msg::ITEM_TYPE_PROPS;

namespace {

constexpr Size kPlate{783, 202};
constexpr int kAttributes = 4;
constexpr int kItems = 3, kLines = 3;  // of a pet that isn't owned
constexpr const char* kGreyStar = "gameUI/XianYuanLu/grayStar.png";

NineSlice* addPlate(Node* pane, const QNParts::Place& place) {
  NineSlice* plate = QNParts::stretched(pane, "gameUI/common/grayCommon.png", kPlate, place);
  // Keeps a border of 30 on each side unstretched: a picture of 100 by 80 has a middle of 40 by 20
  // that grows to the size of the plate.
  if (plate) plate->setInsets({30, 30, plate->getOriginalSize().width - 60, plate->getOriginalSize().height - 60});
  return plate;
}

// One attribute of a pet on its way to the next star.
struct Growth {
  int64_t now = 0;
  int64_t increment = 0;
  int64_t maximum = 0;  // 0 when there is no next star, or the tables don't tell
};

// Life, the attack of its job, and both defences.
std::array<Growth, kAttributes> getGrowth(const QNPetsConfig& pet, const QNPets* kind) {
  const auto value = [&](EROLEATTRIBUTE one) { return roles().getU32RoleAtributeById(pet.id, one); };
  const uint32_t job = value(ROLE_JOB);
  const EROLEATTRIBUTE attack = cultivation::attackOf(job);
  std::array<Growth, kAttributes> all{{{value(ROLE_HP_MAX)}, {value(attack)}, {value(ROLE_PDEF)}, {value(ROLE_MDEF)}}};

  // The row's key packs level and job: level 35 and job 2 give 3521.
  const QNTextReader* bases = hub().getRoleDict()->objectForKey(value(ROLE_LEVEL) * 100 + job * 10 + 1);
  const QNPbDictListController* kinds = QNPbDictListController::getPbdInCache("xml/Pets.pbd");
  // Without a next star or a table row the present values still go out, with increment and maximum
  // left at 0. The test of the stars must come before `starFactors` is read at `starLevel + 1`.
  if (!kind || !bases || !kinds || pet.starLevel >= QNXianyuanRecruitPetInfoLayer::kStars) return all;
  const float percentBase = tables().getGlobalInitValue().PercentBase;
  const auto talent = static_cast<float>(QNPercent::fraction(value(ROLE_WASH), percentBase));
  // Only the difference between two stars counts, as the present value already stands in `now`.
  const float step = kind->starFactors[pet.starLevel + 1] - kind->starFactors[pet.starLevel];
  const char* const columns[kAttributes] = {"HP", attack == ROLE_PATK ? "PATK" : "MATK", "PDEF", "MDEF"};
  for (size_t i = 0; i < all.size(); ++i) {
    const uint32_t base = bases->getUInt(columns[i]);
    // A base of 1000, a talent of 1.5 and factors that go from 1.0 to 1.5 add 750. The maximum
    // below leaves the talent out: the same base with a table value of 3 gives 3000.
    all[i].increment = QNPercent::whole<uint32_t>(static_cast<float>(base) * talent * step);
    all[i].maximum = QNPercent::whole<uint32_t>(static_cast<double>(base) *
                                                kinds->getChildUintValueForKey(pet.cfgId, "MaxAttributeStr"));
  }
  return all;
}

}  // namespace

// --- an own pet

bool QNXianyuanRecruitPetInfoLayer::init() {
  setContentSize({1096, 200});
  if (!addPlate(this, {.at = {25, 45}})) return false;
  QNParts::picture(this, "UI/common/itemFrame.png", {.at = {80, 95}, .tag = kEggFrame});
  QNParts::picture(this, "gameUI/XianYuanLu/hunzhitext.png", {.at = {255, 202}, .z = 10});
  if (!addBar("hunzhicur.png", "huizhibg.png", "huizhibg.png", {317, 202}, kComposeBar)) return false;
  QNParts::label(this, "", {.box = {200, 30}}, {.at = {420, 202}, .tag = kComposeText});

  constexpr const char* kNames[kAttributes] = {"PetShengming", "PetGongji", "PetWufang", "PetMofang"};
  constexpr QNParts::Font kSmall{.size = 18, .box = {60, 30}};
  // Four rows, 33 apart, at 165, 132, 99 and 66. Row `i` has its value, bar and increment at the
  // three first tags plus `i`, which is how `showAttributes` finds them.
  for (int i = 0; i < kAttributes; ++i) {
    const float y = 165 - 33 * static_cast<float>(i);
    QNParts::label(this, say(kNames[i]), kSmall, {.at = {245, y}});
    QNParts::label(this, "", kSmall, {.at = {305, y}, .tag = kFirstValue + i});
    if (!addBar("progressSel.png", "progressNext.png", "progressNor.png", {365, y}, kFirstBar + i)) return false;
    QNParts::label(this, "", {.size = 18, .color = {216, 255, 0}, .box = {100, 30}},
                   {.at = {668, y}, .tag = kFirstIncrement + i});
  }
  return true;
}

bool QNXianyuanRecruitPetInfoLayer::addBar(const char* fill, const char* nextFill, const char* frame, Vec2 position,
                                           int tag) {
  const std::string folder = "gameUI/XianYuanLu/";
  QNProgressBar* bar = QNProgressBar::create();
  // The bar joins the pane only once its three pictures have loaded; a failure makes `init` fail,
  // so `fillBar` can count on each bar.
  return bar->initLayer(folder + fill, folder + nextFill, folder + frame) &&
         QNParts::put(this, bar, {.at = position, .tag = tag});
}

// Both are percentages: `now` is what the pet has, `next` what it would have after the next step.
void QNXianyuanRecruitPetInfoLayer::fillBar(int tag, int now, int next) {
  auto* bar = getChild<QNProgressBar>(tag);
  bar->setCurrentProgress(now);
  bar->setNextCurrentProgress(next);
}

void QNXianyuanRecruitPetInfoLayer::updateInfo(int index) {
  const std::vector<QNPetsConfig>& pets = hub().getPetsMgr()->getAllPetConfig();
  // A negative index becomes a huge one here, so that -1 fails the same test as an index beyond
  // the end and the pane shows no pet.
  const auto place = static_cast<size_t>(index);
  const QNPetsConfig* pet = place < pets.size() ? &pets[place] : nullptr;
  const std::optional<QNPets> record = pet ? PetsMgr::getPetDataByCfgId(pet->cfgId) : std::nullopt;
  // Points into `record`, as `pet` points into the manager's list, so neither may be kept after
  // this call. It is null for an own pet whose kind the table lacks.
  const QNPets* kind = record ? &*record : nullptr;
  // The eggs come first, because their number decides whether `showCompose` previews a feeding.
  const uint64_t eggs = showEggs(pet ? PetsMgr::getEegCfgId(pet->cfgId) : 0);
  showStars(pet ? pet->starLevel : 0);
  showCompose(pet, kind, eggs > 0);
  showAttributes(pet, kind);
}

// Answers how many there are in the bag.
uint64_t QNXianyuanRecruitPetInfoLayer::showEggs(uint32_t cfgId) {
  items().resetOptimizeEgg();
  const uint64_t count = items().getEegCount(cfgId);
  Sprite* icon = cfgId != 0 ? QNQualityIcon::CreateIconWithQualityByID(cfgId, ITEM_TYPE_PROPS) : nullptr;
  QNParts::centre(getChildByTag(kEggFrame), icon, kEggIcon);
  const std::string name = items().getItemNameById(ITEM_TYPE_PROPS, cfgId);
  // The label is made anew rather than changed, so that its text is fitted to the room of 158 each
  // time.
  removeChildByTag(kEggText);
  QNParts::label(this, cfgId != 0 ? QNFormat::text("%s %d", name, count) : "", {.size = 20, .room = 158},
                 {{72, 75}, QNParts::kLeft, 0, kEggText});
  return count;
}

void QNXianyuanRecruitPetInfoLayer::showStars(uint32_t stars) {
  float x = 848;
  for (uint32_t i = 0; i < kStars; ++i) {
    const int tag = kFirstStar + static_cast<int>(i);
    // The tags are used again on each call, so the old star has to go before the new one comes.
    removeChildByTag(tag);
    const char* picture = i < stars ? "gameUI/XianYuanLu/goldStar.png" : kGreyStar;
    if (const Sprite* star = QNParts::picture(this, picture, {.at = {x, 156}, .tag = tag})) {
      // Each star moves the next by its own width and a gap of 1: with pictures 30 wide they stand
      // at 848, 879 and 910. A picture that fails to load takes no room.
      x += star->getContentSize().width + 1;
    }
  }
}

void QNXianyuanRecruitPetInfoLayer::showCompose(const QNPetsConfig* pet, const QNPets* kind, bool hasEgg) {
  // Also guards `starPoints`, which has no entry for a pet that has all its stars.
  const bool canGrow = pet && kind && pet->starLevel < kStars;
  const int64_t degree = canGrow ? pet->composeDegree : 0;
  const int64_t need = canGrow ? kind->starPoints[pet->starLevel] : 0;
  // One egg is previewed as one point: at 3 of 10 the second fill shows 4 of 10, but only when the
  // bag has an egg.
  fillBar(kComposeBar, QNPercent::ofBar(degree, need), hasEgg ? QNPercent::ofBar(degree + 1, need) : 0);
  getChild<Label>(kComposeText)->setText(canGrow ? QNFormat::text("%d/%d", degree, need) : "");
}

void QNXianyuanRecruitPetInfoLayer::showAttributes(const QNPetsConfig* pet, const QNPets* kind) {
  const auto all = pet ? getGrowth(*pet, kind) : std::array<Growth, kAttributes>{};
  const bool isGrown = pet && pet->starLevel >= kStars;
  for (int i = 0; i < kAttributes; ++i) {
    const Growth& one = all[static_cast<size_t>(i)];
    // A pet with all its stars has a maximum of 0 from `getGrowth`, so its bar is set to full by
    // hand. Otherwise 800 with an increment of 100 and a maximum of 2000 fills 800 of 2000 and
    // previews 900.
    fillBar(kFirstBar + i, isGrown ? 100 : QNPercent::ofBar(one.now, one.maximum),
            QNPercent::ofBar(one.now + one.increment, one.maximum));
    getChild<Label>(kFirstValue + i)->setText(pet ? std::to_string(one.now) : "");
    getChild<Label>(kFirstIncrement + i)->setText(pet ? QNFormat::text("(+%d)", one.increment) : "");
  }
}

// --- a pet that may be recruited

bool QNXianyuanNoRecruitPetInfoLayer::init() {
  constexpr int kPlateTag = 1000, kSeparator = 10;
  setContentSize(kPlate);
  NineSlice* plate = addPlate(this, {.tag = kPlateTag});
  QNParts::picture(plate, "gameUI/XianYuanLu/fengexian.png", {.at = {281, 131}, .tag = kSeparator});
  QNParts::label(this, "", {.size = 30, .color = {255, 190, 100}, .box = {189, 43}},
                 {.at = {299, 130}, .z = 2, .tag = kName});
  constexpr Vec2 kPlaces[kLines] = {{252, 90}, {252, 60}, {316, 30}};
  for (int i = 0; i < kLines; ++i) {
    const Color3 color = i == kLines - 1 ? colors::kYellow : Color3{};
    QNParts::label(this, "", {.size = 18, .color = color, .box = {500, 30}, .align = HAlign::Left},
                   {.at = kPlaces[i], .z = 2, .tag = kFirstLine + i});
  }
  return plate != nullptr;
}

void QNXianyuanNoRecruitPetInfoLayer::updateInfo(uint32_t feelingId) {
  const QNDictionary* table = QNDictionary::getDictInCache("xml/NPCFeeling.pbd");
  const QNDictionary* row = table && feelingId != 0 ? table->getDict(feelingId) : nullptr;
  // The feeling id serves as the config id here, since they are the same number. 0 stands for no
  // pet and clears the pane.
  getChild<Label>(kName)->setText(feelingId != 0 ? PetsMgr::getPetName(feelingId) : "");
  for (int i = 0; i < kLines; ++i) {
    getChild<Label>(kFirstLine + i)->setText(row ? row->getString("PetIntroduction" + std::to_string(i + 1)) : "");
  }
  // All places are emptied, so that a pet with fewer items doesn't keep those of the one before.
  // The text under an item goes with its frame.
  for (int place = 0; place < kItems; ++place) removeChildByTag(kFirstItem + place);
  // `n` counts the table's columns and `place` the items shown, so an empty column leaves no gap:
  // ids 0, 5 and 7 take places 0 and 1.
  for (int n = 1, place = 0; row && n <= kItems; ++n) {
    const uint32_t itemId = row->getUInt("ItemID" + std::to_string(n));
    if (itemId != 0) addItem(place++, itemId, row->getUInt("ItemNum" + std::to_string(n)));
  }
}

// The first stands before the texts; the others follow smaller, in the free corner to the right of the name.
void QNXianyuanNoRecruitPetInfoLayer::addItem(int place, uint32_t itemId, uint32_t needed) {
  constexpr Vec2 kPlaces[kItems] = {{55, 50}, {545, 141}, {680, 141}};
  const float scale = place == 0 ? 1 : 0.5f;
  Sprite* frame = QNParts::picture(this, "UI/common/itemFrame.png", {.at = kPlaces[place], .tag = kFirstItem + place});
  if (!frame) return;
  frame->setScale(scale);
  // As a child of the frame the icon shrinks with it and needs no scale of its own.
  QNParts::centre(frame, QNQualityIcon::CreateIconWithQualityByID(itemId, ITEM_TYPE_PROPS), kNoTag);
  const std::string text = QNFormat::text("%s %d/%d", items().getItemNameById(ITEM_TYPE_PROPS, itemId),
                                          items().getItemNumById(itemId), needed);
  // Anchored at the middle of its upper edge, the text hangs just below the frame.
  Label* label = QNParts::label(frame, text, {.size = 18, .room = 139},
                                {{QNParts::middleOf(frame).x, -6}, {0.5f, 1}, 0, kFirstItemText + place});
  // Undoes the frame's scale, so that the text under a small frame is as large as under the first:
  // 1 / 0.5 is 2, and the frame halves it again. It starts from the label's own scale, to keep
  // what fitting it to its room may have done.
  label->setScale(label->getScale() / scale);
}
