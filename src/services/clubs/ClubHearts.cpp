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

// A member of a club has asked for hearts, and several others will send one. Decides how many minutes after the request the first
// and the last heart are sent. Members of kind clubs are faster. `isRealPlayer` says if a real player has asked, or an invented
// one.
HelpTimes DrawHelpTimes(const ClubNature& nature, const Dice& dice, bool isRealPlayer) {
    constexpr double minKindness = 0.35;
    const bool isKindClub = nature.kindness > minKindness;
    const double first = isKindClub ? dice["first"].Between(1.5, 9) : dice["first"].Between(10, 50);
    if (!isRealPlayer) {
        constexpr double minWait = 8 * 60;   // these requests stay open for hours, so that real players can answer them, too
        return {.first = first, .last = dice["all"].Between(minWait, maxWait)};
    }
    if (!isKindClub) return {.first = first, .last = 500};
    constexpr double usualLast = 165, maxTimeSaved = 110;
    const double timeSaved = maxTimeSaved * nature.kindness * dice["all"].Roll();   // kinder clubs can save more
    return {.first = first, .last = usualLast - timeSaved};
}

// Returns when member number `index` (from 0) helps after a request for hearts. The helpers come one by one between `range.first`
// and `range.last`.
std::int64_t DrawHelpTime(const HelpTimes& range, std::int64_t requestedAt, int index, const Dice& dice) {
    const double early = index > 0 ? dice["when"][index].Between(-0.5, 0) : 0;   // makes the intervals uneven
    const double progress = (index + early) / (maxHelpers - 1);   // 0 for the first helper, up to 1 for the last one
    const double minutes = range.first + (range.last - range.first) * progress;
    return requestedAt + static_cast<std::int64_t>(minutes * minute);
}

// A member of a club has asked for hearts. Chooses up to five invented members who send one, and when. The result isn't saved, but
// calculated again each time. It is always the same, because `dice` always rolls the same numbers for this request.
std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                              const std::string& requesterId, std::int64_t requestedAt, bool isRealPlayer) {
    const HelpTimes helpTimes = DrawHelpTimes(nature, dice, isRealPlayer);
    const std::size_t memberCount = roster.GetAllMembers().size();
    std::vector<const ClubMember*> candidates;   // each of them can only help once
    candidates.reserve(memberCount);
    for (const ClubMember& member : roster.GetAllMembers()) {
        if (member.bot && member.id != requesterId) candidates.push_back(&member);
    }
    std::vector<const ClubMember*> available, awake;   // candidates who can help at a certain time, and those of them who are awake
    available.reserve(memberCount);
    awake.reserve(memberCount);
    std::vector<Help> helpers;
    helpers.reserve(maxHelpers);
    for (int i = 0; i < maxHelpers; ++i) {
        const std::int64_t time = DrawHelpTime(helpTimes, requestedAt, i, dice);
        available.clear();
        awake.clear();
        for (const ClubMember* member : candidates) {
            const bool hasStoppedPlaying = !member->bot->IsActive(time);
            if (!member->IsMemberAt(time) || hasStoppedPlaying) continue;
            available.push_back(member);
            if (member->bot->IsAwake(time)) awake.push_back(member);
        }
        // If all of them are asleep, one helps after getting up.
        const ClubMember* helper = ChooseRandom(awake.empty() ? available : awake, dice["who"][i]);
        if (!helper) continue;
        helpers.push_back({.by = helper, .at = helper->bot->FindAwake(time)});
        std::erase(candidates, helper);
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

// An invented member has asked for hearts, and up to five others help. Returns true if this request certainly has five helpers by
// now. If the result is false, it may still have them. Only DrawHelpers() knows that, but it is slow.
bool PlannedRequest::HasAllHelpers(const ClubRoster& roster) const {
    const std::int64_t lastHelpAt = at + maxWait * minute;
    constexpr std::int64_t longestNight = 9 * hour;   // helpers who are asleep at `lastHelpAt` help when they get up
    if (roster.GetNow() < lastHelpAt + longestNight) return false;
    const auto isThere = [](const ClubMember& member, std::int64_t time) {
        return member.IsMemberAt(time) && member.bot && member.bot->IsActive(time);
    };
    // Members who leave the club or stop playing never come back. So if they are there at the beginning and at the end, they can
    // help at any time between.
    const auto canAlwaysHelp = [&](const ClubMember& member) {
        return &member != by && isThere(member, at) && isThere(member, lastHelpAt);
    };
    return std::ranges::count_if(roster.GetAllMembers(), canAlwaysHelp) >= maxHelpers;
}

struct RequestTime {
    std::int64_t at = 0;
    int number = 0;   // tells requests on the same day apart

    auto operator<=>(const RequestTime&) const = default;
};

// Decides when invented members of a club ask for hearts on a day. The earliest time comes first. Each request also gets a number,
// by which it is recognized when the day is calculated again.
std::vector<RequestTime> DrawRequestTimes(const ClubRoster& roster, std::int64_t dayNumber, const Dice& dice) {
    constexpr double minShare = 0.08, maxShare = 0.25;   // of the members who ask on the same day
    const double members = static_cast<double>(roster.GetMembers(dayNumber * day).size());
    const int requestCount = static_cast<int>(std::lround(members * dice.Between(minShare, maxShare)));
    std::vector<RequestTime> times;
    for (int number = 0; number < requestCount; ++number) {
        const std::int64_t timeOfDay = static_cast<std::int64_t>(dice["when"][number].Roll() * day);
        times.push_back({.at = dayNumber * day + timeOfDay, .number = number});
    }
    std::ranges::sort(times);
    return times;
}

// Invented members of a club ask the others for hearts. Calls `visit` for each of these requests since a certain time. They aren't
// saved, but calculated again each time, and always the same.
template <class Visitor>
void VisitPlannedRequests(const ClubNature& nature, const ClubRoster& roster, std::int64_t since, Visitor visit) {
    const std::int64_t now = roster.GetNow();
    for (std::int64_t dayNumber = since / day; dayNumber <= now / day; ++dayNumber) {
        const Dice dice = nature.dice["hearts"][dayNumber];   // always rolls the same numbers for this day
        std::vector<const ClubMember*> haveAsked;   // members ask at most once per day
        for (const auto& [time, requestNumber] : DrawRequestTimes(roster, dayNumber, dice)) {
            if (time > now) break;
            const ClubMember* member = ChooseRandom(roster.GetAwakeBots(time), dice["who"][requestNumber]);
            if (!member || std::ranges::find(haveAsked, member) != haveAsked.end()) continue;
            haveAsked.push_back(member);
            // The first day can begin before `since`. Its early requests only matter because these members don't ask again.
            if (time >= since) visit(PlannedRequest{dayNumber, requestNumber, member, time, dice["help"][requestNumber]});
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

// Counts the hearts that members of a club have sent each other since `from`. Members send hearts when others ask for them.
int CountHelps(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::int64_t from) {
    const auto isInTime = [=, now = roster.GetNow()](const auto& help) { return from <= help.at && help.at <= now; };
    const std::int64_t oldestRequest = from - heartRequestLife;   // members could still answer this request after `from`
    std::int64_t sum = 0;
    const bool haveRealPlayersTakenPart = !deeds.helps.empty() || !deeds.requests.empty();
    if (haveRealPlayersTakenPart) {   // only GetHeartRequests() includes what they have done
        for (const auto& request : GetHeartRequests(nature, roster, deeds, oldestRequest))
            sum += std::ranges::count_if(request.helpers, isInTime);
        return static_cast<int>(sum);
    }
    // In nearly all clubs, only invented members have asked and helped. Finding out who has helped is slow, and not needed if all
    // five helpers have certainly come since `from`.
    VisitPlannedRequests(nature, roster, oldestRequest, [&](const PlannedRequest& request) {
        const bool countsCompletely = request.at >= from && request.HasAllHelpers(roster);
        sum += countsCompletely ? maxHelpers : std::ranges::count_if(request.DrawHelpers(nature, roster), isInTime);
    });
    return static_cast<int>(sum);
}

// Members of a club ask the others for hearts. Returns their requests after `since`, each with the members who have helped by now.
// `deeds` is what real players have done in the club. What invented members do isn't saved, but calculated each time.
std::vector<ClubDeeds::HeartRequest> GetHeartRequests(const ClubNature& nature, const ClubRoster& roster,
                                                      const ClubDeeds& deeds, std::int64_t since) {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubDeeds::HeartRequest> requests;
    VisitPlannedRequests(nature, roster, since, [&](const PlannedRequest& request) {   // requests by invented members
        requests.push_back({.id = fmt::format("hearts-{}-{}", request.dayNumber, request.number),
                            .by = request.by->id,
                            .at = request.at,
                            .helpers = ToDeeds(request.DrawHelpers(nature, roster))});
    });
    for (auto& request : requests) {
        for (const auto& help : deeds.helps) {   // real players can help invented members, too
            if (help.about == request.id) request.helpers.push_back(help);
        }
    }
    for (const auto& request : deeds.requests) {   // requests by real players, which already contain all helpers
        if (request.at >= since) requests.push_back(request);
    }
    for (auto& request : requests) {
        std::erase_if(request.helpers, [=](const auto& help) { return help.at > now; });   // invented members will help later
        std::ranges::stable_sort(request.helpers, {}, &ClubDeeds::Deed::at);
        const bool hasTooMany = std::ssize(request.helpers) > maxHelpers;   // a real player was faster than an invented one
        if (hasTooMany) request.helpers.resize(maxHelpers);
    }
    std::ranges::stable_sort(requests, {}, &ClubDeeds::HeartRequest::at);
    return requests;
}

// Converts a request for hearts to the game's format. It only names the helpers whose hearts have arrived by now.
Corvex::Clubs::ClubDonationRequest ToRecord(const ClubDeeds::HeartRequest& request, std::int64_t now) {
    Corvex::Clubs::ClubDonationRequest record{.requestId = request.id,
                                              .cognitoId = request.by,
                                              .requestTimestamp = request.at,
                                              .maxContributions = maxHelpers,
                                              .expired = request.at + heartRequestLife <= now};
    for (const auto& help : request.helpers) {
        if (help.at <= now) record.contributions.push_back(help.by);
    }
    return record;
}

}  // namespace Services
