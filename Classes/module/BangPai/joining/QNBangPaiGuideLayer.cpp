/*
 * Lists the guilds a player may join, with a join button in each row and a separate button for
 * founding one. `init` has to run first, because `initData` reloads the table that it creates.
 * `initData` puts `guilds_` in display order, so a row's index is also its index there, and `join`
 * gets back to the guild through the tag of the tapped button. Joining and founding both do
 * nothing while a join request is pending, and the `kJoined` notification closes the panel.
 */
#include "module/BangPai/joining/QNBangPaiGuideLayer.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/joining/QNBangPaiChuangjian.h"
#include "module/common/lists/EmptyCell.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNShortText.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace QNParts;
using namespace Quen::Msg;

namespace {

// The lowest level that passes: `found` turns away 24 and lets 25 through.
constexpr uint32_t kFoundingLevel = 25;

bool isNovice(const Ptr<QNBangPaiInfo>& guild) { return guild->message().type() == GUILD_TYPE_NOVICE; }

}  // namespace

bool QNBangPaiGuideLayer::init() {
  if (!load("panelkit/bangpaixinxi.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNBangPaiGuideLayer::close}, {kFound, &QNBangPaiGuideLayer::found}});
  list_ = add(getLayout(), TableView::create(this, Size{1099, 409}), {{90, 151}, kCorner, 1, kList});
  list_->setOrder(TableView::Order::TopDown);
  notifications::observe(QNBangPaiData::kJoined, {this, &QNBangPaiGuideLayer::close});
  return setModal(82, kClose);
}

// The most experienced guild comes first, after the novice guild. Of several novice guilds only the last is listed.
void QNBangPaiGuideLayer::initData(const QNGuilds& guilds) {
  guilds_ = guilds;
  std::erase_if(guilds_, isNovice);
  // Guilds with equal experience keep the order in which they came: 50, 90, 50 becomes 90, the
  // first 50, the second 50.
  std::ranges::stable_sort(guilds_, std::greater{}, [](const auto& guild) { return guild->message().exp(); });
  // Searches the parameter, since the novice guilds have just been erased from the copy. Going
  // backwards finds the last one.
  const auto novice = std::find_if(guilds.rbegin(), guilds.rend(), isNovice);
  if (novice != guilds.rend()) guilds_.insert(guilds_.begin(), *novice);
  list_->reload(TableView::Kept::Top);
}

TableCell* QNBangPaiGuideLayer::makeCell(TableView* table, int index) {
  TableCell* row = takeEmptyCell(table);
  const Ptr<QNBangPaiInfo>& record = guilds_[static_cast<size_t>(index)];
  const GuildListEntry& guild = record->message();
  const float y = getCellSize(table, index).height / 2;
  // `x` is the column's left edge and the text is centred in `width`: the name's 84 and 256 put
  // its middle at 212.
  const auto column = [&](int tag, const std::string& text, float x, float width, float size = 24) {
    label(row, QNShortText::name(text), {.size = size, .room = width}, {{x + width / 2, y}, kMiddle, 1, tag});
  };
  picture(row, "gameUI/bangpai/xinxiCell.png", {});
  column(kNumber, std::to_string(index + 1), 34, 50);
  column(kName, isNovice(record) ? say("bangpaixinshouzhijia") : guild.name(), 84, 256);
  column(kChief, guild.chief(), 360, 180);
  column(kLevel, std::to_string(guild.level()), 600, 82);
  column(kSize, QNFormat::text("%d/%d", guild.membercount(), guild.capacity()), 776, 106, 26);
  const QNMenu* menu = button(row, {.picture = "panelkit/public/luseanniu_da.png", .caption = say("bangpaijiaru")},
                              {this, &QNBangPaiGuideLayer::join}, {{954, y}, kMiddle, 1, kJoin});
  // The item carries the row for `join`: with `kJoin` at 105, row 3 gets 108.
  if (menu) menu->getQNMenuItem()->setTag(kJoin + index);
  return row;
}

void QNBangPaiGuideLayer::join(Node* item) {
  // A tag below `kJoin` turns into a huge unsigned number, so the single upper bound check catches
  // it too.
  const auto row = static_cast<size_t>(item->getTag() - kJoin);
  if (isClosing() || row >= guilds_.size() || Quen::isPending(CS_MSG_GUILD_JOIN)) return;
  guildRequests::join(guilds_[row]->message().name());
}

// The conditions are asked in turn and only the first that fails is told. The ingots are compared
// with the base price alone: 99 are too few, 100 open the founding panel.
void QNBangPaiGuideLayer::found() {
  if (Quen::isPending(CS_MSG_GUILD_JOIN)) return;
  if (ownRole::number(ROLE_LEVEL) < kFoundingLevel) {
    tell(say("levelTips"));
  } else if (ownRole::number(ROLE_VIP_LEVEL) == 0) {
    tellAtOnce(say("vipLevelTips"));
  } else if (ownRole::number(ROLE_GOLD) < QNBangPaiChuangjian::kPrice) {
    tellAtOnce(say("goldless"));
  } else if (QNMainScene* scene = QNMainScene::get()) {
    scene->createBangPai();
    remove();
  }
}
