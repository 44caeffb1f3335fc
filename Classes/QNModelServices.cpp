// What the hub does for everybody: texts, volumes, the boxes of no special screen, the log and small helpers.
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <memory>
#include <mutex>

#include "QNMessageBox.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/model/QNDictionary.h"

// --- texts

const std::string& QNModel::getString(const char* key) const {
  // The result is a reference, so what stands in for a missing text must outlive the call.
  static const std::string noKey = "getString NO KEY";
  static const std::string none;
  if (!key) return noKey;
  const std::string* text = stringDict_ ? stringDict_->findText(key) : nullptr;
  if (!text) writeToLogFile("texts: there is no key %s", key);
  return text ? *text : none;
}

const char* QNModel::getCString(const char* key) const { return key ? getString(key).c_str() : "getCString: NO KEY"; }

// The key has upper-case digits, at least five of them: code 0x2A looks up "0x0002A". An entry
// without any fields counts as missing, and then the bare code is shown.
std::string QNModel::getTextByErrorCode(uint32_t code) const {
  char key[16];
  std::snprintf(key, sizeof(key), "0x%05X", code);
  const QNDictionary* entry = errorDict_ ? errorDict_->getDict(key) : nullptr;
  if (entry && entry->count() > 0) return entry->getCStrWithDefault("text", entry->getString("devText"));
  char text[40];
  std::snprintf(text, sizeof(text), "server error code = 0X%05x", code);
  return text;
}

// --- volumes

namespace {

constexpr const char* kMusicSetting = "musicVol";
constexpr const char* kSfxSetting = "sfxVol";
constexpr int kFullVolume = 100;

unsigned readVolume(const char* setting) {
  // Clamped while still signed: a stored -5 becomes 0, where a plain cast would make it a huge
  // volume. A setting never stored reads as full.
  return static_cast<unsigned>(std::clamp(engine::settings::getInt(setting, kFullVolume), 0, kFullVolume));
}

// Flushed at once, so the choice doesn't wait for a later write. The audio manager isn't told
// here.
unsigned storeVolume(const char* setting, unsigned volume) {
  engine::settings::setInt(setting, static_cast<int>(volume));
  engine::settings::flush();
  return volume;
}

}  // namespace

void QNModel::loadVolumes() {
  musicVolume_ = readVolume(kMusicSetting);
  sfxVolume_ = readVolume(kSfxSetting);
  // The cast comes before the division: 50 gives 0.5, while whole numbers would give 0 for
  // everything below 100. The audio manager must exist by now.
  audioManager_->setMusicVolume(static_cast<float>(musicVolume_) / kFullVolume);
  audioManager_->setSfxVolume(static_cast<float>(sfxVolume_) / kFullVolume);
}

void QNModel::saveMusicVolume(unsigned volume) { musicVolume_ = storeVolume(kMusicSetting, volume); }
void QNModel::saveSfxVolume(unsigned volume) { sfxVolume_ = storeVolume(kSfxSetting, volume); }

// --- boxes

void QNModel::messageBox(const std::string& text, engine::Node* parent) {
  constexpr float kSeconds = 3;
  // One tip at a time for each parent: while a box with this tag is there, a further text is
  // dropped. QNPbController looks for the same tag and holds back the news of a lost connection
  // until the tip is gone.
  if (!parent || parent->getChildByTag(kTipBoxTag)) return;
  if (QNMessageBox* box = QNParts::tipsBox(parent, text, kTipBoxTag)) box->setViewTime(kSeconds);
}

// Null before a scene runs and while it has no children. The scene keeps the ownership, so ask
// anew instead of storing the pointer.
engine::Node* QNModel::getFrontLayer() {
  const engine::Scene* scene = engine::Director::get().getRunningScene();
  return scene && !scene->getChildren().empty() ? scene->getChildren().front().get() : nullptr;
}

void QNModel::exitGameMenu() {
  writeToLogFile("void QNModel::exitGameMenu()111");
  engine::Node* parent = getFrontLayer();
  if (!parent) return;
  // A second call while the question is open takes it away again, so the same trigger opens and
  // closes it.
  if (parent->getChildByTag(kExitBoxTag)) return parent->removeChildByTag(kExitBoxTag);
  writeToLogFile("void QNModel::exitGameMenu()222");
  QNParts::questionBox(parent, getString("isExitGame"), {this, &QNModel::exitGame}, kExitBoxTag);
}

void QNModel::notifyNetIsOffLine() {
  engine::Node* parent = getFrontLayer();
  if (!parent || parent->getChildByTag(kOffLineBoxTag) || engine::Director::get().hasEnded()) return;
  QNMessageBox* box = QNParts::tipsBox(parent, getString("disconnected"), kOffLineBoxTag);
  if (box) box->setOkCallback({this, &QNModel::exitGame});
}

// The game ends first, so that a logout that can no longer be sent brings up no "disconnected" box.
bool QNModel::exitGame() {
  engine::Director::get().end();
  reqPlayerLogout();
  return true;
}

void QNModel::reqPlayerLogout() { Quen::JustSendTheMsg(Quen::Msg::CS_MSG_PLAYER_LOGOUT); }
void QNModel::reqRoleLogout() { Quen::JustSendTheMsg(Quen::Msg::CS_MSG_ROLE_LOGOUT); }

// --- log

namespace {

constexpr size_t kLongestLine = 8192;

// Which lines are printed: all, or those that contain one of some words.
struct LogFilter {
  bool on = false;
  std::vector<std::string> words;
};

// Held while the file is read too. Nothing called under it may write through writeToLogFile, which
// would lock it a second time.
std::mutex filterMutex;
// Readers take their own share, so forgetting the filter doesn't pull the words from under a line
// being checked.
std::shared_ptr<const LogFilter> filter;

std::shared_ptr<const LogFilter> currentFilter() {
  const std::lock_guard lock(filterMutex);
  if (filter) return filter;
  const std::string file = "xml/staticXml/logConfig.xml";
  // This result isn't remembered: each line looks for the file again until it is there, and is
  // printed meanwhile.
  if (!engine::files::exists(file)) return nullptr;  // it may still come
  auto read = std::make_shared<LogFilter>();
  const engine::Value config = engine::readPropertyList(file);
  read->on = QNTextReader::toInt(config["filterOn"].text()) != 0;
  bool isFirst = true;
  for (const auto& [key, word] : config.dictionary()) {
    // The first entry is skipped by its place, not by its key: filterOn=1, a=net, b=pay gives the
    // words net and pay.
    if (!isFirst) read->words.push_back(word.text());
    isFirst = false;
  }
  return filter = read;
}

}  // namespace

void QNModel::writeToLogFile(const char* format, ...) {
  char message[kLongestLine];
  va_list arguments;
  va_start(arguments, format);
  // Longer messages are cut to 8191 characters and the closing zero.
  std::vsnprintf(message, sizeof(message), format, arguments);
  va_end(arguments);
  // The filter sees the message before the time is put in front, so no word can match the clock.
  if (!isEnableLogByFliter(message)) return;
  const std::tm now = engine::clock::localTime(engine::clock::seconds());
  engine::logf("-%02d:%02d:%02d: %s", now.tm_hour, now.tm_min, now.tm_sec, message);
}

bool QNModel::isEnableLogByFliter(const char* text) {
  if (!text) return false;
  const std::shared_ptr<const LogFilter> rules = currentFilter();
  if (!rules || !rules->on) return true;
  const std::string_view line = text;
  // Case counts, and one matching word is enough. With the filter on and no words, nothing is
  // printed.
  return std::any_of(rules->words.begin(), rules->words.end(),
                     [&](const std::string& word) { return line.find(word) != std::string_view::npos; });
}

// The next line written reads the file again, so a changed configuration takes effect without a
// restart.
void QNModel::forgetLogFilter() {
  const std::lock_guard lock(filterMutex);
  filter.reset();
}

// Hands the condition back, so a caller can log and leave in one step: if (breakIf(!menu)) return.
bool QNModel::breakIf(bool failed, std::source_location where) {
  if (!failed) return false;
  std::string_view file = where.file_name();
  // The last "Classes/" counts: "/home/Classes/a/Classes/B.cpp" is logged as "Classes/B.cpp". A
  // path without it stays whole.
  if (const size_t folder = file.rfind("Classes/"); folder != std::string_view::npos) file.remove_prefix(folder);
  writeToLogFile("QN_BREAK_IF %s,__LINE__ =  %d!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!", std::string(file).c_str(),
                 static_cast<int>(where.line()));
  return true;
}

// --- small helpers

namespace {

// Bytes of the character that begins with this one; 0 when none does. A table agreed with callers, which also steps
// over what is no character; whoever wants to know that reads with engine/base/Utf8.h.
size_t lengthOfCharacter(unsigned char lead) {
  if (lead < 0x80) return 1;
  if (lead < 0xC2) return 3;
  if (lead < 0xE0) return 2;
  if (lead < 0xF0) return 3;
  if (lead < 0xF8) return 4;
  if (lead < 0xFC) return 5;
  return lead < 0xFE ? 6 : 0;
}

std::string padded(std::string digits, int width) {
  // 7 with width 3 becomes "007"; longer numbers are never cut. The test for a positive width
  // comes first, as a negative one would turn into a huge size.
  if (width > 0 && digits.size() < static_cast<size_t>(width)) digits.insert(0, width - digits.size(), '0');
  return digits;
}

}  // namespace

// Steps from lead byte to lead byte: "a" and a two-byte letter take 1 + 2 bytes and count as 2. A
// character cut off at the end still counts as one; a byte of length 0 ends the count.
int QNModel::utf8_strlen(const std::string& text) {
  int count = 0;
  for (size_t i = 0; i < text.size(); ++count) {
    const size_t length = lengthOfCharacter(static_cast<unsigned char>(text[i]));
    if (length == 0) break;
    i += length;
  }
  return count;
}

// Returns the bytes taken, by which the caller can move on; 0 means there is nothing more to take.
// The copy stops at the closing zero, so a cut-off character isn't read past its end.
int QNModel::utf8_getNextWord(const char* text, std::string& out) {
  out.clear();
  if (!text || !*text) return 0;
  const size_t length = lengthOfCharacter(static_cast<unsigned char>(*text));
  while (out.size() < length && text[out.size()]) out += text[out.size()];
  // Still one byte, so the returned step stays right.
  if (out == "\n") out = "\r";
  return static_cast<int>(out.size());
}

std::string QNModel::convertToString(int32_t value, int width) { return padded(std::to_string(value), width); }
std::string QNModel::convertToString(uint32_t value, int width) { return padded(std::to_string(value), width); }
std::string QNModel::convertToString(uint64_t value, int width) { return padded(std::to_string(value), width); }
std::string QNModel::toString(uint32_t value) { return std::to_string(value); }

void QNModel::checkPathComplete(std::string& path) {
  // An empty path stays empty, since a lone "/" would mean the root.
  if (!path.empty() && path.back() != '/' && path.back() != '\\') path += '/';
}

// A name that is already there counts as success. Only the last folder is made; its parents must
// exist.
bool QNModel::createFolder(const std::string& path) { return mkdir(path.c_str(), 0755) == 0 || errno == EEXIST; }

bool QNModel::isFileExist(const std::string& path) { return engine::files::exists(path); }

// Only the low 32 bits remain, so the value can wrap and be negative: it serves for short spans,
// not as a date.
int32_t QNModel::millisecondNow() { return static_cast<int32_t>(engine::clock::milliseconds()); }
