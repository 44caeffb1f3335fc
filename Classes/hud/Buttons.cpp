/*
 * Turns the tag of a tapped button into a call on the HUD. A constant table pairs tags with plain
 * functions, and `AllMenuCallBack` runs the one whose tag fits. Most rows lead straight to a
 * method of the HUD; a few open a further set of buttons, either a fixed group or whatever the
 * story has opened so far.
 */
#include <algorithm>
#include <utility>
#include <vector>

#include "Hub.h"
#include "QNMenuController.h"
#include "hud/Prompts.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/mission/QNMissionModel.h"
#include "module/team/QNRoomMgr.h"

using namespace buttonTags;

namespace {

using Hud = QNMenuController;
using hud::call;

// All features that the story has opened, whichever menu they are in.
void openAllFeatures(Hud& hud) {
  // Each button with the step of the story that opens it. The buttons appear in the order of these
  // rows, and one that is missing here never shows up among all features.
  static constexpr std::pair<uint32_t, uint32_t> stepsByButton[] = {
      {kAltar, featureSteps::kAltar},
      {kFarm, featureSteps::kFarm},
      {kGemUpgrade, featureSteps::kGemUpgrade},
      {kSkills, featureSteps::kSkills},
      {kEliteCopies, featureSteps::kEliteCopies},
      {kImprove, featureSteps::kImprove},
      {kEquipUpgrade, featureSteps::kEquipUpgrade},
      {kGemInsert, featureSteps::kGemInsert},
      {kWash, featureSteps::kWash},
      {kTrain, featureSteps::kTrain},
      {kAuction, featureSteps::kAuction},
      {kMysteryShop, featureSteps::kMysteryShop},
      {kSkillUpgrade, featureSteps::kSkillUpgrade},
      {kRecruit, featureSteps::kRecruit},
  };
  std::vector<uint32_t> open;
  for (const auto& [button, step] : stepsByButton) {
    // The same finished main task is held against each step, so the list is made afresh at every
    // tap and follows the story without being stored.
    if (QNMenuManager::checkIfNeedOpenFunc(tasks().finishedMainOrder, step)) {
      open.push_back(button);
    }
  }
  hud.openButtonCompose(open, kAllFeatures, MENU_TOP);
}

// The tag is a template argument because a row holds a bare function pointer, which has no room
// for a value of its own.
template <uint32_t tag>
void openGroup(Hud& /*hud*/) {
  hudButtons().openComposeMenu(tag);
}

void askForIngotRoom(Hud& hud) {
  hud.openInviteFriendMessageBox(Quen::Msg::ROOM_TYPE_YUANBAO_MIJIN, 0, "", QNRoomMgr::kCreate);
}

struct Button {
  int tag;
  void (*tap)(Hud& hud);
};

// Searched from the top, so of two rows with one tag the second would never run. Several tags may
// share a method, and the value after the method is its argument: `kPets` and `kRecruit` both call
// `enterPetList`, with 0 and with 1.
constexpr Button buttons[] = {
    {kPets, call<&Hud::enterPetList, 0u>},
    {kLineUp, call<&Hud::openLineup>},
    {kRole, call<&Hud::roleBoard>},
    {kMissions, call<&Hud::enterMissionList>},
    {kFriends, call<&Hud::enterFriends>},
    {kBag, call<&Hud::enterBag>},
    {kSetup, call<&Hud::openSetup>},
    {kEliteCopies, call<&Hud::enterHighInstance>},
    {kTower, call<&Hud::enterSkyBattle>},
    {kAuction, call<&Hud::enterAuction>},
    {kWorldBoss, call<&Hud::enterWolrdBoss>},
    {kWorship, call<&Hud::enterZhaoCaiFu>},
    {kAltar, call<&Hud::enterRandomAward>},
    {kOnlinePackage, call<&Hud::openOnlinePackage>},
    {kGemUpgrade, call<&Hud::enterGemIdentify>},
    {kSkills, call<&Hud::roleBoard>},
    {kImprove, call<&Hud::enterGemInsert>},
    {kEquipUpgrade, call<&Hud::enterGemInsert>},
    {kGemInsert, call<&Hud::enterGemInsert>},
    {kStrengthen, call<&Hud::enterGemInsert>},
    {kWash, call<&Hud::roleBoard>},
    {kTrain, call<&Hud::openTrain>},
    {kMysteryShop, call<&Hud::enterMythShop>},
    {kSkillUpgrade, call<&Hud::openRoleBoard>},
    {kRecruit, call<&Hud::enterPetList, 1u>},
    {kEscort, call<&Hud::enterGirl>},
    {kArena, call<&Hud::enterPVP>},
    {kGuild, call<&Hud::enterBangPai>},
    {kGameHelper, call<&Hud::enterGameHelper>},
    {kFarm, call<&Hud::openFarm>},
    {kAllFeatures, openAllFeatures},
    {kTeamCopy, call<&Hud::reqMutiCopyInfo>},
    {kIngotRealm, askForIngotRoom},
    {kGuildBattle, call<&Hud::enterGuildPKCallBack>},
    {kMarket, call<&Hud::enterMarket, 0u>},
    {kFirstGallery, call<&Hud::openGallery, 12001>},
    {kFirstGallery + 1, call<&Hud::openGallery, 12002>},
    {kFirstGallery + 2, call<&Hud::openGallery, 12003>},
    {kFirstGallery + 3, call<&Hud::openGallery, 12004>},
    {kMagicWeapon, call<&Hud::enterMagicWeapon>},
    {kOccult, call<&Hud::enterOccultSciences>},
    {kLevelGift, call<&Hud::enterLevelGift>},
    {kFirstPay, call<&Hud::enterFirstPay>},
    {kContests, openGroup<kContests>},
    {kChallenges, openGroup<kChallenges>},
    {kSocial, openGroup<kSocial>},
    {kMarkets, openGroup<kMarkets>},
};

}  // namespace

void QNMenuController::AllMenuCallBack(int buttonTag) {
  const auto button = std::ranges::find(buttons, buttonTag, &Button::tag);
  // A tag without a row is passed over silently, so a new button needs its row above.
  if (button != std::end(buttons)) button->tap(*this);
}
