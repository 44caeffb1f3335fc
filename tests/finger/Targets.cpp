/*
 * Walks the tree of a scene and lists the points worth touching, each with a name. On the way
 * down, a node passes on the window and row it is in and the priority of whoever takes its
 * touches. The foremost wall is known only when the walk is over, so the targets are sorted into
 * open and shut off at the end. Names are built from classes, tags, ids and captions, so the same
 * thing keeps its name from one search to the next.
 */
#include "finger/Targets.h"

#include <cxxabi.h>

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <memory>
#include <typeindex>
#include <unordered_map>

#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "engine/scene/TouchWalk.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/TableView.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/battle/lineup/DragItem.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/common/panel/QNPanel.h"
#include "module/scene/QNStageObject.h"
#include "module/team/copy/QNMutiCopy.h"
#include "support/game/Looking.h"

using namespace engine;

namespace {

constexpr size_t kSpots = 4;    // of a layer that takes touches itself
constexpr int kRowsApart = 6;   // further rows of a list count as the same ones again
constexpr size_t kWording = 9;  // bytes by which captions and questions are told apart

template <class... Class>
bool is(const Node* node) {
  return (dynamic_cast<const Class*>(node) || ...);
}

// The displays of the event maps are panels too, but they only listen.
bool isWall(const Node* node) {
  return is<QNPanel, QNMessageBox, ColorLayer>(node) && !is<QNMutiCopy, QNWorldBoss>(node);
}

// Digits go before the cut, so that a changing count or price doesn't make a new name: "Buy 20"
// and "Buy 35" are both "Buy ". The cut goes by bytes and may split a character, which does no
// harm to a comparison.
std::string wordingOf(const Node* node) {
  const std::vector<std::string> texts = textsOf(node);
  std::string words = texts.empty() ? "" : texts.front();
  std::erase_if(words, [](char letter) { return letter >= '0' && letter <= '9'; });
  return words.substr(0, kWording);
}

// Good for one run, as the targets and the wall gather in its fields.
class Search {
 public:
  explicit Search(size_t luck) : luck_(luck) {}

  Targets run(const Node* scene) {
    visit(scene, "", INT_MAX);
    Targets targets;
    // Lower priorities come first. With walls at -10 and -20, the wall is -20: a target at -20 is
    // open, one at -10 is shut off. Without a wall the limit is INT_MAX, and everything is open.
    for (auto& [target, priority] : found_) {
      (priority <= wall_ ? targets.open : targets.shutOff).push_back(std::move(target));
    }
    return targets;
  }

 private:
  // `place` names the window and the row around the node; `priority` is that of whoever takes its touches.
  void visit(const Node* node, std::string place, int priority) {
    if (!node->isVisible()) return;
    const TouchDispatcher& touches = Director::get().getTouchDispatcher();
    const bool takesTouches = touches.contains(node);
    // A node that takes touches itself replaces the priority it was given; its children inherit
    // the new one.
    if (takesTouches) priority = touches.getPriority(node);
    if (takesTouches && isWall(node)) wall_ = std::min(wall_, priority);

    // A window starts the name afresh, while a row is added to it. `place` is a copy, so siblings
    // don't see the change.
    if (is<QNPanel>(node)) place = classOf(node);
    if (is<QNMessageBox>(node)) place = "box " + wordingOf(node->getChildByTag(QNMessageBox::kText));
    if (const auto* row = dynamic_cast<const TableCell*>(node)) {
      // Rows 1 and 7 are both called "row 1". What is inside the row carries this name too.
      place += "/row " + std::to_string(row->getIndex() % kRowsApart);
      add(place, node, priority);
    } else if (const auto* figure = dynamic_cast<const DragItem*>(node)) {
      add(place + "/figure at " + std::to_string(figure->getBattleIndex()), node, priority);
    } else if (const auto* button = dynamic_cast<const MenuItem*>(node)) {
      if (button->isEnabled()) add(place + "/" + nameOfButton(node), node, priority);
    } else if (const auto* object = dynamic_cast<const QNStageObject*>(node)) {
      add(classOf(node) + " " + object->getId(), node, priority);
    } else if (is<QNCellItem, EditBox>(node)) {
      add(place + "/" + classOf(node) + " " + std::to_string(node->getTag()), node, priority);
    } else if (takesTouches && !is<QNMenu, TableView, ColorLayer>(node)) {
      // For layers with touch handling of their own. Menus and tables are left out, because their
      // buttons and rows are found one by one.
      addSpots(place + "/" + classOf(node), node, priority);
    }
    // Children are visited whatever the node itself was, so a button inside a row is a target as
    // well as the row.
    for (const Ptr<Node>& child : node->getChildren()) visit(child.get(), place, priority);
  }

  static std::string nameOfButton(const Node* button) {
    return std::to_string(button->getParent()->getTag()) + " " + std::to_string(button->getTag()) + wordingOf(button);
  }

  // What such a layer looks for is not known, but it is most likely one of its pictures.
  void addSpots(const std::string& name, const Node* layer, int priority) {
    std::vector<const Node*> parts;
    gatherLeaves(layer, parts);
    // One part gives one spot, four give three, and six or more give four. With eight parts and a
    // luck of 3, the spots are parts 3, 5, 7 and 1; another luck puts other parts under the same
    // names.
    for (size_t spot = 0; spot < std::min(kSpots, parts.size() / 2 + 1); ++spot) {
      add(name + " spot " + std::to_string(spot), parts[(luck_ + spot * parts.size() / kSpots) % parts.size()],
          priority);
    }
  }

  static void gatherLeaves(const Node* node, std::vector<const Node*>& leaves) {
    const size_t before = leaves.size();
    for (const Ptr<Node>& child : node->getChildren()) {
      if (child->isVisible() && !is<Layer>(child.get())) gatherLeaves(child.get(), leaves);
    }
    // Nothing was added below, so the node is a leaf itself, even if it has hidden children. The
    // list is therefore never empty, and the remainder above never divides by zero.
    if (leaves.size() == before) leaves.push_back(node);
  }

  void add(std::string name, const Node* node, int priority) {
    const Rect box = node->getContentBox();
    // The finger goes for the middle of the node. If that point is off the screen or can't be
    // seen, the node is dropped altogether rather than counted as shut off.
    const Vec2 point = node->toWindow({box.midX(), box.midY()});
    if (!Rect{{}, Director::get().getWindowSize()}.contains(point) || !node->canBeSeenAt(point)) return;
    if (!TouchWalk::isOffered(*node, {.location = point})) return;  // a panel hides it
    found_.emplace_back(Target{std::move(name), point, node}, priority);
  }

  const size_t luck_;
  std::vector<std::pair<Target, int>> found_;  // each with its priority
  int wall_ = INT_MAX;                         // the priority of the foremost thing that takes every touch
};

}  // namespace

Targets findTargets(const Node* scene, size_t luck) { return Search(luck).run(scene); }

std::string classOf(const Node* node) {
  static std::unordered_map<std::type_index, std::string> names;
  // The name is that of the object's actual class, not of Node, and is worked out once for each
  // class.
  std::string& name = names[typeid(*node)];
  if (name.empty()) {
    // The demangler allocates its result with malloc, hence std::free as the deleter.
    const std::unique_ptr<char, void (*)(void*)> plain(
        abi::__cxa_demangle(typeid(*node).name(), nullptr, nullptr, nullptr), std::free);
    name = plain.get();
  }
  return name;
}
