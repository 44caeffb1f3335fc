/*
 * Fills the panel that settles a team's copy. init refuses a payment with more kills than bosses
 * or without members before anything is loaded; showMembers relies on that, as it takes the first
 * of the ranking untested. Then showCopy draws the copy's picture and the bosses' heads from the
 * tables, and showMembers writes the names and awards. The button tells the room manager that the
 * player leaves and removes the panel.
 */
#include "module/team/copy/QNMutiCopyAward.h"

#include <algorithm>

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNShortText.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/Damage.h"
#include "module/team/copy/TeamCopies.h"

using namespace engine;
using Quen::Msg::MultiCopyPayment;

namespace {

enum Widgets { kCopyPicture = 20502, kBestName = 20533, kBestAward = 20534 };
enum Added { kPictureTag = 1, kShadeTag };
constexpr int kBossPlaces[] = {20506, 20510, 20513, 20516};
constexpr Size kHeadSize{98, 98};
constexpr size_t kLongestName = 8;

struct Row {
  int plate, name, award;
};
constexpr Row kRows[] = {{20529, 20537, 20538}, {20531, 20539, 20540}, {21009, 20793, 20794}, {20532, 20541, 20542}};

// Matched by id; a boss whom the payment doesn't name counts as standing.
bool hasFallen(const MultiCopyPayment& payment, uint32_t bossId) {
  return std::ranges::any_of(payment.bossarray(),
                             [=](const auto& boss) { return boss.bossid() == bossId && boss.isdead(); });
}

}  // namespace

QNMutiCopyAward* QNMutiCopyAward::create(const MultiCopyPayment& payment) { return makeInit<QNMutiCopyAward>(payment); }

bool QNMutiCopyAward::init(const MultiCopyPayment& payment) {
  if (payment.bosskillnum() > TeamCopy::kBosses || payment.rolearray().empty()) return false;
  if (!load("panelkit/duorenjiangli.json", Fit::Parent)) return false;
  setButtons({{kLeave, &QNMutiCopyAward::leave}}, QNMenu::kPriority - 1);
  showCopy(payment);
  showMembers(payment);
  return setModal(QNMenu::kPriority, kLeave);
}

std::string QNMutiCopyAward::getAwardString(uint32_t n) {
  // The highest n is one past the bosses, since 1 stands for none beaten: three beaten give 4 and
  // so "mutiCopyAward4".
  return n <= TeamCopy::kBosses + 1 ? say("mutiCopyAward" + std::to_string(n)) : "";
}

void QNMutiCopyAward::showCopy(const MultiCopyPayment& payment) {
  const std::optional<TeamCopy> copy = TeamCopy::find(rooms().getCopyId());
  if (QNModel::breakIf(!copy)) return;
  frames::load(TeamCopy::kSheet);
  put(kCopyPicture, Sprite::createWithFrame(copy->icon), kPictureTag);
  const auto bosses = copy->readBosses();
  for (size_t i = 0; i < bosses.size(); ++i) {
    Sprite* head = Sprite::createWithFrame(bosses[i].head);
    if (!head) continue;
    const Size size = head->getContentSize();
    // The longer side becomes 98: a frame of 196 × 98 is scaled by 0.5. The 1 keeps an empty frame
    // from dividing by zero.
    head->setScale(kHeadSize.width / std::max({size.width, size.height, 1.0f}));
    if (hasFallen(payment, bosses[i].id)) {
      // The shade is a child of the head and shrinks with it, so it takes the size before scaling.
      QNParts::stretched(head, "gameUI/common/grayShaded.png", size, {.tag = kShadeTag});
    }
    put(kBossPlaces[i], head, kPictureTag);
  }
}

void QNMutiCopyAward::showMembers(const MultiCopyPayment& payment) {
  setText(kBestName, QNShortText::line(rankByDamage(payment.rolearray()).front().name, kLongestName));
  setText(kBestAward, getAwardString(0));
  int member = 0;
  for (const Row& row : kRows) {
    const bool taken = member < payment.rolearray_size();
    // With two members the last two rows are hidden; a fifth member would get no row.
    for (const int tag : {row.plate, row.name, row.award}) setShown(tag, taken);
    if (!taken) continue;
    setText(row.name, QNShortText::line(payment.rolearray(member++).rolename(), kLongestName));
    setText(row.award, getAwardString(payment.bosskillnum() + 1));
  }
}

// The room may have ended with its copy: then there is none to leave.
void QNMutiCopyAward::leave() {
  rooms().getRoomId() == 0 ? rooms().leaveCopy() : rooms().reqLeaveMutiCopy();
  remove();
}
