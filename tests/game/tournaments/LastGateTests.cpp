#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/Prices.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/maps/MapTest.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsCounter.h"
#include "game/social/feed/EOCGiftBoxItem.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;

struct WithServices {
    WithServices() { Services::Install(); }
};

// The player has only one level left in all cities. The game uses the built-in backend.
class LastGateTest : WithServices, public MapTest {
protected:
    using Popups = std::vector<std::string>;
    enum Page { Shop = 0, Club = 3 };

    LastGateTest() {
        const int lastCity = GetConfiguration().GetLastCity(true)->cityId;
        Reach({lastCity, 59});
        GetProgress().SetMaxEngagedLevel(GetProgress().GetCurrentLevelNumber());
        GetPlayer().GetSettings().SetIsPayer(true);   // turns off ads
        Engine::World::Get().LoadScene("MenuScene");
        StepUntil([this] { return static_cast<bool>(map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true)); });
        Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(lastCity);
        ClosePopups();
    }
    ~LastGateTest() override { errors.clear(); }   // ignores errors about pictures that have to be downloaded

    // Closes all popups with their X or another button, until the player can use the map. Returns the names of the popups.
    Popups ClosePopups() {
        Popups met;
        int quietSeconds = 0;
        const auto close = [&] {
            Step(1);
            PopupManager& popups = PopupManager::GetInstance();
            const auto popup = popups.GetCurrentPopup();
            quietSeconds = popup || map->IsLocked() || !map->IsActivated() ? 0 : quietSeconds + 1;
            if (!popup || popups.IsAnimating()) return quietSeconds > 2;
            if (met.empty() || met.back() != popup->GetTypeName()) met.emplace_back(popup->GetTypeName());
            auto buttons = popup->GetComponentsInChildren<Engine::Button>();
            std::erase_if(buttons, [](const auto& each) { return !each->IsActiveAndEnabled() || !each->IsInteractable(); });
            if (buttons.empty()) return Engine::Input::PressBack(), false;
            const auto closes = [](const auto& each) { return each->GetObject().GetName().ends_with("CloseButton"); };
            const auto found = std::ranges::find_if(buttons, closes);
            TapOn(found != buttons.end() ? **found : *buttons.front());
            return false;
        };
        StepUntil(close, 90);
        return met;
    }

    // Starts a level with `button`, plays until the player has scored, and then wins the level at once.
    Popups WinFrom(std::string_view button) {
        Play::Tap(button);
        PlayFromPopup();
        while (GetModel().GetGameScore() == 0 && !HasFailure()) {
            PlayMove();
            WaitForPlayer();
        }
        GetModel().ForceGameState(Zuzivaz::GameState::Won);
        controller->GetLevelEnd().Win();
        controller->GetView()->ClearView(false);
        LeaveWonLevel();
        return ClosePopups();
    }

    static void Open(Page page) {
        TapOn(*BottomUi::GetInstance()->GetElements().at(page)->GetButton());
        Step(2);
    }
    static void Press(std::string_view button) {
        Play::Tap(button);
        Step(2);
    }
};

TEST_F(LastGateTest, EndOfContentWeekCanBeWonAndItsShellsSpent) {
    constexpr const char* play = "EndOfContent/Play";
    WinFrom("Controls/Play");
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "TicketEffect"; });
    Step(2);
    TapPopup("CloseButton");
    const auto getSign = [] { return WorldMapMenu::GetInstance()->GetCitySign(WorldLevelIndex::endOfContentWorld); };
    StepUntil([&] { return WorldMapMenu::IsActive() && getSign() && getSign()->GetCityButton()->IsInteractable(); });
    Step(4);   // the view moves to the sign
    FTUEManager& lessons = *FTUEManager::GetInstance();
    lessons.areTutorialsEnabled = true;
    TapOn(*getSign()->GetCityButton());
    StepUntil([this] { return map->IsLanternFestival(); });
    StepUntil([&] { return lessons.IsRunningFTUE<EOCFTUE>(); });   // the player is welcomed
    lessons.areTutorialsEnabled = false;
    lessons.EndFTUE();
    ClosePopups();

    const auto winMany = [](int from, int to) {
        for (int i = from; i < to; ++i) GetProgress().GetEOCWorld().GetLevels()[i].Won(9000, 3, 241 + i, false);
        GetPlayer().SyncWithServer(true);
        Step(3);
    };
    winMany(0, 8);
    WinFrom(play);
    winMany(8, 240);
    EXPECT_EQ(std::ranges::count(WinFrom(play), "PopupEOCNewLeader"), 1);
    EXPECT_EQ(std::ranges::count(WinFrom(play), "PopupEOCNewLeader"), 0) << "the player still leads";

    UserConsumables& owned = GetPlayer().GetConsumables();
    EXPECT_EQ(owned.GetShell(), 0);
    Engine::Clock::Advance(7 * 24 * 3600);
    Popups end = ClosePopups();
    Play::Tap(play);
    std::ranges::copy(ClosePopups(), std::back_inserter(end));
    EXPECT_EQ(std::ranges::count(end, "PopupEOCEnd"), 1);
    EXPECT_EQ(std::ranges::count(end, "PopupHallOfFame"), 1);
    const int won = owned.GetShell();
    EXPECT_GE(won, GetGoodsIn("cruiseRank1")[GoodType::Shell]);
    const Popups newWeek = WinFrom(play);
    EXPECT_EQ(std::ranges::count(newWeek, "PopupEOCEnd"), 0);
    EXPECT_EQ(std::ranges::count(newWeek, "PopupEOCNewLeader"), 0) << "the player hasn't led in the new week";
    EXPECT_EQ(owned.GetShell(), won);

    DataFramework::Get<AWSCognitoLambda>()->CreateClub({.clubName = "Night Owls"}, {.onResult = [](const auto& club) {
        GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
    }});
    Step(1);
    const auto counter = GoodsCounter::Find(IconType::Shell);
    EXPECT_TRUE(counter && counter->GetTransform().IsChildOf(BottomUi::GetInstance()->GetElements().at(Shop)->GetTransform()));
    Open(Shop);
    Press("ShopExpandButton");
    Press("ShopCruise/Buy");
    Press("Friendship/Boxes/CruiseShopItem/Buy");
    EXPECT_EQ(owned.GetShell(), won - GetPriceOf("friendshipMedium").shells);
    ClosePopups();
    Open(Club);
    StepUntil([] { return Engine::World::Get().FindComponents<Zuzivaz::EOCGiftBoxItem>().size() == 1; });
}

}  // namespace Corvex
