/*
 * Builds one card of the pets' list and fills it anew whenever the list gives it another pet.
 * init() lays out the children once and keeps pointers to the holder and the two labels;
 * updateCell() then changes only the texts, the picture and the cover. The holder carries the
 * picture, the cover and the rising light, stacked by their z. The cover itself is the grey state,
 * so there is no flag to keep in step with it.
 */
#include "module/role/pets/QNXianyuanTableCell.h"

#include "Hub.h"
#include "engine/scene/Actions.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

namespace {

// The insets leave 45 at the left and right and 50 at the top and bottom unstretched: of a picture
// of 100 by 120 only the middle 10 by 20 would stretch.
Node* makeFrame(const char* picture) {
  NineSlice* frame = NineSlice::create(picture);
  if (!frame) return nullptr;
  const Size size = frame->getOriginalSize();
  frame->setInsets({45, 50, size.width - 90, size.height - 100});
  frame->setPreferredSize({254, 322});
  return frame;
}

}  // namespace

bool QNXianyuanTableCell::init() {
  if (!QNTableViewCell::init(kSize, makeFrame("gameUI/XianYuanLu/nor.png"), makeFrame("gameUI/XianYuanLu/sel.png"))) {
    return false;
  }
  setBgAnchorPointAndPostion(QNParts::kTopLeft, {4, kSize.height});
  holder_ = QNParts::picture(this, "gameUI/XianYuanLu/cellBg.jpg", {{132.5f, 378}, {0.5f, 1}, 0, kHolder});
  Node* strip = QNParts::picture(this, "gameUI/common/commonLabel.png", {{129.5f, -1}, QNParts::kFoot, 100, kStrip});
  if (!holder_ || !strip) return false;
  QNParts::picture(holder_, "gameUI/XianYuanLu/jingqingqidai.jpg", {.z = 10, .tag = kPicture});
  skill_ = QNParts::label(strip, "", {.box = {240, 35}, .align = HAlign::Left}, {.at = {20, 15}, .tag = kSkill});
  name_ = QNParts::label(this, "", {.box = {kSize.width, 35}}, {{0, 380}, QNParts::kTopLeft, 11, kName});
  return true;
}

void QNXianyuanTableCell::updateCell(const std::string& name, const std::string& picture, const std::string& skill,
                                     bool grey) {
  name_->setText(name);
  skill_->setText(skill.empty() ? "" : say("Skill_Uniqued") + skill);
  holder_->removeChildByTag(kPicture);
  // At z 8 it lies under the cover at 9, which may still be there from the card's last pet.
  QNParts::picture(holder_, picture, {.z = 8, .tag = kPicture});
  grey ? setGrayLayer() : removeGrayLayer();
}

bool QNXianyuanTableCell::isGrey() const { return holder_->getChildByTag(kGreyCover) != nullptr; }

void QNXianyuanTableCell::setGrayLayer() {
  // A second cover on top of the first would darken the picture further.
  if (isGrey()) return;
  QNParts::put(holder_, ColorLayer::create({0, 0, 0, 160}, {242, 311}), {.at = {-1, 0}, .z = 9, .tag = kGreyCover});
}

void QNXianyuanTableCell::removeGrayLayer() { holder_->removeChildByTag(kGreyCover); }

void QNXianyuanTableCell::playFeeding() {
  Sprite* light = QNParts::picture(holder_, "gameUI/XianYuanLu/uptexiao.png", {.z = 20});
  if (light) light->runAction(actions::sequence({actions::moveTo(0.5f, {0, kSize.height}), actions::removeSelf()}));
}
