/*
 * Checks file lookup and writing, settings and secrets against real files in a temporary folder.
 * The fixture points the writable path and two search paths, "new" before "old/", at that folder,
 * and each test puts files there and asks the services for them. Settings and secrets keep their
 * values in memory, so tests call reload to see what truly reached the disk. The log listener only
 * counts lines, which lets tests demand exactly one complaint, or none.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/base/Log.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"

using namespace engine;

namespace {

int logLines = 0;

// Gives each test an empty folder of its own, also for what the game writes.
class ServicesFiles : public testing::Test {
 protected:
  ServicesFiles() {
    // mkdtemp replaces the six X in the buffer it is given, hence a string of our own and data()
    // instead of a constant.
    std::string name = testing::TempDir() + "quen-files-XXXXXX";
    folder = std::string(mkdtemp(name.data())) + "/";
    writablePath_ = files::getWritablePath();
    files::setWritablePath(folder);
    // One path ends in a slash and the other does not. Both must work, and full paths must come
    // out with a single slash.
    files::setSearchPaths({folder + "new", folder + "old/"});
    // Drops the values that an earlier test left in memory, now that the writable path points at
    // an empty folder.
    settings::reload();
    secrets::reload();
    logLines = 0;
    setLogListener([](std::string_view) { ++logLines; });
  }
  ~ServicesFiles() override {
    setLogListener(nullptr);
    files::setSearchPaths({});
    files::setWritablePath(writablePath_);
    // Reloading comes after the old path is back, so nothing from the test's folder stays in
    // memory.
    settings::reload();
    secrets::reload();
    std::filesystem::remove_all(folder);
  }

  void put(const std::string& name, const std::string& bytes) const {
    std::filesystem::create_directories(std::filesystem::path(folder + name).parent_path());
    std::ofstream(folder + name, std::ios::binary) << bytes;
  }

  std::string folder;

 private:
  std::string writablePath_;
};

TEST_F(ServicesFiles, AreFoundThroughTheSearchPathsInOrder) {
  // The length is given because the text holds a zero byte, at which a plain literal would end.
  const std::string bytes("a\0\xFF\n", 4);
  put("old/ui/a.png", bytes);
  EXPECT_EQ(files::fullPath("ui/a.png"), folder + "old/ui/a.png");
  EXPECT_EQ(files::read("ui/a.png"), bytes);
  EXPECT_EQ(files::fullPath(folder + "old/ui/a.png"), folder + "old/ui/a.png");

  EXPECT_FALSE(files::exists("ui/b.png"));
  EXPECT_EQ(files::fullPath("ui/b.png"), "ui/b.png");
  EXPECT_EQ(files::read("ui/b.png"), std::nullopt);
  put("new/ui/b.png", "b");
  EXPECT_TRUE(files::exists("ui/b.png")) << "a miss must not be remembered";

  put("new/ui/a.png", "newer");
  EXPECT_EQ(files::fullPath("ui/a.png"), folder + "old/ui/a.png") << "the same text until the paths change";
  // Setting the same paths again is enough to forget the places found so far, so the newer file
  // now wins.
  files::setSearchPaths(files::getSearchPaths());
  EXPECT_EQ(files::fullPath("ui/a.png"), folder + "new/ui/a.png");

  // The remembered place is now gone. The lookup has to notice this and go on to "old/".
  std::filesystem::remove(folder + "new/ui/a.png");
  EXPECT_EQ(files::read("ui/a.png"), bytes) << "a file that was deleted must not hide the next one";
  EXPECT_FALSE(files::exists("ui")) << "a folder is no file";
  EXPECT_FALSE(files::exists(""));
}

TEST_F(ServicesFiles, CanBeAskedForFromAllThreads) {
  put("old/a", "a");
  std::vector<std::thread> threads;
  for (int t = 0; t < 4; ++t) {
    threads.emplace_back([this, t] {
      for (int i = 0; i < 200; ++i) {
        // One thread swaps the paths while three others look files up. "old" is in the list before
        // and after, so "a" must be found at every moment.
        if (t == 0) files::setSearchPaths({folder + "old"});
        EXPECT_EQ(files::read("a"), "a");
        EXPECT_FALSE(files::exists("b"));
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
}

TEST_F(ServicesFiles, AWriteThatFailsLeavesTheOldFile) {
  ASSERT_TRUE(files::writeWhole(folder + "a", "old"));
  // A folder with something in it can't be replaced by a file, so this write fails at its target.
  // The next one fails because its folder doesn't exist.
  std::filesystem::create_directories(folder + "taken/by/a/folder");
  EXPECT_FALSE(files::writeWhole(folder + "taken", "new"));
  EXPECT_FALSE(files::writeWhole(folder + "nowhere/a", "new"));
  EXPECT_EQ(logLines, 2);
  EXPECT_EQ(files::read(folder + "a"), "old");
  // The two entries are "a" and "taken". A third would be a temporary file of a failed write.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 2) << "something was left behind";
}

TEST_F(ServicesFiles, SettingsComeBackAsTheyWere) {
  // Thirteen bytes, the last three of them one character. They include the signs that the file
  // format itself uses: "=", a line break and a backslash, also one followed by "n".
  const std::string odd("a=b\\n\n\\\0\xFF 名", 13);
  settings::setText("a=\n", odd);
  settings::setInt("volume", -70);
  settings::setBool("on", true);
  settings::setText("empty", "");
  settings::setText("gone", "x");
  settings::remove("gone");
  settings::flush();
  settings::reload();
  EXPECT_EQ(settings::getText("a=\n"), odd);
  EXPECT_EQ(settings::getInt("volume", 5), -70);
  EXPECT_TRUE(settings::getBool("on"));
  EXPECT_EQ(settings::getText("empty", "fallback"), "");
  EXPECT_EQ(settings::getText("gone", "fallback"), "fallback");
  // An empty text is stored, yet it is no number, so the fallback counts.
  EXPECT_EQ(settings::getInt("empty", 5), 5);
  EXPECT_TRUE(settings::getBool("volume", true));
}

TEST_F(ServicesFiles, DamagedSettingsAreOneLogLineAndTheRestOfThem) {
  // Nineteen bytes with two bad lines, the garbage and the "c" without a "=". Together they may
  // cost only one log line.
  put("settings.txt", std::string("a=1\n\0\x01garbage\nb=2\nc", 19));
  EXPECT_EQ(settings::getInt("a"), 1);
  EXPECT_EQ(settings::getInt("b"), 2);
  EXPECT_EQ(logLines, 1);
}

TEST_F(ServicesFiles, SecretsAreForTheUserAlone) {
  secrets::set("password", "very secret");
  // There is no flush before this, so set must have written the secret by itself.
  secrets::reload();
  EXPECT_EQ(secrets::get("password"), "very secret");
  settings::setText("a", "b");
  settings::flush();
  EXPECT_EQ(files::read(folder + "settings.txt"), "a=b\n");
  struct stat info {};
  ASSERT_EQ(stat((folder + "secrets.txt").c_str(), &info), 0);
  // The mask drops the bits for the kind of file. What remains must be reading and writing for the
  // owner and nothing for others.
  EXPECT_EQ(info.st_mode & 0777, 0600u);
  secrets::set("password", "");
  secrets::reload();
  EXPECT_EQ(secrets::get("password"), "");
}

// Two settings that always change together must never come apart.
TEST_F(ServicesFiles, SettingsSurviveAKillAtAnyMoment) {
  for (int round = 0; round < 12; ++round) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t writer = fork();
    if (writer == 0) {
      for (int i = 0;; ++i) {
        const std::string value(20'000, static_cast<char>('a' + i % 26));
        settings::setText("first", value);
        settings::setText("last", value);
        settings::flush();
        // Tells the parent that a first complete file exists. Without this an early kill could
        // leave nothing to read. _exit ends the child without running the test program's own
        // cleanup.
        if (i == 0 && write(ready[1], "x", 1) != 1) _exit(1);
      }
    }
    // With the parent's copy of the writing end closed, the read below returns 0 if the child dies
    // early, instead of waiting forever.
    close(ready[1]);
    char byte = 0;
    EXPECT_EQ(read(ready[0], &byte, 1), 1);
    // From 0 to 7.7 milliseconds, so that the kill hits a different point of the writing in each
    // round.
    usleep(static_cast<useconds_t>(round * 700));
    kill(writer, SIGKILL);
    // Waits until the child is really gone, so that nothing writes while the file is read.
    waitpid(writer, nullptr, 0);
    close(ready[0]);

    settings::reload();
    EXPECT_EQ(settings::getText("first").size(), 20'000u);
    EXPECT_EQ(settings::getText("first"), settings::getText("last"));
    EXPECT_EQ(logLines, 0);
  }
}

}  // namespace
