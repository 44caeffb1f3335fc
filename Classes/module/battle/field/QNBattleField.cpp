// The battle scene: what stands on its field, and what shakes, darkens and flashes there.

#include <algorithm>

#include "Hub.h"
#include "engine/scene/Director.h"
#include "module/battle/field/QNBattleObject.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/battle/field/QNSkillName.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/QNRoleModel.h"
#include "module/model/TableRow.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// Stands in for a monster, or a pet of the own side, that has no picture.
constexpr const char* kAnyFigure = "jiutianxuannvBattle";
constexpr int kPlacesOfSide = 10;
constexpr int kCorners = 4;
constexpr int kShakeAction = 1001;
constexpr float kShake = 40;  // points by which the ground moves up
constexpr int kFadeAction = 2500;
constexpr int kFoeSideZ = 720;  // less a unit's y, like the next: who stands lower is in front
constexpr int kOwnSideZ = 1720;
constexpr int kEnterEffectZ = 2002;
constexpr int kSkillNameZ = 10001;

// How a unit is shown; one without a picture is left out.
struct Look {
  std::string picture;
  int type = UNIT_TYPE_ROLE;  // tells where the picture lies
  std::string name;
  float offsetY = 0;
  float scale = 1;
};

float toOffset(const std::string& text) { return static_cast<float>(QNTextReader::toDouble(text)); }

Look lookOfRole(uint32_t job, bool male, uint32_t level, const std::string& name) {
  const QNRoleModel& roles = *hub().roleModel;
  return {roles.getBattlePicNameById(job, male, level), UNIT_TYPE_ROLE, name, roles.getBattleOffY(job, male, level)};
}

Look lookOfPlayer() {
  const RoleQryRsp& role = hub().roleModel->getRoleData();
  // The level of `ownRole` goes first; when it is 0, the one in the role's record is used.
  const uint32_t told = ownRole::number(ROLE_LEVEL);
  const uint32_t level = QNRoleModel::getKnownLevel(told ? told : role.level());
  return lookOfRole(role.job(), role.sex() == SEX_TYPE_MALE, level, role.rolename());
}

// The list of rivals may have changed since the challenge; then the line-up tells who it is.
Look lookOfRival(const ActUnit& unit) {
  const PVPRankOneInfo* rival = instances().findRival(unit.uid());
  // A unit that doesn't tell its sex is shown as male.
  const bool male = !unit.has_sex() || unit.sex() == SEX_TYPE_MALE;
  const Look look =
      rival ? lookOfRole(static_cast<uint32_t>(rival->job), rival->sex == SEX_TYPE_MALE,
                         static_cast<uint32_t>(rival->level), rival->name)
            : lookOfRole(static_cast<uint32_t>(unit.job()), male, static_cast<uint32_t>(unit.level()), unit.sname());
  if (look.picture.empty()) QNModel::writeToLogFile("party b no rolePicName");
  return look;
}

Look lookOfPet(const ActUnit& unit, bool ownSide) {
  Look look{pets().getPetAttributeById(unit.cfgid(), PET_ANI_ID), unit.type(),
            QNInstanceMgr::getPetNameById(unit.cfgid()), toOffset(QNInstanceMgr::getPetOffsetY(unit.cfgid()))};
  if (!look.picture.empty()) return look;
  look.picture = ownSide ? kAnyFigure : lookOfPlayer().picture;
  // The borrowed picture is a role's, and the type chooses the folder it is loaded from, so the
  // type must change with it.
  if (!ownSide) look.type = UNIT_TYPE_ROLE;
  return look;
}

Look lookOfMonster(const ActUnit& unit) {
  const std::string picture = QNBattleSceneController::getMonsterPic(unit.cfgid());
  const float scale = QNInstanceMgr::isChieftain(unit.cfgid()) ? 1.3f : 1;
  return {picture.empty() ? kAnyFigure : picture, unit.type(), QNInstanceMgr::getMonsterNameById(unit.cfgid()),
          toOffset(QNInstanceMgr::getMonsterOffsetY(unit.cfgid())), scale};
}

// Monsters are accepted on the foe's side only. A type that doesn't fit gives an empty look, which
// makes `placeUnit` skip the unit instead of stopping the fight.
Look lookOf(const ActUnit& unit, bool ownSide) {
  const int type = unit.type();
  if (type == UNIT_TYPE_ROLE) return ownSide ? lookOfPlayer() : lookOfRival(unit);
  if (type == UNIT_TYPE_PET_4 || type == UNIT_TYPE_PET_5) return lookOfPet(unit, ownSide);
  if (!ownSide && (type == UNIT_TYPE_MONSTER_2 || type == UNIT_TYPE_MONSTER_3)) return lookOfMonster(unit);
  QNModel::writeToLogFile("a unit of type %d can't stand on this side", type);
  return {};
}

void addSkillNameBox(Node* field, const std::string& name) {
  if (name.empty()) return;
  // Only one name is shown at a time; a new skill replaces the one before it.
  field->removeChildByTag(QNBattleSceneController::kSkillName);
  QNSkillName* banner = QNSkillName::create(name);
  const Size size = field->getContentSize();
  banner->setPosition(size.width / 2 - 50 - banner->getContentSize().width / 2, size.height - 100);
  field->addChild(banner, kSkillNameZ, QNBattleSceneController::kSkillName);
}

}  // namespace

// --- the ground

Rect QNBattleSceneController::getWindowBox() const {
  const Vec2 corner = toNode({0, 0});
  const Size size = Director::get().getWindowSize() * (1 / getScale());
  return {corner.x, corner.y, size.width, size.height};
}

void QNBattleSceneController::addBackground() {
  Sprite* background = Sprite::create("battleField/" + instances().getBattleBackGround());
  if (QNModel::breakIf(!background)) return;
  const Rect window = getWindowBox();
  const Size size = background->getContentSize();
  background->setAnchor({0, 0});
  // It starts lower by the height of the shake, so its lower edge doesn't come into view when
  // `shockField` lifts it.
  background->setPosition(window.origin - Vec2{0, kShake});
  // The larger ratio covers the window both ways, and the height includes the part hidden below. A
  // 960 by 640 picture in a window of that size gets max(1, 680 / 640) = 1.0625.
  background->setScale(std::max(window.size.width / size.width, (window.size.height + kShake) / size.height));
  addChild(background, 0, kBackground);
}

// The picture is that of the upper left corner.
void QNBattleSceneController::addCorners() {
  const Rect window = getWindowBox();
  // The order is lower left, lower right, upper left, upper right: the lowest bit of `i` means
  // right, the next one top.
  for (int i = 0; i < kCorners; ++i) {
    Sprite* corner = Sprite::create("gameUI/battleField/redScene.png");
    if (!corner) return;
    const bool right = i % 2 == 1;
    const bool top = i >= 2;
    corner->setFlipX(right);
    corner->setFlipY(!top);
    corner->setAnchor({right ? 1.0f : 0.0f, top ? 1.0f : 0.0f});
    corner->setPosition(right ? window.maxX() : window.minX(), top ? window.maxY() : window.minY());
    // Unseen until `playRedEffect` flashes them.
    corner->setOpacity(0);
    addChild(corner, 0, kFirstCorner + i);
  }
}

// --- the units

// A line-up that came late, of a fight that was left, may stand there.
void QNBattleSceneController::clearField() {
  removeChildByTag(kBar);
  for (int place = 0; place < kPlacesOfSide; ++place) {
    for (const int tag : {kFirstOwn + place, kFirstFoe + place}) removeChildByTag(tag);
  }
}

// Returns the last unit that could be placed, or null when there was none. The entry effect is
// started one unit late, when a next one is known to exist, so the last is left to the caller, who
// can ask for the effect with the callback.
QNBattleObject* QNBattleSceneController::placeOwnUnits(const BattleSynsInfo& lineUp) {
  QNBattleObject* last = nullptr;
  for (const ActUnit& unit : lineUp.partya()) {
    QNBattleObject* figure = placeUnit(unit, true);
    if (!figure) continue;
    if (last) roleEnterSceneEffect(last, false);
    last = figure;
    // Experience and level are noted as they stand when the line-up is placed.
    instances().addBattleUnit({unit.uid(), roles().getU32RoleAtributeById(unit.uid(), ROLE_EXP),
                               roles().getU32RoleAtributeById(unit.uid(), ROLE_LEVEL)});
  }
  return last;
}

void QNBattleSceneController::placeFoes(const BattleSynsInfo& lineUp) {
  for (const ActUnit& unit : lineUp.partyb()) placeUnit(unit, false);
}

// One that can't be shown is left out, and so are its parts in the rounds.
QNBattleObject* QNBattleSceneController::placeUnit(const ActUnit& unit, bool ownSide) {
  // The place becomes part of the tag. One outside 0 to 9 would get a tag that `clearField`
  // doesn't remove, or that belongs to something else.
  if (QNModel::breakIf(unit.pos() < 0 || unit.pos() >= kPlacesOfSide)) return nullptr;
  const Look look = lookOf(unit, ownSide);
  QNBattleObject* figure = look.picture.empty() ? nullptr : QNBattleObject::create(look.picture, look.type);
  // This has to come before the setters below: it sets the side that decides the mirroring, the id
  // that decides a pet's colour and the position from which the depth is taken.
  if (!figure || !figure->initWithActUnit(unit, this, ownSide, layout_.get())) return nullptr;
  figure->setObjScale(look.scale);
  figure->setName(look.name);
  figure->setAnchorPointByOffsetY(look.offsetY);
  // At a y of 300 an own unit gets 1420 and a foe 420. The gap of 1000 keeps the own side in front
  // unless its unit stands more than 1000 points higher.
  const int z = (ownSide ? kOwnSideZ : kFoeSideZ) - static_cast<int>(figure->getPosition().y);
  addChild(figure, z, (ownSide ? kFirstOwn : kFirstFoe) + unit.pos());
  return figure;
}

// The effect is a child of the field, not of the unit, so the unit's scale and mirroring don't
// touch it. False means that no effect started, and then `enterEffectEndCallBack` won't be called
// for this unit either.
bool QNBattleSceneController::roleEnterSceneEffect(const QNBattleObject* unit, bool isLast) {
  QNCommonObject* effect = QNCommonObject::create("enterSceneEffect", "gameUI/battle");
  if (!effect) return false;
  const Rect box = unit->getBoundingBox();
  effect->setAnchor({0.5f, 0.4f});
  effect->setPosition(box.midX(), box.midY());
  effect->setScale(2);
  effect->setFps(10);
  if (isLast) effect->setPlayEndCallBack({this, &QNBattleSceneController::enterEffectEndCallBack});
  addChild(effect, kEnterEffectZ);
  effect->playDefaultAni(true);
  return true;
}

// Looks through all children, since the tags go by place and not by id. A dead unit is found too
// as long as its node is on the field. Null when nobody has the id.
QNBattleObject* QNBattleSceneController::getBattleUnitById(uint64_t unitId) const {
  for (const Ptr<Node>& child : getChildren()) {
    auto* unit = dynamic_cast<QNBattleObject*>(child.get());
    if (unit && unit->getUid() == unitId) return unit;
  }
  return nullptr;
}

std::string QNBattleSceneController::getMonsterPic(uint32_t monsterId) {
  const QNTextReader* row = hub().getMonsterDictById(monsterId);
  return row ? row->getString("monsterImag") : "";
}

const QNTextReader* QNBattleSceneController::getSkill(uint32_t skillId) {
  return tableRow("xml/ActiveSkill.cfg", skillId);
}

bool QNBattleSceneController::isBigSkill(uint32_t skillId) {
  // The column holds more than yes or no; just the value 2 marks a big skill.
  constexpr uint32_t kBig = 2;
  const QNTextReader* skill = getSkill(skillId);
  return skill && skill->getUInt("IsNormalAttack") == kBig;
}

// Null both for an unknown state and while no table of states is there.
const QNTextReader* QNBattleSceneController::getState(uint32_t stateId) const {
  return states_ ? states_->getDict(stateId) : nullptr;
}

// --- what a skill does to the whole field

void QNBattleSceneController::showSkill(uint32_t skillId) {
  const QNTextReader* skill = getSkill(skillId);
  if (!skill) return;
  if (skill->getInt("shake") == 1) shockField();
  if (isBigSkill(skillId)) playBackGroundBlink();
  addSkillNameBox(this, skill->getString("name"));
}

// Up and down five times, ever faster.
void QNBattleSceneController::shockField() {
  Node* background = getChildByTag(kBackground);
  // A shake that is under way isn't started anew. The moves are relative, so breaking one off
  // halfway would leave the ground displaced.
  if (!background || background->getActionByTag(kShakeAction)) return;
  std::vector<Action*> steps;
  // The number of steps must stay even, so that the ground ends where it began. The first takes
  // about 0.046 seconds and the last 0.008, some 0.27 in all.
  for (int step = 1; step <= 10; ++step) {
    steps.push_back(actions::moveBy(0.05f - static_cast<float>(step) * 0.05f / 12, {0, step % 2 ? kShake : -kShake}));
  }
  background->runAction(actions::sequence(steps), kShakeAction);
}

void QNBattleSceneController::playBackGroundFade(bool dark) {
  Node* background = getChildByTag(kBackground);
  if (!background) return;
  // A fade that still runs would pull the opacity the other way.
  background->stopActionByTag(kFadeAction);
  background->runAction(actions::fadeTo(0.3f, dark ? 30 : 255), kFadeAction);
}

void QNBattleSceneController::playBackGroundBlink() {
  // One flash at a time; the layer removes itself at the end, which opens the way for the next.
  if (getChildByTag(kBlink)) return;
  const Rect window = getWindowBox();
  ColorLayer* white = ColorLayer::create({255, 255, 255, 255});
  white->setContentSize(window.size);
  white->setPosition(window.origin);
  addChild(white, 1, kBlink);
  white->runAction(actions::sequence({
      actions::blink(0.4f, 2),
      actions::call({this, [this] { playBackGroundFade(false); }}),
      actions::removeSelf(),
  }));
}

void QNBattleSceneController::playRedEffect() {
  for (int i = 0; i < kCorners; ++i) {
    Node* corner = getChildByTag(kFirstCorner + i);
    // Corners are missing when their picture couldn't be loaded.
    if (!corner) continue;
    // A new flash replaces one that still runs. It takes 0.3 seconds of waiting and twice 0.5 of
    // flashing, and ends unseen.
    corner->stopAllActions();
    Action* flash = actions::sequence({actions::fadeIn(0.25f), actions::fadeOut(0.25f)});
    corner->runAction(actions::sequence({actions::delay(0.3f), actions::repeat(flash, 2)}));
  }
}
