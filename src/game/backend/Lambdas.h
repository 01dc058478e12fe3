#pragma once

#include <string>
#include <vector>

#include "engine/core/Json.h"

namespace Corvex {

// Where the backend has each of its functions: paths on its host.
struct Lambdas {
    std::string AskFriends, BuyWithVC;
    std::string ClubsApiClaimGiftBox, ClubsApiCreateClub, ClubsApiFetchSuitableClubs, ClubsApiFlagChatMessage,
        ClubsApiGetPrivateClubProfile, ClubsApiGetPublicClubProfile, ClubsApiGetPublicClubProfiles,
        ClubsApiHandleDonationRequest, ClubsApiHandleInviteRequest, ClubsApiHandleWeeklyContribution, ClubsApiJoinClub,
        ClubsApiKickUser, ClubsApiLeaveClub, ClubsApiPromoteUser, ClubsApiPushChatMessage, ClubsApiRequestDonation,
        ClubsApiRequestInvite, ClubsApiSearchClubs, ClubsApiUpdateClub, ClubsApiUpdateClubPinnedMessage;
    std::string GetConfiguration, GetFriendsProgress, GetHallOfFame, GetInbox, GetLeaderboardRanking, GetLevelRanking,
        GetRanking;
    std::string OnlineLogger, RedeemGiftCodes, SendHeart, SendSNSToken, SetPredictions, SyncUser, ThirdPartyLogin;

    // The document that they come from.
    struct Table {
        struct Entry {
            std::string FunctionName, FunctionPath;
        };
        std::vector<Entry> Lambda;
    };
    static Lambdas CreateFromJson(const Engine::Json& data);   // fails if a function is missing
    void CheckValidation() const;
};

}  // namespace Corvex
