#include "engine/graphics/particles.h"

#include <numbers>

#include "engine/base/random.h"

template struct engine::Registered<engine::ParticleSystem>;

namespace engine {

void ParticleSystem::Fields(FieldList& f) {
    Renderer::Fields(f);
    FIELDS(f, bursts, duration, lifetime, speed, size, slowing, gravity, startColor, colors);
}

void ParticleSystem::Play() {
    isPlaying_ = true;
    playedSince_ = Frames().Time();
    nextBurst_ = 0;
}

void ParticleSystem::OnUpdate() {
    const double now = Frames().Time();
    std::erase_if(particles_, [&](const Particle& p) { return FrameLoop::Reached(now, p.begins + p.lifetime); });
    if (!isPlaying_) return;
    if (duration > 0 && FrameLoop::Reached(now, playedSince_ + duration)) {
        playedSince_ += duration;
        nextBurst_ = 0;
    }
    while (nextBurst_ < bursts.size() && FrameLoop::Reached(now, playedSince_ + bursts[nextBurst_].time))
        Emit(bursts[nextBurst_++]);
}

void ParticleSystem::Emit(const Burst& burst) {
    Random& chance = Chance();
    auto between = [&](vec2 range) { return float(chance.Between(double(range.x), double(range.y))); };
    const vec3 origin = GetNode().WorldPosition();
    const float scale = GetNode().WorldScale().x;
    for (int count = chance.Between(burst.minCount, burst.maxCount + 1); count > 0; --count) {
        const float turn = between({0, 2 * std::numbers::pi_v<float>}), height = between({-1, 1});
        const float across = std::sqrt(1 - height * height);
        const vec3 way(across * std::cos(turn), height, across * std::sin(turn));
        const vec4 color = colors.empty() ? vec4(1) : colors[size_t(chance.Between(0, int(colors.size())))];
        particles_.push_back({origin, way * between(speed) * scale, Frames().Time(), between(lifetime),
                              between(size) * scale, color * startColor});
    }
}

void ParticleSystem::Draw(DrawList& list) {
    static const Material glow("Glow");
    mesh_.Clear();
    for (const Particle& p : particles_) {
        const auto age = float(Frames().Time() - p.begins);
        const float way = slowing > 0 ? (1 - std::exp(-slowing * age)) / slowing : age;
        const vec3 at = p.origin + p.velocity * way + gravity * (age * age / 2);
        const float left = 1 - age / p.lifetime, half = p.size * (.4f + .6f * left);
        vec4 color = p.color;
        color.a *= std::min(1.f, 2 * left);
        auto corner = [&](float x, float y) {
            return Vertex{at, ToColor32(color), {x, y, 0, 0}, {half, half, 0, 0}, {}};
        };
        mesh_.AddQuad(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
    }
    const mat4 inWorld(1);
    AddItem(list, mesh_, glow, nullptr, &inWorld);
}

}  // namespace engine
