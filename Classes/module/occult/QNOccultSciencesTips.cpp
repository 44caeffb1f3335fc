/*
 * Builds a small tip for one science from its table row: level, bonus and cost, one below the
 * other. The row is read only during init().
 */
#include "module/occult/QNOccultSciencesTips.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/panel/QNParts.h"
#include "module/model/QNTextReader.h"

using namespace engine;

bool QNOccultSciencesTips::init(const QNTextReader* row) {
  if (QNModel::breakIf(!row)) return false;
  setAnchor({0, 0});
  setContentSize({280, 150});
  QNParts::stretched(this, "panelkit/public/tipBg.png", getContentSize(), {});
  const auto addLine = [this](float y, const std::string& text, Color3 color) {
    // Text begins at 24 and may take 232 of the 280, which leaves 24 on the right as well.
    QNParts::label(this, text, {.color = color, .room = 232}, {{24, y}, QNParts::kLeft});
  };
  addLine(114, row->getString("teamSkill_lev") + say("Mop_level"), {255, 216, 96});
  addLine(75,
          QNPackageModel::getEquipValue(row->getInt("attribute_type")) + " +" + row->getString("attribute_quantity"),
          {123, 255, 154});
  addLine(36, QNInstanceMgr::getAwardNameByType(row->getInt("cost_type")) + " -" + row->getString("cost_quantity"), {});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

bool QNOccultSciencesTips::onTouchBegan(const Touch& touch) {
  // A touch on the tip is claimed and does nothing more; one outside removes the tip and is not
  // claimed.
  if (isTouched(touch)) return true;
  removeFromParent();
  return false;
}
