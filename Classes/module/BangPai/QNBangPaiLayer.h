#pragma once

#include <string>

#include "engine/ui/EditBox.h"
#include "module/BangPai/GuildPanel.h"
#include "module/BangPai/GuildRecords.h"

// The own guild: name, level and size, its notice and latest events, and the ways to its members, its tree and its
// girl pet. Those who lead it write the notice right here.
class QNBangPaiLayer : public GuildPanel, public engine::EditEvents {
 public:
  enum Tags {
    kClose = 12001,
    kMembers = 12002,
    kLeave = 12003,
    kTree = 12004,
    kGirlPet = 12005,
    kName = 20002,
    kSize = 20004,
    kLevel = 20006,
    kExp = 20008,
  };
  enum OnTheLayout { kLastEvent = 450, kFirstEvent = 452, kNoticeBox = 600, kNotice = 601 };

  static QNBangPaiLayer* create() { return engine::makeInit<QNBangPaiLayer>(); }
  bool init();
  void initData(const QNSelfGuildInfo* info);
  void onEnter() override;
  void onExit() override;

  // For a layout with a button beside the notice: one tap begins to write, the next sends.
  void noticeButtonTapped();

 private:
  void addNotice();
  void showEvents(const Quen::Msg::SelfGuildInfo& guild);
  void openMembers();
  void openTree();
  void openGirlPet();
  static bool mayAsk();  // false while the request of one of these three is on its way
  void askToLeave();

  bool mayWriteNotice();  // a box tells the player why not
  void changeNotice(const std::string& text);
  void takeNotice();
  void showNotice();
  void onEditBegan(engine::EditBox*) override { notice_->setVisible(false); }
  void onEditEnded(engine::EditBox* box) override;
  void onEditReturn(engine::EditBox* box) override;
  void finishNotice(engine::EditBox* box);

  std::string name_;
  bool novice_ = false;
  std::string guildsNotice_;         // as the server has it
  std::string sentNotice_;           // the last that was asked for
  bool done_ = false;                // with a notice that was too long: what is left goes out however the box closes
  bool finishedAtEnd_ = false;       // so that the return key that closed the box has nothing left to do
  bool writing_ = false;             // the notice's button has opened the keyboard, and sends at its next tap
  engine::Label* notice_ = nullptr;  // children of the layout; the label lies over the box
  engine::EditBox* noticeBox_ = nullptr;
};
