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

// Called when the player wants to play a level of the tile set event, which borrows its levels from all cities. Chooses one, and
// opens the popup that starts it. Players who close this popup get the same level next time.
void TileSetEventLevelStarter::StartLevel(const SetupData& setupData) {
    WorldLevelIndex level = GetEvent().GetCachedLevelWorldLevelIndex();   // from last time
    if (!CanBePlayed(level)) {
        level = ChooseLevel(setupData.winChance);
        GetEvent().SetCachedLevelWorldLevelIndex(level);
    }
    Attention::TakeFromOthers();   // cancels popups that were about to open by themselves
    // The level is in the data of its city, which may have to be downloaded. A spinner is visible until then. The first callback
    // that is called hides it.
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());
    const auto onLoaded = [=, self = Handle(this)](const std::shared_ptr<const WorldData>& city) {
        if (self) self->OnCityLoaded(*city, level, setupData);
    };
    const RuntimeCityAddressable city(GetConfiguration().GetCityName(level.worldIndex));
    city.GetDataAsync(spinner.Then(onLoaded), spinner.Then(OnCityMissing));
}

// The tile set event borrows its levels from all cities. Returns a random level in which the player has about this chance to win.
WorldLevelIndex TileSetEventLevelStarter::ChooseLevel(float winChance) {
    const auto allLevels = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AllLevelsAddressable>();
    constexpr int maxTries = 100;
    for (int i = 0; i < maxTries; ++i) {
        const WorldLevelIndex level = allLevels->FetchRandomLevel(winChance);
        if (CanBePlayed(level)) return level;   // false if its city isn't released yet, or can't be loaded without a network
    }
    return {0, allLevels->GetMinLevel()};   // a level of the first city, which is most likely to be on the device
}

// Called if a level of the tile set event can't start, because the data of the level couldn't be loaded. Tells the player so.
void TileSetEventLevelStarter::OnCityMissing() {
    ResetIsInLevel();   // the player stays on the page of the event
    PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
    Assertions::Assert::IsTrue(false, "Failed to load WorldData");   // only logs a warning
    FTUEManager::GetInstance()->EndFTUE();                           // a tutorial may be waiting for the level
}

// The tile set event borrows its levels from all cities. Called when the city of the chosen level is loaded. Opens the popup that
// starts the level.
void TileSetEventLevelStarter::OnCityLoaded(const WorldData& city, WorldLevelIndex index, const SetupData& setupData) {
    // The level may have been chosen some time ago. Since then, an update of the city may have removed it.
    const bool isLevelMissing = index.levelIndex >= std::ssize(city.levels);
    if (isLevelMissing) {
        GetEvent().SetCachedLevelWorldLevelIndex({});   // choose another level next time
        return OnCityMissing();
    }
    const auto& level = city.levels[index.levelIndex];
    const float winChanceInCity = city.GetCurveValue(index.levelIndex);
    const int levelNumber = GetConfiguration().GetAbsoluteLevelIndex(index) + 1;
    level->Init(winChanceInCity, index, levelNumber);
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = index;   // keeps the city loaded

    // The event has its own rules for the level. They replace those of the city.
    const auto context = std::make_shared<TileSetLevelContext>();
    context->tileSetId = setupData.selectedTileSetId;
    context->seed = level->seedIntervals.GetRandomSeedForWinChance(setupData.winChance);   // decides how the tiles are dealt
    context->winChance = setupData.winChance;
    context->isHard = setupData.isHard;
    context->isMarkedHard = setupData.isMarkedHard;   // decides whether the popups look like those of a hard level
    ShowPlayPopup(level, context, /*force=*/false);
}

// Opens the popup that starts a level of the tile set event. Players without lives first see a popup that offers some. `force` only
// has an effect on the map, which is another ILevelStartLocation.
void TileSetEventLevelStarter::ShowPlayPopup(LevelRef level, ContextRef context, bool force) {
    context->fireflyCount = LevelEntry::ChooseFireflyCount(*level, *context);   // how many tiles get a firefly for another event
    if (GetPlayer().GetConsumables().GetHearts() < 1) return ShowMissingHearts(level, context);
    PlayPUData data;
    data.level = level;
    data.levelNumber = fmt::to_string(level->absoluteLevelNumber);
    data.levelContext = context;
    data.onPlay = [self = Handle(this)](LevelRef chosenLevel, ContextRef chosenContext, Attention attention) {
        if (!self) return;
        LevelEntry::RunEntry(self->Enter(chosenLevel, chosenContext, std::move(attention)), chosenLevel, chosenContext);
    };
    // The event keeps its levels while the player is in one of them. Allow it to change them again if the player closes this popup
    // without starting the level, or if the popup can't open because of another one.
    data.onClose = data.onUnopenable = ResetIsInLevel;
    PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::ClearStack, data);
}

// Players need a life to start a level. Called if they have none left. Opens a popup that offers some. When the player has got one,
// the popup that starts the level follows.
void TileSetEventLevelStarter::ShowMissingHearts(LevelRef level, ContextRef context) {
    HeartsPuData data;
    data.play = [=, self = Handle(this)] {
        if (self) self->ShowPlayPopup(level, context, /*force=*/true);   // `force` only has an effect for levels on the map
    };
    data.leave = data.onUnopenable = ResetIsInLevel;
    PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(Popup::OpenFlags::ClearStack, data);
}

// Starts a level of the tile set event. Bushes cover the screen like a curtain until the level is there. The caller runs this on
// PopupManager, because coroutines of the menu stop when the menu disappears.
//
// `attention` isn't used here, but as long as it exists, the player counts as busy, and no popup opens by itself.
CommandEnumerator TileSetEventLevelStarter::Enter(LevelRef level, ContextRef context, Attention attention) {
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    const int usualTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();   // the player has chosen it in the settings
    SelectTileSetToWin(*context);
    const auto tileSet = std::make_shared<LevelEntry::TileSetRef>();
    co_yield LevelEntry::LoadTileSetBehindCurtain(tileSet, level, context);
    const bool isTileSetLoaded = *tileSet != nullptr;
    if (!isTileSetLoaded) {   // the curtain is already open again
        GetPlayer().GetNonPersistent().selectedTileSetId = usualTileSetId;
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
        co_return;
    }
    co_yield GetEntry().MakeRoomForBoard();   // removes the map, and loads the scene for levels
    levelIsRunning = true;
    GetEvent().SetCachedLevelWorldLevelIndex({});   // choose another level next time, even if this one fails to start
    GetEntry().StartLevel(this, *tileSet, std::move(level), std::move(context));
}

// A tile set is a set of pictures for the tiles. Players usually choose one in the settings. But in a level of the tile set event,
// they play with the one that they can win there. Selects it for the next level.
void TileSetEventLevelStarter::SelectTileSetToWin(const LevelContext& context) {
    const int tileSetId = dynamic_cast<const TileSetLevelContext&>(context).tileSetId;
    const int usualTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    GetPlayer().GetNonPersistent().selectedTileSetId = GetConfiguration().HasTileSet(tileSetId) ? tileSetId : usualTileSetId;
}

// --- Return

// In the tile set event, players play special levels to win new pictures for their tiles. Called when the player has finished such
// a level, or has given up. Brings them back to the page of the event.
void TileSetEventLevelStarter::LeaveLevel(LeaveLevelType leaveType, const ProgressStruct&) {
    const bool wasRunning = std::exchange(levelIsRunning, false);
    const bool isStillOnPage = leaveType == LeaveLevelType::AbortFromMap;   // the player has given up before the level started
    if (isStillOnPage) return ResetIsInLevel();
    const bool isAlreadyComingBack = !wasRunning;   // this function was called twice for the same level
    if (isAlreadyComingBack) return;

    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = {};   // the city of the level needn't stay in memory any more
    // Analytics collects details about each level, which are only sent if there is an error in this level. Now they can be deleted.
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    const bool hasWon = leaveType == LeaveLevelType::Win;
    CommandDelegate comeBack = Commands::Try(ComeBack(hasWon, GetMap().Lock()), /*onError=*/ResetIsInLevel);
    Commands::RunOn(std::move(comeBack), PopupManager::GetInstance());
}

// Brings the player back from a level of the tile set event to the menu. Bushes cover the screen meanwhile, like a curtain. Then
// the event shows the result of the level, and offers can follow. As long as `mapLock` exists, the map ignores touches.
CommandEnumerator TileSetEventLevelStarter::ComeBack(bool hasWon, CommandLibrary::Token mapLock) {
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    co_yield WithTimeout("TransitionIn", [] {
        return CommandDelegate(PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes));
    });
    // The level had the pictures for the tiles that the player could win there. The next one has those from the settings again.
    GetPlayer().GetNonPersistent().selectedTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    GetMap().GetMenuSceneRoot()->SetActive(true);
    co_yield WithTimeout("Unload", [] { return CommandDelegate(ZuzivazSceneManager::Unload()); });   // removes the level
    co_yield ShowMap();
    AudioController::GetInstance().FadeOutMusic();
    co_yield WithTimeout("TransitionOut", [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    AudioController::GetInstance().FadeInMenuMusic();
    GetMap().ShowUI();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    mapLock = nullptr;
    sceneChange = nullptr;
    UpdateGoldCounters();
    finish(hasWon);   // shows the result
    co_yield WithTimeout("Events", [this] { return CommandDelegate(ShowEvents()); });
}

// Called when the player is back from a level. Lets the counters in the menu show the gold that the player got there for watching
// videos, and the gold in the piggy bank, which the player can buy.
void TileSetEventLevelStarter::UpdateGoldCounters() {
    if (const auto rewards = GetMap().GetComponentInChildren<MainScreenRewardView>(/*withInactive=*/true)) rewards->Land();
    const auto piggyBank = GetMap().GetComponentInChildren<PiggyBankButton>(/*withInactive=*/true);
    if (!piggyBank || !DataFramework::Get<PiggyBankManager>()->IsUnlocked()) return;
    Commands::RunOn(piggyBank->UpdateProgress(GetPlayer().GetConsumables().GetPiggyBankGold()), PopupManager::GetInstance());
}

// The city on the map is removed while the player is in a level. Loads it again after a level of the tile set event. If that fails,
// shows the world map instead, where the player can choose a city.
CommandEnumerator TileSetEventLevelStarter::ShowMap() {
    LevelMapBehaviour& map = GetMap();
    map.LoadCityAgain();
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    co_yield Commands::WaitForFrames(1);   // lets new objects on the map run their OnStart()
    const bool isCityLoaded = map.IsLevelMapReady();
    if (isCityLoaded) {
        map.SetActivated(true);   // accepts touches
    } else {
        const Attention attention = Attention::TakeFromOthers();   // cancels popups that were about to open by themselves
        WorldMapMenu::GetInstance()->CloseCityMap(attention);      // shows the world map
    }
}

// Called when the player is back from a level of the tile set event. Other popups can open now, for example offers. But first, the
// player sees the result of the level, and perhaps a tutorial.
CommandEnumerator TileSetEventLevelStarter::ShowEvents() {
    co_yield Commands::WaitWhile([this] {
        if (levelIsRunning) return false;   // the player has already started the next level, so there is nothing to wait for
        const bool isShowingResult = GetEvent().IsInLevel();   // stays true after the level, until the player has seen the result
        const bool isTutorialRunning = eventDelay.IsHeld();    // tutorials keep a token of `eventDelay`
        return isShowingResult || isTutorialRunning || !PopupManager::GetInstance().IsIdle();
    });
    if (levelIsRunning) co_return;   // the popups follow after that level
    MapVisits& visits = *GetMap().GetComponent<MapVisits>();
    co_yield visits.ShowEvents(visits.BeginVisit(MapOccasion::TileSetReturn));
}

}  // namespace Corvex::Zuzivaz
