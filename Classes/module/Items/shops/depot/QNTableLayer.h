#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/Layer.h"
#include "module/common/text/Colors.h"

class QNMenu;

// A strip of tabs, in a row or a column, with titles or with pieces of equipment on them. A tap on another tab than the
// chosen one calls back; `getChooseIndex` then tells which it was.
class QNTableLayer : public engine::Layer {
 public:
  struct Look {
    std::string normal, selected;  // pictures
    float gap = 0;
    bool vertical = false;
    bool showIcons = false;
    bool fromFrameCache = false;  // the pictures are frames, not files
  };

  static QNTableLayer* create() { return engine::makeInit<QNTableLayer>(); }

  // Before `initData`.
  void setFont(const std::string& font, float size);
  void setTextColor(engine::Color3 color) { textColor_ = color; }
  void setIconIDs(const std::array<uint32_t, 6>& equipIds) { iconIds_ = equipIds; }
  // An empty title leaves its place free. False when a picture is missing.
  bool initData(const std::vector<std::string>& titles, const Look& look, engine::Callback<> onChosen);

  void setChooseIndex(int index);  // without calling back
  int getChooseIndex() const { return chosen_; }

 private:
  void addTitle(engine::Node* tab, const std::string& title) const;
  void addIcon(engine::Node* tab, const std::string& title, size_t index) const;
  void tabTapped(engine::Node* tab);

  std::string font_ = "Arial";
  float fontSize_ = 24;
  engine::Color3 textColor_ = colors::kIvory;
  std::array<uint32_t, 6> iconIds_{};
  engine::Callback<> onChosen_;
  QNMenu* menu_ = nullptr;  // a child
  int chosen_ = 0;
};
