/*
 * Looks up a row of a configuration table by its key and copies the columns into a record, or
 * gives an empty result when there is no such row. Most lookups go through `neededRow`, which logs
 * a miss; formation levels and copies use `tableRow` directly, as a miss there is not reported by
 * this class. The constructor reads the global values first, because pets need `PercentBase` to
 * scale their factors and roles take over `InitGrowvalue`. Numbered columns count from 1, the
 * arrays they fill from 0.
 */
#include "module/model/QNCfgQryInterface.h"

#include <algorithm>

#include "Hub.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/TableRow.h"

namespace {

constexpr const char* kGlobalParam = "xml/GlobalParam.pbd";
constexpr const char* kNpcFeeling = "xml/NPCFeeling.pbd";
constexpr const char* kPets = "xml/Pets.pbd";
constexpr unsigned kScenesOfCopy = 5;
constexpr unsigned kMonstersOfScene = 5;
constexpr unsigned kCopiesOfList = 15;

// Logs the caller's place when the table or the row is missing.
template <class Key>
const QNTextReader* neededRow(const char* file, const Key& key,
                              std::source_location place = std::source_location::current()) {
  const QNTextReader* row = tableRow(file, key);
  // A default argument is evaluated where the call stands, so `place` is the method that asked for
  // the row and not this helper.
  QNModel::breakIf(!row, place);
  return row;
}

// The column `name` with a number behind it.
std::string numbered(const char* name, size_t number) { return name + std::to_string(number); }

}  // namespace

void QNCfgQryInterface::loadGlobalInitValue() {
  // Read from its file: the hub is being made, and the caches are still empty.
  const auto table = QNPbDictListController::createWithPdbAndHash(kGlobalParam);
  // Each missing piece ends the reading here, and the values not yet read keep their 0. The order
  // therefore matters: `PercentBase` is only reached when both rows before it exist.
  if (QNModel::breakIf(!table)) return;
  const QNTextReader* row = table->getDict("InitGrowvalue");
  if (!row) return;
  globalInitValue_.InitGrowvalue = row->getInt("value");
  row = table->getDict("MaxSkillLevel");
  if (!row) return;
  globalInitValue_.MaxSkillLevel = row->getInt("value");
  row = table->getDict("PercentBase");
  if (!row) return;
  globalInitValue_.PercentBase = row->getFloat("value");
}

// A missing parameter and one with an empty value look the same to the caller: both are an empty
// string.
std::string QNCfgQryInterface::getGlobalValue(const std::string& name) const {
  const QNTextReader* row = neededRow(kGlobalParam, name);
  return row ? row->getString("value") : std::string();
}

// The id comes from the caller and the rest from the row, with factors turned into fractions by
// `PercentBase`. `getStarPetsByLevel` builds its pets through this method too, so a new column
// needs to be read only here.
std::optional<Quen::QNPets> QNCfgQryInterface::getPetsByCfgId(uint32_t petCfgId) const {
  const QNTextReader* row = neededRow(kPets, petCfgId);
  if (!row) return std::nullopt;
  const auto fraction = [&](const std::string& column) {
    // With a `PercentBase` of 100, a cell of 150 becomes 1.5. When the base was not loaded it is
    // 0, and the factor is 0 instead of the result of a division by zero.
    return globalInitValue_.PercentBase > 0 ? row->getFloat(column) / globalInitValue_.PercentBase : 0;
  };

  Quen::QNPets pet;
  pet.cfgId = petCfgId;
  pet.occupation = row->getUInt("Occupation");
  pet.resId = row->getString("resId");
  pet.expFactor = row->getUInt("ExpFactor");
  pet.name = row->getString("name");
  pet.description = row->getString("description");
  pet.aniId = row->getString("aniId");
  pet.icon = "gameUI/npcIcon/" + row->getString("pet_Icon");
  pet.star = row->getInt("Star");
  pet.growLowerFactor = row->getInt("GrowLowerFactor");
  pet.growUpperFactor = row->getInt("GrowUpperFactor");
  pet.attrFactor = fraction("AttrFactor");
  pet.offY = row->getFloat("petOffY");
  pet.fixValue = row->getInt("FixValue");
  pet.juezhaoId = row->getUInt("ASkill3");
  pet.skillId = row->getUInt("ASkill1");
  pet.skillId2 = row->getUInt("ASkill2");
  pet.npcId = row->getUInt("NpcId");
  // Index 0 is the factor before any star level, so `starFactors` needs one entry more than
  // `starPoints`.
  pet.starFactors[0] = pet.attrFactor;
  for (size_t level = 1; level <= pet.starPoints.size(); ++level) {
    pet.starFactors[level] = fraction(numbered("level", level) + "str");
    // Points are kept one place lower than factors: `level1str` goes to `starFactors[1]`, but
    // `level1point` to `starPoints[0]`.
    pet.starPoints[level - 1] = row->getUInt(numbered("level", level) + "point");
  }
  return pet;
}

std::vector<Quen::QNPets> QNCfgQryInterface::getStarPetsByLevel(int star) const {
  std::vector<Quen::QNPets> pets;
  // A star outside 1 to 5 gives an empty list before the table is touched, and so without a log
  // line.
  if (star < 1 || star > 5) return pets;
  const QNPbDictListController* table = QNPbDictListController::getPbdInCache(kPets);
  if (QNModel::breakIf(!table)) return pets;
  for (unsigned i = 0; i < table->count(); ++i) {
    const QNTextReader* row = table->objectAtIndex(i);
    if (!row || row->getInt("Star") != star) continue;
    // The row found by the scan only serves to compare the star. The table's key is text, so it is
    // made a number again and the pet is looked up by it; the result keeps the order of the table.
    if (auto pet = getPetsByCfgId(QNTextReader::toUInt(table->keyAtIndex(i)))) pets.push_back(std::move(*pet));
  }
  return pets;
}

std::optional<Quen::NPCFeelData> QNCfgQryInterface::getNPCFeelData(uint32_t npcFeelId) const {
  const QNDictionary* table = QNDictionary::getDictInCache(kNpcFeeling);
  // A missing table ends up as a missing row, so the one check below covers both cases.
  const QNDictionary* row = table ? table->getDict(npcFeelId) : nullptr;
  if (QNModel::breakIf(!row)) return std::nullopt;

  Quen::NPCFeelData feel;
  feel.feelingId = npcFeelId;
  feel.petId = row->getUInt("PetID");
  feel.itemId1 = row->getUInt("ItemID1");
  feel.itemId2 = row->getUInt("ItemID2");
  feel.itemId3 = row->getUInt("ItemID3");
  feel.feeling = row->getUInt("Feeling");
  feel.topValue = row->getUInt("TopValue");
  QNModel::writeToLogFile("return PET Id: %u ", feel.petId);
  return feel;
}

uint32_t QNCfgQryInterface::getNPCFeelId(uint32_t npcId) const {
  const QNDictionary* table = QNDictionary::getDictInCache("xml/objEventNpcList.pbd");
  // 0 stands for no feeling entry, and is also the answer when the table can't be had.
  return table ? table->getChildUintValueForKey(npcId, "feelingId") : 0;
}

std::string QNCfgQryInterface::getCStringForKey(const QNTextReader* table, const std::string& column) {
  // Takes a null row, so the result of a lookup can be passed in without a check of its own.
  return table ? table->getString(column) : std::string();
}

uint32_t QNCfgQryInterface::getNPCIdByItemID(uint32_t itemId) const {
  // Asking for no item is answered before the table is fetched, so it costs neither a scan nor a
  // log line.
  if (itemId == 0) return 0;
  const QNDictionary* table = QNDictionary::getDictInCache(kNpcFeeling);
  if (QNModel::breakIf(!table)) return 0;
  for (unsigned i = 0; i < table->count(); ++i) {
    const QNDictionary* row = table->objectAtIndex(i);
    if (!row || row->getUInt("ItemID") != itemId) continue;
    const uint32_t petId = row->getUInt("PetID");
    QNModel::writeToLogFile("getNPCIdByItemID return PET Id: %u ", petId);
    return petId;
  }
  return 0;
}

// Uses the role table that the hub holds instead of naming a file. A table that isn't there and an
// unknown id both come back empty, with one log line.
std::optional<Quen::QNRoleData> QNCfgQryInterface::getRoleAttribute(uint32_t roleCfgId) const {
  const QNPTController* table = hub().getRoleDict();
  const QNTextReader* row = table ? table->objectForKey(roleCfgId) : nullptr;
  if (QNModel::breakIf(!row)) return std::nullopt;

  Quen::QNRoleData role;
  role.cfgId = roleCfgId;
  role.expCostToUpgrade = row->getUInt("exp_cost_to_upgrade");
  role.DEX = row->getInt("DEX");
  role.STR = row->getInt("STR");
  role.STA = row->getInt("STA");
  role.SPI = row->getInt("SPI");
  // The same for all roles: it comes from the global values read by the constructor, not from this
  // row.
  role.initGrowValue = globalInitValue_.InitGrowvalue;
  // The default is text because it goes through the same conversion as a cell: a role without this
  // column can place 1 unit.
  role.maxFormationUnitNum = QNTextReader::toInt(row->getCStrWithDefault("max_formation_unit_num", "1"));
  return role;
}

std::optional<Quen::QNSkillData> QNCfgQryInterface::getSkillDataById(uint32_t skillId) const {
  // An id of 0 means no skill and comes back empty without a log line; other unknown ids are
  // logged by `neededRow`.
  if (skillId == 0) return std::nullopt;
  const QNTextReader* row = neededRow("xml/ActiveSkill.cfg", skillId);
  if (!row) return std::nullopt;

  Quen::QNSkillData skill;
  skill.id = skillId;
  skill.iconId = row->getString("icon_id");
  skill.name = row->getString("name");
  skill.occupation = row->getString("Occupation");
  skill.tips = row->getString("tips");
  skill.learnYueli = row->getUInt("LearnYueli");
  skill.isNormalAttack = row->getUInt("IsNormalAttack");
  return skill;
}

QN_SKILL_TYPES QNCfgQryInterface::getSkillEffectById(uint32_t skillId) const {
  const QNTextReader* row = neededRow("xml/ActiveSkill.cfg", skillId);
  // There is no optional here: a missing skill shows as a record whose `skillId` is 0, with all
  // flags false.
  if (!row) return {};

  QN_SKILL_TYPES effect;
  effect.skillId = skillId;
  // Attack and cast are true for exactly 1, so a 2 counts as false. The flags read with `!= 0`
  // take any other number as true.
  effect.isAttack = row->getInt("AttackType") == 1;
  effect.isCast = row->getInt("IsCast") == 1;
  effect.isMove = row->getInt("isMoveSkill") != 0;
  effect.isMultiEffect = row->getInt("isMutilEffectSkill") != 0;
  effect.targetType = row->getInt("TargetType");
  effect.skillPicId = row->getString("skillPicId");
  effect.skillPicPoint = {row->getFloat("skillPicIdX"), row->getFloat("skillPicIY")};
  effect.defPicId = row->getString("defPicId");
  effect.defPicPoint = {row->getFloat("defPicIdX"), row->getFloat("defPicIdY")};
  effect.isUnderRole = row->getInt("isUnderRole") != 0;
  return effect;
}

std::optional<Quen::QNJobData> QNCfgQryInterface::getJobDataWithType(int job) const {
  const QNTextReader* row = neededRow("xml/RoleSkill.pbd", std::to_string(job));
  if (!row) return std::nullopt;
  // Filled by position, so the order must match the members of `QNJobData`. `ASkill1` becomes the
  // first entry of a list, and the last member starts empty.
  return Quen::QNJobData{job, row->getUInt("ASkill3"), {row->getUInt("ASkill1")}, {}};
}

std::optional<QNTrainData> QNCfgQryInterface::getTrainDataByLv(int level) const {
  const QNTextReader* row = neededRow("xml/Train.pbd", std::to_string(level));
  if (!row) return std::nullopt;

  QNTrainData train{level, row->getInt("Factor"), {}};
  // The size of `details` decides how many groups of columns are read. None is skipped when its
  // cells are empty, so an entry's index stays its column number less 1: `VIPLevel1` belongs to
  // `details[0]`.
  for (size_t i = 0; i < train.details.size(); ++i) {
    train.details[i] = {row->getInt(numbered("VIPLevel", i + 1)), row->getInt(numbered("ConsumeCopper", i + 1)),
                        row->getInt(numbered("ConsumeGold", i + 1)), row->getInt(numbered("FloorType", i + 1)),
                        row->getString(numbered("TrainName", i + 1))};
  }
  return train;
}

std::optional<Quen::QNFormationAttr> QNCfgQryInterface::getFormationDataByLv(int level) const {
  const QNTextReader* row = tableRow("xml/formation_attr_config.pbd", std::to_string(level));
  if (!row) return std::nullopt;  // beyond the highest level

  Quen::QNFormationAttr formation;
  formation.frontBuffType = row->getInt("buff_attr_type1");
  formation.frontBuffValue = row->getInt("buff_attr_value1");
  formation.middleBuffValue = row->getInt("buff_attr_value2A");
  formation.backBuffType = row->getInt("buff_attr_type3");
  formation.backBuffValue = row->getInt("buff_attr_value3");
  formation.upgradeCopper = row->getInt("cost_copper_to_upgrade");
  formation.upgradeYueli = row->getInt("cost_yueli_to_upgrade");
  formation.upgradeItemId = row->getInt("id_cost_props1_to_upgrade");
  formation.upgradeItemCount = row->getInt("num_cost_props1_to_upgrade");
  for (const std::string item : {"props1", "props2"}) {
    // The first item is also held in `upgradeItemId` and `upgradeItemCount`; this collection has
    // both, by id. An id of 0 means that the slot asks for nothing and adds no entry.
    const uint32_t id = row->getUInt("id_cost_" + item + "_to_upgrade");
    if (id != 0) formation.upgradeItems[id] = row->getInt("num_cost_" + item + "_to_upgrade");
  }
  return formation;
}

std::optional<Quen::ComCopyData> QNCfgQryInterface::getComCopyDataById(uint32_t copyId) const {
  const QNTextReader* row = tableRow("xml/CommCopy.cfg", copyId);
  if (!row) return std::nullopt;

  Quen::ComCopyData copy;
  for (unsigned i = 1; i <= kScenesOfCopy; ++i) {
    const uint32_t sceneId = row->getUInt(numbered("SceneID", i));
    // The first 0 ends the list, so scenes must stand without gaps: with 7, 0 and 9 in the first
    // three columns, only 7 is kept. At most `kScenesOfCopy` columns are read.
    if (sceneId == 0) break;
    copy.scenes.push_back({sceneId, row->getFloat(numbered("bxp", i)), row->getFloat(numbered("byp", i))});
  }
  copy.id = copyId;
  copy.preId = row->getUInt("PreID");
  copy.taskId = row->getUInt("TaskID");
  copy.bgImage = row->getString("bgImage");
  copy.text = row->getString("text");
  copy.dropId = row->getUInt("DropID1");
  copy.textNum = row->getInt("textnum");
  copy.itemImage = row->getString("itemImage");
  copy.useTili = row->getInt("use_tili");
  copy.posX = row->getUInt("pos_x");
  copy.posY = row->getUInt("pos_y");
  return copy;
}

std::optional<Quen::QNCopySceneData> QNCfgQryInterface::getCopySceneDataById(uint32_t sceneId) const {
  const QNTextReader* row = neededRow("xml/CopyScene.cfg", sceneId);
  if (!row) return std::nullopt;

  Quen::QNCopySceneData scene{sceneId, row->getString("bgImage"), row->getString("sceneImage"), {}};
  for (unsigned i = 1; i <= kMonstersOfScene; ++i) {
    const uint32_t monsterId = row->getUInt(numbered("MstID", i));
    // As with the scenes of a copy, monsters must fill the columns from the first on, since those
    // behind a 0 are not read.
    if (monsterId == 0) break;
    scene.monsterIds.push_back(monsterId);
  }
  return scene;
}

std::optional<Quen::QNCopyListData> QNCfgQryInterface::getCopyListDataById(uint32_t listId) const {
  const QNTextReader* row = neededRow("xml/CopyList.pbd", listId);
  if (!row) return std::nullopt;
  // Exported from a spreadsheet, these two may have decimals.
  const auto listNumber = [&](const char* column) {
    // Converting a double that doesn't fit is undefined, so it is limited first: -3 gives 0, 12.7
    // gives 12 and 5000000000 gives 4294967295. The order in `std::max` matters: it returns its
    // first argument when the comparison with "nan" is false.
    return static_cast<uint32_t>(std::min(std::max(0.0, row->getDouble(column)), 4294967295.0));  // 0 for "nan"
  };

  Quen::QNCopyListData list{
      listId, listNumber("pre_list"), listNumber("aft_list"), row->getString("text"), row->getString("bgImage"), {}};
  for (unsigned i = 1; i <= kCopiesOfList; ++i) {
    const std::string copyId = row->getString(numbered("CopyID", i));
    // The text is tested and not the number, so only an empty cell ends the list; a cell with "0"
    // would be added as the id 0.
    if (copyId.empty()) break;
    list.copyIds.push_back(QNTextReader::toUInt(copyId));
  }
  return list;
}

std::optional<Quen::QNMonsterData> QNCfgQryInterface::getMonsterDataById(uint32_t monsterId) const {
  // The hub finds the row, so this method doesn't depend on which file a monster stands in.
  const QNTextReader* row = hub().getMonsterDictById(monsterId);
  if (QNModel::breakIf(!row)) return std::nullopt;
  return Quen::QNMonsterData{monsterId, row->getString("monsterName"), row->getString("Level"),
                             row->getString("monsterImag"), row->getInt("monsterOffY")};
}

std::optional<BattleRollData> QNCfgQryInterface::getBattleRollData(uint32_t rollId) const {
  const QNTextReader* row = neededRow("xml/BattleRoll.pbd", rollId);
  if (!row) return std::nullopt;
  BattleRollData roll{rollId, {}};
  for (size_t i = 0; i < roll.cards.size(); ++i) {
    // `cards[0]` is made from `ID1`, `Type1` and `Count1`. The size of `cards` sets the number of
    // groups, and each is read even when its cells are empty, so a card keeps its place.
    roll.cards[i] = {row->getUInt(numbered("ID", i + 1)), row->getUInt(numbered("Type", i + 1)),
                     row->getUInt(numbered("Count", i + 1))};
  }
  return roll;
}
