/*
 * Ties a layer's wish for touches and the back key to its time on stage. The setters keep the wish
 * in flags and tell the Director's dispatcher or key list at once only while the layer is on
 * stage; otherwise onEnter() registers from the flags. onExit() takes both registrations back and
 * leaves the flags, so a layer that returns is registered again.
 */
#include "engine/scene/Layer.h"

#include "engine/draw/Renderer.h"
#include "engine/scene/Director.h"

namespace engine {

Layer* Layer::create() { return makeInit<Layer>(); }

Layer::Layer() {
  // Read once, here: a later setWindowSize() does not resize the layer.
  setContentSize(Director::get().getWindowSize());
  setAnchor({0.5f, 0.5f});
  setPlacedByAnchor(false);
}

void Layer::setTouchEnabled(bool enabled) {
  if (touchEnabled_ == enabled) return;
  touchEnabled_ = enabled;
  if (!isOnStage()) return;
  if (enabled) {
    registerWithTouchDispatcher();
  } else {
    Director::get().getTouchDispatcher().remove(this);
  }
}

void Layer::setTouchPriority(int priority) {
  touchPriority_ = priority;
  Director::get().getTouchDispatcher().setPriority(this, priority);
}

void Layer::setTouchSwallows(bool swallows) {
  if (touchSwallows_ == swallows) return;
  touchSwallows_ = swallows;
  // Registers anew because the dispatcher is given the flag only in add().
  if (touchEnabled_ && isOnStage()) registerWithTouchDispatcher();
}

void Layer::registerWithTouchDispatcher() {
  Director::get().getTouchDispatcher().add(this, touchPriority_, touchSwallows_);
}

void Layer::setKeysEnabled(bool enabled) {
  if (keysEnabled_ == enabled) return;
  keysEnabled_ = enabled;
  if (!isOnStage()) return;
  enabled ? Director::get().addKeyLayer(this) : Director::get().removeKeyLayer(this);
}

bool Layer::onTouchBegan(const Touch& /*touch*/) { return true; }

void Layer::onEnter() {
  // Before its children, who are then asked first.
  if (touchEnabled_) registerWithTouchDispatcher();
  if (keysEnabled_) Director::get().addKeyLayer(this);
  Node::onEnter();
}

void Layer::onExit() {
  Director::get().getTouchDispatcher().remove(this);
  Director::get().removeKeyLayer(this);
  Node::onExit();
}

ColorLayer* ColorLayer::create(Color4 color) { return create(color, Director::get().getWindowSize()); }

ColorLayer* ColorLayer::create(Color4 color, Size size) {
  auto* layer = makeInit<ColorLayer>();
  layer->setColor({color.r, color.g, color.b});
  layer->setOpacity(color.a);
  // Replaces the window size that the Layer constructor set.
  layer->setContentSize(size);
  return layer;
}

void ColorLayer::draw(Renderer& renderer) {
  if (getOpacity() == 0) return;
  const Color3 color = getColor();
  // The alpha given to create() lives on as the node's opacity, so changing the opacity changes
  // the fill.
  renderer.drawRect({{}, getContentSize()}, {color.r, color.g, color.b, getOpacity()});
}

}  // namespace engine
