// The avatar on the preview stage of the skin settings: one avatar, hat and face at a time, each loaded when it is
// first shown.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/config/skins.h"

namespace Durazi {

class GameplayAvatarPreviewManager final : public engine::Component {
public:
    engine::Asset<AvatarConfig> avatarConfig;
    engine::Asset<HatSkinConfig> hatSkinConfig;
    engine::Asset<FaceSkinConfig> faceSkinConfig;
    engine::vec3 slashAvatarPosition{0}, catchAvatarPosition{0};
    int layer = 0;  // of hats and faces

    void Initialize(GameModeType gameModeType, const engine::Property<int>* stickFigureConfig);
    // What was asked for last is shown once it is loaded. What can't be loaded changes nothing.
    void ShowAvatar(AvatarType type) { avatars_.Want(type); }
    void ShowHat(HatSkinType type) { hats_.Want(type); }
    void ShowFace(FaceSkinType type) { faces_.Want(type); }

    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    template <class Type>
    struct Kind {
        std::map<Type, engine::Ref<engine::Node>> loaded;
        std::optional<Type> wanted;  // until it is looked after
        bool isChanging = false;
        void Want(Type type) { wanted = type; }
    };
    template <class Type>
    engine::Task<> Change(Kind<Type> GameplayAvatarPreviewManager::* kind);
    template <class Type>
    void ChangeIfWanted(Kind<Type> GameplayAvatarPreviewManager::* kind);

    engine::Task<engine::Asset<engine::Node>> Load(AvatarType type) const;
    engine::Task<engine::Asset<engine::Node>> Load(HatSkinType type) const;
    engine::Task<engine::Asset<engine::Node>> Load(FaceSkinType type) const;
    engine::Node& Make(AvatarType type, const engine::Node& avatar);
    engine::Node& Make(HatSkinType type, const engine::Node& hat);
    engine::Node& Make(FaceSkinType type, const engine::Node& face);
    void Dress();

    engine::Ref<engine::Node> hatContainer_, faceContainer_;  // move onto the avatar that is shown
    Kind<AvatarType> avatars_;
    Kind<HatSkinType> hats_;
    Kind<FaceSkinType> faces_;
    GameModeType gameModeType_ = GameModeType::Slash;
    const engine::Property<int>* stickFigureConfig_ = nullptr;  // of the page, which outlives this
};

}  // namespace Durazi
