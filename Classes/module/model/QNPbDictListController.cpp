/*
 * Keeps a parsed table as it is and lays views over it: each row points at a message inside
 * `file_`, and the index holds views of the keys there. Both ways to make a table, from a file or
 * from a `QNDictionary`, fill `file_` first and then call `hashPbdDictElement`. Rows are found by
 * hash, the columns within a row by a search from the front.
 */
#include "module/model/QNPbDictListController.h"

#include "Hub.h"
#include "engine/base/Log.h"
#include "module/model/QNDictionary.h"

namespace {

void copy(const QNDictionary& dictionary, QNPbDict& list) {
  for (unsigned i = 0; i < dictionary.count(); ++i) {
    QNPbElement& element = *list.add_elements();
    element.set_key(dictionary.keyAtIndex(i));
    if (const QNDictionary* child = dictionary.objectAtIndex(i)) {
      // `mutable_value` marks the value as present even if the child is empty, so it stays a row.
      copy(*child, *element.mutable_value());
    } else {
      // Looking up by key is exact here, because a `QNDictionary` holds no key twice.
      element.set_text(dictionary.getString(element.key()));
    }
  }
}

}  // namespace

const QNPbElement* QNPbdRow::find(std::string_view key) const {
  for (const QNPbElement& element : list_->elements()) {
    if (element.key() == key) return &element;
  }
  return nullptr;
}

std::string QNPbdRow::getString(std::string_view key) const {
  const QNPbElement* element = find(key);
  if (element && element->has_text()) return element->text();
  QNModel::writeToLogFile("ERROR: getPbdStringForKey key = %s %s ", std::string(key).c_str(),
                          element ? "NO Value" : "NO Find");
  return {};
}

bool QNPbdRow::getBool(std::string_view key) const {
  const QNPbElement* element = find(key);
  // The comparison is exact: "False" or "00" count as true, a missing column as false.
  return element && element->text() != "0" && element->text() != "false";
}

std::string QNPbdRow::getPbDictString() const {
  std::string text = "<dict>\n";
  for (const QNPbElement& element : list_->elements()) {
    text += "<key>" + element.key() + "</key>";
    if (element.has_text()) text += "<string>" + element.text() + "</string>";
    if (element.has_value()) text += QNPbdRow(&element.value()).getPbDictString();
  }
  return text + "</dict>\n";
}

engine::Ptr<QNPbDictListController> QNPbDictListController::createWithQNDict(const QNDictionary& dictionary) {
  auto table = engine::Ptr<QNPbDictListController>::adopt(new QNPbDictListController);
  copy(dictionary, table->file_);
  table->hashPbdDictElement();
  return table;
}

bool QNPbDictListController::writeToFile(const std::string& path, const std::string& bytes) {
  if (engine::files::writeWhole(path, bytes)) return true;
  engine::log("QNPbDictListController::writeToFile fopen error");
  return false;
}

engine::Ptr<QNPbDictListController> QNPbDictListController::createWithPdbAndHash(const std::string& path) {
  auto table = engine::Ptr<QNPbDictListController>::adopt(new QNPbDictListController);
  return table->load(path) ? table : nullptr;
}

bool QNPbDictListController::load(const std::string& path) {
  // Rows and index point into `file_`, so they go before parsing overwrites it.
  rows_.clear();
  index_.clear();
  if (!qnReadTable(path, [this](const std::string& bytes) { return file_.ParseFromString(bytes); })) {
    // A failed parse may leave part of the content behind, and the inherited `count` reads
    // `file_`, not the rows.
    file_.Clear();
    return false;
  }
  hashPbdDictElement();
  return true;
}

void QNPbDictListController::hashPbdDictElement() {
  rows_.reserve(static_cast<size_t>(file_.elements_size()));
  index_.reserve(static_cast<size_t>(file_.elements_size()));
  for (const QNPbElement& element : file_.elements()) {
    index_.emplace(element.key(), static_cast<unsigned>(rows_.size()));  // of equal keys the first counts
    // Elements without a value get a row too, so that positions in `rows_` and `file_` agree: with
    // "version", "7", "8" the key "8" leads to 2 in both. `objectAtIndex` hides such rows.
    rows_.emplace_back(&element.value());
    if (!element.has_value() && element.key() != "version") {
      QNModel::writeToLogFile("Error:hashPbdDictElement Faile key = %s No QNPbDict", element.key().c_str());
    }
  }
}

const QNPbdRow* QNPbDictListController::getDict(std::string_view key) const {
  const auto found = index_.find(key);
  return found == index_.end() ? nullptr : objectAtIndex(found->second);
}

const QNPbdRow* QNPbDictListController::objectAtIndex(unsigned index) const {
  // The range is checked first, since `elements` must not be called with a position beyond the
  // end.
  if (index >= rows_.size() || !file_.elements(static_cast<int>(index)).has_value()) return nullptr;
  return &rows_[index];
}

std::string QNPbDictListController::keyAtIndex(unsigned index) const {
  return index < rows_.size() ? file_.elements(static_cast<int>(index)).key() : std::string();
}

bool QNPbDictListController::loadPbdInResThread(const std::string& path) { return hub().pbdController->add(path); }

const QNPbDictListController* QNPbDictListController::getPbdInCache(const std::string& path) {
  const QNPbDictListController* table = hub().pbdController->get(path);
  if (!table) QNModel::writeToLogFile("Error:getPbdInCache %s is Not Find", path.c_str());
  return table;
}
