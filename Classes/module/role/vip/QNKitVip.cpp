/*
 * Writes the role's VIP level on a plate picture once, at creation, so a later change of level
 * doesn't show by itself.
 */
#include "module/role/vip/QNKitVip.h"

#include "QNModel.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/OwnRole.h"

bool QNKitVip::init() {
  if (QNModel::breakIf(!initWithFile("UI/common/QNKitVipBg.png"))) return false;
  QNParts::label(this, std::to_string(ownRole::number(ROLE_VIP_LEVEL)), {.size = 16, .color = colors::kYellow},
                 {{57, 18}, QNParts::kMiddle, 0, kLevelTag});
  return true;
}
