/*
 * Turns one step of a guide into a node beside its target. A message box is simply put at the
 * target's origin; for the other types the step's type gives a direction, which decides how the
 * picture is turned and where it stands. The picture's size becomes the item's size and also
 * bounds the label. Arrows bob and may carry an instruction, which hangs on the picture and moves
 * with it.
 */
#include "module/newGuide/QNNewGuideItem.h"

#include "QNMessageBox.h"
#include "QNModel.h"
#include "engine/draw/Label.h"
#include "engine/scene/Actions.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNRichText.h"

using namespace engine;

namespace {

constexpr const char* kDownArrow = "downArrow.png";
constexpr const char* kRightArrow = "rightArrow.png";
constexpr float kBob = 20;

// Only an arrow takes its side from the table; for the other types it is fixed, except that an
// effect stands on a node but to the right of a bare rectangle.
uint32_t directionOf(const GuideStep& step, bool isAroundNode) {
  switch (step.type) {
    case NEWGUIDE_TIPS:
      return QNNewGuideItem::kBelow;
    case NEWGUIDE_EFFECT:
      return isAroundNode ? QNNewGuideItem::kOnIt : QNNewGuideItem::kRight;
    case NEWGUIDE_ARROW:
      return step.arrowDirect;
    default:
      return QNNewGuideItem::kLeft;
  }
}

// Arrows are turned towards the target.
Sprite* createPicture(const std::string& name, uint32_t direction) {
  // Gives an empty sprite when there is no name or the picture can't be made, so the caller can go
  // on without a test for null.
  if (name.empty()) return Sprite::create();
  // These two are loaded as files; other names must be registered as frames beforehand, as
  // `registerFrames` in the overlay does for some.
  const bool isFile = name == kDownArrow || name == kRightArrow;
  Sprite* picture = isFile ? Sprite::create("gameUI/newGuide/" + name) : Sprite::createWithFrame(name);
  if (QNModel::breakIf(!picture)) return Sprite::create();
  picture->setFlipX((isFile || name == "arrow.png") && direction == QNNewGuideItem::kRight);
  picture->setFlipY(isFile && direction == QNNewGuideItem::kBelow);
  return picture;
}

// The result is the lower left corner of the picture. For a target at (100, 100) of 80 by 40 and a
// picture of 60 by 30, left gives (50, 100), overlapping by 10, right gives (160, 100),
// overlapping by 20, and below gives (110, 70), centred. An unknown direction gives the parent's
// origin.
Vec2 placeBeside(const Rect& target, Size size, uint32_t direction) {
  const float centred = (target.size.width - size.width) / 2;
  switch (direction) {
    case QNNewGuideItem::kLeft:
      return target.origin + Vec2{10 - size.width, 0};
    case QNNewGuideItem::kRight:
      return target.origin + Vec2{target.size.width - 20, 0};
    case QNNewGuideItem::kBelow:
      return target.origin + Vec2{centred, -size.height};
    case QNNewGuideItem::kAbove:
      return target.origin + Vec2{centred, size.height};
    case QNNewGuideItem::kOnIt:
      return target.origin + Vec2{size.width / 2, 0};
    default:
      return {};
  }
}

// Half a second there and half a second back by the same distance, so that it doesn't drift
// however long it runs.
void bob(Node* node, Vec2 way) {
  node->runAction(
      actions::repeatForever(actions::sequence({actions::moveBy(0.5f, way), actions::moveBy(0.5f, way * -1)})));
}

}  // namespace

QNNewGuideItem* QNNewGuideItem::create(const GuideStep& step, const Rect& target, bool isAroundNode) {
  auto* item = make<QNNewGuideItem>();
  item->initItemData(step, target, isAroundNode);
  return item;
}

void QNNewGuideItem::initItemData(const GuideStep& step, const Rect& target, bool isAroundNode) {
  if (step.type == NEWGUIDE_MESSAGE_BOX) {
    setPosition(target.origin);
    return addBox(step, isAroundNode);
  }
  direction_ = directionOf(step, isAroundNode);
  Sprite* picture = createPicture(step.textureName, direction_);
  const Size size = picture->getContentSize();
  // With the anchor in the corner, picture, label and box all start at the item's own origin.
  picture->setAnchor({0, 0});
  addChild(picture);
  setContentSize(size);
  setPosition(placeBeside(target, size, direction_));
  if (!step.labelText.empty()) addLabel(step, size);
  if (step.type != NEWGUIDE_ARROW) return;
  if (!step.instruction.empty()) addInstruction(step, picture);
  // The down arrow moves up and down, the others sideways.
  bob(picture, step.textureName == kDownArrow ? Vec2{0, -kBob} : Vec2{kBob, 0});
}

void QNNewGuideItem::addBox(const GuideStep& step, bool isAroundNode) {
  QNMessageBox* box = QNMessageBox::create(step.titleText, step.labelText);
  if (QNModel::breakIf(!box)) return;
  // Around a node the box keeps its own button text and colour, even if the step names a text.
  if (!isAroundNode) {
    if (!step.buttonText.empty()) box->setOkButtonText(step.buttonText);
    box->setButtonTextColor(colors::kIvory);
  }
  box->setAnchor({0, 0});
  box->setPosition(0, 0);
  addChild(box);
}

void QNNewGuideItem::addLabel(const GuideStep& step, Size size) {
  const bool isOnArrow = step.type == NEWGUIDE_ARROW;
  Label* label =
      Label::create(step.labelText, QNLabelTTF::kPlainFont, isOnArrow ? 20 : 18, size, HAlign::Center, VAlign::Center);
  label->setAnchor({0, 0});
  label->setColor(isOnArrow ? Color3{127, 51, 0} : Color3{0, 0, 0});
  addChild(label, 1);
  if (!isOnArrow) return;
  label->setPositionX(-10);
  // The label is a sibling of the picture, not its child, so the arrow's bobbing doesn't carry it
  // and it needs its own.
  bob(label, {kBob, 0});
}

void QNNewGuideItem::addInstruction(const GuideStep& step, Sprite* arrow) const {
  QNRichText* words = QNRichText::create(step.instruction, QNLabelTTF::kPlainFont, 21);
  if (QNModel::breakIf(!words)) return;
  words->setDimensions({136, 60});
  words->setAnchor({0, 0});
  const Size size = arrow->getContentSize();
  // Several lines start near the bottom, or 58 below the top when the arrow stands above. A single
  // line has its own height for each picture: on a down arrow 90 high it is 90 * 2 / 3 - 20 = 40.
  float y = direction_ == kAbove ? size.height - 58 : 10;
  if (words->getLines().size() == 1) {
    y = step.textureName == kDownArrow ? size.height * 2 / 3 - 20 : step.textureName == kRightArrow ? -5 : 0;
  }
  words->setPosition(direction_ == kRight ? size.width - 120 : 10, y);
  arrow->addChild(words, 2);
}
