/*
 * Connects the tag of a tapped button with the method that answers it, through one table fixed at
 * compile time. call turns a method and its arguments into a plain function, so that all rows hold
 * the same type of pointer. AllMenuCallBack finds the row by its tag and runs its function on this
 * controller; a new button needs only a row.
 */
#include <algorithm>
#include <vector>

#include "QNGlobal.h"
#include "QNMenuController.h"
#include "QNModel.h"
#include "module/common/hud/QNMenuManager.h"

using namespace buttonTags;

namespace {

using Hud = QNMenuController;

// The arguments are part of the template, so enterPetList with 0u and with 1u become two functions
// of the same signature.
template <auto opener, auto... args>
void call(Hud& hud) {
  (hud.*opener)(args...);
}

struct Button {
  int tag;
  void (*tap)(Hud& hud);
};

// Several tags may share a method, but a tag should stand here once, since the search stops at the
// first match. The gallery tags run along with their arguments: kFirstGallery + 2 passes 12003.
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
    {kTeamCopy, call<&Hud::reqMutiCopyInfo>},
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
};

}  // namespace

// A tag that has no row is ignored.
void QNMenuController::AllMenuCallBack(int buttonTag) {
  const auto button = std::ranges::find(buttons, buttonTag, &Button::tag);
  if (button != std::end(buttons)) button->tap(*this);
}
