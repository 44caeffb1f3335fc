/*
 * Never refuses, so the openers that ask it go on.
 */
#include "QNMenuController.h"

bool QNMenuController::refuseDuringSweep() {
  return false;  // Later: QNOfflineMopData
}
