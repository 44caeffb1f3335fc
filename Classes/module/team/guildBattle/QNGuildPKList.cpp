/*
 * Builds the panel with both line-ups of a fight and runs its chain of tips. init() reads names
 * and fighters from the battle's manager, so these must be stored before the panel is made;
 * onEnter() then asks the server for newer states, which the manager passes on to the cards. tip_
 * keeps the place in the chain: the draw tip opens half a second after the start, its button leads
 * to the number tip, and the clock's callback opens the opponent tip. The winner tip comes from
 * the manager, and closing it closes the panel.
 */
#include "module/team/guildBattle/QNGuildPKList.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNShortText.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/team/guildBattle/BattleClock.h"
#include "module/team/guildBattle/QNGuildPKMember.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"
#include "module/team/guildBattle/StretchedBox.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

enum Widgets { kOurName = 11, kTheirName = 12 };
constexpr float kRows[] = {318, 245, 171, 98, 25};
constexpr size_t kLongestGuildName = 7;  // characters; more have no room in the large font
constexpr uint32_t kSecondsToDraw = 14;
constexpr int kPriority = 20;

}  // namespace

// --- building

bool QNGuildPKList::init() {
  if (!load("json/GVG_MUI.json", Fit::Parent, kLayout, 1)) return false;
  addGuildName(kOurName, guildBattle().getOurName());
  addGuildName(kTheirName, guildBattle().getTheirName());
  for (size_t i = 0; i < QNGuildPKMgr::kFighters; ++i) addFighter(i);
  addCountDown();
  scheduleOnce(&QNGuildPKList::showNextTip, 0.5f);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  if (!QNFigureLayer::addTo(this, QNFIGURE_BIG, {this, &QNGuildPKList::close}, kPriority - 1, kFrame)) return false;
  getChildByTag(kFrame)->setZ(5);
  return true;
}

void QNGuildPKList::addGuildName(int widget, const std::string& name) {
  Widget* place = getWidget(widget);
  QNGradualFont* title = QNGradualFont::create("fonts/skillNameFontBg.png", QNShortText::line(name, kLongestGuildName),
                                               QNLabelTTF::kArtFont, 50, 3);
  if (!place || !title) return;
  title->setPosition(QNParts::middleOf(place));
  place->addChild(title, 1);
}

void QNGuildPKList::addFighter(size_t index) {
  QNGuildPKMember* card = QNGuildPKMember::create(index);
  if (!card) return;  // a line-up may have fewer than five
  // Index 7 is the third fighter of the other side: it goes to x 771, and 7 % 5 = 2 picks the row
  // at 171.
  const Vec2 place{index < QNGuildPKMgr::kSide ? 29.0f : 771.0f, kRows[index % QNGuildPKMgr::kSide]};
  QNParts::put(this, card, {place, QNParts::kCorner, 2, kFirstFighter + static_cast<int>(index)});
}

void QNGuildPKList::addCountDown() {
  addBattleClock(this, kSecondsToDraw, {{650, 520}, QNParts::kCorner, 5, kCountDown},
                 {this, [this] { openPKTips(kOpponentTip); }});
}

void QNGuildPKList::onEnter() {
  QNPanel::onEnter();
  guildBattle().reqGuildMemberState();
  guildBattle().reqActivityAndGuildState();
}

void QNGuildPKList::updateGuildMemberState(size_t fighter, uint32_t state) {
  if (fighter >= QNGuildPKMgr::kFighters) return;
  // A place that had no fighter in init() has no card, so its state is dropped here.
  if (auto* card = getChild<QNGuildPKMember>(kFirstFighter + static_cast<int>(fighter))) card->updateMemberState(state);
}

// --- tips

void QNGuildPKList::openPKTips(Tip tip, const std::string& winner) {
  // A tip that is opened from elsewhere replaces the delayed one, which would otherwise pop up
  // over it a moment later.
  unschedule(&QNGuildPKList::showNextTip);
  dropTip();
  if (guildBattle().getMyselfPKInfo().strmembname().empty()) return;
  const GuildMembInfo& enemy = guildBattle().getEnemyPKInfo();
  const bool canFight = !enemy.strmembname().empty() && enemy.membstate() == GUILD_MEMB_STATE_READY;
  // By now the previous tip is gone, even if no new one follows. The first three tips need an
  // opponent with the player's number who is still ready; the winner can be told without one. A
  // player outside the own line-up gets no tips at all.
  if (tip != kWinnerTip && !canFight) return;
  const uint32_t number = enemy.nbattleid();
  // The tip is the index into this table, so its rows must stay in the order of the enum Tip.
  const struct {
    const char* title;
    std::string text;
  } tips[] = {
      {"pkSelect", say("selectTips")},
      {"pkSelectResult", QNFormat::text(say("selectResultTips"), number)},
      {"tips", QNFormat::text(say("pkResultTips"), number, QNShortText::name(enemy.strmembname()))},
      {"guildPKResult", QNFormat::text(say("guildPKResultTips"), QNShortText::name(winner))},
  };
  tip_ = tip;
  QNMessageBox* box = showBoxOnStretched(this, kTip, say(tips[tip].title), tips[tip].text);
  if (!box) return;
  box->setOkCallback({this, &QNGuildPKList::tipConfirmed});
  box->setOkButtonText(say(tip == kDrawTip ? "pkSelect" : "ok"));
}

// The box shrinks for a moment. It loses its tag and its callback at once, so that the next tip can open meanwhile.
void QNGuildPKList::dropTip() {
  auto* box = getChild<QNMessageBox>(kTip);
  if (!box) return;
  box->setTag(kNoTag);
  box->setOkCallback({});
  box->setViewTime(0);
}

// Takes the tip away without a tap. The winner tip ends the chain, so the panel closes with it,
// just as after its button.
void QNGuildPKList::closePKTips() {
  dropTip();
  if (tip_ == kWinnerTip) close();
}

void QNGuildPKList::tipConfirmed() {
  if (tip_ == kWinnerTip) return close();
  // The number and opponent tips lead nowhere by themselves; after them the clock or the server
  // opens the next one.
  if (tip_ != kDrawTip) return;
  tip_ = kNumberTip;
  scheduleOnce(&QNGuildPKList::showNextTip, 1);
}
