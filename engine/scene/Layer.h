#pragma once

#include "engine/scene/Node.h"

namespace engine {

// A node as large as the window that may take touches and the back key. It pivots on its middle but is placed by
// its lower left corner (see Node::setPlacedByAnchor).
class Layer : public Node {
 public:
  static Layer* create();
  Layer();
  // `makeInit` calls the `init` of the very class, which may take what it likes: so it is not virtual.
  bool init() { return true; }

  // Registers with the dispatcher while on stage, at once when switched on there.
  void setTouchEnabled(bool enabled);
  virtual void setTouchPriority(int priority);
  int getTouchPriority() const { return touchPriority_; }
  void setTouchSwallows(bool swallows);
  // By default: with the layer's priority (0) and swallowing (on). Override to register otherwise.
  virtual void registerWithTouchDispatcher();

  void setKeysEnabled(bool enabled);
  bool isKeysEnabled() const { return keysEnabled_; }
  virtual void onBackKey() {}

  bool onTouchBegan(const Touch& touch) override;  // claims everything
  void onEnter() override;
  void onExit() override;

 private:
  bool touchEnabled_ = false;
  bool keysEnabled_ = false;
  bool touchSwallows_ = true;
  int touchPriority_ = 0;
};

// A layer filled with one colour. With touch on it claims and swallows everything: a wall behind a dialog.
class ColorLayer : public Layer {
 public:
  static ColorLayer* create(Color4 color);  // as large as the window
  static ColorLayer* create(Color4 color, Size size);
  void draw(Renderer& renderer) override;
};

}  // namespace engine
