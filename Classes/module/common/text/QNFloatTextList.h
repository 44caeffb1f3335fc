#pragma once

#include <string>

#include "engine/draw/Label.h"
#include "engine/scene/Layer.h"
#include "module/common/text/Colors.h"

// Short messages that rise one after another, each as soon as the one before has made room, and fade in on their way.
// Add the texts, then play; the list goes by itself.
class QNFloatTextList : public engine::Layer {
 public:
  static QNFloatTextList* create() { return engine::makeInit<QNFloatTextList>(); }
  bool init();

  void setColor(engine::Color3 color) override { color_ = color; }  // of texts added from now on, like the size
  void setFontSize(int size) { fontSize_ = size; }
  void addText(const std::string& text);
  void addLabel(engine::Label* label);
  void play();

 private:
  void playNextText();

  int added_ = 0;  // the next label's tag
  int shown_ = 0;  // the tag of the next to rise
  engine::Color3 color_ = colors::kCream;
  int fontSize_ = 24;
};
