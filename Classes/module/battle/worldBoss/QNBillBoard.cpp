/*
 * Shows a ranking of damage as a fixed set of rows, and under its own tag a line for the player.
 * All the labels are made once in `init`; later updates only change their text, place and
 * visibility. Both kinds of ranking end in `updateMutiCopyBillBoard`, which fills the rows and
 * then the player's line. The shares are worked out from `fullLife_`, which must be set before
 * either is filled.
 */
#include "module/battle/worldBoss/QNBillBoard.h"

#include <algorithm>
#include <vector>

#include "Hub.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"
#include "pb/boss_battle.pb.h"

using namespace engine;

namespace {

constexpr const char* kPlaces = "QNWorldBoss";
constexpr Color3 kRowColors[] = {colors::kGold, {0, 201, 254}, colors::kGreen, colors::kCream};
// Counted from 0, so this is the row that reads "10:".
constexpr int kTwoDigitRow = 9;
constexpr float kWidth = 290;  // what the screen has from its place on, less a margin

Label* addText(Node* parent, const std::string& text, Color3 color, int tag) {
  Label* label = QNParts::label(parent, text, {18, color}, {.tag = tag});
  QNLabelTTF::addShadow(label);  // it lies on the map
  return label;
}

// The parts of a row hang on its number.
void setBillBoardNameAndHurt(Label* number, Color3 color) {
  addText(number, "", color, QNBillBoard::kName);
  addText(number, say("hurtWord"), color, QNBillBoard::kWord);
  const Label* damage = addText(number, "", color, QNBillBoard::kDamage);
  Label* share = addText(number, "", color, QNBillBoard::kShare);
  QNLayoutConfig::layoutByConfig(kPlaces, number);
  // Set after the table has placed the damage, because the share takes its place from there.
  share->setPosition(damage->getPosition() + Vec2{3, 0});
}

}  // namespace

bool QNBillBoard::init(uint32_t fullLife, QN_BOSS_KIND kind) {
  fullLife_ = fullLife;
  // `countRows` depends on the kind, so it is stored before the rows are made.
  kind_ = kind;
  if (kind == BOSS_OF_TEAM_COPY) bossName_ = "Boss";
  setContentSize(QNLayout::getDefalutSize());
  addText(this, "", kRowColors[0], kOwnDamage)->setVisible(false);
  for (int row = 0; row < countRows(); ++row) addRow(row);
  QNLayoutConfig::layoutByConfig(kPlaces, this);
  return true;
}

void QNBillBoard::addRow(int row) {
  // The first three rows have a color each; from the fourth on they share the last one.
  const Color3 color = kRowColors[std::min(row, 3)];
  Label* number = addText(this, std::to_string(row + 1) + ":", color, kFirstRow + row);
  setBillBoardNameAndHurt(number, color);
  Node* name = number->getChildByTag(kName);
  // Read after the layout, as the place to which `updateNameAndHurt` returns the word each time.
  wordX_ = number->getChildByTag(kWord)->getPosition().x;
  if (row == kTwoDigitRow) name->setPositionX(name->getPosition().x + 8);
  updateNameAndHurt(row, {});
}

void QNBillBoard::updateBillBoard(const Quen::Msg::BossHarmRankListRsp& ranking) {
  // The full life comes first, since the shares of all the rows are divided by it.
  fullLife_ = ranking.maxbosshp();
  std::vector<MutiBillBoardInfo> rows;
  for (const Quen::Msg::BossHarmRankEntry& entry : ranking.entry()) rows.push_back({entry.nick(), entry.harm()});
  updateMutiCopyBillBoard(rows, ranking.selfharm());
}

void QNBillBoard::updateMutiCopyBillBoard(std::span<const MutiBillBoardInfo> rows, uint32_t ownDamage) {
  for (int row = 0; row < countRows(); ++row) {
    // Rows without an entry get an empty one, which hides their parts; entries beyond the last row
    // are dropped.
    updateNameAndHurt(row, row < std::ssize(rows) ? rows[static_cast<size_t>(row)] : MutiBillBoardInfo{});
  }
  ownDamage_ = ownDamage;
  showOwnDamage();
}

void QNBillBoard::updateBossName(const std::string& name) {
  // In a team's copy the name set in `init` stays.
  if (kind_ == BOSS_OF_WORLD) bossName_ = name;
  showOwnDamage();
}

void QNBillBoard::updateNameAndHurt(int row, const MutiBillBoardInfo& entry) {
  const Node* number = getChildByTag(kFirstRow + row);
  // Only the parts are hidden: the number itself stays on view for an empty place.
  for (const Ptr<Node>& part : number->getChildren()) part->setVisible(entry.damage != 0 && !entry.name.empty());
  Label* damage = number->getChild<Label>(kDamage);
  damage->setText(std::to_string(entry.damage));
  number->getChild<Label>(kShare)->setText(shareOf(entry.damage));

  // A long number moves the word, and the name takes what room is left.
  Node* word = number->getChildByTag(kWord);
  // Back to the start first, or the shift of the last update would count in the new overlap. If
  // the word then ends at 180 and the damage begins at 172, the word moves 8 to the left.
  word->setPositionX(wordX_);
  const float overlap = word->getBoundingBox().maxX() - damage->getBoundingBox().minX();
  word->setPositionX(wordX_ - std::max(0.0f, overlap));
  Label* name = number->getChild<Label>(kName);
  name->setText(QNShortText::name(entry.name));
  const float room = word->getPosition().x - name->getPosition().x;
  const float width = name->getContentSize().width;
  // A name 80 wide with room for 60 is squeezed to 0.75. With no room at all it keeps its full
  // width.
  name->setScaleX(room > 0 && width > room ? room / width : 1);
}

void QNBillBoard::showOwnDamage() {
  Label* line = getChild<Label>(kOwnDamage);
  line->setText(setRolePercentHurt(ownDamage_));
  QNParts::fitInto(line, kWidth - line->getPosition().x);
  line->setVisible(true);
}

std::string QNBillBoard::setRolePercentHurt(uint32_t damage) const {
  return say("billBoardWords1") + bossName_ + say("billBoardWords2") + std::to_string(damage) + shareOf(damage) +
         say("hurtWord");
}

std::string QNBillBoard::shareOf(uint32_t damage) const {
  // A full life of 0 shows as 0.00% instead of dividing by it. 250 of 2000 gives "(12.50%)"; the
  // factor is a double, so a large damage cannot overflow.
  return QNFormat::text("(%.2f%%)", fullLife_ == 0 ? 0.0 : 100.0 * damage / fullLife_);
}
