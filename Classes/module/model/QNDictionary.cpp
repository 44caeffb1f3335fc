/*
 * Builds a tree of texts and child dictionaries from a protobuf table or a property list. Both
 * `fill` overloads make a child for what is not a plain text, fill it by recursion and pass the
 * result to `add`, which keeps the entries and the index from key to position in step. Lookups by
 * key go through `find`, those by position straight to the entries. The two static cache functions
 * at the end go through the controller of the hub instead.
 */
#include "module/model/QNDictionary.h"

#include "Hub.h"
#include "engine/base/Log.h"

namespace {

engine::Ptr<QNDictionary> makeDictionary() { return engine::Ptr<QNDictionary>::adopt(new QNDictionary); }

}  // namespace

engine::Ptr<QNDictionary> QNDictionary::createWithPbd(const std::string& path) {
  const engine::Ptr<QNDictionary> dictionary = makeDictionary();
  return dictionary->load(path) ? dictionary : nullptr;
}

engine::Ptr<QNDictionary> QNDictionary::createWithContentsOfFile(const std::string& path) {
  if (engine::files::exists(path)) {
    const engine::Value list = engine::readPropertyList(path);
    if (!list.isDictionary()) return nullptr;
    const engine::Ptr<QNDictionary> dictionary = makeDictionary();
    dictionary->fill(list);
    return dictionary;
  }
  // The last four characters are swapped, whatever they are: "a/list.xml" becomes "a/list.pbd". A
  // path shorter than four becomes just ".pbd".
  const std::string twin = path.substr(0, path.size() - std::min<size_t>(path.size(), 4)) + ".pbd";
  if (engine::files::exists(twin)) return createWithPbd(twin);
  engine::logf("ERROR!!! %s and %s  File is Not Find", path.c_str(), twin.c_str());
  return nullptr;
}

bool QNDictionary::load(const std::string& path) {
  // Cleared before reading, so a failed load leaves `isLoaded` false and `QNTableCache::add` tries
  // again.
  entries_.clear();
  index_.clear();
  QNPbDict file;
  if (!qnReadTable(path, [&file](const std::string& bytes) { return file.ParseFromString(bytes); })) return false;
  fill(file);
  return true;
}

void QNDictionary::fill(const QNPbDict& list) {
  for (const QNPbElement& element : list.elements()) {
    engine::Ptr<QNDictionary> child;
    if (element.has_value()) {
      child = makeDictionary();
      child->fill(element.value());
    }
    // A child is taken even with an empty key, a text only with a key. An element with neither is
    // dropped.
    if (child || (element.has_text() && !element.key().empty())) add({element.key(), element.text(), child});
  }
}

void QNDictionary::fill(const engine::Value& value) {
  const auto put = [this](const std::string& key, const engine::Value& item) {
    if (item.isText()) return add({key, item.text(), nullptr});
    const engine::Ptr<QNDictionary> child = makeDictionary();
    child->fill(item);
    add({key, {}, child});
  };
  for (const auto& [key, item] : value.dictionary()) put(key, item);
  for (size_t i = 0; i < value.list().size(); ++i) put(std::to_string(i), value[i]);
}

void QNDictionary::add(Entry entry) {
  // `count()` is the position a new entry is about to get. For a known key nothing is inserted and
  // `place` leads to the old position: the keys a, b, a end as two entries, with the last a still
  // at 0.
  const auto [place, isNew] = index_.emplace(entry.key, count());
  if (isNew) {
    entries_.push_back(std::move(entry));
  } else {
    entries_[place->second] = std::move(entry);
  }
}

const QNDictionary::Entry* QNDictionary::find(std::string_view key) const {
  const auto found = index_.find(std::string(key));
  return found == index_.end() ? nullptr : &entries_[found->second];
}

const std::string* QNDictionary::findText(std::string_view key) const {
  const Entry* entry = find(key);
  // Where an entry has both, the child hides the text.
  return entry && !entry->child ? &entry->text : nullptr;
}

std::string QNDictionary::getString(std::string_view key) const {
  const std::string* text = findText(key);
  return text ? *text : std::string();
}

// A key that holds a text also gives null, but without a log line.
const QNDictionary* QNDictionary::getDict(std::string_view key) const {
  const Entry* entry = find(key);
  if (entry) return entry->child.get();
  QNModel::writeToLogFile("QNDictionary::getDict no object for key = %s", std::string(key).c_str());
  return nullptr;
}

std::string QNDictionary::keyAtIndex(unsigned index) const {
  return index < entries_.size() ? entries_[index].key : std::string();
}

const QNDictionary* QNDictionary::objectAtIndex(unsigned index) const {
  return index < entries_.size() ? entries_[index].child.get() : nullptr;
}

const QNTextReader* QNDictionary::findRow(std::string_view key) const {
  const Entry* entry = find(key);
  return entry ? entry->child.get() : nullptr;
}

std::string QNDictionary::toString() const {
  const std::string end = "\r  ";
  std::string text = "<dict>" + end;
  for (const Entry& entry : entries_) {
    text += "<key>" + entry.key + "</key>" + end;
    text += entry.child ? entry.child->toString() : "<string>" + entry.text + "</string>" + end;
  }
  return text + "</dict>" + end;
}

void QNDictionary::dumpInfo() const { engine::log(toString()); }

bool QNDictionary::loadPbdInResThread(const std::string& path) { return hub().dictionaryController->add(path); }

// A table that was added but failed to load is not null here but empty, so `isLoaded` has to be
// asked as well.
const QNDictionary* QNDictionary::getDictInCache(const std::string& path) {
  const QNDictionary* dictionary = hub().dictionaryController->get(path);
  if (!dictionary) QNModel::writeToLogFile("Error:getDictInCache %s is Not Find", path.c_str());
  return dictionary;
}
