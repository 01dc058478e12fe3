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

// Returns false if no level was chosen yet, if its city was withdrawn, or if the city would have to be downloaded
// and there is no network.
bool CanBePlayed(WorldLevelIndex level) {
    if (level == WorldLevelIndex() || !GetConfiguration().GetCity(level.worldIndex)) return false;
    const CityAddressable city(GetConfiguration().GetCityName(level.worldIndex));
    return Engine::Platform::IsNetworkReachable() ||
           DataFramework::Get<AddressableManager>()->IsOnDevice(city.GetCityDataAssetAddress());
}

}  // namespace

LevelMapBehaviour& TileSetEventLevelStarter::GetMap() const {
    return *Engine::World::Get().FindComponent<LevelMapBehaviour>(/*withInactive=*/true);
}
LevelEntry& TileSetEventLevelStarter::GetEntry() const { return *GetMap().GetComponent<LevelEntry>(); }

void TileSetEventLevelStarter::ResetIsInLevel() { GetEvent().SetIsInLevel(false); }

// --- Starting a level

// Opens a level of the tile set event. It can come from any city. If the player has seen a level before, but hasn't started it,
// they get the same one again.
void TileSetEventLevelStarter::StartLevel(const SetupData& setupData) {
    WorldLevelIndex level = GetEvent().GetCachedLevelWorldLevelIndex();
    if (!CanBePlayed(level)) {
        level = ChooseLevel(setupData.winChance);
        GetEvent().SetCachedLevelWorldLevelIndex(level);
    }
    Attention::TakeFromOthers();   // cancels popups that were about to open by themselves
    // The callbacks below share the spinner. The first one that is called hides it.
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());
    const auto onLoaded = [=, self = Handle(this)](const std::shared_ptr<const WorldData>& city) {
        if (self) self->OnCityLoaded(*city, level, setupData);
    };
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(level.worldIndex));
    // If the data was damaged twice, downloads fail for a day. The player is waiting, so try again.
    DataFramework::Get<AddressableManager>()->AllowRetry(city.GetCityDataAssetAddress());
    city.GetDataAsync(spinner.Then(onLoaded), spinner.Then(OnCityMissing));
}

// Returns a random level for the tile set event, in which the player has about the given chance to win.
WorldLevelIndex TileSetEventLevelStarter::ChooseLevel(float winChance) {
    const auto allLevels = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AllLevelsAddressable>();
    for (int tries = 0; tries < 100; ++tries) {   // skip cities that aren't released yet, or can't be loaded
        const WorldLevelIndex level = allLevels->FetchRandomLevel(winChance);
        if (CanBePlayed(level)) return level;
    }
    return {0, allLevels->GetMinLevel()};   // if the first city doesn't have this level, OnCityLoaded() shows an error
}

// Called if the level can't start because its city couldn't be loaded.
void TileSetEventLevelStarter::OnCityMissing() {
    ResetIsInLevel();
    PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
    Assertions::Assert::IsTrue(false, "Failed to load WorldData");   // only logs a warning
    FTUEManager::GetInstance()->EndFTUE();                           // a tutorial may be waiting for the level
}

// Opens the popup that starts a level of the tile set event. The level is the same as in its city, but the event has its own tile
// set for it, and its own chance to win.
void TileSetEventLevelStarter::OnCityLoaded(const WorldData& city, WorldLevelIndex index, const SetupData& setupData) {
    const bool hasLevel = index.levelIndex < std::ssize(city.levels);   // a newer version of the city may have fewer levels
    if (!hasLevel) {
        GetEvent().SetCachedLevelWorldLevelIndex({});   // choose another level next time
        return OnCityMissing();
    }
    const auto& level = city.levels[index.levelIndex];
    const float usualWinChance = city.GetCurveValue(index.levelIndex);
    const int levelNumber = GetConfiguration().GetAbsoluteLevelIndex(index) + 1;
    level->Init(usualWinChance, index, levelNumber);
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = index;   // keeps the city loaded

    const auto context = std::make_shared<TileSetLevelContext>();
    context->tileSetId = setupData.selectedTileSetId;
    context->seed = level->seedIntervals.GetRandomSeedForWinChance(setupData.winChance);
    context->winChance = setupData.winChance;
    context->isHard = setupData.isHard;
    context->isMarkedHard = setupData.isMarkedHard;
    ShowPlayPopup(level, context, /*force=*/false);
}

// Opens the popup that starts a level of the tile set event, or one that offers lives if the player has none left. `force` has no
// effect here. On the map, it opens the popup even if the map is locked.
void TileSetEventLevelStarter::ShowPlayPopup(LevelRef level, ContextRef context, bool force) {
    context->fireflyCount = LevelEntry::ChooseFireflyCount(*level, *context);
    const Handle self(this);
    if (GetPlayer().GetConsumables().GetHearts() < 1) {
        HeartsPuData data;
        data.play = [=] {
            if (self) self->ShowPlayPopup(level, context, /*force=*/true);
        };
        data.leave = data.onUnopenable = ResetIsInLevel;
        PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(Popup::OpenFlags::ClearStack, data);
        return;
    }
    PlayPUData data;
    data.level = level;
    data.levelNumber = fmt::to_string(level->absoluteLevelNumber);
    data.levelContext = context;
    // `attention` prevents that anything else opens by itself while the level is loading.
    data.onPlay = [self](LevelRef chosenLevel, ContextRef chosenContext, Attention attention) {
        if (!self) return;
        LevelEntry::RunEntry(self->Enter(chosenLevel, chosenContext, std::move(attention)), chosenLevel, chosenContext);
    };
    data.onClose = data.onUnopenable = ResetIsInLevel;   // PopupPlay doesn't call `onClose` if the player starts the level
    PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::ClearStack, data);
}

// Closes the curtain, and starts the level behind it. Run this coroutine on the popup manager, not on the menu: the menu is hidden
// before the level starts, which stops its coroutines. As long as this function keeps `attention`, no other popup opens by itself.
CommandEnumerator TileSetEventLevelStarter::Enter(LevelRef level, ContextRef context, Attention attention) {
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    // The player plays with the tile set that they can win here, and not with the one that they have chosen in the settings.
    const int tileSetId = dynamic_cast<const TileSetLevelContext&>(*context).tileSetId;
    const int usualTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    GetPlayer().GetNonPersistent().selectedTileSetId = GetConfiguration().HasTileSet(tileSetId) ? tileSetId : usualTileSetId;
    const TileSetAddressable selected(GetConfiguration().GetTileSetNameOfNextLevel());   // the tile set that was just selected
    // A download whose data was damaged twice is blocked for a day. The player is waiting for this one, so try it anyway.
    DataFramework::Get<AddressableManager>()->AllowRetry(selected.GetTileSetDataAssetAddress());
    const auto tileSet = std::make_shared<LevelEntry::TileSetRef>();
    co_yield LevelEntry::LoadTileSetBehindCurtain(tileSet, level, context);
    const bool isTileSetLoaded = *tileSet != nullptr;
    if (!isTileSetLoaded) {
        GetPlayer().GetNonPersistent().selectedTileSetId = usualTileSetId;
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
        co_return;
    }
    co_yield GetEntry().MakeRoomForBoard();
    levelIsRunning = true;
    GetEvent().SetCachedLevelWorldLevelIndex({});   // choose another level next time, even if this one fails to start
    GetEntry().StartLevel(this, *tileSet, std::move(level), std::move(context));
}

// --- Return

// In the tile set event, players play special levels to win new pictures for their tiles. Called when the player has finished such
// a level, or has given up. Brings them back to the page of the event.
void TileSetEventLevelStarter::LeaveLevel(LeaveLevelType leaveType, const ProgressStruct&) {
    const bool wasRunning = std::exchange(levelIsRunning, false);
    const bool hadStarted = leaveType != LeaveLevelType::AbortFromMap;
    if (!hadStarted) return ResetIsInLevel();   // the player is still on the page
    if (!wasRunning) return;                    // this function was already called for the same level

    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = {};   // the city of the level needn't stay in memory any more
    // Analytics collects details about each level, which are only sent if there is an error in this level. Now they can be deleted.
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    const bool hasWon = leaveType == LeaveLevelType::Win;
    CommandDelegate comeBack = Commands::Try(ComeBack(hasWon, GetMap().Lock()), /*onError=*/ResetIsInLevel);
    Commands::RunOn(std::move(comeBack), PopupManager::GetInstance());
}

// Closes the curtain, replaces the level with the menu behind it, and opens the curtain again. `mapLock` keeps the map locked until
// then. After that, the page with the tile set event shows the result.
CommandEnumerator TileSetEventLevelStarter::ComeBack(bool hasWon, CommandLibrary::Token mapLock) {
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    co_yield WithTimeout("TransitionIn", [] {
        return CommandDelegate(PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes));
    });
    // The event's level had the tile set that the player could win there. From now on, they play with the one from the settings
    // again.
    GetPlayer().GetNonPersistent().selectedTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    GetMap().GetMenuSceneRoot()->SetActive(true);
    co_yield WithTimeout("Unload", [] { return CommandDelegate(ZuzivazSceneManager::Unload()); });
    co_yield ShowMap();
    AudioController::GetInstance().FadeOutMusic();
    co_yield WithTimeout("TransitionOut", [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    AudioController::GetInstance().FadeInMenuMusic();
    GetMap().ShowUI();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    mapLock = nullptr;
    sceneChange = nullptr;
    // Let the counters include the gold that the player got for watching videos.
    if (const auto rewards = GetMap().GetComponentInChildren<MainScreenRewardView>(/*withInactive=*/true)) rewards->Land();
    const auto pig = GetMap().GetComponentInChildren<PiggyBankButton>(/*withInactive=*/true);
    if (pig && DataFramework::Get<PiggyBankManager>()->IsUnlocked()) {
        Commands::RunOn(pig->UpdateProgress(GetPlayer().GetConsumables().GetPiggyBankGold()), PopupManager::GetInstance());
    }
    finish(hasWon);
    co_yield WithTimeout("Events", [this] { return CommandDelegate(ShowEvents()); });
}

// During a level, the map's city is unloaded. Loads it again after a level of the tile set event. If that fails, shows the world
// map instead, where the player can choose a city.
CommandEnumerator TileSetEventLevelStarter::ShowMap() {
    LevelMapBehaviour& map = GetMap();
    map.LoadCityAgain();
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    co_yield Commands::WaitForFrames(1);   // the new objects on the map start in their first frame
    const bool hasLoadedCity = map.IsLevelMapReady();
    if (hasLoadedCity) {
        map.SetActivated(true);   // accepts touches
    } else {
        const Attention attention = Attention::TakeFromOthers();   // cancels everything else that was about to open by itself
        WorldMapMenu::GetInstance()->CloseCityMap(attention);
    }
}

// After a level of the tile set event, other popups open by themselves, for example offers. Waits until the page has shown the
// level's result, and all tutorials about it have ended, and then shows them.
CommandEnumerator TileSetEventLevelStarter::ShowEvents() {
    co_yield Commands::WaitWhile([this] {
        const bool hasStartedNextLevel = levelIsRunning;
        const bool isShowingResult = GetEvent().IsInLevel();   // stays true until the result was shown
        const bool isTutorialRunning = eventDelay.IsHeld();
        return !hasStartedNextLevel && (!PopupManager::GetInstance().IsIdle() || isShowingResult || isTutorialRunning);
    });
    if (levelIsRunning) co_return;   // the popups follow after that level
    MapVisits& visits = *GetMap().GetComponent<MapVisits>();
    co_yield visits.ShowEvents(visits.BeginVisit(MapOccasion::TileSetReturn));
}

}  // namespace Corvex::Zuzivaz
