#include "services/clubs/Newcomers.h"

#include <algorithm>

#include "services/Durations.h"
#include "services/clubs/ClubRoster.h"

namespace Services {
namespace {

// Returns when the invented player with this number (from 0) comes to a club, in milliseconds since its foundation: ten in the
// first week, and later one about every four days.
std::int64_t GetArrival(const Dice& dice, int number) {
    const double delay = dice["arrival"][number].Roll();   // from 0 to 1, so that clubs differ
    constexpr double firstHours[] = {0.3, 4, 11, 24, 38, 55, 75, 98, 122, 146};
    constexpr int firstCount = std::size(firstHours);
    if (number < firstCount) {
        // The first player comes up to half an hour late, and the tenth one up to 18 hours.
        const double hours = firstHours[number] * (1 + 0.12 * delay) + 0.4 * delay;
        return static_cast<std::int64_t>(hours * hour);
    }
    const double days = 8 + 4 * (number - firstCount) + 3 * delay;
    return static_cast<std::int64_t>(24.0 * days * hour);
}

// Returns the settings that the club had at `time`. Only files of earlier versions contain former settings.
const Corvex::Clubs::ClubData& FindSettings(const ClubDeeds& deeds, std::int64_t time) {
    const auto settings =
        std::ranges::find_if(deeds.terms.rbegin(), deeds.terms.rend(), [=](const auto& each) { return each.from <= time; });
    return settings != deeds.terms.rend() ? settings->data : deeds.terms.front().data;
}

// Returns true if an invented player with the same name has come to the club before, which would be confusing. Names of real
// players don't matter, because these players choose and change them as they like.
bool IsNameTaken(const ClubDeeds& deeds, const Fellow& bot) {
    return std::ranges::any_of(deeds.newcomers, [&](const ClubDeeds::Newcomer& other) {
        const auto otherBot = Crowd::Get().Find(other.id);
        return otherBot && otherBot->GetCallName() == bot.GetCallName();
    });
}

// Finds an invented player ("bot") who can join the club at `time`. Each seat belongs to one bot after another. Tries the seats of
// the club's group, beginning at a random one.
std::optional<Fellow> FindNewcomer(const ClubDeeds& deeds, std::int64_t time, const Dice& dice) {
    constexpr int levelThatUnlocksClubs = 24;
    const int minLevel = std::max(levelThatUnlocksClubs, FindSettings(deeds, time).clubMinLevelIndex);
    const std::vector<int> seats = Crowd::Get().GetSeatsWithoutClub(deeds.group);
    const int first = dice.Below(std::ssize(seats));
    for (int i = 0; i < std::ssize(seats); ++i) {
        const Fellow bot = Crowd::Get().GetBot(seats[(first + i) % seats.size()], time);
        const bool isAboutToStop = !bot.IsActive(time + day);   // players don't join a club on their last day in the game
        if (isAboutToStop || !bot.IsAwake(time)) continue;
        if (bot.CountWonLevels(time) >= minLevel && !IsNameTaken(deeds, bot)) return bot;
    }
    return std::nullopt;
}

// Turns applicants into members if a real leader has accepted them. The others join when the club is public, or when invented
// members lead it, who accept everybody after 6 hours.
void AcceptApplicants(ClubDeeds& deeds, std::int64_t now) {
    const ClubRoster roster(/*club=*/nullptr, deeds, /*since=*/now, now);
    const auto isWaiting = [&](const std::string& id) {
        return std::ranges::find(roster.GetApplicants(), id, &ClubMember::id) != roster.GetApplicants().end();
    };
    for (ClubDeeds::Newcomer& newcomer : deeds.newcomers) {
        if (newcomer.joinedAt > 0) continue;
        const auto acceptance = std::ranges::find(deeds.accepted, newcomer.id, &ClubDeeds::Deed::about);
        const bool needsNoAnswer =
            deeds.terms.back().data.clubIsPublic || (!roster.IsLedByPlayer() && newcomer.cameAt + 6 * hour <= now);
        if (acceptance != deeds.accepted.end()) {
            newcomer.joinedAt = acceptance->at;
        } else if (needsNoAnswer && isWaiting(newcomer.id)) {
            newcomer.joinedAt = now;
        }
    }
}

}  // namespace

void LetNewcomersIn(const std::string& clubId, ClubDeeds& deeds, std::int64_t now) {
    constexpr int maxMembersWithBots = ClubRoster::maxMembers - 3;   // leaves room for friends of the founder
    const Dice dice = Dice(0)[clubId];   // random numbers, but always the same for this club
    while (true) {
        const int number = deeds.arrivals;
        const std::int64_t time = deeds.foundedAt + GetArrival(dice, number);
        if (time > now) break;   // the next player will come later
        ++deeds.arrivals;
        const ClubRoster roster(/*club=*/nullptr, deeds, /*since=*/time, /*now=*/time);
        if (std::ssize(roster.GetMembers(time)) >= maxMembersWithBots) continue;
        const auto bot = FindNewcomer(deeds, time, dice["who"][number]);
        if (!bot) continue;
        const bool isPublic = FindSettings(deeds, time).clubIsPublic;
        deeds.newcomers.push_back({.id = bot->GetId(), .number = number, .cameAt = time, .joinedAt = isPublic ? time : 0});
    }
    AcceptApplicants(deeds, now);
}

}  // namespace Services
