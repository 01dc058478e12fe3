#include "game/maps/tilesets/TileSetEventLevelStarter.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/audio/AudioController.h"
#include "game/backend/ErrorCodes.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MainScreenRewardView.h"
#include "game/maps/MapVisits.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/PopUpNewHearts.h"
#include "game/store/piggybank/PiggyBankButton.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Handle;
using Popup::PopupManager;

REGISTER_COMPONENT(TileSetEventLevelStarter)

namespace {

TileSetEventSetting& GetEvent() { return GetPlayer().GetProgress().GetTileSetEvent(); }

// Without a network, the level's city must be on the device.
bool CanBePlayed(WorldLevelIndex level) {
    if (level == WorldLevelIndex() || !GetConfiguration().GetCity(level.worldIndex)) return false;
    const CityAddressable city(GetConfiguration().GetCityName(level.worldIndex));
    return Engine::Platform::IsNetworkReachable() ||
           DataFramework::Get<AddressableManager>()->IsOnDevice(city.GetCityDataAssetAddress());
}

}  // namespace

LevelMapBehaviour& TileSetEventLevelStarter::GetMap() const {
    return *Engine::World::Get().FindComponent<LevelMapBehaviour>(true);
}
LevelEntry& TileSetEventLevelStarter::GetEntry() const { return *GetMap().GetComponent<LevelEntry>(); }

void TileSetEventLevelStarter::GiveUp() { GetEvent().SetIsInLevel(false); }

// --- Starting a level

void TileSetEventLevelStarter::StartLevel(const SetupData& setupData) {
    WorldLevelIndex level = GetEvent().GetCachedLevelWorldLevelIndex();
    if (!CanBePlayed(level)) GetEvent().SetCachedLevelWorldLevelIndex(level = ChooseLevel(setupData.winChance));

    Attention::Take();
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());
    const auto take = [=, self = Handle(this)](const std::shared_ptr<const WorldData>& city) {
        if (self) self->OnCityLoaded(*city, level, setupData);
    };
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(level.worldIndex));
    DataFramework::Get<AddressableManager>()->AllowRetry(city.GetCityDataAssetAddress());
    city.GetDataAsync(spinner.Then(take), spinner.Then(OnCityMissing));
}

WorldLevelIndex TileSetEventLevelStarter::ChooseLevel(float winChance) {
    const auto catalogue = DataFramework::Get<AddressableManager>()->GetFallbackAsset<AllLevelsAddressable>();
    for (int tries = 0; tries < 100; ++tries) {   // skip cities that aren't released yet, or can't be loaded
        const WorldLevelIndex level = catalogue->FetchRandomLevel(winChance);
        if (CanBePlayed(level)) return level;
    }
    return {0, catalogue->GetMinLevel()};
}

void TileSetEventLevelStarter::OnCityMissing() {
    GiveUp();
    PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::addressableDownloadFailed);
    Assertions::Assert::IsTrue(false, "Failed to load WorldData");
    FTUEManager::GetInstance()->EndFTUE();
}

void TileSetEventLevelStarter::OnCityLoaded(const WorldData& city, WorldLevelIndex index, const SetupData& setupData) {
    if (index.levelIndex >= std::ssize(city.levels)) {
        GetEvent().SetCachedLevelWorldLevelIndex({});
        return OnCityMissing();
    }
    const auto& level = city.levels[index.levelIndex];
    level->Init(city.GetCurveValue(index.levelIndex), index, GetConfiguration().GetAbsoluteLevelIndex(index) + 1);
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = index;

    const auto context = std::make_shared<TileSetLevelContext>();
    context->tileSetId = setupData.selectedTileSetId;
    context->seed = level->seedIntervals.GetRandomSeedForWinChance(setupData.winChance);
    context->winChance = setupData.winChance;
    context->isHard = setupData.isHard;
    context->isMarkedHard = setupData.isMarkedHard;
    ShowPlayPU(level, context, false);
}

void TileSetEventLevelStarter::ShowPlayPU(LevelRef level, ContextRef context, bool) {
    context->waterMarkCount = LevelEntry::CalculateWatermarkCount(*level, *context);
    const Handle self(this);
    if (GetPlayer().GetConsumables().GetHearts() < 1) {
        HeartsPuData data;
        data.play = [=] {
            if (self) self->ShowPlayPU(level, context, true);
        };
        data.leave = data.onUnopenable = GiveUp;
        PopupManager::GetInstance().ShowPU<PopUpNewHearts>(Popup::OpenFlags::ClearStack, data);
        return;
    }
    PlayPUData data;
    data.level = level;
    data.levelNumber = fmt::to_string(level->absoluteLevelNumber);
    data.levelContext = context;
    data.onPlay = [self](LevelRef chosen, ContextRef with, Attention attention) {
        if (self) LevelEntry::RunEntry(self->Enter(chosen, with, std::move(attention)), chosen, with);
    };
    data.onClose = data.onUnopenable = GiveUp;
    PopupManager::GetInstance().ShowPU<PopupPlay>(Popup::OpenFlags::ClearStack, data);
}

// Run this coroutine on the popup manager, not on the menu. The menu is hidden before the level starts, which stops its coroutines.
CommandEnumerator TileSetEventLevelStarter::Enter(LevelRef level, ContextRef context, Attention) {
    const CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    const int tileSetId = dynamic_cast<const TileSetLevelContext&>(*context).tileSetId;
    const int own = GetPlayer().GetSettings().GetSelectedTileSetId();
    GetPlayer().GetNonPersistent().selectedTileSetId = GetConfiguration().HasTileSet(tileSetId) ? tileSetId : own;
    const TileSetAddressable chosen(GetConfiguration().GetSelectedTileSetName());
    DataFramework::Get<AddressableManager>()->AllowRetry(chosen.GetTileSetDataAssetAddress());
    const auto tileSet = std::make_shared<LevelEntry::TileSet>();
    co_yield LevelEntry::LoadTileSet(tileSet, level, context);
    if (!*tileSet) {
        GetPlayer().GetNonPersistent().selectedTileSetId = own;
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::addressableDownloadFailed);
        co_return;
    }
    co_yield GetEntry().MakeRoomForBoard();
    levelIsRunning = true;
    GetEvent().SetCachedLevelWorldLevelIndex({});   // choose another level next time, even if this one fails to start
    GetEntry().StartLevel(this, *tileSet, std::move(level), std::move(context));
}

// --- Return

void TileSetEventLevelStarter::LeaveLevel(LeaveLevelType leaveType, const ProgressStruct&) {
    const bool wasRunning = std::exchange(levelIsRunning, false);
    if (leaveType == LeaveLevelType::AbortFromMap) return GiveUp();
    if (!wasRunning) return;
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = {};
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    Commands::RunOn(Commands::Try(ComeBack(leaveType == LeaveLevelType::Win, GetMap().Lock()), GiveUp),
                    PopupManager::GetInstance());
}

CommandEnumerator TileSetEventLevelStarter::ComeBack(bool hasWon, CommandLibrary::Token lock) {
    CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    co_yield WithTimeout("TransitionIn", [] {
        return CommandDelegate(PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes));
    });
    GetPlayer().GetNonPersistent().selectedTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    GetMap().GetMenuSceneRoot()->SetActive(true);
    co_yield WithTimeout("Unload", [] { return CommandDelegate(ZuzivazSceneManager::WaitForUnloaded()); });
    co_yield ShowMap();
    AudioController::GetInstance().FadeOutMusic();
    co_yield WithTimeout("TransitionOut", [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    AudioController::GetInstance().FadeInMenuMusic();
    GetMap().ShowUI();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    lock = transition = nullptr;
    // Let the counters include the gold that the player got for watching videos.
    if (const auto rewards = GetMap().GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();
    const auto pig = GetMap().GetComponentInChildren<PiggyBankButton>(true);
    if (pig && DataFramework::Get<PiggyBankManager>()->IsUnlocked()) {
        Commands::RunOn(pig->UpdateProgress(GetPlayer().GetConsumables().GetPiggyBankGold()), PopupManager::GetInstance());
    }
    finish(hasWon);
    co_yield WithTimeout("Events", [this] { return CommandDelegate(ShowEvents()); });
}

CommandEnumerator TileSetEventLevelStarter::ShowMap() {
    LevelMapBehaviour& map = GetMap();
    map.ReAddView();
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    co_yield Commands::WaitForFrames(1);
    if (map.IsLevelMapReady()) {
        map.SetActivated(true);
    } else {
        WorldMapMenu::GetInstance()->CloseCityMap(Attention::Take());
    }
}

// Shows events after the page has shown the level's result, and all tutorials about it have ended.
CommandEnumerator TileSetEventLevelStarter::ShowEvents() {
    co_yield Commands::WaitWhile([this] {
        return !levelIsRunning && (!PopupManager::GetInstance().IsIdle() || GetEvent().IsInLevel() || events.IsHeld());
    });
    if (levelIsRunning) co_return;   // the player has started another level; events follow after that
    MapVisits& visits = *GetMap().GetComponent<MapVisits>();
    co_yield visits.RunTurns(visits.Begin(MapOccasion::TileSetReturn));
}

}  // namespace Corvex::Zuzivaz
