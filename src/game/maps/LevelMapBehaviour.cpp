#include "game/maps/LevelMapBehaviour.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/TileSetData.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/PopUpNewHearts.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;
using Zuzivaz::LevelContext;
using Zuzivaz::LevelData;

REGISTER_COMPONENT(LevelMapBehaviour)

namespace {

GameConfigurationWrapper& GetConfiguration() { return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration(); }

}  // namespace

void LevelMapBehaviour::Describe(Engine::Fields& fields) {
    fields("menuSceneRoot", menuSceneRoot);
    fields("playButton", playButton);
}

void LevelMapBehaviour::OnCreate() {
    if (playButton) playButton->clicked.Add(*this, [this] { PlayCurrentLevel(); });
}

void LevelMapBehaviour::SetActive(bool active) { GetObject().SetActive(active); }

void LevelMapBehaviour::SetWorldData(WorldRef newWorldData) {
    worldData = std::move(newWorldData);
    isLevelMapReady = true;
    levelMapReady();
}

void LevelMapBehaviour::AfterFirstLoad() {
    PopupManager::GetInstance().InjectLevelMap(this);
    Zuzivaz::DragDetector::SetActiveBlock(false, Popup::UiBlocker::GameNotEntered);
    PopupManager::GetInstance().TransitionOut();
}

void LevelMapBehaviour::SetInBlockingQueue(bool isBlocked) {
    isInBlockingQueue = isBlocked;
    SetUiBlock(isBlocked, Popup::UiBlocker::LevelMapBlockingQueue, "legacy");
}

void LevelMapBehaviour::SetUiBlock(bool active, Popup::UiBlocker blocker, const std::string& blockKey) {
    if (active) uiBlockedKeys.insert(blockKey);
    else uiBlockedKeys.erase(blockKey);
    Zuzivaz::DragDetector::SetActiveBlock(active, blocker);
}

bool LevelMapBehaviour::IsCurrentWorld() const {
    return worldData && &GetWorldSetting() == &DataFramework::Get<UserDataBehaviour>()->GetProgress().GetCurrentWorld();
}

WorldSetting& LevelMapBehaviour::GetWorldSetting() const {
    const int city = worldData->isEOCData ? WorldLevelIndex::endOfContentWorld
                                          : GetConfiguration().GetCityId(worldData->worldName);
    return DataFramework::Get<UserDataBehaviour>()->GetProgress().GetWorld(city);
}

// Nobody can bring souvenirs to a gate yet: it opens for who has won the level before it.
void LevelMapBehaviour::OpenReachedGate() {
    UserProgress& progress = DataFramework::Get<UserDataBehaviour>()->GetProgress();
    if (!progress.IsClosedGateReached()) return;
    WorldSetting& world = progress.GetWorld(progress.GetMaxWorld());
    const auto& city = *world.GetCity();
    CollectionSetting& collection = world.GetCollection();
    const int gate = collection.GetCurrentGateIndex(city);
    for (const int souvenir : city.GetCollectableIndicesForGate(gate)) collection.ClaimCollectable(souvenir, city);
    collection.SetGateClaimed(gate);
}

// The last level of all comes again and again.
bool LevelMapBehaviour::PlayCurrentLevel() {
    OpenReachedGate();
    WorldLevelIndex index = DataFramework::Get<UserDataBehaviour>()->GetProgress().GetMax();
    const auto* lastCity = GetConfiguration().GetLastCity(true);
    if (lastCity) index = std::min(index, WorldLevelIndex{lastCity->cityId, lastCity->levelCount - 1});
    RuntimeCityAddressable(GetConfiguration().GetCityName(index.worldIndex))
        .GetDataAsync([index, map = Engine::Handle(this)](const auto& world) {
            if (!map) return;
            const auto level = world->levels.at(index.levelIndex);
            level->Init(level->curveValue, index, GetConfiguration().GetAbsoluteLevelIndex(index) + 1);
            map->ShowPlayPU(level, nullptr, true);
        });
    return true;
}

void LevelMapBehaviour::ShowPlayPU(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context, bool) {
    if (DataFramework::Get<UserDataBehaviour>()->GetConsumables().GetHearts() < 1) return ShowMissingHearts();
    if (!context) context = std::make_shared<LevelContext>();
    Commands::RunOn(EnterLevel(std::move(level), std::move(context)), PopupManager::GetInstance());
}

void LevelMapBehaviour::ShowMissingHearts() {
    Zuzivaz::HeartsPuData data;
    data.play = [map = Engine::Handle(this)] {
        if (map) map->PlayCurrentLevel();
    };
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopUpNewHearts>(OpenFlags::ClearStack, data);
}

// Whoever meets a power-up for the first time gets some, unless he has any.
void LevelMapBehaviour::GiveFirstStock(WorldLevelIndex level) {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    UserConsumables& consumables = userData->GetConsumables();
    if (userData->GetProgress().GetLevel(level).GetMaxScore() > 0) return;
    for (auto& [good, count] : FTUEManager::GetInstance()->GetFirstStock(level)) {
        if (consumables.GetGoodSetting(good)->GetValue() > 0) continue;
        const AnalyticsItemReceivedData reason(ItemAction::Bonus, ItemReceivedReason::PowerUpsFTUE,
                                               ItemReceivedReasonGroup::FTUE);
        consumables.UpdateVirtualGoods(reason, {{good, count}}, {});
    }
}

CommandEnumerator LevelMapBehaviour::EnterLevel(std::shared_ptr<LevelData> level,
                                                std::shared_ptr<LevelContext> context) {
    UserNonPersistent& selected = DataFramework::Get<UserDataBehaviour>()->GetNonPersistent();
    selected.SetSelectedWorldId(level->worldLevelIndex.worldIndex);
    selected.SetSelectedLevelIndex(level->worldLevelIndex.levelIndex);
    GiveFirstStock(level->worldLevelIndex);
    selected.selectedTileSetId = DataFramework::Get<UserDataBehaviour>()->GetSettings().GetSelectedTileSetId();
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes);

    const auto isLoaded = std::make_shared<bool>(false);
    const auto tileSet = std::make_shared<Zuzivaz::TileSetRef>();
    const auto take = [=](const Zuzivaz::TileSetRef& data) {
        *tileSet = data;
        *isLoaded = true;
    };
    RuntimeTileSetAddressable(GetConfiguration().GetSelectedTileSetName()).GetDataAsync(take, [=] { *isLoaded = true; });
    co_yield Commands::WaitWhile([=] { return !*isLoaded; });
    if (!*tileSet) {
        co_yield PopupManager::GetInstance().WaitForTransitionOut();
        Logger::Log(Logger::LogCode::GameViewLoadingError, "Failed to load game view");
        co_return;
    }
    AudioController::GetInstance().FadeOutMenuMusic();
    co_yield Zuzivaz::ZuzivazSceneManager::WaitForLoaded();

    AudioController::GetInstance().FadeInGameMusic();
    menuSceneRoot->SetActive(false);
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("ZuzivazScene");
    Zuzivaz::GameController& controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    controller.InjectLevelStarter(this);
    controller.SetTileSet(*tileSet);
    controller.StartLevel(std::move(level), std::move(context));
}

void LevelMapBehaviour::LeaveLevel(LeaveLevelType, const ProgressStruct&) {
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    PlayCurrentLevel();
}

}  // namespace Corvex
