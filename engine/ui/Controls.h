#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Layer.h"

namespace engine {

// A push button: a background that grows with its title, darker while pressed. Calls back on release inside.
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

 private:
  Label* title_ = nullptr;
  Callback<Node*> onPress_;
  bool enabled_ = true;
};

// A thumb on a track. Values run from the minimum (0) to the maximum (1) unless set.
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
  Callback<Node*> onChange_;
  float minimum_ = 0, maximum_ = 1, value_ = 0;
};

}  // namespace engine
