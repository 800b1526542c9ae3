// samples/home: home on a view stack, without the flow that leads on from it.
#include "game/menus/home/main_landing_view.h"
#include "game/shell/view_manager.h"

namespace Durazi {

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

}  // namespace Durazi

template struct engine::Registered<Durazi::HomeSample>;
