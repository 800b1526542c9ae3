#include "game/devtools/samples/avatar_sample.h"

#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/ui/text.h"
#include "game/character/avatar_preview.h"
#include "game/character/avatar_super_manager.h"
#include "game/character/key_poses.h"

template struct engine::Registered<Durazi::AvatarSample>;
template struct engine::Registered<Durazi::AvatarParade>;

namespace Durazi {

void AvatarSample::Fields(engine::FieldList& f) {
    FIELDS(f, avatar, Optional(keyPoses), gameModeType, hat, face, Optional(surroundings));
}
void AvatarSample::OnStart() {
    auto& shown = *engine::Instantiate(*avatar, GetNode()).Get<AvatarSuperManager>();
    shown.landingLayer = GetNode().layer;
    shown.Initialize(AvatarUsageType::LandingView, gameModeType);
    if (keyPoses) shown.avatarAnimator->Play(keyPoses);
    shown.UpdateHatSkin(hat);
    shown.UpdateFaceSkin(face);
    if (surroundings) surroundings->SetTrigger("Play");
}

// ---- everybody

static constexpr std::pair<HatSkinType, FaceSkinType> outfits[] = {{HatSkinType::None, FaceSkinType::None},
                                                                   {HatSkinType::Christmas, FaceSkinType::None},
                                                                   {HatSkinType::None, FaceSkinType::Reindeer},
                                                                   {HatSkinType::Christmas, FaceSkinType::Claus}};

void AvatarParade::Fields(engine::FieldList& f) {
    FIELDS(f, stages, label, secondsEach);
}
void AvatarParade::OnStart() {
    stages.at(0)->Initialize(GameModeType::Slash, nullptr);
    stages.at(1)->Initialize(GameModeType::Catch, nullptr);
    Show();
}

void AvatarParade::OnUpdate() {
    using engine::Key;
    auto& keys = engine::Inputs();
    const int aside = keys.WentDown(Key::Right) - keys.WentDown(Key::Left),
              upwards = keys.WentDown(Key::Up) - keys.WentDown(Key::Down);
    isSteered_ |= aside || upwards;
    const bool isOver = !isSteered_ && engine::Frames().Time() >= nextAt_;
    if (!aside && !upwards && !isOver) return;
    const int avatars = int(engine::EnumTableOf<AvatarType>().size()), count = int(std::size(outfits));
    avatar_ = (avatar_ + aside + isOver + avatars) % avatars;
    outfit_ = (outfit_ + upwards + (isOver && avatar_ == 0) + count) % count;
    Show();
}

void AvatarParade::Show() {
    const auto [hat, face] = outfits[outfit_];
    for (auto& stage : stages) {
        stage->ShowAvatar(AvatarType(avatar_));
        stage->ShowHat(hat);
        stage->ShowFace(face);
    }
    label->text = engine::EnumName(AvatarType(avatar_));
    nextAt_ = engine::Frames().Time() + double(secondsEach);
}

}  // namespace Durazi
