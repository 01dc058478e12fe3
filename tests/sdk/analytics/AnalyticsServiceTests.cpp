#include "sdk/analytics/AnalyticsService.h"

#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "sdk/Folder.h"
#include "sdk/analytics/Collected.h"
#include "sdk/http/Services.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;
using namespace vn::analytics::event;
using testing::ElementsAre;

class AnalyticsServiceTests : public testing::Test, protected Frames {
protected:
    AnalyticsServiceTests() {
        Engine::Clock::Stop();
        Engine::Files::SetDataFolder(folder.path);
        const auto common = CommonSettings::Create("com.example.game");
        common->analyticsGameName = "game";
        common->applicationVersion = "1.2.3";
        common->SetAnalyticsMarket(AnalyticsMarket::Samsung);
        settings->commonSettings = common;
        callbacks.gameBalances = [this] { return balances; };
        Start();
    }

    void Start() {
        service.reset();
        server = std::make_shared<ManualHttpService>(executor);
        identifiers = std::make_shared<AnalyticsIdentifiers>(AnalyticsIdentifiers::Parts{
            .settings = settings, .getGameIdentifiers = callbacks.identifiers,
            .platform = std::make_shared<PlatformIdentifiersFactory>(std::make_shared<IPlatformIdentifiersNative>(), executor),
            .storage = stores.Create("ids"), .executor = executor});
        identifiers->Start();
        identifiers->SetIdentifier(IdType::Orbix, "device");
        const auto sender = std::make_shared<AnalyticsSender>(AnalyticsSender::Parts{
            .endpoint = "https://collector/v1/messages", .httpService = server, .executor = executor,
            .folder = folder.path / Engine::Random::MakeGuid()});
        service = std::make_unique<AnalyticsService>(AnalyticsService::Parts{
            .settings = settings, .callbacks = callbacks, .sender = sender, .identifiers = identifiers,
            .executor = executor, .timeFunctions = TimeFunctions::GetInstance(), .appBehavior = app, .folder = folder.path});
        service->Start();
    }

    // Returns all events that the service has sent since the last call.
    std::vector<CollectedEvent> Take() {
        service->Flush();
        std::vector<CollectedEvent> events;
        while (!server->waiting.empty()) {
            std::ranges::move(ReadBox(*server->waiting[0].request.body.Get()), std::back_inserter(events));
            server->Answer(200);
        }
        return events;
    }
    std::vector<std::string> TakeNames() {
        std::vector<std::string> names;
        for (auto& event : Take()) names.push_back(event.name);
        return names;
    }
    void Leave(double seconds) {
        app->Pause();
        Engine::Clock::Advance(seconds);
        app->Resume();
    }

    const Folder folder;
    const FileSystemStorageDictionaryFactory stores{folder.path / "stores"};
    const std::shared_ptr<AnalyticsSettings> settings = std::make_shared<AnalyticsSettings>();
    std::optional<GameBalances> balances = GameBalances();
    AnalyticsCallbacks callbacks;
    std::shared_ptr<ManualHttpService> server;
    std::shared_ptr<AnalyticsIdentifiers> identifiers;
    std::unique_ptr<AnalyticsService> service;
    const LogLines lines;
};

TEST_F(AnalyticsServiceTests, AppLifecycleIsReportedAndLongBreaksStartANewSession) {
    app->Pause();   // the game is still loading
    app->Resume();
    EXPECT_THAT(TakeNames(), ElementsAre("AppInit", "AppBackgrounded"));
    service->AppInitialized();
    service->AppInitialized();
    EXPECT_THAT(TakeNames(), ElementsAre("AppForegroundedAndInit", "ItemAction", "AppInit"));

    const UUID session = service->GetSessionUuid();
    Leave(120);
    EXPECT_EQ(service->GetSessionUuid(), session);
    Leave(120.001);
    EXPECT_NE(service->GetSessionUuid(), session);
    EXPECT_EQ(service->GetStatus().GetSession(), AnalyticsStatusSession::Changed);
    const auto events = Take();
    ASSERT_EQ(events.size(), 4u);
    EXPECT_EQ(events[0].name, "AppBackgrounded");
    EXPECT_EQ(events[2].fields["sessionUUID"], session.ToString());
    EXPECT_EQ(events[3].fields["sessionUUID"], service->GetSessionUuid().ToString());
}

TEST_F(AnalyticsServiceTests, SessionRestartsOnlyOnceAfterTheDeviceIdIsRestricted) {
    service->AppInitialized();
    const UUID session = service->GetSessionUuid();
    service->SetRestrictedDeviceId("child", {}, {});
    Leave(121);
    const UUID next = service->GetSessionUuid();
    EXPECT_NE(next, session);
    Leave(1);
    EXPECT_EQ(service->GetSessionUuid(), next);
}

TEST_F(AnalyticsServiceTests, ChangingTheDeviceClockDoesNotChangeTheSessionDuration) {
    service->AppInitialized();
    Take();
    Engine::Clock::Advance(60);
    Engine::Clock::SetPhoneUtc(Engine::Clock::GetPhoneUtc() + std::chrono::hours(24));
    app->Pause();
    EXPECT_NEAR(Take().at(0).fields["sessionDurationMS"].get<double>(), 60'000, 1);
}

TEST_F(AnalyticsServiceTests, ServiceFillsInTheCommonEventFields) {
    service->AppInitialized();
    identifiers->SetIdentifier(IdType::PlayerId, "ada");
    identifiers->SetOptimizationEvaluationUuid(UUID::Create("00112233-4455-6677-8899-aabbccddeeff"));
    Start();   // the UUID of the optimization survives a restart
    identifiers->SetIdentifier(IdType::PlayerId, "ada");
    callbacks.playerState = [] { return PlayerState{.levelId = 7}; };
    Take();

    GameCustom event{.eventName = "dance"};
    Put(event.header.customData, "a", "1");
    Put(event.header.customData, "a", "2");
    Engine::Clock::Advance(5);
    const UUID uuid = service->Send(event);
    EXPECT_EQ(service->Send(event), uuid);   // the same event isn't sent twice
    const auto events = Take();
    ASSERT_EQ(events.size(), 1u);
    const Engine::Json& fields = events[0].fields;
    EXPECT_EQ(fields["eventUUID"], uuid.ToString());
    EXPECT_EQ(fields["game"].dump(), R"({"gameName":"game","market":"Samsung"})");
    EXPECT_EQ(fields["deviceId"].dump(), R"({"type":"Orbix","value":"device"})");
    EXPECT_EQ(fields["userId"].dump(), R"({"type":"PlayerId","value":"ada"})");
    EXPECT_EQ(fields["customData"].dump(), R"({"a":"2"})");
    EXPECT_EQ(fields["appVersion"], "1.2.3");
    EXPECT_EQ(fields["optimizationEvaluationUUID"], "00112233445566778899AABBCCDDEEFF");
    EXPECT_EQ(fields["clientEpochMs"], Engine::Clock::GetUnixMilliseconds());
}

TEST_F(AnalyticsServiceTests, RoundEndRefersToTheBalanceFromBeforeTheRound) {
    service->AppInitialized();
    const UUID before = service->Send(ItemAction{.action = Action::Use});
    service->Send(RoundStart());
    const UUID within = service->Send(ItemAction{.action = Action::Use});
    Take();
    service->Send(RoundEnd());
    service->Send(GameProgress());
    const auto events = Take();
    EXPECT_EQ(events.at(0).fields["preBalanceUUID"], before.ToString());
    EXPECT_EQ(events.at(0).fields["moveByMoveData"].dump(), "[]");
    EXPECT_EQ(events.at(1).fields["preBalanceUUID"], within.ToString());
}

TEST_F(AnalyticsServiceTests, EventWithoutItsBalancesIsDroppedButOthersAreSent) {
    Take();
    service->Send(RoundEnd());   // this event fails, because no ItemAction came before it
    balances.reset();
    service->AppInitialized();   // drops AppForegroundedAndInit, because its balances are required
    EXPECT_THAT(TakeNames(), ElementsAre("ItemAction", "AppInit"));
}

TEST_F(AnalyticsServiceTests, ErrorWhileSendingIsReportedInOneEvent) {
    Take();
    service->Send(GameLogin{.loginId = std::string(1'000'000, 'a')});
    const auto events = Take();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[1].name, "AnalyticsClientError");
    EXPECT_NE(events[1].fields["errorDescription"].get<std::string>().find("GameLogin"), std::string::npos);
}

TEST_F(AnalyticsServiceTests, IpAddressIsMaskedAndUserIdDroppedForChildren) {
    Take();
    const auto isMasked = [&] {
        service->Send(GameLogin());
        service->Flush();
        const std::string box = *server->waiting.at(0).request.body.Get();
        server->Answer(200);
        return AvroValue(AvroSchema::Get<MessageBox>(), box).ToJson()["maskIpAddress"] == true;
    };
    service->SetAgeState(AgeClass::Child);
    EXPECT_TRUE(isMasked());
    service->SetAgeState({});
    EXPECT_FALSE(isMasked());
    service->SetRestrictedDeviceId("x", AgeClass::Child, {});
    service->Send(GameLogin());
    const auto fields = Take().back().fields;
    EXPECT_EQ(fields["deviceId"]["value"], "x");
    EXPECT_EQ(fields["userId"], nullptr);
}

TEST_F(AnalyticsServiceTests, IdentifiersAreMergedFromAllSources) {
    callbacks.identifiers = [] { return AnalyticsCallbacks::Identifiers{{IdType::Orbix, "own"}, {IdType::FacebookId, "f"}}; };
    Start();
    EXPECT_EQ(identifiers->GetUserId(), std::nullopt);   // the game's callback isn't called while the game loads
    service->AppInitialized();
    EXPECT_EQ(identifiers->GetUserId()->value, "f");
    EXPECT_EQ(identifiers->GetDeviceId()->value, "device");
    const auto answer = executor->CreateSettableFuture<AnalyticsCallbacks::Identifiers>();
    identifiers->AddIdentifierProvider([&] { return IFuture<AnalyticsCallbacks::Identifiers>(answer); });
    EXPECT_EQ(identifiers->GetUserId()->value, "f");     // the provider hasn't answered yet
    answer.SetValue({{IdType::VantorId, "v"}});
    EXPECT_EQ(identifiers->GetUserId()->value, "v");
    identifiers->SetIdentifier(IdType::VantorId, "mine");
    EXPECT_EQ(identifiers->GetUserId()->value, "mine");
}

TEST_F(AnalyticsServiceTests, DamagedFileLosesOnlyItsOwnValue) {
    const auto damage = [&](const char* key) { stores.Create("ids")->Set(key, "\"AAAA"); };
    damage("OptimizerUuid");
    damage("ConfigFingerprint");
    Engine::Files::Write(folder.path / "geoDistanceEmbedderSeed", "  ");
    Start();
    EXPECT_EQ(identifiers->GetOptimizationEvaluationUuid(), std::nullopt);
    const auto point = service->EmbedGeoDistancePoint({38.7, -9.1});
    EXPECT_EQ(point.embeddedCoordinates.size(), 10u);
    Start();
    EXPECT_EQ(service->EmbedGeoDistancePoint({38.7, -9.1}).embeddedCoordinates, point.embeddedCoordinates);
}

TEST(AnalyticsGeoDistanceEmbedderTests, DistanceFollowsTheEarthsSurface) {
    EXPECT_NEAR(Coordinate().GetDistance({0, 90}), 10007.557, 0.001);
    EXPECT_NE(AnalyticsGeoDistanceEmbedder("a", 10, 2).GetEmbedderDigest(),
              AnalyticsGeoDistanceEmbedder("a", 10, 3).GetEmbedderDigest());
}

}  // namespace
}  // namespace Vantor::AnalyticsSdk
