#pragma once

#include <string>

#include "engine/base/Geometry.h"

// A node that acts on the players' names in the rich texts that stand on it. Elsewhere a tapped name does nothing.
class QNNameListener {
 public:
  virtual void onNameTapped(const std::string& name, engine::Vec2 windowPoint) = 0;

 protected:
  ~QNNameListener() = default;
};
