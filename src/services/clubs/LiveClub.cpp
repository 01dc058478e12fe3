#include "services/clubs/LiveClub.h"

#include <algorithm>

#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/BackendContent.h"
#include "services/backend/Players.h"
#include "services/people/Nation.h"
#include "services/tournaments/Winners.h"

namespace Services {

using namespace Corvex::Clubs;

namespace {

constexpr std::size_t maxMessages = 100;

// Returns what real players have done in a club. The result has no entries if the backend has saved nothing about the club.
const ClubDeeds& FindDeeds(const BackendState& state, const std::string& clubId) {
    static const ClubDeeds none;
    const auto found = state.clubs.find(clubId);
    return found != state.clubs.end() ? found->second : none;
}

// Sets the members that `derived` has inherited from Base.
template <class Base, class Derived>
void Assign(Derived& derived, Base base) {
    static_cast<Base&>(derived) = std::move(base);
}

// Lists the cities of the game. Invented members mention in the chat in which city they play.
std::vector<ClubChat::City> GetCities() {
    std::vector<ClubChat::City> cities;
    for (const auto* city : GetDocument().GetCities(/*releasedContentOnly=*/true)) {
        const int levelsUpToItsEnd = city->startLevelIndex + city->levelCount;
        cities.push_back({.name = city->GetLocalizedName(), .end = levelsUpToItsEnd});
    }
    return cities;
}

// A member's profile says when they were last active, and how often others have reported their messages. Updates both from the
// chat.
void UpdateMembersFromChat(PrivateClubProfile& profile) {
    for (const ClubChatMessage& message : profile.chatMessages) {
        const auto author = std::ranges::find(profile.clubMembers, message.ownerId, &ClubMemberProfile::userId);
        if (author == profile.clubMembers.end()) continue;   // the club itself has posted the message, or the author has left
        author->lastUpdateAt = std::max(author->lastUpdateAt, message.timestamp);
        author->chatFlagCount += static_cast<int>(message.flaggers.size());
    }
}

}  // namespace

std::int64_t GetMonday(std::int64_t time) {
    return time - (time - firstMonday) % week;
}

// Returns the ids of the leaderboards that members have won. Wins of real players are saved. Wins of invented players aren't, so
// this only finds out if one of them has won the last weekly tournament.
std::vector<std::string> GetWonBoards(const BackendState& state, const std::string& clubId) {
    std::vector<std::string> boards = FindDeeds(state, clubId).wonLeaderboardIds;
    for (const Winner& winner : Winner::GetLast(state, /*weeks=*/1)) {
        const bool isInventedMember = winner.place.bot && Winner::FindClub(state, winner.place) == clubId;
        if (isInventedMember) boards.push_back(winner.GetBoardId());
    }
    return boards;
}

bool LiveClub::Exists(const BackendState& state, const std::string& id) {
    return Crowd::Get().FindClub(id) || !FindDeeds(state, id).founder.empty();
}

// Calculates the current state of a club. Most clubs and their members are invented, and always the same for the same id, so they
// aren't saved. Only what real players have done in the club (`deeds`) is saved in `state`.
LiveClub::LiveClub(const BackendState& state, const std::string& id)
    : state(state),
      id(id),
      club(Crowd::Get().FindClub(id)),   // null if a real player has founded the club
      deeds(FindDeeds(state, id)),
      nature(id, club),   // how much the invented members write, and how kind they are; differs from club to club
      // Also lists members who have left in the last three weeks, because the chat and the weekly posts mention them.
      roster(club, deeds, /*since=*/GetServerTime() - 3 * week, /*now=*/GetServerTime()) {}

const ClubData& LiveClub::GetData() const {
    const auto* changedSettings = deeds.GetLatestTerms();   // null if an invented club still has its first settings
    return changedSettings ? changedSettings->data : club->data;
}

// Returns the country where most invented members live. The backend doesn't know where real players live.
std::string LiveClub::GetCountry() const {
    std::map<std::string, int> counts;
    for (const ClubMember* member : roster.GetMembers(roster.GetNow())) {
        if (member->bot) ++counts[member->bot->GetNation().country];
    }
    const auto most = std::ranges::max_element(counts, {}, [](const auto& each) { return each.second; });
    return most != counts.end() ? most->first : "";
}

std::vector<ClubDeeds::HeartRequest> LiveClub::GetHeartRequests(std::int64_t since) const {
    return Services::GetHeartRequests(nature, roster, deeds, since);
}

// --- Members

// Returns how many levels a real or invented member has won between two times.
int LiveClub::CountWonLevels(const ClubMember& member, std::int64_t from, std::int64_t to) const {
    if (member.bot) return member.bot->CountWonLevels(from, to);
    const auto account = state.accounts.find(member.id);
    if (account == state.accounts.end()) return 0;
    return account->second.CountWins(from, to);
}

// Returns how many hearts each member has given to others between two times.
LiveClub::Counts LiveClub::CountDonations(std::int64_t from, std::int64_t to) const {
    Counts counts;
    for (const auto& request : GetHeartRequests(from - heartRequestLife)) {   // members could still help after `from`
        for (const auto& help : request.helpers) {
            if (from <= help.at && help.at < to) ++counts[help.by];
        }
    }
    return counts;
}

int LiveClub::CountWeeklyDonations() const {
    return CountHelps(nature, roster, deeds, GetMonday(roster.GetNow()));
}

// Returns what the club's list of members shows about one of them. `donations` says how many hearts each member has given to others
// this week. `member.bot` is only set if the member is invented.
ClubMemberProfile LiveClub::GetMemberProfile(const ClubMember& member, const Counts& donations) const {
    const std::int64_t now = roster.GetNow(), monday = GetMonday(now);
    ClubMemberProfile profile;
    profile.weeklyLevels = CountWonLevels(member, monday, now);
    if (member.bot) {
        Assign(profile, MakeProfile(*member.bot, now));   // sets the inherited fields, such as the name
        profile.lastUpdateAt = member.bot->GetLastSeen(now);
        profile.weeklyScore = member.bot->CountStars(profile.weeklyLevels);
    } else {
        const auto account = state.accounts.find(member.id);
        if (account != state.accounts.end()) {
            Assign(profile, MakeProfile(account->second, member.id));
            profile.lastUpdateAt = account->second.syncedAt;
        }
        // The backend doesn't know how many stars real players have won this week, so this is an estimate.
        constexpr int starsPerLevel = 2;
        profile.weeklyScore = starsPerLevel * profile.weeklyLevels;
    }
    profile.userId = member.id;
    profile.clubId = id;
    profile.state = member.state;   // for example the leader
    const auto hearts = donations.find(member.id);
    profile.weeklyDonations = hearts != donations.end() ? hearts->second : 0;
    return profile;
}

UserClubProfile LiveClub::GetReference(const std::string& memberId) const {
    const ClubMember* member = roster.FindMember(memberId);
    return {memberId, FindProfileName(state, memberId), member ? member->state : ClubMemberState::member};
}

// --- Profiles

// Returns how many stars a real or invented member has collected. `cityLevels` is the number of levels in all cities.
int LiveClub::CountStars(const ClubMember& member, int cityLevels) const {
    const bool isInvented = member.bot.has_value();
    if (isInvented) {
        // After the last city, the same levels come back each week, so their stars don't count.
        const int wonLevels = member.bot->CountWonLevels(roster.GetNow());
        return member.bot->CountStars(std::min(cityLevels, wonLevels));
    }
    const auto account = state.accounts.find(member.id);
    return account != state.accounts.end() ? SyncedPlayer(account->second).stars : 0;
}

// Returns what search results and rankings show about the club: its settings, and what its members have achieved together.
BasicClubProfile LiveClub::GetBasicProfile() const {
    const std::int64_t now = roster.GetNow(), monday = GetMonday(now);
    BasicClubProfile profile{.clubId = id, .clubMaxMembers = ClubRoster::maxMembers, .clubData = GetData()};
    const int cityLevels = CountCityLevels();
    for (const ClubMember* member : roster.GetMembers(now)) {
        ++profile.clubMembersCount;
        profile.clubWeeklyLevels += CountWonLevels(*member, monday, now);
        profile.clubScore += CountStars(*member, cityLevels);
    }
    profile.clubWeeklyDonations = CountWeeklyDonations();
    profile.wonLeaderboardIds = GetWonBoards(state, id);   // of tournaments that members of the club have won
    return profile;
}

// Returns what everybody can see about the club: the basic profile, and its members.
PublicClubProfile LiveClub::GetPublicProfile() const {
    PublicClubProfile profile;
    Assign(profile, GetBasicProfile());
    // The end of the period isn't included, so add 1 to count hearts that were sent just now.
    const Counts donations = CountDonations(GetMonday(roster.GetNow()), roster.GetNow() + 1);
    for (const ClubMember* member : roster.GetMembers(roster.GetNow())) {
        profile.clubMembers.push_back(GetMemberProfile(*member, donations));
    }
    return profile;
}

// Returns everything that a member can see in their club. `reader` is the member's id. Leaders also see who has applied to the
// club.
PrivateClubProfile LiveClub::GetPrivateProfile(const std::string& reader) const {
    PrivateClubProfile profile;
    Assign(profile, GetPublicProfile());   // what players outside the club see, too
    profile.donationRequests = GetDonationRequests();
    profile.chatMessages = GetChat();
    UpdateMembersFromChat(profile);   // when they were last active, and how often they were reported
    profile.weeklyStats = GetWeeklyStats(reader);
    // Keep only the latest post. Without messages between them, the two would look like the same post twice.
    if (profile.weeklyStats.size() > 1) profile.weeklyStats.erase(profile.weeklyStats.begin());
    profile.giftBoxes = GetGiftBoxes();
    profile.pinnedMessage = GetPinnedMessage();
    const ClubMember* member = roster.FindMember(reader);
    const bool isLeader = member && member->IsLeading();
    if (isLeader) AddApplications(profile);
    return profile;
}

// Returns the members' requests for hearts of the last two weeks, in the game's format.
std::vector<ClubDonationRequest> LiveClub::GetDonationRequests() const {
    const std::int64_t now = roster.GetNow();
    std::vector<ClubDonationRequest> records;
    for (const auto& request : GetHeartRequests(now - 2 * week)) records.push_back(ToRecord(request, now));
    return records;
}

// Shows the club's leaders which players want to join: in a list, and as messages in the chat.
void LiveClub::AddApplications(PrivateClubProfile& profile) const {
    profile.inviteRequests = GetInviteRequests();
    for (const ClubInviteRequest& request : profile.inviteRequests) {
        ClubChatMessage message{
            .messageId = "applied-" + request.requestId, .timestamp = request.requestTimestamp, .message = "club_msg_applied"};
        Assign(message.users.emplace_back(), GetReference(request.cognitoId));
        profile.chatMessages.push_back(std::move(message));
    }
    std::ranges::stable_sort(profile.chatMessages, {}, &ClubChatMessage::timestamp);
}

// Returns the latest messages in the club's chat. Members write some of them. Most members are invented, and so is what they write.
// The others are news that the club itself posts, for example that a tournament has ended.
std::vector<ClubChatMessage> LiveClub::GetChat() const {
    const auto getCallName = [this](const std::string& memberId) {   // the name by which others address a real player
        const auto account = state.accounts.find(memberId);
        return account != state.accounts.end() ? SyncedPlayer(account->second).GetCallName() : "";
    };
    std::vector<ClubChatMessage> messages;
    // `deeds` contains what real players have written. `nature` decides how much the invented members write. They also mention the
    // cities in which they play.
    ClubChat chat(nature, roster, deeds, GetCities(), getCallName);
    for (ClubChat::Line& line : chat.GetLines(maxMessages)) messages.push_back(ToMessage(std::move(line)));
    std::ranges::copy(GetLastCityPosts(), std::back_inserter(messages));   // about members who have finished the last city
    std::ranges::copy(GetTournamentResults(), std::back_inserter(messages));
    std::ranges::stable_sort(messages, {}, &ClubChatMessage::timestamp);
    if (messages.size() > maxMessages) messages.erase(messages.begin(), messages.end() - maxMessages);   // keep the latest ones
    return messages;
}

// Converts a line of the chat to the game's format, and adds the members who have reported it as offensive.
ClubChatMessage LiveClub::ToMessage(ClubChat::Line line) const {
    ClubChatMessage message{.messageId = std::move(line.id),
                            .ownerId = std::move(line.by),
                            .timestamp = line.at,
                            .message = std::move(line.text)};
    const bool isPostedByClub = !line.users.empty();   // such lines say that `users` have joined or left
    if (!isPostedByClub) message.ownerType = ClubChatMessageOwnerType::user;
    for (const std::string& user : line.users) Assign(message.users.emplace_back(), GetReference(user));
    for (const auto& report : deeds.flags) {
        if (report.about == message.messageId) message.flaggers.push_back(report.by);
    }
    return message;
}

// If a club isn't public, players must apply, and the club's leaders accept or reject them. Returns the applications that have no
// answer yet. They come from invented players.
std::vector<ClubInviteRequest> LiveClub::GetInviteRequests() const {
    if (GetData().clubIsPublic) return {};   // everybody can join
    std::vector<ClubInviteRequest> requests;
    const auto& texts = BackendContent::Get().GetExchanges(Occasion::application);   // such as "A: Hello, may I join?"
    const int firstText = nature.dice["application"].Below(std::ssize(texts));   // always the same for this club
    for (const ClubMember& applicant : roster.GetApplicants()) {
        // They use the texts in turn, so that the club's leaders don't read the same one twice in a row.
        const std::string& text = texts[(firstText + applicant.number) % texts.size()].front();
        requests.push_back({.requestId = applicant.id,
                            .cognitoId = applicant.id,
                            .requestTimestamp = applicant.from,
                            .userProfile = MakeProfile(*applicant.bot, roster.GetNow()),
                            .message = text.substr(std::string_view("A: ").size())});
    }
    return requests;
}

// Returns the pinned message of the chat. If no real player has written one, some invented clubs have a motto from the country of
// their oldest member.
std::string LiveClub::GetPinnedMessage() const {
    const bool isClubInvented = club != nullptr;
    if (!deeds.pinnedMessage.empty() || !isClubInvented) return deeds.pinnedMessage;
    const auto members = roster.GetMembers(roster.GetNow());
    if (members.empty() || !members.front()->bot || !nature.dice["pinned"].Happens(0.6)) return "";
    const auto& mottos = members.front()->bot->GetNation().mottos;
    return mottos[nature.dice["pinned text"].Below(std::ssize(mottos))];
}

}  // namespace Services
