#pragma once

#include <string>
#include <vector>

#include "engine/scene/Layer.h"
#include "engine/ui/Widget.h"

// A panel's layout file on the stage. What a widget becomes is told by its tag: tiled pictures, titles in the art font,
// rich texts, fonts of labels; buttons become menus when a panel asks for it. Panels find their things here by tag.
class QNUIEdit : public engine::Layer {
 public:
  static constexpr int kRootTag = 1000;       // the child that holds the widgets
  static constexpr int kAddedZ = 60000;       // of everything put onto a widget
  static constexpr int kRendererTag = 10000;  // a replaced renderer has the widget's tag less this

  struct Tags {
    int first, last;
    bool has(int tag) const { return tag >= first && tag <= last; }
  };
  static constexpr Tags kTiled{10001, 10998};
  static constexpr Tags kTitles{11001, 11998};
  static constexpr Tags kPowerTitles{11200, 11299};
  static constexpr Tags kButtons{12001, 13999};
  static constexpr Tags kArtButtons{13001, 13999};
  static constexpr Tags kPopButtons{14001, 15999};
  static constexpr Tags kArtPopButtons{15001, 15999};
  static constexpr Tags kLabels{20001, 21999};
  static constexpr Tags kArtLabels{21001, 21999};
  static constexpr Tags kRichTexts{30001, 31999};
  static constexpr Tags kArtRichTexts{31001, 31999};

  // `modal` puts the grey layer behind the panel. Null when the layout can't be read.
  static QNUIEdit* create(const std::string& path, bool modal = false);
  bool initWithPath(const std::string& path, bool modal);

  // Turns a button into a menu; 0 leaves the menu's own touch priority.
  void initJsonMenuInfo(int tag, engine::Callback<engine::Node*> onTap, int priority = 0);

  engine::Widget* getRoot() const;  // the outermost widget
  engine::Widget* findUIWidgetBytag(int tag) const;
  engine::Widget* findUIWidgetByName(const std::string& name) const;
  // What is seen of a widget: the menu, title or rich text that took its place, or its own label or picture.
  engine::Node* findChildByTag(int tag) const;
  engine::Node* findObjdectByChildTag(int parentTag, int childTag) const;
  template <class T>
  T* find(int tag) const {
    return dynamic_cast<T*>(findChildByTag(tag));
  }

  // The widgets of a subtree, children before their parents.
  static std::vector<engine::Widget*> GetAllChilds(engine::Node* node);

 private:
  void dealAllControls(engine::Widget* widget);
  void tile(engine::Widget* widget);
  void putTitle(engine::Widget* widget);
  void putRichText(engine::Widget* widget);
  static engine::Node* shownOf(engine::Widget* widget);
};
