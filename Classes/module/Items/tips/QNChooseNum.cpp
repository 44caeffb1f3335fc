#include "module/Items/tips/QNChooseNum.h"

#include <algorithm>
#include <charconv>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace itemUse;

namespace {

enum Widgets {
  kLayout = 10,
  kIconHolder = 98,
  kTitle = 11001,
  kName = 20001,
  kPrice = 20003,
  kStackLimit = 20005,
  kPrompt = 20006,
  kNumberSample = 20010,  // where the edit box goes
};

constexpr int kPriority = -130;
constexpr uint32_t kRoomForMall = 5;  // free cells

}  // namespace

// --- building

QNChooseNum* QNChooseNum::createOn(Node* parent, int tag, int z) {
  QNChooseNum* dialog = create();
  parent->removeChildByTag(tag);
  parent->addChild(dialog, z, tag);
  return dialog;
}

void QNChooseNum::initData(int packageType, QNCHOOSETYPE chooseType, uint32_t maximum, uint32_t index, uint32_t shopId,
                           uint32_t mask) {
  packageType_ = packageType;
  chooseType_ = chooseType;
  maximum_ = maximum == 0 ? UINT32_MAX : maximum;
  index_ = index;
  shopId_ = shopId;
  if (!load("panelkit/xiaohui.json", Fit::Parent, kLayout)) return remove();
  // Before the buttons, which have the same priority and must be asked first.
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  setButtons({{kCommit, &QNChooseNum::menuCommitCallback},
              {kCancel, &QNChooseNum::remove},
              {kPlus, &QNChooseNum::menuPlusCallback},
              {kMinus, &QNChooseNum::menuReduceCallback}},
             kPriority);
  placeBesideParent();
  findItem(mask);
  showItem();
  addEditBox();

  const bool isWholeStack = packageType == PACKAGE_MYSTERY_SHOP;
  setShown(kMinus, !isWholeStack && !(isDrop() && maximum == 1));
  choose(isWholeStack || isDrop() ? maximum : 1);
}

void QNChooseNum::findItem(uint32_t mask) {
  if (isMall()) {
    item_.kind = static_cast<int>(mask);
    item_.cfgId = shopId_;
  } else {
    item_ = PickedItem::at(index_, packageType_, mask, shopId_);
  }
  const QNTextReader* row = item_.getRow();
  price_ = row ? row->getUInt(chooseType_ == CHOOSE_BUY ? "buy_price" : "sell_price") : 0;
  if (isMall()) price_ = MarketModel::getInstance()->getClickItemPrice();
}

void QNChooseNum::showItem() {
  const bool sells = chooseType_ == CHOOSE_SELL;
  setText(kTitle, say(isDrop() ? "commit_drop" : sells ? "commit_sale" : "commit_buy"));
  setText(kPrompt, say(isDrop() ? "drop_num" : sells ? "sell nums" : "buy nums"));
  const QNTextReader* row = item_.getRow();
  Sprite* icon = row ? QNQualityIcon::CreateIconWithQualityByID(item_.cfgId, item_.kind) : nullptr;
  if (!icon) return;
  icon->setScale(QNAward::kSmall);
  put(kIconHolder, icon, kIconHolder + 1);
  setText(kName, row->getString("name"));
  setNumber(kPrice, price_);
  setText(kStackLimit, row->getCStrWithDefault("max_num_pile", "1"));
}

void QNChooseNum::addEditBox() {
  setShown(kNumberSample, false);
  EditBox* box = QNParts::editBox(this, "gameUI/login/nicename_box.png", {70, 35}, 11,
                                  {{205, 120}, QNParts::kMiddle, 1, kEditBox});
  box->setFontSize(20);
  box->setFontColor(colors::kCream);
  box->setPlaceholder(say("inputNum"));
  box->setEvents(this);
  box->setTouchPriority(kPriority - 1);
}

// Left of its parent or right of it, where there is room; the mall has it in its middle.
void QNChooseNum::placeBesideParent() {
  const Node* parent = getParent();
  if (!parent) return;
  if (isMall()) return QNLayout::setMidByAnchorPoint(this);
  const float rate = QNLayout::getRate();
  const float left = parent->toWindow({0, 0}).x / rate;
  const float room = Director::get().getWindowSize().width / rate - left;
  const float width = getContentSize().width;
  setPosition(left > width ? -width : std::min(parent->getContentSize().width, room - width), 0);
}

bool QNChooseNum::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  remove();
  return false;
}

// --- the number

void QNChooseNum::onEditEnded(EditBox* box) {
  const std::string& typed = box->getText();
  uint64_t number = 0;
  const auto result = std::from_chars(typed.data(), typed.data() + typed.size(), number);
  choose(result.ec == std::errc::result_out_of_range ? UINT64_MAX : number);
}

void QNChooseNum::choose(uint64_t number) {
  chosen_ = static_cast<uint32_t>(std::clamp<uint64_t>(number, 1, maximum_));
  updateNum();
}

void QNChooseNum::updateNum() {
  if (auto* box = getChild<EditBox>(kEditBox)) box->setText(std::to_string(chosen_));
}

// --- doing it

void QNChooseNum::menuCommitCallback() {
  if (packageType_ == PACKAGE_NPC_SHOP || packageType_ == PACKAGE_MYSTERY_SHOP) return buyInShop();
  if (isMall()) return buyInMall();
  const bool sellsFromDepot = packageType_ == PACKAGE_DEPOT && chooseType_ == CHOOSE_SELL;
  if (packageType_ == PACKAGE_FAST_SALE || sellsFromDepot) return;
  const GridItemData* item = item_.find();
  if (!item) return finish();
  // The question may outlive the dialog: a touch on it is one outside.
  const auto giveAway = [picked = item_, sells = chooseType_ == CHOOSE_SELL && packageType_ == PACKAGE_BAG,
                         count = chosen_, done = Callback<>(this, &QNChooseNum::finish)] {
    if (sells) {
      items().saleItemsOnTips(picked.index, picked.packageType, picked.mask, count);
    } else {
      items().dropItems(picked.packageType, static_cast<uint32_t>(picked.find()->cellIndex), count);
    }
    done();
  };
  confirmGemLoss(item_, item->hasGem(), giveAway);
}

// The tips that opened it have done their work too.
void QNChooseNum::finish() {
  if (chooseType_ == CHOOSE_DROP_DRAGGED || !getParent()) return remove();
  getParent()->removeFromParent();
}

void QNChooseNum::buyInShop() {
  if (ownRole::number(ROLE_COPPER) < price_) return offerCopper();
  const bool isStillOffered = item_.cfgId != 0 && PickedItem::at(index_, packageType_, 0, shopId_).cfgId == item_.cfgId;
  if (isStillOffered && packageType_ == PACKAGE_NPC_SHOP) {
    items().buyItemsFromNPCShop(shopId_, item_.kind, item_.cfgId, chosen_);
  } else if (isStillOffered) {
    items().buyItemsFromMysteryShop(shopId_, item_.kind, item_.cfgId, index_);
  }
  remove();
}

void QNChooseNum::buyInMall() {
  const Ptr<QNChooseNum> self(this);
  remove();
  QNMainScene* scene = QNMainScene::get();
  const bool isPoor = ownRole::number(ROLE_GOLD) < uint64_t{price_} * chosen_;
  if (!isPoor && !items().bagIsFull(kRoomForMall)) {
    const MarketModel& mall = *MarketModel::getInstance();
    return packageType_ == kMallSpecialOffer ? mall.reqBuySpe(chosen_) : mall.reqBuy(chosen_);
  }
  QNMessageBox* box = QNParts::tipsBox(scene, say(isPoor ? "isCharge" : "bag full"));
  if (!box) return;
  if (isPoor) {
    const auto recharge = [scene] {
      scene->closeViewerByTag(panelTags::kMarket);  // it would take the touches of the panel over it
      scene->openPayCharge();
    };
    box->setYesNoCallback({scene, recharge}, {});
    box->setYesNoButtonText(say("yes"), say("no"));
  }
}
