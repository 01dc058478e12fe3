#include "game/backend/ClientTest.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/records/ClubRecords.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/extensions/Translation.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Clubs::ClubMemberState;
using Clubs::PrivateClubProfile;

// The player's ID is "me". The test decides what the backend answers about clubs.
class ClubSettingsTest : public ClientTest {
protected:
    ClubSettingsTest() {
        FetchConfiguration();
        Corvex::GetConfiguration().myLinkedCognitoId = "me";
        Corvex::GetConfiguration().ui.club.enabled = true;
        clubs.clubInfoUpdated.Add([this] { ++updates; });
    }

    static PrivateClubProfile MakeClub(const std::string& id, const std::vector<std::string>& members = {"me", "nora"}) {
        PrivateClubProfile club;
        club.clubId = id;
        for (const std::string& member : members) {
            auto& profile = club.clubMembers.emplace_back();
            profile.userId = member;
            profile.profileName = member == "nora" ? "Captain%20Nora" : member;
            profile.state = ClubMemberState::member;
        }
        return club;
    }
    void AnswerWith(const std::optional<PrivateClubProfile>& club) {
        Answer(CompressionWrapper::Wrap({{"result", Engine::ToJson(club)}}).dump());
    }
    void AnswerWithError(ErrorCodes code) {
        Answer(CompressionWrapper::Wrap({{"handledError", {{"identifier", static_cast<int>(code)}}}}).dump());
    }
    void Refresh() { clubs.RequestUpdate(Note().onFailure); }

    ClubSettings& clubs = hub->GetSettings().GetClubSettings();
    int updates = 0;
};

TEST_F(ClubSettingsTest, ClubIsRequestedAtMostEveryFiveSeconds) {
    AnswerWith(MakeClub("a"));
    Refresh();
    Refresh();
    Step();
    EXPECT_EQ(clubs.GetClubId(), "a");
    EXPECT_FALSE(clubs.GetWasInClub());
    Engine::Clock::Advance(3);
    Refresh();   // repeats the last answer without a request
    EXPECT_EQ(updates, 2);
    EXPECT_TRUE(clubs.GetWasInClub());
    EXPECT_EQ(calls.size(), 1u);

    Engine::Clock::Advance(3);
    AnswerWithError(ErrorCodes::permissionDenied);   // the player was removed from the club
    Refresh();
    Step();
    EXPECT_FALSE(clubs.IsInClub());
    EXPECT_TRUE(clubs.GetWasInClub());
    EXPECT_NE(TakeHeard().find("912"), std::string::npos);
}

TEST_F(ClubSettingsTest, EarlierAnswerDoesNotUndoTheLatestChange) {
    AnswerWith(std::nullopt);
    AnswerWith(MakeClub("a", {"me", "nora", "tom"}));
    Refresh();
    // The player joins a club while the answer is on its way.
    clubs.HandleNewUsersClub(std::make_shared<PrivateClubProfile>(MakeClub("a")));
    Step();
    EXPECT_EQ(clubs.GetClubId(), "a");
    Step();
    EXPECT_EQ(calls.size(), 2u);
    EXPECT_TRUE(clubs.FindMember("tom"));

    clubs.HandleNewUsersClub(nullptr);
    Answer("", 503);
    clubs.RefreshNow();
    Step();
    EXPECT_FALSE(clubs.IsInClub());   // without an answer, nothing changes
}

TEST_F(ClubSettingsTest, MemberNamesComeFromTheClub) {
    clubs.HandleNewUsersClub(std::make_shared<PrivateClubProfile>(MakeClub("a", {"nora"})));
    EXPECT_EQ(clubs.GetMyUserRole(), ClubMemberState::unknown);
    EXPECT_EQ(clubs.GetUserName("nora", "someone"), "Captain Nora");
    EXPECT_EQ(clubs.GetUserName("tom", "Tom%20of%20the%20seven%20seas"), "Tom of the sev...");
    for (const char* nobody : {"Guest", "", "%20", "\u200BTom", "\u3164\u2800"}) {
        EXPECT_EQ(clubs.GetUserName("tom", nobody), Translate("profileName_guest")) << nobody;
    }
}

TEST(FacebookUserProfileTest, LongNamesFromFacebookAreNotShortened) {
    FacebookUserProfile profile;
    profile.facebook = {"max", "Maximiliane%20Charlotte"};
    EXPECT_EQ(profile.GetFacebookName(), "Maximiliane Charlotte");
}

struct JoinCase {
    const char* name;
    std::function<void(ClubSettings& clubs, Clubs::BasicClubProfile& club)> prepare;
    std::string refusal;   // expected message; empty for closed clubs, because the player can apply there
};

TEST_F(ClubSettingsTest, ClubsCanOnlyBeJoinedIfAllowed) {
    const JoinCase cases[] = {
        {"low level", [](auto&, auto&) { Corvex::GetConfiguration().clubMinLevelIndex = 24; },
         Translate("clubs_minLevelUnlock", 25)},
        {"club's level", [](auto&, auto& club) { club.clubData.clubMinLevelIndex = 50; }, Translate("clubs_minLvlNotReached")},
        {"in a club", [](auto& clubs, auto&) { clubs.HandleNewUsersClub(std::make_shared<PrivateClubProfile>(MakeClub("a"))); },
         Translate("club_join_alreadyOnClub")},
        {"closed", [](auto&, auto& club) { club.clubData.clubIsPublic = false; }, ""},
    };
    std::optional<ClubSettings::JoinDialog> shown;
    clubs.joinDialogNeeded.Add([&](ClubSettings::JoinDialog& dialog) { shown = dialog; });
    const auto join = [&](const Clubs::BasicClubProfile& club) {
        bool hasJoined = false;
        CommandLibrary::CommandQueue queue;
        queue.Enqueue(
            clubs.TryToJoinClub(std::make_shared<Clubs::BasicClubProfile>(club), {}, [&](bool joined) { hasJoined = joined; }));
        for (int i = 0; i < 5; ++i) {
            Step();
            queue.Update(0.02);
        }
        EXPECT_FALSE(queue.Any());
        return hasJoined;
    };
    for (const JoinCase& each : cases) {
        Corvex::GetConfiguration().clubMinLevelIndex.reset();
        clubs.HandleNewUsersClub(nullptr);
        shown.reset();
        Clubs::BasicClubProfile club = MakeClub("b");
        club.clubData.clubIsPublic = true;
        each.prepare(clubs, club);
        EXPECT_FALSE(join(club)) << each.name;
        ASSERT_TRUE(shown) << each.name;
        EXPECT_EQ(shown->refusal, each.refusal);
        EXPECT_EQ(shown->closedClub != nullptr, each.refusal.empty()) << each.name;
    }

    clubs.HandleNewUsersClub(nullptr);
    clubs.SetLastMessageSeenTimestamp(5);
    Clubs::BasicClubProfile open = MakeClub("b");
    open.clubData.clubIsPublic = true;
    AnswerWith(MakeClub("b"));
    EXPECT_TRUE(join(open));
    EXPECT_EQ(clubs.GetClubId(), "b");
    EXPECT_EQ(clubs.GetLastMessageSeenTimestamp(), 0);   // all messages in the new club are unread
}

}  // namespace Corvex
