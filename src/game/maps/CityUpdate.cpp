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

}  // namespace

void CityUpdate::OnCreate() {
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        Commands::RunOn(TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    });
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded.Add(*this, [this] {
        const int openings = WorldMapMenu::GetInstance()->GetOpeningCount();
        PopupManager::GetInstance().EnqueueUiBlockingCommands(ShowLoadedProgress(openings));
    });
}

void CityUpdate::PrefetchContent() {
    isCheckedAhead = true;
    DataFramework::Get<ZuzivazAddressableManager>()->StartCheckForCatalogUpdates();
}

CommandEnumerator CityUpdate::TryReloadCity() {
    const LevelMapBehaviour& map = *GetComponent<LevelMapBehaviour>();
    const bool isOnMap = map.GetObject().IsActive() && !GetComponent<LevelEntry>()->levelIndex &&
                         GetConfiguration().GetSelectedCity();   // none is selected at the festival, or if the city was withdrawn
    if (!isOnMap || checking.IsHeld()) co_return;
    const CommandLibrary::Token hold = checking.Hold();
    co_yield EventNews::ChooseCities();
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->ClearCitiesCache();
    if (!std::exchange(isCheckedAhead, false)) content->StartCheckForCatalogUpdates();
    co_yield WithTimeout("CatalogUpdate", [content] {
        return Commands::WaitWhile([content] { return content->IsCheckingForUpdates(); });
    }, maxCheckSeconds);
    const CityAddressable city(GetConfiguration().GetSelectedCityName());
    const ContentHandle size = content->GetGetDownloadSizeHandle(city);
    co_yield Commands::WaitWhile([size] { return !size.IsDone(); });
    if (size.HasSucceeded() && size.GetResult<std::int64_t>() > 0) FetchNewer(city);
    if (!content->HasNewer(city) && city.GetCityName() == map.GetCityName()) co_return;
    const Zuzivaz::PopupExperimentReloadData data(PopupManager::GetInstance().GetLevelMap());
    co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupExperimentReload>(data);
}

// Downloads the new version of the city in the background, and then calls TryReloadCity() again. Does nothing over mobile data.
void CityUpdate::FetchNewer(const CityAddressable& city) {
    if (!Engine::Platform::IsNetworkFree()) return;
    const auto content = DataFramework::Get<AddressableManager>();
    const auto download = content->CacheBundles({std::make_shared<CityAddressable>(city)}, 0);
    if (!download) return;
    download->OnCompleted([self = Engine::Handle(this), content, city](const ContentHandle&) {
        if (!self || !content->HasNewer(city)) return;
        Commands::RunOn(self->TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    });
}

// Shows on the world map which city the player has reached on another device. Does nothing if that city is selected already, or
// if the player has opened a city since GetOpeningCount() returned `openingsBefore`.
CommandEnumerator CityUpdate::ShowLoadedProgress(int openingsBefore) {
    const bool hasChosen = WorldMapMenu::GetInstance()->GetOpeningCount() != openingsBefore;
    if (hasChosen || GetPlayer().GetProgress().GetCurrentWorld().GetWorldId() == GetConfiguration().GetSelectedCityId()) co_return;
    ProgressStruct loaded;
    loaded.didLoadDifferentProgress = true;
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::Ask(), loaded);
}

}  // namespace Corvex
