/*
 * Fills the own guild's panel and turns its buttons into requests. `initData` copies the guild's
 * record into the texts and sets `name_`, `novice_` and both notice strings, which the button
 * handlers and the notice code rely on later, so it has to run before the player can use the
 * panel. A new notice is shown as soon as it is sent, while `guildsNotice_` keeps the last
 * accepted text until `takeNotice` hears the answer. The edit callbacks decide at which moment a
 * typed text goes out.
 */
#include "module/BangPai/QNBangPaiLayer.h"

#include <utility>

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/GuildTexts.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNRichText.h"
#include "module/common/text/QNShortText.h"
#include "module/model/QNDictionary.h"

using namespace engine;
using namespace QNParts;
using namespace Quen::Msg;

namespace {

constexpr Size kEventArea{560, 65};

// 0 at the top level, which is the table's last key.
uint32_t expForNextLevel(uint32_t level) {
  const Ptr<QNDictionary> levels = QNDictionary::createWithPbd("xml/Guild.pbd");
  // With a last key of 100, level 99 still reads its row, while 100 and above give 0, as does a
  // table that didn't load. The panel then reads like "1234/0".
  if (!levels || level >= QNTextReader::toUInt(levels->keyAtIndex(levels->count() - 1))) return 0;
  return levels->getChildUintValueForKey(level, "Exp");
}

}  // namespace

bool QNBangPaiLayer::init() {
  if (!load("panelkit/xianmeng.json")) return false;
  setButtons({{kClose, &QNBangPaiLayer::close},
              {kMembers, &QNBangPaiLayer::openMembers},
              {kLeave, &QNBangPaiLayer::askToLeave},
              {kTree, &QNBangPaiLayer::openTree},
              {kGirlPet, &QNBangPaiLayer::openGirlPet}});
  addNotice();
  return setModal(80, kClose);
}

void QNBangPaiLayer::onEnter() {
  GuildPanel::onEnter();
  // Paired with the `ignore` in `onExit`, so that an answer reaches the panel only while it is on
  // stage.
  notifications::observe(QNBangPaiData::kNoticeChanged, {this, &QNBangPaiLayer::takeNotice});
}

void QNBangPaiLayer::onExit() {
  notifications::ignore(QNBangPaiData::kNoticeChanged, this);
  GuildPanel::onExit();
}

void QNBangPaiLayer::addNotice() {
  noticeBox_ =
      editBox(getLayout(), "gameUI/login/nicename_box.png", {619, 30}, 30, {{550, 485}, kCorner, 1, kNoticeBox});
  noticeBox_->setFontSize(16);
  noticeBox_->setPlaceholder(say("editnotice"));
  noticeBox_->setEvents(this);
  // Decided once, before `initData` has set `novice_`. That is why `mayWriteNotice` asks again
  // when a text is finished.
  noticeBox_->setEnabled(!isOrdinaryMember());
  notice_ = label(getLayout(), "", {18, colors::kGreen, {624, 77}}, {{548, 460}, kCorner, 2, kNotice});
}

void QNBangPaiLayer::initData(const QNSelfGuildInfo* info) {
  if (QNModel::breakIf(!info)) return;
  const SelfGuildInfo& guild = info->message();
  name_ = guild.name();
  novice_ = guild.type() == GUILD_TYPE_NOVICE;
  guilds().setMemCount(QNFormat::text("%d/%d", guild.membercount(), guild.capacity()));
  setText(kName, novice_ ? say("bangpaixinshouzhijia") : QNShortText::line(name_, 9));
  setText(kSize, guilds().getMemCount());
  setNumber(kLevel, guild.level());
  setText(kExp, QNFormat::text("%u/%u", guild.exp(), expForNextLevel(guild.level())));
  // Both start out equal, so an answer that comes before anything was sent doesn't change the
  // text.
  guildsNotice_ = sentNotice_ = novice_ ? say("xinshougonggao") : guild.notice();
  showNotice();
  // A chief can go only as the last member: with 1 member the button shows, with 2 it is hidden.
  setShown(kLeave, !isChief() || guild.membercount() <= 1);
  showEvents(guild);
}

// The first event stands on top, just below the notice.
void QNBangPaiLayer::showEvents(const SelfGuildInfo& guild) {
  constexpr size_t kLines = kFirstEvent - kLastEvent + 1;
  std::vector<std::string> lines = guildTexts::eventLines(guild, kLines);
  // Fills up with empty lines to three, so that the loop also replaces events left from an earlier
  // call. Tags run 452, 451, 450 and heights 455, 390, 325.
  lines.resize(kLines);
  Place place{{450, 455}, kTopLeft, 1, kFirstEvent};
  for (const std::string& line : lines) {
    getLayout()->removeChildByTag(place.tag);
    richText(getLayout(), line, 24, kEventArea, place);
    place.at.y -= kEventArea.height;
    --place.tag;
  }
}

// --- buttons

void QNBangPaiLayer::openMembers() {
  if (novice_) {
    tell(say("xinshoubangpaichengyuan"));
  } else if (mayAsk()) {
    guilds().showMemberList = true;  // a room's request for the list may have been refused
    guildRequests::members(name_);
  }
}

void QNBangPaiLayer::openTree() {
  if (mayAsk()) guildRequests::tree();
}

void QNBangPaiLayer::openGirlPet() {
  if (mayAsk()) guildRequests::girlPet();
}

// Every answer opens a panel, so a second one would open the tree twice or close the girl pet again.
bool QNBangPaiLayer::mayAsk() {
  // One request under way blocks all three buttons. The tap is dropped, not kept for later.
  return !Quen::isPending(CS_MSG_GUILD_MEM_LIST_QRY) && !Quen::isPending(CS_MSG_GUILD_TREE_QRY) &&
         !Quen::isPending(CS_MSG_GUILD_BEAUTY_QRY);
}

void QNBangPaiLayer::askToLeave() {
  QNMessageBox* box = tellAtOnce(say("quitBangpaitips"));
  if (!box) return;
  box->setTag(QNLayout::kTopZ);
  box->setYesNoCallback(guildRequests::leave, {});
}

// --- the notice

bool QNBangPaiLayer::mayWriteNotice() {
  // A novice guild refuses even its chief, and its text wins over the one for ordinary members.
  if (!novice_ && !isOrdinaryMember()) return true;
  tell(say(novice_ ? "xinshougonggaoxiugaitips" : "zhaomubangzhongtishi"));
  return false;
}

void QNBangPaiLayer::noticeButtonTapped() {
  if (!mayWriteNotice()) return;
  // Flipped only after the permission check, so a refused tap doesn't count as the first or the
  // second.
  writing_ = !writing_;
  if (writing_) return noticeBox_->open();
  changeNotice(notice_->getText());
}

// Shown at once. A refusal tells the panel nothing, so without an answer the guild's own comes back after a while; an
// answer that comes later still brings the new one.
void QNBangPaiLayer::changeNotice(const std::string& text) {
  sentNotice_ = text;
  notice_->setText(text);
  noticeBox_->setPlaceholder("");
  guildRequests::setNotice(text);
  // If the guild has "A" and "B" is sent, "B" shows at once. With an answer `guildsNotice_` is "B"
  // by the time this runs; without one it is still "A", which comes back.
  scheduleOnce(&QNBangPaiLayer::showNotice, patience::kSeconds);
}

void QNBangPaiLayer::takeNotice() {
  guildsNotice_ = sentNotice_;
  showNotice();
}

void QNBangPaiLayer::showNotice() {
  notice_->setText(guildsNotice_);
  noticeBox_->setPlaceholder(guildsNotice_.empty() ? say("editnotice") : "");
}

void QNBangPaiLayer::onEditEnded(EditBox* box) {
  notice_->setVisible(box->getText().empty());
  // Normally `done_` is false, so the end of editing sends nothing and `onEditReturn` does. After
  // a cut text it is true: the end sends, and the return that follows is skipped.
  finishedAtEnd_ = std::exchange(done_, false);
  if (finishedAtEnd_) finishNotice(box);
}

void QNBangPaiLayer::onEditReturn(EditBox* box) {
  if (!finishedAtEnd_) finishNotice(box);
}

void QNBangPaiLayer::finishNotice(EditBox* box) {
  const std::string text = box->getText();
  box->setText("");
  notice_->setVisible(true);
  if (!mayWriteNotice()) {
    if (!novice_) box->setText(say("editnotice"));
    return;
  }
  if (box->wasCut()) {  // what is left is seen before it goes out
    box->setText(text);
    done_ = true;
    return box->open();
  }
  // An empty text is no change, so closing an empty box leaves the notice as it is.
  if (!text.empty()) changeNotice(text);
}
