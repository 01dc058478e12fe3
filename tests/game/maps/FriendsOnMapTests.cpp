#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/accounts/PhonesTest.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/logins/FBHandler.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/maps/friends/FBCollection.h"
#include "game/maps/friends/FriendProfileContainer.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/popups/framework/PopupManager.h"
#include "game/start/TitleTransition.h"

namespace Corvex {

using Popup::PopupManager;

class FriendsOnMap : public MapTest {
protected:
    FriendsOnMap() {
        Reach({0, 32});
        OpenMap();
    }

    static FBHandler::Friend MakeFriend(const std::string& id, WorldLevelIndex level) {
        const auto user = std::make_shared<FBUser>();
        user->facebookId = id;
        user->SetFirstName(id);
        user->SetProgressIndices(level);
        return user;
    }
    void SetFriends(const std::vector<FBHandler::Friend>& friends) {
        DataFramework::Get<FBHandler>()->friendsUpdated(friends);
        Step(0.1);
    }
    static std::vector<Engine::Handle<FriendProfileContainer>> FindShown(const std::string& parent) {
        auto shown = Engine::World::Get().FindComponents<FriendProfileContainer>();
        std::erase_if(shown, [&](const auto& each) { return each->GetObject().GetPath().find(parent) == std::string::npos; });
        return shown;
    }
};

TEST_F(FriendsOnMap, FriendPicturesOverlapUntilATapSpreadsThem) {
    std::vector<FBHandler::Friend> friends;
    for (int i = 0; i < 7; ++i) friends.push_back(MakeFriend("friend" + std::to_string(i), {0, 33}));
    SetFriends(friends);
    const auto row = FindShown("FriendCollection 0_33");
    ASSERT_EQ(row.size(), 5u);
    const auto getWidth = [&] {
        return std::abs(row.front()->GetTransform().GetAnchoredPosition().x - row.back()->GetTransform().GetAnchoredPosition().x);
    };
    EXPECT_FLOAT_EQ(getWidth(), 40);
    TapOn(*row.back());
    Step(1);
    EXPECT_FLOAT_EQ(getWidth(), 4 * 76);
    TapOn(*row.back());
    Step(1);
    EXPECT_FLOAT_EQ(getWidth(), 40);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupUserProfile");
}

TEST_F(FriendsOnMap, FriendsOutsideTheVisibleMapAreStackedAtItsEdges) {
    const auto ahead = MakeFriend("ahead", {2, 5}), near = MakeFriend("near", {0, 33}), behind = MakeFriend("behind", {0, 2});
    SetFriends({ahead, near, behind});
    EXPECT_EQ(FindShown("FriendsAbove").size(), 1u);
    EXPECT_EQ(FindShown("FriendCollection 0_33").size(), 1u);
    EXPECT_EQ(FindShown("FriendsBelow").size(), 1u);

    map->GetComponent<MapScroll>()->FocusViewInstantly(2);
    Step(0.1);
    EXPECT_EQ(FindShown("FriendsAbove").size(), 2u);
    EXPECT_EQ(FindShown("FriendCollection 0_2").size(), 1u);
    EXPECT_EQ(FindShown("FriendsBelow").size(), 0u);

    ahead->SetProgressIndices({0, 2});
    Step(0.1);
    EXPECT_EQ(FindShown("FriendCollection 0_2").size(), 2u);
    SetFriends({near});
    EXPECT_EQ(Engine::World::Get().FindComponents<FBCollection>().size(), 1u);
    EXPECT_EQ(FindShown("").size(), 1u);
}

TEST_F(FriendsOnMap, ProfileShowsTheFriendsCityAfterAnEarlierCityWasWithdrawn) {
    const auto* lastCity = GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
    const std::string name = lastCity->GetLocalizedName();
    SetFriends({MakeFriend("ahead", {lastCity->cityId, 5})});
    ContentContainer& content = *GetConfiguration().contentContainer;
    content.cities.at(lastCity->cityId - 1).releaseTimestamp = Engine::Clock::GetUnixMilliseconds() + 3'600'000;
    content.ClearCachedRunningCities();
    const auto shown = FindShown("FriendsAbove");
    ASSERT_EQ(shown.size(), 1u);
    shown.front()->OnEntryClicked();
    const PopupManager& popups = PopupManager::GetInstance();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupUserProfile"; });
    const auto label = popups.GetCurrentPopup()->GetObject().Find("Panel/Place/Label")->GetComponent<Engine::Text>();
    EXPECT_NE(label->GetText().find(name), std::string::npos) << label->GetText();
}

TEST_F(FriendsOnMap, FriendsAppearOnTheSignOfTheirCity) {
    TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
    const auto world = WorldMapMenu::GetInstance();
    StepUntil([&] { return world->GetObject().IsActive() && world->GetCitySign(0) && world->GetCitySign(1); });
    const auto countOnSign = [&](int city) {
        return world->GetCitySign(city)->GetObject().GetComponentsInChildren<FBTag>().size();
    };
    Step(0.1);
    std::vector<FBHandler::Friend> friends = {MakeFriend("ahead", {1, 5}), MakeFriend("unknown", FBUser::unknownProgress)};
    for (int i = 0; i < 7; ++i) friends.push_back(MakeFriend("friend" + std::to_string(i), {0, i}));
    SetFriends(friends);
    EXPECT_EQ(countOnSign(0), 5u);
    EXPECT_EQ(countOnSign(1), 1u);
    friends.front()->SetProgressIndices({2, 0});
    SetFriends({friends.front()});
    EXPECT_EQ(countOnSign(0), 0u);
    EXPECT_EQ(countOnSign(1), 0u);
}

TEST_F(PhonesTest, FriendsLoadedBeforeTheMapAppearOnIt) {
    Use("phone");
    LoginTroubles::Get().person = "lena";
    const auto facebook = DataFramework::Get<FBHandler>();
    facebook->Login([] {}, [] {}, [] {});
    const auto isPlaced = [](const auto& user) { return user->GetCurrentLevel() != FBUser::unknownProgress; };
    ASSERT_TRUE(
        StepUntil([&] { return facebook->GetFriendsCount() == 4 && std::ranges::all_of(facebook->GetFriends(), isPlaced); }));
    Settle();
    Engine::World::Get().LoadScene("MenuScene");
    ASSERT_TRUE(StepUntil([] { return static_cast<bool>(Engine::World::Get().FindComponent<TitleTransition>()); }));
    Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
    EXPECT_TRUE(StepUntil([] { return Engine::World::Get().FindComponents<FBCollection>().size() == 4; }));
}

}  // namespace Corvex
