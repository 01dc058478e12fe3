#include "game/state/storage/AccountLinks.h"

#include "game/state/GamesService.h"
#include "game/state/PlayerTest.h"

namespace Corvex {
namespace {

class AccountLinksTest : public PlayerTest {
protected:
    AccountLinksTest() { IGamesService::instance = service; }
    ~AccountLinksTest() override { IGamesService::instance = nullptr; }

    std::shared_ptr<GamesService> service = std::make_shared<GamesService>();
    AccountLinks& links = hub->GetAccountLinks();
};

}  // namespace

// Players whose first start on a new phone is offline get their old game back at the next one.
TEST_F(AccountLinksTest, GamesServiceLoginIsOnlyRepeatedIfThereWasNoNetwork) {
    for (const SignInResult result : {SignInResult::NetworkError, SignInResult::Error}) {
        links.Start();
        ASSERT_TRUE(service->finished);
        std::exchange(service->finished, nullptr)(result);
    }
    links.Start();
    EXPECT_FALSE(service->finished);
    EXPECT_TRUE(backend->logins.empty());
}

TEST_F(AccountLinksTest, SuccessfulLoginTriggersASync) {
    links.Start();
    service->isSignedIn = true;
    service->finished(SignInResult::Success);
    ASSERT_EQ(backend->logins.size(), 1u);
    EXPECT_EQ(backend->logins[0].type, ThirdPartyLoginTypes::PlayService);
    EXPECT_EQ(backend->logins[0].token, "proof");
    backend->logins[0].onResult({.hasThirdPartyId = true});
    EXPECT_FALSE(backend->syncs.at(0).isThirdPartyLogin);
    backend->syncs[0].onResult({.success = true});

    // The player logs in twice in a row. One sync is enough for both logins.
    service->loggedInChanged({.isLoggedIn = true});
    service->loggedInChanged({.isLoggedIn = true});
    backend->logins.at(1).onResult({.hasThirdPartyId = true});
    EXPECT_TRUE(backend->syncs.at(1).isThirdPartyLogin);
    backend->syncs[1].onResult({.success = true});
    backend->logins.at(2).onResult({.hasThirdPartyId = true});
    EXPECT_EQ(backend->syncs.size(), 2u);
}

// An answer from before the login is about the old account. Its data must not overwrite the new account.
TEST_F(AccountLinksTest, SyncIsRepeatedIfALoginHappensMeanwhile) {
    links.Start();
    hub->SyncWithServer();
    service->isSignedIn = true;
    service->loggedInChanged({.isLoggedIn = true});
    backend->syncs.at(0).onResult({.userData = {{"gold", 20}}});
    ASSERT_EQ(backend->syncs.size(), 2u);
    EXPECT_FALSE(backend->syncs[1].forceOverride);
    backend->syncs[1].onResult({.userData = {{"maxLevel", 5}}});
    EXPECT_EQ(backend->syncs.at(2).userData["maxLevel"], 5);
}

TEST_F(AccountLinksTest, RejectedLoginReportsItsReason) {
    std::vector<std::string> errors;
    links.socialAccountErrorOccured.Add(
        [&](const SocialAccountErrorEventArgs& e) { errors.push_back(e.errorType + ": " + e.errorMessage); });
    links.Start();
    service->isSignedIn = true;
    for (int i = 0; i < 2; ++i) links.OnLoginChanged(ThirdPartyLoginTypes::PlayService, true, true);
    backend->logins.at(0).onError({{"errorMessage", "silent"}});
    backend->logins.at(1).onError({{"errorType", "taken"}, {"errorMessage", "by Ada"}});
    EXPECT_EQ(errors, std::vector<std::string>{"taken: by Ada"});
}

}  // namespace Corvex
