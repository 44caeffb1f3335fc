#include "module/jni/MorRowSdk.h"

#include "QNGlobal.h"
#include "QNModel.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/login/QNCenterSvrData.h"

void MorRowSdk::menuCallBack() {
  MorRowSdkManager::SSOLogin(static_cast<int>(QNGlobal::model()->getCenterSvrData()->getChosenId()));
}
