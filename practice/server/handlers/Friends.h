#pragma once

#include <set>
#include <string>

namespace practice {

// Whom a role knows, by name; one for each role.
struct Friends {
  std::set<std::string> names;
  std::set<std::string> blackListed;
  bool admired = false;  // somebody has added the role
};

}  // namespace practice
