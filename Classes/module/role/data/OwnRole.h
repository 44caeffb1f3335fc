#pragma once

#include <cstdint>
#include <string>

#include "module/role/data/QNRoleConfig.h"

// The attributes of the role that is logged in; "" and 0 while there is none.
namespace ownRole {

std::string name();
uint32_t number(EROLEATTRIBUTE attribute);

}  // namespace ownRole
