#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "engine/scene/Layer.h"

class CCSvrMsg;
class QNBattleObject;
class QNBattleUnitInfo;
class QNPbDictListController;
class QNTextReader;
namespace engine {
class Scene;
}
namespace Quen::Msg {
class ActUnit;
class BattleSynsInfo;
class PushBattleResult;
class PushBattleRound;
}  // namespace Quen::Msg

// One scene of a battle. The server fights it; this plays it back: it places both sides, asks for one round after the
// other with the big skills that the player has chosen meanwhile, and ends with the arrow to the copy's next scene, a
// banner or the result panel. It lies over the town, and leaving goes back there.
class QNBattleSceneController : public engine::Layer {
 public:
  enum Tags {
    kBackground = 100,
    kArrow = 102,
    kLeave = 103,
    kTalk = 104,
    kBar = 105,
    kFirstCorner = 107,  // of four
    kTimeOutBox = 113,
    kBlink = 114,
    kResult = 115,
    kDark = 116,
    kGuide = 117,  // and its marker 118
    kSkillName = 1000,
    kLeaveBox = 1002,
    kFirstOwn = 2000,  // plus the unit's place, like the next
    kFirstFoe = 2010,
  };

  QNBattleSceneController();
  ~QNBattleSceneController() override;
  static engine::Scene* scene();
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;
  void onBackKey() override;

  // --- the rounds (QNBattleSceneController.cpp)
  void playRoundEnd();
  void setBigSkillQueue(uint64_t unitId);
  void dropOwnUnit(uint64_t unitId);                     // it dies, and its order with it
  bool isGuidePending() const { return guidePending_; }  // heads take no taps until the guide has spoken
  void endBattle();                                      // back to the town

  // --- the field (QNBattleField.cpp)
  QNBattleObject* getBattleUnitById(uint64_t unitId) const;
  static std::string getMonsterPic(uint32_t monsterId);
  static const QNTextReader* getSkill(uint32_t skillId);  // its row; null when there is none, like the next
  const QNTextReader* getState(uint32_t stateId) const;
  void showSkill(uint32_t skillId);  // as it hits: its name, and what it does to the whole field
  void shockField();
  void playRedEffect();
  void playBackGroundBlink();
  void playBackGroundFade(bool dark);

 private:
  enum class Phase {
    Entering,  // until the units stand and the story is told
    Ready,     // between two rounds; only the guide lets this last
    Asking,
    Playing,
    Over,
  };
  enum class Moment { Before, After, During };

  // --- the line-up and the rounds
  void addLeaveButton();
  void onTimer();        // looks for the line-up
  void stopWaiting();    // for it
  void leaveOnceRead();  // the server has said why there is none
  void initBattleUnit(engine::Ref* message);
  void enterEffectEndCallBack();
  void beginRounds();
  void reqNextRoundBattle();
  void roundRefused();
  void askWithoutOrders();
  void takeRound(engine::Ref* message);
  void playRound(const Quen::Msg::PushBattleRound& round);
  void showRage(const Quen::Msg::PushBattleRound& round);
  QNBattleUnitInfo* getBar() const;

  // --- story and guide
  uint32_t getTalkId(Moment moment);
  bool showTalk(uint32_t talkId, engine::Callback<> onEnd);  // false when there is none
  bool callAfterTalk(engine::Callback<> onEnd);              // false when none is showing
  bool checkIfNeedBigSkillGuide(uint32_t rage) const;
  void createBigSkillGuide();
  void destroyBigSkillGuide();

  // --- the end
  void finishScene();
  void onBattleEndTimer();
  void addArrow();
  void goToNextScene();
  void notifyShowBattleResult();
  void endBattleWithResult(engine::Ref* message);
  void showResult(engine::Node* panel, int z, int tag);
  void showBanner(bool won);
  void showAwards(const Quen::Msg::PushBattleResult& result);
  void askToLeave();
  void notifyBattleEnd();  // the box that says that the server has stopped answering
  void toStronger();

  // --- the field
  static bool isBigSkill(uint32_t skillId);
  engine::Rect getWindowBox() const;  // in its own space
  void addBackground();
  void addCorners();
  void clearField();
  QNBattleObject* placeOwnUnits(const Quen::Msg::BattleSynsInfo& lineUp);  // answers the last
  void placeFoes(const Quen::Msg::BattleSynsInfo& lineUp);
  QNBattleObject* placeUnit(const Quen::Msg::ActUnit& unit, bool ownSide);
  bool roleEnterSceneEffect(const QNBattleObject* unit, bool isLast);

  Phase phase_ = Phase::Entering;
  bool sceneEnd_ = false;  // the round that is played is the last
  bool guidePending_ = false;
  bool hasOrdered_ = false;  // big skills, with the round that it has asked for
  bool leaving_ = false;
  std::vector<uint64_t> bigSkillQueue_;
  std::deque<engine::Ptr<CCSvrMsg>> rounds_;  // that have come and wait for their turn
  engine::Ptr<QNPbDictListController> states_;
  engine::Ptr<QNPbDictListController> layout_;
};
