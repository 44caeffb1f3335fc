/*
 * Reads attributes of the logged-in role through the property manager, by the role id the hub
 * holds; without a manager, defaults come back.
 */
#include "module/role/data/OwnRole.h"

#include "Hub.h"
#include "module/role/data/QNRolePropertyMgr.h"

std::string ownRole::name() {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  return roles ? roles->getRoleAtributeById(hub().getRoleId(), ROLE_NAME) : "";
}

uint32_t ownRole::number(EROLEATTRIBUTE attribute) {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  return roles ? roles->getU32RoleAtributeById(hub().getRoleId(), attribute) : 0;
}
