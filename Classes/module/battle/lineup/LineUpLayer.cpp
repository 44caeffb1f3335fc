/*
 * Shows the formation and its bench, turns touches into requests and draws their outcome before
 * the server confirms it. A touch goes through findItemAt() and findCellAt() to place() or move(),
 * which send a request through the manager and note the expected place in moves_. show() draws the
 * manager's state first and the notes over it. update() polls the manager's change flag, drops the
 * notes it confirms, and takes the rest back once no answer is due. After a successful init()
 * items_ holds at least the role, so its front is used without a check.
 */
#include "module/battle/lineup/LineUpLayer.h"

#include <algorithm>
#include <cmath>

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/battle/lineup/DragItem.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"
#include "module/viewer/QNMarketDialog.h"

using namespace engine;

namespace Quen {

namespace {

constexpr Vec2 kBenchPoints[] = {{136, 518}, {293, 518}, {136, 318}, {293, 318}, {136, 118}, {293, 118}};
// Indexed by position, line * 3 + column: 5 is the third place of the second line, at 829, 176.
constexpr Vec2 kGridPoints[] = {{729, 341}, {844, 287}, {955, 230}, {606, 289}, {715, 231},
                                {829, 176}, {488, 226}, {599, 172}, {713, 115}};
constexpr int32_t kBench = QNRoleFormation::kBench;
constexpr int32_t kMiddle = 4;
constexpr int32_t kTopLevel = 4;
constexpr int32_t kRoleLevelsOfLevel = 10;
constexpr int kRoleTag = 1;
// Above the z that updateItemPosition() gives, which is 8 at most, so a held figure covers the
// standing ones.
constexpr int kHeldZ = 106;
constexpr int kMoves[] = {Msg::CS_MSG_ADD_PARTNER_TO_FORMATION, Msg::CS_MSG_DRAG_BETWEEN_POSITIONS};
constexpr float kLeastDrag = 10;  // a finger that taps moves a little too

constexpr int kBackLine = 20001;
constexpr int kMiddleLine = 20002;
constexpr int kFrontLine = 20003;
constexpr int kItemName = 20015;
constexpr int kItemCount = 20016;
constexpr int kLevel = 20035;
constexpr int kUnitCount = 20036;
constexpr int kItemFrame = 38;
constexpr int kIconTag = 1;  // on that
constexpr int kDragHint = 180;

constexpr GuidePointer kAtFirstPet{904, 50000};
constexpr GuidePointer kAtCloseWhenPlaced{905, 50000};
constexpr GuidePointer kAtUpgrade{907, 20037};
constexpr GuidePointer kAtCloseWhenUpgraded{908, 20039};

using ItemAndCount = std::pair<uint32_t, int32_t>;

bool isShort(const ItemAndCount& item) {
  return static_cast<int64_t>(items().getItemNumById(item.first)) < item.second;
}

// Of what the next level takes, the first that is short, else the first.
ItemAndCount upgradeItem() {
  // Without a row for this level the pair is 0 and 0, which showPrice() takes as no item.
  const auto level = tables().getFormationDataByLv(lineUp().getFormationLevel());
  if (!level) return {};
  const ItemAndCount first(level->upgradeItemId, level->upgradeItemCount);
  if (isShort(first)) return first;
  const auto lacking = std::ranges::find_if(level->upgradeItems, isShort);
  return lacking == level->upgradeItems.end() ? first : ItemAndCount(*lacking);
}

// Pets beyond the sixth share the last point: index 7 gives 293, 118.
Vec2 benchPoint(size_t index) { return kBenchPoints[std::min(index, std::size(kBenchPoints) - 1)]; }
float lengthOf(Vec2 way) { return std::hypot(way.x, way.y); }

}  // namespace

// --- building

bool LineUpLayer::init() {
  frames::load("gameUI/Formation/Formation.plist");
  frames::load("items.plist");
  if (!load("panelkit/lineup.json", Fit::Window, 0, -1)) return false;
  const Size size = getContentSize();
  QNParts::picture(this, "gameUI/Formation/CenterHighLight.png", {{193 * size.width / 705, 12 * size.height / 396}});
  if (!addCells() || !addItems()) return false;
  setButtons({{kUpgrade, &LineUpLayer::upgrade}, {kClose, &LineUpLayer::close}});
  kAtUpgrade.showIfBegun(this, getButton(kUpgrade));
  show();
  scheduleUpdate();
  return setModal(80, kClose);
}

bool LineUpLayer::addCells() {
  for (size_t position = 0; position < cells_.size(); ++position) {
    const std::string frame = position == kMiddle ? "BGUnlock1.png" : QNFormat::text("BGLock%d.png", position % 3);
    cells_[position] = QNParts::picture(this, frame, {kGridPoints[position], QNParts::kFoot});
    if (!cells_[position]) return false;
  }
  return true;
}

// The role is seen once the server has told its place.
bool LineUpLayer::addItems() {
  // The order matters: the guide points at items_.front(), which has to be a pet when there is
  // one, so the role is added last.
  for (const QNPetsConfig& pet : pets().getAllPetConfig()) {
    DragItem* item = DragItem::createForPet(pet.id);
    if (!QNParts::put(this, item, {benchPoint(items_.size()), QNParts::kFoot})) return false;
    items_.push_back(item);
  }
  DragItem* role = DragItem::createForRole();
  if (!QNParts::put(this, role, {kGridPoints[5], QNParts::kFoot, kHeldZ, kRoleTag})) return false;
  role->setVisible(false);
  items_.push_back(role);
  return true;
}

// The observers are added here and dropped in onExit(), so both have to stay paired. The query
// fetches the formation anew on every entry.
void LineUpLayer::onEnter() {
  QNPanel::onEnter();
  letGo();  // of what a finger held when another scene came
  notifications::observe(news::kBag, {this, &LineUpLayer::updateReadme});
  for (const int request : kMoves) {
    notifications::observe(news::kRefused + std::to_string(request), {this, &LineUpLayer::takeMovesBack});
  }
  lineUp().FormationQry();
}

void LineUpLayer::onExit() {
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

DragItem* LineUpLayer::getItem(uint64_t unitId) const {
  const auto item = std::ranges::find(items_, unitId, &DragItem::getuId);
  return item == items_.end() ? nullptr : *item;
}

// --- showing

// The figures are read one a frame while the panel pops in: all at once they would hold it up.
void LineUpLayer::update(float /*seconds*/) {
  if (figuresLoaded_ < items_.size()) items_[figuresLoaded_++]->loadFigure();
  // Asking clears the flag, so it is read once a frame, and the frame that finds it set has to do
  // the whole redrawing.
  if (!lineUp().isUpdateNeeded()) {
    if (!moves_.empty() && !isAnswerDue()) takeMovesBack();
    return;
  }
  // A move is settled when the manager has the unit at the noted place. With 7 noted for 4 and 8
  // for 1, an answer that puts just 7 on 4 leaves the note of 8.
  std::erase_if(moves_, [](const auto& move) { return lineUp().getUnitAt(move.second) == move.first; });
  // Notes that remain wait for a later answer; without this the next frame could find none due and
  // take them back.
  if (!moves_.empty()) nextAnswer_.sent();
  show();
  showGuides();
}

bool LineUpLayer::isAnswerDue() const { return nextAnswer_.isPending() || std::ranges::any_of(kMoves, isPending); }

void LineUpLayer::takeMovesBack() {
  moves_.clear();
  show();
}

// The item that a finger holds is left where it is.
void LineUpLayer::show() {
  for (const QNRoleFormation& unit : lineUp().getRolesOnFormation()) {
    if (DragItem* item = getItem(unit.id); item && item != held_) updateItemPosition(item, unit.position);
  }
  updateBenchPosition();
  // The notes come last: a pet on its way from the bench is still on the manager's bench, so
  // updateBenchPosition() would put it back there.
  for (const auto& [unitId, position] : moves_) {
    if (DragItem* item = getItem(unitId); item && item != held_) updateItemPosition(item, position);
  }
  for (const int32_t position : lineUp().getOpenedIndex()) {
    // Position / 3 is the line: 0 to 2 take picture 0, 3 to 5 picture 1, 6 to 8 picture 2.
    cells_[static_cast<size_t>(position)]->setFrame(QNFormat::text("BGUnlock%d.png", position / 3));
  }
  updateReadme();
}

// Lower on the screen is in front.
void LineUpLayer::updateItemPosition(DragItem* item, int32_t position) {
  const Vec2 point = kGridPoints[position];
  item->setVisible(true);
  item->setBattleIndex(position);
  item->setPosition(point);
  // The z is the number of places that are higher on the screen: six lie above 829, 176, so a
  // figure there gets 6, and the lowest place gets 8.
  item->setZ(static_cast<int>(std::ranges::count_if(kGridPoints, [point](Vec2 other) { return other.y > point.y; })));
}

void LineUpLayer::updateBenchPosition() {
  size_t seat = 0;
  for (const QNRoleFormation& unit : lineUp().getRoleOffFormation()) {
    DragItem* item = getItem(unit.id);
    // A pet without an item takes no seat, so no gap is left for it.
    if (!item) continue;
    item->setBenchIndex(static_cast<int32_t>(seat));
    // The seat is counted before a held pet is skipped, so the others don't close up while it is
    // dragged.
    const Vec2 point = benchPoint(seat++);
    if (item == held_) continue;
    item->setBattleIndex(kBench);
    item->setPosition(point);
    item->setZ(0);
  }
}

void LineUpLayer::updateReadme() {
  const auto write = [this](int tag, const char* key, auto... values) {
    setText(tag, QNFormat::text(say(key), values...));
  };
  const int32_t level = lineUp().getFormationLevel();
  const auto* levels = QNPbDictListController::getPbdInCache("xml/formation_attr_config.pbd");
  setShown(kUpgrade, level != kTopLevel);
  write(kFrontLine, "LineupFront", lineUp().getFormationAttrByType(FORMATION_FRONT_VALUE));
  write(kMiddleLine, "LineupMiddle", lineUp().getFormationAttrByType(FORMATION_MIDDLE_VALUE));
  write(kBackLine, "LineupBack", lineUp().getFormationAttrByType(FORMATION_BACK_VALUE));
  write(kLevel, "LineupLevel", level, levels ? levels->count() - 1 : 0);  // its first element is the version
  write(kUnitCount, "LineupRolecount", lineUp().getRolesOnFormation().size(), ownRole::number(ROLE_FORMATION_UNITS));
  for (const int tag : {kLevel, kUnitCount}) setTextColor(tag, colors::kGold);
  showPrice(level != kTopLevel);
}

// At the top level the pair is empty, and item 0 hides the frame and clears both texts, so no
// earlier price stays on the panel.
void LineUpLayer::showPrice(bool hasNextLevel) {
  const auto [item, needed] = hasNextLevel ? upgradeItem() : ItemAndCount();
  const std::string icon = item ? items().getItemIconIdDictById(Msg::ITEM_TYPE_PROPS, item) : "";
  setShown(kItemFrame, item != 0);
  put(kItemFrame, icon.empty() ? nullptr : Sprite::createWithFrame(icon), kIconTag);
  setText(kItemName, item ? say("LineupItemName") + items().getItemNameById(Msg::ITEM_TYPE_PROPS, item) : "",
          getRoomBetween(kItemName, kUpgrade));
  setText(kItemCount, item ? QNFormat::text("%d/%d", items().getItemNumById(item), needed) : "");
}

// --- touches

uint64_t LineUpLayer::getUnitAt(int32_t position) const {
  // A note counts before the manager's word. If unit 7 stands on 2 and is noted for 5, then 5
  // gives 7 and 2 gives 0, so the place it leaves can already be taken.
  for (const auto& [unitId, place] : moves_) {
    if (place == position) return unitId;
  }
  const uint64_t unitId = lineUp().getUnitAt(position);
  return moves_.contains(unitId) ? 0 : unitId;
}

// Figures are narrower than their pictures, which overlap: only the middle half counts, and of two the nearer.
DragItem* LineUpLayer::findItemAt(const Touch& touch) const {
  DragItem* found = nullptr;
  float nearest = 0;
  for (DragItem* item : items_) {
    const Vec2 off = item->toNode(touch.location) - QNParts::middleOf(item);
    // A standing figure whose picture is 200 wide is hit up to 50 from its middle; a bench card
    // counts over its whole width.
    if (!item->isTouched(touch) || (item->isOnBattle() && std::abs(off.x) > item->getContentSize().width / 4)) continue;
    if (found && lengthOf(off) >= nearest) continue;
    found = item;
    nearest = lengthOf(off);
  }
  return found;
}

int32_t LineUpLayer::findCellAt(const Touch& touch) const {
  int32_t found = kBench;
  // The opened positions are a sorted set, so where two cells are hit the higher position wins.
  for (const int32_t position : lineUp().getOpenedIndex()) {
    if (getCell(position)->isTouched(touch)) found = position;
  }
  return found;
}

// A touch that finds no item is still accepted, since its end may put the tapped pet on a place.
// While a figure is held, another finger is turned away and finger_ stays as it is.
bool LineUpLayer::onTouchBegan(const Touch& touch) {
  if (isClosing() || held_) return false;
  finger_ = touch.id;
  held_ = findItemAt(touch);
  if (!held_) return true;
  setBeginPos(held_->getPosition());
  held_->selected();
  held_->setZ(kHeldZ);
  if (!held_->isOnBattle()) selectBenchPet(held_);
  return true;
}

void LineUpLayer::onTouchMoved(const Touch& touch) {
  if (!held_ || touch.id != finger_) return;
  // Dividing by the layout's rate turns the finger's way into the panel's units: at a rate of 2, a
  // way of 30 shifts the figure by 15.
  held_->setPosition(held_->getPosition() + touch.delta() * (1 / QNLayout::getRate()));
  // Once set, this stays until letGo(), so a figure dragged away and brought back near its start
  // still counts as moved.
  moved_ = moved_ || lengthOf(held_->getPosition() - beginPos_) > kLeastDrag;
  if (held_ == items_.front()) moveFinger(false);
}

void LineUpLayer::onTouchEnded(const Touch& touch) {
  if (touch.id != finger_) return;
  const int32_t target = findCellAt(touch);
  // A tap on a free place holds nothing; then the pet that was tapped on the bench before is
  // meant.
  DragItem* item = held_ ? held_ : tapped_;
  // place() leaves the item's battle index alone, so a pet just placed doesn't also pass the next
  // test; the index follows in show(), which letGo() calls.
  if (item && !item->isOnBattle()) place(item, target);
  if (item && item->isOnBattle() && moved_) move(item, target);
  letGo();
}

void LineUpLayer::onTouchCancelled(const Touch& touch) {
  if (touch.id == finger_) letGo();
}

// A figure that wasn't put into the formation goes back.
void LineUpLayer::letGo() {
  moved_ = false;
  // held_ is emptied before show(), which would otherwise skip this item. The old position is set
  // first, so that show() can overrule it with a noted place.
  DragItem* item = std::exchange(held_, nullptr);
  if (item) {
    item->unselected();
    item->setPosition(beginPos_);
  }
  show();
  // This follows show(), which sets a bench pet's z back to 0, while moveFinger() lifts it again.
  if (item == items_.front()) moveFinger(true);
}

// Null ends the choice and darkens the cards. Items whose picture isn't a BenchSprite are passed
// over by the cast.
void LineUpLayer::selectBenchPet(DragItem* item) {
  tapped_ = item;
  for (const DragItem* one : items_) {
    if (auto* card = dynamic_cast<BenchSprite*>(one->getNormalImage())) card->setHighLightVisible(one == item);
  }
}

void LineUpLayer::place(DragItem* pet, int32_t target) {
  // Ending off the open cells is no error: a tap on a bench card comes through here and leaves the
  // card chosen for the next tap.
  if (target == kBench) return;
  // Notes are included, so a place that another pet is on its way to is refused before the server
  // has answered.
  const uint64_t there = getUnitAt(target);
  if (there == hub().getRoleId()) return refuse(say("FormationMainRole"));
  if (lineUp().getRolesOnFormation().size() >= ownRole::number(ROLE_FORMATION_UNITS)) {
    return refuse(say("lineUpInvalid"));
  }
  if (there != 0) return refuse(say("lineHold"));
  selectBenchPet(nullptr);
  lineUp().PetOnFormation(pet->getuId(), static_cast<uint32_t>(target));
  moves_[pet->getuId()] = target;
  kAtFirstPet.hide(this);
  setShown(kDragHint, false);
}

void LineUpLayer::move(const DragItem* item, int32_t target) {
  const int32_t from = item->getBattleIndex();
  if (target == from) return;
  if (target == kBench) {
    if (!item->canDrop()) return refuse(say("FormationMainRole"));
    // With the note gone show() follows the manager again, so the pet stands in the formation
    // until the answer benches it.
    moves_.erase(item->getuId());
    return lineUp().PetOffFormation(item->getuId(), static_cast<uint32_t>(from));
  }
  lineUp().DragInFormation(static_cast<uint32_t>(from), static_cast<uint32_t>(target));
  // They change places, unless the other one is just being taken off.
  const uint64_t other = getUnitAt(target);
  if (other != 0 && !isPending(Msg::CS_MSG_REMOVE_PARTNER_FROM_FORMATION)) moves_[other] = from;
  // Written after getUnitAt(), which could otherwise find the dragged unit itself at the target.
  // With A on 1 dragged onto B on 4, the notes end as B for 1 and A for 4.
  moves_[item->getuId()] = target;
}

void LineUpLayer::refuse(const std::string& text) { hub().messageBox(text, this); }

// --- upgrading

bool LineUpLayer::checkUpgradePrice(Node* parent) {
  // The item is tested before the copper, so at most one offer is made for a tap.
  const ItemAndCount item = upgradeItem();
  if (isShort(item)) {
    hub().marketDialog->offerItem(item.first, parent, true, false);
  } else if (int64_t{ownRole::number(ROLE_COPPER)} < lineUp().getFormationAttrByType(FORMATION_UPGRADE_COPPER)) {
    hub().marketDialog->offerCopper(parent, true, false);
  } else {
    return true;
  }
  return false;
}

void LineUpLayer::upgrade() {
  // The pending test keeps a second tap from asking for another level before the first answer.
  if (isPending(Msg::CS_MSG_FORMATION_UPGRADE) || !checkUpgradePrice(this)) return;
  // The role needs ten levels for each level the formation has: 30 to leave level 3.
  const int64_t needed = int64_t{lineUp().getFormationLevel()} * kRoleLevelsOfLevel;
  if (ownRole::number(ROLE_LEVEL) < needed) return refuse(QNFormat::text(say("lineupTips"), needed));
  lineUp().FormationUpgrade();
  kAtUpgrade.hide(this);
  kAtCloseWhenUpgraded.showIfBegun(this, getButton(kClose));
}

// --- the guide

void LineUpLayer::showGuides() {
  const bool hasPets = items_.size() > 1;  // beside the role
  if (hasPets && kAtFirstPet.showIfBegun(this, items_.front())) {
    setShown(kDragHint, true);
    const Node* finger = items_.front()->getChildByTag(kAtFirstPet.tag + 1);
    const Widget* hint = getWidget(kDragHint);
    if (finger && hint) {
      fingerStart_ = finger->getPosition();
      // With a hint of 200 by 100 the finger ends 100 to the right of its start and 30 below it.
      fingerTarget_ = fingerStart_ + Vec2{hint->getContentSize().width / 2, 20 - hint->getContentSize().height / 2};
      moveFinger(true);
    }
  }
  kAtCloseWhenPlaced.showIfBegun(this, getButton(kClose));
}

// The guide's finger shows the way from the first pet to the formation, except while the player drags that pet.
void LineUpLayer::moveFinger(bool on) {
  Node* finger = items_.front()->getChildByTag(kAtFirstPet.tag + 1);
  if (!finger) return;
  // The running loop is stopped and the finger put back first, since this is called again during a
  // drag and after it.
  finger->stopAllActions();
  finger->setPosition(fingerStart_);
  finger->setVisible(on);
  if (!on) return;
  // The finger is a child of the pet's item, so it rises above the other figures only together
  // with the pet.
  items_.front()->setZ(kHeldZ);
  finger->runAction(actions::repeatForever(
      actions::sequence({actions::moveTo(2.5f, fingerTarget_), actions::moveTo(0, fingerStart_)})));
}

}  // namespace Quen
