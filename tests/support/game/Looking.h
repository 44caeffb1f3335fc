#pragma once

#include <string>
#include <vector>

#include "engine/scene/Node.h"

class QNMenuItem;

// What a player sees of a node and of all that stands on it. A null node shows nothing.

// The texts of the visible labels, titles and rich texts, in drawing order.
std::vector<std::string> textsOf(const engine::Node* node);
bool shows(const engine::Node* node, const std::string& words);  // one of them holds these

// By their tags in a panel's layout; null or "" when there is none.
engine::Node* widgetOf(const engine::Node* panel, int tag);
QNMenuItem* buttonOf(const engine::Node* panel, int tag);
std::string textOf(const engine::Node* panel, int tag);

// The visible button with just this caption; of several the one in front.
engine::Node* buttonSaying(const engine::Node* node, const std::string& caption);

// The node itself and all below it that are of this class, in drawing order; hidden ones too.
template <class T>
std::vector<T*> findAll(const engine::Node* node) {
  std::vector<T*> found;
  if (!node) return found;
  if (auto* one = dynamic_cast<T*>(const_cast<engine::Node*>(node))) found.push_back(one);
  for (const engine::Ptr<engine::Node>& child : node->getChildren()) {
    for (T* one : findAll<T>(child.get())) found.push_back(one);
  }
  return found;
}
template <class T>
T* findFirst(const engine::Node* node) {
  const std::vector<T*> all = findAll<T>(node);
  return all.empty() ? nullptr : all.front();
}
