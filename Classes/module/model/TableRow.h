#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "module/model/QNTextReader.h"

// A row of a table that is kept from the loading screen on, typed (".cfg") or not (".pbd"). Null when the table has no
// such row; a table that isn't kept is a log line too.
//   const QNTextReader* talk = tableRow("xml/talk.pbd", talkId);
const QNTextReader* tableRow(const std::string& file, uint32_t id);
const QNTextReader* tableRow(const std::string& file, std::string_view key);
