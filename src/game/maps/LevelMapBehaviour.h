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

// The map on which the player travels through a city, from level to level; or, behind the last city, the screen of the
// levels that never end. There is one, as long as the menu lives. Who opens it goes this way:
//
//     map->SetActive(true);
//     map->SetWorldData(world);
//     co_yield Commands::WaitWhile([map] { return map->IsLoading(); });
//     if (!map->IsLevelMapReady()) …   // its picture can't be had: tell so, and stay where the player was
//     map->SetActivated(true);
//     map->LevelMapEntered();          // the title screen, which opens it once, calls MapVisits::AfterFirstLoad
//
// It holds what stands on the map, and knows nothing of what happens there. That has classes of its own, beside it on its object:
// MapVisits shows what goes on, LevelEntry leads into a level and LevelReturn back, and MapHighlights finds levels.
class LevelMapBehaviour : public Engine::Component, public IBackButtonListener, public IMapOnPage, public IAddressesRegister {
public:
    using WorldRef = std::shared_ptr<const Zuzivaz::WorldData>;

    void SetActive(bool active);
    void SetWorldData(WorldRef newWorldData);
    bool IsLoading() const { return isLoading; }
    bool IsLevelMapReady() const { return isLevelMapReady; }
    Engine::Event<> levelMapReady;
    void SetActivated(bool isActivated);   // scrolling and levels answer
    bool IsActivated() const { return activated; }
    void LevelMapEntered() { ShowUI(); }

    // A city that he can't have now. If it only takes too long to wait for, it goes on arriving while he is elsewhere.
    void AwaitOwnCity() { isOwnCityAwaited = true; }   // the large button leads there
    bool IsOnItsWay(int city) const { return city == comingCity && !coming.IsDone(); }
    void TellOfMissing(int city) const;

    // While a level is played, the view is gone.
    void RemoveView();
    void ReAddView();
    void LoadPicturesAhead();   // what was seen of it last, behind the curtain on the way back

    Engine::Event<const ProgressStruct&> claimed;   // a landmark or a gate
    bool enableSelfieFTUE = false;                  // he has just learnt what landmarks are

    // While a sequence has the map for itself, it takes no touches.
    [[nodiscard]] CommandLibrary::Token Lock() { return lock.Hold(); }
    bool IsLocked() const { return lock.IsHeld(); }
    bool OnGoogleBackButtonPressed() override;

    // What is shown, and what stands on it; nothing while there is no view.
    const WorldRef& GetWorldData() const { return worldData; }
    bool IsEOC() const;                       // the levels that never end
    const std::string& GetCityName() const { return cityName; }
    bool IsCurrentWorld() const;              // the player's furthest
    std::optional<int> GetWayOn() const;      // from a city where he can't go on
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
    Engine::Handle<MenuUI> GetMenuUi() const { return GetComponentInParent<MenuUI>(); }
    Engine::Handle<PageMaps> GetPage() const { return GetComponentInParent<PageMaps>(); }
    const Engine::Handle<InterfaceQuickStartButton>& GetQuickStartButton() const { return interfaceQuickStartButton; }
    const Engine::Handle<Engine::SceneObject>& GetMenuSceneRoot() const { return menuSceneRoot; }
    void ShowUI() { SetUiTransitionForPuIn(true); }
    void SetUiTransitionForPuIn(bool transIn);   // the controls of menu and map slide in, or out for a popup
    void FollowPopups(bool follows);             // they do so by themselves
    [[nodiscard]] CommandLibrary::Token HideControls() { return hidden.Hold(); }   // for longer than a popup
    void Leave();                                // the world map comes

    void SetWidth(float newWidth) override;
    std::set<std::string> GetDynamicAddressesToStay() const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    static bool IsOwnCityOutOfReach();           // nothing of it is on the phone, and there is no network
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
    Engine::Handle<InterfaceQuickStartButton> interfaceQuickStartButton;
    Engine::Handle<Zuzivaz::InterfaceTransition> mapUITransition;

    WorldRef worldData;
    Engine::Handle<Engine::SceneObject> levels;          // the city's map
    std::string cityName;                                // as it was opened: another form of it may be chosen meanwhile
    int cityId = 0;                                      // also while it is withdrawn
    std::vector<Engine::Handle<LevelButton>> levelButtons;
    std::vector<Engine::Handle<CityGate>> gateButtons;
    std::vector<Engine::Handle<Landmark>> landmarks;
    Engine::Handle<Engine::SceneObject> avatar;
    std::vector<std::weak_ptr<const Engine::Sprite>> lastPictures;
    int loads = 0;                                       // what an earlier one brings is too late
    ContentHandle coming;                                // the city that is on its way
    int comingCity = 0;
    bool isOwnCityAwaited = false;                       // he couldn't have it when he wanted to go there, or can't now
    bool isLoading = false, isLevelMapReady = false;
    bool activated = false;
    bool isOutdated = false;                             // progress has come while it was locked, or another configuration
    CommandLibrary::Holders lock, hidden;
    std::vector<CommandLibrary::Token> blocks;           // while it is locked
    float width = 750;
};

}  // namespace Corvex
