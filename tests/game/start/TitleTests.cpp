#include <gtest/gtest.h>
#include <unistd.h>

#include <set>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/ScrollView.h"
#include "game/FullDisk.h"
#include "game/Play.h"
#include "game/Player.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/ads/network/AdTroubles.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ContentTroubles.h"
#include "game/content/DownloadProgressBar.h"
#include "game/content/RuntimeAddressables.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/logins/LoginTroubles.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "services/Services.h"
#include "services/identity/IdentityServices.h"

namespace Corvex {
namespace {

using Engine::World;
using Popup::PopupManager;

// Tests the game from its first frame, by taps.
class Title : public testing::Test {
public:
    Title() {
        Engine::Clock::Stop();
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        Begin();
    }
    static void Begin() {
        World::Reset();
        Services::Install();
        World::Get().LoadScene("LoadingScene");
        StepUntil([] { return GetPlayer().IsInitialized(); });
        AcceptTerms();
    }
    static void AcceptTerms(int version = 1) {
        UserSettings& settings = GetPlayer().GetSettings();
        settings.SetLastAcknowledgedToS(version);
        settings.SetLastAcknowledgedPrivacy(version);
        settings.SetLastAcknowledgedSummary(version);
    }
    ~Title() override {
        BackendTroubles::Get() = {};
        ConsentTroubles::Get() = {};
        AdTroubles::Get() = {};
        World::Reset();
    }

    static bool StepUntil(const std::function<bool()>& condition, double atMost = 20) { return Play::Happens(condition, atMost); }
    static bool IsShown(std::string_view path) { return Play::IsShown(path); }
    static void Tap(std::string_view path) { Play::Tap(path); }
    static void Tap(const Engine::Transform& button) { Play::Tap(button); }
    static void AnswerDownload(const char* button) {
        Tap("Menu/Title/Play");
        const auto isAsked = [] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupYesNo"; };
        ASSERT_TRUE(StepUntil([&] { return isAsked() && !PopupManager::IsAnimating(); }));
        StepUntil([] { return !Zuzivaz::ButtonBlockManager::GetButtonsBlocked(); }, 1);
        Tap(*PopupManager::GetInstance().GetCurrentPopup()->GetTransform().Find(button));
        ASSERT_TRUE(StepUntil([&] { return !isAsked(); }));
    }
    static void ExpectToStay() {
        EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupErrorCode"; }));
        PopupManager::GetInstance().ClosePopup();
        EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear() && !PopupManager::IsAnimating(); }));
        EXPECT_FALSE(IsShown("Menu/MainMenu"));
    }
    static bool IsInMenu() {
        return !IsShown("Menu/Title") && IsShown("Menu/MainMenu") && !PopupManager::GetInstance().GetInPlaneTransition();
    }
};

TEST_F(Title, PlayButtonOpensTheMenu) {
    std::vector<std::string> screens;   // reported to analytics
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(
        [&](const std::string&, const std::string& screen) { screens.push_back(screen); });
    EXPECT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }, 3));
    EXPECT_FALSE(IsShown("Menu/MainMenu"));
    Tap("Menu/Title/Play");
    ASSERT_TRUE(StepUntil(IsInMenu));
    EXPECT_EQ(screens, (std::vector<std::string>{"TitleScene", "MenuScene"}));
    EXPECT_TRUE(BottomUi::GetInstance()->IsSelected<PageMaps>());
    EXPECT_TRUE(StepUntil([] { return !Zuzivaz::ButtonBlockManager::GetButtonsBlocked(); }, 1));
}

// The title screen takes over the bar while the game is still loading, so a different text would be visible as a jump.
TEST_F(Title, LoadingBarKeepsItsTextOnTheTitleScreen) {
    LocalizationInitializer::SetCurrentLanguage("German");
    Begin();
    ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Bar"); }));
    EXPECT_EQ(Play::Find("Menu/Title/Bar/Label")->GetComponent<Engine::Text>()->GetText(), "lädt...");
}

TEST_F(Title, NewPlayersMustAcceptTheTerms) {
    for (const bool isConfigured : {true, false}) {   // without configured policies, built-in policies with version 0 apply
        Begin();
        AcceptTerms(-1);
        const auto forget = [=] {
            if (!isConfigured) GetConfiguration().policyConfig = {};
        };
        forget();
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(forget);
        ASSERT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupTerms"; }));
        StepUntil([] { return !PopupManager::IsAnimating(); });
        StepUntil([] { return false; }, 1);
        EXPECT_FALSE(IsShown("Menu/Title/Play"));
        Tap(*PopupManager::GetInstance().GetCurrentPopup()->GetTransform().Find("Panel/Accept"));
        EXPECT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }));
        EXPECT_EQ(GetPlayer().GetSettings().GetLastAcknowledgedToS(), isConfigured ? 1 : 0);
    }
}

TEST_F(Title, TermsWaitUntilThePlayerHasAnsweredWhetherAdsMayUseTheirData) {
    ConsentTroubles::Get().country = "DE";
    Begin();
    AcceptTerms(-1);
    const auto areTermsOpen = [] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupTerms"; };
    ASSERT_TRUE(StepUntil([] { return IsShown("ConsentScreen/Question/Deny"); }));
    EXPECT_FALSE(StepUntil(areTermsOpen, 5));
    Tap("ConsentScreen/Question/Deny");
    EXPECT_TRUE(StepUntil(areTermsOpen));
}

struct NoFolder {
    NoFolder() { Engine::Files::SetDataFolder("/proc/nowhere"); }
};
struct NoRights {   // the folder is a link to itself, so that even looking for a file fails
    NoRights() {
        Engine::Files::SetDataFolder(folder);
        std::filesystem::create_symlink(folder, folder);
    }
    ~NoRights() { std::filesystem::remove(folder); }
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("no-rights-{}", getpid());
};
struct SilentServices {   // the publisher's services don't answer
    SilentServices() { SetSilent(true); }
    ~SilentServices() { SetSilent(false); }
    static void SetSilent(bool isSilent) {
        auto& all = Services::IdentityServices::Get();
        for (auto* service :
             std::initializer_list<Services::IdentityService*>{&all.logins, &all.compliance, &all.ccpa, &all.moderation}) {
            service->simulatedTroubles.isSilent = isSilent;
        }
    }
};
template <class Trouble>
class TitleWith : Trouble, public Title {};
using Troubles = testing::Types<NoFolder, NoRights, FullDisk, SilentServices>;
TYPED_TEST_SUITE(TitleWith, Troubles);

TYPED_TEST(TitleWith, GameOpensDespiteTheProblem) {
    ASSERT_TRUE(this->StepUntil([] { return Title::IsShown("Menu/Title/Play"); }, 9));
    this->Tap("Menu/Title/Play");
    EXPECT_TRUE(this->StepUntil([] { return Title::IsInMenu(); }));
}

TEST_F(Title, TitleStaysOpenIfTheMapCannotOpen) {
    ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }));
    World::Get().Find("Menu/MainMenu/Pages/Map/LevelMap")->Destroy();
    Tap("Menu/Title/Play");
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupErrorCode"; }));
    EXPECT_TRUE(IsShown("Menu/Title/Play"));
    EXPECT_FALSE(IsShown("Menu/MainMenu"));
    EXPECT_TRUE(StepUntil([] { return !Zuzivaz::ButtonBlockManager::GetButtonsBlocked(); }));
}

TEST_F(Title, OnlyThePlayersCityIsDownloaded) {
    ContentTroubles::Get() = {.bytesPerSecond = 0};
    ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }));
    const auto isThere = [](const char* name) {
        return std::filesystem::exists(Engine::Files::GetDataFolder() / "content/packages" / name);
    };
    EXPECT_TRUE(isThere("lisbon") && isThere("lisbon-levels") && isThere("tiles-basic2"));
    EXPECT_FALSE(isThere("venice"));
    Tap("Menu/Title/Play");
    EXPECT_TRUE(StepUntil(IsInMenu));
}

TEST_F(Title, MobileDataIsOnlyUsedAfterAsking) {
    ContentTroubles::Get() = {.bytesPerSecond = 0, .garbled = 1};
    ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }, 60));
    ContentTroubles::Get() = {.bytesPerSecond = 0};
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaCarrierDataNetwork);
    AnswerDownload("Panel/No");
    ExpectToStay();

    ContentTroubles::Get().bytesPerSecond = 4e6;
    AnswerDownload("Panel/Yes");
    const auto& bar = *PopupManager::GetInstance().GetDownloadProgressBar();
    EXPECT_TRUE(StepUntil([&] { return bar.GetObject().IsActive(); }));
    std::set<std::string> sizes;
    EXPECT_TRUE(StepUntil([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));   // downloads take real time
        const std::string shown = bar.GetComponentInChildren<Engine::Text>(true)->GetText();
        if (bar.GetObject().IsActive()) sizes.insert(shown.substr(shown.find('/')));
        return IsInMenu();
    }, 60));
    EXPECT_GE(sizes.size(), 2u) << "the city's levels must be downloaded first, and then its map";
}

// The player's city may not be on the device yet, for example because they have only just reached it. The same can happen in the
// endless levels.
TEST_F(Title, PreviousCityOpensIfTheCurrentOneCannotBeDownloaded) {
    ContentTroubles::Get() = {.bytesPerSecond = 0};
    for (const bool isAtEnd : {true, false}) {
        Begin();
        ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }));
        BackendTroubles::Get().refused = 1;   // otherwise the player would be asked whether they want their higher progress back
        GetPlayer().UnlockAllLevelsUntil(1, 0);
        if (isAtEnd) GetPlayer().GetProgress().SetMaxWorld(GetConfiguration().GetLastCity(true)->cityId + 1);
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        AnswerDownload("Panel/No");
        ExpectToStay();
        AnswerDownload("Panel/No");
        EXPECT_TRUE(StepUntil(IsInMenu));
        EXPECT_EQ(GetPlayer().GetNonPersistent().GetSelectedWorldId(), 0);
    }
}

// The player has reached a city on another phone. Here, downloading that city takes a given number of seconds.
class TitleOfSlowCity : public Title {
protected:
    static constexpr int city = 1;

    void SetOff(int seconds, const std::function<void()>& tap = [] { Tap("Menu/Title/Play"); }) {
        ContentTroubles::Get() = {.bytesPerSecond = 0};
        ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }));
        GetPlayer().UnlockAllLevelsUntil(city, 5);
        const ContentHandle size = content->GetDownloadSizeHandle(address);
        ASSERT_TRUE(StepUntil([&] { return size.IsDone(); }));
        ContentTroubles::Get().bytesPerSecond = static_cast<double>(size.GetResult<std::int64_t>()) / seconds;
        tap();
    }
    static void PlayUntilFree() {
        bool isFree = false;
        Player player([] {});
        player.tell = [](const std::string&) {};
        player.playsOn = [&] { return !(isFree = true); };
        EXPECT_TRUE(StepUntil([&] { return player.Update(), isFree; }, 60));
    }
    static bool IsIn(int cityId) { return IsInMenu() && GetPlayer().GetNonPersistent().GetSelectedWorldId() == cityId; }

    const Engine::Handle<AddressableManager> content = DataFramework::Get<AddressableManager>();
    const std::string address = CityAddressable("Venice").GetAddress();
};

TEST_F(TitleOfSlowCity, TitleWaitsIfTheCityWillArriveSoon) {
    SetOff(130);
    EXPECT_TRUE(StepUntil([] { return IsIn(city); }, 140));
}

TEST_F(TitleOfSlowCity, AnotherCityOpensUntilTheDownloadIsDone) {
    SetOff(240);
    EXPECT_TRUE(StepUntil([] { return IsIn(0); }, 60));
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMessage"; }));
    EXPECT_TRUE(StepUntil([&] { return content->IsOnDevice(address); }, 240));
    PlayUntilFree();
    Tap("Controls/Play/Button");
    EXPECT_TRUE(StepUntil([] { return IsIn(city); }));
}

TEST_F(TitleOfSlowCity, CityCanBeOpenedAfterAnotherOneCouldNotBeDownloaded) {
    SetOff(240);
    EXPECT_TRUE(StepUntil([] { return IsIn(0); }, 60));
    const auto open = [](int cityId, bool comes) {
        WorldMapMenu::GetInstance()->OpenCityMap(cityId);
        StepUntil([] { return PopupManager::GetInstance().GetInPlaneTransition(); });
        return StepUntil(
            [=] { return WorldMapMenu::IsActive() != comes && !PopupManager::GetInstance().GetInPlaneTransition(); }, 60);
    };
    EXPECT_TRUE(open(city + 1, false));
    EXPECT_TRUE(open(0, true));
    EXPECT_TRUE(StepUntil([] { return IsShown("Controls/Play/Button"); }));
}

TEST_F(TitleOfSlowCity, PlayersMoveOnIfTheDownloadingCityIsRemoved) {
    SetOff(240);
    EXPECT_TRUE(StepUntil([] { return IsIn(0); }, 60));
    std::erase_if(GetConfiguration().contentContainer->cities, [](const auto& each) { return each.cityId == city; });
    GetConfiguration().contentContainer->ClearCachedRunningCities();
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    ContentTroubles::Get().bytesPerSecond = 0;   // unlimited
    PlayUntilFree();
    ASSERT_TRUE(StepUntil([] { return WorldMapMenu::IsActive(); })) << "the world map must show the next city";
    WorldMapMenu::GetInstance()->OpenCityMap(city + 1);
    EXPECT_TRUE(StepUntil([] { return !WorldMapMenu::IsActive() && IsIn(city + 1); }));
}

TEST_F(TitleOfSlowCity, MobileDataIsAskedForOnceAndTheMapShowsTheCity) {
    SetOff(500, [] {
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaCarrierDataNetwork);
        AnswerDownload("Panel/Yes");
    });
    EXPECT_TRUE(StepUntil([] { return IsIn(0); }, 60));
    PlayUntilFree();
    Tap("Controls/Play/Button");
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMessage"; }, 60));
    const auto scroll = WorldMapMenu::GetInstance()->GetObject().GetComponentInChildren<Engine::ScrollView>();
    EXPECT_LT(scroll->content->GetAnchoredPosition().y, -500) << "the world map must show the player's city, not the first one";
}

TEST_F(Title, GameOpensAfterALoginWithGoogle) {
    LoginTroubles::Get().person = "lena";
    ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Google"); }));
    Tap("Menu/Title/Google");
    EXPECT_TRUE(StepUntil(IsInMenu));
    EXPECT_TRUE(DataFramework::Get<GoogleSignInHelper>()->IsSignedIn());
    EXPECT_FALSE(FBHandler::IsLoggedIn());
    LoginTroubles::Get() = {};
}

TEST_F(Title, BackButtonAsksBeforeItEndsTheGame) {
    ASSERT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }));
    Engine::Input::PressBack();
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupYesNo"; }));
    EXPECT_TRUE(StepUntil([] { return !PopupManager::IsAnimating(); }));
    Engine::Input::PressBack();
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }));
    EXPECT_FALSE(World::Get().IsQuitting());
}

TEST_F(Title, MaintenancePopupIsShown) {
    BackendTroubles::Get().isUnderMaintenance = true;
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMaintenance"; }));
    BackendTroubles::Get().isUnderMaintenance = false;
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }, 40)) << "the game asks again by itself";
}

TEST_F(Title, AnnouncesTheUpdateThatEndsAMaintenance) {
    using enum GameConfigLoader::VersionStatus;
    for (const auto status : {RunningButNewVersionAvailable, Deprecated}) {
        BackendTroubles::Get().isUnderMaintenance = true;
        Begin();
        ASSERT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMaintenance"; }));
        DataFramework::Get<GameConfigLoader>()->SetVersionCheckResult(status);
        EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupVersionUpdate"; }))
            << static_cast<int>(status);
    }
}

TEST_F(Title, PlayButtonAppearsEvenIfTheBackendDoesNotAnswer) {
    BackendTroubles::Get().lost = 1;
    EXPECT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }, 9));
}

TEST_F(Title, PlayButtonAppearsEvenIfPartnerServicesDoNotAnswer) {
    const std::pair<ConsentTroubles, AdTroubles> troubles[] = {
        {{.isUnreachable = true}, {}}, {{.isSilent = true}, {}}, {{.hasUnknownRegion = true}, {}}, {{}, {.neverStarts = true}}};
    for (const auto& [ofConsent, ofAds] : troubles) {
        ConsentTroubles::Get() = ofConsent;
        AdTroubles::Get() = ofAds;
        Begin();
        EXPECT_TRUE(StepUntil([] { return IsShown("Menu/Title/Play"); }, 14));
    }
}

}  // namespace
}  // namespace Corvex
