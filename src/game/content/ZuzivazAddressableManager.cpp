#include "game/content/ZuzivazAddressableManager.h"

#include <algorithm>

#include "engine/graphics/Image.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/GameConfigLoader.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

REGISTER_COMPONENT(ZuzivazAddressableManager)

namespace {

constexpr int lastLevelWithoutPreload = 5;
constexpr std::string_view keptOnLowMemory[] = {"standardoffers", "ladderoffers", "microevents", "ftues__3",
                                                "clubbadges__3"};

bool IsOnScreen(std::string_view scene) {
    return DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == scene;
}

CityAddressable GetCityAddress(int cityId) { return CityAddressable(GetConfiguration().GetCityName(cityId)); }

TileSetAddressable GetUserSelectedTileSet() {
    return TileSetAddressable(GetConfiguration().GetChosenTileSetName());
}

template <class T>
Addressable MakeAddressPointer(T address) {
    return std::make_shared<const T>(std::move(address));
}

}  // namespace

// --- Catalog

// Opens the catalog of content. After that, looks for a new one whenever the server has sent a new configuration.
Engine::Routine ZuzivazAddressableManager::Initialize() {
    UpdateCatalogAddress();
    co_await AddressableManager::Initialize();
    if (const auto loader = DataFramework::Get<GameConfigLoader>()) {
        loader->serverConfigurationsLoaded.Add(this, &ZuzivazAddressableManager::OnServerConfigurationsLoaded);
    }
}

// The game downloads cities and pictures from a built-in address. The configuration can name another one. If it does, downloads
// replace the beginning of the built-in address, `from`, with `to`.
void ZuzivazAddressableManager::UpdateCatalogAddress() {
    catalogAddressChange = {};   // replaces nothing
    Engine::Guard([this] {       // if the configuration is invalid, logs the error, and the built-in address stays in use
        const std::string& host = CredentialsObject::GetData().cloudfrontApiUrl;
        const std::string from = "https://" + host + "/content/";
        // For example "https://{0}/content/". The placeholder is for the host.
        const std::string& format = GetConfiguration().core.value().GetCurrentConfig().addressableBaseUrl;
        const std::string to = Extension::StringExtensions::FormatWith(format, host);
        catalogAddressChange = {.isEnabled = from != to, .from = from, .to = to};
    });
}

// The configuration may name another address for content, so this is the time to look for updates. Also starts to use translations
// that were downloaded since the last time.
void ZuzivazAddressableManager::OnServerConfigurationsLoaded() {
    const auto texts = GetBuiltInOrNewerAsset<LocalizationAddressable>();   // the game's own texts, or a newer download
    if (texts && texts != handledTexts) {
        handledTexts = texts;
        AddTexts(*texts);
    }
    UpdateCatalogAddress();
    if (IsActiveAndEnabled()) CheckForCatalogUpdates();
}

// Deletes the catalog on the phone if the configuration asks for it with a higher "purge version" than last time. The game then
// downloads it again.
void ZuzivazAddressableManager::ResetCatalog() {
    const auto* configuration = DataFramework::Get<GameConfigBehaviour>().Get();
    const int version = configuration->GetConfigValue(&ConfigurationDelta::catalogPurgeVersion).value_or(0);
    UserProgress& progress = GetPlayer().GetProgress();
    if (progress.GetLastCatalogPurgeVersion() >= version) return;
    PurgeCatalog();
    progress.SetLastCatalogPurgeVersion(version);
    if (IsActiveAndEnabled()) CheckForCatalogUpdates();
}

// --- Downloads and memory

// Returns true if the player can play all levels of a city without a download. An older version of the city may have fewer levels.
bool ZuzivazAddressableManager::HasCity(int cityId) const {
    const CityAddressable address = GetCityAddress(cityId);
    if (!IsOnDevice(address.GetAddress())) return false;
    const auto* city = GetConfiguration().GetCity(cityId);
    if (!city) return true;   // nobody knows how many levels the city should have
    const bool isLatestVersion = GetContent().GetMissingBytes({address.GetAddress()}) == 0;
    if (isLatestVersion) return true;

    int levelsOnDevice = 0;   // stays 0 if the file with the levels can't be read
    const auto countLevels = [&](const std::string& world) { levelsOnDevice = Zuzivaz::CountLevels(world); };
    Engine::Guard([&] { GetContent().LookInto(address.GetCityDataAssetAddress(), countLevels); });
    return levelsOnDevice >= city->levelCount;
}

bool ZuzivazAddressableManager::InitializationRequirementsFulfilled() const { return GetPlayer().IsInitialized(); }

bool ZuzivazAddressableManager::PreDownloadRequirementsFulfilled() const {
    return GetPlayer().GetProgress().GetMaxEngagedLevel() > lastLevelWithoutPreload && IsOnScreen("MenuScene");
}

// Content that the player needs to go on playing. Returns nothing on mobile data, because the game asks the player first.
Addressables ZuzivazAddressableManager::GetAddressablesToDownload() const {
    if (!Engine::Platform::IsOnWifi()) return {};
    Addressables missing;
    const int city = GetPlayer().GetProgress().GetMaxWorld();
    // If the player has finished the last city, the configuration has no city with this number.
    if (GetConfiguration().GetCity(city) && !HasCity(city)) missing.push_back(MakeAddressPointer(GetCityAddress(city)));
    if (!IsOnDevice(GetUserSelectedTileSet().GetAddress())) missing.push_back(MakeAddressPointer(GetUserSelectedTileSet()));
    return missing;
}

// Returns the next city, so that the player can go on there without a download. Returns nothing on mobile data.
Addressables ZuzivazAddressableManager::GetAddressablesToPreload() const {
    const int next = GetPlayer().GetProgress().GetMaxWorld() + 1;
    if (!GetConfiguration().GetCity(next)) return {};   // the player is already in the last city
    if (!Engine::Platform::IsOnWifi()) return {};
    return {MakeAddressPointer(GetCityAddress(next))};
}

bool ZuzivazAddressableManager::IsLowMemoryReleasableKey(const std::string& key) const {
    return std::ranges::none_of(keptOnLowMemory, [&](std::string_view prefix) { return key.starts_with(prefix); });
}

// Returns the addresses of the content that the player needs now: the selected city and tile set, and during a level also its
// background. This content stays in memory, and its downloads aren't deleted.
std::set<std::string> ZuzivazAddressableManager::GetAddressesToStay() const {
    if (!DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()) return {};
    const bool isInLevel = IsOnScreen("ZuzivazScene");
    const CityAddressable city(GetConfiguration().GetSelectedCityName());
    std::set<std::string> addresses = {city.GetCityDataAssetAddress(), city.GetCityAssetsAssetAddress(),
                                       city.GetCityMapTemplateAddress()};
    // A city has one of two kinds of backgrounds.
    if (isInLevel) addresses.insert({city.GetCityBackgroundTemplateAddress(), city.GetCityNewBackgroundTemplateAddress()});
    if (const std::string name = GetConfiguration().GetTileSetNameOfNextLevel(); !name.empty()) {
        const TileSetAddressable tileSet(name);
        addresses.insert({tileSet.GetTileSetDataAssetAddress(), tileSet.GetTileSetIconSpriteAddress()});
        if (isInLevel) addresses.insert(tileSet.GetTileSetBackgroundTemplateAddress());
        // In an event, the player may get another tile set than they have chosen. The menu shows the icon of their choice.
        addresses.insert(GetUserSelectedTileSet().GetTileSetIconSpriteAddress());
    }
    // A tile set event borrows levels from other cities.
    if (const auto& eventLevel = GetPlayer().GetNonPersistent().addressableWorldLevelIndex) {
        addresses.insert(GetCityAddress(eventLevel->worldIndex).GetCityDataAssetAddress());
    }
    return addresses;
}

// --- Pictures

// Loads a picture, which may have to be downloaded first, and shows it in `image`. `canApply` can reject the picture when it
// arrives, for example if the image has to show another one by then.
void ZuzivazAddressableManager::LoadOnImage(const std::string& address, const Engine::Handle<Engine::Image>& image,
                                            CanApply canApply) {
    if (!image) return;
    if (!image->GetSprite()) image->SetEnabled(false);   // stays invisible until it has a picture
    const auto show = [=](const Engine::SpriteRef& sprite) {
        if (!image) return;   // was destroyed while the picture was loading
        if (canApply && !canApply(address, sprite)) return;
        image->SetSprite(sprite);
        image->SetEnabled(true);
    };
    if (const auto loaded = FindLoaded<Engine::Sprite>(address)) show(loaded);   // avoids an empty image in the first frame
    LoadAddressableAsset<Engine::Sprite>(address, show);                         // also keeps the picture loaded
}

}  // namespace Corvex
