#pragma once

#include "module/common/panel/QNPanel.h"

// The settings: how loud music and sounds are, another account, deleting the role, leaving the game.
class QNSetup : public QNPanel {
 public:
  static constexpr int kLayoutTag = 10;
  static constexpr int kMusicSlider = 137;
  static constexpr int kSfxSlider = 138;
  static constexpr int kCloseButton = 12001;
  static constexpr int kAccountButton = 12002;
  static constexpr int kDeleteButton = 12003;
  static constexpr int kLeaveButton = 12004;
  static constexpr int kBoxTag = 65535;  // the question, on the main scene

  static QNSetup* create() { return engine::makeInit<QNSetup>(); }
  bool init();
  void onExit() override;

  // A layout's sliders take no touches, so the panel moves them itself.
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override;

 private:
  void slideTo(engine::Vec2 windowPoint);
  void letGo();  // remembers the volume

  void sweepFirst();  // leads to the offline sweep instead of logging out
  void switchAccount();
  void askToDelete();
  void leaveGame();
  void reqRoleLogout();
  void reqDeleteRole();

  engine::SliderWidget* held_ = nullptr;  // a part of the layout
};
