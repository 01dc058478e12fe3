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
#include "game/foundation/settings/Setting.h"
#include "game/menu/MenuUI.h"
#include "game/menu/PageMaps.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/IBackButtonListener.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/state/trees/ProgressStruct.h"

namespace Engine {
class Button;
}

namespace Corvex {

class CityGate;
class InterfaceLandmarkUi;
class InterfaceQuickStartButton;
class InterfaceTicketUi;
class Landmark;
class LevelButton;
class WorldMapMenu;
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
//
// It holds what stands on the map. What happens there has classes of its own, beside it on its object: MapScroll moves it,
// LevelEntry leads into a level and LevelReturn back, MapHighlights finds levels, and MapEvents shows what goes on.
class LevelMapBehaviour : public Engine::Component,
                          public Zuzivaz::ILevelStartLocation,
                          public Popup::ILevelMap,
                          public IBackButtonListener,
                          public IMapOnPage,
                          public IAddressesRegister {
public:
    using WorldRef = std::shared_ptr<const Zuzivaz::WorldData>;
    using Action = std::function<void()>;

    void SetActive(bool active);
    void SetWorldData(WorldRef newWorldData);
    bool IsLoading() const { return isLoading; }
    bool IsLevelMapReady() const { return isLevelMapReady; }
    Engine::Event<> levelMapReady;
    void SetActivated(bool isActivated);   // scrolling and levels answer
    bool IsActivated() const { return activated; }
    void AfterFirstLoad();
    void LevelMapEntered();

    // To the world map, which shows what the progress tells. The action runs once it has come.
    void CloseCityMap(const ProgressStruct& progress, bool reloadWorlds = false, Action afterAction = {},
                      bool releaseCurrentCityAsset = false);
    void OnBackButton();

    // Whether something may open by itself here and now: he sees the map, and nothing else has him.
    bool IsFree() const override { return IsInView() && IsQuiet(); }
    bool IsQuiet() const;   // no popup, no lesson, no gift in flight, and he isn't on his way elsewhere
    bool IsInView() const;

    // Events, offers and lessons have their turns as long as somebody keeps the token. Who comes back from a level to the page of
    // events hears them there.
    [[nodiscard]] CommandLibrary::Token GiveTurns(bool onEventsPage);
    bool HasTurns() const { return turns.IsHeld(); }

    void ReloadCity() override;
    bool IsReloadingCity() const { return isReloadingCity; }

    // While a level is played, the view is gone.
    void RemoveView();
    void ReAddView();
    void LoadPicturesAhead();   // what was seen of it last, behind the curtain on the way back

    // Levels, from the popup before to the way back. What a gate or a landmark gives is shown without a way of leaving.
    bool PlayCurrentLevel() override;
    void ShowPlayPU(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context,
                    bool force) override;
    void LeaveLevel(LeaveLevelType leaveType, const ProgressStruct& progress) override;
    void ApplyProgress(const ProgressStruct& progress, std::optional<LeaveLevelType> leaveType = {});
    void ShowCollection();                    // the souvenirs that the gate wants
    void StartPressTicketFtue();              // shows where a complete ticket is used

    // While a sequence has the map for itself, it takes no touches.
    [[nodiscard]] CommandLibrary::Token Lock() override { return lock.Hold(); }
    bool IsLocked() const { return lock.IsHeld(); }
    bool OnGoogleBackButtonPressed() override;

    // What is shown, and what stands on it; nothing while there is no view.
    const WorldRef& GetWorldData() const { return worldData; }
    bool IsEOC() const;                       // the levels that never end
    bool IsCurrentWorld() const;              // the player's furthest
    int GetCityId() const;
    WorldSetting& GetWorldSetting() const;
    const std::vector<Engine::Handle<LevelButton>>& GetLevelButtons() const { return levelButtons; }
    const std::vector<Engine::Handle<CityGate>>& GetGates() const { return gateButtons; }
    const std::vector<Engine::Handle<Landmark>>& GetLandmarks() const { return landmarks; }
    Engine::Handle<Engine::SceneObject> GetCityMap() const { return levels; }
    Engine::Handle<LevelButton> GetButton(int levelIndex) const;
    Engine::Handle<Landmark> GetLandmark(int index) const;
    int GetCurrentLandmarkIndex() const;      // the first that isn't claimed; -1 if all are

    Engine::Handle<Engine::SceneObject> GetAvatar() const { return avatar; }
    void SetActiveAvatar(bool active);
    void UpdateAvatar();
    void UpdateQuickPlayButton();

    // The screen around it.
    Engine::Handle<WorldMapMenu> GetWorldMap() const;
    Engine::Handle<MenuUI> GetMenuUi() const { return GetComponentInParent<MenuUI>(); }
    Engine::Handle<PageMaps> GetPage() const { return GetComponentInParent<PageMaps>(); }
    bool IsMapPageSelected() const override;
    const Engine::Handle<InterfaceTicketUi>& GetTicketUi() const { return ticketUi; }
    const Engine::Handle<InterfaceLandmarkUi>& GetLandmarkUi() const { return landmarkUI; }
    const Engine::Handle<InterfaceQuickStartButton>& GetQuickStartButton() const { return interfaceQuickStartButton; }
    const Engine::Handle<Engine::SceneObject>& GetMenuSceneRoot() const { return menuSceneRoot; }
    void ShowUI() { SetUiTransitionForPuIn(true); }
    void SetUiTransitionForPuIn(bool transIn);   // the controls of menu and map slide in, or out for a popup
    void FollowPopups(bool follows);             // they do so by themselves

    void SetWidth(float newWidth) override;
    void TryShowEvents(bool force) override;
    void RefreshDog() override;
    std::set<std::string> GetDynamicAddressesToStay() const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void RepairSouvenirClaims();
    void AddView();
    void TakeView(Engine::SceneObject& cityMap);
    void FinishView();
    void ClearView();
    void RememberPictures();
    void InitButtons();
    void InitLevels();
    void ReportDifference(const char* what, int configured, int onMap) const;
    void FitStrips();
    void OnProgressChanged(const SettingTexts& changes);
    void OnLocked(bool isLocked);
    void OnFirstPuOpening();
    void OnLastPuClosing();

    Engine::Handle<Engine::SceneObject> menuSceneRoot;   // hidden while a level is played
    Engine::Handle<Engine::SceneObject> avatarTemplate;
    Engine::Handle<InterfaceTicketUi> ticketUi;
    Engine::Handle<InterfaceLandmarkUi> landmarkUI;
    Engine::Handle<InterfaceQuickStartButton> interfaceQuickStartButton;
    Engine::Handle<Zuzivaz::InterfaceTransition> mapUITransition;
    Engine::Handle<Engine::Button> worldButton;

    WorldRef worldData;
    Engine::Handle<Engine::SceneObject> levels;          // the city's map
    std::string levelsAddress;                           // another form of the city may be chosen meanwhile
    std::vector<Engine::Handle<LevelButton>> levelButtons;
    std::vector<Engine::Handle<CityGate>> gateButtons;
    std::vector<Engine::Handle<Landmark>> landmarks;
    Engine::Handle<Engine::SceneObject> avatar;
    std::vector<std::weak_ptr<const Engine::Sprite>> lastPictures;
    int loads = 0;                                       // what an earlier one brings is too late
    bool isLoading = false, isLevelMapReady = false;
    bool activated = false;
    bool isReloadingCity = false;
    CommandLibrary::Holders lock, turns, turnsOnEventsPage;
    float width = 750;
};

}  // namespace Corvex
