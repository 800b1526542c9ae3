/*
 * Works on whole tracks of stereo sound: a reverb, an echo, a compressor, a soft clipper and a
 * limiter. The first two leave their input alone and return just the wet signal, as long as the
 * input, so a tail that would run past its end is cut. The other three change the track in place.
 * In the reverb, diffusers smear the input before it enters a ring of delay lines that feed one
 * another. State lives inside each call, so a track has to be passed whole, not in blocks.
 */
#include "effects.h"

#include <algorithm>
#include <array>

namespace songs {
namespace {

// Smears a sound in time without colouring it.
class Diffuser {
public:
    explicit Diffuser(size_t samples) : line_(samples) {}
    float Run(float in) {
        // An all-pass: the 0.62 fed back here and the 0.62 taken off the output must stay equal,
        // or the smear starts to colour the sound.
        const float delayed = line_[at_], kept = in + 0.62f * delayed;
        line_[at_] = kept;
        at_ = at_ + 1 == line_.size() ? 0 : at_ + 1;
        return delayed - 0.62f * kept;
    }

private:
    std::vector<float> line_;
    size_t at_ = 0;
};

// One wall of the room; its distance wanders a little, which keeps the tail from ringing.
class Wall {
public:
    // `kept_` is the loss of one trip, set so that the trips made in `hall.seconds` multiply to
    // 0.001. A delay of 50 ms in a 2 s hall makes 40 trips of about 0.84 each.
    Wall(int number, double milliseconds, const Hall& hall)
        : length_(milliseconds * hall.size / 1000 * sampleRate),
          wander_(number < 4 ? 8 : 0),
          speed_(2 * pi * (0.31 + 0.13 * number) / sampleRate),
          offset_(number),
          bright_(static_cast<float>(1 - hall.damping)),
          kept_(static_cast<float>(std::pow(0.001, milliseconds * hall.size / 1000 / hall.seconds))),
          line_(static_cast<size_t>(length_) + 64) {}

    // Call it once per sample before Write, while `at_` still marks the oldest slot. The wander
    // only shortens the delay, by up to 16 samples, so the read stays inside the line; `length_`
    // must be well above that.
    float Read(size_t sample) {
        double back = length_;
        if (wander_ > 0) back -= wander_ * (1 + std::sin(speed_ * static_cast<double>(sample) + offset_));
        double place = static_cast<double>(at_) - back;
        if (place < 0) place += static_cast<double>(line_.size());
        const size_t i = static_cast<size_t>(place), next = i + 1 == line_.size() ? 0 : i + 1;
        const float value = line_[i] + static_cast<float>(place - static_cast<double>(i)) * (line_[next] - line_[i]);
        soft_ += bright_ * (value - soft_);
        return soft_ * kept_;
    }
    void Write(float value) {
        line_[at_] = value;
        at_ = at_ + 1 == line_.size() ? 0 : at_ + 1;
    }

private:
    double length_, wander_, speed_, offset_;
    float bright_, kept_, soft_ = 0;
    std::vector<float> line_;
    size_t at_ = 0;
};

}  // namespace

// Eight walls that all hear each other.
Stereo Reverb(const Stereo& dry, const Hall& hall) {
    constexpr double milliseconds[] = {31.3, 37.9, 43.7, 49.1, 56.3, 63.1, 71.9, 83.3};
    std::vector<Wall> walls;
    for (int i = 0; i < 8; ++i) walls.emplace_back(i, milliseconds[i], hall);
    std::vector<Diffuser> leftIn, rightIn;
    // The right side gets longer delays, 264 for 241, so that the same input on both sides comes
    // out different.
    for (size_t samples : {241, 397, 571, 743}) {
        leftIn.emplace_back(samples);
        rightIn.emplace_back(samples + 23);
    }
    Stereo wet(dry.Size());
    const size_t late = Samples(hall.predelay);
    for (size_t i = 0; i < wet.Size(); ++i) {
        float left = i >= late ? dry.left[i - late] : 0, right = i >= late ? dry.right[i - late] : 0;
        for (auto& diffuser : leftIn) left = diffuser.Run(left);
        for (auto& diffuser : rightIn) right = diffuser.Run(right);
        std::array<float, 8> heard;
        for (size_t k = 0; k < 8; ++k) heard[k] = walls[k].Read(i);
        wet.left[i] = (heard[0] - heard[2] + heard[4] - heard[6]) * 0.7f;
        wet.right[i] = (heard[1] - heard[3] + heard[5] - heard[7]) * 0.7f;
        for (size_t half = 1; half < 8; half *= 2)  // a Hadamard matrix: everything meets, nothing grows
            for (size_t k = 0; k < 8; ++k)
                if (!(k & half)) {
                    const float a = heard[k], b = heard[k + half];
                    heard[k] = a + b;
                    heard[k + half] = a - b;
                }
        // The three rounds of sums and differences raise the energy eightfold; 0.35355, or 1/√8,
        // takes that back, so the loop decays by what the walls lose. A larger factor could let it
        // build up.
        for (size_t k = 0; k < 8; ++k) walls[k].Write(heard[k] * 0.35355f + (k & 1 ? right : left) * 0.5f);
    }
    return wet;
}

Stereo Echo(const Stereo& dry, double seconds, double feedback) {
    Stereo wet(dry.Size());
    std::vector<float> left(std::max<size_t>(1, Samples(seconds))), right(left.size());
    std::array<MovingFilter, 4> filters;
    const MovingFilter::Shape low(4200, 0), high(350, 0);
    // The input enters the left line, the left line feeds the right, and the right returns to the
    // left times `feedback`. With 0.3 s, a click is heard left at 0.3, right at 0.6, left again at
    // 0.9. Both slots are read before they are overwritten.
    for (size_t i = 0, at = 0; i < wet.Size(); ++i, at = at + 1 == left.size() ? 0 : at + 1) {
        wet.left[i] = left[at];
        wet.right[i] = right[at];
        const float in = (dry.left[i] + dry.right[i]) * 0.5f + right[at] * static_cast<float>(feedback);
        right[at] = filters[1].High(filters[0].Low(left[at], low), high);
        left[at] = filters[3].High(filters[2].Low(in, low), high);
    }
    return wet;
}

void Compress(Stereo& sound, double threshold, double ratio) {
    Stereo key = sound;
    Equalizer(Equalizer::Shape::LowCut, 90).Run(key);  // the bass drum does not pump the mix
    const double attack = std::exp(-1 / (0.02 * sampleRate)), release = std::exp(-1 / (0.15 * sampleRate));
    double reduction = 0;
    for (size_t i = 0; i < sound.Size(); ++i) {
        const double over = Decibels(std::max(std::abs(key.left[i]), std::abs(key.right[i]))) - threshold;
        // In decibels: 8 over the threshold at ratio 4 asks for a reduction of 6, leaving 2. The
        // reduction grows with the 20 ms attack and shrinks with the 150 ms release.
        const double wanted = over > 0 ? over * (1 - 1 / ratio) : 0, speed = wanted > reduction ? attack : release;
        reduction = speed * reduction + (1 - speed) * wanted;
        const float gain = static_cast<float>(Gain(-reduction));
        sound.left[i] *= gain;
        sound.right[i] *= gain;
    }
}

// The curve meets the straight part at 0.5 with the same slope, so there is no corner. Full scale
// 1.0 becomes about 0.91, but loud input can approach 1.12, so this sets no ceiling of 1.
void SoftClip(Stereo& sound) {
    for (auto* channel : {&sound.left, &sound.right})
        for (float& sample : *channel)
            if (const float size = std::abs(sample); size > 0.5f)
                sample = std::copysign(0.5f + 0.62f * std::tanh((size - 0.5f) / 0.62f), sample);
}

// The gain that is needed is known 4 ms early and eased in, so that nothing clicks.
void Limit(Stereo& sound, double ceiling) {
    constexpr size_t ahead = 192;
    const size_t size = sound.Size();
    std::vector<float> needed(size, 1);
    for (size_t i = 0; i < size; ++i) {
        double peak = 0;
        for (auto* channel : {&sound.left, &sound.right}) {
            const float* x = channel->data() + i;
            peak = std::max<double>(peak, std::abs(*x));
            // The cubic reads from two samples back to one ahead, so the ends of the track are
            // left out.
            if (i < 2 || i + 1 >= size || peak < ceiling * 0.6) continue;
            for (float f : {0.25f, 0.5f, 0.75f}) {  // between the samples, by a cubic that reads 3 % low
                const float a = x[-2], b = x[-1], c = x[0], d = x[1];
                const float curve = 2 * a - 5 * b + 4 * c - d + f * (3 * (b - c) + d - a);
                peak = std::max<double>(peak, std::abs(b + 0.5f * f * (c - a + f * curve)) * 1.03);
            }
        }
        if (peak > ceiling) needed[i] = static_cast<float>(ceiling / peak);
    }

    // The lowest gain within the next 4 ms, let go slowly, then averaged over 4 ms.
    std::vector<float> held(size, 1);
    std::vector<size_t> lowest;  // candidates of the window, gains rising
    size_t head = 0;
    for (size_t i = 0; i < size + ahead; ++i) {
        if (i < size) {
            while (lowest.size() > head && needed[lowest.back()] >= needed[i]) lowest.pop_back();
            // Later samples with an equal or lower gain have pushed out the ones before them, so
            // `lowest[head]` is the minimum. Of the gains 1, 0.8, 0.9, the last two stay.
            lowest.push_back(i);
        }
        if (i < ahead) continue;
        while (lowest[head] < i - ahead) ++head;
        held[i - ahead] = needed[lowest[head]];
    }
    const double release = std::exp(-1 / (0.06 * sampleRate));
    double gain = 1;
    // The gain drops at once to a lower value but climbs back towards 1 over about 60 ms.
    for (float& value : held) value = static_cast<float>(gain = std::min<double>(value, 1 - (1 - gain) * release));
    double sum = 0;
    for (size_t i = 0; i < size; ++i) {
        sum += held[i];
        if (i >= ahead) sum -= held[i - ahead];
        // Every held value averaged here looked ahead far enough to include sample i, so the mean
        // is no higher than `needed[i]` except by rounding, which the min below catches. The
        // divisor counts up at the start, or the track would fade in.
        const float eased = static_cast<float>(sum / static_cast<double>(std::min(i + 1, ahead)));
        sound.left[i] *= std::min(eased, needed[i]);
        sound.right[i] *= std::min(eased, needed[i]);
    }
}

}  // namespace songs
