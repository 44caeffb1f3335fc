#pragma once

#include <string>

#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"

// The sprite behind nearly every small effect: a plain picture, or frame animations from the sheet that is named like
// the picture. A play that doesn't repeat ends by hiding or removing it.
//   QNCommonObject* spark = QNCommonObject::create("stageClick", "gameUI/stage");
//   spark->playDefaultAni(true);
class QNCommonObject : public engine::Sprite {
 public:
  static constexpr int kAnimationTag = 6699;  // of the running action

  // `picId` ending in ".png" is a plain picture. Without a prefix, frames are called "picId_01.png" and so on.
  static QNCommonObject* create(const std::string& picId, const std::string& path, const std::string& prefix = {});
  // Its frames, playing over and over.
  static QNCommonObject* createLoop(const std::string& picId, const std::string& path, int framesPerSecond);
  bool initWithPicIdAndPath(const std::string& picId, const std::string& path, const std::string& prefix);

  // A common parent for sprites of one sheet; `name` with its ending, or without to take the first that exists.
  static engine::SpriteBatch* createCCSpriteBatchNode(const std::string& name);
  static engine::SpriteBatch* createCCSpriteBatchNode(const std::string& picId, const std::string& path);

  float playDefaultAni(bool removeAtEnd);  // answers the seconds of one pass
  bool playAni(const std::string& prefix, bool removeAtEnd);
  float getPlayTime(const std::string& prefix) const;
  engine::Animation getAni(const std::string& prefix) const;  // no frames for a plain picture
  // The same for names whose last byte doesn't belong to the frames' prefix.
  bool playAniNoUnderLine(const std::string& name);
  float getPlayTimeNoUnderLine(const std::string& name) const;
  engine::Animation getAniNoUnderLine(const std::string& name) const;

  void setFps(int framesPerSecond);
  void setRepeat(bool on) { repeat_ = on; }
  void setPlayEndCallBack(engine::Callback<> onEnd) { onEnd_ = std::move(onEnd); }
  void setDisCallBack(engine::Callback<> onExit) { onLeave_ = std::move(onExit); }
  const std::string& getPicId() const { return picId_; }
  const std::string& getPicPath() const { return path_; }

  void dismiss();  // calls back and goes
  void setInVisible() { setVisible(false); }
  void onExit() override;

 private:
  bool play(engine::Animation animation, bool removeAtEnd);

  std::string picId_;
  std::string path_;
  std::string prefix_;
  int fps_ = 8;
  bool repeat_ = false;
  bool static_ = false;
  engine::Callback<> onEnd_;
  engine::Callback<> onLeave_;
};
