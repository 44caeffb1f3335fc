/*
 * Gives the guild's panels their shared helpers. The position is read from the own role's data at
 * each call, so a promotion shows at the next question without any copy to renew here.
 */
#include "module/BangPai/GuildPanel.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "module/BangPai/GuildRequests.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/role/data/OwnRole.h"

using namespace engine;

bool GuildPanel::isChief() { return ownRole::number(ROLE_GUILD_POSITION) == Quen::Msg::GUILD_POSITION_CHIEF; }

bool GuildPanel::isOrdinaryMember() { return ownRole::number(ROLE_GUILD_POSITION) == Quen::Msg::GUILD_POSITION_MEMBER; }

QNMessageBox* GuildPanel::tell(const std::string& text) { return QNParts::tipsBox(this, text); }

QNMessageBox* GuildPanel::tellAtOnce(const std::string& text) {
  QNMessageBox* box = QNMessageBox::create(say("tips"), text);
  if (!QNParts::put(this, box, {.z = QNLayout::kTopZ})) return nullptr;
  box->setPositionInWinMid();
  return box;
}

void GuildPanel::closeAndReturn() {
  // Without this check, a second tap during closing would send the query again. The main panel
  // isn't opened here: ownGuild asks the server, and the answer opens it.
  if (isClosing()) return;
  close();
  guildRequests::ownGuild();
}

Sprite* GuildPanel::addBackground(const std::string& file, int tag) {
  Sprite* background = QNParts::picture(this, file, {.tag = tag});
  // A missing picture ends the call before the panel's anchor and size are changed.
  if (!background) return nullptr;
  setAnchor({0, 0});
  setContentSize(background->getContentSize());
  QNFigureLayer::create()->setItems(background, QNFIGURE_BIG);
  return background;
}
