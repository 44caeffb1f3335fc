/*
 * Draws one copy as a tappable picture, and works out from the furthest copy won whether it is
 * open, won or the one to go to. These answers are asked anew on each call and not stored, so
 * showState can be repeated when the server tells more. A tap is passed to the parent list,
 * together with whether the copy may be swept.
 */
#include "module/battle/copies/QNCopyItem.h"

#include "Hub.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNMissionModel.h"

using namespace engine;

namespace {

constexpr uint32_t kMostCopies = 21;  // on one map
constexpr Color3 kClosed{80, 80, 80};

}  // namespace

bool QNCopyItem::init(uint32_t copyId, uint32_t index) {
  const auto copy = QNInstanceMgr::getComCopyById(copyId);
  if (QNModel::breakIf(!copy || copyId == 0 || index >= kMostCopies)) return false;
  copyId_ = copyId;
  before_ = copy->preId;

  Sprite* picture = Sprite::create("gameUI/copy/" + copy->itemImage);
  QNSpecialMenuItem* item = QNSpecialMenuItem::create(picture, {this, &QNCopyItem::menuCallBack});
  if (QNModel::breakIf(!item)) return false;
  picture_ = picture;
  item->setTag(kMenu);
  item->setAnchor({0, 0});
  setContentSize(item->getContentSize());
  QNMenu* menu = QNMenu::createWithArray({item}, false);
  menu->setTouchPriority(kPriority);
  menu->setPosition(0, 0);
  addChild(menu, 3, kMenu);

  QNParts::picture(this, "gameUI/copy/copyShader.png", {.z = 1, .tag = kShade});
  // This is decided once, here, so the task has to be traced before the items are created;
  // showState doesn't touch the marker.
  if (!isElite() && isCurrent()) {
    QNParts::put(this, QNCommonObject::createLoop("copyIconEff", "gameUI/copy", 8), {.z = 5, .tag = kMarker});
  }
  showState();
  return true;
}

void QNCopyItem::showState() {
  getChild<QNMenu>(kMenu)->setEnabled(isOpen());
  picture_->setColor(isOpen() ? colors::kWhite : kClosed);
}

bool QNCopyItem::isElite() const {
  return QNInstanceMgr::getCopyTypeByCopyId(copyId_) == QNInstanceMgr::kEliteCopyType;
}

bool QNCopyItem::isOpen() const {
  // A copy with no predecessor has before_ 0 and passes the first test whatever was won. Elite
  // copies must also be in the server's list.
  return QNInstanceMgr::getMaxCopyId() >= before_ && (!isElite() || instances().getOpenCopyIds().contains(copyId_));
}

bool QNCopyItem::isPassed() const {
  const uint32_t furthest = QNInstanceMgr::getMaxCopyId();
  // Ids are taken to grow along the way. With before_ 7, a furthest copy of 7 means open but not
  // won, and 8 means won. The first copy has no predecessor to compare with, so its own id is
  // used.
  return !isElite() && (before_ != 0 ? furthest > before_ : furthest >= copyId_);
}

// The one that the task wants; while that is closed or there is none, the first that isn't won.
bool QNCopyItem::isCurrent() const {
  const uint32_t furthest = QNInstanceMgr::getMaxCopyId();
  const uint32_t wanted = tasks().isTracingDaily ? tasks().dailyInstanceId : tasks().getCurrentInstanceId();
  const auto copy = QNInstanceMgr::getComCopyById(wanted);
  const bool isClosed = copy && copy->preId > furthest;
  // A daily task that wants no copy marks none, since 0 equals no item's id. A main task without a
  // copy falls through to the next line.
  if (!isClosed && (wanted != 0 || tasks().isTracingDaily)) return wanted == copyId_;
  return before_ == furthest || (before_ == 0 && furthest < copyId_);
}

void QNCopyItem::menuCallBack() {
  if (auto* list = dynamic_cast<QNCopyListScene*>(getParent())) list->copyTapped(copyId_, isPassed());
}
