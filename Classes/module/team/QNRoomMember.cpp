/*
 * Builds the card of one slot from the member's record, in one of two ways: the player's own is
 * put together from pictures and labels, another's is loaded from a layout. Name, level and power
 * are set once, at creation; later news reaches a card only as marks, through updateMemberState.
 * Anything else needs a new card, which QNRoom makes when it redraws.
 */
#include "module/team/QNRoomMember.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/team/QNRoomMgr.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;
using Quen::Msg::MembInfo;

namespace {

enum Widgets { kLevel = 20001, kName = 20002, kVipLevel = 20004, kPower = 20006, kHead = 21172 };
enum OwnParts { kFrame = 100, kBackground, kPortrait, kPowerPlate, kOwnPower, kOwnName, kOwnLevel };
constexpr int kCardLayout = 107;
constexpr size_t kLongestName = 8;  // what a card has room for

}  // namespace

bool QNRoomMember::init(size_t slot, bool withRemove) {
  const MembInfo& member = rooms().getRoomMemberInfo(slot);
  // The card remembers the role and not the slot, so a request to remove names the person shown,
  // even if the slot has since been given to somebody else.
  roleId_ = member.roleid();
  if (roleId_ == 0) return false;
  return slot == rooms().getOwnSlot() ? creatMyself(member) : createOthers(member, withRemove);
}

// --- another member

bool QNRoomMember::createOthers(const MembInfo& member, bool withRemove) {
  if (!load("panelkit/room_member.json", Fit::Parent, kCardLayout, 1)) return false;
  setButtons({{kRemove, &QNRoomMember::removeMember}}, 20);
  // The captain's card hides the button even where removing is allowed.
  setShown(kRemove, withRemove && !QNRoomMgr::isCaptain(member));
  setNumber(kLevel, member.level());
  setText(kName, QNShortText::line(member.rolename(), kLongestName));
  setNumber(kVipLevel, member.viplevel());
  setNumber(kPower, member.power());
  const std::string head =
      QNRolePropertyMgr::getHeadFrameName(static_cast<int>(member.job()), static_cast<int>(member.sex()));
  put(kHead,
      QNMaskSprite::create(Sprite::createWithFrame(head), Sprite::create("panelkit/public/touxiang_mengban.png")),
      kHead);
  updateMemberState(member);
  return true;
}

void QNRoomMember::updateMemberState(const MembInfo& member) {
  const bool captain = QNRoomMgr::isCaptain(member);
  // Exactly one of the three marks is shown. The captain's own ready state doesn't count.
  setShown(kCaptainMark, captain);
  setShown(kReadyMark, !captain && QNRoomMgr::isReady(member));
  setShown(kNotReadyMark, !captain && !QNRoomMgr::isReady(member));
}

void QNRoomMember::removeMember() {
  // Cards change seats when somebody comes or goes, so a tap meant for one member could land on
  // the next one's button. Such a tap is dropped.
  if (rooms().areSeatsMeant()) rooms().reqRemoveMember(roleId_);
}

// --- the player

bool QNRoomMember::creatMyself(const MembInfo& member) {
  using namespace QNParts;
  const Sprite* background = picture(this, "gameUI/XianYuanLu/cellBg.jpg", {.tag = kBackground});
  if (!background) return false;
  const Size size = background->getContentSize();
  // The size has to be set before middleOf is asked, since the parts below are placed by it.
  setContentSize(size);
  const Vec2 middle = middleOf(this);
  // The frame is 8 larger than the background both ways and shares its middle, so it stands out by
  // 4 on each side.
  if (NineSlice* frame = stretched(this, "gameUI/XianYuanLu/nor.png", {size.width + 8, size.height + 8},
                                   {middle, kMiddle, 3, kFrame})) {
    // This leaves borders of 45 at the sides and 50 above and below; a picture of 200 by 200 keeps
    // a middle of 110 by 100.
    frame->setInsets({45, 50, frame->getOriginalSize().width - 90, frame->getOriginalSize().height - 100});
  }
  picture(this, QNRolePropertyMgr::getRoleBanShenFrameName(member.job(), member.sex()),
          {middle, kMiddle, 2, kPortrait});

  const float top = size.height - 5;
  const Label* name =
      label(this, QNShortText::name(member.rolename()), {.size = 20, .color = colors::kGold, .room = 100},
            {{middle.x, top}, {0.5f, 1}, 5, kOwnName});
  // The level follows the name's right edge, so the name must be made first: if that ends at 150,
  // the level starts at 160.
  label(this, "LV " + std::to_string(member.level()), {.size = 18},
        {{name->getBoundingBox().maxX() + 10, top - 2}, kTopLeft, 5, kOwnLevel});
  picture(this, "gameUI/newrole/roleLevelBg.png", {{middle.x, 3}, kFoot, 3, kPowerPlate});
  label(this, say("battlePowerText") + std::to_string(member.power()), {.size = 20, .color = colors::kGold},
        {{middle.x, 8}, kFoot, 5, kOwnPower});
  return true;
}
