#include "module/role/data/OwnRole.h"

#include "QNGlobal.h"
#include "QNModel.h"
#include "module/role/data/QNRolePropertyMgr.h"

std::string ownRole::name() {
  const QNModel& model = *QNGlobal::model();
  const QNRolePropertyMgr* roles = model.getPropertyInstance();
  return roles ? roles->getRoleAtributeById(model.getRoleId(), ROLE_NAME) : "";
}

uint32_t ownRole::number(EROLEATTRIBUTE attribute) {
  const QNModel& model = *QNGlobal::model();
  const QNRolePropertyMgr* roles = model.getPropertyInstance();
  return roles ? roles->getU32RoleAtributeById(model.getRoleId(), attribute) : 0;
}
