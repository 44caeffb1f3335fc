#pragma once

#include "engine/ui/EditBox.h"
#include "module/BangPai/GuildPanel.h"

class QNCommonCount;

// The two small dialogs on the member list.

// The chief sets the level and the VIP level that one needs to join.
class QNBangPaiEnlistSet : public GuildPanel {
 public:
  enum Tags { kVip = 20, kLevel = 21, kClose = 12001, kSave = 12003 };

  static QNBangPaiEnlistSet* create() { return engine::makeInit<QNBangPaiEnlistSet>(); }
  bool init();

 private:
  QNCommonCount* addChooser(int tag, float y, int least, uint32_t most, const char* tooMuch);
  void save();

  QNCommonCount* level_ = nullptr;  // children of the layout
  QNCommonCount* vip_ = nullptr;
};

// Invites a player into the guild by name.
class QNBangPaiEnlistSb : public GuildPanel {
 public:
  enum Tags { kNameBox = 101, kInvite = 12003, kClose = 12005 };

  static QNBangPaiEnlistSb* create() { return engine::makeInit<QNBangPaiEnlistSb>(); }
  bool init();

 private:
  void invite();

  engine::EditBox* nameBox_ = nullptr;  // a child
};
