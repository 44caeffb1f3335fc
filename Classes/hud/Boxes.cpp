/*
 * Shows the HUD's message boxes and leads the player out of the game scene. The boxes hang on the
 * HUD or on a given parent, and their buttons call back into the same controller. Both ways of
 * logging out close the panels, stop the HUD's update and then go through the loading screen, to
 * the login or to the choice of a role.
 */
#include <utility>

#include "Hub.h"
#include "QNMenuController.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/common/panel/QNParts.h"
#include "module/login/QNLoginController.h"
#include "module/model/QNSocketController.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr uint32_t kMostStaminaForTheGift = 150;
constexpr int kQuestionZ = 60000;
constexpr int kToLogin = 0;
constexpr int kToRoleSelect = 1;

}  // namespace

// --- boxes

void QNMenuController::tiliBtnCallback() {
  // The tag keeps a second tap from stacking another box.
  if (getChildByTag(panelTags::kStaminaBox)) return;
  // With 150 stamina the button asks for the gift; with 151 it gets no callback and another text.
  const bool fits = ownRole::number(ROLE_TILI) <= kMostStaminaForTheGift;
  QNMessageBox* box = QNParts::tipsBox(this, say(fits ? "tipsGetTili" : "tipsGetTiliFull"), panelTags::kStaminaBox);
  if (!box) return;
  box->setOkCallback(fits ? Callback<>(this, &QNMenuController::reqTiliBtnCallback) : nullptr);
  box->setOkButtonText(say(fits ? "getItem" : "getItemLater"));
}

void QNMenuController::reqTiliBtnCallback() { roles().DailyRecTili(); }

void QNMenuController::showQryDestoryEquips(Callback<> onYes, Callback<> onNo) {
  QNMessageBox* box = QNParts::tipsBox(this, say("equips_hava_gem"));
  if (!box) return;
  box->setYesNoCallback(std::move(onYes), std::move(onNo));
  box->setYesNoButtonText(say("Continue"), say("cancel"));
  box->setZ(kQuestionZ);
}

void QNMenuController::checkIfNetIsOffLine(Node* parent) {
  // One box for each parent, however often the lost connection is noticed.
  if (!parent || parent->getChildByTag(panelTags::kDisconnectedBox)) return;
  QNMessageBox* box = QNParts::tipsBox(parent, say("disconnected"), panelTags::kDisconnectedBox);
  if (!box) return;
  box->setOkCallback({this, &QNMenuController::ExitGame});
}

void QNMenuController::openSDKFloatView() {
  QNModel::writeToLogFile("enter here for openSDKFloatView------------------------");
}

void QNMenuController::shareQryCallBack() { QNModel::writeToLogFile("QNMenuController::shareQryCallBack"); }

// --- leaving

void QNMenuController::ExitGame() { hub().exitGame(); }

void QNMenuController::menuCloseCallback() {
  closeViewerByTag(panelTags::kSetup);
  hub().exitGameMenu();
}

void QNMenuController::logOut() {
  closeAllLayerOnMainScene();
  hub().socketController->disconnect();
  unscheduleUpdate();
  runSceneToLoading(kToLogin);
}

void QNMenuController::logOutCallback(Node* item) {
  if (auto* button = dynamic_cast<MenuItem*>(item)) button->setEnabled(false);
  logOut();
}

// Unlike `logOut`, it leaves the socket connected, as the player stays logged in.
void QNMenuController::logOutToRoleSelect() {
  closeAllLayerOnMainScene();
  unscheduleUpdate();
  runSceneToLoading(kToRoleSelect);
}

bool QNMenuController::runSceneToLoading(int kind) {
  // An unknown kind does nothing and still answers true; false means that the loading screen
  // couldn't be made.
  if (kind != kToLogin && kind != kToRoleSelect) return true;
  QNLoading* loading = QNLoading::create(kind == kToLogin ? QNLoading::kToLogin : QNLoading::kToRoleSelect);
  if (!loading) return false;
  loading->switchSceneWithLoading();
  loading->autoRunProcess(1);
  return true;
}

void QNMenuController::runToLogin() { Director::get().replaceScene(QNLoginController::scene()); }
