#include "game/shell/on_demand_download.h"

#include "game/content/content_source.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::OnDemandDownloadController>;

namespace Durazi {

void OnDemandDownloadController::Fields(engine::FieldList& f) {
    FIELDS(f, loadingDialogViewTemplate);
}

engine::Task<bool> OnDemandDownloadController::AsyncDownloadResources(std::vector<std::string> dependentKeys,
                                                                      engine::Ref<ViewManager> mainViewManager) {
    viewManager_ = std::move(mainViewManager);
    std::string problem;
    try {
        co_return co_await TryDownloadDependenciesOnce(std::move(dependentKeys));
    } catch (const std::runtime_error& error) {
        problem = error.what();
    }
    (void)co_await viewManager_->ShowOkOrCancelLoadingDialog({.description = problem});
    co_return false;
}

engine::Task<bool> OnDemandDownloadController::TryDownloadDependenciesOnce(std::vector<std::string> dependentKeys) {
    using enum ContentDownload::State;
    const auto download = ContentSource::Instance().DownloadDependencies(dependentKeys);
    co_await viewManager_->Turn();
    const engine::Ref<LoadingDialogView> dialog =
        engine::Instantiate(*loadingDialogViewTemplate, viewManager_->GetNode());
    dialog->Initialize({.title = "DOWNLOADING", .proceedButtonText = ""}, true);
    const auto cancelled = dialog->Answer();
    co_await viewManager_->PushModalView(dialog);

    ContentDownload::Progress progress;
    std::array<uint64_t, timedOutThreshold> bytesBefore{};
    for (size_t poll = 0; progress.state == Running; ++poll) {
        co_await engine::Seconds(updateInterval);
        if (cancelled.IsDone()) co_return false;
        progress = download->GetProgress();
        if (progress.state != Running) break;
        dialog->UpdateProgress(progress.percentComplete);
        const uint64_t before = std::exchange(bytesBefore[poll % timedOutThreshold], progress.downloadedBytes);
        if (poll >= timedOutThreshold && progress.downloadedBytes <= before)
            progress = {.state = Failed, .error = "Connection Timed Out"};
    }
    // All was there already: the bar shows that something has been done.
    for (int percent = 1; percent <= 100 && progress.state == Succeeded && progress.downloadedBytes == 0; ++percent) {
        co_await engine::Seconds(updateInterval);
        if (cancelled.IsDone()) co_return false;
        dialog->UpdateProgress(float(percent) / 100);
    }
    const bool wasOpen = co_await dialog->Withdraw();
    if (progress.state == Succeeded) co_return true;
    if (!wasOpen) co_return false;  // the player has just given up: there is nothing to tell
    throw std::runtime_error(progress.error.empty() ? "Unknown Error" : progress.error);
}

}  // namespace Durazi
