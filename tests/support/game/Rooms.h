/*
 * Leads a test by taps from the town into team rooms, copies and guild battles. The usual run is
 * enterRoom, startWhenReady, awaitCopy and attackBoss; enterGuildRoom is the way in for a guild.
 * The panel getters search the stage anew at each call and give null while there is no such panel.
 * A failed ASSERT ends only the helper it stands in, so the steps after that call still run.
 */
#pragma once

#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/ui/TableView.h"
#include "module/scene/QNStageObject.h"
#include "module/team/QNRoom.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/QNMutiCopy.h"
#include "module/team/copy/QNMutipeopleCopy.h"
#include "module/team/guildBattle/QNGuildItem.h"
#include "module/team/guildBattle/QNGuildPK.h"
#include "module/team/guildBattle/QNGuildPKList.h"
#include "practice/server/handlers/Guilds.h"
#include "support/game/Fighting.h"
#include "support/game/Hud.h"

// The ways into rooms, team copies and guild battles, by taps, for the tests and the tour.
template <class Base = PlayTest>
class WithRooms : public Fighting<WithHud<Base>> {
 protected:
  static constexpr uint32_t kCopy = 5;  // suits the advanced role

  QNRoomMgr& rooms() const { return *this->model->getRoomMgr(); }
  static QNRoom* room() { return Base::template panel<QNRoom>(); }
  static QNMutiCopy* display() { return Base::template panel<QNMutiCopy>(); }
  static QNGuildPK* board() { return Base::template panel<QNGuildPK>(); }
  static QNGuildPKList* lineUps() { return Base::template panel<QNGuildPKList>(); }

  // In long frames; false when it takes longer.
  bool pass(const std::function<bool()>& condition, int seconds) {
    // Four steps to a second: a limit of 15 seconds allows at most 60 steps.
    for (int i = 0; i < seconds * 4 && !condition(); ++i) this->step(0.25);
    return condition();
  }

  void tapCopy(uint32_t id) {
    const auto* list = findFirst<engine::TableView>(Base::template panel<QNMutipeopleCopy>());
    ASSERT_TRUE(list);
    // Cells count from 0 and copies from 1, so copy 5 is cell 4. The point is given in the cell's
    // own coordinates.
    this->tapButton(list->getCell(static_cast<int>(id) - 1)->toWindow({138, 216}));
  }
  void enterRoom(int boxButton) {  // "yes" makes one, "no" joins one
    this->tapHud(buttonTags::kTeamCopy);
    tapCopy(kCopy);
    this->answer(boxButton);
    ASSERT_TRUE(room());
  }
  void startWhenReady() {
    // More than two means that at least three members must be in the room before the start button
    // is tapped.
    ASSERT_TRUE(pass([this] { return rooms().countMembers() > 2 && rooms().checkIfNeedCoundDown(); }, 15));
    this->tapButton(room(), QNRoom::kStart);
  }
  void awaitCopy() {
    ASSERT_TRUE(this->await([] { return display() != nullptr; }));
    this->skip(1.5);
  }
  void attackBoss(uint32_t number) {
    // The id is made of the copy and a number: for copy 5 and number 1 it is 205 * 100000 + 1 =
    // 20500001.
    const engine::Node* boss = Base::town()->getObjectByID((200 + kCopy) * 100000 + number);
    ASSERT_TRUE(boss);
    this->tapButton(boss->toWindow({90, 220}));  // his head
    ASSERT_TRUE(this->awaitField());
  }

  // The advanced role, in a guild of several players.
  void enterGuild(Quen::Msg::EGuildPosition position) {
    this->enterAdvanced([=](practice::World& world) {
      practice::Reply nobody;
      // Part of the preparation, so the role holds its post before it logs in. The guild of this
      // name must exist in the server's world.
      practice::appoint(world, nobody, *practice::findGuild(world, "听雨楼"), world.roles.playing, position);
    });
  }
  void beginGuildBattle() {
    this->tapHud(buttonTags::kGuildBattle);
    this->answer(QNMessageBox::kOk);
    ASSERT_TRUE(room());
  }
  void enterGuildRoom() {
    enterGuild(Quen::Msg::GUILD_POSITION_CHIEF);
    beginGuildBattle();
  }
  void askForGuildInvitation() {
    Quen::Msg::CltMsg line;
    line.mutable_msgbody()->mutable_channelchat()->set_channel(Quen::Msg::CHAT_CHANNEL_WORLD);
    line.mutable_msgbody()->mutable_channelchat()->set_content("盟战");
    // Sent straight to the server, without the chat panel; a box must then come up within 2
    // seconds.
    Quen::sendMsg(line, Quen::Msg::CS_MSG_CHANNEL_CHAT);
    ASSERT_TRUE(this->await([this] { return this->box() != nullptr; }, 2));
  }
  void tapFlag(int slot) {
    // Slots count from 0: slot 0 has the tag kFirstGuild itself.
    const engine::Node* card = board()->getChildByTag(QNGuildPK::kFirstGuild + slot);
    ASSERT_TRUE(card);
    this->tapButton(card->toWindow({77, 200}));
  }
};
