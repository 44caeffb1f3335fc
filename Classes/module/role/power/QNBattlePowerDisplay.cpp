/*
 * Shows a battle power as a number and, for the types that follow the server, keeps it up to date.
 * Values come in through updateBattlePower() or, on news, through needUpdate(); both end in
 * show(), which replaces the number's node. The type decides where the value comes from, how the
 * number looks and whether a change is celebrated. power_ and hasFormation_ keep the last state,
 * against which needUpdate() compares the new one.
 */
#include "module/role/power/QNBattlePowerDisplay.h"

#include <string>

#include "News.h"
#include "QNModel.h"
#include "engine/base/Notifications.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/role/power/QNBattlePower.h"
#include "module/role/power/QNBattlePowerFloatDisplay.h"

using namespace engine;

namespace {

constexpr const char* kIceFill = "fonts/skillNameFontBg.png";
// Indexed by the type's value, so a new type needs an entry here as well.
constexpr int kNumberTags[] = {4, 1, 2, 3, 5, 4, 6};  // by type
constexpr int kNumberZ = 3;

}  // namespace

QNBattlePowerDisplay* QNBattlePowerDisplay::create(uint64_t instId, uint32_t cfgId, BATTLEPOWER_TYPE type,
                                                   int64_t value) {
  return makeInit<QNBattlePowerDisplay>(instId, cfgId, type, value);
}

bool QNBattlePowerDisplay::init(uint64_t instId, uint32_t cfgId, BATTLEPOWER_TYPE type, int64_t value) {
  updateBattlePower(instId, cfgId, type, value);
  return number_ != nullptr;
}

void QNBattlePowerDisplay::onEnter() {
  Layer::onEnter();
  notifications::observe(news::kBattlePower, {this, &QNBattlePowerDisplay::needUpdate});
  needUpdate();  // it may have missed a change while it was off stage
}

void QNBattlePowerDisplay::onExit() {
  notifications::ignore(news::kBattlePower, this);
  Layer::onExit();
}

void QNBattlePowerDisplay::updateBattlePower(uint64_t instId, uint32_t cfgId, BATTLEPOWER_TYPE type, int64_t value) {
  type_ = type;
  // These types ignore the ids and the value that were passed in.
  if (followsServer()) return show(askServer());
  show(type == BATTLEPOWER_EQUIP ? QNBattlePower::getEBattlePowerfromEAttribute(cfgId, instId) : value);
}

// When the formation arrives after the login the number jumps, but nothing has grown.
void QNBattlePowerDisplay::needUpdate() {
  if (!followsServer()) return;
  const int64_t before = power_;
  // Both old values must be read before askServer() and show(), which overwrite them.
  const bool hadFormation = hasFormation_;
  const int64_t now = askServer();
  if (now == before) return;
  show(now);
  if (type_ == BATTLEPOWER_HUD && hasFormation_ == hadFormation) celebrate(before);
}

bool QNBattlePowerDisplay::followsServer() const {
  return type_ != BATTLEPOWER_EQUIP && type_ != BATTLEPOWER_VALUE && type_ != BATTLEPOWER_SECOND_VALUE;
}

int64_t QNBattlePowerDisplay::askServer() {
  const QNBattlePower::ServerPower power = QNBattlePower::getTotalBPowerByServer(type_ == BATTLEPOWER_CHOSEN);
  hasFormation_ = power.hasFormation;
  return type_ == BATTLEPOWER_OWN || type_ == BATTLEPOWER_CHOSEN ? power.own : power.total;
}

Node* QNBattlePowerDisplay::createNumber() const {
  const std::string text = std::to_string(power_);
  if (type_ == BATTLEPOWER_FORMATION) {
    return QNGradualFont::create(QNGradualFont::kFill, text, QNLabelTTF::kPlainFont, 48, 1);
  }
  if (!followsServer()) {
    return QNGradualFont::create(kIceFill, text, QNLabelTTF::kArtFont, type_ == BATTLEPOWER_EQUIP ? 68 : 60, 3);
  }
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, type_ == BATTLEPOWER_HUD ? 26 : 45);
  if (type_ != BATTLEPOWER_HUD) label->setColor({120, 255, 0});
  QNLabelTTF::addShadow(label);
  return label;
}

void QNBattlePowerDisplay::show(int64_t power) {
  // Stored first, because createNumber() takes its text from it.
  power_ = power;
  if (number_) removeChild(number_);
  number_ = createNumber();
  // If the number couldn't be made, number_ is null and the next call has nothing to remove.
  if (!QNModel::breakIf(!number_)) addChild(number_, kNumberZ, kNumberTags[type_]);
}

void QNBattlePowerDisplay::celebrate(int64_t before) {
  // Only growth from a known power floats up: 900 to 1000 does, 0 to 1000 or 1000 to 900 doesn't.
  // The light below comes with a loss too.
  if (before > 0 && before < power_) QNBattlePowerFloatDisplay::showInTown(before, power_);
  // One light at a time; changes that follow quickly don't pile up more of them.
  if (getChildByTag(kEffectTag) || !isOnStage()) return;
  QNCommonObject* light = QNCommonObject::create("BattleUpdate", "gameUI/role");
  if (QNModel::breakIf(!light)) return;
  light->setFps(24);
  light->setPosition(-5, -3);
  // One below the number, so that the light shines behind it.
  addChild(light, kNumberZ - 1, kEffectTag);
  light->playDefaultAni(true);
}
