#include <benchmark/benchmark.h>

#include "NewPlayer.h"
#include "WorkedTime.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/ui/ScrollView.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventManager.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/trees/UserProgress.h"

using namespace Corvex;

namespace {

constexpr int stages = 60;

// Starts a city pass with 60 stages. The real pass has only 21 stages, so their rewards are repeated.
void BeginLongPass() {
    GameConfigurationWrapper& configuration = *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    std::string points = "0";
    for (int level = 1; level < stages; ++level) points += fmt::format(", {}", level * 10);
    std::vector<Bundle> rewards;
    for (int level = 0; level < stages; ++level) {
        for (const char* side : {"Free", "Paid"}) {
            Bundle bundle = *configuration.GetBundleById(fmt::format("cityPass{}{:02}", side, level % 21));
            bundle.id = fmt::format("long{}{:02}", side, level);
            rewards.push_back(std::move(bundle));
        }
    }
    configuration.bundles.insert(configuration.bundles.end(), rewards.begin(), rewards.end());
    configuration.events = {Engine::Json::parse(fmt::format(
        R"({{"type": "BattlePass", "id": "long", "numericId": 9, "skin": "lanterns", "pointsRequired": [{}],
             "RewardsFreeBundlePrefix": "longFree", "RewardsPaidBundlePrefix": "longPaid",
             "goldenPassBundleId": "cityPassTicket"}})", points))};
    configuration.PrepareData();
    const auto events = DataFramework::Get<EventManager>();
    events->ParseEvents();
    events->ActivateEvent(DataFramework::Get<UserDataBehaviour>()->GetProgress().GetEvent<BattlePassSetting>(),
                          *events->GetParsedCorvexEvents().front(), Placements::DebugMenu, "", true);
    BattlePassManager::GetInstance()->UpdateState();
    BattlePassManager::GetInstance()->AddCollectedPoints(stages * 5);
}

// Scrolls from the first stage to the last within 4 seconds. The CPU time per frame is usually below 1 ms, and at most 4
// ms.
void GlideOverCityPass(benchmark::State& state) {
    const NewPlayer player;
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    BeginLongPass();
    const auto& page = Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupBattlePassPageV2>();
    for (int i = 0; i < 120; ++i) Engine::World::Get().Step(1.0 / 60);
    Engine::Renderer::Prepare();
    const auto view = page.GetComponentInChildren<Engine::ScrollView>();

    std::vector<double> frames;
    for (auto _ : state) {
        view->SetNormalizedPosition({0, 1});
        for (int i = 0; i < 10; ++i) Engine::World::Get().Step(1.0 / 60);
        for (int i = 1; i <= 240; ++i) {
            const double begin = GetWorkedMilliseconds();
            view->SetNormalizedPosition({0, 1 - static_cast<float>(i) / 240});
            Engine::World::Get().Step(1.0 / 60);
            Engine::Renderer::Prepare();
            frames.push_back(GetWorkedMilliseconds() - begin);
        }
    }
    ReportFrames(state, std::move(frames));
}
BENCHMARK(GlideOverCityPass)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
