#include "game/hosted/server_call.h"

#include "engine/async/combine.h"
#include "engine/async/frame_loop.h"

namespace Durazi {

using engine::Format;
using engine::HttpAnswer;
using engine::HttpRequest;
using engine::Task;

static constexpr int ok = 200, unauthorized = 401;

std::string PlayFabError::GenerateErrorReport() const {
    std::string report = apiEndpoint;
    if (httpCode) report += Format(" (HTTP {0}, error {1})", httpCode, error);
    if (!errorMessage.empty()) report += ": " + errorMessage;
    return report;
}

static Task<> HearOut(const engine::Owner&, Task<HttpAnswer> answer) {
    try {
        (void)co_await answer;
    } catch (const std::exception&) {  // nobody waits for it
    }
}

Task<HttpAnswer> AsyncPlayFabAPI::Ask(const engine::Owner& owner, HttpRequest request) {
    Task<HttpAnswer> answer = engine::Ask(owner, std::move(request));
    const size_t first = co_await engine::FirstOf(answer, engine::Seconds(requestTimeout / 1000.0));
    if (first == 0) co_return co_await answer;
    HearOut(owner, answer).Forget();
    throw engine::Cancelled();
}

static Task<std::string> Transfer(const engine::Owner& owner, HttpRequest request) {
    std::string problem;
    try {
        const std::string what = request.method + " " + request.url;
        HttpAnswer answer = co_await AsyncPlayFabAPI::Ask(owner, std::move(request));
        if (answer.status / 100 == 2) co_return std::move(answer.body);
        problem = Format("{0}: HTTP {1}", what, answer.status);
    } catch (const engine::NetworkError& error) {
        problem = error.what();
    }
    throw PlayFabHttpException(problem);
}
Task<std::string> AsyncPlayFabAPI::SimpleGet(std::string url) {
    return Transfer(engine::Program(), {.url = std::move(url)});
}
Task<std::string> AsyncPlayFabAPI::SimplePut(std::string url, std::string payload) {
    return Transfer(engine::Program(), {.url = std::move(url), .method = "PUT", .body = std::move(payload)});
}

namespace {
struct ErrorAnswer {
    int error = 0;
    std::string message;
    void Fields(engine::FieldList& f) { FIELDS(f, error, message); }
};
}  // namespace

Task<std::string> PlayFabInstanceAPI::Post(std::string apiCall, std::string body, CallOptions options) {
    HttpRequest request{.url = apiSettings->GetFullUrl(apiCall), .method = "POST", .body = std::move(body)};
    request.headers = std::move(options.extraHeaders);
    request.headers["Content-Type"] = "application/json";
    const std::string token = authenticationContext->token;
    if (!token.empty()) request.headers["Authorization"] = "Bearer " + token;

    PlayFabError error{.apiEndpoint = std::move(apiCall), .customData = std::move(options.customData)};
    try {
        HttpAnswer answer = co_await AsyncPlayFabAPI::Ask(*this, std::move(request));
        if (answer.status == ok) co_return std::move(answer.body);
        error.httpCode = answer.status;
        const auto told = engine::FromJson<ErrorAnswer>(answer.body);
        error.error = told.error;
        error.errorMessage = told.message;
    } catch (const engine::NetworkError& problem) {
        error.errorMessage = problem.what();
    } catch (const engine::ParseError&) {  // from something between here and the server: its number says enough
    }
    // Unless somebody has signed in again meanwhile.
    const bool isForgotten = error.httpCode == unauthorized && token == authenticationContext->token;
    if (isForgotten || error.httpCode == 0) authenticationContext->ConnectionLost.Raise();
    throw PlayFabErrorException(std::move(error));
}

}  // namespace Durazi
