#include "game/content/ZuzivazAddressableManager.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(ZuzivazAddressableManager)

namespace {

constexpr int lastLevelWithoutPreload = 5;
constexpr std::string_view keptOnLowMemory[] = {"standardoffers", "ladderoffers", "microevents", "ftues__3",
                                                "clubbadges__3"};

const UserProgress& GetProgress() { return DataFramework::Get<UserDataBehaviour>()->GetProgress(); }
GameConfigurationWrapper* GetConfiguration() { return DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration(); }

Addressable MakeCity(int cityId) { return std::make_shared<CityAddressable>(GetConfiguration()->GetCityName(cityId)); }

}  // namespace

bool ZuzivazAddressableManager::InitializationRequirementsFulfilled() const {
    return DataFramework::Get<UserDataBehaviour>()->IsInitialized();
}

bool ZuzivazAddressableManager::PreDownloadRequirementsFulfilled() const {
    return GetProgress().GetMaxEngagedLevel() > lastLevelWithoutPreload &&
           DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
}

bool ZuzivazAddressableManager::IsLowMemoryReleasableKey(const std::string& key) const {
    return std::ranges::none_of(keptOnLowMemory, [&](std::string_view prefix) { return key.starts_with(prefix); });
}

std::set<std::string> ZuzivazAddressableManager::GetAddressesToStay() const { return {}; }

Addressables ZuzivazAddressableManager::GetAddressablesToDownload() const {
    const int tileSetId = DataFramework::Get<UserDataBehaviour>()->GetSettings().GetSelectedTileSetId();
    return {MakeCity(GetProgress().GetMaxWorld()),
            std::make_shared<TileSetAddressable>(GetConfiguration()->GetTileSetName(tileSetId))};
}

Addressables ZuzivazAddressableManager::GetAddressablesToPreload() const {
    return {MakeCity(GetProgress().GetMaxWorld() + 1)};
}

}  // namespace Corvex
