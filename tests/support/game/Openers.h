/*
 * Tabulates named ways to open panels, so that code can go through them in a loop instead of
 * naming each method of the town. An entry pairs a label with a plain function built from one of
 * the town's methods. To use one, pass the living town to its `open`; the table itself holds no
 * state.
 */
#pragma once

#include "QNMainScene.h"
#include "hud/Prompts.h"

// The ways to the feature panels that the advanced role has in its town.
struct Opener {
  // Not derived from the method's name: "gems" leads to enterGemIdentify, "strengthening" to
  // enterGemInsert.
  const char* name;
  // A plain function pointer carries no captured values, so an argument has to be fixed as a
  // template argument in the table, like the 0u of enterMarket.
  void (*open)(QNMainScene& town);
};

// Being inline, it is one shared array for all the files that include it; being constexpr, it is
// ready before any test is registered.
inline constexpr Opener openers[] = {
    {"settings", hud::call<&QNMainScene::openSetup>},
    {"tasks", hud::call<&QNMainScene::enterMissionList>},
    {"bag", hud::call<&QNMainScene::enterBag>},
    {"gems", hud::call<&QNMainScene::enterGemIdentify>},
    {"smelting", hud::call<&QNMainScene::enterSmelt>},
    {"mall", hud::call<&QNMainScene::enterMarket, 0u>},
    {"auction", hud::call<&QNMainScene::enterAuction>},
    {"mysteryShop", hud::call<&QNMainScene::enterMythShop>},
    {"role", hud::call<&QNMainScene::roleBoard>},
    {"strengthening", hud::call<&QNMainScene::enterGemInsert>},
    {"training", hud::call<&QNMainScene::openTrain>},
    {"pets", hud::call<&QNMainScene::openCallPet>},
    {"magicWeapon", hud::call<&QNMainScene::enterMagicWeapon>},
    {"sciences", hud::call<&QNMainScene::enterOccultSciences>},
    {"vip", hud::call<&QNMainScene::enterVip>},
    {"ranks", hud::call<&QNMainScene::enterRankList>},
    {"lineUp", hud::call<&QNMainScene::openLineup>},
    {"offlineSweep", hud::call<&QNMainScene::enterOfflineMopLayer>},
    {"arena", hud::call<&QNMainScene::enterPVP>},
    {"tower", hud::call<&QNMainScene::enterSkyBattle>},
    {"escort", hud::call<&QNMainScene::enterGirl>},
    {"chat", hud::call<&QNMainScene::enterChatLayer>},
    {"mail", hud::call<&QNMainScene::enterMailSystem>},
    {"friends", hud::call<&QNMainScene::enterFriends>},
    {"guilds", hud::call<&QNMainScene::enterBangPai>},
    {"founding", hud::call<&QNMainScene::createBangPai>},
    {"teamCopies", hud::call<&QNMainScene::reqMutiCopyInfo>},
    {"helper", hud::call<&QNMainScene::enterGameHelper>},
    {"levelGifts", hud::call<&QNMainScene::enterLevelGift>},
    {"altar", hud::call<&QNMainScene::enterRandomAward>},
    {"worship", hud::call<&QNMainScene::enterZhaoCaiFu>},
    {"giftCode", hud::call<&QNMainScene::openActivationNum>},
    {"farm", hud::call<&QNMainScene::openFarm>},
    {"gallery", hud::call<&QNMainScene::openGallery, 0>},
    {"recharge", hud::call<&QNMainScene::openPayCharge>},
    {"firstPay", hud::call<&QNMainScene::enterFirstPay>},
};
