#pragma once

#include "pb/item.pb.h"

// Whether an `EItemType` is a thing for the bag, with an id, a row and a quality, rather than money or experience.
constexpr bool isItem(int type) { return type == Quen::Msg::ITEM_TYPE_EQUIP || type == Quen::Msg::ITEM_TYPE_PROPS; }
