#include "module/PTControl/QNPTController.h"

#include <charconv>
#include <cinttypes>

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
#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/base/Log.h"
#include "module/PTControl/QNPT.h"

namespace {

template <class Dict, auto idOf>
std::unique_ptr<QNPTDelegateGetItem> open(const std::string& bytes, const char* name) {
  auto table = std::make_unique<QNPT<Dict, idOf>>();
  if (!table->parse(bytes)) return nullptr;
  const int32_t begin = QNModel::millisecondNow();
  table->buildIndex();
  engine::logf("%s::initWithCfg time = %d", name, QNModel::millisecondNow() - begin);
  return table;
}

}  // namespace

// The fifteen tables: their files, their names in the log, how to open them.
struct QNPTController::Kind {
  const char* file;
  const char* name;
  const char* idInLog;
  const char* fileInLog;
  std::unique_ptr<QNPTDelegateGetItem> (*open)(const std::string& bytes, const char* name);
};

const QNPTController::Kind* QNPTController::kindOf(const std::string& path) {
  static constexpr Kind kinds[] = {
      {"ActiveSkill.cfg", "QNPTActiveSkill", "SKILLID", "ActiveSkill.cfg",
       open<ActiveSkillDict, &ActiveSkillItem::skillid>},
      {"AwardBase.cfg", "QNPTAwardBase", "BaseID", "AwardBase.cfg", open<AwardBaseDict, &AwardBaseItem::baseid>},
      {"CommCopy.cfg", "QNPTCommCopy", "id", "CommCopy.cfg", open<CommCopyDict, &CommCopyItem::id>},
      {"equip_attr_config.cfg", "QNPTEquipAttrConfig", "ID", "Equips_attr_config.cfg",
       open<EquipAttrConfigDict, &EquipAttrConfigItem::id>},
      {"props_attr_config.cfg", "QNPTPropsAttrConfig", "ID", "props_attr_config.cfg",
       open<PropsAttrConfigDict, &PropsAttrConfigItem::id>},
      {"equip_improve_attr_config.cfg", "QNPTEquipImproveAttrConfig", "ID", "Equip_Improve_AttrConfig.cfg",
       open<EquipImproveAttrConfigDict, &EquipImproveAttrConfigItem::id>},
      {"task_attr_config.cfg", "QNPTTaskAttrConfig", "task_id", "task_attr_config.cfg",
       open<TaskAttrConfigDict, &TaskAttrConfigItem::task_id>},
      {"role_attr_config.cfg", "QNPTRoleAttrConfig", "basicroleid", "role_attr_config.cfg",
       open<RoleAttrConfigDict, &RoleAttrConfigItem::basicroleid>},
      {"CopyScene.cfg", "QNPTCopyScene", "ID", "CopyScene.cfg", open<CopySceneDict, &CopySceneItem::id>},
      {"Monster.cfg", "QNPTMonster", "ID", "Monster.cfg", open<MonsterDict, &MonsterItem::id>},
      {"gem_attr_config.cfg", "QNPTGemAttrConfig", "ID", "Gem_attr_config.cfg",
       open<GemAttrConfigDict, &GemAttrConfigItem::id>},
      {"AwardList.cfg", "QNPTAwardList", "ListID", "AwardList.cfg", open<AwardListDict, &AwardListItem::listid>},
      {"Wash.cfg", "QNPTWash", "level", "wash.cfg", open<WashDict, &WashItem::level>},
      {"teamskill.cfg", "QNPTTeamSkill", "teamskill_id", "teamskill.cfg",
       open<teamskillDict, &teamskillItem::teamskill_id>},
      {"heaventower.cfg", "QNPTHeavenTower", "ID", "heaventower.cfg", open<heaventowerDict, &heaventowerItem::id>},
  };
  for (const Kind& kind : kinds) {
    if (path.find(kind.file) != std::string::npos) return &kind;
  }
  return nullptr;
}

std::string qnCellText(uint32_t number) { return std::to_string(static_cast<int32_t>(number)); }

std::string qnCellText(float number) {
  char text[64];  // the largest float has 39 digits before the point
  const auto end = std::to_chars(text, text + sizeof(text), static_cast<double>(number), std::chars_format::fixed, 6);
  return {text, end.ptr};
}

engine::Ptr<QNPTController> QNPTController::create(const std::string& path) {
  auto table = engine::Ptr<QNPTController>::adopt(new QNPTController);
  return table->load(path) ? table : nullptr;
}

bool QNPTController::load(const std::string& path) {
  table_.reset();
  kind_ = kindOf(path);
  if (!kind_) return true;  // no typed table: no rows
  if (engine::files::exists(path)) {
    qnReadTable(path, [this](const std::string& bytes) {
      table_ = kind_->open(bytes, kind_->name);
      return table_ != nullptr;
    });
  } else {
    QNModel::writeToLogFile("File %s is not exist!", path.c_str());
  }
  return !QNModel::breakIf(!table_);
}

const QNPTDelegateGetCCString* QNPTController::objectForKey(std::string_view key) const {
  uint32_t id = 0;
  const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), id);
  const bool isId = error == std::errc() && end == key.data() + key.size() && (key.size() == 1 || key.front() != '0');
  return isId ? objectForKey(id) : nullptr;
}

std::string QNPTController::keyAtIndex(unsigned index) const {
  return index < count() ? std::to_string(table_->idAtIndex(index)) : std::string();
}

const QNPTDelegateGetCCString* QNPTController::objectAtIndex(unsigned index) const {
  return table_ ? table_->objectAtIndex(index) : nullptr;
}

const QNTextReader* QNPTController::findRow(std::string_view key) const {
  const QNTextReader* row = objectForKey(QNTextReader::toUInt(key));
  if (!row && table_) {
    engine::logf("%s = %s not find in %s", kind_->idInLog, std::string(key).c_str(), kind_->fileInLog);
  }
  return row;
}

bool QNPTController::loadPtInResThread(const std::string& path) { return QNGlobal::model()->ptCache->add(path); }

const QNPTController* QNPTController::getPtInCache(const std::string& path) {
  const QNPTController* table = QNGlobal::model()->ptCache->get(path);
  if (!table) QNModel::writeToLogFile("Error:getPtInCache %s is Not Find", path.c_str());
  return table;
}
