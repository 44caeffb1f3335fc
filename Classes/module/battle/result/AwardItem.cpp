/*
 * Puts an icon into the middle of a frame and hangs the name and count below it. The labels lie at
 * negative heights, outside the node's content size, so whoever lines up several awards must leave
 * room for them.
 */
#include "module/battle/result/AwardItem.h"

#include <algorithm>

#include "QNModel.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"

using engine::Vec2;

AwardItem* AwardItem::create(engine::Node* icon, const std::string& name, const std::string& count, bool twoLines) {
  auto* item = engine::make<AwardItem>();
  return item->initWithData(icon, name, count, twoLines) ? item : nullptr;
}

bool AwardItem::initWithData(engine::Node* icon, const std::string& name, const std::string& count, bool twoLines) {
  engine::Sprite* frame = engine::Sprite::create("UI/common/itemFrame.png");
  // Without a frame picture or an icon create() returns null.
  if (QNModel::breakIf(!frame || !icon)) return false;
  const engine::Size size = frame->getContentSize();
  const Vec2 middle{size.width / 2, size.height / 2};
  setContentSize(size);
  frame->setPosition(middle);
  addChild(frame);
  icon->setAnchor({0.5f, 0.5f});
  icon->setPosition(middle);
  frame->addChild(icon);

  constexpr float textSize = 25;
  engine::Label* nameLabel = engine::Label::create(name, QNLabelTTF::kPlainFont, textSize);
  engine::Label* countLabel = engine::Label::create((twoLines ? " +" : " X") + count, QNLabelTTF::kPlainFont, textSize);
  countLabel->setColor(colors::kBrightGreen);
  if (twoLines) {
    nameLabel->setAnchor({0.5f, 1});
    nameLabel->setPosition({middle.x, 0});
    countLabel->setAnchor({0.5f, 1});
    // The count begins where the name's height ends.
    countLabel->setPosition({middle.x, -nameLabel->getContentSize().height});
  } else {
    // A long name is written smaller, so that it doesn't run into the next award.
    constexpr float left = -20;
    constexpr float room = 184;
    const float nameWidth = nameLabel->getContentSize().width;
    // Both labels share one scale, at most 1. A name of 150 and a count of 50 give 184 / 200 =
    // 0.92; the count then starts at -20 + 138 = 118 and ends at 164, exactly 184 from the left
    // edge.
    const float scale = std::min(1.0f, room / (nameWidth + countLabel->getContentSize().width));
    nameLabel->setAnchor({0, 1});
    nameLabel->setPosition({left, 0});
    nameLabel->setScale(scale);
    countLabel->setAnchor({0, 1});
    countLabel->setPosition({left + nameWidth * scale, 0});
    countLabel->setScale(scale);
  }
  addChild(nameLabel);
  addChild(countLabel);
  return true;
}
