#include "services/clubs/ClubHearts.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "services/Durations.h"

namespace Services {
namespace {

const ClubMember* Draw(const std::vector<const ClubMember*>& members, const Dice& dice) {
    return members.empty() ? nullptr : members[dice.Below(std::ssize(members))];
}

constexpr int maxWait = 16 * 60;   // in minutes. All helpers of an invented player come within this time.

struct Help {
    const ClubMember* by = nullptr;
    std::int64_t at = 0;
};

std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice, const std::string& by,
                              std::int64_t at, bool isPlayer) {
    const bool isLively = nature.kindness > 0.35;
    const double first = isLively ? dice["first"].Between(1.5, 9) : dice["first"].Between(10, 50);   // minutes
    const double soon = isLively ? 165 - 110 * nature.kindness * dice["all"].Roll() : 500;
    const double all = isPlayer ? soon : dice["all"].Between(8 * 60, maxWait);
    // `idle` has the members who could still help. `able` has the ones who are in the club and awake at a certain time.
    std::vector<const ClubMember*> idle, able;
    idle.reserve(roster.GetStays().size());
    able.reserve(roster.GetStays().size());
    for (const ClubMember& member : roster.GetStays()) {
        if (member.fellow && member.id != by) idle.push_back(&member);
    }
    std::vector<Help> helpers;
    helpers.reserve(maxHelpers);
    for (int i = 0; i < maxHelpers; ++i) {
        const double place = (i + (i > 0 ? dice["when"][i].Between(-0.5, 0) : 0)) / (maxHelpers - 1);
        const std::int64_t time = at + static_cast<std::int64_t>((first + (all - first) * place) * minute);
        const auto draw = [&](bool includeSleeping) {
            able.clear();
            for (const ClubMember* member : idle) {
                const bool isThere = member->IsThere(time) && member->fellow->IsPlaying(time);
                if (isThere && (includeSleeping || member->fellow->IsAwake(time))) able.push_back(member);
            }
            return Draw(able, dice["who"][i]);
        };
        const ClubMember* helper = draw(false);
        if (!helper) helper = draw(true);
        if (!helper) continue;
        helpers.push_back({helper, helper->fellow->FindAwake(time)});
        std::erase(idle, helper);
    }
    std::ranges::sort(helpers, {}, &Help::at);
    return helpers;
}

// A request for hearts by an invented member.
struct Wish {
    std::int64_t today = 0;
    int number = 0;   // tells requests on the same day apart
    const ClubMember* by = nullptr;
    std::int64_t at = 0;
    Dice help;   // for choosing the helpers

    std::vector<Help> DrawHelpers(const ClubNature& nature, const ClubRoster& roster) const {
        return Services::DrawHelpers(nature, roster, help, by->id, at, false);
    }
    bool HasAllHelpers(const ClubRoster& roster) const;
};

// Returns true if at least `maxHelpers` members were in the club during the whole time in which members can help. Then the request
// certainly has all its helpers, and the slow DrawHelpers() isn't needed.
bool Wish::HasAllHelpers(const ClubRoster& roster) const {
    const std::int64_t last = at + maxWait * minute;
    if (last + 26 * hour > roster.GetNow()) return false;   // a member who was asleep at `last` may not have helped yet
    const auto isThere = [](const ClubMember& member, std::int64_t time) {
        return member.IsThere(time) && member.fellow && member.fellow->IsPlaying(time);
    };
    const auto canHelp = [&](const ClubMember& member) {
        return &member != by && isThere(member, at) && isThere(member, last);
    };
    return std::ranges::count_if(roster.GetStays(), canHelp) >= maxHelpers;
}

template <class Visitor>
void VisitWishes(const ClubNature& nature, const ClubRoster& roster, std::int64_t since, Visitor visit) {
    const std::int64_t now = roster.GetNow();
    for (std::int64_t today = since / day; today <= now / day; ++today) {
        const Dice plan = nature.dice["hearts"][today];
        const double members = static_cast<double>(roster.GetMembers(today * day).size());
        const int count = static_cast<int>(std::lround(members * plan.Between(0.08, 0.25)));
        std::vector<std::pair<std::int64_t, int>> times;
        for (int i = 0; i < count; ++i)
            times.emplace_back(today * day + static_cast<std::int64_t>(plan["when"][i].Roll() * day), i);
        std::ranges::sort(times);
        std::vector<const ClubMember*> asked;   // members ask at most once per day
        for (const auto& [at, i] : times) {
            if (at > now) break;
            const ClubMember* member = Draw(roster.GetAwake(at), plan["who"][i]);
            if (!member || std::ranges::find(asked, member) != asked.end()) continue;
            asked.push_back(member);
            if (at < since) continue;
            visit(Wish{today, i, member, at, plan["help"][i]});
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
                                         const std::string& by, std::int64_t at, bool isPlayer) {
    return ToDeeds(DrawHelpers(nature, roster, dice, by, at, isPlayer));
}

int CountHelps(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::int64_t from) {
    const auto counts = [=, now = roster.GetNow()](const auto& help) { return from <= help.at && help.at <= now; };
    std::int64_t sum = 0;
    const std::int64_t since = from - heartRequestLife;
    // In nearly all clubs, real players have neither helped nor asked for help, so this case must be fast.
    if (deeds.helps.empty() && deeds.requests.empty()) {
        VisitWishes(nature, roster, since, [&](const Wish& wish) {
            const bool isSettled = wish.at >= from && wish.HasAllHelpers(roster);
            sum += isSettled ? maxHelpers : std::ranges::count_if(wish.DrawHelpers(nature, roster), counts);
        });
    } else {
        for (const auto& request : GetHeartRequests(nature, roster, deeds, since))
            sum += std::ranges::count_if(request.helpers, counts);
    }
    return static_cast<int>(sum);
}

std::vector<ClubDeeds::HeartRequest> GetHeartRequests(const ClubNature& nature, const ClubRoster& roster,
                                                      const ClubDeeds& deeds, std::int64_t since) {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubDeeds::HeartRequest> requests;
    VisitWishes(nature, roster, since, [&](const Wish& wish) {
        requests.push_back({.id = fmt::format("hearts-{}-{}", wish.today, wish.number),
                            .by = wish.by->id,
                            .at = wish.at,
                            .helpers = ToDeeds(wish.DrawHelpers(nature, roster))});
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
