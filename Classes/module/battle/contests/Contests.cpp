#include "module/battle/contests/Contests.h"

#include "Hub.h"
#include "module/armature/QNArmatureLayer.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

void contests::fight(EBattleType type, uint32_t copyId) {
  instances().setBattleType(type);
  instances().EnterCopyScene(copyId);
  instances().switchToBattleScene();
}

Sprite* contests::roundHead(const std::string& frame) {
  return QNMaskSprite::create(Sprite::createWithFrame(frame), Sprite::create("gameUI/Formation/petHeadMask.png"));
}

void contests::setBoxOpening(Node* box, bool on, int tag) {
  if (!box) return;
  if (!on) return box->removeChildByTag(tag);
  if (box->getChildByTag(tag)) return;
  const std::string path = "PanelkitAni/OpenBox";
  QNArmatrureLayer* opening =
      QNArmatrureLayer::create(path + "0.png", path + "0.plist", path + ".ExportJson", "OpenBox", tag, box);
  if (!opening) return;
  opening->setTouchEnabled(false);  // it would keep every tap from the map
  opening->playAni(1);
}
