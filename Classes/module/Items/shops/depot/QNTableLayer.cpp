/*
 * Lays out a strip of tabs and remembers which one is chosen. A tab's place in the titles is also
 * its tag in the menu, and taps, `setChooseIndex` and the guides all go by that number. Font,
 * colour and icon ids are read while the tabs are built, so later changes don't reach them. A tap
 * first moves the mark and then calls back, so the listener already reads the new index.
 */
#include "module/Items/shops/depot/QNTableLayer.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace engine;

namespace {

constexpr int kPriority = -125;
constexpr int kFirstGuide = 20102;  // on the parent, one for each tab
constexpr float kIconScale = 0.84f;

}  // namespace

void QNTableLayer::setFont(const std::string& font, float size) {
  font_ = font;
  fontSize_ = size;
}

bool QNTableLayer::initData(const std::vector<std::string>& titles, const Look& look, Callback<> onChosen) {
  const auto picture = [&look](const std::string& name) {
    return look.fromFrameCache ? Sprite::createWithFrame(name) : Sprite::create(name);
  };
  // Made only to be measured: its size gives the step between tabs. A missing normal picture is
  // noticed here, before anything has been built.
  const Sprite* sample = picture(look.normal);
  if (QNModel::breakIf(!sample || titles.empty())) return false;
  onChosen_ = std::move(onChosen);
  const Size size = sample->getContentSize();
  const Vec2 step = look.vertical ? Vec2{0, size.height + look.gap} : Vec2{size.width + look.gap, 0};
  // Three tabs 100 wide with a gap of 5 give a step of 105 and a last place of 210, so the strip
  // is 310 wide.
  const Vec2 last = step * static_cast<float>(titles.size() - 1);
  setAnchor({0, 0});
  setContentSize({last.x + size.width, last.y + size.height});

  menu_ = QNMenu::create();
  menu_->setTouchPriority(kPriority);
  QNParts::add(this, menu_, {});
  for (size_t i = 0; i < titles.size(); ++i) {
    // The numbering goes on over the gap: if the second of three titles is empty, the tabs have
    // the tags 0 and 2.
    if (titles[i].empty()) continue;
    auto* tab =
        MenuItemSprite::create(picture(look.normal), picture(look.selected), nullptr, {this, &QNTableLayer::tabTapped});
    const Vec2 way = step * static_cast<float>(i);
    // The y axis points up, so a column is filled from its far end: the first tab stands at
    // `last`, the final one at 0.
    QNParts::add(menu_, tab, {.at = look.vertical ? last - way : way, .tag = static_cast<int>(i)});
    look.showIcons ? addIcon(tab, titles[i], i) : addTitle(tab, titles[i]);
  }
  setChooseIndex(0);
  return true;
}

void QNTableLayer::addTitle(Node* tab, const std::string& title) const {
  Label* label = Label::create(title, font_, fontSize_);
  label->setColor(textColor_);
  label->setShadow(Shadow{.offset = {1, -1}, .opacity = 230});
  QNParts::centre(tab, label, kNoTag, 1);
}

void QNTableLayer::addIcon(Node* tab, const std::string& title, size_t index) const {
  // A tab past the six ids, or with the id 0, keeps its frame and title but gets no icon.
  const uint32_t id = index < iconIds_.size() ? iconIds_[index] : 0;
  const float middle = tab->getContentSize().height / 2;
  Sprite* frame =
      QNParts::picture(tab, "UI/common/littleFrame.png", {.at = {8, middle}, .anchor = QNParts::kLeft, .z = 1});
  Sprite* icon = id != 0 ? QNQualityIcon::CreateIconWithQualityByID(id, Quen::Msg::ITEM_TYPE_EQUIP) : nullptr;
  if (icon) icon->setScale(kIconScale);
  QNParts::centre(frame, icon, kNoTag);
  const Color3 color = items().getColorById(Quen::Msg::ITEM_TYPE_EQUIP, id);
  // The title begins 8 after the frame, or at 8, where the frame would have stood, if its picture
  // is missing.
  const float left = frame ? frame->getBoundingBox().maxX() + 8 : 8;
  QNParts::label(tab, title, {.size = 22, .color = color}, {.at = {left, middle}, .anchor = QNParts::kLeft, .z = 1});
}

void QNTableLayer::setChooseIndex(int index) {
  // An index without a tab, such as that of an empty title, leaves the old choice as it is.
  if (!menu_ || !menu_->getChildByTag(index)) return;
  chosen_ = index;
  for (const Ptr<Node>& child : menu_->getChildren()) {
    auto* tab = static_cast<MenuItem*>(child.get());
    tab->getTag() == index ? tab->selected() : tab->unselected();
  }
}

void QNTableLayer::tabTapped(Node* tab) {
  const bool isAnother = tab->getTag() != chosen_;
  // The marks are set anew even for the tab already chosen, but only a change goes on to the guide
  // and the callback.
  setChooseIndex(tab->getTag());
  if (!isAnother) return;
  // The guide hangs on the parent, not on the strip: choosing tab 1 looks for the tag 20103 there
  // and, if found, reports it as done.
  const auto* guide = getParent()->getChild<QNNewGuideLayer>(kFirstGuide + chosen_);
  if (guide) guides().setNewGuideDone(guide->getGuideId(), true);
  onChosen_();
}
