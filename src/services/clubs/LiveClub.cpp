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

}  // namespace

std::int64_t GetMonday(std::int64_t time) {
    return time - (time - firstMonday) % week;
}

// Returns the ids of the leaderboards that members have won. Wins of real players are saved. The win of an invented player only
// counts until the next weekly EOC tournament ends.
std::vector<std::string> GetWonBoards(const BackendState& state, const std::string& clubId) {
    std::vector<std::string> boards = FindDeeds(state, clubId).wonLeaderboardIds;
    for (const Winner& winner : Winner::GetLast(state, /*weeks=*/1)) {
        const bool isInventedMember = winner.place.bot && Winner::FindClub(state, winner.place) == clubId;
        if (isInventedMember) boards.push_back(winner.GetBoardId());
    }
    return boards;
}

bool LiveClub::Exists(const BackendState& state, const std::string& id) {
    return Crowd::Get().FindClub(id) || !FindDeeds(state, id).terms.empty();
}

// `deeds` is what real players have done in the club. `nature` is how lively and kind the club is. It is partly random, but always
// the same for the same id. The roster also has members who left in the last three weeks, because the chat and the weekly posts
// mention them.
LiveClub::LiveClub(const BackendState& state, const std::string& id)
    : state(state),
      id(id),
      club(Crowd::Get().FindClub(id)),
      deeds(FindDeeds(state, id)),
      nature(id, club),
      roster(id, club, deeds, GetServerTime() - 3 * week, GetServerTime()) {}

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

// Returns what other members see about a member. `donations` has the hearts that members have given this week.
ClubMemberProfile LiveClub::GetMemberProfile(const ClubMember& member, const Counts& donations) const {
    constexpr int starsPerLevel = 2;   // an estimate for real players, because the backend only knows their levels of the week
    const std::int64_t now = roster.GetNow(), monday = GetMonday(now);
    ClubMemberProfile profile;
    if (member.bot) {
        Assign(profile, MakeProfile(*member.bot, now));
        profile.lastUpdateAt = member.bot->GetLastSeen(now);
    } else if (const auto account = state.accounts.find(member.id); account != state.accounts.end()) {
        Assign(profile, MakeProfile(account->second, member.id));
        profile.lastUpdateAt = account->second.syncedAt;
    }
    profile.userId = member.id;
    profile.clubId = id;
    profile.state = member.state;
    profile.weeklyLevels = CountWonLevels(member, monday, now);
    profile.weeklyScore =
        member.bot ? member.bot->CountStars(profile.weeklyLevels) : starsPerLevel * profile.weeklyLevels;
    const auto count = donations.find(member.id);
    profile.weeklyDonations = count != donations.end() ? count->second : 0;
    return profile;
}

UserClubProfile LiveClub::GetReference(const std::string& memberId) const {
    const ClubMember* member = roster.FindMember(memberId);
    return {memberId, FindProfileName(state, memberId), member ? member->state : ClubMemberState::member};
}

// --- Profiles

// Returns the club's settings, and adds up what its members have achieved. The club's score is the number of their stars.
BasicClubProfile LiveClub::GetBasicProfile() const {
    const std::int64_t now = roster.GetNow(), monday = GetMonday(now);
    BasicClubProfile profile{.clubId = id, .clubMaxMembers = ClubRoster::maxMembers, .clubData = GetData()};
    const int cityLevels = CountCityLevels();
    for (const ClubMember* member : roster.GetMembers(now)) {
        ++profile.clubMembersCount;
        profile.clubWeeklyLevels += CountWonLevels(*member, monday, now);
        if (member->bot) {   // an invented player
            // After the last city, the same levels come back each week, so their stars don't count.
            profile.clubScore += member->bot->CountStars(std::min(cityLevels, member->bot->CountWonLevels(now)));
        } else if (const auto account = state.accounts.find(member->id); account != state.accounts.end()) {
            profile.clubScore += SyncedPlayer(account->second).stars;
        }
    }
    profile.clubWeeklyDonations = CountWeeklyDonations();
    profile.wonLeaderboardIds = GetWonBoards(state, id);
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

// Returns everything that only members can see, such as the chat, requests for hearts and gift boxes. `reader` is the id of the
// member for whom it is. Only leaders see the applications.
PrivateClubProfile LiveClub::GetPrivateProfile(const std::string& reader) const {
    const std::int64_t now = roster.GetNow();
    PrivateClubProfile profile;
    Assign(profile, GetPublicProfile());
    for (const auto& request : GetHeartRequests(now - 2 * week)) {
        auto& shown =
            profile.donationRequests.emplace_back(ClubDonationRequest{.requestId = request.id,
                                                                      .cognitoId = request.by,
                                                                      .requestTimestamp = request.at,
                                                                      .maxContributions = maxHelpers,
                                                                      .expired = request.at + heartRequestLife <= now});
        for (const auto& help : request.helpers) shown.contributions.push_back(help.by);
    }
    profile.chatMessages = GetChat();
    for (const ClubChatMessage& message : profile.chatMessages) {   // members were active at least until their latest message
        const auto author = std::ranges::find(profile.clubMembers, message.ownerId, &ClubMemberProfile::userId);
        if (author == profile.clubMembers.end()) continue;
        author->lastUpdateAt = std::max(author->lastUpdateAt, message.timestamp);
        author->chatFlagCount += static_cast<int>(message.flaggers.size());
    }
    profile.weeklyStats = GetWeeklyStats(reader);
    profile.giftBoxes = GetGiftBoxes();
    profile.pinnedMessage = GetPinnedMessage();
    const ClubMember* member = roster.FindMember(reader);
    if (!member || !member->IsLeading()) return profile;
    profile.inviteRequests = GetInviteRequests();
    for (const ClubInviteRequest& request : profile.inviteRequests) {   // leaders also see new applications in the chat
        ClubChatMessage& message = profile.chatMessages.emplace_back(ClubChatMessage{
            .messageId = "applied-" + request.requestId, .timestamp = request.requestTimestamp, .message = "club_msg_applied"});
        Assign(message.users.emplace_back(), GetReference(request.cognitoId));
    }
    std::ranges::stable_sort(profile.chatMessages, {}, &ClubChatMessage::timestamp);
    return profile;
}

// Returns the latest messages in the club's chat. Most members are invented, and ClubChat invents what they write. The club itself
// posts news: members have joined, left or finished the last city, or a tournament has ended.
std::vector<ClubChatMessage> LiveClub::GetChat() const {
    std::vector<ClubChat::City> cities;   // invented members mention the city in which they play
    for (const auto* city : GetDocument().GetCities(/*releasedContentOnly=*/true))
        cities.push_back({.name = city->GetLocalizedName(), .end = city->startLevelIndex + city->levelCount});
    const auto getCallName = [this](const std::string& memberId) {
        const auto account = state.accounts.find(memberId);
        return account != state.accounts.end() ? SyncedPlayer(account->second).GetCallName() : "";
    };
    std::vector<ClubChatMessage> messages;
    // `nature` is how lively and kind the invented members are, and `deeds` is what real players have written and done in the club.
    for (auto& line : ClubChat(nature, roster, deeds, std::move(cities), getCallName).GetLines(maxMessages)) {
        ClubChatMessage& message = messages.emplace_back(ClubChatMessage{.messageId = std::move(line.id),
                                                                         .ownerId = std::move(line.by),
                                                                         .timestamp = line.at,
                                                                         .message = std::move(line.text)});
        const bool isPostedByClub = !line.users.empty();   // such lines say that `users` have joined or left
        if (!isPostedByClub) message.ownerType = ClubChatMessageOwnerType::user;
        for (const std::string& user : line.users) Assign(message.users.emplace_back(), GetReference(user));
        for (const auto& flag : deeds.flags) {
            if (flag.about == message.messageId) message.flaggers.push_back(flag.by);
        }
    }
    std::ranges::copy(GetLastCityPosts(), std::back_inserter(messages));
    std::ranges::copy(GetTournamentResults(), std::back_inserter(messages));
    std::ranges::stable_sort(messages, {}, &ClubChatMessage::timestamp);
    if (messages.size() > maxMessages) messages.erase(messages.begin(), messages.end() - maxMessages);
    return messages;
}

// Returns the open applications of invented and real players, which the club's leaders can accept or reject.
std::vector<ClubInviteRequest> LiveClub::GetInviteRequests() const {
    std::vector<ClubInviteRequest> requests;
    if (GetData().clubIsPublic) return requests;   // applicants join without an invitation
    const auto& texts = BackendContent::Get().GetExchanges(Occasion::application);
    for (const ClubMember& applicant : roster.GetApplicants()) {
        const std::string& text = texts[applicant.bot->GetDice()["application"].Below(std::ssize(texts))].front();
        requests.push_back({.requestId = applicant.id,
                            .cognitoId = applicant.id,
                            .requestTimestamp = applicant.from,
                            .userProfile = MakeProfile(*applicant.bot, roster.GetNow()),
                            .message = text.substr(3)});   // removes "A: "
    }
    for (const auto& application : deeds.applications) {
        const auto account = state.accounts.find(application.by);
        if (account == state.accounts.end()) continue;
        requests.push_back({.requestId = application.id,
                            .cognitoId = application.by,
                            .requestTimestamp = application.at,
                            .userProfile = MakeProfile(account->second, application.by),
                            .message = application.text});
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
