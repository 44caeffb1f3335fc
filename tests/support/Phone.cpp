#include "support/Phone.h"

namespace {

bool isPhone = false;

}  // namespace

Phone::Phone() { isPhone = true; }
Phone::~Phone() { isPhone = false; }

// In place of SDL's own, for all of the program. A test that defines one itself comes first.
extern "C" [[gnu::weak]] const char* SDL_GetPlatform() { return isPhone ? "Android" : "Linux"; }
extern "C" [[gnu::weak]] int SDL_HasScreenKeyboardSupport() { return isPhone; }
