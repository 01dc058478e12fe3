#include "services/tournaments/Memberships.h"

#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/tournaments/Winners.h"

namespace Services {

// A ranking shows the club of each player, and whether they have won the last weekly tournament. This prepares both.
//
// Most players and clubs are invented. For clubs in which only invented players have done something, nothing is saved, and
// FindClubOfBot() calculates the members. `state.clubs` contains all other clubs. It is slow to find their members, so this lists
// them once.
Memberships::Memberships(const BackendState& state) : state(state) {
    for (const auto& [id, savedData] : state.clubs) {
        if (!LiveClub::Exists(state, id)) continue;   // an invented club that the game doesn't have any more
        const LiveClub club(state, id);
        for (const ClubMember* member : club.GetRoster().GetMembers(club.GetRoster().GetNow())) clubsByMember[member->id] = id;
    }
    const Winner winner = Winner::GetLast(state, /*weeks=*/1).front();   // the winner of the last weekly tournament
    const bool isRealPlayer = !winner.place.bot;
    if (isRealPlayer) return;   // their wins are saved in their accounts
    inventedWinner = winner.place.bot->GetId();
    wonLeaderboard = winner.GetBoardId();
}

// Returns the id of an invented player's club, or an empty text if they aren't in a club.
std::string Memberships::FindClubOfBot(const Fellow& bot) const {
    // Clubs in which real players have done something are saved, and `clubsByMember` lists their members.
    const auto member = clubsByMember.find(bot.GetId());
    if (member != clubsByMember.end()) return member->second;
    // All other clubs only have invented members. Each of them joins soon after they have reached the level that the club requires.
    const Crowd::Club* club = Crowd::Get().GetClubOf(bot);
    if (!club) return "";
    const bool isSaved = state.clubs.contains(club->id);
    if (isSaved) return "";   // this player isn't among its members, or they would have been found above
    const int requiredLevel = club->data.clubMinLevelIndex;
    const bool hasJoined = bot.CountWonLevels(GetServerTime()) >= bot.GetJoinLevel(requiredLevel);
    return hasJoined ? club->id : "";
}

// Returns the profile of a player's club. The result is empty for players without a club.
std::optional<Corvex::Clubs::BasicClubProfile> Memberships::FindClub(const Board::Place& place) {
    std::string clubId;
    if (place.bot) {
        clubId = FindClubOfBot(*place.bot);
    } else if (const auto member = clubsByMember.find(place.id); member != clubsByMember.end()) {
        clubId = member->second;
    }
    if (clubId.empty()) return std::nullopt;
    const auto [profile, isNew] = profiles.try_emplace(clubId);
    if (isNew) profile->second = ClubOutline::Get(state, clubId).ToProfile(state);
    return profile->second;
}

// Makes a line of a ranking, with the player's profile and club. `rank` starts at 0. `reader` is the player who gets the ranking.
Corvex::RankingUserProfile Memberships::MakeEntry(const Board::Place& place, int rank, const std::string& reader) {
    Corvex::RankingUserProfile entry;
    static_cast<Corvex::FacebookUserProfile&>(entry) =
        place.bot ? MakeProfile(*place.bot, GetServerTime()) : MakeProfile(state.accounts.at(place.id), place.id);
    // `inventedWinner` has won the last weekly tournament. Wins of real players are already in their profiles.
    if (entry.userId == inventedWinner) entry.wonLeaderboardIds.push_back(wonLeaderboard);
    entry.clubProfile = FindClub(place);
    entry.rank = rank;
    entry.score = place.score;
    entry.isOwn = !place.bot && place.id == reader;
    return entry;
}

}  // namespace Services
