/*
 * Shows a map object through one body sprite and hangs name, shadow and titles on it as children
 * that are found again by their tags. A still picture only gets a body; a sheet of frames also
 * gets an animation, which PlayAniByPose puts together from frame names for the pose asked for.
 * Each change of pose places the other children anew from the content size and the anchor. The
 * field type decides on the shadow and the name's colour, so it has to be set before those are
 * made.
 */
#include "module/scene/QNStageObject.h"

#include <array>

#include "QNModel.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"

using namespace engine;

namespace {

constexpr const char* kFolder = "stageObject/";
constexpr float kSecondsPerFrame = 0.125f;

// The word in the names of a pose's frames.
const char* wordOf(PLAYER_POSE pose) {
  // Indexed by the number of the pose. Left shares the word of right because the body is mirrored
  // for it; standing and looking down has no word at all.
  static constexpr std::array words = {"", "right", "right", "up", "", "moveright", "moveright", "moveup", "movedown"};
  return words[static_cast<size_t>(pose)];
}

std::string frameName(const std::string& picId, const char* word, int number) {
  // For "guard", "up" and 3 this gives "guard_up03.png"; without a word, number 12 gives
  // "guard_12.png".
  std::string name = picId;
  name += '_';
  name += word;
  if (number < 10) name += '0';
  name += std::to_string(number);
  return name += ".png";
}

}  // namespace

QNStageObject* QNStageObject::create(const std::string& name) {
  auto* object = make<QNStageObject>();
  if (name.ends_with(".png") ? object->initStill(name) : object->initFrames(kFolder, name)) return object;
  QNModel::writeToLogFile("QNStageObject::create LoagImageFailed!");
  return nullptr;
}

bool QNStageObject::initStill(const std::string& name) {
  // From here on PlayAniByPose returns at once, as a single picture has no poses.
  still_ = true;
  Sprite* body = Sprite::create(kFolder + name);
  if (!body) return false;
  setBody(body);
  return true;
}

bool QNStageObject::initFrames(const std::string& folder, const std::string& name) {
  // The sheet has to be loaded before its frames can be found by name.
  if (QNModel::breakIf(!frames::load(folder + name + ".plist"))) return false;
  picId_ = name;
  // The first frame without a word must exist: it gives the object its size, and without it
  // creation fails.
  SpriteFrame* first = frames::find(frameName(name, "", 1));
  if (!first) return false;
  setBody(Sprite::createWithFrame(first));
  PlayAniByPose(POSE_DOWN);
  return true;
}

void QNStageObject::setBody(Sprite* body) {
  // The object takes its size from this sprite and keeps it; later poses change the frame of the
  // body but not the size that name, shadow and taps go by.
  const Size size = body->getContentSize();
  setContentSize(size);
  body->setPosition(size.width / 2, size.height / 2);
  addChild(body, 0, kBodyTag);
}

Sprite* QNStageObject::getBody() const { return getChild<Sprite>(kBodyTag); }

void QNStageObject::setOpacity(uint8_t opacity) {
  Node::setOpacity(opacity);
  if (Sprite* body = getBody()) body->setOpacity(opacity);
}

// --- poses

void QNStageObject::PlayAniByPose(PLAYER_POSE pose) {
  Sprite* body = getBody();
  // Asking for the pose already shown must not restart its animation; forgetPose lifts this for
  // one call.
  if (still_ || pose == pose_ || !body) return;
  pose_ = pose;
  body->stopAllActions();
  body->setScaleX(pose == POSE_LEFT || pose == POSE_WALK_LEFT ? -1 : 1);

  Animation animation{{}, kSecondsPerFrame};
  // Frames are numbered from 1 and the first gap ends the search: with 01, 02 and 04 in the sheet,
  // only two are used.
  while (SpriteFrame* frame =
             frames::find(frameName(picId_, wordOf(pose), static_cast<int>(animation.frames.size()) + 1)))
    animation.frames.emplace_back(frame);
  // The last frame is set directly, which is all that a pose with one frame needs. With no frames
  // the former picture stays. This has to come before the move below, which empties the list.
  if (!animation.frames.empty()) body->setFrame(animation.frames.back().get());
  if (animation.frames.size() > 1) body->runAction(actions::repeatForever(actions::animate(std::move(animation))));
  updateChildPosWhenChangeAni();
}

void QNStageObject::PlayStandAni() {
  switch (pose_) {
    case POSE_WALK_RIGHT:
      return PlayAniByPose(POSE_RIGHT);
    case POSE_WALK_LEFT:
      return PlayAniByPose(POSE_LEFT);
    case POSE_WALK_UP:
      return PlayAniByPose(POSE_UP);
    default:
      return PlayAniByPose(POSE_DOWN);
  }
}

// --- name, shadow and titles

void QNStageObject::setName(const std::string& name) {
  // An existing label only gets new text, so type and nameOffY_ must be right at the first call,
  // which fixes colour and height.
  Label* label = getChild<Label>(kNameTag);
  if (label) {
    label->setText(QNShortText::name(name));
  } else {
    label = Label::create(QNShortText::name(name), QNLabelTTF::kPlainFont, 24);
    if (QNModel::breakIf(!label)) return;
    if (type == STAGE_NPC) label->setColor(colors::kBrightGreen);
    if (type == STAGE_PLAYER || type == STAGE_OTHER_PLAYER) label->setColor({255, 227, 0});
    label->setPosition(0, getContentSize().height - nameOffY_);
    addChild(label, 0, kNameTag);
  }
  updateNamePosition();
  QNLabelTTF::addShadow(label);
  label->setStroke(Stroke{{30, 20, 10}, 2});  // else green is lost on grass, and yellow on the road
}

std::string QNStageObject::getName() const {
  const auto* label = getChild<Label>(kNameTag);
  return label ? label->getText() : std::string();
}

void QNStageObject::updateNamePosition() {
  if (Node* label = getChildByTag(kNameTag)) label->setPositionX(getContentSize().width / 2);
}

// Only people cast one.
void QNStageObject::addShadow() {
  if (type != STAGE_NPC && type != STAGE_PLAYER && type != STAGE_OTHER_PLAYER) return;
  // This runs at each change of pose or anchor, so an existing shadow is only moved. It lies
  // behind the body and at the height of the anchor, where the feet are.
  Node* shadow = getChildByTag(kShadowTag);
  if (!shadow) {
    shadow = Sprite::create("UI/common/shadow.png");
    if (!shadow) return;
    addChild(shadow, -1, kShadowTag);
  }
  shadow->setPosition(getContentSize().width / 2, getOffset().y);
}

void QNStageObject::setTitlePosition() {
  for (int i = 0; i < kTitles; ++i) {
    Node* title = getChildByTag(kTitleTag + i);
    // Titles fill the tags without gaps, so the first one missing ends the row.
    if (!title) return;
    // Each title overlaps the one below by 10 points: with a base of 100 and titles 40 high they
    // stand at 100, 130 and 160.
    title->setPosition(getContentSize().width / 2,
                       static_cast<float>(titleBaseY_) + static_cast<float>(i) * (title->getContentSize().height - 10));
  }
}

void QNStageObject::updateChildPosWhenChangeAni() {
  addShadow();
  updateNamePosition();
  setTitlePosition();
}

// --- place

void QNStageObject::setAnchorPointByOffset(float x, float y) {
  const Size size = getContentSize();
  // Guards the division below. An x of 30 in a width of 120 becomes an anchor of 0.25, and
  // getOffset turns it back into 30.
  if (QNModel::breakIf(size.width <= 0 || size.height <= 0)) return;
  setAnchor({x / size.width, y / size.height});
  addShadow();
}

Vec2 QNStageObject::getOffset() const {
  return {getAnchor().x * getContentSize().width, getAnchor().y * getContentSize().height};
}

// The position is that of the anchor, so the offset leads back to the lower left corner: at (500,
// 300) with an offset of (30, 10) the area starts at (470, 290).
Rect QNStageObject::GetTouchRect() const { return {getPosition() - getOffset(), getContentSize()}; }
