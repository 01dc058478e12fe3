#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Json.h"
#include "engine/core/Record.h"
#include "game/backend/records/Profiles.h"
#include "game/config/records/Bundle.h"

// The backend's records for clubs. Times are in Unix milliseconds. Players are identified by their id at the backend.
namespace Corvex::Clubs {

enum class ClubMemberState { unknown = -1, leader, member, coleader };
enum class ClubInviteRequestAction { accept, reject };
enum class ClubInviteRequestState { pending, accepted, rejected };
enum class ClubWeeklyStatsUserType { topPlayer, topDonator };
enum class ClubChatMessageOwnerType { system, club, user };
enum class ClubSystemChatMessageType { info, tournamentEntry, tournamentEnd, tournamentWin };
enum class GiftBoxType { shellBox };

// Flags for the parts of a club's profile that the game needs.
enum class ClubInformation {
    all = -1, none = 0, clubId = 1, clubMembers = 2, clubMaxMembers = 4, clubData = 8, donationRequests = 16,
    chatMessages = 32, singleChestData = 64, weeklyStats = 128, pinnedMessage = 256, giftBoxes = 512,
    wonLeaderboardIds = 1024, inviteRequests = 2048
};

struct SearchFilter {
    std::string clubName;
    bool showFullClubs = false;
    int levelRequired = 0;
    std::string countryCode;

    bool IsEmpty() const;   // true if all fields have their default values
};

struct ClubMemberProfile : FacebookUserProfile {
    std::string clubId;
    ClubMemberState state = ClubMemberState::leader;
    int weeklyDonations = 0, weeklyScore = 0, weeklyLevels = 0;
    int chatFlagCount = 0;   // how often others have reported this member's messages
    std::int64_t lastUpdateAt = 0;

    FIELDS_AFTER(FacebookUserProfile, clubId, state, weeklyDonations, weeklyScore, weeklyLevels, chatFlagCount,
                 lastUpdateAt)
};

struct UserClubProfile {
    std::string id;
    Extension::UntrustedName name;
    ClubMemberState memberState = ClubMemberState::leader;
};
void MarkUntrusted(const UserClubProfile&);

struct UserChatMessageProfile : UserClubProfile {
    struct UserChatMessageData {
        std::optional<int> score;
        std::optional<RankingUserProfile> leagueUserProfile;
    };

    UserChatMessageData data;

    FIELDS_AFTER(UserClubProfile, data)
};

struct ClubChatMessage {
    std::string messageId;
    std::string ownerId;
    std::int64_t timestamp = 0;
    // In messages of the system, this is the key of a translation, or a text in which players are written as
    // {"id": "…", "name": "…"}.
    Extension::UntrustedText<1000, Extension::Lines::Several> message;
    std::vector<UserChatMessageProfile> users;   // the players in a system message
    ClubSystemChatMessageType type = ClubSystemChatMessageType::info;
    ClubChatMessageOwnerType ownerType = ClubChatMessageOwnerType::system;
    std::vector<std::string> flaggers;
};
void MarkUntrusted(const ClubChatMessage&);

// A player's request to join the club.
struct ClubInviteRequest {
    std::string requestId;
    std::string cognitoId;
    std::int64_t requestTimestamp = 0, rejectionTimestamp = 0;
    FacebookUserProfile userProfile;
    ClubInviteRequestState state = ClubInviteRequestState::pending;
    Extension::UntrustedText<200> message;

    const std::string& GetId() const { return cognitoId; }
    bool IsMine() const { return userProfile.IsMine(); }
};
void MarkUntrusted(const ClubInviteRequest&);

// A member's request for hearts.
struct ClubDonationRequest {
    std::string requestId;
    std::string cognitoId;
    std::int64_t requestTimestamp = 0;
    std::vector<std::string> contributions;   // ids of the members who have helped
    int maxContributions = 0;
    bool expired = false;
};

struct ClubDonationRequestResponse {
    Engine::Json error;                            // set if the request was refused
    std::optional<ClubDonationRequest> donationRequest;
    std::int64_t timeUntilRequestAvailable = 0;    // in milliseconds
};

struct ClubWeeklyStats {
    struct TopUser : UserClubProfile {
        int value = 0;
        std::vector<std::string> contributors;   // ids of the members who have given this member a reward

        FIELDS_AFTER(UserClubProfile, value, contributors)
    };

    std::string messageId;
    std::int64_t timestamp = 0;
    bool expired = false;
    TopUser topPlayer, topDonator;
};

struct ClubGiftBox {
    std::int64_t timestamp = 0;
    std::string id;
    int spriteId = 0;
    Bundle bundle;
    UserClubProfile gifter;
    GiftBoxType boxType = GiftBoxType::shellBox;
    std::int64_t availableUntilTimestamp = 0;
    std::map<std::string, bool> allowedClaimers;   // member ids. The value is true if the member has claimed the box.
};

struct ClubChestData {
    std::string chestId;
    std::int64_t startTimestamp = 0, endTimestamp = 0, latestClaimTimestamp = 0;
    std::map<std::string, int> contributions;
    int target = 0;
    std::string rewardPerPlayerProductId;
};

struct PublicClubProfile : BasicClubProfile {
    std::vector<ClubMemberProfile> clubMembers;

    FIELDS_AFTER(BasicClubProfile, clubMembers)
};

// A club's profile for its own members.
struct PrivateClubProfile : PublicClubProfile {
    std::vector<ClubInviteRequest> inviteRequests;
    std::vector<ClubDonationRequest> donationRequests;
    std::vector<ClubChatMessage> chatMessages;
    std::optional<ClubChestData> singleChestData;
    std::vector<ClubWeeklyStats> weeklyStats;
    std::vector<ClubGiftBox> giftBoxes;
    Extension::UntrustedText<200, Extension::Lines::Several> pinnedMessage;
    bool allowClubChest = false;

    FIELDS_AFTER(PublicClubProfile, inviteRequests, donationRequests, chatMessages, singleChestData, weeklyStats,
                 giftBoxes, pinnedMessage, allowClubChest)
};

}  // namespace Corvex::Clubs
