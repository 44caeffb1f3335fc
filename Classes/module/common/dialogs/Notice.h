#pragma once

#include <string>

#include "Hub.h"

// A box with a few words that goes by itself. While a parent shows one, it gets no second.
namespace notice {

inline void show(const char* textKey, engine::Node* parent) { hub().messageBox(say(textKey), parent); }

// --- on the main scene
inline void show(const char* textKey) { show(textKey, hub().getMainScene()); }
inline void showText(const std::string& text) { hub().messageBox(text, hub().getMainScene()); }

}  // namespace notice
