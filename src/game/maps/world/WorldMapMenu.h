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

// The map of all cities, one above the other, each with a sign that is loaded when it comes near the view. A tap leads to
// the city, once its content is there; who leaves a city comes back here, and sees the next one unlock.
class WorldMapMenu : public Engine::Component, public IBackButtonListener, public IAddressesRegister {
public:
    static const Engine::Handle<WorldMapMenu>& GetInstance() { return instance; }
    static bool IsActive() { return instance && instance->GetObject().IsActive(); }   // it is in front, and no city

    void OpenCityMap(int cityId);                 // -100: the levels that never end
    void ReopenCityMap();                         // the one that is selected
    int GetOpeningCount() const { return openings; }   // who has chosen a city since has seen this map

    // From a city to this map, which shows what the progress tells.
    void CloseCityMap(const Attention& attention, const ProgressStruct& progress = {});
    void ReloadCity();                            // there is newer content of it
    // Brings a city's latest version, where a load would be content with an earlier one. That serves on if it doesn't come.
    static CommandLibrary::CommandEnumerator Renew(int cityId, int seconds);

    void LoadCitySign(int cityId);                // unless it is there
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

    struct Slot {   // by its place on the map, from below
        int id = 0;
        Engine::Handle<LoadingCitySign> loadingCitySign;
        Engine::Handle<GenericSign> loadedCitySign;
        bool isLoading = false, failedLoading = false, manualReload = false;
    };
    struct Download {
        std::shared_ptr<const Zuzivaz::WorldData> world;
        ContentHandle handle;
        bool hasFailed = false;
    };
    using DownloadRef = std::shared_ptr<Download>;

    void UpdateButtons();
    void AddSlot(int place, int cityId);
    void AddEnd(int place);
    void LoadSign(int place);
    void TakeSign(int place, Engine::SceneObject& object);
    void Place(Engine::Component& sign, int place) const;
    void PlaceSea(Engine::Transform& sea, int place) const;

    bool SelectOpenCity();                       // whether that is another one
    Steps Open(int cityId);
    Steps LoadCity(int cityId, DownloadRef download);
    Steps AskForDownload(std::shared_ptr<std::optional<bool>> answer);
    void ReturnFrom(bool wasSlow);
    void ComeInto();
    Steps Return(Attention attention, ProgressStruct progress, bool isReloading);
    Steps UnlockCity(Engine::Handle<GenericSign> sign);
    CommandLibrary::CommandDelegate Safely(Steps way);
    void OnWayLost();
    Steps FindWay();
    bool ShowPage();                             // whether it wasn't in view

    void SetShown(bool isShown);
    void SetActivated(bool isActivated);
    void SetBlocked(bool isBlocked);
    bool IsBlocked() const { return !blocks.empty(); }
    float GetOffset(int place) const;
    bool IsCloseToView(int place) const;
    void InstantFocus(int cityId);
    Steps FocusView(int place);
    LevelMapBehaviour& GetLevelMap() const;

    static Engine::Handle<WorldMapMenu> instance;

    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Button> backButton;   // to the city that he has come from
    Engine::Handle<Engine::SceneObject> loadingSignTemplate, comingSoonSignTemplate, endOfContentSignTemplate, seaTemplate;

    std::map<int, Slot> slots;
    Engine::Handle<GenericSign> endOfContentSign;
    Engine::Handle<ComingSoonSign> comingSoonSign;
    Engine::Handle<Engine::Transform> seaBehindEnd;
    bool activated = false;
    std::vector<CommandLibrary::Token> blocks;       // while a city opens or closes
    std::optional<Zuzivaz::ButtonHold> buttonHold;   // while a city opens
    int openings = 0;   // of cities that he has chosen, so far
    int lastCityId = -1;
    int cityBefore = 0;   // the arrow leads back there
    int timeout = 0;   // seconds for the data of a city; more after each failure
};

}  // namespace Corvex
