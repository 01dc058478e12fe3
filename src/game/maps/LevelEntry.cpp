#include "game/maps/LevelEntry.h"

#include <algorithm>
#include <ranges>

#include "engine/core/Random.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/content/TileSetData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/records/LevelTuning.h"
#include "game/config/segmentation/SegmentationData.h"
#include "game/content/AddressableManager.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/maps/EndOfContentMap.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapHighlights.h"
#include "game/maps/MapVisits.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/play/popups/entry/PreLevelBoosters.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/PopUpNewHearts.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Handle;
using Popup::PopupManager;
using Zuzivaz::LevelContext;
using Zuzivaz::LevelData;

REGISTER_COMPONENT(LevelEntry)

LevelMapBehaviour& LevelEntry::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

// Called when the player wants to start a level. Opens a popup in which they choose boosters, and then start it. If they have no
// lives left, a popup that offers lives comes first. `force` opens the popup even while the map is locked, for example for an
// animation.
void LevelEntry::ShowPlayPopup(LevelRef level, ContextRef context, bool force) {
    // A tutorial asks new players to tap the first level. This tap must work, even if something has locked the map.
    const bool isAtFirstLevel = GetPlayer().GetProgress().GetMaxLevel() < 1;
    if (GetMap().IsLocked() && !force && !isAtFirstLevel) return;
    Attention::TakeFromOthers();   // cancels popups that were about to open by themselves
    if (!context) context = std::make_shared<LevelContext>();   // for ordinary levels of a city
    context->fireflyCount = ChooseFireflyCount(*level, *context);   // in some events, players collect fireflies in levels
    const bool hasLife = GetPlayer().GetConsumables().GetHearts() >= 1;
    if (!hasLife) return ShowMissingHearts(std::move(level), std::move(context));

    Zuzivaz::PlayPUData data;
    data.level = std::move(level);
    data.levelNumber = fmt::to_string(data.level->absoluteLevelNumber);
    data.levelContext = std::move(context);
    data.onPlay = [entry = Handle(this)](LevelRef chosenLevel, ContextRef chosenContext, Attention attention) {
        if (entry) entry->EnterLevel(std::move(chosenLevel), std::move(chosenContext), std::move(attention));
    };
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupPlay>(Popup::OpenFlags::ClearStack, data);
}

// Players need a life to start a level. Offers more lives if they have none left, and then opens the popup that starts the level.
void LevelEntry::ShowMissingHearts(LevelRef level, ContextRef context) {
    Zuzivaz::HeartsPuData data;
    data.play = [entry = Handle(this), level, context] {
        if (entry) entry->ShowPlayPopup(level, context, /*force=*/true);   // even if the map has been locked since then
    };
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopUpNewHearts>(Popup::OpenFlags::ClearStack, data);
}

// Opens the popup that starts the player's next level, even if the map is locked. If a gate is in the way and their ticket is
// complete, shows how to open it. Returns false if the next level isn't on this map, for example because it shows an earlier city.
bool LevelEntry::PlayCurrentLevel() {
    LevelMapBehaviour& map = GetMap();
    if (map.IsLanternFestival()) {   // the map after the last city, whose levels are chosen at random
        GetComponent<EndOfContentMap>()->Play(/*force=*/true);
        return true;
    }
    if (!map.IsCurrentWorld()) return false;
    if (GetPlayer().GetProgress().IsClosedGateReached() && InterfaceTicketUi::GetInstance()->IsTicketOpenable()) {
        GetComponent<MapVisits>()->ShowCity();   // they may be on another page of the menu, or on the world map
        const bool isCityStillOpening = !GetObject().IsActive();
        if (!isCityStillOpening) GetComponent<MapHighlights>()->ShowWayThroughGate();
        return true;
    }
    const auto button = map.GetButton(map.GetWorldSetting().GetCurrentLevel().GetIndex());
    if (!button || !button->GetData()) return false;
    ShowPlayPopup(button->GetData(), /*context=*/nullptr, /*force=*/true);
    return true;
}

// Called when the player taps the large button on the map of a city. It usually starts their next level, but they may have to
// download another city or open a gate first. Until a new city is on the device, players who know the Lantern Festival go on there.
void LevelEntry::PlayWorldLevel(int levelIndex) {
    LevelMapBehaviour& map = GetMap();
    if (map.IsLocked()) return;
    const int nextCity = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    if (nextCity != map.GetCityId()) {
        return WorldMapMenu::GetInstance()->OpenCityMap(EndOfContentMap::IsOpen() ? WorldLevelIndex::endOfContentWorld : nextCity);
    }
    if (GetPlayer().GetProgress().IsClosedGateReached()) return GetComponent<MapHighlights>()->ShowWayThroughGate();
    const auto button = map.GetButton(levelIndex);
    if (button && button->GetData()) ShowPlayPopup(button->GetData(), /*context=*/nullptr, /*force=*/false);
}

namespace {

// Returns how many ordinary tiles a level has. They have a picture, their "face", and the player matches two with the same face.
int CountFaceTiles(const LevelData& level) {
    return static_cast<int>(std::ranges::count(level.tileData, Zuzivaz::TileType::Face, &Zuzivaz::TileData::type));
}

// Returns the running event in which the player collects fireflies, or null.
const MicroEvent* FindActiveFireflyEvent() {
    MicroEventsManager& manager = DataFramework::Get<TriggerManager>()->GetMicroEventsManager();
    const MicroEvent* event = manager.GetCurrentWatermarkEvent();   // can still return an event that the player has completed
    const auto activeEvents = manager.GetActive();
    const auto isSameEvent = [&](const auto& active) { return active->id == event->id; };
    const bool isActive = event && std::ranges::any_of(activeEvents, isSameEvent, &MicroEventsManager::Item::config);
    return isActive ? event : nullptr;
}

// Returns true if the player has won this level of a city before.
bool WasWon(const LevelData& level) {
    UserProgress& progress = GetPlayer().GetProgress();
    const bool isBeforeFurthestLevel = level.worldLevelIndex < progress.GetMax();
    // Winning the furthest level usually unlocks the next one, which then is the furthest. But if a closed gate follows, the level
    // stays the furthest one, although it is won.
    return isBeforeFurthestLevel || progress.IsClosedGateReached();
}

// In some events, players collect fireflies, which sit on the tiles of levels. Returns true if a level of a city can have them. The
// event may only allow certain levels. `countsIfWon` tells whether it allows levels that the player has won before.
bool HasCityLevelFireflies(const LevelData& level, const MicroEvent& event, bool countsIfWon) {
    if (WasWon(level) && !countsIfWon) return false;
    const SegmentationData* segmentation = event.GetSegmentation();   // limits the event to some players and levels
    const bool allowsAllLevels = !segmentation || !segmentation->level;
    if (allowsAllLevels) return true;
    const int levelIndex = level.absoluteLevelNumber - 1;
    return std::ranges::any_of(*segmentation->level, [=](const Range& levels) { return levels.IsInRange(levelIndex); });
}

}  // namespace

// In some events, players collect fireflies, which sit on the tiles of a level. Called before a level starts. Returns how many
// tiles get a firefly: a random share, or 0 if the level doesn't count for the event. Some names call fireflies watermarks ("Wm").
int LevelEntry::ChooseFireflyCount(const LevelData& level, const LevelContext& context) {
    const MicroEvent* event = FindActiveFireflyEvent();   // null if no such event is running
    const bool isTileSetLevel = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context);   // belongs to another event
    if (!event || isTileSetLevel) return 0;

    const int tileCount = CountFaceTiles(level);
    const Watermark* rule = GetConfiguration().GetWatermark(tileCount);   // small and large levels have different rules
    const WmWeight* percentRange = rule ? rule->ChooseRandomShare() : nullptr;   // null if the level gets no fireflies this time
    if (!percentRange || !percentRange->min || !percentRange->max) return 0;

    // Levels of the Lantern Festival, which follows after the last city, always count. For the levels of a city, it depends on the
    // event, and on whether the player has won the level before.
    const bool isFestivalLevel = dynamic_cast<const Zuzivaz::EOCLevelContext*>(&context);
    const bool countsIfWonBefore = rule->onWonLevels.value_or(false);
    if (!isFestivalLevel && !HasCityLevelFireflies(level, *event, countsIfWonBefore)) return 0;
    const float share = Engine::Random::Range(*percentRange->min / 100, *percentRange->max / 100);
    return static_cast<int>(share * static_cast<float>(tileCount));
}

// A tap on the large button of the map starts the next level. Also counts full-screen advertisements, because some popups only open
// by themselves after one.
void LevelEntry::OnCreate() {
    GetMap().GetQuickStartButton()->onQuickStartClicked.Add(this, &LevelEntry::PlayWorldLevel);
    DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().showingAdChanged.Add(*this, [](bool isShowing) {
        if (isShowing) ++DataFramework::Get<AutoPopupLogic>()->interstitialOpenedCount;
    });
}

// Called when the player starts a level in its popup. Leads them from the map into the level. As long as `attention` exists, no
// other popup opens by itself.
void LevelEntry::EnterLevel(LevelRef level, ContextRef context, Attention attention) {
    UserNonPersistent& selected = GetPlayer().GetNonPersistent();
    selected.SetSelectedLevelIndex(level->worldLevelIndex.levelIndex);
    selected.selectedTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();   // how the tiles look
    // Start to load the background of the level, so that it is ready when the level begins. The tile set event has its own.
    const bool isTileSetLevel = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(context.get());
    DataFramework::Get<AddressableManager>()->PreWarmAssets({Zuzivaz::GameView::FindBackground(isTileSetLevel)});
    RunEntry(Enter(level, context, std::move(attention)), level, context);   // gives the player's boosters back if this fails
}

// Runs the steps from the start popup into the level. If a step fails, gives the chosen boosters back to the player.
void LevelEntry::RunEntry(CommandEnumerator steps, LevelRef level, ContextRef context) {
    Commands::RunOn(Commands::Try(std::move(steps), [=] { Cancel(*level, *context); }), PopupManager::GetInstance());
}

// Called when a level couldn't be started. Gives the boosters back that the player has chosen for it.
void LevelEntry::Cancel(const LevelData& level, LevelContext& context) {
    Zuzivaz::PreLevelBoosters::RefundBoosters(level, context);
    GetPlayer().GetProgress().GetTileSetEvent().SetIsInLevel(false);
    FTUEManager::GetInstance()->EndFTUE();   // a tutorial may be waiting for the level
}

namespace {

// Loads a tile set, which contains the pictures for the tiles of a level. Stores it in `result`, which stays null if that fails.
CommandDelegate LoadTileSet(const std::string& name, std::shared_ptr<LevelEntry::TileSetRef> result) {
    return Commands::WaitForCall([result, name](Commands::Done done) {
        const auto onLoaded = [result, done](const LevelEntry::TileSetRef& tileSet) {
            *result = tileSet;
            if (tileSet->faceTileSprite) tileSet->faceTileSprite->texture->Preload();   // all tiles of a set share this texture
            done();
        };
        RuntimeTileSetAddressable(name).GetDataAsync(onLoaded, /*errorCallback=*/done);
    });
}

}  // namespace

// Called when the player starts a level. Closes a curtain in front of the map. Behind it, loads the pictures for the level's tiles,
// which are called a tile set, and stores them in `result`. If that fails, `result` stays null, and the level can't start: the
// curtain opens again, and the player gets back the boosters that they have chosen for the level.
CommandEnumerator LevelEntry::LoadTileSetBehindCurtain(std::shared_ptr<TileSetRef> result, LevelRef level, ContextRef context) {
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes);
    const std::string selectedTileSet = GetConfiguration().GetTileSetNameOfNextLevel();   // players choose how their tiles look
    const std::string defaultTileSet = GetConfiguration().GetTileSetName(ContentContainer::defaultTileSetId);
    co_yield LoadTileSet(selectedTileSet, result);
    // If that has failed, try the default tile set. But in levels of the tile set event, players must see the one they can win.
    const bool isTileSetLevel = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(context.get());
    const bool canUseDefault = !isTileSetLevel && defaultTileSet != selectedTileSet;
    if (!*result && canUseDefault) co_yield LoadTileSet(defaultTileSet, result);
    const bool isLoaded = *result != nullptr;
    if (isLoaded) co_return;   // the curtain stays closed until the level has started
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
    Logger::Log(Logger::LogCode::GameViewLoadingError, "Failed to load the tile set", selectedTileSet);
    Cancel(*level, *context);   // gives the boosters back
}

// Called when the player has started a level, and a curtain covers the map. Replaces the map of the city with the empty scene in
// which levels are played.
CommandEnumerator LevelEntry::MakeRoomForBoard() {
    GetMap().SetActivated(false);
    AudioController::GetInstance().FadeOutMenuMusic();
    GetMap().RemoveView();
    PreloadTileSetToChoose();   // during the level, some new players choose how their tiles look
    co_yield Zuzivaz::ZuzivazSceneManager::Load();
}

// A tile set is a set of pictures for the tiles. In an experiment, some new players choose between the default tile set and another
// one during a level. Starts loading the other one before the level, so that they needn't wait for it.
void LevelEntry::PreloadTileSetToChoose() {
    const auto otherId = DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().GetExperimentalTileSet();
    if (!otherId) return;   // the player isn't in the experiment
    const RuntimeTileSetAddressable otherTileSet(GetConfiguration().GetTileSetName(*otherId));
    DataFramework::Get<AddressableManager>()->PreWarmAssets({otherTileSet.GetTileSetDataAssetAddress()});
}

// Replaces the menu with the level. When the player leaves the level, it calls `from`, which brings them back to
// where they started it.
void LevelEntry::StartLevel(Handle<Zuzivaz::ILevelStartLocation> from, TileSetRef tileSet, LevelRef level, ContextRef context) {
    AudioController::GetInstance().FadeInGameMusic();
    GetMap().GetMenuSceneRoot()->SetActive(false);
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("ZuzivazScene");
    Zuzivaz::GameController& controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    controller.InjectLevelStarter(from);
    controller.SetTileSet(std::move(tileSet));
    controller.StartLevel(std::move(level), std::move(context));
}

// Called when the player has started a level in its popup. A curtain closes in front of the map, and the level replaces the map
// behind it. Run this coroutine on the popup manager, not on the map: the map is hidden before the level starts, which stops its
// coroutines. As long as this function keeps `attention`, no other popup opens by itself.
CommandEnumerator LevelEntry::Enter(LevelRef level, ContextRef context, Attention attention) {
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    const auto tileSet = std::make_shared<TileSetRef>();
    co_yield LoadTileSetBehindCurtain(tileSet, level, context);   // closes the curtain, and loads the pictures for the tiles
    const bool isTileSetLoaded = *tileSet != nullptr;
    if (!isTileSetLoaded) {   // the level can't start, so the curtain has opened again
        levelIndex = {};      // this may still be the previous level, whose results the map was showing
        co_return;
    }
    co_yield MakeRoomForBoard();   // removes the map, and loads the scene in which levels are played
    levelIndex = level->worldLevelIndex.levelIndex;
    StartLevel(GetComponent<Zuzivaz::ILevelStartLocation>(), *tileSet, std::move(level), std::move(context));
}

}  // namespace Corvex
