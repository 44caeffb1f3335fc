#pragma once

// The tags of the main scene's children. Whether a panel is open is known in one way only: its tag is there.
namespace panelTags {

// --- the HUD
inline constexpr int kCorner = 20001;  // the place's name, the world map, the settings and the mail
inline constexpr int kMissionBoard = 20002;
inline constexpr int kDailyBoard = 20003;
inline constexpr int kTopMenu = 20005;
inline constexpr int kWorldBoss = 20006;  // the display of the boss's map
inline constexpr int kTeamCopy = 20007;   // and that of a team copy
inline constexpr int kBanner = 20009;
inline constexpr int kItemFlights = 20010;
inline constexpr int kBottomBar = 20014;  // this and the next: also of the menu inside
inline constexpr int kRightColumn = 20016;
inline constexpr int kMenuToggle = 20018;
inline constexpr int kBattlePower = 20021;
inline constexpr int kPowerRise = 20023;
inline constexpr int kRoleHead = 20024;
inline constexpr int kStaminaButton = 20026;
inline constexpr int kExpBar = 20030;
inline constexpr int kChatButton = 20031;
inline constexpr int kCountDownButton = 20032;
inline constexpr int kCountDown = 20096;
inline constexpr int kChatStrip = 20097;

// --- feature panels: all from the first to the last are closed together
inline constexpr int kFirstPanel = 20033;
inline constexpr int kSetup = 20034;
inline constexpr int kBag = 20035;
inline constexpr int kDepot = 20036;
inline constexpr int kNpcShop = 20037;
inline constexpr int kGemUpgrade = 20038;
inline constexpr int kSmelt = 20039;
inline constexpr int kMissionList = 20040;
inline constexpr int kTower = 20044;
inline constexpr int kFriends = 20046;
inline constexpr int kAuction = 20047;
inline constexpr int kVip = 20048;
inline constexpr int kMysteryShop = 20049;
inline constexpr int kNpcDialog = 20052;
inline constexpr int kPets = 20053;
inline constexpr int kLineUp = 20054;
inline constexpr int kRoleBoard = 20055;
inline constexpr int kArena = 20056;
inline constexpr int kAltar = 20058;
inline constexpr int kGameHelper = 20059;
inline constexpr int kLoginAward = 20060;
inline constexpr int kPlayerPackage = 20061;
inline constexpr int kOnlinePackage = 20062;
inline constexpr int kButtonGroup = 20063;  // what pops out of a button; in the right column a child of that button
inline constexpr int kEscort = 20064;
inline constexpr int kFarm = 20066;
inline constexpr int kGuildList = 20068;
inline constexpr int kGuildFounding = 20069;
inline constexpr int kGuild = 20070;
inline constexpr int kMarket = 20071;
inline constexpr int kGuildMembers = 20072;
inline constexpr int kGuildTree = 20073;
inline constexpr int kGirlPet = 20074;
inline constexpr int kRoom = 20075;
inline constexpr int kRoomBox = 20076;
inline constexpr int kTeamCopyList = 20077;
inline constexpr int kAchievements = 20079;
inline constexpr int kGuildBattle = 20080;
inline constexpr int kGuildBattleList = 20081;
inline constexpr int kRankList = 20084;
inline constexpr int kGallery = 20085;
inline constexpr int kGiftCode = 20086;
inline constexpr int kChat = 20087;
inline constexpr int kWorship = 20088;
inline constexpr int kMail = 20089;
inline constexpr int kMagicWeapon = 20090;
inline constexpr int kOccult = 20091;
inline constexpr int kLevelGift = 20092;
inline constexpr int kOfflineMop = 20093;
inline constexpr int kFirstPay = 20094;
inline constexpr int kLastPanel = 20094;

// --- panels and boxes that stay when those are closed
inline constexpr int kPlayerInfo = 20011;
inline constexpr int kOtherPlayer = 20012;
inline constexpr int kDisconnectedBox = 20013;
inline constexpr int kRecharge = 20025;
inline constexpr int kStaminaBox = 20027;
inline constexpr int kStory = 20100;
inline constexpr int kWelcome = 20102;
inline constexpr int kGuideGirl = 20103;   // introduces a new feature
inline constexpr int kGuideArrow = 20104;  // and flies to its button
inline constexpr int kBlackLayer = 20105;  // behind the welcome and the guide
inline constexpr int kAddBackBox = 20106;
inline constexpr int kReminder = 20202;
inline constexpr int kEquipTips = 30202;
inline constexpr int kPropsTips = 30203;
inline constexpr int kSweepNotice = 60000;

constexpr bool isPanel(int tag) { return tag >= kFirstPanel && tag <= kLastPanel; }

}  // namespace panelTags

// The tags of the HUD's menu buttons. The menu manager keeps their states and numbers under them.
namespace buttonTags {

inline constexpr int kPets = 101;
inline constexpr int kLineUp = 102;
inline constexpr int kRole = 103;
inline constexpr int kMissions = 104;
inline constexpr int kFriends = 105;
inline constexpr int kBag = 106;
inline constexpr int kSetup = 107;
inline constexpr int kEliteCopies = 108;
inline constexpr int kTower = 109;
inline constexpr int kAuction = 110;
inline constexpr int kWorldBoss = 111;
inline constexpr int kWorship = 112;
inline constexpr int kAltar = 113;
inline constexpr int kOnlinePackage = 115;
inline constexpr int kGemUpgrade = 116;
inline constexpr int kSkills = 117;
inline constexpr int kImprove = 118;
inline constexpr int kEquipUpgrade = 119;
inline constexpr int kGemInsert = 120;
inline constexpr int kWash = 121;
inline constexpr int kTrain = 122;
inline constexpr int kMysteryShop = 123;
inline constexpr int kSkillUpgrade = 124;
inline constexpr int kRecruit = 125;
inline constexpr int kEscort = 126;
inline constexpr int kArena = 127;
inline constexpr int kGuild = 128;
inline constexpr int kGameHelper = 129;
inline constexpr int kFarm = 130;
inline constexpr int kAllFeatures = 131;  // a group
inline constexpr int kTeamCopy = 132;
inline constexpr int kIngotRealm = 133;
inline constexpr int kGuildBattle = 134;
inline constexpr int kAchievements = 135;
inline constexpr int kOpenServer = 136;
inline constexpr int kFirstCharge = 137;
inline constexpr int kMarket = 138;
inline constexpr int kFirstGallery = 139;  // one for each of its four modules
inline constexpr int kMagicWeapon = 143;
inline constexpr int kOccult = 144;
inline constexpr int kLevelGift = 145;
inline constexpr int kFirstPay = 146;
inline constexpr int kContests = 147;  // this and the next three are the groups of the right column
inline constexpr int kChallenges = 148;
inline constexpr int kSocial = 149;
inline constexpr int kMarkets = 150;
inline constexpr int kStrengthen = 20019;

// Buttons that stand in no menu.
inline constexpr int kWorldMap = 151;  // this and the next three are in the corner
inline constexpr int kCornerSetup = 152;
inline constexpr int kMail = 153;
inline constexpr int kGiftCode = 154;
inline constexpr int kRecharge = 155;
inline constexpr int kWantStrong = 20020;

}  // namespace buttonTags
