/*
 * Builds the panel on which one pet's favour is won: `init` takes the pet from `PetsMgr`, makes
 * the children and then listens for two notifications. These only raise flags, which `update`
 * lowers and answers once a frame, so that several changes within a frame cost one `refresh`. The
 * children are found again by tag. The recruited mark's visibility is itself the record of whether
 * the pet has come: `welcomePet` sets it, and `refresh` chooses the button by it. Clicks go
 * through `menuCallback`, which follows the guide before it acts.
 */
#include "module/role/pets/QNFeelBoard.h"

#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNPercent.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"

using namespace engine;
using QNParts::kMiddle;

namespace {

// Of the layout.
constexpr int kPortrait = 1;
constexpr int kGiftPlace = 2;
constexpr int kTitle = 11001;
constexpr int kDescription = 20001;
constexpr int kGiftName = 20002;
constexpr int kBagCaption = 20003;
constexpr int kHint = 20004;

constexpr int kPriority = -100;
constexpr int kButtonPriority = -127;
constexpr uint32_t kFirstPet = 111;  // the guide welcomes that one
constexpr uint32_t kGuide = 905;
// So `kGive`, 30, has its pointer at 33 and `kRecruit`, 31, at 34. `kClose`, 12001, is outside
// this row and has a pointer tag of its own.
constexpr int kPointerOffset = 3;  // from a button's tag to that of the pointer on it
constexpr int kClosePointer = 35;

}  // namespace

bool QNFeelBoard::init() {
  feelingId_ = pets().boardFeelingId;
  petId_ = PetsMgr::getPetCfgIdByNPCFeelId(feelingId_);
  itemId_ = PetsMgr::getNPCFeelAttribute(feelingId_, FEEL_ITEM);
  // The sheets come before the children, because `addBar` asks for its frames by bare name.
  for (const char* sheet : {"UI/Buttons/Buttons.plist", "UI/RoleBoard/RoleBoard.plist",
                            "UI/PetBoard/NPCFeelBoard.plist", "items.plist", "UI/Mission/NpcDialog.plist"}) {
    frames::load(sheet);
  }
  if (QNModel::breakIf(petId_ == 0) || !load("json/NPC_ZhaoMu.json")) return false;
  setButtons({{kClose, &QNFeelBoard::menuCallback}}, kButtonPriority);
  showPet();
  showGift();
  if (QNModel::breakIf(!addBar())) return false;
  // Only now, with the children in place, since `update` and `refresh` use them by tag without
  // asking whether they exist.
  notifications::observe("QNNPCFEEL", {this, [this](Ref*) { updated_ = true; }});
  notifications::observe("PetDataMgr", {this, [this](Ref*) { petsChanged_ = true; }});
  scheduleUpdate();
  refresh();
  return setModal(kPriority, kClose);
}

void QNFeelBoard::cleanup() {
  // The observers hold `this`, so they must go before the panel does.
  notifications::ignoreAll(this);
  QNPanel::cleanup();
}

void QNFeelBoard::close() {
  // Stops the frames first, so that `update` doesn't run on a panel that is closing.
  unscheduleUpdate();
  QNPanel::close();
}

// --- what it shows

void QNFeelBoard::showPet() {
  setText(kTitle, pets().getPetAttributeById(petId_, PET_NAME));
  setText(kDescription, pets().getPetAttributeById(petId_, PET_DESCRIPTION));
  put(kPortrait, Sprite::create(pets().getPetAttributeById(petId_, PET_ICON)), kPortrait);
}

void QNFeelBoard::showGift() {
  put(kGiftPlace, QNQualityIcon::CreateIconWithQualityByID(itemId_, Quen::Msg::ITEM_TYPE_PROPS), kGiftPlace);
  setText(kGiftName, PetsMgr::getItemAttrByPetId(feelingId_, ITEM_ATTR_NAME));
  setText(kBagCaption, say("NPCFeelBoardPackageHas"));
  setText(kHint, say("NPCFeelBoardGiveTips"));
  QNParts::label(this, "", {.size = 22, .color = {120, 230, 120}}, {{570, 268}, QNParts::kLeft, 1, kBagCount});
}

// The bar, and what takes turns under it: the button to give, the one to recruit, and the mark of a recruited pet.
bool QNFeelBoard::addBar() {
  constexpr Vec2 kBar{540, 156};
  constexpr Vec2 kButton{540, 76};
  QNParts::picture(this, "EXPProgressDown.png", {kBar, kMiddle, 1});
  Sprite* fill = Sprite::createWithFrame("EXPProgressUp.png");
  if (!fill) return false;
  ProgressBar* bar = QNParts::add(this, ProgressBar::create(fill), {kBar, kMiddle, 2, kFavourBar});
  bar->setMiddle({0, 0});
  bar->setChangeRate({1, 0});
  QNParts::label(this, "", {.size = 22}, {kBar, kMiddle, 3, kFavourText});

  const auto addButton = [this, kButton](int tag, const char* picture, const char* key) {
    return QNParts::button(this, {.picture = picture, .caption = say(key), .fontSize = 28, .priority = kButtonPriority},
                           {this, &QNFeelBoard::menuCallback}, {kButton, kMiddle, 1, tag});
  };
  Sprite* mark = QNParts::picture(this, "NPCFeelRecruited.png", {kButton, kMiddle, 1, kRecruitedMark});
  // Set here already, so that a pet owned when the board opens isn't welcomed as a new one. After
  // `refresh` exactly one of the mark and the two buttons is visible.
  if (mark) mark->setVisible(pets().hasRecruit(petId_));
  return mark && addButton(kGive, "panelkit/public/gonggonganniu.png", "NPCFeelBoardGive") &&
         addButton(kRecruit, "panelkit/public/luseanniu_da.png", "NPCFeelBoardRecruit");
}

// The list of pets also changes when another one comes or goes.
void QNFeelBoard::update(float /*seconds*/) {
  // The exchange stands first, so that the flag is lowered whatever the other tests say. A mark
  // that is still hidden tells that the pet is new; later changes of the list don't welcome it
  // twice.
  if (std::exchange(petsChanged_, false) && pets().hasRecruit(petId_) && !getChildByTag(kRecruitedMark)->isVisible()) {
    welcomePet();
  }
  // Comes after the welcome, which raises `updated_`, so that the button gives way to the mark in
  // the same frame.
  if (std::exchange(updated_, false)) refresh();
}

void QNFeelBoard::refresh() {
  const int64_t favour = pets().getFeeling();
  const int64_t target = PetsMgr::getTargetEnlistValue(feelingId_);
  getChild<Label>(kBagCount)->setText(std::to_string(items().getItemNums(itemId_)));
  getChild<Label>(kFavourText)->setText(QNFormat::text("%d / %d", favour, target));
  getChild<ProgressBar>(kFavourBar)->setPercent(static_cast<float>(QNPercent::ofBar(favour, target)));

  const bool isRecruited = getChildByTag(kRecruitedMark)->isVisible();
  // A favour of 40 out of 100 keeps the button to give, 100 or more brings the one to recruit. A
  // target of 0 counts as full at once.
  const bool isFull = favour >= target;
  getChildByTag(kRecruit)->setVisible(!isRecruited && isFull);
  auto* giving = getChild<QNMenu>(kGive);
  giving->setVisible(!isRecruited && !isFull);
  // Ends the rest that `give` began.
  giving->getQNMenuItem()->setEnabled(true);
}

void QNFeelBoard::welcomePet() {
  // The mark and the flag come before the return below, so the first pet's board changes too, only
  // without the box.
  getChildByTag(kRecruitedMark)->setVisible(true);
  updated_ = true;
  QNMainScene* scene = QNMainScene::get();
  if (!scene || feelingId_ == kFirstPet) return;
  scene->openSeePetMessageBox(petId_, PetsMgr::getPetName(petId_), {this, &QNFeelBoard::seePetAttribute});
}

void QNFeelBoard::seePetAttribute() {
  if (QNMainScene* scene = QNMainScene::get()) scene->seePetCallBack();
}

// --- what the player does

void QNFeelBoard::menuCallback(Node* item) {
  const int tag = item->getTag();
  // Before the action, since the pointer is a child of the board that `close` takes away.
  followGuide(tag == kClose ? kClosePointer : tag + kPointerOffset);
  if (tag == kGive) return give();
  if (tag == kRecruit) return pets().callPets(feelingId_);
  close();
}

// This edition has no message for a gift. The button rests until the favour has changed.
void QNFeelBoard::give() {
  if (items().getItemNums(itemId_) > 0) return getChild<QNMenu>(kGive)->getQNMenuItem()->setEnabled(false);
  // An older box goes first, so that repeated clicks leave only one.
  removeChildByTag(kNoItemBox);
  QNMessageBox* box = QNParts::tipsBox(this, say("bagItemNotEnough"), kNoItemBox);
  if (!box) return;
  box->setOkCallback({this, &QNFeelBoard::close});
  box->setOkButtonText(say("confirm"));
}

// After the board's own guide the next one begins, unless a pet's card is on its way to the line-up.
void QNFeelBoard::followGuide(int pointerTag) {
  const auto* pointer = getChild<QNNewGuideLayer>(pointerTag);
  if (!pointer) return;
  if (pointer->getGuideId() != kGuide) {
    // Another guide is done once the player gives or recruits; closing the board doesn't finish
    // it.
    if (pointerTag != kClosePointer) guides().setNewGuideDone(pointer->getGuideId(), true);
    return;
  }
  if (guides().getGetPetLineUp()) return;
  guides().setOneStepNextBegin(kGuide);
  if (QNMainScene* scene = QNMainScene::get()) scene->newGuideForGame();
}
