#pragma once

#include "module/common/panel/QNPanel.h"

class QNPTController;
class QNTextReader;

// The occult sciences' panel: for each of the six its level, what it adds, what the next level costs, and the button
// that raises it.
class QNOccultSciences : public QNPanel {
 public:
  enum Tags {
    kClose = 12001,
    kFirstSkill = 12011,
    kFirstUpgrade = 12021,
    kFirstText = 20001,  // three for each slot: level, bonus, cost
    kFirstCurrency = 20040,
    kPotential = 20576,
    kFirstCover = 20823,
  };

  static QNOccultSciences* create() { return engine::makeInit<QNOccultSciences>(); }
  QNOccultSciences();
  ~QNOccultSciences() override;
  bool init();
  void onEnter() override;
  void onExit() override;

  void begainGuide();  // to the first science's button

 private:
  const QNTextReader* findRow(int slot) const;  // null while it isn't learnt
  void updateLayer();
  void showSlot(int slot);
  void changePotentialValue();
  void upgrade(int button);
  void rest() {}  // the sciences' pictures are buttons that do nothing

  engine::Ptr<QNPTController> table_;
};
