#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/scene/Component.h"
#include "game/backend/ComposedErrorCode.h"

namespace Corvex {

class GameConfigBehaviour;

// Requests the configuration from the backend, after the player's state was loaded and whenever the game comes back to the
// foreground. The answer also tells whether this version of the game can still be played.
class GameConfigLoader : public Engine::Component {
public:
    enum class VersionStatus { Running, RunningButNewVersionAvailable, Deprecated, NotLiveYet, Maintenance = 21 };

    // If a request is already running, this does nothing, and onFinished isn't called.
    void TryToGetConfiguration(std::function<void(bool succeeded)> onFinished = {});
    void RequestConfigurationForNewAccount();   // if a request for the old account is running, sends another one afterwards
    bool IsGettingConfiguration() const { return gettingConfiguration; }
    double GetSecondsSinceLastUpdate() const;   // also counts the time in which the game was in the background

    VersionStatus GetStatus() const { return status; }
    void SetVersionCheckResult(VersionStatus newStatus);
    bool GetServerConfigurationsReceived() const { return serverConfigurationsReceived; }
    ComposedErrorCode GetServerConfigurationErrorCode() const;   // the error of the last request

    // These events are raised in this order, after all parts of the configuration have been replaced.
    Engine::Event<> versionCheckFinished;
    Engine::Event<> configurationValueChanged;
    Engine::Event<> serverConfigurationsLoaded;
    Engine::Event<> getConfigurationEnded;   // raised even if the request has failed

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFocus(bool hasFocus) override;

private:
    static constexpr double minSecondsBetweenUpdates = 5;

    using Handler = std::function<void(bool succeeded)>;

    Engine::Routine FetchWhenPlayerIsLoaded();
    void RetryIfDue();
    void SendRequest(const Handler& onFinished);
    void EndRequest();
    void OnGetConfigurationResult(const Engine::Json& reply);
    void ApplyGameDocument(const Engine::Json& document);
    bool IsInUse(const Engine::Json& document) const;
    void OnGetConfigurationFailure(const ComposedErrorCode& failure);
    void Finish(const ComposedErrorCode& error, const Handler& onFinished);

    void PrepareStateForNewVersion();   // does something only at the first start of another version
    void CheckIfUpdateIsRequired(const Engine::Json& possibleUpdateError);
    VersionStatus ReadVersionStatus(const Engine::Json& possibleUpdateError) const;

    Engine::Handle<GameConfigBehaviour> config;
    struct AppliedDocument;
    std::shared_ptr<const AppliedDocument> applied;
    bool gettingConfiguration = false;
    bool mustRepeatRequest = false;   // because the running request is for an old account
    Engine::UtcTime lastUpdateAt = Engine::Clock::GetUtc();
    VersionStatus status = VersionStatus::Running;
    bool serverConfigurationsReceived = false;
    std::optional<ComposedErrorCode> serverConfigurationErrorCode;
};

}  // namespace Corvex
