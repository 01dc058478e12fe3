#include <gmock/gmock.h>

#include <csignal>

#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/platform/HttpsServer.h"
#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "sdk/Folder.h"
#include "sdk/common/http/CachedHttpService.h"
#include "sdk/common/http/EngineWebRequestHttpService.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/http/RetryHttpService.h"
#include "sdk/executor/Frames.h"

using namespace std::chrono_literals;

namespace Vantor::CommonSdk {
namespace {

using Engine::HttpsServer;
using Connection = HttpsServer::Connection;

struct Answer {
    std::string text;
};

// Combines the HTTP services in the same way as the SDKs do, and tests them against a real server that misbehaves in many
// ways.
class HttpStackTests : public testing::Test, protected Frames {
protected:
    static constexpr int shortTimeout = 200, longTimeout = 20'000;   // in milliseconds; long enough for a busy machine

    HttpStackTests() {
        std::signal(SIGPIPE, SIG_IGN);   // the server may write to a connection that the client has already closed
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    }
    ~HttpStackTests() override { Engine::WebRequest::TrustOnly(""); }

    // Returns how a request ends, for example "200 text", "404 -", or the type of the error. If the request ended twice,
    // both results would be returned.
    std::string Ask(const HttpsServer& server, int limit = longTimeout) {
        isOver = false;
        std::string ends;
        const auto future = json.Request<Answer>(HttpRequest<>{.uri = "https://" + server.host + "/", .timeout = limit});
        future.Then([&](const HttpResponse<Answer>& response) {
            ends += fmt::format("{} {}", response.statusCode, response.body ? response.body->text : "-");
        });
        future.Catch([&](std::exception_ptr error) {
            const std::string text = Engine::DescribeError(error);
            ends += text.substr(0, text.find(": ")).substr(text.rfind("::") + 2);
        });
        while (!future.IsDone()) StepBoth();
        isOver = true;
        for (int i = 0; i < 20; ++i) StepBoth();   // a second result would arrive now
        return ends;
    }
    void StepBoth() {
        Engine::World::Get().Step();
        Step();
        std::this_thread::sleep_for(1ms);
    }

    std::atomic<bool> isOver = false;   // true once the client has its result
    const Folder folder;
    const std::shared_ptr<NetworkState> networkState = std::make_shared<NetworkState>(1000, 10s, 60s);
    const std::shared_ptr<HttpGlobals> globals = std::make_shared<HttpGlobals>(HttpHeaders(), longTimeout);
    const std::shared_ptr<FileSystemCache<HttpCacheEntry>> cache = std::make_shared<FileSystemCache<HttpCacheEntry>>(
        folder.path / "cache", std::make_shared<HttpCachePersister>(), executor, FileSystemCache<HttpCacheEntry>::Options());
    const std::shared_ptr<IHttpService> transport =
        std::make_shared<EngineWebRequestHttpService>(executor, globals, networkState);
    JsonHttpService json{std::make_shared<RetryHttpService>(
        std::make_shared<CachedHttpService>(transport, executor, cache), executor, 2, 0ms, true)};
};

TEST_F(HttpStackTests, EachRequestEndsOnceAndOnlyValidResponsesAreCached) {
    const std::string good = R"({"text": "well"})", packed = Engine::Gzip(good);
    const std::string head = "HTTP/1.1 200 OK\r\nCache-Control: max-age=60\r\n";
    const auto answer = [](const char* status, const std::string& body = {}, const char* headers = "") {
        return [=](Connection& to) { to.Answer(status, body, std::string("Cache-Control: max-age=60\r\n") + headers); };
    };
    const auto write = [](const std::string& text) { return [text](Connection& to) { to.Write(text); }; };
    const auto wait = [this] {
        while (!isOver) std::this_thread::sleep_for(1ms);
    };
    const struct {
        const char* name;
        std::function<void(Connection&)> behave;
        std::string end;
        int kept = 0;
        int limit = longTimeout;
    } cases[] = {
        {"good", answer("200 OK", good), "200 well", 1},
        {"compressed", answer("200 OK", packed, "Content-Encoding: gzip\r\n"), "200 well", 1},
        {"slow, but within the timeout",
         [&](auto& to) {
             std::this_thread::sleep_for(shortTimeout * 1ms);
             answer("200 OK", good)(to);
         },
         "200 well", 1},
        {"no response", [&](auto&) { wait(); }, "HttpServiceTimeoutException", 0, shortTimeout},
        {"no data after the headers",
         [&](auto& to) {
             to.Write(head + "Content-Length: 1000\r\n\r\n{");
             wait();
         },
         "HttpServiceTimeoutException", 0, shortTimeout},
        {"cut before the headers", [](auto&) {}, "HttpServiceException"},
        {"cut within the headers", write(head), "HttpServiceException"},
        {"cut after the headers", write(head + "Content-Length: 1000\r\n\r\n"), "HttpServiceException"},
        {"cut short", write(head + "Content-Length: 1000\r\n\r\n" + good), "HttpServiceException"},
        {"cut short, compressed",
         write(head + "Content-Encoding: gzip\r\nContent-Length: 1000\r\n\r\n" + packed.substr(0, packed.size() / 2)),
         "HttpServiceException"},
        {"invalid gzip data", answer("200 OK", "???", "Content-Encoding: gzip\r\n"), "HttpServiceException"},
        {"not a web server", write("220 mail.example\r\n"), "HttpServiceException"},
        {"204", answer("204 No Content"), "204 -"},
        {"304 without a cached response", answer("304 Not Modified"), "304 -"},
        {"404", answer("404 Not Found", good), "404 -"},
        {"503", answer("503 Service Unavailable", good), "503 -"},
    };
    std::atomic<const std::function<void(Connection&)>*> behave;
    const HttpsServer server([&](Connection& connection) {
        connection.Read();
        (*behave)(connection);
    });
    Engine::WebRequest::TrustOnly(server.certificate);
    for (auto& each : cases) {
        behave = &each.behave;
        EXPECT_EQ(Ask(server, each.limit), each.end) << each.name;
        EXPECT_EQ(cache->GetCount(), each.kept) << each.name;
        cache->InvalidateAll();
    }
}

TEST_F(HttpStackTests, OnlyServersWithAValidCertificateAreContacted) {
    const struct {
        const char* name;
        HttpsServer::Identity identity;
        bool isTrusted;
        const char* end;
    } cases[] = {
        {"good", {}, true, "200 -"},
        {"expired", {.validUntil = -60}, true, "HttpServiceException"},
        {"for another host", {.host = "example.com"}, true, "HttpServiceException"},
        {"not trusted", {}, false, "HttpServiceException"},
    };
    // In the case "not trusted", only the certificate of `stranger` is trusted. Loading the system's certificates would take too
    // long.
    const HttpsServer stranger([](Connection&) {});
    for (auto& each : cases) {
        std::atomic<int> reached = 0;
        const HttpsServer server(
            [&](Connection& connection) {
                if (connection.Read().empty()) return;
                ++reached;
                connection.Answer("200 OK", "");
            },
            each.identity);
        Engine::WebRequest::TrustOnly(each.isTrusted ? server.certificate : stranger.certificate);
        EXPECT_EQ(Ask(server), each.end) << each.name;
        EXPECT_EQ(reached, std::string(each.end) == "200 -" ? 1 : 0) << each.name;
    }
}

TEST_F(HttpStackTests, OfflineRequestsAreOnlySentIfTheyIgnoreTheNetworkState) {
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    Engine::WebRequest::Serve("https://service/", [](auto&, auto&) { return Engine::WebAnswer{.status = 404, .body = "a"}; });
    HttpRequest<> request{.uri = "https://service/"};
    EXPECT_TRUE(IsError<HttpServiceOfflineException>(transport->Request(request).GetException()));
    request.ignoreNetworkState = true;
    const auto end = transport->Request(request);
    const auto other = WebClientHttpService(executor, globals, networkState).Request(request);
    for (int i = 0; i < 5; ++i) StepBoth();
    EXPECT_EQ(end.GetValue().GetBytes(), "a");
    EXPECT_EQ(other.GetValue().GetBytes(), "");
    EXPECT_EQ(other.GetValue().statusCode, 404);
}

}  // namespace
}  // namespace Vantor::CommonSdk
