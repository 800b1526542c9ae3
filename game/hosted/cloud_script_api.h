// The server's cloud functions, where the game's rules run, and the files that it keeps for players.
#pragma once
#include "game/hosted/client_records.h"
#include "game/hosted/server_call.h"

namespace Durazi {

struct ExecuteFunctionRequest {
    EntityKey entity;  // for whom
    std::string functionName;
    std::map<std::string, std::string> functionParameter;
    bool generatePlayStreamEvent = false;
    void Fields(engine::FieldList& f) {
        f("Entity", entity)("FunctionName", functionName)("FunctionParameter", functionParameter);
        f("GeneratePlayStreamEvent", generatePlayStreamEvent);
    }
};
struct ExecuteFunctionResult {
    bool functionResultTooLarge = false;
    std::string functionName;
    int executionTimeMilliseconds = 0;
    std::string functionResult;  // whatever the function gives, as JSON
    void Fields(engine::FieldList& f) {
        f("FunctionResultTooLarge", functionResultTooLarge)("FunctionName", functionName);
        f("ExecutionTimeMilliseconds", executionTimeMilliseconds)("FunctionResult", functionResult);
    }
};
struct ExecuteEntityCloudScriptRequest : ExecuteFunctionRequest {};

struct FileNames {
    EntityKey entity;  // whose
    std::vector<std::string> fileNames;
    void Fields(engine::FieldList& f) { f("Entity", entity)("FileNames", fileNames); }
};
struct InitiateFileUploadsRequest : FileNames {};
struct FinalizeFileUploadsRequest : FileNames {};
struct AbortFileUploadsRequest : FileNames {};
struct FinalizeFileUploadsResponse : EmptyRecord {};
struct AbortFileUploadsResponse : EmptyRecord {};
struct InitiateFileUploadsResponse {
    struct UploadDetail {
        std::string fileName, uploadUrl;
        void Fields(engine::FieldList& f) { f("FileName", fileName)("UploadUrl", uploadUrl); }
    };
    std::vector<UploadDetail> uploadDetails;
    void Fields(engine::FieldList& f) { f("UploadDetails", uploadDetails); }
};

#define CLOUD_SCRIPT_CALLS(CALL)                                                              \
    CALL(ExecuteEntityCloudScript, ExecuteEntityCloudScriptRequest, ExecuteCloudScriptResult) \
    CALL(ExecuteFunction, ExecuteFunctionRequest, ExecuteFunctionResult)                      \
    CALL(GetFunction, AnyRecord, AnyRecord)                                                   \
    CALL(ListFunctions, AnyRecord, AnyRecord)                                                 \
    CALL(ListHttpFunctions, AnyRecord, AnyRecord)                                             \
    CALL(ListQueuedFunctions, AnyRecord, AnyRecord)                                           \
    CALL(PostFunctionResultForEntityTriggeredAction, AnyRecord, EmptyResult)                  \
    CALL(PostFunctionResultForFunctionExecution, AnyRecord, EmptyResult)                      \
    CALL(PostFunctionResultForPlayerTriggeredAction, AnyRecord, EmptyResult)                  \
    CALL(PostFunctionResultForScheduledTask, AnyRecord, EmptyResult)                          \
    CALL(RegisterHttpFunction, AnyRecord, EmptyResult)                                        \
    CALL(RegisterQueuedFunction, AnyRecord, EmptyResult)                                      \
    CALL(UnregisterFunction, AnyRecord, EmptyResult)

#define DATA_CALLS(CALL)                                                               \
    CALL(AbortFileUploads, AbortFileUploadsRequest, AbortFileUploadsResponse)          \
    CALL(DeleteFiles, AnyRecord, AnyRecord)                                            \
    CALL(FinalizeFileUploads, FinalizeFileUploadsRequest, FinalizeFileUploadsResponse) \
    CALL(GetFiles, AnyRecord, AnyRecord)                                               \
    CALL(GetObjects, AnyRecord, AnyRecord)                                             \
    CALL(InitiateFileUploads, InitiateFileUploadsRequest, InitiateFileUploadsResponse) \
    CALL(SetObjects, AnyRecord, AnyRecord)

#define DECLARE_CALL(Name, Request, Result) engine::Task<Result> Name(Request request, CallOptions options = {});
#define DECLARE_STATIC(Name, Request, Result) static DECLARE_CALL(Name, Request, Result)

class AsyncPlayFabCloudScriptInstanceAPI : public PlayFabInstanceAPI {
public:
    // Lets functions run on another server, such as the developer's own. All else goes where it went.
    class PlayFabApiSettingsWrapper : public PlayFabApiSettings {
    public:
        // Throws std::invalid_argument when the address isn't whole.
        PlayFabApiSettingsWrapper(Settings original, std::optional<std::string> localApiServerUrl);
        std::string TitleId() const override { return original_->TitleId(); }
        std::string GetFullUrl(const std::string& apiCall) const override;

    private:
        Settings original_;
        std::optional<std::string> localApiServerUri_;  // ends with the "/" after which the call's path follows
    };

    AsyncPlayFabCloudScriptInstanceAPI(Settings settings, Context context, std::optional<std::string> localApiServerUrl)
        : PlayFabInstanceAPI(std::make_shared<PlayFabApiSettingsWrapper>(std::move(settings), localApiServerUrl),
                             std::move(context)) {}
    CLOUD_SCRIPT_CALLS(DECLARE_CALL)
};

// These two are for the one player of the whole program.
class AsyncPlayFabCloudScriptAPI {
public:
    CLOUD_SCRIPT_CALLS(DECLARE_STATIC)
    // Gives the script's result, as JSON.
    static engine::Task<std::string> ExecuteEntityCloudScript(EntityKey entityKey, std::string functionName,
                                                              std::map<std::string, std::string> args,
                                                              CallOptions options = {});
};

class AsyncPlayFabDataAPI {
public:
    DATA_CALLS(DECLARE_STATIC)
    // All of the files or none. Gives the names of those that were sent.
    static engine::Task<std::vector<std::string>> UploadEntityFiles(EntityKey entityKey,
                                                                    std::map<std::string, std::string> fileBytes,
                                                                    CallOptions options = {});
};

#undef DECLARE_CALL
#undef DECLARE_STATIC

}  // namespace Durazi
