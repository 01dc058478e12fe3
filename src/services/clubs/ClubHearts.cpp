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

constexpr int maxWait = 16 * 60;   // in minutes. All helpers of an invented player come within this time.

struct Help {
    const ClubMember* by = nullptr;
    std::int64_t at = 0;
};

// Chooses the invented members who send hearts after a request, and when. The times are spread between `firstHelp` and `lastHelp`,
// which come sooner in kind clubs. If everybody is asleep, somebody helps when they get up.
std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                              const std::string& requesterId, std::int64_t requestedAt, bool isRealPlayer) {
    const bool isKind = nature.kindness > 0.35;
    // In minutes after the request.
    const double firstHelp = isKind ? dice["first"].Between(1.5, 9) : dice["first"].Between(10, 50);
    const double lastHelpForPlayer = isKind ? 165 - 110 * nature.kindness * dice["all"].Roll() : 500;
    const double lastHelp = isRealPlayer ? lastHelpForPlayer : dice["all"].Between(8 * 60, maxWait);
    // `idle` has the members who could still help. `able` has the ones who are in the club and awake at a certain time.
    std::vector<const ClubMember*> idle, able;
    idle.reserve(roster.GetAllMembers().size());
    able.reserve(roster.GetAllMembers().size());
    for (const ClubMember& member : roster.GetAllMembers()) {
        if (member.fellow && member.id != requesterId) idle.push_back(&member);
    }
    std::vector<Help> helpers;
    helpers.reserve(maxHelpers);
    for (int i = 0; i < maxHelpers; ++i) {
        const double early = i > 0 ? dice["when"][i].Between(-0.5, 0) : 0;   // makes the intervals uneven
        const double progress = (i + early) / (maxHelpers - 1);   // 0 at the first help, 1 at the last one
        const double minutes = firstHelp + (lastHelp - firstHelp) * progress;
        const std::int64_t time = requestedAt + static_cast<std::int64_t>(minutes * minute);
        const auto chooseHelper = [&](bool includeSleeping) {
            able.clear();
            for (const ClubMember* member : idle) {
                const bool isThere = member->IsThere(time) && member->fellow->IsPlaying(time);
                if (isThere && (includeSleeping || member->fellow->IsAwake(time))) able.push_back(member);
            }
            return ChooseRandom(able, dice["who"][i]);
        };
        const ClubMember* helper = chooseHelper(/*includeSleeping=*/false);
        if (!helper) helper = chooseHelper(/*includeSleeping=*/true);
        if (!helper) continue;
        helpers.push_back({helper, helper->fellow->FindAwake(time)});
        std::erase(idle, helper);
    }
    std::ranges::sort(helpers, {}, &Help::at);
    return helpers;
}

// A request for hearts by an invented member.
struct PlannedRequest {
    std::int64_t today = 0;
    int number = 0;   // tells requests on the same day apart
    const ClubMember* by = nullptr;
    std::int64_t at = 0;
    Dice help;   // for choosing the helpers

    std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster) const {
        return Services::DrawHelpers(nature, roster, help, by->id, at, /*isRealPlayer=*/false);
    }
    bool HasAllHelpers(const ClubRoster& roster) const;
};

// Returns true if at least `maxHelpers` members were in the club during the whole time in which members can help. Then the request
// certainly has all its helpers, and the slow DrawHelpers() isn't needed.
bool PlannedRequest::HasAllHelpers(const ClubRoster& roster) const {
    const std::int64_t last = at + maxWait * minute;
    if (last + 26 * hour > roster.GetNow()) return false;   // a member who was asleep at `last` may not have helped yet
    const auto isThere = [](const ClubMember& member, std::int64_t time) {
        return member.IsThere(time) && member.fellow && member.fellow->IsPlaying(time);
    };
    const auto canHelp = [&](const ClubMember& member) {
        return &member != by && isThere(member, at) && isThere(member, last);
    };
    return std::ranges::count_if(roster.GetAllMembers(), canHelp) >= maxHelpers;
}

// Calls `visit` for each request for hearts that invented members have made after `since`. The requests are calculated day by day,
// and always the same.
template <class Visitor>
void VisitPlannedRequests(const ClubNature& nature, const ClubRoster& roster, std::int64_t since, Visitor visit) {
    const std::int64_t now = roster.GetNow();
    for (std::int64_t today = since / day; today <= now / day; ++today) {
        const Dice plan = nature.dice["hearts"][today];   // random numbers, but always the same for this day
        const double members = static_cast<double>(roster.GetMembers(today * day).size());
        const int requestCount = static_cast<int>(std::lround(members * plan.Between(0.08, 0.25)));
        std::vector<std::pair<std::int64_t, int>> times;   // with the number of the request
        for (int number = 0; number < requestCount; ++number)
            times.emplace_back(today * day + static_cast<std::int64_t>(plan["when"][number].Roll() * day), number);
        std::ranges::sort(times);
        std::vector<const ClubMember*> haveAsked;   // members ask at most once per day
        for (const auto& [time, number] : times) {
            if (time > now) break;
            const ClubMember* member = ChooseRandom(roster.GetAwake(time), plan["who"][number]);
            if (!member || std::ranges::find(haveAsked, member) != haveAsked.end()) continue;
            haveAsked.push_back(member);
            if (time < since) continue;
            visit(PlannedRequest{today, number, member, time, plan["help"][number]});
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

// Counts the hearts that members have sent each other since `from`, also for requests that were made before.
int CountHelps(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::int64_t from) {
    const auto isInTime = [=, now = roster.GetNow()](const auto& help) { return from <= help.at && help.at <= now; };
    std::int64_t sum = 0;
    const std::int64_t oldestRequest = from - heartRequestLife;
    // In nearly all clubs, real players have neither helped nor asked for help, so this case must be fast.
    if (deeds.helps.empty() && deeds.requests.empty()) {
        VisitPlannedRequests(nature, roster, oldestRequest, [&](const PlannedRequest& request) {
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
        requests.push_back({.id = fmt::format("hearts-{}-{}", request.today, request.number),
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
