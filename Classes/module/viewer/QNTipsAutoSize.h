#pragma once

#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Layer.h"

// Stacks nodes from the top down, is as large as they are, and stretches its background, if it has one, with them.
// After adding nodes or changing them: `updateContentSize`.
//   QNTipsAutoSize* tips = QNTipsAutoSize::create();
//   tips->addChildNode(title);
//   tips->addChildNode(text);
//   tips->updateContentSize();
class QNTipsAutoSize : public engine::Layer {
 public:
  static constexpr int kBackgroundTag = 1000;

  static QNTipsAutoSize* create(engine::Sprite* background = nullptr);
  virtual bool initWithSprite(engine::Sprite* background);

  virtual void addChildNode(engine::Node* node);  // its tag becomes its place, from 0
  void removeAll();                               // all that was added so
  virtual void updateContentSize();

  void setPaddingLeft(float padding) { paddingSide_ = padding; }
  float getPaddingLeft() const { return paddingSide_; }
  void setPaddingMid(float padding) { paddingMid_ = padding; }  // above every node
  float getPaddingMid() const { return paddingMid_; }

 protected:
  // The nodes that are still there, in their order.
  std::vector<engine::Node*> getNodes() const;

  engine::Ptr<engine::Sprite> background_;  // a child, unless somebody has removed it
  float paddingSide_ = 0;
  float paddingMid_ = 0;

 private:
  int count_ = 0;
};

// The same from left to right; the nodes hang from the top. The middle padding is left of every node.
class QNTipsAutoSizeHorizontal : public QNTipsAutoSize {
 public:
  static constexpr int kBackgroundTag = 1001;

  static QNTipsAutoSizeHorizontal* create(engine::Sprite* background = nullptr);
  bool initWithSprite(engine::Sprite* background) override;
  void updateContentSize() override;

  void setPaddingTop(float padding) { paddingSide_ = padding; }
  float getPaddingTop() const { return paddingSide_; }
};
