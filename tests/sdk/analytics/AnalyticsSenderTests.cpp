#include "sdk/analytics/AnalyticsSender.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "sdk/Folder.h"
#include "sdk/analytics/Collected.h"
#include "sdk/http/Services.h"

namespace fs = std::filesystem;

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;
using testing::ElementsAre;
using vn::analytics::event::UUID;

// Tests an AnalyticsSender. The test itself plays the server.
class AnalyticsSenderTests : public testing::Test, protected Frames {
protected:
    AnalyticsSenderTests() {
        Engine::Clock::Stop();
        Restart();
    }
    void Restart() {
        server = std::make_shared<ManualHttpService>(executor);
        sender = std::make_shared<AnalyticsSender>(AnalyticsSender::Parts{
            .endpoint = "https://collector/v1/messages", .httpService = server, .executor = executor,
            .folder = folder.path, .versionInfo = {"5.15.0", "engine"}, .prefs = prefs});
        sender->onSenderError.Add([this](const std::exception_ptr&, const std::string& message) { errors.push_back(message); });
        sender->Start();
    }

    void Send(const std::string& text, const std::string& subject = "AnalyticsEvent.GameLogin-value") {
        sender->SendEvent({UUID::Create(), name, 1229, subject, text});
    }
    void SendBox(const std::string& text) {
        Send(text);
        sender->PrepareMessageBox();
    }
    void Wait(double seconds) {
        Engine::Clock::Advance(seconds);
        Step();
        Step();
    }

    static std::string ReadEvents(const std::string& box) {   // returns the events in a box, for example "a b"
        const auto json = AvroValue(AvroSchema::Get<vn::analytics::event::MessageBox>(), box).ToJson();
        std::string texts;
        for (auto& message : json.at("messages")) texts += (texts.empty() ? "" : " ") + message.at("avroBytes").get<std::string>();
        return texts;
    }
    std::vector<std::string> GetPosted() const {
        std::vector<std::string> posted;
        for (auto& request : server->sent) posted.push_back(ReadEvents(*request.body.Get()));
        return posted;
    }
    std::vector<std::string> GetFiles() const {
        std::vector<std::string> files;
        for (auto& entry : fs::directory_iterator(boxes)) files.push_back(ReadEvents(Engine::Files::Read(entry).value()));
        std::ranges::sort(files);
        return files;
    }

    const Folder folder;
    const fs::path boxes = folder.path / "boxes";
    const std::string name = "GameLogin";
    AnalyticsPrefs prefs;
    std::shared_ptr<ManualHttpService> server;
    std::shared_ptr<AnalyticsSender> sender;
    std::vector<std::string> errors;
    const LogLines lines;
};

TEST_F(AnalyticsSenderTests, BoxIsSentAfterAPauseATimeoutOrASizeLimit) {
    for (const char* event : {"a", "b", "c"}) {
        Send(event);
        Wait(0.4);
    }
    EXPECT_THAT(GetPosted(), ElementsAre());
    Wait(0.2);
    EXPECT_THAT(GetPosted(), ElementsAre("a b c"));
    EXPECT_EQ(server->sent[0].headers["Content-Type"], "x-vantor-avro/994");
    server->Answer(200);

    for (int i = 0; i < 13; ++i) {   // the gaps between these events are too short to count as a pause
        Send("d");
        Wait(0.4);
    }
    ASSERT_EQ(server->sent.size(), 2u);
    server->Answer(200);
    sender->PrepareMessageBox(true);

    server->sent.clear();
    server->waiting.clear();
    Restart();
    const std::string large(500'000, 'e');
    Send(large);
    Send(large);
    EXPECT_THAT(GetPosted(), ElementsAre(large));
}

TEST_F(AnalyticsSenderTests, BoxStaysOnDiskUntilTheServerAcceptsOrRejectsIt) {
    using enum AnalyticsStatusNetwork;
    const std::exception_ptr none;
    const struct {
        const char* what;
        std::function<void()> answer;
        std::vector<std::string> files;   // boxes that are still on disk
        AnalyticsStatusNetwork network;
        std::string next;                 // the box that is sent after SendBox("next")
    } cases[] = {
        {"taken", [&] { server->Answer(204); }, {}, Up, "next"},
        {"refused", [&] { server->Answer(400, "why"); }, {}, Up, "next"},
        {"out of order", [&] { server->Answer(503); }, {"box"}, Down, "box"},
        {"moved", [&] { server->Answer(302); }, {"box"}, Down, "box"},
        {"silent", [&] { server->Fail(HttpServiceTimeoutException()); }, {"box"}, Down, "box"},
        {"offline", [&] { server->Fail(HttpServiceOfflineException()); }, {"box"}, Down, "box"},
        {"cut", [&] { server->Fail(HttpServiceException("cut")); }, {"box"}, Down, "box"},
    };
    for (auto& each : cases) {
        SCOPED_TRACE(each.what);
        fs::remove_all(boxes);
        Restart();
        SendBox("box");
        EXPECT_THAT(GetFiles(), ElementsAre("box"));
        each.answer();
        EXPECT_EQ(GetFiles(), each.files);
        EXPECT_EQ(sender->status.GetNetwork(), each.network);
        EXPECT_EQ(server->waiting.size(), 0u);   // the box isn't sent again at once
        const std::string sent = *server->sent[0].body.Get();
        SendBox("next");
        EXPECT_EQ(GetPosted().back(), each.next);
        if (each.next == "box") EXPECT_EQ(*server->sent.back().body.Get(), sent);
        server->Answer(200);
        if (each.next == "box") server->Answer(200);
        EXPECT_THAT(GetFiles(), ElementsAre());
        EXPECT_EQ(sender->status.GetNetwork(), Up);
    }
    EXPECT_THAT(errors, ElementsAre());
    for (auto& line : lines) EXPECT_EQ(line.find("box"), std::string::npos) << line;   // events must not appear in the log
}

TEST_F(AnalyticsSenderTests, UnsentBoxesAreSentOldestFirstAfterARestart) {
    for (int i = 0; i < 25; ++i) SendBox(fmt::format("{:02}", i));   // more boxes than are kept in memory
    server->Answer(500);                                              // a box that fails is sent again last
    std::ofstream(boxes / ".draft-1-1") << "half a box";
    std::ofstream(boxes / "5f0c3a7e-0000-4000-8000-000000000000");    // an empty box
    Restart();
    for (int i = 0; i < 25; ++i) server->Answer(200);
    const auto posted = GetPosted();
    ASSERT_EQ(posted.size(), 25u);
    EXPECT_EQ(posted.front(), "01");
    EXPECT_EQ(posted[23], "24");
    EXPECT_EQ(posted.back(), "00");
    EXPECT_TRUE(fs::is_empty(boxes));
}

TEST_F(AnalyticsSenderTests, StorageLimitKeepsTwentyBoxesAndReportsAnError) {
    prefs.maxStorage.bytes = 100;
    Restart();
    for (int i = 0; i < 22; ++i) SendBox(fmt::format("{:02}", i));
    EXPECT_EQ(sender->status.GetStorage(), AnalyticsStatusStorage::Full);
    EXPECT_EQ(errors.size(), 1u);
    while (!server->waiting.empty()) server->Answer(200);
    EXPECT_EQ(server->sent.size(), 20u);
    EXPECT_EQ(sender->status.GetStorage(), AnalyticsStatusStorage::Available);
    SendBox("later");
    EXPECT_THAT(GetFiles(), ElementsAre("later"));
}

TEST_F(AnalyticsSenderTests, BoxIsSentFromMemoryOnceIfItCannotBeWritten) {
    for (int i = 0; i < 25; ++i) SendBox(fmt::format("{:02}", i));
    fs::rename(boxes, folder.path / "aside");   // from now on, boxes can't be written to the disk
    SendBox("unwritten");
    EXPECT_EQ(errors.size(), 1u);
    fs::rename(folder.path / "aside", boxes);
    while (!server->waiting.empty()) server->Answer(200);
    EXPECT_THAT(GetFiles(), ElementsAre("20", "21", "22", "23", "24"));   // these boxes are sent after a restart
    SendBox("from memory");
    EXPECT_EQ(GetPosted().back(), "from memory");

    Restart();
    while (!server->waiting.empty()) server->Answer(200);
    EXPECT_THAT(GetPosted(), ElementsAre("20", "21", "22", "23", "24"));
}

TEST_F(AnalyticsSenderTests, LostBoxFileIsRewrittenAndAMissingBoxIsSkipped) {
    SendBox("box");
    fs::remove_all(boxes);
    fs::create_directory(boxes);
    server->Answer(500);
    EXPECT_THAT(GetFiles(), ElementsAre("box"));

    for (int i = 0; i < 3; ++i) SendBox(std::to_string(i));
    server->waiting.clear();
    Restart();
    for (auto& entry : fs::directory_iterator(boxes)) {
        if (ReadEvents(Engine::Files::Read(entry).value()) == "0") fs::remove(entry);
    }
    while (!server->waiting.empty()) server->Answer(200);
    EXPECT_THAT(GetPosted(), ElementsAre("box", "1", "2"));
}

TEST_F(AnalyticsSenderTests, SocialConnectEventIsNotSentToTheServer) {
    Send("a", "AnalyticsEvent.SocialConnect-value");
    sender->PrepareMessageBox(true);
    EXPECT_THAT(GetPosted(), ElementsAre());
}

}  // namespace
}  // namespace Vantor::AnalyticsSdk
