#pragma once

#include <vector>

#include "engine/draw/NineSlice.h"
#include "engine/scene/Layer.h"

// An area in which a stack of texts scrolls under the finger, glides on and comes back into range, with a thumb at its
// right edge. After adding or changing texts, `updateAlgin` stacks them:
//   QNSlidingLayer* area = QNSlidingLayer::create();
//   area->setDisplayRec({0, 0, 470, 180});
//   area->addChildToSlideLayer(text);
//   area->updateAlgin();
class QNSlidingLayer : public engine::ColorLayer {
 public:
  static constexpr int kPriority = -126;
  static constexpr int kThumbTag = 500;
  static constexpr int kThumbZ = 5000;
  static constexpr int kContentZ = 65535;

  static QNSlidingLayer* create();
  bool init();

  void setDisplayRec(engine::Rect rect);  // its size is what one sees; touches count inside the whole of it
  engine::Size getSize() const { return view_.size; }
  // Content higher than the view opens at its end, as a chat does, or at its top, as a description does.
  void setOpensAtTop(bool on) { opensAtTop_ = on; }

  void addChildToSlideLayer(engine::Node* node);  // a wider one widens the view
  void removeAllChildrenOnSlideLayer();
  void updateAlgin();
  engine::Node* getChildNodeByIndex(size_t index) const;
  engine::Node* getLastNode() const { return nodes_.empty() ? nullptr : nodes_.back().get(); }
  int getSlideItemCount() const { return static_cast<int>(nodes_.size()); }

  void resetSlidePosition();
  void relocateSlidingLayer();  // back into range
  float getSlidePosition() const { return content_->getPosition().y; }

  void onExit() override;
  void update(float seconds) override;
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override { onTouchEnded(touch); }

 private:
  static constexpr int kNoFinger = -1;
  float lowest() const { return opensAtTop_ ? 0 : view_.size.height - getContentSize().height; }
  float highest() const { return opensAtTop_ ? getContentSize().height - view_.size.height : 0; }
  void moveContent(float y);
  void speedDown();
  void setSliderSlip();

  engine::Rect view_;
  engine::Ptr<engine::Node> content_;             // the only thing that moves
  std::vector<engine::Ptr<engine::Node>> nodes_;  // its children, from the top
  bool opensAtTop_ = false;
  int finger_ = kNoFinger;
  float lastY_ = 0;  // of the finger, in this layer
  float speed_ = 0;  // points a frame
  bool gliding_ = false;
  engine::Ptr<engine::NineSlice> thumb_;  // a child like the content, unless somebody has removed them
  bool thumbIsMissing_ = false;
};
