#pragma once

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsFriendInviteData : AnalyticsData {
    KEYED(int, Count, "friendInvite.count")
    KEYED(std::string, PopupStack, "friendInvite.popupStack")
    KEYED(bool, IsAutoPu, "friendInvite.isAutoPu")
    KEYED(std::string, Details, "friendInvite.details")
};

// Hearts and gifts between friends.
struct AnalyticsGiftingData : AnalyticsData {
    KEYED(std::string, FriendFBId, "gifting.friendFBId")
    KEYED(std::string, Type, "gifting.type")
    KEYED(std::string, GiftId, "gifting.giftId")
    KEYED(std::string, ProductId, "gifting.productId")
};

struct AnalyticsShareData : AnalyticsData {
    KEYED(std::string, Type, "share.type")
};

// The target is the other player whom it is about.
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
