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

// When a real player has founded a club, invented players join it one by one: ten in the first week, and later one about every four
// days. Returns when the player with this number (from 0) comes, in milliseconds since the foundation.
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

// Each club needs a leader. If nobody is the leader yet, or the leader has left, a co-leader or the oldest member becomes the
// leader. `members` has all current members, in the order in which they joined.
void AppointLeaderIfMissing(const std::vector<ClubMember*>& members) {
    const auto leader = std::ranges::find(members, ClubMemberState::leader, &ClubMember::state);
    if (leader != members.end()) return;
    const auto coleader = std::ranges::find(members, ClubMemberState::coleader, &ClubMember::state);
    ClubMember* oldestMember = members.front();
    ClubMember* newLeader = coleader != members.end() ? *coleader : oldestMember;
    newLeader->state = ClubMemberState::leader;
}

}  // namespace

// Finds out who was in a club between `since` and `now`. Real players are in `deeds`, which is saved. The other members are
// invented ("bots"). They aren't saved, but calculated each time. `club` is null if a real player has founded the club.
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
    std::ranges::stable_sort(allMembers, {}, &ClubMember::from);   // the next two functions need the oldest members first
    RemoveNewestBotsIfFull();
    GiveRoles(/*isInventedClub=*/club != nullptr);
}

// Adds the real players who are in the club, and those who have left it.
void ClubRoster::AddRealPlayers() {
    for (const auto& membership : deeds.players) {
        ClubMember member{.id = membership.id, .from = membership.from, .until = membership.until};
        const bool isCurrentMember = membership.until == 0;
        if (isCurrentMember) {
            member.until = Fellow::never;
            // If the device's clock was set back, the player seems to join in the future. But they are in the club.
            member.from = std::min(member.from, now);
        }
        allMembers.push_back(std::move(member));
    }
}

// Makes room if real players have joined a full club. `allMembers` must be sorted by the time at which they joined.
void ClubRoster::RemoveNewestBotsIfFull() {
    for (int last = static_cast<int>(allMembers.size()) - 1; last >= 0 && CountMembers(now) > maxMembers; --last) {
        if (allMembers[last].bot && allMembers[last].IsMemberAt(now)) allMembers.erase(allMembers.begin() + last);
    }
}

// Returns when an invented player ("bot") joins an invented club: when they have won as many levels as the club requires, or a few
// more. Real players who lead the club can change this number.
std::int64_t ClubRoster::FindJoinTime(const Fellow& bot, const Corvex::Clubs::ClubData& firstSettings) const {
    const auto findJoinTimeWith = [&](const Corvex::Clubs::ClubData& settings) {
        return bot.FindTimeOfWin(bot.GetJoinLevel(settings.clubMinLevelIndex));
    };
    const std::int64_t joinTime = findJoinTimeWith(firstSettings);
    const auto* changedSettings = deeds.GetLatestTerms();
    if (!changedSettings) return joinTime;   // no real player has changed the settings
    const bool hasJoinedBeforeChange = joinTime <= changedSettings->from;
    if (hasJoinedBeforeChange) return joinTime;
    // If the club requires fewer levels now, the result can be earlier than the change. This is accepted for simplicity.
    return findJoinTimeWith(changedSettings->data);
}

// The members of an invented club are invented, too ("bots"). The club has a number of seats. Each of them belongs to one bot after
// another, because bots stop playing at some time. Adds the current members, and those who have left after `since`.
void ClubRoster::AddBotsToInventedClub(const Crowd::Club& club, std::int64_t since) {
    const auto addIfMember = [&](const Fellow& bot) {
        const std::int64_t joinTime = FindJoinTime(bot, club.data);
        const bool hasJoined = joinTime <= now;   // new bots must first win as many levels as the club requires
        if (hasJoined) AddBot(bot, joinTime);
    };
    for (int seat = club.firstSeat; seat < club.firstSeat + club.seatCount; ++seat) {
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        addIfMember(bot);
        const bool wasSeatTakenOverSince = bot.GetStartedAt() > since;
        // Only add one previous bot: the bots before it have nearly always left before `since`.
        if (wasSeatTakenOverSince) addIfMember(Crowd::Get().GetBot(seat, bot.GetStartedAt() - 1));
    }
}

// Adds an invented player, who stays until the next player takes their seat, or until a real player kicks them out.
void ClubRoster::AddBot(const Fellow& bot, std::int64_t joinTime) {
    ClubMember member{.id = bot.GetId(), .bot = bot, .from = joinTime, .until = bot.GetReplacedAt()};
    if (const auto* kick = FindDeed(deeds.kicked, member.id)) member.until = std::min(member.until, kick->at);
    if (member.from < member.until) allMembers.push_back(std::move(member));
}

// When a real player has founded a club, invented players ("bots") join it one by one. This isn't saved. Instead, the club's whole
// history is calculated again each time: from `dice`, which always rolls the same numbers for this club, and from `deeds`, which is
// what real players have done in the club.
void ClubRoster::AddBotsToPlayersClub(const Dice& dice) {
    constexpr int maxMembersWithBots = maxMembers - 3;   // leaves room for friends of the founder
    constexpr std::int64_t maxWait = 14 * day;
    const std::vector<int> seats = Crowd::Get().GetSeatsWithoutClub(deeds.group);   // each seat belongs to one bot after another
    for (int number = 0;; ++number) {
        const std::int64_t time = deeds.foundedAt + GetArrival(dice, number);
        if (time > now) break;   // this bot will come later, and so will all others
        if (CountMembers(time) >= maxMembersWithBots) continue;
        const auto* settings = FindSettings(time);
        // A new version of the game can lack a club that an earlier one has invented. Then `foundedAt` is 0, and no settings are
        // known from the time before a real player changed them.
        if (!settings) continue;
        const int firstCandidate = dice["who"][number].Below(std::ssize(seats));
        const auto newcomer = FindNewcomer(seats, firstCandidate, time, settings->clubMinLevelIndex);
        if (!newcomer) continue;
        if (settings->clubIsPublic) {
            AddBot(*newcomer, time);
        } else {   // the leaders of the club must accept the bot
            applicants.push_back(
                {.id = newcomer->GetId(), .bot = newcomer, .from = time, .until = time + maxWait, .number = number});
        }
    }
    ApplyAnswersOfPlayers();
    AnswerRemainingApplicants();   // comes last, because it depends on who led the club
}

// Finds an invented player ("bot") who can join the club at `time`. Invented players have seats in the game, and each seat has one
// player at any time. Tries the players in `seats`, one after another, and begins at the index `firstCandidate`.
std::optional<Fellow> ClubRoster::FindNewcomer(const std::vector<int>& seats, int firstCandidate, std::int64_t time,
                                               int requiredLevel) const {
    constexpr int levelThatUnlocksClubs = 24;
    const int minLevel = std::max(levelThatUnlocksClubs, requiredLevel);
    for (int i = 0; i < std::ssize(seats); ++i) {
        const int seat = seats[(firstCandidate + i) % seats.size()];
        const Fellow bot = Crowd::Get().GetBot(seat, time);
        const bool isAboutToStop = !bot.IsActive(time + day);   // players don't join a club on their last day in the game
        if (isAboutToStop || !bot.IsAwake(time)) continue;
        if (bot.CountWonLevels(time) >= minLevel && !IsNameTaken(bot)) return bot;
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

// Returns the settings that the club had at `time`, or null if none are saved for that time.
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

// Decides about the applicants whom no real player has accepted or rejected. They join as soon as the club becomes public, or when
// invented members lead it and accept them. If neither happens, they give up after some time.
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

// An invented player has applied to a club, and no real player has answered. Returns when the applicant joins nevertheless: when
// the club becomes public, or when invented members lead it, because they accept everybody after 6 hours. The result can be
// `never`.
std::int64_t ClubRoster::FindJoinTimeWithoutAnswer(const ClubMember& applicant) const {
    const std::int64_t answerOfInventedLeaders = applicant.from + 6 * hour;
    const auto canJoin = [&](std::int64_t time) {
        const bool isWaiting = applicant.from <= time && time < applicant.until;   // applicants give up after some time
        if (!isWaiting) return false;
        // Ask for the settings and leaders that the club had at `time`. With the current ones, the result could change later, and
        // members would disappear from the club.
        if (FindSettings(time)->clubIsPublic) return true;
        return time >= answerOfInventedLeaders && !WasLedByPlayer(time);
    };
    // The applicant joins at one of these times.
    std::vector<std::int64_t> times = {answerOfInventedLeaders};
    for (const auto& settings : deeds.terms) times.push_back(settings.from);          // the club may have become public
    for (const auto& membership : deeds.players) times.push_back(membership.until);   // a real leader may have left
    std::ranges::sort(times);
    const auto joinTime = std::ranges::find_if(times, canJoin);
    return joinTime != times.end() ? *joinTime : Fellow::never;
}

// Returns true if a real player was among the leaders at `time`. Leaders are the members who were promoted. If nobody was, the
// oldest member led the club.
bool ClubRoster::WasLedByPlayer(std::int64_t time) const {
    const ClubMember* oldest = nullptr;
    bool wasAnyonePromoted = false;
    for (const ClubMember& member : allMembers) {
        if (!member.IsMemberAt(time)) continue;
        const bool wasPromoted = std::ranges::any_of(deeds.promoted, [&](const auto& deed) {
            const bool wasMemberThen = member.from <= deed.at;   // players who leave and come back aren't leaders any more
            return deed.about == member.id && wasMemberThen && deed.at <= time;
        });
        if (wasPromoted && !member.bot) return true;
        wasAnyonePromoted |= wasPromoted;
        if (!oldest || member.from < oldest->from) oldest = &member;
    }
    return !wasAnyonePromoted && oldest && !oldest->bot;
}

// Decides who is the leader of the club, and who the co-leaders are. In invented clubs, the oldest invented members ("bots") are
// co-leaders from the beginning. Real players can change the roles of all members.
void ClubRoster::GiveRoles(bool isInventedClub) {
    std::vector<ClubMember*> members;   // like allMembers, in the order in which they joined
    for (ClubMember& member : allMembers) {
        if (member.IsMemberAt(now)) members.push_back(&member);
    }
    if (members.empty()) return;

    int remainingColeaders = isInventedClub ? 2 + static_cast<int>(members.size()) / 10 : 0;
    for (ClubMember* member : members) {
        if (member->bot && remainingColeaders > 0) {
            member->state = ClubMemberState::coleader;
            --remainingColeaders;
        }
        const auto roleByRealPlayer = deeds.roles.find(member->id);
        if (roleByRealPlayer != deeds.roles.end()) member->state = roleByRealPlayer->second;
    }
    AppointLeaderIfMissing(members);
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
