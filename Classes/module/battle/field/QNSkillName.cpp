/*
 * Builds a banner from a background picture and the skill's name, lets it grow from its centre and
 * removes it by itself.
 */
#include "module/battle/field/QNSkillName.h"

#include "QNModel.h"
#include "engine/scene/Actions.h"
#include "module/common/text/QNGradualFont.h"

using namespace engine;

QNSkillName* QNSkillName::create(const std::string& name) {
  auto* banner = make<QNSkillName>();
  banner->initWithName(name);
  return banner;
}

void QNSkillName::initWithName(const std::string& name) {
  constexpr int kContentTag = 100;
  Node* content = Node::create();
  addChild(content, 0, kContentTag);
  if (Sprite* background = Sprite::create("gameUI/battleField/skillNameBg.png"); !QNModel::breakIf(!background)) {
    content->addChild(background);
    setContentSize(background->getContentSize());
  }
  if (Node* text = QNGradualFont::create("fonts/skillNameFontBg.png", name, QNLabelTTF::kArtFont, 68, 3)) {
    content->addChild(text);
  }
  // Comes after the picture, which gives the banner the size that the centre is taken from.
  content->setPosition(getContentSize().width / 2, getContentSize().height / 2);
  content->setScale(0);
  content->runAction(actions::scaleTo(0.1f, 1));
  // Runs on the banner while the content grows, so the second includes the 0.1 of growing.
  runAction(actions::sequence({actions::delay(1), actions::removeSelf()}));
}
