#include "services/tournaments/Memberships.h"

#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/tournaments/Winners.h"

namespace Services {

// Prepares what MakeEntry() needs for each player. Clubs that real players have changed are slow to calculate, so their members are
// listed only once.
Memberships::Memberships(const BackendState& state) : state(state) {
    for (const auto& [id, deeds] : state.clubs) {
        if (!LiveClub::Exists(state, id)) continue;
        const LiveClub club(state, id);
        for (const ClubMember* member : club.GetRoster().GetMembers(club.GetRoster().GetNow()))
            clubsByMember[member->id] = id;
    }
    const Winner winner = Winner::GetLast(state, /*weeks=*/1).front();   // there is one for each week
    const bool isRealPlayer = !winner.place.bot;
    if (isRealPlayer) return;   // their wins are saved in their accounts
    lastWinner = winner.place.bot->GetId();
    lastBoard = winner.GetBoardId();
}

// Returns the profile of a player's club. The result is empty for players without a club. `clubsByMember` has all members of clubs
// that real players have founded, joined or changed. The members of all other clubs are invented players, who join the club of
// their seat when they reach its level.
std::optional<Corvex::Clubs::BasicClubProfile> Memberships::FindClub(const Board::Place& place) {
    const bool isRealPlayer = !place.bot;
    const auto member = clubsByMember.find(isRealPlayer ? place.id : place.bot->GetId());
    std::string clubId;
    if (member != clubsByMember.end()) {
        clubId = member->second;
    } else if (const Crowd::Club* club = isRealPlayer ? nullptr : Crowd::Get().GetClubOf(*place.bot)) {
        const bool hasReachedLevel =
            place.bot->CountWonLevels(GetServerTime()) >= place.bot->GetJoinLevel(club->data.clubMinLevelIndex);
        const bool isInClubsByMember = state.clubs.contains(club->id);   // then this player isn't a member
        if (hasReachedLevel && !isInClubsByMember) clubId = club->id;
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
    // The last EOC tournament's winner. Wins of real players are already in their profiles.
    if (entry.userId == lastWinner) entry.wonLeaderboardIds.push_back(lastBoard);
    entry.clubProfile = FindClub(place);
    entry.rank = rank;
    entry.score = place.score;
    entry.isOwn = !place.bot && place.id == reader;
    return entry;
}

}  // namespace Services
