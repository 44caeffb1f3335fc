#include "module/chat/QNMiniChatLayer.h"

#include <algorithm>

#include "PanelTags.h"
#include "QNModel.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNRichText.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr int kPriority = 102;  // asked after the map
constexpr float kBorder = 20;   // the edge of the background, which doesn't stretch
constexpr Size kMargin{8, 4};   // the text begins in the strip's very corner, so a plate reaches out by this much

}  // namespace

bool QNMiniChatLayer::init(int width, int height) {
  const Size size{static_cast<float>(width), static_cast<float>(height)};
  NineSlice* background = stretched(this, "panelkit/public/xianlingdi.png", size, {.tag = kBackgroundTag});
  if (!background) return false;
  const Size original = background->getOriginalSize();
  background->setInsets({kBorder, kBorder, original.width - 2 * kBorder, original.height - 2 * kBorder});
  const Rect plate{-kMargin.width, 0, size.width + kMargin.width, size.height + kMargin.height};
  stretched(background, "gameUI/chat/stripMargin.png", plate.size, {{plate.minX(), plate.minY()}});
  picture(background, "gameUI/chat/channelBg.png", {{2, size.height - 8}, kTopLeft, 1});
  setContentSize(size);
  setClip(plate);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

// A full bottom bar covers the strip's right end. Room is left for a folded bar too, which may unfold at any moment.
float QNMiniChatLayer::getFreeWidth() const {
  const Node* bar = getParent() ? getParent()->getChildByTag(panelTags::kBottomBar) : nullptr;
  if (!bar) return getContentSize().width;
  const float barLeft = bar->getPosition().x - bar->getContentSize().width * QNLayout::getRate();
  return std::min(getContentSize().width, barLeft - getPosition().x);
}

// The rich text is made anew, or a size or an underline that one line has switched on would stay for the next.
void QNMiniChatLayer::showText(QN_ChatChannel channel, const std::string& text) {
  QNModel::writeToLogFile("showText  channel %d, %zu bytes", channel, text.size());
  Node* background = getChildByTag(kBackgroundTag);
  background->removeChildByTag(kTextTag);
  const Size area{getFreeWidth() - 10, getContentSize().height};
  const std::string marked = make<QNChatRecord>(channel, text)->getMarkedText();
  add(background, QNRichText::createChatLine(marked, 22, area), {.z = 10, .tag = kTextTag});
}
