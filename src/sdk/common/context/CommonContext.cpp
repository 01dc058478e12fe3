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

// Collects what is known at the start about the game and the phone. The SDKs attach these facts to what they send to their
// services.
CommonContext::CommonContext(const CommonSettings& settings, const PlatformIdentifiersFactory& identifiers,
                             std::shared_ptr<IExecutor> newExecutor)
    : executor(std::move(newExecutor)),
      accumulator(executor, DictionaryAccumulatorValidationLogger<std::string, Engine::Json>("CommonContext",
                                                                                             LogLevel::Error, log)) {
    using enum CommonContextKey;
    // SetFact() stores facts in `values`. `accumulator` merges them with the facts that AddProvider() gets from others, and logs an
    // error if a required fact is missing.
    accumulator.AddProvider([this] { return values; });
    accumulator.AddDictionaryValidator(FindMissing);

    const auto addText = [this](CommonContextKey key, const std::string& text) {
        if (!text.empty()) SetFact(key, text);
    };
    SetFact(Locale, settings.GetApplicationLocale());
    SetFact(Timezone,
            [settings] { return std::chrono::duration_cast<std::chrono::seconds>(settings.GetTimezoneOffset()).count(); });
    addText(AppVersion, settings.applicationVersion);
    addText(Platform, settings.deviceFamily);
    addText(DeviceModel, settings.deviceModel);
    addText(OsVersion, settings.osVersion);
    addText(AnalyticsGameName, settings.analyticsGameName);
    if (const auto& market = settings.GetAnalyticsMarket()) {
        SetFact(AnalyticsMarket, Engine::ToName(*market));
        SetFact(Store, GetStore(*market));
    }
    addText(DeviceId, identifiers.GetDeviceId().GetId().value_or(""));
    if (!settings.facebookId.empty()) SetFact(SocialId, "fb" + settings.facebookId);
}

// Sets a fact about the game, the phone or the player, for example its version. Facts that change by themselves have a function
// instead of a value, and a value replaces this function. Null removes the fact.
void CommonContext::SetFact(const Key& key, const Engine::Json& value) {
    functions.erase(key);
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
