#include "module/role/vip/QNKitVip.h"

#include "Hub.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

bool QNKitVip::init() {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  if (QNModel::breakIf(!roles || !initWithFile("UI/common/QNKitVipBg.png"))) return false;
  const uint32_t level = roles->getU32RoleAtributeById(hub().getRoleId(), ROLE_VIP_LEVEL);
  Label* label = Label::create(std::to_string(level), QNLabelTTF::kPlainFont, 16);
  label->setColor(colors::kYellow);
  label->setPosition(57, 18);
  addChild(label, 0, kLevelTag);
  return true;
}
