/*
 * Makes a message box on a panel whose width and height may be scaled differently, and undoes that
 * scaling for the box.
 */
#include "module/team/guildBattle/StretchedBox.h"

#include "QNMessageBox.h"
#include "QNModel.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;

QNMessageBox* showBoxOnStretched(Node* panel, int tag, const std::string& title, const std::string& text) {
  QNMessageBox* box = QNMessageBox::create(title, text);
  if (QNModel::breakIf(!box)) return nullptr;
  panel->addChild(box, QNLayout::kTopZ, tag);
  // With a rate of 0.8 on a panel scaled 1.6 by 1.0, the box gets 0.5 by 0.8, and both sides
  // appear at 0.8.
  box->setScale(QNLayout::getRate() / panel->getScaleX(), QNLayout::getRate() / panel->getScaleY());
  const Size window = Director::get().getWindowSize();
  const Size size = box->getContentSize();
  const Vec2 half{size.width * box->getScaleX() / 2, size.height * box->getScaleY() / 2};
  // The box is placed by its corner, so half its size, measured in the panel's units, is taken off
  // the middle.
  box->setPosition(panel->toNode({window.width / 2, window.height / 2}) - half);
  QNLayout::popUpWindow(box);
  return box;
}
