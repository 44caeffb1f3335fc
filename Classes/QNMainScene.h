#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "QNMenuController.h"
#include "pb/enum.xml.pb.h"

class QNDictionary;
class QNStageObject;
class QNStageObjectPlayer;
class QNVmb;
struct QNOnePlayerInfo;
namespace engine {
class Scene;
}

// The town and field scene: the map on which the player walks among NPCs and other players and, through its base, the
// parent of every feature panel. There is one at a time; the hub knows it, and each switch to another town makes a new
// one. Once a frame it brings the server's messages to the managers.
//
// The map layer holds the tiles and all that stands on them, in map points: x and y of the tile map, y going up.
// Scenes are rows of "xml/stageList.pbd". A thing in a scene has the id scene * 100000 + number.
class QNMainScene : public QNMenuController {
 public:
  static constexpr int kFirstGreyPanelTag = panelTags::kSetup;  // panels from this tag on keep the grey layer

  static constexpr int kMapLayerTag = 998;
  static constexpr int kTileMapTag = 999;        // on the map layer, like the following
  static constexpr int kFirstPlayerTag = 10000;  // other players, one after another
  static constexpr int kFloatTextTag = 40001;    // of the world boss
  static constexpr int kWalkingTipTag = 90002;   // "finding the way"
  static constexpr int kIntroEffectTag = 20099;  // a feature may put one there; the first touch ends it
  static constexpr int kWorldBossScene = 100;

  QNMainScene();
  ~QNMainScene() override;
  static QNMainScene* create();
  static engine::Scene* scene();  // a new one, on a scene of its own
  static QNMainScene* get();      // the current one; null while there is none
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;
  void onBackKey() override;

  int getSceneId() const { return sceneId_; }
  bool checkIfNormalScene() const;  // a town or field, no copy and no boss map
  static int getSceneOf(uint32_t uniqueId) { return static_cast<int>(uniqueId / 100000); }
  static bool isTeamCopy(int sceneId) { return sceneId >= 200 && sceneId <= 500; }
  int getHighInstanceListId() const;  // the copies of this scene's map
  void reqDailyCounts();              // of a new day

  bool greyLayerShown = false;  // set by whoever adds the grey layer
  bool touchLocked = false;     // the map takes no more touches: another scene is on its way
  bool targetChosen = false;    // the player has sent the role to somebody, and asked for no panel since

  // --- the map (QNMainSceneMap.cpp)
  engine::Node* getMainsceneLayer() const { return mapLayer_; }
  QNStageObjectPlayer* getPlayer() const { return player_.get(); }
  void addChildToStage(engine::Node* node);               // lower on the map is in front
  QNStageObject* getObjectByID(uint32_t uniqueId) const;  // a visible one
  QNStageObject* getObjectByIDIgnoreVisible(uint32_t uniqueId) const;
  // Another form of the ground: "town_2.vmb" in place of "town.vmb"; 0 is the usual one.
  void switchVmb(int variant);
  static std::string getFilePath(const std::string& name, const std::string& insert);
  static void switchSceneReq(int sceneId);
  void updateNpcMissionStatus();  // the marks over the NPCs
  void updatePlayerTitle();
  void playPlayerLevup();  // light around the role

  // --- other players, for the scene model
  QNStageObjectPlayer* getPlayerPlayerObject(QNOnePlayerInfo& player);  // makes the figure, or places the one there is
  QNStageObjectPlayer* getPlayerPlayerObjByid(uint32_t playerId) const;
  void otherPlayerRunto(QNStageObjectPlayer* figure, engine::Vec2 target);
  void setPlayerToOriginPos(QNStageObjectPlayer* figure, engine::Vec2 position);

  // --- walking (QNMainSceneWalk.cpp)
  void registerWithTouchDispatcher() override;
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void processTouchBegan(engine::Vec2 point);  // a tap on the map
  void runToStageObj(uint32_t uniqueId);       // walks to it and does there what a tap would
  void StopPlayerMove();
  void setPlayerDefalutPosition();  // back to where one enters the scene
  engine::Vec2 getPlayerPosition() const;
  void hideWalkingTip();
  void playMusic();

 private:
  void removeUnusedGreyLayer();
  void halfHourPassed();
  void keepOrder();  // ten times a second
  void initMsgReq();
  void reqNewGuildTimer();
  void onEnterTimer();
  void firstEnterMissonTime();
  void syncTili();

  void buildMap();
  void initPlayer();
  void initStageObj();
  void addStageObject(uint32_t uniqueId, const QNDictionary& row, int tag);
  void addDecoration(const std::string& picId, engine::Vec2 position);
  void InitAllNpcMissionList();
  void updateAllPlayerZOrder();
  engine::Vec2 getPlaceOf(const QNOnePlayerInfo& player) const;
  template <class Accept>
  QNStageObject* findObject(Accept accept) const;  // the first in drawing order

  QNStageObject* findTouched(engine::Vec2 point) const;
  void walkTo(engine::Vec2 point);
  void playClickEffect(engine::Vec2 point);
  void showWalkingTip();
  static void playermoveToReq(engine::Vec2 start, engine::Vec2 target, Quen::Msg::EMoveType type);
  void sendPosDt();
  void resetPlayerTouchEvent();
  void stageObjectCallback(QNStageObject* object);
  void processEventCallback();
  void arriveAtCopies(uint32_t chapter);  // asks first when the bag is nearly full
  void intoInstance(uint32_t chapter);
  void delArmatureAni();
  void removeArmature();

  const QNDictionary* row_ = nullptr;  // of the stage list, which the hub keeps
  int sceneId_ = 0;
  std::string musicName_;
  engine::Vec2 startPoint_;

  engine::Node* mapLayer_ = nullptr;  // a child
  engine::Ptr<QNVmb> walkMap_, coverMap_;
  engine::Weak<QNStageObjectPlayer> player_;
  std::unordered_map<uint32_t, engine::Weak<QNStageObjectPlayer>> others_;  // by player id
  int othersMade_ = 0;

  double halfHourClock_ = 0;
  float housekeepingClock_ = 0;
  float dailyClock_ = 0;
  bool firstHalfHour_ = true;
  bool firstEnter_ = true;
  bool introEffect_ = false;

  struct Move {
    engine::Vec2 start, target;
  };
  std::optional<Move> pendingMove_;  // told to the server when the player has stopped tapping
  std::optional<int64_t> lastTap_;   // in milliseconds
  int64_t lastDrag_ = 0;
  static constexpr int kNoFinger = -1;
  int steering_ = kNoFinger;  // the finger that the role follows
  struct Finger {
    engine::Vec2 place;  // where it came down, or was dragged to
    bool isDragged = false;
  };
  std::unordered_map<int, Finger> fingers_;
  engine::Weak<QNStageObject> target_;  // what the player walks to
};
