#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "practice/server/Script.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"
#include "support/game/LogBook.h"
#include "support/game/Looking.h"

class QNMessageBox;

// Base of tests of features: a role stands in the town, with the practice server behind it. The server lives on the
// test's clock and in step with its frames: what one frame asks for is answered before the next, and nothing depends
// on how fast the machine is. Frames are not drawn.
//
//   enterAdvanced();
//   town()->enterLevelGift();
//   run(0.4);  // it pops in
//   tapCaption("领取");
//   EXPECT_EQ(sent(CS_MSG_LEVEL_GIFT_GET).size(), 1u);
class PlayTest : public EngineTest {
 protected:
  static constexpr uint64_t kRole = 900001;                   // the first that enters
  using Preparation = std::function<void(practice::World&)>;  // the role is `world.role()` meanwhile

  explicit PlayTest(engine::Size window = {1280, 720});
  ~PlayTest() override;

  // --- coming. Each returns when the town has asked for everything and got it; again, they log out first.
  void enterAdvanced(const Preparation& prepare = {});  // everything is open, and there is enough of everything
  void enterNew(const Preparation& prepare = {});       // just created
  void enterAgain();                                    // the role of before

  // --- time
  // Plays on until something is so; false when that takes longer than so many seconds of the game.
  bool await(const std::function<bool()>& condition, double seconds = 20);
  void skip(double seconds);  // in long frames

  // --- looking: see also Looking.h
  static QNMainScene* town() { return QNMainScene::get(); }
  static engine::Node* stage();  // the running scene
  template <class T>
  static T* panel() {  // the first of that class on the stage
    return findFirst<T>(stage());
  }
  static QNMessageBox* box();   // the foremost one; null while there is none
  static std::string notice();  // what it says
  std::string text(const char* key) const { return model->getString(key); }

  // --- tapping, as slowly as a finger does: buttons pass over two taps within 100 ms
  void tapButton(const engine::Node* node);
  void tapButton(engine::Vec2 point);
  void tapButton(const engine::Node* panel, int tag);
  void tapCaption(const std::string& caption);  // the button on the stage that says so
  void answer(int boxButton);                   // QNMessageBox::kYes and the like; returns when the box has gone

  // --- the server
  std::vector<Quen::Msg::CltMsgBody> sent(int msgId);  // since the role entered or `forgetSent`
  std::vector<int> sentIds();
  void forgetSent();
  // The managers have had it on return.
  void receive(int msgId, const std::function<void(Quen::Msg::SvrMsgBody&)>& fill = {});

  void write(const std::string& name, const std::string& content) const;  // a file that hides that of the pack

  LogBook log;
  practice::Script server;
  QNModel* model = nullptr;

 private:
  void beforeFrame(int64_t milliseconds) override;
  void enter(const std::function<uint64_t(practice::World&)>& choose, const Preparation& prepare);

  std::string folder_;
  size_t forgotten_ = 0;
};
