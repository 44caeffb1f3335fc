/*
 * Runs the dialog in which a player founds a guild by choosing a girl pet from a sideways list and
 * typing a name. `onCellChosen` stores the id and updates the cost, and `found` checks the input
 * before it sends both. Sending doesn't close the dialog: the `kJoined` notification does, or the
 * close button.
 */
#include "module/BangPai/joining/QNBangPaiChuangjian.h"

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/girlPet/GirlPets.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr Size kCell{268, 470};
constexpr int kCellZ = QNTableViewCell::kBackgroundZ;

// Ids start at 1, which leaves 0 in `chosen_` to mean that nothing has been chosen.
uint32_t idAt(int index) { return static_cast<uint32_t>(index) + 1; }

}  // namespace

// --- a girl pet

bool QNBangPaiGirlCell::init() {
  if (!QNTableViewCell::init(kCell, createPlate("panelkit/public/shuzidi.png", kCell),
                             createPlate("gameUI/common/bangpaicellHighBg.png", kCell))) {
    return false;
  }
  const Sprite* foot = picture(this, "gameUI/bangpai/cellBottom.png", {{134, 10}, QNParts::kFoot, kCellZ, kFoot});
  // The frame stands 12 above the foot: at 52 over a foot 40 high, at 12 if there is none.
  const float y = (foot ? foot->getContentSize().height : 0) + 12;
  picture(this, "gameUI/bangpai/cellGirlBg.jpg", {{134, y}, QNParts::kFoot, kCellZ, kFrame});
  return true;
}

void QNBangPaiGirlCell::updateBangpaiGirlCell(const std::string& name, const std::string& file, uint32_t price) {
  // The list reuses cells, so the last girl's parts have to go first. The ingot matters most, as a
  // free girl adds none to replace it.
  for (const int tag : {kName, kPrice, kIngot}) removeChildByTag(tag);
  label(this, name, {.size = 22, .box = {kCell.width, 50}}, {{0, kCell.height}, kTopLeft, kCellZ, kName});
  label(this, price ? std::to_string(price) : say("bangpaimianfei"), {24, colors::kYellow, {kCell.width, 90}},
        {{2, 0}, kCorner, kCellZ, kPrice});
  if (price) picture(this, "panelkit/public/yuanbao.png", {{80, 30}, QNParts::kFoot, kCellZ, kIngot});
  Node* frame = getChildByTag(kFrame);
  if (!frame) return;
  // The picture hangs on the frame and not on the cell, so the loop above doesn't reach it.
  frame->removeChildByTag(kPicture);
  picture(frame, file, {middleOf(frame), kMiddle, 0, kPicture});
}

// --- the dialog

bool QNBangPaiChuangjian::init() {
  if (!load("panelkit/chuangjianbangpai.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNBangPaiChuangjian::remove}, {kFound, &QNBangPaiChuangjian::found}});
  TableView* list = TableView::create(this, Size{1097, 468}, TableView::Direction::Horizontal);
  add(getLayout(), list, {{91, 150}, kCorner, 1, kList})->setEvents(this);
  nameBox_ = editBox(getLayout(), "gameUI/login/nicename_box.png", {250, 35}, 6, {{515, 90}, kCorner, 10, kNameBox});
  nameBox_->setFontSize(20);
  nameBox_->setPlaceholder(say("bangpaidianjishushu"));
  setNumber(kCost, kPrice);
  notifications::observe(QNBangPaiData::kJoined, {this, &QNBangPaiChuangjian::remove});
  return setModal(80, kClose);
}

int QNBangPaiChuangjian::countCells(TableView*) { return static_cast<int>(girlPets::count()); }

TableCell* QNBangPaiChuangjian::makeCell(TableView* table, int index) {
  // The cast holds because this method gives the table no other type of cell. A null means that
  // none is free and a new one is made.
  auto* cell = static_cast<QNBangPaiGirlCell*>(table->takeReusableCell());
  if (!cell) cell = QNBangPaiGirlCell::create();
  const QNTextReader& girl = girlPets::row(idAt(index));
  if (cell) {
    cell->updateBangpaiGirlCell(girl.getString("name"), "gameUI/npcIcon/" + girl.getString("res"),
                                girl.getUInt("price_yb"));
  }
  return cell;
}

void QNBangPaiChuangjian::onCellChosen(TableView*, int index) {
  chosen_ = idAt(index);
  // Added in 64 bits, so that a price near the top of `uint32_t` doesn't wrap. The girl's price
  // comes on top of the founding price.
  setNumber(kCost, int64_t{girlPets::row(chosen_).getUInt("price_yb")} + kPrice);
}

const char* QNBangPaiChuangjian::findFault() const {
  // Gives the key of the first fault only, in the order reserved name, empty name, no girl, or
  // null if there is none.
  if (nameBox_->getText() == say("bangpaixinshouzhijia")) return "chuangjiantongmingbangpai";
  if (nameBox_->getText().empty()) return "bangpainametips";
  return chosen_ == 0 ? "bangpaimeiyouxuanzenvchong" : nullptr;
}

void QNBangPaiChuangjian::found() {
  if (const char* fault = findFault()) {
    // With a fault nothing is sent, and the dialog stays open with the input as it was.
    tell(say(fault));
  } else if (!Quen::isPending(Quen::Msg::CS_MSG_GUILD_CREATE)) {
    guildRequests::found(nameBox_->getText(), chosen_);
  }
}
