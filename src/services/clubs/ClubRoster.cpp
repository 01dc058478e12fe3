#include "services/clubs/ClubRoster.h"

#include <algorithm>

#include "services/Durations.h"

namespace Services {

using Corvex::Clubs::ClubMemberState;

namespace {

const ClubDeeds::Deed* FindDeed(const std::vector<ClubDeeds::Deed>& deeds, const std::string& about) {
    const auto found = std::ranges::find(deeds, about, &ClubDeeds::Deed::about);
    return found != deeds.end() ? &*found : nullptr;
}

// Returns when the next invented player joins a club that a real player has founded, as time since the foundation.
std::int64_t GetArrival(const Dice& dice, int number) {
    constexpr double hours[] = {0.3, 4, 11, 24, 38, 55, 75, 98, 122, 146};
    constexpr int first = std::size(hours);
    const double late = dice["arrival"][number].Roll();
    const double after =
        number < first ? hours[number] * (1 + 0.12 * late) + 0.4 * late : 24.0 * (8 + 4 * (number - first) + 3 * late);
    return static_cast<std::int64_t>(after * hour);
}

}  // namespace

ClubRoster::ClubRoster(const std::string& clubId, const Crowd::Club* club, const ClubDeeds& deeds, std::int64_t since,
                       std::int64_t now)
    : deeds(deeds), now(now) {
    for (const auto& stay : deeds.players) {   // current members stay, even if the clock was set back to before they joined
        const bool isThere = stay.until == 0;
        stays.push_back({.id = stay.id,
                         .from = isThere ? std::min(stay.from, now) : stay.from,
                         .until = isThere ? Fellow::never : stay.until});
    }
    if (club) {
        AddPeople(*club, since);
    } else {
        AddNewMembers(Dice(0)[clubId]);
    }
    std::erase_if(stays, [&](const ClubMember& member) { return member.until <= since; });
    std::ranges::stable_sort(stays, {}, &ClubMember::from);
    // If the club is too full, the newest invented members are removed.
    for (auto last = stays.size(); last-- > 0 && CountMembers(now) > maxMembers;) {
        if (stays[last].fellow && stays[last].IsThere(now))
            stays.erase(stays.begin() + static_cast<std::ptrdiff_t>(last));
    }
    GiveRoles(club != nullptr);
}

void ClubRoster::AddPeople(const Crowd::Club& club, std::int64_t since) {
    const auto add = [&](const Fellow& fellow) {
        const auto find = [&](const Corvex::Clubs::ClubData& data) {
            return fellow.FindLevel(fellow.GetJoinLevel(data.clubMinLevelIndex));
        };
        std::int64_t from = find(club.data);
        if (!deeds.terms.empty() && deeds.terms.back().from < from) from = find(deeds.terms.back().data);
        if (from <= now) Admit(fellow, from);
    };
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {
        const Fellow fellow = Crowd::Get().GetFellow(seat, now);
        add(fellow);
        if (fellow.GetBegin() > since) add(Crowd::Get().GetFellow(seat, fellow.GetBegin() - 1));
    }
}

void ClubRoster::Admit(const Fellow& fellow, std::int64_t time) {
    ClubMember member{.id = fellow.GetId(), .fellow = fellow, .from = time, .until = fellow.GetNext()};
    if (const auto* deed = FindDeed(deeds.kicked, member.id)) member.until = std::min(member.until, deed->at);
    if (member.from < member.until) stays.push_back(std::move(member));
}

void ClubRoster::AddNewMembers(const Dice& dice) {
    constexpr int maxPeople = maxMembers - 3;   // leaves room for friends of the founder
    constexpr std::int64_t maxWait = 14 * day;
    const std::vector<int> seats = Crowd::Get().GetFreeSeats(deeds.group);
    const auto isKnown = [&](const Fellow& fellow) {
        const auto hasSameName = [&](const ClubMember& each) {
            // Two members with the same name would be confusing.
            return each.fellow && each.fellow->GetCallName() == fellow.GetCallName();
        };
        return std::ranges::any_of(stays, hasSameName) || std::ranges::any_of(applicants, hasSameName);
    };
    std::int64_t time = 0;
    for (int number = 0; (time = deeds.foundedAt + GetArrival(dice, number)) <= now; ++number) {
        if (CountMembers(time) >= maxPeople) continue;
        const auto* terms = FindTerms(time);
        if (!terms) continue;
        const int first = dice["who"][number].Below(std::ssize(seats));
        for (int i = 0; i < std::ssize(seats); ++i) {
            const Fellow fellow = Crowd::Get().GetFellow(seats[(first + i) % seats.size()], time);
            constexpr int minLevel = 24;   // clubs are locked before this level
            const bool canCome = fellow.IsPlaying(time + day) && fellow.IsAwake(time) &&
                                 fellow.CountLevels(time) >= std::max(minLevel, terms->clubMinLevelIndex);
            if (!canCome || isKnown(fellow)) continue;
            if (terms->clubIsPublic) {
                Admit(fellow, time);
            } else {
                applicants.push_back({.id = fellow.GetId(), .fellow = fellow, .from = time, .until = time + maxWait});
            }
            break;
        }
    }
    AnswerApplicants();
}

const Corvex::Clubs::ClubData* ClubRoster::FindTerms(std::int64_t time) const {
    const auto terms =
        std::ranges::find_if(deeds.terms.rbegin(), deeds.terms.rend(), [=](const auto& each) { return each.from <= time; });
    return terms != deeds.terms.rend() ? &terms->data : nullptr;
}

void ClubRoster::AnswerApplicants() {
    std::erase_if(applicants, [this](const ClubMember& applicant) {
        const auto* accepted = FindDeed(deeds.accepted, applicant.id);
        if (accepted) Admit(*applicant.fellow, accepted->at);
        return accepted || FindDeed(deeds.rejected, applicant.id);
    });
    std::erase_if(applicants, [this](const ClubMember& applicant) {
        const std::int64_t answer = FindAnswer(applicant);
        if (answer <= now) Admit(*applicant.fellow, answer);
        return answer <= now || applicant.until <= now;
    });
}

// Returns when an applicant joins if no real player answers. In public clubs, applicants join at once. In other clubs, they
// must wait for at least 6 hours, and until invented players lead the club. This function uses the settings and leaders that
// the club had at each time, not the current ones. Otherwise, members could disappear when a real player takes over the club.
std::int64_t ClubRoster::FindAnswer(const ClubMember& applicant) const {
    const std::int64_t ownAnswer = applicant.from + 6 * hour;
    std::vector<std::int64_t> moments = {ownAnswer};   // times at which the club's settings or leaders may have changed
    for (const auto& terms : deeds.terms) moments.push_back(terms.from);
    for (const auto& stay : deeds.players) moments.push_back(stay.until);
    std::ranges::sort(moments);
    const auto comesIn = [&](std::int64_t time) {
        if (time < applicant.from || time >= applicant.until) return false;
        return FindTerms(time)->clubIsPublic || (time >= ownAnswer && !WasLedByPlayer(time));
    };
    const auto first = std::ranges::find_if(moments, comesIn);
    return first != moments.end() ? *first : Fellow::never;
}

bool ClubRoster::WasLedByPlayer(std::int64_t time) const {
    const ClubMember* oldest = nullptr;
    bool isLed = false;
    for (const ClubMember& member : stays) {
        if (!member.IsThere(time)) continue;
        const bool isLeading = std::ranges::any_of(deeds.promoted, [&](const auto& deed) {
            return deed.about == member.id && member.from <= deed.at && deed.at <= time;
        });
        if (isLeading && !member.fellow) return true;
        isLed |= isLeading;
        if (!oldest || member.from < oldest->from) oldest = &member;
    }
    return !isLed && oldest && !oldest->fellow;
}

// Sets the members' roles. Real players can change them, and invented clubs begin with some co-leaders. If the leader has
// left, a co-leader or the oldest member becomes the new leader.
void ClubRoster::GiveRoles(bool hasOldLeaders) {
    std::vector<ClubMember*> members;
    for (ClubMember& member : stays) {
        if (member.IsThere(now)) members.push_back(&member);
    }
    if (members.empty()) return;
    int coleaders = hasOldLeaders ? 2 + static_cast<int>(members.size()) / 10 : 0;
    for (ClubMember* member : members) {
        const auto role = deeds.roles.find(member->id);
        if (role != deeds.roles.end()) {
            member->state = role->second;
        } else if (member->fellow && coleaders > 0) {
            member->state = ClubMemberState::coleader;
        }
        if (member->fellow) --coleaders;
    }
    const auto find = [&](ClubMemberState state) { return std::ranges::find(members, state, &ClubMember::state); };
    if (find(ClubMemberState::leader) != members.end()) return;
    const auto next = find(ClubMemberState::coleader);
    (next != members.end() ? *next : members.front())->state = ClubMemberState::leader;
}

int ClubRoster::CountMembers(std::int64_t time) const {
    return static_cast<int>(
        std::ranges::count_if(stays, [=](const ClubMember& member) { return member.IsThere(time); }));
}

std::vector<const ClubMember*> ClubRoster::GetMembers(std::int64_t time) const {
    std::vector<const ClubMember*> members;
    for (const ClubMember& member : stays) {
        if (member.IsThere(time)) members.push_back(&member);
    }
    return members;
}

std::vector<const ClubMember*> ClubRoster::GetAwake(std::int64_t time) const {
    std::vector<const ClubMember*> awake;
    awake.reserve(stays.size());
    for (const ClubMember& member : stays) {
        const bool isAwake =
            member.IsThere(time) && member.fellow && member.fellow->IsPlaying(time) && member.fellow->IsAwake(time);
        if (isAwake) awake.push_back(&member);
    }
    return awake;
}

bool ClubRoster::IsLedByPlayer() const {
    return std::ranges::any_of(
        stays, [this](const ClubMember& each) { return each.IsThere(now) && each.IsLeading() && !each.fellow; });
}

const ClubMember* ClubRoster::FindMember(const std::string& id) const {
    const auto isIt = [&](const ClubMember& member) { return member.id == id && member.IsThere(now); };
    const auto found = std::ranges::find_if(stays, isIt);
    return found != stays.end() ? &*found : nullptr;
}

}  // namespace Services
