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

// Invented players join a club that a real player has founded: ten of them in the first week, and later one about every four days.
// Returns when number `number` (from 0) comes, in milliseconds since the foundation.
std::int64_t GetArrival(const Dice& dice, int number) {
    constexpr double firstHours[] = {0.3, 4, 11, 24, 38, 55, 75, 98, 122, 146};
    constexpr int firstCount = std::size(firstHours);
    const double delay = dice["arrival"][number].Roll();   // from 0 to 1, so that the intervals differ between clubs
    if (number < firstCount) {
        const double hours = firstHours[number] * (1 + 0.12 * delay) + 0.4 * delay;
        return static_cast<std::int64_t>(hours * hour);
    }
    const double days = 8 + 4 * (number - firstCount) + 3 * delay;
    return static_cast<std::int64_t>(24.0 * days * hour);
}

}  // namespace

// Lists everybody who was in the club between `since` and `now`: real players, whose memberships are saved in `deeds`, and invented
// ones ("bots"), whose memberships are calculated. `club` is null if a real player has founded the club.
ClubRoster::ClubRoster(const std::string& clubId, const Crowd::Club* club, const ClubDeeds& deeds, std::int64_t since,
                       std::int64_t now)
    : deeds(deeds), now(now) {
    AddRealPlayers();
    if (club) {
        AddBotsToInventedClub(*club, since);
    } else {
        const Dice dice = Dice(0)[clubId];   // random numbers, but always the same for this club
        AddBotsToPlayersClub(dice);
    }
    std::erase_if(allMembers, [&](const ClubMember& member) { return member.until <= since; });
    std::ranges::stable_sort(allMembers, {}, &ClubMember::from);
    RemoveNewestBotsIfFull();
    GiveRoles(/*isInventedClub=*/club != nullptr);
}

void ClubRoster::AddRealPlayers() {
    for (const auto& membership : deeds.players) {
        const bool isCurrentMember = membership.until == 0;
        // If the clock was set back to before they joined, current members are still in the club.
        allMembers.push_back({.id = membership.id,
                              .from = isCurrentMember ? std::min(membership.from, now) : membership.from,
                              .until = isCurrentMember ? Fellow::never : membership.until});
    }
}

// Makes room if real players have joined a full club. `allMembers` must be sorted by the time at which they joined.
void ClubRoster::RemoveNewestBotsIfFull() {
    for (int last = static_cast<int>(allMembers.size()) - 1; last >= 0 && CountMembers(now) > maxMembers; --last) {
        if (allMembers[last].bot && allMembers[last].IsMemberAt(now)) allMembers.erase(allMembers.begin() + last);
    }
}

// Returns when a bot joins an invented club: as soon as it has reached the level that the club requires. Real players can change
// this level.
std::int64_t ClubRoster::FindJoinTime(const Fellow& bot, const Corvex::Clubs::ClubData& firstSettings) const {
    const auto findWhenLevelIsReached = [&](const Corvex::Clubs::ClubData& settings) {
        return bot.FindTimeOfWin(bot.GetJoinLevel(settings.clubMinLevelIndex));
    };
    const std::int64_t joinTime = findWhenLevelIsReached(firstSettings);
    const auto* currentSettings = deeds.GetLatestTerms();   // null if no real player has changed the settings
    const bool wereSettingsChangedBefore = currentSettings && currentSettings->from < joinTime;
    if (!wereSettingsChangedBefore) return joinTime;
    // For simplicity, the current settings then also count for the time before they were changed.
    return findWhenLevelIsReached(currentSettings->data);
}

// Adds the bots of an invented club: its current members, and those who have left after `since`. Each of the club's seats belongs
// to one bot after another, because bots stop playing at some time.
void ClubRoster::AddBotsToInventedClub(const Crowd::Club& club, std::int64_t since) {
    const auto add = [&](const Fellow& bot) {
        const std::int64_t joinTime = FindJoinTime(bot, club.data);
        if (joinTime <= now) AddBot(bot, joinTime);   // otherwise, the bot hasn't reached the level that the club requires
    };
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        add(bot);
        // Only look for one previous bot: those before it have nearly always left before `since`.
        const bool hasPreviousBotLeftSince = bot.GetStartedAt() > since;
        if (hasPreviousBotLeftSince) add(Crowd::Get().GetBot(seat, bot.GetStartedAt() - 1));
    }
}

// Adds an invented player, who stays until the next player takes their seat, or until a real player kicks them out.
void ClubRoster::AddBot(const Fellow& bot, std::int64_t joinTime) {
    ClubMember member{.id = bot.GetId(), .bot = bot, .from = joinTime, .until = bot.GetReplacedAt()};
    if (const auto* kick = FindDeed(deeds.kicked, member.id)) member.until = std::min(member.until, kick->at);
    if (member.from < member.until) allMembers.push_back(std::move(member));
}

// Lets invented players join a club that a real player has founded. They come one by one. If the club isn't public at that time,
// they have to apply first. Nothing of this is saved. It is calculated each time from `dice`, whose random numbers never change,
// and from `deeds`, which is what real players have done in the club.
void ClubRoster::AddBotsToPlayersClub(const Dice& dice) {
    constexpr int maxAddedMembers = maxMembers - 3;   // leaves room for friends of the founder
    constexpr std::int64_t maxWait = 14 * day;
    const std::vector<int> seats = Crowd::Get().GetSeatsWithoutClub(deeds.group);   // seats of the invented players who can join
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
            AddBot(*newcomer, time);
        } else {
            applicants.push_back({.id = newcomer->GetId(), .bot = newcomer, .from = time, .until = time + maxWait});
        }
    }
    ApplyAnswersOfPlayers();
    AnswerRemainingApplicants();   // comes last, because it depends on who led the club
}

// Finds an invented player ("bot") who could join the club at `time`. Each of `seats` has one bot at any time. The search begins at
// the index `firstCandidate`, and after the end of the list it goes on at the beginning.
std::optional<Fellow> ClubRoster::FindNewcomer(const std::vector<int>& seats, int firstCandidate, std::int64_t time,
                                               int requiredLevel) const {
    constexpr int minLevel = 24;   // clubs are locked before this level
    for (int i = 0; i < std::ssize(seats); ++i) {
        const Fellow bot = Crowd::Get().GetBot(seats[(firstCandidate + i) % seats.size()], time);
        const bool staysInGame = bot.IsActive(time + day);   // players don't join a club just before they stop playing
        const bool canJoin = staysInGame && bot.IsAwake(time) && bot.CountWonLevels(time) >= std::max(minLevel, requiredLevel);
        if (canJoin && !IsNameTaken(bot)) return bot;
    }
    return std::nullopt;
}

// Returns true if another invented member or applicant has the name of this one, which would be confusing. Names of real players
// don't matter, because these players choose and change them as they like.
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

// Bots must apply to clubs that aren't public. Real players who lead the club can accept or reject them. This turns accepted
// applicants into members, and removes rejected ones.
void ClubRoster::ApplyAnswersOfPlayers() {
    std::vector<ClubMember> unanswered;
    for (const ClubMember& applicant : applicants) {
        if (const auto* acceptance = FindDeed(deeds.accepted, applicant.id)) {
            AddBot(*applicant.bot, acceptance->at);
        } else if (!FindDeed(deeds.rejected, applicant.id)) {
            unanswered.push_back(applicant);
        }
    }
    applicants = std::move(unanswered);
}

// Decides about the applicants whom no real player has accepted or rejected. They become members at the time from
// FindJoinTimeWithoutAnswer(), or give up after some time.
void ClubRoster::AnswerRemainingApplicants() {
    std::vector<ClubMember> stillWaiting;
    for (const ClubMember& applicant : applicants) {
        const std::int64_t joinTime = FindJoinTimeWithoutAnswer(applicant);
        if (joinTime <= now) {
            AddBot(*applicant.bot, joinTime);
        } else if (now < applicant.until) {
            stillWaiting.push_back(applicant);
        }
    }
    applicants = std::move(stillWaiting);
}

// Returns when a bot joins that has applied to a club, if no real player answers. Invented leaders accept it after 6 hours. If real
// players lead the club, the bot must wait until they have left, or until the club becomes public.
std::int64_t ClubRoster::FindJoinTimeWithoutAnswer(const ClubMember& applicant) const {
    const std::int64_t answerOfInventedLeaders = applicant.from + 6 * hour;
    // The applicant can only join when one of these things happens. At each of these times, check the settings and leaders that the
    // club had then, not the current ones. Otherwise, members could disappear when a real player takes over the club.
    std::vector<std::int64_t> possibleTimes = {answerOfInventedLeaders};
    for (const auto& settings : deeds.terms) possibleTimes.push_back(settings.from);          // the club may have become public
    for (const auto& membership : deeds.players) possibleTimes.push_back(membership.until);   // a real leader may have left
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

// Makes members the leader and co-leaders of the club. Real players can give and take these roles. In invented clubs, the oldest
// bots are co-leaders from the beginning.
void ClubRoster::GiveRoles(bool isInventedClub) {
    std::vector<ClubMember*> members;   // like allMembers, in the order in which they joined
    for (ClubMember& member : allMembers) {
        if (member.IsMemberAt(now)) members.push_back(&member);
    }
    if (members.empty()) return;
    const int firstColeaders = isInventedClub ? 2 + static_cast<int>(members.size()) / 10 : 0;
    int botCount = 0;
    for (ClubMember* member : members) {
        if (member->bot) ++botCount;
        const auto roleByRealPlayer = deeds.roles.find(member->id);
        if (roleByRealPlayer != deeds.roles.end()) {
            member->state = roleByRealPlayer->second;
        } else if (member->bot && botCount <= firstColeaders) {
            member->state = ClubMemberState::coleader;
        }
    }
    const auto find = [&](ClubMemberState state) { return std::ranges::find(members, state, &ClubMember::state); };
    if (find(ClubMemberState::leader) != members.end()) return;
    // Nobody is the leader yet, or the leader has left. So a co-leader or the oldest member becomes the leader.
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
std::vector<const ClubMember*> ClubRoster::GetAwakeBots(std::int64_t time) const {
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
