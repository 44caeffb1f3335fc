/*
 * Draws one fighter with the parts that hang on it, and keeps count of its life. `create` loads
 * the sheet; `initWithActUnit` must follow before name, scale or life are set, because it supplies
 * the side, the ids and the maximum. The figure may be scaled and mirrored, so texts, bars and
 * icons get the inverse scale to stay readable. Children are told apart by ranges of tags, with
 * the rising numbers below the icons of states, and counting, fading and removing rely on that.
 */
#include "module/battle/field/QNBattleObject.h"

#include <algorithm>
#include <cstdlib>

#include "QNModel.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/battle/field/QNFloatText.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/pets/PetsMgr.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kFloatZ = 10000;
// The rising numbers share these 1000 tags in turn.
constexpr int kMostFloatTags = QNBattleObject::kFirstBuffTag - QNBattleObject::kFirstFloatTag;
constexpr unsigned kOwnMiddleEntry = 5;  // of the layout table
constexpr unsigned kFoeMiddleEntry = 15;
// The index is the type of the state, the value the number in the picture's name: type 8 shows
// `battleeffect4`. Several types share a picture, and types from 14 on have none.
constexpr int kPicturesOfBuffs[] = {1, 1, 2, 3, 4, 5, 6, 7, 4, 3, 4, 3, 4, 4};  // by type

bool isPet(int type) { return type == UNIT_TYPE_PET_4 || type == UNIT_TYPE_PET_5; }

// Standing has no word of its own; its frames are named by the picture and the number alone.
const char* motionOf(QNBattleObject::Pose pose) {
  switch (pose) {
    case QNBattleObject::kMove:
    case QNBattleObject::kMoveBack:
      return "move";
    case QNBattleObject::kAttack:
      return "attack";
    case QNBattleObject::kRangeAttack:
      return "rangeattack";
    default:
      return "";
  }
}

// The row holds percentages of the field: 25 on a field 960 wide is 240. Without a row it is the
// origin.
Vec2 placeOn(const Node* field, const QNPbdRow* row) {
  const Size size = field->getContentSize();
  return row ? Vec2{row->getFloat("bxp") * size.width / 100, row->getFloat("byp") * size.height / 100} : Vec2{};
}

}  // namespace

QNBattleObject* QNBattleObject::create(const std::string& picture, int unitType) {
  QNBattleObject* object = makeInit<QNBattleObject>(picture, unitType);
  if (!object) QNModel::writeToLogFile("QNBattleObject::create LoagImageFailed!");
  return object;
}

bool QNBattleObject::init(const std::string& picture, int unitType) {
  picture_ = picture;
  type_ = unitType;
  // A comparison of ranges, so it depends on the order of the values in the enum. Types outside it
  // are loaded from `role/`.
  const bool isCreature = type_ >= UNIT_TYPE_MONSTER_2 && type_ <= UNIT_TYPE_PET_4;
  return frames::load((isCreature ? "battleObject/" : "role/") + picture + ".plist") &&
         initWithFrame(picture + "_01.png");
}

bool QNBattleObject::initWithActUnit(const ActUnit& unit, QNBattleSceneController* scene, bool ownSide,
                                     const QNPbDictListController* layout) {
  // The own side has the rows 1 to 10 and the foes 11 to 20: place 3 is row 4 or row 14.
  const QNPbdRow* place = layout ? layout->getDict(static_cast<uint32_t>(unit.pos()) + (ownSide ? 1 : 11)) : nullptr;
  // A place implies a layout, so `layout` can be used below without another check.
  if (QNModel::breakIf(!place || !scene)) return false;
  scene_ = scene;
  uid_ = unit.uid();
  cfgId_ = unit.cfgid();
  ownSide_ = ownSide;
  // Only foes look for frames drawn facing left; with them the figure needs no mirroring.
  hasLeftFrames_ = !ownSide && frames::find(picture_ + "_l01.png");
  setPosition(placeOn(scene, place));
  ownMiddle_ = placeOn(scene, layout->objectAtIndex(kOwnMiddleEntry));
  foeMiddle_ = placeOn(scene, layout->objectAtIndex(kFoeMiddleEntry));
  setAnchor({0.5f, 0});
  setSmooth(true);
  setFrameByType(kStand);
  playAni(kStand);

  if (unit.hpmax() == 0) QNModel::writeToLogFile("error _hpMax == 0");
  // At least 1, because `changeHpBar` divides by the maximum. Life starts full, and `setHpBar`
  // then lowers it to the real value.
  hp_ = hpMax_ = std::max(1u, unit.hpmax());
  addShadow();
  setHpBar(unit.hp());
  // After the bar has been made, so that its parts are set upright too.
  applyScale();
  return true;
}

// --- the figure

Animation QNBattleObject::getAnimation(Pose pose) const {
  Animation animation{{}, 1.0f / kFps};
  const std::string motion = (hasLeftFrames_ ? "l" : "") + std::string(motionOf(pose));
  while (SpriteFrame* frame =
             frames::find(QNFormat::text("%s_%s%02d.png", picture_, motion, animation.frames.size() + 1))) {
    animation.frames.push_back(frame);
  }
  return animation;
}

void QNBattleObject::playAni(Pose pose) {
  stopAni();
  Animation animation = getAnimation(pose);
  if (!animation.frames.empty())
    runAction(actions::repeatForever(actions::animate(std::move(animation))), kAnimationTag);
}

void QNBattleObject::setFrameByType(Pose pose) {
  const Animation animation = getAnimation(pose);
  if (!animation.frames.empty()) setFrame(animation.frames.front().get());
}

void QNBattleObject::setPosition(Vec2 position) {
  home_ = position;
  Sprite::setPosition(position);
}

void QNBattleObject::setObjScale(float scale) {
  // Zero can't be inverted for the children, and the sign is reserved for the mirroring.
  if (scale <= 0) return;
  scale_ = scale;
  applyScale();
}

void QNBattleObject::applyScale() {
  // A foe without left frames is turned by a negative width. At 1.3 it gets -1.3 and 1.3, its
  // children about -0.77 and 0.77; multiplied, that is 1 both ways, so a name is neither mirrored
  // nor enlarged.
  setScale(ownSide_ || hasLeftFrames_ ? scale_ : -scale_, scale_);
  const Vec2 upright = getUprightScale();
  for (Node* part : std::initializer_list<Node*>{name_.get(), lifeBar_.get(), lostLife_.get()}) {
    if (part) part->setScale(upright.x, upright.y);
  }
}

Vec2 QNBattleObject::getUprightScale() const { return {1 / getScaleX(), 1 / getScaleY()}; }

void QNBattleObject::setAnchorPointByOffsetY(float offset) {
  // Puts the feet on the unit's position: an offset of 12 in a picture 120 high gives an anchor of
  // 0.1. An empty picture keeps its anchor, as there is no height to divide by.
  if (getContentSize().height > 0) setAnchor({0.5f, offset / getContentSize().height});
  autoLayout();
}

Vec2 QNBattleObject::getAnchorPointByOffset() const {
  return {getAnchor().x * getContentSize().width, getAnchor().y * getContentSize().height};
}

void QNBattleObject::addShadow() {
  QNCommonObject* shadow = QNCommonObject::create("battleShadow", "gameUI/battleField");
  if (!shadow) return;
  addChild(shadow, -1, kShadowTag);
  shadow->setRepeat(true);
  shadow->playDefaultAni(false);
  autoLayout();
}

void QNBattleObject::autoLayout() {
  const Size size = getContentSize();
  if (Node* shadow = getChildByTag(kShadowTag)) shadow->setPosition(size.width / 2, getAnchorPointPosY());
  const float barHeight = lifeBar_ ? lifeBar_.get()->getContentSize().height : 0;
  const Vec2 bar{size.width / 2, size.height - barHeight};
  if (lifeBar_) lifeBar_.get()->setPosition(bar);
  if (lostLife_) lostLife_.get()->setPosition(bar);
  // The name stands on its lower edge, so half a bar's height puts it right on top of the bar.
  if (name_) name_.get()->setPosition(bar.x, bar.y + barHeight / 2);
}

// Hands the value on, so that shadow, name, bar and icons fade together with the figure.
void QNBattleObject::setOpacity(uint8_t opacity) {
  Sprite::setOpacity(opacity);
  if (Node* shadow = getChildByTag(kShadowTag)) shadow->setOpacity(opacity);
  setSubObjOpacity(opacity);
}

void QNBattleObject::setSubObjOpacity(uint8_t opacity) {
  if (name_) name_.get()->setOpacity(opacity);
  for (Node* part : std::initializer_list<Node*>{lifeBar_.get(), lostLife_.get()}) {
    if (!part) continue;
    part->setOpacity(opacity);
    part->setVisible(opacity > 0);
  }
  for (const Ptr<Node>& child : getChildren()) {
    // Just the icons have tags from here up; numbers that are rising keep their own opacity.
    if (child->getTag() >= kFirstBuffTag) child->setOpacity(opacity);
  }
}

void QNBattleObject::logSkillData() const {
  QNModel::writeToLogFile("skill %u: melee %d, cast %d, move %d, target %d, pictures \"%s\" and \"%s\"", skill_.skillId,
                          skill_.isAttack, skill_.isCast, skill_.isMove, skill_.targetType, skill_.skillPicId.c_str(),
                          skill_.defPicId.c_str());
}

// --- name and life

void QNBattleObject::setName(const std::string& name) {
  // A second call changes the text only; colour, shadow and stroke stay.
  if (name_) return name_.get()->setText(QNShortText::name(name));
  Label* label = Label::create(QNShortText::name(name), QNLabelTTF::kPlainFont, 20);
  if (!label) return;
  if (type_ == UNIT_TYPE_ROLE) label->setColor({255, 227, 0});
  if (isPet(type_)) label->setColor(PetsMgr::getPetColorByPetCfgId(cfgId_));
  label->setAnchor({0.5f, 0});
  QNLabelTTF::addShadow(label);
  QNLabelTTF::addStroke(label);  // a green name may stand before green
  addChild(label, 0, kNameTag);
  name_ = label;
  // The new label has neither scale nor place until these two have run.
  applyScale();
  autoLayout();
}

void QNBattleObject::setHpBar(uint32_t hp) {
  frames::load("gameUI/battleField/battleRes.plist");
  Sprite* full = Sprite::createWithFrame("battleRes_lifebar_fullife.png");
  Sprite* empty = Sprite::createWithFrame("battleRes_lifebar_none.png");
  // Both pictures or no bar at all; life is counted either way.
  if (full && empty) {
    ProgressBar* lost = ProgressBar::create(empty);
    lost->setMiddle({1, 0});
    lost->setChangeRate({1, 0});
    addChild(full, 0);
    addChild(lost, 1);
    lifeBar_ = full;
    lostLife_ = lost;
    autoLayout();
  }
  // The difference is signed, since `hpMax_` is a 64-bit integer: 300 of 400 gives -100.
  changeHpBar(hp - hpMax_);
}

void QNBattleObject::changeHpBar(int64_t change) {
  if (change == 0) return;
  hp_ = std::clamp<int64_t>(hp_ + change, 0, hpMax_);
  ProgressBar* lost = lostLife_.get();
  if (!lost) return;
  // The share that is lost, rounded down: 300 of 400 covers 25. With 1 of 400 left it is 99, so a
  // sliver stays visible until life is really 0.
  const auto percent = static_cast<int>(100 - static_cast<double>(hp_) * 100 / static_cast<double>(hpMax_));
  lost->stopAllActions();
  lost->runAction(actions::progressTo(0.5f, static_cast<float>(percent)));
}

// The number shows the whole change even when the bar stops earlier: a blow of 80 against 50 life
// empties the bar and still reads 80.
void QNBattleObject::changeLife(int32_t change) {
  changeHpBar(change);
  viewFloatNumberText(change);
}

// --- what rises from it

// The first glyph of each picture is its sign.
void QNBattleObject::viewFloatNumberText(int32_t change) {
  const char* glyphs = change >= 0 ? "gameUI/battle/battle_hp_green.png" : "gameUI/battle/battle_hp_red.png";
  // The slash comes right before 0 in the character set, so the sign's glyph leads the digits:
  // -250 is written as "/250". The absolute value is taken in 64 bits, where even the lowest
  // `int32_t` fits.
  NumberLabel* number = NumberLabel::create("/" + std::to_string(std::llabs(change)), glyphs, 40, 49, '/');
  if (number) letRise(number, {0.1f, 1});
}

void QNBattleObject::viewFloatNumberText(const std::string& text) {
  Label* label = text.empty() ? nullptr : Label::create(text, QNLabelTTF::kPlainFont, 60);
  if (!label) return;
  // The text's own first character decides between gain and loss.
  label->setColor(text.front() == '+' ? colors::kGreen : Color3{250, 60, 20});
  QNLabelTTF::addShadow(label);
  letRise(label, {0, 0});
}

// It starts above those that are still there.
void QNBattleObject::letRise(Node* node, Vec2 firstScale) {
  const auto below = std::ranges::count_if(getChildren(), [](const Ptr<Node>& child) {
    return child->getTag() >= kFirstFloatTag && child->getTag() < kFirstBuffTag;
  });
  const float base = lifeBar_ ? lifeBar_.get()->getPosition().y : getContentSize().height;
  const Vec2 upright = getUprightScale();
  node->setAnchor({0.5f, 0.5f});
  // Each number still there lifts the start by one height: with two of them, 49 high at scale 1,
  // it begins 98 higher than the first. The division by the scale keeps that distance the same on
  // a larger figure.
  node->setPosition(getContentSize().width / 2,
                    base + node->getContentSize().height * static_cast<float>(below) / scale_ - 30);
  node->setScale(firstScale.x * upright.x, firstScale.y * upright.y);
  // The remainder keeps the tag below `kFirstBuffTag`; otherwise a number would in time be taken
  // for an icon.
  addChild(node, kFloatZ, kFirstFloatTag + floatCount_++ % kMostFloatTags);
  node->runAction(actions::sequence({
      actions::together({actions::scaleTo(0.3f, upright.x, upright.y), actions::moveBy(0.8f, {0, 80})}),
      actions::removeSelf(),
  }));
}

void QNBattleObject::viewFloatNumberTextBig(const std::string& text) {
  QNFloatText* word = QNFloatText::create(text);
  if (!word) return;
  // While the first word is there, another is put 50 higher and gets no tag, so the tag keeps
  // meaning the first.
  const bool isSecond = getChildByTag(kBigFloatTag) != nullptr;
  const Vec2 upright = getUprightScale();
  word->setPosition(getContentSize().width / 2, getContentSize().height * 0.8f + (isSecond ? 50.0f : 0.0f));
  word->setScale(upright.x, upright.y);
  addChild(word, kFloatZ, isSecond ? kNoTag : kBigFloatTag);
  word->play();
}

// --- the icons of its states

bool QNBattleObject::hasBuff(uint32_t type) const {
  // The length is checked first, as a type beyond the table never gets an icon.
  return type < std::size(kPicturesOfBuffs) && getChildByTag(kFirstBuffTag + static_cast<int>(type));
}

bool QNBattleObject::addBuff(uint32_t type) {
  // One icon for each type: a state that is added twice is shown once, and one `removeBuff` takes
  // it away.
  if (type >= std::size(kPicturesOfBuffs) || hasBuff(type)) return false;
  QNCommonObject* icon =
      QNCommonObject::create("battleeffect" + std::to_string(kPicturesOfBuffs[type]), "battleField/effect");
  if (!icon) return false;
  const Size size = getContentSize();
  const Vec2 upright = getUprightScale();
  icon->setPosition(size.width / 2,
                    name_ ? name_.get()->getPosition().y - icon->getContentSize().height : size.height * 0.9f);
  icon->setScale(upright.x, upright.y);
  icon->setFps(kFps);
  icon->setRepeat(true);
  icon->playDefaultAni(false);
  addChild(icon, getZ() - 1, kFirstBuffTag + static_cast<int>(type));
  return true;
}

void QNBattleObject::removeBuff(uint32_t type) {
  if (hasBuff(type)) removeChildByTag(kFirstBuffTag + static_cast<int>(type));
}

// --- death. What is left stays on the field, empty and unseen.

void QNBattleObject::PlayDeadAni() {
  // Set at once, so `isDead` is already true during the second in which the figure fades.
  dead_ = true;
  runAction(actions::sequence({actions::fadeOut(1), actions::call(this, &QNBattleObject::PlayDeadAniEnd)}));
}

void QNBattleObject::PlayDeadAniEnd() {
  stopAni();
  // Name and bars are held weakly and tested before use, so they can go while the unit itself
  // remains.
  removeAllChildren();
  // A unit that died before its own attack plays no attack that could finish the round, so the end
  // of the fade does it.
  if (diedBeforeAttack_) attackEnd();
}
