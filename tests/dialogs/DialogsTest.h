#pragma once

#include <vector>

#include "QNMessageBox.h"
#include "engine/base/Clock.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNPanel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "support/PanelTest.h"
#include "support/game/Looking.h"

// Base of tests of the dialogs that many features share: a role is logged in and knows what the test tells it.
class DialogsTest : public PanelTest {
 protected:
  static constexpr uint64_t kRole = 900001;
  static constexpr uint32_t kPill = 2001;  // costs 10 gold

  explicit DialogsTest(engine::Size window = {1280, 720}) : PanelTest(window) {
    model->initResThreadLoading();
    model->setRoleId(kRole);
    model->initSelectedRole();
    setRole(100, 5000);
    setBag(20, 0);
  }

  void setRole(uint32_t gold, uint32_t copper, uint32_t level = 3, uint32_t exp = 0) {
    Quen::Msg::SvrMsg message;
    message.mutable_msghead()->set_msgid(Quen::Msg::CS_MSG_QRY_ROLE);
    Quen::Msg::RoleQryRsp& role = *message.mutable_msgbody()->mutable_roleqry();
    role.set_roleid(kRole);
    role.set_level(level);
    role.set_exp(exp);
    role.set_job(1);
    role.set_sex(1);
    role.set_gold(gold);
    role.set_copper(copper);
    model->getPropertyInstance()->process(CCSvrMsg(message));
  }

  // A bag with so many empty cells and, before them, the pills.
  void setBag(uint32_t emptyCells, uint32_t pills) {
    Quen::Msg::SvrMsg message;
    message.mutable_msghead()->set_msgid(Quen::Msg::CS_MSG_ALL_CELLS_QRY);
    Quen::Msg::AllCellsQryRsp& all = *message.mutable_msgbody()->mutable_allcellsqry();
    all.set_packagetype(Quen::Msg::PACKAGE_TYPE_BAG);
    for (uint32_t i = 0; i <= emptyCells; ++i) all.add_cell()->set_cellindex(i);
    if (pills > 0) {
      Quen::Msg::PackageCell& cell = *all.mutable_cell(0);
      cell.set_itemnum(pills);
      cell.mutable_item()->set_itemtype(Quen::Msg::ITEM_TYPE_PROPS);
      cell.mutable_item()->mutable_props()->set_confid(kPill);
    }
    model->packageModel->packageMsgProcess(CCSvrMsg(message));
  }

  // A panel on the board, at rest.
  template <class Panel>
  Panel* show(Panel* panel) {
    if (panel) panel->showOn(board, kPanelTag);
    run(0.4);
    return panel;
  }

  // The button, then time for what it sets going.
  void tapButton(const engine::Node* button) {
    tap(button);
    run(0.5);
  }
  void tapButton(const QNPanel* panel, int tag) {
    const auto* menu = findFirst<QNUIEdit>(panel)->find<QNMenu>(tag);
    ASSERT_TRUE(menu) << tag;
    tapButton(menu->getQNMenuItem());
  }
  void answer(const QNMessageBox* box, int tag) {
    run(0.4);
    const auto* menu = box->getChild<QNMenu>(tag);
    ASSERT_TRUE(menu) << tag;
    tapButton(menu->getQNMenuItem());
  }

  // The box that is open on a node; null: none.
  static QNMessageBox* boxOn(const engine::Node* node) {
    for (const engine::Ptr<engine::Node>& child : node->getChildren()) {
      if (auto* box = dynamic_cast<QNMessageBox*>(child.get())) return box;
    }
    return nullptr;
  }
  static std::string textOf(const QNMessageBox* box) {
    return box ? box->getChild<engine::Label>(QNMessageBox::kText)->getText() : "";
  }

  static constexpr int kPanelTag = 42;
};

struct Counter : engine::Ref {
  void call() { ++calls; }
  int calls = 0;
};
