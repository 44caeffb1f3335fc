#pragma once

#include <cstdint>
#include <vector>

#include "module/common/lists/QNTableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/role/pets/QNPets.h"

class QNXianyuanNoRecruitPetInfoLayer;
class QNXianyuanRecruitPetInfoLayer;

// The book of pets. Its first page has the own ones, which are fed to gain stars; then comes a page for each job with
// all pets of it, to be recruited or dismissed. A page keeps its order while it is open.
class QNXianyuanlu : public QNPanel, public QNTableViewDataSource, public QNTableViewDelegate {
 public:
  enum Buttons { kClose = 12001, kOwnPage = 12003, kFirstJobPage = 12004, kLastPage = 12007 };
  enum Children { kLayout = 13001, kTable = 13002, kOwnPane = 14000, kFavourPane = 14001 };
  enum Actions { kCompose = 15000, kRecruit = 15001, kDismiss = 15002 };  // children too; one shows at a time

  static QNXianyuanlu* create(int page) { return engine::makeInit<QNXianyuanlu>(page); }
  bool init(int page);
  void onEnter() override;
  void onExit() override;

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;

 private:
  bool addActionButtons();
  int beginFirstLesson(int page);  // answers the page for it
  void beginGuides();
  void scrollToFirstPet();
  QNMenuItem* getAction(int tag) const;

  // --- what it shows
  void updateDataByTag(int page);
  void fillList();
  void renewCards();
  void setMenuHighlight();
  QNTableViewCell* createCell(engine::TableView* table, int index) override;
  void fillCell(QNTableViewCell* cell, int index) override;
  void onCellChosen(engine::TableView* table, int index) override;
  void guideToRecruiting();
  void select(int index);
  void updateDetails();
  void updateRecruitPetInfo();
  void updateNoRecruitInfo();
  void setBtnVisible(int action);
  const Quen::QNPets* getSelected() const;  // null for a placeholder
  bool isFirstPetSelected() const;

  // --- what the player does
  void reqAddCompose();
  void lianxianAni();  // a light rises over the chosen card
  void lookForFeeding();
  void updateComposeDegree();
  void reqRecruitPet();
  void updateAfterRecruit();
  void recruitPetCallBack();
  void reqByePet();
  void yesCallBack(uint32_t cfgId);

  std::vector<Quen::QNPets> list_;
  int page_ = 0;
  int selected_ = 0;
  uint32_t invited_ = 0;                // the pet that the server was asked for
  bool isFeeding_ = false;              // an egg is on its way
  bool isGuided_ = false;               // it was opened for the first pet
  engine::TableView* table_ = nullptr;  // children
  QNXianyuanRecruitPetInfoLayer* ownPane_ = nullptr;
  QNXianyuanNoRecruitPetInfoLayer* favourPane_ = nullptr;
};
