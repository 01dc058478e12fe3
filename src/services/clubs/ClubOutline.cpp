#include "services/clubs/ClubOutline.h"

#include <algorithm>

#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/people/Nation.h"

namespace Services {
namespace {

// Returns the median of the levels that the invented members have won, or 0 if there are none.
int FindMedianLevelOfBots(const ClubRoster& roster) {
    std::vector<int> levels;
    for (const ClubMember* member : roster.GetMembers(roster.GetNow())) {
        if (member->bot) levels.push_back(member->bot->CountWonLevels(roster.GetNow()));
    }
    std::ranges::sort(levels);
    return levels.empty() ? 0 : levels[levels.size() / 2];
}

// Summarizes a club in which real players have done nothing yet, so that all its members are invented ("bots"). Nearly all clubs
// are like this, and searches and rankings need all of them at once, so this must be fast. `cityLevels` is the number of levels in
// all cities.
ClubOutline SummarizeUnchanged(const Crowd::Club& club, std::int64_t now, int cityLevels) {
    ClubOutline outline{.id = club.id, .data = &club.data};
    std::vector<int> levelsOfMembers;
    std::map<const Nation*, int> membersByNation;
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {   // each seat belongs to one bot at a time
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        const int wonLevels = bot.CountWonLevels(now);
        const int joinLevel = bot.GetJoinLevel(club.data.clubMinLevelIndex);   // the level that the club requires, or up to 4 more
        const bool isMember = wonLevels >= joinLevel;
        if (!isMember) continue;
        levelsOfMembers.push_back(wonLevels);
        ++membersByNation[&bot.GetNation()];
        // After the last city, the same levels come back each week, so their stars don't count.
        outline.score += bot.CountStars(std::min(wonLevels, cityLevels));
        outline.weeklyLevels += wonLevels - bot.CountWonLevels(GetMonday(now));
    }
    outline.members = static_cast<int>(levelsOfMembers.size());
    if (outline.members == 0) return outline;
    const auto median = levelsOfMembers.begin() + outline.members / 2;
    std::ranges::nth_element(levelsOfMembers, median);
    outline.level = *median;
    const auto getMembers = [](const auto& entry) { return entry.second; };
    const auto mostFrequentNation = std::ranges::max_element(membersByNation, {}, getMembers);
    outline.country = mostFrequentNation->first->country;
    return outline;
}

}  // namespace

// Summarizes a club for lists, such as search results and rankings.
ClubOutline ClubOutline::Get(const BackendState& state, const std::string& id) {
    // Most clubs are invented. Real players can join them, or found their own clubs. `state.clubs` has the clubs in which real
    // players have done something, including all that they have founded.
    const Crowd::Club* inventedClub = Crowd::Get().FindClub(id);   // null if a real player has founded the club
    const auto changedClub = state.clubs.find(id);
    if (changedClub == state.clubs.end()) return SummarizeUnchanged(*inventedClub, GetServerTime(), CountCityLevels());

    const LiveClub club(state, id);
    const auto profile = club.GetBasicProfile();
    const auto* changedSettings = changedClub->second.GetLatestTerms();   // null if an invented club still has its first settings
    return {.id = id,
            .data = changedSettings ? &changedSettings->data : &inventedClub->data,
            .members = profile.clubMembersCount,
            .level = FindMedianLevelOfBots(club.GetRoster()),   // the search suggests clubs whose level is similar to the player's
            .score = profile.clubScore,
            .weeklyLevels = profile.clubWeeklyLevels,
            .country = club.GetCountry()};
}

// Summarizes all clubs that have members: first the invented ones, then those that real players have founded.
std::vector<ClubOutline> ClubOutline::GetAll(const BackendState& state) {
    std::vector<ClubOutline> all;
    for (const Crowd::Club& club : Crowd::Get().GetClubs()) all.push_back(Get(state, club.id));
    // `state.clubs` also contains the invented clubs in which real players have done something.
    for (const auto& [id, changes] : state.clubs) {
        const bool isFoundedByPlayer = !changes.founder.empty();
        if (isFoundedByPlayer) all.push_back(Get(state, id));
    }
    std::erase_if(all, [](const ClubOutline& club) { return club.members == 0; });
    return all;
}

// Returns what rankings show about the club. `clubWeeklyDonations` isn't set, because counting the hearts of the week is slow.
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
