#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Layer.h"
#include "module/common/panel/UnderFinger.h"

// What one can do with another player, in a column of buttons; over the guild's member list also what one's position
// allows. It is a child of the panel that shows the name, and closes at the first action or at a touch beside it.
class QNFriendTips : public engine::Layer {
 public:
  enum Kind { kPlain = 0, kChiefOnMember = 1, kChiefOnVice = 2, kViceOnMember = 3, kBlackListEntry = 4 };
  enum Relation { kBlackListed = 0, kFriend = 1, kStranger = 3 };
  enum Tags { kPlate = 1, kLookUp, kDelete, kBlackList, kWhisper, kAdd, kKick, kPromote, kDemote, kHandOver, kName };

  static QNFriendTips* create(Kind kind) { return engine::makeInit<QNFriendTips>(kind); }
  bool init(Kind kind);

  static Relation relationTo(const std::string& name);  // friend or stranger
  void setName(const std::string& name, Relation relation);
  void showName();  // above the buttons: the text that was tapped may say another
  void setMemName(const std::string& name) { member_ = name; }  // whom the guild's buttons mean
  const std::string& getMemName() const { return member_; }

  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  void addButtons(Kind kind);
  void moveToRow(int tag, int row);
  void hide(int tag);

  void act(engine::Node* item);
  void whisper();
  void lookUp();
  void askToHandOver();

  std::string name_;
  std::string member_;
  UnderFinger buttons_;
};
