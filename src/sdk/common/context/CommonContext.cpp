#include "sdk/common/context/CommonContext.h"

#include <nlohmann/json.hpp>

#include "engine/core/Enum.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Collections.DictionaryAccumulatorValidationLogger");

// Returns the name that the publisher's services use for an app store, for example "amazon".
std::string GetStore(AnalyticsMarket market) {
    if (market == AnalyticsMarket::Google) return "android";
    if (market == AnalyticsMarket::Apple) return "ios";
    std::string name = Engine::ToName(market);
    name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}

// Returns an error for each fact that the publisher's services require, but that is unknown.
std::vector<DictionaryAccumulatorError<std::string, Engine::Json>> FindMissing(const CommonContext::Values& context) {
    std::vector<DictionaryAccumulatorError<std::string, Engine::Json>> errors;
    for (auto& [key, name] : Engine::GetEnumNames<CommonContextKey>()) {
        const auto found = context.find(Externalize(key));
        const bool isKnown = found != context.end() && !found->second.is_null();
        if (isKnown || !IsRequired(key)) continue;
        errors.push_back({.key = Externalize(key), .error = "Missing required context key", .logLevel = LogLevel::Error});
    }
    return errors;
}

}  // namespace

std::string Externalize(CommonContextKey key) {
    std::string name = Engine::ToName(key);
    name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}

bool IsRequired(CommonContextKey key) {
    return key != CommonContextKey::SocialId && key != CommonContextKey::AnalyticsGameName &&
           key != CommonContextKey::AnalyticsMarket && key != CommonContextKey::PlayerId;
}

// When the SDKs send something to the publisher's services, they add facts about the game and the phone. This constructor collects
// the facts that are known at the start.
CommonContext::CommonContext(const CommonSettings& settings, const PlatformIdentifiersFactory& identifiers,
                             std::shared_ptr<IExecutor> newExecutor)
    : executor(std::move(newExecutor)),
      accumulator(executor, DictionaryAccumulatorValidationLogger<std::string, Engine::Json>("CommonContext",
                                                                                             LogLevel::Error, log)) {
    using enum CommonContextKey;
    const auto setIfKnown = [this](CommonContextKey key, const std::string& text) {
        if (!text.empty()) SetFact(key, text);
    };
    SetFact(Locale, settings.GetApplicationLocale());
    // A function, because the player can travel to another time zone while the game runs.
    SetFact(Timezone,
            [settings] { return std::chrono::duration_cast<std::chrono::seconds>(settings.GetTimezoneOffset()).count(); });
    setIfKnown(AppVersion, settings.applicationVersion);
    setIfKnown(Platform, settings.deviceFamily);
    setIfKnown(DeviceModel, settings.deviceModel);
    setIfKnown(OsVersion, settings.osVersion);
    setIfKnown(AnalyticsGameName, settings.analyticsGameName);
    if (const auto& market = settings.GetAnalyticsMarket()) {
        SetFact(AnalyticsMarket, Engine::ToName(*market));
        SetFact(Store, GetStore(*market));
    }
    setIfKnown(DeviceId, identifiers.GetDeviceId().GetId().value_or(""));
    if (!settings.facebookId.empty()) SetFact(SocialId, "fb" + settings.facebookId);

    // Other parts of the program can add functions that return more facts. Then `accumulator` merges those with the facts above,
    // which are in `values`, and logs an error if a required fact is missing.
    accumulator.AddProvider([this] { return values; });
    accumulator.AddDictionaryValidator(FindMissing);
}

// Sets a fact about the game, the phone or the player, for example the version of the game. The SDKs add these facts to what they
// send to the publisher's services. Null removes the fact.
void CommonContext::SetFact(const Key& key, const Engine::Json& value) {
    functions.erase(key);   // a fact that changes by itself has a function, which would replace the new value
    if (value.is_null()) {
        values.erase(key);
    } else {
        values[key] = value;
    }
}

void CommonContext::SetFact(const Key& key, std::function<Engine::Json()> getValue) {
    SetFact(key, Engine::Json());
    if (getValue) functions[key] = std::move(getValue);
}

IFuture<CommonContext::Values> CommonContext::GetContextFuture() {
    for (auto& [key, getValue] : functions) values[key] = getValue();
    return isAccumulated ? accumulator.AccumulateFuture(true) : ExecutorExtensions::CompletedFuture(*executor, values);
}

}  // namespace Vantor::CommonSdk
