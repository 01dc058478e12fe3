#include "engine/platform/Platform.h"
#include "game/Prices.h"
#include "game/accounts/PhonesTest.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/records/ClubRecords.h"
#include "game/logins/AppleSignInHelper.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"

namespace Corvex {
namespace {

class LoginTest : public PhonesTest {
protected:
    LoginTest() { Use("phone"); }

    void TurnOn(const std::string& phone) override {
        PhonesTest::TurnOn(phone);
        GetPlayer().GetCloudSync().dialogs = std::make_unique<Dialogs>(choice);
    }
    void SignIn(const std::string& person, bool isFacebook = false) {
        LoginTroubles::Get().person = person;
        if (isFacebook) {
            DataFramework::Get<FBHandler>()->Login([] {}, [] {}, [] {});
            return Settle();
        }
        std::optional<SignInResult> result;
        DataFramework::Get<GoogleSignInHelper>()->SignIn([&](SignInResult its) { result = its; }, false, false);
        StepUntil([&] { return result.has_value(); });
        Settle();
    }

    void Choose(std::function<void()> ProgressSelectData::*side) {
        ASSERT_TRUE(choice.*side);
        (std::exchange(choice, {}).*side)();
        Settle();
    }
    static void FoundClub(const std::string& name) {
        GetPlayer().GetProgress().SetMaxEngagedLevel(GetLevel() + 1);
        Sync();
        DataFramework::Get<AWSCognitoLambda>()->CreateClub({.clubName = name}, {});
        Settle();
        GetPlayer().GetSettings().GetClubSettings().RefreshNow();
        Settle();
    }

    struct Dialogs : ConflictDialogs {
        explicit Dialogs(ProgressSelectData& choice) : choice(choice) {}
        void AskForProgress(const ProgressSelectData& data, bool) override { choice = data; }
        ProgressSelectData& choice;
    };

    ProgressSelectData choice;
};

// Simulates a system that supports signing in with an Apple ID.
struct AppleIdHere : IAppleSignIn {
    void LoginWithAppleId(int, Succeeded succeeded, Failed failed) override {
        if (error.code != 0) return failed(error);
        succeeded({"ada", "code"});
    }
    void QuickLogin(Succeeded succeeded, Failed) override { succeeded({"ada", {}}); }
    void GetCredentialState(const std::string&, std::function<void(CredentialState)> answered) override { answered(state); }
    void SetCredentialsRevokedCallback(std::function<void()> callback) override { revoked = callback; }
    void KeepSecret(const std::string& name, const std::string& secret) override { secrets[name] = secret; }
    std::string FindSecret(const std::string& name) const override { return secrets.at(name); }

    Error error;
    CredentialState state = CredentialState::Authorized;
    std::function<void()> revoked;
    std::map<std::string, std::string> secrets;
};

}  // namespace

TEST_F(LoginTest, LoginOnANewPhoneRestoresTheGame) {
    Win(7);
    GetPlayer().GetSettings().GetProfile().SetUserName("Ada");
    SignIn("lena");
    Sync();

    Use("second");
    EXPECT_EQ(GetLevel(), 0);
    Win(3);
    SignIn("lena");
    ASSERT_TRUE(choice.onCloud);
    EXPECT_EQ(choice.cloud.maxLevel, 7);
    EXPECT_EQ(choice.local.maxLevel, 3);
    Choose(&ProgressSelectData::onCloud);
    EXPECT_EQ(GetLevel(), 7);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 700);
    EXPECT_EQ(GetPlayer().GetSettings().GetProfile().GetUserName(), "Ada");

    Win(9);
    Use("second");   // the game signs in automatically, without a question
    EXPECT_TRUE(StepUntil([] { return GetLevel() == 9; }));
    EXPECT_TRUE(DataFramework::Get<GoogleSignInHelper>()->IsSignedIn());
    EXPECT_FALSE(choice.onCloud);
}

TEST_F(LoginTest, FacebookLoginCanBeRetriedAfterATimeout) {
    LoginTroubles::Get().delay = 10'000;
    Use("second");
    LoginTroubles::Get() = {.person = "lena"};
    std::string told;
    for (int tries = 0; tries < 2; ++tries) {
        DataFramework::Get<FBHandler>()->Login([&] { told += "in "; }, [&] { told += "no network "; }, [&] { told += "failed "; });
        Settle();
    }
    EXPECT_EQ(told, "no network in ");
}

// The automatic login at the start can be late, for example because the network is slow.
TEST_F(LoginTest, LateAutomaticLoginDoesNotBlockTheGame) {
    SignIn("lena");
    LoginTroubles::Get().delay = 5;
    TurnOn("phone");
    Play::For(4);
    GetPlayer().SetFinishedStartup(true);
    bool mustWait = false;
    Play::Happens([&] { return mustWait |= GetPlayer().GetAccountLinks().IsLoggingIn(); }, 5);
    EXPECT_FALSE(mustWait);
    EXPECT_TRUE(DataFramework::Get<GoogleSignInHelper>()->IsSignedIn());
}

TEST_F(LoginTest, DoubleTapOpensOnlyOneLoginSheet) {
    LoginTroubles::Get().person = "";
    int answers = 0;
    const auto tap = [&] { DataFramework::Get<GoogleSignInHelper>()->SignIn([&](SignInResult) { ++answers; }, false, false); };
    for (int tries = 1; tries < 3; ++tries) {
        tap();
        tap();
        Play::For(3);
        EXPECT_EQ(Popup::PopupManager::GetInstance().GetStackedPopupNames(), "PopupAccountSheet");
        Popup::PopupManager::GetInstance().ClosePopup();
        Play::For(1);
        EXPECT_EQ(answers, 2 * tries);
    }
}

TEST_F(LoginTest, LoginWithTheAccountOfAnotherGameIsRefused) {
    Win(7);
    SignIn("lena");
    Use("second");
    Win(3);
    SignIn("marco");
    std::string error;
    GetPlayer().GetAccountLinks().socialAccountErrorOccured.Add(
        [&](const SocialAccountErrorEventArgs& e) { error = e.errorType; });
    DataFramework::Get<GoogleSignInHelper>()->SignOut();
    SignIn("lena");
    EXPECT_EQ(error, "account Error");
    EXPECT_FALSE(DataFramework::Get<GoogleSignInHelper>()->IsSignedIn());
    EXPECT_EQ(GetLevel(), 3);
}

// On a new phone, the player first tries a login that isn't linked to their game.
TEST_F(LoginTest, UnlinkedLoginDoesNotLockThePlayerOut) {
    Win(7);
    SignIn("lena");
    for (const int wonMeanwhile : {0, 3}) {
        Use("new" + std::to_string(wonMeanwhile));
        if (wonMeanwhile > 0) Win(wonMeanwhile);
        SignIn(wonMeanwhile > 0 ? "marco" : "nora", true);
        SignIn("lena");
        if (wonMeanwhile > 0) Choose(&ProgressSelectData::onCloud);
        EXPECT_EQ(GetLevel(), 7);
        EXPECT_TRUE(FBHandler::IsLoggedIn());
    }
}

TEST_F(LoginTest, LoginIsLinkedOnceTheBackendWorksAgain) {
    Win(7);
    BackendTroubles::Get().refused = 1;
    SignIn("lena");
    BackendTroubles::Get() = {};
    Win(8);   // the next sync
    Use("second");   // without another start of the first phone
    SignIn("lena");
    EXPECT_EQ(GetLevel(), 8);
}

TEST_F(LoginTest, LoginRestoresTheGameEvenIfItsFirstRequestFails) {
    Win(7);
    SignIn("lena");
    Use("second");
    BackendTroubles::Get() = {.delay = 3, .refused = 1};
    SignIn("lena");
    BackendTroubles::Get() = {};   // only this request fails
    Play::For(3);
    EXPECT_EQ(GetLevel(), 7);
}

// The store and the inbox deliver goods only once. If the goods weren't synced at once, they would be missing on the player's next
// phone.
TEST_F(LoginTest, GoodsThatArriveAtTheStartAreSyncedAtOnce) {
    Win(7);
    SignIn("lena");
    StoreTroubles::Get().isReportLost = true;
    DataFramework::Get<IAPHandler>()->BuyProductID("goldTier5");
    Settle();
    StoreTroubles::Get() = {};
    Use("phone");
    ASSERT_EQ(GetGold(), 700 + GetGoldIn("goldTier5"));
    InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
    ASSERT_TRUE(StepUntil([&] { return !inbox.GetRequests().empty(); }));
    std::optional<Bundle> letter;
    ASSERT_TRUE(inbox.TryClaimRequest(*inbox.GetRequests().front(), letter));
    Settle();
    const int gold = GetGold();
    EXPECT_GT(gold, 700 + GetGoldIn("goldTier5"));

    Use("second");
    SignIn("lena");
    EXPECT_EQ(GetGold(), gold);
}

TEST_F(LoginTest, PurchasesOfAGuestAreAddedToTheirAccount) {
    Win(7);
    SignIn("lena");
    Use("second");
    Win(3);
    DataFramework::Get<IAPHandler>()->BuyProductID("goldTier5");
    Settle();
    Sync();
    SignIn("lena");
    Choose(&ProgressSelectData::onCloud);
    EXPECT_EQ(GetLevel(), 7);
    EXPECT_EQ(GetGold(), 700 + GetGoldIn("goldTier5"));
    Use("third");
    SignIn("lena");
    EXPECT_EQ(GetGold(), 700 + GetGoldIn("goldTier5"));
}

TEST_F(LoginTest, OldBackupAsksBeforeItOverwritesTheAccount) {
    const auto winAgain = [&](int gold) {
        GetPlayer().GetSettings().GetSegmentation().CountWonLevel();
        GetPlayer().GetConsumables().SetGold(gold);
        Sync();
    };
    Win(7);
    winAgain(1000);
    PutAway();
    std::filesystem::copy(root / "phone", root / "backup", std::filesystem::copy_options::recursive);
    Use("phone");
    winAgain(5000);
    Use("backup");
    Sync();
    EXPECT_EQ(choice.cloud.gold, 5000);
    EXPECT_EQ(choice.local.gold, 1000);
}

TEST_F(LoginTest, ProgressQuestionNamesTheClubs) {
    Win(40);
    FoundClub("Night Owls");
    SignIn("lena");
    Use("second");
    Win(41);
    FoundClub("Early Birds");
    SignIn("lena");
    EXPECT_EQ(choice.local.clubName, "Early Birds");
    EXPECT_EQ(choice.cloud.clubName, "Night Owls");
}

TEST_F(LoginTest, AppleLoginLastsUntilTheSystemForgetsTheId) {
    const auto apple = std::make_shared<AppleIdHere>();
    IAppleSignIn::instance = apple;
    const auto start = [&] {
        Use("phone");
        return DataFramework::Get<AppleSignInHelper>();
    };
    auto helper = start();
    int failed = 0;
    apple->error = {.code = IAppleSignIn::cancelledByUser};
    helper->SignIn({}, [&](const IAppleSignIn::Error& error) { failed = error.code; }, 0, false);
    EXPECT_EQ(failed, IAppleSignIn::cancelledByUser);
    EXPECT_FALSE(helper->IsSignedIn());
    apple->error = {};
    helper->SignIn({}, {}, 0, false);
    EXPECT_TRUE(helper->IsSignedIn());
    EXPECT_EQ(apple->secrets["AppleAuthorizationCode"], "code");

    helper = start();
    EXPECT_TRUE(helper->IsSignedIn());
    apple->state = IAppleSignIn::CredentialState::NotFound;
    helper = start();
    EXPECT_FALSE(helper->IsSignedIn());
    EXPECT_EQ(helper->GetUserId(), "");
    EXPECT_EQ(apple->secrets["AppleAuthorizationCode"], "");
    IAppleSignIn::instance.reset();
}

TEST(FacebookLogin, UnknownHostIsLoggedAsAConnectionError) {
    using enum Logger::LogCode;
    EXPECT_EQ(FBHandler::CheckForSpecificFBError(FbApiError, "java.net.UnknownHostException: graph"), FBConnectionError);
}

// Players may log in with Facebook's own app, and then return to the game.
TEST_F(LoginTest, FacebookIdIsReportedIfThePlayerReturnsToTheGameBeforeItIsKnown) {
    using namespace AnalyticsDataDispatching;
    const AnalyticsSpy analytics(*DataFramework::Get<AnalyticsDataDispatcher>());
    const auto returnToGame = [] {
        Engine::World::Get().SetPaused(true);
        Engine::World::Get().SetPaused(false);
    };
    LoginTroubles::Get().person = "lena";
    DataFramework::Get<FBHandler>()->Login(returnToGame, [] {}, [] {});
    Settle();
    returnToGame();
    Settle();
    EXPECT_EQ(analytics.Get("FacebookIdSet").size(), 1u);
}

TEST_F(LoginTest, FriendsAreLoadedWithPicturesAndProgress) {
    FBHandler& facebook = *DataFramework::Get<FBHandler>();
    LoginTroubles::Get().person = "tom";
    facebook.Login([] {}, [] {}, [] {});
    EXPECT_TRUE(StepUntil([&] {
        const auto friends = facebook.GetFriends();   // without Bruno, who doesn't play
        return friends.size() == 3 && std::ranges::all_of(friends, [](const auto& user) {
            return user->GetPicture() && user->GetCurrentLevel() != FBUser::unknownProgress;
        });
    }));
    EXPECT_EQ(facebook.GetMe().GetFirstName(), "Tom");
    EXPECT_TRUE(facebook.GetMe().GetPicture());

    GetPlayer().GetSettings().GetProfile().SetPictureSpriteId(-1);
    LoginTroubles::Get().areRevoked = true;
    facebook.GetFirstName("nora", [](const std::string&) {});
    EXPECT_TRUE(StepUntil([] { return !FBHandler::IsLoggedIn(); }));
    EXPECT_EQ(facebook.GetFriendsCount(), 0);
}

TEST_F(LoginTest, FriendsAreLoadedOnceTheNetworkReturns) {
    SignIn("lena", true);
    BackendTroubles::Get().delay = 0.3;
    TurnOn("phone");
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    Play::For(5);
    FBHandler& facebook = *DataFramework::Get<FBHandler>();
    EXPECT_EQ(facebook.GetMe().facebookId, "lena");
    EXPECT_EQ(facebook.GetFriendsCount(), 0);

    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    EXPECT_TRUE(StepUntil([&] {
        return facebook.GetFriendsCount() == 4 && std::ranges::all_of(facebook.GetFriends(), [](const auto& user) {
            return user->GetCurrentLevel() != FBUser::unknownProgress;
        });
    }));
    BackendTroubles::Get() = {};
}

TEST_F(LoginTest, PhotosOfFriendsAreRequestedAgainIfTheirDownloadHasFailed) {
    FBHandler& facebook = *DataFramework::Get<FBHandler>();
    const auto areAll = [&](auto isKnown) {
        return facebook.GetFriendsCount() > 0 && std::ranges::all_of(facebook.GetFriends(), isKnown);
    };
    const auto hasName = [](const auto& user) { return !user->GetFirstName().empty(); };
    const auto hasPhoto = [](const auto& user) { return user->GetPicture() != nullptr; };
    LoginTroubles::Get().person = "lena";
    facebook.Login([] {}, [] {}, [] {});
    ASSERT_TRUE(StepUntil([&] { return areAll(hasName); }));
    LoginTroubles::Get().answer = LoginTroubles::Answer::Offline;   // the photos are on their way
    Play::For(1);
    LoginTroubles::Get().answer = LoginTroubles::Answer::Given;
    ASSERT_FALSE(areAll(hasPhoto));
    Engine::World::Get().SetPaused(true);
    Engine::World::Get().SetPaused(false);   // the player returns to the game
    EXPECT_TRUE(StepUntil([&] { return areAll(hasPhoto); }));
}

TEST_F(LoginTest, FriendsSendLivesAfterAFacebookLogin) {
    LoginTroubles::Get().person = "lena";
    DataFramework::Get<FBHandler>()->Login([] {}, [] {}, [] {});
    InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
    EXPECT_TRUE(StepUntil([&] { return inbox.CountUnclaimedLives() == 1; }));
    const auto isForLogin = [](const auto& request) { return request->type == UnclaimedRequest::Type::FacebookConnect; };
    EXPECT_TRUE(std::ranges::any_of(inbox.GetRequests(), isForLogin));
}

// PopupConnectNow promises this gift to everybody who hasn't signed in with Facebook yet.
TEST_F(LoginTest, FacebookLoginBringsAGiftEvenAfterAGoogleLogin) {
    InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
    const auto hasGifts = [&](int count) {
        return StepUntil([&] {
            return std::ranges::count(inbox.GetRequests(), UnclaimedRequest::Type::FacebookConnect,
                                      [](const auto& request) { return request->type; }) == count;
        });
    };
    SignIn("lena");
    EXPECT_TRUE(hasGifts(1));
    SignIn("lena", /*isFacebook=*/true);
    EXPECT_TRUE(hasGifts(2));
}

}  // namespace Corvex
