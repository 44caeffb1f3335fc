// How `QNRolePropertyMgr` trains a unit: the server rolls new values, and the player keeps them or rolls again.

#include "Hub.h"
#include "QNPbController.h"
#include "module/common/text/QNFormat.h"
#include "module/common/widgets/QNPercent.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace Quen::Msg;

namespace {

// Both answers of the server pass through this test, so `m_trainCur` and `m_trainWill` get nothing
// but these three, the same ones `getTrainMaxValue` has limits for.
bool canBeTrained(uint32_t attribute) {
  return attribute == ROLE_STR || attribute == ROLE_STA || attribute == ROLE_SPI;
}

// An empty text means that no value is known, while "0" is a real value, such as a roll that
// changes nothing.
std::string textOf(const std::map<int, int32_t>& values, int attribute) {
  const auto found = values.find(attribute);
  return found == values.end() ? std::string() : std::to_string(found->second);
}

}  // namespace

// --- requests

void QNRolePropertyMgr::reqTrainning(uint32_t type) {
  CltMsg request;
  TrainRqst& train = *request.mutable_msgbody()->mutable_train();
  train.set_roleid(getCurrentInstanceId());
  train.set_type(type);
  Quen::sendMsg(request, CS_MSG_TRAIN);
  // The changes of the last roll no longer count once a new one is asked for; until the answer
  // comes, `getTrainWillValue` gives empty texts.
  m_trainWill.clear();
}

void QNRolePropertyMgr::saveTrainning() {
  // The player may turn to another unit before the answer arrives, so `trainingSaved` goes by this
  // id and not by the current one.
  savedRoleId_ = getCurrentInstanceId();
  CltMsg request;
  request.mutable_msgbody()->mutable_savetrain()->set_roleid(savedRoleId_);
  Quen::sendMsg(request, CS_MSG_SAVE_TRAIN);
}

void QNRolePropertyMgr::cancelTriannig() { Quen::JustSendTheMsg(CS_MSG_CANCEL_TRAIN); }

void QNRolePropertyMgr::syncTrainAttr() {
  CltMsg request;
  request.mutable_msgbody()->mutable_qrytrain()->set_roleid(getCurrentInstanceId());
  Quen::sendMsg(request, CS_MSG_QRY_TRAIN);
}

// --- what the server says

// In place of the values of whoever was asked about before.
void QNRolePropertyMgr::takeTrained(const TrainRsp& trained) {
  m_trainCur.clear();
  for (const OneAttr& one : trained.attrs()) {
    if (canBeTrained(one.attrtype())) m_trainCur[static_cast<int>(one.attrtype())] = one.attrvalue();
  }
}

// The server sends whole values, but what is stored are the differences from `m_trainCur`: with
// 120 kept and 133 rolled the change is 13, with 110 rolled it is -10. The kept values must
// therefore be there before the roll is taken.
void QNRolePropertyMgr::rollTraining(const TrainRsp& roll) {
  size_t recorded = 0;
  QNRoleConfig::TrainResults results{};
  for (const OneAttr& one : roll.attrs()) {
    if (!canBeTrained(one.attrtype())) continue;
    const int attribute = static_cast<int>(one.attrtype());
    // Signed, so that a roll below the kept value gives a negative change. An attribute that has
    // no kept value counts from 0, and its whole roll is the change.
    const int64_t kept = m_trainCur.contains(attribute) ? m_trainCur.at(attribute) : 0;
    const int32_t change = static_cast<int32_t>(one.attrvalue() - kept);
    m_trainWill[attribute] = change;
    // The array has a fixed size. What doesn't fit is still in `m_trainWill`, only not in the
    // role's record, and places left over stay zero.
    if (recorded < results.size()) results[recorded++] = {attribute, change};
  }
  // The role may have gone while the answer was on its way; then only `m_trainWill` has the roll.
  if (const auto role = m_pDicRoles.find(m_trainRoleId); role != m_pDicRoles.end())
    role->second->lastTraining = results;
}

// Only now that the roll is kept: had the server refused, the player could try again.
void QNRolePropertyMgr::trainingSaved() {
  m_trainWill.clear();
  // Taking the id also resets it, so one saved roll clears the record of one role.
  const auto role = m_pDicRoles.find(std::exchange(savedRoleId_, 0));
  if (role != m_pDicRoles.end()) role->second->lastTraining = {};
  // The kept values have changed on the server, and the next roll is measured against them. This
  // asks for the unit that is current now, which need not be the one just saved.
  syncTrainAttr();
}

// --- the values

std::string QNRolePropertyMgr::getTrainWillValue(EROLEATTRIBUTE attribute) const {
  return textOf(m_trainWill, attribute);
}

std::string QNRolePropertyMgr::getTarinCurVlaue(EROLEATTRIBUTE attribute) const {
  return textOf(m_trainCur, attribute);
}

// The limit is the starting value times the training factor for the unit's level, and for an own
// pet also times the factor of its stars. With a start of 50, a training factor of 3 and a star
// factor of 1.5 it is 225.
std::string QNRolePropertyMgr::getTrainMaxValue(EROLEATTRIBUTE attribute) const {
  const uint64_t id = getCurrentInstanceId();
  const auto training = tables().getTrainDataByLv(static_cast<int>(getU32RoleAtributeById(id, ROLE_LEVEL)));
  const auto row = findRow(id);
  if (!training || !row) return "";

  auto factor = static_cast<float>(QNPercent::fraction(training->factor, tables().getGlobalInitValue().PercentBase));
  const Quen::QNPetsConfig* pet = isLoggedInRole(id) ? nullptr : findOwnPet(id);
  const auto kind = pet ? tables().getPetsByCfgId(pet->cfgId) : std::nullopt;
  // A star level beyond the list leaves the factor as it is, as for the logged in role, which has
  // no stars.
  if (kind && pet->starLevel < kind->starFactors.size()) factor *= kind->starFactors[pet->starLevel];

  const auto limit = [factor](int32_t start) {
    return std::to_string(QNPercent::whole<int32_t>(static_cast<float>(start) * factor));
  };
  if (attribute == ROLE_STR) return limit(row->STR);
  if (attribute == ROLE_STA) return limit(row->STA);
  if (attribute == ROLE_SPI) return limit(row->SPI);
  return "";
}

// `floor` counts the details of the unit's level from 0. A cost of zero is left out: with 500
// copper and no gold the text is the name followed by 500.
std::string QNRolePropertyMgr::getTrainTypeString(int floor) const {
  const uint32_t level = getU32RoleAtributeById(getCurrentInstanceId(), ROLE_LEVEL);
  const auto training = tables().getTrainDataByLv(static_cast<int>(level));
  if (!training || floor < 0 || floor >= static_cast<int>(training->details.size())) return "";
  const QNTrainDetail& detail = training->details[floor];
  std::string text = detail.name;
  if (detail.consumeCopper) text += std::to_string(detail.consumeCopper);
  if (detail.consumeGold) text += std::to_string(detail.consumeGold);
  return text;
}

// Works for a kind the player doesn't own, since it needs only the tables. Each value is
// multiplied by growth and by the kind's factor, and the fixed value is added last: 40 with a
// growth of 0.75, a factor of 2 and a fixed value of 5 gives 65.
std::string QNRolePropertyMgr::getPetStartAttributeByCfgId(uint32_t cfgId, EROLEATTRIBUTE attribute) {
  const auto pet = tables().getPetsByCfgId(cfgId);
  const auto row = pet ? findRow(1, static_cast<int>(pet->occupation), 1) : std::nullopt;
  if (!row) return "";
  const double base = tables().getGlobalInitValue().PercentBase;
  const double growth = QNPercent::fraction(row->initGrowValue, base) * QNPercent::fraction(pet->growLowerFactor, base);
  const auto start = [&](int32_t value) {
    return std::to_string(QNPercent::whole<int32_t>(value * growth * pet->attrFactor + pet->fixValue));
  };
  switch (attribute) {
    case ROLE_STR:
      return start(row->STR);
    case ROLE_STA:
      return start(row->STA);
    case ROLE_SPI:
      return start(row->SPI);
    case ROLE_DEX:
      return start(row->DEX);
    case ROLE_GROWTH:
      // The growth is given as the bare multiplier, without the kind's factor and fixed value.
      return QNFormat::toString(growth);
    default:
      return "";
  }
}
