#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "engine/base/Ref.h"
#include "module/common/update/QNUpdateHost.h"
#include "module/jni/QNJni.h"

class QNAssetsManagerDelegateProtocol;

// Brings the game up to date before the login: a new client package, which the phone installs, or new resources, a
// version at a time. What it downloads lies on the phone's card, where the game looks before its own files. An
// interrupted download is continued, also after a restart.
//
// Where it asks is `updateHost` in "xml/staticXml/dataConfig.xml"; without one there is never anything new.
class QNAssetsManager {
 public:
  enum ErrorCode {
    kCreateFile = 0,
    kNetwork = 1,
    kNoNewVersion = 2,  // nothing to do, or the host lacks the file
    kDownFileError = 3,
    kUncompress = 4,
    kNoEnoughStorage = 6,
    kServerMaintenance = 7,
  };
  enum class DownType { None = 0, Patch = 1, Full = 2, Client = 3 };
  enum class VersionOrder { Major = 0, Minor = 1 };

  // What the updater wants from the phone.
  struct Phone {
    std::function<std::string()> getCardPath = &QNJni::getTCardPath;
    std::function<std::string()> getFreeMegabytes = &QNJni::getSDAvailaleSize;
    std::function<std::string()> getClientVersion = &QNJni::getClientVecsion;
    std::function<bool(const std::string& folder)> copyAssets = &QNJni::copyAssets;
    std::function<void(const std::string& package)> install = &QNJni::apkupdate;
  };

  struct Message {
    enum class Kind { Updated, Downloaded, Progress, Error, Checking, Downloading, Copying, Copied, Found };
    Kind kind;
    ErrorCode error = kNoNewVersion;
    double downloaded = 0;
    double total = 0;
  };

  // Takes the worker threads' news to the main thread, one a frame.
  class Helper : public engine::Ref {
   public:
    explicit Helper(QNAssetsManager& owner) : owner_(owner) {}
    void sendMessage(const Message& message);  // any thread
    void update(float seconds);

   private:
    QNAssetsManager& owner_;
    std::mutex mutex_;
    std::vector<Message> messages_;
  };

  QNAssetsManager() : QNAssetsManager(Phone()) {}
  explicit QNAssetsManager(Phone phone);
  virtual ~QNAssetsManager();  // cancels what runs and waits for it
  QNAssetsManager(const QNAssetsManager&) = delete;
  QNAssetsManager& operator=(const QNAssetsManager&) = delete;

  void setDelegate(QNAssetsManagerDelegateProtocol* delegate) { delegate_ = delegate; }

  // First the newest versions are asked for. Once they are known, each `update` does one step, and the delegate hears
  // how it went; `kNoNewVersion` ends the last one.
  void startDownVersion();
  bool getVersionStatus() const { return versionsKnown_; }
  virtual void update();
  void install() const { phone_.install(downloadFile_); }  // again, after `onInstall`

  virtual bool checkClientUpdate();
  virtual bool checkResourceUpdate();
  virtual void checkHaveDown();

  // These two wait for the host's answer.
  bool checkServerWork();  // false, and an error for the delegate, while the servers are under maintenance
  void getDownloadFileLenth(const std::string& url, double& length) const { length = host_.getLength(url); }

  const std::string& getClientVersion() const { return clientVersion_; }
  const std::string& getSerResVersion() const { return serverResourceVersion_; }
  const std::string& getSerCliVersion() const { return serverClientVersion_; }
  const std::string& getNetVersion() const { return targetVersion_; }  // the one that is being fetched
  DownType getDownType() const { return downType_; }
  const std::string& getStoragePath() const { return storagePath_; }
  void setStoragePath(std::string path);
  unsigned getConnectionTimeout() const { return host_.getConnectionTimeout(); }
  void setConnectionTimeout(unsigned seconds) { host_.setConnectionTimeout(seconds); }
  bool getIsCreateThread() const { return worker_.joinable(); }

  // Of a version like "0010005"; 0 for anything else.
  static int getVersionPart(const std::string& version, VersionOrder part);

 private:
  // What the worker has to know of the step that it does.
  struct Step {
    DownType type;
    std::string installedVersion;
    std::string storagePath;
    std::string url;
    std::string file;
    int64_t present;  // bytes of the file that are there
    bool downloaded;  // all of them
  };

  void removeOutdatedCopy(const std::string& folder) const;
  void removeInstalledPackage(const std::string& folder) const;
  void updateVecsionFromLocal();
  bool initResVecFromFile(const std::string& folder);
  std::string getCardFolder() const;
  void comperTwoVersion(const std::string& server, const std::string& local);
  std::string completeFileUrl() const;

  void beginStep(double length);
  int64_t getRoom() const;
  bool hasRoomFor(double length) const;
  bool createDownloadedDir();
  Step prepareDown();
  bool moveResource(const std::string& storagePath);
  void startWorker(std::function<void()> job);

  // --- on the worker thread
  void copyOwnFiles(const std::string& storagePath);
  void downloadAndInstall(const Step& step);
  std::optional<ErrorCode> downLoad(const Step& step);
  std::optional<ErrorCode> uncompress(const Step& step);
  bool checkMd5Value(const Step& step);

  // --- back on the main thread
  void send(Message::Kind kind) { helper_->sendMessage({kind}); }
  void sendError(ErrorCode error) { helper_->sendMessage({Message::Kind::Error, error}); }
  void handle(const Message& message);
  void handleDownSucceed();
  void handleUpdateSucceed();

  const Phone phone_;
  QNUpdateHost host_;
  QNAssetsManagerDelegateProtocol* delegate_ = nullptr;
  engine::Ptr<Helper> helper_;
  std::thread versionThread_;
  std::thread worker_;

  std::string storagePath_;  // ends in a slash; empty until known
  bool onCard_ = false;
  bool copied_ = false;  // the game's own files lie there
  std::string clientVersion_;
  std::string serverClientVersion_;  // the version thread's own until the versions are known
  std::string serverResourceVersion_;
  std::atomic<bool> versionsKnown_ = false;

  DownType downType_ = DownType::None;
  std::string targetVersion_;
  std::string downloadFile_;
  bool haveDown_ = false;  // the file of that version is completely there
};

// Hears on the main thread how the update goes.
class QNAssetsManagerDelegateProtocol {
 public:
  virtual ~QNAssetsManagerDelegateProtocol() = default;
  virtual void onError(QNAssetsManager::ErrorCode /*error*/) {}
  virtual void onProgress(double /*downloaded*/, double /*total*/) {}
  virtual void onSuccess() {}
  virtual void onDowning(QNAssetsManager::DownType /*type*/) {}
  virtual void onUncompress() {}
  virtual void onBackUP() {}
  virtual void onBackUPOver() {}
  virtual void onInstall() {}  // the phone's installer has the new client; whoever calls it off comes back here
};
