#pragma once

#include "Source.h"

namespace pack {

// Copies a file as it is. JSON and XML files (layouts, maps, property lists) must be well formed.
bool copyChecked(const Path& source, const Path& target);

}  // namespace pack
