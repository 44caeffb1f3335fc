// A unit of the battle in a round: as the attacker, and as a target.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Hub.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/field/QNBattleObject.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNPbDictListController.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// A mask, not a number to compare with: a status of 5 (binary 101) has the bit, one of 3 (binary
// 011) does not.
constexpr uint32_t kDeadBit = 4;
constexpr float kWalkSeconds = 0.3f;
constexpr float kEffectScale = 2;
constexpr int kEffectZ = 10000;
constexpr int kProjectileFps = 16;
constexpr const char* kEffects = "battleField/effect";

// The column "TargetType". From `kLateOne` on the effect is over before it hits, and nobody recoils.
enum Reach { kOne = 1, kAll = 2, kFriends = 3, kLine = 4, kLateOne = 11, kLastLate = 14 };
enum RollType : uint32_t { kAboutVertical, kAboutHorizontal, kAboutBoth };  // the axes, in the column "roll_type"
enum StateNews : uint32_t { kBegins = STATE_CHANGE_TYPE_1, kEnds = STATE_CHANGE_TYPE_2, kWorks = STATE_CHANGE_TYPE_3 };

// Makes the effect just to measure it and never adds it to the scene. An empty name or a picture
// that can't be created counts as 0 seconds, so a delay built from it vanishes.
float secondsOf(const std::string& effect, int fps) {
  QNCommonObject* object = effect.empty() ? nullptr : QNCommonObject::create(effect, kEffects);
  if (!object) return 0;
  object->setFps(fps);
  return object->getPlayTime(effect + "_");
}

// How far a box of this size must move for `point`, a fraction of it, to come where its middle was.
Vec2 shiftFor(Vec2 point, Size size) { return {(0.5f - point.x) * size.width, (0.5f - point.y) * size.height}; }

}  // namespace

// Has to run before the attacker's playAttack(): nothing is shown here, the part waits until the
// attacker's hit step reads it. The skill is kept too, since recoil() and addEffect() run on the
// target.
void QNBattleObject::setBoutTarget(const BoutTarget& part, const QN_SKILL_TYPES& skill) {
  part_ = part;
  skill_ = skill;
}

// --- attacking

void QNBattleObject::playAttack(const QN_SKILL_TYPES& skill, const std::vector<QNBattleObject*>& targets) {
  skill_ = skill;
  targets_.assign(targets.begin(), targets.end());
  attacking_ = true;
  // For an empty list this is true, but the return below then resets it through attackEnd().
  friendly_ = std::ranges::all_of(targets, [this](const QNBattleObject* one) { return one->ownSide_ == ownSide_; });
  if (dead_) processBeAttackedObj();  // the targets still show their part
  // attackEnd() is what reports the end of the round to the scene. A plain return would leave the
  // scene in its playing phase.
  if (dead_ || targets.empty()) return attackEnd();

  // Stopping may cut a recoil halfway, hence the slide to `home_`, from which addApproach()
  // reckons its way.
  stopAllActions();
  slideTo(home_);
  Steps steps;
  // States come before the blow and may kill the unit by themselves; then no attack is built at
  // all. If it lives, the attack waits 0.8 seconds so that the change can be seen.
  if (processBufsChangeBeforeAttack()) {
    if (part_.status() & kDeadBit) return manageBattleUnitDead();
    playStandAniCallback();
    steps = {actions::delay(0.8f), actions::call(this, &QNBattleObject::stopAni)};
  }
  // Without a skill the round just shows states, and the sequence goes straight on to attackEnd().
  if (skill_.skillId != 0) {
    steps.push_back(actions::call({this, [this] { setSubObjOpacity(0); }}));
    if (!skill_.isCast) addApproach(steps);
    // In a close attack the targets react as the swing begins, not when it is over.
    // addRangeAttack() places the hit itself, by the length of the effects.
    if (skill_.isAttack) {
      steps.push_back(actions::call(this, &QNBattleObject::processBeAttackedObj));
      steps.push_back(actions::animate(getAnimation(kAttack)));
    } else {
      addRangeAttack(steps);
    }
    if (!skill_.isCast) addWalkBack(steps);
  }
  steps.push_back(actions::call(this, &QNBattleObject::attackEnd));
  runAction(actions::sequence(steps));
}

// The attacker is among its own targets when a state works on it; it is not the one to walk to.
QNBattleObject* QNBattleObject::getFirstTarget() const {
  for (const Weak<QNBattleObject>& target : targets_) {
    if (target && target.get() != this) return target.get();
  }
  // Reached when no other unit is left in the list. The result may then be the unit itself, or
  // null if the first target is gone.
  return targets_.empty() ? nullptr : targets_.front().get();
}

// Straight towards the target, as far as the side of its box.
void QNBattleObject::addApproach(Steps& steps) {
  const QNBattleObject* target = getFirstTarget();
  if (!target) return;
  const Vec2 way = target->home_ - home_;
  const float reach = target->getBoundingBox().size.width / 2;
  // With homes 400 apart in x and a box 120 wide, reach is 60 and the factor 1 - 60/400 = 0.85, so
  // the walk ends 340 along x and covers 85 % of the way in y. A target no farther than `reach`
  // keeps the unit at home, which also avoids dividing by zero.
  const Vec2 goal = std::abs(way.x) > reach ? home_ + way * (1 - reach / std::abs(way.x)) : home_;
  steps.push_back(actions::together({actions::moveTo(kWalkSeconds, goal), actions::animate(getAnimation(kMove))}));
}

void QNBattleObject::addWalkBack(Steps& steps) {
  steps.push_back(actions::call(this, &QNBattleObject::stopAni));
  steps.push_back(actions::call({this, [this] { setFlipX(true); }}));
  steps.push_back(actions::together({actions::moveTo(kWalkSeconds, home_), actions::animate(getAnimation(kMoveBack))}));
}

void QNBattleObject::addRangeAttack(Steps& steps) {
  const int reach = skill_.targetType;
  const bool isLate = reach >= kLateOne && reach <= kLastLate;
  // Being late wins over flying: a skill of type 11 with `isMove` set plays its effect on the
  // target and sends no projectile.
  const bool flies = skill_.isMove && !isLate;
  const auto effect = flies                                ? &QNBattleObject::playCastTrackCallback
                      : reach == kOne || reach == kLateOne ? &QNBattleObject::playAttackOneEffectCallBack
                                                           : &QNBattleObject::playAttackAllEffectCallBack;
  // The wait before the hit. For a projectile it must match the flight in playCastTrackCallback(),
  // which uses the same picture and speed; for a late effect it is the whole effect. Otherwise
  // effect and hit start together.
  const float before = isLate || flies ? secondsOf(skill_.skillPicId, flies ? kProjectileFps : kFps) : 0;
  // The wait after the hit, raised to at least one second below: an effect of 1.4 seconds holds
  // the sequence for 1.4, one of 0.5 for 1.
  const float after = isLate ? 0 : secondsOf(flies ? skill_.defPicId : skill_.skillPicId, kFps);
  steps.insert(steps.end(), {
                                actions::animate(getAnimation(kRangeAttack)),
                                actions::call(this, effect),
                                actions::call(this, &QNBattleObject::playStandAniCallback),
                                actions::delay(before),
                                actions::call(this, &QNBattleObject::processBeAttackedObj),
                                actions::delay(std::max(1.0f, after)),
                            });
}

void QNBattleObject::processBeAttackedObj() {
  for (const Weak<QNBattleObject>& target : targets_) {
    // The list holds weak references, as a unit may go while the sequence runs.
    if (target && !target.get()->dead_) target.get()->gettingAttackedCalledByAttacker();
  }
  scene_->showSkill(skill_.skillId);
}

// Last step of each attack that was played, and the shortcut when there is nothing to play. This
// round's data is cleared before playRoundEnd(), so that nothing of it, such as `attacking_`,
// which suppresses the recoil, reaches the next round.
void QNBattleObject::attackEnd() {
  if (!dead_ && (part_.status() & kDeadBit)) die();  // killed in its own turn, as by a counterblow
  targets_.clear();
  skill_ = {};
  part_.Clear();
  attacking_ = friendly_ = diedBeforeAttack_ = false;
  turnObjToTurePos();
  if (!dead_) {
    setFrameByType(kStand);
    playStandAniCallback();
    autoLayout();
    setSubObjOpacity(255);
  }
  scene_->playRoundEnd();
}

// --- being hit

void QNBattleObject::gettingAttackedCalledByAttacker() {
  QNAudioManager::play(skill_.isAttack ? "soundAndriod/music/qnBattleAttack.mp3"
                                       : "soundAndriod/music/qnBattleSkill.mp3");
  processAllBufsChange();
  // An attacker that is among hostile targets shows its states and stops here. Its part is left
  // uncleared, because attackEnd() still has to find the dead bit in it.
  if (attacking_ && !friendly_) return;
  if (part_.ishit() == 0) {
    viewFloatNumberTextBig(say("battle_miss"));
  } else {
    showBlows();  // the attacker's own only among friends: it heals itself too
  }
  // Depends on the kind of skill, not on the hit, so a unit that was missed recoils as well.
  if (skill_.targetType < kLateOne && !attacking_) recoil();
  addEffect();
  if (part_.status() & kDeadBit) die();
  part_.Clear();
}

// Each blow is shown by itself: three blows change the life three times, and each critical one
// shakes the field.
void QNBattleObject::showBlows() {
  for (const OneAttack& blow : part_.attacks()) {
    changeLife(blow.hpchg());
    if (blow.iscri() == 1) {
      viewFloatNumberTextBig(say("battle_critical"));
      scene_->shockField();
    }
    if (blow.isblk() == 1) viewFloatNumberTextBig(say("battle_block"));
  }
}

void QNBattleObject::recoil() {
  const float step = getContentSize().width / 8;
  stopAni();
  // A recoil still running would pull at the position together with the new one. Both are measured
  // from `home_`, so repeated hits don't make the unit drift.
  stopActionByTag(kRecoilTag);
  runAction(actions::sequence({
                actions::moveTo(0.1f, home_ + Vec2{ownSide_ ? -step : step, 0}),
                actions::delay(0.3f),
                actions::moveTo(0.1f, home_),
                actions::call(this, &QNBattleObject::playStandAniCallback),
            }),
            kRecoilTag);
}

void QNBattleObject::die() {
  if (ownSide_) {
    scene_->playRedEffect();
    // Takes the unit out of the queue of big skills, so that the next request doesn't order one
    // for the dead.
    scene_->dropOwnUnit(uid_);
  }
  PlayDeadAni();
}

void QNBattleObject::manageBattleUnitDead() {
  diedBeforeAttack_ = true;
  die();
}

// --- states

// What is shown now is taken out of the unit's part, so that it doesn't work twice.
bool QNBattleObject::processBufsChangeBeforeAttack() {
  bool changed = false;
  for (auto state = part_.mutable_states()->begin(); state != part_.mutable_states()->end();) {
    const QNTextReader* row = scene_->getState(state->stateid());
    // A working state counts here if its icon is already there. States that begin, or work without
    // an icon, stay in the part for processAllBufsChange().
    const bool works = row && state->type() == kWorks && hasBuff(row->getUInt("Type"));
    if (!works && !(row && state->type() == kEnds)) {
      ++state;
      continue;
    }
    showState(*state);
    // erase() returns the next element, so the loop must not step on as well. showState() comes
    // first because it reads the element.
    state = part_.mutable_states()->erase(state);
    changed = true;
  }
  return changed;
}

void QNBattleObject::processAllBufsChange() {
  for (const OneState& state : part_.states()) showState(state);
}

// A state works from the round after the one that brought its icon.
void QNBattleObject::showState(const OneState& state) {
  // Done before the new state is looked up, so the replaced one goes even if the new one has no
  // row.
  if (state.replacedid()) endState(state.replacedid());
  const QNTextReader* row = scene_->getState(state.stateid());
  if (QNModel::breakIf(!row || state.type() < kBegins || state.type() > kWorks)) return;
  if (state.type() == kEnds) {
    endState(state.stateid());
  } else {
    states_.insert(state.stateid());
    if (addBuff(row->getUInt("Type"))) return;
  }
  if (state.type() == kWorks) viewFloatNumberText(row->getString("stateChangeText"));
  applyState(state);
}

// The icon stays for as long as another state shows by it.
void QNBattleObject::endState(uint32_t stateId) {
  const QNTextReader* row = scene_->getState(stateId);
  if (!row) return;
  // Must precede the search below, or the state would find itself and its icon would never go.
  // With states 5 and 9 of one type, ending 5 keeps the icon and ending 9 removes it.
  states_.erase(stateId);
  const uint32_t type = row->getUInt("Type");
  const auto hasIcon = [&](uint32_t other) { return scene_->getState(other)->getUInt("Type") == type; };
  if (std::ranges::none_of(states_, hasIcon)) removeBuff(type);
}

void QNBattleObject::applyState(const OneState& state) {
  for (const OneStateAttr& attribute : state.attrs()) {
    // The cast brings back the sign: 4294967246 becomes -50, a loss of life.
    const auto change = static_cast<int32_t>(attribute.attrvalue());
    if (attribute.attrtype() == ROLE_ATTR_HP && change != 0) changeLife(change);
  }
}

// --- effects: on the scene, once

QNCommonObject* QNBattleObject::playEffect(const std::string& picture, Vec2 position, int fps) {
  QNCommonObject* effect = picture.empty() ? nullptr : QNCommonObject::create(picture, kEffects);
  if (!effect) return nullptr;
  effect->setScale(kEffectScale);
  effect->setPosition(position);
  effect->setFps(fps);
  effect->playDefaultAni(true);
  scene_->addChild(effect, skill_.isUnderRole ? 0 : kEffectZ);
  return effect;
}

void QNBattleObject::playAttackOneEffectCallBack() {
  const QNBattleObject* target = getFirstTarget();
  QNCommonObject* effect = target ? playEffect(skill_.skillPicId, target->home_) : nullptr;
  if (!effect) return QNModel::writeToLogFile("skill %u is played without an effect", skill_.skillId);
  effect->setAnchor(skill_.skillPicPoint);
}

void QNBattleObject::playAttackAllEffectCallBack() {
  const int reach = skill_.targetType;
  const bool isHostile = reach == kAll || reach == kLine || (reach > kLateOne && reach <= kLastLate);
  // The side is seen from the attacker: type 3 from an own unit and types 2, 4 and 12 to 14 from a
  // foe land on the own middle, the rest on the foes'.
  const Vec2 middle = (ownSide_ ? reach == kFriends : isHostile) ? ownMiddle_ : foeMiddle_;
  if (QNCommonObject* effect = playEffect(skill_.skillPicId, middle)) {
    effect->setPosition(middle + shiftFor(skill_.skillPicPoint, effect->getContentSize()));
  }
}

// Projectiles are drawn flying to the right.
void QNBattleObject::playCastTrackCallback() {
  const QNBattleObject* target = getFirstTarget();
  QNCommonObject* bolt = target ? playEffect(skill_.skillPicId, getPosition(), kProjectileFps) : nullptr;
  if (!bolt) return;
  const Vec2 way = target->home_ - getPosition();
  // The minus turns the counterclockwise angle of atan2 into a clockwise rotation: a way of (100,
  // 100) gives -45. A foe shooting straight left gets -180, plus 180 makes 0, and the mirroring
  // below turns the picture round.
  const float degrees = -std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
  bolt->setAnchor({0, 0.5f});
  bolt->setRotation(ownSide_ ? degrees : degrees + 180);
  bolt->setScaleX(ownSide_ ? kEffectScale : -kEffectScale);
  // Replaces the order given by playEffect(): the lower the shooter stands, the further in front.
  // At height 640 and y 200 it is 440 + 10000.
  bolt->setZ(static_cast<int>(scene_->getContentSize().height - getPosition().y) + kEffectZ);
  bolt->runAction(actions::moveTo(bolt->getPlayTime(skill_.skillPicId + "_"), target->home_));
}

void QNBattleObject::addEffect() {
  QNCommonObject* effect = playEffect(skill_.defPicId, home_);
  if (!effect) return;
  const Vec2 point = skill_.defPicPoint;
  if (skill_.targetType == kOne) {
    const Vec2 anchor = getAnchor() + point;
    // An anchor of (0.5, 0) and a point of (0.7, -0.2) add up to (1.2, -0.2), which is clamped to
    // (1, 0).
    effect->setAnchor({std::clamp(anchor.x, 0.0f, 1.0f), std::clamp(anchor.y, 0.0f, 1.0f)});
  } else if (skill_.targetType == kLateOne) {
    // Here the point is a place on the unit, hence the minus: with a scaled height of 200, y 0.75
    // gives a shift of -50 and puts the effect 50 above `home_`. In the last branch it is a place
    // on the effect, which is moved to bring that place to `home_`.
    effect->setPosition(home_ - shiftFor(point, getContentSize() * scale_));
  } else {
    effect->setPosition(home_ + shiftFor(point, effect->getContentSize()));
  }

  // Effects are drawn for hitting the foes; the skill says how they are turned for the own side.
  const QNTextReader* row = ownSide_ ? QNBattleSceneController::getSkill(skill_.skillId) : nullptr;
  if (!row) return;
  const uint32_t turn = row->getUInt("roll_type");
  // 0 mirrors left to right, 1 upside down, 2 both ways; a higher value leaves the effect as
  // drawn.
  if (turn == kAboutVertical || turn == kAboutBoth) effect->setScaleX(-kEffectScale);
  if (turn == kAboutHorizontal || turn == kAboutBoth) effect->setScaleY(-kEffectScale);
}
