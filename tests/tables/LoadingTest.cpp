/*
 * Runs the loading job on the worker while the test steps frames, and checks how the caches and
 * the hub come out of it. Files are written first, then loaded, and initSelectedRole lets the hub
 * take its tables from the caches. The central rule is that a table object stays where it is: a
 * later load fills an empty one in place, so pointers taken earlier remain good. Damaged or absent
 * files still count as finished steps.
 */
#include "Pt/Monster.pb.h"
#include "Pt/QNPbDict.pb.h"
#include "TablesTest.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNThreadPool.h"

using Loading = TablesTest;

namespace {

// Rows carry just an id and a name derived from it, so id 2 is named 妖2.
std::string monsters(std::initializer_list<uint32_t> ids) {
  MonsterDict table;
  for (const uint32_t id : ids) {
    MonsterItem* row = table.add_elements();
    row->set_id(id);
    row->set_monstername("妖" + std::to_string(id));
  }
  return table.SerializeAsString();
}

// Builds one row, key 7, whose value is a nested dictionary with the single cell name.
std::string pets(const std::string& name) {
  QNPbDict table;
  QNPbElement* row = table.add_elements();
  row->set_key("7");
  QNPbElement* cell = row->mutable_value()->add_elements();
  cell->set_key("name");
  cell->set_text(name);
  return table.SerializeAsString();
}

}  // namespace

TEST_F(Loading, FillsTheCachesInFortyStepsWhileFramesRun) {
  QNModel* model = makeModel();
  EXPECT_FALSE(model->areFilesDamaged());
  EXPECT_EQ(model->getLoadingCount(), 0);
  loadTables();
  EXPECT_EQ(model->getLoadingCount(), 40);
  EXPECT_EQ(model->getLoadingDone(), 40);
  EXPECT_EQ(logged("could not be loaded"), 0u);
  // The three caches together hold 28 + 10 + 2 = 40 tables, the same number as the steps.
  EXPECT_EQ(model->pbdController->count(), 28u);
  EXPECT_EQ(model->ptCache->count(), 10u);
  EXPECT_EQ(model->dictionaryController->count(), 2u);

  // The next login goes the same way: all steps, nothing read again, everybody's pointers stay good.
  const QNPTController* table = QNPTController::getPtInCache("xml/Monster.cfg");
  loadTables();
  EXPECT_EQ(model->getLoadingDone(), 40);
  EXPECT_EQ(QNPTController::getPtInCache("xml/Monster.cfg"), table);
  // The log was not emptied between the two loads, so a count of 1 covers both and shows that the
  // second did not read the file again.
  EXPECT_EQ(logged("QNPTMonster::initWithCfg time"), 1u);
}

TEST_F(Loading, SurvivesDamagedFilesAndFillsThemLater) {
  const std::string whole = monsters({1, 2, 3});
  // The lengths of the second and the last entry are given because both hold zero bytes; without a
  // length the text would end at the first zero.
  const struct {
    const char* what;
    std::string bytes;
  } damages[] = {
      {"nothing", ""},
      {"nine bytes", std::string(9, '\0')},
      {"cut in the middle", whole.substr(0, whole.size() / 2 + 1)},
      {"noise", std::string("\xff\x13\x37\x00\xde\xad\xbe\xef\x99\x42\x18", 11)},
  };
  QNModel* model = makeModel();
  // These outlive the loop on purpose: after the whole files are loaded, the pointers of the last
  // damaged round must show the new rows.
  const QNPTController* monsterTable = nullptr;
  const QNPbDictListController* petTable = nullptr;
  for (const auto& damage : damages) {
    SCOPED_TRACE(damage.what);
    // Each round counts its own messages. The errors appear again every time, so a table left
    // empty by one load is tried again by the next.
    forgetLog();
    const std::string monsterPath = write("xml/Monster.cfg", damage.bytes);
    const std::string petPath = write("xml/Pets.pbd", damage.bytes);
    loadTables();
    EXPECT_EQ(model->getLoadingDone(), 40);
    EXPECT_EQ(logged("initWithPdb :" + monsterPath + " load error"), 1u);
    EXPECT_EQ(logged("initWithPdb :" + petPath + " load error"), 1u);
    EXPECT_EQ(logged("could not be loaded: xml/Monster.cfg xml/Pets.pbd"), 1u);

    monsterTable = QNPTController::getPtInCache("xml/Monster.cfg");
    ASSERT_TRUE(monsterTable);
    // A damaged file leaves a table without rows, not a null pointer, and nothing of the cut file
    // may show up as a row. Lookups then answer null, 0 or an empty text.
    EXPECT_EQ(monsterTable->count(), 0u);
    EXPECT_EQ(monsterTable->objectForKey(1), nullptr);
    EXPECT_EQ(monsterTable->getChildUintValueForKey(1, "Level"), 0u);
    petTable = QNPbDictListController::getPbdInCache("xml/Pets.pbd");
    ASSERT_TRUE(petTable);
    EXPECT_EQ(petTable->count(), 0u);
    EXPECT_EQ(petTable->getDict(7), nullptr);
    EXPECT_EQ(petTable->keyAtIndex(0), "");
  }
  model->initSelectedRole();  // the hub keeps the empty table ...

  write("xml/Monster.cfg", whole);
  write("xml/Pets.pbd", pets("小竹灵"));
  loadTables();
  EXPECT_EQ(model->getMonsterDict(), monsterTable);
  ASSERT_TRUE(model->getMonsterDictById(2));  // ... and it has its rows now
  EXPECT_EQ(model->getMonsterDictById(2)->getString("monsterName"), "妖2");
  EXPECT_EQ(petTable->getChildCCStringValueForKey(7, "name"), "小竹灵");
}

TEST_F(Loading, HubWithoutAnyFileSaysSoAndStillAnswers) {
  QNModel* model = makeModelAlone();
  EXPECT_TRUE(model->areFilesDamaged());
  EXPECT_EQ(model->getString("tips"), "");
  // With no text for the code the answer shows the code itself in hexadecimal, here filled up with
  // a zero to five digits.
  EXPECT_EQ(model->getTextByErrorCode(0x1001), "server error code = 0X01001");
  EXPECT_EQ(model->getRoleDict(), nullptr);
  EXPECT_EQ(model->getStageDicByKey(11), nullptr);
  EXPECT_EQ(model->getStageObjListDict("11"), nullptr);
  EXPECT_EQ(model->getMonsterDictById(1), nullptr);
  EXPECT_EQ(model->roleModel->getPicName(), "");
  const QNCfgQryInterface* query = model->getCfgQryInterface();
  EXPECT_EQ(query->getGlobalInitValue().PercentBase, 0);
  EXPECT_FALSE(query->getPetsByCfgId(111));
  EXPECT_FALSE(query->getRoleAttribute(111));
  EXPECT_EQ(query->getNPCIdByItemID(4111), 0u);
  // Absent files do not hold the loading up: all 40 steps are still reported as done.
  loadTables();
  EXPECT_EQ(model->getLoadingDone(), 40);

  // A file that comes later fills the table that the hub took when there was none.
  model->initSelectedRole();
  write("xml/Monster.cfg", monsters({1, 2}));
  loadTables();
  EXPECT_TRUE(model->getMonsterDictById(2));
}

TEST_F(Loading, StopsInTheMiddle) {
  makeModel();
  const auto job = std::make_shared<QNThreadRunning>([] { QNGlobal::model()->initResThreadLoading(); });
  g_threadPool.MyAddJob(job);
  // No frame is stepped after the job was handed over, so the hub may be deleted while the job
  // waits or runs. The delete has to return all the same and leave no hub behind.
  QNGlobal::deleteModel();
  EXPECT_EQ(QNGlobal::model(), nullptr);
}

TEST_F(Loading, RoleManagersComeAndGoOnce) {
  QNModel* model = makeModel();
  loadTables();
  model->deInitSelectedRole();  // nothing to free yet
  model->firstEntryBatchSent = true;
  EXPECT_TRUE(model->initSelectedRole());
  // Setting up the role's managers also resets this flag. The second call answers false because
  // they already exist.
  EXPECT_FALSE(model->firstEntryBatchSent);
  EXPECT_FALSE(model->initSelectedRole());
  model->setNextSceneId(11);
  model->deInitSelectedRole();
  EXPECT_FALSE(model->roleDataReady);
  EXPECT_EQ(model->getNextSceneId(), 0);
  // The tables outlast the role's managers, so after the clean-up the hub still answers them and a
  // new set-up succeeds.
  EXPECT_TRUE(model->getMonsterDict());
  EXPECT_TRUE(model->initSelectedRole());
}
