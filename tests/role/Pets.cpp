/*
 * Tests the pets manager from outside: which requests it sends, which events it posts, how often
 * it calls its listener and what its lists hold after a message. Where the practice server would
 * interfere, a test silences it for certain message ids and plays the answers itself; the last
 * test leaves all answers to the server. getSent() and getHeard() return what has gathered since
 * they were last called, so the order of the checks matters, and a call whose result is unused
 * just clears the record.
 */
#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "support/ManagerTest.h"

using namespace Quen::Msg;

namespace {

using Names = std::vector<std::string>;
using Ids = std::vector<int>;

// Counts the calls. Tests that need a fresh count set times back to 0 themselves.
struct Listener : QNListener {
  void needUpdate() override { ++times; }
  int times = 0;
};

class Pets : public ManagerTest {
 protected:
  Pets() {
    // The login's own traffic has to be over before the listener is added, or it would count in
    // the tests. The getSent() at the end drops the requests made up to then.
    settle();
    pets().addListner(&listener);
    hear({"PetDataMgr", "QNMSG_PETRECRUIT", "QNMSG_PETGOODBYE", "QNMSG_PETOPTIMIZE", "QNMSG_BATTLEPOWER"});
    getSent();
  }

  static void fill(PetInfo& pet, uint64_t id, uint32_t cfgId, uint32_t degree = 0, uint32_t star = 0) {
    pet.set_mid(id);
    pet.set_mconfid(cfgId);
    pet.set_mlevel(1);
    pet.set_mcomposedegree(degree);
    pet.set_mstartlevel(star);
  }
  void receiveList(const std::vector<std::pair<uint64_t, uint32_t>>& list) {
    receive(CS_MSG_SYNC_PET_LIST, [&](SvrMsgBody& body) {
      // Creates the list even when no pets follow, so that the message then carries an empty list
      // rather than none.
      body.mutable_petlist();
      for (const auto& [id, cfgId] : list) fill(*body.mutable_petlist()->add_pets(), id, cfgId);
    });
  }
  // Keeps the manager's order, which the tests compare as well.
  std::vector<uint64_t> getOwn() const {
    std::vector<uint64_t> ids;
    for (const Quen::QNPetsConfig& pet : pets().getAllPetConfig()) ids.push_back(pet.id);
    return ids;
  }
  static std::vector<uint32_t> kindsOf(const std::vector<Quen::QNPets>& list) {
    std::vector<uint32_t> kinds;
    for (const Quen::QNPets& pet : list) kinds.push_back(pet.cfgId);
    return kinds;
  }

  Listener listener;
};

}  // namespace

TEST_F(Pets, ComeWithTheFirstList) {
  receiveList({{1, 111}, {2, 121}, {3, 221}});
  // Each new pet has its attributes asked for, hence three requests, while the event and the
  // listener call come once for the whole list.
  EXPECT_EQ(getSent(), Ids({CS_MSG_QRY_ROLE, CS_MSG_QRY_ROLE, CS_MSG_QRY_ROLE}));
  EXPECT_EQ(getHeard(), Names({"PetDataMgr"}));
  EXPECT_EQ(listener.times, 1);

  receiveList({{1, 111}});  // a later list adds and renews, and asks for nothing
  EXPECT_EQ(getSent(), Ids());
  EXPECT_EQ(getOwn(), (std::vector<uint64_t>{2, 3, 1}));  // the renewed one is the newest
}

TEST_F(Pets, AreRecruited) {
  // The test plays these answers. The list is among them because the manager asks for it when an
  // answer lacks the pet's record.
  for (const int id : {CS_MSG_CALL_PET, CS_MSG_SYNC_PET_LIST}) server.ignore(id);
  pets().callPets(111);
  // Compares the encoded body, so a changed field number or type in the message shows up here.
  EXPECT_EQ(getSentBody(CS_MSG_CALL_PET), "ba1f02086f");
  getSent();

  // A refusal and an answer without a result both add no pet and post no event, yet the listener
  // is called for each, which makes 2.
  receive(CS_MSG_CALL_PET, [](SvrMsgBody& body) { body.mutable_callpet()->set_mresult(1); });
  receive(CS_MSG_CALL_PET);
  EXPECT_EQ(getHeard(), Names());
  EXPECT_EQ(listener.times, 2);

  receive(CS_MSG_CALL_PET, [](SvrMsgBody& body) {
    body.mutable_callpet()->set_mresult(0);
    fill(*body.mutable_callpet()->mutable_m_pet(), 5, 111);
  });
  EXPECT_EQ(getHeard(), Names({"PetDataMgr", "QNMSG_PETRECRUIT"}));
  EXPECT_EQ(getSent(), Ids({CS_MSG_QRY_ROLE, CS_MSG_SKILL_LIST}));
  EXPECT_TRUE(pets().hasRecruit(111));

  // Without its record: which pet it is must be asked for.
  receive(CS_MSG_CALL_PET, [](SvrMsgBody& body) { body.mutable_callpet()->set_mresult(0); });
  // The request for the list takes the place of the one for the role, because the new pet's id
  // isn't known yet. Until the list comes, the own pets stay as they were.
  EXPECT_EQ(getSent(), Ids({CS_MSG_SYNC_PET_LIST, CS_MSG_SKILL_LIST}));
  EXPECT_EQ(getOwn(), (std::vector<uint64_t>{5}));
}

TEST_F(Pets, AreHatchedOnceWhetherOrNotTheServerTells) {
  for (const int id : {CS_MSG_USE_ITEM, CS_MSG_SYNC_PET_LIST}) server.ignore(id);
  int welcomed = 0;
  // The callback must run once for this pet, although both the answer with its record and the list
  // after it name pet 5.
  pets().hatch(0, 111, [&] { ++welcomed; });
  EXPECT_EQ(getSent(), Ids({CS_MSG_USE_ITEM, CS_MSG_SYNC_PET_LIST}));
  receive(CS_MSG_CALL_PET, [](SvrMsgBody& body) {
    body.mutable_callpet()->set_mresult(0);
    fill(*body.mutable_callpet()->mutable_m_pet(), 5, 111);
  });
  receiveList({{5, 111}});
  EXPECT_EQ(welcomed, 1);

  // This time no CS_MSG_CALL_PET comes. The first list lacks kind 121 and must not count as the
  // hatching; the answer to the used item makes the manager ask again, and only the list with pet
  // 6 runs the callback.
  pets().hatch(1, 121, [&] { ++welcomed; });
  receiveList({{5, 111}});  // was asked for before
  EXPECT_EQ(welcomed, 1);
  getSent();
  receive(CS_MSG_USE_ITEM);
  EXPECT_EQ(getSent(), Ids({CS_MSG_SYNC_PET_LIST})) << "now it has hatched";
  receiveList({{5, 111}, {6, 121}});
  EXPECT_EQ(welcomed, 2);
  getSent();
  receive(CS_MSG_USE_ITEM);
  EXPECT_EQ(getSent(), Ids()) << "of something else";
}

TEST_F(Pets, AreDismissed) {
  receiveList({{1, 111}, {2, 121}});
  getHeard();
  listener.times = 0;
  server.ignore(CS_MSG_DESTROY_PET);  // the test answers
  pets().byePets(2);
  // The answer carries a result but no pet id, so the manager has to remember from byePets(2)
  // which pet is meant.
  const auto answer = [this](uint32_t result) {
    receive(CS_MSG_DESTROY_PET, [=](SvrMsgBody& body) { body.mutable_destroypet()->set_mresult(result); });
  };
  // Neither a refusal nor an answer without a result removes a pet. The wish isn't forgotten
  // either, since the result 0 further down still dismisses pet 2.
  answer(1);
  receive(CS_MSG_DESTROY_PET);
  EXPECT_EQ(getOwn().size(), 2u);
  EXPECT_EQ(getHeard(), Names());
  listener.times = 0;
  answer(0);
  EXPECT_EQ(getOwn(), (std::vector<uint64_t>{1}));
  EXPECT_EQ(getHeard(), Names({"PetDataMgr", "QNMSG_BATTLEPOWER", "QNMSG_PETGOODBYE"}));
  EXPECT_EQ(listener.times, 2);
  // A repeated answer must not cost the role its other pet.
  answer(0);  // twice
  EXPECT_EQ(getOwn(), (std::vector<uint64_t>{1}));
}

TEST_F(Pets, GainStars) {
  receiveList({{1, 111}, {2, 121}});
  getSent();
  getHeard();
  // The compose degree is always 15 here; id, kind and star vary.
  const auto answer = [this](uint64_t id, uint32_t cfgId, uint32_t star) {
    receive(CS_MSG_ADD_PET_COMPOSE_DEGREE, [=](SvrMsgBody& body) {
      fill(*body.mutable_addpetcomposedegreersp()->mutable_pet(), id, cfgId, 15, star);
    });
  };
  answer(1, 121, 2);  // another kind: not this pet
  EXPECT_EQ(getHeard(), Names());
  answer(1, 111, 2);
  EXPECT_EQ(getHeard(), Names({"QNMSG_PETOPTIMIZE"}));
  EXPECT_EQ(getSent(), Ids({CS_MSG_QRY_ROLE}));
  // The flag stays set after the event, and nothing in this test takes it back.
  EXPECT_TRUE(pets().petOptimizePending);
  EXPECT_EQ(pets().getPetComposeDegree(0), 15u);
  EXPECT_EQ(pets().getPetOptimizeStarLevel(0), 2u);
  // The argument's type picks the look-up: uint32_t stands for a config id, uint64_t for the id of
  // a single pet.
  EXPECT_EQ(pets().getPetAttributeById(uint32_t{111}, PET_STAR_FACTOR), "1.1");
  // A star the table doesn't have gives an empty text. This is the largest value, where adding one
  // would wrap round to 0.
  answer(1, 111, UINT32_MAX);
  EXPECT_EQ(pets().getPetAttributeById(uint32_t{111}, PET_STAR_FACTOR), "");
}

TEST_F(Pets, OfOneKindAreToldApartAsFirstAndLast) {
  receive(CS_MSG_SYNC_PET_LIST, [](SvrMsgBody& body) {
    fill(*body.mutable_petlist()->add_pets(), 1, 111, 0, 2);
    fill(*body.mutable_petlist()->add_pets(), 2, 111, 0, 4);
  });
  // With two pets of one kind the look-ups differ: this one takes the first in the list, with star
  // 2, the next one the last, with star 4. They can't stand in for each other.
  EXPECT_EQ(pets().getPetOptimizeStarLevelById(111), 2u);
  EXPECT_EQ(pets().getStarLevelByCfgId(111), 4u);
}

TEST_F(Pets, StandInTheirLists) {
  receiveList({{1, 111}, {2, 131}, {3, 132}, {4, 112}, {5, 1}});  // the last one is of no known kind
  // The called pets come first in the order of the list, then the kinds not called yet. The pet of
  // the unknown kind is left out here, though its id 5 appears among the instance ids below.
  EXPECT_EQ(kindsOf(pets().getAllPets()), (std::vector<uint32_t>{111, 131, 132, 112, 221, 222, 141, 121}));
  EXPECT_EQ(kindsOf(pets().getPetsByOcc(2)), (std::vector<uint32_t>{131, 221}));
  EXPECT_EQ(kindsOf(pets().getStarPet(5, PET_NOT_CALLED)), (std::vector<uint32_t>{221, 222}));
  EXPECT_EQ(pets().getCfgId(2, 4), 121u);
  EXPECT_EQ(pets().getCfgId(0, 8), 0u);
  // getCfgIdByOcc() reads this public field. With 2 it counts in the list {131, 221} from above,
  // so index 1 is 221.
  pets().occupationFilter = 2;
  EXPECT_EQ(pets().getCfgIdByOcc(1), 221u);
  EXPECT_EQ(pets().getAllPetInstanceId(), (std::vector<uint64_t>{1, 2, 3, 4, 5}));
  EXPECT_TRUE(pets().isPetCfgCalled(131));
  EXPECT_FALSE(pets().isPetCfgCalled(222) || pets().isPetCfgCalled(1));
  pets().syncPetInfo(2, 131, 40);
  // There is no pet 9. The kind alone must not lead to pet 2, so its level stays 40 instead of
  // becoming 50.
  pets().syncPetInfo(9, 131, 50);
  EXPECT_EQ(pets().getPetConfigById(2)->level, 40u);

  // By star, the highest config id first; star 0 goes through all groups.
  EXPECT_EQ(pets().getStarPetConfigByIndex(0, 3)->cfgId, 132u);
  EXPECT_EQ(pets().getStarPetConfigByIndex(2, 3), nullptr);
  EXPECT_EQ(pets().getStarPetConfigByIndex(2, 0)->cfgId, 112u);
  // Only four of the five pets are of a known kind, so index 4 is already past the end.
  EXPECT_EQ(pets().getStarPetConfigByIndex(4, 0), nullptr);

  EXPECT_EQ(pets().getPetAttributeById(uint64_t{2}, PET_NAME), "青衣书生");
  EXPECT_EQ(pets().getPetAttributeById(uint64_t{9}, PET_NAME), "");
  EXPECT_EQ(pets().getPetAnimationById(2), "qingyi");
  EXPECT_EQ(pets().getPetIdByOcc(0, 132), 3u);
  EXPECT_EQ(pets().getPetIdByOcc(5, 132), 0u);
  EXPECT_TRUE(PetsMgr::isGreate(221) && !PetsMgr::isGreate(131));
  EXPECT_EQ(PetsMgr::getEegCfgId(131), 5131u);
  EXPECT_EQ(PetsMgr::getEegCfgId(9), 0u);
}

// The bag starts with five pills, a pet's token and its eggs.
TEST_F(Pets, WantPresents) {
  EXPECT_TRUE(pets().isCanRecruitPet(121));   // four pills
  EXPECT_FALSE(pets().isCanRecruitPet(131));  // six, and dew
  EXPECT_FALSE(pets().isCanRecruitPet(9));
  EXPECT_EQ(PetsMgr::getItemAttrByPetId(222, ITEM_ATTR_COUNT), "5/10");
  receive(CS_MSG_CELLS_UPDATE, [](SvrMsgBody& body) {
    CellsUpdateNotify& news = *body.mutable_cellsupdate();
    news.set_roleid(kRole);
    news.set_putitemtopackagetype(PUT_TO_PACKAGE_TYPE_2);
    for (const uint32_t itemId : {2001, 2102}) {  // a second stack of pills, and dew
      PackageCell& cell = *news.add_updatedbagcell();
      // The size already includes the cell just added, so the two cells get the indexes 41 and 42.
      cell.set_cellindex(static_cast<uint32_t>(40 + news.updatedbagcell_size()));
      cell.set_itemnum(99);
      cell.mutable_item()->set_itemtype(ITEM_TYPE_PROPS);
      cell.mutable_item()->mutable_props()->set_confid(itemId);
    }
  });
  EXPECT_TRUE(pets().isCanRecruitPet(131));
  // The count adds up both stacks: 5 pills from the start and 99 new ones.
  EXPECT_EQ(PetsMgr::getItemAttrByPetId(222, ITEM_ATTR_COUNT), "104/10");
  EXPECT_EQ(PetsMgr::getItemAttrByPetId(222, ITEM_ATTR_NAME), "聚灵丹");
  EXPECT_EQ(PetsMgr::getNpcItemIdArray(131), Names({"2001", "2102"}));
  EXPECT_EQ(PetsMgr::getPetColorByPetCfgId(0), (engine::Color3{243, 229, 202}));
  EXPECT_EQ(PetsMgr::getPetColorByPetCfgId(111), (engine::Color3{0, 255, 0}));
  // A token leads to its pet only while that pet isn't there. An item that is no token, such as
  // the pill, gives 0.
  EXPECT_EQ(pets().isCanGetPet(4111), 111u);
  EXPECT_EQ(pets().isCanGetPet(2001), 0u);
  receiveList({{1, 111}});
  EXPECT_EQ(pets().isCanGetPet(4111), 0u);  // is there already
}

// With the practice server's own answers.
TEST_F(Pets, LiveWithTheRole) {
  pets().callPets(111);
  settle();
  ASSERT_EQ(getOwn().size(), 1u);
  // The server chooses the id, so it has to be read from the list.
  const uint64_t pet = getOwn().front();
  QNPackageModel& bag = *model->packageModel;
  EXPECT_EQ(bag.getItemNums(4111), 0u);  // the token is used up
  // A pet also has a record among the roles, found by its own id. The job checked below comes from
  // there.
  roles().ReqSync(pet);
  bag.buyItemsFromNPCShop(2, ITEM_TYPE_EQUIP, 10431, 1);
  settle();
  EXPECT_EQ(roles().getU32RoleAtributeById(pet, ROLE_JOB), 4u);

  // Given the pet's id instead of the role's, the item goes to the pet, as the look-up by master
  // shows.
  bag.useProps(static_cast<uint32_t>(bag.getItemDataByIdAndType(10431, PACKAGE_BAG)->cellIndex), pet);
  settle();
  EXPECT_EQ(bag.getItemByMasterIDAndEquipType(pet, 3)->cfgId, 10431u);

  CltMsg meal;
  AddPetComposeDegreeRqst& eggs = *meal.mutable_msgbody()->mutable_addpetcomposedegreerqst();
  eggs.set_mid(pet);
  eggs.set_mconfid(111);
  for (int i = 0; i < 5; ++i) {
    // The entry has to be added before the next line can reach it by its index. All five entries
    // name the same stack, and each stands for one egg: the degree rises to 5.
    eggs.add_mcomposeprops()->set_confid(5111);
    eggs.mutable_mcomposeprops(i)->set_instid(bag.getItemDataByIdAndType(5111, PACKAGE_BAG)->uniqueId);
  }
  Quen::sendMsg(meal, CS_MSG_ADD_PET_COMPOSE_DEGREE);
  settle();
  EXPECT_EQ(pets().getPetOptimizeStarLevel(0), 1u);
  EXPECT_EQ(pets().getPetComposeDegree(0), 5u);
  EXPECT_EQ(bag.getItemNums(5111), 5u);

  // As others see it. Looking takes nothing from the own pet.
  roles().reqOtherPlayerInfo("阿明");
  roles().reqOtherPlayerPet(kRole, pet);
  settle();
  ASSERT_EQ(roles().m_pOtherPlayers.size(), 2u);
  EXPECT_EQ(bag.getItemDataByIndexAndType(2, PACKAGE_OTHER_PLAYER, 0)->cfgId, 10431u);
  EXPECT_EQ(roles().getSkillCfgId(pet, 1, SKILL_ACTIVE), 41001u);
  // The pet is now known twice, as an own one and as another player's. Clearing the others must
  // leave the own record, so its job can still be read.
  roles().clearOtherPlayerInfo();
  EXPECT_EQ(roles().getU32RoleAtributeById(pet, ROLE_JOB), 4u);

  pets().byePets(pet);
  settle();
  EXPECT_EQ(getOwn().size(), 0u);
  EXPECT_EQ(bag.getItemNums(10431), 1u);  // what it wore is back
  // The record among the roles has to go together with the entry in the pets' list.
  EXPECT_EQ(roles().getQNRoleById(pet), nullptr);
}
