#pragma once

#include "module/common/panel/QNPanel.h"

// The choice of a girl to escort: six heads, and of the chosen one the picture, what she asks and what she gives. Its
// buttons lead on to the road, with her or to rob others.
class QNEscortGirl : public QNPanel {
 public:
  enum Tags {
    kPortrait = 140,
    kFirstAwardIcon = 150,
    kLayout = 200,
    kChosenFrame = 800,  // on a girl's widget, like the next two
    kHead,
    kName,
    kPicture,  // on the portrait's widget
    kIcon,     // on an award's
    kClose = 12002,
    kRob = 12003,
    kEscort = 12004,
    kLevelNeeded = 20001,
    kTerms = 20002,
    kFirstAwardName = 20003,
    kFirstAwardCount = 20006,
  };
  static int getTagByGirlIndex(int girl);  // of her widget; 0 for none

  static QNEscortGirl* create() { return engine::makeInit<QNEscortGirl>(); }
  bool init();
  void update(float seconds) override;
  bool onTouchBegan(const engine::Touch& touch) override;

  void changeView(int ownGirl);  // gives way to the road; 0: only to rob

 private:
  void initGrilInfo();
  void ChooseGirl(int girl);
  void showAwards();

  void escort();
  void rob();

  int chosen_ = 0;
};
