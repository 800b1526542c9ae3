// Sound in memory: stereo buffers, filters, loudness, and the files they are written to.
#pragma once
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string>
#include <vector>

namespace songs {

constexpr double sampleRate = 48000;
constexpr double pi = 3.14159265358979323846;

inline double Gain(double decibels) {
    return std::pow(10, decibels / 20);
}
inline double Decibels(double gain) {
    return 20 * std::log10(gain + 1e-12);
}
inline size_t Samples(double seconds) {
    return static_cast<size_t>(std::max(0.0, seconds) * sampleRate);
}

struct Stereo {
    std::vector<float> left, right;
    explicit Stereo(size_t samples = 0) : left(samples), right(samples) {}
    size_t Size() const { return left.size(); }
    void Add(const Stereo& other, double gain = 1);
    void Scale(double gain);
    Stereo Cut(double fromSeconds, double seconds) const;
    void Fade(double inSeconds, double outSeconds);
};

// Tone control: shelves, peaks and cuts, at a fixed frequency.
class Equalizer {
public:
    enum class Shape { LowCut, LowShelf, Peak, HighShelf };
    Equalizer(Shape shape, double hertz, double decibels = 0);
    Equalizer(double b0, double b1, double b2, double a1, double a2) : b0_(b0), b1_(b1), b2_(b2), a1_(a1), a2_(a2) {}
    void Run(Stereo& sound) const;

    struct Memory {  // of one channel between its samples
        double z1 = 0, z2 = 0;
    };
    double Step(double in, Memory& memory) const {
        const double out = b0_ * in + memory.z1;
        memory.z1 = b1_ * in - a1_ * out + memory.z2;
        memory.z2 = b2_ * in - a2_ * out;
        return out;
    }

private:
    double b0_, b1_, b2_, a1_, a2_;
};

// A filter whose frequency may move while it runs; stable at any speed (state-variable form).
class MovingFilter {
public:
    struct Shape {
        float damping, a1, a2, a3;
        Shape(double hertz, double resonance);  // resonance 0 to 1
    };
    float Low(float in, const Shape& shape) { return Step(in, shape).low; }
    float Band(float in, const Shape& shape) { return Step(in, shape).band * shape.damping; }
    float High(float in, const Shape& shape) {
        auto out = Step(in, shape);
        return in - shape.damping * out.band - out.low;
    }

private:
    struct Out {
        float band, low;
    };
    Out Step(float in, const Shape& shape) {
        float v3 = in - low_, band = shape.a1 * band_ + shape.a2 * v3, low = low_ + shape.a2 * band_ + shape.a3 * v3;
        band_ = 2 * band - band_;
        low_ = 2 * low - low_;
        return {band, low};
    }
    float band_ = 0, low_ = 0;
};

double Loudness(const Stereo& sound);       // of the whole, in LUFS (ITU-R BS.1770)
double LoudestMoment(const Stereo& sound);  // the loudest 0.1 s, in LUFS
double TruePeak(const Stereo& sound);       // also between the samples; 1 is full scale

// The kind follows the extension: .ogg is Vorbis at the given quality (0 to 1), .wav is 16 bit.
void WriteSound(const std::filesystem::path& path, const Stereo& sound, double quality = 0.5,
                const std::string& title = {}, const std::string& artist = {});
Stereo ReadSound(const std::filesystem::path& path);

}  // namespace songs
