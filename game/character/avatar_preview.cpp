#include "game/character/avatar_preview.h"

#include "engine/base/scoped_flag.h"
#include "game/character/avatar_super_manager.h"
#include "game/ui/widgets/small_widgets.h"

template struct engine::Registered<Durazi::GameplayAvatarPreviewManager>;

namespace Durazi {

void GameplayAvatarPreviewManager::Fields(engine::FieldList& f) {
    FIELDS(f, avatarConfig, hatSkinConfig, faceSkinConfig, slashAvatarPosition, catchAvatarPosition, layer);
}
void GameplayAvatarPreviewManager::OnCreate() {
    hatContainer_ = GetNode().AddChild("HatContainer");
    faceContainer_ = GetNode().AddChild("FaceContainer");
}
void GameplayAvatarPreviewManager::Initialize(GameModeType gameModeType,
                                              const engine::Property<int>* stickFigureConfig) {
    gameModeType_ = gameModeType;
    stickFigureConfig_ = stickFigureConfig;
}

void GameplayAvatarPreviewManager::OnUpdate() {
    ChangeIfWanted(&GameplayAvatarPreviewManager::avatars_);
    ChangeIfWanted(&GameplayAvatarPreviewManager::hats_);
    ChangeIfWanted(&GameplayAvatarPreviewManager::faces_);
}
template <class Type>
void GameplayAvatarPreviewManager::ChangeIfWanted(Kind<Type> GameplayAvatarPreviewManager::* kind) {
    if ((this->*kind).wanted && !(this->*kind).isChanging) Change(kind).Forget();
}

template <class Type>
engine::Task<> GameplayAvatarPreviewManager::Change(Kind<Type> GameplayAvatarPreviewManager::* member) {
    Kind<Type>& kind = this->*member;
    const Type type = *std::exchange(kind.wanted, std::nullopt);
    const engine::ScopedFlag changing(kind.isChanging);
    if (!kind.loaded.contains(type)) {
        const auto skin = co_await Load(type);
        kind.loaded[type] = Make(type, *skin);
    }
    for (auto& [each, object] : kind.loaded) object->SetActive(each == type);
    Dress();
}

engine::Task<engine::Asset<engine::Node>> GameplayAvatarPreviewManager::Load(AvatarType type) const {
    return avatarConfig->itemByType[type].LoadTemplate();
}
engine::Task<engine::Asset<engine::Node>> GameplayAvatarPreviewManager::Load(HatSkinType type) const {
    return hatSkinConfig->itemByType[type].LoadTemplate();
}
engine::Task<engine::Asset<engine::Node>> GameplayAvatarPreviewManager::Load(FaceSkinType type) const {
    return faceSkinConfig->itemByType[type].LoadTemplate();
}

engine::Node& GameplayAvatarPreviewManager::Make(AvatarType, const engine::Node& avatar) {
    engine::Node& made = engine::Instantiate(avatar, GetNode());
    made.Get<AvatarSuperManager>()->Initialize(AvatarUsageType::Preview, gameModeType_, stickFigureConfig_);
    made.position = gameModeType_ == GameModeType::Slash ? slashAvatarPosition : catchAvatarPosition;
    return made;
}
static engine::Node& MakeAccessory(const engine::Node& accessory, engine::Node& container, int layer) {
    engine::Node& made = engine::Instantiate(accessory, container);
    SceneObjectHelperExtension::SetLayerToAllChildren(made, layer);
    return made;
}
engine::Node& GameplayAvatarPreviewManager::Make(HatSkinType, const engine::Node& hat) {
    return MakeAccessory(hat, *hatContainer_, layer);
}
engine::Node& GameplayAvatarPreviewManager::Make(FaceSkinType, const engine::Node& face) {
    return MakeAccessory(face, *faceContainer_, layer);
}

void GameplayAvatarPreviewManager::Dress() {
    for (auto& [type, avatar] : avatars_.loaded)
        if (avatar->IsActive()) {
            auto& manager = *avatar->Get<AvatarSuperManager>();
            manager.EquipHatSkin(*hatContainer_);
            manager.EquipFaceSkin(*faceContainer_);
        }
}

}  // namespace Durazi
