#pragma once

#include <cstdint>
#include <string>

// The numbers of "xml/GlobalParam.pbd" by their names; 0 and a log line for one that is missing.
namespace globalParam {

uint32_t number(const std::string& name);
int32_t signedNumber(const std::string& name);

}  // namespace globalParam
