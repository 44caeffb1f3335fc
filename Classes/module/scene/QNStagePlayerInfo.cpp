#include "module/scene/QNStagePlayerInfo.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Label.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"
#include "module/friend/QNFriendModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

namespace {

constexpr Color3 kLinkLine = colors::kYellow;
constexpr Color3 kLinkText{105, 240, 255};

}  // namespace

bool QNStagePlayerInfo::init(const std::string& name, uint32_t sex, uint32_t job, uint32_t level) {
  if (name.empty() || !Layer::init()) return false;
  name_ = name;

  Sprite* background = Sprite::create("gameUI/stage/playerInfoBG.png");
  if (QNModel::breakIf(!background)) return false;
  background->setAnchor({0, 0});
  addChild(background, 1, 10);
  setContentSize(background->getContentSize());

  const std::string head = QNRolePropertyMgr::getHeadFrameName(static_cast<int>(job), static_cast<int>(sex));
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  QNMaskSprite* face = QNMaskSprite::create(Sprite::createWithFrame(head), Sprite::create("gameUI/stage/mask.png"));
  if (QNModel::breakIf(!face)) return false;
  face->setAnchor({0, 0});
  face->setPosition(185, 35);
  addChild(face, 2, kHeadTag);

  addLink(kLookTag, say("lookupFriend"), {50, 30}, &QNStagePlayerInfo::lookUp);
  addLink(kFriendTag, say("addFriend"), {50, 70}, &QNStagePlayerInfo::addFriend);
  addLabel(kNameTag, QNShortText::name(name), 16, {86, 25}, {185, 10}, colors::kYellow);
  addLabel(kLevelTag, std::to_string(level), 20, {37, 20}, {185, 104}, colors::kCream);

  setTouchPriority(101);
  setTouchEnabled(true);
  return true;
}

void QNStagePlayerInfo::addLabel(int tag, const std::string& text, float size, Size box, Vec2 position, Color3 color) {
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, size, box, HAlign::Center, VAlign::Center);
  if (QNModel::breakIf(!label)) return;
  label->setAnchor({0, 0});
  label->setPosition(position);
  label->setColor(color);
  addChild(label, 2, tag);
}

// An underlined text. The button is an empty picture of its size.
void QNStagePlayerInfo::addLink(int tag, const std::string& text, Vec2 position, void (QNStagePlayerInfo::*onTap)()) {
  const Size size = Label::measure(text, QNLabelTTF::kPlainFont, 20);
  Sprite* area = Sprite::create();
  Sprite* pressed = Sprite::create();
  area->setContentSize(size);
  pressed->setContentSize(size);
  QNMenu* menu = QNMenu::createWithMenuItem(area, pressed, text, {this, onTap});
  if (QNModel::breakIf(!menu)) return;
  menu->getQNMenuItem()->setTextColor(kLinkText);
  menu->getQNMenuItem()->setFontSize(22);
  if (Sprite* line = Sprite::create("fonts/underLine.png")) {
    line->setAnchor({0, 0});
    line->setScaleX(size.width / line->getContentSize().width);
    line->setColor(kLinkLine);
    menu->addChild(line, -1);
  }
  menu->setAnchor({0, 0});
  menu->setPosition(position);
  addChild(menu, 2, tag);
}

bool QNStagePlayerInfo::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  removeFromParent();
  return false;
}

void QNStagePlayerInfo::lookUp() {
  const QNMainScene* scene = QNMainScene::get();
  QNRolePropertyMgr* roles = hub().getPropertyInstance();
  if (scene && roles && !scene->getChildByTag(panelTags::kOtherPlayer)) roles->reqOtherPlayerInfo(name_);
}

void QNStagePlayerInfo::addFriend() {
  if (QNFriendModel* friends = hub().friendModel.get()) friends->addFriend(name_);
}
