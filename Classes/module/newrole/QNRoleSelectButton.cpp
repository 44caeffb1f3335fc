/*
 * Builds one job's button from layers: a bottom picture, the masked figure, a menu with the frame
 * that takes the tap, and the name. The texts and pictures come from one table, which the static
 * getters also open to the role creation screen. Selecting changes nothing but opacities and a
 * flag; keeping a single button selected is up to the owner, who calls changeSelectStatus() on
 * each.
 */
#include "module/newrole/QNRoleSelectButton.h"

#include "Hub.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNGradualFont.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

namespace {

struct Job {
  const char* name;
  const char* description;
  const char* picture;
};

// The order has to follow QN_JOBTYPE, because findJob() uses the job's number less one as the
// index.
constexpr Job kJobs[] = {
    {"ERO_SINGLE_NAME", "ERO_SINGLE_STRING", "gameUI/login/single.png"},
    {"ERO_GROUP_NAME", "ERO_GROUP_STRING", "gameUI/login/group.png"},
    {"ERO_DEFEND_NAME", "ERO_DEFEND_STRING", "gameUI/login/def.png"},
    {"ERO_CONTROL_NAME", "ERO_CONTROL_STRING", "gameUI/login/contrel.png"},
};

const Job* findJob(int job) {
  // Job 1 gives entry 0 and job 4 entry 3, while 0 or 5 gives null, which the getters turn into an
  // empty text or no picture.
  return job >= 1 && job <= static_cast<int>(std::size(kJobs)) ? &kJobs[job - 1] : nullptr;
}

}  // namespace

QNRoleSelectButton* QNRoleSelectButton::create(QN_JOBTYPE job, Callback<Node*> onTap) {
  return makeInit<QNRoleSelectButton>(job, std::move(onTap));
}

bool QNRoleSelectButton::init(QN_JOBTYPE job, Callback<Node*> onTap) {
  if (!initWithFile("gameUI/login/bg_bottom.png")) return false;
  setTag(job);
  if (QNMaskSprite* figure = QNMaskSprite::create(getSpriteByType(job), Sprite::create("gameUI/login/mask.png"))) {
    figure->setAnchor({0, 0});
    figure->setPosition(-125, -131);
    addChild(figure, 0, kFigureTag);
  }

  constexpr const char* kFrame = "gameUI/login/bg_up.png";
  QNMenu* menu = QNMenu::createWithMenuItem(kFrame, kFrame, "", std::move(onTap));
  // Without the menu there would be nothing to tap, so the whole button fails; a missing figure or
  // name is merely left out.
  if (QNModel::breakIf(!menu)) return false;
  // The callback receives this item, not the button, so the item needs the job as its own tag.
  menu->getQNMenuItem()->setTag(job);
  menu->setPosition(getContentSize().width / 2, getContentSize().height / 2);
  addChild(menu);

  if (QNGradualFont* name = QNGradualFont::createTitle(getProfessionNameByType(job))) {
    name->setPosition(102, 482);
    addChild(name, 1, kNameTag);
  }
  // Comes last, as it dims the figure and name, which must already be children.
  changeSelectStatus(false);
  return true;
}

void QNRoleSelectButton::changeSelectStatus(bool selected) {
  selected_ = selected;
  if (Node* figure = getChildByTag(kFigureTag)) figure->setOpacity(selected ? 255 : 100);
  if (const auto* name = getChild<QNGradualFont>(kNameTag)) name->getSprite()->setOpacity(selected ? 255 : 160);
}

std::string QNRoleSelectButton::getProfessionNameByType(int job) {
  const Job* found = findJob(job);
  return found ? say(found->name) : "";
}

std::string QNRoleSelectButton::getProfessionDescribeByType(int job) {
  const Job* found = findJob(job);
  return found ? say(found->description) : "";
}

Sprite* QNRoleSelectButton::getSpriteByType(int job) {
  const Job* found = findJob(job);
  return found ? Sprite::create(found->picture) : nullptr;
}
