#pragma once

#include <map>
#include <string>
#include <vector>

#include "services/backend/BackendState.h"
#include "services/clubs/ClubChat.h"

namespace Services {

struct TournamentDate;

// The current state of a club. It is calculated from the club's invented members and from what real players have done
// there.
class LiveClub {
public:
    static bool Exists(const BackendState& state, const std::string& id);
    LiveClub(const BackendState& state, const std::string& id);

    const std::string& GetId() const { return id; }
    const Corvex::Clubs::ClubData& GetData() const;
    const ClubRoster& GetRoster() const { return roster; }
    const ClubNature& GetNature() const { return nature; }
    int CountMembers() const { return static_cast<int>(roster.GetMembers(roster.GetNow()).size()); }
    std::string GetCountry() const;   // the country where most members live
    int CountWeeklyDonations() const;

    std::vector<ClubDeeds::HeartRequest> GetHeartRequests(std::int64_t since) const;
    // Returns the posts of the last two weeks. They are marked as expired after a week, or if `reader` joined later.
    std::vector<Corvex::Clubs::ClubWeeklyStats> GetWeeklyStats(const std::string& reader) const;
    std::vector<Corvex::Clubs::ClubGiftBox> GetGiftBoxes() const;

    Corvex::Clubs::BasicClubProfile GetBasicProfile() const;
    Corvex::Clubs::PublicClubProfile GetPublicProfile() const;
    Corvex::Clubs::PrivateClubProfile GetPrivateProfile(const std::string& reader) const;

private:
    using Counts = std::map<std::string, int>;   // by member id
    struct Participant {
        int score = 0;
        std::string memberId;

        auto operator<=>(const Participant&) const = default;
    };

    Corvex::Clubs::ClubMemberProfile GetMemberProfile(const ClubMember& member, const Counts& donations) const;
    Corvex::Clubs::UserClubProfile GetReference(const std::string& memberId) const;
    int CountStars(const ClubMember& member, int cityLevels) const;
    std::vector<Corvex::Clubs::ClubDonationRequest> GetDonationRequests() const;
    void AddApplications(Corvex::Clubs::PrivateClubProfile& profile) const;
    std::vector<Corvex::Clubs::ClubChatMessage> GetChat() const;
    Corvex::Clubs::ClubChatMessage ToMessage(ClubChat::Line line) const;
    std::vector<Corvex::Clubs::ClubChatMessage> GetLastCityPosts() const;
    std::vector<Corvex::Clubs::ClubChatMessage> GetTournamentResults() const;
    std::vector<Participant> FindBestParticipants(const TournamentDate& tournament) const;
    Corvex::Clubs::UserChatMessageProfile& Mention(Corvex::Clubs::ClubChatMessage& post, const std::string& userId) const;
    std::vector<std::string> GetContributors(const std::string& postId, Corvex::Clubs::ClubWeeklyStatsUserType type,
                                             std::int64_t monday, const ClubMember& best) const;
    Corvex::Clubs::ClubWeeklyStats MakeWeeklyStats(std::int64_t monday) const;
    std::optional<Corvex::Clubs::ClubGiftBox> MakeGiftBox(std::int64_t monday) const;
    const ClubMember* DrawGifter(std::int64_t time, const Dice& dice) const;
    std::vector<Corvex::Clubs::ClubInviteRequest> GetInviteRequests() const;
    int CountWonLevels(const ClubMember& member, std::int64_t from, std::int64_t to) const;
    Counts CountDonations(std::int64_t from, std::int64_t to) const;
    std::string GetPinnedMessage() const;

    const BackendState& state;
    std::string id;
    const Crowd::Club* club;   // null if a real player has founded the club
    const ClubDeeds& deeds;
    ClubNature nature;
    ClubRoster roster;
};

std::vector<std::string> GetWonBoards(const BackendState& state, const std::string& clubId);   // leaderboards won by members
std::int64_t GetMonday(std::int64_t time);   // the beginning of the week that contains `time`

}  // namespace Services
