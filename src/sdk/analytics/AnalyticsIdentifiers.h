#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/common/collections/DictionaryAccumulator.h"
#include "sdk/common/collections/FileSystemStorageDictionary.h"
#include "sdk/common/platform/PlatformIdentifiers.h"

namespace Vantor::AnalyticsSdk {

// By what the device and the player are known. What is set here counts before what providers say, and that before what the
// game says by itself. They are gathered anew only when an event asks for them, and something may have changed.
class AnalyticsIdentifiers : public std::enable_shared_from_this<AnalyticsIdentifiers> {
public:
    using IdType = vn::analytics::event::IdType;
    using Identifier = vn::analytics::event::Identifier;
    using Dictionary = AnalyticsCallbacks::Identifiers;
    using Accumulator = CommonSdk::DictionaryAccumulator<IdType, std::string>;

    struct Parts {
        std::shared_ptr<const AnalyticsSettings> settings;
        AnalyticsCallbacks::Getter<Dictionary> getOwn;   // the game's; may be none
        std::shared_ptr<CommonSdk::PlatformIdentifiersFactory> platform;
        std::shared_ptr<CommonSdk::FileSystemStorageDictionary> storage;
        std::shared_ptr<CommonSdk::IExecutor> executor;
    };
    explicit AnalyticsIdentifiers(const Parts& parts);
    ~AnalyticsIdentifiers();
    void Start();

    void AppInitialized() { isAppInitialized = true; }   // from now on the game's own count

    void SetIdentifier(IdType type, const std::optional<std::string>& id);
    template <class F>
    Accumulator::Token AddIdentifierProvider(F provide) {   // gives a dictionary, or a future of one
        const auto token = accumulator.AddProvider(std::move(provide));
        hasProviders = mayRefresh = mustRefresh = true;
        return token;
    }
    void RemoveIdentifierProvider(const Accumulator::Token& token);
    void RefreshIdentifiers() { mustRefresh |= mayRefresh; }
    void SetRestrictedDeviceId(const std::optional<std::string>& id);   // in place of all others

    std::optional<Identifier> GetDeviceId();
    std::optional<Identifier> GetUserId();
    std::optional<Identifier> GetAdvertisingId();
    std::optional<std::vector<Identifier>> GetIdentifiers();   // none until they were gathered once

    // What the game takes part in. These last from one start to the next.
    const std::optional<vn::analytics::event::UUID>& GetOptimizationEvaluationUuid() const { return optimizerUuid; }
    void SetOptimizationEvaluationUuid(const std::optional<vn::analytics::event::UUID>& uuid);
    const std::optional<std::string>& GetConfigFingerprint() const { return configFingerprint; }
    void SetConfigFingerprint(const std::optional<std::string>& fingerprint);

private:
    void ReadStored();
    void RefreshPlatform();
    void TryRefresh();
    void Rebuild(const Dictionary& gathered);
    std::optional<Identifier> Find(const AnalyticsSettings::IdTypes& precedence, const AnalyticsSettings::IdTypes& valid);

    const Parts parts;
    Accumulator accumulator;
    CommonSdk::Event<>::Token platformChanging = 0;

    Dictionary setIdentifiers;
    std::optional<Identifier> restrictedDeviceId;
    std::optional<Dictionary> identifiers;   // as they were last gathered
    bool isAppInitialized, mayRefresh;
    bool mustRefresh = false, hasProviders = false;

    std::optional<vn::analytics::event::UUID> optimizerUuid;
    std::optional<std::string> configFingerprint;
};

}  // namespace Vantor::AnalyticsSdk
