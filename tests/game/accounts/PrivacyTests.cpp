#include "engine/platform/WebRequest.h"
#include "game/accounts/MoveTest.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/ads/consent/CmpUtils.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/sinks/IFacebookEvents.h"
#include "game/analytics/sinks/IFirebase.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/CompressionWrapper.h"
#include "game/foundation/credentials/JsonCredentials.h"
#include "game/logins/FBHandler.h"
#include "sdk/auth/AuthService.h"
#include "services/collector/Collector.h"
#include "services/logins/LoginServer.h"
#include "services/partners/AdNetwork.h"
#include "services/partners/SimulatedTrackers.h"

namespace Corvex {
namespace {

using Engine::World;

// Records all data that leaves the game: requests to services with their headers, and calls to analytics partners.
class Recorder {
public:
    void Listen() {   // call this after each start of the game
        const std::string addresses[] = {"https://auth-", "https://compliance-", "https://ccpa.", "https://profanity-filter-",
                                         "https://analytics-", Services::LoginServer::address,
                                         fmt::format("https://{}/", JsonCredentials::simulatedHost)};
        for (const std::string& address : addresses) {
            const auto service = std::make_shared<Engine::WebService>();
            *service = Engine::WebRequest::Serve(address, [=, requests = requests](const auto& request, const std::string& path) {
                *requests += fmt::format("\n{}{} {}", address, path, ReadBody(request.body));
                for (auto& [name, value] : request.headers) *requests += ' ' + value;
                return (*service)(request, path);
            });
        }
    }

    std::string TakeRequests() { return std::exchange(*requests, {}); }

    // Returns the names of the analytics services that were called since the last TakeMeasured().
    static std::string TakeMeasured() {
        std::string names;
        const auto take = [&](const char* name, auto& calls) {
            if (!std::exchange(calls, {}).empty()) names += std::string(names.empty() ? "" : " ") + name;
        };
        take("Firebase", dynamic_cast<Services::SimulatedTracker&>(*IFirebase::instance).calls);
        take("Facebook", dynamic_cast<Services::SimulatedTracker&>(*IFacebookEvents::instance).calls);
        take("Adjust", dynamic_cast<Services::SimulatedTracker&>(*IAdjust::instance).calls);
        take("Collector", Services::Collector::Get().boxes);
        return names;
    }

private:
    static std::string ReadBody(const std::string& body) {
        const auto json = Engine::Json::parse(body, nullptr, false);
        return json.is_object() && json.contains("gzip") ? CompressionWrapper::Unwrap(json).dump() : body;
    }

    std::shared_ptr<std::string> requests = std::make_shared<std::string>();   // a service may outlive the test
};

// The player is in Europe, where the game must ask for consent.
class PrivacyTest : public MoveTest {
protected:
    PrivacyTest() { ConsentTroubles::Get().country = "DE"; }
    ~PrivacyTest() override { ConsentTroubles::Get() = {}; }

    void Arrive(const std::string& phone, const char* answer = nullptr) {
        TurnOn(phone);
        recorder.Listen();
        if (answer) {
            ASSERT_TRUE(StepUntil([] { return Play::IsShown("ConsentScreen/Question"); }));
            Play::Tap(fmt::format("ConsentScreen/Question/{}", answer));
        }
        ASSERT_TRUE(StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); }));
        Settle();
        EXPECT_FALSE(Play::IsShown("ConsentScreen"));
    }
    static void ChangeMind(const char* answer) {
        DataFramework::Get<CmpUtils>()->ShowSecondLayer();
        Wait(0.5);
        Play::Tap(fmt::format("ConsentScreen/Services/{}", answer));
        Wait(0.5);
    }
    std::string Measure() {   // returns the analytics services that learn about a started level
        Recorder::TakeMeasured();
        DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireLevelStarted(
            AnalyticsDataDispatching::AnalyticsLevelData().SetAbsoluteNumber(3));
        Wait(12);   // events are sent in batches
        return Recorder::TakeMeasured();
    }

    Recorder recorder;
};

constexpr const char* everybody = "Firebase Facebook Adjust Collector";

}  // namespace

TEST_F(PrivacyTest, AnalyticsAreOffWithoutConsent) {
    Arrive("phone", "Deny");
    EXPECT_EQ(Recorder::TakeMeasured(), "") << "events from before the refusal must not be sent";
    EXPECT_EQ(Measure(), "");
    Arrive("phone");
    EXPECT_EQ(Measure(), "") << "the refusal must survive a restart";
    ChangeMind("Accept");
    EXPECT_EQ(Measure(), everybody);
    ChangeMind("Deny");
    EXPECT_EQ(Measure(), "");
}

TEST_F(PrivacyTest, DeletingTheAccountRemovesAllPersonalData) {
    Arrive("phone", "Accept");
    EXPECT_EQ(Measure(), everybody);
    Win(7);
    ComplianceHelper::SetComplianceStatus(false);
    GetPlayer().GetSettings().GetProfile().SetDisplayName("Adelinde");
    SignIn("lena", "FB");
    SignIn("lena");
    ASSERT_TRUE(StepUntil([] { return DataFramework::Get<FBHandler>()->GetFriendsCount() > 0; }));
    Sync();
    const auto& player = *Vantor::AuthSdk::AuthService::GetService().GetPlayerInfo();
    const std::string guestId = player.accountIds.at(Vantor::AuthSdk::AccountType::Guest).front();
    const std::string known[] = {player.playerId, guestId, "\"lena\"", "Adelinde"};
    const std::string before = recorder.TakeRequests();
    for (const std::string& id : known) EXPECT_NE(before.find(id), std::string::npos) << id;

    AskForDeletion("lena");
    WriteToSupport("1");
    ASSERT_EQ(GetPopup(), "PopupDeleteAccount");   // the popup now says goodbye
    Recorder::TakeMeasured();
    recorder.TakeRequests();
    for (const bool hasFocus : {false, true}) {
        World::Get().SetFocus(hasFocus);
        World::Get().SetPaused(!hasFocus);
        Wait(60);
    }
    EXPECT_EQ(Recorder::TakeMeasured(), "");
    EXPECT_EQ(recorder.TakeRequests(), "");

    Arrive("phone", "Deny");   // the game must ask for consent again
    Wait(20);
    EXPECT_EQ(Recorder::TakeMeasured(), "") << "the player has refused";
    const std::string sent = recorder.TakeRequests();
    EXPECT_NE(sent, "");
    for (const std::string& id : known) EXPECT_EQ(sent.find(id), std::string::npos) << id;
    EXPECT_FALSE(ComplianceHelper::IsDataSharingEnabled());
    EXPECT_FALSE(std::filesystem::exists(root / "phone" / "cachedPictures")) << "pictures of friends must be deleted";
    for (const auto& file : std::filesystem::recursive_directory_iterator(root / "phone")) {
        const std::string bytes = file.is_regular_file() ? Engine::Files::Read(file).value_or("") : "";
        for (const std::string& id : known) EXPECT_EQ(bytes.find(id), std::string::npos) << id << " in " << file;
    }
}

TEST_F(PrivacyTest, DataSharingOptOutFollowsTheAccount) {
    Arrive("phone", "Deny");
    GetPlayer().GetProgress().SetMayShareData(false);
    Win(7);
    SignIn("lena");
    // The player continues with the progress that is further.
    for (const auto& [kept, level] : {std::pair<std::string, int>{"Cloud", 3}, {"Local", 9}}) {
        Arrive("second with " + kept, "Deny");
        ComplianceHelper::SetComplianceStatus(false);
        Win(level);
        SignIn("lena");
        EXPECT_TRUE(ComplianceHelper::IsDataSharingEnabled());
        Tap("PopupProgressSelection", "Panel/" + kept + "/Keep");
        Settle();
        EXPECT_FALSE(ComplianceHelper::IsDataSharingEnabled()) << kept;
    }
}

TEST_F(PrivacyTest, OldProgressDoesNotWithdrawARefusal) {
    Arrive("phone", "Deny");
    Win(7);
    SignIn("lena");
    Arrive("second", "Deny");
    TapSetting("CCPA");
    Tap("PopupCCPA", "Panel/Choice/Switch");
    Tap("PopupCCPA", "Panel/Ok");
    ClearPopups();
    SignIn("lena");   // brings the progress of the first phone, where the player hasn't refused
    EXPECT_FALSE(GetPlayer().GetProgress().GetMayShareData()) << "the first phone must learn about the refusal";
    ClearPopups();
    GetPlayer().GetProgress().SetMayShareData(true);   // older versions have lost the refusal here
    TapSetting("CCPA");
    Tap("PopupCCPA", "Panel/Ok");   // the switch must still be off
    EXPECT_FALSE(ComplianceHelper::IsDataSharingEnabled());
}

TEST_F(PrivacyTest, DataSharingOptOutIsAdoptedEvenIfTheGameEndsDuringTheSync) {
    Arrive("phone", "Deny");
    GetPlayer().GetProgress().SetMayShareData(false);
    Win(7);
    SignIn("lena");
    Arrive("second", "Deny");
    ComplianceHelper::SetComplianceStatus(false);
    Win(3);
    SignIn("lena");
    BackendTroubles::Get().delay = 2;
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    ASSERT_TRUE(StepUntil([] { return GetLevel() == 7; }));
    Wait(0.5);
    EXPECT_TRUE(ComplianceHelper::IsDataSharingEnabled()) << "the sync must still be running";
    BackendTroubles::Get() = {};
    Arrive("second");
    EXPECT_FALSE(ComplianceHelper::IsDataSharingEnabled());
}

}  // namespace Corvex
