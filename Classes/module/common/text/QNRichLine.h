#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Text.h"
#include "engine/scene/Layer.h"

// One character or face of a rich text.
struct QNUnitInfo {
  std::string text;                       // one character
  engine::Ptr<engine::SpriteFrame> face;  // or a picture
  int fontSize = 0;
  engine::Color3 color;
  std::optional<engine::Shadow> shadow;
  std::optional<engine::Stroke> stroke;
  bool underline = false;
  std::shared_ptr<const std::string> clickId;  // none: null

  engine::Size size;  // with the room that shadow and stroke take around the letter
  float margin = 0;   // that room, on each side
  float x = 0;

  bool isClickable() const { return clickId && !face; }
  void measure();
};

// A place in a line that acts when it is tapped.
struct QNClicIdRect {
  engine::Rect rect;
  std::string id;
};

// One line of a rich text. Its letters are drawn once, into one picture as fine as the line is shown; a line that
// nobody sees has none.
class QNLineInfo : public engine::Layer {
 public:
  static constexpr float kGap = 3;  // after every unit
  static constexpr int kPriority = 79;

  // `startsRecord`: the first line of what somebody said.
  static QNLineInfo* create(float indent, bool startsRecord);
  void addToLine(QNUnitInfo unit);
  // Takes off the last units from the last one on that may begin a line; none when that would be all.
  std::vector<QNUnitInfo> takeLastWord();
  void finish();  // nothing more comes

  bool startsRecord() const { return startsRecord_; }
  const std::vector<QNUnitInfo>& getUnits() const { return units_; }
  const std::vector<QNClicIdRect>& getClickRects() const { return clickRects_; }

  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void registerWithTouchDispatcher() override;
  void draw(engine::Renderer& renderer) override;

 private:
  struct Painting;
  void addFaces();
  void addUnderlines();
  void addAndUpdateClickRect();
  std::string getNameAt(engine::Vec2 windowPoint) const;  // "" where no name can be tapped

  std::vector<QNUnitInfo> units_;
  std::vector<QNClicIdRect> clickRects_;
  float foot_ = 0;  // from the line's lower edge to its letters
  float head_ = 0;  // from there to its upper edge
  bool startsRecord_ = false;
  std::shared_ptr<Painting> painting_;
  engine::Ptr<engine::Texture> texture_;
  float shownScale_ = 0;  // in the last frame
};
