#include "game/menu/ranking/FriendsTab.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(FriendsTab)

namespace {

constexpr double loginTimeout = 60;   // in seconds

}  // namespace

void FriendsTab::Describe(Engine::Fields& fields) {
    RankingTab::Describe(fields);
    LIST_FIELDS(fields, invitation, connectButton, connectButtonText, loadingIndicator, friendsScrollView, friendItemTemplate);
}

// The list is updated when the player logs in to Facebook, and when their friends are loaded.
void FriendsTab::OnCreate() {
    RankingTab::OnCreate();
    // A tap starts the login. This can take a while, and the button is locked until it has ended.
    connectButton->SetYieldListener([this] { return OnConnectButtonTriggered(); }, /*unlockAfterAction=*/true);
    const auto facebook = DataFramework::Get<FBHandler>();
    const auto refresh = [this](auto&&...) {
        RebuildView();
        loadingIndicator->SetActive(false);
    };
    facebook->friendsUpdated.Add(*this, refresh);
    facebook->loggedInChanged.Add(*this, refresh);
}

// Called when the player opens the tab. Requests their friends again, and shows those that are already known.
void FriendsTab::Show() {
    if (FBHandler::IsLoggedIn()) DataFramework::Get<FBHandler>()->UpdateMe(/*isLogin=*/true);
    RebuildView();
    loadingIndicator->SetActive(FBHandler::IsLoggedIn() && currentFriendItems.empty());
}

// Ranks the player and their Facebook friends by their golden stars, and leaves out those without any. Players who aren't logged in
// to Facebook see a login button instead.
void FriendsTab::RebuildView() {
    const bool isLoggedIn = FBHandler::IsLoggedIn();
    invitation->SetActive(!isLoggedIn);
    const bool wasConnected = GetPlayer().GetSettings().GetProfile().GetWasConnectedToFacebook();
    connectButtonText->SetText(Translate(wasConnected ? "club_friends_reconnect" : "club_friends_connect"));
    friendsScrollView->SetActive(isLoggedIn);
    if (!isLoggedIn) return;

    const auto facebook = DataFramework::Get<FBHandler>();
    std::vector<FacebookUserProfile> friends;
    for (const auto& each : facebook->GetFriends()) {
        friends.push_back(each->GetFbUserProfile());
        // Names may arrive later than the list of friends. Listen to each friend only once, however often this function runs.
        each->firstNameChanged.Remove(this, &FriendsTab::OnNameChanged);
        each->firstNameChanged.Add(this, &FriendsTab::OnNameChanged);
    }
    friends.push_back(facebook->GetMe().GetFbUserProfile());
    std::erase_if(friends, [](const FacebookUserProfile& each) { return each.goldenStarCount <= 0; });
    std::ranges::stable_sort(friends, std::greater(), &FacebookUserProfile::goldenStarCount);
    const auto fillRow = [](FacebookFriendItem& row, const FacebookUserProfile& profile, int index) {
        row.SetFacebookUserProfile(profile, index);
    };
    friendsScrollView->GenerateItems(friends, currentFriendItems, friendItemTemplate, fillRow, /*pinMyRow=*/true);
}

// Called when Facebook has sent the name of a friend, which may happen after the list has appeared. Only updates the names, because
// RebuildView() would request all photos again that are still on their way: with 100 friends, 100 requests for each name.
void FriendsTab::OnNameChanged(const std::string&) {
    for (const auto& each : DataFramework::Get<FBHandler>()->GetFriends()) {
        const auto row = currentFriendItems.find(each->GetUserId());
        if (row != currentFriendItems.end()) row->second->UpdateName(each->GetFbUserProfile());
    }
}

// Called when the player taps the button that logs them in to Facebook, so that they see their friends. The button is locked until
// this function ends, so it waits for the end of the login.
Engine::Routine FriendsTab::OnConnectButtonTriggered() {
    const auto hasEnded = std::make_shared<bool>(false);
    const auto end = [hasEnded] { *hasEnded = true; };
    const auto onNetworkError = [end] {
        end();
        Popup::PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::facebookIsUnreachable);
    };
    // After other failures, the player needs no message: usually, they have cancelled the login.
    DataFramework::Get<FBHandler>()->Login(/*onSuccess=*/end, onNetworkError, /*onOtherFailure=*/end);
    const double deadline = Engine::Clock::GetUnscaledTime() + loginTimeout;
    co_await Engine::Until{[=] {
        const bool isTimeOver = Engine::Clock::GetUnscaledTime() >= deadline;
        return *hasEnded || FBHandler::IsLoggedIn() || isTimeOver;   // Login() calls nothing if the player is already logged in
    }};
}

}  // namespace Corvex::Zuzivaz
