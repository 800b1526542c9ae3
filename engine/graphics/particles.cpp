#include "engine/graphics/particles.h"

#include <numbers>

#include "engine/base/random.h"

template struct engine::Registered<engine::ParticleSystem>;

namespace engine {

void ParticleSystem::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, bursts, rate, area, way, playOnAwake, followsNode, duration, lifetime, speed, size, slowing, gravity,
           startColor, colors);
    f.Operation("Play", &ParticleSystem::Play);
}

void ParticleSystem::Play() {
    isPlaying_ = true;
    playedSince_ = Frames().Time();
    nextBurst_ = 0;
}

void ParticleSystem::OnStart() {
    if (!playOnAwake) return;
    Play();
    const double longest = double(lifetime.y), now = Frames().Time();
    for (int count = int(double(rate) * longest); count > 0; --count) Emit(now - Chance().Between(0., longest));
}

void ParticleSystem::OnUpdate() {
    const double now = Frames().Time();
    std::erase_if(particles_, [&](const Particle& p) { return FrameLoop::Reached(now, p.begins + p.lifetime); });
    if (!isPlaying_) return;
    if (duration > 0 && FrameLoop::Reached(now, playedSince_ + duration)) {
        playedSince_ += duration;
        nextBurst_ = 0;
    }
    while (nextBurst_ < bursts.size() && FrameLoop::Reached(now, playedSince_ + bursts[nextBurst_].time)) {
        const Burst& burst = bursts[nextBurst_++];
        for (int count = Chance().Between(burst.minCount, burst.maxCount + 1); count > 0; --count) Emit(now);
    }
    for (due_ += double(rate) * Frames().Delta(); due_ >= 1; --due_) Emit(now);
}

void ParticleSystem::Emit(double begins) {
    Random& chance = Chance();
    auto between = [&](vec2 range) { return float(chance.Between(double(range.x), double(range.y))); };
    vec3 direction = way;
    if (way == vec3(0)) {
        const float turn = between({0, 2 * std::numbers::pi_v<float>}), height = between({-1, 1});
        const float across = std::sqrt(1 - height * height);
        direction = {across * std::cos(turn), height, across * std::sin(turn)};
    }
    vec3 origin = area;
    for (int i = 0; i < 3; ++i)
        if (area[i] > 0) origin[i] = between({-area[i] / 2, area[i] / 2});
    const mat4 place = followsNode ? mat4(1) : GetNode().ToWorld();
    const vec4 color = colors.empty() ? vec4(1) : colors[size_t(chance.Between(0, int(colors.size())))];
    particles_.push_back({vec3(place * vec4(origin, 1)), glm::mat3(place) * direction * between(speed), begins,
                          between(lifetime), between(size) * GetNode().WorldScale().x, color * startColor});
}

void ParticleSystem::Draw(DrawList& list) {
    static const Material glow("Glow");
    mesh_.Clear();
    for (const Particle& p : particles_) {
        const auto age = float(Frames().Time() - p.begins);
        const float flown = slowing > 0 ? (1 - std::exp(-slowing * age)) / slowing : age;
        const vec3 at = p.origin + p.velocity * flown + gravity * (age * age / 2);
        const float left = 1 - age / p.lifetime, half = p.size * (.4f + .6f * left);
        vec4 color = p.color;
        color.a *= std::min({1.f, 2 * left, rate > 0 ? 5 * (1 - left) : 1.f});
        auto corner = [&](float x, float y) {
            return Vertex{at, ToColor32(color), {x, y, 0, 0}, {half, half, 0, 0}, {}};
        };
        mesh_.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
    }
    const mat4 place = followsNode ? GetNode().ToWorld() : mat4(1);
    AddItem(list, mesh_, glow, nullptr, &place);
}

}  // namespace engine
