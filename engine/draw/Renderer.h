#pragma once

#include <array>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/draw/Sprite.h"

namespace engine {

struct Vertex {
  Vec2 position;  // in the space of the current transform
  Vec2 texture;   // 0 … 1 from the texture's top left
  Color4 color;
};

// Collects what nodes draw and hands it to the graphics card in as few calls as changes of texture, blending and
// clipping allow. Nodes draw in their own space: `Node::visit` puts their transform and clip on the stack.
class Renderer {
 public:
  static Renderer& get();

  // --- a frame, by the director. Without a surface (in tests) all is collected and counted, but nothing is drawn.
  void beginFrame(Size surface);
  void endFrame();

  // --- the stack, by Node::visit
  void pushTransform(const Transform& nodeToParent);
  void popTransform();
  const Transform& getTransform() const { return stack_.back(); }  // node to surface
  void pushClip(const Rect& nodeRect);                             // intersects those above
  void popClip();
  // True when nothing of the box (in node space) could show: it need not be drawn.
  bool isHidden(const Rect& nodeRect) const;

  // --- pictures
  void drawQuad(Texture* texture, const std::array<Vertex, 4>& corners, BlendPair blend = {});  // a strip: 0-1-2, 1-2-3
  void drawTriangles(Texture* texture, const std::vector<Vertex>& vertices, BlendPair blend = {});
  void drawRect(const Rect& rect, Color4 color, BlendPair blend = {});  // plain colour
  void flush();                                                         // what is collected goes to the card now

  // --- drawing into a texture instead of the surface
  void pushTarget(uint32_t framebuffer, Size size);
  void popTarget();
  Image readPixels();  // what the present target (at first the surface) holds, top row first

  int countDrawCalls() const { return drawCalls_; }        // of the last frame
  uint32_t getFrame() const;                               // counts them
  void contextLost();                                      // textures come back from their sources
  uint32_t getContext() const;                             // which one it is: a new number after each loss
  void discardTexture(uint32_t handle, uint32_t context);  // any thread; deleted when the card is free of it

 private:
  Renderer();
  ~Renderer();
  struct State;
  State* state_;
  std::vector<Transform> stack_{Transform{}};
  int drawCalls_ = 0;
};

}  // namespace engine
