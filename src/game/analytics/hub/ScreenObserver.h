#pragma once

#include <string>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine {
class Scene;
}

namespace Corvex {

namespace AnalyticsDataDispatching {
class AnalyticsDataDispatcher;
}

// Which screen the player is on: the active scene, or what the game calls the place within it. Listeners hear of a
// change before analytics does.
class ScreenObserver : public Engine::Component {
public:
    Engine::Event<const std::string&, const std::string&> activeSceneChanged;   // from, to

    const std::string& GetCurrentSceneName() const { return currentSceneName; }
    void SetCurrentSceneName(const std::string& name);

    void FireAnalyticsEvent();
    void FireMenuProgressionEvent(int step, bool isLast);   // a step of loading the menu

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnSceneChanged(Engine::Scene& from, Engine::Scene& to);

    Engine::Handle<AnalyticsDataDispatching::AnalyticsDataDispatcher> analytics;
    std::string currentSceneName;
};

}  // namespace Corvex
