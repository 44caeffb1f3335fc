#pragma once

#include <cstdint>
#include <string>

#include "News.h"
#include "engine/draw/Label.h"
#include "module/viewer/QNTipsAutoSize.h"

enum QN_PROPERTY_TYPE { PROPERTY_GOLD = 1, PROPERTY_COPPER = 2 };
// How an amount is written: in full, in whole ten-thousands, or in ten-thousands with one digit behind the point.
enum QN_COUT_TYPE { COUNT_FULL = 0, COUNT_WHOLE = 1, COUNT_POINT = 2 };

// Shows how much gold or copper the player has, and follows every change. An icon and a colon stand before it on
// request.
class QNGoldAndCopperLayer : public QNTipsAutoSizeHorizontal {
 public:
  static QNGoldAndCopperLayer* create(QN_PROPERTY_TYPE property, bool colon, QN_COUT_TYPE countType, bool icon);
  bool init(QN_PROPERTY_TYPE property, bool colon, QN_COUT_TYPE countType, bool icon);
  void onEnter() override;
  void onExit() override;

  void setFontSize(float size);
  void setFontName(const std::string& font);
  void setFontColor(engine::Color3 color);  // of the amount
  void setShadow(bool on);                  // needs a colon
  void setRoom(float width);                // a wider amount is written smaller; 0: no limit
  void setCoutType(QN_COUT_TYPE type) { countType_ = type; }
  QN_COUT_TYPE getCountType() const { return countType_; }

  static std::string getWithFormat(uint64_t amount, QN_COUT_TYPE type = COUNT_POINT);

 private:
  const char* notification() const { return property_ == PROPERTY_GOLD ? news::kGold : news::kCopper; }
  uint32_t getAmount() const;
  void refresh();
  void updateUI();

  QN_PROPERTY_TYPE property_ = PROPERTY_GOLD;
  QN_COUT_TYPE countType_ = COUNT_FULL;
  float fontSize_ = 20;
  float room_ = 0;
  std::string font_;
  bool shadow_ = false;
  engine::Ptr<engine::Label> colon_;  // children, unless somebody has removed them
  engine::Ptr<engine::Label> amount_;
};
