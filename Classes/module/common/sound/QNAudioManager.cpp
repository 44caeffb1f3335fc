/*
 * Hands requests for music and effects on to the engine's audio functions and keeps no state of
 * its own, so whether music plays is asked anew each time. Starting, pausing and resuming music
 * depend on that answer, while the calls for a single effect by its id first sort out the id that
 * means no effect.
 */
#include "module/common/sound/QNAudioManager.h"

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/services/Audio.h"

using namespace engine;

QNAudioManager::~QNAudioManager() { audio::shutdown(); }

bool QNAudioManager::isMusicPlaying() const { return audio::isMusicPlaying(); }

void QNAudioManager::playMusic(const std::string& file, bool loop) {
  // Asking for the track that already plays starts it over, since a running one is stopped
  // whatever its file.
  if (audio::isMusicPlaying()) audio::stopMusic();
  audio::playMusic(file, loop);
}

void QNAudioManager::pauseMusic() {
  if (audio::isMusicPlaying()) audio::pauseMusic();
}

void QNAudioManager::resumeMusic() {
  if (!audio::isMusicPlaying()) audio::resumeMusic();
}

// The engine lets go of a track's data by itself.
void QNAudioManager::stopMusic(bool /*release*/) { audio::stopMusic(); }
void QNAudioManager::reWindMusic() { audio::rewindMusic(); }
// The 0 for silence hides the volume that is set, so don't save this result to put it back later.
float QNAudioManager::getMusicVolume() const { return audio::isMusicPlaying() ? audio::getMusicVolume() : 0; }
void QNAudioManager::setMusicVolume(float volume) { audio::setMusicVolume(volume); }

unsigned QNAudioManager::playSfx(const std::string& file, bool loop) { return audio::playEffect(file, loop); }

void QNAudioManager::pauseSfx(unsigned id) {
  if (id != kNoEffect) audio::pauseEffect(id);
}

void QNAudioManager::resumeSfx(unsigned id) {
  if (id != kNoEffect) audio::resumeEffect(id);
}

void QNAudioManager::stopSfx(unsigned id) {
  if (id != kNoEffect) audio::stopEffect(id);
}

void QNAudioManager::pauseAllSfxs() { audio::pauseAllEffects(); }
void QNAudioManager::resumeAllSfxs() { audio::resumeAllEffects(); }
float QNAudioManager::getSfxVolume() const { return audio::getEffectsVolume(); }
void QNAudioManager::setSfxVolume(float volume) { audio::setEffectsVolume(volume); }

void QNAudioManager::play(const std::string& file) {
  QNModel* model = QNGlobal::model();
  // The id is dropped, so a sound started here can't be paused or stopped singly.
  if (model && model->getAudioMgr()) model->getAudioMgr()->playSfx(file);
}
