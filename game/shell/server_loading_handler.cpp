#include "game/shell/server_loading_handler.h"

#include "game/core/localization.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/loading_view.h"

template struct engine::Registered<Durazi::ServerLoadingHandler>;

namespace Durazi {

void ServerLoadingHandler::Fields(engine::FieldList& f) {
    FIELDS(f, serverLoadingViewTemplate);
}

engine::Task<engine::Ref<View>> ServerLoadingHandler::ShowServerLoadingView(
    engine::Ref<ViewManager> viewManager) const {
    co_await viewManager->Turn();
    engine::Ref<ServerLoadingView> view = engine::Instantiate(*serverLoadingViewTemplate, viewManager->GetNode());
    view->StartLoading();
    co_await viewManager->PushModalView(view, true, true);
    co_return view;
}

// True: the call has succeeded.
static engine::Task<bool> Attempt(const engine::Owner&, engine::Task<> call, std::shared_ptr<bool> hasFailed,
                                  int timeoutLimitSecond) {
    try {
        if (timeoutLimitSecond < 0)
            co_await call;
        else if (co_await engine::FirstOf(call, engine::Seconds(timeoutLimitSecond)) == 1)
            co_return false;
        else
            co_await call;
    } catch (...) {  // a call that was cancelled has brought nothing either
        co_return false;
    }
    co_return !*hasFailed;
}

engine::Task<bool> ServerLoadingHandler::ExecuteServerFunctionWithErrorHandling(
    std::function<engine::Task<>(ErrorCallback)> functor, engine::Ref<ViewManager> viewManager,
    std::function<void()> refreshFuncBeforeLoadingDismiss, int timeoutLimitSecond) const {
    if (!PlayerDataManager::Instance()->debugSettings.usePlayFabBackend) {
        co_await functor([](std::exception_ptr) {});
        co_return true;
    }
    for (;;) {
        const auto loadingView = co_await ShowServerLoadingView(viewManager);
        auto hasFailed = std::make_shared<bool>();  // by its callback, which may come late
        const bool succeeded = co_await Attempt(*this, functor([hasFailed](std::exception_ptr) { *hasFailed = true; }),
                                                hasFailed, timeoutLimitSecond);
        if (succeeded && refreshFuncBeforeLoadingDismiss) refreshFuncBeforeLoadingDismiss();
        co_await viewManager->RemoveModalView(loadingView);  // another dialog may have come meanwhile
        if (succeeded) co_return true;
        const auto answer = co_await viewManager->ShowOkOrCancelLoadingDialog(
            {.title = TableNameMethods::GetLocalizedString("dialog_disconnected_title"),
             .description = TableNameMethods::GetLocalizedString("dialog_disconnected_upload_playrecord_message"),
             .proceedButtonText = TableNameMethods::GetLocalizedString("dialog_retry_button_title")},
            true, true);
        if (answer == DialogView::ActionButton::Close) co_return false;
    }
}

}  // namespace Durazi
