#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "PanelTags.h"
#include "engine/scene/Layer.h"

class HudMenus;
class QNDragBetweenGrideController;
class QNMenuItemIconCtrl;
namespace Quen::Msg {
class GetAllRoomNumRsp;
}

// The HUD: the buttons and displays that lie over the town and field scenes. It is the base of the main scene, on which
// all feature panels stand, and has an opener for each of them; features call each other through these.
//
// The bodies are in `hud/`, a file for each of the themes below.
class QNMenuController : public engine::Layer {
 public:
  static constexpr int kHudZ = 9999;
  static constexpr int kHudPriority = 99;

  // --- the layer (QNMenuController.cpp)
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;
  const std::string& getSceneName() const { return sceneName; }
  QNMenuItemIconCtrl* getItemIconCtrl() const { return itemIconCtrl_; }
  void enterCountDown();  // unrolls the running timers; again: rolls them up
  void removeDowntownLayer();
  void needUpdate();  // what the player has just got flies to the role's head
  void viewGetTiliBtn();

  std::string sceneName;                                   // for the corner with the map
  bool menusShown = true;                                  // the bottom bar and the right column
  bool guideRunning = false;                               // a step of the new player's guide is on the screen
  uint32_t guideStep = 0;                                  // the feature that is introduced, or was last
  engine::Weak<engine::Node> guideLight;                   // on its button; goes also when a tap closes the group
  float miniChatShownTime = 0;                             // since the chat strip's last line
  QNDragBetweenGrideController* dragController = nullptr;  // a child

  // --- the three menus, built anew from what the menu manager holds (Menus.cpp)
  void manageTopMenu();
  void manageBottomMenu();
  void manageRightMenu();
  void MoreMenu();  // folds the bottom bar and the right column away, or brings them back
  bool isButtomMenuMove() const;
  engine::Node* getMenuButton(int buttonTag) const;  // in one of the three; null when it isn't there
  // `menuKind`: the QN_MENU_POS of the menu with the button.
  void openButtonCompose(std::span<const uint32_t> members, int buttonTag, int menuKind);
  void AllMenuCallBack(int buttonTag);  // what a tap on that button does (Buttons.cpp)

  // --- icons that come and go in the top menu
  void openZhaoCai();
  void openWorldBoss();
  void openGuildPK();
  void openMultyCopy();
  void changeLevelGiftIcon();
  void changeFirstPayIcon(bool show);
  void scheduleForFirstPayIcon(float seconds);  // then it goes
  void setFirstPayIconNoVisible();
  void onLinePkgGetCallBack();
  void openServerSaleEndCallBack();

  // --- panels in general (Panels.cpp, with the table of how each opens)
  using Layer::addChild;
  void addChild(engine::Node* child, int z, int tag) override;
  void ChildNodeLayerMgr(engine::Node* panel, int tag);  // closes the one with that tag, or else shows this one
  void closeViewerByTag(int tag) { removeChildByTag(tag); }
  void closeAllLayerOnMainScene();
  int getOpenedViewerTag() const;      // the first one's tag; 0 when none is open
  void closeBagWhenHaveOtherViewer();  // the bag and what belongs to it give way to other panels
  // Where a panel lies in front, what is behind it gets no touch: neither panels nor the HUD and what pops out of it.
  bool offersTouch(const engine::Node& child, const engine::Touch& touch) const override;

  // --- openers/Town.cpp
  void enterMap();
  void openSetup();
  void shareCallBack() { openSetup(); }
  void openPlayerInfo(const std::string& name, uint32_t sex, uint32_t job, uint32_t level);  // what one can do with it
  void enterMissionList();
  void openNpcDialog();  // with the first town's second NPC

  // --- openers/Items.cpp
  void enterBag();
  void enterGemCompose();
  void enterGemIdentify();
  void enterSmelt();
  void enterMarket(uint32_t store);
  void enterAuction();
  void enterMythShop();

  // --- openers/Role.cpp
  void roleBoard();
  void openEquipSystem(int page);
  void openRoleBoard();  // on the training page
  void openOtherPlayerDetailInfo();
  void openTrain();
  void openWash() { openTrain(); }
  void openSkillUpgrade() { openRoleBoard(); }
  void enterEquipController();
  void enterGemInsert();
  void enterEquipsCompose();
  void enterEquipsImprove();
  void enterEquipsUpgrade();

  // --- openers/Growth.cpp
  void enterPetList(uint32_t index);
  void enterPetOptimize();
  void openCallPet() { enterPetList(0); }
  void enterMagicWeapon();
  void enterOccultSciences();
  void enterVip();
  void enterRankList();

  // --- openers/Battles.cpp
  void openLineup();
  void enterCopyList(uint32_t list);  // the scene with a chapter's copies
  void enterHighInstance();
  void runEliteInstance() { enterHighInstance(); }
  void showOfflineMopLayer();
  void enterOfflineMopLayer();  // and asks for the result

  // --- openers/Contests.cpp
  void enterPVP();
  void enterSkyBattle();
  void enterGirl();
  void enterWolrdBoss();

  // --- openers/Social.cpp
  void enterChatLayer();
  void enterMailSystem();
  void enterFriends();  // asks for the list; its coming opens the panel
  void openFriend(uint32_t mode);
  void enterBangPai();  // asks for the own guild; the answer opens its panel or the list
  void reqNewGuild();   // who has joined one may be about something else by now
  void showBangPai();
  void showBangpaiGuideLayer();
  void createBangPai();
  void showBanpaiMemberLayer();
  void openBangpaiTree();
  void openBeautyGirlPet();
  void opreatorBangpaiMember(int operation);  // the MsgId that was answered

  // --- openers/Rooms.cpp
  void reqMutiCopyInfo();
  void enterMutiCopy(const Quen::Msg::GetAllRoomNumRsp& rooms);
  void openRoom(uint32_t roomType, uint32_t copyId);
  void closeRoom();  // and the list of those who can be invited into it
  void enterMutiCopyScene();
  void enterGuildPK(uint32_t state, uint32_t seconds);
  void enterGuildPKList();
  // Room types: 1 a team copy, 2 the ingot realm, 3 a guild battle. Box types: 0 create, 1 leave, 2 accept.
  void openInviteFriendMessageBox(uint32_t roomType, uint32_t copyId, const std::string& inviter, uint32_t boxType);
  void enterGuildPKCallBack();
  void invitationYesCallBack();
  void invitationNoCallBack();
  void invitationCloseCallBack();

  // --- openers/Gifts.cpp
  void enterGameHelper();
  void enterLoginAward();          // when one is due
  void enterLoginAwardWhenIdle();  // the same, once the town is free
  void enterLevelGift();
  void enterRandomAward();
  void enterZhaoCaiFu();
  void openActivationNum();
  void openOnlinePackage();
  void openPlayerPackage();
  void openFarm();
  void openGallery(int module = 0);  // 0: the one that it begins with
  void sendAchieveRsq();
  void enterAchievement() { sendAchieveRsq(); }

  // --- openers/Recharge.cpp
  void openPayCharge();
  void enterPayChage() { openPayCharge(); }
  void enterFirstPay();

  // --- features that this edition has no panel for
  void enterWantStrong() {}
  void wantStrongCallback() { enterWantStrong(); }
  void enterOpenServerSale() {}
  void enterFirstCharge() {}
  void openFirstCharge() {}
  void openGamble() {}
  void openAchievement() {}
  void openFeelBoard() {}
  void enterGuildPKScene() {}
  void setGameHelperBox() {}

  // --- a new feature: the girl tells of it, an arrow flies to its button, the panel opens (Unlocking.cpp)
  void welcomeNewRole();  // the first thing a new role sees; its button leads to the first NPC
  void findFirstNpc();
  void newGuideForGame();
  void newGuideCallBack();
  void moveEndCallBack();
  void showMenuIconEffect(uint32_t step, int count);  // -1: the guide's light; else its number is renewed
  void guideEffectEndCallBack();
  std::optional<engine::Vec2> getButtonIconPostion(uint32_t step) const;  // in 1280 × 720, stretched over the window

  // --- prompts: what the game suggests when something has happened (Prompts.cpp)
  void receiveUpLevelNotification();
  void newEquipImprove();
  void changeMaxInstanceId();
  void checkIfNeedCreateTips(uint32_t gemId);
  void skyBattleNewGuide();
  void farmMessageBox();
  void lookUpAchieve(uint32_t honorId);
  void guideBuyTili();
  void reqEquipPutOn();
  void reqImproveEquips();
  void improveEquipsCurrentPutUp();
  void noImproveEquipsCurrentPutUp();
  void timeCheckHasEquipCanPutUP();
  void checkBagHaveEquipCanPut();
  void openRoleBoardForKeepGemInsert();
  void openGemInsertForKeepGemInsert();
  void openPetupStarForKeepGuide() { enterPetOptimize(); }

  // --- the first pets (Recruiting.cpp)
  void checkIfNeedGuideToRecruitPet(uint32_t level);
  void gotoCallPet();
  void getPetAndLineUp();
  void reqCallPet();
  void openSeePetMessageBox(uint32_t petId, const std::string& name, engine::Callback<> onOk);
  void seePetCallBack();

  // --- mopping up offline (Sweep.cpp)
  bool refuseDuringSweep();  // true, and the notice shows, while one runs
  void messageForOffline();
  void offlineYesCallBack();
  void offlineNoCallBack();
  void startReqTimer();  // polls its result
  void stopTimer();
  void firstReqMop();
  void reqStartMop(float seconds);
  void openOfflineMopKeepGuide();
  void offlineGuideCallBack();

  // --- boxes, and leaving (Boxes.cpp)
  void tiliBtnCallback();
  void reqTiliBtnCallback();
  void showQryDestoryEquips(engine::Callback<> onYes, engine::Callback<> onNo);
  void checkIfNetIsOffLine(engine::Node* parent);
  void ExitGame();
  void menuCloseCallback();  // from the settings to the question whether to leave
  void showMenu() { menuCloseCallback(); }
  void openSDKFloatView();
  void shareQryCallBack();
  void logOut();  // to the login screen; the connection ends
  void logOutCallback(engine::Node* item);
  void logOutToRoleSelect();
  bool runSceneToLoading(int kind);  // 0 leads to the login, 1 to the choice of a role; false when it can't
  void runToLogin();

 private:
  HudMenus* menus_ = nullptr;  // children
  QNMenuItemIconCtrl* itemIconCtrl_ = nullptr;
};
