#pragma once

#include "QNMainScene.h"

// The ways to the feature panels that the advanced role has in its town.
struct Opener {
  const char* name;
  void (*open)(QNMainScene& town);
};

template <auto function, auto... arguments>
void callOn(QNMainScene& town) {
  (town.*function)(arguments...);
}

inline constexpr Opener openers[] = {
    {"settings", callOn<&QNMainScene::openSetup>},
    {"tasks", callOn<&QNMainScene::enterMissionList>},
    {"bag", callOn<&QNMainScene::enterBag>},
    {"gems", callOn<&QNMainScene::enterGemIdentify>},
    {"smelting", callOn<&QNMainScene::enterSmelt>},
    {"mall", callOn<&QNMainScene::enterMarket, 0u>},
    {"auction", callOn<&QNMainScene::enterAuction>},
    {"mysteryShop", callOn<&QNMainScene::enterMythShop>},
    {"role", callOn<&QNMainScene::roleBoard>},
    {"strengthening", callOn<&QNMainScene::enterGemInsert>},
    {"training", callOn<&QNMainScene::openTrain>},
    {"pets", callOn<&QNMainScene::openCallPet>},
    {"magicWeapon", callOn<&QNMainScene::enterMagicWeapon>},
    {"sciences", callOn<&QNMainScene::enterOccultSciences>},
    {"vip", callOn<&QNMainScene::enterVip>},
    {"ranks", callOn<&QNMainScene::enterRankList>},
    {"lineUp", callOn<&QNMainScene::openLineup>},
    {"offlineSweep", callOn<&QNMainScene::enterOfflineMopLayer>},
    {"arena", callOn<&QNMainScene::enterPVP>},
    {"tower", callOn<&QNMainScene::enterSkyBattle>},
    {"escort", callOn<&QNMainScene::enterGirl>},
    {"chat", callOn<&QNMainScene::enterChatLayer>},
    {"mail", callOn<&QNMainScene::enterMailSystem>},
    {"friends", callOn<&QNMainScene::enterFriends>},
    {"guilds", callOn<&QNMainScene::enterBangPai>},
    {"founding", callOn<&QNMainScene::createBangPai>},
    {"teamCopies", callOn<&QNMainScene::reqMutiCopyInfo>},
    {"helper", callOn<&QNMainScene::enterGameHelper>},
    {"levelGifts", callOn<&QNMainScene::enterLevelGift>},
    {"altar", callOn<&QNMainScene::enterRandomAward>},
    {"worship", callOn<&QNMainScene::enterZhaoCaiFu>},
    {"giftCode", callOn<&QNMainScene::openActivationNum>},
    {"farm", callOn<&QNMainScene::openFarm>},
    {"gallery", callOn<&QNMainScene::openGallery, 0>},
    {"recharge", callOn<&QNMainScene::openPayCharge>},
    {"firstPay", callOn<&QNMainScene::enterFirstPay>},
};
