/*
 * Moves queued texts across a clipped strip, one at a time. `addBannerChat` only queues a text;
 * `update` starts the next one when no line is on show, and a timer then shifts it until it has
 * left the view. The background is visible only while the strip is in use.
 */
#include "module/chat/QNBannerChat.h"

#include <utility>

#include "module/common/panel/QNParts.h"
#include "module/common/text/QNRichText.h"

using namespace engine;

namespace {

constexpr Size kView{400, 35};
constexpr Size kLineArea{4000, 37};  // a second line would never be seen; a picture of 4096 is the widest there is
constexpr float kTick = 0.05f;       // seconds between two steps
constexpr float kStep = 3;
constexpr float kGap = 20;  // how far a line moves on after it has left the view

}  // namespace

bool QNBannerChat::init() {
  ColorLayer* background = ColorLayer::create({0, 0, 0, 100}, kView);
  background->setVisible(false);
  QNParts::put(this, background, {.z = 1, .tag = kBackgroundTag});
  setContentSize(kView);
  setClip(getContentBox());
  scheduleUpdate();
  return true;
}

void QNBannerChat::addBannerChat(const std::string& text) {
  if (queue_.size() >= kMostWaiting) queue_.pop_front();
  queue_.push_back(text);
}

void QNBannerChat::update(float /*seconds*/) {
  if (!queue_.empty() && !current_) showBannerChat();
}

// Needs a waiting text and no current line; `update` checks both.
void QNBannerChat::showBannerChat() {
  getChildByTag(kBackgroundTag)->setVisible(true);
  QNRichText* line = QNRichText::createChatLine(queue_.front(), 24, kLineArea);
  current_ = QNParts::add(this, line, {.at = {kView.width, 0}, .z = 2});
  queue_.pop_front();
  schedule(&QNBannerChat::onTimer, kTick);
}

void QNBannerChat::onTimer() {
  if (!current_) return;
  const float x = current_->getPosition().x - kStep;
  current_->setPositionX(x);
  const auto lines = current_->getLines();
  const float width = lines.empty() ? 0 : lines.front()->getContentSize().width;
  if (x + width + kGap < 0) hideBannerChat();
}

void QNBannerChat::hideBannerChat() {
  removeChild(std::exchange(current_, nullptr));
  // With more texts waiting, the background and the timer stay on, and the next `update` brings in
  // the following line.
  if (!queue_.empty()) return;
  getChildByTag(kBackgroundTag)->setVisible(false);
  unschedule(&QNBannerChat::onTimer);
}
