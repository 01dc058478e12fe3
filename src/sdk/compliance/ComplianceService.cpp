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
        SetServiceEndpoint(GenerateServiceUrl("compliance", "v1", isProduction ? "prd" : "stg", /*mirexGameId=*/"main"));
        return ServiceSettings::GetServiceEndpoint();
    }
};

// Reads a table with rules about privacy. Returns an empty table if the file is invalid, because the player's choices must work
// even then.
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
    // Creates the service that knows the player's age class and privacy choices. "age-map" is a table with the ages of adults and
    // teens in each country. "permissions" says what each class may do. `services` are shared by all SDKs of the publisher.
    std::shared_ptr<ComplianceService> MakeService() const {
        const auto& folder = services->settings->applicationDataPath;
        // Older SDKs have saved the player's choices in these folders.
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
            .deviceId = OrbixSdk::OrbixService::GetService().GetOrbix(),   // "ORBIX" is the publisher's name for this id
            .gameName = services->settings->analyticsGameName,
        });
        SetIdentifiers(*service);
        ComplianceReporter::ReportChanges(*service);   // to analytics
        return service;
    }

    // Sets all other ids by which the privacy server can recognize the player or the phone. Unknown ids are empty.
    void SetIdentifiers(ComplianceService& service) const {
        service.SetIdentifier(IdentifierType::FacebookId, services->settings->facebookId);
        // The future of these ids is always done, so GetValue() can be called at once.
        const auto idsFromPhone = services->platformIdentifiersFactory->GetPlatformIdentifiers().GetValue();
        service.SetIdentifier(IdentifierType::AndroidId, idsFromPhone.deviceId.GetId().value_or(""));
        service.SetIdentifier(IdentifierType::GoogleAdvertisingId, idsFromPhone.advertisingId.GetId().value_or(""));
    }
};

struct Reply {
    std::map<ComplianceOption, bool> options;
    std::int64_t serverTime = 0;
};

// Logs and throws an error if the service hasn't accepted the request.
void ThrowIfFailed(const HttpResponse<Reply>& response) {
    if (response.statusCode == 200 || response.statusCode == 201) return;
    const std::string text = fmt::format("Compliance service request failed with status code {}. Body: {}", response.statusCode,
                                         response.GetBytes());
    log.Error(text, "Request");
    throw std::runtime_error(text);
}

}  // namespace

ComplianceService& ComplianceService::GetService() {
    ScopedService::Init<ComplianceService>([] { return std::make_shared<ComplianceInjector>(); });
    return ScopedService::Get<ComplianceService>();
}

// Loads the player's age class and privacy choices. New players must tell their age (the "age gate") if their country requires
// that.
ComplianceService::ComplianceService(const Parts& parts) : parts(parts), http(parts.httpService) {
    SetIdentifier(IdentifierType::Orbix, parts.deviceId);   // for requests; "ORBIX" is the publisher's name for the device's id
    if (auto stored = parts.persist->Retrieve()) {
        state = *stored;
        return;
    }
    state.deviceId = parts.deviceId;
    state.countryCode = parts.countryCode;
    if (parts.ageMap.ForCountry(parts.countryCode).ageGate) state.action = AgeAction::ShowAgeGate;
}

// Returns the player's age class and privacy choices. They are saved with the id of the phone. If they come from another phone, for
// example in a backup, or from an older SDK, this saves them again with the id of this phone.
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

// Sets an id by which the privacy service recognizes the player. An empty id, or one that consists of zeros, removes the
// old one.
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

// Returns the address of the player's privacy choices. It contains the id of the device, or else the player's Facebook id.
Uri ComplianceService::GetEndpoint() const {
    for (const auto type : {IdentifierType::Orbix, IdentifierType::FacebookId}) {
        const auto found = std::ranges::find(identifiers, type, &std::pair<IdentifierType, std::string>::first);
        if (found == identifiers.end()) continue;
        return parts.serviceUrl.AddPathPart("options").AddPathPart("idType").AddPathPart(Engine::ToName(type))
            .AddPathPart("id").AddPathPart(found->second);
    }
    throw std::runtime_error("No valid device identifiers for compliance service.");
}

// Creates the body of a request to the privacy service, which contains the ids that aren't in the address.
Json ComplianceService::MakeBody() const {
    Json otherIds = Json::array();
    for (auto& [type, value] : identifiers) {
        if (type == IdentifierType::Orbix || type == IdentifierType::FacebookId) continue;   // see GetEndpoint()
        otherIds.push_back({{"idType", Engine::ToName(type)}, {"value", value}});
    }
    return {{"identifiers", otherIds}, {"gameName", parts.gameName}};
}

// Applies a privacy choice of the player at once, and sends it to the service.
ComplianceService::StateFuture ComplianceService::SetComplianceStatus(ComplianceOption option, ComplianceStatus status) {
    state.choices[option] = status == ComplianceStatus::OptIn ? PermissionValue::Permitted : PermissionValue::Restricted;
    state.unsent.insert(option);
    ++choicesVersion;   // lets Ask() ignore the responses to earlier requests
    Store();
    onComplianceStatusSet(option, status);
    return SendChoices();
}

ComplianceService::StateFuture ComplianceService::RefreshComplianceStatus() {
    const auto ask = [self = shared_from_this()] { return self->Ask(HttpRequestMethod::POST, self->MakeBody(), {}); };
    return state.unsent.empty() ? ask() : SendChoices().Then(ask);
}

// Sends all privacy choices of the player to the service.
ComplianceService::StateFuture ComplianceService::SendChoices() {
    Json body = MakeBody();
    for (auto& [option, value] : state.choices) {
        body["options"][Engine::ToName(option)] = value == PermissionValue::Permitted;
    }
    return Ask(HttpRequestMethod::PUT, body, state.choices);   // the response confirms that these choices have arrived
}

// Players can choose whether the game may share their data. These privacy choices are saved on the device and on a server. This
// function sends a request to the server, and takes over the choices in its response. If `body` contains choices of the player,
// they are also in `sentChoices`. The response shows that they have arrived, so the game needn't send them again.
ComplianceService::StateFuture ComplianceService::Ask(HttpRequestMethod method, const Json& body,
                                                      const ComplianceState::Choices& sentChoices) {
    const HttpRequest<Json> request{.method = method, .uri = GetEndpoint(), .body = body, .isLoggingDisabled = true};
    const auto takeResponse = [self = shared_from_this(), sentChoices,
                               versionWhenSent = choicesVersion](const HttpResponse<Reply>& response) {
        ThrowIfFailed(response);
        // If the player has changed a choice during the request, the response is out of date.
        const bool hasPlayerChosenAgain = self->choicesVersion != versionWhenSent;
        if (!hasPlayerChosenAgain) self->TakeReply(response.body.value_or(Reply()).options, sentChoices);
        return self->state;
    };
    return http.Request<Reply>(request).Then(takeResponse);
}

// Players can choose whether the game may share their data. These privacy choices are saved on the phone and on a server. Called
// when the server has responded to a request. `sentChoices` were part of the request, so the server knows them now. `options` are
// all choices that the server knows. They replace those on the phone.
void ComplianceService::TakeReply(const std::map<ComplianceOption, bool>& options, const ComplianceState::Choices& sentChoices) {
    const auto before = state;
    for (auto& [option, value] : sentChoices) state.unsent.erase(option);   // the server has received them
    for (auto& [option, isPermitted] : options) {
        // The player's latest choice can be in another request, which hasn't succeeded yet.
        const bool isOutOfDate = state.unsent.contains(option);
        if (isOutOfDate) continue;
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

// Saves whether the player is an adult, a teen or a child. This also answers the age gate, which asks for the player's age.
void ComplianceService::ChangeAgeClass(AgeClass ageClass, const std::string& countryCode) {
    if (ageClass == state.ageClass) return;
    log.Info([&] {
        return fmt::format("Age Gate state changed from {} to {}!", Engine::ToName(state.ageClass), Engine::ToName(ageClass));
    });
    state.previousAgeClass = std::exchange(state.ageClass, ageClass);
    // Older versions could save a new age class here, for ShouldShowAgeGate() to apply later. It isn't needed any more.
    state.pendingAgeClass = AgeClass::UnknownAge;
    state.action = AgeAction::DoNothing;
    state.countryCode = countryCode;
    state.timestamp = parts.timeFunctions->GetCurrentTimeMillis();
    Store();
    onAgeGateSelected(state);
}

// Forgets the player's age and privacy choices, so that they are asked again.
void ComplianceService::Reset() {
    const bool hasToldAge = state.ageClass != AgeClass::UnknownAge;
    if (hasToldAge) {
        log.Warn("Compliance SDK state was reset!");
        state.ageClass = state.previousAgeClass = state.pendingAgeClass = AgeClass::UnknownAge;
        state.countryCode.clear();
        state.action = AgeAction::ShowAgeGate;   // asks for the age again
    }
    state.choices.clear();
    state.unsent.clear();
    ++choicesVersion;   // lets Ask() ignore the responses to earlier requests
    parts.persist->Clear();
    onComplianceStateChanged(state);
}

// Requests the current time from the server. Unlike the phone's clock, the player can't change it.
IFuture<std::int64_t> ComplianceService::GetServerUtcEpochTime() {
    const HttpRequest<> request{.uri = parts.serviceUrl.AddPathPart("serverTime")};
    return http.Request<Reply>(request).Then([](const HttpResponse<Reply>& response) {
        if (response.statusCode == 200 && response.body) return response.body->serverTime;
        throw std::runtime_error(fmt::format("Failed to fetch server time. Status code: {}", response.statusCode));
    });
}

}  // namespace Vantor::ComplianceSdk
