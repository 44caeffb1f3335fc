#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ui/EditBox.h"
#include "engine/ui/TableView.h"
#include "module/chat/QNChatModel.h"
#include "module/common/panel/QNPanel.h"
#include "module/common/text/QNNameListener.h"

// The chat panel: tabs, the lines of the history, and a field to say something to the world or to one player.
// It shows the lines of the channel in which the player spoke last; the tab "all" shows every channel.
class QNNewChatLayer : public QNPanel, public engine::TableSource, public QNNameListener {
 public:
  enum Tags {
    kPopup = 20,
    kLayout = 1000,
    kClose = 12001,
    kAllTab = 12002,
    kGuildTab = 12003,
    kWorldTab = 12004,
    kSend = 12005,
  };
  enum OnTheLayout { kList = 40001, kInput, kPicker };
  enum PickerItems { kGuildItem = 12008, kWorldItem };
  enum RowTags { kRowText = 40000, kRowBadge = 40005 };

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

  void addPicker();  // the button beside the field that names the channel
  void showAll();
  void showWorld();
  void pickWorld();
  void setMenuHighlight(int tab);
  void choseChannelAni(int tag, bool hideOthers);
  void sendMessage();
  void giveBack(int request);

  void showLatest();
  void showRows(bool ofAllChannels);
  void addRows();
  float getHeightOf(const QNChatRecord& record) const;
  int countCells(engine::TableView*) override { return static_cast<int>(rows_.size()); }
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

  std::vector<Row> rows_;
  bool showsAll_ = false;  // the tab "all" is chosen
  QN_ChatChannel sendChannel_ = Quen::Msg::CHAT_CHANNEL_WORLD;
  std::string whisperedTo_;            // the last one
  std::map<int, std::string> said_;    // by request: the last line as it was typed, for it may be refused
  engine::TableView* list_ = nullptr;  // children of the layout
  engine::EditBox* input_ = nullptr;
  QNMenu* picker_ = nullptr;
};
