#include "engine/sound/mixer.h"

#include <algorithm>
#include <cmath>

namespace engine {

static constexpr float fadeStep = 1.f / 128;    // a frame, where sound is cut: 3 ms
static constexpr float volumeStep = 1.f / 960;  // a frame, when a volume changes: 20 ms

Mixer::Mixer() {
    for (auto& gain : groupGains_) gain = 1;
}

bool Mixer::Send(const Order& order) {
    const size_t sent = sent_.load(std::memory_order_relaxed);
    if (sent - taken_.load(std::memory_order_acquire) == orders_.size()) return false;
    orders_[sent % orders_.size()] = order;
    sent_.store(sent + 1, std::memory_order_release);
    return true;
}

void Mixer::Take(const Order& order, int64_t now) {
    Voice& voice = voices_[order.slot];
    switch (order.kind) {
        case Order::Play:
            voice = order.voice;
            if (voice.start == Voice::atOnce) voice.start = now - voice.from;
            break;
        case Order::Change:
            voice.group = order.voice.group;
            voice.loop = order.voice.loop;
            voice.volume = order.voice.volume;
            break;
        case Order::Stop:
            voice.ending = true;
            break;
    }
}

void Mixer::Render(float* stereo, int frames, int64_t now) {
    size_t taken = taken_.load(std::memory_order_relaxed);
    for (const size_t sent = sent_.load(std::memory_order_acquire); taken != sent; ++taken)
        Take(orders_[taken % orders_.size()], now);
    taken_.store(taken, std::memory_order_release);

    std::fill(stereo, stereo + frames * 2, 0.f);
    for (size_t slot = 0; slot < voices_.size(); ++slot) {
        Voice& voice = voices_[slot];
        if (!voice.samples || Add(voice, stereo, frames, now)) continue;
        voice.samples = nullptr;
        ended_[slot].store(voice.serial, std::memory_order_release);
    }
    // Many hits at once exceed 1: bend what is louder than 0.8 softly below it.
    for (int i = 0; i < frames * 2; ++i) {
        const float loudness = std::fabs(stereo[i]);
        if (loudness > .8f) stereo[i] = std::copysign(1 - .04f / (loudness - .6f), stereo[i]);
    }
}

// Adds frames with a gain that moves towards its target.
static void Blend(const int16_t* from, float* to, int64_t frames, float& gain, float target, float step) {
    constexpr float unit = 1.f / 32768;
    int64_t i = 0;
    for (; i < frames && gain != target; ++i) {
        gain += std::clamp(target - gain, -step, step);
        to[i * 2] += float(from[i * 2]) * gain * unit;
        to[i * 2 + 1] += float(from[i * 2 + 1]) * gain * unit;
    }
    const float steady = gain * unit;
    for (i *= 2; i < frames * 2; ++i) to[i] += float(from[i]) * steady;
}

bool Mixer::Add(Voice& v, float* stereo, int frames, int64_t now) {
    int64_t position = now - v.start;
    int64_t done = 0;
    if (v.sounding && position < 0) {  // time went back a little: the device was lost or paused ahead of its frame
        v.sounding = false;
        v.from = 0;
    }
    if (!v.sounding) {
        if (v.ending) return false;
        if (position < v.from) {  // it starts within this block, or later
            done = v.from - position;
            if (done >= frames) return true;
            position = v.from;
        }
    }
    const float target = v.ending ? 0 : v.volume * groupGains_[v.group].load(std::memory_order_relaxed);
    if (!v.sounding) {
        // A clip's own beginning keeps its attack. A start inside of it is faded in, and so is a loop, whose first
        // frame may still ring from its last.
        v.sounding = true;
        v.gain = position == 0 && !v.loop ? target : 0;
        v.step = fadeStep;
    }
    while (done < frames) {
        if (position >= v.frames) {
            if (!v.loop) return false;
            v.start += position / v.frames * v.frames;
            position %= v.frames;
        }
        const int64_t count = std::min<int64_t>(frames - done, v.frames - position);
        Blend(v.samples + position * 2, stereo + done * 2, count, v.gain, target, v.ending ? fadeStep : v.step);
        if (v.gain == target) v.step = volumeStep;
        if (v.ending && v.gain == 0) return false;
        done += count;
        position += count;
    }
    return true;
}

}  // namespace engine
