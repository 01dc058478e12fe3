#include "game/maps/CityUpdate.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/events/EventNews.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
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

// The city on the map can become outdated, for two reasons: newer content was downloaded for it, or an experiment has assigned a
// shorter or longer version of the city to the player. Then opens a popup, which tells the player and reloads the city. Otherwise,
// lets the server look for newer content in the background.
CommandEnumerator CityUpdate::TryReloadCity() {
    if (!IsCityShown()) co_return;
    co_yield EventNews::ChooseCities();   // may start the experiment

    const CityAddressable city(GetConfiguration().GetSelectedCityName());
    const bool isOtherVersionAssigned = city.GetCityName() != GetComponent<LevelMapBehaviour>()->GetCityName();
    const bool isNewerContentReady = DataFramework::Get<AddressableManager>()->HasNewerOnDevice(city);
    if (isOtherVersionAssigned || isNewerContentReady) {
        const Zuzivaz::PopupExperimentReloadData data(PopupManager::GetInstance().GetLevelMap());
        co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupExperimentReload>(data);   // if the player isn't busy
    } else {
        Commands::RunOn(DownloadNewerContent(*this, city), *DataFramework::Get<MainThreadDispatcher>());
    }
}

// Returns true if the map shows a city. Returns false on the world map, during a level, and at the Lantern Festival after the last
// city.
bool CityUpdate::IsCityShown() const {
    const bool isMapOpen = GetComponent<LevelMapBehaviour>()->GetObject().IsActive();
    const bool isInLevel = GetComponent<LevelEntry>()->levelIndex.has_value();
    const bool hasCity = GetConfiguration().GetSelectedCity();   // also false if the city was withdrawn
    return isMapOpen && !isInLevel && hasCity;
}

// If the server has newer content for the city on the map, downloads it while the player goes on with the old content. After that,
// TryReloadCity() tells the player, and reloads the city.
CommandEnumerator CityUpdate::DownloadNewerContent(Engine::Handle<CityUpdate> self, CityAddressable city) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->DeleteOutdatedVersions();   // frees space; keeps what the map still uses
    content->StartCheckForCatalogUpdates();
    co_yield Commands::WaitWhile([content] { return content->IsCheckingForUpdates(); });
    const ContentHandle downloadSize = content->GetDownloadSizeHandle(city);
    co_yield Commands::WaitWhile([downloadSize] { return !downloadSize.IsDone(); });
    const bool hasServerNewerContent = downloadSize.HasSucceeded() && downloadSize.GetResult<std::int64_t>() > 0;
    if (!hasServerNewerContent || !Engine::Platform::IsOnWifi()) co_return;   // the player may have to pay for mobile data

    const auto download = content->CacheBundles({std::make_shared<CityAddressable>(city)}, noTimeout);
    if (!download) co_return;   // no catalog lists the city
    download->OnCompleted([self, content, city](const ContentHandle&) {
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
