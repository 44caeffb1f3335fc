#pragma once

#include <algorithm>
#include <cstdint>

#include "QNMessageBox.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "support/game/Bag.h"
#include "support/game/Hud.h"

// For tests of what the role buys and spends: a town without open panels, and the role's purse and bag.
template <class Base = PlayTest>
class WithPurse : public WithItems<WithHud<Base>> {
 protected:
  void arrive(const std::function<void(practice::World&)>& prepare = {}) {
    this->enterAdvanced(prepare);
    this->town()->closeAllLayerOnMainScene();  // the day's award
    this->step();
    this->forgetSent();
  }

  static uint32_t gold() { return ownRole::number(ROLE_GOLD); }
  static uint32_t copper() { return ownRole::number(ROLE_COPPER); }
  uint64_t owned(uint32_t propsCfgId) const { return this->model->packageModel->getItemNumById(propsCfgId); }

  void setGold(uint32_t amount) { set(Quen::Msg::ROLE_ATTR_GOLD, int64_t{amount} - gold()); }
  void setCopper(uint32_t amount) { set(Quen::Msg::ROLE_ATTR_COPPER, int64_t{amount} - copper()); }

  // For a preparation: so many cells stay free.
  static void crowdBag(practice::World& world, ptrdiff_t free) {
    while (std::ranges::count(world.things().bag, 0u, &Quen::Msg::PackageCell::itemnum) > free) {
      practice::stock(world, Quen::Msg::ITEM_TYPE_EQUIP, 10111, 1);
    }
  }

  // The box in front says so; it is taken away.
  void expectNotice(const char* key) {
    ASSERT_TRUE(this->box()) << "no box says " << key;
    EXPECT_FALSE(this->text(key).empty()) << key;
    EXPECT_TRUE(shows(this->box(), this->text(key))) << key << ", but: " << this->notice();
    this->box()->dismiss();
  }

 private:
  void set(Quen::Msg::ERoleAttrType attribute, int64_t change) {
    this->server.act([=](practice::World& world, practice::Reply& reply) { gain(world, reply, attribute, change); });
    this->run(0.05);
  }
};
