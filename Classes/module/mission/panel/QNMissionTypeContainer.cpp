/*
 * Assembles the task panel and turns its tabs into a filter for the list. Two choices are kept
 * side by side, the kind of task and whether taken or acceptable ones are shown, and a tap changes
 * one and leaves the other. Each choice runs `initData`, which marks the open tabs and refills the
 * list; the list in turn updates the details. `init` only builds the parts, so `initData` must be
 * called once afterwards to fill them.
 */
#include "module/mission/panel/QNMissionTypeContainer.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/mission/panel/QNMissionDetailView.h"
#include "module/mission/panel/QNMissionListView.h"

using namespace engine;

namespace {

constexpr int kPriority = 80;
constexpr int kBackgroundZ = 10000;
constexpr int kContentZ = kBackgroundZ + 1;
constexpr const char* kTypeKeys[] = {"allMission", "main", "branch", "daily", "activity", "attack"};

// The open tab is the disabled one, and has the second picture.
QNMenuItem* createTab(const std::string& picture, const char* key, float fontSize, Callback<Node*> onTap) {
  const std::string open = "UI/common/" + picture + "2.png";
  QNMenuItem* tab = QNMenuItem::create("UI/common/" + picture + "1.png", open, say(key), std::move(onTap));
  if (QNModel::breakIf(!tab)) return nullptr;
  // Open tabs are disabled by `initData`, so the picture for the disabled state is what marks
  // them.
  tab->setDisabledImage(Sprite::create(open));
  tab->setFontName(QNLabelTTF::kArtFont);
  tab->setFontSize(fontSize);
  return tab;
}

}  // namespace

bool QNMissionTypeContainer::init() {
  setContentSize(QNLayout::getDefalutSize());
  Node* background =
      QNParts::picture(this, "UI/Mission/mission_back.jpg", {QNParts::middleOf(this), QNParts::kMiddle, kBackgroundZ});
  if (!background) return false;
  QNFigureLayer* frame = QNFigureLayer::create();
  background->addChild(frame);
  frame->setCloseButton({this, &QNMissionTypeContainer::close}, QNMenu::kPriority);
  if (QNModel::breakIf(frame->getChildren().empty())) return false;  // no way out
  frame->setItems(QNFIGURE_BIG);

  QNParts::picture(this, "UI/Mission/downButton.png", {{445, 80}, QNParts::kMiddle, kContentZ});
  addTabs();
  // Made before the list, which needs it at creation to report the selected task. Setting out on a
  // walk removes the whole panel.
  QNMissionDetailView* details = QNMissionDetailView::create({this, &QNMissionTypeContainer::remove});
  addChild(details, kContentZ);
  list_ = QNParts::add(this, QNMissionListView::create(details), {{280, 100}, QNParts::kCorner, kContentZ, kList});
  QNLayout::childLayerAutoScale(this);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

void QNMissionTypeContainer::addTabs() {
  QNMenu* menu = QNMenu::create();
  menu->setPosition(0, 0);
  addChild(menu, kContentZ, kMenu);
  const Callback<Node*> onTap(this, &QNMissionTypeContainer::chooseTab);
  float y = 564;
  // The tag of each tab is both its index into `kTypeKeys` and the filter value handed to the
  // list, so the three must keep the same order.
  for (int type = kAllTab; type <= kLastTypeTab; ++type) {
    Node* tab = createTab("bigtable", kTypeKeys[type], 48, onTap);
    // Tabs stack downwards from 564 by their own height; one that couldn't be made takes no space.
    if (QNParts::put(menu, tab, {.at = {140.8f, y}, .tag = type})) y -= tab->getContentSize().height;
  }
  QNParts::put(menu, createTab("table", "accepted", 28, onTap), {.at = {295, 554}, .tag = kAcceptedTab});
  QNParts::put(menu, createTab("table", "acceptable", 28, onTap), {.at = {455, 554}, .tag = kAcceptableTab});
}

void QNMissionTypeContainer::chooseTab(Node* tab) {
  // Tags 0 to 5 choose the kind; the remaining two, 10 and 11, choose between taken and acceptable
  // tasks.
  if (tab->getTag() <= kLastTypeTab) {
    typeFilter_ = tab->getTag();
  } else {
    acceptableShown_ = tab->getTag() == kAcceptableTab;
  }
  initData();
}

void QNMissionTypeContainer::initData() {
  const int listTab = acceptableShown_ ? kAcceptableTab : kAcceptedTab;
  for (const Ptr<Node>& child : getChildByTag(kMenu)->getChildren()) {
    if (auto* tab = dynamic_cast<MenuItem*>(child.get())) {
      // Exactly one tab of each group ends up disabled. With the initial values these are 0 and
      // 10, and all others can be tapped.
      tab->setEnabled(tab->getTag() != typeFilter_ && tab->getTag() != listTab);
    }
  }
  list_->updateListView(acceptableShown_, typeFilter_);
}
