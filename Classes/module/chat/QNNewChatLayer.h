#pragma once

#include <string>
#include <vector>

#include "engine/ui/EditBox.h"
#include "engine/ui/TableView.h"
#include "module/chat/QNChatModel.h"
#include "module/common/panel/QNPanel.h"
#include "module/common/text/QNNameListener.h"

// The chat panel: tabs, the lines of the history, and a field to say something to the world or to one player.
// It shows the lines of the channel that was last spoken in; the tab "all" shows the others too, until the next one
// comes.
class QNNewChatLayer : public QNPanel, public engine::TableSource, public QNNameListener {
 public:
  enum Tags {
    kPopup = 20,
    kClose = 12001,
    kAllTab = 12002,
    kGuildTab = 12003,
    kWorldTab = 12004,
    kSend = 12005,
    kGuildItem = 12008,  // of the picker, like the next
    kWorldItem = 12009,
    kRowText = 40000,
    kList = 40001,  // on the layout, like the next two
    kInput = 40002,
    kPicker = 40003,
    kRowBadge = 40005,
  };

  static QNNewChatLayer* create() { return engine::makeInit<QNNewChatLayer>(); }
  bool init();

  void updateUI();
  void whisperTo(const std::string& name);  // the field gets the beginning of a private line
  void onNameTapped(const std::string& name, engine::Vec2 windowPoint) override;

 private:
  struct Row {
    engine::Ptr<QNChatRecord> record;
    float height = 0;
  };

  void addPicker();
  void showAll();
  void showWorld();
  void pickWorld();
  void setMenuHighlight(int tab);
  void choseChannelAni(int tag, bool hideOthers);
  void sendMessage();

  void showRows(bool ofAllChannels);
  float getHeightOf(const QNChatRecord& record) const;
  int countCells(engine::TableView*) override { return static_cast<int>(rows_.size()); }
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

  std::vector<Row> rows_;
  QN_ChatChannel sendChannel_ = Quen::Msg::CHAT_CHANNEL_WORLD;
  engine::TableView* list_ = nullptr;  // children of the layout
  engine::EditBox* input_ = nullptr;
  QNMenu* picker_ = nullptr;
};
