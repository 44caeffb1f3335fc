/*
 * Turns a text list into sound files whose waves are computed from formulas. A line at the margin
 * opens a sound, and the indented lines below it are voices that start together. Each note becomes
 * a wave, made by its instrument and mixed into the sound's wave at its beat. Once the whole list
 * is read, a sound gets its echo, its loop and its final level, in that order, and goes out as
 * 16-bit samples; the record is written last.
 */
#include "Sounds.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <numeric>
#include <sstream>

#include "Record.h"

namespace pack {
namespace {

constexpr int Rate = 32000;
constexpr double Circle = 2 * std::numbers::pi;

using Wave = std::vector<double>;

// A sound of the list: voices that begin together.
struct Sound {
  std::string name;
  int line = 0;
  double beat = 0.25, volume = 0.6, echo = 0.2;
  bool loop = false;
  Wave wave;
  double length = 0;  // in seconds, without what rings on
};

// "F#4" in cycles a second; nothing when it is no note.
std::optional<double> pitchOf(const std::string& note) {
  // A letter's place in this string is its distance from C in semitones, and the blanks are the
  // sharps. "F#4" has step 5 and digit 2, so key is 6, three below the A at 9, and the pitch is
  // 440 * 2^(-3/12), about 370.
  static const std::string names = "C D EF G A B";
  const size_t step = note.empty() ? std::string::npos : names.find(note[0]);
  if (step == std::string::npos || note[0] == ' ') return std::nullopt;
  const size_t digit = note.size() > 1 && note[1] == '#' ? 2 : 1;
  if (digit + 1 != note.size() || !std::isdigit(static_cast<unsigned char>(note[digit]))) return std::nullopt;
  const int key = static_cast<int>(step + digit - 1) + 12 * (note[digit] - '4');
  return 440 * std::pow(2, (key - 9) / 12.0);
}

// Grows the wave when needed, so a note that rings longer than its beats overlaps the next one.
void add(Wave& wave, size_t at, const Wave& sound, double volume) {
  if (wave.size() < at + sound.size()) wave.resize(at + sound.size());
  for (size_t i = 0; i < sound.size(); ++i) wave[at + i] += sound[i] * volume;
}

// A plucked string: noise that runs round and loses its sharpness.
Wave pluck(double pitch) {
  Wave string(static_cast<size_t>(std::lround(Rate / pitch - 0.38)));  // the filter below adds the rest
  // A fixed start gives the same noise, and so the same file, on every run.
  uint32_t noise = 12345;
  double last = 0;
  for (double& value : string) {
    noise = noise * 1664525 + 1013904223;
    last = last * 0.55 + (noise / 4294967296.0 * 2 - 1) * 0.45;
    value = last;
  }
  // The averaging below lets a constant offset through, so it would stay in the sound for as long
  // as the string rings.
  const double middle = std::accumulate(string.begin(), string.end(), 0.0) / static_cast<double>(string.size());
  for (double& value : string) value -= middle;
  Wave wave(static_cast<size_t>(Rate * 2.4));
  // Applied once a round, with about `pitch` rounds a second: after 2.6 seconds this factor alone
  // leaves a thousandth.
  const double kept = std::pow(0.001, 1 / (pitch * 2.6));
  for (size_t i = 0; i < wave.size(); ++i) {
    double& here = string[i % string.size()];
    wave[i] = here * 2.2;
    here = kept * (here * 0.62 + string[(i + 1) % string.size()] * 0.38);
  }
  return wave;
}

struct Partial {
  double ratio, volume, fall;  // fall: seconds until it is nearly silent
};

Wave ring(double pitch, const std::vector<Partial>& partials, double seconds, double drop = 0) {
  Wave wave(static_cast<size_t>(Rate * seconds));
  for (const Partial& partial : partials) {
    double turn = 0;
    for (size_t i = 0; i < wave.size(); ++i) {
      const double time = static_cast<double>(i) / Rate;
      // The phase is summed up step by step because the pitch may slide; multiplying a changing
      // pitch by the time would bend it wrongly. With a drop of 1.2 the tone starts at 2.2 times
      // its pitch and is within about 6 percent of it after 0.1 seconds.
      turn += pitch * partial.ratio * (1 + drop * std::exp(-time * 30)) / Rate;
      wave[i] += std::sin(Circle * turn) * partial.volume * std::exp(-5 * time / partial.fall);
    }
  }
  return wave;
}

// A flute holds its note and trembles a little.
Wave blow(double pitch, double seconds) {
  Wave wave(static_cast<size_t>(Rate * (seconds + 0.25)));
  double turn = 0;
  for (size_t i = 0; i < wave.size(); ++i) {
    const double time = static_cast<double>(i) / Rate;
    // Rises over 0.09 seconds and fades only in the quarter second added after `seconds`, so the
    // note keeps its full length and ends without a click.
    const double swell = std::min(1.0, time / 0.09) * std::clamp((seconds + 0.25 - time) / 0.25, 0.0, 1.0);
    turn += pitch * (1 + 0.004 * std::sin(Circle * 5 * time) * std::min(1.0, time * 2)) / Rate;
    const double angle = Circle * turn;
    wave[i] = swell * (std::sin(angle) + 0.22 * std::sin(2 * angle) + 0.07 * std::sin(3 * angle)) * 0.6;
  }
  return wave;
}

// Nothing when there is no such instrument.
std::optional<Wave> play(const std::string& instrument, double pitch, double seconds) {
  if (instrument == "zither") return pluck(pitch);
  if (instrument == "flute") return blow(pitch, seconds);
  if (instrument == "bell") {
    return ring(pitch, {{1, 0.6, 1.6}, {2.76, 0.22, 0.8}, {5.4, 0.1, 0.4}, {0.5, 0.14, 1.8}}, 1.8);
  }
  if (instrument == "wood") return ring(pitch, {{1, 0.8, 0.09}, {2.4, 0.3, 0.05}}, 0.16);
  if (instrument == "drum") return ring(pitch, {{1, 1, 0.55}, {1.6, 0.35, 0.2}}, 0.7, 1.2);
  return std::nullopt;
}

// INSTRUMENT [VOLUME] NOTES…, each NOTE or NOTE+NOTE, then ":" and its beats; "-" is a rest
bool addVoice(const Path& list, const Line& line, Sound& sound) {
  std::istringstream words(line.text);
  std::string instrument, word;
  words >> instrument;
  double volume = 1, beats = 0;
  while (words >> word) {
    if (std::isdigit(static_cast<unsigned char>(word[0]))) {
      volume = std::atof(word.c_str());
      continue;
    }
    const size_t colon = word.find(':');
    // "C4+E4:2" starts two notes at once and moves on by two beats; with a beat of 0.25 the next
    // word begins at sample 16000. A number between the notes sets the volume for those after it.
    const double length = colon == std::string::npos ? 1 : std::atof(word.c_str() + colon + 1);
    for (const std::string& note : split(word.substr(0, colon), '+')) {
      if (note == "-") continue;
      const auto pitch = pitchOf(note);
      if (!pitch) return fail(list, line.number, "\"" + note + "\" is no note such as C4 or F#5");
      const auto wave = play(instrument, *pitch, length * sound.beat);
      if (!wave) return fail(list, line.number, "no instrument \"" + instrument + "\"");
      add(sound.wave, static_cast<size_t>(beats * sound.beat * Rate), *wave, volume);
    }
    beats += length;
  }
  sound.length = std::max(sound.length, beats * sound.beat);
  return true;
}

void finish(Sound& sound) {
  // Echoes give the room.
  const auto delay = static_cast<size_t>(Rate * 0.23);
  if (sound.echo > 0) {
    sound.wave.resize(sound.wave.size() + delay * 3);
    // Works in place, so the sample read already holds its own echo: with 0.2 the repeats come at
    // 0.2, 0.04 and 0.008. The three delays added above give them room.
    for (size_t i = delay; i < sound.wave.size(); ++i) sound.wave[i] += sound.wave[i - delay] * sound.echo;
  }
  if (sound.loop) {  // what rings on after the end is heard at the beginning
    const auto length = static_cast<size_t>(sound.length * Rate);
    // The modulo wraps a tail longer than the loop itself more than once. The resize then cuts the
    // wave to the exact length of its beats, or fills it up with silence when it ends in a rest.
    for (size_t i = length; i < sound.wave.size(); ++i) sound.wave[i % length] += sound.wave[i];
    sound.wave.resize(length);
  }
  // The floor keeps silence from dividing by zero. Scaling comes after echo and loop, since both
  // change the peak, and before the trimming, whose limit is meant for final levels.
  double loudest = 0.001;
  for (const double value : sound.wave) loudest = std::max(loudest, std::abs(value));
  for (double& value : sound.wave) value *= sound.volume / loudest;
  while (!sound.loop && sound.wave.size() > 100 && std::abs(sound.wave.back()) < 0.002) sound.wave.pop_back();
}

std::string toFile(const Wave& wave) {
  std::string file;
  const auto number = [&](uint32_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) file += static_cast<char>(value >> (8 * i) & 255);
  };
  const auto size = static_cast<uint32_t>(wave.size() * 2);
  file += "RIFF";
  // Counts what follows this field: 4 bytes for "WAVE", 24 for the format and 8 for the head of
  // the data.
  number(36 + size, 4);
  file += "WAVEfmt ";
  number(16, 4);
  number(1, 2);  // plain samples
  number(1, 2);  // one channel
  number(Rate, 4);
  number(Rate * 2, 4);
  number(2, 2);
  number(16, 2);
  file += "data";
  number(size, 4);
  // The cast wraps negative values, so the low two bytes are the two's complement: -1.0 gives
  // -32767, stored as 01 80.
  for (const double value : wave) number(static_cast<uint32_t>(std::lround(std::clamp(value, -1.0, 1.0) * 32767)), 2);
  return file;
}

// NAME, then any of beat=SECONDS volume=0.6 echo=0.2 loop=1
bool readHead(const Path& list, const Line& line, Sound& sound) {
  std::istringstream words(line.text);
  std::string word;
  words >> sound.name;
  sound.line = line.number;
  while (words >> word) {
    // A word without "=" is cut before its last letter, which keeps the offsets inside it; a bare
    // "loop" becomes "loo" and is refused.
    const size_t equals = std::min(word.find('='), word.size() - 1);
    const std::string name = word.substr(0, equals);
    const double value = std::atof(word.c_str() + equals + 1);
    if (name == "beat" && value > 0) {
      sound.beat = value;
    } else if (name == "volume") {
      sound.volume = value;
    } else if (name == "echo") {
      sound.echo = value;
    } else if (name == "loop") {
      sound.loop = value != 0;
    } else {
      return fail(list, line.number, "\"" + word + "\" isn't understood here");
    }
  }
  return true;
}

}  // namespace

bool playSounds(const Path& list, const Path& root, const Path& record) {
  const auto lines = readLines(list);
  if (!lines) return false;
  std::vector<Sound> sounds;
  for (const Line& line : *lines) {
    // readLines keeps the spaces at a line's beginning and drops empty lines, so the first letter
    // exists and tells heads from voices.
    if (!std::isspace(static_cast<unsigned char>(line.text[0]))) {
      if (!readHead(list, line, sounds.emplace_back())) return false;
    } else if (sounds.empty()) {
      return fail(list, line.number, "belongs to no sound");
    } else if (!addVoice(list, line, sounds.back())) {
      return false;
    }
  }
  std::set<std::string> written;
  for (Sound& sound : sounds) {
    if (sound.length <= 0) return fail(list, sound.line, sound.name + " has no notes");
    if (!written.insert(sound.name).second) return fail(list, sound.line, sound.name + " is there already");
    finish(sound);
    if (!writeFile(root / sound.name, toFile(sound.wave))) return false;
  }
  return writeRecord(record, written);
}

}  // namespace pack
