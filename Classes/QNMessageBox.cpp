/*
 * Builds the message boxes, shows them over a parent and passes the player's answer to a callback.
 * Each create function hands a new box to an init function and returns null if that fails. The
 * parts are children with tags, by which later calls find them, so a setter for a part that the
 * box lacks has no effect. Taps on OK, yes, no and close run through answer, which calls the
 * callback first and then destroyMessageBox; closing_ makes sure that the closing starts only
 * once. touchType_ decides the touch priorities and what a tap beside the box does.
 */
#include "QNMessageBox.h"

#include <algorithm>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "engine/draw/Text.h"
#include "engine/scene/Director.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/newGuide/QNNewGuideLayer.h"

using namespace engine;

namespace {

constexpr const char* kButtonPicture = "panelkit/public/gonggonganniu.png";
constexpr const char* kLayoutTable = "QNMessageBox";
constexpr Color3 kTitleColor = colors::kOldGold;
constexpr Color3 kTextColor = colors::kCream;
constexpr Size kPlateSize{544, 300};
constexpr float kTextHeight = 140;
constexpr float kFromBelow = 20;  // the buttons
constexpr float kAsideOfMiddle = 130;

constexpr int kPlateZ = 10;  // and of the buttons, which are added after it
constexpr int kContentZ = 11;
constexpr int kCloseZ = 25;

// The smaller number is asked first. A button has to come before its own box, -131 before -128 and
// 97 before 98, or the box would claim the tap. The low pair still comes before the HUD with its
// 99.
constexpr int kBoxPriority = -128;
constexpr int kLowBoxPriority = 98;
constexpr int kButtonPriority = -131;
constexpr int kLowButtonPriority = 97;

constexpr int kGuideButton = 12001;

std::string textOf(const char* key) {
  // Without a model the text is empty, and the button appears with its picture alone.
  const QNModel* model = QNGlobal::model();
  return model ? model->getString(key) : std::string();
}

// Whether a node is drawn before the box. Its own parts are not.
bool isBehind(const Node& node, const Node& box) {
  // Climbs from the node until one of its ancestors, or the node itself, has the same parent as
  // the box or an ancestor of the box. Of these two siblings, the one that comes first in the
  // parent's list is drawn first. If both are the same node, one contains the other, and the
  // answer is false; it is false too if they share no parent.
  for (const Node* part = &node; part->getParent(); part = part->getParent()) {
    const Node* other = &box;
    while (other && other->getParent() != part->getParent()) other = other->getParent();
    if (!other) continue;
    const auto isOneOfBoth = [=](const Ptr<Node>& child) { return child == part || child == other; };
    return part != other && *std::ranges::find_if(part->getParent()->getChildren(), isOneOfBoth) == part;
  }
  return false;
}

// The girl's one button; null for other boxes.
QNMenu* guideButtonOf(const QNMessageBox& box) {
  const auto* layout = box.getChild<QNUIEdit>(QNMessageBox::kLayout);
  return layout ? layout->find<QNMenu>(kGuideButton) : nullptr;
}

}  // namespace

// --- the kinds of box

QNMessageBox* QNMessageBox::create(const std::string& title, const std::string& content, bool /*unused*/) {
  auto* box = make<QNMessageBox>();
  // Null means that the plate is missing or the box couldn't be closed, so callers have to check.
  return box->initStandard(title, content) ? box : nullptr;
}

// Without a text, the answer is the only way out.
QNMessageBox* QNMessageBox::create(const std::string& title) {
  QNMessageBox* box = create(title, std::string());
  if (!box) return nullptr;
  for (const int tag : {kText, kClose}) box->removeChildByTag(tag);
  // Asked a second time, because the close button that has just been removed may have been the
  // only way out that initStandard found.
  return box->canBeClosed() ? box : nullptr;
}

QNMessageBox* QNMessageBox::create(Sprite* plate, Sprite* okPicture, const std::string& title,
                                   const std::string& content, bool closeButton, bool dimmed,
                                   QN_MESSAGEBOX_TOUCHTYPE touchType) {
  auto* box = make<QNMessageBox>();
  // Has to be set before the init, which reads it for the priorities, the form of the text and the
  // check for a way out.
  box->touchType_ = touchType;
  return box->initGuideStep(plate, okPicture, title, content, closeButton, dimmed) ? box : nullptr;
}

QNMessageBox* QNMessageBox::createGirlGuide(const std::string& title, const std::string& text, Callback<Node*> onTap) {
  auto* box = make<QNMessageBox>();
  return box->initGirlGuide(title, text, std::move(onTap)) ? box : nullptr;
}

QNMessageBox* QNMessageBox::create(Callback<> onStart) {
  auto* box = make<QNMessageBox>();
  return box->initWelcome(std::move(onStart)) ? box : nullptr;
}

// The order counts: the close button is placed by the plate, the title by the box size that
// addPlate sets, and the text by the title.
bool QNMessageBox::initStandard(const std::string& title, const std::string& content) {
  setTouchEnabled(true);
  if (!addPlate()) return false;
  addCloseButton(kButtonPriority);
  addTitle(title);
  addText(content);
  setType(QNBOX_OK);
  return canBeClosed();
}

// Without a button, for want of pictures, it would lock the player in.
bool QNMessageBox::canBeClosed() const {
  // Yes and no needn't be looked at, since the check runs while the box is still being made,
  // before setYesNoCallback can swap the buttons.
  return getChildByTag(kOk) || getChildByTag(kClose) || touchType_ == QNBOX_CLOSE_OUTSIDE;
}

bool QNMessageBox::addPlate() {
  NineSlice* plate = NineSlice::create("panelkit/public/zhongdi4.png", {0, 0, 363, 247}, {});
  if (QNModel::breakIf(!plate)) return false;
  plate->setPreferredSize(kPlateSize);
  setAnchor({0, 0});
  setContentSize(kPlateSize);
  addChild(plate, kPlateZ, kPlate);
  return true;
}

void QNMessageBox::addTitle(const std::string& title) {
  Label* label = Label::create(title, QNLabelTTF::kArtFont, 48);
  label->setColor(kTitleColor);
  const Size size = getContentSize();
  // The middle of the title lies 0.7 of its height under the top edge, which leaves a fifth of its
  // height free above it. A title 60 high in a box of 300 has its middle at 258 and its lower edge
  // at 228.
  label->setPosition(size.width / 2, size.height - 0.7f * label->getContentSize().height);
  addChild(label, kContentZ, kTitle);
}

// In the middle between the title and the buttons.
void QNMessageBox::addText(const std::string& text) {
  const Size size = getContentSize();
  // Made only to measure the height of the buttons; if the picture is missing, it counts as 0.
  const Sprite* button = Sprite::create(kButtonPicture);
  const float below = (button ? button->getContentSize().height : 0) + kFromBelow;
  const Rect title = getChildByTag(kTitle)->getBoundingBox();
  // With a button 60 high, below is 80. If the title ends at 228, the middle of the text is at
  // (228 + 80) / 2 = 154.
  putText(text, size.width, {size.width / 2, (title.minY() + below) / 2});
}

void QNMessageBox::putText(const std::string& text, float room, Vec2 middle) {
  // The label gets a fixed area, 516.8 by 140 in a box 544 wide, and centres the text in it. The
  // area doesn't grow with the text, hence the call of fitText.
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, textSize_, {room * 0.95f, kTextHeight}, HAlign::Center,
                               VAlign::Center);
  label->setColor(kTextColor);
  label->setPosition(middle);
  addChild(label, kContentZ, kText);
  fitText();
}

// A long text is written smaller, so that none of it is lost or runs into the buttons.
void QNMessageBox::fitText() {
  auto* label = getChild<Label>(kText);
  constexpr float kSmallest = 12;
  constexpr float kMargin = 10;
  // The search begins at textSize_ and not at the label's present size, so a short text that
  // follows a long one is written large again.
  TextStyle style{.text = label->getText(), .font = label->getFont(), .fontSize = textSize_};
  // Only the width is given, so that the measured height is that of all the wrapped lines and not
  // of the label's fixed area. It may be 130 at most; at size 12 the search ends even if the text
  // is still higher.
  style.box.width = label->getBox().width;
  while (style.fontSize > kSmallest && text::measure(style).height > kTextHeight - kMargin) --style.fontSize;
  label->setFontSize(style.fontSize);
}

void QNMessageBox::addCloseButton(int priority) {
  constexpr const char* kPicture = "panelkit/public/guanbi.png";
  QNMenu* menu = QNMenu::createWithMenuItem(kPicture, kPicture, "", {this, &QNMessageBox::closeTapped});
  // A missing picture costs only this button; whether the box can do without it is for canBeClosed
  // to say.
  if (QNModel::breakIf(!menu)) return;
  const Rect plate = getChildByTag(kPlate)->getBoundingBox();
  const Size size = menu->getContentSize();
  menu->setTouchPriority(priority);
  // Keeps the button's edges 2 inside the right and upper edges of the plate.
  menu->setPosition(plate.maxX() - size.width / 2 - 2, plate.maxY() - size.height / 2 - 2);
  addChild(menu, kCloseZ, kClose);
}

bool QNMessageBox::initGuideStep(Sprite* plate, Sprite* okPicture, const std::string& title, const std::string& content,
                                 bool closeButton, bool dimmed) {
  if (QNModel::breakIf(!plate)) return false;
  setTouchEnabled(true);
  const Size design = QNLayout::getDefalutSize();
  const Size size = plate->getContentSize();
  // The plate ends up in the same place either way. In an area of 1280 by 720, a plate of 600 by
  // 400 has its corner at 340, 160. When dimmed, the box fills the area and the plate is moved
  // within it; otherwise the box is as large as the plate and is moved itself.
  const Vec2 centred{(design.width - size.width) / 2, (design.height - size.height) / 2};
  // Comes before setPosition, which subtracts the anchor's share of the size; with 0, 0 nothing is
  // subtracted.
  setAnchor({0, 0});
  setContentSize(dimmed ? design : size);
  setPosition(dimmed ? Vec2{} : centred);
  plate->setAnchor({0, 0});
  plate->setPosition(dimmed ? centred : Vec2{});
  addChild(plate, kPlateZ, kPlate);
  if (dimmed) dim();

  // Title, text and OK button are placed from the plate and not from the box, so their offsets
  // hold for both layouts.
  const Vec2 corner = plate->getPosition();
  if (!title.empty()) {
    QNGradualFont* label = QNGradualFont::createTitle(title);
    label->setPosition(corner.x + size.width / 2, corner.y + size.height - 0.7f * label->getContentSize().height);
    addChild(label, kContentZ, kTitle);
  }
  if (closeButton) addCloseButton(touchType_ == QNBOX_MODAL ? kBoxPriority : kLowButtonPriority);
  // Without the picture there is neither a text nor an OK button, and the box is kept only if it
  // can be closed in another way.
  if (QNModel::breakIf(!okPicture)) return canBeClosed();
  if (!content.empty() && touchType_ == QNBOX_MODAL) {
    // This text becomes the label with the tag kText, which setContent and setContentFontSize
    // change later. The rich text below gets no such tag.
    putText(content, size.width, corner + Vec2{290, 105});
  } else if (!content.empty()) {
    QNParts::richText(this, content, 24, {320, 80}, {.at = corner + Vec2{130, 80}, .z = kContentZ});
  }
  setType(QNBOX_OK, okPicture);
  return canBeClosed();
}

// Darkens the whole window around the design area, in which the box is centred.
void QNMessageBox::dim() {
  const Size design = QNLayout::getDefalutSize();
  const float scale = std::min(getScaleX(), getScaleY()) * QNLayout::getRate();
  // Converts the window into the units of the box. At a scale of 1.5, a window of 2400 by 1080
  // becomes 1600 by 720. In an area of 1280 by 720 the shade then begins at x = -160 and reaches
  // 160 beyond each side.
  const Size window = Director::get().getWindowSize() * (1 / scale);
  ColorLayer* shade = ColorLayer::create({0, 0, 0, 200}, window);
  shade->setAnchor({0, 0});
  shade->setPosition((design.width - window.width) / 2, (design.height - window.height) / 2);
  // At 0 it lies under the plate and all the contents, which begin at kPlateZ.
  addChild(shade, 0);
}

bool QNMessageBox::initGirlGuide(const std::string& title, const std::string& text, Callback<Node*> onTap) {
  constexpr int kSpeaker = 2;
  constexpr int kTitleTag = 11001;
  setTouchEnabled(true);
  touchType_ = QNBOX_GIRL_GUIDE;
  QNLayout::setScaleByRate(this);  // the town is dimmed already
  setAnchor({0, 0});
  QNUIEdit* layout = QNUIEdit::create("panelkit/newGirlGuide.json");
  if (QNModel::breakIf(!layout)) return false;
  addChild(layout, 1, kLayout);
  setContentSize(layout->getContentSize());

  auto* heading = layout->find<QNGradualFont>(kTitleTag);
  const Widget* speaker = layout->findUIWidgetBytag(kSpeaker);
  if (QNModel::breakIf(!heading || !speaker)) return false;
  heading->setString(title);
  // Starts 30 to the right of the speaker's edge and 46 below her position, if that is her middle:
  // 130 to the right for a picture 200 wide.
  const Vec2 beside{speaker->getContentSize().width / 2 + 30, -46};
  QNParts::richText(layout, text, 24, {410, 100}, {.at = speaker->getPosition() + beside, .z = QNUIEdit::kAddedZ});
  // This button calls onTap directly and not through answer, which is why destroyMessageBox has to
  // disable it separately.
  layout->initJsonMenuInfo(kGuideButton, std::move(onTap));
  return true;
}

bool QNMessageBox::initWelcome(Callback<> onStart) {
  setTouchEnabled(true);
  // The start button is wired to closeTapped, so the start callback is kept as the one for
  // closing.
  onClose_ = std::move(onStart);
  QNLayout::setScaleByRate(this);
  setAnchor({0, 0});
  setContentSize(QNLayout::getDefalutSize());

  Sprite* background = Sprite::create("gameUI/newGuide/welcomeBG.png");
  Sprite* button = Sprite::create("panelkit/newGuide/anniu.png");
  Sprite* caption = Sprite::create("gameUI/newGuide/startGameFont.png");
  // All three are checked before the first is used, since each is needed for the button or what it
  // stands on.
  if (QNModel::breakIf(!background || !button || !caption)) return false;
  addChild(background, 2);
  QNLayout::setMidByAnchorPoint(background);
  button->addChild(caption);
  QNLayout::setMidByAnchorPoint(caption);

  QNMenu* menu = QNMenu::createWithMenuItem(button, nullptr, "", {this, &QNMessageBox::closeTapped});
  if (QNModel::breakIf(!menu)) return false;
  menu->setTouchPriority(kButtonPriority);
  menu->setAnchor({0, 0});
  menu->setPosition(216, 36);
  background->addChild(menu, 3);

  QNCommonObject* light = QNCommonObject::create("btEffect", "gameUI/common");
  // The light is mere decoration; the box works without it.
  if (!light) return true;
  const Size size = menu->getQNMenuItem()->getContentSize();
  light->setFps(24);
  light->setRepeat(true);
  light->playDefaultAni(false);
  light->setPosition(size.width / 2 + 6, size.height / 2 + 5);
  // A child of the item, so it moves and goes with the button.
  menu->getQNMenuItem()->addChild(light, 60000);
  return true;
}

// --- buttons

void QNMessageBox::setType(QN_MESSAGEBOX_TYPE type, Sprite* okPicture) {
  // Setting the same type again keeps the button that is there, with its text and place; a picture
  // passed along is then ignored.
  if (type == type_) return;
  type_ = type;
  if (type == QNBOX_OK && okPicture) addOkFromPicture(okPicture);
  if (type == QNBOX_OK && !okPicture) addButton("ok", kOk, 0, &QNMessageBox::okTapped);
  if (type != QNBOX_YES_NO) return;
  removeChildByTag(kOk);
  // The callback goes with its button, so that nothing it holds outlives the switch to yes and no.
  onOk_ = {};
  // In a box 544 wide the two stand at 272 - 130 = 142 and 272 + 130 = 402.
  addButton("yes", kYes, -kAsideOfMiddle, &QNMessageBox::yesTapped);
  addButton("no", kNo, kAsideOfMiddle, &QNMessageBox::noTapped);
  // The new buttons don't know a colour that was set earlier.
  setButtonTextColor(buttonTextColor_);
}

QNMenu* QNMessageBox::addButton(const char* textKey, int tag, float offset, void (QNMessageBox::*onTap)(Node*)) {
  QNMenu* menu = QNMenu::createWithMenuItem(kButtonPicture, kButtonPicture, textOf(textKey), {this, onTap});
  // Nothing is added then, so canBeClosed finds no OK button and can refuse the box.
  if (QNModel::breakIf(!menu)) return nullptr;
  menu->setTouchPriority(touchType_ == QNBOX_MODAL ? kButtonPriority : kLowButtonPriority);
  menu->setPosition(calcButtonPosition(menu) + Vec2{offset, 0});
  addChild(menu, kPlateZ, tag);
  return menu;
}

void QNMessageBox::addOkFromPicture(Sprite* picture) {
  // There is only one picture, so the pressed state is the same frame in a darker colour.
  Sprite* pressed = Sprite::createWithFrame(picture->getFrame());
  pressed->setColor(QNMenuItem::kShaded);
  QNMenu* menu = QNMenu::createWithMenuItem(picture, pressed, textOf("ok"), {this, &QNMessageBox::okTapped});
  const Node* plate = getChildByTag(kPlate);
  if (QNModel::breakIf(!menu || !plate)) return;
  menu->setTouchPriority(touchType_ == QNBOX_MODAL ? kButtonPriority : kLowButtonPriority);
  // Stands 180 left of the plate's right edge and 20 above its corner. For a plate of 600 by 400
  // at 340, 160 that is 760, 180.
  menu->setPosition(plate->getBoundingBox().maxX() - 180, plate->getPosition().y + kFromBelow);
  addChild(menu, kPlateZ, kOk);
  setButtonTextColor(buttonTextColor_);
}

Vec2 QNMessageBox::calcButtonPosition(const QNMenu* button) const {
  // The button's lower edge is 20 above that of the box: a button 60 high has its middle at 50.
  return {getContentSize().width / 2, button->getContentSize().height / 2 + kFromBelow};
}

QNMenuItem* QNMessageBox::getItem(int tag) const {
  const auto* menu = getChild<QNMenu>(tag);
  return menu ? menu->getQNMenuItem() : nullptr;
}

// Needs setYesNoCallback first, since the yes button doesn't exist before. The guide is a child of
// the button and goes with it.
void QNMessageBox::addGuideOnYes(uint32_t guideId) {
  QNMenuItem* yes = getItem(kYes);
  if (QNModel::breakIf(!yes)) return;
  QNNewGuideLayer* guide = QNNewGuideLayer::create();
  guide->runGuideData(guideId, {{-3, 0}, yes->getContentSize()}, false);
  yes->addChild(guide, 1000, kGuide);
}

QNMenu* QNMessageBox::getOkQNItem() const { return getChild<QNMenu>(kOk); }

void QNMessageBox::setOkCallback(Callback<> onOk) {
  // Before the callback is stored, the type makes sure that there is an OK button to trigger it.
  setType(QNBOX_OK);
  onOk_ = std::move(onOk);
}

void QNMessageBox::setYesNoCallback(Callback<> onYes, Callback<> onNo) {
  // Swaps the OK button for two. What concerns these buttons, such as their texts, has to be set
  // after this call.
  setType(QNBOX_YES_NO);
  onYes_ = std::move(onYes);
  onNo_ = std::move(onNo);
}

// --- answers

void QNMessageBox::okTapped(Node* item) { answer(item, onOk_); }
void QNMessageBox::yesTapped(Node* item) { answer(item, onYes_); }
void QNMessageBox::noTapped(Node* item) { answer(item, onNo_); }
// There is no item to disable here; a tap outside and the welcome button end up here too.
void QNMessageBox::closeTapped() { answer(nullptr, onClose_); }

void QNMessageBox::answer(Node* item, const Callback<>& callback) {
  if (closing_) return;  // one answer is all it gives
  // The callback may remove the box from its parent. This reference keeps it alive until the last
  // line has read its members.
  const Ptr<QNMessageBox> self(this);
  // Disabled before the callback runs, so that another tap on it can't give the answer again.
  if (auto* button = dynamic_cast<MenuItem*>(item)) button->setEnabled(false);
  // A copy, because the callback may set new callbacks on this box and so replace the very one
  // that is running.
  const Callback<> call = callback;
  call();
  // The callback may have removed the box already. If it has only started the closing, the parent
  // is still there, and closing_ stops the second call.
  if (getParent()) destroyMessageBox();
}

void QNMessageBox::destroyMessageBox() {
  if (closing_) return;
  // Set before anything else happens, since the box may stay in the tree for the closing animation
  // and could be tapped or closed by its timer meanwhile.
  closing_ = true;
  setTouchEnabled(false);
  if (QNMenu* button = guideButtonOf(*this)) button->setEnabled(false);  // its callback must not run twice
  QNMainScene* scene = QNMainScene::get();
  // Only a box that closes by a tap outside ends the guide step; the other kinds leave the flag as
  // it is.
  if (touchType_ == QNBOX_CLOSE_OUTSIDE && scene) scene->guideRunning = false;
  if (normalClose_) return dismiss();
  // The box is removed only when the animation calls dismiss; until then it still has its parent.
  QNLayout::closeWindow(this, {this, &QNMessageBox::dismiss});
}

void QNMessageBox::dismiss() { removeFromParent(); }

// Closes without an answer: none of the callbacks runs when the time is up.
void QNMessageBox::setViewTime(float seconds) { scheduleOnce(&QNMessageBox::destroyMessageBox, seconds); }

// --- touches

void QNMessageBox::update(float /*seconds*/) {
  // Looks only at the siblings, so it needs a parent. The box itself is among them but doesn't
  // count, as isBehind is false for the same node.
  const bool isCovered = std::ranges::any_of(getParent()->getChildren(), [this](const Ptr<Node>& other) {
    const auto* box = dynamic_cast<const QNMessageBox*>(other.get());
    return box && box->touchType_ == QNBOX_MODAL && isBehind(*this, *box);
  });
  if (isCovered) buttons_.changed();
}

// One that shields the screen takes the fingers from the buttons behind it: a press counts only for what was there when
// it began.
void QNMessageBox::registerWithTouchDispatcher() {
  TouchDispatcher& touches = Director::get().getTouchDispatcher();
  const bool low = touchType_ == QNBOX_GIRL_GUIDE || touchType_ == QNBOX_CLOSE_OUTSIDE;
  touches.add(this, low ? kLowBoxPriority : kBoxPriority, true);
  // The low kinds and a hidden box don't shield the screen, so presses that have begun behind them
  // go on.
  if (low || !isShown()) return;
  touches.cancelFor(
      [this](const Node& claimer) { return dynamic_cast<const QNMenu*>(&claimer) && isBehind(claimer, *this); });
}

bool QNMessageBox::onTouchBegan(const Touch& touch) {
  QNModel::writeToLogFile("QNMessageBox::ccTouchBegan,x = %f y = %f", static_cast<double>(touch.location.x),
                          static_cast<double>(touch.location.y));
  // A hidden box must not claim touches, or it would block the screen unseen.
  if (!isShown()) return false;
  // A tap on the box itself is claimed but answers nothing.
  if (isTouched(touch)) return true;
  if (touchType_ == QNBOX_CLOSE_OUTSIDE) closeTapped();
  // For the other kinds, the touch beside the box is claimed too and doesn't reach what lies
  // behind.
  if (touchType_ != QNBOX_GIRL_GUIDE) return true;
  // The button's callback may remove the box, whose parent is still asked for afterwards.
  const Ptr<QNMessageBox> self(this);
  // A tap beside the girl's box counts as a tap on her button.
  if (const QNMenu* button = guideButtonOf(*this)) button->getQNMenuItem()->activate();
  if (getParent()) destroyMessageBox();
  return true;
}

// --- looks

void QNMessageBox::setOkButtonText(const std::string& text) {
  QNMenuItem* item = getItem(kOk);
  if (!QNModel::breakIf(!item)) item->setString(text);
}

void QNMessageBox::setYesNoButtonText(const std::string& yes, const std::string& no) {
  // An empty text keeps the present one, so that one of the two can be changed alone.
  if (QNMenuItem* item = getItem(kYes); item && !yes.empty()) item->setString(yes);
  if (QNMenuItem* item = getItem(kNo); item && !no.empty()) item->setString(no);
}

void QNMessageBox::setButtonTextSize(int size) {
  // Applies only to the buttons that exist now and isn't remembered, unlike the colour; call it
  // once the type is settled.
  for (const int tag : {kOk, kYes, kNo}) {
    if (QNMenuItem* item = getItem(tag)) item->setFontSize(static_cast<float>(size));
  }
}

void QNMessageBox::setButtonTextColor(Color3 color) {
  // Kept for buttons that are made later, when setType or addOkFromPicture applies it.
  buttonTextColor_ = color;
  for (const int tag : {kOk, kYes, kNo}) {
    if (QNMenuItem* item = getItem(tag)) item->setTextColor(color);
  }
}

void QNMessageBox::setContentFontSize(float size) {
  auto* label = getChild<Label>(kText);
  if (QNModel::breakIf(!label)) return;
  // The size is an upper limit: fitText starts from it and goes lower if the text is too high.
  textSize_ = size;
  fitText();
}

void QNMessageBox::setContent(const std::string& text) {
  auto* label = getChild<Label>(kText);
  if (QNModel::breakIf(!label)) return;
  label->setText(text);
  // The new text may need another size than the old one.
  fitText();
}

void QNMessageBox::setOkPosition(Vec2 position) {
  if (QNMenu* menu = getOkQNItem()) menu->setPosition(position);
}

void QNMessageBox::setIconAndDescribe(Sprite* icon, const std::string& text, Color3 color) {
  Node* plate = getChildByTag(kPlate);
  if (!icon || !plate) return;
  const Vec2 place{80, 120};
  const Size size = icon->getContentSize();
  // The place is counted from the plate's corner, as the icon becomes a child of the plate.
  icon->setPosition(place);
  plate->addChild(icon, 10, kIcon);
  if (text.empty()) return;
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, 24);
  const Size room = label->getContentSize();
  label->setColor(color);
  label->setAnchor({0, 0});
  // A text wider than the icon begins at the icon's left edge, a narrower one is centred under it.
  // With an icon 80 wide, a text of 120 begins at 80 - 40 = 40 and one of 50 at 80 - 25 = 55.
  label->setPosition(place.x - (room.width > size.width ? size.width / 2 : room.width / 2),
                     place.y - size.height / 2 - room.height);
  plate->addChild(label, 10);
}

void QNMessageBox::createItmeIcon(Sprite* first, Sprite* second) {
  // Both or none: with one missing, the other isn't added either.
  if (!first || !second) return;
  addChild(first, kContentZ, kFirstItem);
  addChild(second, kContentZ + 1, kSecondItem);
  // The layout is applied last, when the new children are there to be placed.
  setLayout(kLayoutTable);
}

void QNMessageBox::createTipsSprite(Sprite* sprite) {
  if (!sprite) return;
  addChild(sprite, kPlateZ, kTipsSprite);
  setLayout(kLayoutTable);
}

void QNMessageBox::setLayout(const std::string& name) { QNLayoutConfig::layoutByConfig(name, this); }

// --- place

void QNMessageBox::showOn(Node* parent, int tag) {
  if (!parent) return;
  // Comes first, because the place is worked out from the parent.
  parent->addChild(this, QNLayout::kTopZ, tag);
  setPositionInWinMid();
  QNLayout::popUpWindow(this);
}

void QNMessageBox::setPositionInWinMid() {
  const Node* parent = getParent();
  if (!parent) return QNModel::writeToLogFile("setPositionInWinMid");
  const float rate = QNLayout::getRate();
  const Size size = getContentSize();
  if (parent == QNMainScene::get()) {
    // The main scene isn't scaled, so the box takes the rate itself and its scaled size is
    // centred. At a rate of 1.5 and a window of 1920 by 1080, a box of 544 by 300 is placed at
    // (1920 - 816) / 2 = 552 and (1080 - 450) / 2 = 315.
    const Size window = Director::get().getWindowSize();
    QNLayout::setScaleByRate(this);
    setPosition({(window.width - size.width * rate) / 2, (window.height - size.height * rate) / 2});
    return;
  }
  // The parent is scaled like the design area, but may stand anywhere in it. Its middle rests while it pops in.
  const Vec2 half{parent->getContentSize().width / 2, parent->getContentSize().height / 2};
  const Vec2 middle = parent->toWindow(half) - QNLayout::getNewScenePosition();
  const Size design = QNLayout::getDefalutSize();
  // Dividing by the rate gives design units. With a parent 600 wide whose middle is at 640 of
  // 1280, x is 368 + 300 - 640 = 28, and the box is centred in it. If the parent stands 100
  // further right, x is -72, and the box stays in the middle of the window.
  setPosition({(design.width - size.width) / 2 + half.x - middle.x / rate,
               (design.height - size.height) / 2 + half.y - middle.y / rate});
}

void QNMessageBox::setPosition(Vec2 position) {
  // The position is meant for the anchor point, while the layer is given its lower left corner.
  // With an anchor of 0.5, 0.5 and a size of 544 by 300, the point 400, 300 becomes 128, 150. Size
  // and anchor have to be set before, since a later change isn't worked in here.
  const Size size = getContentSize();
  Layer::setPosition(Vec2{position.x - getAnchor().x * size.width, position.y - getAnchor().y * size.height});
}
