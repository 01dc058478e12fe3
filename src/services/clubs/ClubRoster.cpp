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
// invented ("bots"). In invented clubs, they aren't saved, but calculated each time. `club` is null if a real player has founded
// the club.
ClubRoster::ClubRoster(const Crowd::Club* club, const ClubDeeds& deeds, std::int64_t since, std::int64_t now)
    : deeds(deeds), now(now) {
    AddRealPlayers();
    if (club) {
        AddBotsToInventedClub(*club, since);
    } else {
        AddNewcomers();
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

// Adds the invented players who have come to a club that a real player has founded. If the club isn't public, they apply, and give
// up after some time.
void ClubRoster::AddNewcomers() {
    constexpr std::int64_t maxWait = 14 * day;
    for (const ClubDeeds::Newcomer& newcomer : deeds.newcomers) {
        const auto bot = Crowd::Get().Find(newcomer.id);
        if (!bot) continue;   // a new version of the game may have other invented players
        if (newcomer.joinedAt > 0) {
            AddBot(*bot, newcomer.joinedAt);
        } else if (!FindDeed(deeds.rejected, newcomer.id) && now < newcomer.cameAt + maxWait) {
            applicants.push_back({.id = newcomer.id, .bot = bot, .from = newcomer.cameAt, .number = newcomer.number});
        }
    }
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
