#pragma once

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsFriendInviteData : AnalyticsData {
    KEYED(int, Count, "friendInvite.count")
    KEYED(std::string, PopupStack, "friendInvite.popupStack")
    KEYED(bool, IsAutoPu, "friendInvite.isAutoPu")
    KEYED(std::string, Details, "friendInvite.details")
};

// A heart or gift that one friend sends to another.
struct AnalyticsGiftingData : AnalyticsData {
    KEYED(std::string, FriendFBId, "gifting.friendFBId")
    KEYED(std::string, Type, "gifting.type")
    KEYED(std::string, GiftId, "gifting.giftId")
    KEYED(std::string, ProductId, "gifting.productId")
};

struct AnalyticsShareData : AnalyticsData {
    KEYED(std::string, Type, "share.type")
};

// Something that the player does in a club. TargetUserId is the other player, for example the member whom the player
// has promoted.
struct AnalyticsClubData : AnalyticsData {
    KEYED(std::string, ClubId, "club.clubId")
    KEYED(std::string, TargetUserId, "club.targetUserId")
};

struct AnalyticsClubPromotionData : AnalyticsClubData {
    KEYED(std::string, NewMemberState, "club.newMemberState")
};

struct AnalyticsDonationRequestData : AnalyticsClubData {
    KEYED_OR_ZERO(bool, Successful, "club.donation.successful")
};

struct AnalyticsClubChestData : AnalyticsClubData {
    KEYED(std::string, ChestId, "club.chestId")
    KEYED(std::string, Action, "club.chestAction")
};

}  // namespace Corvex::AnalyticsDataDispatching
