/*
 * Shared base for the gift tests: it reads item counts, money and icon badges from the client's
 * own data, and gets past the boxes that follow a reward. Both box helpers let time pass, so a
 * test should take its "before" values ahead of them.
 */
#pragma once

#include "engine/ui/TableView.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/handlers/Gifts.h"
#include "support/game/Bag.h"
#include "support/game/Story.h"

class GiftsTest : public WithItems<WithStory<>> {
 protected:
  uint64_t owned(uint32_t itemId) const { return model->packageModel->getItemNumById(itemId); }
  static uint32_t copper() { return ownRole::number(ROLE_COPPER); }
  static uint32_t gold() { return ownRole::number(ROLE_GOLD); }
  int badge(uint32_t buttonTag) const { return model->getMenuManager()->getOnMenuIconNum(buttonTag); }

  static engine::TableView* list() { return panel<engine::TableView>(); }

  void confirmAwards() {
    skip(0.35);
    tapButton(panel<QNCommonAward>(), QNCommonAward::kConfirmButton);
    skip(0.3);
  }
  // Reads the notice and waits until it has gone.
  std::string takeNotice() {
    const std::string said = notice();
    skip(0.35);
    // A box with an OK button has to be answered; one without it is left to go by itself during
    // the wait below.
    if (box() && box()->getChildByTag(QNMessageBox::kOk)) answer(QNMessageBox::kOk);
    await([] { return !box(); }, 4);
    return said;
  }
};
