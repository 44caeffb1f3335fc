/*
 * Gives the tests of the town's HUD a fixture that logs in an advanced role, clears the layers
 * over the main scene and then looks up nodes by tag, taps the menu toggle or sends attribute
 * changes as the server would. enter() comes first, since the lookups go through town().
 */
#pragma once

#include <vector>

#include "module/common/buttons/QNMenu.h"
#include "module/common/hud/QNMenuManager.h"
#include "support/game/Hud.h"

class MenusTest : public WithHud<> {
 protected:
  using Tags = std::vector<int>;

  // The advanced role, with nothing open over the HUD.
  void enter(const Preparation& prepare = {}) {
    enterAdvanced(prepare);
    town()->closeAllLayerOnMainScene();
    step();
  }
  static engine::Node* child(int tag) { return town()->getChildByTag(tag); }
  static Tags buttonsOf(int menuTag) {
    Tags tags;
    for (const QNSpecialMenuItem* button : findAll<QNSpecialMenuItem>(child(menuTag))) tags.push_back(button->getTag());
    return tags;
  }
  void tapToggle() { tapButton(findFirst<engine::MenuToggle>(child(panelTags::kMenuToggle))); }

  // What the server says of the role, in one message.
  void tell(const std::vector<std::pair<Quen::Msg::ERoleAttrType, uint32_t>>& attributes) {
    // The pairs keep their order within the message. A test that wants two separate updates calls
    // this twice.
    receive(Quen::Msg::CS_MSG_UNIT_ATTR_UPDATE, [&](Quen::Msg::SvrMsgBody& body) {
      auto& update = *body.mutable_unitattrupdate();
      update.set_unitid(kRole);
      for (const auto& [type, value] : attributes) {
        auto& one = *update.add_newattr();
        one.set_type(type);
        one.set_value(value);
      }
    });
  }
};
