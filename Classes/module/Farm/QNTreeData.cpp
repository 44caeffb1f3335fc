/*
 * Sends the farm's requests and keeps the copy of the tree that the server's answers describe. A
 * request changes nothing here; level and fruits change in processRsp, which ends each answer it
 * accepts by renewing the HUD's number of free slots and then the panel, if it is open. A fruit's
 * place in the vector is its slot and also the index a treatment is sent with, so the server's
 * order must be kept.
 */
#include "module/Farm/QNTreeData.h"

#include <algorithm>

#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/Farm/QNTree.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/time/QNTime.h"

using namespace Quen::Msg;

namespace {

// The server sends the seconds that are left. They become a moment, which stays right while the
// fruit is stored: 600 left at server time 5000 give a ripeAt of 5600.
QNFruitInfo toFruit(const FruitInfo& info) {
  return {info.fruittype(), info.fruitstate(), QNTime::getServerTime() + info.ripeleavetime()};
}

QNTree* findPanel() { return hud::find<QNTree>(panelTags::kFarm); }

}  // namespace

// --- requests

void QNTreeData::reqAllTreeInfo() { Quen::JustSendTheMsg(CS_MSG_FARM_INFO_QRY); }

void QNTreeData::reqNewFruit(uint32_t fruitType) {
  CltMsg request;
  request.mutable_msgbody()->mutable_createnewfruit()->set_fruittype(fruitType);
  Quen::sendMsg(request, CS_MSG_CREATE_NEW_FRUIT);
}

void QNTreeData::reqOperateFruit(uint32_t fruitIndex, uint32_t state) {
  CltMsg request;
  BeginWaterFertRqst& treatment = *request.mutable_msgbody()->mutable_beginwaterfertrqst();
  treatment.set_fruitidx(fruitIndex);
  treatment.set_fruitstate(state);
  Quen::sendMsg(request, CS_MSG_WATER_FERT);
}

void QNTreeData::gainAllFruit() { Quen::JustSendTheMsg(CS_MSG_PICK_FRUIT); }

void QNTreeData::upGradeTree() { Quen::JustSendTheMsg(CS_MSG_UPGRADE_TREE); }

// --- answers

void QNTreeData::processRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  if (id == CS_MSG_FARM_INFO_QRY && body.has_plyfarminforsp()) {
    level_ = body.plyfarminforsp().treelevel();
    takeFruits(body.plyfarminforsp().info());
  } else if (id == CS_MSG_CREATE_NEW_FRUIT && body.fruitoperatersp().has_info()) {
    // The new fruit takes the slot after the last one. The panel drops its selection here, before
    // updateUI below draws it again.
    fruits_.push_back(toFruit(body.fruitoperatersp().info()));
    if (QNTree* panel = findPanel()) panel->resetLayer();
  } else if (id == CS_MSG_WATER_FERT && body.fruitoperatersp().has_info()) {
    const uint32_t index = body.fruitoperatersp().fruitidx();
    // The index comes from the answer, so one past the end of the list is ignored.
    if (index < fruits_.size()) fruits_[index] = toFruit(body.fruitoperatersp().info());
  } else if (id == CS_MSG_PICK_FRUIT && body.has_pickfruitrsp()) {
    takeFruits(body.pickfruitrsp().info());
    const auto& awards = body.pickfruitrsp().items();
    if (QNTree* panel = findPanel()) panel->showPickAward({awards.begin(), awards.end()});
  } else if (id == CS_MSG_UPGRADE_TREE && body.has_upgradetreersp()) {
    level_ = body.upgradetreersp().treelevel();
  } else {
    return;
  }
  showFreeSlots();
  if (QNTree* panel = findPanel()) panel->updateUI();
}

void QNTreeData::takeFruits(const google::protobuf::RepeatedPtrField<FruitInfo>& fruits) {
  fruits_.clear();
  for (const FruitInfo& info : fruits) fruits_.push_back(toFruit(info));
}

void QNTreeData::showFreeSlots() const {
  // At level 4 with one fruit the icon shows 3. The inner min keeps the unsigned subtraction from
  // wrapping when there are more fruits than slots.
  const size_t slots = std::min<size_t>(level_, QNTree::kSlots);
  QNLayout::setOnMenuIconNum(featureSteps::kFarm, static_cast<int>(slots - std::min(slots, fruits_.size())));
}

int64_t QNTreeData::getMinRipeTime() const {
  const auto first = std::ranges::min_element(fruits_, {}, &QNFruitInfo::ripeAt);
  return first == fruits_.end() ? 0 : first->ripeAt - QNTime::getServerTime();
}
