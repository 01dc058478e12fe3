#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/Resources.h"

namespace vn::analytics::event {

enum class ConnectChange { Connect, Disconnect, FailedToConnect };
enum class SocialNetwork { Facebook, GooglePlus, Twitter, LinkedIn };
enum class Gender { Male, Female, Other };
enum class ClubMemberType { Leader, SuperAdmin, Admin, Member, NonMember, Other };
enum class ClubActionType {
    RequestCreateClub, RequestJoinClub, AcceptJoinRequest, DenyJoinRequest, LeaveClub, InviteToClub, KickOutFromClub
};
enum class ClubGiftRequestActionType { CreateGiftRequest, GrantGiftRequest, CompleteGiftRequest };
enum class ClubGiftRequestResult { GiftRequestRedeemed, GiftRequestCanceled };

struct SocialConnect {
    static constexpr int schemaId = 1249;

    EventHeader header;
    ConnectChange changeType = {};
    SocialNetwork network = {};
    Identifier networkId;
    std::optional<std::string> userName;
    std::optional<Gender> userGender;
    std::optional<std::string> userEmail;
    std::optional<std::int32_t> numberOfAppFriends;
    std::optional<std::int32_t> numberOfFriends;
    std::optional<AvroMap<std::string>> permissions;
    std::optional<std::string> lastInviteRequestId;
};

struct ClubLifecycle {
    static constexpr int schemaId = 1220;

    EventHeader header;
    ClubMemberType memberType = {};
    std::optional<Identifier> targetUserIdentifier;
    ClubActionType action = {};
    std::optional<std::string> clubId;
};

struct ClubGiftRequestLifecycle {
    static constexpr int schemaId = 1219;

    EventHeader header;
    std::string clubId;
    UUID requestUUID;
    ClubGiftRequestActionType action = {};
    std::optional<std::vector<ResourceQuantity>> requestedItems;
    std::optional<std::vector<ResourceQuantity>> actionsItems;
    std::optional<std::vector<UserGift>> acceptedGifts;
    std::optional<UUID> itemActionUUID;
    std::optional<ClubGiftRequestResult> result;
};

struct ChatSession {
    static constexpr int schemaId = 1218;

    EventHeader header;
    std::optional<std::string> clubId;
    std::string serviceSessionID;
    std::string channelID;
    std::int64_t chatStartEpochSec = 0;
    std::int64_t chatEndEpochSec = 0;
    std::optional<std::int32_t> messagesReceived;
    std::optional<std::int32_t> messagesSent;
};

}  // namespace vn::analytics::event
