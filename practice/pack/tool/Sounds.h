#pragma once

#include "Source.h"

namespace pack {

// Plays the sounds of a list into the pack at `root`. They are plain waves whatever their names end in: the game looks
// at the content. `record` names them.
bool playSounds(const Path& list, const Path& root, const Path& record);

}  // namespace pack
