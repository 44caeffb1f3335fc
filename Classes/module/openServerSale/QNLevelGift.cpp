#include "module/openServerSale/QNLevelGift.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/time/QNTime.h"
#include "module/model/QNAwardTable.h"
#include "module/role/data/OwnRole.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

using Gift = QNLevelGiftData::Gift;

constexpr int kTimeLeftLabel = 20112;
constexpr size_t kSlots = 5;
enum InARow { kFirstFrame = 121, kFirstPlate = 133, kFirstLevelWord = 144 };
enum InASlot { kIcon = 131, kCount, kName = 143 };
constexpr Color3 kBlack{0, 0, 0};
constexpr Color3 kGood = colors::kBrightGreen;
constexpr Color3 kBad{205, 0, 0};

// The bright green needs an edge on the pale row.
Label* write(Node* row, const std::string& text, Color3 color, const QNParts::Place& place) {
  Label* label = QNParts::label(row, text, {.size = 20, .color = color}, place);
  if (color == kGood) label->setStroke(Stroke{{20, 60, 20}, 1});
  return label;
}

void addSlot(Node* row, int slot, const CltBattleResult& award) {
  const float x = 120 * static_cast<float>(slot);
  Node* frame =
      QNParts::picture(row, "gameUI/common/itemFrame.png", {{25 + x, 52}, QNParts::kCorner, 2, kFirstFrame + slot});
  Node* plate =
      QNParts::picture(row, "gameUI/levelGift/nameItem.png", {{28 + x, 16}, QNParts::kCorner, 2, kFirstPlate + slot});
  if (!frame || !plate) return;
  QNParts::put(frame, QNAward::createIcon(award.type, award.id),
               {QNParts::middleOf(frame), QNParts::kMiddle, 0, kIcon});
  QNParts::label(plate, QNAward::getLook(award.type, award.id).name,
                 {.size = 18, .color = {255, 228, 0}, .room = plate->getContentSize().width - 6},
                 {QNParts::middleOf(plate), QNParts::kMiddle, 0, kName});
  if (award.count == 1) return;
  QNParts::label(frame, std::to_string(award.count), {.size = 20},
                 {{frame->getContentSize().width - 11, 7}, {1, 0}, 3, kCount});
}

void addLevel(Node* row, const Gift& gift) {
  const Color3 reached = ownRole::number(ROLE_LEVEL) >= gift.minLevel ? kGood : kBad;
  const std::pair<std::string, Color3> parts[] = {
      {say("levelGiftLabel1"), kBlack}, {std::to_string(gift.minLevel), reached}, {say("levelGiftLabel2"), kBlack}};
  Vec2 at{25, 165};
  int tag = kFirstLevelWord;
  for (const auto& [text, color] : parts) {
    at.x += write(row, text, color, {at, QNParts::kCorner, 2, tag++})->getContentSize().width;
  }
}

void addClaim(Node* row, const Gift& gift) {
  const uint32_t left = levelGifts().getGiftLeftNum(gift.id);
  write(row, gift.isLimited() ? QNFormat::text(say("leftNum"), left, gift.initCount) : say("leftMany"),
        gift.isLimited() && left == 0 ? kBad : kGood, {{645, 119}, QNParts::kCorner, 3, QNLevelGift::kCopies});
  if (levelGifts().isAwardByBaseId(gift.id)) {
    QNParts::picture(row, "gameUI/levelGift/award.png", {{700, 78}, QNParts::kMiddle, 2, QNLevelGift::kTakenMark});
    return;
  }
  QNMenu* claim = QNParts::button(row, {"panelkit/public/gonggonganniu_xiao.png", "", say("getFirst")},
                                  [id = gift.id](Node*) { levelGifts().reqGetLevelGift(id); },
                                  {{636, 61}, QNParts::kCorner, 2, QNLevelGift::kClaim});
  if (!claim) return;
  claim->setTouchEffectEnable(false);
  claim->getQNMenuItem()->setTextColor({94, 40, 13});
  claim->getQNMenuItem()->closeShadow();
}

}  // namespace

bool QNLevelGift::init() {
  QNAward::loadIcons();
  if (!load("panelkit/dengjilibao.json", Fit::Window, 0)) return false;
  setButtons({{kClose, &QNLevelGift::close}});
  prepareContent();
  TableView* table = TableView::create(this, Size{810, 486});
  table->setOrder(TableView::Order::TopDown);
  table->setTouchPriority(70);
  QNParts::put(this, table, {{340, 38}, QNParts::kCorner, 2, kTable});
  return setModal(80, kClose);
}

void QNLevelGift::onEnter() {
  QNPanel::onEnter();
  levelGifts().reqQryLevelGift();
}

void QNLevelGift::onExit() {
  QNPanel::onExit();
  QNMainScene* scene = QNMainScene::get();
  if (scene && scene->isOnStage() && hub().getLevelGiftData()) scene->changeLevelGiftIcon();
}

void QNLevelGift::updateView() {
  prepareContent();
  getChild<TableView>(kTable)->reload();
}

void QNLevelGift::prepareContent() {
  rows_ = levelGifts().getGifts();
  const auto waiting =
      std::ranges::stable_partition(rows_, [](const Gift& gift) { return levelGifts().canTake(gift); });
  std::ranges::reverse(waiting);

  setShown(kTimeLeftLabel, !levelGifts().isTimeOver());
  if (levelGifts().isTimeOver()) return removeChildByTag(kCountDown);
  const double hours = static_cast<double>(levelGifts().getEndTime() - QNTime::getServerTime()) / 3600;
  if (auto* running = getChild<QNCountDownLabel>(kCountDown)) return running->setTime(hours);
  QNCountDownLabel* countDown = QNCountDownLabel::create(hours, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(this, countDown, {{1003, 543}, QNParts::kCorner, 2, kCountDown})) return;
  countDown->setColor({239, 35, 35});
  countDown->setFontSize(18);
  countDown->timeEndCallback({this, &QNLevelGift::updateView});
}

TableCell* QNLevelGift::makeCell(TableView* table, int index) {
  TableCell* row = table->takeReusableCell();
  if (!row) row = TableCell::create();
  row->removeAllChildren();
  const Gift& gift = rows_[static_cast<size_t>(index)];
  QNParts::stretched(row, "panelkit/public/xiaodi_huangse.png", getCellSize(table, index), {.z = 1});
  const QNAwardTable::Awards awards = QNAwardTable::allOfList(gift.awardList);
  for (size_t i = 0; i < std::min(awards.size(), kSlots); ++i) addSlot(row, static_cast<int>(i), awards[i]);
  addLevel(row, gift);
  addClaim(row, gift);
  return row;
}
