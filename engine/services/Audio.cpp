/*
 * Plays one music track and a limited number of effects through SDL_mixer, with all it knows in
 * one shared state. The device is opened by the first call that plays or preloads; volumes set
 * before that are stored and applied on opening. Effects stay decoded in a cache until they are
 * unloaded or everything shuts down, and callers steer them by ids that are looked up among the
 * channels. No lock guards the state, so calls must come one at a time.
 */
#include "engine/services/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/platform/Application.h"
#include "engine/services/Files.h"

namespace engine::audio {
namespace {

constexpr int kChannels = 32;  // effects at the same time; one more is left out
constexpr int kFrequency = 44100;
constexpr int kBufferFrames = 1024;

// Owns its music but has no destructor: unload must run before a loaded track is overwritten, or
// the music is never freed.
struct Track {
  std::string file;
  Mix_Music* music = nullptr;

  void unload() {
    if (music) Mix_FreeMusic(music);
    *this = {};
  }
};

struct State {
  // None means that even the silent driver failed; it isn't tried again before shutdown. Open
  // covers the silent driver too.
  enum class Device { Closed, Open, None } device = Device::Closed;
  Track track;
  Track preloaded;
  int trackLoops = 0;
  std::unordered_map<std::string, Mix_Chunk*> effects;  // by the name they were asked for
  std::array<unsigned, kChannels> channelIds{};         // which effect a channel played last
  unsigned lastId = 0;
  float musicVolume = 1;
  float effectsVolume = 1;
  std::set<std::string> reported;
  Listener listener = nullptr;
};

State state;

// With the mixer's maximum of 128, a volume of 0.5 becomes 64.
int toMixer(float volume) { return static_cast<int>(std::lround(volume * MIX_MAX_VOLUME)); }

// NaN fails the comparison and becomes 0, as does -0.2; 1.7 becomes 1.
float clampVolume(float volume) { return volume > 0 ? std::min(volume, 1.0f) : 0.0f; }

bool openDevice() {
  return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(kFrequency, MIX_DEFAULT_FORMAT, 2, kBufferFrames) == 0;
}

void closeDevice() {
  // openDevice may fail in its first or its second step, and only after the second is there
  // something to quit.
  if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// Opens the sound device with the first sound. Without one, a silent stand-in keeps the time: tracks still end.
bool isOpen() {
  if (state.device != State::Device::Closed) return state.device == State::Device::Open;
  // SDL takes AAudio first there, and doesn't notice that its stream ends with headphones that come or go.
  if (window::isPhone()) SDL_SetHint(SDL_HINT_AUDIODRIVER, "openslES,AAudio,android");
  bool open = openDevice();
  if (!open) {
    logf("audio: no sound device (%s), the game stays silent", SDL_GetError());
    closeDevice();
    // The override wins over a driver named in the environment, which a plain hint would not.
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
    open = openDevice();
  }
  state.device = open ? State::Device::Open : State::Device::None;
  if (!open) {
    closeDevice();
    return false;
  }
  // Channels come first, since a volume for -1 reaches only those that are allocated.
  Mix_AllocateChannels(kChannels);
  Mix_Volume(-1, toMixer(state.effectsVolume));
  Mix_VolumeMusic(toMixer(state.musicVolume));
  return true;
}

// Once a file: some are asked for with every step of a figure.
void report(const std::string& file, const char* why) {
  if (state.reported.insert(file).second) logf("audio: can't play %s: %s", file.c_str(), why);
}

// The decoder is chosen by what the file holds. Null and a log line when it is missing or damaged.
template <class Load>
auto load(const std::string& file, Load loader) -> decltype(loader(nullptr)) {
  if (!files::exists(file)) {
    report(file, "there is no such file");
    return nullptr;
  }
  SDL_RWops* source = SDL_RWFromFile(files::fullPath(file).c_str(), "rb");
  // The loaders let the mixer close the source, also when decoding fails, so it isn't closed here.
  const auto sound = source ? loader(source) : nullptr;
  if (!sound) report(file, SDL_GetError());
  return sound;
}

Mix_Music* loadMusic(const std::string& file) {
  return load(file, [](SDL_RWops* source) { return Mix_LoadMUS_RW(source, 1); });
}

Mix_Chunk* loadEffect(const std::string& file) {
  if (const auto known = state.effects.find(file); known != state.effects.end()) return known->second;
  Mix_Chunk* chunk = load(file, [](SDL_RWops* source) { return Mix_LoadWAV_RW(source, 1); });
  // Only successes are kept: a missing effect is looked for again with each call, though it is
  // logged once.
  if (chunk) state.effects[file] = chunk;
  return chunk;
}

int channelOf(unsigned id) {
  const auto found = std::find(state.channelIds.begin(), state.channelIds.end(), id);
  // 0 marks channels that haven't played yet, so it must not match. If effect 7 played on channel
  // 2 and effect 9 got that channel later, 7 gives -1 and stopping it leaves 9 alone.
  return id == 0 || found == state.channelIds.end() ? -1 : static_cast<int>(found - state.channelIds.begin());
}

}  // namespace

void playMusic(const std::string& file, bool loop) {
  if (state.listener) state.listener(file, true);
  stopMusic();
  if (!isOpen()) return;
  if (state.preloaded.music && state.preloaded.file == file) {
    // The preloaded track changes hands without a second load and leaves its slot empty.
    state.track = std::exchange(state.preloaded, {});
  } else {
    state.track = {file, loadMusic(file)};
  }
  // Clears the file name as well. The old track is already stopped, so a failed load ends in
  // silence.
  if (!state.track.music) return state.track.unload();
  // -1 repeats without end. It is kept in the state so that a later rewind repeats the same way.
  state.trackLoops = loop ? -1 : 0;
  rewindMusic();
}

void preloadMusic(const std::string& file) {
  if (!isOpen() || state.preloaded.file == file) return;
  state.preloaded.unload();
  state.preloaded = {file, loadMusic(file)};
  // An emptied slot lets the next preload of the same name try again.
  if (!state.preloaded.music) state.preloaded.unload();
}

void stopMusic() {
  // A track that has played to its end is still loaded, and is freed here too.
  if (!state.track.music) return;
  Mix_HaltMusic();
  state.track.unload();
}

void pauseMusic() {
  if (state.track.music) Mix_PauseMusic();
}

void resumeMusic() {
  if (state.track.music) Mix_ResumeMusic();
}

void rewindMusic() {
  if (!state.track.music) return;
  if (Mix_PlayMusic(state.track.music, state.trackLoops) != 0) report(state.track.file, Mix_GetError());
  Mix_VolumeMusic(toMixer(state.musicVolume));
}

// The mixer counts paused music as playing, so the pause is asked for separately.
bool isMusicPlaying() { return state.track.music && Mix_PlayingMusic() != 0 && Mix_PausedMusic() == 0; }

void setMusicVolume(float volume) {
  state.musicVolume = clampVolume(volume);
  if (state.device == State::Device::Open) Mix_VolumeMusic(toMixer(state.musicVolume));
}

float getMusicVolume() { return state.musicVolume; }

const std::string& getMusicFile() {
  static const std::string none;
  // The reference leads into the state and its text changes with the track; copy it to keep it.
  return state.track.music && Mix_PlayingMusic() != 0 ? state.track.file : none;
}

unsigned playEffect(const std::string& file, bool loop) {
  if (state.listener) state.listener(file, false);
  if (!isOpen()) return 0;
  Mix_Chunk* chunk = loadEffect(file);
  if (!chunk) return 0;
  const int channel = Mix_PlayChannel(-1, chunk, loop ? -1 : 0);
  // With all channels busy the mixer answers -1, and nothing that already sounds is cut off.
  if (channel < 0 || channel >= kChannels) return 0;
  // 0 means failure, so the counter skips it when it wraps around.
  if (++state.lastId == 0) ++state.lastId;
  return state.channelIds[static_cast<size_t>(channel)] = state.lastId;
}

void preloadEffect(const std::string& file) {
  if (isOpen()) loadEffect(file);
}

void unloadEffect(const std::string& file) {
  const auto found = state.effects.find(file);
  if (found == state.effects.end()) return;
  Mix_FreeChunk(found->second);  // also ends it where it still sounds
  state.effects.erase(found);
}

void stopEffect(unsigned id) {
  if (const int channel = channelOf(id); channel >= 0) Mix_HaltChannel(channel);
}

void pauseEffect(unsigned id) {
  if (const int channel = channelOf(id); channel >= 0) Mix_Pause(channel);
}

void resumeEffect(unsigned id) {
  if (const int channel = channelOf(id); channel >= 0) Mix_Resume(channel);
}

void stopAllEffects() {
  if (state.device == State::Device::Open) Mix_HaltChannel(-1);
}

void pauseAllEffects() {
  if (state.device == State::Device::Open) Mix_Pause(-1);
}

void resumeAllEffects() {
  if (state.device == State::Device::Open) Mix_Resume(-1);
}

void setEffectsVolume(float volume) {
  state.effectsVolume = clampVolume(volume);
  if (state.device == State::Device::Open) Mix_Volume(-1, toMixer(state.effectsVolume));
}

float getEffectsVolume() { return state.effectsVolume; }

void shutdown() {
  if (state.device == State::Device::Open) {
    // Music and effects are stopped and freed while the mixer is still open; closing it comes
    // after.
    stopMusic();
    stopAllEffects();
    state.preloaded.unload();
    for (const auto& [file, chunk] : state.effects) Mix_FreeChunk(chunk);
    Mix_CloseAudio();
    Mix_Quit();
    closeDevice();
  }
  const Listener listener = state.listener;
  // Everything but the listener starts afresh: volumes are 1 again, and the next sound opens the
  // device anew.
  state = {};
  state.listener = listener;
}

void setListener(Listener listener) { state.listener = listener; }

}  // namespace engine::audio
