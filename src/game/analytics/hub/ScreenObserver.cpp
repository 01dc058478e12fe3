#include "game/analytics/hub/ScreenObserver.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

REGISTER_COMPONENT(ScreenObserver)

void ScreenObserver::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, analytics); }

void ScreenObserver::OnCreate() {
    ASSERT_PRESENT(analytics);
    auto& world = Engine::World::Get();
    SetCurrentSceneName(world.GetActiveScene().GetName());
    world.activeSceneChanged.Add(this, &ScreenObserver::OnSceneChanged);
}

void ScreenObserver::OnDestroy() {
    Engine::World::Get().activeSceneChanged.Remove(this, &ScreenObserver::OnSceneChanged);
}

void ScreenObserver::OnSceneChanged(Engine::Scene&, Engine::Scene& to) { SetCurrentSceneName(to.GetName()); }

void ScreenObserver::SetCurrentSceneName(const std::string& name) {
    if (name == currentSceneName) return;
    const std::string previousName = std::exchange(currentSceneName, name);
    activeSceneChanged(previousName, currentSceneName);
    FireAnalyticsEvent();
}

// Makes a scene the active one, but reports the screen that the player sees first. For example, the scene with the menu begins with
// the title screen.
void ScreenObserver::ActivateScene(Engine::Scene& scene, const std::string& firstScreen) {
    auto& world = Engine::World::Get();
    world.activeSceneChanged.Remove(this, &ScreenObserver::OnSceneChanged);   // it would report the name of the scene
    world.SetActiveScene(scene);
    world.activeSceneChanged.Add(this, &ScreenObserver::OnSceneChanged);
    SetCurrentSceneName(firstScreen);
}

void ScreenObserver::FireAnalyticsEvent() {
    if (analytics) analytics->FireScreenViewed(AnalyticsNavigationData().SetScreenName(currentSceneName));
}

void ScreenObserver::FireMenuProgressionEvent(int step, bool isLast) {
    if (analytics) analytics->FireMenuSceneLoading(AnalyticsMenuLoadingData(step, isLast));
}

}  // namespace Corvex
