#pragma once

#include <cstdint>

#include "module/model/QNTextReader.h"

// The tables of the girl pets. A row that isn't there is a log line, and reads as "" and 0.
namespace girlPets {

inline constexpr const char* kSheet = "UI/BangPai/bangpaiGuideplist.plist";

uint32_t count();  // their ids count from 1
const QNTextReader& row(uint32_t id);
const QNTextReader& levelRow(uint32_t level);

}  // namespace girlPets
