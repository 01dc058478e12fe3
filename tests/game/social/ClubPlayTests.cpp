#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "game/Prices.h"
#include "game/accounts/PhonesTest.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/CompressionWrapper.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/Translation.h"
#include "game/menu/ClubPageZuzivaz.h"
#include "game/popups/framework/PopupManager.h"
#include "game/social/ClubPopups.h"
#include "game/social/feed/ChatMessageItems.h"
#include "game/social/feed/DonationRequestItem.h"
#include "game/social/feed/EOCGiftBoxItem.h"
#include "game/social/feed/WeeklyStatsItem.h"
#include "game/social/rows/ClubItems.h"
#include "game/social/rows/ClubMemberItem.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/eoc/CruiseShop.h"
#include "sdk/auth/AuthService.h"
#include "services/identity/IdentityServices.h"

namespace Corvex {

// The player has reached level 31, and uses the page of clubs by tapping.
class ClubPlay : public PhonesTest {
protected:
    ClubPlay() { Visit("phone"); }
    ~ClubPlay() override { BackendTroubles::Get() = {}; }

    void Visit(const char* phone) {
        Use(phone);
        page = ShowPage<ClubPageZuzivaz>("ClubsPage");
    }
    void VisitAgain() {
        page->OnScreenScrolledOut();
        Play::For(0.1);
        page->OnScreenScrolledIn();
        GetClubs().RefreshNow();
        Play::For(2);
    }

    // Returns the button that joins an open club, or with "club_request", the one that asks a closed club for admission.
    static Engine::Handle<Engine::Button> FindClub(const char* label = "club_join") {
        Play::Tap("Invitation/Go");
        const auto find = [label] { return FindButton<Zuzivaz::JoinClubItem>("Join", label); };
        Play::Until([] { return !Engine::World::Get().FindComponents<Zuzivaz::JoinClubItem>().empty(); });
        const auto view =
            Engine::World::Get().FindComponents<Zuzivaz::JoinClubItem>().front()->GetComponentInParent<Engine::ScrollView>();
        for (float share = 1; share > 0 && !find(); share -= 0.1f) {   // the first clubs may all be closed
            view->SetNormalizedPosition({0, share});
            Play::For(0.1);
        }
        Play::For(1);
        return find();
    }
    static void JoinOpenClub() {
        const auto button = FindClub();
        ASSERT_TRUE(button);
        Play::Tap(button->GetTransform());
        Play::Until([] { return GetClubs().IsInClub(); });
        Play::For(1);
    }

    // Visits the chat until a member asks for lives. Returns the button that sends one.
    Engine::Handle<Engine::Button> WaitForHelpButton() {
        const auto find = [] { return FindButton<Zuzivaz::DonationRequestItem>("Help"); };
        for (int visits = 0; visits < 200 && !find(); ++visits) {
            Engine::Clock::Advance(1200);
            page->OnScreenScrolledOut();
            page->OnScreenScrolledIn();
            Play::For(2);
        }
        return find();
    }

    static void FoundClub(bool isPublic = true) {
        DataFramework::Get<AWSCognitoLambda>()->CreateClub(
            {.clubName = "Night Owls", .clubMotto = "Late, but together", .clubIsPublic = isPublic},
            {.onResult = [](const auto& club) {
                GetClubs().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
            }});
        Play::For(1);
    }

    // Lets another leader remove the player from the club. This phone isn't told about it.
    void BeRemoved() {
        FoundClub();
        const std::string clubId = GetClubs().GetClubId(), leader = DataFramework::Get<PlayerIdHelper>()->GetPlayerId();
        Visit("friend's phone");
        DataFramework::Get<AWSCognitoLambda>()->JoinClub(clubId, {.onResult = [](const auto& club) {
            GetClubs().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
        }});
        Play::For(1);
        VisitAgain();
        const JsonCredentials& credentials = CredentialsObject::GetData();
        const Engine::Json kick = {{"cognitoIdToKick", GetConfiguration().myLinkedCognitoId}};
        const auto request = CloudFrontRequest::Make(
            credentials.cloudfrontApiUrl, DataFramework::Get<AWSCognitoLambda>()->GetLambdas().ClubsApiKickUser,
            CompressionWrapper::Wrap(kick).dump(), "",
            {{"cognito-identity-id", leader}, {"x-api-key", credentials.apiGatewayApiKey}}, 10);
        request->Send();
        Play::For(1);
    }

    static void TypeNewClub() {
        Play::Tap("Invitation/Go");
        Play::For(1);
        Play::Tap("Tabs/Create");
        Play::For(1);
        Type("Form/Look/Name", "Owls");
    }
    static void Type(const char* field, const std::string& text) {   // appends to the text in the field
        Play::Tap(field);
        Engine::Input::Type(Engine::TypedKey::end + text);
        Play::For(0.5);   // buttons ignore taps that come too soon
    }

    // Returns the button at `path` in one of the rows of this type, if a touch can reach the button.
    template <class Row>
    static Engine::Handle<Engine::Button> FindButton(const char* path, const char* text = nullptr) {
        for (const auto& row : Engine::World::Get().FindComponents<Row>()) {
            const auto object = row->GetObject().Find(path);
            const auto button = object ? object->template GetComponent<Engine::Button>() : nullptr;
            if (!button || !button->IsActiveAndEnabled() || !button->IsInteractable()) continue;
            if (text && object->Find("Label")->template GetComponent<Engine::Text>()->GetText() != Translate(text)) continue;
            const auto met = Engine::Input::Raycast(Engine::Camera::GetMain()->WorldToScreen(button->GetTransform().GetPosition()));
            if (met && met->GetTransform().IsChildOf(button->GetTransform())) return button;
        }
        return nullptr;
    }
    static ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }
    static void UpdateChat() { GetClubs().ChangeClub([](Clubs::PrivateClubProfile&) {}); }   // as if there was a new message

    Engine::Handle<ClubPageZuzivaz> page;
};

TEST_F(ClubPlay, MembersCanChatAndAskForLives) {
    JoinOpenClub();
    EXPECT_TRUE(Play::IsShown("Info/Name"));
    Play::Tap("Chat/Talk");
    Engine::Input::Type("Idiots!\n");
    Play::For(2);
    Engine::Input::PressBack();   // closes the message about the refused text
    Play::For(1);
    EXPECT_FALSE(Play::IsShown("PopupMessage"));
    Play::Tap("Chat/Talk");
    EXPECT_EQ(Play::Find("Chat/Write")->GetComponent<Engine::InputField>()->GetText(), "Idiots!") << "the player may change it";
    Engine::Input::Type(std::string(7, Engine::TypedKey::backspace) + "Good morning!\n");
    Play::For(2);
    const auto& messages = GetClubs().GetClubProfile()->chatMessages;
    EXPECT_TRUE(std::ranges::any_of(messages, [](const auto& each) { return each.message == "Good morning!"; }));
    page->OnScreenScrolledOut();
    page->OnScreenScrolledIn();
    Play::For(1);
    Play::Tap("Chat/Ask");
    Play::For(2);
    EXPECT_GT(GetClubs().GetHelpRequestSecondsLeft(), 0);
    const Clubs::ClubDonationRequest& request = GetClubs().GetClubProfile()->donationRequests.back();
    EXPECT_EQ(request.cognitoId, GetConfiguration().myLinkedCognitoId);
    EXPECT_FALSE(request.expired) << "the chat wouldn't show it";
}

TEST_F(ClubPlay, MessageAppearsOnceEvenIfTheClubIsRefreshedFirst) {
    JoinOpenClub();
    for (const bool leavesChat : {true, false}) {
        const std::string text = leavesChat ? "Off to the dentist!" : "Back from the dentist!";
        BackendTroubles::Get().delay = 2;
        Play::Tap("Chat/Talk");
        Engine::Input::Type(text + "\n");
        Play::For(1);
        if (leavesChat) page->OnScreenScrolledOut();
        BackendTroubles::Get() = {};
        GetClubs().RefreshNow();
        Play::For(3);
        EXPECT_EQ(std::ranges::count(GetClubs().GetClubProfile()->chatMessages, text, &Clubs::ClubChatMessage::message), 1) << text;
        if (leavesChat) page->OnScreenScrolledIn();
        Play::For(1);
    }
}

TEST_F(ClubPlay, NewMessagesGrowIntoViewOneAfterAnother) {
    JoinOpenClub();
    Play::Tap("Chat/Talk");
    Engine::Input::Type("Good morning!\nWho is here?\n");
    const auto findSecond = [] {
        auto rows = Engine::World::Get().FindComponents<Zuzivaz::UserChatMessageItem>();
        std::erase_if(rows, [](const auto& row) {
            return row->GetObject().Find("Bubble/Message")->template GetComponent<Engine::Text>()->GetText() != "Who is here?";
        });
        return rows.empty() ? nullptr : rows.front();
    };
    Play::Until([&] { return static_cast<bool>(findSecond()); });
    EXPECT_EQ(findSecond()->GetTransform().GetLocalScale().x, 0) << "the first message is still growing into view";
    Play::For(2);
    EXPECT_EQ(findSecond()->GetTransform().GetLocalScale().x, 1);
}

TEST_F(ClubPlay, PinnedFieldOnlyShowsAcceptedMessages) {
    FoundClub();
    const auto read = [] { return Play::Find("Pinned/Field")->GetComponent<Engine::InputField>()->GetText(); };
    Type("Pinned/Field", "Ahoy!\n");
    Play::For(1);
    EXPECT_EQ(read(), "Ahoy!");
    Type("Pinned/Field", " Idiots!\n");
    Play::For(1);
    Popup::PopupManager::GetInstance().ClearAllStack();   // closes the message about the refused text
    Play::For(1);
    EXPECT_EQ(read(), "Ahoy!");
    BackendTroubles::Get().refused = 1;
    Type("Pinned/Field", " Ahoy!\n");
    Play::For(1);
    EXPECT_EQ(read(), "Ahoy!");
    EXPECT_EQ(GetClubs().GetClubProfile()->pinnedMessage, "Ahoy!");
}

TEST_F(ClubPlay, AnswersDuringALevelCount) {
    FoundClub();
    const AnalyticsDataDispatching::AnalyticsSpy spy(*DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>());
    BackendTroubles::Get().delay = 2;
    Play::Tap("Chat/Ask");
    Play::For(0.5);
    Play::Tap("Chat/Talk");
    Engine::Input::Type("Good morning!\n");
    Play::For(0.5);
    page->GetObject().Destroy();   // like the start of a level
    Play::For(4);
    EXPECT_EQ(spy.Get("ChatMessageSent").size(), 1u);
    EXPECT_EQ(spy.Get("DonationRequested").size(), 1u);
    EXPECT_GT(GetClubs().GetHelpRequestSecondsLeft(), 0) << "the server would refuse the next request";
}

TEST_F(ClubPlay, LivesCanBeRequestedAgainAfterAWrongDate) {
    JoinOpenClub();
    for (const int days : {365, -365}) {
        Engine::Clock::Advance(days * 24.0 * 3600);
        VisitAgain();
        EXPECT_EQ(GetClubs().GetHelpRequestSecondsLeft(), 0);
        // The club has answered the first request. Players can't ask for more lives while too many are in their inbox.
        const auto inbox = DataFramework::Get<InboxHelper>();
        for (const auto& life : InboxHelper::Requests(inbox->GetRequests())) inbox->RemoveRequest(life->redeemCode);
        Play::Tap("Chat/Ask");
        Play::For(2);
        EXPECT_NEAR(GetClubs().GetHelpRequestSecondsLeft(), 4 * 3600, 10);
    }
}

TEST_F(ClubPlay, JoiningWorksWithAWrongDate) {
    Engine::Clock::Advance(365 * 24.0 * 3600);
    JoinOpenClub();
    Engine::Clock::Advance(-365 * 24.0 * 3600);
    VisitAgain();
    EXPECT_TRUE(GetClubs().FindMember(GetConfiguration().myLinkedCognitoId));
}

TEST_F(ClubPlay, PlayerStaysInTheClubIfThePhoneLosesItsDate) {
    JoinOpenClub();
    const auto now = Engine::Clock::GetUtc();
    Engine::Clock::Stop(Engine::UtcTime(std::chrono::hours(1)));   // in 1970, like a phone whose battery was empty
    VisitAgain();
    EXPECT_TRUE(GetClubs().IsInClub());
    Engine::Clock::Stop(now);
    VisitAgain();
    EXPECT_TRUE(GetClubs().FindMember(GetConfiguration().myLinkedCognitoId));
}

// The backend has added the player to the club, but the answer was lost. The game must find out, because all other clubs
// would refuse the player.
TEST_F(ClubPlay, JoinedClubIsFoundEvenIfTheAnswerWasLost) {
    const auto button = FindClub();
    ASSERT_TRUE(button);
    BackendTroubles::Get() = {.delay = 1, .lost = 1};
    Play::Tap(button->GetTransform());
    Play::For(0.5);
    BackendTroubles::Get() = {};
    Play::Until([] { return GetClubs().IsInClub(); });
}

TEST_F(ClubPlay, ClubsOpenAgainAfterMaintenance) {
    BackendTroubles::Get().clubMaintenanceUntil = Engine::Clock::GetUnixMilliseconds() + 60'000;
    const auto isOpen = [] { return Play::Find("Invitation")->GetComponent<Engine::CanvasGroup>()->alpha > 0; };
    VisitAgain();
    EXPECT_FALSE(isOpen());
    BackendTroubles::Get() = {};
    Engine::Clock::Advance(61);
    page->OnScreenScrolledOut();
    page->OnScreenScrolledIn();
    Play::Until(isOpen);
}

TEST_F(ClubPlay, ClubsAreSuggestedWhenThePlayerReturnsAfterAFailure) {
    const std::function<void()> openList = [] { Play::Tap("Invitation/Go"); }, search = [] {
        Play::Tap("Join/Search");
        Play::For(1);
        Play::Tap("PopupClubSearchFilter/Panel/Search");
        Play::For(2);
        Play::Tap("PopupErrorCode/Panel/OkCloseButton");
    };
    for (const auto& lookForClubs : {openList, search}) {
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        lookForClubs();
        Play::For(1);
        EXPECT_TRUE(Play::IsShown("Join/None"));
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Play::Tap("Tabs/Create");
        Play::For(1);
        Play::Tap("Tabs/Join");
        Play::Until([] { return static_cast<bool>(FindButton<Zuzivaz::JoinClubItem>("Join")); });
    }
}

TEST_F(ClubPlay, RemovedMemberSeesOtherClubs) {
    BeRemoved();
    Play::Tap("Chat/Ask");
    Play::For(2);
    Popup::PopupManager::GetInstance().ClearAllStack();   // closes the error message
    EXPECT_FALSE(GetClubs().IsInClub());
    Play::Until([] { return static_cast<bool>(FindButton<Zuzivaz::JoinClubItem>("Join")); });
}

TEST_F(ClubPlay, RemovalIsNoticedWhenTheGameIsResumed) {
    BeRemoved();
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    Play::Until([] { return static_cast<bool>(FindButton<Zuzivaz::JoinClubItem>("Join")); });
    EXPECT_FALSE(GetClubs().IsInClub());
}

TEST_F(ClubPlay, ClubPageOpensAsSoonAsItsLevelIsReached) {
    GetConfiguration().clubMinLevelIndex = 40;
    VisitAgain();
    EXPECT_FALSE(Play::IsShown("Invitation/Go"));
    GetPlayer().GetProgress().SetMaxEngagedLevel(40);
    Play::For(0.1);
    EXPECT_TRUE(Play::IsShown("Invitation/Go"));
}

TEST_F(ClubPlay, NewMinimumLevelForClubsAppliesAtOnce) {
    const auto level = std::exchange(GetConfiguration().clubMinLevelIndex, 140);
    VisitAgain();
    EXPECT_FALSE(Play::IsShown("Invitation/Go"));
    GetConfiguration().clubMinLevelIndex = level;
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
    Play::Until([] { return Play::IsShown("Invitation/Go"); });

    JoinOpenClub();
    GetConfiguration().clubMinLevelIndex = 140;
    page->OnScreenScrolledOut();
    page->OnScreenScrolledIn();
    Play::For(1);
    EXPECT_TRUE(Play::IsShown("Chat/Talk")) << "members must stay in their club";
}

TEST_F(ClubPlay, FeedOrderIsResetForANewClub) {
    const auto enter = [](const char* clubId, const std::vector<const char*>& ids) {   // other clubs may use the same message IDs
        auto club = std::make_shared<Clubs::PrivateClubProfile>();
        club->clubId = clubId;
        for (const char* id : ids) {
            club->chatMessages.push_back({.messageId = id,
                                          .ownerId = "nora",
                                          .timestamp = Engine::Clock::GetUnixMilliseconds() + std::ssize(club->chatMessages),
                                          .message = id,
                                          .ownerType = Clubs::ClubChatMessageOwnerType::user});
        }
        GetClubs().HandleNewUsersClub(club);
        Play::For(0.2);
        std::map<float, std::string, std::greater<>> lines;   // texts in the feed, from top to bottom
        for (const auto& item : Engine::World::Get().FindComponents<Zuzivaz::UserChatMessageItem>())
            lines[item->GetTransform().GetPosition().y] =
                item->GetObject().Find("Bubble/Message")->GetComponent<Engine::Text>()->GetText();
        std::string read;
        for (const auto& [place, line] : lines) read += line;
        return read;
    };
    EXPECT_EQ(enter("first", {"a", "b", "c"}), "abc");
    EXPECT_EQ(enter("second", {"c", "a", "b"}), "cab");
}

TEST_F(ClubPlay, InboxHasTheLivesThatTheChatShows) {
    JoinOpenClub();
    Play::Tap("Chat/Ask");
    Play::For(2);
    EXPECT_FALSE(Play::Find("Chat/Ask")->GetComponent<Engine::Button>()->IsInteractable()) << "it counts down first";
    EXPECT_EQ(DataFramework::Get<InboxHelper>()->CountUnclaimedLives(), 0);
    Engine::Clock::Advance(12 * 3600);
    VisitAgain();
    const auto& requests = GetClubs().GetClubProfile()->donationRequests;
    const auto own = std::ranges::find_if(requests, IsMe, &Clubs::ClubDonationRequest::cognitoId);
    ASSERT_NE(own, requests.end());
    EXPECT_GT(own->contributions.size(), 0u);
    EXPECT_EQ(DataFramework::Get<InboxHelper>()->CountUnclaimedLives(), std::ssize(own->contributions));
}

TEST_F(ClubPlay, RetriedHelpIsRewardedOnce) {
    JoinOpenClub();
    const auto help = WaitForHelpButton();
    ASSERT_TRUE(help);
    const int gold = GetPlayer().GetConsumables().GetGold();
    GetClubs().SetHelpRequestSecondsLeft(3600);   // while the player has to wait, the club button counts the requests of others
    const auto parsed = Engine::Templates::Parse(R"(<object name='Button' position='0 3000'>
        <ClubCountBubble amountText='Count/Label' bubbleRenderer='Count'
                         greenBubbleSprite='menu/badge_green' redBubbleSprite='ui/badge'/>
        <object name='Count' extends='Badge'/></object>)");
    const auto& count = *Engine::SceneObject::Instantiate(*parsed).Find("Count/Label")->GetComponent<Engine::Text>();
    const int open = std::stoi(count.GetText());

    BackendTroubles::Get().lost = 1;
    Play::Tap(help->GetTransform());
    Play::For(3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold);

    BackendTroubles::Get() = {};
    Popup::PopupManager::GetInstance().ClearAllStack();   // closes the error message
    Play::For(1);
    ASSERT_TRUE(help && help->IsInteractable());
    Play::Tap(help->GetTransform());
    Play::For(0.1);
    const int reward = std::exchange(GetConfiguration().ui.club.requestHeartHelpGold, 0);   // as if a new configuration had arrived
    Play::For(3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + reward);
    EXPECT_FALSE(help->IsInteractable());
    EXPECT_EQ(std::stoi(count.GetText()), open - 1);
    GetClubs().SetHelpRequestSecondsLeft(0);
    Play::For(1.1);
    EXPECT_EQ(count.GetText(), "1") << "the player may ask for lives again";
}

TEST_F(ClubPlay, ReadMessagesStayReadAfterARestart) {
    JoinOpenClub();
    page->OnScreenScrolledOut();
    const std::int64_t seen = GetClubs().GetLastMessageSeenTimestamp();
    EXPECT_GT(seen, 0);
    Engine::World::Get().SetFocus(false);   // saves the game
    Use("phone");
    EXPECT_TRUE(GetClubs().IsInClub());
    EXPECT_EQ(GetClubs().GetLastMessageSeenTimestamp(), seen);
}

// The line above new messages only exists during one visit. The page is already visible before the next visit begins.
TEST_F(ClubPlay, FeedDoesNotJumpWhenThePageReturns) {
    FoundClub();
    const auto news = Engine::World::Get().FindComponents<Zuzivaz::GenericChatMessageItem>();
    ASSERT_EQ(news.size(), 1);
    const auto getHeight = [&] { return news.front()->GetTransform().GetLocalPosition().y; };
    const float below = getHeight();
    page->OnScreenScrolledOut();
    Play::For(0.1);
    const float before = getHeight();
    EXPECT_GT(before, below) << "there was no line above the message";
    page->OnScreenScrolledIn();
    Play::For(1);
    EXPECT_FLOAT_EQ(getHeight(), before);
}

TEST_F(ClubPlay, ChatIsAlreadyOpenWhenThePageSlidesIn) {
    JoinOpenClub();
    Play::Tap("Tabs/MyClub");
    Play::For(1);
    ASSERT_FALSE(Play::IsShown("Chat/View"));
    page->OnScreenScrolledOut();
    Play::For(0.1);
    EXPECT_TRUE(Play::IsShown("Chat/View"));
    EXPECT_FALSE(Play::IsShown("MyClub/Members"));
}

TEST_F(ClubPlay, ChatIsAlreadyAtItsEndWhenThePageSlidesIn) {
    JoinOpenClub();
    const auto message = Engine::World::Get().FindComponents<Zuzivaz::UserChatMessageItem>().back();
    const auto getHeight = [&] { return message->GetTransform().GetPosition().y; };
    Play::Find("Chat/View")->GetComponent<Engine::ScrollView>()->SetNormalizedPosition({0, 1});   // the player reads old messages
    page->OnScreenScrolledOut();
    Play::For(0.1);
    const float heightOfPageSlidingIn = getHeight();
    page->OnScreenScrolledIn();
    Play::For(0.1);
    EXPECT_NEAR(getHeight(), heightOfPageSlidingIn, 0.01);
}

TEST_F(ClubPlay, ChatScrollsToTheNewestMessageDespiteAnUpdate) {
    JoinOpenClub();
    Play::Tap("Chat/Talk");
    Engine::Input::Type("Good morning!\n");
    Play::Until([] { return GetClubs().GetClubProfile()->chatMessages.back().message == "Good morning!"; });
    Play::For(0.4);   // the chat is still scrolling
    GetClubs().ChangeClub([](auto&) {});
    Play::For(2);
    EXPECT_NEAR(Play::Find("Chat/View")->GetComponent<Engine::ScrollView>()->GetNormalizedPosition().y, 0, 0.0001);
}

TEST_F(ClubPlay, BestMembersOfTheWeekAreRewardedOnce) {
    JoinOpenClub();
    Engine::Clock::Advance((3 * 24 + 8) * 3600);   // Monday, when the club's weekly statistics appear
    VisitAgain();
    const auto find = [] {   // scrolls up from the end of the feed
        const auto view = Play::Find("Chat/View")->GetComponent<Engine::ScrollView>();
        auto button = FindButton<Zuzivaz::TopWeeklyUserItem>("Row/Reward");
        for (float share = 0; share < 1 && !button; share += 0.02f) {
            view->SetNormalizedPosition({0, share});
            Play::For(0.05);
            button = FindButton<Zuzivaz::TopWeeklyUserItem>("Row/Reward");
        }
        return button;
    };
    ASSERT_TRUE(find());
    int& configured = GetConfiguration().ui.club.contributeToWeeklyStat;
    const int gold = GetGold(), reward = configured;
    const auto button = find();
    BackendTroubles::Get().refused = 1;
    Play::Tap(button->GetTransform());
    Play::For(3);
    EXPECT_EQ(GetGold(), gold);
    BackendTroubles::Get() = {};
    Popup::PopupManager::GetInstance().ClearAllStack();   // closes the error message
    Play::For(1);
    ASSERT_TRUE(button && button->IsInteractable()) << "the player must be able to try again";
    Play::Tap(button->GetTransform());
    Play::For(0.1);
    configured = 0;   // as if a new configuration had arrived
    UpdateChat();
    Play::For(2);
    EXPECT_EQ(GetGold(), gold + reward);
    EXPECT_FALSE(button->IsInteractable());
    configured = reward;
    VisitAgain();
    ASSERT_TRUE(find());   // finds the second of the two best members
    Play::Tap(find()->GetTransform());
    Play::For(2);
    EXPECT_EQ(GetGold(), gold + 2 * reward);
    VisitAgain();
    EXPECT_FALSE(find());

    const auto posts = Engine::World::Get().FindComponents<Zuzivaz::WeeklyStatsItem>();
    const auto getHeight = [](const auto& each) { return each->GetTransform().GetSizeDelta().y; };
    // Uses the tallest post. In older posts, a member may have left already, which makes the post smaller.
    const auto& post = (*std::ranges::max_element(posts, {}, getHeight))->GetTransform();
    const float height = post.GetSizeDelta().y, row = post.Find("Players")->GetAnchoredPosition().y;
    GetClubs().ChangeClub([](Clubs::PrivateClubProfile& club) {
        for (auto& stats : club.weeklyStats) stats.topPlayer.id = "somebody who has left";
    });
    EXPECT_LT(post.GetSizeDelta().y, height);
    EXPECT_EQ(post.Find("Helpers")->GetAnchoredPosition().y, row);
}

TEST_F(ClubPlay, FriendshipBoxIsForOtherMembers) {
    JoinOpenClub();
    const std::string clubId = GetClubs().GetClubId();
    Visit("friend's phone");
    DataFramework::Get<AWSCognitoLambda>()->JoinClub(clubId, {.onResult = [](const auto& club) {
        GetClubs().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
    }});
    Play::For(1);

    Visit("phone");
    GetPlayer().GetConsumables().SetShell(GetPriceOf("friendshipMedium").shells);
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupEOCCruiseShop>();
    Play::For(1);
    Play::Tap("PopupEOCCruiseShop/Panel/Friendship/Boxes/CruiseShopItem/Buy");
    Play::For(3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetShell(), 0);
    Popup::PopupManager::GetInstance().ClearAllStack();
    VisitAgain();
    const auto find = [] { return FindButton<Zuzivaz::EOCGiftBoxItem>("Claim"); };
    EXPECT_FALSE(find());   // the player can't open the box that they have given

    Visit("friend's phone");
    ASSERT_TRUE(find());
    const int gold = GetGold();
    Play::Tap(find()->GetTransform());
    UpdateChat();
    Play::Until([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    EXPECT_GT(GetGold(), gold);
    Popup::PopupManager::GetInstance().ClearAllStack();
    UpdateChat();
    EXPECT_FALSE(Play::IsShown("Claim"));
    VisitAgain();
    EXPECT_FALSE(find());
}

TEST_F(ClubPlay, FoundingAClubIsPaidOnce) {
    const int gold = GetConfiguration().ui.club.createClubCosts;
    GetPlayer().GetConsumables().SetGold(gold);
    Play::Tap("Invitation/Go");
    Play::For(1);
    Play::Tap("Tabs/Create");
    Play::For(1);
    Type("Form/Look/Name", "Ow\U0001F989");
    EXPECT_FALSE(Play::Find("Form/Accept")->GetComponent<Engine::Button>()->IsInteractable());
    Type("Form/Look/Name", "ls");
    Type("Form/Level/Field", "99");
    Play::Tap("Tabs/Join");
    Play::For(0.5);
    Play::Tap("Tabs/Create");
    Play::For(0.5);
    Play::Tap("Form/Region/Choice/Left");   // moves from the first region to the last one
    Play::For(0.5);
    Play::Tap("Form/Look/Badge");
    Play::For(1);
    Play::Tap("PopupClubBadgeSelection/Panel/View/Badges/Badge_5");
    Play::For(0.5);
    Play::Tap("PopupClubBadgeSelection/Panel/Change");
    Play::For(1);

    BackendTroubles::Get().lost = 1;
    Play::Tap("Form/Accept");
    Play::For(3);
    EXPECT_EQ(GetGold(), gold);
    Popup::PopupManager::GetInstance().ClearAllStack();   // closes the error message
    Play::For(1);

    BackendTroubles::Get() = {.delay = 3};
    Play::Tap("Form/Accept");
    Play::For(1);
    Type("Form/Look/Name", "!\b");   // editing the name must not enable the button while the club is being founded
    Play::Tap("Form/Accept");
    Play::Until([] { return GetClubs().IsInClub(); });
    Play::For(5);
    EXPECT_EQ(GetGold(), 0);
    const Clubs::ClubData& club = GetClubs().GetClubProfile()->clubData;
    EXPECT_EQ(club.clubName, "Owls");
    EXPECT_EQ(club.clubMinLevelIndex, 30);
    EXPECT_EQ(club.clubRegion, Clubs::ClubRegion::Oceanic);
    EXPECT_EQ(club.clubBadgeId, 5);
    EXPECT_TRUE(Play::IsShown("Chat/Talk"));
}

TEST_F(ClubPlay, ErrorIsShownIfTheClubNameCannotBeChecked) {
    TypeNewClub();
    Services::IdentityServices::Get().logins.simulatedTroubles.status = 500;
    Vantor::AuthSdk::AuthService::GetService().Logout();
    Play::Tap("Form/Accept");
    Play::For(1);
    EXPECT_TRUE(Popup::PopupManager::GetInstance().GetShowSpinner());
    Play::For(16);
    Services::IdentityServices::Get().logins.simulatedTroubles = {};
    EXPECT_FALSE(Popup::PopupManager::GetInstance().GetShowSpinner());
    EXPECT_EQ(Popup::PopupManager::GetInstance().GetCurrentPopupName(), "PopupErrorCode");
}

TEST_F(ClubPlay, LeaderCanEditAndLeaveTheClub) {
    FoundClub();
    const int gold = GetGold();
    Play::Tap("Info/More");
    Play::For(1);
    Play::Tap("PopupClubInfo/Panel/Buttons/Edit");
    Play::For(1);
    Type("PopupEditClub/Panel/Form/Look/Name", " & Co");
    Type("PopupEditClub/Panel/Form/Level/Field", "20");
    Play::Tap("PopupEditClub/Panel/Form/Accept");
    Play::Until([] { return !Play::IsShown("PopupEditClub"); });
    EXPECT_EQ(GetClubs().GetClubName(), "Night Owls & Co");
    EXPECT_EQ(GetGold(), gold - GetConfiguration().ui.club.updateClubCosts);
    EXPECT_EQ(GetClubs().GetClubProfile()->clubData.clubMinLevelIndex + 1, 20) << "not 120, although it was 1";

    const auto leave = [] {
        Play::For(1);
        Play::Tap("PopupClubInfo/Panel/Buttons/Leave");
        Play::For(1);
        Play::Tap("PopupYesNo/Panel/Yes");
        Play::For(3);
    };
    BackendTroubles::Get().refused = 1;
    leave();
    EXPECT_TRUE(GetClubs().IsInClub());
    BackendTroubles::Get() = {};
    Popup::PopupManager::GetInstance().ClearAllStack();
    Play::For(1);
    Play::Tap("Info/More");
    leave();
    EXPECT_FALSE(GetClubs().IsInClub());
    EXPECT_FALSE(Play::IsShown("PopupClubInfo"));
}

// The button that saves the club is behind the one that closes the list of badges.
TEST_F(ClubPlay, DoubleTapThatChoosesABadgeDoesNotPayForTheClub) {
    FoundClub();
    const int gold = GetGold();
    for (const char* button : {"Info/More", "PopupClubInfo/Panel/Buttons/Edit", "PopupEditClub/Panel/Form/Look/Badge",
                               "PopupClubBadgeSelection/Panel/View/Badges/Badge_5"}) {
        Play::Tap(button);
        Play::For(1);
    }
    const auto choose = Play::FindTouchPoint(Play::Find("PopupClubBadgeSelection/Panel/Change")->GetTransform()).value();
    for (const double pause : {0.3, 3.0}) {
        Engine::Input::Tap(choose);
        Play::For(pause);
    }
    EXPECT_TRUE(Play::IsShown("PopupEditClub"));
    EXPECT_EQ(GetGold(), gold);
}

// Another leader may have set a minimum level that this player hasn't reached.
TEST_F(ClubPlay, OnlyChangedClubFieldsAreSavedAndPaidFor) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(60);
    Sync();
    DataFramework::Get<AWSCognitoLambda>()->CreateClub(
        {.clubName = "Night Owls", .clubMotto = "Late", .clubMinLevelIndex = 49},
        {.onResult = [](const auto& club) { GetClubs().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club)); }});
    Play::For(1);
    GetPlayer().GetProgress().SetMaxEngagedLevel(31);
    const int gold = GetGold();
    Play::Tap("Info/More");
    Play::For(1);
    const auto edit = [](const char* more) {
        Play::Tap("PopupClubInfo/Panel/Buttons/Edit");
        Play::For(1);
        Type("PopupEditClub/Panel/Form/Motto", more);
        Play::Tap("PopupEditClub/Panel/Form/Accept");
        Play::For(3);
        EXPECT_FALSE(Play::IsShown("PopupEditClub"));
    };
    edit("");
    EXPECT_EQ(GetGold(), gold);
    edit(", but together");
    EXPECT_EQ(GetGold(), gold - GetConfiguration().ui.club.updateClubCosts);
    EXPECT_EQ(GetClubs().GetClubProfile()->clubData.clubMotto, "Late, but together");
    EXPECT_EQ(GetClubs().GetClubProfile()->clubData.clubMinLevelIndex, 49);
}

// Closed clubs answer within half a day. Some of them refuse, so the player asks one club after another.
TEST_F(ClubPlay, ClosedClubAcceptsAnApplication) {
    std::vector<Clubs::BasicClubProfile> clubs;
    DataFramework::Get<AWSCognitoLambda>()->FetchSuitableClubs({.onResult = [&](const auto& found) { clubs = found; }});
    Play::Until([&] { return !clubs.empty(); });
    std::erase_if(clubs, [](const auto& club) { return club.clubData.clubIsPublic; });
    for (const auto& club : clubs) {
        Zuzivaz::ShowClubInfo(std::make_shared<Clubs::BasicClubProfile>(club));
        Play::For(1);
        Play::Tap("PopupClubInfo/Panel/Buttons/Join");
        Play::For(1);
        Type("PopupClubJoinRequest/Panel/Message", " Idiots");
        Play::Tap("PopupClubJoinRequest/Panel/Send");
        Play::For(2);
        Play::Tap("PopupMessage/Panel/OkCloseButton");   // the text was refused, so the player changes it
        Play::For(1);
        Type("PopupClubJoinRequest/Panel/Message", "\b\b\b\b\b\b\b");
        Play::Tap("PopupClubJoinRequest/Panel/Send");
        Play::For(2);
        Play::Tap("PopupMessage/Panel/OkCloseButton");
        Play::Until([] { return !Play::IsShown("PopupClubJoinRequest"); });
        Popup::PopupManager::GetInstance().ClearAllStack();
        EXPECT_FALSE(GetClubs().IsInClub());
        Engine::Clock::Advance(12 * 3600);
        GetClubs().RefreshNow();
        Play::For(1);
        if (GetClubs().IsInClub()) break;
    }
    EXPECT_TRUE(GetClubs().IsInClub());
}

TEST_F(ClubPlay, OnlyOneClubCanBeJoinedAtATime) {
    ASSERT_TRUE(FindClub());
    Play::Tap("Tabs/Create");
    Play::For(1);
    BackendTroubles::Get().delay = 1;
    Play::Tap("Tabs/Join");   // shows the list again, and requests a new one
    Play::For(0.5);
    const auto findOpenClub = [] { return FindButton<Zuzivaz::JoinClubItem>("Join", "club_join"); };
    BackendTroubles::Get().delay = 3;
    Play::Tap(findOpenClub()->GetTransform());
    Play::For(1);   // the new list arrives before the player has joined
    EXPECT_FALSE(findOpenClub());
    Play::Until([] { return GetClubs().IsInClub(); });
    Play::For(1);

    BackendTroubles::Get().refused = 1;   // no new list arrives
    GetClubs().HandleNewUsersClub(nullptr);
    Play::For(1);
    for (const auto& row : Engine::World::Get().FindComponents<Zuzivaz::JoinClubItem>()) {
        EXPECT_TRUE(row->GetComponent<Engine::Button>()->IsInteractable()) << "the player has left their club";
    }
}

TEST_F(ClubPlay, OtherClubsCanBeJoinedAfterARequestWasSent) {
    const auto button = FindClub("club_request");
    ASSERT_TRUE(button);
    Play::Tap(button->GetTransform());
    Play::For(1);
    BackendTroubles::Get().delay = 3;
    Play::Tap("PopupClubJoinRequest/Panel/Send");
    Play::For(1);
    Play::Tap("PopupClubJoinRequest/Panel/CloseButton");   // before the server has received the request
    Play::Until([] { return Play::IsShown("PopupMessage"); });
    Play::For(1);
    Play::Tap("PopupMessage/Panel/OkCloseButton");
    Play::For(1);
    EXPECT_TRUE(button->IsInteractable());
}

TEST_F(ClubPlay, ClubsCanBeSearchedByCountryAndName) {
    Play::Tap("Invitation/Go");
    Play::For(1);
    Play::Tap("Join/Search");
    Play::For(1);
    const auto search = Play::Find("PopupClubSearchFilter/Panel/Search")->GetComponent<Engine::Button>();
    Type("PopupClubSearchFilter/Panel/Name", "ha");
    EXPECT_FALSE(search->IsInteractable());
    Type("PopupClubSearchFilter/Panel/Name", "\b\b");
    Play::Tap("PopupClubSearchFilter/Panel/Country");
    Play::For(1);
    Play::Tap("PopupCountrySelection/Panel/View/Rows/Country_AU");
    Play::For(1);
    EXPECT_EQ(Play::Find("PopupClubSearchFilter/Panel/Country/Label")->GetComponent<Engine::Text>()->GetText(), "Australia");
    const auto countClubs = [] { return Engine::World::Get().FindComponents<Zuzivaz::JoinClubItem>().size(); };
    const std::size_t suggested = countClubs();
    const auto list =
        Engine::World::Get().FindComponent<Zuzivaz::JoinClubItem>()->GetComponentInParent<Engine::ScrollView>();
    list->SetNormalizedPosition({0, 0});   // the player has looked at all suggestions
    Play::Tap(search->GetTransform());
    Play::Until([&] { return countClubs() != suggested && countClubs() > 0 && !Play::IsShown("PopupClubSearchFilter"); });
    EXPECT_EQ(list->content->GetAnchoredPosition().y, 0) << "the results must begin at the top";

    Play::Tap("Join/Search");
    Play::For(1);
    Type("PopupClubSearchFilter/Panel/Name", "zzz\n");   // Enter also starts the search
    Play::Until([&] { return countClubs() == 0 && !Play::IsShown("PopupClubSearchFilter"); });
}

TEST_F(ClubPlay, LeaderCanAcceptAndRejectApplications) {
    FoundClub(false);
    Engine::Clock::Advance(5 * 24 * 3600);
    VisitAgain();
    const auto countMembers = [] { return GetClubs().GetClubProfile()->clubMembers.size(); };
    const std::size_t waiting = GetClubs().GetClubProfile()->inviteRequests.size(), members = countMembers();
    ASSERT_GT(waiting, 1u);
    Play::Tap("Tabs/MyClub");
    Play::For(1);
    Play::Tap("MyClub/Requests");
    Play::For(1);
    const auto find = [](const char* button) { return FindButton<Zuzivaz::InviteRequestItem>(button); };
    Play::Tap(find("Accept")->GetTransform());
    Play::For(0.5);   // the club isn't requested again so soon
    EXPECT_EQ(GetClubs().GetClubProfile()->clubMembersCount, std::ssize(GetClubs().GetClubProfile()->clubMembers));
    Play::For(1.5);
    Play::Tap(find("Reject")->GetTransform());
    Play::For(2);
    VisitAgain();
    EXPECT_EQ(countMembers(), members + 1);
    EXPECT_EQ(GetClubs().GetClubProfile()->inviteRequests.size(), waiting - 2);
}

TEST_F(ClubPlay, MembersReturnWhenTheClubNeedsNoMoreApplications) {
    FoundClub(false);
    Play::Tap("Tabs/MyClub");
    Play::For(1);
    Play::Tap("MyClub/Requests");
    Play::For(1);
    GetClubs().ChangeClub([](Clubs::PrivateClubProfile& club) { club.clubData.clubIsPublic = true; });   // the leader has edited it
    Play::For(1);
    EXPECT_FALSE(Engine::World::Get().FindComponents<Zuzivaz::ClubMemberItem>().empty());
}

TEST_F(ClubPlay, ApplicationsAreShownEvenIfTheBackendFails) {
    FoundClub(false);
    Engine::Clock::Advance(5 * 24 * 3600);
    VisitAgain();
    Play::Tap("Tabs/MyClub");
    Play::For(6);   // the game only asks the backend again after 5 seconds
    BackendTroubles::Get().refused = 1;
    Play::Tap("MyClub/Requests");
    Play::For(2);
    EXPECT_FALSE(Play::IsShown("MyClub/Spinner"));
    EXPECT_FALSE(Engine::World::Get().FindComponents<Zuzivaz::InviteRequestItem>().empty());
}

TEST_F(ClubPlay, LeaderCanPromoteAndRemoveMembers) {
    FoundClub();
    Engine::Clock::Advance(7 * 24 * 3600);
    GetClubs().RefreshNow();
    Play::For(1);
    const auto getMembers = [] { return GetClubs().GetClubProfile()->clubMembers; };
    const std::size_t count = getMembers().size();
    ASSERT_GT(count, 3u);

    Play::Tap("Tabs/MyClub");
    Play::For(1);
    const auto openTools = [] {
        const auto rows = Engine::World::Get().FindComponents<Zuzivaz::ClubMemberItem>();
        const auto other = std::ranges::find_if(rows, [](const auto& row) { return !row->IsMine(); });
        Play::Tap((*other)->GetTransform());
        Play::For(1);
        return *other;
    };
    const std::string id = openTools()->GetUserProfile().userId;
    Play::Tap("Tabs/Chat");
    Play::For(1);
    Play::Tap("Tabs/MyClub");
    Play::For(1);
    EXPECT_FALSE(Play::IsShown("Tools/Kick")) << "a careless tap could remove the member";
    EXPECT_EQ(openTools()->GetUserProfile().userId, id);
    Play::Tap("Tools/Promote");
    Play::For(2);
    EXPECT_EQ(GetClubs().FindMember(id)->state, Clubs::ClubMemberState::coleader);
    EXPECT_FALSE(Play::IsShown("Tools/Promote"));

    EXPECT_EQ(openTools()->GetUserProfile().userId, id);
    Play::Tap("Tools/Kick");
    Play::For(2);
    EXPECT_FALSE(GetClubs().FindMember(id));
    EXPECT_EQ(getMembers().size(), count - 1);
}

TEST_F(ClubPlay, PlayersOwnProfileHasTheirNewName) {
    FoundClub();
    Play::Tap("Tabs/MyClub");
    Play::For(1);
    GetPlayer().GetSettings().GetProfile().SetDisplayName("Mia");
    const auto rows = Engine::World::Get().FindComponents<Zuzivaz::ClubMemberItem>();
    const auto own = std::ranges::find_if(rows, [](const auto& row) { return row->IsMine(); });
    ASSERT_NE(own, rows.end());
    Play::Tap((*own)->GetTransform());
    Play::For(1);
    const auto name = Play::Find("PopupUserProfile/Panel/Name");
    ASSERT_TRUE(name);
    EXPECT_EQ(name->GetComponent<Engine::Text>()->GetText(), "Mia");
}

}  // namespace Corvex
