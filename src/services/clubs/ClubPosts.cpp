#include <algorithm>

#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/backend/Players.h"
#include "services/clubs/LiveClub.h"
#include "services/tournaments/Winners.h"

// Parts of LiveClub: what the club itself posts each week, and gift boxes.
namespace Services {

using namespace Corvex::Clubs;

namespace {

constexpr std::int64_t postHour = 7 * hour;   // on Mondays
constexpr std::int64_t maxNewsAge = 2 * week;

constexpr const char* boxes[] = {"friendshipMedium", "friendshipBig", "friendshipHuge"};

ClubChatMessage MakePost(ClubSystemChatMessageType type, const std::string& id, std::int64_t at) {
    return {.messageId = id, .timestamp = at, .type = type, .ownerType = ClubChatMessageOwnerType::system};
}

}  // namespace

std::vector<ClubWeeklyStats> LiveClub::GetWeeklyStats(const std::string& reader) const {
    std::vector<ClubWeeklyStats> posts;
    const std::int64_t now = roster.GetNow();
    const ClubMember* member = roster.FindMember(reader);
    const std::int64_t since = std::max(now - week, member ? member->from : now);
    for (const std::int64_t monday : {GetMonday(now) - week, GetMonday(now)}) {
        const std::int64_t at = monday + postHour;
        const std::vector<const ClubMember*> members = roster.GetMembers(monday);
        if (at > now || members.size() < 2) continue;
        const Counts donations = CountDonations(monday - week, monday);
        const Dice dice = nature.dice["post"][monday];
        ClubWeeklyStats post{
            .messageId = fmt::format("week-{}", monday / day), .timestamp = at, .expired = at <= since};

        const auto honour = [&](ClubWeeklyStats::TopUser& top, ClubWeeklyStatsUserType type, const auto& getValue) {
            const ClubMember* best = *std::ranges::max_element(members, {}, getValue);
            top.value = getValue(best);
            if (top.value == 0) return;
            static_cast<UserClubProfile&>(top) = GetReference(best->id);
            for (const ClubMember* member : members) {
                const Dice mood = dice[static_cast<int>(type)][member->id];
                const std::int64_t time = at + static_cast<std::int64_t>(mood["when"].Roll() * 2 * day);
                const bool doesReward = member->fellow && member != best && member->fellow->IsPlaying(time) &&
                                        mood.Happens(0.15 + 0.4 * nature.kindness);
                if (doesReward && time <= now) top.contributors.push_back(member->id);
            }
            for (const auto& reward : deeds.rewards) {
                if (reward.about == fmt::format("{} {}", post.messageId, static_cast<int>(type)))
                    top.contributors.push_back(reward.by);
            }
        };
        honour(post.topPlayer, ClubWeeklyStatsUserType::topPlayer,
               [&](const ClubMember* member) { return CountLevels(*member, monday - week, monday); });
        honour(post.topDonator, ClubWeeklyStatsUserType::topDonator, [&](const ClubMember* member) {
            const auto count = donations.find(member->id);
            return count != donations.end() ? count->second : 0;
        });
        posts.push_back(std::move(post));
    }
    return posts;
}

UserChatMessageProfile& LiveClub::Mention(ClubChatMessage& post, const std::string& userId) const {
    auto& user = post.users.emplace_back();
    static_cast<UserClubProfile&>(user) = GetReference(userId);
    return user;
}

// Returns messages about members who have finished the last city.
std::vector<ClubChatMessage> LiveClub::GetDepartures() const {
    const std::int64_t now = roster.GetNow(), oldest = now - maxNewsAge;
    const int all = CountCityLevels();
    std::vector<ClubChatMessage> posts;
    for (const ClubMember* member : roster.GetMembers(now)) {
        const bool isBeyond = member->fellow && member->fellow->CountLevels(now) >= all;
        if (!isBeyond || member->fellow->CountLevels(oldest) >= all) continue;
        const std::int64_t at = member->fellow->FindLevel(all);
        if (at <= member->from) continue;
        Mention(posts.emplace_back(MakePost(ClubSystemChatMessageType::tournamentEntry, "sea-" + member->id, at)), member->id);
    }
    return posts;
}

// Returns messages about the club's results in last week's EOC tournament, which is for players who have finished all
// cities.
std::vector<ClubChatMessage> LiveClub::GetTournamentResults() const {
    constexpr std::size_t maxRunners = 5;
    const std::int64_t now = roster.GetNow();
    const Winner last = Winner::GetLast(state, 1).front();
    if (last.week.end < now - maxNewsAge) return {};
    std::vector<std::pair<int, std::string>> runners;
    for (const ClubMember* member : roster.GetMembers(now)) {
        if (member->from > last.week.start) continue;
        const int score = member->fellow ? Board::GetFinalScore(*member->fellow, last.week)
                                         : Board::GetScore(state, member->id, last.week);
        if (score > 0) runners.emplace_back(score, member->id);
    }
    if (runners.empty()) return {};
    std::ranges::sort(runners, std::greater());
    if (runners.size() > maxRunners) runners.resize(maxRunners);

    const std::vector<int> scores = Board::GetFinalScores(state, last.week);   // the scores of all participants, the best first
    const std::string number = std::to_string(last.week.number);
    ClubChatMessage end = MakePost(ClubSystemChatMessageType::tournamentEnd, "week-at-sea-" + number, last.week.end);
    for (const auto& [score, userId] : runners) {
        auto& profile = Mention(end, userId).data.leagueUserProfile.emplace();
        const auto account = state.accounts.find(userId);
        static_cast<Corvex::FacebookUserProfile&>(profile) = account != state.accounts.end()
                                                                 ? MakeProfile(account->second, userId)
                                                                 : MakeProfile(*Crowd::Get().Find(userId), now);
        profile.score = score;
        profile.rank = static_cast<int>(std::ranges::lower_bound(scores, score, std::greater()) - scores.begin());
        profile.type = Corvex::TournamentTypes::UserEOC;
    }
    const std::string winner = last.place.fellow ? last.place.fellow->GetId() : last.place.id;
    if (!roster.FindMember(winner)) return {end};
    ClubChatMessage win = MakePost(ClubSystemChatMessageType::tournamentWin, "win-at-sea-" + number, last.week.end + 1);
    Mention(win, winner).data.score = last.place.score;
    return {end, win};
}

// Returns the gift boxes in the club. In some weeks, an invented member who has finished all cities gives one.
std::vector<ClubGiftBox> LiveClub::GetGiftBoxes() const {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubGiftBox> found;
    for (const std::int64_t monday : {GetMonday(now) - week, GetMonday(now)}) {
        const Dice dice = nature.dice["box"][monday];
        const std::int64_t at = monday + static_cast<std::int64_t>(dice["when"].Roll() * week);
        if (at > now || !dice.Happens(0.5)) continue;
        std::vector<const ClubMember*> givers = roster.GetAwake(at);
        std::erase_if(givers,
                      [=](const ClubMember* member) { return member->fellow->CountLevels(at) < CountCityLevels(); });
        if (givers.empty()) continue;
        const int size = dice["size"].Below(12) < 8 ? 0 : dice["size"].Below(12) < 11 ? 1 : 2;
        const auto box = GetDocument().GetBundleById(boxes[size]);
        const auto bundle = box ? GetDocument().GetBundleById(box->clubBundleId) : std::nullopt;
        if (!bundle) continue;
        const ClubMember* giver = givers[dice["who"].Below(std::ssize(givers))];
        ClubGiftBox& gift = found.emplace_back(ClubGiftBox{.timestamp = at,
                                                           .id = fmt::format("box-{}", monday / day),
                                                           .spriteId = size,
                                                           .bundle = *bundle,
                                                           .gifter = GetReference(giver->id),
                                                           .availableUntilTimestamp = at + week});
        for (const ClubMember* member : roster.GetMembers(at)) {
            if (member != giver) gift.allowedClaimers[member->id] = false;
        }
    }
    std::ranges::copy(deeds.boxes, std::back_inserter(found));
    for (ClubGiftBox& gift : found) {
        for (auto& [member, hasClaimed] : gift.allowedClaimers) {
            const auto isByMember = [&](const auto& claim) { return claim.about == gift.id && claim.by == member; };
            hasClaimed = std::ranges::any_of(deeds.claims, isByMember);
        }
    }
    return found;
}

}  // namespace Services
