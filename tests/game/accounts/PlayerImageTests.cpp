#include "game/content/PlayerImage.h"

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "game/accounts/PhonesTest.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/FallbackAddressable.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/logins/FBHandler.h"
#include "game/logins/FacebookCache.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"
#include "services/logins/People.h"

namespace Corvex {

class PlayerImageTest : public PhonesTest {
protected:
    PlayerImageTest() {
        Use("phone");
        LoginTroubles::Get().person = "lena";
        const auto facebook = DataFramework::Get<FBHandler>();
        facebook->Login([] {}, [] {}, [] {});
        EXPECT_TRUE(StepUntil([&] { return facebook->GetMe().GetPicture() != nullptr; }));
        image = Engine::SceneObject::Instantiate("PlayerImage").GetComponent<UI::PlayerImage>();
    }

    static FacebookUserProfile MakeOther(int picture) {
        FacebookUserProfile other;
        other.userId = "other";
        other.profilePictureSpriteId = picture;
        other.facebook = {"nora", "Nora"};
        return other;
    }
    static void Choose(int picture) { GetPlayer().GetSettings().GetProfile().SetPictureSpriteId(picture); }

    bool ShowsPhoto() const { return image->GetObject().Find("Mask/Photo")->GetComponent<Engine::Image>()->IsEnabled(); }
    bool Shows(int avatar) const {
        const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
        const auto shown = image->GetObject().Find("Avatar")->GetComponent<Engine::Image>()->GetSprite();
        return !ShowsPhoto() && shown == avatars->GetPlayerAvatar(avatar);
    }

    static constexpr int photo = FacebookUserProfile::FacebookProfilePictureId;
    Engine::Handle<UI::PlayerImage> image;
};

TEST(FacebookCache, FilesOutsideTheCacheAreNotTouched) {
    const auto folder = Engine::Files::GetDataFolder();
    std::filesystem::create_directories(folder / "cachedPictures");
    Engine::Files::Write(folder / "victim.png", "");
    EXPECT_FALSE(FacebookCache().FindPicture("../victim"));
    EXPECT_TRUE(std::filesystem::exists(folder / "victim.png"));
}

TEST(FacebookCache, PicturesExpireByTheGamesClock) {
    Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2030) / 5 / 1));
    EXPECT_TRUE(FacebookCache().KeepPicture("nora", Services::People::GetPhoto("nora")));
    EXPECT_TRUE(FacebookCache().FindPicture("nora"));
    Engine::Clock::Advance(3 * 24 * 3600);
    EXPECT_FALSE(FacebookCache().FindPicture("nora"));
}

TEST_F(PlayerImageTest, ImageFollowsThePlayerOnlyWhileItShowsThem) {
    image->SetMyProfile();
    Choose(3);
    EXPECT_TRUE(Shows(3));
    Choose(photo);
    EXPECT_TRUE(ShowsPhoto());
    image->SetProfile(MakeOther(5));
    Choose(2);
    EXPECT_TRUE(Shows(5));
}

TEST_F(PlayerImageTest, WinnerOfTheLastTournamentHasAWreath) {
    const TournamentData* tournament = GetConfiguration().GetTournament(TournamentTypes::UserEOC);
    auto club = std::make_shared<Clubs::PrivateClubProfile>();
    Clubs::ClubMemberProfile& me = club->clubMembers.emplace_back();
    me.userId = GetConfiguration().myLinkedCognitoId;
    me.profilePictureSpriteId = 7;
    me.wonLeaderboardIds = {tournament->lastLeaderboardId};
    GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(club);
    Choose(3);
    image->SetMyProfile();
    EXPECT_TRUE(image->GetObject().Find("Wreath")->IsActiveSelf());
    EXPECT_TRUE(Shows(3)) << "the outdated picture in the club must be ignored";
}

// The server's lists, for example of the club's members, don't contain the player's Facebook ID.
TEST_F(PlayerImageTest, OwnPhotoIsAlsoShownInListsFromTheServer) {
    Choose(photo);
    Win(30);
    DataFramework::Get<AWSCognitoLambda>()->CreateClub({.clubName = "Night Owls"}, {.onResult = [](const auto& club) {
        GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
    }});
    Settle();
    const auto* me = GetPlayer().GetSettings().GetClubSettings().FindMember(GetConfiguration().myLinkedCognitoId);
    ASSERT_TRUE(me);
    image->SetProfile(*me);
    EXPECT_TRUE(StepUntil([this] { return ShowsPhoto(); }));
}

TEST_F(PlayerImageTest, LatePhotoDoesNotReplaceAnotherPlayersPicture) {
    image->SetProfile(MakeOther(5));
    image->SetProfile(MakeOther(photo));
    EXPECT_FALSE(Shows(5)) << "the photo isn't there yet, but this belongs to somebody else";
    image->SetProfile(MakeOther(4));
    Settle();
    EXPECT_TRUE(Shows(4));
    image->SetProfile(MakeOther(photo));
    EXPECT_TRUE(StepUntil([this] { return ShowsPhoto(); }));
}

TEST_F(PlayerImageTest, LatePhotoDoesNotReplaceThePlayersNewPicture) {
    Choose(photo);
    image->SetMyProfile();   // has to load the photo
    Choose(3);
    Settle();
    EXPECT_TRUE(Shows(3));
}

TEST_F(PlayerImageTest, PhotoStaysInAnotherFrameWithoutAConnection) {
    Choose(photo);
    image->SetMyProfile();
    ASSERT_TRUE(StepUntil([this] { return ShowsPhoto(); }));
    Sync();
    LoginTroubles::Get().answer = LoginTroubles::Answer::Offline;
    TurnOn("phone");
    ASSERT_TRUE(StepUntil([] { return FBHandler::IsLoggedIn(); }));
    image = Engine::SceneObject::Instantiate("PlayerImage").GetComponent<UI::PlayerImage>();
    image->SetMyProfile();
    GetPlayer().GetSettings().GetProfile().SetBorderSpriteId(1);
    EXPECT_TRUE(ShowsPhoto());
}

}  // namespace Corvex
