/*
 * Builds a small card with a player's face, name and level and two underlined links, one to look
 * the player up and one to add a friend. The init method makes all the parts and keeps the name,
 * which is what both links send on to their models. A touch beside the card takes it away.
 */
#include "module/scene/QNStagePlayerInfo.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Label.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"
#include "module/friend/QNFriendModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

namespace {

constexpr int kBackgroundTag = 10;
constexpr int kPriority = 101;
constexpr Color3 kLinkText{105, 240, 255};

}  // namespace

bool QNStagePlayerInfo::init(const std::string& name, uint32_t sex, uint32_t job, uint32_t level) {
  // Without a name neither link could tell whom it means, so no card is made.
  if (name.empty() || !Layer::init()) return false;
  name_ = name;

  const Sprite* background = QNParts::picture(this, "gameUI/stage/playerInfoBG.png", {.z = 1, .tag = kBackgroundTag});
  if (!background) return false;
  setContentSize(background->getContentSize());

  const std::string head = QNRolePropertyMgr::getHeadFrameName(static_cast<int>(job), static_cast<int>(sex));
  // The sheet has to be loaded before the head's frame is fetched from it by name.
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  QNMaskSprite* face = QNMaskSprite::create(Sprite::createWithFrame(head), Sprite::create("gameUI/stage/mask.png"));
  if (!QNParts::put(this, face, {.at = {185, 35}, .z = 2, .tag = kHeadTag})) return false;

  addLink(kLookTag, say("lookupFriend"), {50, 30}, &QNStagePlayerInfo::lookUp);
  addLink(kFriendTag, say("addFriend"), {50, 70}, &QNStagePlayerInfo::addFriend);
  QNParts::label(this, QNShortText::name(name), {16, colors::kYellow, {86, 25}},
                 {.at = {185, 10}, .z = 2, .tag = kNameTag});
  QNParts::label(this, std::to_string(level), {20, colors::kCream, {37, 20}},
                 {.at = {185, 104}, .z = 2, .tag = kLevelTag});

  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

// An underlined text. The button is an empty picture of its size.
void QNStagePlayerInfo::addLink(int tag, const std::string& text, Vec2 position, void (QNStagePlayerInfo::*onTap)()) {
  const Size size = Label::measure(text, QNLabelTTF::kPlainFont, 20);
  Sprite* area = Sprite::create();
  Sprite* pressed = Sprite::create();
  // An empty sprite has no size of its own, so the measured text gives the button its area. Normal
  // and pressed state need a sprite each, as a node has only one parent.
  area->setContentSize(size);
  pressed->setContentSize(size);
  QNMenu* menu = QNMenu::createWithMenuItem(area, pressed, text, {this, onTap});
  if (QNModel::breakIf(!menu)) return;
  menu->getQNMenuItem()->setTextColor(kLinkText);
  menu->getQNMenuItem()->setFontSize(22);
  if (Sprite* line = Sprite::create("fonts/underLine.png")) {
    line->setAnchor({0, 0});
    line->setScaleX(size.width / line->getContentSize().width);
    line->setColor(colors::kYellow);
    menu->addChild(line, -1);
  }
  menu->setAnchor({0, 0});
  menu->setPosition(position);
  addChild(menu, 2, tag);
}

bool QNStagePlayerInfo::onTouchBegan(const Touch& touch) {
  // Returning true claims the touch for the card. Otherwise nothing of this object is used after
  // removeFromParent, which may drop the last reference to it.
  if (isTouched(touch)) return true;
  removeFromParent();
  return false;
}

void QNStagePlayerInfo::lookUp() {
  const QNMainScene* scene = QNMainScene::get();
  QNRolePropertyMgr* roles = hub().getPropertyInstance();
  // Asks only while no panel with the tag kOtherPlayer is open on the scene, so repeated taps
  // don't request a player again behind it.
  if (scene && roles && !scene->getChildByTag(panelTags::kOtherPlayer)) roles->reqOtherPlayerInfo(name_);
}

void QNStagePlayerInfo::addFriend() {
  // Without a friend model the tap does nothing.
  if (QNFriendModel* friends = hub().friendModel.get()) friends->addFriend(name_);
}
