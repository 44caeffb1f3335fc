#pragma once

#include <string>

#include "engine/scene/Layer.h"
#include "module/chat/QNChatModel.h"

// The strip at the foot of the HUD with the latest line of the chat. The chat model shows it; the HUD hides it again.
class QNMiniChatLayer : public engine::Layer {
 public:
  static constexpr int kBackgroundTag = 1000;
  static constexpr int kTextTag = 1001;  // on the background

  static QNMiniChatLayer* create(int width, int height) { return engine::makeInit<QNMiniChatLayer>(width, height); }
  bool init(int width, int height);

  void showText(QN_ChatChannel channel, const std::string& text);

 private:
  float getFreeWidth() const;
};
