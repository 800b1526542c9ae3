// The worlds behind the notes, as far as a play knows them.
#pragma once
#include "game/content/beatmap/visual_beatmap.h"
#include "game/content/config/music_info.h"

namespace engine {
class Camera;
class SoundSource;
}  // namespace engine

namespace Durazi {

class GameplayScenery : public engine::Component, public VisualCueReceiverSource {
public:
    struct Play {
        engine::Ref<engine::Camera> backgroundCamera{};  // gets the world's background colour
        engine::Ref<engine::SoundSource> audioSource{};  // the song
        GameModeType gameModeType{};
        std::vector<engine::Ref<engine::Camera>> cameraForShaking{};
        int numOfPlayers = 0;
        engine::Asset<SceneColorPaletteLevelBasedGroup> colorPaletteGroup{};  // none: the world's own
        bool hasSpectrum = false, isSeenFromNear = false;
        const bool *shakesCamera = nullptr, *explodes = nullptr;  // they may change while the world is seen; null: no
    };
    virtual void InitializeForGameplay(const Play& play) = 0;
    virtual engine::Task<> ShowSkinAsync(std::string sceneType) = 0;
};

}  // namespace Durazi
