#pragma once

#include <string>

#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Layer.h"

namespace engine {

class EditBox;

class EditEvents {
 public:
  virtual ~EditEvents() = default;
  virtual void onEditBegan(EditBox*) {}
  virtual void onEditChanged(EditBox*, const std::string& /*text*/) {}
  virtual void onEditEnded(EditBox*) {}
  virtual void onEditReturn(EditBox*) {}  // after onEditEnded, when the player closed it with return
};

// A field for one line of text. A tap opens it (the phone's keyboard comes up); a tap elsewhere, return or the back
// key closes it. Where the keyboard covers it, a strip along the window's upper edge shows its text meanwhile. Anchor
// (0.5, 0.5), by which it is placed.
class EditBox : public Layer {
 public:
  static EditBox* create(Size size, NineSlice* background = nullptr);
  EditBox();

  void setText(const std::string& text);  // as it is, whatever the greatest length; tells nobody
  std::string getText() const;            // of what was typed, as much as fits and is allowed
  void setPlaceholder(const std::string& text);
  void setFont(const std::string& font, float size);
  void setFontSize(float size);
  void setFontColor(Color3 color);
  void setPlaceholderColor(Color3 color);
  void setPassword(bool on);
  void setShrinking(bool on);  // a text that is too long gets smaller; otherwise only a part of it shows
  void setDigitsOnly(bool on);
  void setMaxLength(int characters);  // 0: no limit
  template <class E>
  void setEvents(E* events) {
    events_ = events;
    eventsLife_ = Weak<const Ref>(static_cast<const Ref*>(events));
  }
  void setEnabled(bool on) { enabled_ = on; }

  void open();
  void close();
  bool isOpen() const { return open_; }
  bool wasCut() const { return cut_; }  // when it closed last, less was left than had been shown
  // The box that is being edited, or null. The window and tests type into it.
  static EditBox* getOpened();
  void type(const std::string& text);
  void eraseBack();  // one character
  void pressReturn();

  bool onTouchBegan(const Touch& touch) override;
  void onTouchEnded(const Touch& touch) override;
  void onExit() override;
  void setContentSize(Size size) override;

 private:
  class Outside;
  void leave();
  void addEcho();
  void refresh();
  void showChange(const std::string& before);
  template <class Call>
  void tell(Call call);

  NineSlice* background_ = nullptr;
  Node* view_ = nullptr;  // clips the text
  Label* label_ = nullptr;
  Label* placeholder_ = nullptr;
  Node* cursor_ = nullptr;
  Outside* outside_ = nullptr;
  Ptr<EditBox> echo_;  // in the strip, while that is there
  std::string text_;
  std::string typed_;  // since the box was opened or its text set: all of it, for the keyboard may take it back
  EditEvents* events_ = nullptr;
  Weak<const Ref> eventsLife_;
  bool open_ = false;
  bool cut_ = false;
  bool enabled_ = true;
  bool password_ = false;
  bool shrinking_ = false;
  bool digitsOnly_ = false;
  int maxLength_ = 0;
};

}  // namespace engine
