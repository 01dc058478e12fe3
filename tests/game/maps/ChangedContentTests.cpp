#include "engine/core/Enum.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Resources.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/GameConfigLoader.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/EventAddressables.h"
#include "game/content/Package.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ThemeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/events/EventManager.h"
#include "game/events/offers/SkinnableText.h"
#include "game/events/streak/PopupStreakEventInfo.h"
#include "game/events/tilesets/PopupTileSets.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/tilesets/TileSetEventLevelStarter.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/popups/framework/PopupManager.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/ThemeSetting.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using Engine::Json;

// A content server with one package, which tests replace by new versions.
struct ChangingHost {
    ChangingHost() {
        Services::Install();
        Engine::WebRequest::Serve(
            fmt::format("https://{}/content/", JsonCredentials::simulatedHost), [this](const auto&, const std::string& path) {
                const std::string catalogText = catalog.Write();
                if (path == "catalog_v1.hash") return Engine::WebAnswer{.body = Package::GetHashOf(catalogText)};
                if (path == "catalog_v1.json") return Engine::WebAnswer{.body = catalogText};
                return Engine::WebAnswer{.body = package, .delay = delay};
            });
    }

    ContentCatalog catalog{.made = std::numeric_limits<std::int64_t>::max()};   // newer than the game's own content
    std::string package;
    double delay = 0;   // seconds until the package arrives
};

class ChangedContentTest : protected ChangingHost, public MapTest {
protected:
    ~ChangedContentTest() override { errors.clear(); }   // ignores errors about missing packages

    // Publishes a package. The version number shows in the first city's flag name, in a text, and in the number of player frames.
    void Offer(int version) {
        Json world = Json::parse(*Engine::Resources::ReadText("worlds/lisbon.json"));
        world["flagName"] = std::to_string(version);
        const Json texts = {{"en", {{"version", std::to_string(version)}}}};
        const Json avatars = {{"playerFrames", std::vector<std::string>(version, "avatars/1")}};
        package = Package::Pack(
            {{"worlds/lisbon.json", world.dump()}, {"localization.json", texts.dump()}, {"avatars.json", avatars.dump()}});
        catalog.packages["all"] = {Package::GetHashOf(package), std::int64_t(package.size()), 1'000'000};
        const CityAddressable city(GetConfiguration().GetCityName(0));
        catalog.entries[city.GetAddress()] = {"Package", "", {"all"}};
        catalog.entries[city.GetCityDataAssetAddress()] = {"WorldData", "lisbon", {"all"}};
        catalog.entries[LocalizationAddressable().GetAddressableAddress()] = {"Localization", "", {"all"}};
        catalog.entries[AvatarsProviderAddressable().GetAddressableAddress()] = {"AvatarsProvider", "", {"all"}};
    }
    void OfferCity(int cityId) {
        const auto content = DataFramework::Get<ZuzivazAddressableManager>();
        StepUntil([&] { return content->IsInitialized(); });
        package = Package::Pack({{std::string("flag"), "new"}});
        catalog.packages["city"] = {Package::GetHashOf(package), std::int64_t(package.size()), 1'000'000};
        catalog.entries[CityAddressable(GetConfiguration().GetCityName(cityId)).GetAddress()] = {"Package", "", {"city"}};
        content->StartCheckForCatalogUpdates();
        StepUntil([&] { return !content->IsCheckingForUpdates(); });
    }
    void OfferNewCity(const char* version) {
        const auto content = DataFramework::Get<ZuzivazAddressableManager>();
        StepUntil([&] { return content->IsInitialized(); });
        const CityAddressable city(GetConfiguration().GetCityName(1));
        Json world = Json::parse(*Engine::Resources::ReadText("worlds/venice.json"));
        world["flagName"] = version;
        const char* map = "templates/maps/Venice.xml";
        package = Package::Pack({{"worlds/venice.json", world.dump()}, {map, *Engine::Resources::ReadText(map)}});
        for (const char* name : {"levels", "map"}) {
            catalog.packages[name] = {Package::GetHashOf(package), std::int64_t(package.size()), 1'000'000};
        }
        catalog.entries[city.GetAddress()] = {"Package", "", {"levels", "map"}};
        catalog.entries[city.GetCityDataAssetAddress()] = {"WorldData", "venice", {"levels"}};
        catalog.entries[city.GetCityMapTemplateAddress()] = {"SceneObject", "Venice", {"map"}};
        content->StartCheckForCatalogUpdates();
        StepUntil([&] { return !content->IsCheckingForUpdates(); });
    }
    void LoadLevelsOfNewCity() {   // loads only the levels, as tile-set events do
        OfferNewCity("1");
        bool isThere = false;
        RuntimeCityAddressable(GetConfiguration().GetCityName(1)).GetDataAsync([&](const auto&) { isThere = true; });
        StepUntil([&] { return isThere; });
    }
    void OpenFirstVersion() {
        const auto content = DataFramework::Get<ZuzivazAddressableManager>();
        StepUntil([&] { return content->IsInitialized(); });
        Offer(1);
        content->StartCheckForCatalogUpdates();
        StepUntil([&] { return !content->IsCheckingForUpdates(); });
        Reach({0, 3});
        OpenMap();
    }
};

TEST_F(ChangedContentTest, EachNewVersionIsLoadedAfterACatalogUpdate) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    const auto waitFor = [this](const AddressableManager& manager, int version) {
        StepUntil([&] {
            const auto texts = manager.GetBuiltInOrNewerAsset<LocalizationAddressable>();
            const auto avatars = manager.GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
            return texts && texts->contains("en") && texts->at("en").contains("version") &&
                   texts->at("en").at("version") == std::to_string(version) && std::ssize(avatars->GetPlayerFrames()) == version;
        });
    };
    for (const int version : {1, 2, 3}) {
        Offer(version);
        content->StartCheckForCatalogUpdates();
        waitFor(*content, version);
    }
    auto& restarted = Engine::SceneObject::Create("Restarted").AddComponent<ZuzivazAddressableManager>();
    restarted.StartRoutine(restarted.Start());
    waitFor(restarted, 3);
}

TEST_F(ChangedContentTest, TextsAreOnlyDownloadedIfNewerAndNotOverMobileData) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    const auto getVersionAfter = [&](int offered) {
        Offer(offered);
        content->StartCheckForCatalogUpdates();
        Step(5);
        const auto texts = content->GetBuiltInOrNewerAsset<LocalizationAddressable>();
        return texts && texts->contains("en") ? texts->at("en").at("version") : "the game's own";
    };
    const auto later = std::exchange(catalog.made, 0);
    EXPECT_EQ(getVersionAfter(1), "the game's own");
    catalog.made = later;
    EXPECT_EQ(getVersionAfter(2), "2");
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaCarrierDataNetwork);
    EXPECT_EQ(getVersionAfter(3), "2");
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

TEST_F(ChangedContentTest, DefaultPictureIsShownIfASkinCannotBeDownloaded) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    const std::string address = MicroEventAddressable("fireflies").GetEventLoseLevelWatermarkSpriteAddress();
    catalog.packages["skin"] = {Package::GetHashOf("skin"), 4, 4};
    catalog.entries[address] = {"Sprite", "", {"skin"}};
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    const Engine::Handle image(&Engine::SceneObject::Create("Lost").AddComponent<Engine::Image>());
    image->SetSprite(Engine::Sprite::Find("level/lost_mark"));
    ShowSkinPicture(image, address);
    Step(1);
    EXPECT_TRUE(image->IsEnabled());
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

TEST_F(MapTest, ThemeChangesWithTheDateWhileTheGameIsOpen) {
    OpenMap();
    for (const auto& [month, name] : {std::pair(2u, ""), {4u, "spring"}, {5u, ""}}) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2024) / month / 10));
        Step(61);
        EXPECT_EQ(ThemeSetting::GetStoredName(), name) << month;
    }
}

// The carnival theme has no built-in pictures.
TEST_F(ChangedContentTest, ThemeDecoratesTheMenuOnceItsPackageIsDownloaded) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    Reach({0, 3});
    OpenMap();
    const auto getPicture = [](const char* path) {
        const auto image = Play::Find(path)->GetComponent<Engine::Image>();
        return image->IsEnabled() ? image->GetSprite()->name : "none";
    };
    const auto& themeChanged = GetProgress().GetEvent<ThemeSetting>().themeChanged;
    themeChanged(false);   // ends today's theme
    Engine::Preferences::SetText("Theme", "carnival");
    themeChanged(true);
    Step(1);
    EXPECT_EQ(getPicture("Bar/ThemeLeft"), "none");

    Offer(1);
    catalog.entries[ThemeAddressable("carnival").GetSpriteAddress(ThemeDecorationType::BottomBarLeft)] = {
        "Sprite", "goods/gold", {"all"}};
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return getPicture("Bar/ThemeLeft") == "goods/gold"; });
    EXPECT_EQ(getPicture("Bar/ThemeRight"), "none") << "a theme may lack some decorations";

    const auto screen = DataFramework::Get<ScreenObserver>();
    screen->SetCurrentSceneName("ZuzivazScene");
    Engine::World::Get().ReportLowMemory();
    EXPECT_EQ(getPicture("Bar/ThemeLeft"), "none");
    screen->SetCurrentSceneName("MenuScene");
    StepUntil([&] { return getPicture("Bar/ThemeLeft") == "goods/gold"; });
    themeChanged(false);
    EXPECT_EQ(getPicture("Bar/ThemeLeft"), "none");
}

TEST_F(ChangedContentTest, LighthouseEventShowsANewSkinOnceItIsDownloaded) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
    Offer(1);
    catalog.entries["streakevents/autumn/eventinfo"] = {"Sprite", "goods/gold", {"all"}};
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    for (Json& event : GetConfiguration().events) event["skin"] = "autumn";
    const auto events = DataFramework::Get<EventManager>();
    events->ParseEvents();
    const auto lighthouse = events->GetEvent<StreakEvent>([](auto&) { return true; });
    events->ActivateEvent(GetProgress().GetEvent<StreakEventSetting>(), *lighthouse, Placements::DebugMenu, "", true);
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupStreakEventInfo>();
    StepUntil([] {
        const auto popup = Popup::PopupManager::GetInstance().GetCurrentPopup();
        return popup && std::ranges::any_of(popup->GetComponentsInChildren<Engine::Image>(true), [](const auto& image) {
            return image->GetSprite() && image->GetSprite()->name == "goods/gold";
        });
    });
}

TEST_F(ChangedContentTest, HiddenThemeDecorationRestoresTheOriginalPicture) {
    Engine::Preferences::SetText("Theme", "winter");
    const auto original = Engine::Templates::Parse(
        R"(<object name="Logo"><SpriteRenderer sprite="goods/gold"/>
           <ThemeDecorationSpriteRenderer type="TitleScreenLogo" releaseOnDisable="true" target="."/></object>)");
    Engine::SceneObject& logo = Engine::SceneObject::Instantiate(*original);
    const auto getPicture = [&] { return logo.GetComponent<Engine::SpriteRenderer>()->GetSprite()->name; };
    EXPECT_EQ(getPicture(), "theme_winter/ThemeTitleScreenLogo");
    logo.SetActive(false);
    EXPECT_EQ(getPicture(), "goods/gold");
    logo.SetActive(true);
    EXPECT_EQ(getPicture(), "theme_winter/ThemeTitleScreenLogo");
}

// Offline, the lesson must not show tile sets without pictures, and the event must not offer a level that isn't on the device.
TEST_F(ChangedContentTest, TileSetEventUsesOnlyDownloadedContentWhileOffline) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    catalog.packages["away"] = {Package::GetHashOf("away"), 4, 4};
    const CityAddressable away(GetConfiguration().GetCityName(1));
    catalog.entries[away.GetCityDataAssetAddress()] = {"WorldData", "venice", {"away"}};
    for (const auto* tileSet : GetConfiguration().GetTileSets(true)) {
        catalog.entries[TileSetAddressable(tileSet->tileSetName).GetAddress()] = {"Package", "", {"away"}};
    }
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    Reach({0, 45});
    GetProgress().Repair();
    OpenMap();

    const auto countLessons = [this] {
        FTUEManager::GetInstance()->areTutorialsEnabled = true;
        const std::size_t count = DueTutorials::GetDue({*map, MapOccasion::GameStart}).size();
        FTUEManager::GetInstance()->areTutorialsEnabled = false;
        return count;
    };
    using enum Engine::NetworkReachability;
    const std::size_t before = countLessons();
    Engine::Platform::SetNetworkReachability(NotReachable);
    EXPECT_EQ(countLessons(), before - 1);

    Engine::Platform::SetNetworkReachability(ReachableViaLocalAreaNetwork);
    EXPECT_EQ(countLessons(), before);
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    const auto pointAtEvents = [](TileSetsStartFTUE& lesson) {
        lesson.button = BottomUi::GetInstance()->GetElement<PageEvents>()->GetButton();
    };
    ASSERT_TRUE(FTUEManager::GetInstance()->TryStartFTUE<TileSetsStartFTUE>(Attention::TakeFromOthers(), pointAtEvents));
    FTUEManager::GetInstance()->EndFTUE();   // the player doesn't finish the lesson
    for (const auto network : {ReachableViaLocalAreaNetwork, NotReachable, ReachableViaLocalAreaNetwork, NotReachable}) {
        Engine::Platform::SetNetworkReachability(network);
        EXPECT_EQ(countLessons(), before - 1);
    }

    TileSetEventSetting& event = GetProgress().GetTileSetEvent();
    event.SetCachedLevelWorldLevelIndex({1, 5});   // this level was offered while online
    const auto starter = Engine::World::Get().FindComponent<Zuzivaz::TileSetEventLevelStarter>(true);
    starter->StartLevel({.selectedTileSetId = event.GetTileSetId(0)});
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    EXPECT_NE(event.GetCachedLevelWorldLevelIndex().worldIndex, 1);
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

TEST_F(ChangedContentTest, FailedDownloadOfATileSetDoesntInterruptALevel) {
    constexpr int tileSet = 101;
    delay = 1000;   // seconds; the game gives up before that
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    package = Package::Pack({{"tilesets/sea.json", *Engine::Resources::ReadText("tilesets/sea.json")}});
    catalog.packages["sea"] = {Package::GetHashOf(package), std::int64_t(package.size()), 1'000'000};
    const TileSetAddressable sea(GetConfiguration().GetTileSetName(tileSet));
    catalog.entries[sea.GetTileSetDataAssetAddress()] = {"TileSetData", "sea", {"sea"}};
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    Reach({0, 45});
    GetProgress().GetTileSet(tileSet).SetOwned(true);
    OpenMap();

    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    popups.ShowPopup<Zuzivaz::PopupTileSets>();
    Step(2);
    for (const auto& card : popups.GetCurrentPopup()->GetComponentsInChildren<Zuzivaz::PopupTileSetItem>()) {
        if (card->GetTileSetId() == tileSet) card->click(tileSet);
    }
    TapPopup("Panel/CloseButton");
    Step(1);
    TapLevel(45);
    Step(40);
    EXPECT_EQ(popups.GetCurrentPopupName(), "");
}

TEST_F(ChangedContentTest, CityReloadsEachTimeItsContentChanges) {
    OpenFirstVersion();
    EXPECT_EQ(map->GetWorldData()->flagName, "1");
    for (const int version : {2, 3}) {
        Offer(version);
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
        StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupExperimentReload"; });
        Step(1);
        TapPopup("Panel/Ok");
        StepUntil([this] { return !map->IsActivated(); });
        WaitForMap();
        EXPECT_EQ(map->GetWorldData()->flagName, std::to_string(version));
    }
}

TEST_F(ChangedContentTest, OldVersionOfACityIsEnoughUnlessItLacksLevels) {
    OpenFirstVersion();
    Offer(2);
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    EXPECT_TRUE(content->HasCity(0));
    ++GetConfiguration().contentContainer->cities.front().levelCount;
    EXPECT_FALSE(content->HasCity(0));
}

TEST_F(ChangedContentTest, CityOpensWithOldLevelsIfTheDownloadIsDeclined) {
    OpenFirstVersion();
    delay = 300;
    Offer(2);
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    ++GetConfiguration().contentContainer->cities.front().levelCount;
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaCarrierDataNetwork);

    const auto loading = Engine::World::Get().LoadScene("MenuScene");   // as at the next start
    StepUntil([&] { return loading->IsDone(); });
    StepUntil([this] { return static_cast<bool>(map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true)); });
    Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
    const auto& popups = Popup::PopupManager::GetInstance();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupYesNo" && !popups.IsAnimating(); });
    TapPopup("Panel/No");
    WaitForMap();
    EXPECT_EQ(map->GetWorldData()->flagName, "1");
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

TEST_F(ChangedContentTest, CityDownloadOnADeadConnectionTimesOut) {
    LoadLevelsOfNewCity();
    delay = 1000;
    OfferNewCity("2");
    Reach({1, 0});
    const auto loading = Engine::World::Get().LoadScene("MenuScene");
    StepUntil([&] { return loading->IsDone(); });
    map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true);
    Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(1);
    const auto& popups = Popup::PopupManager::GetInstance();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupMessage"; }, 60);   // says that the new city isn't there yet
    EXPECT_EQ(map->GetCityId(), 0);
}

// The background picture is downloaded when the first level starts.
TEST_F(ChangedContentTest, FestivalOpensBeforeItsBackgroundIsDownloaded) {
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    StepUntil([&] { return content->IsInitialized(); });
    const RuntimeCityAddressable festival(GameConfigurationWrapper::endOfContentName);
    const char* world = "worlds/roderozadevoza.json";
    package = Package::Pack({{world, *Engine::Resources::ReadText(world)}});
    catalog.packages["levels"] = {Package::GetHashOf(package), std::int64_t(package.size()), 1'000'000};
    catalog.packages["picture"] = {Package::GetHashOf("picture"), 7, 7};
    catalog.entries[festival.GetAddress()] = {"Package", "", {"levels", "picture"}};
    catalog.entries[festival.GetCityDataAssetAddress()] = {"WorldData", "roderozadevoza", {"levels"}};
    content->StartCheckForCatalogUpdates();
    StepUntil([&] { return !content->IsCheckingForUpdates(); });
    bool isThere = false;
    festival.GetDataAsync([&](const auto&) { isThere = true; });
    StepUntil([&] { return isThere; });
    delay = 300;
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    OpenMap();
    EXPECT_TRUE(map->IsLanternFestival());

    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    WorldMapMenu::GetInstance()->OpenCityMap(2);
    StepUntil([this] { return map->GetCityId() == 2; });
    WaitForMap();
    Step(1);
    EXPECT_FALSE(map->GetQuickStartButton()->IsShown()) << "the festival's levels are already downloaded";
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

// The player has finished the first city, and returns to its map.
TEST_F(ChangedContentTest, PlayButtonLeadsToTheNextCityIfThatIsntDownloadedYet) {
    OfferCity(1);
    Reach({0, 59});
    OpenMap();
    GetProgress().SetMaxWorld(1);
    GetProgress().UnlockProgressUpToMaxLevel();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    WorldMapMenu::GetInstance()->OpenCityMap(0);
    StepUntil([this] { return !map->IsActivated(); });
    WaitForMap();
    Step(1);
    Play::Tap("Controls/Play/Button");
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupYesNo"; });
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

// A new city was released while the player was in the endless levels. Without a network, the player continues in the endless
// levels.
TEST_F(ChangedContentTest, PlayButtonLeadsBackToTheEndlessLevelsOffline) {
    const int newCity = GetConfiguration().GetLastCity(true)->cityId;
    OfferCity(newCity);
    Reach({newCity - 1, 59});
    OpenMap();
    Reach({newCity, 0});
    GetProgress().SetPlayedFTUEs({"EOCFTUE"});
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    WorldMapMenu::GetInstance()->OpenCityMap(1);
    StepUntil([this] { return map->GetCityId() == 1; });
    WaitForMap();
    Step(1);
    Play::Tap("Controls/Play/Button");
    StepUntil([this] { return map->IsLanternFestival(); });
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
}

// The download starts when the game gets the focus back. Mobile data would need the player's consent.
TEST_F(ChangedContentTest, NextCityIsDownloadedInAdvanceOverWiFiOnly) {
    using enum Engine::NetworkReachability;
    OfferCity(1);
    Reach({0, 7});
    GetProgress().SetMaxEngagedLevel(GetProgress().GetCurrentLevelIndex());
    OpenMap();
    for (const auto network : {ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork}) {
        Engine::Platform::SetNetworkReachability(network);
        Engine::World::Get().SetFocus(false);
        Engine::World::Get().SetFocus(true);
        Step(5);
        EXPECT_EQ(DataFramework::Get<ZuzivazAddressableManager>()->HasCity(1), network == ReachableViaLocalAreaNetwork);
    }
}

// Newer content is found just after the player has chosen a level.
TEST_F(ChangedContentTest, NewContentOpensNoPopupWhileALevelStarts) {
    OpenFirstVersion();
    Offer(2);
    const auto& popups = Popup::PopupManager::GetInstance();
    TapOn(*map->GetButton(2));
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupPlay" && !popups.IsAnimating(); });
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    TapPopup("Panel/Play");
    StepUntil([this] { return !map->GetObject().IsActive(); });
    Step(10);
    EXPECT_EQ(popups.GetStackedPopupNames(), "");
}

// A new city is released while the player is in the endless levels after the last city. The new city isn't downloaded yet.
class NewCityToFetchTest : public ChangedContentTest {
protected:
    void Release() {
        OfferCity(newCity);
        GetConfiguration().contentContainer->cities.at(newCity).releaseTimestamp = Engine::Clock::GetUnixMilliseconds() + 60'000;
        GetConfiguration().contentContainer->ClearCachedRunningCities();
        GetProgress().SetMaxWorld(newCity);
        GetProgress().UnlockProgressUpToMaxLevel();
        OpenMap();
        ASSERT_TRUE(map->IsLanternFestival());
        Engine::Clock::Advance(60);
    }

    const int newCity = GetConfiguration().GetLastCity(true)->cityId;
};

// The endless levels close once the new city is downloaded, or once the player has won a level there.
TEST_F(NewCityToFetchTest, EndlessLevelsStayOpenUntilTheNewCityIsDownloaded) {
    GetProgress().SetPlayedFTUEs({"EOCFTUE"});
    Release();
    const auto goToWorldMap = [this] {
        TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
        StepUntil([] { return WorldMapMenu::IsActive(); });
        Step(3);
    };
    const auto isEndOpen = [] {
        return WorldMapMenu::GetInstance()->GetCitySign(WorldLevelIndex::endOfContentWorld)->GetCityButton()->IsInteractable();
    };
    goToWorldMap();
    EXPECT_TRUE(isEndOpen());

    WorldMapMenu::GetInstance()->OpenCityMap(newCity - 1);
    WaitForMap();
    GetProgress().SetMaxLevel(1);
    goToWorldMap();
    EXPECT_FALSE(isEndOpen());
}

// The first tap on "Play" starts the download over Wi-Fi, and the player goes on in the endless levels meanwhile.
TEST_F(NewCityToFetchTest, PlayButtonLeadsToTheNewCityOnceItIsDownloaded) {
    using enum Engine::NetworkReachability;
    Release();
    for (const auto network : {ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork}) {
        Engine::Platform::SetNetworkReachability(network);
        Play::Tap("EndOfContent/Play");
        StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(1);
        TapPopup("Panel/CloseButton");
        Step(5);
    }
    Play::Tap("EndOfContent/Play");
    StepUntil([] { return WorldMapMenu::IsActive(); });
}

}  // namespace
}  // namespace Corvex
