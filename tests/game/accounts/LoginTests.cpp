#include "game/logins/FBHandler.h"

#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/logins/LoginTroubles.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex {
namespace {

// The whole game on several phones, which are used in turn and share their services.
class LoginTest : public testing::Test {
protected:
    LoginTest() {
        setenv("LANTERN_HARBOR_SERVICES", (root / "services").c_str(), 1);
        Use("phone");
    }
    ~LoginTest() override {
        LoginTroubles::Get() = {};
        Engine::World::Reset();
        Engine::Preferences::Close();
        unsetenv("LANTERN_HARBOR_SERVICES");
        std::filesystem::remove_all(root);
    }

    void Use(const std::string& phone) {
        Engine::World::Reset();
        Engine::Preferences::Close();
        Engine::Files::SetDataFolder(root / phone);
        Services::Install();
        DataFramework::GetInstance()->Init();
        ASSERT_TRUE(StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); }));
        DataFramework::Get<UserDataBehaviour>()->GetCloudSync().dialogs = std::make_unique<Dialogs>(choice);
        Settle();
    }
    void SignIn(const std::string& person) {
        LoginTroubles::Get().person = person;
        std::optional<SignInResult> result;
        DataFramework::Get<GoogleSignInHelper>()->SignIn([&](SignInResult its) { result = its; }, false, false);
        StepUntil([&] { return result.has_value(); });
        Settle();
    }
    void Win(int level) {
        GetPlayer().GetProgress().SetMaxLevel(level);
        GetPlayer().GetConsumables().SetGold(level * 100);
        Sync();
    }
    void Sync() {
        GetPlayer().SyncWithServer(true);
        Settle();
    }
    static void Settle() { StepUntil([frames = 0]() mutable { return ++frames > 60 && !GetPlayer().GetCloudSync().IsSyncing(); }); }

    static UserDataBehaviour& GetPlayer() { return *DataFramework::Get<UserDataBehaviour>(); }
    static int GetLevel() { return GetPlayer().GetProgress().GetMaxLevel(); }

    template <class Condition>
    static bool StepUntil(Condition condition) {
        for (int i = 0; i < 600; ++i) {
            if (condition()) return true;
            Engine::World::Get().Step(0.02);
        }
        return false;
    }

    struct Dialogs : ConflictDialogs {
        explicit Dialogs(ProgressSelectData& choice) : choice(choice) {}
        void AskForProgress(const ProgressSelectData& data, bool) override { choice = data; }
        ProgressSelectData& choice;
    };

    const std::filesystem::path root = Engine::Files::GetTemporaryFolder() / "phones";
    ProgressSelectData choice;
};

}  // namespace

TEST_F(LoginTest, ANewPhoneBringsThePlayerBack) {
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
    std::exchange(choice, {}).onCloud();
    Settle();
    EXPECT_EQ(GetLevel(), 7);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 700);
    EXPECT_EQ(GetPlayer().GetSettings().GetProfile().GetUserName(), "Ada");

    Win(9);
    Use("second");   // the next start signs in by itself, and asks nothing
    EXPECT_TRUE(StepUntil([] { return GetLevel() == 9; }));
    EXPECT_TRUE(DataFramework::Get<GoogleSignInHelper>()->IsSignedIn());
    EXPECT_FALSE(choice.onCloud);
}

TEST_F(LoginTest, ALoginOfSomebodyElseIsRefusedAndSignedOut) {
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

TEST_F(LoginTest, OnlyAGenuineTokenOpensAnAccount) {
    Win(7);
    SignIn("lena");
    for (const auto token : {LoginTroubles::Token::Forged, LoginTroubles::Token::Expired}) {
        Use("thief" + std::to_string(static_cast<int>(token)));
        Win(1);
        LoginTroubles::Get().token = token;
        SignIn("lena");
        Sync();
        EXPECT_FALSE(choice.onCloud);
        EXPECT_EQ(GetLevel(), 1);
        LoginTroubles::Get() = {};
    }
}

TEST_F(LoginTest, FriendsComeWithTheirPicturesAndProgress) {
    FBHandler& facebook = *DataFramework::Get<FBHandler>();
    LoginTroubles::Get().person = "lena";
    facebook.Login([] {}, [] {}, [] {});
    EXPECT_TRUE(StepUntil([&] {
        const auto friends = facebook.GetFriends();
        return friends.size() == 4 && std::ranges::all_of(friends, [](const auto& user) {
            return user->GetPicture() && user->GetProgressIndices() != FBUser::unknownProgress;
        });
    }));
    EXPECT_EQ(facebook.GetMe().GetFirstName(), "Lena");
    EXPECT_TRUE(facebook.GetMe().GetPicture());

    GetPlayer().GetSettings().GetProfile().SetPictureSpriteId(-1);
    LoginTroubles::Get().areRevoked = true;
    facebook.GetFirstName("nora", [](const std::string&) {});
    EXPECT_TRUE(StepUntil([] { return !FBHandler::IsLoggedIn(); }));
}

TEST_F(LoginTest, FriendsSendLives) {
    LoginTroubles::Get().person = "lena";
    DataFramework::Get<FBHandler>()->Login([] {}, [] {}, [] {});
    InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
    EXPECT_TRUE(StepUntil([&] { return inbox.GetPendingHeartRequests() == 1; }));
    const auto isForLogin = [](const auto& request) { return request->type == UnclaimedRequest::Type::FacebookConnect; };
    EXPECT_TRUE(std::ranges::any_of(inbox.GetRequests(), isForLogin));
}

}  // namespace Corvex
