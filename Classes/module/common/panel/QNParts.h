#pragma once

#include <string>

#include "engine/base/Callback.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "module/common/text/Colors.h"

class QNMenu;
class QNMessageBox;
class QNRichText;
namespace engine {
class EditBox;
}

// What rows of lists and windows without a layout file are built of, a line for each part. Every function adds its part
// to the parent and answers it. A part whose picture is missing is null and a log line; on a null parent nothing is
// put.
//   QNParts::label(row, name, {.size = 26, .color = kInk}, {{60, 30}, QNParts::kLeft, 2, kNameTag});
namespace QNParts {

inline constexpr engine::Vec2 kCorner{0, 0};  // anchors
inline constexpr engine::Vec2 kMiddle{0.5f, 0.5f};
inline constexpr engine::Vec2 kLeft{0, 0.5f};
inline constexpr engine::Vec2 kRight{1, 0.5f};
inline constexpr engine::Vec2 kFoot{0.5f, 0};
inline constexpr engine::Vec2 kTopLeft{0, 1};
inline constexpr engine::Vec2 kTopRight{1, 1};

struct Place {
  engine::Vec2 at = {};
  engine::Vec2 anchor = kCorner;
  int z = 0;
  int tag = engine::kNoTag;
};

struct Font {
  float size = 24;
  engine::Color3 color = colors::kWhite;
  engine::Size box = {};  // the text wraps and is aligned in it
  engine::HAlign align = engine::HAlign::Center;
  engine::VAlign alignVertical = engine::VAlign::Center;
  float room = 0;  // without a box: a wider text is made smaller
};

bool put(engine::Node* parent, engine::Node* node, const Place& place);  // false when one of the two is null
template <class T>
T* add(engine::Node* parent, T* node, const Place& place) {
  return put(parent, node, place) ? node : nullptr;
}
// Into the middle of the parent, in place of what had that tag there; a null node only takes that away.
void centre(engine::Node* parent, engine::Node* node, int tag, int z = 0);
engine::Vec2 middleOf(const engine::Node* node);  // in its own space

engine::Label* label(engine::Node* parent, const std::string& text, const Font& font, const Place& place);
void fitInto(engine::Label* label, float room);  // what `Font::room` does, for a text that has changed; 0: no limit
QNRichText* richText(engine::Node* parent, const std::string& text, int fontSize, engine::Size area,
                     const Place& place);
engine::Sprite* picture(engine::Node* parent, const std::string& frameOrFile, const Place& place);
engine::NineSlice* stretched(engine::Node* parent, const std::string& frameOrFile, engine::Size size,
                             const Place& place);
engine::EditBox* editBox(engine::Node* parent, const std::string& background, engine::Size size, int maxLength,
                         const Place& place);

struct Button {
  std::string picture;
  std::string pressed = {};  // "": the picture, darker
  std::string caption = {};
  float fontSize = 24;
  int priority = -128;  // the menus' own
};
// The menu and its item both get the place's tag.
QNMenu* button(engine::Node* parent, const Button& look, engine::Callback<engine::Node*> onTap, const Place& place);

// A message box titled "tips", which stays until it is answered: with "ok", or with "yes" and "no".
QNMessageBox* tipsBox(engine::Node* parent, const std::string& text, int tag = engine::kNoTag);
QNMessageBox* questionBox(engine::Node* parent, const std::string& text, engine::Callback<> onYes,
                          int tag = engine::kNoTag);

}  // namespace QNParts
