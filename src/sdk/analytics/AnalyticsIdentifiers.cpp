#include "sdk/analytics/AnalyticsIdentifiers.h"

#include <algorithm>

#include "engine/core/Encoding.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace vn::analytics::event;
using enum IdType;

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.AnalyticsSdk.AnalyticsIdentifiers");

constexpr const char* optimizerKey = "OptimizerUuid";
constexpr const char* fingerprintKey = "ConfigFingerprint";

const AnalyticsSettings::IdTypes deviceIds = {Orbix, AppleIdfv, AndroidId, ThirdPartyDeviceIdentifier};
const AnalyticsSettings::IdTypes userIds = {PlayerId, VantorId, FacebookId, SignInWithAppleUserId, ThirdPartyUserIdentifier};
const AnalyticsSettings::IdTypes advertisingIds = {AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId};

}  // namespace

AnalyticsIdentifiers::AnalyticsIdentifiers(const Parts& parts)
    : parts(parts), accumulator(parts.executor), isAppInitialized(parts.settings->legacyAppInit) {}

AnalyticsIdentifiers::~AnalyticsIdentifiers() { parts.platform->identifiersChanged.Remove(platformChanging); }

void AnalyticsIdentifiers::Start() {
    ReadStored();
    platformChanging = parts.platform->identifiersChanged.Add([this] { RefreshPlatform(); });
    RefreshPlatform();
}

// All events say in which optimization evaluation the player takes part, and with which configuration the game runs. Reads the ids
// of both, which an earlier run of the game has saved. A damaged id is deleted, without affecting the other one.
void AnalyticsIdentifiers::ReadStored() {
    const auto read = [&](const char* key, auto use) {
        const auto text = parts.storage->Get(key);
        if (!text) return;
        try {
            use(Engine::Json::parse(*text).get<std::string>());
        } catch (...) {
            log.Warn(std::current_exception(), std::string("Dropping a damaged ") + key);
            parts.storage->Remove(key);
        }
    };
    read(optimizerKey, [&](const std::string& text) {
        const std::string bytes = Engine::FromBase64(text);
        if (bytes.size() != sizeof(UUID::bytes)) throw std::invalid_argument("the UUID doesn't have 16 bytes");
        std::ranges::copy(bytes, optimizerUuid.emplace().bytes.begin());
    });
    read(fingerprintKey, [&](const std::string& text) { configFingerprint = text; });
}

// Asks the phone for its own ids, which all later events contain: the id of the device, and an id for advertising.
void AnalyticsIdentifiers::RefreshPlatform() {
    const auto setIdentifier = [this](const auto& platformId) {
        const std::string typeName = Engine::ToName(platformId.GetType());   // "AndroidId", for example, or "Unknown"
        const auto type = Engine::FromName<IdType>(typeName);                // empty for "Unknown"
        if (type) SetIdentifier(*type, platformId.GetId());
    };
    const auto setBoth = [weak = weak_from_this(), setIdentifier](const CommonSdk::PlatformIdentifiers& ids) {
        const auto self = weak.lock();   // setIdentifier() needs this object
        if (!self) return;
        setIdentifier(ids.advertisingId);
        setIdentifier(ids.deviceId);
    };
    parts.platform->GetPlatformIdentifiers().Then(setBoth);
}

// Sets or removes an id of the player or phone, which all later events contain. The game and other providers can have ids, too.
// Theirs are only used for types that weren't set here.
void AnalyticsIdentifiers::SetIdentifier(IdType type, const std::optional<std::string>& id) {
    if (id) {
        assignedIdentifiers[type] = *id;
    } else {
        assignedIdentifiers.erase(type);
    }
    mustCollectIds = true;   // before the next event, MergeIds() merges the ids from all sources again
}

void AnalyticsIdentifiers::RemoveIdentifierProvider(const Accumulator::Token& token) {
    if (!hasProviders) return;
    accumulator.RemoveProvider(token);
    mustCollectIds = true;
}

void AnalyticsIdentifiers::SetRestrictedDeviceId(const std::optional<std::string>& id) {
    restrictedDeviceId = id ? std::optional(Identifier{CoppaRestrictedDeviceId, *id}) : std::nullopt;
}

// --- Collecting the ids

// Each analytics event contains ids of the player and the phone. This function is called whenever an event needs them. If an id may
// have changed since the last event, it collects all ids again. Some come from "providers", which are other parts of the program.
// They may need time to respond. Until then, events contain the old ids.
void AnalyticsIdentifiers::TryRefresh() {
    if (!mustCollectIds) return;   // MergeIds() resets this
    if (!hasProviders) return MergeIds(/*providedIdentifiers=*/{});

    const std::weak_ptr weak = weak_from_this();
    const auto useProvidedIds = [weak](const Dictionary& providedIdentifiers) {
        if (const auto self = weak.lock()) self->MergeIds(providedIdentifiers);
    };
    const auto goOnWithoutProviders = [weak](const std::exception_ptr& error) {
        const auto self = weak.lock();
        if (!self) return;
        log.Warn("Identifiers accumulator failed, ignoring: " + CommonSdk::GetMessage(error));
        self->MergeIds(/*providedIdentifiers=*/{});
    };
    accumulator.AccumulateFuture(/*recompute=*/true)   // asks all providers
        .Then(useProvidedIds)
        .Catch(goOnWithoutProviders);
}

// Merges the ids from all sources. If several sources have an id of the same type, the first source wins. The game is
// only asked for its ids once it has loaded.
void AnalyticsIdentifiers::MergeIds(const Dictionary& providedIdentifiers) {
    mustCollectIds = false;
    Dictionary all = assignedIdentifiers;
    all.insert(providedIdentifiers.begin(), providedIdentifiers.end());   // insert() and merge() never replace an id
    if (isAppInitialized && parts.getGameIdentifiers) all.merge(parts.getGameIdentifiers());
    identifiers = std::move(all);
}

// --- Selecting an id

// Returns the first known id in the order of `precedence`, which the game can configure. Types that aren't in `valid` are skipped,
// for example the id of a player in the list for devices.
std::optional<Identifier> AnalyticsIdentifiers::Find(const AnalyticsSettings::IdTypes& precedence,
                                                     const AnalyticsSettings::IdTypes& valid) {
    TryRefresh();
    for (const IdType type : precedence) {
        const bool isValid = std::ranges::find(valid, type) != valid.end();
        if (isValid && identifiers && identifiers->contains(type)) return Identifier{type, identifiers->at(type)};
    }
    return {};
}

std::optional<Identifier> AnalyticsIdentifiers::GetDeviceId() {
    return restrictedDeviceId ? restrictedDeviceId : Find(parts.settings->deviceIdPrecedence, deviceIds);
}
std::optional<Identifier> AnalyticsIdentifiers::GetUserId() {
    return restrictedDeviceId ? std::nullopt : Find(parts.settings->userIdPrecedence, userIds);
}
std::optional<Identifier> AnalyticsIdentifiers::GetAdvertisingId() {
    return restrictedDeviceId ? std::nullopt : Find(parts.settings->advertisingIdPrecedence, advertisingIds);
}

// Returns all ids of the device and the player. For children, this is only the restricted device id.
std::optional<std::vector<Identifier>> AnalyticsIdentifiers::GetIdentifiers() {
    if (restrictedDeviceId) return std::vector{*restrictedDeviceId};
    TryRefresh();
    if (!identifiers) return {};   // they are being collected for the first time
    std::vector<Identifier> list;
    for (auto& [type, value] : *identifiers) list.push_back({type, value});
    return list;
}

// --- Saved values

// Sets the id of the optimization evaluation in which the player takes part. All later events contain this id, even after the next
// start. An empty id means that the player doesn't take part in an evaluation.
void AnalyticsIdentifiers::SetOptimizationEvaluationUuid(const std::optional<UUID>& uuid) {
    optimizerUuid = uuid && !uuid->IsEmpty() ? uuid : std::nullopt;
    if (!optimizerUuid) {
        parts.storage->Remove(optimizerKey);
        return;
    }
    const std::string bytes(optimizerUuid->bytes.begin(), optimizerUuid->bytes.end());
    parts.storage->Set(optimizerKey, Engine::Json(Engine::ToBase64(bytes)).dump());   // ReadStored() expects JSON
}

// Sets the id of the configuration with which the game runs. All later events contain this id, even after the next start.
void AnalyticsIdentifiers::SetConfigFingerprint(const std::optional<std::string>& fingerprint) {
    configFingerprint = fingerprint;
    if (fingerprint) {
        parts.storage->Set(fingerprintKey, Engine::Json(*fingerprint).dump());   // ReadStored() expects JSON
    } else {
        parts.storage->Remove(fingerprintKey);
    }
}

}  // namespace Vantor::AnalyticsSdk
