#include "sdk/ccpa/CcpaService.h"

#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "sdk/Folder.h"
#include "sdk/http/Services.h"

namespace Vantor::CcpaSdk {
namespace {

using namespace CommonSdk;

class CcpaServiceTests : public testing::Test, protected Frames {
protected:
    CcpaServiceTests() {
        Engine::Clock::Stop();
        Start();
    }
    void Start() {
        server->waiting.clear();
        service = std::make_shared<CcpaService>(CcpaService::Parts{
            .endpoint = "https://ccpa.example.com/v1/honeypot", .httpService = server, .executor = executor,
            .identifiers = std::make_shared<PlatformIdentifiersFactory>(std::make_shared<IPlatformIdentifiersNative>(), executor),
            .storage = stores.Create("ccpa"), .getDeviceId = [] { return "c&#"; }});
    }
    void Wait(double seconds) {
        Engine::Clock::Advance(seconds);
        Step();
    }

    const Folder folder;
    const FileSystemStorageDictionaryFactory stores{folder.path};
    const std::shared_ptr<ManualHttpService> server = std::make_shared<ManualHttpService>(executor);
    std::shared_ptr<CcpaService> service;
};

TEST_F(CcpaServiceTests, RequestIsRetriedUntilAnsweredAndTheAnswerIsSaved) {
    EXPECT_TRUE(service->AllowsDataSharing());
    service->SetIds({"b", "a"});
    EXPECT_EQ(server->waiting.at(0).request.uri.GetText(), "https://ccpa.example.com/v1/honeypot?id=a&id=b&id=c%26%23");
    const LogLines lines;
    server->Answer(500);
    Wait(2.4);
    EXPECT_TRUE(server->waiting.empty());
    Wait(5.2);
    ASSERT_EQ(server->waiting.size(), 1);
    server->Fail(HttpServiceTimeoutException());
    Wait(4.9);
    EXPECT_TRUE(server->waiting.empty());
    service->SetIds({"d"});   // the next attempt includes this ID
    Wait(0.2);
    EXPECT_THAT(server->waiting.at(0).request.uri.GetText(), testing::HasSubstr("id=c%26%23&id=d"));
    server->Answer(200, R"({"showAds": false})");
    EXPECT_FALSE(service->AllowsDataSharing());
    service->SetIds({"d"});
    EXPECT_TRUE(server->waiting.empty());
    Start();
    EXPECT_FALSE(service->AllowsDataSharing());
}

TEST_F(CcpaServiceTests, UnchangedIdsAreNotSentAgain) {
    for (const CcpaService::Ids& ids : {CcpaService::Ids(), CcpaService::Ids{"a"}, CcpaService::Ids()}) {
        service->SetIds(ids);
        server->Answer(200, R"({"showAds": true})");
        service->SetIds(ids);
        EXPECT_TRUE(server->waiting.empty());
    }
}

TEST_F(CcpaServiceTests, StoredAnswerIsCaseInsensitive) {
    stores.Create("ccpa")->Set("ShowAds", "false");
    Start();
    EXPECT_FALSE(service->AllowsDataSharing());
}

TEST_F(CcpaServiceTests, InvalidStoredAnswerAllowsAds) {
    stores.Create("ccpa")->Set("ShowAds", "perhaps");
    Start();
    const LogLines lines;
    EXPECT_TRUE(service->AllowsDataSharing());
    EXPECT_TRUE(service->AllowsDataSharing());
    EXPECT_EQ(lines.size(), 1);
}

}  // namespace
}  // namespace Vantor::CcpaSdk
