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

// Stores the name of the screen that the player sees: the active scene, or a more precise name that the game has set.
// `activeSceneChanged` is raised before the change is reported to analytics.
class ScreenObserver : public Engine::Component {
public:
    Engine::Event<const std::string&, const std::string&> activeSceneChanged;   // old and new name

    const std::string& GetCurrentSceneName() const { return currentSceneName; }
    void SetCurrentSceneName(const std::string& name);
    void ActivateScene(Engine::Scene& scene, const std::string& firstScreen);   // for a scene that begins with another screen

    void FireAnalyticsEvent();
    void FireMenuProgressionEvent(int step, bool isLast);   // reports a loading step of the menu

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
