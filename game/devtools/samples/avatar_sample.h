// Avatars outside of a play: for pictures, and to look through all of them.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/config/skins.h"

namespace engine {
class Animator;
class Text;
}  // namespace engine

namespace Durazi {

class GameplayAvatarPreviewManager;
class KeyPoses;

// Somebody who moves by themselves.
class AvatarSample final : public engine::Component {
public:
    engine::Asset<engine::Node> avatar;
    engine::Asset<KeyPoses> keyPoses;
    GameModeType gameModeType = GameModeType::Slash;
    HatSkinType hat = HatSkinType::None;
    FaceSkinType face = FaceSkinType::None;
    engine::Ref<engine::Animator> surroundings;  // may be absent; plays along, by the trigger Play
    void Fields(engine::FieldList&) override;
    void OnStart() override;
};

// Shows everybody in turn, with all hats and faces, on the stages of both modes. Arrow keys choose: sideways the
// person, up and down what they wear.
class AvatarParade final : public engine::Component {
public:
    std::vector<engine::Ref<GameplayAvatarPreviewManager>> stages;  // of the lanes, then of the places
    engine::Ref<engine::Text> label;
    float secondsEach = 3;  // until the next one comes by itself; a key stops that
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void Show();
    int avatar_ = 0, outfit_ = 0;
    double nextAt_ = 0;
    bool isSteered_ = false;
};

}  // namespace Durazi
