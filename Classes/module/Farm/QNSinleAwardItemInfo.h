#pragma once

#include "pb/battle.pb.h"

// One award that the player has got: what it is (`EItemType`, and for items which one) and how many.
using QNSinleAwardItemInfo = Quen::Msg::SingleAwardItem;
