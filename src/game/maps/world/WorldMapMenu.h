#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/IBackButtonListener.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

class ComingSoonSign;
class GenericSign;
class LevelMapBehaviour;
class LoadingCitySign;

namespace Zuzivaz {
struct WorldData;
}

// The map of all cities, which are arranged from bottom to top. Each city has a sign, which is loaded when it comes near
// the visible area. A tap on a sign downloads the city and opens it. When the player leaves a city, this map appears again,
// and shows how the next city is unlocked.
class WorldMapMenu : public Engine::Component, public IBackButtonListener, public IAddressesRegister {
public:
    static const Engine::Handle<WorldMapMenu>& GetInstance() { return instance; }
    static bool IsActive() { return instance && instance->GetObject().IsActive(); }   // false while a city is shown

    void OpenCityMap(int cityId);                 // -100 opens the Lantern Festival
    void ReopenCityMap();                         // opens the selected city again

    // Returns from a city to this map, and shows the changes in `progress`.
    void CloseCityMap(const Attention& attention, const ProgressStruct& progress = {});
    void ReloadCity();                            // loads the newest version of the current city
    // Downloads the latest version of a city that is on the device. Loading alone would accept the older version. If the download
    // fails, the older version stays usable.
    static CommandLibrary::CommandEnumerator UpdateCityOnDevice(int cityId, int timeoutSeconds);

    void LoadCitySign(int cityId);                // does nothing if the sign was loaded already
    Engine::Handle<GenericSign> GetCitySign(int cityId) const;
    Engine::Handle<GenericSign> GetCurrentCitySign() const;

    bool OnGoogleBackButtonPressed() override;
    std::set<std::string> GetDynamicAddressesToStay() const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnUpdate() override;

private:
    using Steps = CommandLibrary::CommandEnumerator;

    struct Slot {   // a place for a city's sign; the keys in `slots` are positions, counted from the bottom
        int id = 0;
        Engine::Handle<LoadingCitySign> placeholder;   // visible until the sign is loaded
        Engine::Handle<GenericSign> sign;
        bool isLoading = false, failedLoading = false, isPlayerRetrying = false;
    };
    struct Download {
        std::shared_ptr<const Zuzivaz::WorldData> world;
        ContentHandle handle;
        bool hasFailed = false;
    };
    using DownloadRef = std::shared_ptr<Download>;

    void OnConfigurationLoaded();
    void UpdateButtons();
    void ShowCityAt(int place, int cityId);
    Engine::Handle<LoadingCitySign> AddPlaceholder(int place);
    void AddEnd(int place);
    void ShowFestivalSign(int place);
    void ShowComingSoonSign(int place);
    void LoadSignIfMissing(int place);
    void ShowMissingSign(int place);
    void ShowSign(int place, Engine::SceneObject& object);
    void Place(Engine::Component& object, int place) const;
    void PlaceSea(Engine::Transform& sea, int place) const;

    bool SelectOpenCity();
    Steps Open(int cityId);
    void PrepareWorldMapBehindCurtain(int newCityId);
    void ReplaceWorldMapWithCity();
    Steps LoadCity(int cityId, DownloadRef download);
    bool MustAskForDownload(int cityId) const;
    Steps AskForDownload(std::shared_ptr<std::optional<bool>> answer);
    void ReturnAfterFailure(bool wasTooSlow);
    void RevealWorldMap();
    Steps Return(Attention attention, ProgressStruct progress, bool isReloading);
    void BlockMaps(const Attention& attention);
    void ReplaceCityWithWorldMap(bool unloadCity);
    Steps LoadSigns(std::vector<int> cityIds);
    Steps ShowUnlocking(Engine::Handle<GenericSign> sign);
    CommandLibrary::CommandDelegate MakeUsableAfterFailure(Steps steps);
    void OnTransitionAbandoned();
    Steps RecoverOnWorldMap();
    void ForgetLevel();
    bool ShowMapPage();

    void SetVisible(bool isVisible);
    void SetUsable(bool canPlayerUseIt);
    void SetSwitchingMaps(bool isSwitching);
    bool IsSwitchingMaps() const { return !blocks.empty(); }
    float GetScrollDistance(int place) const;
    float GetMapPosition(int place) const;
    bool IsCloseToView(int place) const;
    void InstantFocus(int cityId);
    Steps ScrollTo(int place);
    LevelMapBehaviour& GetLevelMap() const;

    static Engine::Handle<WorldMapMenu> instance;

    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Button> backButton;   // returns to the city from which the player came
    Engine::Handle<Engine::SceneObject> loadingSignTemplate, comingSoonSignTemplate, endOfContentSignTemplate, seaTemplate;

    std::map<int, Slot> slots;   // of all cities, but not of the Lantern Festival behind them
    Engine::Handle<GenericSign> festivalSign;
    Engine::Handle<ComingSoonSign> comingSoonSign;
    Engine::Handle<Engine::Transform> seaBehindEnd;
    bool isUsable = false;
    std::vector<CommandLibrary::Token> blocks;       // held while a city opens or closes
    std::optional<Zuzivaz::ButtonHold> buttonBlock;   // blocks all buttons while a city opens
    int requestedCityId = -1;    // the city that the last OpenCityMap() was called for
    int cityBeforeRequest = 0;   // the city that was selected before that call
    int timeout = 0;   // seconds for downloading a city; longer after each failure
};

}  // namespace Corvex
