#include <set>

#include "game/Luck.h"
#include "game/backend/ClubFunctionsTest.h"

namespace Corvex {

using enum ErrorCodes;

// Players found, join and leave clubs, accept applicants, and help each other in random order. The test keeps its own
// record of each club, and compares it with what the players see.
class ClubLifeTest : public ClubFunctionsTest, protected Luck {
protected:
    using Names = std::set<std::string>;

    struct Book {   // the expected state of a club
        std::string leader;
        Names members, rejected, removed;
    };

    ClubLifeTest() {
        for (const std::string& player : players) Play(player, 80);
    }

    const auto& Choose(const auto& all) { return all[Draw(0, std::ssize(all) - 1)]; }
    bool Happens(double share) { return std::bernoulli_distribution(share)(random); }
    bool IsPlayer(const std::string& id) const { return std::ranges::find(players, id) != players.end(); }
    static bool HasStopped(const std::string& person) {
        const auto bot = Services::Crowd::Get().Find(person);
        return bot && bot->GetReplacedAt() <= Engine::Clock::GetUnixMilliseconds();
    }

    // Returns the player's club after comparing it with the test's record.
    Json Open(const std::string& player) {
        const Json club = Look(player);
        const std::string id = club.is_object() ? club["clubId"] : "";
        std::string& home = homes[player];
        if (home != id) {
            EXPECT_TRUE(home.empty() && asked[player].contains(id)) << player << " is in " << id << " instead of " << home;
        }
        home = id;
        if (id.empty()) return nullptr;
        asked[player].clear();

        Book& book = books[id];
        Names members, leaders;
        for (const Json& member : club["clubMembers"]) {
            members.insert(member["userId"]);
            if (member["state"] == 0) leaders.insert(member["userId"]);
        }
        EXPECT_EQ(leaders.size(), 1u);
        if (members.contains(book.leader)) EXPECT_TRUE(leaders.contains(book.leader)) << book.leader << " has lost the lead";
        for (const std::string& member : book.members) {
            EXPECT_TRUE(members.contains(member) || HasStopped(member)) << member << " has gone";
        }
        for (const std::string& person : book.rejected) EXPECT_FALSE(members.contains(person)) << person << " was rejected";
        for (const std::string& person : book.removed) EXPECT_FALSE(members.contains(person)) << person << " was removed";
        book.leader = *leaders.begin();
        book.members = members;
        return club;
    }

    void FindHome(const std::string& player) {
        std::vector<std::string> known;
        for (const auto& [id, book] : books) known.push_back(id);
        if (known.size() < 3) {
            const Json club = Found(player, {{"clubIsPublic", Happens(0.4)}});
            homes[player] = club["clubId"];
            return;
        }
        const std::string id = Choose(known);
        const Json joined = Call(player, &Lambdas::ClubsApiJoinClub, {{"clubId", id}});
        if (joined.is_object()) {
            homes[player] = id;
        } else if (joined == cantJoinInviteOnlyClub) {
            const Json application = Call(player, &Lambdas::ClubsApiRequestInvite, {{"clubId", id}, {"message", "Hello"}});
            EXPECT_NE(application, maxInviteRequestsExceeded);
            if (application.is_object()) asked[player].insert(id);
        }
    }

    void Leave(const std::string& player) {
        Call(player, &Lambdas::ClubsApiLeaveClub);
        Book& book = books[homes[player]];
        book.members.erase(player);
        if (book.leader == player) book.leader.clear();
        homes[player].clear();
    }

    void Lead(const std::string& player, const Json& club) {
        Book& book = books[homes[player]];
        Names applicants;
        for (const Json& request : club["inviteRequests"]) {
            EXPECT_TRUE(applicants.insert(request["cognitoId"]).second) << "an applicant is listed twice";
            EXPECT_FALSE(book.members.contains(request["cognitoId"])) << "an applicant is a member already";
            if (Happens(0.4)) continue;
            const bool doesAccept = Happens(0.6);
            const Json answer = Call(player, &Lambdas::ClubsApiHandleInviteRequest,
                                     {{"requestId", request["requestId"]}, {"action", doesAccept ? "accept" : "reject"}});
            EXPECT_TRUE(answer.is_null() || answer == cantJoinFullClub) << answer;
            if (!doesAccept && !IsPlayer(request["cognitoId"])) book.rejected.insert(request["cognitoId"]);
        }
        const Json& member = Choose(club["clubMembers"]);
        if (Happens(0.3)) {
            const char* role = Happens(0.7) ? "coleader" : "member";
            Call(player, &Lambdas::ClubsApiPromoteUser, {{"cognitoIdToPromote", member["userId"]}, {"newState", role}});
        } else if (Happens(0.05) && !IsPlayer(member["userId"])) {
            const Json left = Call(player, &Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", member["userId"]}});
            if (left.is_object()) book.removed.insert(member["userId"]), book.members.erase(member["userId"]);
        } else if (Happens(0.05)) {
            const Json data = {{"clubName", "The Harbour"}, {"clubIsPublic", !club["clubData"]["clubIsPublic"]}};
            EXPECT_TRUE(Call(player, &Lambdas::ClubsApiUpdateClub, {{"clubData", data}}).is_object());
        }
    }

    void Help(const std::string& player, const Json& club) {
        Call(player, &Lambdas::ClubsApiRequestDonation);
        for (const Json& request : club["donationRequests"]) {
            const std::string asker = request["cognitoId"];
            if (asker == player || std::ranges::count(request["contributions"], Json(player)) > 0) continue;
            const Json answer = Call(player, &Lambdas::ClubsApiHandleDonationRequest, {{"requestId", request["requestId"]}});
            if (answer.is_null() && IsPlayer(asker)) ++hearts[{player, asker}];
        }
    }

    const std::vector<std::string> players = {"ann", "bob", "cleo", "dan", "eve", "finn"};
    std::map<std::string, std::string> homes;   // the club of each player
    std::map<std::string, Names> asked;         // clubs that haven't answered the player yet
    std::map<std::string, Book> books;
    std::map<std::pair<std::string, std::string>, int> hearts;   // number of hearts, by helper and receiver
};

TEST_F(ClubLifeTest, ClubsStayCorrectWhilePlayersActAtRandom) {
    for (int i = 0; i < 60 * minutes && !HasFailure(); ++i) {   // about three visits each day
        SCOPED_TRACE(fmt::format("visit {}", i));
        const std::string& player = Choose(players);
        const Json club = Open(player);
        if (club.is_null()) {
            FindHome(player);
        } else if (Happens(0.08)) {
            Leave(player);
        } else {
            Help(player, club);
            const Json own = FindMember(club, "userId", player);
            if (own["state"] != 1) Lead(player, club);
        }
        Open(player);
        Engine::Clock::Advance(Draw(0, 15) * hour + 7 * minute);
    }
    for (const std::string& player : players) {
        std::map<std::string, int> received;
        for (const Json& letter : GetLetters(player, "Donation")) ++received[letter["contributorId"]];
        for (const std::string& other : players) {
            EXPECT_EQ(received[other], (hearts[{other, player}])) << other << " has helped " << player;
        }
    }
}

}  // namespace Corvex
