/*
 * Makes a sprite either from one picture or from a sheet of numbered frames, and plays such frames
 * as an action. `create` decides by the name which kind it is, and a plain picture refuses to
 * play. Every play goes through `play`, which reads the repeat flag, while `getAni` reads the
 * speed; both have to be set before. A single pass ends in `setInVisible` or `dismiss`.
 */
#include "module/common/widgets/QNCommonObject.h"

#include <algorithm>
#include <cstdio>

#include "QNModel.h"
#include "engine/services/Files.h"

using namespace engine;

namespace {

constexpr size_t kLongestName = 255;

bool namesFit(const std::string& picId, const std::string& path) {
  // A path needs at least four bytes: "abc" is refused, "abcd" passes.
  return !picId.empty() && picId.size() <= kLongestName && path.size() > 3 && path.size() <= kLongestName;
}

// Numbers have at least two digits: 1 gives "x_01.png", 100 gives "x_100.png".
std::string frameName(const std::string& prefix, int number) {
  char digits[16];
  std::snprintf(digits, sizeof(digits), "%02d", number);
  return prefix + digits + ".png";
}

// An empty name stays empty: nothing is subtracted, so the length can't fall below zero.
std::string withoutLastByte(const std::string& name) { return name.substr(0, name.size() - !name.empty()); }

}  // namespace

QNCommonObject* QNCommonObject::create(const std::string& picId, const std::string& path, const std::string& prefix) {
  if (picId.empty() || path.empty()) {
    QNModel::writeToLogFile("QNCommonObject::create error !!!!! %s", picId.c_str());
    return nullptr;
  }
  auto* object = make<QNCommonObject>();
  return object->initWithPicIdAndPath(picId, path, prefix) ? object : nullptr;
}

QNCommonObject* QNCommonObject::createLoop(const std::string& picId, const std::string& path, int framesPerSecond) {
  QNCommonObject* object = create(picId, path);
  if (!object) return nullptr;
  object->setFps(framesPerSecond);
  // The flag must be set before playing. `removeAtEnd` then has no effect, as there is no end.
  object->setRepeat(true);
  object->playDefaultAni(false);
  return object;
}

bool QNCommonObject::initWithPicIdAndPath(const std::string& picId, const std::string& path,
                                          const std::string& prefix) {
  if (!namesFit(picId, path)) return false;
  picId_ = picId;
  path_ = path;
  prefix_ = prefix.empty() ? picId + "_" : prefix;
  static_ = picId.ends_with(".png");
  if (static_) return initWithFile(path + "/" + picId);

  fps_ = 8;
  repeat_ = false;
  // The batch isn't kept; it is made to find out whether the sheet's picture can be had.
  if (QNModel::breakIf(!createCCSpriteBatchNode(picId, path))) return false;
  frames::load(path_ + "/" + picId_ + ".plist");
  SpriteFrame* first = frames::find(frameName(prefix_, 1));
  if (!first || !initWithFrame(first)) return false;
  setSmooth(true);
  return true;
}

SpriteBatch* QNCommonObject::createCCSpriteBatchNode(const std::string& name) {
  std::string file = name;
  // Fewer than five bytes can't hold a name and an ending, so ".png" alone gets one added.
  if (name.size() < 5 || !(name.ends_with(".png") || name.ends_with(".ccz"))) {
    file = name + ".pvr.ccz";
    if (!files::exists(file)) file = name + ".png";
  }
  SpriteBatch* batch = files::exists(file) ? SpriteBatch::create(file) : nullptr;
  if (!batch) QNModel::writeToLogFile("QNCommonObject::createCCSpriteBatchNode NULL pic = %s", file.c_str());
  return batch;
}

SpriteBatch* QNCommonObject::createCCSpriteBatchNode(const std::string& picId, const std::string& path) {
  if (!namesFit(picId, path)) return nullptr;
  return createCCSpriteBatchNode(path + "/" + picId);
}

// `getAni` divides by this, so it must not be 0.
void QNCommonObject::setFps(int framesPerSecond) { fps_ = std::max(framesPerSecond, 1); }

Animation QNCommonObject::getAni(const std::string& prefix) const {
  Animation animation;
  if (static_) return animation;
  frames::load(path_ + "/" + picId_ + ".plist");  // may have been purged
  // Ends at the first gap: with 01, 02 and 04 there are two frames.
  while (SpriteFrame* frame = frames::find(frameName(prefix, static_cast<int>(animation.frames.size()) + 1))) {
    animation.frames.push_back(frame);
  }
  animation.secondsPerFrame = 1.0f / static_cast<float>(fps_);
  return animation;
}

Animation QNCommonObject::getAniNoUnderLine(const std::string& name) const { return getAni(withoutLastByte(name)); }

float QNCommonObject::getPlayTime(const std::string& prefix) const {
  if (static_) QNModel::writeToLogFile("ERROR!!!!! Do not play static commonObject");
  return getAni(prefix).duration();
}

// Of the frames that `playAniNoUnderLine` plays, since callers wait for it.
float QNCommonObject::getPlayTimeNoUnderLine(const std::string& name) const {
  return getPlayTime(withoutLastByte(name));
}

bool QNCommonObject::playAni(const std::string& prefix, bool removeAtEnd) { return play(getAni(prefix), removeAtEnd); }

bool QNCommonObject::playAniNoUnderLine(const std::string& name) { return play(getAniNoUnderLine(name), true); }

float QNCommonObject::playDefaultAni(bool removeAtEnd) {
  if (static_) {
    QNModel::writeToLogFile("ERROR!!!!! Do not play static commonObject: %s", picId_.c_str());
    return 0;
  }
  playAni(prefix_, removeAtEnd);
  return getPlayTime(prefix_);
}

// Without frames there is nothing to wait for: it ends with the next step.
bool QNCommonObject::play(Animation animation, bool removeAtEnd) {
  if (static_) {
    QNModel::writeToLogFile("ERROR!!!!! Do not play static commonObject");
    return false;
  }
  // Otherwise the end of the last play would hide or remove the object in the middle of this one.
  stopActionByTag(kAnimationTag);
  const bool hasFrames = !animation.frames.empty();
  Action* frames = actions::animate(std::move(animation));
  if (repeat_) {
    // An endless action without frames isn't started; the caller gets false.
    if (hasFrames) runAction(actions::repeatForever(frames), kAnimationTag);
    return hasFrames;
  }
  Action* end =
      removeAtEnd ? actions::call(this, &QNCommonObject::dismiss) : actions::call(this, &QNCommonObject::setInVisible);
  runAction(actions::sequence({frames, end}), kAnimationTag);
  return true;
}

void QNCommonObject::dismiss() {
  // The callback or the removal may drop the last reference; this one keeps the object until the
  // method ends.
  const Ptr<QNCommonObject> self(this);
  // Called only here, so a play that ends by hiding doesn't call back.
  onEnd_();
  removeFromParent();
}

void QNCommonObject::onExit() {
  // Needed for `onLeave_` as well, which is called before the base class does its part of leaving.
  const Ptr<QNCommonObject> self(this);
  onLeave_();
  Sprite::onExit();
}
