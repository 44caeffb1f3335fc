#pragma once

#include <functional>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "finger/Curiosity.h"
#include "support/game/Bag.h"
#include "support/game/Hud.h"

// A player without a plan: it taps, drags, holds, types and waits, mostly on what it has not touched yet. When it
// is logged out, it comes back. The same seed makes the same moves.
class Finger : public WithItems<WithHud<PlayTest>> {
 protected:
  explicit Finger(unsigned seed);
  void TearDown() override;

  void move();
  bool findBackToTown();  // by taps alone, to a town whose buttons work
  void rest();            // for a moment
  size_t roll(size_t sides) { return dice_() % sides; }

  static bool isInTown();

  std::set<std::string> panelsSeen;
  std::function<void()> beforeLogout = [] {};  // a new login hides what has gone wrong

 private:
  const Target& aim();
  engine::Vec2 anyTarget();
  engine::Vec2 anywhere();
  void look();

  void tapOnce();
  void tapTwice();
  void tapBlindly();
  void tapTwoQuickly();
  void tapWithTwoFingers();
  void hold();
  void flick();
  void dragAnything();
  void carry(engine::Vec2 from);
  void typeSomething();
  void pressBack();
  void idle();
  void goFar();
  void beLoggedOut();

  void stayInTheGame();
  bool doButtonsWork();

  std::minstd_rand dice_;
  Curiosity curiosity_;
  Targets targets_;  // on the screen now; at least one is open
};
