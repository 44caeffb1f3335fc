#include "module/team/guildBattle/QNGuildPKList.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNShortText.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/team/guildBattle/BattleClock.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"
#include "module/team/guildBattle/StretchedBox.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

enum Widgets { kOurName = 11, kTheirName = 12 };
enum CardParts { kName = 10, kState = 11 };
constexpr Size kCard{250, 68};
constexpr float kRows[] = {318, 245, 171, 98, 25};
constexpr size_t kLongestGuildName = 7;  // in the large letters
constexpr uint32_t kSecondsToDraw = 14;
constexpr int kPriority = 20;

struct Look {
  const char* text;
  Color3 color;
};
constexpr Look kStates[] = {  // from 1 on
    {"pkReady", colors::kGreen},
    {"pkFighting", colors::kRed},
    {"PVP_MSG_WIN", colors::kYellow},
    {"PVP_MSG_LOSE", {166, 166, 166}}};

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
  return addFrame();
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
  using namespace QNParts;
  const GuildMembInfo& fighter = guildBattle().getFighter(index);
  if (fighter.strmembname().empty()) return;
  const Vec2 place{index < QNGuildPKMgr::kSide ? 29.0f : 771.0f, kRows[index % QNGuildPKMgr::kSide]};
  Node* card = add(this, Node::create(), {place, kCorner, 2, kFirstFighter + static_cast<int>(index)});
  card->setContentSize(kCard);
  label(card, QNShortText::name(fighter.strmembname()), {.size = 30, .color = colors::kGold, .room = kCard.width - 16},
        {{kCard.width / 2, 25}, kFoot, 2, kName});
  label(card, "", {.size = 20}, {{150, 5}, kCorner, 3, kState});
  updateGuildMemberState(index, fighter.membstate());
}

void QNGuildPKList::addCountDown() {
  addBattleClock(this, kSecondsToDraw, {{650, 520}, QNParts::kCorner, 5, kCountDown},
                 {this, [this] { openPKTips(kOpponentTip); }});
}

// False without its close button, which is the way out.
bool QNGuildPKList::addFrame() {
  QNFigureLayer* frame = QNFigureLayer::create();
  if (QNModel::breakIf(!frame)) return false;
  addChild(frame, 5, kFrame);
  frame->setItems(QNFIGURE_BIG);
  const size_t pieces = frame->getChildren().size();
  frame->setCloseButton({this, &QNGuildPKList::close}, kPriority - 1);
  return frame->getChildren().size() > pieces;
}

void QNGuildPKList::onEnter() {
  QNPanel::onEnter();
  guildBattle().reqGuildMemberState();
  guildBattle().reqActivityAndGuildState();
}

void QNGuildPKList::updateGuildMemberState(size_t fighter, uint32_t state) {
  if (fighter >= QNGuildPKMgr::kFighters || state < 1 || state > std::size(kStates)) return;
  const Node* card = getChildByTag(kFirstFighter + static_cast<int>(fighter));
  auto* words = card ? card->getChild<Label>(kState) : nullptr;
  if (!words) return;
  words->setText(say(kStates[state - 1].text));
  words->setColor(kStates[state - 1].color);
}

// --- tips

void QNGuildPKList::openPKTips(Tip tip, const std::string& winner) {
  unschedule(&QNGuildPKList::showNextTip);
  dropTip();
  const GuildMembInfo& enemy = guildBattle().getEnemyPKInfo();
  if (enemy.strmembname().empty() || enemy.membstate() != GUILD_MEMB_STATE_READY) return;
  const uint32_t number = enemy.nbattleid();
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

// While it shrinks it is no longer the tip, and its button does nothing.
void QNGuildPKList::dropTip() {
  auto* box = getChild<QNMessageBox>(kTip);
  if (!box) return;
  box->setTag(kNoTag);
  box->setOkCallback({});
  box->setViewTime(0);
}

void QNGuildPKList::closePKTips() {
  dropTip();
  if (tip_ == kWinnerTip) close();
}

void QNGuildPKList::tipConfirmed() {
  if (tip_ == kWinnerTip) return close();
  if (tip_ != kDrawTip) return;
  tip_ = kNumberTip;
  scheduleOnce(&QNGuildPKList::showNextTip, 1);
}
