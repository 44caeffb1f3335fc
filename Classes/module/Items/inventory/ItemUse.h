#pragma once

#include <cstdint>

#include "engine/base/Callback.h"
#include "module/Items/inventory/PickedItem.h"

// What happens when the player uses an item of the bag, from wherever: the checks, the notices and the request.
namespace itemUse {

// A grid allows more pets than the bag, and doesn't check books. The tips count as the bag.
enum class From { Grid, Bag };

// True when it was used up; a gift package only shows what is in it.
bool useProps(const PickedItem& item, From from);
void openGift(const GridItemData& gift);
// Refuses what is for another job, and asks first when the piece that it replaces has gems.
void putOn(const PickedItem& item, uint64_t masterId, engine::Callback<> onSent = {});
// Runs the action: with `hasGem` only after the player has agreed to lose the gems, and if the item is still there.
void confirmGemLoss(const PickedItem& item, bool hasGem, engine::Callback<> action);

// --- what all item panels need
bool isFeatureOpen(uint32_t guide);  // the story has come past the guide to it
void offerCopper();                  // there is too little: the way to the mall

inline constexpr uint32_t kSmeltGuide = 332;

}  // namespace itemUse
