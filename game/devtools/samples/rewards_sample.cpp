// samples/rewards: one presentation of a reward after the other, also those that no page of the menus opens. A backend
// of their own grants, refuses, fails or takes its time, and keeps nothing.
#include "game/content/config/game_configs_manager.h"
#include "game/devtools/samples/sample_account.h"
#include "game/menus/rewards/gems_reward_view.h"
#include "game/menus/rewards/shard_box_reward_view.h"
#include "game/menus/rewards/simple_reward_view.h"
#include "game/menus/rewards/song_pack_reward_view.h"
#include "game/shell/view_manager.h"

namespace Durazi {
namespace {

// Several kinds share a view and differ elsewhere: Gem and Gems by the count, Shards and FullBox
// by the progress that the backend reports, SongPack and OneSong by the task that feeds the view.
enum class Presentation { Gem, Gems, Model, Shards, FullBox, ShardBox, SongBox, SongPack, OneSong };
// Road rewards heed only Slow and Failed, which act in Think; NotEnoughGems and Refused show in
// purchases alone. Both leave purchased false, and only the notEnoughGems flag tells them apart.
enum class Answer { Granted, Slow, NotEnoughGems, Refused, Failed };
struct Example {
    Presentation presentation;
    Answer answer = Answer::Granted;
};
using enum Presentation;
constexpr Example examples[] = {{Gem},
                                {Gems},
                                {Model},
                                {Shards},
                                {FullBox},
                                {ShardBox},
                                {SongBox},
                                {SongPack},
                                {OneSong},
                                {SongBox, Answer::Slow},
                                {SongBox, Answer::NotEnoughGems},
                                {SongPack, Answer::Refused},
                                {Gems, Answer::Failed}};

const UnlockedSong wonSong{"night-courier", "slash-normal", "catch-normal"};

class ScriptedBackend final : public LocalBackendController {
public:
    using LocalBackendController::LocalBackendController;
    // Run sets it before Make, because Make may already call a purchase. The answers read it after
    // their wait too, so a change while a call is pending would change that call's answer.
    Example example{};
    static constexpr int shards = 12;

    engine::Task<PurchaseSongBoxResponse> PurchaseSongBox(PurchaseSongBoxRequest, ErrorCallback) override {
        co_await Think();
        PurchaseSongBoxResponse response;
        response.shardRewardData = {BeatmapDifficulty::Normal, wonSong};
        co_return Answered(response);
    }
    engine::Task<PurchaseSongsResponse> PurchaseSongs(PurchaseSongsRequest request, ErrorCallback) override {
        co_await Think();
        PurchaseSongsResponse response;
        response.musicInfoIds = request.musicInfoIds;
        co_return Answered(response);
    }

protected:
    engine::Task<RewardRedemptionResponse> RedeemRoadReward(RewardRedemptionRequest, ErrorCallback) override {
        co_await Think();
        RewardRedemptionResponse response;
        response.coinCount = playerServerDataProperty.Get().CoinCount();
        if (example.presentation == Gem || example.presentation == Gems) {
            response.simpleReward = SimpleReward::OfGems(10);
            // Only the response carries the ten more gems: with 400 in the account it says 410,
            // and playerServerDataProperty stays at 400.
            response.coinCount += 10;
        } else if (example.presentation != Model) {
            response.isShardReward = true;
            // With the 12 shards that Make hands the view, 1 + 12 = 13 stays short of 15, and no
            // song comes along. The other kinds start at 9 of 10, so 9 + 12 = 21 goes past the
            // requirement and wonSong is unlocked.
            response.shardRewardData.initialBoxProgress = example.presentation == Shards ? 1 : 9;
            response.shardRewardData.initialRequirement = example.presentation == Shards ? 15 : 10;
            response.shardRewardData.beatmapDifficulty = BeatmapDifficulty::Normal;
            if (example.presentation != Shards) response.shardRewardData.unlockedSongs = {wonSong};
        }
        co_return response;
    }

private:
    engine::Task<> Think() {
        co_await engine::Seconds(example.answer == Answer::Slow ? 5 : .2);
        // Thrown after the wait, so a failure comes as late as an answer would. It passes through
        // co_await Think() to whoever awaits the call; the ErrorCallback is not used.
        if (example.answer == Answer::Failed) throw std::runtime_error("there is no connection");
    }
    template <class Response>
    Response Answered(Response response) const {
        // Granted and Slow differ in time only. newGemCount is the present count in each case, as
        // nothing is deducted even for a granted purchase.
        response.purchased = example.answer == Answer::Granted || example.answer == Answer::Slow;
        response.notEnoughGems = example.answer == Answer::NotEnoughGems;
        response.newGemCount = playerServerDataProperty.Get().CoinCount();
        return response;
    }
};

}  // namespace

// OnStart installs the backend and starts Run, which goes round the examples without end: set the
// example, make its view, wait for the result, flash its name.
class RewardsSample final : public engine::Component {
public:
    engine::Ref<ViewManager> views;
    engine::Asset<GemsRewardRedemptionView> gems;
    engine::Asset<SimpleRewardRedemptionView> model;
    engine::Asset<ShardsRewardRedemptionView> shards;
    engine::Asset<ShardBoxRewardRedemptionView> shardBox;
    engine::Asset<SongBoxRewardRedemptionView> songBox;
    engine::Asset<SongPackRewardRedemptionView> songPack;
    // Has to be from 0 to 12, as Run uses it as an index before the first modulo. 9 begins with
    // the slow song box.
    int first = 0;  // in the list above
    void Fields(engine::FieldList& f) override {
        FIELDS(f, views, gems, model, shards, shardBox, songBox, songPack, first);
    }

    void OnStart() override {
        backend_ = &UseSampleAccount<ScriptedBackend>(*this);
        Run().Forget();
    }

private:
    engine::Task<> Run() {
        for (size_t i = size_t(first);; i = (i + 1) % std::size(examples)) {
            backend_->example = examples[i];
            // Waits for the result of the presentation, so the next example is set and its view
            // made only after this one has ended.
            const auto result = co_await Make(examples[i]).PresentWithManager(views);
            views->ShowFlashDialog(std::string(engine::EnumName(result)));
            co_await engine::Seconds(1.5);
        }
    }
    RewardRedemptionViewBase& Make(Example example) {
        switch (example.presentation) {
            case Gem:
                return OfRoad(gems, 1);
            case Gems:
                return OfRoad(gems, 10);
            case Model:
                return OfRoad(model, 1);
            case Shards:
            case FullBox:
                return OfRoad(shards, ScriptedBackend::shards);
            case ShardBox:
                return OfRoad(shardBox, ScriptedBackend::shards);
            case SongBox: {
                auto& view = Instantiate(*songBox, views->GetNode());
                view.Initialize(BeatmapDifficulty::Normal, backend_->PurchaseSongBox({}, {}));
                return view;
            }
            case SongPack:
            case OneSong:
                break;
        }
        auto& view = Instantiate(*songPack, views->GetNode());
        PurchaseSongsRequest request;
        request.musicInfoIds = {"copper-fox", "night-courier"};
        // A pack waits for the scripted purchase, a single song for a plain id from Redeem, so the
        // example's answer has no bearing on OneSong.
        if (example.presentation == SongPack)
            view.Initialize(backend_->PurchaseSongs(std::move(request), {}));
        else
            view.Initialize(Redeem());
        return view;
    }
    template <class V>
    V& OfRoad(const engine::Asset<V>& presentation, int count) {
        V& view = Instantiate(*presentation, views->GetNode());
        // Each road view gets the gem's definition, whatever it shows; the view's type and the
        // count make the difference.
        const auto rewards = GameConfigsManager::Instance()->rewardConfig;
        view.Initialize({RewardIdentifier::Gem, count}, *rewards->rewardDefinitions[RewardIdentifier::Gem],
                        *backend_->rewardJourneyConfigsProperty.Get(), RewardJourneyData::JourneyType::StarStandard, 0);
        return view;
    }
    engine::Task<std::string> Redeem() {
        co_await engine::Seconds(.2);
        co_return "copper-fox";
    }

    ScriptedBackend* backend_ = nullptr;  // the player's data hold it
};

}  // namespace Durazi

template struct engine::Registered<Durazi::RewardsSample>;
