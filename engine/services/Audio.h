#pragma once

#include <string>

namespace engine {

// One music track and many effects. A missing or damaged file is silence and a log line. Volumes are 0 … 1.
namespace audio {

void playMusic(const std::string& file, bool loop);
void preloadMusic(const std::string& file);
void stopMusic();
void pauseMusic();
void resumeMusic();
void rewindMusic();
bool isMusicPlaying();
void setMusicVolume(float volume);  // stays for the next tracks
float getMusicVolume();
const std::string& getMusicFile();  // "" when none is playing or paused

unsigned playEffect(const std::string& file, bool loop = false);  // an id, 0 when it can't be played
void preloadEffect(const std::string& file);
void unloadEffect(const std::string& file);
void stopEffect(unsigned id);
void pauseEffect(unsigned id);
void resumeEffect(unsigned id);
void stopAllEffects();
void pauseAllEffects();
void resumeAllEffects();
void setEffectsVolume(float volume);
float getEffectsVolume();

void shutdown();

// Tests may listen: every file asked for, music or effect, also where the machine has no sound.
using Listener = void (*)(const std::string& file, bool music);
void setListener(Listener listener);

}  // namespace audio
}  // namespace engine
