/*
 * Builds one tappable plate and switches it between a task and nothing. `addPlate` must have
 * succeeded before the other two run, as both work on the menu it stores, and the caller has to
 * put both text lines on the returned plate before `showTask` looks them up by tag.
 */
#include "module/mission/QNTaskBoard.h"

#include "Hub.h"
#include "QNMenuController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/mission/QNMissionModel.h"

using namespace engine;

Node* QNTaskBoard::addPlate(Sprite* picture, bool isHud, Callback<Node*> onTap) {
  menu_ = picture ? QNMenu::createWithMenuItem(picture, nullptr, "", std::move(onTap)) : nullptr;
  if (QNModel::breakIf(!menu_)) return nullptr;
  isHud_ = isHud;
  menu_->setTouchPriority(QNMenuController::kHudPriority);
  menu_->setAnchor({0, 0});
  menu_->setPosition(0, 0);
  addChild(menu_, 0, kMenu);
  setContentSize(picture->getContentSize());
  showNothing();
  return menu_->getQNMenuItem();
}

void QNTaskBoard::showTask(const std::string& name, const QNMissionData& task, float lineRoom) {
  const Node* plate = menu_->getQNMenuItem();
  auto* title = plate->getChild<Label>(kNameLine);
  auto* target = plate->getChild<Label>(kTargetLine);
  title->setText(name);
  target->setText(tasks().getMisContentByID(task.taskId));
  for (Label* line : {title, target}) QNParts::fitInto(line, lineRoom);
  target->setColor(task.status == MISSION_ACCEPTED ? colors::kYellow
                   : task.status == MISSION_DONE   ? colors::kBrightGreen
                                                   : colors::kWhite);
  setVisible(true);
  // Showing and tapping are separate: a board outside the HUD becomes visible here too, but its
  // menu stays disabled.
  menu_->setEnabled(isHud_);
}

void QNTaskBoard::showNothing() {
  setVisible(false);
  menu_->setEnabled(false);
}
