#pragma once

#include <functional>
#include <optional>

#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "game/backend/ComposedErrorCode.h"

namespace Corvex {

class GameConfigBehaviour;

// Asks the backend for the documents and gives each to its holder. The answer also tells whether this version of the
// game may still be played.
class GameConfigLoader {
public:
    enum class VersionStatus { Running, RunningButNewVersionAvailable, Deprecated, NotLiveYet, Maintenance = 21 };

    explicit GameConfigLoader(GameConfigBehaviour& config);

    void OnPlayerLoaded();   // what is saved of versions counts from now on, and the first request is sent

    // One request at a time: while one runs, nothing happens and nobody is called. The handler learns whether it
    // succeeded.
    void TryToGetConfiguration(std::function<void(bool succeeded)> onFinished = {});
    bool IsGettingConfiguration() const { return gettingConfiguration; }
    double GetSecondsSinceLastUpdate() const { return secondsSinceLastUpdate; }
    void Update(double seconds) { secondsSinceLastUpdate += seconds; }

    VersionStatus GetStatus() const { return status; }
    void SetVersionCheckResult(VersionStatus newStatus);
    bool GetServerConfigurationsReceived() const { return serverConfigurationsReceived; }
    ComposedErrorCode GetServerConfigurationErrorCode() const;   // of the last request

    // In this order, once all documents are in place.
    Engine::Event<> versionCheckFinished;
    Engine::Event<> configurationValueChanged;
    Engine::Event<> serverConfigurationsLoaded;
    Engine::Event<> getConfigurationEnded;   // however it ended

private:
    using Handler = std::function<void(bool succeeded)>;

    void StartWaiting();   // for the next request
    void OnGetConfigurationResult(const Engine::Json& reply);
    void OnGetConfigurationError(const Engine::Json& error);
    void Finish(const ComposedErrorCode& error, const Handler& onFinished);

    void CheckVersion();                                         // whether the game was updated
    void CheckVersion(const Engine::Json& possibleUpdateError);   // whether it has to be
    VersionStatus ReadVersionStatus(const Engine::Json& possibleUpdateError) const;

    GameConfigBehaviour& config;
    bool gettingConfiguration = false;
    double secondsSinceLastUpdate = 0;
    VersionStatus status = VersionStatus::Running;
    bool serverConfigurationsReceived = false;
    std::optional<ComposedErrorCode> serverConfigurationErrorCode;
};

}  // namespace Corvex
