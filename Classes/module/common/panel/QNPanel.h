#pragma once

#include <functional>
#include <initializer_list>
#include <string>

#include "engine/scene/Layer.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNFormat.h"

// Base of every window of the game: a layout file, buttons that call member functions, texts and pictures by tag,
// coming and closing. A panel's own file holds only what is special to it (docs/panels.md):
//
//   bool QNGift::init() {
//     if (!load("panelkit/gift.json")) return false;
//     setButtons({{12001, &QNGift::close}, {12002, &QNGift::take}});
//     setText(20001, QNFormat::text(say("leftday"), days));
//     return setModal(80, 12001);
//   }
//
// A tag that the layout lacks is a log line and no more: the panel opens without that thing.
class QNPanel : public engine::Layer {
 public:
  enum class Fit {
    Window,  // a panel on the main scene: scaled to the window, grey behind it
    Scene,   // the root of a scene of its own
    Parent,  // a part of another panel
  };
  static constexpr int kLayoutTag = 100;  // unless `load` is told another
  static constexpr int kPanelZ = 10003;   // on the main scene

  // Adds the panel, centred, and pops it in.
  void showOn(engine::Node* parent, int tag, int z = kPanelZ);
  virtual void close();  // shrinks and goes; meanwhile its buttons rest
  void remove();         // goes at once
  bool isClosing() const { return closing_; }

  bool onTouchBegan(const engine::Touch& touch) override;

 protected:
  // A button's tag, or the first and last of several, and what it calls: a member function without arguments, with the
  // button's tag (int), or with the tapped item (engine::Node*).
  struct Button {
    template <class T>
    Button(int tag, void (T::*call)()) : Button(tag, tag, call) {}
    template <class T, class A>
    Button(int tag, void (T::*call)(A)) : Button(tag, tag, call) {}
    template <class T>
    Button(int from, int to, void (T::*call)())
        : first(from), last(to), tap([call](QNPanel* panel, engine::Node*) { (static_cast<T*>(panel)->*call)(); }) {}
    template <class T>
    Button(int from, int to, void (T::*call)(int))
        : first(from),
          last(to),
          tap([call](QNPanel* panel, engine::Node* item) { (static_cast<T*>(panel)->*call)(item->getTag()); }) {}
    template <class T>
    Button(int from, int to, void (T::*call)(engine::Node*))
        : first(from),
          last(to),
          tap([call](QNPanel* panel, engine::Node* item) { (static_cast<T*>(panel)->*call)(item); }) {}
    int first, last;
    std::function<void(QNPanel*, engine::Node*)> tap;
  };

  // Reads the layout and takes its size. False when there is none; `init` then answers false too.
  bool load(const std::string& layout, Fit fit = Fit::Window, int tag = kLayoutTag, int z = 0);
  void setButtons(std::initializer_list<Button> buttons, int priority = 0);  // 0: the menus' own
  // Whether that tag became a button. A panel that lacks the one that closes it would lock the player in: its `init`
  // answers false.
  [[nodiscard]] bool hasWayOut(int buttonTag) const;
  // The same, and it takes every touch that nothing above it wanted. 80 is usual: asked before the grey layer (89) and
  // the HUD (99).
  [[nodiscard]] bool setModal(int priority, int wayOutTag);

  // --- what the layout shows, by tag. A text may be a label, a title, a rich text or a button's caption.
  void setText(int tag, const std::string& text);
  void setText(int tag, const std::string& text, float room);  // a label's; a wider one gets smaller
  // How wide the texts of two neighbours may be before they meet; 0 when these don't stand side by side.
  float getRoomBetween(int tag, int neighbour) const;
  float getRoomToEdge(int tag) const;  // the same for one that begins at its place, on what it stands on
  void setNumber(int tag, int64_t number) { setText(tag, std::to_string(number)); }
  void setTextColor(int tag, engine::Color3 color);
  void setPicture(int tag, const std::string& fileOrFrame);
  void setPercent(int tag, float percent);  // of a loading bar or slider
  void setShown(int tag, bool shown);
  void setButtonEnabled(int tag, bool enabled);
  void setButtonChosen(int tag, bool chosen);  // a tab: it rests with its pressed picture
  // Puts a node into the middle of a widget, in place of what was put there under the same node tag.
  void put(int tag, engine::Node* node, int nodeTag);

  QNUIEdit* getLayout() const { return layout_; }
  engine::Widget* getWidget(int tag) const;  // null and a log line when there is none
  QNMenu* getMenu(int buttonTag) const;
  QNMenuItem* getButton(int tag) const;
  template <class T>
  T* find(int tag) const {
    return layout_ ? layout_->find<T>(tag) : nullptr;
  }

 private:
  QNUIEdit* layout_ = nullptr;  // a child
  bool closing_ = false;
};
