#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"

enum QN_NEWGUIDE_ITEM_TYPE {
  NEWGUIDE_BUTTON = 0,
  NEWGUIDE_TIPS = 1,
  NEWGUIDE_EFFECT = 2,
  NEWGUIDE_ARROW = 3,
  NEWGUIDE_MESSAGE_BOX = 4,
};

// One thing that a guide puts on the screen.
struct GuideStep {
  QN_NEWGUIDE_ITEM_TYPE type = NEWGUIDE_ARROW;
  std::string textureName;  // of a speaking figure: what it says
  std::string buttonText;
  std::string labelText;
  std::string titleText;
  std::string instruction;
  engine::Vec2 buttonPos;
  float lastTime = 0;
  uint32_t arrowDirect = 0;
};

// A guide: what it shows, and how far the player is with it. Its id is group * 100 + place in the group.
struct QNNewGuideData {
  uint32_t guideId = 0;
  uint32_t taskId = 0;  // the task that begins it
  int32_t posX = 0;     // where the teacher stands
  int32_t posY = 0;
  std::vector<GuideStep> steps;  // up to three
  bool isBegin = false;          // waits for its screen
  bool isDone = false;           // the player did what it asked for
};

// A reminder of something useful that the player leaves lying, for the time after the guide.
struct KeepGuideStep {
  uint32_t keepId = 0;
  uint32_t taskId = 0;     // due once the story has come to this task
  uint32_t delTime = 0;    // seconds until it closes itself
  uint32_t priority = 0;   // replaces one of a lower priority
  uint32_t maxLev = 0;     // the highest role level that is reminded
  uint32_t newplayId = 0;  // the guide that its button begins
  uint32_t num = 0;        // how often since the login; 0: any number
  bool haveRemind = true;  // the player may ask never to see it again
  bool haveClose = true;
  std::string iconName, text1, text2;
};

// The new player's guide. A task or a screen begins a guide, the screen with the guided button asks for it and shows
// it, and when the player has done what it says, the next guide of its group begins. All of it is new at each login,
// but for the reminders that the player doesn't want to see again.
class QNNewGuideModel : public engine::Ref {
 public:
  QNNewGuideModel();

  // --- guides. An unknown id answers null or false and changes nothing.
  const QNNewGuideData* getStepData(uint32_t guideId) const;
  void setStepBegin(uint32_t taskId);  // the guide of this task
  void setStepIsBegin(uint32_t guideId);
  void setOneStepNextBegin(uint32_t guideId);  // the next one of its group
  bool getIsBegin(uint32_t guideId);           // true once: only the first screen that asks shows it
  void setIsEnd(uint32_t guideId);             // it is on the screen
  void setNewGuideDone(uint32_t guideId, bool done);
  bool checkIfNewGuideTouched(uint32_t guideId) const;  // done
  bool isOpenGuide(uint32_t taskId) const;              // the task has a guide
  // The story has left the guide's task behind when it stands at `taskId`: what the guide shows is open. 0 asks for a
  // role without a main task, as after the last one.
  bool isTaskOpen(uint32_t guideId, uint32_t taskId) const;

  // --- reminders
  const KeepGuideStep* getKeepStep(uint32_t keepId);
  bool checkKeepGuideIsNeedbegain(uint32_t keepId);    // may be shown now
  void insertKeepInfoToMap(uint32_t keepId);           // was shown once more
  static std::string getNotAgainKey(uint32_t keepId);  // the setting that the player's "never again" sets
  bool checkIfNeedGuideUpgradeLine() const;            // the role has all that the formation's next level costs

  // --- the days of the login award; -1 until the server has told
  void sendInitMsg();
  void processRsp(const CCSvrMsg& message);
  int32_t getLoinDays() const { return loginDays_; }
  int32_t getAwardDays() const { return awardDays_; }  // whose award was taken
  void setAwardDays(int32_t days) { awardDays_ = days; }
  uint32_t getNoReceiveAwardDays() const;

  // --- what one screen leaves for the next while a guide or reminder leads the player through several
  int32_t getPublicIntParam(int32_t index) const;  // 0 to 3; -1 when nothing was left
  void setPublicIntParam(int32_t value, int32_t index);
  // Each flag is of one reminder, and is taken by the screen or the answer that it is for.
  enum PublicFlag { kPetToRaise, kPieceToUpgrade, kOfflineSweep, kHatchedPet, kArenaRank, kPublicFlags };
  bool getPublicBoolParam(int32_t index) const;
  void setPublicBoolParam(bool value, int32_t index);
  bool takePublicFlag(PublicFlag flag) { return std::exchange(boolParams_[flag], false); }
  void setGetpetLineUp(bool on) { getpetLineUp_ = on; }
  bool getGetPetLineUp();  // true once
  // The furthest copy when the player last went to the copies; all ones: none.
  uint32_t getLastInsttanceId() const { return lastInstanceId_; }
  void setLastInstanceId(uint32_t id) { lastInstanceId_ = id; }
  bool getBuyTili() const { return false; }  // no guide of this edition leads to buying stamina
  // Why the equipment pages were last opened, and for which piece.
  void setEquipsImprove(bool on) { equipsImprove_ = on; }
  void setEquipsSysImprove(bool on) { equipsSysImprove_ = on; }
  void setEquipsUpgrade(bool on) { equipsUpgrade_ = on; }
  void setEquipsSysUpgrade(bool on) { equipsSysUpgrade_ = on; }
  void setUpgradeMaster(int32_t master) { upgradeMaster_ = master; }
  void setEquipUpgradeIndex(int32_t slot) { equipUpgradeIndex_ = slot; }

  // The way to the first pet.
  struct PetGuide {
    uint32_t petId = 0;
    uint32_t itemId = 0;         // its card
    bool leadsToLineUp = false;  // also when the formation is full
  };
  PetGuide petGuide;

 private:
  void loadGuides();
  void loadKeepSteps();
  uint32_t getOpenPriority();  // of the reminder on the main scene; 0 without one
  QNNewGuideData* find(uint32_t guideId);

  std::vector<QNNewGuideData> guideList_;  // in the order of the table
  std::vector<KeepGuideStep> keepSteps_;
  std::map<uint32_t, uint32_t> keepShownCount_;  // since the login, by id
  int32_t loginDays_ = -1;
  int32_t awardDays_ = -1;
  int32_t intParams_[4] = {-1, -1, -1, -1};
  bool boolParams_[kPublicFlags] = {};
  bool getpetLineUp_ = false;
  bool equipsImprove_ = false;
  bool equipsSysImprove_ = false;
  bool equipsUpgrade_ = false;
  bool equipsSysUpgrade_ = false;
  int32_t upgradeMaster_ = -1;
  int32_t equipUpgradeIndex_ = -1;
  uint32_t lastInstanceId_ = UINT32_MAX;
};
