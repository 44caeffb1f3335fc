/*
 * Turns a shortage into a visit to the mall. `showDialog` checks the request and keeps it in the
 * fields; then either a box asks, or the yes path runs at once. That path reads the fields back,
 * hands them to the shared `MarketModel` and has the main scene open the store.
 */
#include "module/viewer/QNMarketDialog.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/common/panel/QNParts.h"

QNMarketDialog::~QNMarketDialog() { MarketModel::releaseRes(); }

void QNMarketDialog::showDialog(const std::string& text, int storeType, uint32_t itemId, engine::Node* parent,
                                bool closeAll, bool direct) {
  // The store number is checked here because the yes path casts it to the enum without another
  // look. A parent is required even with `direct`, where no box is opened.
  if (QNModel::breakIf(!parent || !Quen::Msg::EMall_Stroe_Type_IsValid(storeType))) return;
  store_ = storeType;
  itemId_ = itemId;
  closeAll_ = closeAll;
  if (direct) return dialogYesCallback();

  QNMessageBox* box = QNParts::tipsBox(parent, text);
  if (!box) return;
  box->setYesNoCallback({this, &QNMarketDialog::dialogYesCallback}, {this, &QNMarketDialog::dialogNoCallback});
  box->setYesNoButtonText(say("goBuy"), say("cancel"));
}

void QNMarketDialog::offerCopper(engine::Node* parent, bool closeAll, bool direct) {
  showDialog(say("lessCoin"), kSuppliesStore, kCopperItem, parent, closeAll, direct);
}

void QNMarketDialog::offerItem(uint32_t itemId, engine::Node* parent, bool closeAll, bool direct) {
  showDialog(say("lessItem"), kSuppliesStore, itemId, parent, closeAll, direct);
}

void QNMarketDialog::dialogYesCallback() {
  QNMainScene* scene = QNMainScene::get();
  if (QNModel::breakIf(!scene)) return;
  // The panels are closed before the mall opens, so that the closing can't catch the mall as well.
  if (closeAll_) scene->closeAllLayerOnMainScene();
  MarketModel& market = *MarketModel::getInstance();
  // `enterMarket` is given only the store. The wanted item travels through the model, which
  // therefore has to be filled first.
  market.setbOpen(true);
  market.setShopType(static_cast<Quen::Msg::EMall_Stroe_Type>(store_));
  market.setItemId(itemId_);
  scene->enterMarket(static_cast<uint32_t>(store_));
}

void QNMarketDialog::dialogNoCallback() { MarketModel::getInstance()->setbOpen(false); }
