/*
 * Keeps a table of rows in step with the chat model's history and sends what is typed as a private
 * or a channel line. showsAll_ and sendChannel_ decide which records become rows, and whatever
 * changes them ends in showLatest, which scrolls to the end and calls updateUI. From there
 * showRows rebuilds rows_ or addRows only appends to it. The table's callbacks read rows_ by
 * index, so the list is reloaded right after a change of it. A sent line waits in said_ until
 * giveBack takes it out or the next line of its kind replaces it.
 */
#include "module/chat/QNNewChatLayer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/chat/ChatLine.h"
#include "module/common/lists/EmptyCell.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNRichText.h"
#include "module/friend/QNFriendModel.h"
#include "module/friend/QNFriendTips.h"

using namespace engine;
using namespace QNParts;
using namespace Quen::Msg;

namespace {

constexpr Size kListSize{934, 435};
constexpr Size kLine{880, 30};
constexpr int kFontSize = 22;
constexpr size_t kBytesInALine = 120;
constexpr size_t kMostRows = 500;  // while somebody reads further up; otherwise as many as the history holds
constexpr int kMostLines = 4;      // of a row: what lies beyond is cut off
constexpr float kOverhang = 4;     // of a row's letters below it
constexpr Vec2 kPickerPlace{315, 60};
constexpr const char* kPicked = "gameUI/chat/redBtn.png";
constexpr const char* kNotPicked = "gameUI/chat/blackBtn.png";
constexpr int kPopupZ = 50000;

}  // namespace

bool QNNewChatLayer::init() {
  if (!load("panelkit/liaotian.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNNewChatLayer::remove},
              {kAllTab, &QNNewChatLayer::showAll},
              {kGuildTab, kWorldTab, &QNNewChatLayer::showWorld},
              {kSend, &QNNewChatLayer::sendMessage}});
  setButtonEnabled(kGuildTab, false);
  for (const int tag : {kAllTab, kGuildTab, kWorldTab, kSend}) {
    if (QNMenu* menu = getMenu(tag)) menu->setTouchEffectEnable(false);
  }

  list_ = add(getLayout(), TableView::create(this, kListSize), {{235, 165}, kCorner, 100, kList});
  list_->setOrder(TableView::Order::TopDown);
  input_ = editBox(getLayout(), "gameUI/chat/chartAddText.png", {305, 46}, 55, {{440, 67}, kCorner, 100, kInput});
  input_->setFontColor(colors::kCream);
  input_->setTouchPriority(79);
  addPicker();

  showRows(true);
  setMenuHighlight(kWorldTab);
  scheduleOnce(&QNNewChatLayer::updateUI, 0.2f);
  friends().getFriendListOnce();  // to know whom a line is for
  // A refusal arrives under a name that ends in the number of the request. Both observers share
  // giveBack, so each lambda carries its own number to pick the right entry of said_.
  for (const int request : {CS_MSG_CHANNEL_CHAT, CS_MSG_PRIVATE_CHAT}) {
    notifications::observe(news::kRefused + std::to_string(request),
                           {this, [this, request](Ref*) { giveBack(request); }});
  }
  return setModal(80, kClose);
}

void QNNewChatLayer::addPicker() {
  picker_ = add(getLayout(), QNMenu::create(), {.z = 100, .tag = kPicker});
  const Place place{kPickerPlace, kCorner, 0, kWorldItem};
  add(picker_, QNMenuItem::create(kPicked, "", say("worldType"), {this, &QNNewChatLayer::pickWorld}), place);
  QNMenuItem* guild = QNMenuItem::create(kNotPicked, "", say("tradeUnion"), {});
  // The guild item is used further only once put has accepted it. It has no callback, and stays
  // hidden and disabled.
  if (!QNParts::put(picker_, guild, {kPickerPlace, kCorner, 0, kGuildItem})) return;
  guild->setVisible(false);
  guild->setEnabled(false);
}

// --- tabs and picker

void QNNewChatLayer::showAll() {
  showsAll_ = true;
  showLatest();
}

void QNNewChatLayer::showWorld() {
  choseChannelAni(kWorldItem, true);
  pickWorld();
}

void QNNewChatLayer::pickWorld() {
  // Both fields must be set before showLatest, because the rows are filtered by them. The world
  // tab and the picker's world item both end up here.
  showsAll_ = false;
  sendChannel_ = CHAT_CHANNEL_WORLD;
  showLatest();
}

void QNNewChatLayer::setMenuHighlight(int tab) {
  // A tab that is neither of the two, such as kNoTag, leaves both unlit.
  for (const int tag : {kAllTab, kWorldTab}) setButtonChosen(tag, tag == tab);
}

// The picked item stands in the picker's place, the others in a column above it.
void QNNewChatLayer::choseChannelAni(int tag, bool hideOthers) {
  float row = 0;
  for (const Ptr<Node>& child : picker_->getChildren()) {
    auto* item = static_cast<QNMenuItem*>(child.get());
    const bool picked = item->getTag() == tag;
    if (Sprite* face = Sprite::create(picked ? kPicked : kNotPicked)) item->setNormalImage(face);
    // Only items that are not picked advance the row. With items 50 high, the first of them stands
    // 60 above the picker's place and the second 120, in the order of the children.
    item->setPosition(kPickerPlace + Vec2{0, picked ? 0 : (item->getContentSize().height + 10) * ++row});
    item->setVisible(picked || !hideOthers);
  }
}

// --- speaking

void QNNewChatLayer::sendMessage() {
  const std::string typed = input_->getText();
  // The last whispered name goes in as well. A target together with content makes a private line,
  // content alone goes to sendChannel_, and without content nothing is sent.
  const ChatLine line = ChatLine::read(typed, whisperedTo_);
  if (!line.content.empty() && !line.target.empty()) {
    chat().privateChatSend(line.target, line.content);
    // Kept as typed, not as parsed, so that a refusal can restore the whole line with its target.
    said_[CS_MSG_PRIVATE_CHAT] = typed;
    whisperedTo_ = line.target;
    sendChannel_ = CHAT_CHANNEL_PRIVATE;
  } else if (!line.content.empty()) {
    chat().channelChatSend(sendChannel_, line.content);
    said_[CS_MSG_CHANNEL_CHAT] = typed;
  }
  // The prefix that read has returned replaces the typed text even when nothing was sent.
  input_->setText(line.prefix);
  if (!line.content.empty()) showLatest();  // where the line will stand
}

// The field gets a refused line back, unless something else has been typed there meanwhile.
void QNNewChatLayer::giveBack(int request) {
  // The exchange empties the entry, so one line is given back once at most. The field may be empty
  // or still hold the prefix that sendMessage left: either is a beginning of the old line and
  // gives way to it, while other text stays.
  const std::string typed = std::exchange(said_[request], "");
  if (typed.starts_with(input_->getText())) input_->setText(typed);
}

void QNNewChatLayer::whisperTo(const std::string& name) {
  whisperedTo_ = name;
  input_->setText(ChatLine::prefixFor(name));
}

// The popup opens beside the name, and stays within the list.
void QNNewChatLayer::onNameTapped(const std::string& name, Vec2 windowPoint) {
  // Removing the previous popup first keeps it to one at a time under this tag.
  removeChildByTag(kPopup);
  QNFriendTips* popup = QNFriendTips::create(QNFriendTips::kPlain);
  if (QNModel::breakIf(!popup)) return;
  popup->setName(name, QNFriendTips::relationTo(name));
  popup->showName();
  const Size size = popup->getContentSize();
  const Rect list = list_->getBoundingBox();
  const Vec2 point = toNode(windowPoint);
  // It goes 30 to the right of the tap and hangs below it, unless that leaves the list. With the
  // list's right edge at 1169 and a popup 200 wide, a tap at x = 1000 gives min(1030, 969) = 969.
  const Vec2 corner{std::min(point.x + 30, list.maxX() - size.width), std::max(point.y - size.height, list.minY())};
  add(this, popup, {corner, kCorner, kPopupZ, kPopup});
}

// --- the list

// Only who stands at the end follows the newest line.
void QNNewChatLayer::updateUI() {
  // A private channel has no tab of its own, so after a whisper neither tab is lit.
  const int tabOfChannel = sendChannel_ == CHAT_CHANNEL_WORLD ? int{kWorldTab} : kNoTag;
  setMenuHighlight(showsAll_ ? int{kAllTab} : tabOfChannel);
  // The offset is near 0 at the newest line and falls as one scrolls up. Less than one line of 30
  // away still counts as the end: -29 follows, -30 does not.
  const bool isAtEnd = list_->getOffset().y > -kLine.height;
  isAtEnd ? showRows(showsAll_) : addRows();
}

void QNNewChatLayer::showLatest() {
  // The scroll must come first: it makes updateUI find the list at its end and rebuild the rows.
  // Otherwise addRows would run, which never removes a row, and lines of the channel shown before
  // would stay.
  list_->setOffset(list_->getMaxOffset());
  updateUI();
}

void QNNewChatLayer::showRows(bool ofAllChannels) {
  // Built beside rows_, because getHeightOf looks up known heights in the old rows while this loop
  // runs. Clearing rows_ first would lay out every text again.
  std::vector<Row> rows;
  for (const Ptr<QNChatRecord>& record : chat().getTextRecord()) {
    if (ofAllChannels || record->channel == sendChannel_) rows.push_back({record, getHeightOf(*record)});
  }
  rows_ = std::move(rows);
  list_->reload();
  // Needed only when the rows are higher than the view of 435. An offset of 5 still passes as the
  // end in updateUI.
  if (list_->getScrollSize().height > kListSize.height) list_->setOffset({0, 5});
}

// What is being read keeps its place, and stays even when the history has dropped it: new lines come below.
void QNNewChatLayer::addRows() {
  const size_t before = rows_.size();
  for (const Ptr<QNChatRecord>& record : chat().getTextRecord()) {
    // The limit stops the growth while the reader stays further up; the next showRows starts again
    // from the history alone.
    if (rows_.size() >= kMostRows) break;
    if (!showsAll_ && record->channel != sendChannel_) continue;
    // Rows are told apart by record, not by text, so two equal lines said one after the other both
    // appear.
    if (std::ranges::find(rows_, record, &Row::record) != rows_.end()) continue;
    rows_.push_back({record, getHeightOf(*record)});
  }
  if (rows_.size() > before) list_->reload(TableView::Kept::Top);
}

// As many lines as the text fills, and at least two for a long one. Laying a text out is slow, so rows that are in the
// list already keep their height.
float QNNewChatLayer::getHeightOf(const QNChatRecord& record) const {
  // Compared by address: the record in the row must be the very same object.
  const auto known = std::ranges::find(rows_, &record, [](const Row& row) { return row.record.get(); });
  if (known != rows_.end()) return known->height;
  const Size most{kLine.width, kLine.height * kMostLines};
  int count = 0;
  for (const QNLineInfo* line : QNRichText::createChatLine(record.getMarkedText(), kFontSize, most)->getLines()) {
    const float height = line->getContentSize().height - kOverhang;
    // A line with an oversized part takes several rows of 30: a height of 64 less the overhang of
    // 4 makes 2. Even a very low line counts as 1.
    count += std::max(static_cast<int>(std::ceil(height / kLine.height)), 1);
  }
  // The size is in bytes, not letters. A text of 130 bytes that fills one line still gets 2 lines,
  // so 60; the clamp keeps every height between 30 and 120.
  const int least = record.text.size() > kBytesInALine ? 2 : 1;
  return kLine.height * static_cast<float>(std::clamp(count, least, kMostLines));
}

Size QNNewChatLayer::getCellSize(TableView*, int index) {
  return {kLine.width, rows_[static_cast<size_t>(index)].height};
}

TableCell* QNNewChatLayer::makeCell(TableView* table, int index) {
  TableCell* cell = takeEmptyCell(table);
  const Row& row = rows_[static_cast<size_t>(index)];
  // The clip reaches 4 below the row so that descending letters are not cut: a row of 60 is
  // clipped from -4 over a height of 64.
  cell->setClip(Rect{0, -kOverhang, kListSize.width, row.height + kOverhang});
  const Size area{kLine.width, row.height};
  add(cell, QNRichText::createChatLine(row.record->getMarkedText(), kFontSize, area), {.z = 10, .tag = kRowText});
  picture(cell, "gameUI/chat/channelBg.png", {{2, row.height - 8}, kTopLeft, 0, kRowBadge});
  return cell;
}
