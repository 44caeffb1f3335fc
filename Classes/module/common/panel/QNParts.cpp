/*
 * Makes single parts such as labels, pictures and buttons, and hangs them into a parent. The parts
 * placed by a Place go through put, which sets anchor and position before the node joins the
 * parent; add wraps it to answer the part or null. Makers therefore hand a null part on to add
 * instead of checking it, unless they have to set something on it first. Message boxes go their
 * own way and show themselves.
 */
#include "module/common/panel/QNParts.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "engine/ui/EditBox.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNRichText.h"

using namespace engine;

bool QNParts::put(Node* parent, Node* node, const Place& place) {
  // The parent is asked first, so a null parent is passed over quietly and only a null node
  // reaches breakIf.
  if (!parent || QNModel::breakIf(!node)) return false;
  // Layers are placed by their corner unless told otherwise; a menu's item has the anchor and stands on that corner.
  if (place.anchor != kCorner && !dynamic_cast<QNMenu*>(node)) node->setPlacedByAnchor(true);
  node->setAnchor(place.anchor);
  node->setPosition(place.at);
  parent->addChild(node, place.z, place.tag);
  return true;
}

void QNParts::centre(Node* parent, Node* node, int tag, int z) {
  if (!parent) return;
  // Removing comes before adding, so repeated calls with one tag leave a single node. With kNoTag
  // nothing is removed, and the nodes pile up.
  if (tag != kNoTag) parent->removeChildByTag(tag);
  // The middle is taken from the content box, whose corner need not be at 0.
  const Rect box = parent->getContentBox();
  if (node) put(parent, node, {{box.midX(), box.midY()}, kMiddle, z, tag});
}

Vec2 QNParts::middleOf(const Node* node) {
  return node ? Vec2{node->getContentSize().width / 2, node->getContentSize().height / 2} : Vec2{};
}

Label* QNParts::label(Node* parent, const std::string& text, const Font& font, const Place& place) {
  Label* made = Label::create(text, QNLabelTTF::kPlainFont, font.size, font.box, font.align, font.alignVertical);
  if (!put(parent, made, place)) return nullptr;
  made->setColor(font.color);
  fitInto(made, font.room);
  return made;
}

// The scale is set anew and not multiplied: a text 300 wide in a room of 200 gets 2/3, and a
// shorter one later goes back to 1. Any scale the label had before is lost.
void QNParts::fitInto(Label* label, float room) {
  const float width = label->getBox().width > 0 ? 0 : label->getContentSize().width;  // into a box it fits by itself
  label->setScale(room > 0 && width > room ? room / width : 1);
}

QNRichText* QNParts::richText(Node* parent, const std::string& text, int fontSize, Size area, const Place& place) {
  QNRichText* made = QNRichText::create(text, QNLabelTTF::kPlainFont, fontSize);
  made->setDimensions(area);
  return add(parent, made, place);
}

Sprite* QNParts::picture(Node* parent, const std::string& frameOrFile, const Place& place) {
  // A loaded frame of that name wins over a file; stretched decides in the same way.
  SpriteFrame* frame = frames::find(frameOrFile);
  return add(parent, frame ? Sprite::createWithFrame(frame) : Sprite::create(frameOrFile), place);
}

NineSlice* QNParts::stretched(Node* parent, const std::string& frameOrFile, Size size, const Place& place) {
  SpriteFrame* frame = frames::find(frameOrFile);
  NineSlice* made = frame ? NineSlice::createWithFrame(frame) : NineSlice::create(frameOrFile);
  if (made) made->setPreferredSize(size);
  return add(parent, made, place);
}

// Without its background one can still type into it.
EditBox* QNParts::editBox(Node* parent, const std::string& background, Size size, int maxLength, const Place& place) {
  EditBox* made = EditBox::create(size, NineSlice::create(background));
  made->setMaxLength(maxLength);
  return add(parent, made, place);
}

QNMenu* QNParts::button(Node* parent, const Button& look, Callback<Node*> onTap, const Place& place) {
  QNMenu* menu = QNMenu::createWithMenuItem(look.picture, look.pressed, look.caption, std::move(onTap));
  // The lines below need the menu, so a null one can't be left to add here.
  if (!menu) return nullptr;
  menu->setTouchPriority(look.priority);
  QNMenuItem* item = menu->getQNMenuItem();
  // A tap hands over the item and not the menu, so the item needs the tag by which a handler tells
  // buttons apart.
  item->setTag(place.tag);
  item->setFontName(QNLabelTTF::kPlainFont);
  item->setFontSize(look.fontSize);
  return add(parent, menu, place);
}

QNMessageBox* QNParts::tipsBox(Node* parent, const std::string& text, int tag) {
  // On a null parent no box is made at all, and the null box is then caught by the check below.
  QNMessageBox* box = parent ? QNMessageBox::create(say("tips"), text) : nullptr;
  if (QNModel::breakIf(!box)) return nullptr;
  box->showOn(parent, tag);
  return box;
}

QNMessageBox* QNParts::questionBox(Node* parent, const std::string& text, Callback<> onYes, int tag) {
  QNMessageBox* box = tipsBox(parent, text, tag);
  // The box is already on show when it gets its callbacks. The second one is empty: only the first
  // answer calls back.
  if (box) box->setYesNoCallback(std::move(onYes), {});
  return box;
}
