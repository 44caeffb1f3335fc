/*
 * Keeps the hub and the writable folder's path in one function-local static, built on first use,
 * and ties the hub's life to its `start` and `stop`.
 */
#include "QNGlobal.h"

#include <utility>

#include "QNModel.h"

namespace {

struct Record {
  engine::Ptr<QNModel> model;
  std::string appRootPath;
};

Record& record() {
  static Record theRecord;
  return theRecord;
}

}  // namespace

QNModel* QNGlobal::model() { return record().model.get(); }

QNModel* QNGlobal::createModel() {
  if (!record().model) {
    record().model = engine::Ptr<QNModel>::adopt(new QNModel);
    // Called once the record holds the hub, so code that `start` runs already finds it through
    // `model()`.
    record().model->start();
  }
  return record().model.get();
}

void QNGlobal::deleteModel() {
  if (!record().model) return;
  record().model->stop();  // while everybody still finds the hub
  record().model.reset();
}

const std::string& QNGlobal::appRootPath() { return record().appRootPath; }
void QNGlobal::setAppRootPath(std::string path) { record().appRootPath = std::move(path); }
