/*
 * Fills the pages of the book and turns taps into requests to the server, whose answers come back
 * as news. A tap on a page goes through updateDataByTag(), which fills list_, reloads the cards
 * and selects the first one; select() has updateDetails() refresh the pane and the one action
 * button that fits. The other methods read page_, list_ and selected_, and getSelected() is null
 * when a placeholder is chosen. The observers live from onEnter() to onExit(). Guide pointers are
 * shown and hidden along the way, most of them around the pet kFirstPet.
 */
#include "module/role/pets/QNXianyuanlu.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/GuidePointer.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/pets/QNXianyuanPanes.h"
#include "module/role/pets/QNXianyuanTableCell.h"
#include "module/viewer/QNMarketDialog.h"

using namespace engine;
using Quen::QNPets;

namespace {

constexpr int kCellsInView = 4;  // a shorter list is filled up with placeholders
constexpr size_t kMostPets = 4;

constexpr GuidePointer kToOwnPage{312, 50002}, kToCompose{313, 50004, false}, kToClose{314, 50006, false};
constexpr GuidePointer kToFirstPet{902, 50000, false}, kToRecruit{903, 50000, false};
constexpr int kOwnPageMark = 20013;  // the widget that the guide points at
constexpr uint32_t kFirstPet = 221;
constexpr uint32_t kLineUpReminder = 121;
constexpr int kBlackLayer = 50008;   // behind that reminder; the pointers have the tags before it
constexpr int kBlackLayerZ = 65531;  // the teacher waits behind it
constexpr uint8_t kBlackLayerOpacity = 150;

}  // namespace

// --- opening

bool QNXianyuanlu::init(int page) {
  if (page < kOwnPage || page > kLastPage || !load("panelkit/XianYuanLu.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNXianyuanlu::remove}, {kOwnPage, kLastPage, &QNXianyuanlu::updateDataByTag}});
  table_ = QNParts::add(this, TableView::create({1056, 382}, TableView::Direction::Horizontal),
                        {.at = {144, 245}, .z = 50, .tag = kTable});
  ownPane_ = QNParts::add(this, QNXianyuanRecruitPetInfoLayer::create(), {.at = {121, -4}, .tag = kOwnPane});
  favourPane_ = QNParts::add(this, QNXianyuanNoRecruitPetInfoLayer::create(), {.at = {146, 41}, .tag = kFavourPane});
  if (!ownPane_ || !favourPane_ || !addActionButtons() || !setModal(80, kClose)) return false;
  // The panes and action buttons must exist before a page is chosen below: that ends in
  // updateDetails(), which uses them without a check for null.
  table_->setSource(this);
  table_->setEvents(this);

  updateDataByTag(beginFirstLesson(page));
  beginGuides();
  return true;
}

// The lesson of the first pet comes again until the role has one: it may have been left halfway.
int QNXianyuanlu::beginFirstLesson(int page) {
  // Either the role has no pet and could recruit this one now, or the lesson was begun earlier and
  // she still isn't recruited.
  const bool isAlone = pets().getAllPetConfig().empty() && pets().isCanRecruitPet(kFirstPet);
  const bool hasBegun = kToFirstPet.hasBegun() && !pets().hasRecruit(kFirstPet);
  isGuided_ = isAlone || hasBegun;
  if (!isGuided_) return page;
  guides().setStepIsBegin(kToFirstPet.step);  // for her card, which shows it
  guides().setIsEnd(kToRecruit.step);
  const auto pet = isAlone ? PetsMgr::getPetDataByCfgId(kFirstPet) : std::nullopt;
  // Jobs count from 1 and their pages from kFirstJobPage, so job 1 opens 12004 and job 4 opens
  // 12007.
  return pet ? kFirstJobPage + static_cast<int>(pet->occupation) - 1 : page;
}

bool QNXianyuanlu::addActionButtons() {
  struct Action {
    int tag;
    const char* caption;
    void (QNXianyuanlu::*call)();
  };
  constexpr Action kActions[] = {
      {kCompose, "Pet_optimize", &QNXianyuanlu::reqAddCompose},
      {kRecruit, "Pet_All", &QNXianyuanlu::reqRecruitPet},
      {kDismiss, "Pet_Bye", &QNXianyuanlu::reqByePet},
  };
  for (const auto& [tag, caption, call] : kActions) {
    // All three lie on the same spot, with z 60, 61 and 62; setBtnVisible() leaves just one of
    // them to be seen.
    const QNMenu* menu =
        QNParts::button(this, {.picture = "panelkit/public/gonggonganniu.png", .caption = say(caption), .fontSize = 26},
                        {this, call}, {.at = {1000, 60}, .z = 60 + tag - kCompose, .tag = tag});
    if (!menu) return false;
    menu->getQNMenuItem()->setTextColor({94, 40, 13});
    menu->getQNMenuItem()->closeShadow();
  }
  return true;
}

void QNXianyuanlu::beginGuides() {
  // This has to follow the choice of the page in init(), which selects card 0 and would undo it.
  // The clamp keeps a requested index on a card: with two pets there are four cards, so 7 becomes
  // 3.
  if (page_ == kOwnPage && guides().takePublicFlag(QNNewGuideModel::kPetToRaise)) {
    select(std::clamp(guides().getPublicIntParam(0), 0, countCells(table_) - 1));
    table_->scrollToIndex(selected_);
  }
  setButtonEnabled(kOwnPage, guides().isTaskOpen(kToOwnPage.step, tasks().getCurrentMainMissionID()));
  if (isGuided_) scrollToFirstPet();
  if (!getChildByTag(kToFirstPet.tag)) kToOwnPage.showIfBegun(this, getWidget(kOwnPageMark));  // one lesson at a time
}

// So that it is the last card in view.
void QNXianyuanlu::scrollToFirstPet() {
  const auto first = std::ranges::find(list_, kFirstPet, &QNPets::cfgId);
  if (first == list_.end()) return;
  // The number of cards to push out at the left. With the pet at index 5 it is 5 + 1 - 4 = 2, so
  // the table moves by 2 * 265 = 530; up to index 3 she is in view anyway.
  const auto beyond = static_cast<float>(first - list_.begin() + 1 - kCellsInView);
  if (beyond > 0) table_->setOffset({-QNXianyuanTableCell::kSize.width * beyond, 0});
}

QNMenuItem* QNXianyuanlu::getAction(int tag) const { return getChild<QNMenu>(tag)->getQNMenuItem(); }

void QNXianyuanlu::onEnter() {
  QNPanel::onEnter();
  notifications::observe(news::kPetImproved, {this, &QNXianyuanlu::updateComposeDegree});
  notifications::observe(news::kPetRecruited, {this, &QNXianyuanlu::updateAfterRecruit});
  notifications::observe(news::kPetGone, {this, &QNXianyuanlu::renewCards});
  notifications::observe("PetDataMgr", {this, &QNXianyuanlu::renewCards});  // a new pet may be named by the list alone
  for (const char* name : {news::kBag, news::kAttributes}) {
    notifications::observe(name, {this, &QNXianyuanlu::updateDetails});
  }
}

void QNXianyuanlu::onExit() {
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

// --- pages and cards

void QNXianyuanlu::updateDataByTag(int page) {
  // Set first, since the highlight, the list and the details below all depend on the page.
  page_ = page;
  if (page == kOwnPage) kToOwnPage.hide(this);
  setMenuHighlight();
  fillList();
  table_->scrollToIndex(0);
  select(0);
}

// On the page of the own pets a card's index is that of its pet, also when the tables don't know one of them.
void QNXianyuanlu::fillList() {
  list_.clear();
  if (page_ != kOwnPage) {
    list_ = pets().getPetsByOcc(page_ - kFirstJobPage + 1);
  } else {
    for (const Quen::QNPetsConfig& pet : pets().getAllPetConfig()) {
      // An unknown pet still takes its place with an empty entry. Skipping it would shift the
      // cards after it, and reqAddCompose() would then feed the wrong pet, as it sends the card's
      // index.
      list_.push_back(PetsMgr::getPetDataByCfgId(pet.cfgId).value_or(QNPets{}));
    }
  }
  table_->reload();
}

void QNXianyuanlu::setMenuHighlight() {
  for (int page = kOwnPage; page <= kLastPage; ++page) {
    QNMenu* tab = getMenu(page);
    if (!tab) continue;
    tab->setTouchEffectEnable(false);
    setButtonChosen(page, page == page_);
  }
}

int QNXianyuanlu::countCells(TableView* /*table*/) { return std::max(static_cast<int>(list_.size()), kCellsInView); }
Size QNXianyuanlu::getCellSize(TableView* /*table*/, int /*index*/) { return QNXianyuanTableCell::kSize; }
QNTableViewCell* QNXianyuanlu::createCell(TableView* /*table*/, int /*index*/) { return QNXianyuanTableCell::create(); }

void QNXianyuanlu::fillCell(QNTableViewCell* cell, int index) {
  auto* card = static_cast<QNXianyuanTableCell*>(cell);
  // A card may be filled again for another index, so a pointer it still carries has to come off
  // before anything else, also when it becomes a placeholder.
  if (card->getChildByTag(kToFirstPet.tag + 1)) kToFirstPet.takeBack(this);  // it was hers
  // With two own pets, cards 0 and 1 go on to the list below and cards 2 and 3 stop here as
  // placeholders.
  if (static_cast<size_t>(index) >= list_.size()) {
    const char* picture = page_ == kOwnPage ? "gameUI/XianYuanLu/weizhaomu.jpg" : "gameUI/XianYuanLu/jingqingqidai.jpg";
    return card->updateCell("", picture, "", false);
  }
  const QNPets& pet = list_[static_cast<size_t>(index)];
  const bool isOwn = pets().hasRecruit(pet.cfgId);
  card->updateCell(pet.name, pet.icon, pet.getJuezhaoName(), !isOwn);
  if (pet.cfgId != kFirstPet) return;
  kToFirstPet.takeBack(this);  // from the card that was hers before: they are dealt out anew
  if (!isOwn) kToFirstPet.showIfBegun(this, card);
}

void QNXianyuanlu::onCellChosen(TableView* /*table*/, int index) {
  select(index);
  guideToRecruiting();
}

// Tapping her card ends its pointer. The details are then worked out again, so that
// setBtnVisible() can decide about the pointer at the recruit button after that step is done.
void QNXianyuanlu::guideToRecruiting() {
  if (!isFirstPetSelected()) return;
  kToFirstPet.hide(this);
  updateDetails();
}

// The wait for an egg belongs to the card chosen before, so it is dropped here and the button
// works for the new one. The request itself may still be pending, which reqAddCompose() checks by
// index.
void QNXianyuanlu::select(int index) {
  selected_ = index;
  isFeeding_ = false;
  unschedule(&QNXianyuanlu::lookForFeeding);
  table_->highlight(index);
  updateDetails();
}

const QNPets* QNXianyuanlu::getSelected() const {
  // The cast also turns a negative index into a huge one, so that it counts as no pet.
  return static_cast<size_t>(selected_) < list_.size() ? &list_[static_cast<size_t>(selected_)] : nullptr;
}

bool QNXianyuanlu::isFirstPetSelected() const { return getSelected() && getSelected()->cfgId == kFirstPet; }

void QNXianyuanlu::updateDetails() {
  ownPane_->setVisible(page_ == kOwnPage);
  favourPane_->setVisible(page_ != kOwnPage);
  page_ == kOwnPage ? updateRecruitPetInfo() : updateNoRecruitInfo();
}

void QNXianyuanlu::updateRecruitPetInfo() {
  ownPane_->updateInfo(selected_);
  setBtnVisible(kCompose);
  kToClose.showIfBegun(this, getButton(kClose));
}

void QNXianyuanlu::updateNoRecruitInfo() {
  // A placeholder gives 0, which empties the pane; the button shown for it is disabled in
  // setBtnVisible().
  const uint32_t cfgId = getSelected() ? getSelected()->cfgId : 0;
  favourPane_->updateInfo(cfgId);
  setBtnVisible(pets().hasRecruit(cfgId) ? kDismiss : kRecruit);
}

// Shows one action and hides the other two. It can be pressed only with a real pet selected and no
// egg on its way, so isFeeding_ must be up to date before the call. The pointers follow the same
// choice: each is shown only while its own button is the visible one.
void QNXianyuanlu::setBtnVisible(int action) {
  for (int tag = kCompose; tag <= kDismiss; ++tag) getChildByTag(tag)->setVisible(tag == action);
  getAction(action)->setEnabled(getSelected() && !isFeeding_);
  kToCompose.showWhile(action == kCompose && getSelected(), this, getAction(kCompose));
  kToRecruit.showWhile(action == kRecruit && isFirstPetSelected(), this, getAction(kRecruit));
}

// --- feeding

void QNXianyuanlu::reqAddCompose() {
  kToCompose.hide(this);
  if (!getSelected()) return;
  const auto index = static_cast<uint32_t>(selected_);
  const bool isPending = Quen::isPending(Quen::Msg::CS_MSG_ADD_PET_COMPOSE_DEGREE);
  // While pet 1 waits for its answer, another tap for pet 1 ends here, but one for pet 2 goes on.
  if (isPending && pets().selectedPetIndex == index) return;  // another one may be fed meanwhile
  if (pets().getPetOptimizeStarLevel(index) >= QNXianyuanRecruitPetInfoLayer::kStars) {
    return notice::show("highestStarPet", this);
  }
  // A request that can't be made is taken as a lack of eggs, so the market opens with the egg of
  // this pet.
  if (!pets().reqAddCompose(index)) {
    const uint32_t egg = PetsMgr::getEegCfgId(getSelected()->cfgId);
    return hub().marketDialog->showDialog(say("lessItem"), QNMarketDialog::kPetStore, egg, this, true, false);
  }
  lianxianAni();
  // Set before setBtnVisible(), which reads it to disable the button. From here on either the news
  // of the improvement or lookForFeeding() brings the button back.
  isFeeding_ = true;
  setBtnVisible(kCompose);
  schedule(&QNXianyuanlu::lookForFeeding, 1);
}

void QNXianyuanlu::lianxianAni() {
  if (auto* card = static_cast<QNXianyuanTableCell*>(table_->getCell(selected_))) card->playFeeding();
}

// It may have been refused, or the answer may never come.
void QNXianyuanlu::lookForFeeding() {
  if (!Quen::isPending(Quen::Msg::CS_MSG_ADD_PET_COMPOSE_DEGREE)) updateComposeDegree();
}

void QNXianyuanlu::updateComposeDegree() {
  // Both the news and the timer end here; whichever comes first stops the timer, so the wait is
  // ended once.
  unschedule(&QNXianyuanlu::lookForFeeding);
  isFeeding_ = false;
  updateDetails();
}

// --- recruiting and dismissing

void QNXianyuanlu::reqRecruitPet() {
  // The checks below count and look up the own pets, and while either request is open that list
  // may be about to change.
  for (const int request : {Quen::Msg::CS_MSG_CALL_PET, Quen::Msg::CS_MSG_SYNC_PET_LIST}) {
    if (Quen::isPending(request)) return;  // the pet may have come already
  }
  guideToRecruiting();  // she may have been selected from the start
  kToRecruit.hide(this);
  if (!getSelected()) return;
  const uint32_t cfgId = getSelected()->cfgId;
  if (pets().getAllPetConfig().size() >= kMostPets) return notice::show("recruitNum", this);
  if (!pets().isCanRecruitPet(cfgId)) return notice::show("bagItemNotEnough", this);
  // Noted before the request goes out, so that updateAfterRecruit() finds it however soon the
  // answer comes.
  invited_ = cfgId;
  pets().callPets(cfgId);
}

void QNXianyuanlu::updateAfterRecruit() {
  renewCards();
  // Taken and cleared in one step: a second piece of news opens no second reminder, and a pet that
  // wasn't asked for here only renews the cards.
  const uint32_t cfgId = std::exchange(invited_, 0);
  if (cfgId == 0) return;
  QNGuideLayer::createGuideByType(kLineUpReminder, cfgId, this, {this, &QNXianyuanlu::recruitPetCallBack},
                                  {this, [this] { QNLayout::destroyBackGround(this, kBlackLayer); }});
  // The dark layer comes only if the reminder really appeared, otherwise nothing would be there to
  // close it. The reminder goes one above it, to 65532.
  if (Node* reminder = getChildByTag(panelTags::kReminder)) {
    QNLayout::createBackGround(this, kBlackLayer, kBlackLayerZ, kBlackLayerOpacity);
    reminder->setZ(kBlackLayerZ + 1);
  }
}

void QNXianyuanlu::recruitPetCallBack() {
  // The panel may be gone after this, so what follows uses only the scene and no member.
  remove();
  if (QNMainScene* scene = QNMainScene::get()) scene->openLineup();
}

void QNXianyuanlu::reqByePet() {
  if (!getSelected() || Quen::isPending(Quen::Msg::CS_MSG_DESTROY_PET)) return;  // the answer doesn't name the pet
  // The id is copied into the callback, because the selection may change while the question is
  // open.
  QNParts::questionBox(this, QNFormat::text(say("npc_bye_tips"), getSelected()->name),
                       {this, [this, cfgId = getSelected()->cfgId] { yesCallBack(cfgId); }});
}

void QNXianyuanlu::yesCallBack(uint32_t cfgId) {
  const auto& own = pets().getAllPetConfig();
  // Looked up again, as the pet may have left since the question was asked. The search runs from
  // the end, so of two pets with the same row the later one goes.
  const auto pet = std::ranges::find(own.rbegin(), own.rend(), cfgId, &Quen::QNPetsConfig::cfgId);
  if (pet == own.rend()) return;
  // What the pet wears needs room in the bag: with 3 pieces on, it may go only if the bag can take
  // 3 more. A pet without equipment goes even when the bag is full.
  const uint32_t worn = items().getItemCountByMasterId(pet->id);
  if (worn == 0 || !items().bagIsFull(worn)) return pets().byePets(pet->id);
  QNParts::tipsBox(this, say("npc_bye_bag_tips"));
}

// A job's page keeps its order; only the grey covers change.
void QNXianyuanlu::renewCards() {
  // fillList() reloads the table itself. selected_ stays as it is, so after a dismissal on the own
  // page it may stand for the next pet or for a placeholder, and the details are worked out anew.
  page_ == kOwnPage ? fillList() : table_->reload();
  updateDetails();
}
