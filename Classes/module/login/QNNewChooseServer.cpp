/*
 * Shows the center server's game servers in a scrolling table and hands the player's choice to the
 * login screen beneath. Opening the panel takes its own list of the servers and finds the present
 * one for the header. The table then asks for rows, and each row's buttons are filled from that
 * list by index. A tap only moves the mark and redraws the table; nothing reaches the login screen
 * until the confirm button closes the panel.
 */
#include "module/login/QNNewChooseServer.h"

#include "Hub.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/login/QNLoginController.h"

using namespace engine;

namespace {

constexpr Size kView{613, 315};
constexpr Vec2 kViewPosition{388, 196};
constexpr Size kRow{613, 77};
constexpr float kColumnWidth = 280;
constexpr int kPanelPriority = -120;
constexpr int kTablePriority = -129;
constexpr int kNameTag = 1;
constexpr int kStatusTag = 2;

// The one last picked, though its queue may have been out of reach, else the one last queued for.
SvrInfo* findPresentServer(uint32_t pickedId) {
  const QNCenterSvrData& center = *hub().getCenterSvrData();
  for (const uint32_t id : {pickedId, center.getChosenId()}) {
    if (SvrInfo* server = center.getSevInfoById(id)) return server;
  }
  // Reached when neither id is in the center server's data; this may still be null, which the
  // callers check.
  return center.getRcommendSevInfo();
}

}  // namespace

bool QNNewChooseServer::init(uint32_t pickedId) {
  if (!load("panelkit/fuwuqi.json", Fit::Parent, kLayoutTag)) return false;
  setButtons({{kConfirm, &QNNewChooseServer::confirm}});
  if (!setModal(kPanelPriority, kConfirm)) return false;

  // Rows, button tags and `picked_` are all indices into this copy, so it must not change while
  // the panel is open.
  servers_ = hub().getCenterSvrData()->getServers();
  present_ = findPresentServer(pickedId);
  if (present_) {
    setText(kNameWidget, present_->message().svrname());
    const std::string picture = QNLoginController::getStatusPicture(present_->message().svrstat());
    if (!picture.empty()) setPicture(kStatusWidget, picture);
  }

  table_ = TableView::create(this, kView);
  table_->setOrder(TableView::Order::TopDown);
  table_->setEvents(this);
  table_->setPosition(kViewPosition);
  table_->setTouchPriority(kTablePriority);
  addChild(table_, 2, kTableTag);
  return true;
}

// --- the list

int QNNewChooseServer::countCells(TableView* /*table*/) {
  // Rounds up, so an odd last server gets a row: 5 servers give (5 + 1) / 2 = 3 rows, none give 0.
  return (static_cast<int>(servers_.size()) + kColumns - 1) / kColumns;
}

Size QNNewChooseServer::getCellSize(TableView* /*table*/, int /*index*/) { return kRow; }

TableCell* QNNewChooseServer::makeCell(TableView* table, int index) {
  TableCell* cell = table->takeReusableCell();
  if (!cell) {
    cell = TableCell::create();
    cell->setContentSize(kRow);
    for (int column = 0; column < kColumns; ++column) {
      // The column doubles as the child's tag, by which `showRow` finds the button again.
      if (QNMenu* button = makeButton(column)) cell->addChild(button, 0, column);
    }
  }
  // A reused cell still shows its former row, so new and old cells alike are filled here.
  showRow(cell, index);
  return cell;
}

void QNNewChooseServer::showRow(const TableCell* cell, int row) {
  for (int column = 0; column < kColumns; ++column) {
    if (auto* button = cell->getChild<QNMenu>(column)) showServer(button, row, column);
  }
}

QNMenu* QNNewChooseServer::makeButton(int column) {
  QNMenu* button = QNMenu::createWithMenuItem("panelkit/fuwuqi/liebiao2.png", "panelkit/fuwuqi/liebiao1.png", "",
                                              {this, &QNNewChooseServer::pick});
  if (!button) return nullptr;
  button->setAnchor({0, 0});
  button->setPosition(static_cast<float>(column) * kColumnWidth, 0);
  button->setTouchEffectEnable(false);

  QNMenuItem* item = button->getQNMenuItem();
  const Size size = item->getContentSize();
  Label* name = Label::create("", QNLabelTTF::kPlainFont, 22, {117, 52}, HAlign::Center, VAlign::Center);
  name->setAnchor({0, 0.5f});
  name->setPosition(10, size.height / 2);
  item->addChild(name, 1, kNameTag);
  Sprite* status = Sprite::create();
  status->setAnchor({1, 0.5f});
  status->setPosition(size.width - 21, size.height / 2);
  item->addChild(status, 1, kStatusTag);
  return button;
}

void QNNewChooseServer::showServer(QNMenu* button, int row, int column) {
  const int index = row * kColumns + column;
  const bool exists = index < static_cast<int>(servers_.size());
  // The last row may be half empty: with 5 servers, row 2 column 1 is index 5 and its button is
  // hidden.
  button->setVisible(exists);
  if (!exists) return;

  QNMenuItem* item = button->getQNMenuItem();
  // Tells `pick` which server this is; row 3 column 1 gives 3001.
  item->setTag(column + row * kRowTag);
  const Quen::Msg::SvrDesc& server = servers_[index]->message();
  item->getChild<Label>(kNameTag)->setText(server.svrname());
  const std::string picture = QNLoginController::getStatusPicture(server.svrstat());
  Texture* texture = picture.empty() ? nullptr : textures::get(picture);
  auto* status = item->getChild<Sprite>(kStatusTag);
  status->setVisible(texture != nullptr);
  if (texture) status->setTexture(texture);
  // Both cases are set, since a reused button may still carry another server's mark.
  index == picked_ ? item->selected() : item->unselected();
}

// A finger that scrolls leaves the button unlit under which it began, also the picked one.
void QNNewChooseServer::onCellUnhighlighted(TableView* /*table*/, TableCell* cell) { showRow(cell, cell->getIndex()); }

void QNNewChooseServer::pick(Node* item) {
  // Undoes the tag from left to right: 3001 gives 3 * 2 + 1 = 7.
  picked_ = item->getTag() / kRowTag * kColumns + item->getTag() % kRowTag;
  table_->reload();
}

// --- the choice

void QNNewChooseServer::confirm() {
  // Without a pick, the present server is confirmed.
  const Ptr<SvrInfo> target = picked_ >= 0 ? servers_[picked_] : present_;
  // Keeps the panel alive to the end of this method, even if `remove` drops the last other
  // reference.
  const Ptr<QNNewChooseServer> self(this);
  // The parent has to be read before `remove` detaches the panel.
  auto* login = dynamic_cast<QNLoginController*>(getParent());
  remove();
  if (!login) return;
  login->setLogoVisible(true);
  if (target) login->changeServer(target->message());
}
