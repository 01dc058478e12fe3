#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/foundation/logging/Assert.h"
#include "sdk/common/AnalyticsMarket.h"

namespace Corvex {

// The hub: it holds the managers that live as long as the game, and starts its services. It is made from its template
// when somebody first asks for it, and stays across scenes.
//
//     GetPlayer().SaveNow();
//
// A manager is found by its type, or by an interface that it implements: so a room asks one that stands above it.
class DataFramework : public Engine::Component {
public:
    // A missing manager is told by its name.
    template <class T>
    static Engine::Handle<T> Get() {
        GetInstance();
        const Engine::Handle<T> manager = Find<T>();
        if (!isQuitting) Assertions::Assert::IsNotNull(manager, Engine::DemangleTypeName(typeid(T)));
        return manager;
    }

    // None without a hub, as in tools and on boards that are played without a screen. It makes none. While the game quits
    // managers still find each other, for the last save.
    template <class T>
    static Engine::Handle<T> Find() {
        static Engine::Handle<T> manager;   // looked up once for each hub
        if (!instance) return nullptr;
        if (!manager) manager = instance->GetComponentInChildren<T>(true);
        return manager;
    }

    static Engine::Handle<DataFramework> GetInstance();   // none once the game quits
    static bool IsNull() { return isQuitting || !instance; }
    static bool IsNotNull() { return !IsNull(); }

    void Init();   // starts the services, one after another; nobody needs to wait

    static std::string GetGameName();
    static std::string GetAppVersion();
    static std::optional<Vantor::CommonSdk::AnalyticsMarket> GetMarket();

    float scaleFactor = 0;
    bool forceRestartOnMainScreen = false;   // the level map does so, and clears it

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnQuit() override { isQuitting = true; }

private:
    Engine::Routine StartServices();

    static Engine::Handle<DataFramework> instance;
    static bool isQuitting;

    std::vector<std::string> services;   // the types of those that are IStartable, in the order in which they start
    Engine::Handle<Engine::SceneObject> debugToolsObject;
};

}  // namespace Corvex
