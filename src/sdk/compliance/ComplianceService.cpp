#include "sdk/compliance/ComplianceService.h"

#include <algorithm>

#include "engine/platform/Files.h"
#include "sdk/common/injection/ServiceInjector.h"
#include "sdk/common/settings/VantorPrefs.h"
#include "sdk/compliance/ComplianceReporter.h"
#include "sdk/orbix/OrbixService.h"

namespace Vantor::ComplianceSdk {
namespace {

using namespace CommonSdk;
using Engine::Json;

const Logger& log = LoggerManager::GetLogger("Vantor.ComplianceSdk.ComplianceService");
const VantorBuildInfo info("Vantor.ComplianceSdk", "2.4.0", 1743689788086);

constexpr const char* invalidId = "00000000-0000-0000-0000-000000000000";

struct ComplianceSettings : ServiceSettings {
    const Uri& GetServiceEndpoint() override {
        const bool isProduction = commonSettings->runtimeEnvironment == RuntimeEnvironment::Production;
        SetServiceEndpoint(GenerateServiceUrl("compliance", "v1", isProduction ? "prd" : "stg", "main"));
        return ServiceSettings::GetServiceEndpoint();
    }
};

// Returns an empty table if the file is invalid, because the player's choices must work even then.
template <class T>
T ReadTable(const std::string& key) {
    try {
        return ReadPrefs<T>(key);
    } catch (...) {
        log.Error(std::current_exception(), "Could not read " + key);
        return {};
    }
}

class ComplianceInjector : public ConfigurableServiceInjector<ComplianceService, ComplianceSettings> {
public:
    ComplianceInjector()
        : ConfigurableServiceInjector(std::make_shared<ComplianceSettings>(), [this] { return MakeService(); }) {}

private:
    std::shared_ptr<ComplianceService> MakeService() const {
        const auto& folder = services->settings->applicationDataPath;
        const CompliancePersist::OldPlaces old{folder / "Vantor.AgeGateSdk", Engine::Files::GetDataFolder() / "coppa"};
        const auto service = std::make_shared<ComplianceService>(ComplianceService::Parts{
            .serviceUrl = serviceSettings->GetServiceEndpoint(),
            .httpService = *services->httpService,
            .executor = *services->executor,
            .timeFunctions = *services->timeFunctions,
            .persist = std::make_shared<CompliancePersist>(folder / "Vantor.ComplianceSdk", old,
                                                           **services->storageDictionaryFactory),
            .ageMap = AgeMap(ReadTable<AgeMap::Regions>("age-map")),
            .permissions = Permissions(ReadTable<Permissions::Rules>("permissions")),
            .countryCode = services->countryCodeProvider->GetCountryCode(),
            .deviceId = OrbixSdk::OrbixService::GetService().GetOrbix(),
            .gameName = services->settings->analyticsGameName,
        });
        service->SetIdentifier(IdentifierType::FacebookId, services->settings->facebookId);
        const auto ids = services->platformIdentifiersFactory->GetPlatformIdentifiers().GetValue();
        service->SetIdentifier(IdentifierType::AndroidId, ids.deviceId.GetId().value_or(""));
        service->SetIdentifier(IdentifierType::GoogleAdvertisingId, ids.advertisingId.GetId().value_or(""));
        ComplianceReporter::Follow(*service);
        return service;
    }
};

struct Reply {
    std::map<ComplianceOption, bool> options;
    std::int64_t serverTime = 0;
};

}  // namespace

ComplianceService& ComplianceService::GetService() {
    ScopedService::Init<ComplianceService>([] { return std::make_shared<ComplianceInjector>(); });
    return ScopedService::Get<ComplianceService>();
}

ComplianceService::ComplianceService(const Parts& parts) : parts(parts), http(parts.httpService) {
    SetIdentifier(IdentifierType::Orbix, parts.deviceId);
    if (auto stored = parts.persist->Retrieve()) {
        state = *stored;
        return;
    }
    state.deviceId = parts.deviceId;
    state.countryCode = parts.countryCode;
    if (parts.ageMap.ForCountry(parts.countryCode).ageGate) state.action = AgeAction::ShowAgeGate;
}

const ComplianceState& ComplianceService::GetState() {
    if (state.deviceId != parts.deviceId) {
        state.deviceId = parts.deviceId;
        Store();
    }
    return state;
}

void ComplianceService::Store() {
    parts.persist->Store(state);
    onComplianceStateChanged(state);
}

void ComplianceService::SetIdentifier(IdentifierType type, const std::string& identifier) {
    const auto found = std::ranges::find(identifiers, type, &std::pair<IdentifierType, std::string>::first);
    const bool isValid = !identifier.empty() && identifier != invalidId;
    if (found == identifiers.end()) {
        if (isValid) identifiers.emplace_back(type, identifier);
    } else if (isValid) {
        found->second = identifier;
    } else {
        identifiers.erase(found);
    }
}

Uri ComplianceService::GetEndpoint() const {
    for (const auto type : {IdentifierType::Orbix, IdentifierType::FacebookId}) {
        const auto found = std::ranges::find(identifiers, type, &std::pair<IdentifierType, std::string>::first);
        if (found == identifiers.end()) continue;
        return parts.serviceUrl.AddPathPart("options").AddPathPart("idType").AddPathPart(Engine::ToName(type))
            .AddPathPart("id").AddPathPart(found->second);
    }
    throw std::runtime_error("No valid device identifiers for compliance service.");
}

Json ComplianceService::MakeBody() const {
    Json others = Json::array();
    for (auto& [type, value] : identifiers) {
        if (type == IdentifierType::Orbix || type == IdentifierType::FacebookId) continue;
        others.push_back({{"idType", Engine::ToName(type)}, {"value", value}});
    }
    return {{"identifiers", others}, {"gameName", parts.gameName}};
}

ComplianceService::StateFuture ComplianceService::SetComplianceStatus(ComplianceOption option, ComplianceStatus status) {
    state.choices[option] = status == ComplianceStatus::OptIn ? PermissionValue::Permitted : PermissionValue::Restricted;
    state.unsent.insert(option);
    ++choicesMade;
    Store();
    onComplianceStatusSet(option, status);
    return SendChoices();
}

ComplianceService::StateFuture ComplianceService::RefreshComplianceStatus() {
    const auto ask = [self = shared_from_this()] { return self->Ask(HttpRequestMethod::POST, self->MakeBody(), {}); };
    return state.unsent.empty() ? ask() : SendChoices().Then(ask);
}

ComplianceService::StateFuture ComplianceService::SendChoices() {
    Json body = MakeBody();
    for (auto& [option, value] : state.choices) {
        body["options"][Engine::ToName(option)] = value == PermissionValue::Permitted;
    }
    return Ask(HttpRequestMethod::PUT, body, state.choices);
}

ComplianceService::StateFuture ComplianceService::Ask(HttpRequestMethod method, const Json& body,
                                                      const ComplianceState::Choices& sent) {
    const HttpRequest<Json> request{.method = method, .uri = GetEndpoint(), .body = body, .isLoggingDisabled = true};
    return http.Request<Reply>(request).Then([self = shared_from_this(), sent,
                                              asked = choicesMade](const HttpResponse<Reply>& response) {
        if (response.statusCode != 200 && response.statusCode != 201) {
            const std::string text = fmt::format("Compliance service request failed with status code {}. Body: {}",
                                                 response.statusCode, response.GetBytes());
            log.Error(text, "Request");
            throw std::runtime_error(text);
        }
        if (asked == self->choicesMade) self->TakeReply(response.body.value_or(Reply()).options, sent);
        return self->state;
    });
}

void ComplianceService::TakeReply(const std::map<ComplianceOption, bool>& options, const ComplianceState::Choices& sent) {
    const auto before = state;
    for (auto& [option, value] : sent) {
        // If the player has changed a choice since the request, the new choice must still be sent.
        if (state.choices[option] == value) state.unsent.erase(option);
    }
    for (auto& [option, isPermitted] : options) {
        if (state.unsent.contains(option)) continue;
        state.choices[option] = isPermitted ? PermissionValue::Permitted : PermissionValue::Restricted;
    }
    if (state.choices != before.choices || state.unsent != before.unsent) Store();
}

bool ComplianceService::ShouldShowAgeGate() {
    if (state.action == AgeAction::UpdateAge) ChangeAgeClass(state.pendingAgeClass, state.countryCode);
    return GetState().action == AgeAction::ShowAgeGate;
}

void ComplianceService::SetAge(int age) {
    if (age < 1) return;
    ChangeAgeClass(AgeMap::Classify(parts.ageMap.ForCountry(parts.countryCode), age), parts.countryCode);
}

void ComplianceService::ChangeAgeClass(AgeClass ageClass, const std::string& countryCode) {
    if (ageClass == state.ageClass) return;
    log.Info([&] {
        return fmt::format("Age Gate state changed from {} to {}!", Engine::ToName(state.ageClass), Engine::ToName(ageClass));
    });
    state.previousAgeClass = std::exchange(state.ageClass, ageClass);
    state.pendingAgeClass = AgeClass::UnknownAge;
    state.action = AgeAction::DoNothing;
    state.countryCode = countryCode;
    state.timestamp = parts.timeFunctions->GetCurrentTimeMillis();
    Store();
    onAgeGateSelected(state);
}

void ComplianceService::Reset() {
    if (state.ageClass != AgeClass::UnknownAge) {
        log.Warn("Compliance SDK state was reset!");
        state.ageClass = state.previousAgeClass = state.pendingAgeClass = AgeClass::UnknownAge;
        state.countryCode.clear();
        state.action = AgeAction::ShowAgeGate;
    }
    state.choices.clear();
    state.unsent.clear();
    ++choicesMade;
    parts.persist->Clear();
    onComplianceStateChanged(state);
}

IFuture<std::int64_t> ComplianceService::GetServerUtcEpochTime() {
    const HttpRequest<> request{.uri = parts.serviceUrl.AddPathPart("serverTime")};
    return http.Request<Reply>(request).Then([](const HttpResponse<Reply>& response) {
        if (response.statusCode == 200 && response.body) return response.body->serverTime;
        throw std::runtime_error(fmt::format("Failed to fetch server time. Status code: {}", response.statusCode));
    });
}

}  // namespace Vantor::ComplianceSdk
