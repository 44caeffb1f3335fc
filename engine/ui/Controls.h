#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/ProgressBar.h"
#include "engine/scene/Layer.h"

namespace engine {

// A push button: a background that grows with its title, darker while pressed. Calls back on release inside.
// Anchor (0.5, 0.5), by which it is placed.
class PushButton : public Layer {
 public:
  static PushButton* create(Label* title, NineSlice* background, Callback<Node*> onPress = {});
  PushButton();
  void setPressedBackground(NineSlice* background);
  void setCallback(Callback<Node*> onPress) { onPress_ = std::move(onPress); }
  void setEnabled(bool on);
  bool isEnabled() const { return enabled_; }
  Label* getTitle() const { return title_; }
  void setPreferredSize(Size size);

  bool onTouchBegan(const Touch& touch) override;
  void onTouchMoved(const Touch& touch) override;
  void onTouchEnded(const Touch& touch) override;
  void onTouchCancelled(const Touch& touch) override;
  void onExit() override;
  void visit(Renderer& renderer) override;

 private:
  void arrange();
  void setPressed(bool pressed);

  Label* title_ = nullptr;
  NineSlice* background_ = nullptr;
  NineSlice* pressedBackground_ = nullptr;
  Size preferred_;
  Size titleSize_;
  bool pressed_ = false;
  Callback<Node*> onPress_;
  bool enabled_ = true;
};

// A thumb on a track. Values run from the minimum (0) to the maximum (1) unless set. Anchor (0.5, 0.5), by which it is
// placed.
class Slider : public Layer {
 public:
  static Slider* create(Sprite* track, Sprite* progress, Sprite* thumb, Callback<Node*> onChange = {});
  Slider();
  void setRange(float minimum, float maximum);
  void setValue(float value);  // clamped; calls back when it changes
  float getValue() const { return value_; }
  void setCallback(Callback<Node*> onChange) { onChange_ = std::move(onChange); }

  bool onTouchBegan(const Touch& touch) override;
  void onTouchMoved(const Touch& touch) override;

 private:
  void arrange();

  ProgressBar* progress_ = nullptr;
  Sprite* thumb_ = nullptr;
  Callback<Node*> onChange_;
  float minimum_ = 0, maximum_ = 1, value_ = 0;
};

}  // namespace engine
