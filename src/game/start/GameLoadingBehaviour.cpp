#include "game/start/GameLoadingBehaviour.h"

#include <algorithm>

#include "engine/audio/Audio.h"
#include "engine/core/Clock.h"
#include "engine/graphics/PreloadPictures.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AppRecords.h"
#include "game/audio/AudioController.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/logins/FBHandler.h"
#include "game/popups/pool/ObjectPool.h"
#include "game/start/InterfaceTitle.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsSceneLoadingData;
using Engine::Clock;
using Engine::World;

REGISTER_COMPONENT(GameLoadingBehaviour)

namespace {

constexpr const char* menuScene = "MenuScene";
constexpr float StartLoadingFillAmount = 0.15f, poolShare = 0.1f, sceneShare = 0.85f;   // shares of the loading bar

struct Translation {
    std::string_view language, text;
};
constexpr Translation LoadingLocalizations[] = {
    {"English", "loading..."},
    {"German", "lädt..."},
    {"ChineseSimplified", "正在加载……"},
    {"ChineseTraditional", "正在載入……"},
    {"French", "chargement..."},
    {"Italian", "caricamento..."},
    {"Japanese", "ロード中......"},
    {"Korean", "불러오는 중..."},
    {"Russian", "Загрузка..."},
    {"Spanish", "cargando..."},
    {"Portuguese (Brazil)", "carregando..."},
};

}  // namespace

void GameLoadingBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, loadingBar, loadingBarText);
    fields("transferObj", titlePicture);
}

// Returns "loading..." in the player's language, or in English if there is no translation.
std::string GameLoadingBehaviour::GetLoadingBarTranslation() {
    const std::string language = DataFramework::IsNull() ? "" : LocalizationInitializer::GetCurrentLanguage();
    const auto found = std::ranges::find(LoadingLocalizations, language, &Translation::language);
    return std::string(found == std::end(LoadingLocalizations) ? LoadingLocalizations[0].text : found->text);
}

// Starts the game. The hub (DataFramework) has everything that survives scene changes, such as the player's progress, so it comes
// first. Then loads the scene with the title screen, the menu and the map.
Engine::Routine GameLoadingBehaviour::Load() {
    TimeLogger::Log("GameLoadingBehaviour.Start Start");
    StartRoutine(PreloadPicturesAndAudio());
    co_await loadingBar->FadeIn();
    loadingBar->SetFillAmount(StartLoadingFillAmount);
    DataFramework::GetInstance()->Init();
    co_await Engine::NextFrame{};

    DataFramework::Get<AnalyticsDataDispatcher>()->FireSceneLoadingStarted(
        AnalyticsSceneLoadingData().SetSceneName(menuScene));
    loadingBarText->SetText(GetLoadingBarTranslation());
    AudioController::GetInstance().FadeInMenuMusic();
    co_await FBHandler::WaitForSdk();   // at most 2 seconds, to find out whether the player is logged in to Facebook
    co_await PrewarmPool();             // creates popups and other objects that the game needs often
    co_await LoadMenu();
    TimeLogger::Log("GameLoadingBehaviour.Start End");
}

// Prepares what the player sees and hears while the game is loading.
Engine::Routine GameLoadingBehaviour::PreloadPicturesAndAudio() {
    co_await Engine::NextFrame{};   // show the first picture before doing slow work
    Engine::PreloadPictures(*titlePicture);
    Engine::PreloadPictures(loadingBar->GetObject());
    Engine::Audio::Open();
}

// Creates popups and other objects that the game needs often, while the player sees the loading screen. Later, these objects appear
// without a delay.
Engine::Routine GameLoadingBehaviour::PrewarmPool() {
    auto creation = Zuzivaz::ObjectPool::GetInstance().PrewarmPool();   // each call of Advance() creates one object
    while (creation.Advance()) {
        const float progress = creation.GetCurrent();   // from 0 to 1
        loadingBar->SetFillAmount(StartLoadingFillAmount + poolShare * progress);
        co_await Engine::NextFrame{};   // so that the player sees the bar move
    }
}

// The last step of the loading screen. Loads the scene with the title screen and the map, and lets the title screen take over.
Engine::Routine GameLoadingBehaviour::LoadMenu() {
    const double start = Clock::GetRealtime();
    const auto scene = World::Get().LoadScene(menuScene, /*additive=*/true);   // the loading screen stays visible
    while (!scene->IsDone()) {
        loadingBar->SetFillAmount(StartLoadingFillAmount + poolShare + sceneShare * scene->GetProgress());
        co_await Engine::NextFrame{};
    }
    // The title screen continues with the same picture and the same progress, so the player doesn't notice the change.
    const auto title = World::Get().FindByTag("TitleParent")->GetComponent<InterfaceTitle>();
    title->TransferGameSceneLoadingTime(Clock::GetRealtime() - start);   // for analytics
    title->TakeOverScreen(*loadingBar, *titlePicture);
    // The title screen covers the menu until the player taps the play button.
    DataFramework::Get<ScreenObserver>()->ActivateScene(*World::Get().FindScene(menuScene), "TitleScene");
    World::Get().UnloadScene("LoadingScene");
}

}  // namespace Corvex
