#include "game/backend/GameConfigLoader.h"

#include <string>
#include <string_view>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/config/segmentation/Ranges.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/SdkStart.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using Engine::Json;
using Extension::JsonDataExtension;

REGISTER_COMPONENT(GameConfigLoader)

// The last game configuration from the backend, and the object that was made of it.
struct GameConfigLoader::AppliedDocument {
    Json document;
    std::weak_ptr<GameConfigurationWrapper> made;
};

void GameConfigLoader::OnCreate() {
    config = DataFramework::Get<GameConfigBehaviour>();
    const auto relay = [this](auto& holder) {
        holder.configurationChanged.Add([this] { configurationValueChanged(); });
    };
    relay(config->GetAdsConfiguration());
    relay(config->GetExperimentConfiguration());
    relay(config->GetLocalNotificationConfiguration());
    relay(config->GetTileSetEventConfiguration());
}

void GameConfigLoader::OnStart() {
    if (const auto network = DataFramework::Find<NetworkReachabilityChecker>()) {
        network->backendRetryDue.Add(*this, [this] {
            if (Engine::Platform::IsNetworkReachable()) TryToGetConfiguration();
        });
        network->networkReachabilityChanged.Add(*this, [this](const auto&) { RetryIfDue(); });
    }
    DataFramework::Get<AWSCognitoLambda>()->configurationNeeded.Add(*this, [this] { RetryIfDue(); });
    StartRoutine(FetchWhenPlayerIsLoaded());
}

void GameConfigLoader::OnUpdate() { secondsSinceLastUpdate += Engine::Clock::GetUnscaledDelta(); }

// Requests the configuration if the backend hasn't sent one yet, for example because there was no network.
void GameConfigLoader::RetryIfDue() {
    const bool isDue = !serverConfigurationsReceived && secondsSinceLastUpdate > minSecondsBetweenUpdates;
    if (isDue && IPlayerFacts::Get().IsLoaded() && Engine::Platform::IsNetworkReachable()) TryToGetConfiguration();
}

void GameConfigLoader::OnFocus(bool hasFocus) {
    const bool isDue = secondsSinceLastUpdate > minSecondsBetweenUpdates;
    if (hasFocus && isDue && !GameConfigBehaviour::blockConfigReload) TryToGetConfiguration();
}

Engine::Routine GameConfigLoader::FetchWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return IPlayerFacts::Get().IsLoaded(); }};
    IPlayerFacts::Get().GiveDefaultTileSet(ContentContainer::defaultTileSetId);
    const bool isDeprecated = !Engine::Platform::IsNetworkReachable() && IPlayerFacts::Get().IsUpdateRequired();
    if (isDeprecated) SetVersionCheckResult(VersionStatus::Deprecated);
    CheckVersion();
    TryToGetConfiguration();
}

void GameConfigLoader::TryToGetConfiguration(Handler onFinished) {
    if (gettingConfiguration) return;
    gettingConfiguration = true;
    if (Engine::Guard([&] { Ask(onFinished); }, "while requesting the configuration")) return;
    EndRequest();
    Finish(ComposedErrorCode::GetConfigNotRecievedError(), onFinished);
}

void GameConfigLoader::RequestConfigurationForNewAccount() {
    isOutdated = gettingConfiguration;
    TryToGetConfiguration();
}

void GameConfigLoader::Ask(const Handler& onFinished) {
    const bool isAdOriented = IPlayerFacts::Get().IsAdOriented() &&
                              config->GetConfigValue(&ConfigurationDelta::useAdOrientedUA, IsTrue()).value_or(false);
    const auto self = Hold(this);
    getConfigurationBegan();
    DataFramework::Get<AWSCognitoLambda>()->GetConfigurationAsync(
        IPlayerFacts::Get().IsAtEndOfCurrentContent(), isAdOriented,
        {.onResult =
             [self, this, onFinished](const Json& reply) {
                 EndRequest();
                 const bool isApplied = Engine::Guard([&] { OnGetConfigurationResult(reply); }, "while applying a configuration");
                 Finish(isApplied ? ComposedErrorCode(0, LambdaErrorType::Unknown)
                                : ComposedErrorCode::GetConfigNotRecievedError(),
                        onFinished);
             },
         .onFailure =
             [self, this, onFinished](const ComposedErrorCode& failure) {
                 EndRequest();
                 Engine::Guard([&] { OnGetConfigurationFailure(failure); }, "after a failed configuration request");
                 Finish(failure, onFinished);
             }});
}

void GameConfigLoader::EndRequest() {
    gettingConfiguration = false;
    secondsSinceLastUpdate = 0;
}

void GameConfigLoader::OnGetConfigurationResult(const Json& reply) {
    Engine::CheckType(reply, Json::value_t::object);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireConfigurationReceived();

    const auto getSection = [&](const char* key) { return reply.contains(key) ? reply[key].dump() : std::string(); };
    config->GetAdsConfiguration().UpdateContent(getSection("adsConfiguration"));
    config->GetExperimentConfiguration().UpdateContent(getSection("experimentConfiguration"));
    config->GetLocalNotificationConfiguration().UpdateContent(getSection("localNotificationConfiguration"));
    config->GetTileSetEventConfiguration().UpdateContent(getSection("tileSetEventConfiguration"));
    static const Json none;
    const auto game = reply.find("gameConfiguration");
    ApplyGameDocument(game != reply.end() ? *game : none);
    config->documentsReplaced();
    if (const auto levels = config->GetCommonLoggerData()) AddSdkLogLevels(*levels);

    CheckVersion(reply.value("updateInfo", Json()));
    configurationValueChanged();
    serverConfigurationsLoaded();
    serverConfigurationsReceived = true;
}

// Applies the game's configuration, unless it is the same as before. In that case, only clears the cached list of open cities,
// because a city may have opened since the last request.
void GameConfigLoader::ApplyGameDocument(const Json& document) {
    const auto before = config->GetGameConfiguration();
    if (applied && applied->made.lock().get() == before && applied->document == document) {
        return before->contentContainer->ClearCachedRunningCities();
    }
    config->UpdateGameConfiguration(document.is_null() ? std::string() : document.dump());
    applied = std::make_shared<AppliedDocument>(AppliedDocument{document, config->GetGameConfiguration()->weak_from_this()});
}

// Checks if the backend has refused the request because the game must be updated. Ignores connection errors.
void GameConfigLoader::OnGetConfigurationFailure(const ComposedErrorCode& failure) {
    if (failure.errorType != LambdaErrorType::Error) return;
    const Json& error = failure.originJsonData;
    if (JsonDataExtension::GetStringValue(error, "errorType") != "no Internet Connection Error") CheckVersion(error);
}

void GameConfigLoader::Finish(const ComposedErrorCode& error, const Handler& onFinished) {
    serverConfigurationErrorCode = error;
    getConfigurationEnded();
    if (onFinished) onFinished(error.errorType == LambdaErrorType::Unknown);
    if (std::exchange(isOutdated, false)) TryToGetConfiguration();
}

ComposedErrorCode GameConfigLoader::GetServerConfigurationErrorCode() const {
    return serverConfigurationErrorCode.value_or(ComposedErrorCode::GetConfigNotRecievedError());
}

void GameConfigLoader::SetVersionCheckResult(VersionStatus newStatus) {
    IPlayerFacts::Get().SetUpdateRequired(newStatus == VersionStatus::Deprecated);
    status = newStatus;
    versionCheckFinished();
}

void GameConfigLoader::CheckVersion() {
    constexpr const char* lastSavedVersionPref = "Version";
    const std::string lastVersion = Engine::Preferences::GetText(lastSavedVersionPref);
    const std::string version = Engine::Platform::GetAppVersion();
    if (lastVersion == version) return;

    if (!lastVersion.empty()) {
        Engine::Log::Info("App updated from version {} to {}. Clearing cached data.", lastVersion, version);
    }
    Engine::Preferences::SetText(lastSavedVersionPref, version);

    // Players who update from a version before 14.3.0 get the default tile set.
    const auto last = Version::Parse(lastVersion);
    if (last && last->HasThreeParts() && *last < *Version::Parse("14.3.0")) IPlayerFacts::Get().ResetSelectedTileSet();
}

void GameConfigLoader::CheckVersion(const Json& possibleUpdateError) {
    SetVersionCheckResult(ReadVersionStatus(possibleUpdateError));
}

GameConfigLoader::VersionStatus GameConfigLoader::ReadVersionStatus(const Json& possibleUpdateError) const {
    static constexpr std::pair<std::string_view, VersionStatus> messages[] = {
        {"Update required", VersionStatus::Deprecated},
        {"Update recommended", VersionStatus::RunningButNewVersionAvailable},
        {"Not live yet", VersionStatus::NotLiveYet},
        {"Maintenance", VersionStatus::Maintenance},
    };
    if (JsonDataExtension::GetStringValue(possibleUpdateError, "name") != "update Version Error") {
        return VersionStatus::Running;
    }
    const std::string message = JsonDataExtension::GetStringValue(possibleUpdateError, "message").value_or("");
    for (auto& [text, meaning] : messages) {
        if (message == text) return meaning;
    }
    Engine::Log::Warning("Received unhandled status: {}", message);
    const bool isProduction = CredentialsObject::GetData().IsProduction();
    return isProduction ? VersionStatus::Deprecated : VersionStatus::Running;
}

}  // namespace Corvex
