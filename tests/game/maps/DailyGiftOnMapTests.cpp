#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/ContentTroubles.h"
#include "game/events/EventManager.h"
#include "game/maps/MapTest.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/popups/framework/PopupManager.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using Popup::PopupManager;
using namespace std::chrono_literals;

struct WithBackend {
    WithBackend() {
        ContentTroubles::Get().refused = 1;   // the content server is down, so the game uses its built-in cities
        Services::Install();
    }
    ~WithBackend() {
        ContentTroubles::Get() = {};
        BackendTroubles::Get() = {};
    }
};

class DailyGiftOnMapTest : WithBackend, public MapTest {
protected:
    DailyGiftOnMapTest() {
        StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
        LeaveOnlyTheGift();
        DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(*DataFramework::Get<EventManager>(), &LeaveOnlyTheGift);
        Reach({0, 12});
        OpenMap();
    }
    ~DailyGiftOnMapTest() override { errors.clear(); }   // ignores errors about missing pictures

    static void LeaveOnlyTheGift() {
        GetConfiguration().microEvents.clear();
        GetConfiguration().offers.clear();
        std::erase_if(GetConfiguration().events,
                      [](const Engine::Json& event) { return event.value("type", "") != "WelcomeWeek"; });
        DataFramework::Get<EventManager>()->ParseEvents();
    }
};

}  // namespace

TEST_F(DailyGiftOnMapTest, DailyGiftOpensEvenIfTheBackendAnswersLate) {
    Engine::World::Get().SetFocus(false);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 24h);
    BackendTroubles::Get().delay = 10;
    Engine::World::Get().SetFocus(true);
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName().starts_with("PopupWelcomeWeek"); }, 5);
}

TEST_F(DailyGiftOnMapTest, DailyGiftWaitsUntilAnOpenPopupIsClosed) {
    Play::Tap(map->GetQuickStartButton()->GetTransform());
    Step(2.5);
    Engine::World::Get().SetFocus(false);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 24h);
    Engine::World::Get().SetFocus(true);
    Step(2.5);
    EXPECT_EQ(PopupManager::GetInstance().GetStackedPopupNames(), "PopupPlay");
    Engine::Input::PressBack();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName().starts_with("PopupWelcomeWeek"); }, 5);
}

}  // namespace Corvex
