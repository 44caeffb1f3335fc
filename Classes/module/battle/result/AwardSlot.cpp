/*
 * Fills the widgets of a layout with an award's icon, name and count, finding the children by the
 * tags that the AwardSlot holds. Labels that are missing are passed over.
 */
#include "module/battle/result/AwardSlot.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/model/ItemType.h"

using namespace engine;

void AwardSlot::fill(Widget* slot, const CltBattleResult& award, float nameRoom) const {
  if (!slot) return;
  slot->setVisible(true);
  Node* icon = makeIcon(award);
  // The slot is visible by now, but its name and count keep the layout's texts.
  if (!icon) return;
  QNParts::centre(slot->findByTag(iconTag), icon, kNoTag, QNUIEdit::kAddedZ);
  setText(slot, nameTag, QNAward::getLook(award.type, award.id).name);
  // Fitting comes after the text is set, because it depends on the width of the new name.
  if (auto* name = dynamic_cast<LabelWidget*>(slot->findByTag(nameTag))) {
    QNParts::fitInto(name->getLabel(), nameRoom);
    if (isItem(award.type)) name->setColor(items().getColorById(award.type, award.id));
  }
  if (auto* count = countTag ? dynamic_cast<LabelWidget*>(slot->findByTag(countTag)) : nullptr) {
    count->setText("X" + std::to_string(award.count));
    count->getLabel()->setStroke(Stroke{{0, 0, 0}, 2});  // it may lie on the icon
  }
}

Node* AwardSlot::makeIcon(const CltBattleResult& award) {
  QNAward::loadIcons();
  const std::string frame = QNAward::getLook(award.type, award.id).icon;
  // An empty frame name means that the award has no picture. The quality frame is added for
  // equipment and items, whose id tells their quality.
  Sprite* icon = frame.empty() ? nullptr : Sprite::createWithFrame(frame);
  if (icon && isItem(award.type)) QNQualityIcon::AddQualityIconByIdAndType(icon, award.id, award.type);
  return icon;
}

void AwardSlot::setText(Widget* slot, int labelTag, const std::string& text) {
  auto* label = dynamic_cast<LabelWidget*>(slot->findByTag(labelTag));
  if (!QNModel::breakIf(!label)) label->setText(text);
}
