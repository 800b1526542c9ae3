// samples/kit: all that can be filled moves between empty and full.
#include "engine/ui/button.h"
#include "engine/ui/fillable.h"
#include "game/ui/widgets/screen_capture_share.h"

namespace Durazi {

class KitSample final : public engine::Component {
public:
    engine::Ref<engine::Button> share;
    engine::Ref<engine::Node> sheet;
    void Fields(engine::FieldList& f) override { FIELDS(f, share, sheet); }
    void OnCreate() override {
        share->clicked.Add(*this,
                           [] { Halix::Util::ScreenCaptureShare::ShareScreenCap("CalyraScreenCapture.png").Forget(); });
    }
    void OnUpdate() override {
        constexpr double seconds = 8;  // there and back, with a rest at both ends
        const auto part = float(engine::Frames().Time() / seconds), way = 2 * std::abs(part - std::round(part));
        for (auto* graphic : sheet->GetInTree<engine::Fillable>())
            graphic->fillAmount = glm::clamp(way * 1.2f - .1f, 0.f, 1.f);
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::KitSample>;
