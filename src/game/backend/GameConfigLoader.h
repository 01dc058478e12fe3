#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/scene/Component.h"
#include "game/backend/ComposedErrorCode.h"

namespace Corvex {

class GameConfigBehaviour;

// Asks the backend for the documents, when the player's state is there and whenever he comes back, and gives each to its
// holder. The answer also tells whether this version of the game may still be played.
class GameConfigLoader : public Engine::Component {
public:
    enum class VersionStatus { Running, RunningButNewVersionAvailable, Deprecated, NotLiveYet, Maintenance = 21 };

    // One request at a time: while one runs, nothing happens and nobody is called. The handler learns whether it
    // succeeded.
    void TryToGetConfiguration(std::function<void(bool succeeded)> onFinished = {});
    void GetConfigurationOfNewAccount();   // after the present one, which may still speak of the old account
    bool IsGettingConfiguration() const { return gettingConfiguration; }
    double GetSecondsSinceLastUpdate() const { return secondsSinceLastUpdate; }

    VersionStatus GetStatus() const { return status; }
    void SetVersionCheckResult(VersionStatus newStatus);
    bool GetServerConfigurationsReceived() const { return serverConfigurationsReceived; }
    ComposedErrorCode GetServerConfigurationErrorCode() const;   // of the last request

    Engine::Event<> getConfigurationBegan;

    // In this order, once all documents are in place.
    Engine::Event<> versionCheckFinished;
    Engine::Event<> configurationValueChanged;
    Engine::Event<> serverConfigurationsLoaded;
    Engine::Event<> getConfigurationEnded;   // however it ended

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnFocus(bool hasFocus) override;

private:
    static constexpr double minSecondsBetweenUpdates = 5;

    using Handler = std::function<void(bool succeeded)>;

    Engine::Routine FetchOncePlayerIsLoaded();   // what is saved of versions counts from then on
    void AskAgain();
    void Ask(const Handler& onFinished);
    void StartWaiting();   // for the next request
    void OnGetConfigurationResult(const Engine::Json& reply);
    void TakeGameDocument(const Engine::Json& document);
    void OnGetConfigurationFailure(const ComposedErrorCode& failure);
    void Finish(const ComposedErrorCode& error, const Handler& onFinished);

    void CheckVersion();                                         // whether the game was updated
    void CheckVersion(const Engine::Json& possibleUpdateError);   // whether it has to be
    VersionStatus ReadVersionStatus(const Engine::Json& possibleUpdateError) const;

    Engine::Handle<GameConfigBehaviour> config;
    struct Taken;
    std::shared_ptr<const Taken> taken;
    bool gettingConfiguration = false;
    bool isOutdated = false;   // already before it comes
    double secondsSinceLastUpdate = 0;
    VersionStatus status = VersionStatus::Running;
    bool serverConfigurationsReceived = false;
    std::optional<ComposedErrorCode> serverConfigurationErrorCode;
};

}  // namespace Corvex
