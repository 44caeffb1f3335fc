/*
 * Shows the guild's present girl pet and sends the player's interactions with her. `init` builds
 * the children once under fixed tags; later `refresh` rewrites their texts from the shared guild
 * data, so that data must be stored before either update method is called. `updateGirlPetInfo`
 * also swaps the picture and passes the news to an open board, while `updateBeautyInfo` lets the
 * copper just earned float up from the button that was used.
 */
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"

#include <utility>

#include "Hub.h"
#include "QNPbController.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/girlPet/GirlPets.h"
#include "module/BangPai/girlPet/QNGirlPetAttribute.h"
#include "module/BangPai/girlPet/QNGirlPetSelect.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFloatTextList.h"

using namespace engine;
using namespace QNParts;
using QNFormat::text;

namespace {

constexpr uint32_t kHighestLevel = 10;
constexpr uint32_t kBonuses = 4;
constexpr uint32_t kInteractions = 3;  // their types count from 1
constexpr uint32_t kFreeInteraction = 1;
enum OnAnInteractionButton { kCopperTag = 1, kFeelingTag };

int tagAt(int first, uint32_t index) { return first + static_cast<int>(index); }

uint32_t cellOf(uint32_t girl, const char* column, uint32_t type) {
  // The type is part of the column's name: "copper_" and 2 read "copper_2" in the girl's row.
  return girlPets::row(girl).getUInt(column + std::to_string(type));
}

std::string copperText(uint32_t girl, uint32_t type) {
  return text("%s+%d", say("WardCoin"), cellOf(girl, "copper_", type));
}

std::string costText(const QNBangPaiData::GirlPet& girl, uint32_t type) {
  // Type 1 is limited by number, so it shows the uses that are left. Types 2 and 3 show the price
  // from "love_2" and "love_3".
  if (type == kFreeInteraction) return text("%d%s", girl.usableTimes, say("peopleNum"));
  return text("%s%d%s", say("bangpaixuyao"), cellOf(girl.id, "love_", type), say("PVP_Award_GOLD"));
}

}  // namespace

bool QNBeautifulGirlPet::init() {
  if (!addBackground("languageRes/BangPai/beautifulGirlBG.jpg", kBackground) || !addButtons()) return false;
  shownId_ = guilds().getGirlPet().id;
  // Has to come before the picture below, which names the girl's frame by "res" alone.
  frames::load(girlPets::kSheet);
  const std::string frame = girlPets::row(shownId_).getString("res");
  if (Sprite* girl = frame.empty() ? nullptr : picture(this, frame, {{}, kMiddle, 2, kPicture})) girl->setScale(2);
  addTexts();
  refresh();
  // Finds the children by their tags, so it comes after all of them have been added. A picture
  // that `updateGirlPetInfo` puts in later doesn't pass through here and brings its own place.
  QNLayoutConfig::layoutByConfig("QNGirlPet", this);
  QNLayout::childLayerAutoScale(this);
  setTouchPriority(40);
  setTouchEnabled(true);
  return true;
}

void QNBeautifulGirlPet::addTexts() {
  if (Sprite* plate = picture(this, "UI/BangPai/headLayer.png", {.z = 1, .tag = kNamePlate})) {
    constexpr Size kName{20, 80};
    const Size size = plate->getContentSize();
    label(plate, "", {20, colors::kGold, kName},
          {{size.width - 15 - kName.width, size.height - 15 - kName.height}, kCorner, 0, kNameTag});
  }
  label(this, say("lineUp_stringLevel"), {20}, {.z = 1, .tag = kLevelCaption});
  label(this, say("girlpetfeeling"), {20}, {.z = 1, .tag = kExpCaption});
  for (const int tag : {kLevel, kExp}) label(this, "", {20}, {.z = 1, .tag = tag});
  for (uint32_t i = 0; i < kInteractions; ++i) {
    label(this, "", {20, colors::kGreen}, {.z = 1, .tag = tagAt(kFirstCost, i)});
  }
  for (uint32_t i = 0; i < kBonuses; ++i) {
    // The four take the tags 13 to 16. A fifth would get 17, which is `kInstruction`.
    add(this, QNGirlPetAttribute::create(i, guilds().getGirlPet().level), {.z = 1, .tag = tagAt(kFirstBonus, i)});
  }
  add(this, QNGirlPetInstruction::create(), {.z = 1, .tag = kInstruction});
}

// False when the close button is missing.
bool QNBeautifulGirlPet::addButtons() {
  // The order of the captions fixes the type that each button sends, since `interact` works it out
  // from the tag: 20 is type 1, 22 is type 3.
  int tag = kFirstInteraction;
  for (const char* caption : {"qinjin", "aifu", "chanmian"}) {
    QNMenu* menu = button(this, {"UI/common/button1.png", "UI/common/button2.png", say(caption)},
                          {this, &QNBeautifulGirlPet::interact}, {.z = 3, .tag = tag++});
    // The tags 1 and 2 repeat on each button without a clash, because they are looked up on the
    // menu and not on the panel.
    label(menu, "", {20}, {{middleOf(menu).x, -50}, kFoot, 1, kCopperTag});
    label(menu, "", {20}, {{middleOf(menu).x, -25}, kFoot, 1, kFeelingTag});
  }
  button(this, {"UI/common/button7_nor.png", "UI/common/button7_sel.png", say("changeGirlPet")},
         {this, &QNBeautifulGirlPet::openBoard}, {.z = 3, .tag = kChange});
  const Size size = getContentSize();
  return button(this, {"UI/common/commonClose.png"}, {this, &QNBeautifulGirlPet::leave},
                {{size.width, size.height}, {1, 1}, 3, kClose});
}

// --- showing

void QNBeautifulGirlPet::refresh() {
  const QNBangPaiData::GirlPet& girl = guilds().getGirlPet();
  if (const Node* plate = getChildByTag(kNamePlate)) {
    plate->getChild<Label>(kNameTag)->setText(girlPets::row(girl.id).getString("name"));
  }
  setLabel(kLevel, text("%d%s", girl.level, say("Mop_level")));
  setLabel(kExp, text("%d/%d", girl.exp, girlPets::levelRow(girl.level).getUInt("exp")));
  updateAttribute(girl.level);
  for (uint32_t type = 1; type <= kInteractions; ++type) showInteraction(type);
}

void QNBeautifulGirlPet::updateAttribute(uint32_t level) {
  for (uint32_t i = 0; i < kBonuses; ++i) {
    if (auto* bonus = getChild<QNGirlPetAttribute>(tagAt(kFirstBonus, i))) bonus->setGirlPetAttribute(i, level);
  }
}

void QNBeautifulGirlPet::showInteraction(uint32_t type) {
  const QNBangPaiData::GirlPet& girl = guilds().getGirlPet();
  // The cost is a child of the panel, not of the button, so it is written even if the button is
  // missing.
  setLabel(tagAt(kFirstCost, type - 1), costText(girl, type));
  const Node* menu = getChildByTag(tagAt(kFirstInteraction, type - 1));
  if (!menu) return;
  menu->getChild<Label>(kCopperTag)->setText(copperText(girl.id, type));
  menu->getChild<Label>(kFeelingTag)->setText(text("%s+%d", say("girlpetfeeling"), cellOf(girl.id, "feelin_", type)));
}

void QNBeautifulGirlPet::updateBeautyInfo() {
  refresh();
  const uint32_t type = guilds().getGirlPet().lastInteraction;
  // Unsigned on purpose of the test: a type of 0 wraps to 4294967295, so one comparison turns away
  // 0 as well as anything above 3.
  Node* menu = type - 1 < kInteractions ? getChildByTag(tagAt(kFirstInteraction, type - 1)) : nullptr;
  QNFloatTextList* gain = add(menu, QNFloatTextList::create(), {{20, 80}, kCorner, 4});
  if (!gain) return;
  gain->setColor(colors::kYellow);
  gain->addText(copperText(shownId_, type));
  gain->play();
}

void QNBeautifulGirlPet::updateGirlPetInfo(uint32_t id, bool bought) {
  // Stores the new id and compares the old one in a single step. An answer that names the girl
  // already shown changes neither picture nor board.
  if (std::exchange(shownId_, id) == id) return;
  refresh();
  // The new picture takes the same tag, so the old one has to go first. It goes even when the new
  // girl has no file.
  removeChildByTag(kPicture);
  const std::string file = girlPets::row(id).getString("res");
  if (!file.empty()) picture(this, "UI/BangPai/" + file, {{230, 310}, kMiddle, 2, kPicture});
  if (auto* board = getChild<QNGirlPetSelect>(kBoard)) board->tellOfChange(id, bought);
}

// --- buttons

void QNBeautifulGirlPet::interact(Node* item) {
  // A tap during a pending interaction is dropped, so quick taps don't send a second one on top of
  // the first.
  if (Quen::isPending(Quen::Msg::CS_MSG_GUILD_BEAUTY_INTERACT)) return;
  const auto type = static_cast<uint32_t>(item->getTag() - kFirstInteraction + 1);
  const QNBangPaiData::GirlPet& girl = guilds().getGirlPet();
  if (girl.level >= kHighestLevel) return notice::show("feelingIsBest", this);
  // Only the free type is checked against a limit here. The gold for the others isn't compared
  // with what the player has.
  if (type == kFreeInteraction && girl.usableTimes == 0) return notice::show("gielPetCountLimit", this);
  reqGirlPetInteract(type);
}

void QNBeautifulGirlPet::reqGirlPetInteract(uint32_t type) { guildRequests::interact(type); }

void QNBeautifulGirlPet::openBoard() {
  // The tag keeps it to one board at a time. It starts with `shownId_` as the girl that can't be
  // changed to.
  if (!getChildByTag(kBoard)) add(this, QNGirlPetSelect::create(shownId_), {.z = 4, .tag = kBoard});
}

void QNBeautifulGirlPet::leave() {
  // The panel doesn't wait for the answer: it goes away as soon as the request has been made.
  guildRequests::ownGuild();
  remove();
}
