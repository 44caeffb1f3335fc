/*
 * Finds a table of positions by name, turns each key after the first into a tag, and moves the
 * direct child that has this tag. What the data lacks changes nothing: without a table, a child or
 * a full pair of values, the node stays as it was built. The other functions treat a tagged child
 * as a place, which can be made, filled, emptied and asked for its first content.
 */
#include "module/common/panel/QNLayoutConfig.h"

#include "QNModel.h"
#include "engine/services/Files.h"
#include "module/model/QNDictionary.h"

using namespace engine;

namespace {

constexpr size_t kEnding = 4;  // ".pbd", ".xml"

// Expects a name longer than the ending, which layoutByConfig checks first: for "bag", 3 - 4 would
// wrap around and substr would throw.
Ptr<QNDictionary> readTable(const std::string& name) {
  const std::string path = "layout/" + name;
  const std::string_view ending = std::string_view(name).substr(name.size() - kEnding);
  if (ending == ".pbd") return files::exists(path) ? QNDictionary::createWithPbd(path) : nullptr;
  if (ending == ".xml") return files::exists(path) ? QNDictionary::createWithContentsOfFile(path) : nullptr;
  // "gift" is tried as layout/gift.pbd, then as layout/gift.xml, so the .pbd wins when both exist.
  if (files::exists(path + ".pbd")) return QNDictionary::createWithPbd(path + ".pbd");
  if (files::exists(path + ".xml")) return QNDictionary::createWithContentsOfFile(path + ".xml");
  return nullptr;
}

// Both values, when both are there and not empty.
std::optional<Vec2> readPair(const QNDictionary* entry, const char* x, const char* y) {
  // The texts are looked up before the numbers are read, so that a missing value is not taken for
  // a 0.
  const std::string* first = entry->findText(x);
  const std::string* second = entry->findText(y);
  if (!first || !second || first->empty() || second->empty()) return {};
  return Vec2{entry->getFloat(x), entry->getFloat(y)};
}

}  // namespace

void QNLayoutConfig::layoutByConfig(const std::string& name, Node* node) {
  if (!node || name.empty()) return QNModel::writeToLogFile("QNLayoutConfig::layoutByConfig error 1");
  if (name.size() <= kEnding) return QNModel::writeToLogFile("QNLayoutConfig::layoutByConfig error 2");
  QNModel::writeToLogFile("QNLayoutConfig::layoutByConfig file = %s", name.c_str());
  const Ptr<QNDictionary> table = readTable(name);
  if (!table) return;
  for (unsigned i = 1; i < table->count(); ++i) {  // the first entry is the table's version
    const QNDictionary* entry = table->objectAtIndex(i);
    // A key without a child of that tag gives null here, which setByDict passes over.
    if (entry) setByDict(node->getChildByTag(QNTextReader::toInt(table->keyAtIndex(i))), entry);
  }
}

void QNLayoutConfig::setByDict(Node* node, const QNDictionary* entry) {
  if (!node || !entry) return;
  if (const auto position = readPair(entry, "posX", "posY")) node->setPosition(*position);
  if (const auto anchor = readPair(entry, "anchorPointX", "anchorPointY")) node->setAnchor(*anchor);
}

void QNLayoutConfig::addNode(int tag, Node* parent) {
  if (parent) parent->addChild(Node::create(), 0, tag);
}

void QNLayoutConfig::addToNodeByTag(int tag, Node* parent, Node* node) {
  Node* place = parent ? parent->getChildByTag(tag) : nullptr;
  if (!place || !node) return;
  // The node's anchor point lands on the corner of the place, not on its middle.
  node->setPosition(0, 0);
  node->setAnchor(place->getAnchor());
  place->addChild(node);
}

void QNLayoutConfig::removeNodeChildByTag(int tag, Node* parent) {
  if (Node* place = parent ? parent->getChildByTag(tag) : nullptr) place->removeAllChildren();
}

Node* QNLayoutConfig::getChildFormNode(int tag, Node* parent) {
  const Node* place = parent ? parent->getChildByTag(tag) : nullptr;
  // The place keeps the node as its child; the caller only gets a pointer to it.
  return place && !place->getChildren().empty() ? place->getChildren().front().get() : nullptr;
}
