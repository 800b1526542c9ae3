// samples/tooltips: a hint that points at something, and others wherever somebody clicks.
#include "engine/base/clock.h"
#include "engine/base/format.h"
#include "engine/input/input.h"
#include "game/core/date_time.h"
#include "game/ui/widgets/tooltips.h"

namespace Durazi {

class TooltipTesting final : public engine::Component {
public:
    TooltipAnchorType anchorType = TooltipAnchorType::None;
    engine::Ref<engine::Node> target;
    void Fields(engine::FieldList& f) override { FIELDS(f, anchorType, target); }

    void OnStart() override { ShowFirst().Forget(); }
    void OnUpdate() override {
        const engine::Input& input = engine::Inputs();
        if (input.WentDown(engine::Key::PointerLeft))
            Show(input.Pointer(), {input.Pointer(), input.Pointer() + 100.f},
                 engine::Format("New tooltip: {0}", UDateTime{engine::CurrentClock().LocalTicks()}.dateTime()));
        if (input.WentDown(engine::Key::Escape)) TooltipManager::Instance()->HideTooltipIfNeeded().Forget();
    }

private:
    engine::Task<> ShowFirst() {
        co_await engine::Seconds(1);
        const auto corners = target->WorldCorners();
        Show(target->WorldPosition(), {corners[0], corners[2]}, "Tap to see your star rewards");
    }
    void Show(engine::vec2 location, engine::Rect forceClickRect, std::string text) const {
        TooltipRequest request;
        request.nameForAnalytics = "testing";
        request.anchorType = anchorType;
        request.location = location;
        request.forceClickRect = forceClickRect;
        request.text = std::move(text);
        TooltipManager::Instance()->ShowTooltip(std::move(request)).Forget();
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::TooltipTesting>;
