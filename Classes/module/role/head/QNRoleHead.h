#pragma once

#include <string>

#include "engine/scene/Node.h"
#include "module/role/data/QNListener.h"

class QNMenu;
namespace engine {
class Label;
class MenuItemSprite;
class ProgressBar;
}  // namespace engine

namespace Quen {

// The upper left corner of the HUD: the role's portrait and level, its gold and copper, and its stamina with a button
// to buy more.
class QNRoleHead : public engine::Node, public QNListener {
 public:
  enum Tags {
    kStaminaBar = 5,
    kStaminaText = 6,
    kGold = 7,
    kCopper = 8,
    kLevelText = 9,
    kMenu = 666,
    kPortrait = 11,  // this and the next are in the menu
    kBuyStamina = 12,
    kGuide = 0xffff,
  };
  static constexpr uint32_t kFullStamina = 200;

  static QNRoleHead* create(engine::Callback<> onPortrait);
  bool init(engine::Callback<> onPortrait);
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

  bool canBuyTiLi();  // asks the player; false when the stamina is full or its price not known
  void BuyTiLI();
  void addGuideBuyTili();

 private:
  void addStamina();
  void addMoney();
  void addButtons(engine::Callback<> onPortrait);
  void refresh();
  void showPortrait();

  engine::ProgressBar* staminaBar_ = nullptr;  // children; the bar may be missing
  engine::Label* staminaText_ = nullptr;
  engine::Label* levelText_ = nullptr;
  engine::MenuItemSprite* portrait_ = nullptr;
  std::string portraitFrame_;
};

}  // namespace Quen
