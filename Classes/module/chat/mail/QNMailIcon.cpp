/*
 * Puts a button on the HUD that opens the mail system, with a count, a disc behind it and a glow
 * that all depend on the number of unread mails. The number is never stored here: updateNum asks
 * the mailbox for it on entering the stage and after each QNMailMgr::kChanged.
 */
#include "module/chat/mail/QNMailIcon.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "module/chat/mail/QNMailMgr.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNCommonObject.h"

using namespace engine;

bool QNMailIcon::init() {
  QNMenu* menu = QNMenu::createWithMenuItem(Sprite::createWithFrame("mailIconBtn.png"), nullptr, "",
                                            {QNMainScene::get(), &QNMenuController::enterMailSystem});
  if (!QNParts::put(this, menu, {})) return false;
  menu->setTouchPriority(QNMenuController::kHudPriority);
  menu->getQNMenuItem()->setTag(buttonTags::kMail);
  setContentSize(menu->getContentSize());
  setPlacedByAnchor(true);
  // Anchored at its right edge, so a longer number grows to the left from x = 54.
  QNParts::label(this, "", {16, colors::kYellow}, {{54, 16}, {1, 0}, 10, kCountTag});
  if (Node* disc = QNParts::picture(this, "gameUI/common/cishu.png", {{}, QNParts::kMiddle, 9, kDiscTag})) {
    disc->setScale(0.85f);
  }
  return true;
}

void QNMailIcon::onEnter() {
  Layer::onEnter();
  notifications::observe(QNMailMgr::kChanged, {this, &QNMailIcon::updateNum});
  // Changes posted while the icon was off the stage were not observed, so the count is fetched
  // anew.
  updateNum();
}

void QNMailIcon::onExit() {
  notifications::ignore(QNMailMgr::kChanged, this);
  Layer::onExit();
}

void QNMailIcon::updateNum() {
  const QNMailMgr* mailbox = hub().getMailMgr();
  // Without a mailbox the icon shows the same as with no unread mail.
  const unsigned unread = mailbox ? mailbox->getNoOpenMailNum() : 0;
  auto* count = getChild<Label>(kCountTag);
  count->setText(std::to_string(unread));
  count->setVisible(unread > 0);
  if (Node* disc = getChildByTag(kDiscTag)) {
    // Must follow setText, as the middle moves with the width: a number 10 wide has it at x = 49,
    // one 20 wide at 44.
    disc->setPosition(count->getBoundingBox().midX(), count->getBoundingBox().midY());
    disc->setVisible(unread > 0);
  }
  // The glow is made at the first unread mail and from then on only shown or hidden.
  if (unread > 0 && !getChildByTag(kGlowTag)) addGlow();
  if (Node* light = getChildByTag(kGlowTag)) light->setVisible(unread > 0);
}

void QNMailIcon::addGlow() {
  QNCommonObject* light = QNCommonObject::createLoop("Iconbiankuang", "gameUI/common", 12);
  if (!QNParts::put(this, light, {QNParts::middleOf(this), QNParts::kMiddle, 1, kGlowTag})) return;
  light->setScale(0.7254902f);
}
