/*
 * Fills and runs one reminder popup: the id picks a row of the guide table and an entry of
 * `kLooks`, which together decide texts, buttons and picture. `init` builds all of it, and `popUp`
 * places it afterwards, once it has a parent. Go, close and the timer all lead to `end`, which
 * removes the popup and then runs the callback for that way out. Removal passes through `cleanup`,
 * which sets `ended_` and so keeps a second end from doing anything.
 */
#include "module/newGuide/QNKeepGuideLayer.h"

#include <algorithm>

#include "Hub.h"
#include "engine/services/Settings.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"

using namespace engine;

namespace {

constexpr int kLayout = 400;
constexpr int kFirstText = 20001;
constexpr int kSecondText = 20002;
constexpr int kNeverAgainText = 20010;
constexpr int kItemName = 21001;
constexpr int kIconTag = 1;
constexpr int kPriority = 102;  // behind the HUD and the map, which stay usable
constexpr int kRecruitPriority = -128;
constexpr float kIconRoom = 100;
constexpr uint32_t kRecruitReminder = 121;  // in the middle of the pets' panel, and modal

enum Caption { kNoButton = 0, kWear = 5, kLineUp = 8, kGoThere = 21955, kUse = 21956 };
enum Subject { kNothing, kEquip, kProps, kFeature, kPet };

struct Looks {
  uint32_t keepId;
  Caption caption;
  Subject subject;
};

// One entry for each reminder id: what its button says and what the picture shows. A caption's
// value is also the tag of the widget with that word, so it has to match the layout.
constexpr Looks kLooks[] = {
    {100, kWear, kEquip},      {101, kGoThere, kNothing}, {102, kGoThere, kFeature},  {103, kUse, kProps},
    {104, kUse, kProps},       {105, kGoThere, kFeature}, {106, kUse, kProps},        {107, kGoThere, kFeature},
    {108, kUse, kProps},       {109, kGoThere, kProps},   {110, kGoThere, kFeature},  {111, kGoThere, kFeature},
    {112, kUse, kProps},       {113, kUse, kProps},       {114, kNoButton, kNothing}, {115, kGoThere, kFeature},
    {116, kGoThere, kFeature}, {117, kGoThere, kFeature}, {118, kGoThere, kFeature},  {119, kLineUp, kPet},
    {120, kUse, kProps},       {121, kLineUp, kPet},
};

// An id without an entry gets neither button nor picture, so a new row in the table needs one here
// to lead anywhere.
Looks looksOf(uint32_t keepId) {
  const auto* found = std::ranges::find(kLooks, keepId, &Looks::keepId);
  return found == std::end(kLooks) ? Looks{keepId, kNoButton, kNothing} : *found;
}

}  // namespace

QNKeepGuideLayer* QNKeepGuideLayer::create(uint32_t keepId, uint32_t value) {
  return makeInit<QNKeepGuideLayer>(keepId, value);
}

int QNKeepGuideLayer::getYesBtnTag(uint32_t keepId) { return looksOf(keepId).caption; }

bool QNKeepGuideLayer::init(uint32_t keepId, uint32_t value) {
  const KeepGuideStep* step = guides().getKeepStep(keepId);
  if (QNModel::breakIf(!step) || !load("panelkit/huode.json", Fit::Parent, kLayout)) return false;
  keepId_ = keepId;
  guideToBegin_ = step->newplayId;

  // The buttons come five before the popup itself, at 97 for a usual reminder and at -133 for the
  // modal one, so that a tap reaches them before the popup takes it.
  const int priority = keepId == kRecruitReminder ? kRecruitPriority : kPriority;
  setButtons({{kClose, &QNKeepGuideLayer::close},
              {kGo, &QNKeepGuideLayer::menuYesCallBack},
              {kNeverAgain, &QNKeepGuideLayer::menuNotAgainCallBack}},
             priority - 5);
  if (!setModal(priority, kGo)) return false;
  setShown(kNeverAgain, step->haveRemind);
  setShown(kNeverAgainText, step->haveRemind);
  setShown(kClose, step->haveClose);
  const int caption = getYesBtnTag(keepId);
  setShown(kGo, caption != kNoButton);
  // Shows the word on the button by its tag: reminder 100 has caption 5, so widget 5 appears.
  if (caption != kNoButton) setShown(caption, true);
  setText(kFirstText, step->text1);
  setText(kSecondText, step->text2);
  // Comes after the texts, because `showPet` replaces the second one with the pet's name.
  showSubject(*step, value);

  if (keepId != kRecruitReminder) QNLayout::setScaleByRate(this);
  // Running out of time counts as closing, so the close callback runs then too.
  scheduleOnce(&QNKeepGuideLayer::close, static_cast<float>(step->delTime));
  // Counted only when everything above has worked; `checkKeepGuideIsNeedbegain` compares the count
  // with the row's limit.
  guides().insertKeepInfoToMap(keepId);
  return true;
}

// Needs the parent, since the corner is worked out in its space. A popup of 300 by 200 gets the
// distances 640 - 150 + 200 = 690 from the left and 360 - 100 - 60 = 200 from the bottom.
void QNKeepGuideLayer::popUp() {
  if (keepId_ == kRecruitReminder) {
    QNLayout::setMidByAnchorPoint(this);
  } else {
    const Size size = getContentSize();
    const Size corner{640 - size.width / 2 + 200, 360 - size.height / 2 - 60};
    setPosition(QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, QNFROM_BOTTOM, corner, getParent(), true, true));
  }
  QNLayout::popUpWindow(this);
}

// --- what it tells of

void QNKeepGuideLayer::showSubject(const KeepGuideStep& step, uint32_t value) {
  switch (looksOf(keepId_).subject) {
    case kEquip:
      return showItem(Quen::Msg::ITEM_TYPE_EQUIP, value);
    case kProps:
      return showItem(Quen::Msg::ITEM_TYPE_PROPS, value);
    case kFeature:
      // Without a name in the table the layout's own picture stays.
      if (!step.iconName.empty()) setPicture(kIcon, step.iconName);
      return;
    case kPet:
      return showPet(value);
    case kNothing:
      return setShown(kIcon, false);
  }
}

void QNKeepGuideLayer::showItem(int kind, uint32_t cfgId) {
  put(kIcon, QNQualityIcon::CreateIconWithQualityByID(cfgId, kind), kIconTag);
  setText(kItemName, items().getItemNameById(kind, cfgId));
  setTextColor(kItemName, items().getColorById(kind, cfgId));
  setShown(kItemName, true);
}

void QNKeepGuideLayer::showPet(uint32_t cfgId) {
  setText(kSecondText, pets().getPetAttributeById(cfgId, PET_NAME));
  setPicture(kIcon, pets().getPetAttributeById(cfgId, PET_ICON));
  // Only shrinks: a portrait 200 high gets the scale 0.5, one of 80 stays as it is.
  if (Widget* icon = getWidget(kIcon); icon && icon->getContentSize().height > kIconRoom) {
    icon->setScale(kIconRoom / icon->getContentSize().height);  // a portrait is larger than an icon
  }
}

// --- its ends

void QNKeepGuideLayer::menuYesCallBack() {
  // The guide is begun before the callback runs, so a screen opened by the callback already finds
  // it begun.
  guides().setStepIsBegin(guideToBegin_);
  end(onYes_);
}

void QNKeepGuideLayer::close() { end(onClose_); }

// Goes first, so that what is called may open the next reminder.
void QNKeepGuideLayer::end(Callback<> then) {
  // `ended_` becomes true in `cleanup`, during the removal below. The callback is a copy, as the
  // member may be gone with the layer by the time it is called.
  if (ended_) return;
  removeFromParent();
  then();
}

// Runs however it is removed, also together with its parent.
void QNKeepGuideLayer::cleanup() {
  QNPanel::cleanup();
  // Set before the renewal, so that `keepsTownWaiting` already says no for this one.
  ended_ = true;
  QNGuideLayer::renewGuideRunning();
}

void QNKeepGuideLayer::menuNotAgainCallBack() {
  const std::string key = QNNewGuideModel::getNotAgainKey(keepId_);
  // Each tap turns the stored choice round; while it is true, `checkKeepGuideIsNeedbegain` holds
  // this reminder back.
  settings::setBool(key, !settings::getBool(key));
  settings::flush();

  const QNMenuItem* box = getButton(kNeverAgain);
  auto* normal = dynamic_cast<Sprite*>(box->getNormalImage());
  auto* pressed = dynamic_cast<Sprite*>(box->getSelectedImage());
  if (!normal || !pressed) return;
  // Holds the first frame while the two images swap theirs; otherwise replacing it could free it
  // before the second image takes it.
  const Ptr<SpriteFrame> shown(normal->getFrame());
  normal->setFrame(pressed->getFrame());
  pressed->setFrame(shown.get());
}
