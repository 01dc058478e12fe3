#include <chrono>
#include <csignal>
#include <thread>

#include "engine/platform/HttpsServer.h"
#include "game/backend/ClientTest.h"

namespace Corvex {

using Engine::HttpsServer;

// The client against a real server, which misbehaves in all ways that networks know.
class HttpsTest : public ClientTest {
protected:
    using Connection = HttpsServer::Connection;

    HttpsTest() {
        std::signal(SIGPIPE, SIG_IGN);   // the client may be gone
        Engine::Clock::Resume();
        JsonCredentials credentials = CredentialsObject::GetData();
        credentials.cloudfrontApiUrl = server.host;
        CredentialsObject::SetData(credentials);
        Engine::WebRequest::TrustOnly(server.certificate);
        AwaitConfiguration();
    }
    ~HttpsTest() override {
        Engine::WebRequest::TrustOnly("");
        JsonCredentials credentials = CredentialsObject::GetData();
        credentials.cloudfrontApiUrl = JsonCredentials::hostWithin;
        CredentialsObject::SetData(credentials);
    }

    void AwaitConfiguration() {
        behave = [](Connection& connection) { connection.Answer("200 OK", "{}"); };
        client.GetConfigurationAsync(false, false, Note());
        EXPECT_EQ(AwaitOutcomes(), R"(result "", )");
    }

    std::string AwaitOutcomes() {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        const auto step = [] {
            Engine::World::Get().Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        };
        while (heard.empty() && std::chrono::steady_clock::now() < limit) step();
        isOver = true;
        for (int i = 0; i < 20; ++i) step();   // a second one would come now
        return TakeHeard();
    }

    std::function<void(Connection&)> behave;
    std::atomic<bool> isOver = false;   // for the client
    HttpsServer server{[this](Connection& connection) {
        connection.Read();
        const auto mine = behave;   // the next call has another
        mine(connection);
    }};
};

TEST_F(HttpsTest, EveryCallEndsOnceAndInTime) {
    const std::string answer = CompressionWrapper::Wrap({{"result", "well"}}).dump();
    const auto waitForever = [&] {
        while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    };
    const struct {
        const char* name;
        std::function<void(Connection&)> behave;
        std::string heard;
    } cases[] = {
        {"good", [&](auto& to) { to.Answer("200 OK", answer); }, R"(result "well", )"},
        {"cut before the answer", [](auto&) {}, "exception 0 , "},
        {"cut within the answer",
         [&](auto& to) { to.Write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n" + answer); }, "exception 0 , "},
        {"silent", [&](auto&) { waitForever(); }, "exception 0 , "},
        {"slow",
         [&](auto& to) {
             to.Write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n{");
             waitForever();
         },
         "exception 0 , "},
        {"error", [](auto& to) { to.Answer("500 Internal Server Error", "oh"); }, "exception 500 oh, "},
        {"page", [](auto& to) { to.Answer("200 OK", "<html>"); }, "exception 200 <html>, "},
        {"no web server", [](auto& to) { to.Write("220 mail.example\r\n"); }, "exception 0 , "},
        {"badly packed", [](auto& to) { to.Answer("200 OK", "???", "Content-Encoding: gzip\r\n"); },
         "exception 200 , "},
    };
    for (auto& each : cases) {
        behave = each.behave;
        isOver = false;
        client.RunLambdaFunction("path", Json::object(), LambdaInvocationType::RunInParallel, 1, Note());
        EXPECT_EQ(AwaitOutcomes(), each.heard) << each.name;
    }
}

TEST_F(HttpsTest, AServerThatNobodyVouchesForGetsNothing) {
    bool isReached = false;
    behave = [&](Connection&) { isReached = true; };
    Engine::WebRequest::TrustOnly("/etc/ssl/certs/ca-certificates.crt");
    client.RunLambdaFunction("path", Json::object(), LambdaInvocationType::RunInParallel, 1, Note());
    EXPECT_EQ(AwaitOutcomes(), "exception 0 , ");
    EXPECT_FALSE(isReached);
}

}  // namespace Corvex
