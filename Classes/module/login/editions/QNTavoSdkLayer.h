#pragma once

#include <cstdint>

#include "module/login/editions/QNEditionScreen.h"

class CCSvrMsg;

// The login screen of the Tavo edition. It shows the channel's own login, watches until that knows the player, and has
// the game server check them. Nothing in this edition opens it.
class QNTavoSdkLayer : public QNEditionScreen {
 public:
  static engine::Scene* scene() { return sceneOf<QNTavoSdkLayer>(); }
  static QNTavoSdkLayer* create() { return engine::makeInit<QNTavoSdkLayer>(); }  // null without a game server
  bool init();
  void update(float seconds) override;

  void reqCheckNotify() const;  // asks for the result again

 private:
  void checkValue();
  static void reqCheckLogin(const std::string& openId, const std::string& session);
  void processMsg(const CCSvrMsg& message);

  uint32_t playerId_ = 0;
};
