#pragma once

#include <string>

#include "QNGlobal.h"
#include "QNModel.h"

// Short names for the hub and for what it owns. Code that may run without a hub (destructors, calls from Java) asks
// `QNGlobal::model()`, and code that may run without a role asks the hub for the manager: both can be null.

// --- from the login screen on
inline QNModel& hub() { return *QNGlobal::model(); }
inline const QNCfgQryInterface& tables() { return *hub().getCfgQryInterface(); }
inline const std::string& say(const char* key) { return hub().getString(key); }  // a text in the player's language
inline const std::string& say(const std::string& key) { return hub().getString(key); }

// --- while a role is logged in
inline QNqishengtanData& altar() { return *hub().getQishengtanData(); }
inline QNChatModel& chat() { return *hub().chatModel; }
inline QNHelperMgr& dailyHelper() { return *hub().getHelperMgr(); }
inline QNEscortGirlData& escorts() { return *hub().escortGirlData; }
inline QNTreeData& farm() { return *hub().getTreeData(); }
inline QNFirstPayData& firstPay() { return *hub().getFirstPayData(); }
inline QNFriendModel& friends() { return *hub().friendModel; }
inline QNNewGuideModel& guides() { return *hub().newGuideModel; }
inline QNGuildPKMgr& guildBattle() { return *hub().getGuildPKMgr(); }
inline QNBangPaiData& guilds() { return *hub().getBangpaiMgr(); }
inline QNMenuManager& hudButtons() { return *hub().getMenuManager(); }
inline QNInstanceMgr& instances() { return *hub().getQNInstanceMgr(); }
inline QNPackageModel& items() { return *hub().packageModel; }
inline QNLevelGiftData& levelGifts() { return *hub().getLevelGiftData(); }
inline LineUpMgr& lineUp() { return *hub().getLineupMgr(); }
inline QNMagicWeaponData& magicWeapon() { return *hub().getWeaponData(); }
inline QNMailMgr& mailbox() { return *hub().getMailMgr(); }
inline PetsMgr& pets() { return *hub().getPetsMgr(); }
inline QNRolePropertyMgr& roles() { return *hub().getPropertyInstance(); }
inline QNRoomMgr& rooms() { return *hub().getRoomMgr(); }
inline QNJiShenData& shrine() { return *hub().getJiShenData(); }
inline QNOfflineMopData& sweeps() { return *hub().getOfflineMopData(); }
inline QNMissionModel& tasks() { return *hub().missionModel; }
inline QNVipData& vip() { return *hub().vipData; }
inline QNWorldBossManager& worldBoss() { return *hub().getWolrdBossMgr(); }
