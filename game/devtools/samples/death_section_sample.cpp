// samples/death_section: shows the section at once, and again at a press.
#include "engine/ui/button.h"
#include "game/gameplay/death_section.h"

namespace Durazi {

class DeathSectionSample final : public engine::Component {
public:
    engine::Ref<DieSectionController> section;
    engine::Ref<engine::Button> again;
    void Fields(engine::FieldList& f) override { FIELDS(f, section, again); }
    void OnCreate() override {
        again->clicked.Add(*this, [this] { section->Present().Forget(); });
    }
    void OnStart() override { section->Present().Forget(); }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::DeathSectionSample>;
