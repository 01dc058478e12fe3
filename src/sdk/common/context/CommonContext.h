#pragma once

#include "sdk/common/collections/DictionaryAccumulator.h"
#include "sdk/common/platform/PlatformIdentifiers.h"
#include "sdk/common/settings/CommonSettings.h"

namespace Vantor::CommonSdk {

enum class CommonContextKey {
    AppVersion,
    OsVersion,
    DeviceModel,
    Platform,
    Orbix,
    SocialId,
    DeviceId,
    CurrentLevel,
    Locale,
    Timezone,
    AnalyticsGameName,
    AnalyticsMarket,
    Store,
    PlayerId,
};
std::string Externalize(CommonContextKey key);   // for example "appVersion"
bool IsRequired(CommonContextKey key);

// Facts about the app, the device and the player that the SDKs attach to what they send. Each key has a value, or a
// function that GetContextFuture() calls each time. A new provider replaces the previous one for the same key.
class CommonContext {
public:
    using Values = std::map<std::string, Engine::Json>;

    struct Key : std::string {
        Key(CommonContextKey key) : std::string(Externalize(key)) {}
        Key(const std::string& key) : std::string(key) {}
        Key(const char* key) : std::string(key) {}
    };

    CommonContext(const CommonSettings& settings, const PlatformIdentifiersFactory& identifiers,
                  std::shared_ptr<IExecutor> executor);

    void SetFact(const Key& key, const Engine::Json& value);   // null removes the key
    void SetFact(const Key& key, std::function<Engine::Json()> getValue);   // an empty function removes the key

    // Adds a provider for several keys: a function that returns `Values`, or a future of them.
    template <class F>
    void AddProvider(F getValues) {
        accumulator.AddProvider(std::move(getValues));
        isAccumulated = true;
    }

    IFuture<Values> GetContextFuture();

private:
    const std::shared_ptr<IExecutor> executor;
    DictionaryAccumulator<std::string, Engine::Json> accumulator;
    Values values;
    std::map<std::string, std::function<Engine::Json()>> functions;
    bool isAccumulated = false;   // true if there is a provider for several keys
};

}  // namespace Vantor::CommonSdk
