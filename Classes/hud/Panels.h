#pragma once

#include <functional>

#include "QNMenuController.h"

// Puts feature panels onto the HUD. The panel's tag says how: the table in Panels.cpp has the z order, the place, and
// what a second call does.
namespace hud {

// Answers the new panel. Null, and `make` isn't called, when the rule closed the open one or left it as it is; null
// and a log line when it can't be made.
engine::Node* openPanel(QNMenuController& hud, int tag, const std::function<engine::Node*()>& make);

//   if (auto* list = hud::open<QNMissionTypeContainer>(*this, panelTags::kMissionList)) list->initData();
template <class Panel, class... Args>
Panel* open(QNMenuController& hud, int tag, const Args&... args) {
  return static_cast<Panel*>(openPanel(hud, tag, [&] { return Panel::create(args...); }));
}

// The one that is open, or else a new one.
template <class Panel, class... Args>
Panel* bringUp(QNMenuController& hud, int tag, const Args&... args) {
  if (hud.getChildByTag(tag)) return hud.getChild<Panel>(tag);
  return open<Panel>(hud, tag, args...);
}

// For managers: the panel that is open on the main scene, or null.
engine::Node* findPanel(int tag);
template <class Panel>
Panel* find(int tag) {
  return dynamic_cast<Panel*>(findPanel(tag));
}
inline bool isOpen(int tag) { return findPanel(tag) != nullptr; }
void bringToFront(int tag);  // of all windows, also of those that lie higher by the table

// A panel that opens with the server's answer. It opens only if the player has opened nothing else since, and is still
// in the town; of several such requests the last one counts.
void awaitPanel(int msgId);   // with the request
bool takeAwaited(int msgId);  // with the answer: whether to open the panel. True once.
void forgetAwaited();         // the player has turned to something else
// With an answer that leads to another request: that one's answer opens the panel. The player hasn't asked anew, so
// whom the role is on its way to comes first.
bool passAwaited(int msgId, int nextId);

// A panel, the recharge panel or the world map: what lies behind it gets no touch.
bool isWindow(const engine::Node& node);
// Of the panels' tags those of a group's buttons and of the question whether to join a room: they come beside what the
// player is busy with, and that stays.
bool isAside(int tag);

// Leaves the town for the map of an event, and remembers where to come back to.
void visitScene(int sceneId);

}  // namespace hud
