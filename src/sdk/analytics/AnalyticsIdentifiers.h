#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/common/collections/DictionaryAccumulator.h"
#include "sdk/common/collections/FileSystemStorageDictionary.h"
#include "sdk/common/platform/PlatformIdentifiers.h"

namespace Vantor::AnalyticsSdk {

// Collects the ids of the device and the player. If several sources have an id of the same type, the id from
// SetIdentifier() wins, then the one from a provider, and then the game's own. The ids are only collected again when an
// event needs them and something may have changed.
class AnalyticsIdentifiers : public std::enable_shared_from_this<AnalyticsIdentifiers> {
public:
    using IdType = vn::analytics::event::IdType;
    using Identifier = vn::analytics::event::Identifier;
    using Dictionary = AnalyticsCallbacks::Identifiers;
    using Accumulator = CommonSdk::DictionaryAccumulator<IdType, std::string>;

    struct Parts {
        std::shared_ptr<const AnalyticsSettings> settings;
        AnalyticsCallbacks::Getter<Dictionary> getGameIdentifiers;   // can be empty if the game has no ids of its own
        std::shared_ptr<CommonSdk::PlatformIdentifiersFactory> platform;
        std::shared_ptr<CommonSdk::FileSystemStorageDictionary> storage;
        std::shared_ptr<CommonSdk::IExecutor> executor;
    };
    explicit AnalyticsIdentifiers(const Parts& parts);
    ~AnalyticsIdentifiers();
    void Start();

    void AppInitialized() { isAppInitialized = true; }   // from now on, the ids from `Parts::getGameIdentifiers` are included

    void SetIdentifier(IdType type, const std::optional<std::string>& id);
    // Analytics events contain ids of the player and the phone. This lets another part of the program provide some of them.
    // `provide` returns a dictionary of ids, or a future of a dictionary. It is called again when ids may have changed.
    template <class F>
    Accumulator::Token AddIdentifierProvider(F provide) {
        const auto token = accumulator.AddProvider(std::move(provide));
        hasProviders = true;
        mustCollectIds = true;   // the next event needs the new provider's ids, too
        return token;
    }
    void RemoveIdentifierProvider(const Accumulator::Token& token);
    // Call this when the game or a provider may have other ids now. They are collected again before the next event.
    void RefreshIdentifiers() {
        if (hasProviders || parts.getGameIdentifiers) mustCollectIds = true;
    }
    void SetRestrictedDeviceId(const std::optional<std::string>& id);   // while this is set, events contain no other ids

    std::optional<Identifier> GetDeviceId();
    std::optional<Identifier> GetUserId();
    std::optional<Identifier> GetAdvertisingId();
    std::optional<std::vector<Identifier>> GetIdentifiers();   // empty until the ids were collected once

    // These two ids are part of each event, and are saved for the next start.
    const std::optional<vn::analytics::event::UUID>& GetOptimizationEvaluationUuid() const { return optimizerUuid; }
    void SetOptimizationEvaluationUuid(const std::optional<vn::analytics::event::UUID>& uuid);
    const std::optional<std::string>& GetConfigFingerprint() const { return configFingerprint; }
    void SetConfigFingerprint(const std::optional<std::string>& fingerprint);

private:
    void ReadStored();
    void RefreshPlatform();
    void TryRefresh();
    void MergeIds(const Dictionary& providedIdentifiers);
    std::optional<Identifier> Find(const AnalyticsSettings::IdTypes& precedence, const AnalyticsSettings::IdTypes& valid);

    const Parts parts;
    Accumulator accumulator;
    CommonSdk::Event<>::Token platformChanging = 0;

    Dictionary assignedIdentifiers;   // from SetIdentifier()
    std::optional<Identifier> restrictedDeviceId;
    std::optional<Dictionary> identifiers;   // the result of the last collection; empty before that
    bool isAppInitialized;
    bool mustCollectIds = false;   // true if the ids must be collected again before the next event
    bool hasProviders = false;     // stays true when providers are removed

    std::optional<vn::analytics::event::UUID> optimizerUuid;
    std::optional<std::string> configFingerprint;
};

}  // namespace Vantor::AnalyticsSdk
