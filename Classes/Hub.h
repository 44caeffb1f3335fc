#pragma once

#include "QNGlobal.h"
#include "QNModel.h"

// The hub, for code that runs only while there is one: from the login screen on.
inline QNModel& hub() { return *QNGlobal::model(); }
