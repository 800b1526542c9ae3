#include "instruments.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <stdexcept>

namespace songs {
namespace {

// Times of decays are times to one tenth, everywhere.
double Decay(double seconds, double toOneTenth) {
    return std::pow(0.1, seconds / toOneTenth);
}

class Noise {
public:
    explicit Noise(uint32_t seed) : state_(seed * 2654435761u | 1) {}
    float operator()() {  // -1 to 1
        state_ ^= state_ << 13;
        state_ ^= state_ >> 17;
        state_ ^= state_ << 5;
        return static_cast<float>(static_cast<int32_t>(state_)) * 4.6566e-10f;
    }

private:
    uint32_t state_;
};

struct Pan {  // -1 left, 1 right; equal power
    float left, right;
    explicit Pan(double side)
        : left(static_cast<float>(std::cos((side + 1) * pi / 4) * 1.414)),
          right(static_cast<float>(std::sin((side + 1) * pi / 4) * 1.414)) {}
};

// One note as an instrument sees it.
struct Voice {
    double hertz, cameFrom;  // cameFrom: the last note of a gliding track
    double seconds, velocity;
    size_t start;  // sample
    uint32_t seed;
};

class Instrument {
public:
    virtual ~Instrument() = default;
    virtual void Play(const Voice& voice, Stereo& out) const = 0;

protected:
    static size_t Room(const Voice& voice, const Stereo& out, double seconds) {
        return std::min(out.Size() - std::min(out.Size(), voice.start), Samples(seconds));
    }
};

// ---- waves -----------------------------------------------------------------------------------------------------

enum class Wave { Saw, Square, Triangle, Sine, Fm };

// One period of a wave for each half octave, with only the harmonics that fit under 20 kHz there.
class WaveTables {
public:
    WaveTables() {
        std::array<float, size> sine;
        for (int i = 0; i < size; ++i) sine[i] = static_cast<float>(std::sin(2 * pi * i / size));
        for (int wave = 0; wave < 3; ++wave)
            for (int level = 0; level < levels; ++level) Fill(wave, level, sine);
    }
    const float* Table(Wave wave, double hertz) const {
        int level = static_cast<int>(std::ceil(2 * std::log2(1000 * std::max(hertz, 10.0) / 20500)));
        return tables_[static_cast<int>(wave)][std::clamp(level, 0, levels - 1)].data();
    }
    static float Read(const float* table, double phase) {
        const double at = phase * size;
        const int i = static_cast<int>(at);
        return table[i] + static_cast<float>(at - i) * (table[i + 1] - table[i]);
    }

private:
    static constexpr int size = 2048, levels = 22;

    static float Harmonic(int wave, int number) {
        if (wave == static_cast<int>(Wave::Saw)) return 0.6366f / static_cast<float>(number);
        if (number % 2 == 0) return 0;
        if (wave == static_cast<int>(Wave::Square)) return 1.0184f / static_cast<float>(number);
        return (number & 2 ? -0.8106f : 0.8106f) / static_cast<float>(number * number);
    }
    void Fill(int wave, int level, const std::array<float, size>& sine) {
        auto& table = tables_[wave][level];
        const int top = std::max(1, static_cast<int>(1000 / std::pow(2, level / 2.0)));
        for (int number = 1; number <= top; ++number) {
            const double height = static_cast<double>(number) / (top + 1);  // the highest ones fade, so steps between
            const double soft = height > 0.7 ? std::cos((height - 0.7) / 0.3 * pi / 2) : 1;  // tables are not heard
            const float strength = Harmonic(wave, number) * static_cast<float>(soft);
            if (strength == 0) continue;
            for (int i = 0; i < size; ++i) table[i] += strength * sine[(static_cast<long>(i) * number) % size];
        }
        table[size] = table[0];
        table[size + 1] = table[1];
    }
    std::array<std::array<std::array<float, size + 2>, levels>, 3> tables_{};
};

const WaveTables& Tables() {
    static const auto tables = std::make_unique<WaveTables>();
    return *tables;
}

// ---- tones: detuned oscillators, or two FM pairs, into a swept filter and perhaps a mouth ---------------------------

struct Vowel {
    std::array<double, 3> hertz;
};
const std::map<std::string, Vowel> vowels{
    {"a", {{730, 1090, 2440}}}, {"o", {{520, 900, 2500}}}, {"u", {{320, 800, 2240}}}, {"e", {{530, 1840, 2480}}}};

class Tone : public Instrument {
public:
    explicit Tone(const Settings& s)
        : count_(static_cast<int>(s.Number("voices", 1))),
          detune_(s.Number("detune", 12)),
          spread_(s.Number("spread", 0.7)),
          pan_(s.Number("pan", 0)),
          cutoff_(s.Number("cutoff", 20000)),
          track_(s.Number("track", 0.3)),
          sweep_(s.Number("sweep", 0)),
          fall_(s.Number("fall", 0.2)),
          bloom_(s.Number("bloom", 0)),
          resonance_(s.Number("resonance", 0)),
          vibrato_(s.Number("vibrato", 0)),
          breath_(s.Number("breath", 0.25)),
          glide_(s.Number("glide", 0)),
          noise_(s.Number("noise", 0)),
          attack_(s.Number("attack", 0.003)),
          decay_(s.Number("decay", 0.3)),
          sustain_(s.Number("sustain", 0.7)),
          release_(s.Number("release", 0.12)),
          modulators_{Modulator{s.Number("ratio", 1), s.Number("index", 1), s.Number("indexfall", 0.4)},
                      Modulator{s.Number("ratio2", 0), s.Number("index2", 0), s.Number("indexfall2", 0.1)}} {
        static const std::map<std::string, Wave> waves{{"saw", Wave::Saw},
                                                       {"square", Wave::Square},
                                                       {"triangle", Wave::Triangle},
                                                       {"sine", Wave::Sine},
                                                       {"fm", Wave::Fm}};
        const std::string wave = s.Text("wave", "saw"), vowel = s.Text("vowel", "");
        if (!waves.contains(wave)) throw std::runtime_error("no wave is named '" + wave + "'");
        if (!vowel.empty() && !vowels.contains(vowel)) throw std::runtime_error("no vowel '" + vowel + "'");
        wave_ = waves.at(wave);
        if (!vowel.empty())
            for (size_t i = 0; i < 3; ++i) mouth_.emplace_back(vowels.at(vowel).hertz[i], i == 0 ? 0.86 : 0.93);
    }

    void Play(const Voice& voice, Stereo& out) const override {
        auto oscillators = Oscillators(voice);
        Noise noise(voice.seed + 1);
        const bool filtered = cutoff_ < 19000 || sweep_ != 0 || bloom_ != 0;
        std::array<MovingFilter, 4> filters;  // two for each side: 24 dB an octave
        std::array<std::array<MovingFilter, 3>, 2> formants;
        MovingFilter::Shape shape(cutoff_, resonance_);
        std::array<double, 2> modulation{}, depth{};
        double hertz = voice.hertz;
        float level = 0, levelStep = 0;
        constexpr int block = 16;  // slow things are worked out once a block

        const size_t length = Room(voice, out, voice.seconds + release_ * 3);
        for (size_t i = 0; i < length; ++i) {
            if (i % block == 0) {
                const double t = static_cast<double>(i) / sampleRate;
                hertz = HertzAt(voice, t);
                for (auto& o : oscillators)
                    if (wave_ < Wave::Sine) o.table = Tables().Table(wave_, hertz * o.ratio);
                for (size_t m = 0; m < 2; ++m)
                    depth[m] = modulators_[m].index * voice.velocity * Decay(t, modulators_[m].fall);
                if (filtered)
                    shape = {cutoff_ * std::pow(voice.hertz / 261.6, track_) *
                                 std::pow(2, sweep_ * voice.velocity * Decay(t, fall_) + bloom_ * (1 - Decay(t, 1))),
                             resonance_};
                const double next = LevelAt(voice.seconds, static_cast<double>(i + block) / sampleRate);
                const double loud = voice.velocity * (0.35 + 0.65 * voice.velocity);
                levelStep = (static_cast<float>(next * loud) - level) / block;
            }
            level += levelStep;

            float left = 0, right = 0;
            const double step = hertz / sampleRate;
            double bend = 0;
            if (wave_ == Wave::Fm)
                for (size_t m = 0; m < 2; ++m) {
                    modulation[m] += step * modulators_[m].ratio;
                    if (depth[m] > 0) bend += depth[m] * std::sin(2 * pi * modulation[m]);
                }
            for (auto& o : oscillators) {
                o.phase += step * o.ratio;
                o.phase -= static_cast<int>(o.phase);
                const float value = wave_ < Wave::Sine ? WaveTables::Read(o.table, o.phase)
                                                       : static_cast<float>(std::sin(2 * pi * o.phase + bend));
                left += value * o.pan.left;
                right += value * o.pan.right;
            }
            if (noise_ > 0) {
                left += static_cast<float>(noise_) * noise();
                right += static_cast<float>(noise_) * noise();
            }
            if (!mouth_.empty()) {
                left = Sing(left, formants[0]);
                right = Sing(right, formants[1]);
            }
            if (filtered) {
                left = filters[1].Low(filters[0].Low(left, shape), shape);
                right = filters[3].Low(filters[2].Low(right, shape), shape);
            }
            out.left[voice.start + i] += left * level;
            out.right[voice.start + i] += right * level;
        }
    }

private:
    struct Modulator {
        double ratio, index, fall;
    };
    struct Oscillator {
        double phase, ratio;
        Pan pan;
        const float* table = nullptr;
    };

    // Spread evenly in pitch and, alternating, to both sides; the middle one is twice as loud.
    std::vector<Oscillator> Oscillators(const Voice& voice) const {
        Noise chance(voice.seed);
        std::vector<Oscillator> all;
        for (int i = 0; i < count_; ++i) {
            const double place = count_ == 1 ? 0 : 2.0 * i / (count_ - 1) - 1;  // -1 to 1
            const double cents = detune_ * std::copysign(std::pow(std::abs(place), 1.3), place);
            Pan pan(std::clamp(pan_ + (i % 2 ? -1 : 1) * std::abs(place) * spread_, -1.0, 1.0));
            const float gain = static_cast<float>((place == 0 && count_ > 1 ? 1.87 : 0.88) / std::sqrt(count_));
            pan.left *= gain;
            pan.right *= gain;
            all.push_back({count_ == 1 ? 0 : 0.5 + 0.5 * chance(), std::pow(2, cents / 1200), pan});
        }
        return all;
    }

    double HertzAt(const Voice& voice, double t) const {
        double hertz = voice.hertz;
        if (glide_ > 0 && voice.cameFrom > 0) hertz *= std::pow(voice.cameFrom / hertz, std::pow(0.05, t / glide_));
        if (vibrato_ > 0) {  // sets in after a breath
            const double depth = vibrato_ * std::clamp((t - breath_) / 0.3, 0.0, 1.0);
            const double speed = 5 + 0.1 * (voice.seed % 7);  // nobody sings two notes quite alike
            hertz *= std::pow(2, depth / 1200 * std::sin(2 * pi * speed * t));
        }
        return hertz;
    }

    double LevelAt(double held, double t) const {
        auto body = [&](double at) {
            return at < attack_ ? 1 - std::pow(1 - at / attack_, 2)
                                : sustain_ + (1 - sustain_) * Decay(at - attack_, decay_);
        };
        return t < held ? body(t) : body(held) * Decay(t - held, release_);
    }

    float Sing(float in, std::array<MovingFilter, 3>& formants) const {
        constexpr float strength[] = {3, 1.8f, 1.05f};
        float out = in * 0.06f;
        for (size_t i = 0; i < 3; ++i) out += strength[i] * formants[i].Band(in, mouth_[i]);
        return out;
    }

    int count_;
    double detune_, spread_, pan_, cutoff_, track_, sweep_, fall_, bloom_, resonance_, vibrato_, breath_, glide_,
        noise_;
    double attack_, decay_, sustain_, release_;
    std::array<Modulator, 2> modulators_;
    Wave wave_ = Wave::Saw;
    std::vector<MovingFilter::Shape> mouth_;
};

// ---- a plucked string: noise in a tuned loop that loses its highs ---------------------------------------------------

class Pluck : public Instrument {
public:
    explicit Pluck(const Settings& s)
        : ring_(s.Number("ring", 2.5)),
          bright_(s.Number("bright", 0.6)),
          damp_(s.Number("damp", 0.35)),
          pan_(s.Number("pan", 0)) {}

    void Play(const Voice& voice, Stereo& out) const override {
        // The loop is a whole number of samples; an all-pass adds the missing fraction.
        double period = sampleRate / voice.hertz - 0.5;
        size_t length = static_cast<size_t>(period);
        double fraction = period - static_cast<double>(length);
        if (fraction < 0.1) --length, ++fraction;
        const float tuning = static_cast<float>((1 - fraction) / (1 + fraction));

        auto loop = Plucked(length, voice.seed);
        const double rings = ring_ * std::pow(220 / voice.hertz, 0.35);  // to one thousandth; high strings are short
        const float kept = static_cast<float>(std::pow(0.001, 1 / (voice.hertz * rings)));
        const float soft = static_cast<float>(damp_ * 0.5);
        const Pan pan(pan_);
        const float gain = static_cast<float>(1.27 * voice.velocity);
        float before = 0, passIn = 0, passOut = 0;

        const size_t total = Room(voice, out, std::min(voice.seconds, 6.0) + 0.4);
        for (size_t i = 0, at = 0; i < total; ++i, at = at + 1 == length ? 0 : at + 1) {
            const float value = loop[at], damped = kept * (value * (1 - soft) + before * soft);
            before = value;
            passOut = tuning * damped + passIn - tuning * passOut;
            passIn = damped;
            loop[at] = passOut;
            const double over = static_cast<double>(i) / sampleRate - voice.seconds;
            const float level = gain * value * static_cast<float>(over > 0 ? Decay(over, 0.12) : 1);
            out.left[voice.start + i] += level * pan.left;
            out.right[voice.start + i] += level * pan.right;
        }
    }

private:
    // The string is plucked near its end, which weakens every eighth harmonic.
    std::vector<float> Plucked(size_t length, uint32_t seed) const {
        Noise noise(seed);
        std::vector<float> raw(length), string(length);
        float soft = 0;
        for (float& sample : raw) sample = soft += static_cast<float>(bright_) * (noise() - soft);
        const size_t place = std::max<size_t>(1, length * 13 / 100);
        for (size_t i = 0; i < length; ++i) string[i] = raw[i] - raw[(i + length - place) % length];
        return string;
    }

    double ring_, bright_, damp_, pan_;
};

// ---- drums: a falling sine, bursts of filtered noise, a metal ring --------------------------------------------------

class Drum : public Instrument {
public:
    explicit Drum(const Settings& s)
        : tone_(s.Number("tone", 0)),
          from_(s.Number("from", tone_)),
          bend_(s.Number("bend", 0.03)),
          hold_(s.Number("hold", 0)),
          decay_(s.Number("decay", 0.25)),
          click_(s.Number("click", 0)),
          drive_(s.Number("drive", 1)),
          noise_(s.Number("noise", 0)),
          metal_(s.Number("metal", 0)),
          noiseDecay_(s.Number("noisedecay", 0.1)),
          width_(s.Number("width", 0)),
          bursts_(static_cast<int>(s.Number("bursts", 1))),
          above_(s.Number("above", 200), 0.25),
          below_(s.Number("below", 18000), 0.1),
          pan_(s.Number("pan", 0)) {}

    void Play(const Voice& voice, Stereo& out) const override {
        Noise middle(voice.seed), side(voice.seed + 77777);
        std::array<MovingFilter, 6> filters;
        std::array<double, 6> ring{};
        double phase = 0;
        const float gain = static_cast<float>(voice.velocity);
        const size_t total = Room(voice, out, std::max(tone_ > 0 ? decay_ + hold_ : 0, noiseDecay_) * 3 + 0.05);
        for (size_t i = 0; i < total; ++i) {
            const double t = static_cast<double>(i) / sampleRate;
            const float body = tone_ > 0 ? Body(t, phase) : 0;
            float left = 0, right = 0;
            if (noise_ > 0 || metal_ > 0) {
                const float metal = metal_ > 0 ? static_cast<float>(metal_) * Metal(ring) : 0;
                const float hiss = static_cast<float>(noise_), shared = middle(), wide = static_cast<float>(width_);
                const float envelope = static_cast<float>(NoiseLevel(t));
                left = envelope * Shape(hiss * shared + metal, &filters[0]);
                right = width_ == 0
                            ? left
                            : envelope * Shape(hiss * (wide * side() + (1 - wide) * shared) + metal, &filters[3]);
            }
            out.left[voice.start + i] += (body + left) * gain * pan_.left;
            out.right[voice.start + i] += (body + right) * gain * pan_.right;
        }
    }

private:
    float Body(double t, double& phase) const {
        phase += (tone_ + (from_ - tone_) * Decay(t, bend_) + click_ * 2500 * Decay(t, 0.004)) / sampleRate;
        const double level = t < hold_ ? 1 : Decay(t - hold_, decay_);
        const double driven = std::tanh(drive_ * std::sin(2 * pi * phase) * level) / std::tanh(drive_);
        return static_cast<float>(driven * std::min(1.0, t / 0.0005));
    }
    double NoiseLevel(double t) const {  // hands never clap quite together
        const int burst = std::min(bursts_ - 1, static_cast<int>(t / 0.0105));
        return Decay(t - burst * 0.0105, burst + 1 == bursts_ ? noiseDecay_ : 0.007);
    }
    static float Metal(std::array<double, 6>& ring) {
        constexpr double ratios[] = {2, 3, 4.16, 5.43, 6.79, 8.21};
        float sum = 0;
        for (size_t i = 0; i < ring.size(); ++i) {
            ring[i] += ratios[i] * 205 / sampleRate;
            ring[i] -= static_cast<int>(ring[i]);
            sum += ring[i] < 0.5 ? 0.16f : -0.16f;
        }
        return sum;
    }
    float Shape(float in, MovingFilter* filters) const {
        return filters[2].Low(filters[1].High(filters[0].High(in, above_), above_), below_);
    }

    double tone_, from_, bend_, hold_, decay_, click_, drive_, noise_, metal_, noiseDecay_, width_;
    int bursts_;
    MovingFilter::Shape above_, below_;
    Pan pan_;
};

// ---- sweeps: noise whose band moves over the whole note; they lead into a section, or out of it ------------------

class Sweep : public Instrument {
public:
    explicit Sweep(const Settings& s)
        : from_(s.Number("from", 300)),
          to_(s.Number("to", 9000)),
          grow_(s.Number("grow", 2.2)),
          resonance_(s.Number("resonance", 0.5)),
          fades_(s.Number("fade", 0) > 0) {}

    void Play(const Voice& voice, Stereo& out) const override {
        Noise leftNoise(voice.seed), rightNoise(voice.seed + 12345);
        MovingFilter left, right;
        MovingFilter::Shape shape(from_, resonance_);
        const size_t total = Room(voice, out, voice.seconds);
        for (size_t i = 0; i < total; ++i) {
            const double part = static_cast<double>(i) / static_cast<double>(total);
            if (i % 32 == 0) shape = {from_ * std::pow(to_ / from_, part), resonance_};
            const double level = (fades_ ? Decay(part, 1 / grow_) : std::pow(part, grow_)) *
                                 std::min(1.0, static_cast<double>(total - i) / 480) * voice.velocity;
            out.left[voice.start + i] += left.Band(leftNoise(), shape) * static_cast<float>(level);
            out.right[voice.start + i] += right.Band(rightNoise(), shape) * static_cast<float>(level);
        }
    }

private:
    double from_, to_, grow_, resonance_;
    bool fades_;
};

std::unique_ptr<Instrument> MakeInstrument(const Settings& sound) {
    const std::string kind = sound.Text("kind", "");
    if (kind == "tone") return std::make_unique<Tone>(sound);
    if (kind == "pluck") return std::make_unique<Pluck>(sound);
    if (kind == "drum") return std::make_unique<Drum>(sound);
    if (kind == "sweep") return std::make_unique<Sweep>(sound);
    throw std::runtime_error("no instrument is a '" + kind + "'");
}

// Two wandering copies make a dry sound wide.
void Chorus(Stereo& sound, double depth) {
    const Stereo dry = sound;
    auto delayed = [](const std::vector<float>& channel, double at) {
        if (at < 0) return 0.f;
        const size_t i = static_cast<size_t>(at);
        return channel[i] + static_cast<float>(at - static_cast<double>(i)) * (channel[i + 1] - channel[i]);
    };
    const float kept = static_cast<float>(1 - depth * 0.4), added = static_cast<float>(depth * 0.6);
    for (size_t i = 0; i < sound.Size(); ++i) {
        const double t = 2 * pi * 0.61 * static_cast<double>(i) / sampleRate;
        const double base = static_cast<double>(i) - 0.011 * sampleRate, swing = 0.0035 * sampleRate;
        sound.left[i] = dry.left[i] * kept + added * delayed(dry.left, base - swing * std::sin(t));
        sound.right[i] = dry.right[i] * kept + added * delayed(dry.right, base - swing * std::sin(t + 2.1));
    }
}

void SweepLowpass(const Song& song, const std::vector<Ramp>& ramps, Stereo& sound) {
    std::array<MovingFilter, 4> filters;
    MovingFilter::Shape shape(20000, 0.15);
    double hertz = 20000;
    for (size_t i = 0; i < sound.Size(); ++i) {
        if (i % 32 == 0) {
            const double step = static_cast<double>(i) / sampleRate / song.StepSeconds();
            double wanted = 20000;
            for (auto& ramp : ramps)
                if (step >= ramp.step && step < ramp.step + ramp.length)
                    wanted = ramp.from * std::pow(ramp.to / ramp.from, (step - ramp.step) / ramp.length);
            hertz += (wanted - hertz) * 0.05;
            shape = {hertz, 0.15};
        }
        sound.left[i] = filters[1].Low(filters[0].Low(sound.left[i], shape), shape);
        sound.right[i] = filters[3].Low(filters[2].Low(sound.right[i], shape), shape);
    }
}

}  // namespace

Stereo PlayTrack(const Song& song, const Track& track, size_t samples) {
    Stereo out(samples);
    const Settings& sound = track.sound;
    const auto instrument = MakeInstrument(sound);
    const bool mono = sound.Number("mono", 0) > 0;
    const double strum = sound.Number("strum", 0);  // seconds between the strings of a chord
    double before = 0;
    int group = -1, inGroup = 0;
    uint32_t seed = 7;
    for (auto& note : track.notes) {
        inGroup = note.group == group ? inGroup + 1 : 0;
        group = note.group;
        const double start = song.Time(note.step), end = song.Time(note.step + note.length);
        const double hertz = 440 * std::pow(2, (note.pitch - 69) / 12);
        instrument->Play({hertz, before, end - start, note.velocity, Samples(start + inGroup * strum), ++seed}, out);
        if (mono) before = hertz;
    }
    if (double drive = sound.Number("overdrive", 0); drive > 0)
        for (auto* channel : {&out.left, &out.right})
            for (float& sample : *channel) sample = static_cast<float>(std::tanh(sample * drive) / drive);
    if (double depth = sound.Number("chorus", 0); depth > 0) Chorus(out, depth);
    if (double hertz = sound.Number("highpass", 0); hertz > 0) Equalizer(Equalizer::Shape::LowCut, hertz).Run(out);
    if (double air = sound.Number("air", 0); air != 0) Equalizer(Equalizer::Shape::HighShelf, 7000, air).Run(out);
    if (!track.lowpass.empty()) SweepLowpass(song, track.lowpass, out);
    return out;
}

}  // namespace songs
