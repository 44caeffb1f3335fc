/*
 * Shows the guild's members in a sorted table and opens the dialogs and the popup that act on
 * them. `updateUIWithData` needs the list made by `init`; it sorts a copy into `members_`, so a
 * row's index is its index there until the next update. A tap on a row and a tap on its position
 * link both end in `openPopup` with that index. `receiveMsgId` only tells of a success and leaves
 * the rows as they are.
 */
#include "module/BangPai/members/QNBangPaiMemberLayer.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/members/QNBangPaiEnlist.h"
#include "module/common/lists/EmptyCell.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/friend/QNFriendModel.h"
#include "module/friend/QNFriendTips.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;
using namespace QNParts;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = 79;  // its list and buttons are asked just before it, the two dialogs before those
constexpr Color3 kInk = colors::kBrown;

// The key by which the rows are sorted: the lowest stands on top, and equal ones keep the server's order.
std::pair<int, int64_t> placeOf(const Ptr<QNMemberInfo>& record) {
  // Being offline is asked first, so an offline chief stands among the other offline members.
  // Online, the chief has {0, 0}, a vice chief {1, 0}, and members of level 40 and 30 have {2,
  // -40} and {2, -30}, which puts the higher level on top. The level is widened before it is
  // negated, so that an unsigned value can't wrap round.
  const GuildMemEntry& member = record->message();
  if (!member.isonline()) return {3, 0};
  if (member.position() == GUILD_POSITION_CHIEF) return {0, 0};
  if (member.position() == GUILD_POSITION_VICE_CHIEF) return {1, 0};
  return {2, -int64_t{member.level()}};
}

// Pairs that are not listed, such as a vice chief tapping the chief or an ordinary member tapping
// anybody, get the plain popup.
QNFriendTips::Kind popupFor(uint32_t own, EGuildPosition other) {
  if (own == GUILD_POSITION_CHIEF && other == GUILD_POSITION_VICE_CHIEF) return QNFriendTips::kChiefOnVice;
  if (own == GUILD_POSITION_CHIEF && other == GUILD_POSITION_MEMBER) return QNFriendTips::kChiefOnMember;
  if (own == GUILD_POSITION_VICE_CHIEF && other == GUILD_POSITION_MEMBER) return QNFriendTips::kViceOnMember;
  return QNFriendTips::kPlain;
}

std::string linkFor(EGuildPosition position) {
  if (position == GUILD_POSITION_CHIEF) return QNFormat::text("#l#582213%s#l", say("bangzhu"));
  if (position == GUILD_POSITION_VICE_CHIEF) return QNFormat::text("#l#582213%s#l", say("fubangzhu"));
  return position == GUILD_POSITION_MEMBER ? QNFormat::text("#l#582213%s#l ", say("bangzhong")) : "";
}

// The parser lets no other job through than these.
const std::string& nameOf(ERoleOccupation job) {
  // The order must follow the enum, because the job's number picks the entry. The assertion
  // compares the count with the highest value, which fits the subtraction below as long as the
  // enum starts at 1.
  static constexpr const char* names[] = {"role single", "role group", "role defend", "role control"};
  static_assert(std::size(names) == ERoleOccupation_MAX);
  return say(names[job - ERoleOccupation_MIN]);
}

void addHead(Node* row, const GuildMemEntry& member) {
  Sprite* frame = picture(row, "gameUI/bangpai/headFrame.png", {{20, 3}, kCorner, 1, QNBangPaiMemberLayer::kHeadFrame});
  Sprite* face = Sprite::createWithFrame(QNRolePropertyMgr::getHeadFrameName(member.occ(), member.sex()));
  add(frame, QNMaskSprite::create(face, Sprite::create("gameUI/bangpai/headMask.png")),
      {middleOf(frame), kMiddle, 0, QNBangPaiMemberLayer::kHead});
}

}  // namespace

bool QNBangPaiMemberLayer::init() {
  if (!load("panelkit/xianmengchengyuan.json")) return false;
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  setButtons({{kClose, &QNBangPaiMemberLayer::closeAndReturn},
              {kInvite, &QNBangPaiMemberLayer::invite},
              {kConditions, &QNBangPaiMemberLayer::setConditions}},
             kPriority - 2);
  list_ = add(getLayout(), TableView::create(this, Size{1105, 413}), {{88, 158}, kCorner, 1, kList});
  list_->setOrder(TableView::Order::TopDown);
  // This makes 78, between the buttons and links at 77 and the panel itself at 79.
  list_->setTouchPriority(kPriority - 1);
  list_->setEvents(this);
  friends().getFriendListOnce();  // to know whom a member's popup offers to add
  return setModal(kPriority, kClose);
}

// The members are counted here, because the number in the guild's record misses the latest invitations and kicks.
void QNBangPaiMemberLayer::updateUIWithData(const QNMembers& members) {
  members_ = members;
  std::ranges::stable_sort(members_, {}, placeOf);
  list_->reload(TableView::Kept::Top);
  const QNSelfGuildInfo* guild = guilds().getSelfBangpaiInfo();
  // Without a guild record the capacity is shown as 0, so twelve members read "12/0".
  setText(kSize, QNFormat::text("%d/%d", members_.size(), guild ? guild->message().capacity() : 0));
}

void QNBangPaiMemberLayer::receiveMsgId(int msgId, const std::string& member) {
  // These texts have a place for the member's name. The changed conditions concern no member and
  // are told separately, and an id that is in neither place is passed over in silence.
  static constexpr std::pair<int, const char*> results[] = {
      {CS_MSG_GUILD_MEM_INVITE, "zhaomuchenggong"},     {CS_MSG_GUILD_MEM_KICK, "kickMemTips"},
      {CS_MSG_GUILD_CHIEF_ABDICATE, "abdicateMemTips"}, {CS_MSG_GUILD_MEM_DEMOTION, "demotionMemTips"},
      {CS_MSG_GUILD_MEM_PROMOTION, "promotionMemTips"},
  };
  if (msgId == CS_MSG_GUILD_JOIN_COND_MODIFY) tell(say("setcontionsuccess"));
  for (const auto& [id, format] : results) {
    if (id == msgId) tell(QNFormat::text(say(format), member));
  }
}

// --- buttons

void QNBangPaiMemberLayer::invite() {
  if (!isOrdinaryMember()) return openDialog(QNBangPaiEnlistSb::create(), kInviteDialog);
  tell(say("zhaomubangzhongtishi"));
}

void QNBangPaiMemberLayer::setConditions() {
  if (isChief()) return openDialog(QNBangPaiEnlistSet::create(), kConditionsDialog);
  tell(say("zhinengbangzhucaozuo"));
}

void QNBangPaiMemberLayer::openDialog(Node* dialog, int tag) {
  // The tag keeps a second tap from stacking another dialog of the same kind on the first.
  if (getLayout()->getChildByTag(tag) || !QNParts::put(getLayout(), dialog, {.z = 210, .tag = tag})) return;
  QNLayout::setMidByAnchorPoint(dialog);
}

void QNBangPaiMemberLayer::openPopup(int row) {
  // Drops a negative row and one past the end, so the index below is within `members_`.
  if (row < 0 || row >= countCells(list_) || isClosing()) return;
  const GuildMemEntry& member = members_[static_cast<size_t>(row)]->message();
  // A tap on one's own row returns before the removal below, so a popup that is already open
  // stays.
  if (member.name() == ownRole::name()) return;
  // The old popup goes before the new one is added, so that `kPopup` stands for one popup at a
  // time.
  removeChildByTag(kPopup);
  QNFriendTips* popup = QNFriendTips::create(popupFor(ownRole::number(ROLE_GUILD_POSITION), member.position()));
  if (!QNParts::put(this, popup, {.z = 1000, .tag = kPopup})) return;
  popup->setMemName(member.name());
  popup->setName(member.name(), QNFriendTips::relationTo(member.name()));
  popup->showName();
  // Centres the popup vertically: in a panel 640 high, a popup 400 high gets 320 - 200 = 120.
  popup->setPosition(560, middleOf(this).y - middleOf(popup).y);
}

// --- rows

TableCell* QNBangPaiMemberLayer::makeCell(TableView* table, int index) {
  TableCell* row = takeEmptyCell(table);
  const GuildMemEntry& member = members_[static_cast<size_t>(index)]->message();
  const Size size = getCellSize(table, index);
  const auto column = [&](int tag, const std::string& text, float x, Color3 color) {
    label(row, QNShortText::name(text), {.size = 26, .color = color, .room = 170},
          {{x, size.height / 2}, kLeft, 1, tag});
  };
  // Two units less than the row's height leave a narrow gap between neighbouring rows.
  stretched(row, "gameUI/mail/mailTableNor.png", {size.width, size.height - 2}, {});
  addHead(row, member);
  column(kName, member.name(), 135, kInk);
  column(kVip, "VIP" + std::to_string(member.viplevel()), 315, {166, 58, 48});
  addPosition(row, index);
  column(kLevel, std::to_string(member.level()), 621, {29, 160, 56});
  column(kJob, nameOf(member.occ()), 773, kInk);
  column(kOnline, say(member.isonline() ? "bangpaiOnline" : "bangpaiNotOnline"), 900,
         member.isonline() ? Color3{0, 88, 56} : colors::kWhite);
  return row;
}

// The position looks like a link: an underlined word on a transparent button.
void QNBangPaiMemberLayer::addPosition(Node* row, int index) {
  constexpr Size kLink{120, 42};
  // The tag carries the row: row 5 gets 805, and `positionTapped` takes the 800 off again.
  const QNMenu* menu =
      button(row, {.picture = "UI/common/bgBransparent.png", .priority = kPriority - 2},
             {this, &QNBangPaiMemberLayer::positionTapped}, {{435, 30}, kCorner, 1, kFirstItem + index});
  if (!menu) return;
  // Gives the item the same box as the text laid on it, so the area to tap doesn't depend on the
  // size of the transparent picture.
  menu->getQNMenuItem()->setContentSize(kLink);
  const EGuildPosition position = members_[static_cast<size_t>(index)]->message().position();
  richText(menu->getQNMenuItem(), linkFor(position), 26, kLink, {.tag = kPosition});
}
