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

// The ids of the club's messages begin like this. Don't change them: players can report messages, and the reports are saved with
// these ids.
constexpr const char* lastCityIdPrefix = "sea-";
constexpr const char* tournamentEndIdPrefix = "week-at-sea-";
constexpr const char* tournamentWinIdPrefix = "win-at-sea-";

constexpr const char* boxes[] = {"friendshipMedium", "friendshipBig", "friendshipHuge"};

// Makes a message that the club itself posts in the chat.
ClubChatMessage MakePost(ClubSystemChatMessageType type, const std::string& id, std::int64_t at) {
    return {.messageId = id, .timestamp = at, .type = type, .ownerType = ClubChatMessageOwnerType::system};
}

// Returns the profile of a real or invented player.
Corvex::FacebookUserProfile FindProfile(const BackendState& state, const std::string& userId, std::int64_t now) {
    const auto account = state.accounts.find(userId);
    const bool isRealPlayer = account != state.accounts.end();
    return isRealPlayer ? MakeProfile(account->second, userId) : MakeProfile(*Crowd::Get().Find(userId), now);
}

}  // namespace

// Returns the ids of the members who have rewarded the best player or donator of a week. `monday` is the day on which the club has
// named them. Some invented members reward them within two days, and more of them in kind clubs.
std::vector<std::string> LiveClub::GetContributors(const std::string& postId, ClubWeeklyStatsUserType type, std::int64_t monday,
                                                   const ClubMember& best) const {
    constexpr double minChance = 0.15, kindnessBonus = 0.4;
    const Dice dice = nature.dice["post"][monday][static_cast<int>(type)];   // random numbers, but always the same for this post
    std::vector<std::string> contributors;
    for (const ClubMember* member : roster.GetMembers(monday)) {
        const Dice mood = dice[member->id];
        const std::int64_t rewardTime = monday + postHour + static_cast<std::int64_t>(mood["when"].Roll() * 2 * day);
        const bool givesReward = member->bot && member->id != best.id && member->bot->IsActive(rewardTime) &&
                                 mood.Happens(minChance + kindnessBonus * nature.kindness);
        if (givesReward && rewardTime <= roster.GetNow()) contributors.push_back(member->id);
    }
    const std::string rewardedPost = fmt::format("{} {}", postId, static_cast<int>(type));
    for (const auto& reward : deeds.rewards) {   // by real players
        if (reward.about == rewardedPost) contributors.push_back(reward.by);
    }
    return contributors;
}

// Each Monday, the club names the members who have won the most levels and given the most hearts in the past week. Returns the
// posts of the last two Mondays. Members can reward the two winners, and are then listed as contributors.
std::vector<ClubWeeklyStats> LiveClub::GetWeeklyStats(const std::string& reader) const {
    std::vector<ClubWeeklyStats> posts;
    const std::int64_t now = roster.GetNow();
    const ClubMember* readingMember = roster.FindMember(reader);
    // The reader can only reward the winners if the post is less than a week old, and newer than the reader's own membership.
    const std::int64_t joinTime = readingMember ? readingMember->from : now;
    const std::int64_t canRewardPostsAfter = std::max(now - week, joinTime);
    for (const std::int64_t monday : {GetMonday(now) - week, GetMonday(now)}) {
        const std::int64_t postTime = monday + postHour;
        const std::vector<const ClubMember*> members = roster.GetMembers(monday);
        if (postTime > now || members.size() < 2) continue;
        const Counts donations = CountDonations(monday - week, monday);
        ClubWeeklyStats post{
            .messageId = fmt::format("week-{}", monday / day), .timestamp = postTime, .expired = postTime <= canRewardPostsAfter};

        const auto findTopUser = [&](ClubWeeklyStats::TopUser& top, ClubWeeklyStatsUserType type, const auto& getValue) {
            const ClubMember* best = *std::ranges::max_element(members, {}, getValue);
            top.value = getValue(best);
            if (top.value == 0) return;
            static_cast<UserClubProfile&>(top) = GetReference(best->id);   // sets the inherited fields, such as the name
            top.contributors = GetContributors(post.messageId, type, monday, *best);
        };
        findTopUser(post.topPlayer, ClubWeeklyStatsUserType::topPlayer,
                    [&](const ClubMember* member) { return CountWonLevels(*member, monday - week, monday); });
        findTopUser(post.topDonator, ClubWeeklyStatsUserType::topDonator, [&](const ClubMember* member) {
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

// Returns a message for each invented member who finished the last city within the past two weeks. Players who have finished it can
// enter the "EOC" tournament.
std::vector<ClubChatMessage> LiveClub::GetLastCityPosts() const {
    const std::int64_t now = roster.GetNow(), oldest = now - maxNewsAge;
    const int cityLevels = CountCityLevels();
    std::vector<ClubChatMessage> posts;
    for (const ClubMember* member : roster.GetMembers(now)) {
        const bool hasFinishedCities = member->bot && member->bot->CountWonLevels(now) >= cityLevels;
        const bool isOldNews = hasFinishedCities && member->bot->CountWonLevels(oldest) >= cityLevels;
        if (!hasFinishedCities || isOldNews) continue;
        const std::int64_t finishedAt = member->bot->FindTimeOfWin(cityLevels);
        if (finishedAt <= member->from) continue;   // before they joined the club
        auto& post = posts.emplace_back(
            MakePost(ClubSystemChatMessageType::tournamentEntry, lastCityIdPrefix + member->id, finishedAt));
        Mention(post, member->id);
    }
    return posts;
}

// Returns messages about the club's results in last week's EOC tournament, which is for players who have finished all
// cities: one about the club's best participants, and another one if a member has won.
std::vector<ClubChatMessage> LiveClub::GetTournamentResults() const {
    constexpr std::size_t maxMentioned = 5;
    const std::int64_t now = roster.GetNow();
    const Winner winner = Winner::GetLast(state, /*weeks=*/1).front();
    const TournamentDate& tournament = winner.week;
    if (tournament.end < now - maxNewsAge) return {};
    std::vector<std::pair<int, std::string>> participants;   // scores and ids of members
    for (const ClubMember* member : roster.GetMembers(now)) {
        if (member->from > tournament.start) continue;
        const int score =
            member->bot ? Board::GetFinalScore(*member->bot, tournament) : Board::GetScore(state, member->id, tournament);
        if (score > 0) participants.emplace_back(score, member->id);
    }
    if (participants.empty()) return {};
    std::ranges::sort(participants, std::greater());
    if (participants.size() > maxMentioned) participants.resize(maxMentioned);

    const std::vector<int> allScores = Board::GetFinalScores(state, tournament);   // also of other clubs, the best first
    const std::string number = std::to_string(tournament.number);
    ClubChatMessage endPost = MakePost(ClubSystemChatMessageType::tournamentEnd, tournamentEndIdPrefix + number, tournament.end);
    for (const auto& [score, userId] : participants) {
        auto& participant = Mention(endPost, userId).data.leagueUserProfile.emplace();
        static_cast<Corvex::FacebookUserProfile&>(participant) = FindProfile(state, userId, now);   // the inherited fields
        participant.score = score;
        // The best rank is 0.
        participant.rank = static_cast<int>(std::ranges::lower_bound(allScores, score, std::greater()) - allScores.begin());
        participant.type = Corvex::TournamentTypes::UserEOC;
    }
    const std::string winnerId = winner.place.bot ? winner.place.bot->GetId() : winner.place.id;
    if (!roster.FindMember(winnerId)) return {endPost};
    const std::int64_t winTime = tournament.end + 1;   // 1 ms later, so that this post follows the other one
    ClubChatMessage winPost = MakePost(ClubSystemChatMessageType::tournamentWin, tournamentWinIdPrefix + number, winTime);
    Mention(winPost, winnerId).data.score = winner.place.score;
    return {endPost, winPost};
}

// Makes the gift box that an invented member gives to the club in the week that begins on `monday`. In about half of the weeks, or
// if the gift comes later this week, the result is empty.
std::optional<ClubGiftBox> LiveClub::MakeGiftBox(std::int64_t monday) const {
    const Dice dice = nature.dice["box"][monday];   // random numbers, but always the same for this week
    const std::int64_t givenAt = monday + static_cast<std::int64_t>(dice["when"].Roll() * week);
    if (givenAt > roster.GetNow() || !dice.Happens(0.5)) return std::nullopt;
    std::vector<const ClubMember*> givers = roster.GetAwakeBots(givenAt);
    // Like real players, they can only give a box after the last city.
    std::erase_if(givers, [=](const ClubMember* member) { return member->bot->CountWonLevels(givenAt) < CountCityLevels(); });
    if (givers.empty()) return std::nullopt;
    const int luck = dice["size"].Below(12);
    const int size = luck < 8 ? 0 : luck < 11 ? 1 : 2;   // most boxes are small
    const auto box = GetDocument().GetBundleById(boxes[size]);   // the bundle that a real player would buy
    const auto bundle = box ? GetDocument().GetBundleById(box->clubBundleId) : std::nullopt;
    if (!bundle) return std::nullopt;
    const ClubMember* giver = givers[dice["who"].Below(std::ssize(givers))];
    ClubGiftBox gift{.timestamp = givenAt,
                     .id = fmt::format("box-{}", monday / day),
                     .spriteId = size,
                     .bundle = *bundle,
                     .gifter = GetReference(giver->id),
                     .availableUntilTimestamp = givenAt + week};
    for (const ClubMember* member : roster.GetMembers(givenAt)) {
        if (member != giver) gift.allowedClaimers[member->id] = false;   // can open the box; GetGiftBoxes() adds whether they have
    }
    return gift;
}

// Returns the gift boxes in the club, which each member can open once. Real players give one when they buy certain bundles. In some
// weeks, an invented member gives one, too. The result can have expired boxes, which the game doesn't show.
std::vector<ClubGiftBox> LiveClub::GetGiftBoxes() const {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubGiftBox> gifts;
    // Members can open a box for seven days, so last week's box may still be open.
    for (const std::int64_t monday : {GetMonday(now) - week, GetMonday(now)}) {
        if (auto gift = MakeGiftBox(monday)) gifts.push_back(std::move(*gift));
    }
    std::ranges::copy(deeds.boxes, std::back_inserter(gifts));
    for (ClubGiftBox& gift : gifts) {
        for (auto& [member, hasClaimed] : gift.allowedClaimers) {
            const auto isByMember = [&](const auto& claim) { return claim.about == gift.id && claim.by == member; };
            hasClaimed = std::ranges::any_of(deeds.claims, isByMember);
        }
    }
    return gifts;
}

}  // namespace Services
