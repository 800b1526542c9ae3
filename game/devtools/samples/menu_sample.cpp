// samples/menu: home and the wheel of songs, with sample content.
#include "engine/animation/feedback.h"
#include "engine/input/input.h"
#include "engine/program/application.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"
#include "game/ui/widgets/background_globe.h"
#include "game/ui/widgets/carousel.h"
#include "game/ui/widgets/circular_scroll_view.h"
#include "game/ui/widgets/game_buttons.h"

using namespace engine;

namespace Durazi {

class SongCoverSample final : public Halix::UI::CircularScrollViewItem {
public:
    Ref<Image> picture;
    Ref<Shape> glow;
    Ref<Node> marks;
    void Fields(FieldList& f) override { FIELDS(f, picture, glow, marks); }
    void OnStart() override { DisplacementUpdated(Displacement()); }

private:
    void DisplacementUpdated(float) override {
        const float width = GetNode().Area().Size().x;
        picture->radius = .114f * width;
        glow->radius = picture->radius + 8;
        marks->scale = vec3(width / 142);
    }
};

// Gives the arrow keys to the wheel beside it.
class SongWheelSample final : public KeyResponder {
    Halix::UI::CircularScrollView& Wheel() const { return *GetNode().Get<Halix::UI::CircularScrollView>(); }
    NavigationResult HandleNavigation(NavigationKey key) override {
        if (key != NavigationKey::Left && key != NavigationKey::Right) return key;
        key == NavigationKey::Left ? Wheel().GoToPrev() : Wheel().GoToNext();
        return GetNode();
    }
    void HandleEnter() override { Wheel().ClickItem(); }
    void HandleBack() override {}
};

class MenuSample final : public Component {
public:
    Ref<Node> home, songs;
    Ref<GameModeSelector> modes;
    Ref<Button> onePlayer, twoPlayers, back, previous, next;
    Ref<Halix::UI::CircularScrollView> wheel;
    Ref<Text> title, artist;
    Ref<DifficultyStars> stars;
    std::vector<Ref<Node>> homeOnly;
    Ref<Node> globe;
    Asset<BasicAddressableConfig> catalogue;
    Asset<Node> cover;

    void Fields(FieldList& f) override {
        FIELDS(f, home, songs, modes, onePlayer, twoPlayers, back, previous, next, wheel, title, artist, stars,
               homeOnly, globe, catalogue, cover);
    }
    void OnStart() override {
        home->Get<FeedbackSequence>()->Play().Forget();
        modes->Initialize(mode_);
        for (auto& button : {onePlayer, twoPlayers}) button->clicked.Add(*this, [this] { GoTo(home, songs).Forget(); });
        back->clicked.Add(*this, [this] { GoTo(songs, home).Forget(); });
        previous->clicked.Add(*this, [this] { wheel->GoToPrev(); });
        next->clicked.Add(*this, [this] { wheel->GoToNext(); });
        FillWheel();
        ForEach(*this, wheel->QuickIndexProperty().Values(), [this](int index) { Name(index); }).Forget();
        ForEach(*this, place_.Values(), [this](vec2 place) {
            globe->Get<LatLongCamera>()->SetLatLongDegrees(place);
            globe->Get<BackgroundGlobe>()->SetLongitude(place.y);
        }).Forget();
        ForEach(*this, mode_.Values(), [this](GameModeType mode) {
            globe->Get<BackgroundGlobe>()->SetPresetIndex(mode == GameModeType::Catch ? 0 : 1);
        }).Forget();
        constexpr float perSong = 8;  // degrees
        tracker_.BindFrom(Map(wheel->PositionProperty().Values(), [](float songs) { return vec2(0, songs * perSong); }),
                          vec2(0, wheel->Position() * perSong));
    }
    void OnUpdate() override {
        if (!Inputs().WentDown(Key::Escape)) return;
        if (home->IsActive())
            App().Quit();
        else
            GoTo(songs, home).Forget();
    }

private:
    Task<> GoTo(Ref<Node> from, Ref<Node> to) {
        if (!from->IsActive() || std::exchange(isOnTheWay_, true)) co_return;
        co_await from->Get<FeedbackSequence>()->Play({.reversed = true, .durationMultiplier = .4f});
        from->SetActive(false);
        to->SetActive(true);
        for (auto& node : homeOnly) node->SetActive(to == home);
        to->Get<FeedbackSequence>()->Play().Forget();
        isOnTheWay_ = false;
    }
    void FillWheel() {
        Halix::UI::CircularScrollView::Items items;
        for (auto& song : catalogue->musicMenuData.allMusicInfos) {
            songs_.push_back(song);
            auto& item = *Instantiate(*cover, GetNode()).Get<SongCoverSample>();
            item.picture->sprite = song->GetMusicJacket();
            items.push_back(item);
        }
        wheel->AddItems(items);
    }
    void Name(int index) {
        if (size_t(index) >= songs_.size()) return;
        const std::string& locale = Localization::Instance().selectedLocale.Get();
        const MusicInfo& song = *songs_[size_t(index)];
        title->text = song.GetLocalizedMusicName(locale);
        artist->text = song.GetLocalizedArtistName(locale);
        const BeatmapInfo* chart = song.BeatmapInfoWithFilter(GameModeType::Slash, BeatmapDifficulty::Normal);
        stars->SetDifficultyLevel(BeatmapDifficulty::Normal, chart ? chart->beatmapDifficultyLevel : 0);
    }

    SelectedGameMode mode_{GameModeType::Slash};
    Property<vec2> place_;  // of the camera: latitude and longitude
    LatLongTracker tracker_{place_};
    std::vector<Asset<MusicInfo>> songs_;
    bool isOnTheWay_ = false;
};

}  // namespace Durazi

template struct engine::Registered<Durazi::SongCoverSample>;
template struct engine::Registered<Durazi::SongWheelSample>;
template struct engine::Registered<Durazi::MenuSample>;
