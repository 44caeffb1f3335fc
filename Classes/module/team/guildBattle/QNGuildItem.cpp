/*
 * Builds a guild's flag in layers and takes some away as its state changes. The torn flag lies
 * lowest and gives the item its size; the button with the whole flag lies over it, so removing the
 * button is what brings the torn one to light. The words for the states are made at once, and
 * updateGuildState shows the fitting one. init therefore calls it last, when all that it hides or
 * removes is there.
 */
#include "module/team/guildBattle/QNGuildItem.h"

#include <utility>

#include "Hub.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNRoleModel.h"
#include "pb/guild_battle.pb.h"

using namespace engine;
using namespace Quen::Msg;
using namespace QNParts;

namespace {

constexpr const char* kWords[] = {"json/GVG/fight2.png", "json/GVG/fight.png", "json/GVG/victory.png"};  // by state
constexpr Size kPlate{135, 35};

}  // namespace

QNGuildItem* QNGuildItem::create(const GuildInfo& guild, Callback<Node*> onTap) {
  return makeInit<QNGuildItem>(guild, std::move(onTap));
}

bool QNGuildItem::init(const GuildInfo& guild, Callback<Node*> onTap) {
  const Sprite* flag = picture(this, "json/GVG/loseflag.png", {.z = 1, .tag = kFlag});
  if (!flag) return false;
  // The words and the leader are placed by this size, so it is set before them.
  setContentSize(flag->getContentSize());
  addButton(std::move(onTap));
  ColorLayer* plate = add(this, ColorLayer::create({0, 0, 0, 150}, kPlate), {{10, 220}, kCorner, 2, kNamePlate});
  label(plate, QNShortText::name(guild.guildname()), {.size = 25, .color = colors::kGreen, .room = kPlate.width - 6},
        {QNParts::middleOf(plate), kMiddle});
  int tag = kFirstWord;
  for (const char* word : kWords) picture(this, word, {{getContentSize().width / 2, 158}, kMiddle, 3, tag++});
  addLeader(guild);
  updateGuildState(guild.guildstate());
  return true;
}

void QNGuildItem::addButton(Callback<Node*> onTap) {
  constexpr const char* kWhole = "json/GVG/lightingflag.png";
  Sprite* pressed = Sprite::create(kWhole);
  // Without the picture the guild has no button but is still shown.
  if (!pressed) return;
  picture(pressed, "json/GVG/flagshine.png", {QNParts::middleOf(pressed), kMiddle});
  QNMenu* menu = QNMenu::createWithMenuItem(Sprite::create(kWhole), pressed, "", std::move(onTap));
  if (menu) menu->setTouchPriority(25);
  put(this, menu, {.z = 2, .tag = kButton});
}

void QNGuildItem::addLeader(const GuildInfo& guild) {
  const std::string figure = hub().roleModel->getBattlePicNameById(guild.job(), guild.sex() == 1, guild.level());
  QNCommonObject* leader = QNCommonObject::create(figure, "role");
  if (!put(this, leader, {{getContentSize().width / 2, -50}, kFoot, 10, kLeader})) return;
  leader->setRepeat(true);
  leader->playDefaultAni(false);
}

void QNGuildItem::updateGuildState(uint32_t state) {
  // An unknown state leaves the item as it was.
  if (!eGuildGroupState_IsValid(static_cast<int>(state))) return;
  for (uint32_t i = 0; i < std::size(kWords); ++i) {
    // State 1 shows the first word, 2 the second, 3 the third; with another none is shown.
    if (Node* word = getChildByTag(kFirstWord + static_cast<int>(i))) word->setVisible(state == i + 1);
  }
  if (state != GUILD_GROUP_STATE_OUT) return;
  // Nothing here puts these back, so a guild once out can't be tapped again on this item.
  removeChildByTag(kLeader);
  removeChildByTag(kButton);
}
