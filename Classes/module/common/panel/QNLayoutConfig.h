#pragma once

#include <string>

#include "engine/scene/Node.h"

class QNDictionary;

// Places a panel's children by a table in the folder "layout", so that positions can be tuned in data. The table may
// be missing: the panel keeps the places it has built.
class QNLayoutConfig {
 public:
  // By a name ending in ".pbd" or ".xml", or without ending: the first of the two that exists.
  static void layoutByConfig(const std::string& name, engine::Node* node);
  static void setByDict(engine::Node* node, const QNDictionary* entry);
  static void addNode(int tag, engine::Node* parent);  // an empty one, as a place for others
  static void addToNodeByTag(int tag, engine::Node* parent, engine::Node* node);
  static void removeNodeChildByTag(int tag, engine::Node* parent);       // empties that place
  static engine::Node* getChildFormNode(int tag, engine::Node* parent);  // the first thing there, or null
};
