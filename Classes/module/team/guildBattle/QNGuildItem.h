#pragma once

#include <cstdint>

#include "engine/scene/Node.h"

namespace Quen::Msg {
class GuildInfo;
}

// A guild on the battle's board: its flag with its name and a word for its state, and its leader standing before it.
// Of a guild that is out only the torn flag stays.
class QNGuildItem : public engine::Node {
 public:
  enum Tags { kNamePlate = 10, kButton, kFlag, kLeader, kFirstWord };

  static QNGuildItem* create(const Quen::Msg::GuildInfo& guild, engine::Callback<engine::Node*> onTap);
  bool init(const Quen::Msg::GuildInfo& guild, engine::Callback<engine::Node*> onTap);
  void updateGuildState(uint32_t state);  // an eGuildGroupState

 private:
  void addButton(engine::Callback<engine::Node*> onTap);
  void addLeader(const Quen::Msg::GuildInfo& guild);
};
