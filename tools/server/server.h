// A server that keeps players' accounts, for this machine only: a tool to play on, and what the tests of the game's
// client ask. It lives on the main thread and goes by the frame loop's time, so a test can let a minute pass at once.
//
//   POST /call/NAME               a call, with its request as JSON; answers its result
//   POST /CloudScript/NAME        the same for functions, also below /api
//   GET /api/negotiate?user=ID    the address at which the devices of a player hear each other
//
// A login also answers a Token, which later calls carry as "Authorization: Bearer TOKEN". An upload that carries a
// "Play-Id" counts once, however often it comes. An error is an HTTP status with {"error":1010,"message":"…"}.
#pragma once
#include <filesystem>
#include <memory>

#include "engine/objects/library.h"

namespace Durazi {

// What happens to the next answer of a call. One that is late or lost counts all the same.
struct ServerFault {
    std::string call;  // such as "PurchaseSongs"; "negotiate" and "channel" are calls too
    float delay = 0;   // seconds
    bool drop = false;
    int status = 0;         // of HTTP. With a status or a body the call itself isn't made.
    std::string body = {};  // the whole answer
    void Fields(engine::FieldList& f) { FIELDS(f, call, delay, drop, status, body); }
};

struct ServerCall {  // that has come in
    std::string call, path;
    void Fields(engine::FieldList& f) { FIELDS(f, call, path); }
};

// What a test may do to an account.
struct ServerAccountChange {
    std::string player;  // their PlayFabId
    std::optional<int> gems;
    std::optional<bool> steam;  // whether a Steam account is linked
    void Fields(engine::FieldList& f) { FIELDS(f, player, gems, steam); }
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
    AccountServer(engine::Library& library, Options options);  // throws when the port is taken
    ~AccountServer();  // as if it were killed: nobody hears goodbye, and what was answered is kept

    const std::string& Address() const;  // such as "http://127.0.0.1:8100"
    void Serve(double longestWait);      // seconds, for something to come. Every frame serves without a wait.

    void Fail(ServerFault fault);
    std::vector<ServerCall> Log() const;
    void Change(const ServerAccountChange& change);

private:
    struct Connections;
    std::unique_ptr<Connections> connections_;
};

}  // namespace Durazi
