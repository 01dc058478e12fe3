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

// The game document that the backend sent last, and what was made of it.
struct GameConfigLoader::Taken {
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
        network->lambdaSought.Add(*this, [this] {
            if (Engine::Platform::IsNetworkReachable()) TryToGetConfiguration();
        });
        network->networkReachabilityChanged.Add(*this, [this](const auto&) { AskAgain(); });
    }
    DataFramework::Get<AWSCognitoLambda>()->configurationNeeded.Add(*this, [this] { AskAgain(); });
    StartRoutine(FetchOncePlayerIsLoaded());
}

void GameConfigLoader::OnUpdate() { secondsSinceLastUpdate += Engine::Clock::GetUnscaledDelta(); }

// After a start without a network.
void GameConfigLoader::AskAgain() {
    const bool isDue = !serverConfigurationsReceived && secondsSinceLastUpdate > minSecondsBetweenUpdates;
    if (isDue && IPlayerFacts::Get().IsLoaded() && Engine::Platform::IsNetworkReachable()) TryToGetConfiguration();
}

void GameConfigLoader::OnFocus(bool hasFocus) {
    const bool isDue = secondsSinceLastUpdate > minSecondsBetweenUpdates;
    if (hasFocus && isDue && !GameConfigBehaviour::blockConfigReload) TryToGetConfiguration();
}

Engine::Routine GameConfigLoader::FetchOncePlayerIsLoaded() {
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
    if (Engine::Guard([&] { Ask(onFinished); }, "when a configuration is asked for")) return;
    StartWaiting();
    Finish(ComposedErrorCode::GetConfigNotRecievedError(), onFinished);
}

void GameConfigLoader::GetConfigurationOfNewAccount() {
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
                 StartWaiting();
                 const bool isTaken = Engine::Guard([&] { OnGetConfigurationResult(reply); }, "in a new configuration");
                 Finish(isTaken ? ComposedErrorCode(0, LambdaErrorType::Unknown)
                                : ComposedErrorCode::GetConfigNotRecievedError(),
                        onFinished);
             },
         .onFailure =
             [self, this, onFinished](const ComposedErrorCode& failure) {
                 StartWaiting();
                 Engine::Guard([&] { OnGetConfigurationFailure(failure); }, "in the refusal of a configuration");
                 Finish(failure, onFinished);
             }});
}

void GameConfigLoader::StartWaiting() {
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
    TakeGameDocument(game != reply.end() ? *game : none);
    config->documentsReplaced();
    if (const auto levels = config->GetCommonLoggerData()) AddSdkLogLevels(*levels);

    CheckVersion(reply.value("updateInfo", Json()));
    configurationValueChanged();
    serverConfigurationsLoaded();
    serverConfigurationsReceived = true;
}

// It is large, and the same comes after each level: what is in place then stays. But a city may open today.
void GameConfigLoader::TakeGameDocument(const Json& document) {
    const auto before = config->GetGameConfiguration();
    if (taken && taken->made.lock().get() == before && taken->document == document) {
        return before->contentContainer->ClearCachedRunningCities();
    }
    config->UpdateGameConfiguration(document.is_null() ? std::string() : document.dump());
    taken = std::make_shared<Taken>(Taken{document, config->GetGameConfiguration()->weak_from_this()});
}

// Without a network nothing is known of versions; any other error tells.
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

    // Players from before the default tile set get it once.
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
