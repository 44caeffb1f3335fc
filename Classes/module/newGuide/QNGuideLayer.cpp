/*
 * Puts a teaching figure on a parent and a hand on the node to be touched, and keeps the scene's
 * guideRunning flag in step with the guides on show. init adds figure and hand under the same tag,
 * and leave removes both; destroyGuideLayer and takeBack differ in what they tell the guide model
 * before that. The static functions at the end add reminders or look for them, and set the flag
 * from what they find.
 */
#include "module/newGuide/QNGuideLayer.h"

#include <vector>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNRichText.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNTaskTalk.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace engine;

namespace {

constexpr uint32_t kBigSkillGuide = 103;  // in a battle, where she is placed in the window
constexpr uint32_t kDragGuide = 904;      // a still finger, which the line-up moves
constexpr uint32_t kFromTheRight = 2;
constexpr int kWordsTag = 30001;
constexpr int kFigureZ = 65530;
constexpr int kHandZ = 60000;
constexpr int kReminderZ = 9999;
constexpr float kOutsideLeft = -640, kOutsideRight = 1920;  // where she slides in from
constexpr float kSlideSeconds = 0.75f;

QNUIEdit* createFigure(const GuideStep& step) {
  const bool isRight = step.arrowDirect == kFromTheRight;
  QNUIEdit* figure = QNUIEdit::create(isRight ? "panelkit/newGuideRight.json" : "panelkit/newGuideLeft.json");
  QNRichText* words = figure ? figure->find<QNRichText>(kWordsTag) : nullptr;
  // Covers a layout that didn't load as well as one without the text field; init then gives up
  // before anything is added.
  if (!words) return nullptr;
  words->setDimensions({360, 30});
  words->setString(step.textureName);
  words->setPosition(0, 32);
  figure->setAnchor({0, 0});
  return figure;
}

// A guide's position is used as it stands, but for guide 103 it means distances from the window's
// left and bottom edges, which are converted for the parent.
Vec2 placeOfFigure(const QNNewGuideData& guide, Node* parent) {
  const Vec2 place{static_cast<float>(guide.posX), static_cast<float>(guide.posY)};
  if (guide.guideId != kBigSkillGuide) return place;
  return QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, QNFROM_BOTTOM, {place.x, place.y}, parent, true, false);
}

// Those for which the town waits: on the scene or on one of its panels.
std::vector<QNKeepGuideLayer*> findReminders(const QNMainScene& scene) {
  std::vector<const Node*> parents{&scene};
  for (const Ptr<Node>& panel : scene.getChildren()) parents.push_back(panel.get());
  // Gathered into a list of their own, so that a caller may close reminders without changing the
  // children that are being walked through. Only the scene and its direct children are searched.
  std::vector<QNKeepGuideLayer*> reminders;
  for (const Node* parent : parents) {
    auto* reminder = parent->getChild<QNKeepGuideLayer>(panelTags::kReminder);
    if (reminder && reminder->keepsTownWaiting()) reminders.push_back(reminder);
  }
  return reminders;
}

}  // namespace

// --- the teacher

QNGuideLayer* QNGuideLayer::createNewGuideTeacher(uint32_t guideId, Node* parent, Node* target, int tag, bool slideIn) {
  return makeInit<QNGuideLayer>(guideId, parent, target, tag, slideIn);
}

bool QNGuideLayer::init(uint32_t guideId, Node* parent, Node* target, int tag, bool slideIn) {
  const auto guides = hub().newGuideModel;
  const QNNewGuideData* guide = guides ? guides->getStepData(guideId) : nullptr;
  // steps[1] is read next, hence at least two steps. All these checks come before the first
  // addChild, so a failed init leaves nothing behind on parent or target.
  if (QNModel::breakIf(!parent || !target || !guide || guide->steps.size() < 2)) return false;
  const GuideStep& step = guide->steps[1];
  QNUIEdit* figure = createFigure(step);
  if (QNModel::breakIf(!figure)) return false;
  guideId_ = guideId;
  markTag_ = tag;
  figure_ = figure;
  targetNode_ = target;

  const Vec2 place = placeOfFigure(*guide, parent);
  figure->setPosition(place);
  parent->addChild(figure, kFigureZ, tag);
  Node* hand = addHand(target);
  // Without the slide the hand shows at once and the layer never asks for touches.
  if (!slideIn) return true;

  // Hidden until the figure has arrived: showHand is the last action of the sequence, 0.75 seconds
  // later.
  if (hand) hand->setVisible(false);
  // Only x changes, as y is already that of the final place; the figure moves level, from -640 or
  // 1920.
  figure->setPositionX(step.arrowDirect == kFromTheRight ? kOutsideRight : kOutsideLeft);
  figure->runAction(
      actions::sequence({actions::moveTo(kSlideSeconds, place), actions::call(this, &QNGuideLayer::showHand)}));
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

Node* QNGuideLayer::addHand(Node* target) const {
  // A hand that already hangs on the target under this tag is used again, so a second teacher adds
  // no second hand.
  if (Node* old = target->getChildByTag(markTag_)) return old;
  Node* hand = guideId_ == kDragGuide ? Sprite::create("gameUI/newGuide/finger.png")
                                      : QNCommonObject::createLoop("talkhand", "gameUI/npcTalk", 8);
  if (QNModel::breakIf(!hand)) return nullptr;
  const Rect box = target->getContentBox();
  hand->setAnchor({0.45f, 0.65f});
  // The hand is a child of the target, so the middle is taken from the target's own content box.
  hand->setPosition(box.midX(), box.midY());
  target->addChild(hand, kHandZ, markTag_);
  return hand;
}

void QNGuideLayer::showHand() {
  // The target or its hand may be gone by the time the slide ends.
  const Node* target = targetNode_.get();
  if (Node* hand = target ? target->getChildByTag(markTag_) : nullptr) hand->setVisible(true);
}

// Blocks only while the figure really moves: she may be removed before she arrives.
bool QNGuideLayer::onTouchBegan(const Touch& /*touch*/) {
  // The figure is a child of the parent and not of this layer, so it can vanish while the layer
  // still gets touches.
  const Node* figure = figure_.get();
  return figure && figure->isOnStage() && figure->countActions() > 0;
}

void QNGuideLayer::destroyGuideLayer() {
  if (const auto guides = hub().newGuideModel) guides->setOneStepNextBegin(guideId_);
  leave();
}

void QNGuideLayer::takeBack() {
  if (const auto guides = hub().newGuideModel) guides->setStepIsBegin(guideId_);
  leave();
}

void QNGuideLayer::leave() {
  // Both nodes are locked first, as either may be gone already, and a locked one can't end in the
  // middle of its own removal.
  if (const Ptr<Node> figure = figure_.lock()) figure->removeFromParent();
  if (const Ptr<Node> target = targetNode_.lock()) target->removeChildByTag(markTag_);
  // Last, because it may end this object; no member may be used after it.
  removeFromParent();
}

// --- reminders

bool QNGuideLayer::createGuideByType(uint32_t keepId, uint32_t value, Node* parent, Callback<> onYes,
                                     Callback<> onClose) {
  QNMainScene* scene = QNMainScene::get();
  const auto guides = hub().newGuideModel;
  if (!scene || !scene->checkIfNormalScene() || !parent || !guides) return false;
  if (!guides->checkKeepGuideIsNeedbegain(keepId)) return false;
  QNKeepGuideLayer* reminder = QNKeepGuideLayer::create(keepId, value);
  if (QNModel::breakIf(!reminder)) return false;

  // Fetched before the new reminder is added, since both carry the same tag. The Ptr keeps the old
  // one alive until it is closed below.
  const Ptr<QNKeepGuideLayer> old(parent->getChild<QNKeepGuideLayer>(panelTags::kReminder));
  reminder->setYesCallBack(std::move(onYes));
  reminder->setCloseCallBack(std::move(onClose));
  parent->addChild(reminder, kReminderZ, panelTags::kReminder);
  reminder->popUp();
  // Only now, so that the old one's callback finds the new one and opens no third.
  if (old) old->close();
  // Set after the close, so that the flag is true on return whatever the old one's callback did to
  // it.
  scene->guideRunning = true;
  return true;
}

// --- the pause that a guide means for the town

void QNGuideLayer::showBegunGuide() {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  if (auto* talk = scene->getChild<QNTaskTalk>(panelTags::kStory); talk && !talk->hasEnded()) {
    // The whole function runs again when the talk ends, so another talk that has begun by then
    // puts the guide off once more. With the scene as its target, the call is dropped if the scene
    // is gone.
    return talk->setEndCallback({scene, [] { showBegunGuide(); }});
  }
  scene->newGuideForGame();
  // Comes after newGuideForGame, because the flag is read from what is on the scene by now.
  renewGuideRunning();
}

void QNGuideLayer::renewGuideRunning() {
  QNMainScene* scene = QNMainScene::get();
  // The guide girl counts only directly on the scene, a reminder also on one of its panels.
  if (scene) scene->guideRunning = scene->getChildByTag(panelTags::kGuideGirl) || !findReminders(*scene).empty();
}

void QNGuideLayer::endPause() {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  for (QNKeepGuideLayer* reminder : findReminders(*scene)) reminder->passOver();
  // Cleared without looking for the guide girl; if she is still there, the next renewGuideRunning
  // sets the flag again.
  scene->guideRunning = false;
}
