#pragma once

#include <chrono>
#include <thread>

#include "QNMessageBox.h"
#include "module/payCharge/QNNewPayLayer.h"
#include "module/role/data/OwnRole.h"
#include "support/JavaMachine.h"
#include "support/game/Hud.h"

// A role in the town, with the practice shell's channel and store behind the game.
class RechargeTest : public WithHud<> {
 protected:
  RechargeTest() {
    JavaMachine::start();
    for (const char* name : {"quen.payment", "quen.store", "quen.paid"}) JavaMachine::setProperty(name, "");
  }

  static QNNewPayLayer* shop() { return panel<QNNewPayLayer>(); }
  static engine::TableView* products() { return shop()->getChild<engine::TableView>(QNNewPayLayer::kTable); }

  void order(int product) {
    town()->openPayCharge();
    step();
    tapButton(findFirst<QNMenuItem>(products()->getCell(product)));
  }
  void buy(int product) {
    order(product);
    answer(QNMessageBox::kYes);
  }

  // Java's threads know nothing of the test's clock, which stands meanwhile.
  bool awaitJava(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition() && std::chrono::steady_clock::now() < end) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      step(0);
    }
    step();
    return condition();
  }
  bool awaitSent(int msgId) {
    return awaitJava([&] { return !sent(msgId).empty(); });
  }
};
