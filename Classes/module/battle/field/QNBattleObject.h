#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/draw/ProgressBar.h"
#include "engine/scene/Actions.h"
#include "module/model/QNCfgQryInterface.h"
#include "pb/battle.pb.h"

class QNBattleSceneController;
class QNCommonObject;
class QNPbDictListController;

// A role, pet or monster on the battle field: its figure with name, life, shadow, the icons of its states and the
// numbers that rise from it. The scene tells each target what a round does to it; the attacker then plays the whole
// round, lets the targets show their part at the right moment, and tells the scene when it is over.
class QNBattleObject : public engine::Sprite {
 public:
  enum Pose { kStand = 0, kMove = 2, kMoveBack = 3, kAttack = 4, kRangeAttack = 5 };
  static constexpr int kBigFloatTag = 10000;
  static constexpr int kShadowTag = 10100;
  static constexpr int kNameTag = 10101;
  static constexpr int kFirstFloatTag = 10102;
  static constexpr int kFirstBuffTag = 11102;  // plus its type

  static QNBattleObject* create(const std::string& picture, int unitType);  // null without its sheet
  bool init(const std::string& picture, int unitType);
  // Takes its place on the field; false when the layout has none for it.
  bool initWithActUnit(const Quen::Msg::ActUnit& unit, QNBattleSceneController* scene, bool ownSide,
                       const QNPbDictListController* layout);

  // --- who it is and how it looks (QNBattleObject.cpp)
  void setUid(uint64_t id) { uid_ = id; }
  uint64_t getUid() const { return uid_; }
  bool isDead() const { return dead_; }
  int64_t getHp() const { return hp_; }
  void setPicId(const std::string& picture) { picture_ = picture; }
  void setName(const std::string& name);
  std::string getName() const { return name_ ? name_.get()->getText() : ""; }
  void setObjScale(float scale);
  void setAnchorPointByOffsetY(float offset);   // of its feet above the picture's lower edge
  engine::Vec2 getAnchorPointByOffset() const;  // in points
  float getAnchorPointPosY() const { return getAnchorPointByOffset().y; }
  void autoLayout();        // centres name and life on the frame that is shown
  void playAni(Pose pose);  // again and again
  void stopAni() { stopActionByTag(kAnimationTag); }
  void setFrameByType(Pose pose);  // its first frame
  using Sprite::setPosition;
  void setPosition(engine::Vec2 position) override;  // its home, where it walks back to
  void setOpacity(uint8_t opacity) override;
  void setSubObjOpacity(uint8_t opacity);  // of name, life and icons
  void logSkillData() const;

  // --- a round (QNBattleObjectRound.cpp)
  void setBoutTarget(const Quen::Msg::BoutTarget& part, const QN_SKILL_TYPES& skill);
  void playAttack(const QN_SKILL_TYPES& skill, const std::vector<QNBattleObject*>& targets);

 private:
  static constexpr int kAnimationTag = 0;  // of actions, like the next
  static constexpr int kRecoilTag = 1;
  static constexpr int kFps = 12;
  using Steps = std::vector<engine::Action*>;

  engine::Animation getAnimation(Pose pose) const;
  void applyScale();
  engine::Vec2 getUprightScale() const;  // undoes its own for a child
  void addShadow();
  void setHpBar(uint32_t hp);
  void changeHpBar(int64_t change);
  void changeLife(int32_t change);  // with the number
  void viewFloatNumberText(int32_t change);
  void viewFloatNumberText(const std::string& text);
  void viewFloatNumberTextBig(const std::string& text);
  void letRise(engine::Node* node, engine::Vec2 firstScale);
  bool addBuff(uint32_t type);  // false when it was there already, or can't be shown
  bool hasBuff(uint32_t type) const;
  void removeBuff(uint32_t type);
  void PlayDeadAni();
  void PlayDeadAniEnd();

  void addApproach(Steps& steps);
  void addRangeAttack(Steps& steps);
  void addWalkBack(Steps& steps);
  void playStandAniCallback() { playAni(kStand); }
  void turnObjToTurePos() { setFlipX(false); }  // towards the other side again
  void attackEnd();
  QNBattleObject* getFirstTarget() const;
  void processBeAttackedObj();
  void gettingAttackedCalledByAttacker();
  void showBlows();
  void recoil();
  void die();
  void manageBattleUnitDead();           // before its own attack; the round ends when it has faded
  bool processBufsChangeBeforeAttack();  // true when there was something to show
  void processAllBufsChange();
  void showState(const Quen::Msg::OneState& state);
  void endState(uint32_t stateId);
  void applyState(const Quen::Msg::OneState& state);
  QNCommonObject* playEffect(const std::string& picture, engine::Vec2 position, int fps = kFps);
  void playAttackOneEffectCallBack();
  void playAttackAllEffectCallBack();
  void playCastTrackCallback();
  void addEffect();

  QNBattleSceneController* scene_ = nullptr;  // its parent
  std::string picture_;
  int type_ = 0;
  uint64_t uid_ = 0;
  uint32_t cfgId_ = 0;
  bool ownSide_ = true;
  bool hasLeftFrames_ = false;  // then it needn't be mirrored on the other side
  float scale_ = 1;
  engine::Vec2 home_;
  engine::Vec2 ownMiddle_, foeMiddle_;  // of the two sides
  int64_t hp_ = 0;
  int64_t hpMax_ = 1;
  bool dead_ = false;
  std::set<uint32_t> states_;  // that it is in
  int floatCount_ = 0;
  engine::Weak<engine::Label> name_;
  engine::Weak<engine::Sprite> lifeBar_;
  engine::Weak<engine::ProgressBar> lostLife_;  // covers the bar from the right

  // Of the round that is played.
  QN_SKILL_TYPES skill_;
  Quen::Msg::BoutTarget part_;
  std::vector<engine::Weak<QNBattleObject>> targets_;
  bool attacking_ = false;
  bool friendly_ = false;  // all its targets are on its own side
  bool diedBeforeAttack_ = false;
};
