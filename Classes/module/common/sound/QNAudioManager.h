#pragma once

#include <string>

#include "engine/base/Ref.h"

// The game's one door to music (one track at a time) and sound effects (many, each with an id). Owned by the hub.
// A missing file is silence and a log line.
class QNAudioManager : public engine::Ref {
 public:
  static constexpr unsigned kNoEffect = 0;
  ~QNAudioManager() override;

  bool isMusicPlaying() const;
  void playMusic(const std::string& file, bool loop);
  void pauseMusic();
  void resumeMusic();
  void stopMusic(bool release);
  void reWindMusic();
  float getMusicVolume() const;  // 0 … 1; 0 while no music plays
  void setMusicVolume(float volume);

  unsigned playSfx(const std::string& file, bool loop = false);
  void pauseSfx(unsigned id);
  void resumeSfx(unsigned id);
  void stopSfx(unsigned id);
  void pauseAllSfxs();
  void resumeAllSfxs();
  float getSfxVolume() const;
  void setSfxVolume(float volume);

  // A sound of the interface, once; silent while there is no hub.
  static void play(const std::string& file);
};
