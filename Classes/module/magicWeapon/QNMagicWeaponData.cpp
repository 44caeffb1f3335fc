/*
 * Keeps the weapon's id, experience and remaining gold refinings as the server last reported them,
 * together with the table of weapon rows. The two requests only send a message and change no
 * field. processRsp() takes the answer and then posts kChanged for whoever shows the weapon.
 */
#include "module/magicWeapon/QNMagicWeaponData.h"

#include <algorithm>

#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNLayout.h"
#include "module/model/QNPbDictListController.h"

using namespace Quen::Msg;

QNMagicWeaponData::QNMagicWeaponData() : table_(QNPbDictListController::createWithPdbAndHash("xml/Hallows.pbd")) {}
QNMagicWeaponData::~QNMagicWeaponData() = default;

void QNMagicWeaponData::reqMagicWeaponData() { Quen::JustSendTheMsg(CS_MSG_FAIRY_WEAPON_INFO); }

void QNMagicWeaponData::reqRefineWeapon(RefineType type) {
  CltMsg request;
  request.mutable_msgbody()->mutable_worshipfairyweapon()->set_type(type);
  Quen::sendMsg(request, CS_MSG_WORSHIP_FAIRY_WEAPON);
}

void QNMagicWeaponData::processRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  // Both messages carry the same part; anything else leaves the fields untouched.
  if ((id != CS_MSG_FAIRY_WEAPON_INFO && id != CS_MSG_4003) || !message.getBody().has_fwinfo()) return;
  const FairyWeaponInfo& weapon = message.getBody().fwinfo();
  weaponId_ = weapon.fwid();
  exp_ = weapon.exp();
  setGoldRegine(weapon.yuanbaonum());
  // Posted last, so that observers read three new values and no mixture.
  engine::notifications::post(kChanged);
}

void QNMagicWeaponData::setGoldRegine(int count) {
  // A negative count becomes 0, which is the value the panel tests for.
  goldRefines_ = std::max(count, 0);
  QNLayout::setOnMenuIconNum(featureSteps::kMagicWeapon, goldRefines_);
}

const QNTextReader* QNMagicWeaponData::findRow(int weaponId) const {
  return table_ && weaponId > 0 ? table_->getDict(static_cast<uint32_t>(weaponId)) : nullptr;
}
