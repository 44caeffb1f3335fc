/*
 * Checks that messages from the server end up with the managers of the role now playing, and that
 * a login leaves nothing of the role before. The fixture can request the data of the tested
 * managers in one go. The tests then either switch to a second role and look for leftovers, or
 * deliver the same saved messages several times in changing order and compare a text of the
 * managers' state with the one after a fresh login. Managers are replaced at login, so they are
 * looked up through the model again wherever code runs on both sides of one.
 */
#include <sstream>

#include "engine/base/Ref.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/ReceivedIds.h"
#include "module/model/SvrMsgModel.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/vip/QNVipData.h"
#include "support/ManagerTest.h"

using namespace Quen::Msg;

// How the server's messages reach the managers of the role that plays, and only those.
class MessageDelivery : public ManagerTest {
 protected:
  // settle() comes last, after all requests are out, so that a caller can read the managers as
  // soon as this returns.
  void askForEverything() {
    model->packageModel->reqAllEquipInfo();
    model->getPetsMgr()->syncPetList();
    model->getPropertyInstance()->ReqAllInfo();
    model->getPropertyInstance()->ReqSkill();
    model->vipData->reqVipData();
    model->missionModel->reqMissionList();
    model->newGuideModel->sendInitMsg();
    settle();
  }
  // Looks the manager up at each call, so it also reads the right one after a login.
  std::string get(uint64_t role, EROLEATTRIBUTE attribute) const {
    return model->getPropertyInstance()->getRoleAtributeById(role, attribute);
  }
};

TEST_F(MessageDelivery, BothListsReachTheirManagers) {
  receive(CS_MSG_TILI_TIMER, [](SvrMsgBody& body) { body.mutable_tilitimer()->set_info(7); });
  EXPECT_EQ(model->getPropertyInstance()->getTiliTimer(), 7u);
  receive(CS_MSG_VIP_EVERY_REWARD);
  EXPECT_FALSE(model->vipData->getVipEveryButtonStatus());
  receive(CS_MSG_PLAYER_LOGOUT);
  EXPECT_EQ(model->getPlayerId(), 0u);
  EXPECT_EQ(model->getRoleId(), 0u);
}

TEST_F(MessageDelivery, NothingOfOneRoleIsLeftForTheNext) {
  createRole("素衣", 3, 2);
  // The role just created is expected under the next id. The find() below is dereferenced
  // unchecked, so the id has to exist on the practice server.
  constexpr uint64_t advanced = kRole + 1;
  server.change([](practice::World& world) {
    world.roles.find(kRole)->set_viplevel(1);
    RoleQryRsp& role = *world.roles.find(advanced);
    role.set_level(30);
    role.set_viplevel(5);
    role.set_gold(70000);
  });

  askForEverything();
  model->vipData->reqEveryReward();
  settle();
  receive(CS_MSG_SYNC_PET_LIST, [](SvrMsgBody& body) {
    PetInfo& pet = *body.mutable_petlist()->add_pets();
    pet.set_mid(5001);
    pet.set_mconfid(1);
    pet.set_mlevel(1);
    pet.set_mcomposedegree(0);
    pet.set_mstartlevel(0);
  });
  // Two values that no answer brings, set by hand. After the login the order must not be 5, and
  // parameter 0 must read -1 again.
  model->missionModel->finishedMainOrder = 5;
  model->newGuideModel->setPublicIntParam(9, 0);
  // Proves that the first role's data really arrived; otherwise its absence later on would prove
  // nothing.
  EXPECT_EQ(get(kRole, ROLE_NAME), "阿明");
  EXPECT_EQ(model->getPetsMgr()->getAllPetConfig().size(), 1u);
  EXPECT_FALSE(model->vipData->getVipEveryButtonStatus());
  settle();

  // News that the first role doesn't get to hear any more.
  SvrMsg late;
  late.mutable_msghead()->set_msgid(CS_MSG_UNIT_ATTR_UPDATE);
  late.mutable_msgbody()->mutable_unitattrupdate()->set_unitid(kRole);
  // Only queued here. It stays undelivered until after the login, when deliver() must not send any
  // request because of it.
  model->pbController->addMsgToGlobalRecvList(engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg(late)));
  // Weak references, because strong ones would keep the old managers alive and the check after the
  // login would fail.
  const engine::Weak<engine::Ref> managers[] = {
      model->getPropertyInstance(), model->getPetsMgr(),        model->getMenuManager(), model->packageModel.get(),
      model->missionModel.get(),    model->newGuideModel.get(), model->vipData.get(),    model->svrMsgModel.get()};
  logIn(advanced);
  for (const auto& manager : managers) EXPECT_FALSE(manager);
  // Drops what the login itself has sent, so that the next getSent() shows only what deliver()
  // causes.
  getSent();
  messageDelivery::deliver(*model);
  EXPECT_TRUE(getSent().empty());
  EXPECT_FALSE(model->initSelectedRole());  // they exist already

  // Runs twice: on the fresh managers, and again once the second role's answers have filled them.
  const auto expectNothingOfTheFirst = [&] {
    EXPECT_EQ(get(kRole, ROLE_NAME), "");
    EXPECT_EQ(model->getPetsMgr()->getPetConfigById(5001), nullptr);
    EXPECT_NE(model->missionModel->finishedMainOrder, 5u);
    EXPECT_EQ(model->newGuideModel->getPublicIntParam(0), -1);
    EXPECT_TRUE(model->vipData->getVipEveryButtonStatus());
  };
  expectNothingOfTheFirst();
  // The server holds 70000 for this role, but nothing has been asked for yet.
  EXPECT_EQ(model->getPropertyInstance()->getNumByItemtype(ITEM_TYPE_GOLD), 0u);
  askForEverything();
  expectNothingOfTheFirst();
  EXPECT_EQ(get(advanced, ROLE_LEVEL), "30");
  EXPECT_EQ(get(advanced, ROLE_GOLD), "70000");
  EXPECT_EQ(model->vipData->getStartVipLevel(), 5);
}

// Whatever order the news come in, and however often: after the next answers the managers know the same as after a new
// login.
TEST_F(MessageDelivery, OrderAndRepetitionDoNoHarm) {
  // Valid only until the login at the end, which is why tell() doesn't use it.
  QNPackageModel& bag = *model->packageModel;
  askForEverything();
  receiveAward({practice::Award::kEquip, 10131, 1});

  bag.useProps(static_cast<uint32_t>(bag.getItemDataByIdAndType(10131, PACKAGE_BAG)->cellIndex), kRole);
  bag.improveEquip(kRole, 2);
  bag.buyItemsFromNPCShop(1, ITEM_TYPE_PROPS, 2101, 120);
  bag.activeCells(49, PACKAGE_BAG);
  bag.arrangePackage(PACKAGE_BAG);
  bag.dragBetweenCells(PACKAGE_BAG, 0, 40);
  model->getPetsMgr()->callPets(111);
  model->getPropertyInstance()->reqBuyTiLI();
  model->missionModel->acceptMission(101600101);
  getSent();  // all is answered, and nobody has looked at it yet
  QNPbController& news = *model->pbController;
  // Kept in local lists so that the same messages can be delivered in several rounds.
  QNPbController::Messages forScene = news.mainSceneRecevieList();
  QNPbController::Messages forPets = news.globalRecevieList({CS_MSG_CALL_PET});
  QNPbController::Messages forManagers = news.globalRecevieList(receivedIds::managers);
  ASSERT_EQ(forPets.size(), 1u);
  ASSERT_GT(forManagers.size(), 10u);
  // The rounds go forwards, backwards, forwards and backwards, since both lists are turned round
  // after each one. The single pet message has no order to change.
  for (int time = 0; time < 4; ++time) {
    for (const auto& message : forManagers) messageDelivery::deliverToManagers(*model, *message);
    for (const auto& message : forPets) model->getPetsMgr()->processRsp(*message);
    for (const auto& message : forScene) messageDelivery::deliverToScene(*model, *message);
    std::ranges::reverse(forManagers);
    std::ranges::reverse(forScene);
  }

  const auto tell = [this] {
    model->packageModel->arrangePackage(PACKAGE_BAG);  // as every login does
    model->packageModel->allCellsQry(PACKAGE_BAG);
    askForEverything();
    std::ostringstream text;
    for (const Quen::QNPetsConfig& pet : model->getPetsMgr()->getAllPetConfig()) text << "pet " << pet.cfgId << '\n';
    for (int id = ROLE_STR; id <= ROLE_POTENTIAL; ++id) text << get(kRole, static_cast<EROLEATTRIBUTE>(id)) << ' ';
    for (const int list : {PACKAGE_BAG_ITEMS, PACKAGE_WORN}) {
      // The index runs until the first null, so the length needn't be known beforehand.
      for (uint32_t n = 0; const GridItemData* item = model->packageModel->getItemDataByIndexAndType(n, list, 0); ++n) {
        text << "\nitem " << item->cellIndex << ' ' << item->cfgId << ' ' << item->count << ' ' << item->improveLevel;
      }
    }
    text << "\ncells " << model->packageModel->getItemCellsNums(PACKAGE_BAG);
    text << "\ntask " << model->missionModel->getCurrentMainMissionID();
    text << "\ntasks " << model->missionModel->getMissionListCount(true, MISSION_ANY);
    text << "\nstamina " << model->vipData->getBuyTiliCost();
    return text.str();
  };
  const std::string known = tell();
  logIn(kRole);
  EXPECT_EQ(known, tell());
  // Two equal texts could both lack the pet, so its presence is checked separately.
  EXPECT_NE(known.find("pet 111"), std::string::npos);
}
