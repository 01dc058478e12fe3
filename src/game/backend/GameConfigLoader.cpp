#include "game/backend/GameConfigLoader.h"

#include <cmath>
#include <string>
#include <string_view>
#include <utility>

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

// The configuration consists of several documents. Passes on their events, so that others only need to listen to this object. The
// main document isn't in this list, because OnGetConfigurationResult() reports its changes.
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

// Requests the game's configuration, such as prices and events, from the server. If the phone has no network, tries again later.
void GameConfigLoader::OnStart() {
    if (const auto network = DataFramework::Find<NetworkReachabilityChecker>()) {
        network->networkReachabilityChanged.Add(*this, [this](const auto&) { RetryIfDue(); });
        // This event is raised from time to time while the server doesn't answer. The game then requests the configuration only to
        // find out if the server answers again, so it doesn't matter whether the game already has a configuration.
        network->backendRetryDue.Add(*this, [this] {
            if (Engine::Platform::IsNetworkReachable()) TryToGetConfiguration();
        });
    }
    // The game can't call other functions of the server before it has the configuration.
    DataFramework::Get<AWSCognitoLambda>()->configurationNeeded.Add(*this, [this] { RetryIfDue(); });
    StartRoutine(FetchWhenPlayerIsLoaded());
}

double GameConfigLoader::GetSecondsSinceLastUpdate() const {
    const std::chrono::duration<double> passed = Engine::Clock::GetUtc() - lastUpdateAt;
    return std::abs(passed.count());   // the date may have been corrected meanwhile, even to an earlier one
}

// Requests the configuration if the backend hasn't sent one yet, for example because there was no network.
void GameConfigLoader::RetryIfDue() {
    const bool isDue = !serverConfigurationsReceived && GetSecondsSinceLastUpdate() > minSecondsBetweenUpdates;
    if (isDue && IPlayerFacts::Get().IsLoaded() && Engine::Platform::IsNetworkReachable()) TryToGetConfiguration();
}

// Requests the latest configuration when the player comes back to the game.
void GameConfigLoader::OnFocus(bool hasFocus) {
    if (!IPlayerFacts::Get().IsLoaded()) return;   // FetchWhenPlayerIsLoaded() will send the first request
    const bool isDue = GetSecondsSinceLastUpdate() > minSecondsBetweenUpdates;
    if (hasFocus && isDue && !GameConfigBehaviour::blockConfigReload) TryToGetConfiguration();
}

// Runs at the start of the game. Requests the game's configuration, such as prices and events, from the server. The request
// contains facts about the player, so it waits until the player's saved progress is loaded.
Engine::Routine GameConfigLoader::FetchWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return IPlayerFacts::Get().IsLoaded(); }};
    // Each player owns the default pictures for the tiles. They are saved in the player's progress, so this can't be done earlier.
    IPlayerFacts::Get().GiveDefaultTileSet(ContentContainer::defaultTileSetId);
    // The server can refuse an old version of the game until the player updates it. Without a network, its last answer counts.
    const bool isRefused = !Engine::Platform::IsNetworkReachable() && IPlayerFacts::Get().IsUpdateRequired();
    if (isRefused) SetVersionCheckResult(VersionStatus::Deprecated);
    PrepareStateForNewVersion();   // only does something at the first start after an update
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

// Requests the game's configuration, such as prices and events, from the server, and lets the game use it. The request also tells
// whether the player has reached the end of the game, and whether they are "ad-oriented": they have come from an ad campaign for
// people who like to watch ads.
void GameConfigLoader::SendRequest(const Handler& onFinished) {
    // The server only hears of ad-oriented players if the present configuration wants that (`useAdOrientedUA`). The player's A/B
    // tests can change this setting. IsTrue() means that one test that turns it on is enough, even if another one turns it off.
    const bool isAdOriented = IPlayerFacts::Get().IsAdOriented() &&
                              config->GetConfigValue(&ConfigurationDelta::useAdOrientedUA, IsTrue()).value_or(false);
    const auto self = Hold(this);   // this object must exist until the server answers
    const auto onResult = [self, this, onFinished](const Json& reply) {
        EndRequest();
        const bool isApplied = Engine::Guard([&] { OnGetConfigurationResult(reply); }, "while applying a configuration");
        const ComposedErrorCode noError(0, LambdaErrorType::Unknown);
        Finish(isApplied ? noError : ComposedErrorCode::GetConfigNotReceivedError(), onFinished);
    };
    const auto onFailure = [self, this, onFinished](const ComposedErrorCode& failure) {
        EndRequest();
        Engine::Guard([&] { OnGetConfigurationFailure(failure); }, "after a failed configuration request");
        Finish(failure, onFinished);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetConfigurationAsync(IPlayerFacts::Get().IsAtEndOfCurrentContent(), isAdOriented,
                                                                  {.onResult = onResult, .onFailure = onFailure});
}

void GameConfigLoader::EndRequest() {
    gettingConfiguration = false;
    lastUpdateAt = Engine::Clock::GetUtc();
}

// The server has sent the configuration, which consists of several documents, for example about ads, and about the game itself.
// Lets the game use them. The answer also tells whether the player must update the game.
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
    // The configuration can also say how much the publisher's libraries (SDKs) write into the log.
    if (const auto levels = config->GetCommonLoggerData()) AddSdkLogLevels(*levels);

    CheckIfUpdateIsRequired(reply.value("updateInfo", Json()));
    configurationValueChanged();
    serverConfigurationsLoaded();
    // Set this after the events above. LuckyStreakManager listens to them, and starts no lucky streak while this is false. So none
    // starts while the game is still loading.
    serverConfigurationsReceived = true;
}

// The server has sent the game's configuration, which contains the cities, prices and events. Lets the game use it. If `document`
// is null, the game uses the configuration that is built into it.
void GameConfigLoader::ApplyGameDocument(const Json& document) {
    if (IsInUse(document)) {
        // The server often sends the same document again. Then the game only checks if a new city has opened in the meantime.
        return config->GetGameConfiguration()->contentContainer->ClearCachedRunningCities();
    }
    config->UpdateGameConfiguration(document.is_null() ? std::string() : document.dump());
    applied = std::make_shared<AppliedDocument>(AppliedDocument{document, config->GetGameConfiguration()->weak_from_this()});
}

// Returns true if the game's present configuration was created from this document.
bool GameConfigLoader::IsInUse(const Json& document) const {
    if (!applied) return false;   // the server hasn't sent a document since the start of the game
    // If the game has replaced its configuration, but an exception came before the end of ApplyGameDocument(), then `applied` is
    // still the document before that.
    const bool isOutdated = applied->configuration.lock().get() != config->GetGameConfiguration();
    return !isOutdated && applied->document == document;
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

// Called at each start. If the player has installed another version of the game since the last start, prepares their state for it.
void GameConfigLoader::PrepareStateForNewVersion() {
    constexpr const char* lastSavedVersionPref = "Version";
    const std::string lastVersion = Engine::Preferences::GetText(lastSavedVersionPref);   // empty at the first start
    const std::string version = Engine::Platform::GetAppVersion();
    if (lastVersion == version) return;

    if (!lastVersion.empty()) {
        Engine::Log::Info("App updated from version {} to {}. Clearing cached data.", lastVersion, version);
    }
    Engine::Preferences::SetText(lastSavedVersionPref, version);

    // Players can choose a tile set, the pictures on the tiles. A choice from a version before 14.3.0 isn't kept.
    const auto last = Version::Parse(lastVersion);
    const bool isRealVersion = last && last->HasThreeParts();   // the game's versions look like "14.2.9"
    const bool hasOldChoice = isRealVersion && *last < *Version::Parse("14.3.0");
    if (hasOldChoice) IPlayerFacts::Get().ResetSelectedTileSet();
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
