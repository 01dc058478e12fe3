#include "services/clubs/ClubRoster.h"

#include <algorithm>

#include "services/Durations.h"

namespace Services {

using Corvex::Clubs::ClubMemberState;

namespace {

// Finds what a real player has done to a member or applicant, for example in the list of members who were kicked.
const ClubDeeds::Deed* FindDeed(const std::vector<ClubDeeds::Deed>& deeds, const std::string& memberId) {
    const auto found = std::ranges::find(deeds, memberId, &ClubDeeds::Deed::about);
    return found != deeds.end() ? &*found : nullptr;
}

// Returns when the next invented player wants to join a club that a real player has founded, as time since the foundation.
// `number` counts these players from 0. Ten of them come in the first week, and later one comes about every four days.
std::int64_t GetArrival(const Dice& dice, int number) {
    constexpr double firstHours[] = {0.3, 4, 11, 24, 38, 55, 75, 98, 122, 146};
    constexpr int firstCount = std::size(firstHours);
    const double delay = dice["arrival"][number].Roll();
    const double hoursLater = number < firstCount ? firstHours[number] * (1 + 0.12 * delay) + 0.4 * delay
                                                  : 24.0 * (8 + 4 * (number - firstCount) + 3 * delay);
    return static_cast<std::int64_t>(hoursLater * hour);
}

}  // namespace

// Lists everybody who was in the club between `since` and `now`: real players, whose memberships are saved in `deeds`, and invented
// ones, whose memberships are calculated. `club` is null if a real player has founded the club.
ClubRoster::ClubRoster(const std::string& clubId, const Crowd::Club* club, const ClubDeeds& deeds, std::int64_t since,
                       std::int64_t now)
    : deeds(deeds), now(now) {
    for (const auto& stay : deeds.players) {
        const bool isCurrentMember = stay.until == 0;
        // Current members stay, even if the clock was set back to before they joined.
        allMembers.push_back({.id = stay.id,
                              .from = isCurrentMember ? std::min(stay.from, now) : stay.from,
                              .until = isCurrentMember ? Fellow::never : stay.until});
    }
    if (club) {
        AddMembersOfInventedClub(*club, since);
    } else {
        AddMembersOfPlayersClub(Dice(0)[clubId]);
    }
    std::erase_if(allMembers, [&](const ClubMember& member) { return member.until <= since; });
    std::ranges::stable_sort(allMembers, {}, &ClubMember::from);
    // If the club is too full, the newest invented members are removed.
    for (int last = static_cast<int>(allMembers.size()) - 1; last >= 0 && CountMembers(now) > maxMembers; --last) {
        if (allMembers[last].bot && allMembers[last].IsMemberAt(now)) allMembers.erase(allMembers.begin() + last);
    }
    GiveRoles(/*hasOldLeaders=*/club != nullptr);
}

// Adds invented players to an invented club. Each seat of the club belongs to one player after another. They join as soon as they
// reach the level that the club requires. Includes those who were members after `since`, even if they have left.
void ClubRoster::AddMembersOfInventedClub(const Crowd::Club& club, std::int64_t since) {
    const auto* changedSettings = deeds.GetLatestTerms();   // null if no real player has changed the settings
    const auto add = [&](const Fellow& bot) {
        const auto findJoinTime = [&](const Corvex::Clubs::ClubData& settings) {
            return bot.FindTimeOfWin(bot.GetJoinLevel(settings.clubMinLevelIndex));
        };
        std::int64_t joinTime = findJoinTime(club.data);
        // If the required level was changed before this member joined, the current one counts. Levels in between are ignored.
        if (changedSettings && changedSettings->from < joinTime) joinTime = findJoinTime(changedSettings->data);
        if (joinTime <= now) AddMember(bot, joinTime);
    };
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        add(bot);
        const bool hadOtherPlayer = bot.GetStartedAt() > since;   // the previous player may have been a member after `since`
        if (hadOtherPlayer) add(Crowd::Get().GetBot(seat, bot.GetStartedAt() - 1));
    }
}

// Adds an invented player, who stays until the next player takes their seat, or until a real player kicks them out.
void ClubRoster::AddMember(const Fellow& bot, std::int64_t joinTime) {
    ClubMember member{.id = bot.GetId(), .bot = bot, .from = joinTime, .until = bot.GetReplacedAt()};
    if (const auto* kick = FindDeed(deeds.kicked, member.id)) member.until = std::min(member.until, kick->at);
    if (member.from < member.until) allMembers.push_back(std::move(member));
}

// Lets invented players join a club that a real player has founded. They come one by one, at the times from GetArrival(). If the
// club isn't public at that time, they have to apply first.
void ClubRoster::AddMembersOfPlayersClub(const Dice& dice) {
    constexpr int maxAddedMembers = maxMembers - 3;   // leaves room for friends of the founder
    constexpr std::int64_t maxWait = 14 * day;
    const std::vector<int> seats = Crowd::Get().GetFreeSeats(deeds.group);   // the players who may join this club
    for (int number = 0;; ++number) {
        const std::int64_t time = deeds.foundedAt + GetArrival(dice, number);
        if (time > now) break;
        if (CountMembers(time) >= maxAddedMembers) continue;
        const auto* settings = FindSettings(time);
        if (!settings) continue;
        const int firstCandidate = dice["who"][number].Below(std::ssize(seats));
        const auto newcomer = FindNewcomer(seats, firstCandidate, time, settings->clubMinLevelIndex);
        if (!newcomer) continue;
        if (settings->clubIsPublic) {
            AddMember(*newcomer, time);
        } else {
            applicants.push_back({.id = newcomer->GetId(), .bot = newcomer, .from = time, .until = time + maxWait});
        }
    }
    AnswerApplicants();
}

// Returns the first invented player who could join the club at `time`. The search begins with seats[firstCandidate], and goes on
// with the first seat after the last one.
std::optional<Fellow> ClubRoster::FindNewcomer(const std::vector<int>& seats, int firstCandidate, std::int64_t time,
                                               int requiredLevel) const {
    constexpr int minLevel = 24;   // clubs are locked before this level
    for (int i = 0; i < std::ssize(seats); ++i) {
        const Fellow bot = Crowd::Get().GetBot(seats[(firstCandidate + i) % seats.size()], time);
        const bool staysInGame = bot.IsActive(time + day);   // somebody who is about to stop playing wouldn't join
        const bool canJoin = staysInGame && bot.IsAwake(time) && bot.CountWonLevels(time) >= std::max(minLevel, requiredLevel);
        if (canJoin && !IsNameTaken(bot)) return bot;
    }
    return std::nullopt;
}

// Two members with the same name would be confusing.
bool ClubRoster::IsNameTaken(const Fellow& bot) const {
    const auto hasSameName = [&](const ClubMember& other) {
        return other.bot && other.bot->GetCallName() == bot.GetCallName();
    };
    return std::ranges::any_of(allMembers, hasSameName) || std::ranges::any_of(applicants, hasSameName);
}

// Returns the settings that the club had at `time`, or null if it didn't exist yet.
const Corvex::Clubs::ClubData* ClubRoster::FindSettings(std::int64_t time) const {
    const auto settings =
        std::ranges::find_if(deeds.terms.rbegin(), deeds.terms.rend(), [=](const auto& each) { return each.from <= time; });
    return settings != deeds.terms.rend() ? &settings->data : nullptr;
}

// Turns applicants into members if they were accepted, and forgets those whose application was rejected or has expired. First come
// the answers of real players. They add members, which may change who led the club, and so the result of FindJoinTime().
void ClubRoster::AnswerApplicants() {
    std::vector<ClubMember> unanswered;
    for (const ClubMember& applicant : applicants) {
        if (const auto* acceptance = FindDeed(deeds.accepted, applicant.id)) {
            AddMember(*applicant.bot, acceptance->at);
        } else if (!FindDeed(deeds.rejected, applicant.id)) {
            unanswered.push_back(applicant);
        }
    }
    applicants.clear();
    for (const ClubMember& applicant : unanswered) {
        const std::int64_t joinTime = FindJoinTime(applicant);
        if (joinTime <= now) {
            AddMember(*applicant.bot, joinTime);
        } else if (now < applicant.until) {
            applicants.push_back(applicant);
        }
    }
}

// Returns when an applicant joins if no real player answers. Invented leaders accept them after 6 hours. If real players lead the
// club, the applicant must wait until they have left, or until the club becomes public. This function uses the settings and leaders
// that the club had at each time, not the current ones. Otherwise, members could disappear when a real player takes over the club.
std::int64_t ClubRoster::FindJoinTime(const ClubMember& applicant) const {
    const std::int64_t answerOfInventedLeaders = applicant.from + 6 * hour;
    std::vector<std::int64_t> possibleTimes = {answerOfInventedLeaders};
    for (const auto& terms : deeds.terms) possibleTimes.push_back(terms.from);    // the club may have become public
    for (const auto& stay : deeds.players) possibleTimes.push_back(stay.until);   // a real leader may have left
    std::ranges::sort(possibleTimes);
    const auto canJoin = [&](std::int64_t time) {
        if (time < applicant.from || time >= applicant.until) return false;
        return FindSettings(time)->clubIsPublic || (time >= answerOfInventedLeaders && !WasLedByPlayer(time));
    };
    const auto first = std::ranges::find_if(possibleTimes, canJoin);
    return first != possibleTimes.end() ? *first : Fellow::never;
}

// Returns true if a real player was among the leaders at `time`. Leaders are the members who were promoted. If nobody was, the
// oldest member led the club.
bool ClubRoster::WasLedByPlayer(std::int64_t time) const {
    const ClubMember* oldest = nullptr;
    bool wasAnyonePromoted = false;
    for (const ClubMember& member : allMembers) {
        if (!member.IsMemberAt(time)) continue;
        const bool wasPromoted = std::ranges::any_of(deeds.promoted, [&](const auto& deed) {
            return deed.about == member.id && member.from <= deed.at && deed.at <= time;
        });
        if (wasPromoted && !member.bot) return true;
        wasAnyonePromoted |= wasPromoted;
        if (!oldest || member.from < oldest->from) oldest = &member;
    }
    return !wasAnyonePromoted && oldest && !oldest->bot;
}

// Sets the members' roles. Real players can change them, and invented clubs begin with some co-leaders. If the leader has
// left, a co-leader or the oldest member becomes the new leader. `hasOldLeaders` is true for invented clubs.
void ClubRoster::GiveRoles(bool hasOldLeaders) {
    std::vector<ClubMember*> members;   // like allMembers, in the order in which they joined
    for (ClubMember& member : allMembers) {
        if (member.IsMemberAt(now)) members.push_back(&member);
    }
    if (members.empty()) return;
    int missingColeaders = hasOldLeaders ? 2 + static_cast<int>(members.size()) / 10 : 0;
    for (ClubMember* member : members) {
        const auto role = deeds.roles.find(member->id);
        if (role != deeds.roles.end()) {
            member->state = role->second;
        } else if (member->bot && missingColeaders > 0) {
            member->state = ClubMemberState::coleader;
        }
        if (member->bot) --missingColeaders;   // even if a real player has changed their role
    }
    const auto find = [&](ClubMemberState state) { return std::ranges::find(members, state, &ClubMember::state); };
    if (find(ClubMemberState::leader) != members.end()) return;
    const auto coleader = find(ClubMemberState::coleader);
    ClubMember* oldestMember = members.front();
    ClubMember* newLeader = coleader != members.end() ? *coleader : oldestMember;
    newLeader->state = ClubMemberState::leader;
}

int ClubRoster::CountMembers(std::int64_t time) const {
    return static_cast<int>(
        std::ranges::count_if(allMembers, [=](const ClubMember& member) { return member.IsMemberAt(time); }));
}

std::vector<const ClubMember*> ClubRoster::GetMembers(std::int64_t time) const {
    std::vector<const ClubMember*> members;
    for (const ClubMember& member : allMembers) {
        if (member.IsMemberAt(time)) members.push_back(&member);
    }
    return members;
}

// Returns the invented members who could do something at `time`, for example write in the chat or help others. Members who have
// stopped playing (who aren't "active") stay in the club for some time.
std::vector<const ClubMember*> ClubRoster::GetAwake(std::int64_t time) const {
    std::vector<const ClubMember*> awake;
    awake.reserve(allMembers.size());
    for (const ClubMember& member : allMembers) {
        const bool isAwake = member.IsMemberAt(time) && member.bot && member.bot->IsActive(time) && member.bot->IsAwake(time);
        if (isAwake) awake.push_back(&member);
    }
    return awake;
}

bool ClubRoster::IsLedByPlayer() const {
    return std::ranges::any_of(
        allMembers, [this](const ClubMember& each) { return each.IsMemberAt(now) && each.IsLeading() && !each.bot; });
}

const ClubMember* ClubRoster::FindMember(const std::string& id) const {
    const auto isIt = [&](const ClubMember& member) { return member.id == id && member.IsMemberAt(now); };
    const auto found = std::ranges::find_if(allMembers, isIt);
    return found != allMembers.end() ? &*found : nullptr;
}

}  // namespace Services
