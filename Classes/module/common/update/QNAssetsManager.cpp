/*
 * Runs the update as a chain of jobs on a worker thread, joined by messages that a scheduler
 * callback hands to the main thread one at a time. A step picks its target from the versions, asks
 * the host for the file's length, checks the room, copies the game's own files to the card if need
 * be, then downloads, checks and installs. The settings keep which version is installed, partly
 * there or wholly there, so a restart can go on from that point. A new worker starts only after
 * the main thread has joined the one before.
 */
#include "module/common/update/QNAssetsManager.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <utility>

#include "QNModel.h"
#include "engine/base/Log.h"
#include "engine/base/PropertyList.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scheduler.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/common/update/QNBlockList.h"
#include "module/common/update/QNResourceArchive.h"

namespace fs = std::filesystem;
using engine::logf;
using Kind = QNAssetsManager::Message::Kind;

namespace {

constexpr int kMailboxPriority = -127;
constexpr size_t kVersionLength = 7;  // three digits and four
constexpr int64_t kMegabyte = 1024 * 1024;
constexpr int kSpared = 20;  // megabytes that a package leaves to the phone, or not even a setting could be saved

// On the host.
constexpr const char* kResourceVersion = "resources/version.txt";
constexpr const char* kClientVersion = "client/version.txt";
constexpr const char* kFullArchive = "resources/resource_all.zip";
constexpr const char* kPackage = "client/brambletAndroid.apk";
constexpr const char* kResourceList = "resources/md5List.xml";
constexpr const char* kClientList = "client/md5List.xml";
constexpr const char* kMaintenance = "ReadMe.txt";

// On the card.
constexpr const char* kStorage = "Bramblet/";
constexpr const char* kResources = "resources/";
constexpr const char* kPackages = "tempapk/";
constexpr const char* kArchiveFile = "temp_resource.zip";
constexpr const char* kPackageFile = "BrambletUpdateAndroid.apk";
constexpr const char* kListFile = "md5List.xml";
constexpr const char* kUnpacked = "unpacked/";
constexpr const char* kCopying = "copying";  // there while the copy of the game's own files is not to be trusted

// Settings.
constexpr const char* kInstalledClient = "current-client-version";
constexpr const char* kInstalledResources = "current-resources-version";

struct Keys {
  const char* partial;     // the version of which a part is there
  const char* downloaded;  // the version that is there whole, but not yet installed
};

// Patch and Full share one pair of keys because both are downloaded to the same archive file.
Keys keysOf(QNAssetsManager::DownType type) {
  if (type == QNAssetsManager::DownType::Client) return {"client_file_version", "downloaded-client-version"};
  return {"resource_file_version", "downloaded-resources-version"};
}

// Where it is downloaded to, on the card.
std::string fileOf(QNAssetsManager::DownType type) {
  if (type == QNAssetsManager::DownType::Client) return std::string(kPackages) + kPackageFile;
  return std::string(kResources) + kArchiveFile;
}

// Flushed at once, so that a game killed in the middle of an update finds the note at its next
// start.
void store(const char* key, const std::string& value) {
  engine::settings::setText(key, value);
  engine::settings::flush();
}

// A number with nothing but a line end behind it; −1 for anything else.
int toNumber(const std::string& text) {
  int number = -1;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  const bool alone = std::all_of(end, text.data() + text.size(), [](char c) { return c == '\r' || c == '\n'; });
  // For "12\r\n" the parsing stops at the line end and 12 comes back. "1.2" stops at the dot, and
  // an empty text or too large a number sets the error, so these give −1.
  return error == std::errc() && alone ? number : -1;
}

std::string readHostAddress() { return engine::readPropertyList("xml/staticXml/dataConfig.xml")["updateHost"].text(); }

// Takes the error code so that a file that isn't there, or can't be removed, throws nothing.
void removeFile(const std::string& path) {
  std::error_code error;
  fs::remove(path, error);
}

void setSearchPath(const std::string& folder) {
  std::vector<std::string> paths = engine::files::getSearchPaths();
  for (const std::string& path : {folder + kPackages, folder + kResources}) {
    // Each folder goes to the front, so the resources end up before the packages and both before
    // the game's own folders. One that is already listed keeps its place.
    if (std::ranges::find(paths, path) == paths.end()) paths.insert(paths.begin(), path);
  }
  engine::files::setSearchPaths(std::move(paths));
}

// A copy that was broken off may end in half a file, which would hide the good one.
void removeBrokenCopy(const std::string& folder) {
  std::error_code error;
  if (!fs::exists(folder + kCopying, error)) return;
  engine::log("update: the copy of the resources is broken or outdated, so it is removed");
  fs::remove_all(folder + kResources, error);
  // The mark goes last, and only once the folder is gone: a removal that breaks off is tried again
  // at the next start.
  if (!error) removeFile(folder + kCopying);
}

// They would take the room that the next try needs.
void removeUnpackedFiles(const std::string& folder) {
  std::error_code error;
  fs::remove_all(folder + kUnpacked, error);
}

// Pairs compare by the major part first, so 0010009 is less than 0020001. A text that is no
// version becomes {0, 0}, the lowest.
std::pair<int, int> numberOf(const std::string& version) {
  return {QNAssetsManager::getVersionPart(version, QNAssetsManager::VersionOrder::Major),
          QNAssetsManager::getVersionPart(version, QNAssetsManager::VersionOrder::Minor)};
}

// The folders that came with the app.
std::vector<std::string> getOwnFolders(const std::string& card) {
  std::vector<std::string> folders = engine::files::getSearchPaths();
  // The card's folders stand in the same list of search paths, so they are dropped by their
  // beginning. An empty card would match every path, so callers pass a real folder.
  std::erase_if(folders, [&card](const std::string& folder) { return folder.starts_with(card); });
  for (std::string& folder : folders) QNModel::checkPathComplete(folder);
  return folders;
}

// What the phone says of its copy isn't enough: it may say nothing of a card that got full.
bool hasCutFile(const std::string& card) {
  const std::vector<std::string> ownFolders = getOwnFolders(card);
  const std::string copy = card + kResources;
  std::error_code error;
  for (fs::recursive_directory_iterator file(copy, error), end; !error && file != end; file.increment(error)) {
    std::error_code unknown;
    const uintmax_t size = file->file_size(unknown);
    if (unknown) continue;  // a folder
    std::vector<uintmax_t> ownSizes;
    for (const std::string& folder : ownFolders) {
      // Cuts the copy's folder off the path, so "ui/a.png" in the copy is looked up as "ui/a.png"
      // in each of the app's folders.
      const uintmax_t own = fs::file_size(folder + file->path().string().substr(copy.size()), unknown);
      if (!unknown) ownSizes.push_back(own);
    }
    // Several folders may hold a file of the same name, and any of their sizes will do: with 900
    // and 1200, a copy of 512 bytes is cut. Files that the app lacks, such as a downloaded
    // archive, can't be judged and pass.
    if (!ownSizes.empty() && std::ranges::count(ownSizes, size) == 0) return true;
  }
  return false;
}

}  // namespace

// --- the mailbox

void QNAssetsManager::Helper::sendMessage(const Message& message) {
  const std::lock_guard lock(mutex_);
  messages_.push_back(message);
}

void QNAssetsManager::Helper::update(float /*seconds*/) {
  Message message;
  {
    const std::lock_guard lock(mutex_);
    if (messages_.empty()) return;
    message = messages_.front();
    messages_.erase(messages_.begin());
  }
  // Outside the lock, because handling a message may send another one, and the same thread can't
  // lock this mutex twice.
  owner_.handle(message);
}

// --- life

QNAssetsManager::QNAssetsManager(Phone phone)
    : phone_(std::move(phone)), host_(readHostAddress()), helper_(engine::Ptr<Helper>::adopt(new Helper(*this))) {
  // The cleaning comes before the versions are read: removeOutdatedCopy needs the client version
  // of the last run, which updateVecsionFromLocal overwrites, and a copy that has to go must not
  // be taken for the installed one.
  if (const std::string card = getCardFolder(); !card.empty()) {
    removeOutdatedCopy(card);
    removeBrokenCopy(card);
    removeInstalledPackage(card);
    removeUnpackedFiles(card);
  }
  updateVecsionFromLocal();
  engine::Director::get().getScheduler().scheduleUpdate({helper_.get(), &Helper::update}, kMailboxPriority);
}

QNAssetsManager::~QNAssetsManager() {
  // Cancelled first, or the joins could wait for a whole download. The helper refers to this
  // object, so it also leaves the scheduler before the members are destroyed.
  host_.cancel();
  if (versionThread_.joinable()) versionThread_.join();
  if (worker_.joinable()) worker_.join();
  engine::Director::get().getScheduler().unscheduleUpdate(helper_.get());
}

void QNAssetsManager::setStoragePath(std::string path) {
  QNModel::checkPathComplete(path);
  storagePath_ = std::move(path);
}

// --- which versions there are

std::string QNAssetsManager::getCardFolder() const {
  std::string path = phone_.getCardPath();
  if (path.empty()) return "";
  QNModel::checkPathComplete(path);
  return path + kStorage;
}

// The copy of an older app's files would hide the new ones. Only one that patches have taken beyond the app stays.
void QNAssetsManager::removeOutdatedCopy(const std::string& folder) const {
  const std::string copy = QNResourceArchive::readVersion(folder + kResources);
  const int lastClient = toNumber(engine::settings::getText(kInstalledClient));
  // At the very first start no client is noted, which reads as −1 and doesn't count as a new app.
  const bool isNewApp = lastClient >= 0 && toNumber(phone_.getClientVersion()) > lastClient;
  if (copy.empty() && !isNewApp) return;
  std::pair<int, int> own;
  for (const std::string& each : getOwnFolders(folder))
    own = std::max(own, numberOf(QNResourceArchive::readVersion(each)));
  // With 0010005 in the app, a copy at 0010007 stays and one at 0010003 goes. At 0010005 it goes
  // only if the app is new. A copy without a version counts as {0, 0} and gets this far only with
  // a new app.
  if (own < numberOf(copy) || (own == numberOf(copy) && !isNewApp)) return;
  // removeBrokenCopy acts only when the mark is there, and the mark also lets the next start
  // finish a removal that broke off.
  std::ofstream(folder + kCopying).close();
  removeBrokenCopy(folder);
}

// Until the new app runs, its package is kept: the player may have called the installer off.
void QNAssetsManager::removeInstalledPackage(const std::string& folder) const {
  const char* downloaded = keysOf(DownType::Client).downloaded;
  const int version = toNumber(engine::settings::getText(downloaded));
  // With package 12 noted, an app at 11 keeps it and an app at 12 or later lets it go. No note, or
  // a client version that can't be read, is −1 and removes nothing.
  if (version < 0 || toNumber(phone_.getClientVersion()) < version) return;
  removeFile(folder + fileOf(DownType::Client));
  store(downloaded, "");
}

void QNAssetsManager::updateVecsionFromLocal() {
  const std::string client = phone_.getClientVersion();
  if (toNumber(client) >= 0) {
    clientVersion_ = client;
    store(kInstalledClient, client);
  }
  // Once a step has chosen the folder, this reads it again after each resource update and brings
  // the new version into the settings.
  if (!storagePath_.empty() && initResVecFromFile(storagePath_)) return;

  if (const std::string card = getCardFolder(); !card.empty()) {
    setSearchPath(card);
    if (initResVecFromFile(card)) {
      onCard_ = copied_ = true;
      return;
    }
  }
  // With no copy on the card, the version that came with the app counts, cut to seven characters
  // to drop a line end. Without that file the text is empty, and comperTwoVersion then picks the
  // full archive.
  store(kInstalledResources, engine::files::read("version.txt").value_or("").substr(0, kVersionLength));
}

bool QNAssetsManager::initResVecFromFile(const std::string& folder) {
  const std::string version = QNResourceArchive::readVersion(folder + kResources);
  if (version.empty()) return false;
  setStoragePath(folder);
  store(kInstalledResources, version);
  return true;
}

void QNAssetsManager::startDownVersion() {
  // The thread is joined only in the destructor, so a second call does nothing, even when the
  // first has long finished.
  if (versionThread_.joinable()) return;
  versionThread_ = std::thread([this] {
    if (!host_.getUrl("").empty()) {
      int error = 0;
      serverClientVersion_ = host_.getText(host_.getUrl(kClientVersion), error);
      if (error != 0) logf("can not get client version file content, error code is %d", error);
      serverResourceVersion_ = host_.getText(host_.getUrl(kResourceVersion), error);
      if (serverResourceVersion_.size() != kVersionLength) {
        logf("can not get Resources version file content, error code is %d", error);
      }
    }
    // Set last, since this atomic tells the main thread that the two strings are complete and may
    // be read. It turns true after a failure as well, so that the wait in update ends.
    versionsKnown_ = true;
  });
}

int QNAssetsManager::getVersionPart(const std::string& version, VersionOrder part) {
  if (version.size() != kVersionLength) return 0;
  // "0010005" splits into "001" and "0005", so the major part is 1 and the minor part 5. The
  // maximum turns the −1 of a part that is no number into 0.
  return std::max(toNumber(part == VersionOrder::Major ? version.substr(0, 3) : version.substr(3)), 0);
}

bool QNAssetsManager::checkClientUpdate() {
  if (toNumber(engine::settings::getText(kInstalledClient)) < toNumber(serverClientVersion_)) {
    // Going through the number drops a line end, so "12\r\n" becomes "12" and can be compared with
    // the notes in the settings.
    targetVersion_ = std::to_string(toNumber(serverClientVersion_));
    downType_ = DownType::Client;
  }
  // Tells the truth only if downType_ was None before the call, which update sees to.
  return downType_ != DownType::None;
}

bool QNAssetsManager::checkResourceUpdate() {
  comperTwoVersion(serverResourceVersion_, engine::settings::getText(kInstalledResources));
  return downType_ != DownType::None;
}

// A patch lifts the resources by one version; across major versions, and at the beginning, all of them come anew.
void QNAssetsManager::comperTwoVersion(const std::string& server, const std::string& local) {
  downType_ = DownType::None;
  const int major = getVersionPart(server, VersionOrder::Major);
  const int localMajor = getVersionPart(local, VersionOrder::Major);
  const int localMinor = getVersionPart(local, VersionOrder::Minor);
  // From 0010005 to 0020001 the major part rises, so the full archive is taken and the target is
  // 0020001 itself. A server text that is no version gives 0 for both parts and leads to no
  // download.
  if ((local.size() < 2 && server.size() == kVersionLength) || major > localMajor) {
    downType_ = DownType::Full;
    targetVersion_ = server;
  } else if (major == localMajor && getVersionPart(server, VersionOrder::Minor) > localMinor) {
    downType_ = DownType::Patch;
    // With 0010005 here and 0010008 on the server, the target is 0010006. The later versions
    // follow in further calls of update.
    targetVersion_ = QNModel::convertToString(int32_t{major}, 3) + QNModel::convertToString(int32_t{localMinor + 1}, 4);
  }
}

// --- a step

void QNAssetsManager::update() {
  // Such a call is dropped without a message, so the caller has to ask again. Waiting for the
  // versions also keeps this thread from reading strings that the version thread is still writing.
  if (worker_.joinable() || (versionThread_.joinable() && !versionsKnown_)) return;
  downType_ = DownType::None;
  if (host_.getUrl("").empty()) {
    engine::log("no resversion file url, or no client version file url");
    return sendError(kNoNewVersion);
  }
  // The order matters: comperTwoVersion resets downType_, so the resources are looked at only when
  // there is no new client.
  if (!checkClientUpdate() && !checkResourceUpdate()) {
    engine::log("the is No new version!");
    return sendError(kNoNewVersion);
  }
  checkHaveDown();
  // The address is put together here, on the main thread, because it depends on members. The
  // worker only asks for the length, and the Found message brings that to beginStep.
  startWorker([this, url = completeFileUrl()] {
    const double length = host_.getLength(url);
    if (length >= 0) return helper_->sendMessage({Kind::Found, kNoNewVersion, 0, length});
    logf("%s file not find on server", url.c_str());
    sendError(kNoNewVersion);
  });
}

void QNAssetsManager::checkHaveDown() {
  const bool client = downType_ == DownType::Client;
  // The note must name this very version and the file must still be there, since either may be
  // left over alone. The bare file name is found through the folders that setSearchPath has added.
  haveDown_ = engine::settings::getText(keysOf(downType_).downloaded) == targetVersion_ &&
              engine::files::exists(client ? kPackageFile : kArchiveFile);
  if (!haveDown_) store(keysOf(DownType::Patch).downloaded, "");
}

std::string QNAssetsManager::completeFileUrl() const {
  if (downType_ == DownType::Client) return host_.getUrl(kPackage);
  if (downType_ == DownType::Full) return host_.getUrl(kFullArchive);
  return host_.getUrl("resources/resource_" + targetVersion_ + ".zip");
}

// The file is on the host.
void QNAssetsManager::beginStep(double length) {
  if (!hasRoomFor(length) || !createDownloadedDir()) {
    engine::log("no enough storage!!!");
    return sendError(kNoEnoughStorage);
  }
  // Must come before moveResource: it sets copied_ when it finds a begun archive, as that download
  // could start only after the copy was made.
  const Step step = prepareDown();
  // The delegate asks for the update again afterwards. A new app brings files of its own.
  if (step.type != DownType::Client && moveResource(step.storagePath)) return;
  // The worker gets the step by value, so it doesn't depend on members that belong to the main
  // thread.
  startWorker([this, step] { downloadAndInstall(step); });
}

// On the card, in megabytes. What lies there of an earlier download counts: it is continued, or makes way.
int64_t QNAssetsManager::getRoom() const {
  const int64_t free = std::strtol(phone_.getFreeMegabytes().c_str(), nullptr, 10);
  std::error_code error;
  const auto present = static_cast<int64_t>(fs::file_size(getCardFolder() + fileOf(downType_), error));
  // With 250 MB free and a 40 MB part of the file there, 290 count. The part is rounded down to
  // whole megabytes.
  return error ? free : free + present / kMegabyte;
}

// An archive's files need as much again: they lie beside it before they take the place of the old ones.
bool QNAssetsManager::hasRoomFor(double length) const {
  const double megabytes = length / kMegabyte;
  // A package of 90 MB needs 110 free, an archive of 90 MB needs 180.
  const double needed = downType_ == DownType::Client ? megabytes + kSpared : 2 * megabytes;
  return static_cast<double>(getRoom()) >= needed;
}

// False when there is too little room on the card.
bool QNAssetsManager::createDownloadedDir() {
  const bool client = downType_ == DownType::Client;
  const int64_t free = getRoom();
  if (!storagePath_.empty()) return (onCard_ ? free : 0) >= (client ? 150 : 200);

  const std::string card = getCardFolder();
  // These limits, in megabytes, hold while no folder is chosen yet and come on top of the check by
  // length. Resources need 300, or 200 if their archive is already whole on the card.
  const int needed = client ? 150 : haveDown_ ? 200 : 300;
  if (card.empty() || free < needed) return false;
  onCard_ = true;
  setStoragePath(card);
  return true;
}

QNAssetsManager::Step QNAssetsManager::prepareDown() {
  const std::string folder = storagePath_ + (downType_ == DownType::Client ? kPackages : kResources);
  if (!QNModel::createFolder(storagePath_) || !QNModel::createFolder(folder)) {
    logf("can not create directory %s", folder.c_str());
  }
  downloadFile_ = storagePath_ + fileOf(downType_);
  Step step{
      downType_, engine::settings::getText(kInstalledResources), storagePath_, completeFileUrl(), downloadFile_, 0,
      haveDown_};
  if (haveDown_) return step;

  std::error_code error;
  const auto size = fs::file_size(downloadFile_, error);
  const char* partial = keysOf(downType_).partial;
  const bool begun = engine::settings::getText(partial) == targetVersion_;
  if (begun && error) logf("prepareDown %s is not find ", downloadFile_.c_str());
  // The size of the part becomes the place where the download goes on: with 3,000,000 bytes there,
  // present is 3,000,000.
  if (begun && !error) {
    step.present = static_cast<int64_t>(size);
    copied_ = true;
  } else {
    removeFile(downloadFile_);  // of another version: nothing may be added to it
  }
  // Noted before the first byte arrives, so that a part left by a killed game is known by its
  // version. The old file is removed before this, or its bytes could pass for the new version.
  store(partial, targetVersion_);
  return step;
}

// The patches build on the game's own files, so these go to the card first. False when they are there.
bool QNAssetsManager::moveResource(const std::string& storagePath) {
  if (copied_) {
    engine::log("QNAssetsManager::moveResource is has resources!!!");
    return false;
  }
  // Sent before the worker starts, so that the delegate hears of the beginning before the end.
  send(Kind::Copying);
  startWorker([this, storagePath] { copyOwnFiles(storagePath); });
  return true;
}

// Assigning to a thread that is still joinable would end the program. Therefore update does
// nothing while there is a worker, and handle joins it before the next job begins.
void QNAssetsManager::startWorker(std::function<void()> job) { worker_ = std::thread(std::move(job)); }

// --- on the worker thread. Each job ends with the message that says how it went.

// A shell that can't copy at all does no harm: the game finds its own files where they are.
void QNAssetsManager::copyOwnFiles(const std::string& storagePath) {
  const std::string copy = storagePath + kResources;
  const auto countFiles = [&copy] {
    std::error_code error;
    return std::distance(fs::directory_iterator(copy, error), fs::directory_iterator());
  };
  const auto before = countFiles();
  // From here until the copy has been checked the mark stands, so a game killed in between removes
  // the copy at its next start.
  std::ofstream(storagePath + kCopying).close();
  // A failure that leaves the number of entries as it was means that nothing was copied, which is
  // harmless. If 3 entries have become 40, the copy broke off halfway.
  const bool brokeOff = !phone_.copyAssets(copy) && countFiles() != before;
  if (brokeOff || hasCutFile(storagePath)) {
    removeBrokenCopy(storagePath);
    return sendError(kCreateFile);
  }
  removeFile(storagePath + kCopying);
  send(Kind::Copied);
}

void QNAssetsManager::downloadAndInstall(const Step& step) {
  if (!step.downloaded) {
    send(Kind::Downloading);
    if (const auto error = downLoad(step)) return sendError(*error);
    // This doesn't end the job. It lets the main thread note the whole file while the check goes
    // on, so a restart from now on needn't download it again.
    send(Kind::Downloaded);
  }
  send(Kind::Checking);
  std::optional<ErrorCode> error;
  if (step.type != DownType::Client) {
    error = uncompress(step);
  } else if (!checkMd5Value(step)) {
    error = kDownFileError;
  }
  if (host_.isCancelled()) return;  // what is there will do for the next time
  if (!error) return send(Kind::Updated);
  // For want of room the file stays, as it can be used once there is space. Otherwise it goes, and
  // checkHaveDown then finds it missing in spite of the note, so the next try fetches it anew.
  if (*error != kNoEnoughStorage) removeFile(step.file);
  sendError(*error);
}

std::optional<QNAssetsManager::ErrorCode> QNAssetsManager::downLoad(const Step& step) {
  int shown = 0;  // whole percents
  const auto onProgress = [this, &shown](double downloaded, double total) {
    const int percent = static_cast<int>(downloaded / total * 100);
    // Each percent is sent once at most, 512 of 2048 bytes being 25. The mailbox gives out one
    // message a frame, so one for every block would pile up and delay those behind.
    if (percent <= shown || percent > 100) return;
    shown = percent;
    helper_->sendMessage({Kind::Progress, kNoNewVersion, downloaded, total});
  };
  switch (host_.download(step.url, step.file, step.present, onProgress)) {
    case QNUpdateHost::Result::Done:
      return std::nullopt;
    case QNUpdateHost::Result::Missing:
      logf("%s file not find on server", step.url.c_str());
      return kNoNewVersion;
    case QNUpdateHost::Result::NoSpace:
      engine::log("no enough storage!!!");
      return kNoEnoughStorage;
    case QNUpdateHost::Result::CannotWrite:
      logf("can not create file %s", step.file.c_str());
      removeFile(step.file);
      return kCreateFile;
    case QNUpdateHost::Result::Failed:
      break;
  }
  logf("error when download file %s", step.file.c_str());
  // The part that has arrived stays on the card with its note, and the next update continues it.
  return kNetwork;
}

// A full archive that can't be installed is compared with its list, mended, and gets a second chance.
std::optional<QNAssetsManager::ErrorCode> QNAssetsManager::uncompress(const Step& step) {
  // With 0010005 installed this accepts 0010006, but not 0010005 again, an older version or a text
  // of another length.
  const auto isNewer = [&step](const std::string& version) {
    return version.size() == kVersionLength && numberOf(version) > numberOf(step.installedVersion);
  };
  const auto install = [&] {
    return QNResourceArchive::install(step.file, step.storagePath + kUnpacked, step.storagePath + kResources, isNewer,
                                      [this] { return host_.isCancelled(); });
  };
  auto result = install();
  // The check comes last in the condition because it goes to the network and changes the file. A
  // broken patch isn't mended: it ends as kUncompress, is removed and gets fetched again.
  if (result == QNResourceArchive::Result::Broken && step.type == DownType::Full && checkMd5Value(step)) {
    send(Kind::Checking);
    result = install();
  }
  if (result == QNResourceArchive::Result::Installed) return std::nullopt;
  return result == QNResourceArchive::Result::NoSpace ? kNoEnoughStorage : kUncompress;
}

bool QNAssetsManager::checkMd5Value(const Step& step) {
  const bool client = step.type == DownType::Client;
  const std::string url = host_.getUrl(client ? kClientList : kResourceList);
  const std::string listFile = step.storagePath + (client ? kPackages : kResources) + kListFile;
  const QNUpdateHost::Result result = host_.download(url, listFile, 0, {});
  if (result == QNUpdateHost::Result::CannotWrite) logf("Canot create file %s", listFile.c_str());
  if (result != QNUpdateHost::Result::Done) {
    logf("Canot down %s", url.c_str());
    return false;
  }
  QNBlockList list;
  if (!list.read(listFile)) {
    logf("Canot createWithContentsOfFile %s", listFile.c_str());
    return false;
  }
  // The callback fetches a single range of the file from the host again, so a few bad blocks don't
  // cost the whole download.
  return list.check(step.file, [this, &step](int file, int64_t offset, int64_t size) {
    return host_.repair(step.url, file, offset, size);
  });
}

// --- back on the main thread

void QNAssetsManager::handle(const Message& message) {
  // Whoever hears of the end may begin the next step at once.
  const bool ended = message.kind == Kind::Updated || message.kind == Kind::Error || message.kind == Kind::Copied ||
                     message.kind == Kind::Found;
  // An ending message is the last thing that a worker sends, so this join waits only for its
  // thread to return.
  if (ended && worker_.joinable()) worker_.join();

  // Set before the delegate hears of it, since that may call update at once, and the game's files
  // must not be copied again.
  if (message.kind == Kind::Copied) copied_ = true;
  if (message.kind == Kind::Found) return beginStep(message.total);
  if (message.kind == Kind::Downloaded) return handleDownSucceed();
  if (message.kind == Kind::Updated) return handleUpdateSucceed();
  // What the update itself needs is done above, so it goes on without a delegate. The rest is only
  // news.
  if (!delegate_) return;
  if (message.kind == Kind::Progress) delegate_->onProgress(message.downloaded, message.total);
  if (message.kind == Kind::Error) delegate_->onError(message.error);
  if (message.kind == Kind::Checking) delegate_->onUncompress();
  if (message.kind == Kind::Downloading) delegate_->onDowning(downType_);
  if (message.kind == Kind::Copying) delegate_->onBackUP();
  if (message.kind == Kind::Copied) delegate_->onBackUPOver();
}

void QNAssetsManager::handleDownSucceed() {
  // The whole file is noted before the part is forgotten: if the game is killed between the two,
  // the download still counts as complete.
  store(keysOf(downType_).downloaded, targetVersion_);
  store(keysOf(downType_).partial, "");
}

void QNAssetsManager::handleUpdateSucceed() {
  if (downType_ == DownType::Client) {
    // The package and its note stay, because the installer still has to read the file.
    // removeInstalledPackage clears both once the new app runs.
    install();
    if (delegate_) delegate_->onInstall();
    return;
  }
  store(keysOf(downType_).downloaded, "");
  // Brings the new version into the settings before the delegate hears of the success, so that an
  // update it starts at once compares with 0010006, not 0010005, and goes on to the next patch.
  updateVecsionFromLocal();
  removeFile(downloadFile_);
  engine::files::setSearchPaths(engine::files::getSearchPaths());  // forgets where the old files were
  engine::Director::get().purgeCaches();
  if (delegate_) delegate_->onSuccess();
}

bool QNAssetsManager::checkServerWork() {
  const std::string url = host_.getUrl(kMaintenance);
  // The mere presence of this file on the host means maintenance, whatever it contains. Without a
  // host address the servers count as working. The delegate is called directly, not through the
  // mailbox, so it hears of it before this returns.
  if (url.empty() || !host_.hasFile(url)) return true;
  if (delegate_) delegate_->onError(kServerMaintenance);
  return false;
}
