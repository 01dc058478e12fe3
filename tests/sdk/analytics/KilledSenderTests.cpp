#include <gtest/gtest.h>
#include <sys/wait.h>

#include <csignal>
#include <random>

#include "engine/platform/Files.h"
#include "engine/platform/HttpsServer.h"
#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "sdk/Folder.h"
#include "sdk/analytics/AnalyticsSender.h"
#include "sdk/common/http/EngineWebRequestHttpService.h"
#include "sdk/executor/Frames.h"

using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;

// Starts a process that sends numbered events, and kills it again and again. Another process plays the server: it returns
// errors, cuts connections, and sometimes accepts a box without a response.
class KilledSenderTests : public testing::Test {
protected:
    KilledSenderTests() {
        std::signal(SIGPIPE, SIG_IGN);
        fs::create_directories(received);
        int pipes[2];
        EXPECT_EQ(pipe(pipes), 0);
        collector = fork();   // fork() must come before any threads are started
        if (collector == 0) RunCollector(pipes[1]);
        close(pipes[1]);
        char text[500] = {};
        EXPECT_GT(read(pipes[0], text, sizeof(text) - 1), 0);
        close(pipes[0]);
        const std::string answer = text;
        host = answer.substr(0, answer.find(' '));
        certificate = answer.substr(answer.find(' ') + 1);
    }
    ~KilledSenderTests() override {
        kill(collector, SIGKILL);
        waitpid(collector, nullptr, 0);
        fs::remove(certificate);
    }

    [[noreturn]] void RunCollector(int report) const {
        std::atomic<int> count = 0;
        const Engine::HttpsServer server([&](Engine::HttpsServer::Connection& sender) {
            const std::string request = sender.Read();
            const auto end = request.find("\r\n\r\n");
            if (end == request.npos) return;
            const int number = ++count;
            if (number % 7 == 3) return sender.Answer("503 Service Unavailable", "");
            if (number % 7 == 5) return;   // closes the connection without accepting the box
            Engine::Files::Write(received / std::to_string(number), request.substr(end + 4));
            if (number % 7 != 6) sender.Answer("200 OK", "");
        });
        const std::string text = server.host + ' ' + server.certificate;
        if (write(report, text.data(), text.size()) < 0) _exit(1);
        while (true) pause();
    }

    // Sends events, and writes the number of each event to the pipe `report` once its box is on disk. If `report` is -1,
    // the process only sends the remaining boxes and then exits.
    [[noreturn]] void RunSender(int number, int report) const {
        Engine::Log::SetPrinting(false);
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Engine::WebRequest::TrustOnly(certificate);
        const Frames frames;
        const auto network = std::make_shared<NetworkState>(1000, 10s, 60s);
        const auto sender = std::make_shared<AnalyticsSender>(AnalyticsSender::Parts{
            .endpoint = "https://" + host + "/v1/messages",
            .httpService = std::make_shared<EngineWebRequestHttpService>(
                frames.executor, std::make_shared<HttpGlobals>(HttpHeaders(), 1000), network),
            .executor = frames.executor,
            .folder = folder.path});
        sender->Start();
        const std::string name = "GameLogin", subject = "AnalyticsEvent.GameLogin-value";
        while (report >= 0 || !fs::is_empty(folder.path / "boxes")) {
            if (report >= 0) {
                ++number;
                sender->SendEvent({vn::analytics::event::UUID::Create(), name, 1229, subject, fmt::format("#{};", number)});
            }
            sender->PrepareMessageBox(true);
            if (report >= 0 && write(report, &number, sizeof(number)) != sizeof(number)) _exit(1);
            for (int i = 0; i < 3; ++i) {
                Engine::World::Get().Step();
                frames.app->onUpdate();
                std::this_thread::sleep_for(500us);
            }
        }
        _exit(0);
    }

    const Folder folder;
    const fs::path received = folder.path / "received";
    pid_t collector = 0;
    std::string host, certificate;
};

TEST_F(KilledSenderTests, EventsInWrittenBoxesAreNeverLost) {
    std::mt19937 random(7);
    std::vector<int> written;
    unsigned longestLife = 100;   // in milliseconds
    for (int kills = 0; kills < 15 || written.size() <= 50; ++kills) {
        int pipes[2];
        ASSERT_EQ(pipe(pipes), 0);
        const pid_t sender = fork();
        if (sender == 0) RunSender(1000 * kills, pipes[1]);
        close(pipes[1]);
        std::this_thread::sleep_for(std::chrono::milliseconds(20 + random() % longestLife));
        kill(sender, SIGKILL);
        waitpid(sender, nullptr, 0);
        const auto before = written.size();
        for (int number; read(pipes[0], &number, sizeof(number)) == sizeof(number);) written.push_back(number);
        if (written.size() == before) longestLife *= 2;   // the lifetime was too short for a slow machine
        close(pipes[0]);
    }
    const pid_t last = fork();
    if (last == 0) RunSender(0, -1);
    int end = -1;
    waitpid(last, &end, 0);
    ASSERT_EQ(end, 0);

    std::map<int, std::string> boxes;   // keys are event numbers
    int repeated = 0;
    for (auto& entry : fs::directory_iterator(received)) {
        const std::string box = Engine::Files::Read(entry).value();
        for (auto at = box.find('#'); at != box.npos; at = box.find('#', at + 1)) {
            const auto [found, isNew] = boxes.emplace(std::stoi(box.substr(at + 1)), box);
            EXPECT_EQ(found->second, box);
            repeated += !isNew;
        }
    }
    EXPECT_GT(repeated, 0);
    for (const int number : written) EXPECT_TRUE(boxes.contains(number)) << number;
}

}  // namespace
}  // namespace Vantor::AnalyticsSdk
