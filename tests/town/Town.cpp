/*
 * Plays out the town scene with taps, held fingers and messages pushed from the practice server,
 * then checks where the roles stand, which panels open and what was sent. A test first calls
 * enter(), which builds the scene and sets the scene and player pointers that the other helpers
 * read. Another player comes in through come() and is moved or sent away through send(); both go
 * through tell(), so they reach the scene as server messages and take effect some frames later.
 * That is why the tests await a condition after them. Time passes only through run(), step() and
 * await().
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "QNSceneController.h"
#include "TownTest.h"
#include "engine/draw/Label.h"
#include "engine/scene/Scene.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNVmb.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectNpc.h"
#include "module/scene/QNStagePlayerInfo.h"

using engine::Vec2;
using namespace Quen::Msg;

namespace {

// The elder stands in kVillage, and kOther is the one player that tell(), come(), send() and
// findOther() mean.
constexpr uint32_t kElder = 1043000;
constexpr uint32_t kOther = 20001;

class Town : public TownTest {
 protected:
  // What the server tells of another player.
  void tell(const std::function<void(OnePlayerUpdate& update)>& fill) {
    // The message arrives later, not within this call, so a test has to await its effect before it
    // looks.
    server.push(CS_MSG_SYNC_SCENE_UPDATE, [&](SvrMsgBody& body) {
      OnePlayerUpdate& update = *body.mutable_sceneupdate()->add_updates();
      update.set_playerid(kOther);
      fill(update);
    });
  }
  // The protocol holds whole unsigned numbers: a fraction is cut off, and a point must not be
  // negative.
  static void place(Position& position, Vec2 point) {
    position.set_x(static_cast<uint32_t>(point.x));
    position.set_y(static_cast<uint32_t>(point.y));
  }
  static void describe(OneInfo& info, Vec2 point) {
    place(*info.mutable_position(), point);
    info.set_name("云中鹤");
    info.set_occupation(2);
    info.set_sex(1);
    info.set_status(0);
    info.set_level(12);
  }
  // The request has to precede the update, since a scene that hasn't asked for its players drops
  // news of them, as ShowsNobodyOfTheTownBefore shows. A failed ASSERT leaves just this helper,
  // and the calling test goes on.
  void come(Vec2 point) {
    model->sceneModel->reqPlayersInfo();  // as the scene does after its first second
    tell([&](OnePlayerUpdate& update) { describe(*update.mutable_info(), point); });
    ASSERT_TRUE(await([&] { return findOther() != nullptr; }));
  }
  // The start is {0, 0} whatever the other's real place is. SeesOthersComeWalkAndLeave relies on
  // this to show that a walk begins where the role stands, not where the message says.
  void send(Vec2 target, EMoveType type, bool leave) {
    tell([&](OnePlayerUpdate& update) {
      place(*update.mutable_move()->mutable_startpos(), {0, 0});
      place(*update.mutable_move()->mutable_tarpos(), target);
      update.mutable_move()->set_movetype(type);
      if (leave) update.set_leave(1);
    });
  }
  // Looked up anew at each call and null once the player is gone, so a pointer kept from before a
  // leave must not be used after it.
  QNStageObjectPlayer* findOther() const { return scene->getPlayerPlayerObjByid(kOther); }
  // True as well for a role that never set out. A test that means a real arrival must first know
  // that the walk began.
  bool hasArrived() const { return !player->isWalking(); }
  // Reading the sent messages empties the list, so a count covers what went out since the last
  // read. To check two ids from the same stretch of time, keep the result of one getSent() instead
  // of calling this twice.
  size_t countSent(int msgId) {
    const std::vector<int> ids = getSent();
    return static_cast<size_t>(std::ranges::count(ids, msgId));
  }
};

// --- walking

TEST_F(Town, WalksRoundAHouse) {
  enter(kVillage, {560, 440});
  // The test loads the map's blocked ground itself and so can judge the path apart from the scene
  // that chose it.
  const auto ground = QNVmb::create("stage/taohuawu.vmb");
  tapGround({500, 760});  // behind it
  const auto request = server.waitFor(CS_MSG_MOVE_TO);
  ASSERT_TRUE(request);
  const MoveToRqst& move = request->msgbody().moveto();
  EXPECT_EQ(move.startpos().x(), 560u);
  EXPECT_EQ(move.startpos().y(), 440u);
  EXPECT_NEAR(move.tarpos().x(), 500, 1);
  EXPECT_NEAR(move.tarpos().y(), 760, 1);
  EXPECT_EQ(move.movetype(), MOVE_TYPE_WALK);

  int blockedFrames = 0;
  int poses = 0;
  // The condition runs once before each step of 1/30 s, so it samples the whole walk. Each pose
  // seen sets its own bit; ten blocked frames are a third of a second.
  ASSERT_TRUE(await([&] {
    blockedFrames += ground->isBlocked(player->getPosition());
    poses |= 1 << player->getPose();
    return hasArrived();
  }));
  EXPECT_LE(blockedFrames, 10);  // it may brush a corner, never cross the house
  EXPECT_TRUE(poses & (1 << POSE_WALK_UP));
  EXPECT_NEAR(player->getPosition().x, 500, 1);
  EXPECT_NEAR(player->getPosition().y, 760, 1);

  run(0.2);  // under the roof one sees it through
  // 150 of 255 lets the role show through as half transparent; out in the open it must be back at
  // the full 255.
  EXPECT_EQ(player->getOpacity(), 150);
  tapGround({300, 440});
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  run(0.2);
  EXPECT_EQ(player->getOpacity(), 255);
}

TEST_F(Town, StaysWhereNoWayLeads) {
  enter(kVillage);
  // Throws away what entering the scene sent, so that the count below speaks of the tap alone.
  getSent();
  tapGround({500, 600});  // inside a house
  // Checked without running on: the tap must not even start a walk, and neither may the server
  // hear of one.
  EXPECT_TRUE(hasArrived());
  EXPECT_EQ(countSent(CS_MSG_MOVE_TO), 0u);
}

// The map follows, so that the player is always in view; at its ends it stops.
TEST_F(Town, KeepsThePlayerInView) {
  for (const float height : {720.0f, 960.0f}) {
    setWindowSize({1280, height});
    enter(kVillage, {900, 420});
    // At x 900 neither end of the map is near, so the player is in the middle of the 1280 wide
    // window, at 640.
    EXPECT_NEAR(middleOf(player).x, 640, 1);
    for (const Vec2 target : {Vec2{30, 300}, Vec2{1300, 60}}) {
      scene->processTouchBegan(target);
      // The check inside the condition covers each frame of the walk, not just its end, so a map
      // that lags behind the player fails too.
      ASSERT_TRUE(await([this] {
        const Vec2 middle = middleOf(player);
        EXPECT_TRUE(engine::Rect(0, 0, 1280, engine::Director::get().getWindowSize().height).contains(middle));
        return hasArrived();
      }));
      // The map's lower corner may not lie right of or above the window's, and its far corner must
      // reach the window's far edges. Otherwise an empty strip would show. The tenths allow for
      // rounding.
      const engine::Rect map = scene->getMainsceneLayer()->getBoundingBox();
      const Vec2 low = scene->getMainsceneLayer()->toWindow({0, 0});
      EXPECT_LE(low.x, 0.01f);
      EXPECT_LE(low.y, 0.01f);
      EXPECT_GE(low.x + map.size.width, 1279.9f);
      EXPECT_GE(low.y + map.size.height, height - 0.1f);
    }
  }
}

// Quick taps are told to the server as one, a second after the last.
TEST_F(Town, FoldsQuickTaps) {
  // Counted from the first tap, which is told at once, the others fall at 0.3 s and 0.6 s. Nothing
  // may be sent by 1.5 s, and one message must be out by 1.7 s, a second after the last tap at 1.6
  // s.
  enter(kVillage);
  getSent();
  tapGround({800, 300});
  EXPECT_EQ(countSent(CS_MSG_MOVE_TO), 1u);
  run(0.3);
  tapGround({900, 300});
  run(0.3);
  tapGround({1000, 300});
  run(0.9);
  EXPECT_EQ(countSent(CS_MSG_MOVE_TO), 0u);
  run(0.2);
  EXPECT_EQ(countSent(CS_MSG_MOVE_TO), 1u);
  // The server still holds the first tap's message. It has to be taken off before the next wait
  // can return the folded one.
  server.waitFor(CS_MSG_MOVE_TO);
  const auto last = server.waitFor(CS_MSG_MOVE_TO);
  EXPECT_NEAR(last->msgbody().moveto().tarpos().x(), 1000, 1);

  // After more than a second of quiet a tap is told at once again.
  run(1.1);
  tapGround({800, 300});
  EXPECT_EQ(countSent(CS_MSG_MOVE_TO), 1u);
}

TEST_F(Town, FollowsTheFingerFiveTimesASecond) {
  enter(kVillage);
  const Vec2 middle = scene->getMainsceneLayer()->toWindow({900, 300});
  press(middle);
  run(0.1);
  moveTo(middle + Vec2{300, 0});  // too soon
  run(0.05);
  EXPECT_LT(player->getPosition().y, 420);
  EXPECT_NEAR(player->getPosition().x, 900, 1);
  run(0.1);
  moveTo(middle + Vec2{300, 0});
  run(0.3);
  EXPECT_GT(player->getPosition().x, 920);
  release();
}

TEST_F(Town, RunsOnForAsLongAsAFingerIsHeld) {
  enter(kVillage, {500, 300});
  const Vec2 finger = scene->getMainsceneLayer()->toWindow({800, 300});
  press(finger);
  // Three seconds in all. The finger came down over x 800, so the player gets past 900 only if the
  // target is worked out again as the map scrolls below the finger.
  for (int i = 0; i < 12; ++i) {
    run(0.25);
    moveTo(finger + Vec2{static_cast<float>(i % 2), 0});  // no finger is quite still
  }
  EXPECT_GT(player->getPosition().x, 900);
  release();
}

// The thumb rests on the player's own place at x 900, and the second finger's tap sends him to
// 1100. A tremble of two pixels must not count as steering, or he would turn back to the thumb.
TEST_F(Town, AThumbThatRestsOnTheMapDoesntPullTheRoleBack) {
  enter(kVillage, {900, 300});
  const Vec2 thumb = scene->getMainsceneLayer()->toWindow({900, 300});
  press(thumb);
  press(thumb + Vec2{200, 0}, 1);
  release(1);
  run(0.3);
  moveTo(thumb + Vec2{2, 0});
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_NEAR(player->getPosition().x, 1100, 5);
  release();
}

TEST_F(Town, AThumbThatBrushesTheMapDoesntEndTheSteering) {
  enter(kVillage, {900, 300});
  const Vec2 middle = scene->getMainsceneLayer()->toWindow({900, 300});
  press(middle);
  run(0.3);
  moveTo(middle + Vec2{100, 0});
  // The second finger taps on the other side, to the left, while the first still steers to the
  // right. A real move of the first, here by 100, must take the lead again.
  press(middle - Vec2{100, 0}, 1);
  release(1);
  run(0.3);
  moveTo(middle + Vec2{200, 0});
  const float before = player->getPosition().x;
  run(0.5);
  EXPECT_GT(player->getPosition().x, before);

  // Turned into a map point before the tap, because the map scrolls during the walk and the same
  // window point would later mean another place.
  const Vec2 target = scene->getMainsceneLayer()->toNode(middle);
  press(middle, 1);
  release(1);
  run(0.3);
  // Two pixels from where this finger last was, so it counts as resting and the tap of the other
  // finger stays in force.
  moveTo(middle + Vec2{202, 0});  // it rests now, and trembles
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_NEAR(player->getPosition().x, target.x, 5);
  release();
}

// With touchLocked set, a tap on open ground must not start a walk.
TEST_F(Town, IsLeftAloneWhileAnotherSceneComes) {
  enter(kVillage);
  scene->touchLocked = true;
  tapGround({600, 300});
  EXPECT_TRUE(hasArrived());
}

// --- arriving

TEST_F(Town, OpensAnotherPlayerOnArrival) {
  enter(kVillage, {500, 330});
  come({900, 330});
  tap(findOther());
  // The tap alone opens nothing; the panel waits until the player has walked there.
  EXPECT_FALSE(scene->getChildByTag(panelTags::kPlayerInfo));
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  auto* info = scene->getChild<QNStagePlayerInfo>(panelTags::kPlayerInfo);
  ASSERT_TRUE(info);
  EXPECT_EQ(info->getChild<engine::Label>(QNStagePlayerInfo::kNameTag)->getText(), "云中鹤");
  EXPECT_EQ(info->getChild<engine::Label>(QNStagePlayerInfo::kLevelTag)->getText(), "12");

  getSent();
  // With the query left unanswered, no reply can change the scene during the steps that follow.
  server.ignore(CS_MSG_OTH_PLY_EQUIPS_QRY);
  tap(middleOf(info->getChildByTag(QNStagePlayerInfo::kLookTag)));
  EXPECT_EQ(countSent(CS_MSG_OTH_PLY_EQUIPS_QRY), 1u);
  tapGround({700, 330});  // outside: it goes, and the player walks
  EXPECT_FALSE(scene->getChildByTag(panelTags::kPlayerInfo));
  EXPECT_FALSE(hasArrived());
}

// The finger is held for a second and wavers by one pixel. The moves come slowly enough to be
// heard, but so small a shift must neither drop the person chosen at the press nor turn the tap
// into steering.
TEST_F(Town, ASlowTapIsForWhomItHit) {
  enter(kVillage, {500, 330});
  come({900, 330});
  const Vec2 finger = middleOf(findOther());
  press(finger);
  for (int i = 1; i <= 4; ++i) {
    run(0.25);
    moveTo(finger + Vec2{static_cast<float>(i % 2), 0});
  }
  release();
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_TRUE(scene->getChildByTag(panelTags::kPlayerInfo));
}

// The map scrolls under a finger that is held, and brings somebody below it.
TEST_F(Town, OnlyADraggedFingerChoosesWhoComesUnderIt) {
  enter(kVillage, {700, 330});
  const QNStageObject* elder = scene->getObjectByID(kElder);
  const engine::Node* map = scene->getMainsceneLayer();
  const Vec2 finger = map->toWindow({960, 330});
  press(finger);
  bool isOver = false;
  // The finger stays put in the window while its map point changes. The test for the elder comes
  // before the move, so the last move is made with him already under the finger. The limit ends
  // the loop after 19 rounds, or 4.75 s.
  for (int i = 1; !isOver; ++i) {
    ASSERT_LT(i, 20) << "the map doesn't scroll";
    run(0.25);
    isOver = elder->GetTouchRect().contains(map->toNode(finger));
    moveTo(finger + Vec2{static_cast<float>(i % 2), 0});
  }
  release();
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_FALSE(scene->getChildByTag(panelTags::kNpcDialog));

  // Now the finger starts on the ground to the left and is dragged onto the elder. The wait of
  // 0.25 s lets the move count, and being a real drag it does choose him.
  press(map->toWindow(player->getPosition() - Vec2{200, 0}));
  run(0.25);
  moveTo(middleOf(elder));
  release();
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_TRUE(scene->getChildByTag(panelTags::kNpcDialog));
}

// The upper part of who stands before a house is over ground where nobody walks, and on a bridge all around is.
TEST_F(Town, WalksToWhoeverIsTappedAlsoOverBlockedGround) {
  const Vec2 beforeTheHouse{1090, 500}, onTheBridge{1500, 285};
  for (const Vec2 place : {beforeTheHouse, onTheBridge}) {
    // Each round builds a new scene, so the other player of the first round isn't in the way of
    // the second.
    enter(kVillage, {900, 330});
    come(place);
    tapGround(place + Vec2{0, 90});
    // Without this check a walk that never began would pass as an arrival in the next line.
    EXPECT_FALSE(hasArrived()) << place.x;
    ASSERT_TRUE(await([this] { return hasArrived(); }));
    // Arriving means standing within the other's touch area, not on the very same point.
    EXPECT_TRUE(findOther()->GetTouchRect().contains(player->getPosition())) << place.x;
    EXPECT_TRUE(scene->getChildByTag(panelTags::kPlayerInfo)) << place.x;
  }
}

// The tap at {800, 400} falls on three players who stand at y 370, 330 and 350. The one lowest on
// the map, at 330, must win. He is second in the list, so neither the first nor the last entry
// passes by luck.
TEST_F(Town, ATapInACrowdIsForWhoStandsInFront) {
  enter(kVillage, {500, 330});
  model->sceneModel->reqPlayersInfo();
  server.push(CS_MSG_SYNC_SCENE_STATUS, [](SvrMsgBody& body) {
    const std::pair<const char*, Vec2> others[] = {
        {"后面", {800, 370}}, {"前面", {800, 330}}, {"中间", {800, 350}}, {"村长前面", {1090, 350}}};
    for (const auto& [name, place] : others) {
      OnePlayerInfo& info = *body.mutable_scenestatus()->add_infos();
      // The entry is already added when the size is read, so the ids run from kOther + 1 to kOther
      // + 4 and findOther() finds none of them.
      info.set_playerid(kOther + static_cast<uint32_t>(body.scenestatus().infos_size()));
      describe(*info.mutable_info(), place);
      info.mutable_info()->set_name(name);
    }
  });
  ASSERT_TRUE(await([this] { return model->sceneModel->count() == 4; }));
  // count() speaks of the model; the scene gets a little more time to set up and order the
  // figures.
  run(0.2);
  tapGround({800, 400});
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  const auto* info = scene->getChild<QNStagePlayerInfo>(panelTags::kPlayerInfo);
  ASSERT_TRUE(info);
  EXPECT_EQ(info->getChild<engine::Label>(QNStagePlayerInfo::kNameTag)->getText(), "前面");

  tapGround({600, 330});  // closes it
  tapGround({1090, 400});
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_TRUE(scene->getChildByTag(panelTags::kNpcDialog)) << "the elder comes before whoever covers him";
}

TEST_F(Town, DoesNothingOnArrivalWhenAPanelIsOpen) {
  enter(kVillage, {500, 330});
  come({900, 330});
  // The first two windows are known by their tags. The third has no tag and counts as open through
  // its z alone.
  const struct {
    int z, tag;
  } windows[] = {{0, panelTags::kFriends}, {0, panelTags::kRecharge}, {QNSceneController::kMapZ, engine::kNoTag}};
  for (const auto& one : windows) {
    // Puts the player back, since after the first round he already stands beside the other and
    // would have no way to walk.
    scene->setPlayerToOriginPos(player, {500, 330});
    tap(findOther());
    // Added after the tap, while the player is on his way: what matters is whether a window is
    // open on arrival, not when the walk began.
    const engine::Ptr<engine::Node> window(engine::Node::create());
    scene->addChild(window.get(), one.z, one.tag);
    ASSERT_TRUE(await([this] { return hasArrived(); }));
    EXPECT_FALSE(scene->getChildByTag(panelTags::kPlayerInfo)) << one.tag;
    window->removeFromParent();
  }
}

// Who went away meanwhile is not spoken to.
TEST_F(Town, ArrivesWhereSomebodyWas) {
  enter(kVillage, {300, 330});
  come({1100, 330});
  tap(findOther());
  tell([](OnePlayerUpdate& update) { update.set_leave(1); });
  ASSERT_TRUE(await([this] { return findOther() == nullptr; }));
  // The other must vanish while the player still walks; had he arrived first, the test would say
  // nothing.
  ASSERT_FALSE(hasArrived());
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_FALSE(scene->getChildByTag(panelTags::kPlayerInfo));
}

TEST_F(Town, WalksToAnNpcByItself) {
  enter(kVillage, {300, 330});
  model->runToStageObj(kElder);
  const engine::Node* tip = scene->getChildByTag(QNMainScene::kWalkingTipTag);
  ASSERT_TRUE(tip);
  EXPECT_TRUE(tip->isVisible());
  ASSERT_TRUE(await([this] { return hasArrived(); }));
  EXPECT_FALSE(tip->isVisible());
  EXPECT_TRUE(scene->getObjectByID(kElder)->GetTouchRect().contains(player->getPosition()));

  // None of these ids may start a walk or show the tip. 999999 and 10000000 lie just outside the
  // numbers of seven digits, and 1000099 has seven but still leads to nobody.
  for (const uint32_t id : {0u, 999999u, 10000000u, 1000099u}) {
    scene->runToStageObj(id);
    EXPECT_TRUE(hasArrived()) << id;
    EXPECT_FALSE(tip->isVisible()) << id;
  }
}

// A walk that began in another scene goes on a second after the player has come.
TEST_F(Town, GoesOnToAnotherScene) {
  // Asked for before any scene is entered, so the model keeps the target. The new scene takes it
  // up after a second, between 0.9 s and 1.1 s, and sets it to 0 so that the walk isn't begun
  // twice.
  model->runToStageObj(1200002);
  enter(kLakeTown);
  EXPECT_EQ(model->getTargetStageObj(), 1200002u);
  run(0.9);
  EXPECT_TRUE(hasArrived());
  run(0.2);
  EXPECT_FALSE(hasArrived());
  EXPECT_EQ(model->getTargetStageObj(), 0u);
}

// --- the others

TEST_F(Town, SeesOthersComeWalkAndLeave) {
  enter(kVillage);
  come({1180, 380});
  QNStageObjectPlayer* other = findOther();
  EXPECT_EQ(other->getPosition(), Vec2(1180, 380));
  EXPECT_EQ(other->getName(), "云中鹤");
  EXPECT_EQ(model->sceneModel->getOtherPlayerName(), "云中鹤");

  // The map follows the player alone; another's walk must leave it where it is.
  const Vec2 layer = scene->getMainsceneLayer()->getPosition();
  send({800, 330}, MOVE_TYPE_WALK, false);
  ASSERT_TRUE(await([&] { return other->isWalking(); }));
  // Half a second of walking covers about 120, so from 1180 the other is near 1060. Had the walk
  // begun at the message's {0, 0}, he would be far from there.
  run(0.5);
  EXPECT_NEAR(other->getPosition().x, 1180 - 120, 15);  // from where it stood
  EXPECT_EQ(scene->getMainsceneLayer()->getPosition(), layer);
  ASSERT_TRUE(await([&] { return !other->isWalking(); }));
  EXPECT_EQ(other->getPosition(), Vec2(800, 330));

  // A jump puts the role on its target without a walk between.
  send({600, 330}, MOVE_TYPE_JUMP, false);
  ASSERT_TRUE(await([&] { return other->getPosition() == Vec2(600, 330); }));
  EXPECT_FALSE(other->isWalking());

  // With a walk, leaving waits for the end of the way: the other is first seen walking and only
  // then is gone. The jump with leave further down has no way to wait for.
  send({400, 330}, MOVE_TYPE_WALK, true);
  ASSERT_TRUE(await([&] { return other->isWalking(); }));
  ASSERT_TRUE(await([&] { return findOther() == nullptr; }));
  EXPECT_TRUE(model->sceneModel->getOnePlayerInfoByPlayerId(kOther));  // it may come back

  come({500, 330});
  EXPECT_EQ(findOther()->getPosition(), Vec2(500, 330));
  send({400, 330}, MOVE_TYPE_JUMP, true);
  EXPECT_TRUE(await([&] { return findOther() == nullptr; }));
}

TEST_F(Town, PlacesOthersSafely) {
  enter(kVillage);
  const Vec2 start{900, 420};
  // A place on blocked ground is replaced by the scene's start, so nobody stands inside a wall.
  come({500, 600});  // inside a house
  EXPECT_EQ(findOther()->getPosition(), start);

  server.push(CS_MSG_SYNC_SCENE_STATUS, [&](SvrMsgBody& body) {
    // The player's own id is left out and the second 10 adds nobody. Together with kOther, who
    // stays though the list doesn't name him, that makes four, kept in rising order: 10, 20, 30,
    // 20001. An index past the end gives 0.
    for (const uint32_t id : {30u, 10u, kPlayer, 20u, 10u}) {
      OnePlayerInfo& info = *body.mutable_scenestatus()->add_infos();
      info.set_playerid(id);
      describe(*info.mutable_info(), {0, 0});
    }
  });
  ASSERT_TRUE(await([this] { return model->sceneModel->count() == 4; }));
  EXPECT_EQ(model->sceneModel->getPlayIDFromPlayArry(0), 10u);
  EXPECT_EQ(model->sceneModel->getPlayIDFromPlayArry(3), kOther);
  EXPECT_EQ(model->sceneModel->getPlayIDFromPlayArry(4), 0u);
  EXPECT_EQ(scene->getPlayerPlayerObjByid(20)->getPosition(), start);
  EXPECT_FALSE(scene->getPlayerPlayerObjByid(kPlayer));

  // A list without entries does clear everybody, unlike the list above, which left kOther in
  // place.
  server.push(CS_MSG_SYNC_SCENE_STATUS, [](SvrMsgBody& body) { body.mutable_scenestatus(); });  // nobody is there
  ASSERT_TRUE(await([this] { return model->sceneModel->count() == 0; }));
  run(0.7);
  EXPECT_FALSE(findOther());
}

TEST_F(Town, ShowsNobodyOfTheTownBefore) {
  enter(kVillage);
  come({900, 400});
  enter(kLakeTown);
  // Hands the message over directly, so that it arrives at a known moment: first before the new
  // scene has asked for its players, when it must be ignored, then 1.1 s later, when it counts.
  const auto hearOfOther = [this] {
    receive(CS_MSG_SYNC_SCENE_UPDATE, [](SvrMsgBody& body) {
      OnePlayerUpdate& update = *body.mutable_sceneupdate()->add_updates();
      update.set_playerid(kOther);
      describe(*update.mutable_info(), {700, 380});
      update.mutable_info()->set_name("云中鹤\n" + std::string(600, 'W'));
    });
  };
  hearOfOther();
  EXPECT_FALSE(findOther());
  run(1.1);
  hearOfOther();
  ASSERT_TRUE(findOther());
  // The line break has become a space, and the long row of letters is cut with an ellipsis.
  EXPECT_EQ(findOther()->getName(), "云中鹤 WWWWWWWWWWWW…");
}

TEST_F(Town, NeverStrandsARole) {
  for (const Vec2 nowhere : {Vec2{90000, 400}, Vec2{100, 1000}}) {
    enter(kVillage, nowhere);
    EXPECT_EQ(player->getPosition(), Vec2(900, 420));
  }
  for (const int id : {777, 205}) {  // unknown; a team copy without its room
    // This position was meant for a scene that can't be entered. It must not be carried into the
    // village, where the role stands at the usual start instead.
    model->setStartPosition({500, 400});
    QNSceneController::CreateSceneById(id);
    // This way doesn't go through enter(), so the scene and player fields still mean the earlier
    // scene; the current one is asked for by QNMainScene::get().
    ASSERT_TRUE(await([] { return QNMainScene::get()->isOnStage(); }));
    EXPECT_EQ(model->getNextSceneId(), kVillage);
    EXPECT_EQ(QNMainScene::get()->getPlayer()->getPosition(), Vec2(900, 420));
  }
}

// Lower on the map is in front.
TEST_F(Town, StandsInOrder) {
  // The other at y 380 is farther up than the player at 330 and so has the smaller z. Once he has
  // walked down to 280 the order must turn round.
  enter(kVillage, {900, 330});
  come({900, 380});
  run(0.3);
  EXPECT_LT(findOther()->getZ(), player->getZ());
  send({900, 280}, MOVE_TYPE_WALK, false);
  ASSERT_TRUE(await([this] { return findOther()->getPosition().y == 280; }));
  run(0.2);
  EXPECT_GT(findOther()->getZ(), player->getZ());
}

// --- what the scene asks for

TEST_F(Town, AsksForItsData) {
  getSent();
  enter(kVillage);
  std::vector<int> first = getSent();
  // These are taken out because their number may vary, while the rest is compared as an exact
  // sequence.
  EXPECT_GT(std::erase(first, CS_MSG_ONLINE_GIFT_INFO), 0u);  // each time that the top menu is built
  EXPECT_EQ(first, std::vector<int>({CS_MSG_ROLE_AND_PET_ALL_EQUIP, CS_MSG_SYNC_PET_LIST, CS_MSG_ALL_TEAM_MYSTERY,
                                     CS_MSG_ROLE_ALL_INFO, CS_MSG_SKILL_LIST}));
  run(0.7);
  const std::vector<int> batch = getSent();  // once for each login
  EXPECT_TRUE(std::ranges::count(batch, CS_MSG_DAILY_TASK_QRY));
  // This brings the time since entry to 1.1 s, past the first second. The server must hear of the
  // change of scene before it is asked who is there.
  run(0.4);
  const std::vector<int> entry = getSent();
  ASSERT_GE(entry.size(), 2u);
  EXPECT_EQ(entry[0], CS_MSG_SWITCH_SCENE);
  EXPECT_EQ(entry[1], CS_MSG_PLAYERS_INFO_QRY);

  // A second scene repeats the requests that belong to a scene, but not the batch that belongs to
  // the login.
  enter(kField);
  run(1.1);
  const std::vector<int> again = getSent();
  EXPECT_TRUE(std::ranges::count(again, CS_MSG_ROLE_ALL_INFO));
  EXPECT_TRUE(std::ranges::count(again, CS_MSG_SWITCH_SCENE));
  EXPECT_FALSE(std::ranges::count(again, CS_MSG_DAILY_TASK_QRY));
  const auto wait = [this](int seconds) {
    for (int i = 0; i < seconds; ++i) step(1);
  };
  // Gets past the first minute and the requests of the entry, and away from the turn of a minute,
  // so that the next 300 s hold exactly five.
  wait(62);
  getSent();
  wait(300);
  EXPECT_EQ(countSent(CS_MSG_SYNC_TILI), 5u) << "each minute";
}

TEST_F(Town, TellsCopiesApart) {
  enter(kVillage);
  getSent();
  scene->setPlayerDefalutPosition();
  EXPECT_EQ(countSent(CS_MSG_MOVE_TO), 1u);
  // Only the number of the scene changes here, not the scene itself. With 250 the same call
  // reports the position by the message for copies.
  model->setNextSceneId(250);
  EXPECT_FALSE(scene->checkIfNormalScene());
  scene->setPlayerDefalutPosition();
  EXPECT_EQ(countSent(CS_MSG_INSTANCE_MOVE_TO), 1u);
  // Both ends of the range count as copies: 200 and 500 send no switch, while 199 and 501, just
  // outside it, each send one.
  for (const int id : {200, 500}) QNMainScene::switchSceneReq(id);
  EXPECT_EQ(countSent(CS_MSG_SWITCH_SCENE), 0u);
  for (const int id : {199, 501}) QNMainScene::switchSceneReq(id);
  EXPECT_EQ(countSent(CS_MSG_SWITCH_SCENE), 2u);
  // The suffix goes before the first dot, not the last, and at the end of a name without a dot.
  EXPECT_EQ(QNMainScene::getFilePath("a.b.vmb", "_3"), "a_3.b.vmb");
  EXPECT_EQ(QNMainScene::getFilePath("a", "_3"), "a_3");
}

// A scene that no table knows still brings the server's messages and can be left.
TEST_F(Town, RunsWithoutAMap) {
  // There is no player in such a scene, so the tap is given in window coordinates and not through
  // tapGround().
  enter(77);
  EXPECT_FALSE(player);
  tap({300, 300});
  server.push(CS_MSG_PLAYER_LOGOUT);
  EXPECT_TRUE(await([this] { return model->getPlayerId() == 0; }));
}

TEST_F(Town, MarksWhoHasTasks) {
  enter(kVillage);
  const auto* elder = dynamic_cast<QNStageObjectNpc*>(scene->getObjectByID(kElder));
  ASSERT_TRUE(elder);
  EXPECT_GT(elder->getMidsNum(), 0u);
  // The mark is the elder's last child. It is fetched anew at each use, so a mark replaced
  // meanwhile is seen as well.
  const auto mark = [elder] { return elder->getChildren().back().get(); };
  EXPECT_TRUE(mark()->isVisible());  // the first task waits there
  const uint32_t task = model->missionModel->getCurrentMainMissionID();
  const auto* before = static_cast<engine::Sprite*>(mark())->getTexture();
  model->missionModel->acceptMission(task);
  // Taking the task may either change the picture of the mark or hide it; both show that the elder
  // has noticed.
  EXPECT_TRUE(
      await([&] { return static_cast<engine::Sprite*>(mark())->getTexture() != before || !mark()->isVisible(); }));
}

}  // namespace
