/*
 * Starts the channel's login for the server whose queue was joined last.
 */
#include "module/jni/MorRowSdk.h"

#include "Hub.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/login/QNCenterSvrData.h"

void MorRowSdk::menuCallBack() {
  MorRowSdkManager::SSOLogin(static_cast<int>(hub().getCenterSvrData()->getChosenId()));
}
