#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Layer.h"

enum QN_Figure_Type { QNFIGURE_MESSAGE_BOX = 0, QNFIGURE_BIG = 1 };

// The golden frame of a window that is built in code: pieces in its corners and sides, and a close button.
// Add it to the window first; it takes the size from there.
class QNFigureLayer : public engine::Layer {
 public:
  static QNFigureLayer* create() { return engine::makeInit<QNFigureLayer>(); }
  bool init();
  // Frame and close button at once, on top of the window. False without the button: there would be no way out.
  [[nodiscard]] static bool addTo(engine::Node* window, QN_Figure_Type type, engine::Callback<engine::Node*> onClose,
                                  int priority, int tag = engine::kNoTag);

  void setLeftOffset(float x) { left_ = x; }
  void setRightOffset(float x) { right_ = x; }
  void setItems(QN_Figure_Type type);                          // around the parent
  void setItems(engine::Sprite* sprite, QN_Figure_Type type);  // around and onto a sprite
  void setCloseButton(engine::Callback<engine::Node*> onClose, int priority);

 private:
  void build(engine::Node* target, engine::Size size, QN_Figure_Type type) const;

  float left_ = 1;    // of the middle of the left pieces
  float right_ = -1;  // of the right ones, from the right edge
};
