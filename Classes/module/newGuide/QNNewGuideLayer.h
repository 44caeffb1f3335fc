#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

class QNMessageBox;

// A guide's overlay: a frame around what the player is to tap, and arrows or words beside it. Touches pass through; it
// goes when the screen below says that the step is done. It also carries the girl who tells of a new feature, and the
// arrow that flies to the feature's button.
class QNNewGuideLayer : public engine::Layer {
 public:
  static constexpr int kPriority = -129;
  static constexpr int kPanelTag = 20102;  // of one on a panel or box

  static QNNewGuideLayer* create() { return engine::makeInit<QNNewGuideLayer>(); }
  bool init();
  // The player has done what the overlay on that panel or box asks for. False when there is none.
  static bool markDoneOn(const engine::Node* parent);
  uint32_t getGuideId() const { return guideId_; }

  // Around a rectangle in this layer; `shift` centres an arrow of the usual height on it.
  void runGuideData(uint32_t guideId, engine::Rect rect, bool shift);
  void runGuideData(uint32_t guideId, const engine::Node* node);  // around one that stands in the same space
  bool createGirlGuide(uint32_t guideId, engine::Callback<engine::Node*> onTap);  // false when she can't be shown
  // The arrow flies from the middle to the point; no touch gets through until the layer is removed.
  void createOpenFunctionEffect(engine::Vec2 point, engine::Callback<> onArrival);
  // This edition has no such boxes: null, and a line in the log.
  static QNMessageBox* createMessageBoxByGuideType(int type, uint32_t item, const engine::Callback<>& go);

  void update(float seconds) override;
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  void show(uint32_t guideId, engine::Rect rect, engine::Vec2 itemOrigin, bool isAroundNode);
  bool endsByTap() const;
  void finish();

  engine::Rect guideRect_;
  uint32_t guideId_ = 0;
  bool effectRunning_ = false;
};
