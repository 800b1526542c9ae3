// samples/song_pages: the way to a song with everything in it that is hard to reach.
#include "game/content/config/game_configs_manager.h"
#include "game/menus/songs/music_customization_view.h"
#include "game/menus/songs/music_selection_view.h"
#include "game/shell/view_manager.h"
#include "game/ui/widgets/background_globe.h"

using namespace engine;

namespace Durazi {

// Lists moreSongs before the available songs on one selection page; a chosen song opens the page
// that comes before playing. The selection page and the globe meet only in place_.
class SongPagesSample final : public Component {
public:
    Ref<ViewManager> views;
    Ref<Node> globe;
    Asset<MusicSelectionView> songSelection;
    Asset<MusicCustomizationView> beforeTheSong;
    std::vector<Asset<MusicInfo>> moreSongs;  // besides those that players are offered
    void Fields(FieldList& f) override { FIELDS(f, views, globe, songSelection, beforeTheSong, moreSongs); }

    void OnStart() override {
        // Follows place_ before the page that is given its address exists. The camera takes both
        // coordinates, the background only the longitude.
        ForEach(*this, place_.Values(), [this](vec2 place) {
            globe->Get<LatLongCamera>()->SetLatLongDegrees(place);
            globe->Get<BackgroundGlobe>()->SetLongitude(place.y);
        }).Forget();
        Open().Forget();
    }

private:
    struct State final : AbstractViewState {
        Durazi::ViewIdentifier ViewIdentifier() const override { return Durazi::ViewIdentifier::Empty; }
    };
    Task<> Open() {
        const MusicMenuConfig& catalogue = GameConfigsManager::Instance()->musicMenuData;
        // Without the wait, a catalogue that is not filled yet would leave only moreSongs on the
        // page. As long as it stays empty, no page opens.
        co_await Until([&catalogue] { return !catalogue.allMusicInfos.empty(); });
        std::vector<MusicInfoWrapper> songs;
        for (auto& song : moreSongs) {
            songs.emplace_back(song);
            // This goes into the unlock data of whichever backend is in use, since no sample
            // account is set up here.
            PlayerDataManager::Instance()->BackendController().beatmapUnlockDataProperty.Get()->AddUnlockedSong(
                song->id);
        }
        // Nothing drops duplicates: a song that is in moreSongs and also available is listed
        // twice.
        for (auto& song : catalogue.GetAvailableMusicInfos()) songs.emplace_back(song);
        MusicSelectionView& page = Instantiate(*songSelection, views->GetNode());
        // The page gets the address of place_, which is therefore a member and not a local of this
        // coroutine, which ends once the page is pushed.
        page.Initialize(state_, std::move(songs), &place_);
        page.MusicSelected.Add(*this, [this](auto& song, auto&, Rect cover, bool isFromRandom) {
            MusicCustomizationView& next = Instantiate(*beforeTheSong, views->GetNode());
            next.InitializeFreePlay(song, cover, true, isFromRandom);
            views->PushView(next).Forget();
        });
        co_await views->PushView(page);
    }

    State state_;
    Property<vec2> place_;  // of the camera above the globe: latitude and longitude
};

}  // namespace Durazi

template struct engine::Registered<Durazi::SongPagesSample>;
