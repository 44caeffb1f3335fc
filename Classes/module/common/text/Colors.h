#pragma once

#include "engine/base/Geometry.h"

// The colours of texts that come up all over the game.
namespace colors {

inline constexpr engine::Color3 kWhite{255, 255, 255};
inline constexpr engine::Color3 kCream{243, 229, 202};  // ordinary text on dark plates
inline constexpr engine::Color3 kIvory{255, 247, 207};  // captions of buttons
inline constexpr engine::Color3 kBrown{88, 34, 19};     // ordinary text on paper
inline constexpr engine::Color3 kYellow{255, 255, 0};
inline constexpr engine::Color3 kGold{255, 187, 0};
inline constexpr engine::Color3 kOldGold{216, 174, 35};  // titles
inline constexpr engine::Color3 kGreen{34, 205, 0};
inline constexpr engine::Color3 kBrightGreen{0, 255, 0};
inline constexpr engine::Color3 kCyan{0, 255, 255};
inline constexpr engine::Color3 kRed{236, 0, 0};
inline constexpr engine::Color3 kBrightRed{255, 0, 0};
inline constexpr engine::Color3 kDarkRed{136, 0, 0};

}  // namespace colors
