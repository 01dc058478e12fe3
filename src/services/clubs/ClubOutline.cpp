#include "services/clubs/ClubOutline.h"

#include <algorithm>

#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/people/Nation.h"

namespace Services {
namespace {

ClubOutline Outline(const Crowd::Club& club, std::int64_t now, int allLevels) {
    ClubOutline outline{.id = club.id, .data = &club.data};
    std::vector<int> levels;
    std::map<const Nation*, int> nations;
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {
        const Fellow fellow = Crowd::Get().GetFellow(seat, now);
        const int count = fellow.CountLevels(now);
        if (count < fellow.GetJoinLevel(club.data.clubMinLevelIndex)) continue;
        ++nations[&fellow.GetNation()];
        outline.score += fellow.CountStars(std::min(count, allLevels));
        outline.weeklyLevels += count - fellow.CountLevels(GetMonday(now));
        levels.push_back(count);
    }
    outline.members = static_cast<int>(levels.size());
    if (levels.empty()) return outline;
    std::ranges::nth_element(levels, levels.begin() + outline.members / 2);
    outline.level = levels[outline.members / 2];
    outline.country =
        std::ranges::max_element(nations, {}, [](const auto& each) { return each.second; })->first->country;
    return outline;
}

}  // namespace

ClubOutline ClubOutline::Get(const BackendState& state, const std::string& id) {
    const std::int64_t now = GetServerTime();
    const Crowd::Club* old = Crowd::Get().FindClub(id);
    const auto deeds = state.clubs.find(id);
    if (deeds == state.clubs.end()) return Outline(*old, now, CountCityLevels());

    const LiveClub club(state, id);   // real players have changed this club, so its members must be calculated one by one
    const auto profile = club.GetBasicProfile();
    std::vector<int> levels;
    for (const ClubMember* member : club.GetRoster().GetMembers(now)) {
        if (member->fellow) levels.push_back(member->fellow->CountLevels(now));
    }
    std::ranges::sort(levels);
    return {.id = id,
            .data = deeds->second.terms.empty() ? &old->data : &deeds->second.terms.back().data,
            .members = profile.clubMembersCount,
            .level = levels.empty() ? 0 : levels[levels.size() / 2],
            .score = profile.clubScore,
            .weeklyLevels = profile.clubWeeklyLevels,
            .country = club.GetCountry()};
}

std::vector<ClubOutline> ClubOutline::GetAll(const BackendState& state) {
    std::vector<ClubOutline> all;
    for (const Crowd::Club& club : Crowd::Get().GetClubs()) all.push_back(Get(state, club.id));
    for (const auto& [id, deeds] : state.clubs) {
        if (!deeds.founder.empty()) all.push_back(Get(state, id));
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
