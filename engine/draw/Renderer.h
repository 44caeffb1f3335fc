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

  // --- a frame, by the director; off when nothing can be drawn (a test without a surface)
  void beginFrame(Size surface);
  void endFrame();

  // --- the stack, by Node::visit
  void pushTransform(const Transform& nodeToParent);
  void popTransform();
  const Transform& getTransform() const { return stack_.back(); }  // node to surface
  void pushClip(const Rect& nodeRect);  // intersects those above
  void popClip();
  // True when nothing of the box (in node space) could show: it need not be drawn.
  bool isHidden(const Rect& nodeRect) const;

  // --- pictures
  void drawQuad(Texture* texture, const std::array<Vertex, 4>& corners, BlendPair blend = {});  // a strip: 0-1-2, 1-2-3
  void drawTriangles(Texture* texture, const std::vector<Vertex>& vertices, BlendPair blend = {});
  void drawRect(const Rect& rect, Color4 color, BlendPair blend = {});  // plain colour
  void flush();

  // --- drawing into a texture instead of the surface
  void pushTarget(uint32_t framebuffer, Size size);
  void popTarget();

  int countDrawCalls() const { return drawCalls_; }  // of the last frame
  void contextLost();                                // textures come back from their sources

 private:
  Renderer();
  ~Renderer();
  struct State;
  State* state_;
  std::vector<Transform> stack_{Transform{}};
  int drawCalls_ = 0;
};

}  // namespace engine
