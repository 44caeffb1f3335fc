#pragma once

#include "module/common/panel/QNPanel.h"

class QNMissionListView;

// The task panel: tabs for the kinds of tasks and for those that the role has or may take, their list, and the details
// of one. It shows the lists as they were when a tab was last chosen.
class QNMissionTypeContainer : public QNPanel {
 public:
  enum Tags { kMenu = 10000, kList };
  enum Tabs { kAllTab = 0, kLastTypeTab = 5, kAcceptedTab = 10, kAcceptableTab };  // a type's tab has its number

  static QNMissionTypeContainer* create() { return engine::makeInit<QNMissionTypeContainer>(); }
  bool init();
  void initData();

 private:
  void addTabs();
  void chooseTab(engine::Node* tab);

  bool acceptableShown_ = false;
  int typeFilter_ = kAllTab;
  QNMissionListView* list_ = nullptr;  // a child
};
