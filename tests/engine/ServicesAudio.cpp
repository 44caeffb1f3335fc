/*
 * Checks music and effects without a sound device, using small files that each test writes into a
 * folder of its own. The fixture picks SDL's dummy driver before the first audio call and has a
 * listener count the log lines. That count tells whether trouble was reported, and how often.
 * Audio starts with the first call that needs it, so a test can still choose another driver
 * beforehand.
 */
#include <SDL_hints.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "engine/base/Log.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "support/Phone.h"

using namespace engine;

namespace {

std::string lastLine;
int logLines = 0;

// A quiet sound of so many samples (8,000 a second).
std::string wave(uint32_t samples) {
  std::string bytes = "RIFF";
  const auto add = [&bytes](uint32_t number, int count) {
    // Lowest byte first, as the format wants it: add(300, 2) writes 44 and then 1.
    for (int i = 0; i < count; ++i) bytes += static_cast<char>(number >> 8 * i);
  };
  // What follows this field: 4 bytes of WAVE, 24 of the format chunk, 8 of the data header, and
  // one byte a sample.
  add(36 + samples, 4);
  bytes += "WAVEfmt ";
  // The format chunk: 16 bytes long, plain PCM, one channel, 8,000 samples and as many bytes a
  // second, 1 byte a sample, 8 bits.
  add(16, 4), add(1, 2), add(1, 2), add(8000, 4), add(8000, 4), add(1, 2), add(8, 2);
  bytes += "data";
  add(samples, 4);
  // Samples of 8 bits are unsigned, so silence is the middle value and not 0.
  return bytes + std::string(samples, '\x80');
}

class ServicesAudio : public testing::Test {
 protected:
  ServicesAudio() {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    // mkdtemp writes the final name over the X's, so it needs a string it may change.
    std::string name = testing::TempDir() + "quen-audio-XXXXXX";
    folder_ = mkdtemp(name.data());
    files::setSearchPaths({folder_});
    // Ten seconds, long enough to be still playing at each check; the short one lasts a hundredth
    // of a second.
    put("long.wav", wave(80'000));
    put("other.wav", wave(80'000));
    put("short.wav", wave(80));
    // Starts like a real Ogg file, so it is found and recognised but can't be decoded.
    put("damaged.ogg", "OggS and nothing that follows");
    logLines = 0;
    setLogListener([](std::string_view line) {
      ++logLines;
      lastLine = line;
    });
  }
  ~ServicesAudio() override {
    // Goes first, while the files and the listener are still there.
    audio::shutdown();
    setLogListener(nullptr);
    files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

 private:
  void put(const std::string& name, const std::string& bytes) const {
    std::ofstream(folder_ + "/" + name, std::ios::binary) << bytes;
  }
  std::string folder_;
};

TEST_F(ServicesAudio, PlaysOneTrackAtATime) {
  audio::setMusicVolume(0.25f);
  audio::playMusic("long.wav", true);
  EXPECT_TRUE(audio::isMusicPlaying());
  audio::pauseMusic();
  // A paused track does not count as playing but keeps its file name, whereas a stopped one loses
  // it and can't be resumed.
  EXPECT_FALSE(audio::isMusicPlaying());
  EXPECT_EQ(audio::getMusicFile(), "long.wav");
  audio::resumeMusic();
  EXPECT_TRUE(audio::isMusicPlaying());
  audio::rewindMusic();
  EXPECT_TRUE(audio::isMusicPlaying());
  audio::preloadMusic("other.wav");
  audio::playMusic("other.wav", false);
  EXPECT_EQ(audio::getMusicFile(), "other.wav");
  EXPECT_EQ(audio::getMusicVolume(), 0.25f);
  audio::stopMusic();
  audio::resumeMusic();
  EXPECT_FALSE(audio::isMusicPlaying());
  EXPECT_EQ(audio::getMusicFile(), "");
  EXPECT_EQ(logLines, 0);
}

TEST_F(ServicesAudio, PlaysManyEffectsWithIdsOfTheirOwn) {
  const unsigned first = audio::playEffect("long.wav", true);
  const unsigned second = audio::playEffect("long.wav");
  // 0 is what playEffect returns when it could not load the file.
  EXPECT_NE(first, 0u);
  EXPECT_NE(second, 0u);
  EXPECT_NE(first, second);
  audio::pauseEffect(first);
  audio::resumeEffect(first);
  audio::stopEffect(first);
  // An id that belongs to no effect is passed over without a log line.
  audio::stopEffect(12345);
  audio::unloadEffect("long.wav");  // while the second still plays
  audio::pauseAllEffects();
  audio::resumeAllEffects();
  audio::stopAllEffects();
  for (int i = 0; i < 100; ++i) audio::playEffect("short.wav");  // more than can sound at once
  EXPECT_EQ(logLines, 0);
}

TEST_F(ServicesAudio, AMissingOrDamagedFileIsSilenceAndOneLine) {
  for (const std::string file : {"missing.mp3", "damaged.ogg"}) {
    logLines = 0;
    EXPECT_EQ(audio::playEffect(file), 0u);
    EXPECT_EQ(audio::playEffect(file), 0u);
    // The failure is remembered: the second try stays silent, and so does the music below with the
    // same file.
    EXPECT_EQ(logLines, 1);
    EXPECT_NE(lastLine.find(file), std::string::npos) << lastLine;
    audio::playMusic("long.wav", true);
    audio::playMusic(file, true);
    // The track that was playing stops even though the new one can't be loaded.
    EXPECT_FALSE(audio::isMusicPlaying());
    EXPECT_EQ(logLines, 1);
  }
}

TEST_F(ServicesAudio, WithoutADeviceTheGameGoesOnInSilence) {
  // Takes the place of the fixture's choice; no audio call has been made yet in this test.
  setenv("SDL_AUDIODRIVER", "no-such-driver", 1);
  audio::playMusic("long.wav", true);
  EXPECT_NE(audio::playEffect("short.wav"), 0u);
  // Music and effects answer as if they could be heard, and both calls together log the missing
  // device once.
  EXPECT_TRUE(audio::isMusicPlaying());
  EXPECT_EQ(logLines, 1) << lastLine;
}

// The other one falls silent for good when headphones come or go.
TEST_F(ServicesAudio, OnAPhoneOpenSlComesFirst) {
  const Phone phone;
  audio::playEffect("short.wav");
  EXPECT_EQ(logLines, 0) << "the environment comes first: " << lastLine;
  // The driver is chosen when audio starts, so it has to be closed before another choice can
  // count.
  audio::shutdown();

  SDL_ResetHint(SDL_HINT_AUDIODRIVER);  // an earlier test may have done without a device
  unsetenv("SDL_AUDIODRIVER");
  audio::playEffect("short.wav");
  // The log line for the failed start names the drivers in the order they were asked for, which is
  // how the order can be checked.
  EXPECT_NE(lastLine.find("'openslES,AAudio,android'"), std::string::npos) << lastLine;  // not to be had here
}

}  // namespace
