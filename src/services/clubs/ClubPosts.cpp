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

constexpr const char* bundlesWithGiftBox[] = {"friendshipMedium", "friendshipBig", "friendshipHuge"};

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

// Returns the size of a gift box from an invented member, from 0 to 2. Most boxes are small.
int DrawBoxSize(const Dice& dice) {
    const int luck = dice["size"].Below(12);
    if (luck < 8) return 0;
    return luck < 11 ? 1 : 2;
}

}  // namespace

// Each Monday, the club names its best player of the past week, and its best donator. Other members can reward these two with gold.
// Returns the ids of the members who have rewarded one of them: `best`.
std::vector<std::string> LiveClub::GetContributors(const std::string& postId, ClubWeeklyStatsUserType type, std::int64_t monday,
                                                   const ClubMember& best) const {
    std::vector<std::string> contributors;
    // Some invented members do so within two days, and more of them in kind clubs.
    const double chance = 0.15 + 0.4 * nature.kindness;
    const Dice diceOfPost = nature.dice["post"][monday][static_cast<int>(type)];   // always rolls the same numbers for this post
    for (const ClubMember* member : roster.GetMembers(monday)) {
        if (!member->bot || member->id == best.id) continue;
        const Dice dice = diceOfPost[member->id];
        const std::int64_t rewardTime = monday + postHour + static_cast<std::int64_t>(dice["when"].Roll() * 2 * day);
        const bool isStillPlaying = member->bot->IsActive(rewardTime);
        if (isStillPlaying && dice.Happens(chance) && rewardTime <= roster.GetNow()) contributors.push_back(member->id);
    }
    // The rewards of real players are saved.
    const std::string rewardedPost = fmt::format("{} {}", postId, static_cast<int>(type));
    for (const auto& reward : deeds.rewards) {
        if (reward.about == rewardedPost) contributors.push_back(reward.by);
    }
    return contributors;
}

// Each Monday, the club posts who was its best player in the past week, and who its best donator. Returns the posts of the last two
// Mondays. `reader` is the player who will read them.
std::vector<ClubWeeklyStats> LiveClub::GetWeeklyStats(const std::string& reader) const {
    const std::int64_t now = roster.GetNow();
    const ClubMember* readingMember = roster.FindMember(reader);   // null if the reader isn't in the club
    std::vector<ClubWeeklyStats> posts;
    for (const std::int64_t monday : {GetMonday(now) - week, GetMonday(now)}) {
        const std::int64_t postTime = monday + postHour;
        const bool canCompare = roster.GetMembers(monday).size() >= 2;
        if (postTime > now || !canCompare) continue;
        ClubWeeklyStats post = MakeWeeklyStats(monday);
        // Readers can reward the best members with gold. But that is only possible for a week, and not if the reader joined later.
        const bool isOld = postTime <= now - week;
        const bool wasMember = readingMember && readingMember->from < postTime;
        post.expired = isOld || !wasMember;
        posts.push_back(std::move(post));
    }
    return posts;
}

// Makes the post in which the club names the best members of the week that ended on `monday`: the one who has won the most levels,
// and the one who has given the most hearts to others.
ClubWeeklyStats LiveClub::MakeWeeklyStats(std::int64_t monday) const {
    const std::vector<const ClubMember*> members = roster.GetMembers(monday);   // at least two: GetWeeklyStats() has checked it
    ClubWeeklyStats post{.messageId = fmt::format("week-{}", monday / day), .timestamp = monday + postHour};
    const auto nameBest = [&](ClubWeeklyStats::TopUser& top, ClubWeeklyStatsUserType type, const auto& getCount) {
        const ClubMember* best = *std::ranges::max_element(members, {}, getCount);
        top.value = getCount(best);
        if (top.value == 0) return;   // nobody has done anything
        static_cast<UserClubProfile&>(top) = GetReference(best->id);   // sets the inherited fields, such as the name
        top.contributors = GetContributors(post.messageId, type, monday, *best);
    };
    const auto countLevels = [&](const ClubMember* member) { return CountWonLevels(*member, monday - week, monday); };
    nameBest(post.topPlayer, ClubWeeklyStatsUserType::topPlayer, countLevels);

    const Counts heartsByMember = CountDonations(monday - week, monday);
    const auto countHearts = [&](const ClubMember* member) {
        const auto hearts = heartsByMember.find(member->id);
        return hearts != heartsByMember.end() ? hearts->second : 0;
    };
    nameBest(post.topDonator, ClubWeeklyStatsUserType::topDonator, countHearts);
    return post;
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

// Returns the members with the best scores in a weekly tournament that has ended. The chat mentions at most five of them, and only
// those who were already in the club when the tournament began.
std::vector<LiveClub::Participant> LiveClub::FindBestParticipants(const TournamentDate& tournament) const {
    constexpr std::size_t maxMentioned = 5;
    std::vector<Participant> participants;
    for (const ClubMember* member : roster.GetMembers(roster.GetNow())) {
        const bool wasMemberAtStart = member->from <= tournament.start;
        if (!wasMemberAtStart) continue;
        const int score =
            member->bot ? Board::GetFinalScore(*member->bot, tournament) : Board::GetScore(state, member->id, tournament);
        if (score > 0) participants.push_back({score, member->id});   // members without a score haven't taken part
    }
    std::ranges::sort(participants, std::greater());
    if (participants.size() > maxMentioned) participants.resize(maxMentioned);
    return participants;
}

// Each week, there is a tournament for players who have finished all cities ("EOC", for the end of the content). When it has ended,
// the club posts its best participants in the chat, and a second message if one of its members has won.
std::vector<ClubChatMessage> LiveClub::GetTournamentResults() const {
    const std::int64_t now = roster.GetNow();
    const Winner winner = Winner::GetLast(state, /*weeks=*/1).front();   // can also be a player of another club
    const TournamentDate& tournament = winner.week;
    if (tournament.end < now - maxNewsAge) return {};
    const std::vector<Participant> participants = FindBestParticipants(tournament);
    if (participants.empty()) return {};

    const std::string number = std::to_string(tournament.number);
    ClubChatMessage endPost = MakePost(ClubSystemChatMessageType::tournamentEnd, tournamentEndIdPrefix + number, tournament.end);
    const std::vector<int> allScores = Board::GetFinalScores(state, tournament);   // of all players in the world, the best first
    for (const auto& [score, memberId] : participants) {
        auto& participant = Mention(endPost, memberId).data.leagueUserProfile.emplace();
        static_cast<Corvex::FacebookUserProfile&>(participant) = FindProfile(state, memberId, now);   // the inherited fields
        participant.score = score;
        const auto firstWithSameScore = std::ranges::lower_bound(allScores, score, std::greater());
        participant.rank = static_cast<int>(firstWithSameScore - allScores.begin());   // the game counts ranks from 0
        participant.type = Corvex::TournamentTypes::UserEOC;
    }

    const bool isInvented = winner.place.bot.has_value();
    const std::string winnerId = isInvented ? winner.place.bot->GetId() : winner.place.id;   // `id` is only set for real players
    const bool hasMemberWon = roster.FindMember(winnerId) != nullptr;
    if (!hasMemberWon) return {endPost};
    const std::int64_t winTime = tournament.end + 1;   // 1 ms later, so that this post follows the other one
    ClubChatMessage winPost = MakePost(ClubSystemChatMessageType::tournamentWin, tournamentWinIdPrefix + number, winTime);
    Mention(winPost, winnerId).data.score = winner.place.score;
    return {endPost, winPost};
}

// Chooses the invented member who gives a gift box to the club. Like real players, members can only do so when they have finished
// all cities. The result is null if there is no such member, or if they are all asleep.
const ClubMember* LiveClub::DrawGifter(std::int64_t time, const Dice& dice) const {
    std::vector<const ClubMember*> gifters = roster.GetAwakeBots(time);
    std::erase_if(gifters, [=](const ClubMember* member) { return member->bot->CountWonLevels(time) < CountCityLevels(); });
    return gifters.empty() ? nullptr : gifters[dice["who"].Below(std::ssize(gifters))];
}

// In about half of the weeks, an invented member gives a gift box to the club, and all others can open it once. Returns the box of
// the week that begins on `monday`, or nothing if there is none, or not yet.
std::optional<ClubGiftBox> LiveClub::MakeGiftBox(std::int64_t monday) const {
    const Dice dice = nature.dice["box"][monday];   // random numbers, but always the same for this week
    const std::int64_t givenAt = monday + static_cast<std::int64_t>(dice["when"].Roll() * week);
    if (givenAt > roster.GetNow() || !dice.Happens(0.5)) return std::nullopt;
    const ClubMember* gifter = DrawGifter(givenAt, dice);
    if (!gifter) return std::nullopt;

    // Real players give a box when they buy a certain bundle. The box contains another bundle, for the club.
    const int size = DrawBoxSize(dice);
    const auto boughtBundle = GetDocument().GetBundleById(bundlesWithGiftBox[size]);
    const auto gift = boughtBundle ? GetDocument().GetBundleById(boughtBundle->clubBundleId) : std::nullopt;
    if (!gift) return std::nullopt;
    ClubGiftBox box{.timestamp = givenAt,
                    .id = fmt::format("box-{}", monday / day),
                    .spriteId = size,
                    .bundle = *gift,
                    .gifter = GetReference(gifter->id),
                    .availableUntilTimestamp = givenAt + week};
    for (const ClubMember* member : roster.GetMembers(givenAt)) {
        if (member != gifter) box.allowedClaimers[member->id] = false;   // GetGiftBoxes() finds out if they have opened the box
    }
    return box;
}

// Returns the gift boxes in the club, which each member can open once. Real players give a box when they buy certain bundles. In
// some weeks, an invented member gives one, too. The result can have expired boxes, which the game doesn't show.
std::vector<ClubGiftBox> LiveClub::GetGiftBoxes() const {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubGiftBox> boxesInClub;
    // Members can open a box for seven days, so last week's box may still be open.
    for (const std::int64_t monday : {GetMonday(now) - week, GetMonday(now)}) {
        if (auto box = MakeGiftBox(monday)) boxesInClub.push_back(std::move(*box));
    }
    std::ranges::copy(deeds.boxes, std::back_inserter(boxesInClub));   // from real players

    // `allowedClaimers` says for each member if they have already opened the box.
    for (ClubGiftBox& box : boxesInClub) {
        for (auto& [memberId, hasOpened] : box.allowedClaimers) {
            const auto isByMember = [&](const auto& claim) { return claim.about == box.id && claim.by == memberId; };
            hasOpened = std::ranges::any_of(deeds.claims, isByMember);
        }
    }
    return boxesInClub;
}

}  // namespace Services
