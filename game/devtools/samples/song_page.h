// Plays any song with its notes written beside the running time, and a click for each: whoever makes charts hears
// whether they fall on the music.
#pragma once
#include "engine/sound/sound_source.h"
#include "engine/ui/text.h"
#include "game/content/beatmap/beatmap_preparer.h"
#include "game/content/config/game_configs_manager.h"

namespace Durazi {

class SongPage final : public engine::Component {
public:
    engine::Ref<engine::Text> title, time, notes;
    engine::Ref<engine::SoundSource> music, clicks;
    engine::Asset<BasicAddressableConfig> catalogue;
    engine::Asset<engine::Clip> click;

    void Fields(engine::FieldList&) override;
    void OnStart() override { Open(0, 0); }
    void OnUpdate() override;

private:
    void Open(int song, int chart);  // both go round
    engine::Task<> Play();
    void ReadKeys();
    void ShowNotes(double now);

    int song_ = 0, chart_ = 0;
    PreparedBeatmap beatmap_;
    size_t next_ = 0;  // the first note that has not sounded yet
    uint32_t opened_ = 0;
};

}  // namespace Durazi
