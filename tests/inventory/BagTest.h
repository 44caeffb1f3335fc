#pragma once

#include "module/Items/inventory/QNPackageModel.h"
#include "support/ManagerTest.h"

// The bag with a server that says only what the test lets it say: it starts unknown.
class BagTest : public ManagerTest {
 protected:
  static constexpr uint64_t kPet = 77;

  BagTest() {
    for (const int id : {Quen::Msg::CS_MSG_ALL_CELLS_QRY, Quen::Msg::CS_MSG_ARRANGE_PACKAGE}) server.ignore(id);
    logIn(kRole);
    getSent();
    hear({"QNMSG_BAGCHANGE", "QNMSG_AUTOPATH", "QNMSG_EQUIPS_CHANGE"});
  }

  QNPackageModel& bag() const { return *model->packageModel; }

  // A count of 0 means an empty cell, also under the name of what lay there. Equipment's unique ids are the cell's
  // index and 100; props may come without one.
  static void fillCell(Quen::Msg::PackageCell& cell, uint32_t index, int kind, uint32_t cfgId, uint32_t count) {
    cell.set_cellindex(index);
    cell.set_itemnum(count);
    if (cfgId == 0) return;
    Quen::Msg::ItemOverview& item = *cell.mutable_item();
    item.set_itemtype(static_cast<Quen::Msg::EItemType>(kind));
    if (kind == Quen::Msg::ITEM_TYPE_EQUIP) {
      fillEquip(*item.mutable_equip(), cfgId, index + 100);
    } else {
      item.mutable_props()->set_confid(cfgId);
    }
  }
  static void fillEquip(Quen::Msg::EquipDetail& equip, uint32_t cfgId, uint64_t uniqueId, uint32_t improved = 0) {
    equip.set_confid(cfgId);
    equip.set_instid(uniqueId);
    equip.set_improvelevel(improved);
    equip.set_compoundpoint(0);
  }

  struct Stack {
    uint32_t cell;
    int kind;  // 1 equipment, 2 props
    uint32_t cfgId;
    uint32_t count;
  };
  // All cells of the bag: these and empty ones.
  void receiveBag(uint32_t cells, const std::vector<Stack>& stacks) {
    receive(Quen::Msg::CS_MSG_ALL_CELLS_QRY, [&](Quen::Msg::SvrMsgBody& body) {
      Quen::Msg::AllCellsQryRsp& all = *body.mutable_allcellsqry();
      all.set_packagetype(Quen::Msg::PACKAGE_TYPE_BAG);
      for (uint32_t i = 0; i < cells; ++i) fillCell(*all.add_cell(), i, 2, 0, 0);
      for (const Stack& one : stacks) fillCell(*all.mutable_cell(one.cell), one.cell, one.kind, one.cfgId, one.count);
    });
  }
  void receiveChanges(const std::vector<Stack>& stacks) {
    receive(Quen::Msg::CS_MSG_CELLS_UPDATE, [&](Quen::Msg::SvrMsgBody& body) {
      Quen::Msg::CellsUpdateNotify& news = *body.mutable_cellsupdate();
      news.set_roleid(kRole);
      news.set_putitemtopackagetype(Quen::Msg::PUT_TO_PACKAGE_TYPE_1);
      for (const Stack& one : stacks) fillCell(*news.add_updatedbagcell(), one.cell, one.kind, one.cfgId, one.count);
    });
  }
  void receivePets(const std::vector<uint64_t>& ids) {
    receive(Quen::Msg::CS_MSG_SYNC_PET_LIST, [&](Quen::Msg::SvrMsgBody& body) {
      body.mutable_petlist();
      for (const uint64_t id : ids) {
        Quen::Msg::PetInfo& pet = *body.mutable_petlist()->add_pets();
        pet.set_mid(id);
        pet.set_mconfid(111);
        pet.set_mlevel(1);
        pet.set_mcomposedegree(0);
        pet.set_mstartlevel(0);
      }
    });
  }
  // The unique id is the master's and the slot.
  void receiveEquip(uint64_t master, int slot, uint32_t cfgId, uint32_t improved = 0, uint32_t count = 1) {
    receive(Quen::Msg::CS_MSG_EQUIP_UPDATE, [&](Quen::Msg::SvrMsgBody& body) {
      Quen::Msg::EquipUpdateNotify& news = *body.mutable_equipupdate();
      news.set_masterid(master);
      news.set_equiptype(static_cast<Quen::Msg::EEquipType>(slot));
      news.set_itemnum(count);
      fillEquip(*news.mutable_item(), cfgId, master * 10 + static_cast<uint64_t>(slot), improved);
    });
  }

  // The occupied cells as the bag page shows them.
  std::vector<int32_t> getShown(uint32_t mask = 0) const {
    std::vector<int32_t> cells;
    while (const GridItemData* cell =
               bag().getItemDataByIndexAndType(static_cast<uint32_t>(cells.size()), PACKAGE_BAG_ITEMS, mask)) {
      cells.push_back(cell->cellIndex);
    }
    return cells;
  }
};
