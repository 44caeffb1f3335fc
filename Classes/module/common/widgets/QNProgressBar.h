#pragma once

#include <string>

#include "engine/draw/ProgressBar.h"
#include "engine/scene/Layer.h"
#include "engine/ui/Widget.h"

// A bar that fills up to its value in 0.2 s: a frame picture with a fill in it, or with two, of which the one behind
// shows what will be. It can also move the loading bar of a layout the same way.
//   QNProgressBar* life = QNProgressBar::create();
//   if (life->initLayer("gameUI/battle/life.png", "gameUI/battle/lifeBg.png")) life->setCurrentProgress(80);
class QNProgressBar : public engine::Layer {
 public:
  static QNProgressBar* create();
  // Shows nothing itself, but moves the widget while it is on stage: add it to the panel. Null without a widget.
  static QNProgressBar* createUILoadingBar(engine::LoadingBarWidget* widget);

  // False, with the bar unchanged, when a picture is missing.
  bool initLayer(const std::string& fill, const std::string& background);
  bool initLayer(const std::string& fill, const std::string& secondFill, const std::string& background);

  // 0 … 100. A layout's bar has its own side to fill from.
  void setCurrentProgress(int value, bool fromRight = false);
  void setNextCurrentProgress(int value);  // of the second fill
  void empty();                            // at once
  void settle();                           // shows the value at once
  int getCurrentProgress() const { return current_; }
  int getNextCurrentProgress() const { return next_; }
  void setOpacity(uint8_t opacity) override;  // of the fill
  void update(float seconds) override;

 private:
  static constexpr int kMaximum = 100;
  static constexpr float kSeconds = 0.2f;
  static engine::ProgressBar* addFill(engine::Node* background, engine::Sprite* picture, int z);
  static void move(engine::ProgressBar* bar, int value, bool fromRight);

  engine::ProgressBar* fill_ = nullptr;  // on the background, like the second one
  engine::ProgressBar* secondFill_ = nullptr;
  int current_ = 0;
  int next_ = 0;

  engine::Weak<engine::LoadingBarWidget> widget_;
  float startPercent_ = 0;
  float elapsed_ = kSeconds;
};
