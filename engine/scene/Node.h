#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/scene/Scheduler.h"
#include "engine/scene/Touch.h"

namespace engine {

class Action;
class Renderer;

inline constexpr int kNoTag = -1;  // found by no lookup

// A place in the scene graph. Children stand in the space of their parent's lower left corner; position refers to
// the anchor, a fraction of the content size, on which scale and rotation pivot. Colour and opacity are a node's own.
class Node : public Ref {
 public:
  static Node* create();
  Node();
  ~Node() override;

  // --- place and looks
  virtual void setPosition(Vec2 position);
  void setPosition(float x, float y) { setPosition(Vec2{x, y}); }
  void setPositionX(float x) { setPosition(Vec2{x, position_.y}); }
  void setPositionY(float y) { setPosition(Vec2{position_.x, y}); }
  Vec2 getPosition() const { return position_; }
  // Moves without `setPosition`: the way actions do it, so that a node can tell being placed from walking.
  void slideTo(Vec2 position);

  virtual void setScale(float scale) { setScale(scale, scale); }
  void setScale(float x, float y);  // negative mirrors
  void setScaleX(float x) { setScale(x, scaleY_); }
  void setScaleY(float y) { setScale(scaleX_, y); }
  float getScale() const { return scaleX_; }
  float getScaleX() const { return scaleX_; }
  float getScaleY() const { return scaleY_; }

  void setRotation(float degrees) { setRotation(degrees, degrees); }  // clockwise
  void setRotation(float x, float y);                                 // x leans the upright axis, y the level one
  float getRotation() const { return rotationX_; }
  float getRotationX() const { return rotationX_; }
  float getRotationY() const { return rotationY_; }

  virtual void setAnchor(Vec2 anchor);
  Vec2 getAnchor() const { return anchor_; }
  // Layers are placed by the lower left corner of their unscaled box until told to use the anchor.
  void setPlacedByAnchor(bool on);

  virtual void setContentSize(Size size);
  Size getContentSize() const { return size_; }

  virtual void setVisible(bool visible);
  virtual bool isVisible() const { return visible_; }
  virtual void setOpacity(uint8_t opacity);
  virtual uint8_t getOpacity() const { return opacity_; }
  virtual void setColor(Color3 color);
  virtual Color3 getColor() const { return color_; }

  void setTag(int tag) { tag_ = tag; }
  int getTag() const { return tag_; }
  void setZ(int z);  // also at run time, for hundreds of nodes a frame
  int getZ() const { return z_; }
  void bringToFront();  // of those with the same z

  // Nothing of this node and its children shows or can be touched outside the rectangle (in the node's own space).
  void setClip(std::optional<Rect> clip) { clip_ = clip; }

  // --- family. Drawn by z, then by order of adding; negative z before the parent's own picture.
  virtual void addChild(Node* child, int z, int tag);
  void addChild(Node* child, int z) { addChild(child, z, child ? child->getTag() : kNoTag); }
  void addChild(Node* child) { addChild(child, child ? child->getZ() : 0); }
  // With clean-up the subtree's timers and actions end; without, they go on when it is added again.
  virtual void removeChild(Node* child, bool cleanup = true);
  void removeChildByTag(int tag, bool cleanup = true);
  void removeAllChildren(bool cleanup = true);
  void removeFromParent(bool cleanup = true);

  const std::vector<Ptr<Node>>& getChildren() const;  // in drawing order
  Node* getChildByTag(int tag) const;                 // the first in drawing order, or null
  template <class T>
  T* getChild(int tag) const {
    return dynamic_cast<T*>(getChildByTag(tag));
  }
  Node* getParent() const { return parent_; }

  bool isOnStage() const { return onStage_; }
  bool isShown() const;                      // it and all ancestors are visible
  bool canBeSeenAt(Vec2 windowPoint) const;  // shown, and the point is inside every clip above
  bool isTouched(const Touch& touch) const;  // can be seen there, and the touch is inside the content box

  // --- spaces
  const Transform& getTransform() const;  // node to parent
  Transform getWindowTransform() const;   // node to window
  Vec2 toWindow(Vec2 nodePoint) const;
  Vec2 toNode(Vec2 windowPoint) const;
  Rect getContentBox() const;   // in the node's own space
  Rect getBoundingBox() const;  // in the parent's space

  // --- actions
  void runAction(Action* action);
  void runAction(Action* action, int tag);
  void stopAction(Action* action);
  void stopActionByTag(int tag);
  void stopAllActions();
  Action* getActionByTag(int tag) const;
  int countActions() const;

  // --- time. Runs only while the node is on stage.
  template <class T>
  void schedule(void (T::*call)(float), float interval = 0, int repeats = kForever, float delay = 0) {
    schedule(Callback<float>(static_cast<T*>(this), call), interval, repeats, delay);
  }
  template <class T>
  void schedule(void (T::*call)(), float interval = 0, int repeats = kForever, float delay = 0) {
    schedule(Callback<float>(static_cast<T*>(this), call), interval, repeats, delay);
  }
  template <class T, class... A>
  void scheduleOnce(void (T::*call)(A...), float delay) {
    schedule(call, 0, 0, delay);
  }
  template <class T, class... A>
  void unschedule(void (T::*call)(A...)) {
    unschedule(Callback<float>(static_cast<T*>(this), call));
  }
  void schedule(Callback<float> call, float interval = 0, int repeats = kForever, float delay = 0);
  void unschedule(const Callback<float>& call);
  void scheduleUpdate(int priority = 0);
  void unscheduleUpdate();
  void unscheduleAll();
  virtual void update(float seconds);

  // --- touches, for nodes registered with the dispatcher
  // Asked of every parent above a node before that is offered a touch. A parent whose children cover each other like
  // windows answers false for a covered one.
  virtual bool offersTouch(const Node& child, const Touch& touch) const;
  // Asked of every parent above a node that has claimed a touch, whenever that moves. The parent that answers true gets
  // the touch in place of the node, for which it is cancelled: a list that scrolls by a button in it.
  virtual bool takesOver(const Touch& touch) const;
  virtual bool onTouchBegan(const Touch& touch);
  virtual void onTouchMoved(const Touch& touch);
  virtual void onTouchEnded(const Touch& touch);
  virtual void onTouchCancelled(const Touch& touch);

  // --- life on stage, parent first. Overrides call their base.
  virtual void onEnter();
  virtual void onExit();
  virtual void cleanup();  // ends the timers and actions of the whole subtree

  // --- drawing
  virtual void visit(Renderer& renderer);
  virtual void draw(Renderer& renderer);  // the node's own picture, in its own space

 protected:
  // Widgets: (0, 0) of the node's own space stands at its anchor point instead of its lower left corner.
  void setOriginAtAnchor(bool on);
  void sortChildren() const;

 private:
  friend class ActionRunner;
  void detach(Node* child, bool cleanup);
  void misplace();
  void stepActions(float seconds);
  void endAction(size_t index);
  void listActions();

  Vec2 position_, anchor_;
  float scaleX_ = 1, scaleY_ = 1, rotationX_ = 0, rotationY_ = 0;
  Size size_;
  Color3 color_;
  uint8_t opacity_ = 255;
  bool visible_ = true;
  bool onStage_ = false;
  bool placedByAnchor_ = true;
  bool hasTimers_ = false;      // ever had: others need not ask the scheduler
  bool actionsListed_ = false;  // the runner knows this node
  bool steppingActions_ = false;
  bool misplaced_ = false;  // its z changed since the parent sorted its children
  bool originAtAnchor_ = false;
  mutable bool transformDirty_ = true;
  mutable bool orderDirty_ = false;
  int tag_ = kNoTag;
  int z_ = 0;
  uint32_t arrival_ = 0;  // order of adding, for equal z
  Node* parent_ = nullptr;
  mutable std::vector<Ptr<Node>> children_;
  mutable Transform transform_;
  std::optional<Rect> clip_;
  std::vector<Ptr<Action>> actions_;
};

}  // namespace engine
