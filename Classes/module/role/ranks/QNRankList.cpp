/*
 * Runs the rank panel: tabs and job buttons choose a board, RankModel holds the fetched ones, and
 * a ListBoard shows the chosen one above the player's own rank and award. A choice passes through
 * showType, which asks the server only when the model has no such board; update polls for answers
 * and hands them to processMsg. showBoard then rebuilds the list and updateUI the own area.
 * Worships wait in a queue between the request and a timer that raises the count on show.
 */
#include "module/role/ranks/QNRankList.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/buttons/QNRadioMenu.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/ranks/ListBoard.h"
#include "module/role/ranks/RankModel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = 1;
// A row is 65 high and the list 314, so the fifth row is nearly whole: 5 x 65 = 325.
constexpr uint32_t kRowsInView = 5;
constexpr float kWorshipDelay = 1.5f;  // seconds until its count rises

RankModel& ranks() { return *RankModel::getInstance(); }

QNPbController::Messages receiveList() {
  return hub().pbController->globalRecevieList({CS_MSG_QRY_RANK_INFO, CS_MSG_RANK_WORSHIP, CS_MSG_RANK_GEN_AWARD});
}

// Buttons of a radio menu, with tags from `firstTag` on; none when a picture is missing.
std::vector<MenuItem*> makeChoices(const std::string& picture, float fontSize,
                                   std::initializer_list<const char*> captions, int firstTag,
                                   const Callback<Node*>& onChosen) {
  const auto face = [&](const char* caption, const char* state, Color3 color) {
    Sprite* sprite = Sprite::create("UI/rankList/" + picture + state);
    Label* label = Label::create(say(caption), QNLabelTTF::kArtFont, fontSize);
    label->setColor(color);
    QNParts::centre(sprite, label, kNoTag);
    return sprite;
  };
  std::vector<MenuItem*> items;
  for (const char* caption : captions) {
    Sprite* normal = face(caption, "Nor.png", {166, 166, 166});
    if (QNModel::breakIf(!normal)) return {};
    items.push_back(MenuItemSprite::create(normal, face(caption, "Sel.png", colors::kIvory), nullptr, onChosen));
    // Jobs get the tags 0 to 4 and tabs 222 to 224; the callbacks turn these into rank types.
    items.back()->setTag(firstTag++);
  }
  return items;
}

}  // namespace

// --- building

QNRankList::~QNRankList() { RankModel::releaseRes(); }

// Everything else must be in place before addTabs, whose first tab at once writes the header and
// updates the own area through its labels and ownMenu_.
bool QNRankList::init() {
  if (!load("json/RankList.json") || !addOwnArea()) return false;
  if (!QNFigureLayer::addTo(this, QNFIGURE_BIG, {this, &QNRankList::close}, QNMenu::kPriority)) return false;
  QNLabelTTF::addShadow(QNParts::label(this, "", {.size = 22}, {{562, 468}, QNParts::kMiddle, 0, kHeader}));
  receiveList();  // what an earlier visit didn't wait for is old by now
  notifications::observe(kArenaAwardTaken, {this, &QNRankList::showAwardTaken});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  scheduleUpdate();
  return addTabs();
}

bool QNRankList::addOwnArea() {
  QNParts::label(this, say("notInRank"), {}, {{220, 72}, QNParts::kLeft, 0, kNotRanked});
  QNParts::label(this, say("PVP_Award") + ":", {}, {{610, 72}, QNParts::kRight, 0, kAwardCaption});
  QNParts::label(this, "", {.size = 18, .color = colors::kYellow}, {{626, 85}, QNParts::kLeft, 0, kFirstAward});
  QNParts::label(this, "", {.size = 18, .color = colors::kGold}, {{626, 59}, QNParts::kLeft, 0, kSecondAward});

  ownMenu_ = QNParts::add(this, QNMenu::create(), {.tag = kOwnMenu});
  const auto addButton = [this](int tag, const char* caption, void (QNRankList::*onTap)()) {
    // Both buttons stand on the same place; updateUI shows at most one of them.
    QNMenuItem* button =
        QNMenuItem::create("UI/common/button1.png", "UI/common/button2.png", say(caption), {this, onTap});
    return QNParts::put(ownMenu_, button, {{930, 72}, QNParts::kMiddle, 0, tag});
  };
  return addButton(kTakeAward, "commitMission", &QNRankList::getAward) &&
         addButton(kGetStronger, "getStronger", &QNRankList::getStronger);
}

// A radio menu runs its first item when it is made: the tabs, made last, ask for the level board.
bool QNRankList::addTabs() {
  const auto jobs = makeChoices("jobBtn", 32, {"totalRank", "role single", "role group", "role defend", "role control"},
                                0, {this, &QNRankList::switchJobCallback});
  const auto tabs = makeChoices("typeBtn", 36, {"rankLevel", "rankPower", "rankPVP"}, kLevelTab,
                                {this, &QNRankList::switchTypeCallback});
  if (jobs.empty() || tabs.empty()) return false;
  jobs_ = QNParts::add(this, Quen::QNRadioMenu::createWithArray(jobs), {.tag = kJobs});
  jobs_->setAlignDirection(Quen::kAlignColumn);
  jobs_->setInterval(0);
  jobs_->orderMenuItemByDefault({102, 445});
  auto* menu = QNParts::add(this, Quen::QNRadioMenu::createWithArray(tabs), {.tag = kTabs});
  menu->setInterval(8);
  menu->orderMenuItemByDefault({290, 524});
  return true;
}

// --- boards

void QNRankList::switchTypeCallback(Node* tab) {
  const int tag = tab->getTag();
  getChild<Label>(kHeader)->setText(say(tag == kPowerTab ? "battlePower" : "lineUp_stringLevel"));
  jobs_->setVisible(false);  // so that going back to its first button asks for nothing
  jobs_->setHilightedIndex(0);
  jobs_->setVisible(tag == kLevelTab);
  showType(tag == kLevelTab ? RANK_TYPE_LEVEL : tag == kPowerTab ? RANK_TYPE_POWER : RANK_TYPE_PVP);
}

void QNRankList::switchJobCallback(Node* job) {
  // While addTabs is making the job menu, jobs_ is still null, so the call from its first button
  // is dropped. Job tags are offsets from the level type: button 0 is the board of all, button 2
  // is RANK_TYPE_LEVEL + 2.
  if (jobs_ && jobs_->isVisible()) showType(static_cast<Rank_Type>(RANK_TYPE_LEVEL + job->getTag()));
}

void QNRankList::showType(Rank_Type type) {
  // Set first, because getBoard looks up the chosen type. showBoard runs even without a board, so
  // the former list doesn't stay under the new tab while the answer is on its way.
  ranks().setRankType(type);
  if (!ranks().getBoard()) reqRankListByType(type);
  showBoard();
}

void QNRankList::reqRankListByType(Rank_Type type) {
  CltMsg request;
  request.mutable_msgbody()->mutable_qryrankinfo()->set_ranktype(type);
  Quen::sendMsg(request, CS_MSG_QRY_RANK_INFO);
}

void QNRankList::update(float /*seconds*/) {
  for (const Ptr<CCSvrMsg>& message : receiveList()) processMsg(*message);
}

void QNRankList::processMsg(CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  if (message.getMsgId() == CS_MSG_RANK_GEN_AWARD) return showAwardTaken();
  if (body.has_rankworship()) return takeWorship(body.rankworship());
  // A board for another tab is stored without a redraw, and a second answer of a type already held
  // is dropped.
  if (body.has_rankinfo() && ranks().take(message)) showBoard();
}

void QNRankList::showBoard() {
  removeChildByTag(kBoard);
  const RankInfoRsp* board = ranks().getBoard();
  if (board && !board->rankinfos().empty()) {
    QNParts::put(this, ListBoard::create({this, &QNRankList::worshipCallback}), {.at = {195, 132}, .tag = kBoard});
  }
  updateUI();
}

// --- the own rank

void QNRankList::updateUI() {
  const uint32_t rank = ranks().getMyRank();
  // False until the board has come. Otherwise the rank of 0 that a missing board gives would show
  // as not ranked while waiting.
  const bool hasAwards = ranks().getBoard() && ranks().getShowAward();
  // Job boards lie at RANK_TYPE_LEVEL plus the job's number: a role of job 2 sees its rank at
  // offset 2, but not on the boards of other jobs.
  const bool isOwnJob = static_cast<uint32_t>(ranks().getRankType() - RANK_TYPE_LEVEL) == ownRole::number(ROLE_JOB);
  const RankModel::AwardTexts awards = ranks().loadAwardConfig(rank);
  getChild<Label>(kFirstAward)->setText(awards.first);
  getChild<Label>(kSecondAward)->setText(awards.second);

  const bool isAwarded = hasAwards && rank > 0;
  const bool isUnranked = hasAwards && rank == 0;
  for (const int tag : {kAwardCaption, kFirstAward, kSecondAward}) getChildByTag(tag)->setVisible(isAwarded);
  ownMenu_->getChildByTag(kTakeAward)->setVisible(isAwarded);
  getChildByTag(kNotRanked)->setVisible(isUnranked);
  ownMenu_->getChildByTag(kGetStronger)->setVisible(isUnranked);

  // Made anew each time, so a former board's rank can't stay behind when the next one gives none.
  ownMenu_->removeChildByTag(kMyRank);
  if (rank == 0 || !(hasAwards || isOwnJob)) return;
  Label* text = Label::create(say("myRankNum") + std::to_string(rank), QNLabelTTF::kPlainFont, 26);
  QNParts::put(ownMenu_, MenuItemSprite::create(text, nullptr, nullptr, {this, &QNRankList::showMyRow}),
               {{220, 72}, QNParts::kLeft, 0, kMyRank});
}

void QNRankList::showMyRow() {
  auto* board = getChild<ListBoard>(kBoard);
  // The first five ranks leave the list where it is.
  if (board && ranks().getMyRank() > kRowsInView) board->showCellOfIndex(ranks().getMyRank());
}

void QNRankList::getStronger() {
  if (QNMainScene* scene = QNMainScene::get()) scene->enterWantStrong();
  close();
}

void QNRankList::getAward() {
  // The arena award travels by a message of its own, so both are checked before either is sent.
  if (Quen::isPending(CS_MSG_PVP_RANK_AWARD) || Quen::isPending(CS_MSG_RANK_GEN_AWARD)) return;
  if (ranks().getRankType() == RANK_TYPE_PVP) return instances().gotRankAward();
  CltMsg request;
  request.mutable_msgbody()->mutable_rankgenaward()->set_ranktype(ranks().getRankType());
  Quen::sendMsg(request, CS_MSG_RANK_GEN_AWARD);
}

// Reached from processMsg for awards asked for with CS_MSG_RANK_GEN_AWARD, and through
// kArenaAwardTaken for the arena's.
void QNRankList::showAwardTaken() { notice::show("rankAwardTip"); }

// --- worship

void QNRankList::worshipCallback(uint64_t uid) {
  if (Quen::isPending(CS_MSG_RANK_WORSHIP)) return;
  if (uid == hub().getRoleId()) return notice::show("worshipSelf");
  if (ranks().getWorshipsLeft() == 0) return notice::show("worshipTimeFull");
  reqWorship(uid, ranks().getRankType());
}

void QNRankList::reqWorship(uint64_t uid, Rank_Type type) {
  CltMsg request;
  RankWorshipRqst& wish = *request.mutable_msgbody()->mutable_rankworship();
  wish.set_uid(uid);
  wish.set_ranktype(type);
  Quen::sendMsg(request, CS_MSG_RANK_WORSHIP);
  // The type is kept with the player because another tab may be on show when the timer ends. Each
  // entry goes with one timer of the same length, so the timers end in the order of the queue and
  // each takes the front entry.
  worships_.push_back({type, uid});
  runAction(actions::sequence({actions::delay(kWorshipDelay), actions::call(this, &QNRankList::updateWorship)}));
}

// The answer names nobody. It is that of the newest open worship: an older one may have been refused.
void QNRankList::takeWorship(const RankWorshipRsp& answer) {
  if (!answer.items().empty()) {
    notice::showText(say("worshipSuccess") + std::to_string(answer.items(0).count()) + say("WardCoin"));
  }
  // Say A was refused and B sent after it, both within the delay: the search from the back marks
  // B, and A goes uncounted when its timer ends. With no open entry nothing is marked.
  const auto open = std::ranges::find(worships_.rbegin(), worships_.rend(), false, &Worship::answered);
  if (open != worships_.rend()) open->answered = true;
}

void QNRankList::updateWorship() {
  // Copied, since pop_front destroys the entry. One that has no answer by now is dropped
  // uncounted, and an answer that comes later finds it gone.
  const Worship worship = worships_.front();
  worships_.pop_front();
  if (!worship.answered) return;
  ranks().countWorship(worship.type, worship.uid);
  if (auto* board = getChild<ListBoard>(kBoard)) board->refresh();
}
