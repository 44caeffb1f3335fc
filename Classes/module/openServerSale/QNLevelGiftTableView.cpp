/*
 * Draws one gift as a table row from a LevelGiftTableCell, without keeping the data. updateView
 * clears the row and builds it again: background, award slots, the level asked for, the copies
 * left, then either the button or the mark for a taken gift. Colours tell whether the level is
 * reached and whether copies remain. A press on the button only sends a claim; the row changes
 * when it is filled again.
 */
#include "module/openServerSale/QNLevelGiftTableView.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Hub.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/model/QNAwardTable.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr size_t kSlots = 5;
enum InASlot { kIcon = 131, kCount, kName = 143 };
constexpr const char* kPlate = "gameUI/levelGift/nameItem.png";
constexpr Color3 kBlack{0, 0, 0};
constexpr Color3 kGood = colors::kBrightGreen;
constexpr Color3 kBad{205, 0, 0};

// Currencies look as they do after battles.
QNAward::Look lookOf(const CltBattleResult& award) {
  // An empty name means that the type is not a currency, and the look is then found by type and
  // id.
  const QNAward::Look currency{QNInstanceMgr::getAwardNameByType(award.type),
                               QNInstanceMgr::getFrameNameByType(award.type)};
  return currency.name.empty() ? QNAward::getLook(award.type, award.id) : currency;
}

// The bright green can't be read on the pale row, so it gets a dark plate.
Label* write(Node* row, const std::string& text, Color3 color, Vec2 corner, int tag) {
  Label* words = label(row, text, {.size = 20, .color = color}, {corner, kCorner, 3, tag});
  const Size size = words->getContentSize();
  // The plate reaches 6 beyond the text at each side and 2 above and below, hence 12 and 4 more in
  // size.
  if (color == kGood) stretched(row, kPlate, {size.width + 12, size.height + 4}, {corner - Vec2{6, 2}, kCorner, 2});
  return words;
}

}  // namespace

void QNLevelGiftTableView::updateView(const LevelGiftTableCell& gift) {
  // The table hands out used rows, so the last gift's children must go first; otherwise its slots
  // and button would stay among the new ones.
  removeAllChildren();
  stretched(this, "panelkit/public/xiaodi_huangse.png", kSize, {.z = 1});
  const QNAwardTable::Awards awards = QNAwardTable::allOfList(gift.awardList);
  // Awards past the fifth are not shown.
  for (size_t i = 0; i < std::min(awards.size(), kSlots); ++i) addSlot(static_cast<int>(i), awards[i]);
  addLevel(gift.minLevel);
  addCopies(gift);
  if (!gift.taken) return addClaim(gift.id);
  picture(this, "gameUI/levelGift/award.png", {{700, 78}, kMiddle, 2, kTakenMark});
}

void QNLevelGiftTableView::addSlot(int slot, const CltBattleResult& award) {
  // Slots stand 120 apart: slot 2 has its frame at x 265 and its plate at 268.
  const float x = 120 * static_cast<float>(slot);
  Node* frame = picture(this, "gameUI/common/itemFrame.png", {{25 + x, 52}, kCorner, 2, kFirstFrame + slot});
  Node* plate = picture(this, kPlate, {{28 + x, 16}, kCorner, 2, kFirstPlate + slot});
  if (!frame || !plate) return;
  const QNAward::Look look = lookOf(award);
  centre(frame, QNAward::createIcon(award.type, award.id, look), kIcon);
  label(plate, look.name, {.size = 18, .color = {255, 228, 0}, .room = plate->getContentSize().width - 6},
        {middleOf(plate), kMiddle, 0, kName});
  // A single piece carries no number.
  if (award.count == 1) return;
  label(frame, std::to_string(award.count), {.size = 20}, {{frame->getContentSize().width - 11, 7}, {1, 0}, 3, kCount})
      ->setStroke(Stroke{kBlack, 1});
}

void QNLevelGiftTableView::addLevel(uint32_t minLevel) {
  const Color3 reached = ownRole::number(ROLE_LEVEL) >= minLevel ? kGood : kBad;
  const std::pair<std::string, Color3> words[] = {
      {say("levelGiftLabel1"), kBlack}, {std::to_string(minLevel), reached}, {say("levelGiftLabel2"), kBlack}};
  Vec2 corner{25, 165};
  for (int tag = kFirstLevelWord; const auto& [text, color] : words) {
    // Each word begins where the one before ended: widths of 40 and 20 put the corners at 25, 65
    // and 85. The tags run from 144 to 146, just below kCopies, so a fourth word would clash with
    // it.
    corner.x += write(this, text, color, corner, tag++)->getContentSize().width;
  }
}

void QNLevelGiftTableView::addCopies(const LevelGiftTableCell& gift) {
  const std::string text =
      gift.isLimited() ? QNFormat::text(say("leftNum"), gift.left, gift.initCount) : say("leftMany");
  write(this, text, gift.isLimited() && gift.left == 0 ? kBad : kGood, {645, 119}, kCopies);
}

void QNLevelGiftTableView::addClaim(uint32_t giftId) {
  // The action keeps the id by value, as the row may show another gift later.
  QNMenu* claim = button(this, {"panelkit/public/gonggonganniu_xiao.png", "", say("getFirst")},
                         [giftId](Node*) { levelGifts().reqGetLevelGift(giftId); }, {{636, 61}, kCorner, 2, kClaim});
  if (!claim) return;
  claim->setTouchEffectEnable(false);
  claim->getQNMenuItem()->setTextColor({94, 40, 13});
  claim->getQNMenuItem()->closeShadow();
}
