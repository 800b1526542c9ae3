#include "game/hosted/cloud_script_api.h"

#include <stdexcept>

#include "engine/async/combine.h"
#include "engine/async/service.h"

namespace Durazi {

using engine::Program;
using engine::Task;

// The call's path follows what stands before the last "/" of the address.
static std::string BaseOf(const std::string& address) {
    const size_t scheme = address.find("://");
    if (scheme == 0 || scheme == address.npos || scheme + 3 == address.size())
        throw std::invalid_argument("'" + address + "' is no whole address");
    const std::string base = address.substr(0, address.find_first_of("?#"));
    const size_t slash = base.rfind('/');
    return slash < scheme + 3 ? base + "/" : base.substr(0, slash + 1);
}

AsyncPlayFabCloudScriptInstanceAPI::PlayFabApiSettingsWrapper::PlayFabApiSettingsWrapper(
    Settings original, std::optional<std::string> localApiServerUrl)
    : original_(std::move(original)) {
    if (localApiServerUrl) localApiServerUri_ = BaseOf(*localApiServerUrl);
}
std::string AsyncPlayFabCloudScriptInstanceAPI::PlayFabApiSettingsWrapper::GetFullUrl(
    const std::string& apiCall) const {
    if (!localApiServerUri_ || apiCall != "/CloudScript/ExecuteFunction") return original_->GetFullUrl(apiCall);
    return *localApiServerUri_ + apiCall.substr(1);
}

#define DEFINE_CALL(Name, Request, Result)                                                        \
    Task<Result> AsyncPlayFabCloudScriptInstanceAPI::Name(Request request, CallOptions options) { \
        return Call<Result>("/CloudScript/" #Name, std::move(request), std::move(options));       \
    }
CLOUD_SCRIPT_CALLS(DEFINE_CALL)

// ---- for the whole program

namespace {
struct ProcessScripts : AsyncPlayFabCloudScriptInstanceAPI {
    explicit ProcessScripts(const PlayFabProcess& process = engine::Service<PlayFabProcess>())
        : AsyncPlayFabCloudScriptInstanceAPI(process.settings, process.context, {}) {}
};
struct ProcessData : PlayFabInstanceAPI {
    explicit ProcessData(const PlayFabProcess& process = engine::Service<PlayFabProcess>())
        : PlayFabInstanceAPI(process.settings, process.context) {}
    using PlayFabInstanceAPI::Call;
};
}  // namespace

#define FORWARD_CALL(Name, Request, Result)                                                    \
    Task<Result> AsyncPlayFabCloudScriptAPI::Name(Request request, CallOptions options) {      \
        return engine::Service<ProcessScripts>().Name(std::move(request), std::move(options)); \
    }
CLOUD_SCRIPT_CALLS(FORWARD_CALL)

#define DEFINE_DATA_CALL(Name, Request, Result)                                                                     \
    Task<Result> AsyncPlayFabDataAPI::Name(Request request, CallOptions options) {                                  \
        return engine::Service<ProcessData>().Call<Result>("/call/" #Name, std::move(request), std::move(options)); \
    }
DATA_CALLS(DEFINE_DATA_CALL)

static Task<std::string> Execute(const engine::Owner&, ExecuteEntityCloudScriptRequest request, CallOptions options) {
    co_return (co_await AsyncPlayFabCloudScriptAPI::ExecuteEntityCloudScript(std::move(request), std::move(options)))
        .functionResult;
}
Task<std::string> AsyncPlayFabCloudScriptAPI::ExecuteEntityCloudScript(EntityKey entityKey, std::string functionName,
                                                                       std::map<std::string, std::string> args,
                                                                       CallOptions options) {
    return Execute(Program(), {{std::move(entityKey), std::move(functionName), std::move(args), true}},
                   std::move(options));
}

using Files = std::map<std::string, std::string>;
static Task<std::vector<std::string>> Upload(const engine::Owner&, EntityKey entity, Files files,
                                             std::vector<std::string> names, CallOptions options) {
    using Data = AsyncPlayFabDataAPI;
    std::exception_ptr error;
    try {
        const auto begun = co_await Data::InitiateFileUploads({{entity, names}}, options);
        std::vector<Task<std::string>> transfers;
        std::vector<std::string> sent;
        for (auto& [name, url] : begun.uploadDetails) {
            transfers.push_back(AsyncPlayFabAPI::SimplePut(url, files.at(name)));
            sent.push_back(name);
        }
        co_await engine::WhenAll(std::move(transfers));
        (void)co_await Data::FinalizeFileUploads({{entity, sent}});
        co_return sent;
    } catch (...) {
        error = std::current_exception();
    }
    Data::AbortFileUploads({{entity, names}}, options).Forget();
    std::rethrow_exception(error);
}
Task<std::vector<std::string>> AsyncPlayFabDataAPI::UploadEntityFiles(EntityKey entityKey, Files fileBytes,
                                                                      CallOptions options) {
    std::vector<std::string> names;
    for (auto& [name, bytes] : fileBytes) names.push_back(name);
    return Upload(Program(), std::move(entityKey), std::move(fileBytes), std::move(names), std::move(options));
}

}  // namespace Durazi
