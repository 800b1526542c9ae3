// What the player sees while something loads: a spinner over the whole screen, a veil inside a page, a bar.
#pragma once
#include "game/playerdata/backend/backend_controller.h"
#include "game/shell/view.h"
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Button;
class CanvasGroup;
class Graphic;
class Image;
class Text;
}  // namespace engine
namespace Halix::KeyboardNavigation {
class ProxyKeyResponder;
}

namespace Durazi {

// A spinner over everything. It may darken the page below, and keep the pointer off it.
class ServerLoadingView final : public SimpleCanvasView {
public:
    engine::Ref<engine::Node> progressImage;
    engine::Ref<engine::Graphic> backgroundVeil;
    engine::Ref<engine::CanvasGroup> graphicRaycaster;
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

    static constexpr float progressRotateSpeed = 200;  // degrees a second, clockwise
    void Initialize(bool shouldDim, bool shouldBlock);
    void StartLoading() { loading_ = true; }

    ViewIdentifier Identifier() const override { return ViewIdentifier::Dialog; }
    ControlConfig Controls() const override { return ControlConfig::None; }

private:
    bool loading_ = false;
};

// Lies inside a page while that loads its data, and offers to try again when that has failed.
class ServerLoadingVeil final : public Halix::KeyboardNavigation::KeyResponder {
public:
    enum class State { Hidden, Loading, Error };

    engine::Ref<engine::CanvasGroup> spinnerGroup, errorDialogGroup;
    engine::Ref<engine::Button> retryButton;
    engine::Ref<Halix::KeyboardNavigation::ProxyKeyResponder> pageKeys;  // has the veil in the page's place meanwhile
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    engine::Event<> RetryRequested;
    void SetState(State newState);

    Halix::KeyboardNavigation::NavigationResult HandleNavigation(
        Halix::KeyboardNavigation::NavigationKey key) override {
        return key;
    }
    void HandleEnter() override;
    void HandleBack() override {}

    // These wait for what a page needs, as long as it is there, and refresh or load it once if need be. None or false:
    // it can't be had now.
    static engine::Task<bool> WaitForBackendConnection(const engine::Owner& page);
    static engine::Task<std::shared_ptr<const RewardJourneyConfigs>> WaitForRewardJourneyConfig(
        const engine::Owner& page);
    struct PricesAndTime {
        StorePricesData prices;
        int64_t serverTime;  // ticks
    };
    static engine::Task<std::optional<PricesAndTime>> WaitForShopPricesAndAppStoreInit(const engine::Owner& page);
    static engine::Task<bool> WaitForRemoteProfile(const engine::Owner& page);
    static engine::Task<bool> WaitForActivityTrackerData(const engine::Owner& page);

private:
    State state_ = State::Hidden;
    engine::Ref<KeyResponder> page_;
};

// The progress of a download.
class LoadingView final : public engine::Component {
public:
    engine::Ref<engine::Text> progressText, downloadRateText;
    engine::Ref<engine::Image> loadingBarInside;
    engine::Ref<engine::Node> loadingBar;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void ResetView();
    void UpdateProgressBar(float progress);           // 0 to 1
    void UpdateDownloadRateInMB(int64_t rateInByte);  // a second
    void SetProgressText(double percentage);
    void UpdateLoadingBar(float percentage);  // 0 to 1
};

}  // namespace Durazi
