#pragma once

#include <string>

#include "engine/draw/Label.h"
#include "engine/ui/MenuItem.h"

// A picture button with a text in its middle. Tied to a notification number it rests after each tap until that
// answer of the server arrives, at most 0.3 s.
class QNMenuItem : public engine::MenuItemSprite {
 public:
  static constexpr int kTextTag = 102;
  static constexpr int kTextZ = 5000;
  static constexpr const char* kNotification = "QNMSG_MENUNOTIFY";  // followed by the number
  // Of the normal picture, where it also stands for being pressed or disabled.
  static constexpr engine::Color3 kShaded{166, 166, 166};

  // Without a pressed picture the normal one is shown darker. "" is no text.
  static QNMenuItem* create(const std::string& normalFile, const std::string& pressedFile, const std::string& text,
                            engine::Callback<engine::Node*> onTap);
  static QNMenuItem* create(engine::Sprite* normal, engine::Sprite* pressed, const std::string& text,
                            engine::Callback<engine::Node*> onTap);

  void setNotifuction(int number);  // the id of the answer that re-enables it
  void activate() override;
  void onExit() override;

  void setString(const std::string& text);
  void setTextColor(engine::Color3 color);
  void setFontName(const std::string& font);
  void setFontSize(float size);
  void closeShadow();
  engine::Label* getTextLabel() const;

 protected:
  void addText(const std::string& text, engine::Size box);

 private:
  void updateString();  // a fresh shadow after a change
  void enableAgain() { setEnabled(true); }

  int notification_ = 0;
};

// Any node as a button that pops up while it is pressed. For a menu without activation on release, where it fires a
// moment after the finger has left.
class QNSpecialMenuItem : public QNMenuItem {
 public:
  static QNSpecialMenuItem* create(engine::Node* node, engine::Callback<engine::Node*> onTap);
  bool init(engine::Node* node, engine::Callback<engine::Node*> onTap);
  void setMenuText(const std::string& text);

  void selected() override;
  void unselected() override;

 private:
  static constexpr int kPressAction = 1000;
  void onTimer();

  engine::Vec2 restScale_{1, 1};
  engine::Vec2 restPosition_;
};
