#include "game/content/GameLoadingBehaviour.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/audio/AudioController.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsSceneLoadingData;
using Engine::World;

REGISTER_COMPONENT(GameLoadingBehaviour)

namespace {

constexpr const char* menuScene = "MenuScene";
constexpr float StartLoadingFillAmount = 0.15f;
constexpr double pictureDuration = 2;   // the harbour deserves a look, however quick the device is

}  // namespace

void GameLoadingBehaviour::Describe(Engine::Fields& fields) {
    fields("loadingBar", loadingBar);
    fields("transferObj", transferObj);
}

Engine::Routine GameLoadingBehaviour::Load() {
    co_await loadingBar->FadeIn();
    loadingBar->SetFillAmount(StartLoadingFillAmount);
    DataFramework::GetInstance()->Init();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireSceneLoadingStarted(
        AnalyticsSceneLoadingData().SetSceneName(menuScene));
    AudioController::GetInstance().FadeInMenuMusic();
    co_await ShowProgress();
    co_await loadingBar->FadeOut();

    DataFramework::Get<UserDataBehaviour>()->SetFinishedStartup(true);
    const auto menu = World::Get().LoadScene(menuScene, true);
    co_await Engine::Until{[menu] { return menu->IsDone(); }};
    HandOver();
}

Engine::Routine GameLoadingBehaviour::ShowProgress() {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    for (double shown = 0; shown < pictureDuration || !userData->IsInitialized(); shown += Engine::Clock::GetDelta()) {
        const auto share = static_cast<float>(std::min(shown / pictureDuration, 1.0));
        loadingBar->SetFillAmount(std::lerp(StartLoadingFillAmount, 1.0f, share));
        co_await Engine::NextFrame{};
    }
}

// Nothing flickers: the same picture goes on in the menu.
void GameLoadingBehaviour::HandOver() {
    transferObj->GetTransform().SetParent(&World::Get().FindByTag("TitleParent")->GetTransform(), false);
    World::Get().UnloadScene("LoadingScene");
}

}  // namespace Corvex
