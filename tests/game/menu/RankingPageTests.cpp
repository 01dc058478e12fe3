#include <gmock/gmock.h>

#include <algorithm>
#include <ranges>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "engine/ui/ScrollView.h"
#include "game/accounts/PhonesTest.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/logins/FBHandler.h"
#include "game/menu/RankingPageZuzivaz.h"
#include "game/menu/ranking/RankingUserItem.h"
#include "game/menu/ranking/TopClubsTab.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace Zuzivaz;

// The player is on level 31, and opens the ranking page.
class RankingPage : public PhonesTest {
protected:
    RankingPage() {
        Use("phone");
        for (int i = 0; i < 30; ++i) GetPlayer().GetProgress().GetLevel({0, i}).Won(1000, 2, i, false);
        ShowPage<RankingPageZuzivaz>("RankingPage");
        Play::For(1);
    }

    static int Read(const Engine::Component& row, const char* path) {
        return std::stoi(row.GetObject().Find(path)->GetComponent<Engine::Text>()->GetText());
    }
    // Returns the text at `path` in each visible row, from top to bottom. Skips the player's own row, because it always
    // stays in view.
    template <class Row>
    static std::vector<std::string> ReadAll(const char* path) {
        std::vector<std::pair<float, std::string>> texts;
        for (const auto& row : Engine::World::Get().FindComponents<Row>()) {
            if (!row->IsActiveAndEnabled() || row->GetObject().GetParent()->GetName() != "Rows") continue;
            if constexpr (std::derived_from<Row, RankingUserItem>) {
                if (row->IsMine()) continue;
            }
            texts.emplace_back(-row->GetTransform().GetPosition().y,
                               row->GetObject().Find(path)->template GetComponent<Engine::Text>()->GetText());
        }
        std::ranges::stable_sort(texts, {}, [](auto& each) { return each.first; });
        const auto values = texts | std::views::values;
        return {values.begin(), values.end()};
    }
    static bool AreFalling(const std::vector<std::string>& numbers) {
        return std::ranges::is_sorted(numbers, std::greater(), [](const std::string& text) { return std::stoi(text); });
    }
};

TEST_F(RankingPage, RankingsOfWorldCountryClubsAndFriendsAreShown) {
    const auto world = ReadAll<RankingUserItem>("Name");
    EXPECT_EQ(world.size(), 100U);
    EXPECT_TRUE(AreFalling(ReadAll<RankingUserItem>("Level/Number")));
    for (const auto& row : Engine::World::Get().FindComponents<RankingUserItem>()) {
        if (row->IsMine()) EXPECT_GT(Read(*row, "Rank/Number"), 101) << "the row must show the player's rank in the world";
    }

    Play::Tap("Zones/Local");
    Play::For(2);
    const auto country = ReadAll<RankingUserItem>("Name");
    EXPECT_GT(country.size(), 1U);
    EXPECT_NE(country, world);

    Play::Tap("Tabs/Clubs");
    Play::For(2);
    const auto clubs = ReadAll<ClubItem>("Score");
    EXPECT_EQ(clubs.size(), 100U);
    EXPECT_TRUE(AreFalling(clubs));

    LoginTroubles::Get().person = "lena";
    Play::Tap("Tabs/Friends");
    Play::For(1);
    Play::Tap("Invitation/Connect");
    Play::For(5);
    const auto stars = ReadAll<FacebookFriendItem>("Stars/Count");
    EXPECT_GT(stars.size(), 1U);
    EXPECT_TRUE(AreFalling(stars));
}

TEST_F(RankingPage, NamesOfFriendsAppearAlsoIfFacebookIsSlow) {
    LoginTroubles::Get().person = "lena";
    LoginTroubles::Get().delay = 1.5;
    Play::Tap("Tabs/Friends");
    Play::For(1);
    Play::Tap("Invitation/Connect");
    Play::For(10);
    EXPECT_THAT(ReadAll<FacebookFriendItem>("Name"), testing::UnorderedElementsAre("Aisha", "Marco", "Sofia", "Tom"));
}

TEST_F(RankingPage, FormerFacebookUsersAreAskedToSignInAgain) {
    LoginTroubles::Get().person = "lena";
    Play::Tap("Tabs/Friends");
    Play::For(1);
    const auto read = [] { return Play::Find("Invitation/Connect/Label")->GetComponent<Engine::Text>()->GetText(); };
    EXPECT_EQ(read(), "Sign in with Facebook");
    Play::Tap("Invitation/Connect");
    Play::For(3);
    DataFramework::Get<FBHandler>()->Logout({});
    Play::For(1);
    EXPECT_EQ(read(), "Sign in again");
}

TEST_F(RankingPage, RankingIsUpdatedAfterALongAbsence) {
    Play::Tap("Zones/Local");
    Play::For(2);
    const auto before = ReadAll<RankingUserItem>("Name");
    Engine::World::Get().SetFocus(false);
    Engine::Clock::Advance(7 * 24 * 3600);
    Engine::World::Get().SetFocus(true);
    Play::For(3);
    EXPECT_EQ(ReadAll<RankingUserItem>("Name").size(), before.size());
    EXPECT_NE(ReadAll<RankingUserItem>("Name"), before);
    EXPECT_TRUE(Play::IsShown("Players/Country/View/Rows"));
}

TEST_F(RankingPage, ListKeepsItsLengthWhenShownAgain) {
    const auto getLength = [] { return Play::Find("Players/World/View/Rows")->GetTransform().GetSize().y; };
    const float length = getLength();
    Play::Tap("Zones/Local");
    Play::For(2);
    Play::Tap("Zones/Global");
    Play::For(2);
    EXPECT_EQ(getLength(), length);
}

TEST_F(RankingPage, SpinnerStopsIfTheRequestFails) {
    BackendTroubles::Get() = {.delay = 1, .refused = 1};
    Play::Tap("Zones/Local");
    EXPECT_TRUE(Play::IsShown("Spinner"));
    Play::Until([] { return !Play::IsShown("Spinner"); });
    BackendTroubles::Get() = {};
}

TEST_F(RankingPage, MaintenanceIsExplainedWithoutMentioningClubs) {
    BackendTroubles::Get().isUnderMaintenance = true;
    GetPlayer().GetSettings().GetClubSettings().RefreshNow();   // the game learns that the clubs are also under maintenance
    Play::For(1);
    Play::Tap("Zones/Local");
    Play::Until([] { return Popup::PopupManager::GetInstance().GetStackedPopupNames() == "PopupErrorCode"; });
    EXPECT_TRUE(Play::IsShown("Players/NoAnswer"));
    BackendTroubles::Get() = {};
}

TEST_F(RankingPage, OfflineErrorIsShownOnlyOnce) {
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    Engine::World::Get().FindComponent<RankingPageZuzivaz>()->OnScreenScrolledIn();
    Play::For(3);
    EXPECT_EQ(Popup::PopupManager::GetInstance().GetStackedPopupNames(), "PopupErrorCode");
}

// While the server is away, the game requests the configuration every 10 seconds.
TEST_F(RankingPage, LostServerDoesNotInterruptTheReader) {
    BackendTroubles::Get().refused = 1;
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    Play::For(25);
    EXPECT_EQ(Popup::PopupManager::GetInstance().GetStackedPopupNames(), "");
    BackendTroubles::Get() = {};
}

TEST_F(RankingPage, LateErrorsDoNotInterruptALevel) {
    BackendTroubles::Get() = {.delay = 1, .refused = 1};
    Play::Tap("Zones/Local");
    Play::Tap("Tabs/Clubs");
    Engine::World::Get().FindComponent<RankingPageZuzivaz>()->GetObject().SetActive(false);   // like the start of a level
    Play::For(3);
    EXPECT_EQ(Popup::PopupManager::GetInstance().GetStackedPopupNames(), "");
    BackendTroubles::Get() = {};
}

TEST_F(RankingPage, ClearedSearchShowsTheBestClubsAgain) {
    Play::Tap("Tabs/Clubs");
    Play::For(2);
    const auto tab = Engine::World::Get().FindComponents<TopClubsTab>().front();
    tab->OnSearchButtonPressed({.clubName = "nobody would call a club so"});
    Play::For(2);
    EXPECT_TRUE(Play::IsShown("Clubs/None"));
    EXPECT_FALSE(Play::IsShown("Clubs/Best"));
    tab->OnSearchButtonPressed({});
    Play::For(2);
    EXPECT_FALSE(Play::IsShown("Clubs/None"));
    EXPECT_TRUE(Play::IsShown("Clubs/Best"));
}

TEST_F(RankingPage, NextVisitBeginsWithTheWorldwideRankingAlsoWhileThePageSlidesIn) {
    const auto page = Engine::World::Get().FindComponent<RankingPageZuzivaz>();
    for (const char* choice : {"Tabs/Clubs", "Zones/Local"}) {
        Play::Tap(choice);
        Play::For(1);
        ASSERT_FALSE(Play::IsShown("Players/World/View")) << choice;
        page->OnScreenScrolledOut();
        Play::For(0.1);
        EXPECT_TRUE(Play::IsShown("Players/World/View")) << choice;
        page->OnScreenScrolledIn();
        Play::For(1);
    }
}

TEST_F(RankingPage, ReopenedTabShowsTheBestClubsAtOnceInsteadOfTheLastSearch) {
    Play::Tap("Tabs/Clubs");
    Play::For(2);
    Engine::World::Get().FindComponent<TopClubsTab>()->OnSearchButtonPressed({.clubName = "nobody would call a club so"});
    Play::For(2);
    Play::Tap("Tabs/Players");
    Play::For(1);
    Play::Tap("Tabs/Clubs");
    EXPECT_FALSE(Play::IsShown("Clubs/None"));
    EXPECT_TRUE(Play::IsShown("Clubs/Best"));
}

TEST_F(RankingPage, EachSearchBeginsAtTheTopOfTheList) {
    Play::Tap("Tabs/Clubs");
    Play::For(2);
    const auto tab = Engine::World::Get().FindComponent<TopClubsTab>();
    for (const int level : {40, 60}) {
        tab->OnSearchButtonPressed({.showFullClubs = true, .levelRequired = level});
        Play::For(2);
        const auto list = Engine::World::Get().FindComponent<ClubItem>()->GetComponentInParent<Engine::ScrollView>();
        EXPECT_EQ(list->content->GetAnchoredPosition().y, 0) << level;
        list->SetNormalizedPosition({0, 0});   // the player looks at all results
    }
}

}  // namespace Corvex
