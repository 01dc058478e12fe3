#include <chrono>
#include <csignal>
#include <thread>

#include "engine/core/Encoding.h"
#include "engine/platform/HttpsServer.h"
#include "game/backend/ClientTest.h"

namespace Corvex {

using Engine::HttpsServer;

// Tests the client against a real server that misbehaves in many ways.
class HttpsTest : public ClientTest {
protected:
    using Connection = HttpsServer::Connection;

    HttpsTest() {
        std::signal(SIGPIPE, SIG_IGN);   // the client may close the connection first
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
        credentials.cloudfrontApiUrl = JsonCredentials::simulatedHost;
        CredentialsObject::SetData(credentials);
    }

    void AwaitConfiguration() {
        server.Behave([](Connection& connection) {
            connection.Read();
            connection.Answer("200 OK", "{}");
        });
        client.GetConfigurationAsync(false, false, Note());
        EXPECT_EQ(AwaitOutcomes(), R"(result "", )");
    }

    std::string AwaitOutcomes() {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(60);   // long enough for a busy machine
        const auto step = [] {
            Engine::World::Get().Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        };
        while (heard.empty() && std::chrono::steady_clock::now() < limit) step();
        isOver = true;
        for (int i = 0; i < 20; ++i) step();   // a second result would arrive now
        return TakeHeard();
    }

    std::atomic<bool> isOver = false;   // true once the client has its result
    HttpsServer server{[](Connection&) {}};
};

TEST_F(HttpsTest, EachCallReachesTheServerOnceAndEndsOnce) {
    const auto write = [](const std::string& text) { return [text](Connection& to) { to.Write(text); }; };
    const auto answer = [](const std::string& body, const std::string& headers = {}, const char* status = "200 OK") {
        return [=](Connection& to) { to.Answer(status, body, headers); };
    };
    const auto wait = [&] {
        while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    };
    const std::string good = CompressionWrapper::Wrap({{"result", "well"}}).dump(), packed = Engine::Gzip(good);
    const std::string gzipHeader = "Content-Encoding: gzip\r\n";
    const std::string deep = R"({"result": )" + std::string(200000, '[') + std::string(200000, ']') + "}";
    const std::string huge = R"({"result": ")" + std::string(33 << 20, 'a') + "\"}";
    const struct {
        const char* name;
        HttpsServer::Behaviour behave;
        std::string heard;
    } cases[] = {
        {"good", answer(good), R"(result "well", )"},
        {"compressed", answer(packed, gzipHeader), R"(result "well", )"},
        {"with headers after the body",
         write(fmt::format("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n{:x}\r\n{}\r\n0\r\nA: b\r\n\r\n", good.size(),
                           good)),
         R"(result "well", )"},
        {"cut before the answer", [](auto&) {}, "exception 0 , "},
        {"cut within the headers", write("HTTP/1.1 200 OK\r\nServer: a\r\n"), "exception 0 , "},
        {"cut within the answer", write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n" + good), "exception 0 , "},
        {"no answer", [&](auto&) { wait(); }, "exception 0 , "},
        {"stops within the answer",
         [&](auto& to) {
             to.Write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n{");
             wait();
         },
         "exception 0 , "},
        {"error", answer("oh", "", "500 Internal Server Error"), "exception 500 oh, "},
        {"redirected", answer("", "Location: https://" + server.host + "/other\r\n", "302 Found"), "exception 302 , "},
        {"HTML page", answer("<html>"), "exception 200 <html>, "},
        {"not a web server", write("220 mail.example\r\n"), "exception 0 , "},
        {"invalid gzip data", answer("???", gzipHeader), "exception 0 , "},
        {"too large", answer(huge), "exception 0 , "},
        {"too large when decompressed", answer(Engine::Gzip(huge), gzipHeader), "exception 0 , "},
        {"nested too deep", answer(deep), "exception 200 " + deep + ", "},
        {"compressed twice, nested too deep",
         answer(Json{{"gzip", Engine::ToBase64(Engine::Gzip(deep))}}.dump()),
         "exception 200 " + Json{{"gzip", Engine::ToBase64(Engine::Gzip(deep))}}.dump() + ", "},
    };
    for (auto& each : cases) {
        server.Behave([&](Connection& connection) {
            connection.Read();
            each.behave(connection);
        });
        server.TakeCount();
        isOver = false;
        client.RunLambdaFunction("path", Json::object(), LambdaInvocationType::RunInParallel, 1, Note());
        EXPECT_TRUE(AwaitOutcomes() == each.heard) << each.name;
        EXPECT_EQ(server.TakeCount(), 1) << each.name;
    }
}

TEST_F(HttpsTest, ServerWithAnUntrustedCertificateReceivesNothing) {
    server.Behave([](Connection& connection) { connection.Read(); });
    server.TakeCount();
    const HttpsServer stranger([](Connection&) {});
    Engine::WebRequest::TrustOnly(stranger.certificate);
    client.RunLambdaFunction("path", Json::object(), LambdaInvocationType::RunInParallel, 1, Note());
    EXPECT_EQ(AwaitOutcomes(), "exception 0 , ");
    EXPECT_EQ(server.TakeCount(), 0);
}

}  // namespace Corvex
