// A server that keeps players' accounts, for this machine only: a tool to play on, and what the tests of the game's
// client ask. It lives on the main thread and goes by the frame loop's time, so a test can let a minute pass at once.
//
//   POST /call/NAME               a call, with its request as JSON; answers its result
//   POST /CloudScript/NAME        the same for functions, also below /api
//   GET /api/negotiate?user=ID    the address at which the devices of a player hear each other
//
// A login also answers a Token, which later calls carry as "Authorization: Bearer TOKEN". A call that carries an
// "Operation-Id" is done once, however often it comes. An error is an HTTP status with {"error":1010,"message":"…"}.
#pragma once
#include <filesystem>
#include <memory>

#include "engine/objects/library.h"

namespace Durazi {

// What happens to the next one of a call. It counts all the same when its answer is lost, and when it is held up.
struct ServerFault {
    std::string call;  // such as "PurchaseSongs"; "negotiate" and "channel" are calls too
    float delay = 0;   // seconds, after which it is done and answered
    bool drop = false;
    int status = 0;         // of HTTP. With a status or a body the call itself isn't made.
    std::string body = {};  // the whole answer
    void Fields(engine::FieldList& f) { FIELDS(f, call, delay, drop, status, body); }
};

struct ServerAccountChange {
    std::string player;  // their PlayFabId
    int gems = 0;        // from now on
    void Fields(engine::FieldList& f) { FIELDS(f, player, gems); }
};

class AccountServer {
public:
    struct Options {
        int port = 0;                            // 0: one that is free
        std::filesystem::path data = {};         // keeps the accounts; without it they end with the server
        std::filesystem::path certificate = {};  // and its key; then it speaks TLS
        // Believes whoever names an identity, and does what the functions below do by POST /test/fault and
        // /test/account and GET /test/log, with the records above as JSON.
        bool isTest = false;
    };
    // Throws when the port is taken. It ends as if it were killed: nobody hears goodbye, and what was answered is kept.
    static std::unique_ptr<AccountServer> Start(engine::Library& library, Options options);
    virtual ~AccountServer() = default;

    virtual const std::string& Address() const = 0;  // such as "http://127.0.0.1:8100"
    virtual void Serve(double longestWait) = 0;  // seconds, for something to come. Every frame serves without a wait.

    virtual void Fail(ServerFault fault) = 0;
    virtual std::vector<std::string> Log() const = 0;  // the calls that have come in
    virtual void Change(const ServerAccountChange& change) = 0;
};

}  // namespace Durazi
