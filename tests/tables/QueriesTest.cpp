/*
 * Asks the typed queries for rows of the practice pack and compares the fields with literal
 * values, so a change to the pack's data has to be carried over to here. Where one table refers to
 * another, the tests follow the ids from row to row. Each group also asks for something that is
 * not there, because the answers to a miss differ: an empty optional, a null pointer, 0, an empty
 * text or a value whose id is 0.
 */
#include "TablesTest.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/QNRoleModel.h"

// The typed queries on the practice pack, with the caches filled.
class Queries : public TablesTest {
 protected:
  // The order matters: loading needs the hub, and the hub takes its tables from the filled caches
  // in initSelectedRole. The log is emptied last, so that a test counts just its own lines.
  Queries() {
    makeModel();
    loadTables();
    QNGlobal::model()->initSelectedRole();
    forgetLog();
  }
  const QNCfgQryInterface& query() { return *QNGlobal::model()->getCfgQryInterface(); }
};

TEST_F(Queries, Pets) {
  const auto pet = query().getPetsByCfgId(221);
  ASSERT_TRUE(pet);
  EXPECT_EQ(pet->cfgId, 221u);
  EXPECT_EQ(pet->name, "剑侍红绫");
  EXPECT_EQ(pet->star, 5);
  EXPECT_EQ(pet->icon, "gameUI/npcIcon/hongling.png");
  EXPECT_FLOAT_EQ(pet->attrFactor, 1.2f);  // 12000 of 10000
  EXPECT_FLOAT_EQ(pet->starFactors[0], 1.2f);
  EXPECT_FLOAT_EQ(pet->starFactors[5], 1.55f);
  EXPECT_EQ(pet->starPoints[0], 20u);
  EXPECT_EQ(pet->starPoints[4], 400u);
  EXPECT_EQ(pet->getJuezhaoName(), "漫天流火");
  EXPECT_EQ(pet->getSkillName(), "灵火");
  EXPECT_FALSE(query().getPetsByCfgId(999));
  // The log was empty when the test began, so this one line comes from the miss on 999; the
  // successful queries above reported nothing.
  EXPECT_EQ(logged("QN_BREAK_IF Classes/module/model/QNCfgQryInterface.cpp,__LINE__ = "), 1u);

  const auto three = query().getStarPetsByLevel(3);
  ASSERT_EQ(three.size(), 2u);
  EXPECT_EQ(three[0].cfgId, 131u);  // in the order of the table
  EXPECT_EQ(three[1].cfgId, 132u);
  // Levels without pets, below and above the stars in use, give an empty list and no error value.
  EXPECT_TRUE(query().getStarPetsByLevel(0).empty());
  EXPECT_TRUE(query().getStarPetsByLevel(6).empty());

  const auto feel = query().getNPCFeelData(222);
  ASSERT_TRUE(feel);
  EXPECT_EQ(feel->petId, 222u);
  EXPECT_EQ(feel->itemId1, 2001u);
  EXPECT_EQ(feel->itemId2, 2102u);
  EXPECT_EQ(feel->feeling, 10u);
  EXPECT_EQ(feel->topValue, 100u);
  EXPECT_FALSE(query().getNPCFeelData(1));
  EXPECT_EQ(query().getNPCIdByItemID(4222), 222u);  // only the last row has it
  EXPECT_EQ(query().getNPCIdByItemID(1), 0u);
  // 0 also stands for "no such pet" in the answer, so asking for item 0 must not hit a row just
  // because one of its item cells is empty.
  EXPECT_EQ(query().getNPCIdByItemID(0), 0u);
}

TEST_F(Queries, RolesAndSkills) {
  for (uint32_t job = 1; job <= 4; ++job) {
    for (const uint32_t sex : {1, 2}) {
      // The id is built from level, job and sex: job 3 with sex 2 is 132 at level 1 and 232 at
      // level 2. The upgrade cost has to rise from the one to the other.
      const auto first = query().getRoleAttribute(100 + job * 10 + sex);
      const auto next = query().getRoleAttribute(200 + job * 10 + sex);
      ASSERT_TRUE(first && next);
      EXPECT_EQ(first->expCostToUpgrade, 100u);
      EXPECT_GT(next->expCostToUpgrade, first->expCostToUpgrade);
      EXPECT_EQ(first->initGrowValue, 19000);
      EXPECT_EQ(first->maxFormationUnitNum, 1);
    }
    const auto skills = query().getJobDataWithType(static_cast<int>(job));
    ASSERT_TRUE(skills);
    // Skill ids begin with the job: for job 2 this is 2 * 10000 + 3001 = 23001, the skill whose
    // effect is checked further down.
    EXPECT_EQ(skills->uniqueSkillId, job * 10000 + 3001);
    EXPECT_EQ(skills->getASkill1Id(0), job * 10000 + 1001);
    // A place without a skill answers 0.
    EXPECT_EQ(skills->getASkill1Id(1), 0u);
    EXPECT_TRUE(query().getSkillDataById(skills->uniqueSkillId));
  }
  // By the scheme above this would be job 9 with sex 5, which has no row.
  EXPECT_FALSE(query().getRoleAttribute(195));
  EXPECT_FALSE(query().getJobDataWithType(-1));

  forgetLog();
  EXPECT_FALSE(query().getSkillDataById(0));
  // Every line contains the empty text, so this counts all lines: asking for skill 0 has to stay
  // silent.
  EXPECT_EQ(logged(""), 0u);
  EXPECT_FALSE(query().getSkillDataById(11));  // not even what 11001 is a level of
  const auto skill = query().getSkillDataById(13002);
  ASSERT_TRUE(skill);
  EXPECT_EQ(skill->name, "瞬影绝杀");
  EXPECT_EQ(skill->occupation, "1");
  EXPECT_EQ(skill->learnYueli, 200u);
  EXPECT_EQ(skill->isNormalAttack, 2u);

  const QN_SKILL_TYPES effect = query().getSkillEffectById(23001);
  EXPECT_EQ(effect.skillId, 23001u);
  EXPECT_TRUE(!effect.isAttack && effect.isCast && effect.isMultiEffect);
  EXPECT_FALSE(effect.isMove || effect.isUnderRole);
  // The extra parentheses keep the macro from taking the comma between the braces as the start of
  // another argument.
  EXPECT_EQ(effect.skillPicPoint, (engine::Vec2{0.5f, 0.25f}));
  EXPECT_EQ(effect.defPicId, "hitFire");
  // This query returns a plain value and no optional, so a skillId of 0 is how a caller recognises
  // a miss.
  EXPECT_EQ(query().getSkillEffectById(5).skillId, 0u);

  const auto train = query().getTrainDataByLv(2);
  ASSERT_TRUE(train);
  EXPECT_EQ(train->factor, 2200);
  EXPECT_EQ(train->details[1].consumeCopper, 600);
  EXPECT_EQ(train->details[4].name, "天劫");
  EXPECT_EQ(train->details[4].vipLevel, 5);
  EXPECT_FALSE(query().getTrainDataByLv(0));

  const auto formation = query().getFormationDataByLv(3);
  ASSERT_TRUE(formation);
  EXPECT_EQ(formation->frontBuffType, 12);
  EXPECT_EQ(formation->backBuffValue, 54);
  EXPECT_EQ(formation->upgradeItems, (std::map<uint32_t, int32_t>{{2104, 1}, {1000011, 3}}));
  // Level 1 asks for one item where level 3 asks for two; the map holds only as many entries as
  // the row has items.
  EXPECT_EQ(query().getFormationDataByLv(1)->upgradeItems.size(), 1u);
  EXPECT_FALSE(query().getFormationDataByLv(99));
}

// Follows one chain through the tables: copy 11006005 leads to three scenes, the last of these to
// its monsters, and the first monster, 10015, is then asked for by its id.
TEST_F(Queries, CopiesAndBattles) {
  const auto copy = query().getComCopyDataById(11006005);
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->preId, 11006004u);
  EXPECT_EQ(copy->text, "大王寨");
  EXPECT_EQ(copy->useTili, 8);
  ASSERT_EQ(copy->scenes.size(), 3u);
  EXPECT_EQ(copy->scenes[1].sceneId, 1052u);
  EXPECT_EQ(copy->scenes[1].x, 560);
  EXPECT_FALSE(query().getComCopyDataById(1));

  const auto scene = query().getCopySceneDataById(copy->scenes[2].sceneId);
  ASSERT_TRUE(scene);
  // 10002 stands there twice and must stay so: the list keeps order and repetitions, one entry for
  // each monster of the scene.
  EXPECT_EQ(scene->monsterIds, (std::vector<uint32_t>{10015, 10002, 10002}));
  EXPECT_FALSE(query().getCopySceneDataById(0));

  const auto monster = query().getMonsterDataById(10015);
  ASSERT_TRUE(monster);
  EXPECT_EQ(monster->name, "山大王");
  EXPECT_EQ(monster->level, "8");
  EXPECT_EQ(monster->image, "shandawang");
  EXPECT_EQ(monster->offY, 12);
  EXPECT_FALSE(query().getMonsterDataById(4));

  const auto list = query().getCopyListDataById(11);
  ASSERT_TRUE(list);
  // The first id is one digit shorter than the others, and that is no slip: the CommCopy table has
  // a row 1006001.
  EXPECT_EQ(list->copyIds, (std::vector<uint32_t>{1006001, 11006002, 11006003, 11006004, 11006005}));
  EXPECT_EQ(list->nextList, 12u);
  EXPECT_FALSE(query().getCopyListDataById(3));

  const auto roll = query().getBattleRollData(2);
  ASSERT_TRUE(roll);
  EXPECT_EQ(roll->getAttrbute(EBattleRollData::ID, 4), 3121u);
  EXPECT_EQ(roll->getAttrbute(EBattleRollData::Count, 4), 2u);
  EXPECT_EQ(roll->getAttrbute(EBattleRollData::Count, 5), 0u);
  EXPECT_FALSE(query().getBattleRollData(0));

  EXPECT_EQ(query().getGlobalValue("KaiFuHuoDongTime"), "7");
  EXPECT_EQ(query().getGlobalValue("nothing"), "");
}

TEST_F(Queries, AwardListsLeadToAwards) {
  const QNPTController* lists = QNPTController::getPtInCache("xml/AwardList.cfg");
  const QNPTController* bundles = QNPTController::getPtInCache("xml/AwardBase.cfg");
  ASSERT_TRUE(lists && bundles);
  for (unsigned i = 0; i < lists->count(); ++i) {
    const auto* list = lists->objectAtIndex(i);
    for (unsigned n = 1; n <= list->getUInt("Num"); ++n) {
      // Columns are numbered from 1, so Num = 2 reads ID1 and ID2. The ID2 of list 1001, for
      // example, is 101, and that is a row of AwardBase. A missing bundle answers 0 for Num just
      // as an empty one does, so the single check catches both.
      const uint32_t id = list->getUInt("ID" + std::to_string(n));
      EXPECT_GT(bundles->getChildUintValueForKey(id, "Num"), 0u) << "list " << lists->keyAtIndex(i) << ": " << id;
    }
  }
}

TEST_F(Queries, HowRolesLook) {
  QNRoleModel& roles = *QNGlobal::model()->roleModel;
  EXPECT_TRUE(roles.centerLinkValid);
  EXPECT_EQ(roles.getPicName(), "");  // nobody logged in
  Quen::Msg::RoleQryRsp role;
  role.set_sex(2);
  role.set_job(3);
  role.set_level(12);
  roles.setRoleData(role);
  EXPECT_EQ(roles.getPicName(), "nvPoJun");
  EXPECT_EQ(roles.getBattlePicName(), "nvPoJunBattle");
  EXPECT_EQ(roles.getCurrRoleNameOffY(), 4);
  EXPECT_EQ(roles.getCurrBattleOffY(), 10);
  // A level far above the table must still give a picture, the same one as level 12 here, and no
  // empty name.
  role.set_level(UINT32_MAX);  // the server may know more levels than the table
  roles.setRoleData(role);
  EXPECT_EQ(roles.getPicName(), "nvPoJun");
  EXPECT_EQ(roles.getBattlePicName(), "nvPoJunBattle");
  EXPECT_EQ(roles.getCurrRoleOffY(), 10);
  EXPECT_EQ(roles.getRolePicId(5, true, 1), "");
  EXPECT_EQ(roles.getOffY(1, true, 199), 0);
}

TEST_F(Queries, StagesAndTexts) {
  const QNModel* model = QNGlobal::model();
  const QNDictionary* stage = model->getStageDicByKey(12);
  ASSERT_TRUE(stage);
  // The stage's object holds only a reference: its stageObjId is the key of a second table, and
  // that one has the name.
  const QNDictionary* object = stage->getDict(1200002);
  ASSERT_TRUE(object);
  EXPECT_EQ(model->getStageObjListDict(object->getString("stageObjId"))->getString("name"), "白镇长");
  EXPECT_EQ(model->getStageDicByKey(0), nullptr);  // the version is no stage
  EXPECT_EQ(model->getStageDicByKey(99), nullptr);

  EXPECT_EQ(model->getString("tips"), "提示");
  EXPECT_STREQ(model->getCString("no such key"), "");
  // A null key gets a fixed text, unlike an unknown key, which gives an empty one.
  EXPECT_STREQ(model->getCString(nullptr), "getCString: NO KEY");
  EXPECT_EQ(model->getTextByErrorCode(0x100A), "元宝不足。");
  EXPECT_EQ(model->getTextByErrorCode(5), "internal error");  // no text for players
  // Six digits need no filling up, so 0x1C0011 is printed whole and in small letters.
  EXPECT_EQ(model->getTextByErrorCode(0x1C0011), "server error code = 0X1c0011");
}
