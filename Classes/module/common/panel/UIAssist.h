#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/scene/Actions.h"
#include "engine/ui/MenuItem.h"

// Short ways to sprites, labels and menu items. What lacks its picture is null. Nothing in this edition uses it.
class UIAssist : public engine::Ref {
 public:
  static UIAssist* create() { return engine::make<UIAssist>(); }

  engine::Sprite* createSpriteByName(const std::string& name) const;  // a frame of that name, else a file
  engine::Label* addCCLableTTF(const std::string& text, float size, const std::string& font, engine::Node* parent,
                               engine::Vec2 position, engine::Color3 color) const;
  // The first shown node under the finger, −1 for none.
  int getNodeTouchIndex(const engine::Touch& touch, const std::vector<engine::Node*>& nodes) const;
  float getXFactor(const engine::Node* a, const engine::Node* b) const;  // how many times as wide a is; 0 without a b
  float getYFactor(const engine::Node* a, const engine::Node* b) const;
  engine::Node* NodeForTouch(const engine::Touch& touch, const std::vector<engine::Node*>& nodes) const;

  // --- pictures and texts
  engine::Node* createBackground(const std::string& file) const;  // "": a veil of dark blue
  engine::Sprite* createSpriteByFile(const std::string& file) const { return engine::Sprite::create(file); }
  engine::Sprite* createSpriteByFrameName(const std::string& name) const;
  engine::Sprite* createSpriteByFrame(engine::SpriteFrame* frame) const {
    return engine::Sprite::createWithFrame(frame);
  }
  // Reads the picture on the worker thread and calls back on the main one, with null when it can't be read.
  void addCCTextrueAsyByFile(const std::string& file, engine::Callback<engine::Texture*> onLoaded) const;
  void loadFrameCache(const std::vector<std::string>& sheets) const;
  // Of the frames "PREFIX_0.png" and so on; nothing without the first.
  std::optional<engine::Animation> createAnimation(const std::string& prefix, int count, float secondsPerFrame) const;
  engine::Label* addLableWithArray(const std::string& text, float size, const std::string& font,
                                   std::vector<engine::Ptr<engine::Node>>& labels, engine::Color3 color) const;

  // --- menu items
  using OnTap = engine::Callback<engine::Node*>;
  // Without a file of its own the selected picture is the normal one in grey, the disabled one the same in black.
  engine::MenuItem* createMenuItemByName(const std::string& normal, const std::string& selected,
                                         const std::string& disabled, OnTap onTap) const;
  engine::MenuItem* createItemByItemName(const std::string& text, OnTap onTap = {}) const;
  engine::MenuItem* createItemByNode(engine::Node* normal, engine::Node* selected, engine::Node* disabled,
                                     OnTap onTap) const;
  engine::MenuItem* createItemWithTextAndNode(const std::string& text, engine::Node* normal, engine::Node* selected,
                                              engine::Node* disabled, OnTap onTap) const;
};

// A menu item for each frame that exists.
std::vector<engine::MenuItem*> createMItemsArray(const std::vector<std::string>& frameNames,
                                                 const UIAssist::OnTap& onTap = {});

// Two nodes as one: the second stands in the middle of the first.
class CombineNodes : public engine::Node {
 public:
  static CombineNodes* create(engine::Node* base, engine::Node* overlay);  // null without a base
};
