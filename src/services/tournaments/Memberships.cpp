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
    for (const Winner& winner : Winner::GetLast(state, /*weeks=*/1)) {
        if (!winner.place.fellow) continue;   // the wins of real players are saved in their accounts
        lastWinner = winner.place.fellow->GetId();
        lastBoard = winner.GetBoardId();
    }
}

// Returns the profile of a player's club. The result is empty for players without a club.
std::optional<Corvex::Clubs::BasicClubProfile> Memberships::FindClub(const Board::Place& place) {
    std::string clubId;
    if (const auto member = clubsByMember.find(place.fellow ? place.fellow->GetId() : place.id); member != clubsByMember.end()) {
        clubId = member->second;
    } else if (const Crowd::Club* club = place.fellow ? Crowd::Get().GetClubOf(*place.fellow) : nullptr) {
        const bool hasReachedLevel = place.fellow->CountLevels(GetServerTime()) >=
                                     place.fellow->GetJoinLevel(club->data.clubMinLevelIndex);
        const bool isChangedClub = state.clubs.contains(club->id);   // its members are all in clubsByMember
        if (hasReachedLevel && !isChangedClub) clubId = club->id;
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
        place.fellow ? MakeProfile(*place.fellow, GetServerTime())
                     : MakeProfile(state.accounts.at(place.id), place.id);
    // The last EOC tournament's winner. Wins of real players are already in their profiles.
    if (entry.userId == lastWinner) entry.wonLeaderboardIds.push_back(lastBoard);
    entry.clubProfile = FindClub(place);
    entry.rank = rank;
    entry.score = place.score;
    entry.isOwn = !place.fellow && place.id == reader;
    return entry;
}

}  // namespace Services
