#pragma once

#include <cstdint>

namespace engine {

enum class Blend : uint16_t {
  Zero = 0,
  One = 1,
  SrcColor = 0x0300,
  OneMinusSrcColor = 0x0301,
  SrcAlpha = 0x0302,
  OneMinusSrcAlpha = 0x0303,
  DstAlpha = 0x0304,
  OneMinusDstAlpha = 0x0305,
  DstColor = 0x0306,
  OneMinusDstColor = 0x0307,
};

// How a picture meets what is below it. A picture's colours always count by its opacity, so that the sources One and
// SrcAlpha mean the same.
struct BlendPair {
  Blend source = Blend::SrcAlpha;
  Blend destination = Blend::OneMinusSrcAlpha;
  friend bool operator==(BlendPair a, BlendPair b) = default;
};

}  // namespace engine
