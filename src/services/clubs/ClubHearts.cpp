#include "services/clubs/ClubHearts.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "services/Durations.h"

namespace Services {
namespace {

const ClubMember* ChooseRandom(const std::vector<const ClubMember*>& members, const Dice& dice) {
    return members.empty() ? nullptr : members[dice.Below(std::ssize(members))];
}

constexpr int maxWait = 16 * 60;   // in minutes. All helpers of an invented player come within this time, if they are awake.

struct Help {
    const ClubMember* by = nullptr;
    std::int64_t at = 0;
};

// In minutes after a request for hearts.
struct HelpTimes {
    double first = 0, last = 0;
};

// Decides how many minutes after a request for hearts the first and the last member help. Members of kind clubs are faster.
HelpTimes DrawHelpTimes(const ClubNature& nature, const Dice& dice, bool isRealPlayer) {
    constexpr double minKindness = 0.35;
    const bool isKindClub = nature.kindness > minKindness;
    const double firstMinutes = isKindClub ? dice["first"].Between(1.5, 9) : dice["first"].Between(10, 50);
    if (!isRealPlayer) {
        constexpr double minWait = 8 * 60;   // requests of invented players stay open for hours, so that real players can help them
        return {.first = firstMinutes, .last = dice["all"].Between(minWait, maxWait)};
    }
    constexpr double lastInKindClub = 165, lastInOtherClub = 500, maxBonus = 110;   // the kindest clubs can be faster by `maxBonus`
    const double lastMinutes = isKindClub ? lastInKindClub - maxBonus * nature.kindness * dice["all"].Roll() : lastInOtherClub;
    return {.first = firstMinutes, .last = lastMinutes};
}

// Chooses the invented members who send hearts after a request, and when. If everybody is asleep, somebody helps when they get up.
std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                              const std::string& requesterId, std::int64_t requestedAt, bool isRealPlayer) {
    const HelpTimes helpTimes = DrawHelpTimes(nature, dice, isRealPlayer);
    // `idle` has the members who could still help. `able` has the ones who are in the club and awake at a certain time.
    std::vector<const ClubMember*> idle, able;
    idle.reserve(roster.GetAllMembers().size());
    able.reserve(roster.GetAllMembers().size());
    for (const ClubMember& member : roster.GetAllMembers()) {
        if (member.bot && member.id != requesterId) idle.push_back(&member);
    }
    std::vector<Help> helpers;
    helpers.reserve(maxHelpers);
    for (int i = 0; i < maxHelpers; ++i) {
        const double early = i > 0 ? dice["when"][i].Between(-0.5, 0) : 0;   // makes the intervals uneven
        const double progress = (i + early) / (maxHelpers - 1);   // 0 at the first help, 1 at the last one
        const double minutes = helpTimes.first + (helpTimes.last - helpTimes.first) * progress;
        const std::int64_t time = requestedAt + static_cast<std::int64_t>(minutes * minute);
        const auto chooseHelper = [&](bool includeSleeping) {
            able.clear();
            for (const ClubMember* member : idle) {
                const bool canHelp = member->IsMemberAt(time) && member->bot->IsActive(time);   // hasn't stopped playing
                if (canHelp && (includeSleeping || member->bot->IsAwake(time))) able.push_back(member);
            }
            return ChooseRandom(able, dice["who"][i]);
        };
        const ClubMember* helper = chooseHelper(/*includeSleeping=*/false);
        if (!helper) helper = chooseHelper(/*includeSleeping=*/true);
        if (!helper) continue;
        helpers.push_back({helper, helper->bot->FindAwake(time)});
        std::erase(idle, helper);
    }
    std::ranges::sort(helpers, {}, &Help::at);
    return helpers;
}

// A request for hearts by an invented member.
struct PlannedRequest {
    std::int64_t dayNumber = 0;   // in days since 1970
    int number = 0;   // tells requests on the same day apart
    const ClubMember* by = nullptr;
    std::int64_t at = 0;
    Dice help;   // for choosing the helpers

    std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster) const {
        return Services::DrawHelpers(nature, roster, help, by->id, at, /*isRealPlayer=*/false);
    }
    bool HasAllHelpers(const ClubRoster& roster) const;
};

// Returns true if this request certainly has all its helpers by now: enough members could help, and had enough time. If the result
// is false, only DrawHelpers() can tell, which is slow.
bool PlannedRequest::HasAllHelpers(const ClubRoster& roster) const {
    const std::int64_t lastHelpAt = at + maxWait * minute;
    constexpr std::int64_t longestNight = 9 * hour;   // helpers who are asleep at `lastHelpAt` help when they get up
    if (roster.GetNow() < lastHelpAt + longestNight) return false;
    const auto isActiveMember = [](const ClubMember& member, std::int64_t time) {
        return member.IsMemberAt(time) && member.bot && member.bot->IsActive(time);
    };
    // Members who leave or stop playing don't come back. So members who were there at the beginning and at the end were always
    // there.
    const auto canHelp = [&](const ClubMember& member) {
        return &member != by && isActiveMember(member, at) && isActiveMember(member, lastHelpAt);
    };
    return std::ranges::count_if(roster.GetAllMembers(), canHelp) >= maxHelpers;
}

// Calls `visit` for each request for hearts that invented members have made after `since`. The requests are calculated day by day,
// and always the same.
template <class Visitor>
void VisitPlannedRequests(const ClubNature& nature, const ClubRoster& roster, std::int64_t since, Visitor visit) {
    constexpr double minShare = 0.08, maxShare = 0.25;   // of the members who ask for hearts on the same day
    const std::int64_t now = roster.GetNow();
    for (std::int64_t dayNumber = since / day; dayNumber <= now / day; ++dayNumber) {
        const Dice plan = nature.dice["hearts"][dayNumber];   // random numbers, but always the same for this day
        const double members = static_cast<double>(roster.GetMembers(dayNumber * day).size());
        const int requestCount = static_cast<int>(std::lround(members * plan.Between(minShare, maxShare)));
        std::vector<std::pair<std::int64_t, int>> times;   // with the number of the request
        for (int number = 0; number < requestCount; ++number)
            times.emplace_back(dayNumber * day + static_cast<std::int64_t>(plan["when"][number].Roll() * day), number);
        std::ranges::sort(times);
        std::vector<const ClubMember*> haveAsked;   // members ask at most once per day
        for (const auto& [time, number] : times) {
            if (time > now) break;
            const ClubMember* member = ChooseRandom(roster.GetAwakeBots(time), plan["who"][number]);
            if (!member || std::ranges::find(haveAsked, member) != haveAsked.end()) continue;
            haveAsked.push_back(member);
            if (time < since) continue;
            visit(PlannedRequest{dayNumber, number, member, time, plan["help"][number]});
        }
    }
}

std::vector<ClubDeeds::Deed> ToDeeds(const std::vector<Help>& helpers) {
    std::vector<ClubDeeds::Deed> deeds;
    for (const Help& help : helpers) deeds.push_back({.by = help.by->id, .at = help.at});
    return deeds;
}

}  // namespace

std::vector<ClubDeeds::Deed> PlanHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                                         const std::string& requesterId, std::int64_t requestedAt, bool isRealPlayer) {
    return ToDeeds(DrawHelpers(nature, roster, dice, requesterId, requestedAt, isRealPlayer));
}

// Counts the hearts (lives) that members have sent each other since `from`, also for requests that were made before. Most members
// are invented, and so are their requests and the help for them.
int CountHelps(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::int64_t from) {
    const auto isInTime = [=, now = roster.GetNow()](const auto& help) { return from <= help.at && help.at <= now; };
    std::int64_t sum = 0;
    const std::int64_t oldestRequest = from - heartRequestLife;
    const bool haveRealPlayersTakenPart = !deeds.helps.empty() || !deeds.requests.empty();
    if (!haveRealPlayersTakenPart) {   // true for nearly all clubs, so this case must be fast
        VisitPlannedRequests(nature, roster, oldestRequest, [&](const PlannedRequest& request) {
            // If it is certain that all helpers have come since `from`, there is no need to find out who they are, which is slow.
            const bool countsCompletely = request.at >= from && request.HasAllHelpers(roster);
            sum += countsCompletely ? maxHelpers : std::ranges::count_if(request.DrawHelpers(nature, roster), isInTime);
        });
    } else {
        for (const auto& request : GetHeartRequests(nature, roster, deeds, oldestRequest))
            sum += std::ranges::count_if(request.helpers, isInTime);
    }
    return static_cast<int>(sum);
}

// Combines the requests of invented members, which are calculated, with those of real players, which are saved in `deeds`. Real
// players can also help invented members.
std::vector<ClubDeeds::HeartRequest> GetHeartRequests(const ClubNature& nature, const ClubRoster& roster,
                                                      const ClubDeeds& deeds, std::int64_t since) {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubDeeds::HeartRequest> requests;
    VisitPlannedRequests(nature, roster, since, [&](const PlannedRequest& request) {
        requests.push_back({.id = fmt::format("hearts-{}-{}", request.dayNumber, request.number),
                            .by = request.by->id,
                            .at = request.at,
                            .helpers = ToDeeds(request.DrawHelpers(nature, roster))});
    });
    for (auto& request : requests) {
        for (const auto& help : deeds.helps) {
            if (help.about == request.id) request.helpers.push_back(help);
        }
    }
    for (const auto& request : deeds.requests) {
        if (request.at >= since) requests.push_back(request);
    }
    for (auto& request : requests) {
        std::erase_if(request.helpers, [=](const auto& help) { return help.at > now; });
        std::ranges::stable_sort(request.helpers, {}, &ClubDeeds::Deed::at);
        if (std::ssize(request.helpers) > maxHelpers) request.helpers.resize(maxHelpers);
    }
    std::ranges::stable_sort(requests, {}, &ClubDeeds::HeartRequest::at);
    return requests;
}

}  // namespace Services
