/*
 * Builds a plate of icon buttons for a group of HUD tags and passes a tap on one of them to the
 * main scene. `init` first drops the tags without a picture, then sizes the layer by what is left,
 * and only then adds the plate, which is stretched to that size, and the buttons. The layer
 * removes itself, either on a touch beside it or shortly after a button was tapped.
 */
#include "module/buttonSet/QNButtonCompose.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "QNMainScene.h"
#include "QNModel.h"
#include "engine/draw/NineSlice.h"
#include "hud/HudMenus.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;
using namespace buttonTags;

namespace {

constexpr int kArrowTag = 10001;
constexpr int kPriority = -120;  // after its own buttons
constexpr size_t kColumns = 4;
constexpr float kStayTime = 0.2f;

struct Icon {
  uint32_t tag;
  const char* frame;
};
constexpr Icon icons[] = {
    {kFriends, "friendBtn.png"},      {kSetup, "setupBtn.png"},        {kEliteCopies, "HighInstBtn.png"},
    {kTower, "qiancengtaBtn.png"},    {kAuction, "paimaihangBtn.png"}, {kAltar, "laohuji.png"},
    {kMysteryShop, "mishangBtn.png"}, {kEscort, "GirlBtn.png"},        {kArena, "jjBtn.png"},
    {kGuild, "xianmengBtn.png"},      {kFarm, "nochang.png"},
};

float cells(size_t count) { return static_cast<float>(count) * HudMenus::kCell; }

}  // namespace

QNButtonCompose* QNButtonCompose::create(std::span<const uint32_t> tags, int menuKind) {
  return makeInit<QNButtonCompose>(tags, menuKind);
}

bool QNButtonCompose::init(std::span<const uint32_t> tags, int menuKind) {
  std::vector<uint32_t> shown(tags.begin(), tags.end());
  // Dropped before the grid is worked out, so that an unknown tag leaves no gap.
  std::erase_if(shown, [](uint32_t tag) { return getIconNameByTag(tag).empty(); });
  if (shown.empty()) return false;
  const bool inColumn = menuKind == MENU_RIGHT;
  // Rounded up: 5 buttons give (5 + 3) / 4 = 2 rows.
  const size_t rows = (shown.size() + kColumns - 1) / kColumns;
  setContentSize({cells(std::min(shown.size(), kColumns)), cells(rows)});
  if (!addPlate(inColumn)) return false;
  for (size_t i = 0; i < shown.size(); ++i) {
    // Rows fill from the top while y grows upwards, so the row number is turned round. With 5
    // buttons in 2 rows, the first is in row 2 - 1 - 0 = 1, the upper one, and the fifth (i = 4)
    // in row 2 - 1 - 1 = 0.
    addButton(shown[i], {cells(i % kColumns), cells(rows - 1 - i / kColumns)}, inColumn);
  }
  setPlacedByAnchor(true);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

std::string QNButtonCompose::getIconNameByTag(uint32_t tag) {
  const auto icon = std::ranges::find(icons, tag, &Icon::tag);
  return icon == std::end(icons) ? "" : icon->frame;
}

// Its arrow points at the group's button.
bool QNButtonCompose::addPlate(bool inColumn) {
  NineSlice* plate = NineSlice::create("panelkit/public/xianlingdi.png");
  Sprite* arrow = Sprite::createWithFrame("BtnComArrow.png");
  if (QNModel::breakIf(!plate || !arrow)) return false;
  const Size size = getContentSize();
  plate->setPreferredSize(size);
  addChild(plate, 1, kPlateTag);
  arrow->setAnchor({0, 0.5f});
  // For a column the arrow sits unturned at the right edge; otherwise it is turned and sits in the
  // middle of the top edge, 2 units lower so that it overlaps the plate.
  arrow->setPosition(inColumn ? Vec2{size.width, size.height / 2} : Vec2{size.width / 2, size.height - 2});
  if (!inColumn) arrow->setRotation(-90);
  plate->addChild(arrow, 1, kArrowTag);
  return true;
}

void QNButtonCompose::addButton(uint32_t member, Vec2 position, bool inColumn) {
  const int tag = static_cast<int>(member);
  // A tag that comes twice gets one button, since `getButton` looks it up by tag; the second one's
  // cell stays empty.
  if (getChildByTag(tag)) return;
  Sprite* icon = Sprite::createWithFrame(getIconNameByTag(member));
  QNSpecialMenuItem* button = QNSpecialMenuItem::create(icon, {this, &QNButtonCompose::menuCallBack});
  if (QNModel::breakIf(!button)) return;
  // The item and its menu share the tag: `getButton` finds the menu by it, and `menuCallBack`
  // reads it from the item.
  button->setTag(tag);
  QNMenu* menu = QNMenu::menuWithItem(button, false);
  menu->setAnchor({0, 0});
  menu->setPosition(position);
  addChild(menu, 3, tag);
  // Only a group in the right-hand menu gets a base behind each icon and a number at its upper
  // right corner.
  if (!inColumn) return;
  if (Sprite* base = Sprite::create("gameUI/common/yuanDi.png")) {
    base->setAnchor({0, 0});
    base->setPosition(position);
    addChild(base, 2);
  }
  const Size size = button->getContentSize();
  QNLayout::AddNumForMenuIcon(this, tag, position + Vec2{size.width, size.height}, false);
}

Node* QNButtonCompose::getButton(int tag) const {
  const auto* menu = getChild<QNMenu>(tag);
  return menu ? menu->getQNMenuItem() : nullptr;
}

bool QNButtonCompose::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  close();
  return false;
}

// The second tap of a hasty finger would close what the first has opened.
void QNButtonCompose::menuCallBack(Node* button) {
  if (std::exchange(used_, true)) return;
  // Closing is put off because `button` is a child of this layer and its tag is still read below.
  scheduleOnce(&QNButtonCompose::close, kStayTime);
  if (QNMainScene* scene = QNMainScene::get()) scene->AllMenuCallBack(button->getTag());
}
