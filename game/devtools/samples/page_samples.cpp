// Pages on a view stack, without the flow that leads on from them, and with the progress that is saved here.
#include "game/menus/home/daily_reward_view.h"
#include "game/menus/home/main_landing_view.h"
#include "game/menus/progression/exp_path_view.h"
#include "game/menus/progression/profile_view.h"
#include "game/shell/view_manager.h"

namespace Durazi {

// samples/home. Quick play covers home, Escape returns.
class HomeSample final : public engine::Component {
public:
    engine::Ref<ViewManager> views;
    engine::Asset<MainLandingView> home;
    void Fields(engine::FieldList& f) override { FIELDS(f, views, home); }
    void OnStart() override {
        engine::Ref<MainLandingView> page = Instantiate(*home, views->GetNode());
        page->Initialize(state_, latLong_);
        views->PushView(page).Forget();
    }

private:
    class State final : public AbstractViewState {
        Durazi::ViewIdentifier ViewIdentifier() const override { return Durazi::ViewIdentifier::Empty; }
    };
    State state_;
    engine::Property<engine::vec2> latLong_;
};

// samples/experience_path, samples/profile
class ProgressPageSample final : public engine::Component {
public:
    engine::Ref<ViewManager> views;
    engine::Asset<ExpPathView> experiencePath;
    engine::Asset<ProfileView> profile;
    engine::Asset<DailyRewardView> dailyRewards;
    void Fields(engine::FieldList& f) override {
        FIELDS(f, views, Optional(experiencePath), Optional(profile), Optional(dailyRewards));
    }
    void OnStart() override { Open().Forget(); }

private:
    engine::Task<> Open() {
        const auto& state = PlayerDataManager::Instance()->BackendController().connectionStateProperty;
        co_await engine::Until([&state] { return state.Get() == BackendController::ConnectionState::Connected; });
        if (experiencePath) {
            ExpPathView& page = Instantiate(*experiencePath, views->GetNode());
            page.Initialize({});
            co_await views->PushView(page);
        }
        if (profile) {
            ProfileView& page = Instantiate(*profile, views->GetNode());
            page.Initialize();
            co_await views->PushView(page);
        }
        if (dailyRewards) {
            DailyRewardView& page = Instantiate(*dailyRewards, views->GetNode());
            page.Initialize();
            co_await views->PushView(page);
        }
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::ProgressPageSample>;
template struct engine::Registered<Durazi::HomeSample>;
