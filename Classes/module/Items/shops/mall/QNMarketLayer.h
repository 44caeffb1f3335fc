#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"
#include "module/common/panel/UnderFinger.h"
#include "pb/package.pb.h"

class CCSvrMsg;

// The mall: four stores that take gold, a tab each, and beside them a special and a limited offer. A store's list is
// asked for once a day and kept until the role leaves; the server pushes the offers while it knows the player inside.
class QNMarketLayer : public QNPanel {
 public:
  enum Buttons { kClose = 12001, kFirstTab = 12003, kBuySpecial = 12007, kBuyLimited = 12008, kRecharge = 12009 };
  enum Children { kList = 99, kLayout = 500, kDialog = 600, kGold = 999 };
  static constexpr int kStores = 4;

  static QNMarketLayer* create() { return engine::makeInit<QNMarketLayer>(); }
  ~QNMarketLayer() override;
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

  static void renewPrices();  // a new day may bring others
  int getStoreType() const { return store_; }
  void askHowMany(bool isSpecialOffer);  // of the goods that `MarketModel` holds

 private:
  struct OfferTags;

  void processMsg(CCSvrMsg& message);
  void switchTypeCallback(int tab);
  void setMenuStatus();
  void reqMarketListByType() const;
  void keepList(CCSvrMsg& message);
  void showList(const Quen::Msg::MallStoreItemRsp& goods);
  void updateGoldNum();

  template <class Offer>
  void showOffer(const Offer& offer, const OfferTags& tags);
  void refreshSpeInfo(const Quen::Msg::MallSpeStatInfo& offer);
  void refreshLimmiteInfo(const Quen::Msg::MallLimitStatInfo& offer);
  void awaitNextOffers();
  static void reqEnterMarket();
  static void reqExitMarket();
  void menuBuyCallBack();  // of the special offer
  void reqBuyLimmite();
  void chargeCallback();

  int store_ = 0;
  uint32_t wanted_ = 0;  // the item that the player came for, until its store has been shown
  Quen::Msg::MallSpeStatInfo special_;
  Quen::Msg::MallLimitStatInfo limited_;
  UnderFinger limitedDeal_;   // it is bought without a question
  int64_t nextOffersAt_ = 0;  // 0: nobody knows
};
