#include "tools/server/server.h"

#include <deque>
#include <set>

#include "engine/async/frame_loop.h"
#include "engine/base/format.h"
#include "engine/network/beast.h"
#include "game/hosted/cloud_script_api.h"
#include "tools/server/accounts.h"

namespace Durazi {

using namespace engine;
using Channel = websocket::stream<PeerStream>;
using Answer = http::response<http::string_body>;

namespace {

struct Request {
    explicit Request(http::request<http::string_body> m) : message(std::move(m)), target(message.target()) {
        path = target.substr(0, target.find('?'));
        what = std::string(message.method_string()) + " " + path;
        call = path.substr(path.rfind('/') + 1);
        if (!ExecutesFunction()) return;
        try {
            call = FromJson<ExecuteFunctionRequest>(message.body()).functionName;
        } catch (const ParseError&) {  // its answer will say so
        }
    }
    bool MakesCall() const { return message.method() == http::verb::post; }
    bool ExecutesFunction() const { return MakesCall() && path.ends_with("/CloudScript/ExecuteFunction"); }
    bool OpensChannel() const { return path == "/channel" && websocket::is_upgrade(message); }
    std::string Header(const std::string& name) const { return std::string(message[name]); }

    http::request<http::string_body> message;
    std::string target, path;
    std::string what;  // such as "GET /api/negotiate"
    std::string call;  // what it is about: of functions their own name
};

// Every text goes to all devices of the same player, also to the one that it comes from.
struct Device {
    std::shared_ptr<Channel> channel;
    std::deque<std::string> waiting;  // a channel can't take two texts at once
};

// On this machine only.
tcp::acceptor Listen(net::io_context& io, int port) {
    try {
        return {io, {net::ip::address_v4::loopback(), static_cast<unsigned short>(port)}};
    } catch (const std::exception& error) {
        throw std::runtime_error(Format("can't listen on port {0}: {1}", port, error.what()));
    }
}

Work<> SendWaiting(std::shared_ptr<Device> device) {
    for (; !device->waiting.empty(); device->waiting.pop_front())
        co_await device->channel->async_write(net::buffer(device->waiting.front()), use_awaitable);
}

struct Connections final : AccountServer, Owner {
    Connections(Library& library, Options o)
        : options(std::move(o)), accounts(library, options.data, options.isTest), acceptor(Listen(io, options.port)) {
        if (IsSecure()) {
            try {
                tls.use_certificate_chain_file(options.certificate);
                tls.use_private_key_file(options.certificate, net::ssl::context::pem);
            } catch (const std::exception&) {
                throw std::runtime_error(Format("{0} holds no certificate and its key", options.certificate.string()));
            }
        }
        Begin(Accept());
        Frames().frameBegins.Add(*this, [this] {
            io.poll();
            HangUpOnSilence();
        });
    }
    const std::string& Address() const override { return address; }
    void Serve(double longestWait) override {
        io.run_one_for(std::chrono::milliseconds(int(longestWait * 1000)));
        io.poll();
    }
    void Fail(ServerFault fault) override { faults[fault.call] = std::move(fault); }
    std::vector<std::string> Log() const override { return log; }
    void Change(const ServerAccountChange& change) override { accounts.Change(change); }

    bool IsSecure() const { return !options.certificate.empty(); }
    void Begin(Work<> work) {
        net::co_spawn(io, std::move(work), [](std::exception_ptr) {});  // fails when the other side has gone
    }

    Work<> Accept() {
        for (boost::system::error_code error;;) {
            tcp::socket peer = co_await acceptor.async_accept(net::redirect_error(use_awaitable, error));
            if (error)  // as many are open as the system allows
                co_await Wait(0.1);
            else
                Begin(Talk(std::make_shared<Channel>(std::move(peer), tls)));
        }
    }
    // Whoever connects and says nothing takes the place of others.
    void HangUpOnSilence() {
        for (auto& [since, peer] : silent) {
            if (!FrameLoop::Reached(Frames().Time(), since + mostSilence)) break;
            boost::system::error_code ignored;
            peer->close(ignored);
        }
    }
    Work<Request> Hear(PeerStream& peer, beast::flat_buffer& buffer) {
        const auto place = silent.emplace(Frames().Time(), &peer.next_layer());
        const std::shared_ptr<void> end(nullptr, [&](void*) { silent.erase(place); });
        if (IsSecure() && !std::exchange(peer.secure, true))
            co_await peer.tls.async_handshake(net::ssl::stream_base::server, use_awaitable);
        http::request_parser<http::string_body> parser;
        co_await ReadMessage(peer, buffer, parser);
        co_return Request(parser.release());
    }
    Work<> Talk(std::shared_ptr<Channel> channel) {
        PeerStream& peer = channel->next_layer();
        peer.next_layer().set_option(tcp::no_delay(true));
        beast::flat_buffer buffer;
        for (bool goesOn = true; goesOn;) {
            const Request request = co_await Hear(peer, buffer);
            if (options.isTest && !request.path.starts_with("/test/")) log.push_back(request.call);
            ServerFault fault;
            if (auto found = faults.extract(request.call)) fault = found.mapped();

            Answer answer(fault.status ? http::status(fault.status) : http::status::ok, 11);
            answer.body() = fault.body;
            co_await Wait(fault.delay);
            if (!fault.status && fault.body.empty()) Fill(answer, request);
            if (fault.drop) co_return;
            if (request.OpensChannel() && answer.result() == http::status::ok)
                co_return co_await Relay(channel, request);
            answer.keep_alive(goesOn = request.message.keep_alive());
            answer.prepare_payload();
            co_await http::async_write(peer, answer, use_awaitable);
        }
    }
    // The game's seconds, which pass as fast as the frame loop is told.
    Work<> Wait(double seconds) {
        net::steady_timer timer(io);
        for (const double end = Frames().Time() + seconds; !FrameLoop::Reached(Frames().Time(), end);) {
            timer.expires_after(std::chrono::milliseconds(1));
            co_await timer.async_wait(use_awaitable);
        }
    }

    void Fill(Answer& answer, const Request& request) {
        try {
            answer.body() = AnswerTo(request);
        } catch (const ServerError& error) {
            Refuse(answer, error);
        } catch (const ParseError& error) {
            Refuse(answer, ServerError(400, error.what()));
        } catch (const std::exception& error) {
            Refuse(answer, ServerError(500, error.what()));
        }
    }
    static void Refuse(Answer& answer, const ServerError& error) {
        answer.result(unsigned(error.error));
        answer.body() = ToJson(error);
    }
    std::string AnswerTo(const Request& request) {
        std::string token = request.Header("Authorization");
        token.erase(0, std::string_view("Bearer ").size());
        const std::string &body = request.message.body(), id = request.Header("Operation-Id");
        if (request.OpensChannel()) {  // whoever could open any would take all connections that the system has
            const std::string_view user = std::string_view(request.target).substr(request.path.size());
            if (options.isTest || (user.starts_with("?user=") && accounts.HaveChannel(std::string(user.substr(6)))))
                return "";
            throw ServerError(403, "this belongs to no account");
        }
        if (request.what == "GET /api/negotiate") {  // by the name that was asked: the certificate may have no other
            const std::string url = Format("{0}://{1}/channel{2}", IsSecure() ? "wss" : "ws", request.Header("Host"),
                                           request.target.substr(request.path.size()));
            return ToJson(std::map<std::string, std::string>{{"Url", url}});
        }
        if (options.isTest) {
            if (request.what == "GET /test/log") return ToJson(log);
            if (request.what == "POST /test/fault") return Fail(FromJson<ServerFault>(body)), "{}";
            if (request.what == "POST /test/account") return Change(FromJson<ServerAccountChange>(body)), "{}";
        }
        if (request.ExecutesFunction()) return accounts.Execute(FromJson<ExecuteFunctionRequest>(body), token, id);
        if (request.MakesCall()) return accounts.Call(request.call, body, token, id);
        throw ServerError(404, "there is no " + request.path);
    }

    Work<> Relay(std::shared_ptr<Channel> channel, const Request& request) {
        co_await channel->async_accept(request.message, use_awaitable);
        auto& devices = devicesByPlayer[request.target];
        const auto device = *devices.insert(std::make_shared<Device>(Device{channel, {}})).first;
        boost::system::error_code error;
        for (beast::flat_buffer buffer;; buffer.clear()) {
            co_await channel->async_read(buffer, net::redirect_error(use_awaitable, error));
            if (error) break;
            for (auto& each : devices) {
                each->waiting.push_back(beast::buffers_to_string(buffer.data()));
                if (each->waiting.size() == 1) Begin(SendWaiting(each));
            }
        }
        devices.erase(device);
        if (devices.empty()) devicesByPlayer.erase(request.target);
    }

    static constexpr double mostSilence = 60;    // seconds
    std::multimap<double, tcp::socket*> silent;  // since when; outlives what runs below
    net::io_context io{1};
    const Options options;
    Accounts accounts;
    net::ssl::context tls{net::ssl::context::tls_server};
    tcp::acceptor acceptor;
    const std::string address =
        Format("{0}://127.0.0.1:{1}", IsSecure() ? "https" : "http", acceptor.local_endpoint().port());
    std::vector<std::string> log;
    std::map<std::string, ServerFault> faults;
    std::map<std::string, std::set<std::shared_ptr<Device>>> devicesByPlayer;
};

}  // namespace

std::unique_ptr<AccountServer> AccountServer::Start(Library& library, Options options) {
    return std::make_unique<Connections>(library, std::move(options));
}

}  // namespace Durazi
