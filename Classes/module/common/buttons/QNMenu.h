#pragma once

#include <string>
#include <vector>

#include "engine/scene/Layer.h"
#include "engine/ui/MenuItem.h"
#include "module/common/buttons/QNMenuItem.h"

// Holds the buttons of the game. It finds the item under the finger, plays the tap's sound and sparks, and activates
// the item on release. One finger at a time; of two releases within 100 ms, in any menus, only the first counts.
//   QNMenu* menu = QNMenu::createWithMenuItem("panelkit/public/luseanniu.png", "", text, {this, &QNShop::buy});
class QNMenu : public engine::Layer {
 public:
  static constexpr int kPriority = -128;

  static QNMenu* create() { return create({}); }
  static QNMenu* create(const std::vector<engine::MenuItem*>& items) { return createWithArray(items, true); }
  static QNMenu* createWithItem(engine::MenuItem* item) { return create({item}); }
  static QNMenu* menuWithItem(engine::MenuItem* item, bool activateOnRelease);
  // Without activation on release the items activate themselves: for QNSpecialMenuItem.
  static QNMenu* createWithArray(const std::vector<engine::MenuItem*>& items, bool activateOnRelease);
  // One picture button with a text, "" for none; as large as its picture. Null when a picture is missing.
  static QNMenu* createWithMenuItem(const std::string& normalFile, const std::string& pressedFile,
                                    const std::string& text, engine::Callback<engine::Node*> onTap);
  static QNMenu* createWithMenuItem(engine::Sprite* normal, engine::Sprite* pressed, const std::string& text,
                                    engine::Callback<engine::Node*> onTap);

  bool initWithArray(const std::vector<engine::MenuItem*>& items, bool activateOnRelease);
  QNMenuItem* getQNMenuItem() const;  // the first item, when it is one of the game's

  virtual void setEnabled(bool enabled) { enabled_ = enabled; }
  virtual bool isEnabled() const { return enabled_; }
  void setVisible(bool visible) override;        // a shown menu is also enabled, a hidden one is not
  void setAnchor(engine::Vec2 anchor) override;  // of the first item too
  void setColor(engine::Color3 color) override;  // of all items, like the opacity
  void setOpacity(uint8_t opacity) override;
  void setSoundEffectEnable(bool on) { sound_ = on; }
  void setTouchEffectEnable(bool on) { sparks_ = on; }
  // Works from the menu's next entry.
  void setTouchPriority(int priority) override { priority_ = priority; }
  int getTouchPriority() const { return priority_; }
  void alignItemsVertically(float padding = 5);

  engine::MenuItem* itemForTouch(const engine::Touch& touch) const;
  bool isActivationDeferred() const { return deferred_; }
  void abnormalMenuCallBack();  // the item says that its deferred activation is due
  static bool isActing();       // true while a button does what it was tapped for

  void registerWithTouchDispatcher() override;
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override;
  void onExit() override;

 protected:
  void addItems(const std::vector<engine::MenuItem*>& items);
  bool canTrack() const;  // shown, enabled and not busy with another finger
  virtual void letGo();   // unselects the item and waits for the next touch

  engine::Weak<engine::MenuItem> selected_;
  bool tracking_ = false;

 private:
  static QNMenu* createAround(QNMenuItem* button);
  void playSparks(engine::MenuItem* item);
  static bool releaseCounts();  // and remembers it

  int priority_ = kPriority;
  bool enabled_ = true;
  bool sound_ = true;
  bool sparks_ = true;
  bool activateOnRelease_ = true;
  bool deferred_ = false;
};
