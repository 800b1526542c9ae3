// Calls the account's server behind a loading view, and lets the player try again when that fails.
#pragma once
#include "game/playerdata/backend/backend_controller.h"
#include "game/shell/view_manager.h"

namespace Durazi {

class ServerLoadingHandler final : public engine::Object {
public:
    engine::Asset<ServerLoadingView> serverLoadingViewTemplate;
    void Fields(engine::FieldList&) override;

    using ErrorCallback = BackendController::ErrorCallback;

    // One attempt calls `functor`, which tells errors either way: by its task or by the callback. A call that outlives
    // its time (negative: it has any) counts as failed; its answer is ignored. False, or none: the player gave up.
    // Without a server it simply calls the function, and errors are the caller's.
    engine::Task<bool> ExecuteServerFunctionWithErrorHandling(
        std::function<engine::Task<>(ErrorCallback)> functor, engine::Ref<ViewManager> viewManager,
        std::function<void()> refreshFuncBeforeLoadingDismiss = {}, int timeoutLimitSecond = -1) const;
    template <class T>
    engine::Task<std::optional<T>> ExecuteServerFunctionWithErrorHandling(
        std::function<engine::Task<T>(ErrorCallback)> functor, engine::Ref<ViewManager> viewManager,
        std::function<void(const T&)> refreshFuncBeforeLoadingDismiss = {}, int timeoutLimitSecond = -1) const {
        auto result = std::make_shared<std::optional<T>>();
        return Answered<T>(engine::Program(), result,
                           ExecuteServerFunctionWithErrorHandling(
                               [functor, result](ErrorCallback onError) {
                                   return Store<T>(engine::Program(), result, functor(std::move(onError)));
                               },
                               std::move(viewManager),
                               [refreshFuncBeforeLoadingDismiss, result] {
                                   if (refreshFuncBeforeLoadingDismiss && *result)
                                       refreshFuncBeforeLoadingDismiss(**result);
                               },
                               timeoutLimitSecond));
    }

    // Gives the view, for whoever removes it.
    engine::Task<engine::Ref<View>> ShowServerLoadingView(engine::Ref<ViewManager> viewManager) const;

private:
    template <class T>
    static engine::Task<> Store(const engine::Owner&, std::shared_ptr<std::optional<T>> result, engine::Task<T> call) {
        *result = co_await call;
    }
    template <class T>
    static engine::Task<std::optional<T>> Answered(const engine::Owner&, std::shared_ptr<std::optional<T>> result,
                                                   engine::Task<bool> execution) {
        const bool succeeded = co_await execution;
        co_return succeeded ? *result : std::nullopt;
    }
};

}  // namespace Durazi
