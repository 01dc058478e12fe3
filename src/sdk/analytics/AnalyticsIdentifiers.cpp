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
    : parts(parts), accumulator(parts.executor), isAppInitialized(parts.settings->legacyAppInit),
      mayRefresh(static_cast<bool>(parts.getOwn)) {}

AnalyticsIdentifiers::~AnalyticsIdentifiers() { parts.platform->identifiersChanged.Remove(platformChanging); }

void AnalyticsIdentifiers::Start() {
    ReadStored();
    platformChanging = parts.platform->identifiersChanged.Add([this] { RefreshPlatform(); });
    RefreshPlatform();
}

void AnalyticsIdentifiers::ReadStored() {
    const auto read = [&](const char* key, auto take) {
        const auto text = parts.storage->Get(key);
        if (!text) return;
        try {
            take(Engine::Json::parse(*text).get<std::string>());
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

void AnalyticsIdentifiers::RefreshPlatform() {
    const auto set = [this](const auto& platformId) {
        if (const auto type = Engine::FromName<IdType>(Engine::ToName(platformId.GetType()))) {
            SetIdentifier(*type, platformId.GetId());
        }
    };
    parts.platform->GetPlatformIdentifiers().Then([weak = weak_from_this(), set](const CommonSdk::PlatformIdentifiers& ids) {
        const auto self = weak.lock();
        if (!self) return;
        set(ids.advertisingId);
        set(ids.deviceId);
    });
}

void AnalyticsIdentifiers::SetIdentifier(IdType type, const std::optional<std::string>& id) {
    if (id) {
        setIdentifiers[type] = *id;
    } else {
        setIdentifiers.erase(type);
    }
    mustRefresh = true;
}

void AnalyticsIdentifiers::RemoveIdentifierProvider(const Accumulator::Token& token) {
    if (!hasProviders) return;
    accumulator.RemoveProvider(token);
    mayRefresh = mustRefresh = true;
}

void AnalyticsIdentifiers::SetRestrictedDeviceId(const std::optional<std::string>& id) {
    restrictedDeviceId = id ? std::optional(Identifier{CoppaRestrictedDeviceId, *id}) : std::nullopt;
}

// --- Collecting the ids

void AnalyticsIdentifiers::TryRefresh() {
    if (!mustRefresh) return;
    if (!hasProviders) return Rebuild({});
    const std::weak_ptr weak = weak_from_this();
    accumulator.AccumulateFuture(true)
        .Then([weak](const Dictionary& gathered) {
            if (const auto self = weak.lock()) self->Rebuild(gathered);
        })
        .Catch([weak](const std::exception_ptr& error) {
            const auto self = weak.lock();
            if (!self) return;
            log.Warn("Identifiers accumulator failed, ignoring: " + CommonSdk::GetMessage(error));
            self->Rebuild({});
        });
}

void AnalyticsIdentifiers::Rebuild(const Dictionary& gathered) {
    mustRefresh = false;
    Dictionary all = setIdentifiers;
    all.insert(gathered.begin(), gathered.end());   // insert() keeps the ids from SetIdentifier()
    if (isAppInitialized && parts.getOwn) all.merge(parts.getOwn());
    identifiers = std::move(all);
}

// --- Selecting an id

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

std::optional<std::vector<Identifier>> AnalyticsIdentifiers::GetIdentifiers() {
    if (restrictedDeviceId) return std::vector{*restrictedDeviceId};
    TryRefresh();
    if (!identifiers) return {};
    std::vector<Identifier> list;
    for (auto& [type, value] : *identifiers) list.push_back({type, value});
    return list;
}

// --- Saved values

void AnalyticsIdentifiers::SetOptimizationEvaluationUuid(const std::optional<UUID>& uuid) {
    optimizerUuid = uuid && !uuid->IsEmpty() ? uuid : std::nullopt;
    if (!optimizerUuid) {
        parts.storage->Remove(optimizerKey);
        return;
    }
    const std::string bytes(optimizerUuid->bytes.begin(), optimizerUuid->bytes.end());
    parts.storage->Set(optimizerKey, Engine::Json(Engine::ToBase64(bytes)).dump());
}

void AnalyticsIdentifiers::SetConfigFingerprint(const std::optional<std::string>& fingerprint) {
    configFingerprint = fingerprint;
    if (fingerprint) {
        parts.storage->Set(fingerprintKey, Engine::Json(*fingerprint).dump());
    } else {
        parts.storage->Remove(fingerprintKey);
    }
}

}  // namespace Vantor::AnalyticsSdk
