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

// The last document with the game's configuration from the backend, and the object that was created from it.
struct GameConfigLoader::AppliedDocument {
    Json document;
    std::weak_ptr<GameConfigurationWrapper> configuration;
};

// Passes on the changes of each part of the configuration, so that others only need one event.
void GameConfigLoader::OnCreate() {
    config = DataFramework::Get<GameConfigBehaviour>();
    const auto reportChangesOf = [this](auto& part) {
        part.configurationChanged.Add([this] { configurationValueChanged(); });
    };
    reportChangesOf(config->GetAdsConfiguration());
    reportChangesOf(config->GetExperimentConfiguration());
    reportChangesOf(config->GetLocalNotificationConfiguration());
    reportChangesOf(config->GetTileSetEventConfiguration());
}

// Requests the configuration as soon as possible. If there was no network, tries again when that may have changed, or when another
// call needs the configuration.
void GameConfigLoader::OnStart() {
    if (const auto network = DataFramework::Find<NetworkReachabilityChecker>()) {
        // While the backend can't be reached, this event is raised from time to time. Any request can find out whether the backend
        // answers again, so request the configuration, even if there already is one.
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

// Requests the configuration at the start of the game. The request contains facts about the player, so it waits until their state
// is loaded.
Engine::Routine GameConfigLoader::FetchWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return IPlayerFacts::Get().IsLoaded(); }};
    IPlayerFacts::Get().GiveDefaultTileSet(ContentContainer::defaultTileSetId);   // has no effect before the state is loaded
    // With a network, the backend tells whether the game must be updated. Without one, its last answer still counts.
    const bool isDeprecated = !Engine::Platform::IsNetworkReachable() && IPlayerFacts::Get().IsUpdateRequired();
    if (isDeprecated) SetVersionCheckResult(VersionStatus::Deprecated);
    HandleGameUpdate();
    TryToGetConfiguration();
}

// Requests the configuration, and calls `onFinished` at the end, even if the request can't be sent. Does nothing if another request
// is running.
void GameConfigLoader::TryToGetConfiguration(Handler onFinished) {
    if (gettingConfiguration) return;
    gettingConfiguration = true;
    const bool isSent = Engine::Guard([&] { SendRequest(onFinished); }, "while requesting the configuration");
    if (isSent) return;
    EndRequest();
    Finish(ComposedErrorCode::GetConfigNotReceivedError(), onFinished);
}

void GameConfigLoader::RequestConfigurationForNewAccount() {
    mustRepeatRequest = gettingConfiguration;
    TryToGetConfiguration();
}

// Sends the request for the configuration, and applies the answer. "Ad-oriented" players have come from an ad campaign for people
// who like to watch ads.
void GameConfigLoader::SendRequest(const Handler& onFinished) {
    // IsTrue() makes GetConfigValue() look for an experiment that turns this on, even if an earlier one turns it off.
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
                 const ComposedErrorCode noError(0, LambdaErrorType::Unknown);
                 Finish(isApplied ? noError : ComposedErrorCode::GetConfigNotReceivedError(), onFinished);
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

// Replaces all parts of the configuration by those in the backend's answer. The answer also tells whether the game must be updated.
void GameConfigLoader::OnGetConfigurationResult(const Json& reply) {
    Engine::CheckType(reply, Json::value_t::object);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireConfigurationReceived();

    const auto getSection = [&](const char* key) { return reply.contains(key) ? reply[key].dump() : std::string(); };
    config->GetAdsConfiguration().UpdateContent(getSection("adsConfiguration"));
    config->GetExperimentConfiguration().UpdateContent(getSection("experimentConfiguration"));
    config->GetLocalNotificationConfiguration().UpdateContent(getSection("localNotificationConfiguration"));
    config->GetTileSetEventConfiguration().UpdateContent(getSection("tileSetEventConfiguration"));
    static const Json null;   // lets ApplyGameDocument() use the configuration that is built into the game
    const auto game = reply.find("gameConfiguration");
    ApplyGameDocument(game != reply.end() ? *game : null);
    config->documentsReplaced();   // the events in the calendar are planned again, before anything else uses them
    if (const auto levels = config->GetCommonLoggerData()) AddSdkLogLevels(*levels);

    CheckIfUpdateIsRequired(reply.value("updateInfo", Json()));
    configurationValueChanged();    // some part may have changed
    serverConfigurationsLoaded();   // all parts are up to date
    // Set this after the events above. LuckyStreakManager listens to them, and while this is false, it starts no lucky streak. So
    // none starts while the game is loading.
    serverConfigurationsReceived = true;
}

// Applies the game's configuration from the backend. If `document` is null, the game uses its built-in configuration.
void GameConfigLoader::ApplyGameDocument(const Json& document) {
    const auto current = config->GetGameConfiguration();
    // `applied` is the last document that was applied completely. If a later update has failed halfway, the game no longer uses it.
    const bool isInUse = applied && applied->configuration.lock().get() == current;
    if (isInUse && applied->document == document) {
        // Nothing has changed, but a city may have opened in the meantime.
        return current->contentContainer->ClearCachedRunningCities();
    }
    config->UpdateGameConfiguration(document.is_null() ? std::string() : document.dump());
    applied = std::make_shared<AppliedDocument>(AppliedDocument{document, config->GetGameConfiguration()->weak_from_this()});
}

// Checks if the backend has refused the request because the game must be updated. Ignores connection errors.
void GameConfigLoader::OnGetConfigurationFailure(const ComposedErrorCode& failure) {
    if (failure.errorType != LambdaErrorType::Error) return;
    const Json& error = failure.originJsonData;
    if (JsonDataExtension::GetStringValue(error, "errorType") != "no Internet Connection Error") CheckIfUpdateIsRequired(error);
}

// Reports the end of a request. If the player has changed their account meanwhile, requests the configuration again.
void GameConfigLoader::Finish(const ComposedErrorCode& error, const Handler& onFinished) {
    serverConfigurationErrorCode = error;
    getConfigurationEnded();
    const bool hasSucceeded = error.errorType == LambdaErrorType::Unknown;   // "unknown" means that there is no error
    if (onFinished) onFinished(hasSucceeded);
    const bool mustRepeat = std::exchange(mustRepeatRequest, false);
    if (mustRepeat) TryToGetConfiguration();
}

ComposedErrorCode GameConfigLoader::GetServerConfigurationErrorCode() const {
    return serverConfigurationErrorCode.value_or(ComposedErrorCode::GetConfigNotReceivedError());
}

void GameConfigLoader::SetVersionCheckResult(VersionStatus newStatus) {
    IPlayerFacts::Get().SetUpdateRequired(newStatus == VersionStatus::Deprecated);
    status = newStatus;
    versionCheckFinished();
}

// Runs at each start, and notices if the game was updated since the last one. Only one thing is cleared then: players who update
// from a version before 14.3.0 get the default tile set again.
void GameConfigLoader::HandleGameUpdate() {
    constexpr const char* lastSavedVersionPref = "Version";
    const std::string lastVersion = Engine::Preferences::GetText(lastSavedVersionPref);   // empty at the first start
    const std::string version = Engine::Platform::GetAppVersion();
    if (lastVersion == version) return;

    if (!lastVersion.empty()) {
        Engine::Log::Info("App updated from version {} to {}. Clearing cached data.", lastVersion, version);
    }
    Engine::Preferences::SetText(lastSavedVersionPref, version);

    const auto last = Version::Parse(lastVersion);
    const bool isRealVersion = last && last->HasThreeParts();   // the game's versions look like "14.2.9"
    if (isRealVersion && *last < *Version::Parse("14.3.0")) IPlayerFacts::Get().ResetSelectedTileSet();
}

void GameConfigLoader::CheckIfUpdateIsRequired(const Json& possibleUpdateError) {
    SetVersionCheckResult(ReadVersionStatus(possibleUpdateError));
}

// Reads what the backend says about this version of the game, for example that the player must update. If the backend says
// nothing, all is well.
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
    for (auto& [text, versionStatus] : messages) {
        if (message == text) return versionStatus;
    }
    Engine::Log::Warning("Received unhandled status: {}", message);
    // A version that doesn't know the message counts as too old, so players must update. Developers can go on.
    const bool isReleasedGame = CredentialsObject::GetData().IsProduction();
    return isReleasedGame ? VersionStatus::Deprecated : VersionStatus::Running;
}

}  // namespace Corvex
