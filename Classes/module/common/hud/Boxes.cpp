/*
 * Leaves the main scene by way of the loading screen; logOut closes the open layers and the
 * connection before that.
 */
#include "QNGlobal.h"
#include "QNMenuController.h"
#include "QNModel.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/model/QNSocketController.h"

void QNMenuController::logOut() {
  closeAllLayerOnMainScene();
  QNGlobal::model()->socketController->disconnect();
  unscheduleUpdate();
  runSceneToLoading(0);
}

bool QNMenuController::runSceneToLoading(int kind) {
  // Another kind changes nothing and still counts as success; false means that no loading screen
  // could be made.
  if (kind != 0 && kind != 1) return true;
  QNLoading* loading = QNLoading::create(kind == 0 ? QNLoading::kToLogin : QNLoading::kToRoleSelect);
  if (!loading) return false;
  loading->switchSceneWithLoading();
  loading->autoRunProcess(1);
  return true;
}
