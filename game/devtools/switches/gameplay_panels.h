// For developers, while a song is played: the song's time, a way past the set-up, and a result that nobody has played.
#pragma once
#include "game/playerdata/records/play_record.h"

namespace engine {
class Text;
}

namespace Durazi {

class GameSetupControllerV3;
class GameTimeController;

// Shows where the player hears the song, if the switch showGameplayTime is on when the scene starts.
class GameplayDebugInfoPanel final : public engine::Component {
public:
    engine::Ref<engine::Node> gameTimeSection;
    engine::Ref<engine::Text> gameTimeLabel;
    engine::Ref<GameTimeController> gameTimeController;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    static std::string TimeText(double seconds);  // "01:15:250"; without hours

private:
    bool shouldUpdateTime_ = false;
};

class DebugController final : public engine::Component {
public:
    engine::Ref<GameSetupControllerV3> gameSetupController;
    void Fields(engine::FieldList&) override;
    void SkipSetup();
};

// Designers write the badges as a list: in the record they are a set that files can't have.
class DebugResultDataAsset final : public engine::Object {
public:
    GameStats gameStats;
    std::vector<SongBadge> achievements;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
    void BeforeStoring();
};

}  // namespace Durazi
