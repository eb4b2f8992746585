#include "pack/sound/Orchestra.h"

#include <fluidsynth.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <mutex>
#include <tuple>

#include "pack/ContentError.h"

namespace pack::sound {
namespace {

constexpr const char* kSoundFont = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3";
constexpr int kBlock = 64;       // samples per block; notes and pitch only change between two blocks
constexpr int kWheelRange = 24;  // half steps by which the pitch wheel can raise or lower a note
constexpr int kVelocity = 88;    // MIDI velocity of a normal note

// A half step in units of the pitch wheel. The factor 128/127 is needed because the wheel bends slightly too little.
constexpr double kWheelHalfStep = 8192. / kWheelRange * 128 / 127;

int blockAt(double ms) { return int(std::lround(ms * kRate / 1000 / kBlock)); }

class Synthesizer {
 public:
  explicit Synthesizer(const std::vector<Musician>& musicians) {
    set("synth.sample-rate", double(kRate));
    set("synth.gain", .5);
    set("synth.reverb.room-size", .45);
    set("synth.reverb.damp", .35);
    set("synth.reverb.width", .8);
    set("synth.reverb.level", .8);
    set("synth.chorus.active", 0);
    set("synth.polyphony", 512);
    set("synth.dynamic-sample-loading", 1);
    set("synth.lock-memory", 0);
    set("synth.midi-channels", (int(musicians.size()) + 15) / 16 * 16);
    synth_.reset(new_fluid_synth(settings_.get()));
    const int font = synth_ ? fluid_synth_sfload(synth_.get(), kSoundFont, 0) : FLUID_FAILED;
    if (font == FLUID_FAILED) throw std::runtime_error(std::string("can't load the sound font ") + kSoundFont);
    fluid_synth_set_interp_method(synth_.get(), -1, FLUID_INTERP_7THORDER);
    for (int channel = 0; channel < int(musicians.size()); ++channel)
      tune(channel, musicians[std::size_t(channel)], font);
  }

  fluid_synth_t* get() { return synth_.get(); }

 private:
  void set(const char* name, double value) { fluid_settings_setnum(settings_.get(), name, value); }
  void set(const char* name, int value) { fluid_settings_setint(settings_.get(), name, value); }

  void tune(int channel, const Musician& musician, int font) {
    const Instrument& instrument = musician.instrument;
    fluid_synth_set_channel_type(synth_.get(), channel, CHANNEL_TYPE_MELODIC);
    if (fluid_synth_program_select(synth_.get(), channel, font, int(instrument.bank), int(instrument.program)) ==
        FLUID_FAILED)
      throw ContentError(
          0, fmt::format(
                 "{}: the sound font has no instrument {}:{}", musician.name, instrument.bank, instrument.program));
    fluid_synth_pitch_wheel_sens(synth_.get(), channel, kWheelRange);
    auto control = [&](int number, double value) {
      fluid_synth_cc(synth_.get(), channel, number, std::clamp(int(std::lround(value)), 0, 127));
    };
    control(1, instrument.vibrato);
    control(7, 100 * std::sqrt(instrument.gain * musician.gain));
    control(10, 64 + 63 * musician.pan);
    control(91, 127 * musician.reverb);
  }

  std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> settings_{new_fluid_settings(), delete_fluid_settings};
  std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> synth_{nullptr, delete_fluid_synth};
};

struct Event {
  enum Kind { NoteOff, PitchBend, NoteOn };  // the order of events in the same block
  int block;
  Kind kind;
  int channel, key;
  double value;  // half steps for `PitchBend`, force for `NoteOn`
  bool operator<(const Event& other) const { return std::tie(block, kind) < std::tie(other.block, other.kind); }
};

// Returns how many half steps a slide is above its first key when `share` of its time has passed. It takes the same
// time from each key to the next.
double slideOffset(const std::vector<double>& keys, double share) {
  const double position = std::clamp(share, 0., 1.) * double(keys.size() - 1);
  const std::size_t leg = std::min(std::size_t(position), keys.size() - 1), next = std::min(leg + 1, keys.size() - 1);
  return keys[leg] + (keys[next] - keys[leg]) * (position - double(leg)) - keys[0];
}

void addTone(std::vector<Event>& events, const Tone& tone, const Musician& musician, double offsetMs) {
  const int channel = int(tone.musician), begin = blockAt(offsetMs + tone.begin);
  const int end = std::max(begin + 1, blockAt(offsetMs + tone.end));
  const bool drum = musician.instrument.key >= 0;
  const int key = int(drum ? musician.instrument.key : tone.keys[0]);
  const double pitchOffset = drum ? tone.keys[0] - 60 : 0;
  events.push_back({begin, Event::NoteOn, channel, key, tone.force});
  events.push_back({end, Event::NoteOff, channel, key, 0});
  for (int block = begin; block <= (tone.keys.size() > 1 ? end : begin); ++block)
    events.push_back(
        {block, Event::PitchBend, channel, key,
         pitchOffset + slideOffset(tone.keys, double(block - begin) / (end - begin))});
}

void applyEvent(fluid_synth_t* synth, const Event& event) {
  if (event.kind == Event::NoteOff)
    fluid_synth_noteoff(synth, event.channel, event.key);
  else if (event.kind == Event::PitchBend)
    fluid_synth_pitch_bend(
        synth, event.channel, std::clamp(int(std::lround(8192 + event.value * kWheelHalfStep)), 0, 16383));
  else
    fluid_synth_noteon(synth, event.channel, event.key, std::clamp(int(std::lround(kVelocity * event.value)), 1, 127));
}

}  // namespace

Channels play(const Score& score) {
  const double leadInMs = score.endless ? std::min(kRingOutMs, score.length) : 0;
  std::vector<Event> events;
  for (const Tone& tone : score.tones) {
    addTone(events, tone, score.musicians[tone.musician], leadInMs);
    if (tone.begin >= score.length - leadInMs)
      addTone(events, tone, score.musicians[tone.musician], leadInMs - score.length);
  }
  std::stable_sort(events.begin(), events.end());

  // All synthesizers share the loaded instruments, so only one of them may load or release instruments at a time.
  static std::mutex instruments;
  std::unique_lock lock(instruments);
  Synthesizer synth(score.musicians);
  lock.unlock();
  const int blocks = blockAt(leadInMs + score.length) + 1;
  Channels channels(2, Samples(std::size_t(blocks) * kBlock));
  auto event = events.begin();
  for (int block = 0; block < blocks; ++block) {
    for (; event != events.end() && event->block <= block; ++event) applyEvent(synth.get(), *event);
    fluid_synth_write_float(
        synth.get(), kBlock, channels[0].data(), block * kBlock, 1, channels[1].data(), block * kBlock, 1);
  }
  lock.lock();
  return channels;
}

}  // namespace pack::sound
