/*
 * Lends a test fixture the means to open windows directly, with the role's data ready for them.
 * The base must supply a model, a practice server and a town, since the helpers reach all of them
 * through this. lookAtTwin() has to run before a window that shows another player is created.
 */
#pragma once

#include "PanelTags.h"
#include "module/common/panel/QNPanel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "practice/server/Others.h"
#include "support/game/Bag.h"

// Opens by code what no button of this edition opens.
template <class Base>
class WithUnopened : public WithItems<Base> {
 protected:
  static constexpr uint32_t kSkill = 629001;  // its next level costs 800

  QNRolePropertyMgr& roles() const { return *this->model->getPropertyInstance(); }
  PetsMgr& pets() const { return *this->model->getPetsMgr(); }

  void learnSkills() {
    for (const uint32_t skill : {kSkill, 13001u}) roles().updateASkill(this->kRole, skill);
  }

  template <class Window>
  Window* open(Window* window) {
    // A null window, from a create() that refused, is passed on so that the test can assert on it.
    if (!window) return nullptr;
    QNLayout::childLayerAutoScale(window);
    QNLayout::AddLayerSetMidAndPop(this->town(), window, panelTags::kLastPanel, QNLayout::kMiddle, QNPanel::kPanelZ - 1,
                                   QNPOP_WINDOW);
    this->skip(0.5);
    return window;
  }

  // At a twin of the advanced role, whose first pet wears nothing. The town's own board stays closed.
  void lookAtTwin() {
    this->server.change([](practice::World& world) {
      Quen::Msg::RoleQryRsp& twin = world.roles.others.front();
      twin.set_rolename("云中鹤");
      practice::Things things = world.things();
      things.worn = {{twin.roleid(), things.worn[world.roles.playing]}};
      for (practice::Pet& pet : things.pets) {
        // Moves the copied pets to ids of their own; the unit must carry the same new id as its
        // pet.
        pet.info.set_mid(pet.info.mid() + 1'000'000);
        pet.unit.set_roleid(pet.info.mid());
      }
      world.belongings[twin.roleid()] = things;
    });
    engine::Node* scene = this->town();
    // Without a main scene the answer fills the data but opens no board. The scene must be put
    // back afterwards.
    this->model->setMainScene(nullptr);
    roles().reqOtherPlayerInfo("云中鹤");
    this->run(0.1);
    this->model->setMainScene(scene);
  }
};
