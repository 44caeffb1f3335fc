#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/Layer.h"

// The story dialogue: the lines of a row of "xml/talk.pbd" at the foot of the screen, each with its speaker's portrait.
// A tap shows the next line. It takes all touches but those for a box above it; in the town the task board doesn't walk
// meanwhile.
//   QNTaskTalk* talk = QNTaskTalk::create();
//   talk->initDate(talkId);
//   parent->addChild(talk);
class QNTaskTalk : public engine::Layer {
 public:
  enum Tags { kRolePortrait = 1, kNpcPortrait, kText, kSkipItem, kSkipMenu };

  static QNTaskTalk* create() { return engine::makeInit<QNTaskTalk>(); }
  static void showInTown(uint32_t talkId);
  bool init();
  void initDate(uint32_t talkId);
  void setEndCallback(engine::Callback<> onEnd) { onEnd_ = std::move(onEnd); }  // when it leaves the scene
  bool hasEnded() const { return ended_; }

  void onEnter() override;
  void onExit() override;
  bool offersTouch(const engine::Node& child, const engine::Touch& touch) const override;
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;

 private:
  struct TalkDate {
    uint32_t talkMan = 0;    // 1 is the player, others are kinds of stage objects
    uint32_t rolePlace = 0;  // 0 left, 1 right
    std::string talkContent;
  };

  void addSkipButton();
  void showLine(const TalkDate& line);
  const engine::Node* findBoxAbove() const;
  void leave() { removeFromParent(); }

  std::vector<TalkDate> lines_;
  size_t current_ = 0;
  engine::Callback<> onEnd_;
  bool ended_ = false;
};
