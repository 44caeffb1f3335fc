#include "module/role/vip/QNKitVip.h"

#include "QNGlobal.h"
#include "QNModel.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

bool QNKitVip::init() {
  const QNModel& model = *QNGlobal::model();
  const QNRolePropertyMgr* roles = model.getPropertyInstance();
  if (QNModel::breakIf(!roles || !initWithFile("UI/common/QNKitVipBg.png"))) return false;
  const uint32_t level = roles->getU32RoleAtributeById(model.getRoleId(), ROLE_VIP_LEVEL);
  Label* label = Label::create(std::to_string(level), QNLabelTTF::kPlainFont, 16);
  label->setColor({255, 255, 0});
  label->setPosition(57, 18);
  addChild(label, 0, kLevelTag);
  return true;
}
