// Calls to the server that keeps the accounts, as tasks: each gives the answer, fails with what went wrong, or is
// cancelled when none came in time. Main thread.
#pragma once
#include <any>
#include <memory>

#include "engine/async/event.h"
#include "engine/async/pool.h"
#include "engine/network/http.h"
#include "engine/objects/json.h"

namespace Durazi {

// What is known of a call that failed.
struct PlayFabError {
    std::string apiEndpoint;  // "/call/GetTitleData"
    int httpCode = 0;         // 0: the server could not be asked
    int error = 0;            // the server's own number for what went wrong
    std::string errorMessage = {};
    std::any customData = {};  // what the caller gave along with the call
    std::string GenerateErrorReport() const;
};

struct PlayFabErrorException : std::exception {
    explicit PlayFabErrorException(PlayFabError error)
        : error(std::move(error)), report_(this->error.GenerateErrorReport()) {}
    const char* what() const noexcept override { return report_.c_str(); }
    const PlayFabError error;

private:
    std::string report_;
};

// A file that could not be fetched or sent.
struct PlayFabHttpException : std::exception {
    explicit PlayFabHttpException(std::string error) : errorString(std::move(error)) {}
    const char* what() const noexcept override { return errorString.c_str(); }
    const std::string errorString;
};

class AsyncPlayFabAPI {
public:
    // Of the game's time, which stands still in a pause. The request itself isn't taken back: it may have reached the
    // server, but an answer that comes later reaches nobody.
    static constexpr int requestTimeout = 15000;  // ms

    static engine::Task<engine::HttpAnswer> Ask(const engine::Owner&, engine::HttpRequest request);
    static engine::Task<std::string> SimpleGet(std::string url);
    static engine::Task<std::string> SimplePut(std::string url, std::string payload);
};

// Where the server is, and which of its games is meant.
class PlayFabApiSettings {
public:
    PlayFabApiSettings() = default;
    PlayFabApiSettings(std::string address, std::string titleId)
        : productionEnvironmentUrl_(std::move(address)), titleId_(std::move(titleId)) {}
    virtual ~PlayFabApiSettings() = default;
    virtual std::string TitleId() const { return titleId_; }
    virtual std::string GetFullUrl(const std::string& apiCall) const { return productionEnvironmentUrl_ + apiCall; }

private:
    std::string productionEnvironmentUrl_, titleId_;
};

// Who is signed in. Several clients may share it: then a login of one serves all.
struct PlayFabAuthenticationContext {
    std::string playFabId, entityId, entityType;
    std::string token;               // proves it to the server; empty before the first login
    engine::Event<> ConnectionLost;  // the server can't be reached, or has forgotten who is signed in
};

// For the classes whose calls are static: the one server and the one player of the whole program. A service.
struct PlayFabProcess {
    std::shared_ptr<const PlayFabApiSettings> settings = std::make_shared<PlayFabApiSettings>();
    std::shared_ptr<PlayFabAuthenticationContext> context = std::make_shared<PlayFabAuthenticationContext>();
};

// What an answer says. A long one is read on another thread: it would hold up the frame.
template <class T>
engine::Task<T> ReadAnswer(const engine::Owner&, std::string json) {
    static constexpr size_t longest = 10'000;  // bytes, for which a slow machine takes a millisecond or two
    if (json.size() <= longest) co_return engine::FromJson<T>(json);
    co_return co_await engine::OnPool([json = std::move(json)] { return engine::FromJson<T>(json); });
}

struct CallOptions {
    std::any customData = {};
    std::map<std::string, std::string> extraHeaders = {};
};

// Any JSON, for calls whose records the game has no use for.
struct AnyRecord {
    std::string json = "{}";
};

// What all clients of the server have in common.
class PlayFabInstanceAPI : public engine::Owner {
public:
    using Settings = std::shared_ptr<const PlayFabApiSettings>;
    using Context = std::shared_ptr<PlayFabAuthenticationContext>;
    PlayFabInstanceAPI(Settings settings, Context context)
        : apiSettings(std::move(settings)), authenticationContext(std::move(context)) {}
    const Settings apiSettings;
    const Context authenticationContext;

protected:
    template <class Result, class Request>
    engine::Task<Result> Call(std::string apiCall, Request request, CallOptions options) {
        if constexpr (requires { request.titleId; })
            if (request.titleId.empty()) request.titleId = apiSettings->TitleId();
        std::string body;
        if constexpr (std::is_same_v<Request, AnyRecord>)
            body = std::move(request.json);
        else
            body = engine::ToJson(request);
        std::string answer = co_await Post(std::move(apiCall), std::move(body), std::move(options));
        if constexpr (std::is_same_v<Result, AnyRecord>) {
            co_return AnyRecord{std::move(answer)};
        } else {
            Result result = co_await ReadAnswer<Result>(*this, std::move(answer));
            if constexpr (requires { result.sessionToken; }) SignIn(result);
            co_return result;
        }
    }

private:
    template <class Login>
    void SignIn(const Login& login) {
        authenticationContext->playFabId = login.playFabId;
        authenticationContext->entityId = login.entityToken.entity.id;
        authenticationContext->entityType = login.entityToken.entity.type;
        authenticationContext->token = login.sessionToken;
    }
    engine::Task<std::string> Post(std::string apiCall, std::string body, CallOptions options);
};

}  // namespace Durazi
