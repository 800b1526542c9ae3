// Shards of song boxes: rings of them that spread, hover and come together, and the box that may bring them.
#pragma once
#include <functional>

#include "game/core/enum_dictionary.h"
#include "game/core/sfx_manager.h"

namespace engine {
class Animator;
}

namespace Durazi {

class ShardSpawner final : public engine::Component {
public:
    enum class PositionSpecType { Spawn, Spread, Converge };
    struct PositionSpec {  // a ring
        float radius = 0, radiusSpan = 0;
        float normalRange = 0;  // how far shards stand off its plane
        engine::vec3 planeNormal{0, 1, 0};
        engine::vec3 GetPosition(float angle) const;  // radians
        std::vector<engine::vec3> GeneratePositions(int numShards) const;
        std::vector<engine::vec3> GeneratePositions(int numShards, float phase, float sectorAngle,
                                                    float angleRange) const;
        void Fields(engine::FieldList& f) { FIELDS(f, radius, radiusSpan, normalRange, planeNormal); }
    };
    struct Step {
        PositionSpecType type;
        float duration;  // seconds
    };
    EnumDictionary<PositionSpecType, PositionSpec> positionSpecs;
    int shardIntervalMs = 100;  // between the start of one shard and the next
    void Fields(engine::FieldList&) override;

    void Initialize(int numShards, const engine::Node& shardTemplate);
    void Initialize(int numShards, const engine::Node& shardTemplate, float phase, float sectorAngle, float angleRange);
    engine::Task<> Present(bool animate);
    engine::Task<> Dismiss(float duration);
    // Each step leads all shards to a ring. Two in a row of the same kind: they stay. With something to call, shards
    // vanish at the end, and it is called for each.
    engine::Task<> Animate(std::function<void()> onArrival, std::vector<Step> steps);

private:
    using Way = std::vector<std::pair<engine::vec3, float>>;
    engine::Task<> MoveShard(int index, Way way, std::function<void()> onArrival);
    std::vector<engine::Ref<engine::Node>> shards_;
};

class ShardBoxConfig final : public engine::Component {
public:
    engine::Ref<engine::Animator> animator;
    void Fields(engine::FieldList&) override;
};

class ShardSpawningAnimator final : public engine::Component {
public:
    engine::Asset<ShardBoxConfig> shardBoxTemplate;
    void Fields(engine::FieldList&) override;

    static constexpr int shardActiveDelayWithShardBoxMs = 4150, shardBoxFlyingInDurationMs = 5800,
                         shardBoxFlyingOutDurationMs = 1000;
    static constexpr const char *shardBoxOpenState = "shardbox", *shardBoxFlyOutState = "shardbox_flyingOut";

    void Initialize(bool showShardBox);
    engine::Task<bool> Play();  // ends when the shards may appear; true: they come by themselves, false: out of the box

private:
    engine::Task<> RunShardBox();
    engine::Ref<ShardBoxConfig> shardBox_;
};

// The sounds of boxes, for their clips.
class BoxSfxHelper final : public SfxHelper {};

}  // namespace Durazi
