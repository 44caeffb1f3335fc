#pragma once

#include "PanelTags.h"
#include "engine/ui/TableView.h"
#include "hud/HudMenus.h"
#include "module/chat/mail/QNMailMgr.h"
#include "module/chat/mail/QNMailSystem.h"
#include "support/game/PlayTest.h"

// Lets a test tap the HUD as a player does. Put it around the fixture's base:
//
//   class MailTour : public WithHud<Chapter> {};
//   tapHud(buttonTags::kMail);
template <class Base = PlayTest>
class WithHud : public Base {
 protected:
  using Base::Base;

  // One of `buttonTags`, or panelTags::kChatButton, kCountDownButton or kRoleHead. Brings the menus back when they are
  // folded and opens the button's group; returns when what it opens has popped in.
  void tapHud(int tag) {
    QNMainScene* scene = this->town();
    ASSERT_TRUE(scene);
    if (!scene->menusShown)
      this->tapButton(findItem(scene->getChildByTag(panelTags::kMenuToggle), HudMenus::kToggleTag));
    this->await([scene] { return !scene->isButtomMenuMove(); }, 1);
    if (const int group = groupOf(tag); group && !hudButton(tag)) this->tapButton(hudButton(group));
    ASSERT_TRUE(hudButton(tag)) << "the HUD has no button " << tag;
    this->tapButton(hudButton(tag));
    this->skip(0.45);
  }

  void openNewestMail() {
    tapHud(buttonTags::kMail);
    const auto* list = findFirst<engine::TableView>(this->template panel<QNMailSystem>());
    this->tapButton(list->getCell(this->model->getMailMgr()->getMailCount() - 1));
    this->skip(0.4);
  }
  // What is attached to it goes into the bag.
  void takeNewestMail() {
    QNMailMgr& mails = *this->model->getMailMgr();
    mails.askTakeAwardFromMail(mails.getMailIDByIndex(mails.getMailCount() - 1));
    this->step();
  }

  // Null while the HUD hasn't got it; one in a group only while that is open.
  engine::Node* hudButton(int tag) const {
    constexpr int kPortrait = 11;
    const QNMainScene* scene = this->town();
    if (tag == panelTags::kRoleHead) return findItem(scene->getChildByTag(tag), kPortrait);
    for (const engine::Ptr<engine::Node>& child : scene->getChildren()) {
      const bool ofHud = child->getZ() == QNMainScene::kHudZ || child->getTag() == panelTags::kTopMenu;
      if (engine::Node* item = ofHud ? findItem(child.get(), tag) : nullptr) return item;
    }
    return nullptr;
  }

 private:
  static engine::Node* findItem(const engine::Node* node, int tag) {
    for (engine::MenuItem* item : findAll<engine::MenuItem>(node)) {
      if (item->getTag() == tag) return item;
    }
    return nullptr;
  }

  int groupOf(int tag) const {
    for (int group = buttonTags::kContests; group <= buttonTags::kMarkets; ++group) {
      for (const uint32_t member : this->model->getMenuManager()->getComposeMenu(static_cast<uint32_t>(group))) {
        if (static_cast<int>(member) == tag) return group;
      }
    }
    return 0;
  }
};
