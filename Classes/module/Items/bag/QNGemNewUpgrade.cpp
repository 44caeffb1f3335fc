/*
 * Merges a stack of gems and shows the result once the wheel's time is over. The gem is remembered
 * by its bag cell in source_; upgrade checks it, and the request carries that cell. The frame
 * update collects the answer into resultGemId_, and a timer started with the wheel draws it, so
 * neither the answer nor the animation has to come first. The static functions at the end read the
 * gem table, whose ids differ from item ids: an item's row leads there through its "gemID".
 */
#include "module/Items/bag/QNGemNewUpgrade.h"

#include <utility>

#include "Hub.h"
#include "PanelTags.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace itemUse;
using namespace Quen::Msg;

namespace {

enum Widgets { kWheel = 124, kEffectHolder = 126 };

constexpr int kPriority = 80;
// Both point at the upgrade button and are hidden together when a merge passes its first checks;
// kClosePointer then takes over at the close button.
constexpr GuidePointer kUpgradePointers[] = {{2013, 500}, {92013, 500}};
constexpr GuidePointer kClosePointer{2014, 500};

// Null both when the table is not there and when it has no such id, so each caller needs its own
// fallback.
const QNTextReader* gemRow(uint32_t id) {
  const QNPTController* gems = QNGemNewUpgrade::getGemDict();
  return gems ? gems->objectForKey(id) : nullptr;
}

}  // namespace

QNGemNewUpgrade* QNGemNewUpgrade::get() { return hud::find<QNGemNewUpgrade>(panelTags::kGemUpgrade); }

bool QNGemNewUpgrade::init() {
  if (!load("panelkit/baoshishengji.json", Fit::Window, kLayoutTag, 100)) return false;
  setButtons({{kClose, &QNGemNewUpgrade::close}, {kUpgrade, &QNGemNewUpgrade::upgrade}});
  QNMenuItem* button = getButton(kUpgrade);
  if (QNModel::breakIf(!button)) return false;
  button->setNotifuction(CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE);
  for (const GuidePointer& pointer : kUpgradePointers) pointer.showIfBegun(this, button);
  notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, &QNGemNewUpgrade::RefeashGemInfo});
  // Answers are polled in update, so without this a merge would never show its result.
  scheduleUpdate();
  return setModal(kPriority, kClose);
}

void QNGemNewUpgrade::close() {
  if (QNBagController* bag = QNBagController::get()) bag->slideBack();
  QNPanel::close();
}

// --- the gems that go in

void QNGemNewUpgrade::setItemIndex(int32_t cell) {
  // The cell is tried in a local first: an empty cell or another kind of item leaves the earlier
  // gem in place, while a new gem replaces it and clears the old result.
  const PickedItem item(static_cast<uint32_t>(cell), PACKAGE_BAG);
  if (!item.find() || item.find()->propsType != PROPS_GEM) return;
  source_ = item;
  showGem(kSourceSlot, source_.cfgId);
  RefeashGemInfo();
  cleanDesGemInfo();
}

const QNTextReader* QNGemNewUpgrade::getSourceGemRow() const {
  const QNTextReader* item = source_.getRow();
  return item ? gemRow(item->getUInt("gemID")) : nullptr;
}

// Runs when a gem is put in and again whenever items change. The row and the cell are looked up
// separately: if the row is known but the cell no longer holds the item, the owned number is 0
// while need and cost stay visible.
void QNGemNewUpgrade::RefeashGemInfo() {
  const QNTextReader* gem = getSourceGemRow();
  if (!gem) return;
  setNumber(kOwned, source_.find() ? items().getItemNums(source_.cfgId) : 0);
  setText(kNeeded, QNFormat::text(say("fenshu"), gem->getUInt("shengji_gem_num")));
  setText(kCost, say("fushu") + std::to_string(gem->getUInt("shengji_cost_num")));
}

Node* QNGemNewUpgrade::showGem(int slot, uint32_t cfgId) {
  Sprite* icon = QNQualityIcon::CreateIconWithQualityByID(cfgId, ITEM_TYPE_PROPS);
  QNQualityIcon::AddQualityIconByIdAndType(icon, cfgId, ITEM_TYPE_PROPS, this);
  put(slot, icon, kIcon);
  return icon;
}

// --- merging

void QNGemNewUpgrade::upgrade() {
  // One merge at a time: a second press while the request is pending would restart the wheel and
  // send the same cell again.
  if (Quen::isPending(CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE)) return;
  const QNTextReader* gem = getSourceGemRow();
  if (!gem || !source_.find()) return;
  // Owned gems are counted by item id, not read from the one cell. With 3 needed and 2 owned the
  // notice appears and nothing is sent.
  if (items().getItemNums(source_.cfgId) < gem->getUInt("shengji_gem_num")) {
    const std::string name = source_.getRow()->getString("name");
    return notice::showText(QNFormat::text(say("notenoughgem"), name));
  }
  // The pointers change before copper is checked, so the guide moves on to the close button even
  // if the player is offered copper instead of a merge.
  for (const GuidePointer& pointer : kUpgradePointers) pointer.hide(this);
  kClosePointer.showIfBegun(this, getButton(kClose));
  if (ownRole::number(ROLE_COPPER) < gem->getUInt("shengji_cost_num")) return offerCopper();
  reqUpgradeGem();
}

void QNGemNewUpgrade::reqUpgradeGem() {
  // Zero means that no answer has come. It must be cleared before the timer starts, or an earlier
  // gem could be shown for this merge.
  resultGemId_ = 0;
  circleYuan();
  cleanDesGemInfo();
  CltMsg request;
  request.mutable_msgbody()->mutable_upgradegemlevelfrompackagerqst()->set_cellindex(source_.index);
  Quen::sendMsg(request, CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE);
}

// The light's animation sets the length of everything: the wheel makes its three turns (1080
// degrees) in that time, and the result is first looked for when it has passed. Without a light
// the time stays 0.
void QNGemNewUpgrade::circleYuan() {
  float seconds = 0;
  Widget* holder = getWidget(kEffectHolder);
  if (QNCommonObject* light = holder ? QNCommonObject::create("gemUpgrade", "gameUI/gem") : nullptr) {
    light->setFps(12);
    seconds = light->playDefaultAni(true);
    light->setPosition(holder->getContentSize().width / 2 - 47, holder->getContentSize().height / 2 + 10);
    holder->addChild(light);
  }
  if (Widget* wheel = getWidget(kWheel)) {
    wheel->stopAllActions();
    wheel->runAction(actions::rotateTo(seconds, 1080));
  }
  schedule(&QNGemNewUpgrade::showDesGemInfo, seconds);
}

void QNGemNewUpgrade::update(float /*seconds*/) {
  const auto answers = hub().pbController->globalRecevieList({CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE});
  for (const auto& answer : answers) processRsp(*answer);
}

void QNGemNewUpgrade::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  // This is an item id, not one of the gem table: showGem uses it as the configuration id of a
  // prop.
  if (body.has_upgradegemlevelfrompackagersp()) resultGemId_ = body.upgradegemlevelfrompackagersp().confid();
}

void QNGemNewUpgrade::showDesGemInfo() {
  // The timer is left running here, so a late answer is still found at a later call.
  if (resultGemId_ == 0) return;
  unschedule(&QNGemNewUpgrade::showDesGemInfo);
  // Taking the id out sets it back to 0. The light is placed on the icon, not on the panel, so it
  // belongs to this one result.
  Node* icon = showGem(kResultSlot, std::exchange(resultGemId_, 0));
  QNParts::centre(icon, QNCommonObject::createLoop("itemLight", "gameUI/common", 24), kNoTag, 1);
}

// --- the gem table

const QNPTController* QNGemNewUpgrade::getGemDict() { return QNPTController::getPtInCache("xml/gem_attr_config.cfg"); }

std::string QNGemNewUpgrade::getGemNameLabelString(uint32_t id) {
  const QNTextReader* gem = gemRow(id);
  return gem ? gem->getString("name") : "";
}

uint32_t QNGemNewUpgrade::getGemColorById(uint32_t id) {
  const QNTextReader* gem = gemRow(id);
  if (!gem) QNModel::writeToLogFile("getGemColorById error %s", id == 0 ? "11111" : "22222");
  const uint32_t color = gem ? gem->getUInt("color") : 0;
  // A colour of 4 stays 4, while 0, 5 or an unknown gem gives 1.
  return color >= 1 && color <= 4 ? color : 1;
}

Color3 QNGemNewUpgrade::getcc3ColorByGemId(uint32_t id) {
  const QNTextReader* gem = gemRow(id);
  // The palette is asked one step above the table's quality: 2 in the table asks for 3. An unknown
  // gem is red.
  return gem ? QNPackageModel::getColorByQuality(static_cast<int>(gem->getUInt("quality") + 1)) : colors::kRed;
}

void QNGemNewUpgrade::getGemAttr(uint32_t id, int& type, uint32_t& value) {
  const QNTextReader* gem = gemRow(id);
  if (!gem) return;
  type = gem->getInt("type_buff_attr1");
  value = gem->getUInt("value_buff_attr1");
}

std::string QNGemNewUpgrade::getGemAttrLabelString(uint32_t id) {
  // getGemAttr leaves both untouched for an unknown gem, so these zeros make its label end in
  // "]+0"; a value of 120 ends it in "]+120".
  int type = 0;
  uint32_t value = 0;
  getGemAttr(id, type, value);
  return "[" + getAttrStringByType(type) + "]+" + std::to_string(value);
}

std::string QNGemNewUpgrade::getAttrStringByType(int type) { return QNPackageModel::getGemAttrStringByType(type); }
