#include "engine/graphics/gradient.h"

#include "engine/objects/reader.h"

namespace engine {

Gradient::Gradient(std::span<const vec4> evenlySpaced) {
    const float last = std::max(float(evenlySpaced.size()) - 1, 1.f);
    for (const vec4& color : evenlySpaced) {
        const float time = float(colors.size()) / last;
        colors.push_back({vec4(vec3(color), 1), time});
        alphas.push_back({color.a, time});
    }
}

void Gradient::ReadList(Reader& reader, const Value& list) {
    std::vector<vec4> evenlySpaced;
    reader.Read(&evenlySpaced, kind<std::vector<vec4>>, list);
    *this = Gradient(evenlySpaced);
}

void Gradient::Loaded() const {
    if (colors.size() > mostKeys || alphas.size() > mostKeys)
        throw std::runtime_error("a gradient has at most " + std::to_string(mostKeys) + " keys of each kind");
    if (!std::ranges::is_sorted(colors, {}, &ColorKey::time) || !std::ranges::is_sorted(alphas, {}, &AlphaKey::time))
        throw std::runtime_error("the keys of a gradient must ascend by time");
}

// `value` gives what a key holds there.
template <class Key, class Value>
static auto Between(const std::vector<Key>& keys, float time, Gradient::Mode mode, Value value) {
    auto after = std::ranges::find_if(keys, [time](const Key& key) { return key.time >= time; });
    if (after == keys.end()) return value(keys.back());
    if (after == keys.begin() || mode == Gradient::Mode::Fixed) return value(*after);
    const Key& before = after[-1];
    return glm::mix(value(before), value(*after), (time - before.time) / (after->time - before.time));
}

vec4 Gradient::At(float time) const {
    if (!(time > 0)) time = 0;  // also what is no number
    vec4 color(1);
    if (!colors.empty()) color = Between(colors, time, mode, [](const ColorKey& key) { return key.color; });
    color.a = alphas.empty() ? 1 : Between(alphas, time, mode, [](const AlphaKey& key) { return key.alpha; });
    return color;
}

}  // namespace engine
