// Brings content that the game needs and doesn't have yet, while the player watches and may cancel it.
#pragma once
#include "game/shell/dialogs.h"

namespace Durazi {

class OnDemandDownloadController final : public engine::Component {
public:
    engine::Asset<LoadingDialogView> loadingDialogViewTemplate;
    void Fields(engine::FieldList&) override;

    // True: all is there. A failure is told in a dialog.
    engine::Task<bool> AsyncDownloadResources(std::vector<std::string> dependentKeys,
                                              engine::Ref<ViewManager> mainViewManager);

private:
    static constexpr float updateInterval = 0.01f;    // seconds
    static constexpr size_t timedOutThreshold = 800;  // intervals without a new byte
    engine::Task<bool> TryDownloadDependenciesOnce(std::vector<std::string> dependentKeys);

    engine::Ref<ViewManager> viewManager_;
};

}  // namespace Durazi
