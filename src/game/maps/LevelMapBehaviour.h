#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/commands/Holders.h"
#include "game/foundation/settings/Setting.h"
#include "game/menu/MenuUI.h"
#include "game/menu/PageMaps.h"
#include "game/popups/framework/IBackButtonListener.h"
#include "game/state/trees/ProgressStruct.h"

namespace Engine {
class Button;
}

namespace Corvex {

class CityGate;
class InterfaceQuickStartButton;
class Landmark;
class LevelButton;
class WorldSetting;

namespace Zuzivaz {
struct WorldData;
}

// The map of a city, with its levels, gates and landmarks. After the last city it shows the Lantern Festival instead. There is
// only one map, which exists as long as the menu. Open a city like this:
//
//     map->SetActive(true);
//     map->SetWorldData(world);
//     co_yield Commands::WaitWhile([map] { return map->IsLoading(); });
//     if (!map->IsLevelMapReady()) …   // the city couldn't be loaded: tell the player, and go back
//     map->SetActivated(true);
//     map->LevelMapEntered();
//
// The title screen opens the first city. Instead of LevelMapEntered(), it calls MapVisits::AfterFirstLoad().
//
// This class only holds the objects on the map. Other components of the same scene object do the rest: MapVisits shows events and
// tutorials, LevelEntry starts levels, LevelReturn shows their results, and MapHighlights marks levels.
class LevelMapBehaviour : public Engine::Component, public IBackButtonListener, public IMapOnPage, public IAddressesRegister {
public:
    using WorldRef = std::shared_ptr<const Zuzivaz::WorldData>;

    void SetActive(bool active);
    void SetWorldData(WorldRef newWorldData);
    bool IsLoading() const { return isLoading; }
    bool IsLevelMapReady() const { return isLevelMapReady; }
    Engine::Event<> levelMapReady;
    void SetActivated(bool isActivated);   // enables scrolling and the level buttons
    bool IsActivated() const { return activated; }
    void LevelMapEntered() { ShowUI(); }

    // For cities that can't be loaded, or that are still being downloaded in the background.
    bool IsDownloading(int city) const { return city == downloadingCity && !cityDownload.IsDone(); }
    void ExplainMissingCity(int city) const;

    // RemoveView() unloads the city while a level is played, and LoadCityAgain() loads it again.
    void RemoveView();
    void LoadCityAgain();
    void PreloadPictures();   // call this before LoadCityAgain(), while the screen is still covered

    Engine::Event<const ProgressStruct&> landmarkOrGateClaimed;
    bool enableSelfieFTUE = false;                  // set after the tutorial about landmarks

    // Blocks all touches on the map as long as the token exists.
    [[nodiscard]] CommandLibrary::Token Lock() { return lock.Hold(); }
    bool IsLocked() const { return lock.IsHeld(); }
    bool OnGoogleBackButtonPressed() override;

    // The city and its objects. While no city is loaded, lists are empty and handles are null.
    const WorldRef& GetWorldData() const { return worldData; }
    bool IsLanternFestival() const;                   // whether the map shows the Lantern Festival
    const std::string& GetCityName() const { return cityName; }
    bool IsCurrentWorld() const;                      // whether this is the furthest city that the player has reached
    int GetCityId() const;
    WorldSetting& GetWorldSetting() const;
    const std::vector<Engine::Handle<LevelButton>>& GetLevelButtons() const { return levelButtons; }
    const std::vector<Engine::Handle<CityGate>>& GetGates() const { return gateButtons; }
    const std::vector<Engine::Handle<Landmark>>& GetLandmarks() const { return landmarks; }
    Engine::Handle<Engine::SceneObject> GetCityMap() const { return cityMap; }
    Engine::Handle<LevelButton> GetButton(int levelIndex) const;
    Engine::Handle<Landmark> GetLandmark(int index) const;
    int GetCurrentLandmarkIndex() const;      // index of the first unclaimed landmark, or -1

    Engine::Handle<Engine::SceneObject> GetAvatar() const { return avatar; }
    void SetActiveAvatar(bool active);
    void UpdateAvatar();
    void UpdateQuickPlayButton();

    // The menu around the map.
    Engine::Handle<MenuUI> GetMenuUi() const { return GetComponentInParent<MenuUI>(); }
    Engine::Handle<PageMaps> GetPage() const { return GetComponentInParent<PageMaps>(); }
    const Engine::Handle<InterfaceQuickStartButton>& GetQuickStartButton() const { return interfaceQuickStartButton; }
    const Engine::Handle<Engine::SceneObject>& GetMenuSceneRoot() const { return menuSceneRoot; }
    void ShowUI() { SlideControls(true); }
    void SlideControls(bool transIn);            // slides the controls of menu and map in or out
    void HideControlsDuringPopups(bool isOn);    // whether the controls slide out while a popup is open
    [[nodiscard]] CommandLibrary::Token HideControls() { return controlsHidden.Hold(); }   // hidden as long as the token exists
    void Leave();                                // call this when the world map opens

    void SetWidth(float newWidth) override;
    std::set<std::string> GetDynamicAddressesToStay() const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    bool IsNextCityAwaited() const;
    void RepairSouvenirClaims();
    void AddView();
    void DownloadCity(std::function<bool()> isWanted);
    void LoadCityMap(std::function<bool()> isWanted, int retryCount);
    void ShowCityMap(Engine::SceneObject& loadedMap);
    void FinishLoading();
    void ClearView();
    void RememberPictures();
    void InitButtons();
    void InitLevels();
    void ScrollToPlayer();
    void ReportDifference(const char* what, int configured, int onMap) const;
    void FitStrips();
    void OnProgressChanged(const SettingTexts& changes);
    void ShowProgress();
    void OnLocked(bool isLocked);
    void OnFirstPuOpening();
    void OnLastPuClosing();
    void ShowUIAfterPopups();
    CommandLibrary::CommandEnumerator WaitToShowUI();
    CommandLibrary::CommandEnumerator WaitForEndOfPopups();
    CommandLibrary::CommandEnumerator WaitForNextPopup();

    Engine::Handle<Engine::SceneObject> menuSceneRoot;   // hidden while a level is played
    Engine::Handle<Engine::SceneObject> avatarTemplate;
    Engine::Handle<InterfaceQuickStartButton> interfaceQuickStartButton;
    Engine::Handle<Zuzivaz::InterfaceTransition> mapUITransition;

    WorldRef worldData;
    Engine::Handle<Engine::SceneObject> cityMap;         // null while no city is loaded
    std::string cityName;   // name of the loaded version, even if an experiment has selected another version since then
    int cityId = 0;                                      // stays valid if the city is withdrawn
    std::vector<Engine::Handle<LevelButton>> levelButtons;
    std::vector<Engine::Handle<CityGate>> gateButtons;
    std::vector<Engine::Handle<Landmark>> landmarks;
    Engine::Handle<Engine::SceneObject> avatar;
    std::vector<std::weak_ptr<const Engine::Sprite>> lastPictures;
    int viewGeneration = 0;                              // lets a stale AddView() notice that the view was removed or loaded again
    ContentHandle cityDownload;                          // continues in the background if it takes too long
    std::optional<int> downloadingCity;                  // the city that `cityDownload` belongs to; empty after it has opened
    bool isLoading = false, isLevelMapReady = false;
    bool activated = false;
    bool isOutdated = false;                             // avatar and large button are updated once the player can use the map
    CommandLibrary::Holders lock, controlsHidden;
    std::vector<CommandLibrary::Token> blocks;           // held while the map is locked
    float width = 750;
};

}  // namespace Corvex
