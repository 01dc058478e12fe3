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
    AUTHORED(fields, loadingBar, loadingBarText, transferObj);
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
    co_await FBHandler::WaitForSdk();
    co_await PrewarmPool();
    co_await LoadMenu();
    TimeLogger::Log("GameLoadingBehaviour.Start End");
}

Engine::Routine GameLoadingBehaviour::PreloadPicturesAndAudio() {
    co_await Engine::NextFrame{};   // show the first picture before doing slow work
    Engine::PreloadPictures(*transferObj);
    Engine::PreloadPictures(loadingBar->GetObject());
    Engine::Audio::Open();
}

// Creates objects that the game will need often, one in each frame, so that it needn't create them later.
Engine::Routine GameLoadingBehaviour::PrewarmPool() {
    auto pool = Zuzivaz::ObjectPool::GetInstance().PrewarmPool();
    while (pool.Advance()) {
        loadingBar->SetFillAmount(StartLoadingFillAmount + poolShare * pool.GetCurrent());
        co_await Engine::NextFrame{};
    }
}

// Loads the scene with the menu and the title screen. Passes the picture (`transferObj`) and the bar to the title screen in the
// frame in which the scene is created. Otherwise the screen would flicker.
Engine::Routine GameLoadingBehaviour::LoadMenu() {
    const double start = Clock::GetRealtime();
    const auto scene = World::Get().LoadScene(menuScene, /*additive=*/true);
    while (!scene->IsDone()) {
        loadingBar->SetFillAmount(StartLoadingFillAmount + poolShare + sceneShare * scene->GetProgress());
        co_await Engine::NextFrame{};
    }
    const auto title = World::Get().FindByTag("TitleParent")->GetComponent<InterfaceTitle>();
    title->TransferGameSceneLoadingTime(Clock::GetRealtime() - start);
    title->PassObjects(*loadingBar, *transferObj);
    World::Get().SetActiveScene(*World::Get().FindScene(menuScene));   // otherwise unloading would report the wrong screen
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("TitleScene");
    World::Get().UnloadScene("LoadingScene");
}

}  // namespace Corvex
