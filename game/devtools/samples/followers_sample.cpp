// samples/followers and samples/dancers: characters outside of plays and menus.
#include "game/character/avatar_super_manager.h"
#include "game/character/key_poses.h"
#include "game/menus/home/main_landing_avatars.h"

namespace Durazi {

// Sets up a single avatar manager as it would be for the landing view, in the Slash mode.
class FollowersSample final : public engine::Component {
public:
    engine::Ref<AvatarSuperManager> copier;
    void Fields(engine::FieldList& f) override { FIELDS(f, copier); }
    void OnStart() override { copier->Initialize(AvatarUsageType::LandingView, GameModeType::Slash); }
};

// Shows three things side by side: dancers that are all set up alike, an avatar that is given the
// key poses of a dance, and one whose game mode keeps changing.
class DancersSample final : public engine::Component {
public:
    std::vector<engine::Ref<AvatarSuperManager>> dancers;
    engine::Ref<MainLandingViewAvatar> changing;
    engine::Ref<MainLandingViewAvatarConfig> copying;
    engine::Asset<KeyPoses> dance;
    void Fields(engine::FieldList& f) override { FIELDS(f, dancers, changing, copying, dance); }

    void OnStart() override {
        for (auto& dancer : dancers) dancer->Initialize(AvatarUsageType::LandingView, GameModeType::Slash);
        copying->Initialize(*dance);
        // Started without waiting for it, since Change has no end and OnStart has to return.
        Change().Forget();
    }

private:
    engine::Task<> Change() {
        // The wait stands in the step of the loop, so the first mode is set without one: Catch at
        // 0 seconds, Slash at 6, Catch again at 12.
        for (GameModeType mode = GameModeType::Catch;; co_await engine::Seconds(6)) {
            changing->Initialize(mode);
            mode = mode == GameModeType::Catch ? GameModeType::Slash : GameModeType::Catch;
        }
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::FollowersSample>;
template struct engine::Registered<Durazi::DancersSample>;
