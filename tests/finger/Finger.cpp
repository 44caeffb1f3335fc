#include "finger/Finger.h"

#include <algorithm>

#include "QNMessageBox.h"
#include "engine/ui/EditBox.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/shops/QNUndergroundMarket.h"
#include "module/Items/shops/depot/QNDepotController.h"
#include "module/Items/shops/depot/QNNPCShopController.h"
#include "module/battle/lineup/DragItem.h"
#include "module/chat/QNChatModel.h"
#include "module/common/panel/QNParts.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/role/stronger/QNWantStrong.h"
#include "module/scene/QNStageObject.h"

using namespace engine;

namespace {

constexpr int kTapsToTown = 1500;
constexpr uint32_t kCopyGate = 1000005;

bool leadsOutOfTheGame(const Target& target) {
  return target.name.starts_with("QNSetup") && target.node->getTag() != QNSetup::kCloseButton;
}

bool canBeCarried(const Target& target) {
  return dynamic_cast<const QNCellItem*>(target.node.get()) || dynamic_cast<const DragItem*>(target.node.get());
}

void trace(const std::string& what) {
  static const bool wanted = std::getenv("QUEN_LOG");
  if (wanted) std::cerr << "finger: " << what << "\n";
}

}  // namespace

Finger::Finger(unsigned seed) : dice_(seed) {
  setWindowSize(seed % 2 ? Size{1280, 720} : Size{1280, 960});
  server.ignore(Quen::Msg::CS_MSG_ROLE_LOGOUT);  // a blind tap in the settings must not lead to the login screen
}

// The game ends with something open, as when the app is closed.
void Finger::TearDown() {
  for (int moves = 0; moves < 10 && !HasFailure(); ++moves) move();
  PlayTest::TearDown();
}

void Finger::move() {
  struct Move {
    size_t percent;
    void (Finger::*make)();
  };
  static constexpr Move moves[] = {
      {64, &Finger::tapOnce},          {8, &Finger::tapTwice}, {3, &Finger::tapBlindly}, {4, &Finger::tapTwoQuickly},
      {4, &Finger::tapWithTwoFingers}, {2, &Finger::hold},     {3, &Finger::flick},      {3, &Finger::dragAnything},
      {1, &Finger::pressBack},         {4, &Finger::idle},     {3, &Finger::goFar},      {1, &Finger::beLoggedOut},
  };
  look();
  const Move* chosen = moves;
  for (size_t luck = roll(100); luck >= chosen->percent; ++chosen) luck -= chosen->percent;
  (this->*chosen->make)();
  if (EditBox::getOpened() && roll(5) > 0) typeSomething();
  rest();
}

// --- where

void Finger::look() {
  targets_ = findTargets(stage(), dice_());
  std::erase_if(targets_.open, leadsOutOfTheGame);
  targets_.open.push_back({"anywhere", anywhere(), nullptr});
}

const Target& Finger::aim() {
  const Target& target = curiosity_.choose(targets_.open, static_cast<double>(roll(10000)) / 10000);
  trace(target.name);
  return target;
}

Vec2 Finger::anyTarget() { return targets_.open[roll(targets_.open.size())].point; }

Vec2 Finger::anywhere() {
  const Size window = Director::get().getWindowSize();
  return {static_cast<float>(roll(static_cast<size_t>(window.width))),
          static_cast<float>(roll(static_cast<size_t>(window.height)))};
}

// --- the moves

void Finger::tapOnce() {
  const Target& target = aim();
  if (canBeCarried(target) && roll(3) == 0) return carry(target.point);
  tap(target.point);
  if (!dynamic_cast<const QNStageObject*>(target.node.get())) return;
  for (int frames = 0; frames < 12; ++frames) step(0.25);  // the role walks there
}

void Finger::tapTwice() {
  const Vec2 point = aim().point;
  tap(point);
  step(roll(2) ? 0.02 : 0.12);
  tap(point);
}

void Finger::tapBlindly() {
  const std::vector<Target>& behind = targets_.shutOff;
  tap(behind.empty() || roll(2) ? anywhere() : behind[roll(behind.size())].point);
}

// The second tap comes while what the first one began is still popping in or shrinking.
void Finger::tapTwoQuickly() {
  tap(aim().point);
  step(0.11);
  tap(anyTarget());
}

// One finger stays down while the other one taps, and perhaps closes what the first is holding.
void Finger::tapWithTwoFingers() {
  press(anyTarget(), 1);
  tap(aim().point);
  step(roll(2) ? 0.12 : 0.5);
  stayInTheGame();
  if (roll(2)) moveTo(anyTarget(), 1);
  roll(6) ? release(1) : Director::get().touchCancel(1);
}

void Finger::hold() {
  press(aim().point);
  for (size_t frames = 3 + roll(12); frames > 0; --frames) step(0.25);
  release();
}

void Finger::flick() {
  const Vec2 ways[] = {{0, 250}, {0, -250}, {300, 0}, {-300, 0}};
  const Vec2 from = anyTarget();
  drag(from, from + ways[roll(std::size(ways))], 0.05);
}

void Finger::dragAnything() { carry(anyTarget()); }

void Finger::carry(Vec2 from) {
  const auto nearby = [this] { return static_cast<float>(roll(400)) - 200; };
  const Vec2 to = roll(3) ? from + Vec2{nearby(), nearby()} : anywhere();
  press(from);
  if (roll(4) > 0) skip(0.35);  // a long press
  moveTo((from + to) * 0.5f);
  moveTo(to);
  release();
}

void Finger::typeSomething() {
  static const std::string texts[] = {// what the practice server understands
                                      "7", "独孤寒", "竹影清", "青云门", "对慕容雪说:你好", "TAOHUAWU88888888",
                                      // and what nobody should
                                      "0", "-5", "99999999999", "对说:", "%s%n#g1", "#c#", "😀\u202e", "\xe4\xb8", " ",
                                      ":", std::string(300, 'w')};
  if (roll(4) > 0) EditBox::getOpened()->setText("");
  type(texts[roll(std::size(texts))]);
  if (EditBox* open = EditBox::getOpened()) open->pressReturn();
}

void Finger::pressBack() { back(); }

// Now and then for minutes, so that fruits ripen, auctions end and invitations come.
void Finger::idle() {
  const double frame = roll(8) ? 0.25 : 5;
  for (size_t frames = 4 + roll(24); frames > 0; --frames) step(frame);
}

// To what is too far for chance, or has no button.
void Finger::goFar() {
  if (!isInTown()) return tapOnce();
  const auto show = [](Node* panel, int tag) {
    QNParts::put(town(), panel, {.at = {20, 10}, .z = QNPanel::kPanelZ, .tag = tag});
  };
  const std::function<void()> ways[] = {
      [] { town()->enterRankList(); },
      [] { town()->enterVip(); },
      [] { town()->enterMissionList(); },
      [] { town()->openGallery(); },
      [] { town()->enterCopyList(11); },
      [&] { show(QNDepotController::create(), panelTags::kDepot); },
      [&] { show(QNNPCShopController::create(), panelTags::kNpcShop); },
      [] { QNUndergroundMarket::create()->showOn(town(), panelTags::kNpcShop); },
      [] { QNWantStrong::create()->showOn(town(), panelTags::kLastPanel); },
      [this] { model->runToStageObj(kCopyGate); },
      [this] { model->chatModel->channelChatSend(Quen::Msg::CHAT_CHANNEL_WORLD, "盟战"); },  // in a guild
  };
  const size_t way = roll(std::size(ways));
  trace("far " + std::to_string(way));
  ways[way]();
}

// As when the answer to a logout comes late: the role's managers go, whatever is on the screen.
void Finger::beLoggedOut() {
  beforeLogout();
  trace("logged out");
  tapOnce();
  receive(Quen::Msg::CS_MSG_ROLE_LOGOUT);
  skip(0.3);
  enterAgain();
}

// --- between the moves

// Drawing takes most of the time, so only some frames are drawn: always the one with a panel not seen before.
void Finger::rest() {
  step(0.05 + static_cast<double>(roll(3)) * 0.15);
  bool isNew = false;
  for (const QNPanel* shown : findAll<QNPanel>(stage())) isNew |= panelsSeen.insert(classOf(shown)).second;
  Director::get().setFramesDrawn(isNew || roll(25) == 0);
  step(0.25);
  Director::get().setFramesDrawn(false);
  if (!town()) await([] { return town() != nullptr; }, 3);
  stayInTheGame();
}

// The questions that lead out of the game go unanswered. When it gives up on the server, it is started again.
void Finger::stayInTheGame() {
  Node* front = QNModel::getFrontLayer();
  if (!front) return;
  front->removeChildByTag(QNModel::kExitBoxTag);
  if (town()) town()->removeChildByTag(QNModel::kExitBoxTag);  // it may wait behind a battle
  front->removeChildByTag(QNSetup::kBoxTag);
  if (front->getChildByTag(QNModel::kOffLineBoxTag) || front->getChildByTag(panelTags::kDisconnectedBox)) enterAgain();
}

// --- the way back

bool Finger::findBackToTown() {
  curiosity_ = {};  // all is new again, the closing buttons too
  for (int taps = 0; taps < kTapsToTown; ++taps) {
    if (isInTown() && doButtonsWork()) return true;
    look();
    roll(10) ? tapOnce() : tapBlindly();
    rest();
  }
  return false;
}

bool Finger::isInTown() {
  return town() && town()->isOnStage() && town()->checkIfNormalScene() && !box() &&
         std::ranges::none_of(town()->getChildren(), [](const Ptr<Node>& child) {
           return panelTags::isPanel(child->getTag()) || child->getTag() == panelTags::kRecharge;
         });
}

// They don't while something unseen takes the touches.
bool Finger::doButtonsWork() {
  tapButton(hudButton(buttonTags::kCornerSetup));
  QNSetup* settings = panel<QNSetup>();
  if (settings) settings->remove();
  return settings != nullptr;
}
