#include "game/maps/CityUpdate.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/events/EventNews.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupExperimentReload.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(CityUpdate)

namespace {

constexpr double maxCheckSeconds = 2;   // if the update check takes longer, the player gets the update after the next level
constexpr double noTimeout = 0;

}  // namespace

// While the player is on the map, the server may send a newer configuration, or progress that the player has made on another
// device. Both can mean that the map should show something else.
void CityUpdate::OnCreate() {
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        Commands::RunOn(TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    });
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded.Add(*this, [this] {
        PopupManager::GetInstance().EnqueueUiBlockingCommands(ShowLoadedProgress());
    });
    // If the progress is in the same city, the player's next level can be far away from the one that is in view.
    GetPlayer().GetCloudSync().serverProgressApplied.Add(*this, [this] {
        const LevelMapBehaviour& map = *GetComponent<LevelMapBehaviour>();
        const bool isNextLevelHere = IsCityShown() && map.IsLevelMapReady() && map.IsCurrentWorld();
        if (isNextLevelHere) GetComponent<MapScroll>()->FocusViewInstantly(map.GetWorldSetting().GetCurrentLevel().GetIndex());
    });
}

void CityUpdate::PrefetchContent() {
    hasPrefetchAskedServer = true;
    DataFramework::Get<ZuzivazAddressableManager>()->StartCheckForCatalogUpdates();
}

// The city on the map can become outdated, for two reasons: the server has newer content for it, or an experiment has assigned a
// shorter or longer version of the city to the player. Looks for both. If there is something new, opens a popup, which tells the
// player and then reloads the city.
CommandEnumerator CityUpdate::TryReloadCity() {
    const LevelMapBehaviour& map = *GetComponent<LevelMapBehaviour>();
    const bool isAlreadyRunning = checking.IsHeld();
    if (!IsCityShown() || isAlreadyRunning) co_return;
    const CommandLibrary::Token checkInProgress = checking.Hold();
    co_yield EventNews::ChooseCities();   // may start the experiment

    StartCheckForNewerContent();
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    co_yield WithTimeout("CatalogUpdate", [content] {
        return Commands::WaitWhile([content] { return content->IsCheckingForUpdates(); });
    }, maxCheckSeconds);
    const CityAddressable city(GetConfiguration().GetSelectedCityName());
    const ContentHandle downloadSize = content->GetDownloadSizeHandle(city);
    co_yield Commands::WaitWhile([downloadSize] { return !downloadSize.IsDone(); });
    const bool hasServerNewerContent = downloadSize.HasSucceeded() && downloadSize.GetResult<std::int64_t>() > 0;
    if (hasServerNewerContent) DownloadInBackground(city);   // calls this function again when the download is complete

    const bool isOtherVersionAssigned = city.GetCityName() != map.GetCityName();
    const bool isNewerContentReady = content->HasNewerOnDevice(city);   // was downloaded after the map was loaded
    if (!isOtherVersionAssigned && !isNewerContentReady) co_return;
    const Zuzivaz::PopupExperimentReloadData data(PopupManager::GetInstance().GetLevelMap());
    co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupExperimentReload>(data);   // if the player isn't busy
}

// Returns true if the map shows a city. Returns false on the world map, during a level, and at the Lantern Festival after the last
// city.
bool CityUpdate::IsCityShown() const {
    const bool isMapOpen = GetComponent<LevelMapBehaviour>()->GetObject().IsActive();
    const bool isInLevel = GetComponent<LevelEntry>()->levelIndex.has_value();
    const bool hasCity = GetConfiguration().GetSelectedCity();   // also false if the city was withdrawn
    return isMapOpen && !isInLevel && hasCity;
}

// Asks the server whether there is newer content, for example for the city on the map. PrefetchContent() may have just done so, to
// save time. In that case, this only uses its answer.
void CityUpdate::StartCheckForNewerContent() {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->DeleteOutdatedVersions();   // frees space; keeps what the map still uses
    if (!hasPrefetchAskedServer) content->StartCheckForCatalogUpdates();
    hasPrefetchAskedServer = false;   // so that the next call asks again
}

// Called when the server has newer content for the city on the map. Downloads it while the player goes on with the old content.
// After that, TryReloadCity() tells the player, and reloads the city.
void CityUpdate::DownloadInBackground(const CityAddressable& city) {
    if (!Engine::Platform::IsOnWifi()) return;   // the player may have to pay for mobile data
    const auto content = DataFramework::Get<AddressableManager>();
    const auto download = content->CacheBundles({std::make_shared<CityAddressable>(city)}, noTimeout);
    if (!download) return;   // no catalog lists the city
    download->OnCompleted([self = Engine::Handle(this), content, city](const ContentHandle&) {
        if (!self) return;   // the map was destroyed during the download
        const bool isNewerThanOnMap = content->HasNewerOnDevice(city);   // false if the download has failed
        if (isNewerThanOnMap) Commands::RunOn(self->TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    });
}

// Shows on the world map which city the player has reached on another device. Does nothing if that city is selected already.
CommandEnumerator CityUpdate::ShowLoadedProgress() {
    if (GetPlayer().GetProgress().GetCurrentWorld().GetWorldId() == GetConfiguration().GetSelectedCityId()) co_return;
    ProgressStruct loaded;
    loaded.didLoadDifferentProgress = true;
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::IfPlayerIsFree(), loaded);   // the city stays open if the player is busy
}

}  // namespace Corvex
