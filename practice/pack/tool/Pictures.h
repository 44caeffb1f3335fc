#pragma once

#include "Drawing.h"

namespace pack {

// Draws the pictures and sprite sheets of a list into the pack at `root`; `record` names them.
bool drawPictures(const Path& list, const Path& styles, const Path& fonts, const Path& root, const Path& record);

}  // namespace pack
