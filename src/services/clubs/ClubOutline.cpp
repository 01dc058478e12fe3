#include "services/clubs/ClubOutline.h"

#include <algorithm>

#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/people/Nation.h"

namespace Services {
namespace {

// Summarizes a club in which no real player has done anything. So its members are all players in its seats who have reached the
// required level, and this is much faster than a LiveClub. `cityLevels` is the number of levels in all cities.
ClubOutline SummarizeUnchanged(const Crowd::Club& club, std::int64_t now, int cityLevels) {
    ClubOutline outline{.id = club.id, .data = &club.data};
    std::vector<int> levels;
    std::map<const Nation*, int> nations;
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        const int wonLevels = bot.CountWonLevels(now);
        const bool isMember = wonLevels >= bot.GetJoinLevel(club.data.clubMinLevelIndex);
        if (!isMember) continue;
        ++nations[&bot.GetNation()];
        outline.score += bot.CountStars(std::min(wonLevels, cityLevels));
        outline.weeklyLevels += wonLevels - bot.CountWonLevels(GetMonday(now));
        levels.push_back(wonLevels);
    }
    outline.members = static_cast<int>(levels.size());
    if (levels.empty()) return outline;
    std::ranges::nth_element(levels, levels.begin() + outline.members / 2);
    outline.level = levels[outline.members / 2];   // the median
    outline.country =
        std::ranges::max_element(nations, {}, [](const auto& each) { return each.second; })->first->country;
    return outline;
}

}  // namespace

// Summarizes a club for lists, such as search results and rankings.
ClubOutline ClubOutline::Get(const BackendState& state, const std::string& id) {
    const std::int64_t now = GetServerTime();
    const Crowd::Club* inventedClub = Crowd::Get().FindClub(id);   // null if a real player has founded the club
    const auto deeds = state.clubs.find(id);
    const bool hasChanged = deeds != state.clubs.end();
    if (!hasChanged) return SummarizeUnchanged(*inventedClub, now, CountCityLevels());

    const LiveClub club(state, id);   // real players have changed this club, so its members must be calculated one by one
    const auto profile = club.GetBasicProfile();
    std::vector<int> levels;
    for (const ClubMember* member : club.GetRoster().GetMembers(now)) {
        if (member->bot) levels.push_back(member->bot->CountWonLevels(now));
    }
    std::ranges::sort(levels);
    const auto* changedSettings = deeds->second.GetLatestTerms();   // null if the club still has its first settings
    return {.id = id,
            .data = changedSettings ? &changedSettings->data : &inventedClub->data,
            .members = profile.clubMembersCount,
            .level = levels.empty() ? 0 : levels[levels.size() / 2],   // the median
            .score = profile.clubScore,
            .weeklyLevels = profile.clubWeeklyLevels,
            .country = club.GetCountry()};
}

// Summarizes all clubs that have members: first the invented ones, then those that real players have founded.
std::vector<ClubOutline> ClubOutline::GetAll(const BackendState& state) {
    std::vector<ClubOutline> all;
    for (const Crowd::Club& club : Crowd::Get().GetClubs()) all.push_back(Get(state, club.id));
    for (const auto& [id, deeds] : state.clubs) {
        const bool isFoundedByPlayer = !deeds.founder.empty();
        if (isFoundedByPlayer) all.push_back(Get(state, id));
    }
    std::erase_if(all, [](const ClubOutline& club) { return club.members == 0; });
    return all;
}

Corvex::Clubs::BasicClubProfile ClubOutline::ToProfile(const BackendState& state) const {
    return {.clubId = id,
            .clubMembersCount = members,
            .clubScore = score,
            .clubWeeklyLevels = weeklyLevels,
            .clubMaxMembers = ClubRoster::maxMembers,
            .clubData = *data,
            .wonLeaderboardIds = GetWonBoards(state, id)};
}

}  // namespace Services
