#pragma once

#include <memory>
#include <random>
#include <string>

#include "engine/scene/Layer.h"
#include "module/model/QNThreadPool.h"

// The screen between two scenes: a picture, a tip and a bar. It has the worker do what takes long, and goes on when
// that is done and the bar has run its course.
//   QNLoading* loading = QNLoading::create(QNLoading::kIntoGame);
//   loading->switchSceneWithLoading();
//   loading->autoRunProcess(1);  // for all but the way into the game, whose bar follows the tables
class QNLoading : public engine::Layer {
 public:
  enum Kind {
    kIntoGame = 0,      // loads the tables, then makes the role's managers
    kToLogin = 1,       // frees them again
    kToRoleSelect = 2,  // the same; no screen of this edition follows
    kToMap = 3,         // another town or field
    kToBattle = 4,
  };
  static constexpr int kBarTag = 999;
  static constexpr float kBeforeJob = 0.2f;  // seconds that let the first picture come up

  static QNLoading* create(int kind);
  bool init();
  void switchSceneWithLoading();
  // Lets the bar run by itself, in ten steps.
  void autoRunProcess(float seconds);
  // Adds one of four backgrounds, by chance.
  void setBg(const std::string& a, const std::string& b, const std::string& c, const std::string& d);

  void onEnter() override;
  void update(float seconds) override;

 private:
  std::string getLoadingTip();
  void onEnterTimer();
  bool manageSwitchBattleSceneResource();  // true while the battle's line-up hasn't come
  void onTimer();
  void setCount(int total) { total_ = total; }
  void processNext();
  void followTables();
  void processFinish();
  void runToScenesBySceneType();

  int kind_ = -1;
  std::shared_ptr<IJob> job_;
  int steps_ = 0;
  int total_ = 0;
  bool progressDone_ = true;
  bool entered_ = false;
  bool finished_ = false;
  std::mt19937 chance_;
};
