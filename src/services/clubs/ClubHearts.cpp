#include "services/clubs/ClubHearts.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

namespace Services {
namespace {

constexpr std::int64_t minute = 60'000, hour = 60 * minute, day = 24 * hour;

const ClubMember* Draw(const std::vector<const ClubMember*>& members, const Dice& dice) {
    return members.empty() ? nullptr : members[dice.Below(std::ssize(members))];
}

}  // namespace

std::vector<ClubDeeds::Deed> PlanHelpers(const ClubNature& nature, const ClubRoster& roster, const Dice& dice,
                                         const std::string& by, std::int64_t at, bool isPlayer) {
    const bool isLively = nature.kindness > 0.35;
    const double first = isLively ? dice["first"].Between(1.5, 9) : dice["first"].Between(10, 50);   // minutes
    const double soon = isLively ? 165 - 110 * nature.kindness * dice["all"].Roll() : 500;
    const double all = isPlayer ? soon : dice["all"].Between(8 * 60, 16 * 60);
    std::vector<ClubDeeds::Deed> helpers;
    std::vector<const ClubMember*> busy;   // who asks, and who helps already
    for (const ClubMember& member : roster.GetStays()) {
        if (member.id == by) busy.push_back(&member);
    }
    for (int i = 0; i < mostHelpers; ++i) {
        const double place = (i + (i > 0 ? dice["when"][i].Between(-0.5, 0) : 0)) / (mostHelpers - 1);
        const std::int64_t time = at + static_cast<std::int64_t>((first + (all - first) * place) * minute);
        const auto cant = [&](const ClubMember* member) { return std::ranges::find(busy, member) != busy.end(); };
        std::vector<const ClubMember*> awake = roster.GetAwake(time);
        std::erase_if(awake, cant);
        if (const ClubMember* helper = Draw(awake, dice["who"][i])) {
            helpers.push_back({.by = helper->id, .at = time});
            busy.push_back(helper);
            continue;
        }
        std::vector<const ClubMember*> asleep = roster.GetMembers(time);
        std::erase_if(asleep, [&](const ClubMember* member) {
            return !member->fellow || !member->fellow->IsPlaying(time) || cant(member);
        });
        if (const ClubMember* helper = Draw(asleep, dice["who"][i])) {
            helpers.push_back({.by = helper->id, .at = helper->fellow->FindMorning(time)});
            busy.push_back(helper);
        }
    }
    std::ranges::sort(helpers, {}, &ClubDeeds::Deed::at);
    return helpers;
}

std::vector<ClubDeeds::HeartRequest> GetHeartRequests(const ClubNature& nature, const ClubRoster& roster,
                                                      const ClubDeeds& deeds, std::int64_t since) {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubDeeds::HeartRequest> requests;
    for (std::int64_t today = since / day; today <= now / day; ++today) {
        const Dice plan = nature.dice["hearts"][today];
        const double members = static_cast<double>(roster.GetMembers(today * day).size());
        const int count = static_cast<int>(std::lround(members * plan.Between(0.08, 0.25)));
        std::vector<std::pair<std::int64_t, int>> times;
        for (int i = 0; i < count; ++i)
            times.emplace_back(today * day + static_cast<std::int64_t>(plan["when"][i].Roll() * day), i);
        std::ranges::sort(times);
        std::vector<std::string> asked;   // each once a day
        for (const auto& [at, i] : times) {
            if (at > now) break;
            const ClubMember* member = Draw(roster.GetAwake(at), plan["who"][i]);
            if (!member || std::ranges::find(asked, member->id) != asked.end()) continue;
            asked.push_back(member->id);
            if (at < since) continue;
            requests.push_back({.id = fmt::format("hearts-{}-{}", today, i), .by = member->id, .at = at});
            requests.back().helpers = PlanHelpers(nature, roster, plan["help"][i], member->id, at, false);
        }
    }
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
        if (std::ssize(request.helpers) > mostHelpers) request.helpers.resize(mostHelpers);
    }
    std::ranges::stable_sort(requests, {}, &ClubDeeds::HeartRequest::at);
    return requests;
}

}  // namespace Services
