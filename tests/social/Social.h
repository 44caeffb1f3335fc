#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/ui/EditBox.h"
#include "engine/ui/TableView.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/text/QNRichText.h"
#include "module/friend/QNFriendTips.h"
#include "support/game/Hud.h"

// What the tests and the tour of chat, mail, friends and guilds do again and again. Put it around the fixture's base.
template <class Base = PlayTest>
class Social : public WithHud<Base> {
 protected:
  using Texts = std::vector<std::string>;

  static engine::TableView* listOf(const engine::Node* panel) { return findFirst<engine::TableView>(panel); }
  static QNFriendTips* popup() { return Base::template panel<QNFriendTips>(); }

  // Scrolls to it; null when no row says so.
  static engine::TableCell* rowSaying(const engine::Node* panel, const std::string& words) {
    engine::TableView* list = listOf(panel);
    for (int index = 0; list && index < 200; ++index) {
      if (!list->getCell(index)) list->scrollToIndex(index);
      if (!shows(list->getCell(index), words)) continue;
      list->scrollToIndex(index);
      return list->getCell(index);
    }
    return nullptr;
  }
  void tapRow(const engine::Node* panel, const std::string& words) {
    const engine::TableCell* row = rowSaying(panel, words);
    ASSERT_TRUE(row) << "no row says " << words;
    this->tapButton(row->toWindow({150, 30}));
  }
  // The text with that tag of each row, by index.
  static Texts column(const engine::Node* panel, int tag) {
    engine::TableView* list = listOf(panel);
    Texts texts;
    for (int index = 0; list; ++index) {
      list->scrollToIndex(index);
      if (!list->getCell(index)) break;
      const Texts found = textsOf(list->getCell(index)->getChildByTag(tag));
      texts.push_back(found.empty() ? "" : found.front());
    }
    return texts;
  }

  // At the end of what stands in the panel's edit box.
  void typeInto(const engine::Node* panel, const std::string& text) {
    engine::EditBox* field = findFirst<engine::EditBox>(panel);
    this->tapButton(field);
    ASSERT_TRUE(field->isOpen());
    this->type(text);
    field->pressReturn();
  }

  void tapName(const engine::Node* panel, const std::string& name) {
    for (const QNLineInfo* line : findAll<QNLineInfo>(panel)) {
      for (const QNClicIdRect& link : line->getClickRects()) {
        if (link.id == "1:" + name) return this->tapButton(line->toWindow({link.rect.midX(), link.rect.midY()}));
      }
    }
    FAIL() << name << " can't be tapped";
  }

  static std::vector<int> popupButtons() {
    std::vector<int> tags;
    for (const QNMenu* menu : findAll<QNMenu>(popup())) {
      if (menu->isVisible()) tags.push_back(menu->getTag());
    }
    std::ranges::sort(tags);
    return tags;
  }
  void tapMenu(const engine::Node* parent, int tag) {
    const auto* menu = parent ? parent->getChild<QNMenu>(tag) : nullptr;
    ASSERT_TRUE(menu && menu->isVisible()) << "no button " << tag;
    if (parent == popup()) this->skip(0.4);  // it has just opened
    this->tapButton(menu->getQNMenuItem());
  }

  void hear(Quen::Msg::EChatChannel channel, const std::string& line) {
    this->receive(Quen::Msg::CS_MSG_CHANNEL_CHAT_MSG, [&](Quen::Msg::SvrMsgBody& body) {
      body.mutable_channelchatmsg()->set_channel(channel);
      body.mutable_channelchatmsg()->set_content(line);
    });
  }
  // Of those that were sent, the ids from the first to the last.
  std::vector<int> sentOf(int first, int last) {
    std::vector<int> ids = this->sentIds();
    std::erase_if(ids, [=](int id) { return id < first || id > last; });
    return ids;
  }
};
