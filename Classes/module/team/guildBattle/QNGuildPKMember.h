#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/scene/Node.h"

// A fighter in the line-ups of two guilds: the name, and below it whether that player waits, fights, has won or lost.
class QNGuildPKMember : public engine::Node {
 public:
  enum Tags { kName = 10, kState };

  // Null when the guild battle's manager has no fighter under that index.
  static QNGuildPKMember* create(size_t fighter) { return engine::makeInit<QNGuildPKMember>(fighter); }
  bool init(size_t fighter);
  void updateMemberState(uint32_t state);  // an eGuildMembState
};
