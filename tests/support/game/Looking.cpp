/*
 * Walks a node tree to tell which texts a player could read and which button or widget a test
 * means. Questions about texts go through collect, which skips hidden branches; questions about
 * tags search the layouts found in a panel. A null node gives no texts and null results, so
 * lookups can be chained without a check between them.
 */
#include "support/game/Looking.h"

#include <algorithm>

#include "module/JsonView/QNUIEdit.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"

using namespace engine;

namespace {

std::string lettersOf(const QNRichText& rich) {
  std::string text;
  for (const QNLineInfo* line : rich.getLines()) {
    // Only a line that starts a record gets a break before it; the others are joined on directly,
    // so words split by wrapping can still be found.
    if (line->startsRecord() && !text.empty()) text += '\n';
    for (const QNUnitInfo& unit : line->getUnits()) text += unit.text;
  }
  return text;
}

void collect(const Node* node, std::vector<std::string>& texts) {
  if (!node || !node->isVisible()) return;
  // Titles and rich texts end the descent, so their children are not read as further texts; a
  // label's children are still visited.
  if (const auto* title = dynamic_cast<const QNGradualFont*>(node)) return texts.push_back(title->getString());
  if (const auto* rich = dynamic_cast<const QNRichText*>(node)) return texts.push_back(lettersOf(*rich));
  if (const auto* label = dynamic_cast<const Label*>(node)) texts.push_back(label->getText());
  for (const Ptr<Node>& child : node->getChildren()) collect(child.get(), texts);
}

Node* shownOf(const Node* panel, int tag) {
  for (const QNUIEdit* layout : findAll<QNUIEdit>(panel)) {
    // The first layout that knows the tag decides, even if it has no such child and the result is
    // null.
    if (layout->findUIWidgetBytag(tag)) return layout->findChildByTag(tag);
  }
  return nullptr;
}

}  // namespace

std::vector<std::string> textsOf(const Node* node) {
  std::vector<std::string> texts;
  collect(node, texts);
  std::erase(texts, "");
  return texts;
}

bool shows(const Node* node, const std::string& words) {
  return std::ranges::any_of(textsOf(node), [&](const std::string& text) { return text.find(words) != text.npos; });
}

Node* widgetOf(const Node* panel, int tag) {
  for (const QNUIEdit* layout : findAll<QNUIEdit>(panel)) {
    if (Node* widget = layout->findUIWidgetBytag(tag)) return widget;
  }
  return nullptr;
}

QNMenuItem* buttonOf(const Node* panel, int tag) {
  const auto* menu = dynamic_cast<const QNMenu*>(shownOf(panel, tag));
  return menu ? menu->getQNMenuItem() : nullptr;
}

std::string textOf(const Node* panel, int tag) {
  const std::vector<std::string> texts = textsOf(shownOf(panel, tag));
  return texts.empty() ? "" : texts.front();
}

Node* buttonSaying(const Node* node, const std::string& caption) {
  Node* found = nullptr;
  for (MenuItem* button : findAll<MenuItem>(node)) {
    // The caption must equal a whole text of the button, not just a part. Later finds replace
    // earlier ones, as they are drawn further in front.
    if (button->isShown() && std::ranges::count(textsOf(button), caption) > 0) found = button;
  }
  return found;
}
