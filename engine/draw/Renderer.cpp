/*
 * Turns quads and triangles from nodes into batches of vertices and indexes, and hands these to
 * OpenGL ES 2. A draw method transforms corners to pixels of the present target and asks
 * `State::batchFor` for a batch; `flush` uploads what has gathered and `State::drawBatches` issues
 * one call per batch. `beginFrame` resets the lists and stacks and must come before a frame's
 * drawing, `endFrame` after it. Changing the target or reading pixels flushes first, because the
 * batches don't record which target they belong to. Objects on the card are tied to a context
 * number and are made anew when that number has moved on.
 */
#include "engine/draw/Renderer.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstddef>
#include <mutex>
#include <optional>
#include <span>

#include "engine/base/Log.h"
#include "engine/draw/Atlas.h"
#include "engine/platform/Application.h"

namespace engine {
namespace {

// The part of a texture that smooth sampling keeps to, in 65535ths: a picture must not take in its neighbour's edge.
struct Bounds {
  // The defaults leave the whole texture open. `pointAt` hands these over normalised, so 65535
  // arrives in the shader as 1.0.
  uint16_t left = 0, top = 0, right = 65535, bottom = 65535;
};

// The layout is what `pointAt` describes to the card: a member added or retyped here needs its
// attribute changed there too.
struct CardVertex {
  float x, y;
  float u, v;
  Color4 color;  // premultiplied
  Bounds bounds;
};

// A clip in whole pixels, with y counted from the bottom as `glScissor` does. Equality decides
// whether two draws can share a batch.
struct PixelBox {
  int x = 0, y = 0, width = 0, height = 0;
  friend bool operator==(const PixelBox&, const PixelBox&) = default;
};

// One draw call: a run of triangles that share everything but their corners.
struct Batch {
  Ptr<Texture> texture;  // held until it is drawn; null for plain colour and for the atlas
  bool inAtlas = false;
  BlendPair blend;
  PixelBox clip;
  size_t firstVertex = 0;  // which index 0 means: an index has only 16 bits
  size_t firstIndex = 0;
  size_t countIndexes = 0;
};

// Indexes of 16 bits run from 0 to 65535, so one first vertex can serve 65536 vertices.
constexpr size_t kMaxIndexed = 65536;
// From so many changes of texture in a frame on, the next one draws its small pictures from the atlas.
constexpr int kCrowded = 100;

constexpr const char* kVertexShader = R"(
attribute vec2 position;
attribute vec2 corner;
attribute vec4 color;
attribute vec4 bounds;
uniform vec2 scale;
varying highp vec2 at;
varying highp vec4 limits;
varying vec4 tint;
void main() {
  limits = bounds;
  gl_Position = vec4(position * scale - 1.0, 0.0, 1.0);
  at = corner;
  tint = color;
})";

// Some phones have no high precision here. With less, large pictures are drawn a little coarser.
constexpr const char* kFragmentShader = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
#define FINEST highp
#else
#define FINEST mediump
#endif
precision mediump float;
uniform sampler2D picture;
varying FINEST vec2 at;
varying FINEST vec4 limits;
varying vec4 tint;
void main() { gl_FragColor = texture2D(picture, clamp(at, limits.xy, limits.zw)) * tint; }
)";

// These numbers are bound to the shader's names in `prepareCard` and used again in `pointAt` and
// `drawBatches`.
enum Attribute : GLuint { kPosition, kCorner, kColor, kBounds };

GLuint compile(GLenum kind, const char* source) {
  const GLuint shader = glCreateShader(kind);
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  GLint done = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
  if (!done) {
    char text[512] = "";
    glGetShaderInfoLog(shader, sizeof(text), nullptr, text);
    logf("renderer: the shader doesn't compile: %s", text);
  }
  return shader;
}

// Colours reach the card premultiplied, so that they count by their opacity whatever the source factor says.
GLenum sourceFactor(Blend blend) { return blend == Blend::SrcAlpha ? GL_ONE : static_cast<GLenum>(blend); }

Color4 premultiplied(Color4 color) {
  if (color.a == 255) return color;
  // The 127 rounds to the nearest value: 200 at alpha 128 gives (25600 + 127) / 255 = 100.
  const auto part = [&](uint8_t c) { return static_cast<uint8_t>((c * color.a + 127) / 255); };
  return {part(color.r), part(color.g), part(color.b), color.a};
}

// Colours in the texture count by their opacity already; a saved picture holds them in full.
void unpremultiply(std::vector<uint8_t>& pixels) {
  for (size_t i = 0; i + 3 < pixels.size(); i += 4) {
    const unsigned alpha = pixels[i + 3];
    // Alpha 0 would divide by zero, and at 255 the colour is already in full.
    if (alpha == 0 || alpha == 255) continue;
    for (size_t c = i; c < i + 3; ++c) {
      // Adding blends can leave a colour above its alpha, hence the cap at 255. Rounding loses a
      // little on the way: 200 at alpha 128 was stored as 100 and comes back as (25500 + 64) / 128
      // = 199.
      pixels[c] = static_cast<uint8_t>(std::min(255u, (pixels[c] * 255 + alpha / 2) / alpha));
    }
  }
}

// Half a pixel inside the part from one edge to the other; the texture's own edges need no care.
std::pair<uint16_t, uint16_t> keepInside(float from, float to, float pixels) {
  // A part narrower than a pixel gives way by half its own width, so that the lower limit doesn't
  // pass the upper. In a texture 100 pixels wide, a part from 0.2 to 0.4 is kept to 0.205 … 0.395,
  // which is 13435 … 25886.
  const float half = std::min(0.5f / pixels, (to - from) / 2);
  const auto place = [](float at) { return static_cast<uint16_t>(std::lround(std::clamp(at, 0.0f, 1.0f) * 65535)); };
  return {from <= 0 ? uint16_t{0} : place(from + half), to >= 1 ? uint16_t{65535} : place(to - half)};
}

// Of an upright part, given by at least three of its corners.
Bounds boundsOf(const Texture* texture, std::span<const Vertex> corners) {
  if (!texture) return {};
  Vec2 low = corners[0].texture;
  Vec2 high = low;
  for (const Vertex& corner : corners) {
    low = {std::min(low.x, corner.texture.x), std::min(low.y, corner.texture.y)};
    high = {std::max(high.x, corner.texture.x), std::max(high.y, corner.texture.y)};
  }
  const auto [left, right] = keepInside(low.x, high.x, texture->getSize().width);
  const auto [top, bottom] = keepInside(low.y, high.y, texture->getSize().height);
  return {left, top, right, bottom};
}

// The whole pixels that a quad shows of its texture; nothing when its edges lie inside pixels or outside the texture.
std::optional<Atlas::Part> partOf(Size size, const std::array<Vertex, 4>& corners) {
  // Corners 0 and 3 lie opposite each other in the strip, so they span the box even when the quad
  // shows its picture flipped or turned.
  const Vec2 a = corners[0].texture;
  const Vec2 b = corners[3].texture;
  const float edges[] = {std::min(a.x, b.x) * size.width, std::min(a.y, b.y) * size.height,
                         std::max(a.x, b.x) * size.width, std::max(a.y, b.y) * size.height};
  int whole[4];
  for (size_t i = 0; i < 4; ++i) {
    // Odd places hold y edges and are measured against the height. The negated test also turns
    // away NaN.
    if (!(edges[i] > -0.01f && edges[i] < (i % 2 ? size.height : size.width) + 0.01f)) return {};
    whole[i] = static_cast<int>(edges[i] + 0.5f);
    // A hundredth of a pixel allows for float error. In a texture 64 wide, 0.25 is pixel 16 and
    // passes; 0.26 is 16.64, which is 0.36 away from 17, and the quad keeps its own texture.
    if (std::abs(edges[i] - static_cast<float>(whole[i])) > 0.01f) return {};
  }
  return Atlas::Part{whole[0], whole[1], whole[2] - whole[0], whole[3] - whole[1]};
}

// Rounded inwards: in the atlas every neighbour is a stranger.
Bounds boundsInAtlas(const Atlas::Part& part) {
  // The middle of a pixel in 65535ths, rounded down by the integer division. That is inwards for
  // the upper limit; the lower one needs 1 added. A part one pixel long goes without the 1, or its
  // lower limit would pass its upper.
  const auto middleOf = [](int pixel) { return (2 * pixel + 1) * 65535 / (2 * Atlas::kSide); };
  const auto low = [&](int from, int length) { return static_cast<uint16_t>(middleOf(from) + (length > 1 ? 1 : 0)); };
  const auto high = [&](int from, int length) { return static_cast<uint16_t>(middleOf(from + length - 1)); };
  return {low(part.x, part.width), low(part.y, part.height), high(part.x, part.width), high(part.y, part.height)};
}

// Rounds the edges, not the size, so that boxes sharing an edge meet without gap or overlap: 0.4 …
// 10.6 becomes 0 … 11. Sizes stop at 0 because `glScissor` refuses negative ones.
PixelBox toPixels(const Rect& rect) {
  const int x = static_cast<int>(std::lround(rect.minX()));
  const int y = static_cast<int>(std::lround(rect.minY()));
  return {x, y, std::max(0, static_cast<int>(std::lround(rect.maxX())) - x),
          std::max(0, static_cast<int>(std::lround(rect.maxY())) - y)};
}

// Rectangles that lie apart give a width or height of 0, not a negative one.
Rect intersection(const Rect& a, const Rect& b) {
  const float x = std::max(a.minX(), b.minX());
  const float y = std::max(a.minY(), b.minY());
  return {x, y, std::max(0.0f, std::min(a.maxX(), b.maxX()) - x), std::max(0.0f, std::min(a.maxY(), b.maxY()) - y)};
}

}  // namespace

// What is collected for the present target, the targets waiting below it, and the objects on the
// card. `vertices`, `indexes` and `batches` belong together and are emptied together.
struct Renderer::State {
  // Where drawing goes: the surface, or a texture.
  struct Target {
    // 0 is the surface itself.
    uint32_t framebuffer = 0;
    Size size;
    std::vector<Transform> transforms;  // of the target below, while this one is drawn to
    std::vector<Rect> clips;
  };

  std::vector<CardVertex> vertices;
  std::vector<uint16_t> indexes;
  std::vector<Batch> batches;
  std::vector<Rect> clips;  // in pixels of the target; the first is all of it
  // The last of `clips` in whole pixels. Whatever changes `clips` has to renew it, since new
  // batches take their scissor box from here.
  PixelBox clip;
  Target target;
  std::vector<Target> below;
  int drawCalls = 0;
  uint32_t frame = 0;
  const Texture* lastTexture = nullptr;  // only compared
  // Counted by `drawQuad` in this frame; `beginFrame` turns the sum into `crowded` for the next.
  int textureChanges = 0;
  bool crowded = false;

  // On the card, made at the first drawing after the context came.
  std::atomic<uint32_t> context{1};
  // Starts unlike `context`, so the first `prepareCard` does its work.
  uint32_t readyFor = 0;
  GLuint program = 0;
  GLuint buffers[2] = {0, 0};
  // One white pixel, bound for plain colours: multiplied by the tint it gives the tint, and one
  // shader serves both cases.
  GLuint white = 0;
  GLint scale = -1;
  Atlas atlas;

  std::mutex discardedMutex;
  // Handles to delete at the next `beginFrame`. They wait here because `discardTexture` may run on
  // a thread that has no context.
  std::vector<GLuint> discarded;

  void setClip(const Rect& rect) {
    clips.push_back(rect);
    clip = toPixels(rect);
  }

  // A box that merely touches the edge of the clip counts as outside, and so does one with NaN in
  // it.
  bool isOutside(const Rect& box) const {
    const Rect& visible = clips.back();
    return !(box.maxX() > visible.minX() && box.minX() < visible.maxX() && box.maxY() > visible.minY() &&
             box.minY() < visible.maxY());
  }

  // The batch that takes the next corners; a new one when anything differs from the last.
  Batch& batchFor(Texture* texture, BlendPair blend, size_t countVertices, bool inAtlas = false) {
    // Records the use even when the corners join a batch that already holds the texture.
    if (texture) texture->lastFrame_ = frame;
    if (!batches.empty()) {
      Batch& last = batches.back();
      if (last.texture == texture && last.inAtlas == inAtlas && last.blend == blend && last.clip == clip &&
          vertices.size() + countVertices - last.firstVertex <= kMaxIndexed) {
        return last;
      }
    }
    // A new batch keeps the first vertex of the one before, which spares `drawBatches` a call to
    // `pointAt`. It moves on when the indexes would run out: with 65534 vertices since the first,
    // a quad would need 65538, so index 0 now means vertex 65534.
    size_t first = batches.empty() ? 0 : batches.back().firstVertex;
    if (vertices.size() + countVertices - first > kMaxIndexed) first = vertices.size();
    batches.push_back({texture, inAtlas, blend, clip, first, indexes.size(), 0});
    return batches.back();
  }

  // Points the corners at the picture's copy in the atlas, when it has one or can get one.
  std::optional<Bounds> moveToAtlas(Texture* texture, std::array<Vertex, 4>& corners) {
    // A texture that is drawn into can change later, and a copy in the atlas would not follow.
    if (!crowded || !texture || texture->isTarget_ || !texture->isSmooth()) return {};
    const GLuint handle = texture->getHandle();
    const Size size = texture->uploadedSize_;
    const std::optional<Atlas::Part> part = handle ? partOf(size, corners) : std::nullopt;
    if (!part) return {};
    const std::optional<Atlas::Part> place = atlas.place(handle, *part);
    if (!place) return {};
    // An atlas quad reaches `batchFor` with a null texture, so the use has to be recorded here.
    texture->lastFrame_ = frame;
    const Vec2 shift{static_cast<float>(place->x - part->x), static_cast<float>(place->y - part->y)};
    // From 0 … 1 to pixels, shifted, and back to 0 … 1 of the atlas. If the part starts at pixel
    // 16 and its copy at 200, the shift is 184. The corners move alike, so flips and turns are
    // kept.
    for (Vertex& corner : corners) {
      corner.texture =
          (Vec2{corner.texture.x * size.width, corner.texture.y * size.height} + shift) * (1.0f / Atlas::kSide);
    }
    return boundsInAtlas(*place);
  }

  // Runs at the start of a frame and again before drawing, and returns at once while the context
  // is the same. Objects of a lost context went with it, so their old handles are overwritten, not
  // deleted.
  void prepareCard() {
    if (readyFor == context) return;
    readyFor = context;
    atlas = {};
    program = glCreateProgram();
    const GLuint shaders[] = {compile(GL_VERTEX_SHADER, kVertexShader), compile(GL_FRAGMENT_SHADER, kFragmentShader)};
    for (const GLuint shader : shaders) glAttachShader(program, shader);
    // Attribute places count from the next link on, so they must be bound before `glLinkProgram`.
    glBindAttribLocation(program, kPosition, "position");
    glBindAttribLocation(program, kCorner, "corner");
    glBindAttribLocation(program, kColor, "color");
    glBindAttribLocation(program, kBounds, "bounds");
    glLinkProgram(program);
    // Only marks them: a shader that is attached lives as long as its program needs it.
    for (const GLuint shader : shaders) glDeleteShader(shader);
    scale = glGetUniformLocation(program, "scale");
    glGenBuffers(2, buffers);
    glGenTextures(1, &white);
    glBindTexture(GL_TEXTURE_2D, white);
    const uint8_t pixel[] = {255, 255, 255, 255};
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    // The default filter for shrinking wants mipmaps; without them the texture would be incomplete
    // and sample as black.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  }

  void useTarget() const {
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glViewport(0, 0, static_cast<GLsizei>(target.size.width), static_cast<GLsizei>(target.size.height));
  }

  void deleteDiscarded() {
    const std::lock_guard lock(discardedMutex);
    if (!discarded.empty()) glDeleteTextures(static_cast<GLsizei>(discarded.size()), discarded.data());
    // The card may give a deleted number to a new texture, which would then be shown with the old
    // one's copy.
    for (const GLuint handle : discarded) atlas.forget(handle);
    discarded.clear();
  }

  // ES 2 has no draw call with a base vertex, so the start of the batch goes into the attribute
  // offsets. They refer to the array buffer bound at the time of the call, and `drawBatches` binds
  // it first.
  static void pointAt(size_t firstVertex) {
    const size_t start = firstVertex * sizeof(CardVertex);
    const auto offset = [&](size_t member) { return reinterpret_cast<const void*>(start + member); };
    glVertexAttribPointer(kPosition, 2, GL_FLOAT, GL_FALSE, sizeof(CardVertex), offset(offsetof(CardVertex, x)));
    glVertexAttribPointer(kCorner, 2, GL_FLOAT, GL_FALSE, sizeof(CardVertex), offset(offsetof(CardVertex, u)));
    // Normalised: a byte of 255 arrives as 1.0.
    glVertexAttribPointer(kColor, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(CardVertex),
                          offset(offsetof(CardVertex, color)));
    glVertexAttribPointer(kBounds, 4, GL_UNSIGNED_SHORT, GL_TRUE, sizeof(CardVertex),
                          offset(offsetof(CardVertex, bounds)));
  }

  void drawBatches() {
    prepareCard();
    useTarget();
    glUseProgram(program);
    // The shader computes position * scale - 1: on a target 800 wide, x = 400 becomes 400 * 0.0025
    // - 1 = 0, the middle.
    glUniform2f(scale, 2 / target.size.width, 2 / target.size.height);
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    glActiveTexture(GL_TEXTURE0);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(CardVertex)), vertices.data(),
                 GL_STREAM_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indexes.size() * sizeof(uint16_t)), indexes.data(),
                 GL_STREAM_DRAW);
    for (const GLuint attribute : {kPosition, kCorner, kColor, kBounds}) glEnableVertexAttribArray(attribute);
    // No batch starts there, so the first one drawn sets the pointers.
    size_t pointed = SIZE_MAX;
    for (const Batch& batch : batches) {
      const GLuint handle = batch.texture ? batch.texture->getHandle() : batch.inAtlas ? atlas.getHandle() : white;
      // A handle of 0 means there is no picture on the card; the batch is passed over.
      if (!handle) continue;
      glBindTexture(GL_TEXTURE_2D, handle);
      if (pointed != batch.firstVertex) pointAt(pointed = batch.firstVertex);
      glBlendFunc(sourceFactor(batch.blend.source), static_cast<GLenum>(batch.blend.destination));
      glScissor(batch.clip.x, batch.clip.y, batch.clip.width, batch.clip.height);
      glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.countIndexes), GL_UNSIGNED_SHORT,
                     reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint16_t)));
    }
    // `glClear` obeys the scissor box: left on, it would confine the next clearing to the last
    // clip.
    glDisable(GL_SCISSOR_TEST);
  }
};

Renderer& Renderer::get() {
  static Renderer& renderer = *new Renderer;  // outlives every static object that holds a texture
  return renderer;
}

// The empty clip lets `clips.back()` be read before the first `beginFrame`; nothing shows in it.
Renderer::Renderer() : state_(new State) { state_->setClip({}); }

Renderer::~Renderer() { delete state_; }

void Renderer::beginFrame(Size surface) {
  State& s = *state_;
  s.target = {0, surface, {}, {}};
  s.below.clear();
  // One identity transform stays at the bottom, since `getTransform` reads the last entry without
  // asking.
  stack_.assign(1, Transform{});
  s.clips.clear();
  s.setClip({{}, surface});
  s.batches.clear();
  s.vertices.clear();
  s.indexes.clear();
  s.drawCalls = 0;
  ++s.frame;
  // The frame before decides: after 99 changes pictures keep their own textures, after 100 the
  // atlas is tried. Without a window there is no card to hold one.
  s.crowded = std::exchange(s.textureChanges, 0) >= kCrowded && window::isOpen();
  if (!window::isOpen()) return;
  s.prepareCard();
  s.deleteDiscarded();
  s.atlas.beginFrame();
  s.useTarget();
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
}

void Renderer::endFrame() {
  flush();
  // Copied after the last flush, so that `countDrawCalls` answers for a whole frame while the next
  // is being counted.
  drawCalls_ = state_->drawCalls;
}

// Empties the lists but leaves transforms, clips and target alone, so drawing can go on right
// after it. Calls are counted without a window too.
void Renderer::flush() {
  State& s = *state_;
  if (s.batches.empty()) return;
  s.drawCalls += static_cast<int>(s.batches.size());
  if (window::isOpen()) s.drawBatches();
  s.batches.clear();
  s.vertices.clear();
  s.indexes.clear();
}

void Renderer::pushTransform(const Transform& nodeToParent) { stack_.push_back(stack_.back() * nodeToParent); }

void Renderer::popTransform() {
  if (stack_.size() > 1) stack_.pop_back();
}

void Renderer::pushClip(const Rect& nodeRect) {
  // Cut to the clip above, so a nested clip can't show more than its parent. `popClip` undoes one
  // call.
  state_->setClip(intersection(state_->clips.back(), getTransform().apply(nodeRect)));
}

void Renderer::popClip() {
  State& s = *state_;
  // The first clip is the whole target and stays.
  if (s.clips.size() < 2) return;
  s.clips.pop_back();
  s.clip = toPixels(s.clips.back());
}

bool Renderer::isHidden(const Rect& nodeRect) const { return state_->isOutside(getTransform().apply(nodeRect)); }

// Corners are transformed here and not on the card, so quads of different nodes can share a batch.
void Renderer::drawQuad(Texture* texture, const std::array<Vertex, 4>& corners, BlendPair blend) {
  State& s = *state_;
  const Transform& transform = getTransform();
  std::array<Vec2, 4> places;
  for (size_t i = 0; i < 4; ++i) places[i] = transform.apply(corners[i].position);
  const auto [left, right] = std::minmax({places[0].x, places[1].x, places[2].x, places[3].x});
  const auto [bottom, top] = std::minmax({places[0].y, places[1].y, places[2].y, places[3].y});
  if (s.isOutside({left, bottom, right - left, top - bottom})) return;

  // Compares the texture asked for, before the atlas takes its place. A frame drawn from the atlas
  // therefore still counts its changes, and crowding doesn't switch itself off.
  if (std::exchange(s.lastTexture, texture) != texture) ++s.textureChanges;
  std::array<Vertex, 4> shown = corners;
  const std::optional<Bounds> inAtlas = s.moveToAtlas(texture, shown);
  Batch& batch = s.batchFor(inAtlas ? nullptr : texture, blend, 4, inAtlas.has_value());
  // Counted from the batch's first vertex, and taken before the four corners are added.
  const auto first = static_cast<uint16_t>(s.vertices.size() - batch.firstVertex);
  const Bounds bounds = inAtlas ? *inAtlas : boundsOf(texture, corners);
  for (size_t i = 0; i < 4; ++i) {
    const Vertex& corner = shown[i];
    s.vertices.push_back(
        {places[i].x, places[i].y, corner.texture.x, corner.texture.y, premultiplied(corner.color), bounds});
  }
  for (const int i : {0, 1, 2, 1, 2, 3}) s.indexes.push_back(static_cast<uint16_t>(first + i));
  batch.countIndexes += 6;
}

void Renderer::drawTriangles(Texture* texture, const std::vector<Vertex>& vertices, BlendPair blend) {
  State& s = *state_;
  const Transform& transform = getTransform();
  // Corners left over after the last whole triangle are dropped: of 8, 6 are drawn.
  const size_t count = vertices.size() - vertices.size() % 3;
  for (size_t begin = 0; begin < count;) {
    // 65536 / 3 * 3 = 65535 corners at most, whole triangles that fit one batch. Of 70000 corners
    // 69999 count, in pieces of 65535 and 4464.
    const size_t end = std::min(count, begin + kMaxIndexed / 3 * 3);
    Batch& batch = s.batchFor(texture, blend, end - begin);
    Bounds bounds;
    for (; begin < end; ++begin) {
      const Vertex& corner = vertices[begin];
      // Taken anew at the first corner of a triangle, from it and the two that follow; `count`
      // makes sure they exist.
      if (begin % 3 == 0) bounds = boundsOf(texture, {&corner, 3});
      const Vec2 place = transform.apply(corner.position);
      s.indexes.push_back(static_cast<uint16_t>(s.vertices.size() - batch.firstVertex));
      s.vertices.push_back({place.x, place.y, corner.texture.x, corner.texture.y, premultiplied(corner.color), bounds});
      ++batch.countIndexes;
    }
  }
}

void Renderer::drawRect(const Rect& rect, Color4 color, BlendPair blend) {
  drawQuad(nullptr,
           {{{{rect.minX(), rect.minY()}, {0, 1}, color},
             {{rect.maxX(), rect.minY()}, {1, 1}, color},
             {{rect.minX(), rect.maxY()}, {0, 0}, color},
             {{rect.maxX(), rect.maxY()}, {1, 0}, color}}},
           blend);
}

void Renderer::pushTarget(uint32_t framebuffer, Size size) {
  // What was collected belongs to the target below and must be drawn before the framebuffer
  // changes.
  flush();
  State& s = *state_;
  s.below.push_back(std::move(s.target));
  // The new target keeps the stacks of the one below until `popTarget`, and drawing starts with an
  // identity transform and a clip of the whole target.
  s.target = {framebuffer, size, std::move(stack_), std::move(s.clips)};
  stack_.assign(1, Transform{});
  s.clips.clear();
  s.setClip({{}, size});
  if (window::isOpen()) s.useTarget();
}

void Renderer::popTarget() {
  State& s = *state_;
  if (s.below.empty()) return;
  flush();
  // The stacks must be taken out before `target` is overwritten two steps on.
  stack_ = std::move(s.target.transforms);
  s.clips = std::move(s.target.clips);
  s.clip = toPixels(s.clips.back());
  s.target = std::move(s.below.back());
  s.below.pop_back();
  if (window::isOpen()) s.useTarget();
}

Image Renderer::readPixels() {
  flush();
  const State::Target& target = state_->target;
  Image image{static_cast<int>(target.size.width), static_cast<int>(target.size.height), {}};
  const size_t row = static_cast<size_t>(image.width) * 4;
  image.pixels.resize(row * static_cast<size_t>(image.height));
  // Without a window the picture has its full size and holds zeros.
  if (!window::isOpen() || !image) return image;
  state_->useTarget();
  glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
  // Swaps rows from the outside in; of 5 rows, 0 and 4 change places, then 1 and 3, and 2 stays.
  for (int y = 0; y < image.height / 2; ++y) {  // the card's first row is the lowest
    const auto top = image.pixels.begin() + static_cast<ptrdiff_t>(row) * y;
    const auto bottom = image.pixels.begin() + static_cast<ptrdiff_t>(row) * (image.height - 1 - y);
    std::swap_ranges(top, top + static_cast<ptrdiff_t>(row), bottom);
  }
  if (target.framebuffer) {
    unpremultiply(image.pixels);
  } else {
    for (size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;  // nothing shines through a window
  }
  return image;
}

uint32_t Renderer::getFrame() const { return state_->frame; }

// Raises the number first, then clears under the lock: a handle queued just before is thrown away,
// and a later one fails the comparison in `discardTexture`.
void Renderer::contextLost() {
  ++state_->context;
  state_->crowded = false;  // until the next frame has a new atlas
  const std::lock_guard lock(state_->discardedMutex);
  state_->discarded.clear();
}

uint32_t Renderer::getContext() const { return state_->context; }

void Renderer::discardTexture(uint32_t handle, uint32_t context) {
  const std::lock_guard lock(state_->discardedMutex);
  // A handle from an earlier context is dropped, as its number may belong to another texture by
  // now.
  if (context == state_->context) state_->discarded.push_back(handle);
}

}  // namespace engine
