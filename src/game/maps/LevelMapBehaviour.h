#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/menu/PageMaps.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class WorldSetting;

namespace Zuzivaz {
struct WorldData;
}

// The map on which the player travels through a city, from level to level; or, behind the last city, the screen of the
// levels that never end. There is one, as long as the menu lives. Who opens it goes this way:
//
//     map->SetActive(true);
//     map->SetWorldData(world);
//     co_yield Commands::WaitWhile([map] { return map->IsLoading(); });
//     if (!map->IsLevelMapReady()) …   // its picture can't be had: tell so, and stay where the player was
//     map->SetActivated(true);
//     map->LevelMapEntered();          // the title screen, which opens it once, calls AfterFirstLoad
class LevelMapBehaviour : public Engine::Component,
                          public Zuzivaz::ILevelStartLocation,
                          public Popup::ILevelMap,
                          public IMapOnPage {
public:
    using WorldRef = std::shared_ptr<const Zuzivaz::WorldData>;
    using Action = std::function<void()>;

    void SetActive(bool active);
    void SetWorldData(WorldRef newWorldData);
    bool IsLoading() const { return isLoading; }
    bool IsLevelMapReady() const { return isLevelMapReady; }
    Engine::Event<> levelMapReady;
    void SetActivated(bool isActivated) { activated = isActivated; }   // scrolling and levels answer
    void AfterFirstLoad();
    void LevelMapEntered() {}

    // To the world map, which shows what the progress tells. The action runs once it has come.
    void CloseCityMap(const ProgressStruct& progress, bool reloadWorlds = false, Action afterAction = {},
                      bool releaseCurrentCityAsset = false) {}
    void ReloadCity() override {}

    // Levels, from the popup before to the way back. What a gate or a landmark gives is shown without a way of leaving.
    bool PlayCurrentLevel() override;
    void ShowPlayPU(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context,
                    bool force) override;
    void LeaveLevel(LeaveLevelType leaveType, const ProgressStruct& progress) override;
    void ApplyProgress(const ProgressStruct& progress, std::optional<LeaveLevelType> leaveType = {}) {}

    // While a sequence has the map for itself. Keys are those who block: the map takes touches again when the last has gone.
    bool IsInBlockingQueue() const { return isInBlockingQueue; }
    void SetInBlockingQueue(bool isBlocked);
    void SetUiBlock(bool active, Popup::UiBlocker blocker, const std::string& blockKey) override;

    const WorldRef& GetWorldData() const { return worldData; }
    bool IsCurrentWorld() const;              // the player's furthest
    WorldSetting& GetWorldSetting() const;    // of the city that is shown

    void SetWidth(float newWidth) override { width = newWidth; }   // of the page in which it lies
    void TryShowEvents(bool force) override {}         // popups of timed events, once the map is in view

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OpenReachedGate();
    CommandLibrary::CommandEnumerator EnterLevel(std::shared_ptr<Zuzivaz::LevelData> level,
                                                 std::shared_ptr<Zuzivaz::LevelContext> context);
    void GiveFirstStock(WorldLevelIndex level);
    void ShowMissingHearts();

    Engine::Handle<Engine::SceneObject> menuSceneRoot;   // hidden while a level is played
    Engine::Handle<Engine::Button> playButton;
    WorldRef worldData;
    bool isLoading = false, isLevelMapReady = false;
    bool activated = false;
    bool isInBlockingQueue = false;
    std::set<std::string> uiBlockedKeys;
    float width = 750;
};

}  // namespace Corvex
