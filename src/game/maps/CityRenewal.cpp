#include "game/maps/CityRenewal.h"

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
#include "game/maps/Patience.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupExperimentReload.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(CityRenewal)

namespace {

constexpr double longestCheck = 2;   // seconds for newer content; what comes later is found after the next level

}  // namespace

void CityRenewal::OnCreate() {
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        Commands::RunOn(TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    });
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded.Add(*this, [this] {
        const int openings = WorldMapMenu::GetInstance()->GetOpeningCount();
        PopupManager::GetInstance().EnqueueUiBlockingCommands(ShowHowFarHeIs(openings));
    });
}

void CityRenewal::CheckContentAhead() {
    isCheckedAhead = true;
    DataFramework::Get<ZuzivazAddressableManager>()->StartCheckForCatalogUpdates();
}

CommandEnumerator CityRenewal::TryReloadCity() {
    const LevelMapBehaviour& map = *GetComponent<LevelMapBehaviour>();
    const bool isOnMap = map.GetObject().IsActive() && !GetComponent<LevelEntry>()->levelIndex &&
                         GetConfiguration().GetSelectedCity();   // neither at the end of content nor in one that was withdrawn
    if (!isOnMap || checking.IsHeld()) co_return;
    const CommandLibrary::Token hold = checking.Hold();
    co_yield EventNews::ChooseCities();
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->ClearCitiesCache();
    if (!std::exchange(isCheckedAhead, false)) content->StartCheckForCatalogUpdates();
    co_yield WithPatience("CatalogUpdate", [content] {
        return Commands::WaitWhile([content] { return content->IsCheckingForUpdates(); });
    }, longestCheck);
    const CityAddressable city(GetConfiguration().GetSelectedCityName());
    const ContentHandle size = content->GetGetDownloadSizeHandle(city);
    co_yield Commands::WaitWhile([size] { return !size.IsDone(); });
    if (size.HasSucceeded() && size.GetResult<std::int64_t>() > 0) FetchNewer(city);
    if (!content->HasNewer(city) && city.GetCityName() == map.GetCityName()) co_return;
    const Zuzivaz::PopupExperimentReloadData data(PopupManager::GetInstance().GetLevelMap());
    co_yield PopupManager::GetInstance().ShowUnasked<Zuzivaz::PopupExperimentReload>(data);
}

// It is offered once it is there: he needn't wait for it, and mobile data is for what he can't play without.
void CityRenewal::FetchNewer(const CityAddressable& city) {
    if (!Engine::Platform::IsNetworkFree()) return;
    const auto content = DataFramework::Get<AddressableManager>();
    const auto download = content->CacheBundles({std::make_shared<CityAddressable>(city)}, 0);
    if (!download) return;
    download->OnCompleted([self = Engine::Handle(this), content, city](const ContentHandle&) {
        if (!self || !content->HasNewer(city)) return;
        Commands::RunOn(self->TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
    });
}

// Unless he keeps this phone's game, or has chosen a city on the world map since.
CommandEnumerator CityRenewal::ShowHowFarHeIs(int openingsBefore) {
    const bool hasChosen = WorldMapMenu::GetInstance()->GetOpeningCount() != openingsBefore;
    if (hasChosen || GetPlayer().GetProgress().GetCurrentWorld().GetWorldId() == GetConfiguration().GetSelectedCityId()) co_return;
    ProgressStruct loaded;
    loaded.didLoadDifferentProgress = true;
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::Ask(), loaded);
}

}  // namespace Corvex
