#pragma once

#include "Hub.h"
#include "module/common/panel/QNLayout.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"

// A step of the guide and the tag that its pointer has on a panel; the pointer's marker has the next one.
struct GuidePointer {
  int step;
  int tag;
  bool slidesIn = true;

  bool hasBegun() const { return guides().getIsBegin(static_cast<uint32_t>(step)); }  // once
  void show(engine::Node* panel, engine::Node* target) const {
    QNLayout::createNewGuide(step, panel, target, tag, tag + 1, slidesIn);
  }
  bool showIfBegun(engine::Node* panel, engine::Node* target) const {
    const bool begun = hasBegun();
    if (begun) show(panel, target);
    return begun;
  }
  void hide(engine::Node* panel) const { QNLayout::destroyNewGuide(step, panel, tag); }
  void takeBack(engine::Node* panel) const {
    auto* teacher = panel->getChild<QNGuideLayer>(tag);
    if (teacher && teacher->getGuideId() == static_cast<uint32_t>(step)) teacher->takeBack();
  }
  // For a step that can't always be done: its teacher comes and goes with that.
  void showWhile(bool possible, engine::Node* panel, engine::Node* target) const {
    if (!possible) return takeBack(panel);
    showIfBegun(panel, target);
  }
};
