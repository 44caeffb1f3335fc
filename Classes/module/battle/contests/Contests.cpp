/*
 * Cuts a picture from a loaded frame to a round head with a mask, and hangs the effect of an
 * opening box on a node or takes it off again by its tag.
 */
#include "module/battle/contests/Contests.h"

#include "module/armature/QNArmatureLayer.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

Sprite* contests::roundHead(const std::string& frame) {
  return QNMaskSprite::create(Sprite::createWithFrame(frame), Sprite::create("gameUI/Formation/petHeadMask.png"));
}

void contests::playOpenBoxAni(Node* box, int tag) {
  // The child with this tag is itself the mark that the effect is there, so repeated calls don't
  // stack a second one.
  if (!box || box->getChildByTag(tag)) return;
  const std::string path = "PanelkitAni/OpenBox";
  QNArmatrureLayer* opening =
      QNArmatrureLayer::create(path + "0.png", path + "0.plist", path + ".ExportJson", "OpenBox", tag, box);
  if (!opening) return;
  opening->setTouchEnabled(false);  // it would keep every tap from the map
  opening->playAni(1);
}

void contests::stopOpenBoxAni(Node* box, int tag) {
  if (box) box->removeChildByTag(tag);
}
