#include "services/tournaments/Memberships.h"

#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/tournaments/Winners.h"

namespace Services {

Memberships::Memberships(const BackendState& state) : state(state) {
    for (const auto& [id, deeds] : state.clubs) {
        if (!LiveClub::Exists(state, id)) continue;
        const LiveClub club(state, id);
        for (const ClubMember* member : club.GetRoster().GetMembers(club.GetRoster().GetNow()))
            changed[member->id] = id;
    }
    for (const Winner& winner : Winner::GetLast(state, 1)) {
        if (!winner.place.fellow) continue;
        lastWinner = winner.place.fellow->GetId();
        lastBoard = winner.GetBoardId();
    }
}

std::optional<Corvex::Clubs::BasicClubProfile> Memberships::Find(const Board::Place& place) {
    std::string clubId;
    if (const auto member = changed.find(place.fellow ? place.fellow->GetId() : place.id); member != changed.end()) {
        clubId = member->second;
    } else if (const Crowd::Club* club = place.fellow ? Crowd::Get().GetClubOf(*place.fellow) : nullptr) {
        const bool hasJoined = place.fellow->CountLevels(GetServerTime()) >=
                               place.fellow->GetJoinLevel(club->data.clubMinLevelIndex);
        if (hasJoined && !state.clubs.contains(club->id)) clubId = club->id;
    }
    if (clubId.empty()) return std::nullopt;
    const auto [profile, isNew] = profiles.try_emplace(clubId);
    if (isNew) profile->second = ClubOutline::Get(state, clubId).ToProfile(state);
    return profile->second;
}

Corvex::RankingUserProfile Memberships::MakeEntry(const Board::Place& place, int rank, const std::string& reader) {
    Corvex::RankingUserProfile entry;
    static_cast<Corvex::FacebookUserProfile&>(entry) =
        place.fellow ? MakeProfile(*place.fellow, GetServerTime())
                     : MakeProfile(state.accounts.at(place.id), place.id);
    if (entry.userId == lastWinner) entry.wonLeaderboardIds.push_back(lastBoard);
    entry.clubProfile = Find(place);
    entry.rank = rank;
    entry.score = place.score;
    entry.isOwn = !place.fellow && place.id == reader;
    return entry;
}

}  // namespace Services
