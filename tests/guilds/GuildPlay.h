#pragma once

#include "QNMessageBox.h"
#include "module/BangPai/QNBangPaiLayer.h"
#include "module/BangPai/members/QNBangPaiMemberLayer.h"
#include "module/BangPai/tree/QNBangPaiTree.h"
#include "practice/server/handlers/Guilds.h"
#include "social/Social.h"

// For tests and the tour of guilds.
template <class Base = PlayTest>
class GuildPlay : public Social<Base> {
 protected:
  using Ids = std::vector<int>;
  using Change = std::function<void(practice::Guild&)>;

  static QNBangPaiLayer* guild() { return Base::template panel<QNBangPaiLayer>(); }
  static QNBangPaiMemberLayer* members() { return Base::template panel<QNBangPaiMemberLayer>(); }

  // The advanced role, with the guild's panel open. As its chief it takes the place of the one there is.
  void enterAs(Quen::Msg::EGuildPosition position, const Change& change = {}, const std::string& name = "听雨楼") {
    this->enterAdvanced([&](practice::World& world) {
      world.of<practice::Guilds>() = {};
      practice::Guild& own = *practice::findGuild(world, name);
      if (position == Quen::Msg::GUILD_POSITION_CHIEF) own.members.front().position = Quen::Msg::GUILD_POSITION_MEMBER;
      own.members.push_back({world.roles.playing, position});
      if (change) change(own);
    });
    this->tapHud(buttonTags::kGuild);
    this->forgetSent();
  }
  // Returns when what it opens has popped in, also after several answers.
  void go(const engine::Node* panel, int button) {
    this->tapButton(panel, button);
    this->skip(0.5);
  }
  void closeTree() {
    this->tapButton(Base::template panel<QNBangPaiTree>()->toWindow({971, 641}));  // its close button has no tag
    this->skip(0.5);
  }
  Ids requests() { return this->sentOf(Quen::Msg::CS_MSG_SELF_GUILD_QRY, Quen::Msg::CS_MSG_GUILD_BEAUTY_INTERACT); }
  // What the box says, "" without one; it is gone afterwards.
  std::string readBox() {
    const std::string said = this->notice();
    if (this->box()) this->answer(QNMessageBox::kOk);
    return said;
  }
};
