#include "game/hosted/client_api.h"

#include "engine/async/service.h"

namespace Durazi {

using engine::Program;
using engine::Task;

#define DEFINE_CALL(Name, Request, Result)                                                   \
    Task<Result> AsyncPlayFabClientInstanceAPI::Name(Request request, CallOptions options) { \
        return Call<Result>("/call/" #Name, std::move(request), std::move(options));         \
    }
#define DEFINE_NAMED(Name) DEFINE_CALL(Name, Name##Request, Name##Result)
#define DEFINE_OTHER(Name) DEFINE_CALL(Name, AnyRecord, AnyRecord)
CLIENT_CALLS(DEFINE_NAMED, DEFINE_CALL, DEFINE_OTHER)

Task<UpdateUserTitleDisplayNameResult> AsyncPlayFabClientInstanceAPI::UpdateUserTitleDisplayName(
    std::string newDisplayName, CallOptions options) {
    return UpdateUserTitleDisplayName(UpdateUserTitleDisplayNameRequest{std::move(newDisplayName)}, std::move(options));
}
Task<GetUserDataResult> AsyncPlayFabClientInstanceAPI::GetUserData(Texts keys, CallOptions options) {
    return GetUserData(GetUserDataRequest{std::move(keys), {}}, std::move(options));
}
Task<GetUserDataResult> AsyncPlayFabClientInstanceAPI::GetUserReadOnlyData(Texts keys, CallOptions options) {
    return GetUserReadOnlyData(GetUserDataRequest{std::move(keys), {}}, std::move(options));
}
Task<GetUserInventoryResult> AsyncPlayFabClientInstanceAPI::GetUserInventory(CallOptions options) {
    return GetUserInventory(GetUserInventoryRequest(), std::move(options));
}
Task<GetPlayerStatisticsResult> AsyncPlayFabClientInstanceAPI::GetPlayerStatistics(Texts statsName,
                                                                                   CallOptions options) {
    return GetPlayerStatistics(GetPlayerStatisticsRequest{std::move(statsName)}, std::move(options));
}

// ---- for the whole program

namespace {
struct ProcessClient : AsyncPlayFabClientInstanceAPI {
    ProcessClient() : AsyncPlayFabClientInstanceAPI(engine::Service<PlayFabProcess>()) {}
};
}  // namespace

AsyncPlayFabClientInstanceAPI& AsyncPlayFabClientAPI::Client() {
    return engine::Service<ProcessClient>();
}

Task<UpdatePlayerStatisticsResult> AsyncPlayFabClientAPI::UploadStats(UpdatePlayerStatisticsRequest request,
                                                                      CallOptions options) {
    return UpdatePlayerStatistics(std::move(request), std::move(options));
}
static Task<> Upload(const engine::Owner&, UpdatePlayerStatisticsRequest request, CallOptions options) {
    (void)co_await AsyncPlayFabClientAPI::UploadStats(std::move(request), std::move(options));
}
Task<> AsyncPlayFabClientAPI::UploadStats(Stats stats, CallOptions options) {
    UpdatePlayerStatisticsRequest request;
    for (auto& [name, value] : stats) request.statistics.push_back({{name, value}, {}});
    return Upload(Program(), std::move(request), std::move(options));
}
Task<ModifyUserVirtualCurrencyResult> AsyncPlayFabClientAPI::SubtractUserVirtualCurrency(std::string currencyName,
                                                                                         int amount,
                                                                                         CallOptions options) {
    return SubtractUserVirtualCurrency(SubtractUserVirtualCurrencyRequest{std::move(currencyName), amount},
                                       std::move(options));
}
static Task<std::string> Execute(const engine::Owner&, ExecuteCloudScriptRequest request, CallOptions options) {
    co_return (co_await AsyncPlayFabClientAPI::ExecuteCloudScript(std::move(request), std::move(options)))
        .functionResult;
}
Task<std::string> AsyncPlayFabClientAPI::ExecuteCloudScript(std::string functionName,
                                                            std::map<std::string, std::string> args,
                                                            CallOptions options) {
    return Execute(Program(), {std::move(functionName), std::move(args), true}, std::move(options));
}

}  // namespace Durazi
