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

const ClubDeeds& FindDeeds(const BackendState& state, const std::string& id) {
    static const ClubDeeds none;
    const auto found = state.clubs.find(id);
    return found != state.clubs.end() ? found->second : none;
}

template <class Base, class Derived>
void Assign(Derived& derived, Base base) {
    static_cast<Base&>(derived) = std::move(base);
}

}  // namespace

std::int64_t GetMonday(std::int64_t time) {
    return time - (time - firstMonday) % week;
}

std::vector<std::string> GetWonBoards(const BackendState& state, const std::string& clubId) {
    std::vector<std::string> boards = FindDeeds(state, clubId).wonLeaderboardIds;
    for (const Winner& winner : Winner::GetLast(state, 1)) {
        if (winner.place.fellow && Winner::FindClub(state, winner.place) == clubId)
            boards.push_back(winner.GetBoardId());
    }
    return boards;
}

bool LiveClub::Exists(const BackendState& state, const std::string& id) {
    return Crowd::Get().FindClub(id) || !FindDeeds(state, id).terms.empty();
}

LiveClub::LiveClub(const BackendState& state, const std::string& id)
    : state(state),
      id(id),
      club(Crowd::Get().FindClub(id)),
      deeds(FindDeeds(state, id)),
      nature(id, club),
      roster(id, club, deeds, GetServerTime() - 3 * week, GetServerTime()) {}

const ClubData& LiveClub::GetData() const { return deeds.terms.empty() ? club->data : deeds.terms.back().data; }

std::string LiveClub::GetCountry() const {
    std::map<std::string, int> counts;
    for (const ClubMember* member : roster.GetMembers(roster.GetNow())) {
        if (member->fellow) ++counts[member->fellow->GetNation().country];
    }
    const auto most = std::ranges::max_element(counts, {}, [](const auto& each) { return each.second; });
    return most != counts.end() ? most->first : "";
}

std::vector<ClubDeeds::HeartRequest> LiveClub::GetHeartRequests(std::int64_t since) const {
    return Services::GetHeartRequests(nature, roster, deeds, since);
}

// --- Members

int LiveClub::CountLevels(const ClubMember& member, std::int64_t from, std::int64_t to) const {
    if (member.fellow) return member.fellow->CountLevels(from, to);
    const auto account = state.accounts.find(member.id);
    if (account == state.accounts.end()) return 0;
    return account->second.CountWins(from, to);
}

LiveClub::Counts LiveClub::CountDonations(std::int64_t from, std::int64_t to) const {
    Counts counts;
    for (const auto& request : GetHeartRequests(from - day)) {
        for (const auto& help : request.helpers) {
            if (from <= help.at && help.at < to) ++counts[help.by];
        }
    }
    return counts;
}

int LiveClub::CountWeeklyDonations() const {
    return CountHelps(nature, roster, deeds, GetMonday(roster.GetNow()));
}

ClubMemberProfile LiveClub::GetMemberProfile(const ClubMember& member, const Counts& donations) const {
    const std::int64_t now = roster.GetNow(), monday = GetMonday(now);
    ClubMemberProfile profile;
    if (member.fellow) {
        Assign(profile, MakeProfile(*member.fellow, now));
        profile.lastUpdateAt = member.fellow->GetLastSeen(now);
    } else if (const auto account = state.accounts.find(member.id); account != state.accounts.end()) {
        Assign(profile, MakeProfile(account->second, member.id));
        profile.lastUpdateAt = account->second.syncedAt;
    }
    profile.userId = member.id;
    profile.clubId = id;
    profile.state = member.state;
    profile.weeklyLevels = CountLevels(member, monday, now);
    profile.weeklyScore = member.fellow ? member.fellow->CountStars(profile.weeklyLevels) : 2 * profile.weeklyLevels;
    const auto count = donations.find(member.id);
    profile.weeklyDonations = count != donations.end() ? count->second : 0;
    return profile;
}

UserClubProfile LiveClub::GetReference(const std::string& memberId) const {
    const ClubMember* member = roster.FindMember(memberId);
    return {memberId, FindProfileName(state, memberId), member ? member->state : ClubMemberState::member};
}

// --- Profiles

BasicClubProfile LiveClub::GetBasicProfile() const {
    const std::int64_t now = roster.GetNow(), monday = GetMonday(now);
    BasicClubProfile profile{.clubId = id, .clubMaxMembers = ClubRoster::maxMembers, .clubData = GetData()};
    const int all = CountCityLevels();
    for (const ClubMember* member : roster.GetMembers(now)) {
        ++profile.clubMembersCount;
        profile.clubWeeklyLevels += CountLevels(*member, monday, now);
        if (member->fellow)
            profile.clubScore += member->fellow->CountStars(std::min(all, member->fellow->CountLevels(now)));
        const auto account = state.accounts.find(member->id);
        if (account != state.accounts.end()) profile.clubScore += SyncedPlayer(account->second).stars;
    }
    profile.clubWeeklyDonations = CountWeeklyDonations();
    profile.wonLeaderboardIds = GetWonBoards(state, id);
    return profile;
}

PublicClubProfile LiveClub::GetPublicProfile() const {
    PublicClubProfile profile;
    Assign(profile, GetBasicProfile());
    const Counts donations = CountDonations(GetMonday(roster.GetNow()), roster.GetNow() + 1);
    for (const ClubMember* member : roster.GetMembers(roster.GetNow())) {
        profile.clubMembers.push_back(GetMemberProfile(*member, donations));
    }
    return profile;
}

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

std::vector<ClubChatMessage> LiveClub::GetChat() const {
    std::vector<ClubChat::City> cities;
    for (const auto* city : GetDocument().GetCities(true))
        cities.push_back({city->GetLocalizedName(), city->startLevelIndex + city->levelCount});
    const auto getCallName = [this](const std::string& memberId) {
        const auto account = state.accounts.find(memberId);
        return account != state.accounts.end() ? SyncedPlayer(account->second).GetCallName() : "";
    };
    std::vector<ClubChatMessage> messages;
    for (auto& line : ClubChat(nature, roster, deeds, std::move(cities), getCallName).GetLines(maxMessages)) {
        ClubChatMessage& message = messages.emplace_back(ClubChatMessage{.messageId = std::move(line.id),
                                                                         .ownerId = std::move(line.by),
                                                                         .timestamp = line.at,
                                                                         .message = std::move(line.text)});
        if (line.users.empty()) message.ownerType = ClubChatMessageOwnerType::user;
        for (const std::string& user : line.users) Assign(message.users.emplace_back(), GetReference(user));
        for (const auto& flag : deeds.flags) {
            if (flag.about == message.messageId) message.flaggers.push_back(flag.by);
        }
    }
    std::ranges::copy(GetDepartures(), std::back_inserter(messages));
    std::ranges::copy(GetTournamentResults(), std::back_inserter(messages));
    std::ranges::stable_sort(messages, {}, &ClubChatMessage::timestamp);
    if (messages.size() > maxMessages) messages.erase(messages.begin(), messages.end() - maxMessages);
    return messages;
}

std::vector<ClubInviteRequest> LiveClub::GetInviteRequests() const {
    std::vector<ClubInviteRequest> requests;
    if (GetData().clubIsPublic) return requests;   // applicants join without an invitation
    const auto& texts = BackendContent::Get().GetExchanges(Occasion::application);
    for (const ClubMember& applicant : roster.GetApplicants()) {
        const std::string& text = texts[applicant.fellow->GetDice()["application"].Below(std::ssize(texts))].front();
        requests.push_back({.requestId = applicant.id,
                            .cognitoId = applicant.id,
                            .requestTimestamp = applicant.from,
                            .userProfile = MakeProfile(*applicant.fellow, roster.GetNow()),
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

std::string LiveClub::GetPinnedMessage() const {
    if (!deeds.pinnedMessage.empty() || !club) return deeds.pinnedMessage;
    const ClubMember* leader =
        roster.GetMembers(roster.GetNow()).empty() ? nullptr : roster.GetMembers(roster.GetNow()).front();
    if (!leader || !leader->fellow || !nature.dice["pinned"].Happens(0.6)) return "";
    const auto& mottos = leader->fellow->GetNation().mottos;
    return mottos[nature.dice["pinned text"].Below(std::ssize(mottos))];
}

}  // namespace Services
