#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/foundation/logging/Assert.h"
#include "sdk/common/AnalyticsMarket.h"

namespace Corvex {

// The hub. Holds the managers, which exist until the game quits, and starts the services. The hub is created from its
// template on first use, and is kept across scenes.
//
//     DataFramework::Get<UserDataBehaviour>()->SaveNow();
//
// Managers are found by their type, or by an interface that they implement. Use an interface if the manager is in a
// higher layer, whose headers you can't include.
class DataFramework : public Engine::Component {
public:
    // Logs a warning and returns null if the manager is missing.
    template <class T>
    static Engine::Handle<T> Get() {
        GetInstance();   // creates the hub if necessary
        const Engine::Handle<T> manager = Find<T>();
        if (!isQuitting) Assertions::Assert::IsNotNull(manager, Engine::DemangleTypeName(typeid(T)));
        return manager;
    }

    // Returns the manager of type T, such as UserDataBehaviour, which has the player's data. Managers are components of the hub,
    // and exist only once. Unlike Get(), this function doesn't create the hub if there is none yet, but returns null. It also works
    // while the game is quitting, because managers need each other to save the player's data.
    template <class T>
    static Engine::Handle<T> Find() {
        static Engine::Handle<T> manager;   // remembers the result; becomes null when the manager is destroyed
        if (!instance) return nullptr;
        if (!manager) manager = instance->GetComponentInChildren<T>(/*withInactive=*/true);
        return manager;
    }

    static Engine::Handle<DataFramework> GetInstance();   // null while the game is quitting
    static bool IsNull() { return isQuitting || !instance; }
    static bool IsNotNull() { return !IsNull(); }

    void Init();   // starts the services in the background

    static std::string GetGameName();
    static std::string GetAppVersion();
    static std::optional<Vantor::CommonSdk::AnalyticsMarket> GetMarket();

    float scaleFactor = 0;                   // unused
    bool forceRestartOnMainScreen = false;   // if true, the level map restarts the game and resets this flag

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnQuit() override { isQuitting = true; }

private:
    Engine::Routine StartServices();

    static Engine::Handle<DataFramework> instance;
    static bool isQuitting;

    std::vector<std::string> services;   // type names of the IStartable services, in the order in which they start
    Engine::Handle<Engine::SceneObject> debugToolsObject;
};

}  // namespace Corvex
