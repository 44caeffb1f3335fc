/*
 * Fills one card in two designs, chosen by the kind that `init` stores. Life and identity are
 * updated apart: `changeBossLifeBar` sets the bar, the numbers and the dead flag, while
 * `setBossIndex` looks up the boss's row, then its monster, for level and head.
 */
#include "module/battle/worldBoss/QNBossInfo.h"

#include <algorithm>

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/model/TableRow.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

namespace {

// What differs between the two designs, so that the methods need not ask for the kind to find a
// widget.
struct Form {
  const char* layout;
  const char* table;
  int bar, life, name, level;  // tags
};
constexpr Form kWorldForm{"panelkit/shijieBoss.json", "xml/world_boss.pbd", 18000, 20211, 20207, 20209};
constexpr Form kTeamForm{"panelkit/muti_copy.json", "xml/Copy_manyp_boss.pbd", 20282, 20001, 20003, 20002};
constexpr int kTeamHeadFrame = 20276;

const Form& formOf(QN_BOSS_KIND kind) { return kind == BOSS_OF_WORLD ? kWorldForm : kTeamForm; }

}  // namespace

bool QNBossInfo::init(uint32_t maxHp, uint32_t hp, QN_BOSS_KIND kind) {
  kind_ = kind;
  if (!load(formOf(kind).layout, Fit::Parent, kLayoutTag, 1)) return false;
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  // Not through `changeBossLifeBar`, so a card made with a life of 0 does not count as dead yet.
  showLife(hp, maxHp);
  return true;
}

void QNBossInfo::changeBossLifeBar(uint32_t hp, uint32_t maxHp) {
  // Set anew each time, so a boss with life again is no longer dead.
  dead_ = hp == 0;
  showLife(hp, maxHp);
}

void QNBossInfo::showLife(uint32_t hp, uint32_t maxHp) {
  const Form& form = formOf(kind_);
  // Life above the maximum fills the bar and no more, while the text shows the number as it came.
  // 30 of 120 gives 25.
  setPercent(form.bar, maxHp == 0 ? 0 : static_cast<float>(100.0 * std::min(hp, maxHp) / maxHp));
  setText(form.life, std::to_string(hp) + "/" + std::to_string(maxHp));
}

void QNBossInfo::setBossIndex(int index, const std::string& name) {
  // Returning early keeps the head and its menu from being rebuilt for the same boss.
  if (kind_ == BOSS_OF_WORLD && index == index_) return;  // told with every poll
  index_ = index;
  const Form& form = formOf(kind_);
  setText(form.name, name);
  const QNTextReader* boss = tableRow(form.table, static_cast<uint32_t>(index));
  if (QNModel::breakIf(!boss)) return;
  const QNTextReader* monster = hub().getMonsterDictById(boss->getUInt("monster_id"));
  setText(form.level, QNModel::breakIf(!monster) ? "" : monster->getString("Level"));

  Sprite* head = Sprite::createWithFrame(boss->getString("resource_id"));
  if (kind_ == BOSS_OF_WORLD) return showWorldHead(head);
  showTeamHead(head);
}

void QNBossInfo::showWorldHead(Sprite* head) {
  getLayout()->removeChildByTag(kHeadTag);
  Sprite* round = QNMaskSprite::create(head, Sprite::create("panelkit/shijieBOSS/bosstouxiangdi.png"));
  QNMenu* menu = QNMenu::createWithMenuItem(round, nullptr, "", {this, [this](Node*) { onHeadTapped(); }});
  if (QNModel::breakIf(!menu)) return;
  menu->getQNMenuItem()->setTag(kHeadTag);
  // The menu is placed by its corner, so half the head is taken off to bring its middle to this
  // point.
  const Vec2 corner = Vec2{447, 659} - QNParts::middleOf(round);
  QNParts::put(getLayout(), menu, {corner, QNParts::kCorner, QNUIEdit::kAddedZ, kHeadTag});
}

void QNBossInfo::showTeamHead(Sprite* head) {
  const Widget* frame = getWidget(kTeamHeadFrame);
  if (frame && head) {
    const Size room = frame->getContentSize();
    // Each axis is scaled by itself to fill the frame: a head of 80 by 100 in a frame of 60 by 60
    // gets 0.75 and 0.6.
    head->setScale(room.width / head->getContentSize().width, room.height / head->getContentSize().height);
  }
  put(kTeamHeadFrame, head, kHeadTag);
}
