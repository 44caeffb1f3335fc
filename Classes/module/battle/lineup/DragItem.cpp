/*
 * Builds what the player drags in the line-up: cards for pets on the bench, and stands that carry
 * an animated figure. An item holds one image for each state and shows the card at rest and the
 * stand when dragged or placed. The figure is added to the stand separately by `loadFigure`, which
 * needs the unit's id to be set. Changes of position, selection or figure end in
 * `updateTextureVisiblity`, which fits the item's size to the image that shows.
 */
#include "module/battle/lineup/DragItem.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNRoleModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

namespace {

constexpr int kLabelTag = 70;
constexpr int kHighlightTag = 900;
constexpr int kHighlightAnimationTag = 1000;  // in that

Node* makeStand() { return Sprite::create("gameUI/Formation/lineUpAniBg.png"); }

}  // namespace

bool BenchSprite::init(uint64_t petId) {
  // The sheet has to be loaded before `createWithFrame` looks for the head below.
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  Sprite* mask = Sprite::create("gameUI/Formation/petHeadMask.png");
  if (QNModel::breakIf(!mask)) return false;
  // The card is as large as the mask, so without a mask there is no card.
  setContentSize(mask->getContentSize());
  // Without its head the card still has a name and can be dragged.
  Sprite* head = QNMaskSprite::create(Sprite::createWithFrame(pets().getPetAttributeById(petId, PET_RES_ID)), mask);
  QNParts::put(this, head, {QNParts::middleOf(this), QNParts::kMiddle});

  // Both texts get a negative y, so they lie outside the card's own box and don't add to its size.
  const auto write = [this](const std::string& text, Color3 color, float y) {
    QNParts::label(this, text, {.color = color, .box = {155, 40}},
                   {{getContentSize().width / 2, y}, {0.5f, 1}, 0, kLabelTag});
  };
  write(pets().getPetAttributeById(petId, PET_NAME), colors::kCream, -10);
  uint32_t level = roles().getU32RoleAtributeById(petId, ROLE_LEVEL);
  const Quen::QNPetsConfig* pet = pets().getPetConfigById(petId);
  if (level == 0 && pet) level = pet->level;  // its values are still on their way
  write(QNFormat::text("LV%d", level), colors::kGold, -40);
  return true;
}

void BenchSprite::setHighLightVisible(bool visible) {
  const Node* highlight = getChildByTag(kHighlightTag);
  auto* animation = highlight ? highlight->getChild<QNCommonObject>(kHighlightAnimationTag) : nullptr;
  // A card that was never given a highlight is left as it is, so this can be called for any card.
  if (!animation) return;
  animation->setVisible(visible);
  if (!visible) return animation->stopAllActions();
  animation->playDefaultAni(false);
}

DragItem* DragItem::create(Node* normal, Node* selected, Node* disabled, bool canDrop) {
  auto* item = make<DragItem>();
  // The selected image is required because `loadFigure` puts the figure into it; the disabled one
  // may be missing.
  if (!selected || !item->initWithSprites(normal, selected, disabled, {})) return nullptr;
  item->canDrop_ = canDrop;
  item->setAnchor(QNParts::kFoot);
  return item;
}

DragItem* DragItem::createForPet(uint64_t petId) {
  Node* stand = makeStand();
  // One stand serves as both the selected and the disabled image, so a figure added once shows
  // while dragging and in the formation.
  DragItem* item = create(BenchSprite::create(petId), stand, stand, true);
  if (item) item->setuId(petId);
  return item;
}

DragItem* DragItem::createForRole() {
  Node* stand = makeStand();
  // The role has no bench card: its stand is also the normal image, and it can't be dropped.
  DragItem* item = create(stand, stand, nullptr, false);
  if (item) item->setuId(hub().getRoleId());
  return item;
}

void DragItem::loadFigure() {
  constexpr int kFps = 8;
  QNCommonObject* figure =
      unitId_ == hub().getRoleId()
          ? QNCommonObject::createLoop(hub().roleModel->getBattlePicName(), "role", kFps)
          : QNCommonObject::createLoop(pets().getPetAttributeById(unitId_, PET_ANI_ID), "battleObject", kFps);
  if (QNModel::breakIf(!figure)) return;
  Node* stand = getSelectedImage();
  // The stand takes the figure's size first, because the figure is centred by it and the item's
  // own size is then copied from it.
  stand->setContentSize(figure->getContentSize());
  QNParts::put(stand, figure, {QNParts::middleOf(stand), QNParts::kMiddle});
  updateTextureVisiblity();
}

void DragItem::setBattleIndex(int32_t position) {
  battleIndex_ = position;
  updateTextureVisiblity();
}

void DragItem::selected() {
  // The base class goes first, since the size chosen afterwards depends on `isSelected`.
  MenuItemSprite::selected();
  updateTextureVisiblity();
}

void DragItem::unselected() {
  MenuItemSprite::unselected();
  updateTextureVisiblity();
}

// In the formation it is "disabled", which is the state that shows the figure without a finger on it.
void DragItem::updateTextureVisiblity() {
  setEnabled(!isOnBattle());
  setContentSize((isOnBattle() || isSelected() ? getSelectedImage() : getNormalImage())->getContentSize());
}
