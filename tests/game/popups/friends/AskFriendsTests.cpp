#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Platform.h"
#include "engine/text/Text.h"
#include "game/accounts/PhonesTest.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/accounts/inbox/UnclaimedRequest.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/BackendTroubles.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/InterfaceFBSelectionItem.h"
#include "game/popups/friends/PopupAskFriends.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/lives/PopUpNewHearts.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// The player is Lena, who has four friends in the game.
class AskFriendsTest : public PhonesTest {
protected:
    AskFriendsTest() {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        Use("phone");
        LoginTroubles::Get().person = "lena";
    }

    static void Open(const AskFriendsData& data) {
        PopupAskFriends::OpenWithLogin(data);
        Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupAskFriends"; });
        Play::For(5);
    }
    static std::vector<Engine::Handle<InterfaceFBSelectionItem>> GetRows() {
        return PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<InterfaceFBSelectionItem>();
    }
};

TEST_F(AskFriendsTest, ChosenFriendsSendLives) {
    Open(AskFriendsData::CreateAskForHeartsData());
    InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
    Play::Until([&] { return inbox.CountUnclaimedLives() == 1; });   // one friend has already sent a life
    const auto rows = GetRows();
    ASSERT_EQ(rows.size(), 4u);
    const auto isSendable = [] {
        return Play::Find("PopupAskFriends/Panel/Send")->GetComponent<Engine::Button>()->IsInteractable();
    };

    Play::Tap("PopupAskFriends/Panel/Friends/All");
    Play::For(1);
    EXPECT_FALSE(isSendable());
    const auto hasSent = [&](const std::string& id) {
        return std::ranges::any_of(inbox.GetRequests(), [&](const auto& request) {
            const auto* heart = dynamic_cast<const FacebookHeartRequest*>(request.get());
            return heart && heart->requestType == FacebookHeartRequest::RequestType::Receive && heart->requesterFacebookId == id;
        });
    };
    const auto leftOut = *std::ranges::find_if(rows, [&](const auto& row) { return !hasSent(row->GetFriend().facebookId); });
    const std::string stranger = leftOut->GetFriend().facebookId;
    for (const auto& row : rows) {
        if (row == leftOut) continue;
        Play::Tap(row->GetTransform());
        Play::For(1);
    }
    EXPECT_TRUE(isSendable());
    EXPECT_FALSE(Play::IsShown("PopupAskFriends/Panel/Friends/All/Check"));
    Play::Tap("PopupAskFriends/Panel/Send");
    Play::For(2);
    EXPECT_TRUE(PopupManager::GetInstance().IsShowingToast()) << "nothing says that the friends were asked";
    Play::For(5);
    EXPECT_TRUE(PopupManager::GetInstance().IsClear());

    Engine::Clock::Advance(11 * 60);
    inbox.FetchNewRequests();
    Play::For(3);
    EXPECT_EQ(inbox.CountUnclaimedLives(), 3);   // each friend sends one life a day
    EXPECT_FALSE(hasSent(stranger));
}

TEST_F(AskFriendsTest, LateFailureIsShownAfterTheLevel) {
    PopupManager& popups = PopupManager::GetInstance();
    const std::function<void()> closeCurtain = [&] { popups.TransitionIn(Popup::TransitionType::Bushes); };
    const std::function<void()> startLevel = [&] {
        popups.TransitionOut();
        DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("ZuzivazScene");
    };
    for (const auto& leaveMap : {closeCurtain, startLevel}) {
        Open(AskFriendsData::CreateAskForHeartsData());
        BackendTroubles::Get() = {.delay = 2, .refused = 1};
        Play::Tap("PopupAskFriends/Panel/Send");
        Play::For(1);
        leaveMap();
        Play::For(3);
        BackendTroubles::Get() = {};
        EXPECT_TRUE(popups.IsClear()) << "it would interrupt the level";
        EXPECT_TRUE(popups.HasUiBlockingCommands()) << "the map must tell the player";
        popups.FlushUiBlockingCommands();
    }
}

TEST_F(AskFriendsTest, PlayersWhoWaitForLivesReadThatSomeAreInTheInbox) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(Popup::OpenFlags::None, HeartsPuData());
    Play::For(1);
    const auto read = [] { return Play::Find("PopUpNewHearts/Panel/Text")->GetComponent<Engine::Text>()->GetText(); };
    EXPECT_EQ(read(), Translate("pu_newHearts_text"));
    Open(AskFriendsData::CreateAskForHeartsData());
    Play::Until([] { return DataFramework::Get<InboxHelper>()->CountUnclaimedLives() == 1; });   // from one of the friends
    PopupManager::GetInstance().ClosePopup();
    Play::For(1);
    EXPECT_EQ(read(), Translate("pu_newHearts_inbox"));
}

TEST_F(AskFriendsTest, FailureIsShownAtOnceToPlayersWhoWaitForLives) {
    Open(AskFriendsData::CreateAskForHeartsData());   // logs in
    PopupManager::GetInstance().ClosePopup();
    Play::For(1);
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("ZuzivazScene");   // the player has lost a level
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(Popup::OpenFlags::None, HeartsPuData());
    Play::For(1);
    Open(AskFriendsData::CreateAskForHeartsData());
    BackendTroubles::Get() = {.delay = 2, .refused = 1};
    Play::Tap("PopupAskFriends/Panel/Send");
    Play::For(4);
    BackendTroubles::Get() = {};
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupErrorCode");
}

TEST_F(AskFriendsTest, InvitationIsCopiedToTheClipboard) {
    Open(AskFriendsData::CreateInviteFriendsData());
    EXPECT_TRUE(GetRows().empty());
    Play::Tap("PopupAskFriends/Panel/Send");
    Play::For(1);
    EXPECT_NE(Engine::Platform::GetClipboard().find("Lantern Harbor"), std::string::npos);
}

}  // namespace Corvex::Zuzivaz
