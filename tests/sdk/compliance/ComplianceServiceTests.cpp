#include "sdk/compliance/ComplianceService.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "sdk/Folder.h"
#include "sdk/common/logging/Logger.h"
#include "sdk/common/settings/VantorPrefs.h"
#include "sdk/http/Services.h"

namespace Vantor::ComplianceSdk {
namespace {

using namespace CommonSdk;
using Engine::Json;
using enum PermissionValue;

class ComplianceServiceTests : public testing::Test, protected Frames {
protected:
    ComplianceServiceTests() {
        Engine::Clock::Stop();
        Start();
    }

    void Start() {
        server->waiting.clear();
        ComplianceService::Parts parts{.serviceUrl = "https://compliance.example.com/v1", .httpService = server,
                                       .executor = executor, .timeFunctions = TimeFunctions::GetInstance(),
                                       .persist = std::make_shared<CompliancePersist>(folder.path / "compliance", old, stores),
                                       .countryCode = country, .deviceId = "device id", .gameName = "game"};
        parts.ageMap = AgeMap({{{{}, false, 18, 13}, {{"KR"}, true, 16, {}}}});
        parts.permissions = Permissions(
            {{PermissionName::Chat, {{{AgeClass::Teen, Conditional}, {AgeClass::Child, Permitted}}, {}}},
             {PermissionName::BehavioralMarketingAdvertising,
              {{{AgeClass::UnknownAge, Permitted}}, {{ComplianceOption::DataSharing, Restricted}}}}});
        service = std::make_shared<ComplianceService>(parts);
    }
    PermissionValue GetSharing() const {
        const auto& choices = service->GetState().choices;
        return choices.contains(ComplianceOption::DataSharing) ? choices.at(ComplianceOption::DataSharing) : Conditional;
    }
    // Returns the method and options of the pending request, for example `PUT {"DataSharing":false}`.
    std::string GetSent() const {
        if (server->waiting.empty()) return "";
        const auto& request = server->waiting[0].request;
        return fmt::format("{} {}", Engine::ToName(request.method),
                           Json::parse(*request.body.Get()).value("options", Json()).dump());
    }

    const Folder folder;
    const CompliancePersist::OldPlaces old{folder.path / "age", folder.path / "coppa"};
    const FileSystemStorageDictionaryFactory stores{folder.path / "stores"};
    const std::shared_ptr<ManualHttpService> server = std::make_shared<ManualHttpService>(executor);
    std::string country = "US";
    std::shared_ptr<ComplianceService> service;
};

TEST_F(ComplianceServiceTests, OfflineChoiceIsKeptUntilTheServerHasReceivedIt) {
    service->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptOut);
    server->Fail(HttpServiceOfflineException());
    Start();   // as if the game had been killed
    EXPECT_EQ(GetSharing(), Restricted);

    service->SetIdentifier(IdentifierType::PlayerId, "ada");
    const auto refreshed = service->RefreshComplianceStatus();
    EXPECT_EQ(GetSent(), R"(PUT {"DataSharing":false})");
    EXPECT_EQ(server->waiting[0].request.uri.GetText(),
              "https://compliance.example.com/v1/options/idType/Orbix/id/device%20id");
    // The server still returns the old choice.
    server->Answer(200, R"({"options": {"DataSharing": true, "PrivacyPolicy": true}})");
    EXPECT_EQ(GetSent(), "POST null");
    EXPECT_EQ(Json::parse(*server->waiting[0].request.body.Get()).dump(),
              R"({"identifiers":[{"idType":"PlayerId","value":"ada"}],"gameName":"game"})");
    server->Answer(200, R"({"options": {"DataSharing": false}})");
    EXPECT_EQ(GetSharing(), Restricted);
    EXPECT_EQ(refreshed.GetValue().choices.at(ComplianceOption::PrivacyPolicy), Permitted);

    service->RefreshComplianceStatus();   // from now on, the server's value replaces the local one
    EXPECT_EQ(GetSent(), "POST null");
    server->Answer(201, R"({"options": {"DataSharing": true}})");
    EXPECT_EQ(GetSharing(), Permitted);
}

TEST_F(ComplianceServiceTests, LateAnswerDoesNotUndoANewerChoice) {
    service->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptIn);
    service->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptOut);
    server->Answer(200, R"({"options": {"DataSharing": true}})");
    EXPECT_EQ(GetSharing(), Restricted);
    server->Answer(200, R"({"options": {"DataSharing": false}})");
    EXPECT_EQ(GetSharing(), Restricted);
    EXPECT_TRUE(service->GetState().unsent.empty());
    const LogLines lines;
    const auto failed = service->RefreshComplianceStatus();
    server->Answer(500, "oh");
    EXPECT_EQ(GetMessage(failed.GetException()), "Compliance service request failed with status code 500. Body: oh");
}

TEST_F(ComplianceServiceTests, AnswerToAnOlderRequestDoesNotOverrideAnOptOut) {
    service->RefreshComplianceStatus();
    service->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptOut);
    std::swap(server->waiting.at(0), server->waiting.at(1));   // the first request is answered last
    server->Answer(200, R"({"options": {"DataSharing": false}})");
    server->Answer(201, R"({"options": {"DataSharing": true}})");
    EXPECT_EQ(GetSharing(), Restricted);

    service->RefreshComplianceStatus();
    service->Reset();
    server->Answer(201, R"({"options": {"DataSharing": false}})");
    EXPECT_EQ(GetSharing(), Conditional);
}

TEST_F(ComplianceServiceTests, AgeGateDependsOnTheCountry) {
    EXPECT_FALSE(service->ShouldShowAgeGate());
    country = "KR";
    Start();
    EXPECT_TRUE(service->ShouldShowAgeGate());
    std::string changes;
    service->onAgeGateSelected.Add([&](const ComplianceState& state) { changes += Engine::ToName(state.ageClass) + " "; });
    for (int age : {0, 15, 14, 12, 16}) service->SetAge(age);
    EXPECT_EQ(changes, "Teen Child Adult ");   // KR has no teen age of its own, so the default of 13 applies
    Start();
    EXPECT_FALSE(service->ShouldShowAgeGate());
    service->Reset();
    EXPECT_TRUE(service->ShouldShowAgeGate());
}

TEST_F(ComplianceServiceTests, ResetAlsoClearsTheChoices) {
    service->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptIn);
    service->Reset();
    Start();
    EXPECT_EQ(GetSharing(), Conditional);
}

TEST_F(ComplianceServiceTests, PermissionsFollowFromAgeAndChoices) {
    EXPECT_EQ(service->GetPermission(PermissionName::BehavioralMarketingAdvertising), Permitted);
    service->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptOut);
    EXPECT_EQ(service->GetPermission(PermissionName::BehavioralMarketingAdvertising), Restricted);
    EXPECT_EQ(service->GetPermission(PermissionName::EmailCampaigns), Conditional);
    country = "KR";
    Start();
    service->SetAge(14);
    EXPECT_TRUE(service->IsPermittedForAge(PermissionName::Chat));   // the player is a teen, and even children may chat
    EXPECT_FALSE(service->IsPermittedForAge(PermissionName::ClubsTeams));
}

TEST_F(ComplianceServiceTests, OldStateIsMigratedOnceAndDamagedFilesAreSetAside) {
    std::filesystem::create_directories(old.coppaFolder);
    Engine::Files::Write(old.coppaFolder / "coppa.json", R"({"Type": "UnderAge", "CoppaId": "c"})");
    Start();
    EXPECT_EQ(service->GetState().ageClass, AgeClass::Child);
    EXPECT_EQ(service->GetState().coppaId, "c");
    EXPECT_FALSE(std::filesystem::exists(old.coppaFolder / "coppa.json"));

    const LogLines lines;
    const auto countDamages = [&] {   // ignores warnings about permissions that this test doesn't define
        return std::ranges::count_if(lines, [](const std::string& line) { return line.find("missing an entry") == line.npos; });
    };
    Engine::Files::Write(folder.path / "compliance" / "compliance.json", "{");
    stores.Create("Vantor.CoppaSdk.CoppaPersist")->Set("state", "nonsense");
    Start();
    EXPECT_EQ(service->GetState().ageClass, AgeClass::UnknownAge);
    EXPECT_EQ(countDamages(), 2);
    Start();
    EXPECT_EQ(countDamages(), 2);

    Engine::Files::Write(old.coppaFolder / "coppa.json", "{");
    Start();
    EXPECT_TRUE(std::filesystem::exists(old.coppaFolder / "coppa.json")) << "damaged old files must be kept";

    std::filesystem::remove(old.coppaFolder / "coppa.json");
    std::filesystem::create_directories(old.coppaFolder / "coppa.json");   // reading a folder as a file fails
    EXPECT_NO_THROW(Start());
}

TEST(ComplianceRulesTests, MissingPermissionRuleIsLogged) {
    struct Writer : ILogWriter {
        std::string GetId() const override { return "forgotten permissions"; }
        void Write(const LogInfo& info) override { texts.push_back(info.message.Get()); }
        std::vector<std::string> texts;
    };
    const auto writer = std::make_shared<Writer>();
    LoggerManager::AddWriter(writer);
    auto rules = ReadPrefs<Permissions::Rules>("permissions");
    rules.erase(PermissionName::Chat);
    const Permissions permissions(rules);
    LoggerManager::RemoveWriter(writer->GetId());
    EXPECT_EQ(writer->texts, std::vector<std::string>{"Age Gate Permissions missing an entry for Chat"});
}

TEST(ComplianceRulesTests, ShippedRulesCoverAllPermissions) {
    const auto rules = ReadPrefs<Permissions::Rules>("permissions");
    for (auto& [name, text] : Engine::GetEnumNames<PermissionName>()) {
        ASSERT_TRUE(rules.contains(name)) << text;
        EXPECT_EQ(rules.at(name).ageGate.size(), 4) << text;
        EXPECT_EQ(rules.at(name).compliance.size(), 2) << text;
    }
    EXPECT_FALSE(AgeMap(ReadPrefs<AgeMap::Regions>("age-map")).ForCountry("US").ageGate);
    EXPECT_THROW(AgeMap({{{{"US"}}, {{"US"}}}}), std::invalid_argument);
    EXPECT_THROW(AgeMap({{{}, {}}}), std::invalid_argument);
}

}  // namespace
}  // namespace Vantor::ComplianceSdk
