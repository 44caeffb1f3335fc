// The role's windows that no button of this edition opens.

#include "module/role/pets/QNFeelBoard.h"
#include "module/role/skills/RoleSkillLayerMgr.h"
#include "module/role/skills/SkillBar.h"
#include "module/role/stronger/QNWantStrong.h"
#include "module/role/window/EquipLayer.h"
#include "module/role/window/QNRoleBoardInfo.h"
#include "module/role/window/QNRoleMenuItem.h"
#include "tour/Chapter.h"
#include "unopened/UnopenedTest.h"

namespace {

class UnopenedTour : public WithUnopened<Chapter> {};

TEST_P(UnopenedTour, ShowsEachOfThem) {
  enterAdvanced();
  lookAtTwin();
  QNRoleBoardInfo* window = open(QNRoleBoardInfo::create(0));
  ASSERT_TRUE(window);
  skip(1);
  picture("role window");
  // Counted from 0, so this is the third entry of the window's menu.
  tapButton(findAll<QNRoleMenuItem>(window).at(2));
  skip(2);
  picture("role window pet");
  window->remove();

  // The window before was last turned to a pet. The role is made the current one before the
  // equipment pane is created.
  roles().setCurrentInstanceId(kRole);
  EquipLayer* pane = open(EquipLayer::create());
  picture("equipment pane");
  pane->removeFromParent();

  // The skills are learned before the page is created, because the tap below needs at least one
  // skill bar on it.
  learnSkills();
  RoleSkillLayerMgr* page = open(RoleSkillLayerMgr::create());
  picture("skills");
  tapButton(findFirst<SkillBar>(page)->getChild<QNMenu>(SkillBar::kIconButton)->getQNMenuItem());
  skip(0.6);
  picture("skill tip");
  page->removeFromParent();

  QNWantStrong* guide = open(QNWantStrong::create());
  picture("stronger");
  guide->remove();

  // The feeling and the id of its owner are set first, so that the board finds them when it is
  // created.
  pets().qryNPCFeelingResult(40);
  pets().boardFeelingId = 132;
  ASSERT_TRUE(open(QNFeelBoard::create()));
  picture("favour");
}

CHAPTER(UnopenedTour);

}  // namespace
