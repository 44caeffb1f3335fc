#pragma once

#include <deque>
#include <string>

#include "engine/scene/Layer.h"

class QNRichText;

// The marquee of the main scene. System lines cross it from right to left, one after the other.
class QNBannerChat : public engine::Layer {
 public:
  static constexpr int kBackgroundTag = 100;
  static constexpr size_t kMostWaiting = 50;  // a line takes ten seconds or so; beyond these the oldest is dropped

  static QNBannerChat* create(const std::string& /*name*/) { return engine::makeInit<QNBannerChat>(); }
  bool init();

  void addBannerChat(const std::string& text);
  void update(float seconds) override;

 private:
  void showBannerChat();
  void hideBannerChat();
  void onTimer();

  std::deque<std::string> queue_;  // waiting; a text is laid out when its turn comes
  QNRichText* current_ = nullptr;  // a child; null between two lines
};
