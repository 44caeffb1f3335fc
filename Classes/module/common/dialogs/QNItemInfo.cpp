/*
 * Shows the name of an item and how many the player has, with a button to use it or one to buy it.
 * The number is read once, in init, so an open panel doesn't follow later changes in the bag. Both
 * buttons end by removing the panel.
 */
#include "module/common/dialogs/QNItemInfo.h"

#include <utility>

#include "Hub.h"
#include "module/Farm/QNTree.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/newGuide/GuidePointer.h"
#include "module/viewer/QNMarketDialog.h"

namespace {

constexpr GuidePointer kUsePointers[] = {{826, 16010, false}, {828, 16014, false}};

}  // namespace

QNItemInfo* QNItemInfo::create(uint32_t itemId, engine::Callback<> onUse) {
  return engine::makeInit<QNItemInfo>(itemId, std::move(onUse));
}

bool QNItemInfo::init(uint32_t itemId, engine::Callback<> onUse) {
  itemId_ = itemId;
  onUse_ = std::move(onUse);
  if (!load("panelkit/iteminfo.json", Fit::Parent, kLayoutTag)) return false;
  setButtons({
      {kCloseButton, &QNItemInfo::remove},
      {kUseButton, &QNItemInfo::use},
      {kBuyButton, &QNItemInfo::buy},
  });
  if (!setModal(80, kCloseButton)) return false;
  const uint32_t owned = items().getItemNums(itemId);
  setText(kTitle, items().getItemNameById(Quen::Msg::ITEM_TYPE_PROPS, itemId));
  setNumber(kCount, owned);
  // Hides the button that doesn't fit: with 3 owned the buy button goes, with 0 the use button.
  setShown(owned > 0 ? kBuyButton : kUseButton, false);
  for (const GuidePointer& pointer : kUsePointers) pointer.showIfBegun(this, getButton(kUseButton));
  return true;
}

void QNItemInfo::setDescribe(const std::string& first, const std::string& second) {
  setText(kFirstText, first);
  setText(kSecondText, second);
}

// The parent must be asked for before remove, which detaches the panel. The cast gives null unless
// the panel hangs directly on a QNTree, and then no guide step follows.
void QNItemInfo::use() {
  onUse_();
  for (const GuidePointer& pointer : kUsePointers) pointer.hide(this);
  if (auto* tree = dynamic_cast<QNTree*>(getParent())) tree->guideAfterPopup();
  remove();
}

void QNItemInfo::buy() {
  // The offer gets the parent and not this panel, which goes away right after.
  hub().marketDialog->offerItem(itemId_, getParent(), true, false);
  remove();
}
