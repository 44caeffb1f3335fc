/*
 * Tests the updater without the game's screens: which version it picks, how it downloads, resumes,
 * checks and unpacks, and what it refuses. The Updater fixture is the updater's delegate and also
 * stands in for the phone, with a temporary folder as card and app. update() runs a new updater to
 * its end and returns the events it reported, which most tests compare with an expected list. Two
 * derived fixtures start from a broken-off download and from a package with a list of digests. A
 * test must set up host, card and phone before it calls update() or begin(), since these create
 * the updater.
 */
#include <atomic>
#include <chrono>
#include <filesystem>
#include <memory>
#include <thread>

#include "Archives.h"
#include "PracticeHost.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/common/update/QNAssetsManager.h"
#include "support/EngineTest.h"

using namespace engine;
namespace fs = std::filesystem;
using Strings = std::vector<std::string>;

namespace {

constexpr const char* kPatch6 = "resources/resource_0010006.zip";

// The updater with a real host and a phone whose card is a folder. The delegate goes on as the update scene does, and
// notes what it hears.
class Updater : public EngineTest, public QNAssetsManagerDelegateProtocol {
 protected:
  Updater() {
    std::string name = testing::TempDir() + "quen-update-XXXXXX";
    folder_ = std::string(mkdtemp(name.data())) + "/";
    // The folders come before setHost, because an ofstream doesn't create missing directories and
    // the configuration would silently not be written.
    fs::create_directories(folder_ + "app/xml/staticXml");
    fs::create_directories(folder_ + "card");
    setHost(host.getAddress());
    files::setWritablePath(folder_);
    settings::reload();
    files::setSearchPaths({folder_ + "app/"});
    phone.getCardPath = [this] { return folder_ + "card"; };
    phone.getFreeMegabytes = [] { return "1000"; };
    phone.getClientVersion = [] { return "104"; };
    phone.copyAssets = [](const std::string& folder) {
      return bool(std::ofstream(folder + "built-in.txt") << "copied");
    };
    phone.install = [this](const std::string& package) { installed = readFile(package); };
  }
  ~Updater() override {
    // The updater has to go before its folder is deleted. It must also go before the members:
    // folder_ is declared after manager and would be destroyed first, while the phone's functions
    // still read it.
    manager.reset();
    files::setSearchPaths({});
    fs::remove_all(folder_);
  }

  void setHost(const std::string& address) {
    std::ofstream(folder_ + "app/xml/staticXml/dataConfig.xml")
        << "<plist><dict><key>updateHost</key><string>" << address << "</string></dict></plist>";
  }
  void setNewest(const std::string& client, const std::string& resources) {
    host.put("client/version.txt", client);
    host.put("resources/version.txt", resources);
  }
  // What the card has from earlier updates.
  void setInstalled(const std::string& version) {
    // Only these two files are written, and whatever else lies in the folder stays. An empty
    // version leaves an empty version.txt, not a missing one.
    fs::create_directories(resources());
    std::ofstream(resources() + "version.txt") << version;
    std::ofstream(resources() + "old.txt") << "old";
  }
  std::string ownFolder() const { return folder_ + "app/"; }
  std::string storage() const { return folder_ + "card/Bramblet/"; }
  std::string resources() const { return storage() + "resources/"; }
  std::string packageFile() const { return storage() + "tempapk/BrambletUpdateAndroid.apk"; }
  std::string resource(const std::string& name) const { return readFile(resources() + name); }

  // As if the game was started: a new updater, until there is an error or a package to install. Answers what happened.
  Strings update() {
    begin();
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    // A package in installed ends the loop just as an error does. A test that calls update() again
    // after an installation has to empty installed first, or the loop won't run at all.
    while (!ended_ && installed.empty()) {
      if (std::chrono::steady_clock::now() > end) {
        ADD_FAILURE() << "the updater does not come to an end";
        break;
      }
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      step();
      // started_ makes this the first push only, once the versions are known. Later steps are
      // started by onSuccess and onBackUPOver, as the scene does it.
      if (manager->getVersionStatus() && !std::exchange(started_, true)) manager->update();
    }
    return std::exchange(heard_, {});
  }
  void begin() {
    // The old updater is destroyed before the new one is made. Assigning over it would let both
    // exist for a moment, working on the same card.
    manager.reset();
    ended_ = started_ = false;
    manager = std::make_unique<QNAssetsManager>(phone);
    manager->setDelegate(this);
    manager->startDownVersion();
  }

  void onError(QNAssetsManager::ErrorCode error) override {
    heard_.push_back("error " + std::to_string(error));
    ended_ = true;
  }
  void onProgress(double downloaded, double total) override {
    EXPECT_LE(downloaded, total);
    progress.push_back(downloaded);
  }
  void onSuccess() override {
    heard_.push_back("success");
    manager->update();
  }
  void onDowning(QNAssetsManager::DownType type) override {
    // The number is the enum's value: in these tests 1 comes with a patch, 2 with the full archive
    // and 3 with the app's package.
    heard_.push_back("downloading " + std::to_string(static_cast<int>(type)));
  }
  void onUncompress() override { heard_.push_back("checking"); }
  void onBackUP() override { heard_.push_back("copying"); }
  void onBackUPOver() override {
    heard_.push_back("copied");
    manager->update();
  }

  PracticeHost host;
  QNAssetsManager::Phone phone;
  std::unique_ptr<QNAssetsManager> manager;
  std::string installed;  // the package that the phone was told to install
  // Counted in bytes, including what an earlier run left on the card. It grows over several
  // updates until a test clears it.
  std::vector<double> progress;

 private:
  std::string folder_;
  bool started_ = false;
  bool ended_ = false;
  Strings heard_;
};

const Strings kNothingNew = {"error 2"};
// After a success the delegate asks for the next update, and the updater answers that there is
// nothing more with error 2. So a good run ends with an error too.
const Strings kPatched = {"downloading 1", "checking", "success", "error 2"};
const Strings kNetworkFailed = {"downloading 1", "error 1"};

TEST_F(Updater, DecidesWhatIsNext) {
  using Type = QNAssetsManager::DownType;
  // The phone's app is 104. A client of 105 goes before new resources, and its line break is
  // dropped. From 0010005 to 0010007 the next step is the patch 0010006, but from 0010010 to
  // 0020003 it is the full archive. With nothing installed it is the full archive as well. Older
  // versions and answers that aren't versions lead to nothing.
  const struct {
    std::string client, resources, installed;
    Type type;
    std::string target;
  } cases[] = {
      {"104", "0010005", "0010005", Type::None, ""},
      {"103", "0010004", "0010005", Type::None, ""},
      {"104", "0010007", "0010005", Type::Patch, "0010006"},
      {"104", "0020003", "0010010", Type::Full, "0020003"},
      {"104", "0010009", "0020003", Type::None, ""},
      {"104", "0010005", "", Type::Full, "0010005"},
      {"105\n", "0010007", "0010005", Type::Client, "105"},
      {"", "", "0010005", Type::None, ""},
      {"<html>", "001", "", Type::None, ""},
  };
  for (const auto& [client, newest, local, type, target] : cases) {
    SCOPED_TRACE(client + " " + newest + " over " + local);
    setNewest(client, newest);
    setInstalled(local);
    EXPECT_EQ(update(), kNothingNew) << "the host has no archives";
    // update() leaves the updater alive, so its last decision can still be asked for, even though
    // the download itself failed.
    EXPECT_EQ(manager->getDownType(), type);
    EXPECT_EQ(type == Type::None ? "" : manager->getNetVersion(), target);
  }
}

TEST_F(Updater, PassesOnWithoutAHost) {
  for (const std::string address : {"", "http://localhost:1", "https://localhost:1"}) {
    setHost(address);
    EXPECT_EQ(update(), kNothingNew) << address;
  }

  // These two would have a new client.
  std::atomic<int> asked = 0;
  const WebServer plain(false, [&asked](const std::string&) {
    ++asked;
    return WebServer::reply("200 OK", "105");
  });
  setHost(plain.url(""));
  EXPECT_EQ(update(), kNothingNew);
  EXPECT_EQ(asked, 0) << "anybody on the way could answer";

  setNewest("105", "0010005");
  const std::string port = host.getAddress().substr(host.getAddress().rfind(':'));
  setHost("https://127.0.0.1" + port);
  EXPECT_EQ(update(), kNothingNew);
  EXPECT_EQ(host.getRequests(), Strings{}) << "its certificate is for localhost";

  setHost(host.getAddress());
  // This needs no undoing, since the PracticeHost of the next test sets its own authority when it
  // is constructed.
  http::setCertificateAuthority("");
  EXPECT_EQ(update(), kNothingNew);
  EXPECT_EQ(host.getRequests(), Strings{}) << "nobody vouches for this host";
}

TEST_F(Updater, RenewsTheCopyOfAnOlderApp) {
  const struct {
    const char* lastClient;
    const char* app;
    const char* copy;
    bool stays;
  } cases[] = {
      {"104", "0010005", "0010005", true},
      {"103", "0010005", "0010005", false},
      {"103", "0010004", "0010005", true},  // patches have gone beyond the app
      {"", "0010006", "0010005", false},    // installed anew
      {"103", "", "", false},               // the app's files need not have a version
  };
  // When the app is the same as last time, the copy on the card stays. Otherwise it stays only if
  // its version is higher than the app's: 0010005 outlives an app with 0010004, but not one with
  // 0010005 or 0010006.
  for (const auto& [lastClient, app, copy, stays] : cases) {
    SCOPED_TRACE(std::string(lastClient) + " " + app);
    setInstalled(copy);
    std::ofstream(ownFolder() + "version.txt") << app;
    std::ofstream(ownFolder() + "old.txt") << "new";
    settings::setText("current-client-version", lastClient);
    begin();
    // The card is searched before the app's folder, so "old" means that the copy is still there
    // and "new" that it is gone. begin() is enough for this; no update has to run.
    EXPECT_EQ(files::read("old.txt"), stays ? "old" : "new");
  }
}

TEST_F(Updater, ReportsACopyThatFailedAndMakesItAgain) {
  std::ofstream(ownFolder() + "version.txt") << "0010005";
  std::ofstream(ownFolder() + "picture.png") << "whole";
  setNewest("104", "0010006");
  host.putPatch("0010006", makeArchive({{"version.txt", "0010006"}}));
  // Gives the phone a copy function that writes this picture, or none if the text is empty, and
  // then reports the given result. The inner function captures by value because it stays in phone
  // after the arguments are gone.
  const auto copyWith = [this](const std::string& picture, bool succeeds) {
    phone.copyAssets = [=](const std::string& folder) {
      std::ofstream(folder + "version.txt") << "0010005";
      if (!picture.empty()) std::ofstream(folder + "picture.png") << picture;
      return succeeds;
    };
    return update();
  };
  EXPECT_EQ(copyWith("", false), (Strings{"copying", "error 0"}));
  // "wh" is shorter than the app's "whole", so the copy counts as failed although the phone
  // reported success.
  EXPECT_EQ(copyWith("wh", true), (Strings{"copying", "error 0"})) << "whatever the phone says";
  // Read from the app's own folder: the incomplete copy must not hide the good file.
  EXPECT_EQ(files::read("picture.png"), "whole");
  EXPECT_EQ(copyWith("whole", true), (Strings{"copying", "copied", "downloading 1", "checking", "success", "error 2"}));
}

TEST_F(Updater, InstallsTwoPatchesInARow) {
  setInstalled("0010005");
  setNewest("104", "0010007");
  host.putPatch("0010006", makeArchive({{"version.txt", "0010006"}, {"a/b/new.txt", "six"}, {"old.txt", "six"}}));
  // The folder "a/" already exists from the patch before, which must not be an error. old.txt
  // isn't in this archive, so it keeps the "six" of the first patch.
  host.putPatch("0010007", makeArchive({{"a/", ""}, {"a/b/new.txt", "seven"}, {"version.txt", "0010007"}}));
  EXPECT_EQ(update(),
            (Strings{"downloading 1", "checking", "success", "downloading 1", "checking", "success", "error 2"}));
  EXPECT_EQ(resource("version.txt"), "0010007");
  EXPECT_EQ(resource("a/b/new.txt"), "seven");
  EXPECT_EQ(resource("old.txt"), "six");
  EXPECT_EQ(files::read("old.txt"), "six") << "the game finds the new files first";
  EXPECT_FALSE(fs::exists(resources() + "temp_resource.zip"));
  EXPECT_FALSE(fs::exists(resources() + "built-in.txt")) << "the game's own files would have hidden newer ones";
  // A new updater reads the version from the card, so the patches aren't fetched twice.
  EXPECT_EQ(update(), kNothingNew);
}

TEST_F(Updater, BeginsWithTheFullArchive) {
  setNewest("104", "0010005");
  host.put("resources/resource_all.zip", makeArchive({{"version.txt", "0010005"}, {"all.txt", "all"}}));
  EXPECT_EQ(update(), (Strings{"copying", "copied", "downloading 2", "checking", "success", "error 2"}));
  EXPECT_EQ(resource("built-in.txt"), "copied");
  EXPECT_EQ(resource("all.txt"), "all");
}

TEST_F(Updater, ForgetsACopyThatWasBrokenOff) {
  fs::create_directories(resources());
  std::ofstream(resources() + "half.txt") << "ha";
  std::ofstream(resources() + "version.txt") << "0010005";
  // This marker means that a copy was begun and not finished. It outweighs version.txt, which
  // looks complete here, so the folder is emptied and copied anew.
  std::ofstream(storage() + "copying").close();
  setNewest("104", "0010005");
  host.put("resources/resource_all.zip", makeArchive({{"version.txt", "0010005"}}));
  EXPECT_EQ(update().front(), "copying");
  EXPECT_FALSE(fs::exists(resources() + "half.txt"));
  EXPECT_EQ(resource("built-in.txt"), "copied");
}

// --- downloads that break off, and hosts that can't continue them

class UpdaterResumes : public Updater {
 protected:
  static constexpr size_t kFirst = 200'000;

  UpdaterResumes() {
    setInstalled("0010005");
    setNewest("104", "0010006");
    host.putPatch("0010006", archive);
    // The connection breaks after the first bytes.
    host.setTricks([this](const std::string& path, const std::string&) -> PracticeHost::Trick {
      if (path != kPatch6) return {};
      const std::string whole = WebServer::reply("200 OK", archive);
      // The whole reply is headers plus archive. Taking the archive's size away leaves the length
      // of the headers, and kFirst more bytes are then sent. The client gets 200000 bytes of
      // content and then the end of the connection.
      return {true, whole.substr(0, whole.size() - archive.size() + kFirst)};
    });
    EXPECT_EQ(update(), kNetworkFailed);
    EXPECT_EQ(fs::file_size(file), kFirst);
    host.setTricks({});
    // Thrown away together with the progress, so that a test sees only its own run.
    host.getRequests();
    progress.clear();
  }
  // Only the first request for the archive gets this answer.
  void trickOnce(const std::string& answer) {
    host.setTricks(
        [answer, played = false](const std::string& path, const std::string&) mutable -> PracticeHost::Trick {
          // The path is compared first, so requests for the version files don't use up the one
          // answer. From the second request for the archive on, the host answers properly.
          if (path != kPatch6 || std::exchange(played, true)) return {};
          return {true, answer};
        });
  }

  const std::string noise = makeNoise(500'000);
  // Built from noise, so it must be declared after it. Both are ready before the constructor's
  // body puts the archive on the host.
  const std::string archive = makeArchive({{"noise", noise}, {"version.txt", "0010006"}});
  const std::string file = resources() + "temp_resource.zip";
};

TEST_F(UpdaterResumes, WhereItWasKilled) {
  EXPECT_EQ(update(), kPatched);
  EXPECT_EQ(host.getRequests().back(), std::string(kPatch6) + " bytes=200000-");
  EXPECT_GT(progress.front(), kFirst) << "it counts what was there";
  EXPECT_EQ(progress.back(), archive.size());
  // Compared inside EXPECT_TRUE, because EXPECT_EQ would print both strings of half a million
  // bytes when they differ.
  EXPECT_TRUE(resource("noise") == noise);
}

TEST_F(UpdaterResumes, WhateverTheHostAnswers) {
  // The request was for byte 200000 onwards, but this part begins at 100. Appended to the file, it
  // would spoil the archive. The next answer has the right bytes without saying where they belong,
  // and the last one claims a file shorter than what is already there.
  const std::string wrongPlace =
      WebServer::reply("206 Partial Content", archive.substr(100), "Content-Range: bytes 100-500300/500301\r\n");
  const std::string noPlace = WebServer::reply("206 Partial Content", archive.substr(kFirst));
  const std::string refused = WebServer::reply("416 Range Not Satisfiable", "", "Content-Range: bytes */100\r\n");
  for (const std::string& answer : {WebServer::reply("200 OK", archive), wrongPlace, noPlace, refused}) {
    SCOPED_TRACE(answer.substr(0, 100));
    setInstalled("0010005");
    std::ofstream(file) << archive.substr(0, kFirst);
    // Says which version the unfinished file belongs to. It is set in each round, as the round
    // before ended with a finished download.
    settings::setText("resource_file_version", "0010006");
    trickOnce(answer);
    EXPECT_EQ(update(), kPatched);
    EXPECT_TRUE(resource("noise") == noise);
  }
}

TEST_F(UpdaterResumes, AfterAnErrorPage) {
  trickOnce(WebServer::reply("503 Service Unavailable", "<html>come back later</html>"));
  EXPECT_EQ(update(), kNetworkFailed);
  EXPECT_TRUE(readFile(file) == archive.substr(0, kFirst)) << "the page is not in the file";
  // The part starts in the right place but stops after 1000 bytes, while the request was
  // open-ended. That counts as a broken connection, and the following run goes on from what the
  // card has.
  trickOnce(WebServer::reply("206 Partial Content", archive.substr(kFirst, 1000),
                             "Content-Range: bytes 200000-200999/" + std::to_string(archive.size()) + "\r\n"));
  EXPECT_EQ(update(), kNetworkFailed) << "less than was asked for";
  EXPECT_EQ(update(), kPatched);
  EXPECT_TRUE(resource("noise") == noise);
}

TEST_F(UpdaterResumes, AWholeFile) {
  // Nothing is left to ask for. A range that begins at the end of the file gets a 416 from the
  // host, whose total equals the file's size. Here that means complete, unlike the 416 with a
  // total of 100 above.
  std::ofstream(file) << archive;
  EXPECT_EQ(update(), kPatched) << "killed just before it was noted";
  EXPECT_TRUE(resource("noise") == noise);
}

TEST_F(UpdaterResumes, NothingOfAnotherVersion) {
  // The constructor left 200000 bytes of patch 0010006 on the card. Continuing them with bytes of
  // 0010007 would mix two archives, so the request has to begin at 0.
  setInstalled("0010006");
  setNewest("104", "0010007");
  host.putPatch("0010007", makeArchive({{"noise", "seven"}, {"version.txt", "0010007"}}));
  EXPECT_EQ(update(), kPatched);
  EXPECT_EQ(host.getRequests().back(), "resources/resource_0010007.zip bytes=0-");
  EXPECT_EQ(resource("noise"), "seven");
}

// --- damage

class UpdaterChecks : public Updater {
 protected:
  static constexpr size_t kBlock = 150'000;
  UpdaterChecks() {
    setInstalled("0010005");
    setNewest("105", "0010005");
    host.put("client/brambletAndroid.apk", package);
    host.putList("client/md5List.xml", package, kBlock);
  }
  // Whole files arrive with a wrong byte in the second block.
  static PracticeHost::Trick damage(const std::string& bytes, const std::string& range) {
    // Repairs ask for a narrower range and get an honest answer here, unless the test plays its
    // own trick.
    if (range != "bytes=0-") return {};
    std::string damaged = bytes;
    // Byte 150010 lies in the second block, which covers 150000 to 299999. One flipped bit keeps
    // the length and changes only the digest.
    damaged[kBlock + 10] ^= 1;
    return {true, WebServer::reply("200 OK", damaged)};
  }
  // That makes 300300 bytes in blocks of 150000, 150000 and 300.
  const std::string package = makeNoise(2 * kBlock + 300);  // the last block is a small one
};

TEST_F(UpdaterChecks, MendsABlockOfThePackage) {
  host.setTricks([this](const std::string& path, const std::string& range) {
    return path == "client/brambletAndroid.apk" ? damage(package, range) : PracticeHost::Trick();
  });
  EXPECT_EQ(update(), (Strings{"downloading 3", "checking"}));
  EXPECT_TRUE(installed == package);
  // Only the damaged block is fetched again; both ends of the range are included.
  EXPECT_EQ(host.getRequests().back(), "client/brambletAndroid.apk bytes=150000-299999");
}

TEST_F(UpdaterChecks, KeepsThePackageUntilTheNewAppRuns) {
  update();
  for (int i = 0; i < 2; ++i) {
    // Without this, update() would see the package of the round before and return at once.
    installed.clear();
    EXPECT_EQ(update(), Strings{"checking"}) << "the player has called the installer off";
    EXPECT_TRUE(installed == package);
  }
  phone.getClientVersion = [] { return "105"; };
  EXPECT_TRUE(fs::exists(packageFile()));
  begin();
  // Once the phone reports the version that the package brought, the next start deletes it.
  EXPECT_FALSE(fs::exists(packageFile()));
}

TEST_F(UpdaterChecks, AddsNothingWhenTheListMakesTheLastBlockTooLong) {
  // The list claims one block of 400000 bytes, but the package has only 300300. The digest matches
  // the real bytes, so the package must be installed with its own length and no filling.
  host.put("client/md5List.xml",
           "<plist><dict><key>count</key><string>1</string><key>1</key><dict><key>size</key><string>400000</string>"
           "<key>md5</key><string>" +
               CMD5Checksum::GetMD5OfString(package) + "</string></dict></dict></plist>");
  update();
  EXPECT_TRUE(installed == package);
}

TEST_F(UpdaterChecks, InstallsNoDamagedPackage) {
  // Each answers a repair with something else: still damaged, the whole file, other bytes, too few.
  const std::string bad(kBlock, 'x');
  const std::string place = "Content-Range: bytes 150000-299999/300300\r\n";
  const std::string repairs[] = {
      WebServer::reply("206 Partial Content", bad, place), WebServer::reply("200 OK", package),
      WebServer::reply("206 Partial Content", package.substr(0, kBlock), "Content-Range: bytes 0-149999/300300\r\n"),
      WebServer::reply("206 Partial Content", "x", place)};
  for (const std::string& repair : repairs) {
    SCOPED_TRACE(repair.substr(0, 100));
    host.getRequests();
    host.setTricks([this, &repair](const std::string& path, const std::string& range) {
      if (path != "client/brambletAndroid.apk") return PracticeHost::Trick();
      return range == "bytes=0-" ? damage(package, range) : PracticeHost::Trick{true, repair};
    });
    EXPECT_EQ(update(), (Strings{"downloading 3", "checking", "error 3"}));
    EXPECT_EQ(installed, "");
    EXPECT_FALSE(fs::exists(packageFile()));
    const size_t asked = std::ranges::count(host.getRequests(), "client/brambletAndroid.apk bytes=150000-299999");
    // The address tells whether this is the first repair. That one has the right length and place
    // but wrong bytes, and is asked for three times. The other three answers don't fit the request
    // and end the attempt after one.
    EXPECT_EQ(asked, &repair == repairs ? 3u : 1u);
  }
}

TEST_F(UpdaterChecks, MendsAFullArchive) {
  // The client is back at the phone's own 104, so the resources are next, and from 0010005 to
  // 0020001 that takes the full archive.
  setNewest("104", "0020001");
  const std::string noise = makeNoise(2 * kBlock);
  const std::string archive = makeArchive({{"noise", noise}, {"version.txt", "0020001"}});
  host.put("resources/resource_all.zip", archive);
  host.putList("resources/md5List.xml", archive, kBlock);
  host.setTricks([&archive](const std::string& path, const std::string& range) {
    return path == "resources/resource_all.zip" ? damage(archive, range) : PracticeHost::Trick();
  });
  // One "checking" is for the blocks in the list, as with the package, the other for the archive's
  // own files, as with a patch.
  EXPECT_EQ(update(), (Strings{"downloading 2", "checking", "checking", "success", "error 2"}));
  EXPECT_TRUE(resource("noise") == noise);
}

TEST_F(UpdaterChecks, RefusesBadArchives) {
  setNewest("104", "0010006");
  std::string damaged = makeArchive({{"version.txt", "0010006"}, {"old.txt", "NEW"}, {"last", "last"}});
  // Without compression the name "last" is directly followed by the content "last". Offset 5 is
  // therefore the second letter of the content, which becomes "lXst" and no longer fits its
  // checksum.
  damaged[damaged.find("lastlast") + 5] = 'X';
  const ArchiveFiles good = {{"version.txt", "0010006"}, {"old.txt", "new"}};
  std::vector<std::string> archives = {damaged, "no archive", makeArchive({{"old.txt", "new"}}),
                                       makeArchive({{"version.txt", "0010005"}, {"old.txt", "new"}})};
  // Names that climb out of the folder, are absolute or contain a backslash. One such name must
  // spoil the whole archive, even though its other files are good.
  for (const std::string name : {"../out.txt", "a/../../out.txt", "a/..", "/tmp/quen-out.txt", "..\\out.txt", "a\\b"}) {
    ArchiveFiles hostile = good;
    hostile.emplace_back(name, "out");
    archives.push_back(makeArchive(hostile));
  }
  archives.push_back(makeArchive({good[0], good[1], {std::string(600, 'a'), "long"}}));
  // "file" can't be a file and a folder at once, so unpacking fails halfway. What was unpacked
  // until then has to go as well.
  archives.push_back(makeArchive({good[0], good[1], {"file", ""}, {"file/inside", ""}}));
  for (size_t i = 0; i < archives.size(); ++i) {
    SCOPED_TRACE(i);
    host.putPatch("0010006", archives[i]);
    EXPECT_EQ(update(), (Strings{"downloading 1", "checking", "error 4"}));
    size_t found = 0;
    for (const auto& entry : fs::recursive_directory_iterator(storage())) found += entry.is_regular_file();
    // The two are version.txt and old.txt. Neither the archive nor unpacked files may remain, and
    // this also gives the next round the same start.
    EXPECT_EQ(found, 2u) << "nothing came, and nothing is left over";
    EXPECT_EQ(resource("version.txt"), "0010005");
    EXPECT_EQ(resource("old.txt"), "old");
  }
  EXPECT_FALSE(fs::exists("/tmp/quen-out.txt"));
}

TEST_F(Updater, WantsEnoughRoom) {
  std::string free;
  const std::string unpacked = storage() + "unpacked";
  // As long as the leftover folder exists, the phone reports no room. The update with 200 MB
  // therefore succeeds only if the updater removes the folder before it asks.
  phone.getFreeMegabytes = [&] { return fs::exists(unpacked) ? "0" : free; };
  setNewest("104", "0010005");
  host.put("resources/resource_all.zip", makeArchive({{"version.txt", "0010005"}}));
  const Strings full = {"error 6"};
  // The limits are tested from both sides: 250 is too little for a first update, which copies the
  // app's files too, while a patch fails with 199 and runs with 200, and a package fails with 149
  // and runs with 150.
  free = "250";
  EXPECT_EQ(update(), full) << "the first time there is more to come";
  setInstalled("0010004");
  host.putPatch("0010005", makeArchive({{"version.txt", "0010005"}}));
  free = "199";
  EXPECT_EQ(update(), full);
  free = "200";
  fs::create_directories(unpacked);
  EXPECT_EQ(update(), kPatched) << "killed while it unpacked an archive";
  setNewest("105", "0010005");
  host.put("client/brambletAndroid.apk", "package");
  host.putList("client/md5List.xml", "package", 3);
  free = "149";
  EXPECT_EQ(update(), full);
  free = "150";
  fs::remove_all(storage());
  EXPECT_EQ(update(), (Strings{"downloading 3", "checking"})) << "a new app needs no copy of the old one's files";
  EXPECT_EQ(installed, "package");
}

TEST_F(Updater, AsksForTheLengthBeforeItTakesTheRoom) {
  constexpr size_t kMegabyte = 1024 * 1024;
  std::string free;
  phone.getFreeMegabytes = [&free] { return free; };
  host.put("client/brambletAndroid.apk", "package");
  host.putList("client/md5List.xml", "package", 3);
  host.putPatch("0010006", makeArchive({{"version.txt", "0010006"}}));
  const Strings full = {"error 6"};
  const Strings fetched = {"downloading 3", "checking"};
  // What is on the card counts: of 1200 MB with 700 present, 500 are missing and 600 free are
  // enough. A resource archive needs room twice, for itself and its unpacked files: 150 MB don't
  // fit into 250, but 100 MB do.
  const struct {
    std::string client;
    size_t megabytes;
    size_t present;  // of them, by an earlier download
    const char* free;
    Strings heard;
  } cases[] = {
      {"105", 1200, 0, "700", full},
      {"105", 1200, 0, "1200", full},  // nothing would be left
      {"105", 1200, 700, "600", fetched},
      {"105", 120, 0, "200", fetched},  // as much as it ever needs, wherever it breaks off
      {"105", 120, 100, "100", fetched},
      {"105", 120, 120, "80", {"checking"}},
      {"104", 150, 0, "250", full},  // the archive's files lie beside it
      {"104", 100, 0, "250", kPatched},
  };
  for (const auto& [client, megabytes, present, room, heard] : cases) {
    SCOPED_TRACE(client + ": " + std::to_string(megabytes) + " MB, " + std::to_string(present) + " there, free " +
                 room);
    fs::remove_all(storage());
    if (client == "104") setInstalled("0010005");
    setNewest(client, "0010006");
    // The claim changes only the answer to a question for headers. A real download still gets the
    // few bytes that were put there, so no round moves megabytes.
    host.claimMegabytes("client/brambletAndroid.apk", megabytes);
    host.claimMegabytes(kPatch6, megabytes);
    free = room;
    if (present > 0) {
      fs::create_directories(storage() + "tempapk");
      std::ofstream(packageFile()) << "package";
      // Stretches the file to its claimed size without writing that much, as the updater looks at
      // the length of what is there.
      fs::resize_file(packageFile(), present * kMegabyte);
    }
    // An unfinished package is noted under the first name, a finished one under the second. With
    // 120 of 120 MB present only the second is set, so the updater goes straight to checking.
    settings::setText("client_file_version", present < megabytes ? client : "");
    settings::setText("downloaded-client-version", present < megabytes ? "" : client);
    host.getRequests();
    EXPECT_EQ(update(), heard);
    // Emptied for the next round, whose update() would otherwise end at once. Whatever was
    // stretched on the card, the package installed is the seven bytes the host really has.
    EXPECT_EQ(std::exchange(installed, ""), client == "105" && heard != full ? "package" : "");
    if (heard == full) {
      // The host doesn't note questions for headers, so asking for the length doesn't show here.
      EXPECT_EQ(host.getRequests().size(), 2u) << "nothing but the versions";
    }
  }
}

// The player leaves while the host has gone silent.
TEST_F(Updater, EndsAtOnceWhenNobodyWaits) {
  setInstalled("0010005");
  setNewest("104", "0010006");
  host.putPatch("0010006", "archive");
  for (const std::string silent : {"client/version.txt", kPatch6}) {
    host.setTricks([&silent](const std::string& path, const std::string&) {
      // Requests for other paths are answered normally, so in the second round the updater gets
      // past the versions and hangs in the archive.
      return PracticeHost::Trick{path == silent, ""};
    });
    host.getRequests();
    begin();
    bool asked = false;
    for (int i = 0; i < 5000 && !asked; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      step();
      if (manager->getVersionStatus()) manager->update();
      // getRequests() empties the host's notes, so a hit has to be remembered in asked. The loop
      // ends as soon as the silent request has arrived, which is when the transfer hangs.
      for (const std::string& request : host.getRequests()) asked = asked || request.starts_with(silent);
    }
    EXPECT_TRUE(asked);
    const auto start = std::chrono::steady_clock::now();
    // Destroying the updater has to break off the hanging transfer instead of waiting for an
    // answer that won't come.
    manager.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
  }
}

TEST_F(Updater, KnowsMaintenance) {
  begin();
  EXPECT_TRUE(manager->checkServerWork());
  host.put("ReadMe.txt", "back at noon");
  EXPECT_FALSE(manager->checkServerWork());
  // A ReadMe.txt on the host means maintenance. It is reported, yet the run goes on to its usual
  // end. Both errors must come before the loop in update() looks at ended_ again, or the second
  // would be lost.
  EXPECT_EQ(update(), (Strings{"error 7", "error 2"}));
}

TEST_F(Updater, AsksHowLongAFileIs) {
  host.put("some.zip", "twelve bytes");
  begin();
  double length = 0;
  manager->getDownloadFileLenth(host.getAddress() + "/some.zip", length);
  EXPECT_EQ(length, 12);
  manager->getDownloadFileLenth(host.getAddress() + "/none.zip", length);
  // A file that the host doesn't have gives -1 and doesn't leave the 12 from before.
  EXPECT_EQ(length, -1);
}

}  // namespace
