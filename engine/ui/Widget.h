#pragma once

#include <string>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/ProgressBar.h"
#include "engine/draw/Sprite.h"

namespace engine {

// One element of a panel layout. Unlike other nodes it has (0, 0) of its own space at its anchor point, so position,
// scaling and turning refer to that point. Its picture or text is a renderer, a plain child; its child widgets are a
// list of their own, apart from nodes that somebody adds later. A widget takes no touches.
class Widget : public Node {
 public:
  enum class Kind { Panel, Picture, Label, Button, LoadingBar, Slider };

  // Reads a layout file (found through the search paths); null and one log line when missing or damaged.
  // The tree is read once and kept; every call makes new widgets.
  static Widget* load(const std::string& file);
  static void clearLayouts();  // forgets what was read

  Widget();
  const std::string& getName() const { return name_; }
  void setName(const std::string& name) { name_ = name; }

  void addWidget(Widget* child);
  void removeWidget(Widget* child, bool cleanup = true);
  void removeChild(Node* child, bool cleanup = true) override;
  const std::vector<Widget*>& getWidgets() const { return widgets_; }
  // Asks child widgets first, then nodes added later; this widget's own children only.
  Node* getChildOf(int tag) const;
  // Among the child widgets at any depth and this one; a nested match before its ancestor's.
  Widget* findByTag(int tag) const;
  Widget* findByName(const std::string& name) const;

  Node* getRenderer() const { return renderer_; }  // a sprite, a label, or an empty node for a panel
  void setAnchor(Vec2 anchor) override;
  void setContentSize(Size size) override;
  void setFlipX(bool flip);
  void setFlipY(bool flip);
  bool isFlipX() const { return flipX_; }
  bool isFlipY() const { return flipY_; }
  void setColor(Color3 color) override;
  void setOpacity(uint8_t opacity) override;

 protected:
  Widget(Kind kind, Node* renderer);
  void setRenderer(Node* renderer);
  // A node that stands and looks like the renderer: another state's picture.
  void addFace(Node* face);
  void removeFace(Node* face);
  virtual void arrange() {}  // places what isn't a face, after a change of size or anchor

 private:
  void dress(Node* face) const;

  Kind kind_ = Kind::Panel;
  std::string name_;
  std::vector<Widget*> widgets_;  // owned as children
  std::vector<Node*> faces_;      // children; the renderer first
  Node* renderer_ = nullptr;
  bool flipX_ = false;
  bool flipY_ = false;
};

class PictureWidget : public Widget {
 public:
  static PictureWidget* create();
  PictureWidget();
  bool setPicture(const std::string& fileOrFrame);  // false, unchanged, when there is none
  Sprite* getSprite() const;
};

class LabelWidget : public Widget {
 public:
  static LabelWidget* create();
  LabelWidget();
  void setText(const std::string& text);
  const std::string& getText() const;
  engine::Label* getLabel() const;
};

// Shows its normal picture; the game turns tagged buttons into menus of its own.
class ButtonWidget : public Widget {
 public:
  static ButtonWidget* create();
  ButtonWidget();
  // False when one is missing. "" is none.
  bool setPictures(const std::string& normal, const std::string& pressed, const std::string& disabled);
  Sprite* getNormal() const { return normal_; }
  Sprite* getPressed() const { return pressed_; }  // null when there is none
  Sprite* getDisabled() const { return disabled_; }
  void setTitle(const std::string& title);
  const std::string& getTitle() const;
  engine::Label* getTitleLabel() const { return title_; }
  void hidePictures();  // when something else stands in for the button

 protected:
  void arrange() override;

 private:
  bool setFace(Sprite*& face, const std::string& picture);

  Sprite* normal_ = nullptr;
  Sprite* pressed_ = nullptr;
  Sprite* disabled_ = nullptr;
  engine::Label* title_ = nullptr;
};

class LoadingBarWidget : public Widget {
 public:
  static LoadingBarWidget* create();
  LoadingBarWidget();
  bool setPicture(const std::string& fileOrFrame);
  void setPercent(float percent);  // 100 at first
  float getPercent() const { return percent_; }
  void setFromRight(bool on);

 private:
  float percent_ = 100;
  bool fromRight_ = false;
};

class SliderWidget : public Widget {
 public:
  static SliderWidget* create();
  SliderWidget();
  bool setPictures(const std::string& track, const std::string& progress, const std::string& thumb);
  void setPercent(float percent);
  float getPercent() const { return percent_; }

 protected:
  void arrange() override;

 private:
  ProgressBar* progress_ = nullptr;
  Sprite* thumb_ = nullptr;
  float percent_ = 0;
};

}  // namespace engine
