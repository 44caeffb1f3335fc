/*
 * Picks a typed table by the name of its file, opens it from raw bytes or from a property list,
 * and answers look-ups by id, position or text key. A fixed list of kinds pairs each file name
 * with an opening function for its schema, so the rest of the class works through one interface
 * whatever the row type is. Both ways in settle the kind first and the table afterwards, and the
 * look-ups read just these two. A path that matches no kind gives a controller without rows
 * instead of a failure. The cell conversions turn numbers into text and back.
 */
#include "module/PTControl/QNPTController.h"

#include <charconv>
#include <cinttypes>
#include <limits>
#include <variant>

#include "Hub.h"
#include "Pt/ActiveSkill.columns.h"
#include "Pt/AwardBase.columns.h"
#include "Pt/AwardList.columns.h"
#include "Pt/CommCopy.columns.h"
#include "Pt/CopyScene.columns.h"
#include "Pt/EquipAttrConfig.columns.h"
#include "Pt/EquipImproveAttrConfig.columns.h"
#include "Pt/GemAttrConfig.columns.h"
#include "Pt/Monster.columns.h"
#include "Pt/PropsAttrConfig.columns.h"
#include "Pt/RoleAttrConfig.columns.h"
#include "Pt/TaskAttrConfig.columns.h"
#include "Pt/Wash.columns.h"
#include "Pt/heaventower.columns.h"
#include "Pt/teamskill.columns.h"
#include "engine/base/Log.h"
#include "module/PTControl/QNPT.h"

namespace {

using Source = std::variant<const std::string*, const QNDictionary*>;  // the bytes of its file, or a property list

// Each schema gets its own instance of this template, all with one signature, so that a Kind can
// hold a plain pointer to it. Null comes back only for bytes that don't parse; the property list
// has no such way out.
template <class Dict, auto idOf>
std::unique_ptr<QNPTDelegateGetItem> open(Source source, const char* name) {
  auto table = std::make_unique<QNPT<Dict, idOf>>();
  if (const auto* rows = std::get_if<const QNDictionary*>(&source)) {
    table->fill(**rows);
  } else if (!table->parse(*std::get<const std::string*>(source))) {
    return nullptr;
  }
  // The index is built after either way of filling, over the complete rows. The time in the log
  // covers this step alone, not the parsing.
  const int32_t begin = QNModel::millisecondNow();
  table->buildIndex();
  engine::logf("%s::initWithCfg time = %d", name, QNModel::millisecondNow() - begin);
  return table;
}

}  // namespace

// The fifteen tables: their files, their names in the log, how to open them.
struct QNPTController::Kind {
  // Matched with case against the path. It can differ from fileInLog: "equip_attr_config" is
  // logged as "Equips_attr_config.cfg".
  const char* file;  // without its ending
  const char* name;
  const char* idInLog;
  const char* fileInLog;
  std::unique_ptr<QNPTDelegateGetItem> (*open)(Source source, const char* name);
};

// Looks for name plus ending anywhere in the path, and the first hit wins: "xml/Monster.xml" with
// ".xml" finds "Monster". No name in the list ends in another one, so their order doesn't matter
// now; a new name that ends in an older one would have to stand before it.
const QNPTController::Kind* QNPTController::kindOf(const std::string& path, const char* ending) {
  // Static, because the returned pointer is kept in kind_ long after this call.
  static constexpr Kind kinds[] = {
      {"ActiveSkill", "QNPTActiveSkill", "SKILLID", "ActiveSkill.cfg",
       open<ActiveSkillDict, &ActiveSkillItem::skillid>},
      {"AwardBase", "QNPTAwardBase", "BaseID", "AwardBase.cfg", open<AwardBaseDict, &AwardBaseItem::baseid>},
      {"CommCopy", "QNPTCommCopy", "id", "CommCopy.cfg", open<CommCopyDict, &CommCopyItem::id>},
      {"equip_attr_config", "QNPTEquipAttrConfig", "ID", "Equips_attr_config.cfg",
       open<EquipAttrConfigDict, &EquipAttrConfigItem::id>},
      {"props_attr_config", "QNPTPropsAttrConfig", "ID", "props_attr_config.cfg",
       open<PropsAttrConfigDict, &PropsAttrConfigItem::id>},
      {"equip_improve_attr_config", "QNPTEquipImproveAttrConfig", "ID", "Equip_Improve_AttrConfig.cfg",
       open<EquipImproveAttrConfigDict, &EquipImproveAttrConfigItem::id>},
      {"task_attr_config", "QNPTTaskAttrConfig", "task_id", "task_attr_config.cfg",
       open<TaskAttrConfigDict, &TaskAttrConfigItem::task_id>},
      {"role_attr_config", "QNPTRoleAttrConfig", "basicroleid", "role_attr_config.cfg",
       open<RoleAttrConfigDict, &RoleAttrConfigItem::basicroleid>},
      {"CopyScene", "QNPTCopyScene", "ID", "CopyScene.cfg", open<CopySceneDict, &CopySceneItem::id>},
      {"Monster", "QNPTMonster", "ID", "Monster.cfg", open<MonsterDict, &MonsterItem::id>},
      {"gem_attr_config", "QNPTGemAttrConfig", "ID", "Gem_attr_config.cfg",
       open<GemAttrConfigDict, &GemAttrConfigItem::id>},
      {"AwardList", "QNPTAwardList", "ListID", "AwardList.cfg", open<AwardListDict, &AwardListItem::listid>},
      {"Wash", "QNPTWash", "level", "wash.cfg", open<WashDict, &WashItem::level>},
      {"teamskill", "QNPTTeamSkill", "teamskill_id", "teamskill.cfg",
       open<teamskillDict, &teamskillItem::teamskill_id>},
      {"heaventower", "QNPTHeavenTower", "ID", "heaventower.cfg", open<heaventowerDict, &heaventowerItem::id>},
  };
  for (const Kind& kind : kinds) {
    if (path.find(std::string(kind.file) + ending) != std::string::npos) return &kind;
  }
  return nullptr;
}

// The cast keeps numbers up to 2147483647 and wraps those above: 4294967295 becomes "-1".
std::string qnCellText(uint32_t number) { return std::to_string(static_cast<int32_t>(number)); }

std::string qnCellText(float number) {
  // With a sign, the point and six decimals that makes 47 characters, so the conversion can't run
  // out of room and its error code isn't looked at. No zero is written at the end, hence the
  // string is made from two pointers.
  char text[64];  // the largest float has 39 digits before the point
  const auto end = std::to_chars(text, text + sizeof(text), static_cast<double>(number), std::chars_format::fixed, 6);
  return {text, end.ptr};
}

uint32_t qnCellValue(const std::string& text, uint32_t) { return QNTextReader::toUInt(text); }

float qnCellValue(const std::string& text, float) {
  // Casting a double beyond the range of float is undefined, so it is limited first: 1e300 becomes
  // the largest float.
  constexpr double largest = std::numeric_limits<float>::max();
  return static_cast<float>(std::clamp(QNTextReader::toDouble(text), -largest, largest));
}

// Null means that the property list couldn't be read. An unknown name still gives an object, one
// with no rows.
engine::Ptr<QNPTController> QNPTController::createWithDict(const std::string& path) {
  auto table = engine::Ptr<QNPTController>::adopt(new QNPTController);
  table->kind_ = kindOf(path, ".xml");
  if (!table->kind_) return table;  // no typed table: no rows
  const engine::Ptr<QNDictionary> rows = QNDictionary::createWithContentsOfFile(path);
  if (QNModel::breakIf(!rows)) return nullptr;
  table->table_ = table->kind_->open(rows.get(), table->kind_->name);
  return table;
}

engine::Ptr<QNPTController> QNPTController::create(const std::string& path) {
  auto table = engine::Ptr<QNPTController>::adopt(new QNPTController);
  return table->load(path) ? table : nullptr;
}

bool QNPTController::load(const std::string& path) {
  // The old rows go first, so a load that fails leaves an empty table and not the former one. Rows
  // handed out before are gone from here on.
  table_.reset();
  kind_ = kindOf(path, ".cfg");
  // This counts as success although isLoaded() stays false.
  if (!kind_) return true;  // no typed table: no rows
  if (engine::files::exists(path)) {
    // The result tells the reader whether these bytes made a table.
    qnReadTable(path, [this](const std::string& bytes) {
      table_ = kind_->open(&bytes, kind_->name);
      return table_ != nullptr;
    });
  } else {
    QNModel::writeToLogFile("File %s is not exist!", path.c_str());
  }
  // A missing file and bytes that don't parse both end here with table_ still null.
  return !QNModel::breakIf(!table_);
}

// Accepts just the spelling that keyAtIndex produces, so each id has one key. "0" and "12" pass;
// "", "012", "-1" and "12a" don't, nor does "4294967296", which overflows 32 bits.
const QNPTDelegateGetCCString* QNPTController::objectForKey(std::string_view key) const {
  uint32_t id = 0;
  const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), id);
  const bool isId = error == std::errc() && end == key.data() + key.size() && (key.size() == 1 || key.front() != '0');
  return isId ? objectForKey(id) : nullptr;
}

std::string QNPTController::keyAtIndex(unsigned index) const {
  // Without a table count() is 0, so the test on the index also keeps table_ from being used while
  // null.
  return index < count() ? std::to_string(table_->idAtIndex(index)) : std::string();
}

const QNPTDelegateGetCCString* QNPTController::objectAtIndex(unsigned index) const {
  return table_ ? table_->objectAtIndex(index) : nullptr;
}

// Takes whatever number toUInt makes of the key, without the strict check of objectForKey. A miss
// is logged if there is a table; kind_ is set whenever table_ is, so it can be used here.
const QNTextReader* QNPTController::findRow(std::string_view key) const {
  const QNTextReader* row = objectForKey(QNTextReader::toUInt(key));
  if (!row && table_) {
    engine::logf("%s = %s not find in %s", kind_->idInLog, std::string(key).c_str(), kind_->fileInLog);
  }
  return row;
}

bool QNPTController::loadPtInResThread(const std::string& path) { return hub().ptCache->add(path); }

// Doesn't load anything: a path that the cache doesn't have is logged and gives null, which
// callers must expect.
const QNPTController* QNPTController::getPtInCache(const std::string& path) {
  const QNPTController* table = hub().ptCache->get(path);
  if (!table) QNModel::writeToLogFile("Error:getPtInCache %s is Not Find", path.c_str());
  return table;
}
