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

// Clubs as the backend tells of them. Times are Unix milliseconds, players are named by their id at the backend.
namespace Corvex::Clubs {

enum class ClubMemberState { unknown = -1, leader, member, coleader };
enum class ClubInviteRequestAction { accept, reject };
enum class ClubInviteRequestState { pending, accepted, rejected };
enum class ClubWeeklyStatsUserType { topPlayer, topDonator };
enum class ClubChatMessageOwnerType { system, club, user };
enum class ClubSystemChatMessageType { info, tournamentEntry, tournamentEnd, tournamentWin };
enum class GiftBoxType { shellBox };

// Parts of the own club's profile, to be added up.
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

    bool IsEmpty() const;   // it asks for nothing
};

struct ClubMemberProfile : FacebookUserProfile {
    std::string clubId;
    ClubMemberState state = ClubMemberState::leader;
    int weeklyDonations = 0, weeklyScore = 0, weeklyLevels = 0;
    int chatFlagCount = 0;   // how often others reported his messages
    std::int64_t lastUpdateAt = 0;

    FIELDS_AFTER(FacebookUserProfile, clubId, state, weeklyDonations, weeklyScore, weeklyLevels, chatFlagCount,
                 lastUpdateAt)
};

struct UserClubProfile {
    std::string id;
    Extension::OthersName name;
    ClubMemberState memberState = ClubMemberState::leader;
};
void IsFilledByOthers(const UserClubProfile&);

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
    Extension::OthersText<1000, Extension::Lines::Several> message;   // JSON from the system
    std::vector<UserChatMessageProfile> users;   // whom the system's message is about
    ClubSystemChatMessageType type = ClubSystemChatMessageType::info;
    ClubChatMessageOwnerType ownerType = ClubChatMessageOwnerType::system;
    std::vector<std::string> flaggers;
};
void IsFilledByOthers(const ClubChatMessage&);

// A player asks to join.
struct ClubInviteRequest {
    std::string requestId;
    std::string cognitoId;
    std::int64_t requestTimestamp = 0, rejectionTimestamp = 0;
    FacebookUserProfile userProfile;
    ClubInviteRequestState state = ClubInviteRequestState::pending;
    Extension::OthersText<200> message;

    const std::string& GetId() const { return cognitoId; }
    bool IsMine() const { return userProfile.IsMine(); }
};
void IsFilledByOthers(const ClubInviteRequest&);

// A member asks for hearts.
struct ClubDonationRequest {
    std::string requestId;
    std::string cognitoId;
    std::int64_t requestTimestamp = 0;
    std::vector<std::string> contributions;   // the members who helped
    int maxContributions = 0;
    bool expired = false;
};

struct ClubDonationRequestResponse {
    Engine::Json error;                            // why it was refused
    std::optional<ClubDonationRequest> donationRequest;
    std::int64_t timeUntilRequestAvailable = 0;    // milliseconds until the next
};

struct ClubWeeklyStats {
    struct TopUser : UserClubProfile {
        int value = 0;
        std::vector<std::string> contributors;   // the members who rewarded him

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
    std::map<std::string, bool> allowedClaimers;   // true for those who did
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

// A club as its members see it.
struct PrivateClubProfile : PublicClubProfile {
    std::vector<ClubInviteRequest> inviteRequests;
    std::vector<ClubDonationRequest> donationRequests;
    std::vector<ClubChatMessage> chatMessages;
    std::optional<ClubChestData> singleChestData;
    std::vector<ClubWeeklyStats> weeklyStats;
    std::vector<ClubGiftBox> giftBoxes;
    Extension::OthersText<200, Extension::Lines::Several> pinnedMessage;
    bool allowClubChest = false;

    FIELDS_AFTER(PublicClubProfile, inviteRequests, donationRequests, chatMessages, singleChestData, weeklyStats,
                 giftBoxes, pinnedMessage, allowClubChest)
};

}  // namespace Corvex::Clubs
