/*
 * Keeps the client's copy of the formation and changes it when the server answers. The request
 * methods fill a message and send it; processRsp() matches an answer by id and body, updates the
 * lists and raises the flag that the panel polls. A unit is in standing_ or bench_ but not in
 * both, because addRoleOnFormation() and addRoleOnBench() take it out of the other list. The
 * answer to FormationQry() rebuilds lists, open places and level, while those to single moves
 * alter just the units they name.
 */
#include "module/battle/lineup/LineUpMgr.h"

#include <algorithm>
#include <limits>

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/role/pets/PetsMgr.h"

using namespace Quen::Msg;
using Quen::QNRoleFormation;

namespace {

bool holds(const LineUpMgr::Units& units, uint64_t unitId) {
  return std::ranges::find(units, unitId, &QNRoleFormation::id) != units.end();
}

void remove(LineUpMgr::Units& units, uint64_t unitId) {
  std::erase_if(units, [unitId](const QNRoleFormation& unit) { return unit.id == unitId; });
}

// The argument is unsigned, so the bench's -1 arrives as 4294967295 and fails just as 9 does.
bool isPosition(uint32_t position) { return position < QNRoleFormation::kPositions; }

}  // namespace

// --- requests

void LineUpMgr::FormationQry() { Quen::JustSendTheMsg(CS_MSG_FORMATION_QRY); }
void LineUpMgr::FormationUpgrade() { Quen::JustSendTheMsg(CS_MSG_FORMATION_UPGRADE); }

void LineUpMgr::PetOnFormation(uint64_t unitId, uint32_t position) {
  CltMsg request;
  AddPartnerToFormationRqst& wish = *request.mutable_msgbody()->mutable_addpartnertoformation();
  wish.set_partnerid(unitId);
  wish.set_positionindex(position);
  Quen::sendMsg(request, CS_MSG_ADD_PARTNER_TO_FORMATION);
}

// Only the place is sent, so it has to be the one where the server has the unit.
void LineUpMgr::PetOffFormation(uint64_t /*unitId*/, uint32_t position) {
  CltMsg request;
  request.mutable_msgbody()->mutable_removepartnerfromformation()->set_positionindex(position);
  Quen::sendMsg(request, CS_MSG_REMOVE_PARTNER_FROM_FORMATION);
}

void LineUpMgr::DragInFormation(uint32_t from, uint32_t to) {
  CltMsg request;
  DragBetweenPositionsRqst& wish = *request.mutable_msgbody()->mutable_dragbetweenpositions();
  wish.set_srcpositionindex(from);
  wish.set_dstpositionindex(to);
  Quen::sendMsg(request, CS_MSG_DRAG_BETWEEN_POSITIONS);
}

// --- answers

void LineUpMgr::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  const int id = message.getMsgId();
  if (id == CS_MSG_FORMATION_QRY && body.has_formationqry()) {
    takeFormation(body.formationqry());
  } else if (id == CS_MSG_FORMATION_UPGRADE && body.has_formationupgrade()) {
    // Raised at once, so the new level shows before the query's answer, which then sets it
    // outright.
    if (level_ < std::numeric_limits<int32_t>::max()) ++level_;
    upgraded_ = true;
    FormationQry();  // the answer doesn't name the new places
  } else if (id == CS_MSG_ADD_PARTNER_TO_FORMATION && body.has_addpartnertoformation()) {
    const RolePositionInfo& place = body.addpartnertoformation().positioninfo();
    // A unit that isn't on the bench is passed over, so a repeated answer doesn't move one that
    // already stands.
    if (holds(bench_, place.masterid())) addRoleOnFormation(place.masterid(), place.position());
    engine::notifications::post(news::kBattlePower);
  } else if (id == CS_MSG_REMOVE_PARTNER_FROM_FORMATION && body.has_removepartnerfromformation()) {
    const uint64_t unitId = body.removepartnerfromformation().positioninfo().masterid();
    if (isOnFormation(unitId)) addRoleOnBench(unitId);
    engine::notifications::post(news::kBattlePower);
  } else if (id == CS_MSG_DRAG_BETWEEN_POSITIONS && body.has_dragbetweenpositions()) {
    // An exchange has to name both units, since addRoleOnFormation() leaves another unit at the
    // position where it is: 7 to 4 and 8 to 1 are two entries.
    for (const RolePositionInfo& place : body.dragbetweenpositions().positioninfo()) {
      addRoleOnFormation(place.masterid(), place.position());
    }
  } else {
    return;
  }
  needUpdate();
}

void LineUpMgr::takeFormation(const FormationQryRsp& formation) {
  standing_.clear();
  bench_.clear();
  opened_.clear();
  // The bench is filled before the places are read. The other way round, addRoleOnBench() would
  // take the standing pets out of the formation again.
  for (const uint64_t id : pets().getAllPetInstanceId()) addRoleOnBench(id);
  level_ = static_cast<int32_t>(formation.formationlevel());
  for (const RolePositionInfo& place : formation.positioninfo()) {
    // A place is open even when its unit id is 0; addRoleOnFormation() then puts nobody there.
    if (isPosition(place.position())) opened_.insert(static_cast<int32_t>(place.position()));
    addRoleOnFormation(place.masterid(), place.position());
  }
  engine::notifications::post(news::kBattlePower);
  openMenu();
}

// The formation's button may have waited for somebody to stand in it.
void LineUpMgr::openMenu() {
  QNMenuManager& menus = hudButtons();
  uint32_t type = MENU_EMPTY;
  const uint32_t slot = QNMenuManager::getMenuIndexByGuidesStep(featureSteps::kLineUp, type);
  const QNMenuManager::Slots& bottom = menus.getMenu(MENU_BOTTOM);
  if (slot >= bottom.size()) return;
  // The row is rebuilt only while the button's slot is empty or there are no pets.
  if (bottom[slot] == MENU_EMPTY || pets().getAllPetConfig().empty()) {
    menus.setOpenMenuArray(tasks().finishedMainOrder);
  }
}

void LineUpMgr::addRoleOnFormation(uint64_t unitId, uint32_t position) {
  if (unitId == 0 || !isPosition(position)) return;
  remove(bench_, unitId);
  // The unit's earlier entry goes first, so a move within the formation doesn't leave it on two
  // places.
  remove(standing_, unitId);
  standing_.push_back({unitId, static_cast<int32_t>(position)});
}

void LineUpMgr::addRoleOnBench(uint64_t unitId) {
  remove(standing_, unitId);
  // A pet already on the bench keeps its seat; one that comes back from the formation goes to the
  // end.
  if (!holds(bench_, unitId)) bench_.push_back({unitId, QNRoleFormation::kBench});
}

// --- what is known

bool LineUpMgr::isOnFormation(uint64_t unitId) const { return holds(standing_, unitId); }

uint64_t LineUpMgr::getUnitAt(int32_t position) const {
  const auto unit = std::ranges::find(standing_, position, &QNRoleFormation::position);
  // 0 can't be mistaken for a unit, since addRoleOnFormation() refuses that id.
  return unit == standing_.end() ? 0 : unit->id;
}

int32_t LineUpMgr::getFormationAttrByType(EFormationData type) const {
  const auto row = tables().getFormationDataByLv(level_);
  if (!row) return 0;
  // The order has to match EFormationData, whose values are the index: FORMATION_UPGRADE_COPPER is
  // 5 and reads upgradeCopper.
  const int32_t fields[] = {row->frontBuffType, row->frontBuffValue, row->middleBuffValue,
                            row->backBuffType,  row->backBuffValue,  row->upgradeCopper,
                            row->upgradeYueli,  row->upgradeItemId,  row->upgradeItemCount};
  return type >= 0 && type < std::ssize(fields) ? fields[type] : 0;
}

std::string LineUpMgr::getAddTypeText(int type) {
  return type == 0 ? say("formationHP") : type == 2 ? say("formationDex") : "";
}

std::string LineUpMgr::getItemTextByFormationLv(int level) {
  const auto row = tables().getFormationDataByLv(level);
  if (!row) return "";
  std::string text;
  for (const auto& [itemId, count] : row->upgradeItems) {
    // The entries follow each other without a separator: two of A and one of B give "AX2BX1".
    text += items().getItemNameById(ITEM_TYPE_PROPS, itemId) + "X" + std::to_string(count);
  }
  return text;
}
