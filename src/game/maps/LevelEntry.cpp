#include "game/maps/LevelEntry.h"

#include <algorithm>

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
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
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

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Handle;
using Popup::PopupManager;
using Zuzivaz::LevelContext;
using Zuzivaz::LevelData;

REGISTER_COMPONENT(LevelEntry)

LevelMapBehaviour& LevelEntry::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

// If the map is locked, the popup only opens if `force` is true. The first level is an exception: new players can always start it.
void LevelEntry::ShowPlayPU(LevelRef level, ContextRef context, bool force) {
    if (GetMap().IsLocked() && !force && GetPlayer().GetProgress().GetMaxLevel() > 0) return;
    Attention::Take();   // cancels popups that were about to open by themselves
    if (!context) context = std::make_shared<LevelContext>();
    context->waterMarkCount = CalculateWatermarkCount(*level, *context);
    if (GetPlayer().GetConsumables().GetHearts() < 1) return ShowMissingHearts(std::move(level), std::move(context));

    Zuzivaz::PlayPUData data;
    data.level = std::move(level);
    data.levelNumber = fmt::to_string(data.level->absoluteLevelNumber);
    data.levelContext = std::move(context);
    data.onPlay = [entry = Handle(this)](LevelRef chosen, ContextRef with, Attention attention) {
        if (entry) entry->EnterLevel(std::move(chosen), std::move(with), std::move(attention));
    };
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupPlay>(Popup::OpenFlags::ClearStack, data);
}

void LevelEntry::ShowMissingHearts(LevelRef level, ContextRef context) {
    Zuzivaz::HeartsPuData data;
    data.play = [entry = Handle(this), level, context] {
        if (entry) entry->ShowPlayPU(level, context, true);
    };
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopUpNewHearts>(Popup::OpenFlags::ClearStack, data);
}

bool LevelEntry::PlayCurrentLevel() {
    LevelMapBehaviour& map = GetMap();
    if (map.IsEOC()) return GetComponent<EndOfContentMap>()->Play(), true;
    if (!map.IsCurrentWorld()) return false;
    const auto button = map.GetButton(map.GetWorldSetting().GetCurrentLevel().GetIndex());
    if (!button || !button->GetData()) return false;
    ShowPlayPU(button->GetData(), nullptr, true);
    return true;
}

void LevelEntry::PlayWorldLevel(int levelIndex) {
    LevelMapBehaviour& map = GetMap();
    if (map.IsLocked()) return;
    if (const auto city = map.GetCityToContinueIn()) return WorldMapMenu::GetInstance()->OpenCityMap(*city);
    if (!map.IsCurrentWorld() || map.IsEOC()) return;
    if (GetPlayer().GetProgress().IsClosedGateReached()) return GetComponent<MapHighlights>()->ShowWayThroughGate();
    const auto button = map.GetButton(levelIndex);
    if (button && button->GetData()) ShowPlayPU(button->GetData(), nullptr, true);
}

// Returns how many tiles of the level carry fireflies: a random share of all face tiles, or 0 if no running event counts
// fireflies.
int LevelEntry::CalculateWatermarkCount(const LevelData& level, const LevelContext& context) {
    MicroEventsManager& manager = DataFramework::Get<TriggerManager>()->GetMicroEventsManager();
    const MicroEvent* event = manager.GetCurrentWatermarkEvent();
    const auto running = manager.GetActive();
    const bool isRunning = event && std::ranges::any_of(running, [&](const auto& item) { return item.first->id == event->id; });
    if (!isRunning || dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context)) return 0;

    const auto faces = static_cast<int>(std::ranges::count(level.tileData, Zuzivaz::TileType::Face, &Zuzivaz::TileData::type));
    const Watermark* watermark = GetConfiguration().GetWatermark(faces);
    const WmWeight* weight = watermark ? watermark->GetWeight() : nullptr;
    if (!weight || !weight->min || !weight->max) return 0;
    if (!dynamic_cast<const Zuzivaz::EOCLevelContext*>(&context)) {
        UserProgress& progress = GetPlayer().GetProgress();
        const bool wasWon = progress.IsClosedGateReached() || level.worldLevelIndex < progress.GetMax();
        if (wasWon && watermark->onWonLevels != true) return 0;
        const SegmentationData* rule = event->GetSegmentation();
        const auto fits = [index = level.absoluteLevelNumber - 1](const Range& range) { return range.IsInRange(index); };
        if (rule && rule->level && std::ranges::none_of(*rule->level, fits)) return 0;
    }
    return static_cast<int>(Engine::Random::Range(*weight->min / 100, *weight->max / 100) * static_cast<float>(faces));
}

void LevelEntry::OnCreate() {
    GetMap().GetQuickStartButton()->onQuickStarClicked.Add(this, &LevelEntry::PlayWorldLevel);
    DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().showingAdChanged.Add(*this, [](bool isShowing) {
        if (isShowing) ++DataFramework::Get<AutoPopupLogic>()->interstitialOpenedCount;
    });
}

void LevelEntry::EnterLevel(LevelRef level, ContextRef context, Attention attention) {
    UserNonPersistent& selected = GetPlayer().GetNonPersistent();
    selected.SetSelectedLevelIndex(level->worldLevelIndex.levelIndex);
    selected.selectedTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    const bool isOfTileSet = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(context.get());
    DataFramework::Get<AddressableManager>()->PreWarmAssets({Zuzivaz::GameView::FindBackground(isOfTileSet)});
    RunEntry(Enter(level, context, std::move(attention)), level, context);
}

// Runs the steps from the start popup into the level. If a step fails, gives the chosen boosters back to the player.
void LevelEntry::RunEntry(CommandEnumerator steps, LevelRef level, ContextRef context) {
    Commands::RunOn(Commands::Try(std::move(steps), [=] { Cancel(*level, *context); }), PopupManager::GetInstance());
}

void LevelEntry::Cancel(const LevelData& level, LevelContext& context) {
    Zuzivaz::PreLevelBoosters::RefundBoosters(level, context);
    GetPlayer().GetProgress().GetTileSetEvent().SetIsInLevel(false);
    FTUEManager::GetInstance()->EndFTUE();   // a tutorial may be waiting for the level
}

CommandEnumerator LevelEntry::LoadTileSet(std::shared_ptr<TileSet> tileSet, LevelRef level, ContextRef context) {
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes);
    const auto load = [tileSet](const std::string& name) {
        return Commands::WaitForCall([tileSet, name](Commands::Done done) {
            const auto take = [tileSet, done](const TileSet& data) {
                *tileSet = data;
                if (data->faceTileSprite) data->faceTileSprite->texture->Preload();   // all tiles of a set share this texture
                done();
            };
            RuntimeTileSetAddressable(name).GetDataAsync(take, done);
        });
    };
    const std::string own = GetConfiguration().GetSelectedTileSetName();
    const std::string usual = GetConfiguration().GetTileSetName(ContentContainer::defaultTileSetId);
    co_yield load(own);
    const bool isOfTileSet = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(context.get());
    if (!*tileSet && !isOfTileSet && usual != own) co_yield load(usual);   // fall back to the default tile set
    if (*tileSet) co_return;
    co_yield PopupManager::GetInstance().WaitForTransitionOut();
    Logger::Log(Logger::LogCode::GameViewLoadingError, "Failed to load the tile set", GetConfiguration().GetSelectedTileSetName());
    Cancel(*level, *context);
}

CommandEnumerator LevelEntry::MakeRoomForBoard() {
    GetMap().SetActivated(false);
    AudioController::GetInstance().FadeOutMenuMusic();
    GetMap().RemoveView();
    PrepareTileSetToChoose();
    co_yield Zuzivaz::ZuzivazSceneManager::WaitForLoaded();
}

// In an experiment, new players choose between two tile sets during a level. Starts loading the one that isn't the default.
void LevelEntry::PrepareTileSetToChoose() {
    const auto offered = DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().GetExperimentalTileSet();
    if (!offered) return;
    const RuntimeTileSetAddressable tileSet(GetConfiguration().GetTileSetName(*offered));
    DataFramework::Get<AddressableManager>()->PreWarmAssets({tileSet.GetTileSetDataAssetAddress()});
}

void LevelEntry::StartLevel(Handle<Zuzivaz::ILevelStartLocation> from, TileSet tileSet, LevelRef level, ContextRef context) {
    AudioController::GetInstance().FadeInGameMusic();
    GetMap().GetMenuSceneRoot()->SetActive(false);
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("ZuzivazScene");
    Zuzivaz::GameController& controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    controller.InjectLevelStarter(from);
    controller.SetTileSet(std::move(tileSet));
    controller.StartLevel(std::move(level), std::move(context));
}

// Run this coroutine on the popup manager, not on the map. The map is hidden before the level starts, which stops its coroutines.
CommandEnumerator LevelEntry::Enter(LevelRef level, ContextRef context, Attention) {
    const CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    LevelMapBehaviour& map = GetMap();
    const auto tileSet = std::make_shared<TileSet>();
    co_yield LoadTileSet(tileSet, level, context);
    if (!*tileSet) {
        levelIndex = {};
        co_return;
    }
    co_yield MakeRoomForBoard();
    levelIndex = level->worldLevelIndex.levelIndex;
    lastProgressAtGateIndex = map.IsEOC() ? -1 : map.GetWorldSetting().GetProgressAtGateIndex();
    StartLevel(GetComponent<Zuzivaz::ILevelStartLocation>(), *tileSet, std::move(level), std::move(context));
}

}  // namespace Corvex
