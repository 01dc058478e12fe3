#include <arpa/inet.h>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <thread>

#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/platform/HttpsServer.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"

namespace {

std::atomic<bool> isLookedUp = false;

}  // namespace

// Replaces the system's host name lookup. Looking up "slow.test" takes 3 seconds, as on a phone that has just lost its network.
extern "C" int getaddrinfo(const char* node, const char* service, const addrinfo* hints, addrinfo** found) {
    if (node && std::string_view(node) == "slow.test") {
        std::this_thread::sleep_for(std::chrono::seconds(3));
        isLookedUp = true;
        return EAI_AGAIN;
    }
    static const auto usual = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return usual(node, service, hints, found);
}

namespace Engine {
namespace {

// A local HTTP server that answers one request per connection. It returns the request itself for /echo, a 404 for /missing,
// and nothing for /silent.
class Server {
public:
    Server() : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 8);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        url = fmt::format("http://127.0.0.1:{}", ntohs(address.sin_port));
        thread = std::thread([this] { Run(); });
    }
    ~Server() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }

    std::string url;

private:
    void Run() {
        for (int client; (client = accept(listener, nullptr, nullptr)) >= 0; close(client)) {
            std::string request(4096, 0);
            request.resize(std::max<ssize_t>(0, recv(client, request.data(), request.size(), 0)));
            const std::string path = request.substr(request.find('/'), request.find(" HTTP") - request.find('/'));
            if (path == "/silent") continue;
            const std::string body = path == "/echo" ? request : "{}";
            const std::string answer =
                fmt::format("HTTP/1.1 {}\r\nX-Kind: Test\r\nDate: Wed, 20 May 2026 12:00:05 GMT\r\nContent-Length: {}\r\n"
                            "Connection: close\r\n\r\n{}",
                            path == "/missing" ? "404 Not Found" : "200 OK", body.size(), body);
            send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
        }
    }

    int listener;
    std::thread thread;
};

std::shared_ptr<WebRequest> Await(std::shared_ptr<WebRequest> request) {
    int calls = 0;
    request->Send([&](WebRequest&) { ++calls; });
    EXPECT_FALSE(request->IsDone());
    for (int i = 0; i < 10'000 && calls == 0; ++i) {
        World::Get().Step(1 / 60.0);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EXPECT_EQ(calls, 1);
    return request;
}

TEST(WebRequest, ResultTellsWhetherConnectionStatusOrDataFailed) {
    const Server server;
    const auto refuse = [](const std::string&) { return false; };
    const struct {
        std::string url;
        std::function<bool(const std::string&)> accepts;
        WebResult result;
        int status;
        std::string response;
    } cases[] = {
        {server.url + "/", {}, WebResult::Success, 200, "{}"},
        {server.url + "/", refuse, WebResult::DataError, 200, "{}"},
        {server.url + "/missing", {}, WebResult::ProtocolError, 404, "{}"},
        {server.url + "/silent", {}, WebResult::ConnectionError, 0, ""},
        {"http://127.0.0.1:1/", {}, WebResult::ConnectionError, 0, ""},
        {"file:///etc/hostname", {}, WebResult::ConnectionError, 0, ""},
    };
    for (auto& each : cases) {
        const auto request = WebRequest::Make("GET", each.url);
        request->accepts = each.accepts;
        Await(request);
        EXPECT_EQ(request->GetResult(), each.result) << each.url;
        EXPECT_EQ(request->GetStatus(), each.status) << each.url;
        EXPECT_EQ(request->GetResponse(), each.response) << each.url;
    }
}

TEST(WebRequest, AbortedRequestDoesNotBlockAFrame) {
    const auto request = WebRequest::Make("GET", "http://slow.test/");
    request->Send();
    for (int frame = 0; frame < 10; ++frame) World::Get().Step(1 / 60.0);
    request->Abort();
    World::Get().Step(1 / 60.0);
    EXPECT_TRUE(request->IsDone());
    EXPECT_FALSE(isLookedUp);
}

TEST(WebRequest, RequestSendsItsMethodHeadersAndBody) {
    const Server server;
    const auto request = WebRequest::Make("PUT", server.url + "/echo");
    request->headers["X-Key"] = "abc";
    request->body = std::string("a\0b", 3);
    Await(request);
    EXPECT_TRUE(request->GetResponse().starts_with("PUT /echo HTTP/1.1\r\n"));
    EXPECT_NE(request->GetResponse().find("X-Key: abc\r\n"), std::string::npos);
    EXPECT_EQ(request->GetResponse().find("Content-Type"), std::string::npos) << "the request has no content type";
    EXPECT_TRUE(request->GetResponse().ends_with(std::string("\r\n\r\na\0b", 7)));
    EXPECT_EQ(request->GetResponseHeaders().at("x-kind"), "Test");
    const auto noon = std::chrono::sys_days(std::chrono::year(2026) / 5 / 20) + std::chrono::hours(12);
    EXPECT_EQ(request->GetDate(), UtcTime(noon + std::chrono::seconds(5)));

    const auto smuggler = WebRequest::Make("GET", server.url + "/echo");
    smuggler->headers["X-Key"] = "abc\r\nX-Other: 1";
    EXPECT_EQ(Await(smuggler)->GetResult(), WebResult::ConnectionError);
}

TEST(WebRequest, RedirectsKeepTheBodyExceptFor303) {
    std::signal(SIGPIPE, SIG_IGN);
    const struct {
        const char *method, *status, *end;
    } cases[] = {
        {"POST", "301 Moved Permanently", "POST body"}, {"PUT", "302 Found", "PUT body"},
        {"PUT", "307 Temporary Redirect", "PUT body"},  {"POST", "303 See Other", "GET "},
        {"GET", "302 Found", "GET "},
    };
    for (auto& [method, status, end] : cases) {
        HttpsServer server([&, status = status](HttpsServer::Connection& connection) {
            const std::string request = connection.Read();
            const std::string echo = request.substr(0, request.find(' ') + 1) + request.substr(request.find("\r\n\r\n") + 4);
            if (request.find(" /new ") != request.npos) return connection.Answer("200 OK", echo);
            connection.Answer(status, "moved", "Location: /new\r\n");
        });
        WebRequest::TrustOnly(server.certificate);
        const auto request = WebRequest::Make(method, "https://" + server.host + "/old");
        if (method != std::string("GET")) request->body = "body";
        EXPECT_EQ(Await(request)->GetResponse(), end) << method << ' ' << status;
        EXPECT_EQ(server.TakeCount(), 2);
    }
    WebRequest::TrustOnly("");
}

TEST(WebRequest, InsecureRedirectsAndLargeResponsesAreRejected) {
    std::signal(SIGPIPE, SIG_IGN);
    const Server plain;
    HttpsServer server([&](HttpsServer::Connection& connection) {
        const std::string request = connection.Read();
        if (request.starts_with("GET /plain")) return connection.Answer("302 Found", "", "Location: " + plain.url + "/\r\n");
        connection.Answer("200 OK", Gzip(std::string(1000, 'a')), "Content-Encoding: gzip\r\n");
    });
    WebRequest::TrustOnly(server.certificate);
    const struct {
        const char* path;
        std::size_t maxBytes;
        WebResult result;
    } cases[] = {
        {"/", 1000, WebResult::Success},
        {"/", 999, WebResult::ConnectionError},
        {"/plain", 1000, WebResult::ConnectionError},
    };
    for (auto& [path, maxBytes, result] : cases) {
        const auto request = WebRequest::Make("GET", "https://" + server.host + path);
        request->maxBytes = maxBytes;
        EXPECT_EQ(Await(request)->GetResult(), result) << path << maxBytes;
    }
    WebRequest::TrustOnly("");
}

TEST(WebRequest, CallbackForPartsGetsUnpackedBytes) {
    std::signal(SIGPIPE, SIG_IGN);
    HttpsServer server([](HttpsServer::Connection& connection) {
        connection.Read();
        connection.Answer("200 OK", Gzip("a large file"), "Content-Encoding: gzip\r\n");
    });
    WebRequest::TrustOnly(server.certificate);
    const auto request = WebRequest::Make("GET", "https://" + server.host + "/");
    std::string received;
    request->receives = [&](std::string_view part) { received += part; };
    EXPECT_EQ(Await(request)->GetResult(), WebResult::Success);
    EXPECT_EQ(received, "a large file");
    WebRequest::TrustOnly("");
}

TEST(WebRequest, BuiltInServicesBehaveLikeRemoteServers) {
    const std::map<std::string, WebAnswer> answers = {
        {"good", {.body = "{}"}},
        {"missing", {.status = 404, .body = "no"}},
        {"cut", {.body = "{}", .isCut = true}},
        {"late", {.body = "{}", .delay = 1.9}},
        {"too/late", {.body = "{}", .delay = 9}},
    };
    std::string asked;
    WebRequest::Serve("https://within/", [&](const WebRequest& request, const std::string& path) {
        asked += request.body + path + ' ';
        return answers.at(path);
    });
    const struct {
        const char* path;
        WebResult result;
        int status;
        std::string response;
        double time;
    } cases[] = {
        {"good", WebResult::Success, 200, "{}", 0.5},         {"missing", WebResult::ProtocolError, 404, "no", 0.5},
        {"cut", WebResult::ConnectionError, 0, "", 0.5},      {"late", WebResult::Success, 200, "{}", 1.9},
        {"too/late", WebResult::ConnectionError, 0, "", 3},   {"unknown", WebResult::ConnectionError, 0, "", 0.5},
    };
    Clock::Stop();
    Log::SetPrinting(false);
    for (auto& [path, result, status, response, time] : cases) {
        const auto request = WebRequest::Make("POST", std::string("https://within/") + path);
        request->body = "ask ";
        request->timeout = 3;
        const double start = Clock::GetRealtime();
        request->Send();
        EXPECT_EQ(std::exchange(asked, {}), "");
        while (!request->IsDone()) World::Get().Step(0.5);
        EXPECT_EQ(asked, std::string("ask ") + path + ' ');
        EXPECT_EQ(request->GetResult(), result) << path;
        EXPECT_EQ(request->GetStatus(), status) << path;
        EXPECT_EQ(request->GetResponse(), response) << path;
        EXPECT_NEAR(Clock::GetRealtime() - start, time, 0.51) << path;
        asked.clear();
    }
}

}  // namespace
}  // namespace Engine
